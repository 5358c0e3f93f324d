// El renglón bajo un mensaje de la persona: si espera, si ya se leyó o por qué no se mandó. Claude
// Code no dice cuándo lee un mensaje: se sabe porque acabó un paso y el asistente volvió a hablar.
import { ponerTexto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { alReiniciar } from '../estado.ts';

export const ESPERA_TEXTO = 'En espera: lo lee al terminar el paso';
/** Lleva fotos o es largo, o va detrás de uno así. */
export const ESPERA_EL_TURNO = 'En espera: lo lee al acabar lo que hace';
export const LEIDO = 'Leído';

/** Los renglones de lo que ya le llegó y todavía no lee, en orden. */
let porLeer: HTMLElement[] = [];
/** Desde que salió el último, acabó un paso. */
let pasoVisto = false;

export const renglonDeMarca = (texto: string): HTMLElement => nodo('p', 'marca', texto);

export function marca(burbuja: Element, texto: string): HTMLElement {
  const renglon = renglonDeMarca(texto);
  burbuja.after(renglon);
  return renglon;
}

export const cuantosPorLeer = (): number => porLeer.length;

export function quedaPorLeer(renglon: HTMLElement): void {
  porLeer.push(renglon);
  pasoVisto = false;
}

export function yaNoSeLee(renglon: HTMLElement): void {
  porLeer = porLeer.filter(otro => otro !== renglon);
}

/** Acabó un paso: el siguiente mensaje del asistente ya los habrá leído. */
export function acaboUnPaso(): void {
  if (porLeer.length > 0) pasoVisto = true;
}

export function marcarLeidos(): void {
  for (const renglon of porLeer) ponerTexto(renglon, LEIDO);
  porLeer = [];
  pasoVisto = false;
}

/** El asistente habló. */
export function hablo(): void {
  if (pasoVisto) marcarLeidos();
}

export function nadieLosLeyo(): void {
  for (const renglon of porLeer) ponerTexto(renglon, 'No lo leyó: se cerró la sesión');
  porLeer = [];
  pasoVisto = false;
}

alReiniciar(() => {
  porLeer = [];
  pasoVisto = false;
});
