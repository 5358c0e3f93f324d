// El diagnóstico como lo ve la persona antes de mandarlo, y lo que se le dice después.
import type { Envio } from '../../../cimientos/nube/comun/envio.ts';
import { CAMPOS, ORIGENES, origenDe } from './campos.ts';
import type { Diagnostic, DiagnosticoMandado, DiagnosticPreview } from './registros.ts';

const OTRA_VEZ = 'la nube de Varemo lo revisa otra vez antes de guardarlo.';

const nota = (quitados: number, revisor: boolean): string =>
  [
    quitados === 1 && 'Se quitó un renglón que podía llevar datos de tus clientes.',
    quitados > 1 && `Se quitaron ${quitados} renglones que podían llevar datos de tus clientes.`,
    revisor
      ? `Ya lo revisó tu compu y ${OTRA_VEZ}`
      : `Tu compu le quitó rutas, correos, lo que va entre comillas, tu usuario y el nombre de tu compu; ${OTRA_VEZ}`,
  ]
    .filter(Boolean)
    .join(' ');

export function paraVer(d: Diagnostic, como?: ComoSeReviso): DiagnosticPreview;
export function paraVer(
  d: Diagnostic | null | undefined,
  como?: ComoSeReviso,
): DiagnosticPreview | null;
export function paraVer(
  d: Diagnostic | null | undefined,
  { quitados = 0, revisor = false }: ComoSeReviso = {},
): DiagnosticPreview | null {
  if (!d) return null;
  const { preparar = [], app = [], actualizador = [], shipit = [], corrida = [] } = d;
  return {
    titulo: ORIGENES[origenDe(d.origen)],
    falla: d.falla ?? null,
    filas: Object.entries(CAMPOS).flatMap(([campo, rotulo]): [string, string][] => {
      const valor = d.datos?.[campo];
      return valor ? [[rotulo, valor]] : [];
    }),
    preparar,
    app,
    actualizador,
    shipit,
    corrida,
    nota: nota(quitados, revisor),
  };
}

interface ComoSeReviso {
  /** Los renglones que quitaron esta compu y el programa que lo revisa. */
  quitados?: number;
  /** Lo revisó también ese programa. */
  revisor?: boolean;
}

export const TARDO =
  'La nube de Varemo tardó en contestar y no se supo si llegó. Vuelve a intentarlo en un momento.';
const NO_SE_PUDO = 'No se pudo mandar el diagnóstico. Revisa tu internet y vuelve a intentarlo.';

/** En qué quedó, para quien lo acaba de mandar. `sinNube`: hay internet, y ella no contesta. */
export function resultado(envio: Envio, sinNube = false): DiagnosticoMandado {
  if (envio.estado === 'recibido' && envio.folio)
    return {
      ok: true,
      folio: envio.folio,
      texto: `Recibido, ${envio.folio}. Con este folio te ayudamos en soporte; ya lo estamos revisando.`,
    };
  if (envio.estado === 'esperando')
    return {
      ok: true,
      pendiente: true,
      texto: sinNube
        ? 'La nube de Varemo no contesta: el diagnóstico ya está listo y se manda solo en cuanto conteste. Su folio llega entonces.'
        : 'Sin internet: el diagnóstico ya está listo y se manda solo en cuanto vuelva. Su folio llega entonces.',
    };
  if (envio.estado === 'sin_saber') return { ok: false, texto: TARDO };
  return { ok: false, texto: (envio.estado === 'rechazado' && envio.error) || NO_SE_PUDO };
}

/** Lo mismo, para quien ya cerró la hoja; null si todavía espera: entonces se le avisa al salir. */
export function comoQuedo(quedo: DiagnosticoMandado): { titulo: string; texto: string } | null {
  if (!quedo.ok) return { titulo: 'Falta mandar tu diagnóstico', texto: quedo.texto };
  return 'folio' in quedo ? conFolio(quedo.folio) : null;
}

export const conFolio = (folio: string) => ({
  titulo: 'Diagnóstico mandado',
  texto: `Tu folio: ${folio}. Con él te ayudamos en soporte.`,
});

/** Para el que salió después, al volver el internet o la nube, y se quedó sin folio. */
export const sinFolio = ({ estado }: Envio): { titulo: string; texto: string } =>
  estado === 'sin_saber'
    ? {
        titulo: 'No se supo si llegó tu diagnóstico',
        texto:
          'Se mandó en cuanto se pudo, pero la nube de Varemo tardó en contestar. Vuelve a mandarlo.',
      }
    : {
        titulo: 'Tu diagnóstico no se pudo mandar',
        texto: 'Se intentó en cuanto se pudo y la nube de Varemo no lo recibió. Vuelve a mandarlo.',
      };
