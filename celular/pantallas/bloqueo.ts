// Cerrada: sólo la abre el bloqueo del celular. Lo que se leyó se olvida al cerrarse.
import { $ } from '../../app/cimientos/piezas/renderer/nodo.ts';
import { donde, mostrar } from '../marco/pantallas.ts';
import { decir } from '../marco/piezas.ts';

const SIN_USARLA = 5 * 60_000;

/** Falla con una frase si la persona no la abrió. */
type Abrir = () => Promise<unknown>;
let abrir: Abrir | null = null;
let usada = Date.now();

const alOlvidarse: (() => void)[] = [];
export const alOlvidar = (f: () => void): void => void alOlvidarse.push(f);

/** De lo que se leyó no queda nada en la página, ni escondido. */
export function olvidarLoLeido(): void {
  for (const olvidar of alOlvidarse) olvidar();
  for (const una of document.querySelectorAll('[data-leido]')) una.replaceChildren();
  $<HTMLTextAreaElement>('#decidir-texto')!.value = '';
}

export function cerrar(como: Abrir): void {
  abrir = como;
  olvidarLoLeido();
  decir($('#bloqueo-mensaje')!, '');
  mostrar('bloqueo');
}

/** A los 5 minutos sin tocarla, también si el celular se quedó en la bolsa. */
export function cerrarSola(): void {
  const seUso = () => {
    usada = Date.now();
  };
  const ver = () => {
    const abierta = !['inicio', 'escanear', 'bloqueo', null].includes(donde());
    if (abrir && abierta && Date.now() - usada > SIN_USARLA) cerrar(abrir);
  };
  for (const que of ['pointerdown', 'keydown', 'scroll'])
    addEventListener(que, seUso, { passive: true });
  setInterval(ver, 10_000);
  document.addEventListener('visibilitychange', ver);
}

export function prepararBloqueo(): void {
  const boton = $<HTMLButtonElement>('#abrir')!;
  boton.addEventListener('click', async () => {
    boton.disabled = true;
    decir($('#bloqueo-mensaje')!, '');
    await abrir?.().catch(error => decir($('#bloqueo-mensaje')!, error.message, 'error'));
    usada = Date.now();
    boton.disabled = false;
  });
}
