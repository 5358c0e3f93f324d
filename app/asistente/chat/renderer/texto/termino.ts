// El globo de una palabra subrayada: dice qué es cuando el cursor descansa en ella, y se quita con
// cualquier clic, tecla o desplazamiento.

import { glosario } from '../../../../cimientos/glosario/renderer/glosario.ts';
import { ponerTexto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';

const DESCANSA = 350;
/** Lo que se desplaza bajo el cursor sin que él se mueva. */
const SE_DESPLAZAN = ['#mensajes', '#aclaracion-mensajes', '#nota-cuerpo'];

let terminoSobre: HTMLElement | null = null;
let relojTermino: ReturnType<typeof setTimeout> | undefined;

const globo = () => $('#termino-globo')!;
const soltarAnclas = () => {
  for (const otra of document.querySelectorAll('.termino.con-globo'))
    otra.classList.remove('con-globo');
};

export function mostrarTermino(marca: HTMLElement): void {
  const entrada = glosario.terminos[Number(marca.dataset.i)];
  if (!entrada || !marca.isConnected) return;
  soltarAnclas();
  marca.classList.add('con-globo');
  ponerTexto($('#termino-nombre')!, entrada.termino);
  ponerTexto($('#termino-que')!, entrada.que_es);
  const { left, width } = marca.getBoundingClientRect();
  globo().classList.toggle('hacia-la-izquierda', left + width / 2 > innerWidth / 2);
  if (!globo().matches(':popover-open')) globo().showPopover();
}

export function esconderTermino(): void {
  clearTimeout(relojTermino);
  if (!terminoSobre) return;
  terminoSobre = null;
  if (globo().matches(':popover-open')) globo().hidePopover();
  soltarAnclas();
}

export function iniciarTerminos(): void {
  document.addEventListener('pointerover', e => {
    const marca = (e.target as Element).closest<HTMLElement>('.termino');
    if (marca === terminoSobre) return;
    esconderTermino();
    // Con un botón apretado, la persona está seleccionando.
    if (!marca || e.buttons) return;
    terminoSobre = marca;
    relojTermino = setTimeout(() => mostrarTermino(marca), DESCANSA);
  });
  for (const suceso of ['pointerdown', 'keydown', 'wheel'])
    document.addEventListener(suceso, esconderTermino, { capture: true, passive: true });
  for (const lista of SE_DESPLAZAN)
    $(lista)?.addEventListener('scroll', esconderTermino, { passive: true });
  addEventListener('blur', esconderTermino);
}
