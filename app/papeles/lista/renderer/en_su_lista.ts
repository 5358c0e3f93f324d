// De un papel a su renglón en otra lista del panel, aunque ahí espere tras «Ver más» o entre los que esperan lo mismo.

import { llavePapel, type Papel } from '../../../cimientos/panel/comun/avance.ts';
import { irASeccion } from '../../../cimientos/panel/renderer/ir.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { llevarA } from '../../../cimientos/piezas/renderer/teclado/llevar.ts';

export function irASuRenglon(
  lista: string,
  { rubro, nombre }: Pick<Papel, 'rubro' | 'nombre'>,
): void {
  irASeccion(lista);
  const seccion = $(lista);
  if (!seccion || seccion.hidden) return;
  const llave = llavePapel(rubro, nombre);
  const suyo = () =>
    [...seccion.querySelectorAll<HTMLElement>('.fila-papel')].find(
      fila => fila.dataset.papel === llave,
    );
  // Primero lo que guarda la lista entera, que va al final; después, lo de sus grupos.
  for (let mas: HTMLElement | undefined; !suyo(); mas.click()) {
    mas = [...seccion.querySelectorAll<HTMLElement>('.ver-mas')].at(-1);
    if (!mas) return;
  }
  const renglon = suyo()!;
  renglon
    .closest('.fila-plegable')
    ?.querySelector<HTMLElement>('.fila-cabeza[aria-expanded="false"]')
    ?.click();
  llevarA(renglon);
}
