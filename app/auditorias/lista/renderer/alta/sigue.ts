// Lo que sigue por hacer en el alta: su botón resalta, y con Enter se llega a él sin soltar el teclado.
import type {
  AltaCheck,
  CampoAlta,
  CampoCarpeta,
} from '../../../../cimientos/nucleo/comun/alta.ts';
import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { comoDesplazar } from '../../../../cimientos/piezas/renderer/pantalla.ts';
import { loQueFalta } from '../../comun/resumen.ts';
import { sePuede } from './pie.ts';

let sigue: CampoAlta | null = null;

export const tarjetaDe = (campo: CampoCarpeta): HTMLElement =>
  $(`#alta .alta-carpeta[data-campo="${campo}"]`)!;

export function pintarSigue(revision: AltaCheck | null): void {
  sigue = revision ? (loQueFalta(revision)[0] ?? null) : null;
  for (const tarjeta of document.querySelectorAll<HTMLElement>('#alta .alta-carpeta')) {
    const esEsta = tarjeta.dataset.campo === sigue;
    const boton = tarjeta.querySelector('.elegir')!;
    boton.classList.toggle('boton-acento', esEsta);
    boton.classList.toggle('boton-vidrio', !esEsta);
  }
}

/** Dónde está lo que falta: un campo, una carpeta, una pregunta sin contestar o algo en rojo. */
function loQueSigue(): HTMLElement | null {
  if (sePuede()) return $('#alta-continuar');
  // Al unirse a una, primero se sabe cuál es su carpeta del equipo.
  const deLaUnion = $('#alta-union:not([hidden]) .boton-acento');
  if (deLaUnion) return deLaUnion;
  if (sigue === 'empresa' || sigue === 'ejercicio') return $(`#alta-${sigue}`);
  if (sigue) return tarjetaDe(sigue).querySelector('.elegir');
  return (
    $('#alta :is(.alta-pregunta, .alta-aviso):not([hidden]) button') ??
    $('#alta [aria-invalid="true"]') ??
    $('#alta .con-error .elegir')
  );
}

export function irALoQueFalta(): void {
  const elemento = loQueSigue();
  elemento?.focus({ preventScroll: true });
  const suCaja = elemento?.closest('.alta-carpeta, .alta-pregunta') ?? elemento;
  suCaja?.scrollIntoView({ block: 'nearest', behavior: comoDesplazar() });
}
