// Contarle a Varemo qué falló en esta compu. Lo que la persona ve queda guardado aquí tal cual, y es lo
// único que sale cuando ella lo manda.
import { constants } from 'node:os';
import { basename } from 'node:path';
import type { Nube } from '../../../cimientos/nube/principal/nube.ts';
import { nombreDeEnvio } from '../../../cimientos/nube/principal/por_mandar.ts';
import { esLaNube } from '../../../cimientos/nube/principal/red.ts';
import type { Base } from '../../../cimientos/nucleo/principal/base.ts';
import { avisar } from '../../../cimientos/nucleo/principal/estado.ts';
import { alFrente } from '../../../cimientos/nucleo/principal/ventana.ts';
import { ultimoJson } from '../../../cimientos/programas/principal/respuesta.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import type { BackupView } from '../../respaldos/comun/registros.ts';
import { armar } from '../comun/armar.ts';
import { aMano, origenDe } from '../comun/campos.ts';
import { ejemplo } from '../comun/ejemplo.ts';
import { diagnostico as tabla } from '../comun/puente.ts';
import type {
  DeLaFalla,
  Diagnostic,
  DiagnosticoArmado,
  DiagnosticoMandado,
  Origen,
} from '../comun/registros.ts';
import { comoQuedo, conFolio, paraVer, resultado, sinFolio } from '../comun/ver.ts';
import { crearDatos, type PiezasDeDatos } from './datos.ts';

interface Piezas extends PiezasDeDatos, Pick<Base, 'anotar' | 'foto' | 'notificar' | 'programa'> {
  nube: Pick<Nube, 'alSalirDiagnostico' | 'conexion' | 'enviar' | 'revisarRed' | 'ultimaCuenta'>;
  vistaRespaldo: () => Promise<BackupView>;
}

/** Windows no deja correr un programa con más de 32 mil letras en lo que se le pide. */
const CABEN = 300;

const SIN_VER: DiagnosticoMandado = {
  ok: false,
  texto: 'Primero revisa lo que se va a mandar.',
};

/**
 * De un renglón de la bitácora, lo que la aplicación trae escrito y la clase de la falla: lo que sigue pudo decirlo un
 * programa.
 */
function sinLoQueDijo(renglon: string): string {
  const suyo = renglon.split(/: | \(/, 1)[0]!;
  const clases = renglon.slice(suyo.length).match(/\b(?:[A-Z]\w*(?:Error|Exception)|E[A-Z\d]+)\b/g);
  const falla = clases?.filter(una => !/^E[A-Z\d]+$/.test(una) || una in constants.errno) ?? [];
  return falla.length > 0 ? `${suyo}: ${falla.join(', ')}` : suyo;
}

/**
 * Lo que dijo un programa puede citar cifras y nombres que sólo el revisor conoce. Antes de la primera auditoría no hay
 * de quién.
 */
function sinProgramas(
  { corrida: _, ...diagnostico }: Diagnostic,
  nombres: readonly string[] = [],
): Diagnostic {
  const app = diagnostico.app.map(sinLoQueDijo);
  const { motivo: __, mensaje: ___, parte, ...datos } = diagnostico.datos;
  if (diagnostico.origen === 'asistente')
    return { ...diagnostico, falla: 'El asistente encontró una falla de Varemo.', datos, app };
  if (nombres.length === 0) return diagnostico;
  return { ...diagnostico, datos: { ...datos, ...(parte && { parte }) }, app };
}

export function crearDiagnostico(piezas: Piezas) {
  const { estado, foto, notificar, nube, programa, registro } = piezas;
  const {
    auditorias,
    clientesDeOtrasCompus,
    datosDiagnostico,
    nombresDeLaCompu,
    sistemaDeLaCompu,
  } = crearDatos(piezas);

  /** Los argumentos con que un programa sabe cómo se llaman los clientes del despacho, y él. */
  async function trabajosDeLaCompu(): Promise<string[]> {
    const despacho = nube.ultimaCuenta()?.datos?.despacho;
    const deOtras = clientesDeOtrasCompus();
    const todas = await Promise.all(
      auditorias().map(async una => ({ una, seLee: (await registro.leerAlta(una)) !== null })),
    );
    const suyos = todas.flatMap(({ una, seLee }) => (seLee ? una : []));
    // La carpeta que no contesta detendría al programa; se llama como su empresa, y con eso basta.
    const sinLeer = todas.flatMap(({ una, seLee }) => (seLee ? [] : basename(una)));
    return [
      ...suyos.flatMap(trabajo => ['--trabajo', trabajo]),
      ...[...sinLeer, ...(await deOtras)].slice(0, CABEN).flatMap(uno => ['--cliente', uno]),
      ...(despacho ? ['--despacho', despacho] : []),
    ];
  }

  /** Null si esta compu no lo pudo revisar con el programa del plugin. */
  async function revisarDiagnostico(
    d: Diagnostic,
  ): Promise<{ diagnostico: Diagnostic; quitados: number } | null> {
    const args = ['diagnostico', '--desde', '-', '--json', ...(await trabajosDeLaCompu())];
    const { salida } = await programa('comentarios.py', args, {
      entrada: JSON.stringify(d),
      limite: 120_000,
    });
    const dicho = ultimoJson(salida) as {
      ok?: boolean;
      diagnostico?: Diagnostic;
      quitados?: number;
    } | null;
    return dicho?.ok && dicho.diagnostico
      ? { diagnostico: { ...dicho.diagnostico, origen: d.origen }, quitados: dicho.quitados ?? 0 }
      : null;
  }

  async function armarDiagnostico(
    origen: Origen,
    falla = '',
    { datos, ...renglones }: DeLaFalla = {},
  ): Promise<DiagnosticoArmado> {
    if (foto) return { ...ejemplo(origen), revisor: true };
    const suyos = await datosDiagnostico();
    const { diagnostico, quitados } = armar({
      ...suyos,
      origen,
      falla,
      ...renglones,
      datos: { ...suyos.datos, ...datos },
    });
    const revisado = await revisarDiagnostico(diagnostico).catch(() => null);
    if (revisado)
      return {
        diagnostico: revisado.diagnostico,
        quitados: quitados + revisado.quitados,
        revisor: true,
      };
    return { diagnostico: sinProgramas(diagnostico, suyos.nombres), quitados, revisor: false };
  }

  /** Por qué falló el respaldo, que en la pantalla no se dice. */
  async function delRespaldo(): Promise<DeLaFalla> {
    const { diagnostico } = await piezas.vistaRespaldo();
    if (!diagnostico) return {};
    return { datos: { motivo: diagnostico.motivo, codigo: diagnostico.codigo } };
  }

  /** Lo último que se vio. Con el mismo envío, la nube reconoce el que se manda otra vez. */
  let vistos = 0;
  let porMandar: { diagnostico: Diagnostic; envio: string } | null = null;
  let elUltimo: DiagnosticoMandado | null = null;

  const respuestas: Respuestas<typeof tabla> = {
    async verDiagnostico(pedido, dicha) {
      const este = ++vistos;
      const origen = aMano(pedido) ? origenDe(pedido) : 'comentario';
      const extra = origen === 'respaldo' ? await delRespaldo().catch(() => ({})) : {};
      const { diagnostico, ...como } = await armarDiagnostico(
        origen,
        String(dicha ?? '').slice(0, 600),
        extra,
      );
      // Si mientras se pidió otro, ése es el que la persona va a ver.
      if (este === vistos) porMandar = { diagnostico, envio: nombreDeEnvio() };
      return { ok: true, previa: paraVer(diagnostico, como) };
    },

    async mandarDiagnostico() {
      const este = porMandar;
      if (!este) return SIN_VER;
      const { diagnostico, envio } = este;
      const quedo = await nube.enviar(
        { tipo: 'diagnostico', diagnostico: { ...diagnostico } },
        { envio },
      );
      // Mientras salía, la persona pudo ver otro: ése sigue aquí.
      const acabo = quedo.estado === 'recibido' || quedo.estado === 'esperando';
      if (acabo && porMandar === este) porMandar = null;
      elUltimo = resultado(quedo, quedo.estado === 'esperando' && (await esLaNube(nube)));
      return elUltimo;
    },

    async avisarDiagnostico() {
      const aviso = elUltimo && comoQuedo(elUltimo);
      if (aviso) await notificar(aviso);
      return aviso !== null;
    },
  };

  nube.alSalirDiagnostico(async ({ diagnostico, falla }, envio) => {
    const origen = diagnostico.origen === undefined ? null : origenDe(diagnostico.origen);
    if (envio.estado === 'recibido' && envio.folio) {
      const { folio } = envio;
      avisar(estado, tabla.alFolioDiagnostico, { folio, origen });
      // Al que mandó la persona se le prometió su folio, y ya puede estar en otra pantalla.
      if ((!falla && aMano(origen)) || !(await alFrente(estado))) await notificar(conFolio(folio));
    } else if (!falla && aMano(origen)) {
      const aviso = sinFolio(envio);
      avisar(estado, tabla.alFolioDiagnostico, { folio: null, origen, aviso });
      await notificar(aviso);
    }
  });

  return {
    armarDiagnostico,
    datosDiagnostico,
    nombresDeLaCompu,
    sistemaDeLaCompu,
    trabajosDeLaCompu,
    respuestas,
  };
}
