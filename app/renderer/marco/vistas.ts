// Las diez vistas de la ventana: siempre se ve una y sólo una.
import { $ } from '../piezas/nodo.ts';

export const VISTAS = [
  'abriendo',
  'bienvenida',
  'guia',
  'compu',
  'linux',
  'conexion',
  'leyes',
  'alta',
  'preparar',
  'asistente',
] as const;
export type Vista = (typeof VISTAS)[number];

/** La última que se mostró; null hasta la primera. */
export let vistaActual: Vista | null = null;

/** Todavía se decide por dónde entrar, o se está en la bienvenida. */
export const enLaEntrada = (): boolean =>
  vistaActual === null || vistaActual === 'abriendo' || vistaActual === 'bienvenida';

const alEntrar: Partial<Record<Vista, () => unknown>> = {};
const alCambiar: (() => void)[] = [];

/** Lo que una vista hace cada vez que se muestra, también si ya se veía. */
export function alEntrarEn(vista: Vista, f: () => unknown): void {
  alEntrar[vista] = f;
}

/** Lo que se repinta cada vez que se muestra una vista. */
export const alCambiarVista = (f: () => void): void => void alCambiar.push(f);

export function mostrar(vista: Vista): void {
  vistaActual = vista;
  for (const nombre of VISTAS) $(`#vista-${nombre}`)!.classList.toggle('activa', nombre === vista);
  $('#ver-lateral')!.hidden = vista !== 'asistente';
  alEntrar[vista]?.();
  for (const f of alCambiar) f();
}
