// «Lo que espera de ti», arriba del panel: un renglón por cada cosa, con su botón. Un tema con algo que
// espera a la persona suma aquí lo suyo con `ofrecerEspera`.
import { type Espera, teEspera } from '../../comun/panel/teespera.ts';
import { ponerOculto } from '../piezas/comunes.ts';
import { ponerFilas } from '../piezas/filas_vivas.ts';
import { svg, TE_ESPERA } from '../piezas/iconos/iconos.ts';
import { $, boton, con, nodo } from '../piezas/nodo.ts';
import { pastillas } from '../piezas/senales/pastillas.ts';
import { irASeccion } from './ir.ts';
import type { Pintor } from './visor.ts';

/** A dónde lleva, o qué hace, el botón de cada clave. */
type Hacer = (fila: Espera, boton: HTMLButtonElement) => unknown;

const HACEN: Record<string, Hacer> = {
  revisar: () => irASeccion('#lista-revisar'),
  corregir: () => irASeccion('#lista-revisar'),
  pendientes: () => irASeccion('#lista-pendientes'),
};

export function ofrecerEspera(clave: string, hacer: Hacer): void {
  HACEN[clave] = hacer;
}

function filaDe(espera: Espera): HTMLElement {
  const { clave, tono, titulo, n, detalle } = espera;
  const cabeza = nodo('div', 'te-espera-cabeza');
  cabeza.insertAdjacentHTML('beforeend', svg(TE_ESPERA[clave] ?? ''));
  cabeza.append(pastillas([{ tono, texto: `${titulo} · ${n}` }]));
  const clase = clave === 'calificar' && !espera.pedido ? 'boton-acento' : 'boton-vidrio';
  const suyo = boton(clase, espera.boton, () => HACEN[clave]?.(espera, suyo));
  suyo.disabled = Boolean(espera.pedido);
  const fila = nodo('div', `te-espera-fila ${tono}`);
  fila.dataset.clave = clave;
  return con(fila, con(nodo('div', 'te-espera-texto'), cabeza, nodo('p', '', detalle)), suyo);
}

export const pintores: readonly Pintor[] = [
  {
    de: ['avance'],
    pintar({ avance }) {
      const filas = teEspera({ papeles: avance?.papeles });
      ponerOculto($('#te-espera')!, filas.length === 0);
      ponerFilas($('#te-espera-filas')!, filas, { clave: una => una.clave, fila: filaDe });
    },
  },
];
