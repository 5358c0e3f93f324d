// Aplica el tamaño de la letra y pinta los dos tamaños en "Apariencia".

import { dejarAviso } from '../../piezas/renderer/botones/globo.ts';
import { pintarOpciones } from '../../piezas/renderer/campos/opciones.ts';
import { traer } from '../../piezas/renderer/desplazar.ts';
import { $ } from '../../piezas/renderer/nodo.ts';
import { volverACortar } from '../../piezas/renderer/pliegues/pliegues.ts';
import { varemo } from '../../puente/renderer/puente.ts';
import type { TextSizeView } from '../comun/letra.ts';

let aplicada: number | null = null;
const alCambiar = [volverACortar];

/** Corre cuando la letra cambia de tamaño: lo que se midió con la otra ya no vale. */
export const alCambiarLetra = (f: () => void): void => void alCambiar.push(f);

/** Al crecer la letra o toda la aplicación, el tamaño que se acaba de escoger sigue a la vista: ahí mismo se regresa. */
function aLaVista(): void {
  const bloque = $('#letra-texto :focus, #letra-tamano :focus')?.closest('.leyes-bloque');
  if (bloque) traer(bloque);
}

const poner = (riel: string, valor: string, pedido: Promise<TextSizeView>) =>
  void pedido.then(pintarLetra, () =>
    dejarAviso($(`${riel} [data-valor="${valor}"]`)!, {
      estado: 'No se pudo guardar; intenta otra vez.',
    }),
  );

export function pintarLetra(vista: TextSizeView | null | undefined): void {
  if (!vista) return;
  pintarOpciones($('#letra-tamano')!, vista.opciones, vista.letra, valor =>
    poner('#letra-tamano', valor, varemo.ponerLetra(valor)),
  );
  pintarOpciones($('#letra-texto')!, vista.opcionesTexto, vista.texto, valor =>
    poner('#letra-texto', valor, varemo.ponerTexto(valor)),
  );
  document.documentElement.style.setProperty('--letra', String(vista.escala));
  const cambio = aplicada !== null && aplicada !== vista.escala;
  aplicada = vista.escala;
  if (!cambio) return;
  for (const f of alCambiar) f();
  aLaVista();
}

export function iniciarLetra(): void {
  varemo.alLetra(pintarLetra);
  addEventListener('resize', aLaVista);
  varemo.letra().then(pintarLetra, () => {});
}
