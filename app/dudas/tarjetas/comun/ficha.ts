// La ficha de la empresa en el panel: lo que se pregunta de ella, lo que espera al revisor y lo que sigue en
// los mapas.

import type { Tarjeta } from '../../../asistente/sesiones/comun/tarjeta.ts';
import { seccionFicha } from './palabras.ts';

/** Cuántas van, para decirlo en una frase. */
export interface CuentaDeLaFicha {
  contestadas: number;
  aceptadas: number;
  /** Se agregaron solas antes de que las revisara nadie, y cuántas ya se revisaron. */
  agregadas: number;
  revisadas: number;
  conElJuez: number;
}

export interface PropuestaEnUnMapa {
  archivo: string;
  renglon: number | null;
  /** El nombre de su mapa. */
  donde: string;
  seccion: string;
  texto: string;
  papeles: string;
  /** Se revisa hasta que su papel se pruebe desde cero. */
  espera: boolean;
}

/** Las que siguen escritas en los mapas, sin pasar a la aplicación. */
export interface EnLosMapas {
  porPasar: PropuestaEnUnMapa[];
  /** Las que no caben en la lista. */
  mas: number;
  /** Se quedan ahí: tienen poca prueba, o esperan a que se haga su papel. */
  enEspera: number;
}

const UNA_HORA = 3_600_000;

/** Las que la persona contesta aquí, y las que acaba de contestar. */
export const paraLaFicha = (preguntas: readonly Tarjeta[], ahora = Date.now()): Tarjeta[] =>
  preguntas
    .filter(({ tipo, ficha, estado, respuesta }) => {
      if (!ficha || !['ficha', 'agregada'].includes(tipo)) return false;
      const reciente = respuesta !== null && ahora - Date.parse(respuesta.t) < UNA_HORA;
      return ['abierta', 'agregada', 'por_corregir'].includes(estado) || reciente;
    })
    .sort((a, b) => Number(a.id.slice(1)) - Number(b.id.slice(1)));

export const cuantasEnMapas = (mapas: EnLosMapas | null): number =>
  mapas ? mapas.porPasar.length + mapas.mas : 0;

function enCuantosMapas({ porPasar, mas }: EnLosMapas): string {
  const n = new Set(porPasar.map(({ donde }) => donde)).size;
  if (mas > 0) return 'en los mapas';
  return n === 1 ? 'en un mapa' : `en ${n} mapas`;
}

export function siguenEnMapas(mapas: EnLosMapas): string {
  const n = cuantasEnMapas(mapas);
  const cuantas = n === 1 ? 'Una más sigue' : `${n} más siguen`;
  return `${cuantas} ${enCuantosMapas(mapas)}, sin pasar a la app.`;
}

/** Para bajar a ellas desde arriba de las tarjetas. */
export function verLasQueSiguen(mapas: EnLosMapas): string {
  const n = cuantasEnMapas(mapas);
  return `Ver ${n === 1 ? 'la que sigue' : `las ${n} que siguen`} ${enCuantosMapas(mapas)}`;
}

export const dondeToca = ({ seccion, papeles }: PropuestaEnUnMapa): string =>
  [seccionFicha(seccion), papeles && `toca: ${papeles}`].filter(Boolean).join(' · ');

/** Lo que no espera nada de la persona, cada cosa en una frase; vacía, no hay qué decir. */
export function notasDeLaFicha(
  cuenta: CuentaDeLaFicha | null,
  mapas: EnLosMapas | null,
): { conElJuez: string; enEspera: string; contestadas: string } {
  const { contestadas: c = 0, aceptadas: a = 0, conElJuez: j = 0 } = cuenta ?? {};
  const { agregadas: g = 0, revisadas: v = 0 } = cuenta ?? {};
  const e = mapas?.enEspera ?? 0;
  const faltan = g - v;
  const revision =
    faltan === 0
      ? g === 1
        ? 'ya está revisada'
        : 'ya están revisadas todas'
      : `${faltan === 1 ? 'falta revisar 1' : `faltan revisar ${faltan}`}: también las revisa él`;
  const solas =
    g > 0 &&
    `${g === 1 ? 'Se agregó sola 1' : `Se agregaron solas ${g}`} antes del asistente revisor (${revision}).`;
  const quedaron = a === 0 ? 'ninguna quedó' : a === 1 ? '1 quedó' : `${a} quedaron`;
  const ya = c > 0 && `Ya contestaste ${c}: ${quedaron} en la ficha.`;
  const esperan =
    j === 1
      ? 'Una espera al asistente revisor: entra en cuanto él la apruebe, y si duda, te llega aquí.'
      : `${j} esperan al asistente revisor: entran en cuanto él las apruebe, y si duda, te llega aquí.`;
  const enEspera =
    e === 1
      ? 'Una más se queda en los mapas: tiene poca prueba o espera la corrida de su papel. Se agrega sola cuando otro periodo la confirme; si espera, se pregunta después de su corrida.'
      : `${e} más se quedan en los mapas: tienen poca prueba o esperan la corrida de su papel. Se agregan solas cuando otro periodo las confirme; las que esperan, se preguntan después de su corrida.`;
  return {
    conElJuez: j > 0 ? esperan : '',
    enEspera: e > 0 ? enEspera : '',
    contestadas: [solas, ya].filter(Boolean).join(' '),
  };
}
