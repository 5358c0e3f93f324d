// El renglón de algo que se revisó de un papel, con sus fuentes como en un explorador de archivos.
import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { nombreDeArchivo } from '../../../cimientos/piezas/comun/nombre_archivo.ts';
import { botonesJuntos, renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { iconoArchivo } from '../../../cimientos/piezas/renderer/iconos/iconos.ts';
import {
  adorno,
  con,
  negritas,
  nodo,
  type Quiza,
} from '../../../cimientos/piezas/renderer/nodo.ts';
import { verMas } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import type { Fila, Fuente, Renglon } from '../comun/fila.ts';

/** Con la que empiezan las clases de sus partes. */
export type De = 'semaforo' | 'excelencia';

const renglon = (de: De, [etiqueta, texto]: Renglon): HTMLElement =>
  con(
    nodo('div', `${de}-renglon`),
    etiqueta && negritas(`${etiqueta}:`),
    etiqueta ? ` ${texto}` : texto,
  );

export const comoTexto = (renglones: readonly Renglon[]): string =>
  renglones.map(([etiqueta, texto]) => (etiqueta ? `${etiqueta}: ${texto}` : texto)).join(' ');

function fuente(de: De, { nombre, lugar, tono }: Fuente): HTMLElement {
  const fila = nodo('div', `fuente-citada ${de}-fuente`);
  fila.dataset.tono = tono;
  fila.insertAdjacentHTML(
    'beforeend',
    `<span class="archivo-icono">${iconoArchivo(nombre)}</span>`,
  );
  const suyo = con(nodo('span', 'lugar-carpeta'), tono && adorno('punto'), lugar);
  return con(
    fila,
    con(
      nodo('span', 'archivo-textos'),
      nodo('strong', 'nombre-carpeta tal-cual', nombreDeArchivo(nombre) || nombre),
      suyo,
    ),
  );
}

/** Dos papeles de rubros distintos pueden llamarse igual. */
function fuentes(de: De, { titulo, rubro, fuentes: suyas = [] }: ConTitulo): Quiza<HTMLElement> {
  if (suyas.length === 0) return null;
  const lista = con(nodo('div', 'fuentes-citadas'), ...suyas.map(una => fuente(de, una)));
  verMas(lista, `${de}-fuentes-${rubro}|${titulo}`);
  return lista;
}

/** De eso depende qué botones lleva un renglón, además de lo que dice. */
export const quienMira = () => [Boolean(soloVer), auxiliarEnEquipo(), yaCerrada()];

export interface ConTitulo extends Fila {
  titulo: string;
  rubro?: string | null;
  fuentes?: readonly Fuente[];
}

/** `lista` es el nombre del bloque. En la copia de una auditoría sólo se lee: no lleva botones. */
export function filaRevisada(
  de: De,
  lista: string,
  una: ConTitulo,
  decide: Quiza<HTMLElement> = null,
): HTMLElement {
  const { titulo, rubro, tono, chip, renglones, nota } = una;
  const textos = con(
    nodo('div', 'textos'),
    renglonTitulo(nodo('span', 'nombre-papel', titulo), pastillas([{ texto: chip, tono }])),
    rubro && nodo('p', 'nota chica', `Rubro ${rubro}`),
    ...renglones.map(uno => renglon(de, uno)),
    fuentes(de, una),
    // Es una frase: sus dos puntos no hacen una etiqueta.
    nota && con(nodo('p', 'detalle-trabaja'), nota),
  );
  const contexto = comoTexto(renglones);
  const botones =
    !soloVer &&
    botonesJuntos(
      'bloque-botones',
      decide,
      botonPlaticar('Antes de firmar', `${lista}: ${titulo}`, contexto),
    );
  return con(nodo('div', 'fila-lista'), textos, botones);
}
