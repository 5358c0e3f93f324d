// Un agente se detuvo sin que nadie lo pidiera: se le dice a la persona, con un botón para volver a
// lanzarlo. El asistente ya lo sabe.

import { botonesJuntos, ponerTexto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import {
  conPregunta,
  preguntaDe,
} from '../../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { Agente } from '../../../sesiones/comun/eventos.ts';
import { verbo } from '../../comun/nombres.ts';
import { alCambiarChat, alReiniciar, aparte, chat } from '../estado.ts';
import { agregar } from '../mensajes/burbujas.ts';
import { alSoltarPedidos, pedir } from '../pedidos/pedir.ts';
import { nombresDe } from './nombres.ts';

let relanzados = 0;
/** Cómo regresa cada botón «Volver a lanzarlo» que se está atendiendo. */
const relanzarEnAtencion = new Set<() => void>();

/** Cada botón, con los que todavía no se vuelven a lanzar. */
const sinRelanzar = new Map<HTMLElement, readonly Agente[]>();

/** Tras el clic, el chat termina de acomodarse y la pregunta queda a la vista. */
const SE_ACOMODA = 400;

function accionesRelanzar(agentes: readonly Agente[]): HTMLElement {
  const n = agentes.length;
  const nombres = nombresDe(agentes);
  const rotulo = verbo(n, 'Volver a lanzarlo', 'Volver a lanzarlos');
  const visible = `Vuelve a lanzar ${nombres}.`;
  const pedido = `Vuelve a lanzar ${nombres}, que se ${verbo(n, 'detuvo', 'detuvieron')} sin terminar: desde donde se ${verbo(n, 'quedó', 'quedaron')} si se puede, sin rehacer lo que ya esté.`;

  const caja = nodo('div', 'relanzar');
  const mensaje = nodo('p', 'mensaje-campo');
  mensaje.ariaLive = 'polite';
  const boton = nodo('button', 'boton-vidrio press', rotulo);
  const prender = () => {
    boton.disabled = false;
    ponerTexto(boton, rotulo);
  };
  relanzados++;
  const en = chat.auditoria;
  conPregunta(boton, `relanzar:${relanzados}`, () => ({
    cont: caja,
    q: preguntaDe('relanzar', { n, nombres, visible }),
    alSi() {
      const enviada = pedir(pedido, { en, visible, aunqueTrabaje: true, alFallar: prender });
      ponerTexto(mensaje, enviada ? '' : 'El asistente no está abierto: ábrelo y vuelve a picar.');
      if (!enviada) return;
      boton.disabled = true;
      ponerTexto(boton, 'Pedido');
      relanzarEnAtencion.add(prender);
    },
  }));
  boton.addEventListener('click', () => {
    setTimeout(() => {
      caja.querySelector('.pregunta-quita')?.scrollIntoView({ block: 'nearest' });
    }, SE_ACOMODA);
  });
  caja.append(botonesJuntos('botones-tarjeta', boton), mensaje);
  sinRelanzar.set(caja, agentes);
  return caja;
}

export function avisarDetenidos(agentes: readonly Agente[]): void {
  const n = agentes.length;
  const aviso = agregar(
    'aviso',
    `Se ${verbo(n, 'detuvo', 'detuvieron')} ${nombresDe(agentes)}, que ${verbo(n, 'corría', 'corrían')} aparte: ${verbo(n, 'no terminó', 'no terminaron')}.`,
  );
  aviso.after(accionesRelanzar(agentes));
}

/** La sesión se cerró y se llevó a los que seguían. */
export function avisarQueSeFueron(agentes: readonly Agente[]): void {
  const n = agentes.length;
  if (n === 0) return;
  agregar(
    'aviso',
    `Con la sesión se ${verbo(n, 'detuvo', 'detuvieron')} también ${nombresDe(agentes)}, que ${verbo(n, 'corría', 'corrían')} aparte: ${verbo(n, 'no terminó', 'no terminaron')}.`,
  );
}

/** Si ya trabajan otra vez, el botón sobra: lanzaría a otros a hacer lo mismo. */
function quitarLosRelanzados(): void {
  const otraVez = ({ id, descripcion }: Agente) =>
    descripcion !== '' &&
    aparte.lista().some(vivo => vivo.id !== id && vivo.descripcion === descripcion);
  for (const [caja, agentes] of sinRelanzar) {
    const faltan = agentes.filter(uno => !otraVez(uno));
    if (faltan.length > 0) sinRelanzar.set(caja, faltan);
    else {
      sinRelanzar.delete(caja);
      caja.remove();
    }
  }
}

alCambiarChat(quitarLosRelanzados);
alSoltarPedidos(() => {
  for (const prender of relanzarEnAtencion) prender();
  relanzarEnAtencion.clear();
});
alReiniciar(() => {
  relanzarEnAtencion.clear();
  sinRelanzar.clear();
});
