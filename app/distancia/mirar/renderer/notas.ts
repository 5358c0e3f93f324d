// «Las notas» de una copia: las que se leen para revisar y, plegadas, las que usa el asistente.
import type { NotaDeCopia } from '../../../cimientos/panel/comun/copia.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { pintarSeccion } from '../../../cimientos/panel/renderer/seccion.ts';
import { alPintarVisor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { $, con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import {
  filaPlegable,
  ponerCuenta,
  ponerLista,
} from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { botonLeer } from './leer_nota.ts';

const QUE_SON = 'Lo que escribió el asistente: las notas de revisión de cada papel.';
const DEL_ASISTENTE =
  'El estado de la auditoría, sus mapas y la guía de fuentes: son para que el asistente no pierda el hilo, y no hace falta leerlos para revisar.';

/**
 * `botonLeer` receives only the path and folder, so the note's title is put into the accessible
 * label here; that tells one row's button from another's.
 */
function filaDe({ titulo, ruta, carpeta, deUnPapel }: NotaDeCopia): HTMLElement {
  const leer = botonLeer(ruta, carpeta);
  leer.ariaLabel = `Leer “${titulo}”`;
  return con(
    nodo('div', 'fila-lista fila-papel'),
    con(
      nodo('div', 'textos'),
      nodo('p', 'nombre-papel tal-cual', titulo),
      nodo('p', 'rubro-papel', deUnPapel ? 'Nota de un papel' : 'De la auditoría'),
    ),
    con(nodo('div', 'botones-tarjeta'), leer),
  );
}

const COMO = {
  // The folder is part of the key so that equal paths in different folders stay distinct: `a.md`
  // gives `|a.md` without a folder and `x|a.md` in folder `x`.
  clave: ({ carpeta, ruta }: NotaDeCopia) => `${carpeta ?? ''}|${ruta}`,
  fila: filaDe,
};

/**
 * Takes the whole group of assistant notes and returns one collapsible row, with the group's size
 * in its pill.
 */
function delAsistente(notas: readonly NotaDeCopia[]): HTMLElement {
  const filas = nodo('div', 'filas');
  ponerLista(filas, notas, COMO, 'notas-del-asistente-filas');
  const cuantas = pastillas([{ texto: String(notas.length) }]);
  const fila = filaPlegable('notas-del-asistente', 'Lo que usa el asistente', cuantas, [
    nodo('p', 'nota chica', DEL_ASISTENTE),
    filas,
  ]);
  fila.classList.add('notas-del-asistente');
  return fila;
}

function pintarNotas(): void {
  // With no copy being viewed this falls back to an empty list, so the count is 0 and the
  // section's condition is false.
  const notas = soloVer?.notas ?? [];
  ponerCuenta($('#cuenta-notas'), notas.length);
  pintarSeccion('#lista-notas', notas.length > 0, () => {
    const cuerpo = $('#cuerpo-notas')!;
    // The containers are built only while the body is empty; later paints reuse them, and the
    // `querySelector` calls below depend on them.
    if (cuerpo.childElementCount === 0)
      con(
        cuerpo,
        nodo('p', 'nota', QUE_SON),
        nodo('div', 'filas notas-filas'),
        nodo('div', 'filas notas-asistente'),
      );
    // The section count covers both halves: with 5 notes, 2 of them for the assistant, it gets 5,
    // the open list 3 and the pill 2.
    const suyas = notas.filter(una => una.paraElAsistente);
    const demas = notas.filter(una => !una.paraElAsistente);
    const cambio = ponerLista(cuerpo.querySelector('.notas-filas')!, demas, COMO, 'notas');
    const caja = cuerpo.querySelector('.notas-asistente')!;
    // The group is passed as a single item under a constant key, or as no items when empty, so no
    // empty collapsible is requested.
    const otra = ponerFilas(caja, suyas.length > 0 ? [suyas] : [], {
      clave: () => 'todas',
      fila: delAsistente,
    });
    // Both lists are already updated here; calling the second inside the `||` would skip it
    // whenever the first had changed.
    return cambio || otra;
  });
}

export const iniciarNotasDeLaCopia = (): void => alPintarVisor(pintarNotas);
