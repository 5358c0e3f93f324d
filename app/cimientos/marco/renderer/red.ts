// El aviso de la conexión, arriba, y su hoja: qué se puede hacer mientras y qué sigue solo al volver.
import type { NetworkNotice } from '../../nube/comun/registros.ts';
import { dejarAviso } from '../../piezas/renderer/botones/globo.ts';
import { ponerOculto, ponerTexto } from '../../piezas/renderer/comunes.ts';
import { correoSoporte } from '../../piezas/renderer/hojas/ayuda.ts';
import { type Hoja, hojaDe } from '../../piezas/renderer/hojas/hoja.ts';
import { $, nodo } from '../../piezas/renderer/nodo.ts';
import { ponerPastilla } from '../../piezas/renderer/senales/pastillas.ts';
import { varemo } from '../../puente/renderer/puente.ts';

let hoja: Hoja;
let aviso: NetworkNotice | null = null;

const renglones = (etiqueta: 'li' | 'p', frases: readonly string[] = [], clase = '') =>
  frases.map(frase => nodo(etiqueta, clase, frase));

function pintarHoja(a: Exclude<NetworkNotice, { tipo: 'volvio' }>): void {
  ponerTexto($('#red-titulo')!, a.titulo);
  ponerTexto($('#red-resumen')!, a.resumen);
  $('#red-puedes')!.replaceChildren(...renglones('li', a.puedes));
  $('#red-espera')!.replaceChildren(...renglones('li', a.espera));
  $('#red-ayuda-cuerpo')!.replaceChildren(...renglones('p', a.ayuda, 'nota'));
  $('#red-ayuda')!.hidden = !a.ayuda?.length;
  const sinNube = a.tipo === 'sin_nube';
  $('#red-soporte')!.hidden = !sinNube;
  $('#red-soporte-cuerpo')!.replaceChildren(...(sinNube ? [correoSoporte()] : []));
}

export function pintarRed(nuevo: NetworkNotice | null): void {
  aviso = nuevo;
  const pastilla = $<HTMLButtonElement>('#aviso-red')!;
  ponerOculto(pastilla, !nuevo);
  if (!nuevo) {
    hoja.cerrar();
    return;
  }
  pastilla.classList.toggle('volvio', nuevo.tipo === 'volvio');
  pastilla.classList.toggle('sin-nube', nuevo.tipo === 'sin_nube');
  // Que volvió se lee un momento: ya no hay nada que abrir.
  pastilla.disabled = nuevo.tipo === 'volvio';
  const texto = $('#aviso-red-texto')!;
  if (nuevo.tipo === 'sin_internet')
    ponerPastilla(texto, 'Sin internet', ' · sigue solo al volver');
  else ponerPastilla(texto, nuevo.texto);
  pastilla.ariaLabel = `${nuevo.texto}. ${nuevo.detalle}`;
  if (nuevo.tipo === 'volvio') hoja.cerrar();
  else pintarHoja(nuevo);
}

/** Para las fotos: pinta ese aviso y, si se pide, abre su hoja. */
export function probarRed(nuevo: NetworkNotice | null, abrir = false): void {
  pintarRed(nuevo);
  if (nuevo && abrir) $('#aviso-red')!.click();
}

async function revisarOtraVez(): Promise<void> {
  const boton = $('#red-revisar')!;
  // Con `disabled` perdería el foco a media revisión.
  boton.ariaDisabled = 'true';
  boton.textContent = 'Revisando…';
  const antes = aviso?.tipo;
  try {
    pintarRed(await varemo.revisarRed());
    // Sin red se sabe en un instante: sin decirlo, parecería que no se revisó.
    if (aviso?.tipo === antes) dejarAviso(boton, { estado: 'Ya se revisó, y sigue igual.' });
  } catch {
    // Se queda el último aviso: el botón vuelve para intentar otra vez.
  }
  boton.ariaDisabled = null;
  boton.textContent = 'Revisar otra vez';
}

export const sinInternet = (): boolean => aviso?.tipo === 'sin_internet';

export function iniciarRed(): void {
  hoja = hojaDe('red');
  const listo = $('#red-listo')!;
  $('#aviso-red')!.addEventListener('click', () => {
    $<HTMLDetailsElement>('#red-ayuda')!.open = false;
    hoja.abrir(listo);
  });
  listo.addEventListener('click', hoja.cerrar);
  $('#red-revisar')!.addEventListener('click', revisarOtraVez);
  varemo.alRed(pintarRed);
  varemo.red().then(pintarRed, () => {});
}
