// Los avisos del panel que se pliegan a su título. Quien pinta uno lo arma una vez, con lo que lleva
// dentro, y después sólo cambia sus textos:
//
//   armarAviso('aviso-memoria', 'memoria', 'Papeles esperando memoria libre', texto, botones);
//
// Lo que se lee plegado lo escribe `cabezaAviso`. Al cambiar de auditoría se vuelven a plegar.
import { ponerOculto } from '../../piezas/renderer/comunes.ts';
import { svg } from '../../piezas/renderer/iconos/iconos.ts';
import { $, adorno, con, nodo, type Quiza } from '../../piezas/renderer/nodo.ts';
import { desplegar } from '../../piezas/renderer/pliegues/todo.ts';

export function armarAviso(
  id: string,
  icono: string,
  titulo: string,
  ...dentro: readonly Quiza<Node>[]
): void {
  const cuerpo = con(nodo('div', 'aviso-cuerpo'), ...dentro);
  cuerpo.id = `cuerpo-${id}`;
  cuerpo.hidden = true;
  const cabeza = nodo('button', 'aviso-cabeza press');
  cabeza.insertAdjacentHTML('beforeend', svg(icono));
  con(
    cabeza,
    nodo('span', 'aviso-rotulo', titulo),
    nodo('span', 'aviso-pastillas'),
    adorno('flecha'),
  );
  cabeza.ariaExpanded = 'false';
  cabeza.setAttribute('aria-controls', cuerpo.id);
  cabeza.addEventListener('click', () => desplegar(cabeza, cuerpo, cabeza.ariaExpanded !== 'true'));
  const aviso = $(`#${id}`)!;
  // El que ya se veía dice otra cosa: sigue como lo dejó la persona.
  const abierto = !aviso.hidden && $(`#${cuerpo.id}`)?.hidden === false;
  aviso.classList.add('aviso-plegable');
  aviso.replaceChildren(cabeza, cuerpo);
  if (abierto) desplegar(cabeza, cuerpo, true);
}

/** Enseña el aviso. Sale plegado, salvo que haya que leerlo sin abrirlo. */
export function mostrarAviso(id: string, abierto = false): void {
  if (abierto) desplegar($(`#${id} > .aviso-cabeza`)!, $(`#cuerpo-${id}`)!, true);
  ponerOculto($(`#${id}`)!, false);
}
