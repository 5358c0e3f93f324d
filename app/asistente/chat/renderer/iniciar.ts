// Enciende el chat.
import { alCambiarLetra } from '../../../cimientos/marco/renderer/letra.ts';
import { alEntrarEn } from '../../../cimientos/marco/renderer/vistas.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { iniciarRedactar } from './caja/redactar.ts';
import { iniciarCabeza } from './columna/cabeza.ts';
import { iniciarColumna } from './columna/columna.ts';
import { alFaltarSesion } from './envio/mandar.ts';
import { ponerDiasAlDia } from './mensajes/dias.ts';
import { iniciarLugar } from './mensajes/lugar.ts';
import { iniciarBusqueda, vigilarLoLejano } from './mensajes/porpartes.ts';
import { iniciarSeleccion } from './mensajes/seleccion.ts';
import { iniciarPide } from './pedidos/fila.ts';
import { abrirAsistente, esperarSesion } from './platica/abrir.ts';
import { iniciarCambiar } from './platica/cambiar_auditoria.ts';
import { vigilarAncho, volverAPartir } from './texto/cortos.ts';
import { iniciarTerminos } from './texto/termino.ts';
import { alEventoChat } from './turno/eventos.ts';
import { pintarMinutos } from './turno/pasos.ts';
import { refrescarLibre } from './turno/turno.ts';

const CADA_RATO = 30_000;

export function iniciarChat(): void {
  iniciarSeleccion();
  iniciarBusqueda();
  vigilarLoLejano();
  iniciarCabeza();
  iniciarColumna();
  iniciarLugar();
  iniciarRedactar();
  iniciarTerminos();
  iniciarPide();
  iniciarCambiar();
  vigilarAncho();
  alCambiarLetra(volverAPartir);
  varemo.alEvento(alEventoChat);
  alFaltarSesion(esperarSesion);
  alEntrarEn('asistente', abrirAsistente);
  // Si su sesión se cerró, enseñarlo otra vez la abre.
  $('#ver-asistente')!.addEventListener('click', () => void abrirAsistente());
  setInterval(() => {
    ponerDiasAlDia();
    pintarMinutos();
    refrescarLibre();
  }, CADA_RATO);
}
