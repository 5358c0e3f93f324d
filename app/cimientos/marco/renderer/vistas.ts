// Las diez vistas de la ventana: siempre se ve una y sólo una.
import { $ } from '../../piezas/renderer/nodo.ts';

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

const alEntrar: { vista: Vista; hacer: () => unknown }[] = [];
const alCambiar: (() => void)[] = [];

/** Lo que un tema hace cada vez que se muestra una vista, también si ya se veía. */
export const alEntrarEn = (vista: Vista, hacer: () => unknown): void =>
  void alEntrar.push({ vista, hacer });

/** Lo que se repinta cada vez que se muestra una vista. */
export const alCambiarVista = (f: () => void): void => void alCambiar.push(f);

export function mostrar(vista: Vista): void {
  vistaActual = vista;
  for (const nombre of VISTAS) $(`#vista-${nombre}`)!.classList.toggle('activa', nombre === vista);
  // El cielo se pinta distinto en cada una, y así no hay que buscar cuál está activa.
  $('#app')!.dataset.vista = vista;
  $('#ver-lateral')!.hidden = vista !== 'asistente';
  for (const paso of alEntrar) if (paso.vista === vista) paso.hacer();
  for (const f of alCambiar) f();
}
