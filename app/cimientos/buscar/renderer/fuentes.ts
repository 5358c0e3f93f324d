// Dónde busca la hoja "Buscar". Cada tema ofrece lo suyo, y cada resultado sabe llevar a su lugar:
//
//   ofrecerAlBuscar('papeles', () => papeles.map(p => ({ titulo: p.nombre, ir: () => irAlPapel(p) })));
import type { ClaveDeGrupo, Fuentes, ItemDeBusqueda } from '../../panel/comun/navegar.ts';

export interface Resultado extends ItemDeBusqueda {
  /** Lleva a su lugar: no le escribe a nadie ni cambia nada. */
  ir(): unknown;
  /** Su lugar es una hoja, que se abre sobre las que haya; los demás están en la página. */
  enHoja?: true;
}

type Reunir = () => readonly Resultado[] | Promise<readonly Resultado[]>;

const ofrecidas: { clave: ClaveDeGrupo; reunir: Reunir }[] = [];

export const ofrecerAlBuscar = (clave: ClaveDeGrupo, reunir: Reunir): void =>
  void ofrecidas.push({ clave, reunir });

/** Lo que hay ahora en todas; de la que falle no sale nada. */
export async function armarFuentesBuscar(): Promise<Fuentes<Resultado>> {
  const reunidas = await Promise.allSettled(ofrecidas.map(async ({ reunir }) => reunir()));
  const fuentes: Partial<Record<ClaveDeGrupo, Resultado[]>> = {};
  for (const [i, reunida] of reunidas.entries()) {
    const { clave } = ofrecidas[i]!;
    if (reunida.status === 'fulfilled')
      fuentes[clave] = [...(fuentes[clave] ?? []), ...reunida.value];
  }
  return fuentes;
}
