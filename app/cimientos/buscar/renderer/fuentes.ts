// Dónde busca la hoja "Buscar". Cada tema da lo suyo, y cada resultado sabe llevar a su lugar.

import type { ClaveDeGrupo, Fuentes, ItemDeBusqueda } from '../../panel/comun/navegar.ts';
import { laQueSeVe } from '../../panel/renderer/en_esta.ts';
import { vecindad } from '../../piezas/renderer/vecindad.ts';

export interface Resultado extends ItemDeBusqueda {
  /** Lleva a su lugar: no le escribe a nadie ni cambia nada. */
  ir(): unknown;
  /** Su lugar es una hoja, que se abre sobre las que haya; los demás están en la página. */
  enHoja?: true;
}

type Reunir = () => readonly Resultado[] | Promise<readonly Resultado[]>;

const { vecinos, poner } = vecindad<Record<ClaveDeGrupo, Reunir>>();
export const ponerDondeBuscar = poner;

/** Lo que hay ahora en todas; de la que falle no sale nada. */
export async function armarFuentesBuscar(): Promise<Fuentes<Resultado>> {
  const en = laQueSeVe();
  const reunidas = await Promise.all(
    Object.entries(vecinos).map(async ([clave, reunir]) => {
      const items = await Promise.resolve(reunir?.()).catch(() => null);
      return [clave, items ?? []] as const;
    }),
  );
  // Mientras tanto pudo llegar otra auditoría: el «P1» que se halló es de la de antes.
  return en === laQueSeVe() ? Object.fromEntries(reunidas) : armarFuentesBuscar();
}
