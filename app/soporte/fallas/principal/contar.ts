// Le cuenta a Varemo cada falla, sola y una sola vez: se anota, se le junta su diagnóstico y sale por la fila
// de salida. Si la aplicación se cierra en cualquier momento sigue donde iba, y por su nombre de envío la
// nube reconoce lo que ya tenía. Lo que se enseña de una falla se lee siempre de su aviso.
import { join } from 'node:path';
import type { Envio } from '../../../cimientos/nube/comun/envio.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import { nombreDeEnvio } from '../../../cimientos/nube/principal/por_mandar.ts';
import { esLaNube } from '../../../cimientos/nube/principal/red.ts';
import { type Anotar, mensajeDe } from '../../../cimientos/nucleo/principal/aparte.ts';
import { crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import type { Canal } from '../../actualizar/comun/registros.ts';
import { origenDe } from '../../diagnostico/comun/campos.ts';
import type {
  DeLaFalla,
  Diagnostic,
  DiagnosticoArmado,
  Origen,
} from '../../diagnostico/comun/registros.ts';
import { paraVer } from '../../diagnostico/comun/ver.ts';
import { diagnosticoDe } from '../comun/palabras.ts';
import {
  anotar,
  avisoDe,
  cabe,
  cambiarAviso,
  conAviso,
  conLoDeHoy,
  deUnaVersion,
  empezar,
  formaDe,
} from '../comun/registro.ts';
import type { AppFailure, FailureNotice } from '../comun/registros.ts';

/** Lo que dice el actualizador, para el diagnóstico de una versión que no llegó. */
export interface DelActualizador extends Pick<DeLaFalla, 'actualizador' | 'shipit'> {
  canal: Canal;
}

export interface PiezasDeContar {
  datos: string;
  /** Sólo la aplicación instalada cuenta sus fallas: una prueba cortada a la mitad no es una. */
  vigila: boolean;
  anotar: Anotar;
  armarDiagnostico(origen: Origen, falla: string, extra: DeLaFalla): Promise<DiagnosticoArmado>;
  nube: Pick<Nube, 'enviar' | 'alSalirDiagnostico' | 'alCambiarLaRed' | 'revisarRed' | 'conexion'>;
  delActualizador(): DelActualizador;
  /** Se contó; o, si no es `nueva`, ya salió su diagnóstico o se dice de otro modo. */
  alContar(clave: string, aviso: FailureNotice, nueva: boolean): void;
  ahora?: () => number;
}

function renglonDe(envio: Envio): string {
  if (envio.estado === 'recibido') return `Se mandó el diagnóstico (${envio.folio}).`;
  if (envio.estado !== 'esperando') return 'La nube no tomó el diagnóstico.';
  return envio.porque === 'nube'
    ? 'El diagnóstico sale en cuanto la nube lo reciba.'
    : 'El diagnóstico sale al volver el internet.';
}

export function crearContar(piezas: PiezasDeContar) {
  const { vigila, nube, alContar, ahora = Date.now } = piezas;
  const libro = crearCuaderno(join(piezas.datos, 'fallas.json'), formaDe);
  let turno: Promise<unknown> = Promise.resolve();

  /** Con internet, lo que espera es a que la nube conteste. */
  async function enQueQuedo(envio: Envio): Promise<Envio> {
    const sinRespuesta = envio.estado === 'esperando' && envio.porque === 'conexion';
    return sinRespuesta && (await esLaNube(nube)) ? { ...envio, porque: 'nube' } : envio;
  }

  async function contar(clave: string): Promise<FailureNotice | null> {
    const r = await libro.cambiar(antes => empezar(antes, clave));
    const esta = r.porContar.find(una => una.falla.clave === clave);
    if (!esta) return null;
    const { canal, ...renglones } = piezas.delActualizador();
    const { origen, falla, ...suyo } = diagnosticoDe(esta.falla, canal);
    const { diagnostico, ...como } = await piezas.armarDiagnostico(origen, falla, {
      ...suyo,
      ...(deUnaVersion(esta.falla.tipo) && renglones),
    });
    const envio = await enQueQuedo(
      await nube.enviar(
        { tipo: 'diagnostico', diagnostico: { ...diagnostico }, falla: clave },
        { aunqueEspere: true, envio: esta.envio },
      ),
    );
    piezas.anotar(`falla: ${falla} ${renglonDe(envio)}`);
    const contada = { origen, previa: paraVer(diagnostico, como), envio };
    const aviso = avisoDe(
      await libro.cambiar(antes => conAviso(antes, clave, contada, ahora())),
      clave,
    );
    if (aviso) alContar(clave, aviso, true);
    return aviso;
  }

  /** Una a la vez. La que no se pudo contar espera a que la aplicación se abra otra vez. */
  function enTurno(clave: string): Promise<FailureNotice | null> {
    const esta = turno
      .then(() => contar(clave))
      .catch(error => {
        piezas.anotar(`falla: no se pudo contar (${mensajeDe(error)})`);
        return null;
      });
    turno = esta;
    return esta;
  }

  /** Queda en el disco, para contarla después. Contesta si había que contarla. */
  async function apuntar(falla: AppFailure): Promise<boolean> {
    if (!vigila) return false;
    let entra = false;
    await libro.cambiar(r => {
      entra = cabe(r, falla, ahora());
      return entra ? anotar(r, falla, nombreDeEnvio(), ahora()) : r;
    });
    return entra;
  }

  nube.alSalirDiagnostico(async ({ falla: clave, diagnostico }, envio) => {
    if (clave === undefined) return;
    const origen = origenDe(diagnostico.origen);
    const previa = paraVer(diagnostico as unknown as Diagnostic);
    const r = await libro.cambiar(antes =>
      avisoDe(antes, clave)
        ? cambiarAviso(antes, clave, { envio })
        : // La aplicación murió mientras la mandaba, antes de anotar su aviso.
          conAviso(antes, clave, { origen, previa, envio }, ahora()),
    );
    const aviso = avisoDe(r, clave);
    if (aviso) alContar(clave, aviso, false);
  });

  // Volvió el internet y la nube no: lo que esperaba a uno ya espera a la otra.
  nube.alCambiarLaRed(async ({ sinNube }) => {
    if (!vigila || !sinNube) return;
    const cambiadas: string[] = [];
    const r = await libro.cambiar(antes =>
      Object.entries(antes.avisos).reduce((van, [clave, { envio }]) => {
        if (envio.estado !== 'esperando' || envio.porque === 'nube') return van;
        cambiadas.push(clave);
        return cambiarAviso(van, clave, { envio: { ...envio, porque: 'nube' } });
      }, antes),
    );
    for (const clave of cambiadas) alContar(clave, avisoDe(r, clave)!, false);
  });

  return {
    leer: libro.leer,
    cambiar: libro.cambiar,

    apuntar,

    /** Contesta su aviso; null si no había que contarla, o no se pudo. */
    avisarFalla: async (falla: AppFailure | null): Promise<FailureNotice | null> =>
      falla && (await apuntar(falla)) ? enTurno(falla.clave) : null,

    /** Su aviso, si nadie lo ha visto, dice lo que hoy es cierto. */
    async ponerAlDia(falla: AppFailure): Promise<void> {
      let cambia = false;
      const r = await libro.cambiar(antes => {
        const despues = conLoDeHoy(antes, falla);
        cambia = despues !== antes;
        return despues;
      });
      const aviso = cambia && avisoDe(r, falla.clave);
      if (aviso) alContar(falla.clave, aviso, false);
    },

    /** Las apuntadas que faltan: también las que se quedaron a medias la vez pasada. */
    async seguir(): Promise<void> {
      if (!vigila) return;
      const { porContar } = await libro.leer();
      await Promise.all(porContar.map(({ falla }) => enTurno(falla.clave)));
    },
  };
}

export type Contar = ReturnType<typeof crearContar>;
