// Enciende el chat.
import { alEntrarEn } from '../marco/vistas.ts';
import { varemo } from '../puente.ts';
import { iniciarCara } from './cara.ts';
import { alFaltarSesion } from './envio/mandar.ts';
import { iniciarPide } from './pedidos/fila.ts';
import { abrirAsistente } from './platica/abrir.ts';
import { iniciarCambiar } from './platica/cambiar_auditoria.ts';
import { alEventoChat } from './turno/eventos.ts';
import { pintarMinutos } from './turno/pasos.ts';
import { refrescarLibre } from './turno/turno.ts';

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
