// Dónde está la persona, dicho sólo con nombres de la aplicación: nunca con lo que la pantalla enseña.
import { type Vista, vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import { pilaHojas } from '../../../cimientos/piezas/renderer/hojas/pila.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';

const NOMBRES: Partial<Record<Vista, string>> = {
  bienvenida: 'Bienvenida',
  compu: '¿Mi compu sirve?',
  linux: 'Preparando tu compu',
  conexion: 'Conecta tu cuenta',
  leyes: 'Las leyes al día',
  alta: 'Alta de una auditoría',
  preparar: 'Preparando las carpetas',
  asistente: 'Panel de la auditoría',
};

/** Las auditorías del despacho y sus copias se ven donde el panel, que se queda escondido con su asistente. */
const enElDespacho = () => document.body.matches('.en-despacho');

function nombreDeLaVista(): string {
  if (vistaActual === 'asistente' && enElDespacho())
    return document.body.matches('.solo-ver') ? 'Copia de una auditoría' : 'Todas las auditorías';
  return (vistaActual && NOMBRES[vistaActual]) || 'sin vista';
}

function hojasAbiertas(): string[] {
  pilaHojas.alDia();
  return pilaHojas.pila.ids.filter(id => id !== 'comentario');
}

function delPanel(): string[] {
  const abiertas = document.querySelectorAll('.plegable-boton[aria-expanded="true"]');
  const secciones = [...abiertas].flatMap(
    boton => (boton.checkVisibility() && boton.closest('section[id]')?.id) || [],
  );
  const conAsistente = !enElDespacho() && !$('#tablero')!.classList.contains('sin-chat');
  return [
    ...(secciones.length ? [`secciones abiertas: ${secciones.join(', ')}`] : []),
    `${conAsistente ? 'con' : 'sin'} el asistente a la vista`,
  ];
}

export function describirPantalla(): string {
  const hojas = hojasAbiertas();
  return [
    nombreDeLaVista(),
    ...(hojas.length ? [`hoja ${hojas.join(' y ')}`] : []),
    ...(vistaActual === 'asistente' ? delPanel() : []),
  ].join(' › ');
}
