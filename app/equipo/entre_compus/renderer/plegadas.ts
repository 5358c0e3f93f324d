// Al pie de «De tu equipo», cerrado: las copias de las carpetas, las filas y lo ya contestado en cada compu.

import { textoParaCopiar } from '../../../asistente/chat/comun/copiar.ts';
import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';
import {
  ponerOculto,
  ponerTexto,
  renglonTitulo,
} from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerLista } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { citado } from '../../../cimientos/texto/comun/comillas.ts';
import { cuando } from '../../../cimientos/texto/comun/cuando.ts';
import { hace } from '../../../cimientos/texto/comun/hora.ts';
import type { Espera } from '../comun/registros.ts';
import { contestado, copias, filas, resumenFilas } from '../comun/resumenes.ts';

/** Lo que dice cuánto hace de algo se pinta otra vez, a lo más, cada minuto. */
export const minuto = () => Math.floor(Date.now() / 60_000);

/**
 * These row types are read off the summary functions' return types, so a change of shape in
 * resumenes.ts reaches the painters below at type checking.
 */
type Copias = ReturnType<typeof copias>;
type Fila = ReturnType<typeof filas>[number];
type Contestado = ReturnType<typeof contestado>[number];

/**
 * `clave` is an id prefix: the page must already hold `#clave`, `#clave-resumen` and
 * `#clave-filas`, since the assertions only silence the compiler. `de` gives a row its identity
 * and `fila` builds it.
 */
function plegada<T>(
  clave: string,
  titulo: string,
  datos: readonly T[],
  de: (dato: T) => string,
  fila: (dato: T) => HTMLElement,
): void {
  ponerOculto($(`#${clave}`)!, datos.length === 0);
  ponerTexto($(`#${clave}-resumen`)!, titulo);
  // Rows say how long ago something happened, which goes stale while the data stays equal, so the
  // current minute travels with them.
  ponerFilas($(`#${clave}-filas`)!, datos, { clave: de, fila, con: [minuto(), titulo] });
}

/**
 * A folder gives one chip, or two when something is unreviewed: with `sinRevisar` at 3 a second
 * one says “3 sin revisar”, and at 0 it is left out.
 */
const deLaCopia = ({ quien, cuales }: Copias[number]): HTMLElement => {
  const chips = cuales.flatMap(({ cual, fecha, sinRevisar }): Pastilla[] => [
    { texto: `${cual}: ${hace(fecha)}`, tono: '' },
    ...(sinRevisar > 0 ? [{ texto: `${sinRevisar} sin revisar`, tono: 'warn' } as const] : []),
  ]);
  return con(nodo('div', 'copias-compu'), nodo('strong', 'tal-cual', quien), pastillas(chips));
};

function renglonesDe(caja: HTMLElement, clave: string, textos: readonly (readonly Node[])[]) {
  // The parts are bare nodes with no id, so position serves as the key; two lines with the same
  // text still get different keys.
  const datos = textos.map((partes, i) => ({ i, partes }));
  const fila = ({ partes }: { partes: readonly Node[] }) => con(nodo('div', 'nota'), ...partes);
  ponerLista(caja, datos, { clave: ({ i }) => String(i), fila }, clave);
}

function deLaFila({ compu, corren, deOtras, esperan, programados, quien }: Fila): HTMLElement {
  const n = programados.length;
  const chips: Pastilla[] = [
    { texto: `${corren.length} corriendo`, tono: 'azul' },
    { texto: `${esperan.length} en fila`, tono: 'warn' },
    { texto: `${n} ${n === 1 ? 'programado' : 'programados'}`, tono: '' },
  ];
  // Every line here is the name first and then at least one detail. The step that builds the nodes
  // relies on that order.
  const renglones = [
    ...corren.map(({ desde, papel = '' }) => [
      citado(papel),
      desde ? `corriendo, empezó ${hace(desde)}` : 'corriendo',
    ]),
    ...esperan.map(({ papel = '', porque }) => [citado(papel), `en fila: ${porque}`]),
    ...programados.map(uno => {
      const tras = uno.tras_papel;
      const luego = tras ? `cuando termine ${citado(tras)}` : 'en cuanto pueda';
      // Si su hora pasó con su compu apagada, se pide en cuanto la prendan: «hoy a las 6» sería la de otro día.
      const falta = uno.cuando && Date.parse(uno.cuando) > Date.now();
      const aQueHora = falta ? cuando(uno.cuando!) : luego;
      return [uno.que ?? '', aQueHora, ...(uno.quien ? [`lo pidió ${uno.quien}`] : [])];
    }),
  ];
  const caja = nodo('div', 'de-equipo-renglones');
  // `['Bancos', 'corriendo']` becomes a span with “Bancos” and the text “ · corriendo”. As there
  // is always a detail, the separator never hangs loose.
  const partes = renglones.map(([que = '', ...mas]) => [
    nodo('span', 'tal-cual', que),
    document.createTextNode(` · ${mas.join(' · ')}`),
  ]);
  renglonesDe(caja, `de-equipo-fila-${compu}`, partes);
  const cuantos = deOtras === 1 ? 'va también 1 papel' : `van también ${deOtras} papeles`;
  // Zero counts are dropped here by their text: 2 running, 0 waiting and 1 scheduled leave “2
  // corriendo” and “1 programado”. When `deOtras` is 0 the closing note is not built.
  return con(
    nodo('div', 'de-equipo-compu'),
    renglonTitulo(
      nodo('strong', 'tal-cual', quien),
      pastillas(chips.filter(({ texto }) => !texto.startsWith('0 '))),
    ),
    caja,
    deOtras > 0 && nodo('p', 'nota', `En su fila ${cuantos} de otras auditorías.`),
  );
}

function deLoContestado({ compu, cosas, quien }: Contestado): HTMLElement {
  const caja = nodo('div', 'de-equipo-renglones');
  const partes = cosas.map(({ fecha, por, respuesta, tema, titulo }) => {
    // Missing parts are filtered out before joining, so no separator is left over; with none
    // present the string is empty and the paragraph below is omitted.
    const quienYCuando = [por, fecha && hace(fecha), tema].filter(Boolean).join(' · ');
    return [
      nodo('strong', 'tal-cual', titulo),
      nodo('p', 'nota-papel', `Se contestó: ${textoParaCopiar(respuesta)}`),
      ...(quienYCuando ? [nodo('p', 'nota chica tal-cual', quienYCuando)] : []),
    ];
  });
  // The queue list of the same computer is also keyed by `compu`; the different prefix keeps the
  // two apart.
  renglonesDe(caja, `de-equipo-contestado-${compu}`, partes);
  return con(nodo('div', 'de-equipo-compu'), nodo('strong', 'tal-cual', quien), caja);
}

/**
 * seccion.ts calls this before it decides whether to hold back the rows someone is writing in, so
 * these folds are refreshed even then.
 */
export function pintarPlegadas(espera: Espera | null): void {
  const suyas = copias(espera);
  const mias = suyas.find(({ mia }) => mia)?.cuales.map(({ fecha }) => fecha) ?? [];
  // Sorting compares text, so the last one is the latest only while the dates share a form that
  // sorts by time. `map` made a new array, so the summary keeps its order; with no dates the title
  // loses its ending.
  const ultima = mias.sort().at(-1);
  const titulo = `Las copias de las carpetas${ultima ? ` · aquí, ${hace(ultima)}` : ''}`;
  plegada('de-equipo-copias', titulo, suyas, ({ quien }) => quien, deLaCopia);
  const deCompu = ({ compu }: { compu: string }) => compu;
  const todas = filas(espera);
  plegada(
    'de-equipo-otras-filas',
    `La fila de las otras compus · ${resumenFilas(todas)}`,
    todas,
    deCompu,
    deLaFila,
  );
  const cosas = contestado(espera);
  // Counts answers, not computers: two computers with 3 and 1 give 4.
  const n = cosas.reduce((suma, una) => suma + una.cosas.length, 0);
  plegada(
    'de-equipo-contestado',
    `Lo ya contestado en las otras compus · ${n}`,
    cosas,
    deCompu,
    deLoContestado,
  );
}

/** Si hay algo que ver, aunque ninguna compu espere nada. */
export const hayPlegadas = (espera: Espera | null): boolean =>
  copias(espera).length > 0 || filas(espera).length > 0 || contestado(espera).length > 0;
