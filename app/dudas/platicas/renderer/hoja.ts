// La hoja donde se platica con el asistente de una sola cosa. Cerrarla deja la plática para otro día, con
// lo que la persona llevaba escrito.

import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { type Hoja, hojaDe } from '../../../cimientos/piezas/renderer/hojas/hoja.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { Asunto } from '../comun/asunto.ts';
import { pintarCabeza } from './cabeza.ts';
import { dejarArchivos, entrada, iniciarCaja, pintarFlecha, traerLoEscrito } from './caja.ts';
import { iniciarConfirmar, preguntarSiYaQuedo } from './confirmar.ts';
import { abrirConversacion, cerrarConversacion } from './conversacion.ts';
import { aclarando, alCambiarPlatica, ponerPlatica } from './estado.ts';
import { escuchar } from './eventos.ts';
import { decir, iniciarMensajes } from './mensajes.ts';

let hoja: Hoja;

const pregunta = () => $('#aclaracion-pregunta')!;

export function abrirPlatica(asunto: Asunto): void {
  if (!visor) return;
  dejarArchivos();
  pintarCabeza(asunto);
  abrirConversacion(asunto);
  traerLoEscrito();
  hoja.abrir(entrada());
}

/** Ya quedó: se borra con todo lo que se dijo. */
async function limpiar(): Promise<void> {
  const esta = aclarando;
  try {
    if (esta?.id) await varemo.limpiarAclaracion(esta.id, esta.trabajo);
    else if (esta) esta.seBorra = true;
    if (aclarando === esta) hoja.cerrar();
  } catch {
    if (aclarando === esta) decir('aviso', 'No se pudo borrar; intenta otra vez.');
  }
}

export function iniciarPlaticas(): void {
  hoja = hojaDe('aclaracion');
  iniciarMensajes();
  iniciarCaja();
  iniciarConfirmar(hoja.cerrar);
  varemo.alAclaracion(escuchar);
  alCambiarPlatica(() => {
    ponerOculto(pregunta(), true);
    pintarFlecha();
    if (!hoja.fondo.hidden) entrada().focus({ preventScroll: true });
  });
  $('#aclaracion-ya')!.addEventListener('click', () => {
    preguntarSiYaQuedo();
    $('#aclaracion-limpiar')!.focus();
  });
  $('#aclaracion-todavia')!.addEventListener('click', () => {
    ponerOculto(pregunta(), true);
    entrada().focus();
  });
  $('#aclaracion-limpiar')!.addEventListener('click', () => void limpiar());
  // La cierren como la cierren.
  new MutationObserver(() => {
    if (!hoja.fondo.hidden) return;
    dejarArchivos();
    if (!aclarando) return;
    cerrarConversacion(aclarando);
    ponerPlatica(null);
  }).observe(hoja.fondo, { attributeFilter: ['hidden'] });
}
