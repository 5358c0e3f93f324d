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

function hojasAbiertas(): string[] {
  pilaHojas.alDia();
  return pilaHojas.pila.ids.filter(id => id !== 'comentario');
}

function delPanel(): string[] {
  const abiertas = document.querySelectorAll('.plegable-boton[aria-expanded="true"]');
  const secciones = [...abiertas].flatMap(boton => boton.closest('section[id]')?.id ?? []);
  const conAsistente = !$('#tablero')!.classList.contains('sin-chat');
  return [
    ...(secciones.length ? [`secciones abiertas: ${secciones.join(', ')}`] : []),
    `${conAsistente ? 'con' : 'sin'} el asistente a la vista`,
  ];
}

export function describirPantalla(): string {
  const hojas = hojasAbiertas();
  return [
    (vistaActual && NOMBRES[vistaActual]) || 'sin vista',
    ...(hojas.length ? [`hoja ${hojas.join(' y ')}`] : []),
    ...(vistaActual === 'asistente' ? delPanel() : []),
  ].join(' › ');
}
