// Enciende el chat.
import { alEntrarEn } from '../marco/vistas.ts';
import { varemo } from '../puente.ts';
import { abrirAsistente } from './abrir.ts';
import { iniciarCambiar } from './cambiar_auditoria.ts';
import { iniciarCara } from './cara.ts';
import { alEventoChat } from './eventos.ts';
import { iniciarPide } from './fila.ts';
import { alFaltarSesion } from './mandar.ts';
import { pintarMinutos } from './pasos.ts';
import { refrescarLibre } from './turno.ts';

const CADA_RATO = 30_000;

export function iniciarChat(): void {
  iniciarCara();
  iniciarPide();
  iniciarCambiar();
  varemo.alEvento(alEventoChat);
  alFaltarSesion(abrirAsistente);
  alEntrarEn('asistente', abrirAsistente);
  setInterval(() => {
    pintarMinutos();
    refrescarLibre();
  }, CADA_RATO);
}
