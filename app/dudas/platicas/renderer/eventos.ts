// Lo que cuenta la sesión de una plática, y lo que cambia en la hoja con ello.

import { bloques, deAgente, type SessionEvent } from '../../../asistente/sesiones/comun/eventos.ts';
import {
  deClaudeCode,
  fallaDe,
  fraseDe,
  vieneOtro,
} from '../../../asistente/sesiones/comun/fallas.ts';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { botonEntrarDeNuevo } from '../../../compu/claude/renderer/falta.ts';
import { queEs } from '../comun/asunto.ts';
import { conLoQueTrae } from '../comun/propuestas.ts';
import { devolverSinRespuesta, pintarFlecha } from './caja.ts';
import { preguntarLoPropuesto } from './confirmar.ts';
import { aclarando, type Platica } from './estado.ts';
import {
  decir,
  irAlFinal,
  laEspera,
  nuevaRespuesta,
  PENSANDO,
  ponerEspera,
  type Respuesta,
} from './mensajes.ts';

const NO_CONTESTO = fraseDe('ocupado');
const SIN_RED = 'Esperando el internet: Claude lo intenta solo.';

/** La que se está escribiendo, y de cuál conversación es. */
let escribe: { de: Platica; respuesta: Respuesta } | null = null;

/** La plática en que ya se oyó empezar algo: si se vuelve a una a media respuesta, se espera a que llegue entera. */
let desdeElPrincipio: Platica | null = null;

function laQueEscribe(de: Platica): Respuesta {
  if (escribe?.de !== de) escribe = { de, respuesta: nuevaRespuesta() };
  ponerEspera(null);
  return escribe.respuesta;
}

/** El pedazo de texto que trae un evento; vacío si no trae. */
function pedazoDe({ type, event }: SessionEvent, esta: Platica): string {
  if (type !== 'stream_event' || !esRegistro(event)) return '';
  if (event.type === 'content_block_start') desdeElPrincipio = esta;
  if (event.type !== 'content_block_delta' || desdeElPrincipio !== esta) return '';
  const { delta } = event;
  return esRegistro(delta) && delta.type === 'text_delta' ? String(delta.text ?? '') : '';
}

function acabar(esta: Platica): void {
  esta.ocupada = false;
  escribe = null;
  ponerEspera(null);
  pintarFlecha();
}

/** Sin internet Claude Code lo intenta solo un buen rato: se dice mientras dura. */
function decirSiNoHayRed({ type, subtype, error_status }: SessionEvent): void {
  if (subtype === 'api_retry' && !error_status) ponerEspera(SIN_RED);
  else if (type !== 'system' && laEspera() === SIN_RED) ponerEspera(PENSANDO);
}

export function escuchar({ id, ev }: { id: string; ev: SessionEvent }): void {
  const esta = aclarando;
  if (!esta || esta.id !== id || deAgente(ev)) return;
  decirSiNoHayRed(ev);
  if (deClaudeCode(ev)) {
    const falla = fallaDe(ev);
    if (!falla) return;
    const aviso = decir('aviso', ev.varemo_aviso || NO_CONTESTO);
    if (falla === 'cuenta') {
      aviso.append(botonEntrarDeNuevo());
      irAlFinal();
    }
    return;
  }
  const pedazo = pedazoDe(ev, esta);
  if (pedazo) laQueEscribe(esta).sigue(pedazo);
  if (ev.type === 'assistant') {
    const texto = bloques(ev)
      .flatMap(b => (b.type === 'text' ? [b.text ?? ''] : []))
      .join('');
    if (texto) laQueEscribe(esta).poner(texto);
    escribe = null;
    // Leer un papel le lleva un rato, en que no llega nada que ver.
    if (bloques(ev).some(b => b.type === 'tool_use')) ponerEspera(PENSANDO);
  }
  esta.propuestas = conLoQueTrae(esta.propuestas, queEs(esta.asunto), ev);
  if (ev.type === 'result') {
    // Con otro mensaje por leer, el fallido es de antes y el último todavía se contesta.
    if (esta.ocupada && ev.is_error === true && !vieneOtro(ev)) devolverSinRespuesta(esta);
    acabar(esta);
    preguntarLoPropuesto(esta);
  } else if (ev.type === 'varemo_fin') {
    if (esta.ocupada) {
      decir('aviso', NO_CONTESTO);
      devolverSinRespuesta(esta);
    }
    acabar(esta);
  }
}
