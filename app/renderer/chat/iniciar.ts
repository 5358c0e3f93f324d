// Enciende el chat.
import { alEntrarEn } from '../marco/vistas.ts';
import { $ } from '../piezas/nodo.ts';
import { porCuadro } from '../piezas/pantalla.ts';
import { abrirAsistente } from './abrir.ts';
import { iniciarCabeza } from './cabeza.ts';
import { iniciarCambiar } from './cambiar_auditoria.ts';
import { iniciarColumna } from './columna.ts';
import { iniciarCopiar } from './copiar.ts';
import { alEventoChat } from './eventos.ts';
import { iniciarPide } from './fila.ts';
import { pintarMas } from './historia.ts';
import { iniciarLugar } from './lugar.ts';
import { alFaltarSesion } from './mandar.ts';
import { pintarMinutos } from './pasos.ts';
import { sesion } from './puente.ts';
import { iniciarRedactar } from './redactar.ts';
import { iniciarTerminos } from './termino.ts';
import { refrescarLibre } from './turno.ts';

const CADA_RATO = 30_000;

export function iniciarChat(): void {
  iniciarLugar();
  iniciarCabeza();
  iniciarColumna();
  iniciarRedactar();
  iniciarCopiar();
  iniciarTerminos();
  iniciarPide();
  iniciarCambiar();
  const mensajes = $('#mensajes')!;
  mensajes.addEventListener(
    'scroll',
    porCuadro(() => pintarMas(mensajes)),
    { passive: true },
  );
  sesion.alEvento(alEventoChat);
  alFaltarSesion(abrirAsistente);
  alEntrarEn('asistente', abrirAsistente);
  setInterval(() => {
    pintarMinutos();
    refrescarLibre();
  }, CADA_RATO);
}
