// El resumen que viaja con una copia. Lo escribió otra compu, quizá de otra versión.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import type { CopyEntry, CopySummary } from './registros.ts';

/** Lo que no tiene su forma cuenta como que no viene. */
export function resumenDe({ resumen }: Pick<CopyEntry, 'resumen'>): CopySummary {
  const suyo = esRegistro(resumen) ? resumen : {};
  const { avance, equipo, fechas, te_espera, ...demas } = suyo;
  return {
    ...demas,
    ...(esRegistro(avance) && { avance }),
    ...(esRegistro(te_espera) && { te_espera }),
    ...(esRegistro(equipo) && { equipo: equipo as CopySummary['equipo'] }),
    ...(Array.isArray(fechas) && {
      fechas: fechas.filter(esRegistro as (una: unknown) => boolean),
    }),
  };
}

/** Lo que no es un número no cuenta. */
export const numero = (valor: unknown): number =>
  typeof valor === 'number' && Number.isFinite(valor) ? valor : 0;

/**
 * Una que también lleva esta compu: sus preguntas se contestan en su chat, y las de las demás, en “De tu equipo”. Ahí no sale
 * si otra usa su plantilla corregida.
 */
export function comoSeContestaAqui<R extends CopySummary>(resumen: R, esDeAqui: boolean): R {
  const { te_espera = {} } = resumen;
  const demas = numero(esDeAqui ? te_espera.contestar_ahi : te_espera.contestar_en_equipo);
  const suyos = esDeAqui ? 0 : numero(te_espera.de_plantilla);
  if (demas + suyos === 0) return resumen;
  const sinSuyos = (cuantos: unknown) => Math.max(0, numero(cuantos) - suyos);
  return {
    ...resumen,
    te_espera: {
      ...te_espera,
      contestar: numero(te_espera.contestar) + demas,
      pendientes: sinSuyos(te_espera.pendientes),
      para_decidir: sinSuyos(te_espera.para_decidir),
    },
  };
}

/**
 * Quien hace papeles no aprueba ni decide en una que llevan varios: sólo contesta lo de su chat, instruye sus papeles y dice
 * si usa una plantilla corregida.
 * `deAqui`: lo de su compu, sin las demás. `lePasaron`: las preguntas de las demás que le tocan.
 */
export const deQuienHacePapeles = <R extends CopySummary>(
  junto: R,
  deAqui: CopySummary,
  lePasaron = 0,
): R => ({
  ...junto,
  avance: { ...junto.avance, por_aprobar: 0 },
  te_espera: {
    ...junto.te_espera,
    pendientes: numero(deAqui.te_espera?.de_plantilla),
    contestar: numero(deAqui.te_espera?.contestar) + lePasaron,
    por_instruir: numero(deAqui.te_espera?.por_instruir),
  },
});

export const CERRADO = 'cerrado';

/** Como la va a contar esa compu en cuanto lo sepa: ya sólo se contesta lo que pregunta su asistente. */
export function comoCerrada(una: CopySummary): CopySummary {
  // Si ya lo sabe, lo que cuenta es de un cambio que alguien abrió después.
  if (una.legajo === CERRADO) return una;
  const { avance, te_espera, ...resumen } = una;
  const { contestar } = te_espera ?? {};
  return {
    ...resumen,
    avance: { ...avance, por_aprobar: 0 },
    te_espera: { ...(contestar && { contestar }) },
    legajo: CERRADO,
  };
}
