// Aplica el tamaño de la letra y pinta los dos tamaños en "Apariencia".

import { pintarOpciones } from '../../piezas/renderer/campos/opciones.ts';
import { $ } from '../../piezas/renderer/nodo.ts';
import { varemo } from '../../puente/renderer/puente.ts';
import type { TextSizeView } from '../comun/letra.ts';

let aplicada: number | null = null;
const alCambiar: (() => void)[] = [];

/** Corre cuando la letra cambia de tamaño: lo que se midió con la otra ya no vale. */
export const alCambiarLetra = (f: () => void): void => void alCambiar.push(f);

export function pintarLetra(vista: TextSizeView | null | undefined): void {
  if (!vista) return;
  pintarOpciones($('#letra-tamano')!, vista.opciones, vista.letra, async valor =>
    pintarLetra(await varemo.ponerLetra(valor)),
  );
  pintarOpciones($('#letra-texto')!, vista.opcionesTexto, vista.texto, async valor =>
    pintarLetra(await varemo.ponerTexto(valor)),
  );
  document.documentElement.style.setProperty('--letra', String(vista.escala));
  const cambio = aplicada !== null && aplicada !== vista.escala;
  aplicada = vista.escala;
  if (cambio) for (const f of alCambiar) f();
}

export function iniciarLetra(): void {
  varemo.alLetra(pintarLetra);
  varemo.letra().then(pintarLetra, () => {});
}
