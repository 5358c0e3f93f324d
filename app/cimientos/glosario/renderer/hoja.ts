// La hoja "Glosario": todas las palabras en orden alfabético, con una caja para encontrar una.

import type { Resultado } from '../../buscar/renderer/fuentes.ts';
import { filtrarGlosario } from '../../panel/comun/navegar.ts';
import { ponerOculto, ponerTexto } from '../../piezas/renderer/comunes.ts';
import { type Hoja, hojaDe } from '../../piezas/renderer/hojas/hoja.ts';
import { $, con, nodo } from '../../piezas/renderer/nodo.ts';
import { varemo } from '../../puente/renderer/puente.ts';
import { ordenados, type Termino } from '../comun/glosario.ts';
import { glosario, ponerGlosario } from './glosario.ts';

const SIN_GLOSARIO = 'No se pudo leer el glosario. Cierra Varemo y vuélvelo a abrir.';

/**
 * Set by iniciarGlosario; pintarGlosario and abrirGlosario both use it, so neither may run
 * earlier.
 */
let hoja: Hoja;
const caja = () => $<HTMLInputElement>('#glosario-buscar')!;

const renglon = ({ termino, que_es }: Termino): HTMLElement =>
  con(nodo('div'), nodo('dt', '', termino), nodo('dd', '', que_es));

export function pintarGlosario(): void {
  const cuantas = glosario.terminos.length;
  ponerTexto(
    $('#glosario-estado')!,
    cuantas ? `${cuantas} palabras de Varemo` : 'Las palabras de Varemo',
  );
  // The count above is refreshed even with the sheet closed; the list is built just when it can be
  // seen.
  if (hoja.fondo.hidden) return;
  const buscado = caja().value.trim();
  const palabras = filtrarGlosario(ordenados(glosario.terminos), buscado);
  const sin = $('#glosario-sin')!;
  // Tells two empty lists apart: a search that fits none of, say, 60 words shows the hint, while a
  // glossary without words shows SIN_GLOSARIO in the list instead.
  const ninguna = cuantas > 0 && palabras.length === 0;
  ponerTexto(
    sin,
    ninguna
      ? `Ninguna palabra dice “${buscado}”. Prueba con otra, o pregúntale al asistente en el chat.`
      : '',
  );
  ponerOculto(sin, !ninguna);
  $('#glosario-lista')!.replaceChildren(
    ...(cuantas ? palabras.map(renglon) : [nodo('p', 'nota', SIN_GLOSARIO)]),
  );
}

export function abrirGlosario(texto = ''): void {
  caja().value = texto;
  hoja.abrir(caja());
  // Has to come after opening, because pintarGlosario leaves the list unpainted while the sheet is
  // hidden.
  pintarGlosario();
}

/** Lee las palabras, una vez, y las subraya en lo que ya se pintó. */
async function cargarGlosario(): Promise<void> {
  // A failed call becomes null, and ponerGlosario then receives undefined. iniciarGlosario doesn't
  // wait for this function, so a rejection would have nobody to catch it.
  const leido = await varemo.glosario().catch(() => null);
  ponerGlosario(leido?.terminos);
  pintarGlosario();
}

export const palabrasParaBuscar = (): Resultado[] =>
  ordenados(glosario.terminos).map(({ termino, que_es, formas }) => ({
    titulo: termino,
    detalle: que_es,
    extra: formas?.join(' '),
    ir: () => abrirGlosario(termino),
    enHoja: true,
  }));

export function iniciarGlosario(): void {
  hoja = hojaDe('glosario');
  $('#glosario-boton')!.addEventListener('click', () => abrirGlosario());
  caja().addEventListener('input', pintarGlosario);
  void cargarGlosario();
}
