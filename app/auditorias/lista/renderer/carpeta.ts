// El renglón de una carpeta: su nombre y, si se pide, dónde está en palabras. Nunca su ruta.
//
//   pintarCarpeta(caja, ruta);

import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { svg } from '../../../cimientos/piezas/renderer/iconos/iconos.ts';
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { amigable } from '../comun/lugares.ts';

/**
 * `pendiente` es una que todavía no existe: se ve cómo va a quedar. Sin ninguna, no se ve nada. `completa` no
 * acorta su lugar.
 */
export function pintarCarpeta(
  caja: HTMLElement,
  ruta: string | null,
  pendiente: { nombre: string; lugar: string } | null = null,
  { completa = false } = {},
): void {
  const { nombre, lugar } = (ruta ? amigable(ruta, { completa }) : pendiente) ?? {
    nombre: '',
    lugar: '',
  };
  ponerOculto(caja, !nombre);
  if (!nombre) return;
  if (!caja.firstChild) {
    const donde = con(
      nodo('details', 'carpeta-donde'),
      nodo('summary', '', '¿Dónde está?'),
      nodo('p', 'nota chica tal-cual'),
    );
    caja.insertAdjacentHTML('beforeend', svg('carpeta'));
    con(caja, con(nodo('div', 'textos'), nodo('p', 'carpeta-nombre tal-cual'), donde));
  }
  caja.classList.toggle('pendiente', !ruta);
  const [suNombre, donde] = [
    caja.querySelector<HTMLElement>('.carpeta-nombre')!,
    caja.querySelector<HTMLElement>('.carpeta-donde')!,
  ];
  ponerTexto(suNombre, nombre);
  suNombre.title = nombre;
  ponerTexto(donde.querySelector('p')!, `en ${lugar}`);
  ponerOculto(donde, !lugar);
}
