// «Comentarios», arriba a la derecha: reportar un error o mandar una sugerencia, desde cualquier pantalla.
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { TipoDeComentario } from '../comun/registros.ts';

const boton = () => $('#comentarios-boton')!;
const menu = () => $('#comentarios-menu')!;
const opciones = () => [...menu().querySelectorAll<HTMLElement>('[role="menuitem"]')];

function poner(abierto: boolean): void {
  // Se cierra con cada clic en la página: si ya lo estaba, nada se escribe.
  if (menu().hidden !== abierto) return;
  ponerOculto(menu(), !abierto);
  boton().ariaExpanded = String(abierto);
}

export const cerrarMenuComentarios = (): void => poner(false);

function alTeclear(tecla: KeyboardEvent): void {
  if (menu().hidden) return;
  if (tecla.key === 'Escape') {
    cerrarMenuComentarios();
    boton().focus();
    return;
  }
  const paso = { ArrowDown: 1, ArrowUp: -1 }[tecla.key];
  if (!paso) return;
  tecla.preventDefault();
  const todas = opciones();
  const actual = todas.indexOf(document.activeElement as HTMLElement);
  todas.at((actual + paso) % todas.length)!.focus();
}

export function iniciarMenu(abrir: (tipo: TipoDeComentario) => unknown): void {
  boton().addEventListener('click', clic => {
    clic.stopPropagation();
    poner(menu().hidden !== false);
    if (!menu().hidden) opciones()[0]!.focus();
  });
  for (const opcion of opciones())
    opcion.addEventListener('click', () => abrir(opcion.dataset.tipo as TipoDeComentario));
  for (const uno of [menu(), boton()]) uno.addEventListener('keydown', alTeclear);
  // Quien sigue de largo con Tab no lo deja abierto.
  menu().addEventListener('focusout', ({ relatedTarget }) => {
    const a = relatedTarget as Node | null;
    if (a && !menu().contains(a) && !boton().contains(a)) cerrarMenuComentarios();
  });
  // Antes que los oyentes de la página: algunos se quedan con el clic.
  addEventListener(
    'click',
    ({ target }) => {
      const afuera = !menu().contains(target as Node) && !boton().contains(target as Node);
      if (afuera) cerrarMenuComentarios();
    },
    true,
  );
}
