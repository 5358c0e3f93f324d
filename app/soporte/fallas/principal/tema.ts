import { version as actual } from '../../../../package.json';
import type { Parte } from '../../../agenda/mientras/comun/panel.ts';
import { crearActualizacion } from '../../../cimientos/nube/principal/actualizacion.ts';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import { MINUTO, SEGUNDO } from '../../../cimientos/nucleo/principal/reloj.ts';
import type { Da } from '../../../cimientos/nucleo/principal/tema.ts';
import type { ElPanel } from '../../../cimientos/panel/principal/tema.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { Revisada } from '../../actualizar/comun/registros.ts';
import { shipitLog } from '../../actualizar/principal/mac.ts';
import { type Registro, ultimosRenglones } from '../../actualizar/principal/registro.ts';
import { enVisita, fallaDe, limpiarAlAbrir, nadieLaEspera } from '../comun/actualizacion.ts';
import { deCierre, deParte } from '../comun/hallar.ts';
import { LINEA_CHAT, LINEA_CHAT_ESPERA } from '../comun/palabras.ts';
import { fallas as tabla } from '../comun/puente.ts';
import {
  alAbrir,
  cambiarAviso,
  formaDe,
  loMandado,
  mandadasDe,
  paraLaTarjeta,
  porVer,
  yaSeSabe,
} from '../comun/registro.ts';
import type { FailureNotice, RegistroDeFallas } from '../comun/registros.ts';
import { crearContar, type PiezasDeContar } from './contar.ts';
import { foto as deLaEscena, ejemplo } from './ejemplo.ts';
import { crearVigilar, type PiezasDeVigilar } from './vigilar.ts';

interface Necesita {
  base: Base;
  actualizar: {
    revisada(): Revisada;
    versionFijada(): { version: string } | null;
    registro: Pick<Registro, 'ultimos'>;
  };
  comentarios: Pick<PiezasDeVigilar, 'mandarReglasDeRevision'>;
  diagnostico: Pick<PiezasDeContar, 'armarDiagnostico'>;
  nube: Nube;
  panel: Pick<ElPanel, 'otraVueltaPronto'>;
}

const NINGUNA: readonly Parte[] = [];

export function fallas(casa: Necesita) {
  const { base, nube, panel } = casa;
  const { escritorio, estado, foto, mac, sistema } = base;
  const vigila = sistema.instalada && !foto;
  const actualizacion = crearActualizacion(base.datos);

  const contar = crearContar({
    ...base,
    nube,
    vigila,
    armarDiagnostico: (...que) => casa.diagnostico.armarDiagnostico(...que),
    delActualizador: () => ({
      canal: casa.actualizar.revisada().canal,
      actualizador: casa.actualizar.registro.ultimos(),
      ...(mac && { shipit: ultimosRenglones(shipitLog(), 60) }),
    }),
    alContar: decir,
  });

  /** Si no se deja leer, lo demás sigue como si no hubiera ninguna. */
  const leer = () => contar.leer().catch(() => formaDe(null));

  function decir(clave: string, aviso: FailureNotice, nueva: boolean): void {
    if (aviso.tipo !== 'asistente') {
      if (!aviso.visto) avisar(estado, tabla.alFallaActualizacion, paraLaTarjeta(clave, aviso));
      return;
    }
    panel.otraVueltaPronto();
    const { estado: como } = aviso.envio;
    const pendiente = como === 'esperando';
    if (nueva && aviso.trabajo === base.abierta() && (pendiente || como === 'recibido'))
      avisar(estado, tabla.alFallaMandada, {
        pendiente,
        texto: pendiente ? LINEA_CHAT_ESPERA : LINEA_CHAT,
      });
  }

  /** Lo que dicen ya no es cierto: que no se pudo bajar, o que se instala al cerrar. */
  async function quitarLasQueYaNo(
    { avisos }: RegistroDeFallas,
    yaNo: (aviso: FailureNotice) => boolean,
  ): Promise<void> {
    const suyos = Object.entries(avisos).filter(([, aviso]) => !aviso.visto && yaNo(aviso));
    if (suyos.length === 0) return;
    await marcarVistas(suyos.map(([clave]) => clave));
    for (const uno of suyos)
      avisar(estado, tabla.alFallaActualizacion, { ...paraLaTarjeta(...uno), yaPaso: true });
  }

  /** Lo que no se pudo anotar se intenta en la siguiente vuelta. */
  async function revisarFallaActualizacion(): Promise<FailureNotice | null> {
    if (!vigila) return null;
    const fijada = casa.actualizar.versionFijada()?.version ?? null;
    const detenida = enVisita(actualizacion.leer(), fijada);
    if (detenida) actualizacion.guardar(detenida);
    const { retiradas } = casa.actualizar.revisada();
    const registro = await contar.leer();
    const { bajada, error } = actualizacion.leer();
    const yaSeBajo = Boolean(bajada) && !error;
    await quitarLasQueYaNo(
      registro,
      ({ a, tipo }) => (yaSeBajo && tipo === 'error') || nadieLaEspera(a, { retiradas, fijada }),
    );
    const seConto = (clave: string) => yaSeSabe(registro, clave);
    // Los días que lleva bajada siguen corriendo.
    const sigue = fallaDe(actualizacion.leer(), actual, { retiradas, fijada });
    if (sigue) await contar.ponerAlDia(sigue);
    return contar.avisarFalla(
      fallaDe(actualizacion.leer(), actual, { retiradas, fijada, seConto }),
    );
  }

  /** Antes de la primera vez no se cuenta nada; lo que ya llegó o ya es viejo se olvida. */
  async function ponerAlDia(): Promise<void> {
    if (!vigila) return;
    const cambio = limpiarAlAbrir(actualizacion.leer(), actual);
    if (cambio) actualizacion.guardar(cambio);
    await contar.cambiar(r => alAbrir(r, actual));
  }

  async function apuntarCierre(): Promise<void> {
    const { base: desde = '' } = await contar.leer();
    const seCayo = await estado.seCayo;
    if (seCayo?.latido && seCayo.latido >= desde) await contar.apuntar(deCierre(seCayo));
  }
  escritorio.alCaerse(caida => void contar.avisarFalla(deParte(caida)).catch(() => {}));

  const vigilarFallasPapeles = crearVigilar({
    ...base,
    vigila,
    contar,
    mandarReglasDeRevision: trabajo => casa.comentarios.mandarReglasDeRevision(trabajo),
  });

  let ultima = { con: {}, trabajo: '', lista: NINGUNA };
  /** La misma lista mientras nada cambie. */
  async function fallasMandadasDe(trabajo: string): Promise<readonly Parte[]> {
    if (foto) return deLaEscena.delAsistente;
    const con = (await leer()).avisos;
    if (con !== ultima.con || trabajo !== ultima.trabajo) {
      const lista = mandadasDe({ avisos: con }, trabajo);
      ultima = { con, trabajo, lista: lista.length > 0 ? lista : NINGUNA };
    }
    return ultima.lista;
  }

  async function marcarVistas(claves: readonly string[]): Promise<void> {
    await contar.cambiar(antes =>
      claves.reduce((r, clave) => cambiarAviso(r, clave, { visto: true }), antes),
    );
  }

  /** La auditoría cambió de carpeta: lo que se mandó de ella todavía se le dice a la persona. */
  const mudarFallas = (deAntes: string, hoy: string) =>
    contar.cambiar(antes =>
      Object.entries(antes.avisos)
        .filter(([, { trabajo }]) => trabajo === deAntes)
        .reduce((r, [clave]) => cambiarAviso(r, clave, { trabajo: hoy }), antes),
    );

  const respuestas: Respuestas<typeof tabla> = {
    fallaActualizacion: async () => porVer(await leer()),
    fallaMandada: async clave => loMandado(await leer(), String(clave)),
    async fallaVista(clave) {
      await marcarVistas([String(clave)]);
      return true;
    },
  };

  return {
    avisarFalla: contar.avisarFalla,
    revisarFallaActualizacion,
    fallasMandadasDe,
    marcarFallasVistas: async (trabajo: string) =>
      marcarVistas((await fallasMandadasDe(trabajo)).flatMap(({ falla }) => falla?.clave ?? [])),
    da: {
      respuestas,
      ejemplo,
      limpiezas: [ponerAlDia],
      ritmo: {
        alAbrir: [
          [0, apuntarCierre],
          // Para entonces ya se sabe si hay internet.
          [90 * SEGUNDO, contar.seguir],
          [2 * MINUTO, vigilarFallasPapeles],
          [3 * MINUTO, revisarFallaActualizacion],
        ],
        cada: [[2 * MINUTO, vigilarFallasPapeles]],
      },
      sigueAuditorias: { cerrada: (trabajo, _, hoy) => hoy && mudarFallas(trabajo, hoy) },
    } satisfies Da,
  };
}
