// El renglón de un papel en cualquier lista del panel: su nombre y cómo está, de qué rubro es, lo que
// dice su nota y lo que se puede hacer.

import { llavePapel, type Papel } from '../../../cimientos/panel/comun/avance.ts';
import type { Pastilla } from '../../../cimientos/panel/comun/estados.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { laQueSeVe } from '../../../cimientos/panel/renderer/en_esta.ts';
import { almacen } from '../../../cimientos/piezas/renderer/almacen.ts';
import { abrirDesde } from '../../../cimientos/piezas/renderer/botones/abrir.ts';
import { apagar } from '../../../cimientos/piezas/renderer/botones/apagar.ts';
import { renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { boton, con, nodo, type Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { claveDe, EL_PAPEL, marcarAbierta } from '../../revision/comun/abiertas.ts';
import { vecinos } from './vecinos.ts';

export const claveDePapel = ({ rubro, nombre }: Pick<Papel, 'rubro' | 'nombre'>): string =>
  `${rubro}|${nombre}`;

/** Junto a un nombre cabe menos que sola. */
const larga = ({ texto }: Pastilla) => texto.length > 28;

interface Partes {
  papel: Papel;
  /** Sin él va entre los de su rubro, que ya lo dice. */
  rubro?: string;
  estado?: readonly Quiza<Pastilla>[];
  nota?: string | null;
  dentro?: readonly Quiza<Node>[];
  botones?: readonly Quiza<Node>[];
}

export function renglonDePapel({
  papel,
  rubro,
  estado = [],
  nota = papel.nota,
  dentro = [],
  botones = [],
}: Partes): HTMLElement {
  const chips = estado.filter(uno => Boolean(uno)) as Pastilla[];
  // En una copia, lo que se hace con él pasa por la compu que lo tiene.
  const copia = soloVer && vecinos.enLaCopia?.(papel, { entero: !rubro });
  const acciones = copia ? [] : (botones.filter(uno => Boolean(uno)) as Node[]);
  const fila = nodo('div', `${rubro ? 'fila-lista' : 'papel'} fila-papel`);
  fila.dataset.estado = papel.estado;
  fila.dataset.papel = llavePapel(papel.rubro, papel.nombre);
  return con(
    fila,
    con(
      nodo('div', 'textos'),
      renglonTitulo(
        nodo('span', 'nombre-papel tal-cual', papel.nombre),
        chips.length > 0 && pastillas(chips, chips.some(larga) ? 'larga' : ''),
      ),
      rubro && nodo('p', 'rubro-papel', rubro),
      // Lo demás que se dice aquí sí lo dice la aplicación.
      nota && nodo('p', `nota-papel${nota === papel.nota ? ' anotado' : ''}`, nota),
      ...dentro,
      copia?.dice,
    ),
    acciones.length > 0 &&
      con(nodo('div', rubro ? 'botones-tarjeta' : 'papel-derecha'), ...acciones),
    copia?.hace,
  );
}

const SIN_CORRIDA =
  'No quedó anotada la corrida que hizo este papel, así que no sé qué archivo abrir. Pregúntale al asistente dónde quedó.';

export function botonAbrir({ corrida }: Papel, clase = 'boton-vidrio'): HTMLButtonElement {
  const suyo = boton(clase, 'Abrir', async () => {
    const trabajo = laQueSeVe();
    if (await abrirDesde(suyo, varemo.abrirPapel(String(corrida), trabajo)))
      marcarAbierta(almacen, claveDe(trabajo, corrida), EL_PAPEL);
  });
  if (!corrida) apagar(suyo, { titulo: 'Abrir', estado: SIN_CORRIDA });
  return suyo;
}
