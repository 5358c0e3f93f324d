// Lo que el asistente va haciendo, en un bloque entre los mensajes: un renglón por paso, su plan y
// cuánto lleva. Al contestar queda de historia, con su cuenta y sus últimos pasos.

import { ponerOculto, ponerTexto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { adorno, con, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { pastillas } from '../../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { laHora } from '../../../../cimientos/texto/comun/hora.ts';
import type { SessionEvent } from '../../../sesiones/comun/eventos.ts';
import { cabezaPasos, minutosDe } from '../../comun/pasos.ts';
import * as Plan from '../../comun/plan.ts';
import { alReiniciar, avisarCambio, chat } from '../estado.ts';
import { alFinal } from '../mensajes/burbujas.ts';
import { guardarEspacio, pintarFlecha } from '../mensajes/lugar.ts';
import { vecinosDelChat } from '../vecinos.ts';

interface Bloque {
  caja: HTMLElement;
  cabeza: HTMLButtonElement;
  despierta: HTMLElement;
  lista: HTMLElement;
  plan: HTMLElement | null;
  pasos: number;
  /** El último que se ve sin abrir el bloque. */
  ultimo: string;
}

let vivo: Bloque | null = null;
let planAsistente = Plan.nuevo();

/** El plan como se ve en este momento, o null si no hay. */
export const planVisto = (): Plan.PlanVisto | null => Plan.paraVer(planAsistente);

function avisoDespierta(): HTMLElement {
  const aviso = nodo(
    'p',
    'pasos-despierta',
    'La compu no se dormirá sola mientras trabaja. Si cierras la tapa o la apagas, se pausa. ',
  );
  aviso.hidden = true;
  if (vecinosDelChat.abrirDespierta) {
    const como = nodo('button', 'liga', 'Cómo dejarla trabajando');
    como.addEventListener('click', () => vecinosDelChat.abrirDespierta?.());
    aviso.append(como);
  }
  return aviso;
}

function nuevoBloque(): Bloque {
  const caja = nodo('div', 'pasos vivos');
  // Quien oye la página no tiene por qué escuchar cada paso: la palabra de la cabeza ya le dice.
  caja.ariaLive = 'off';
  const cabeza = nodo('button', 'pasos-cabeza');
  cabeza.ariaExpanded = 'false';
  const texto = nodo('span');
  cabeza.append(nodo('span', 'flecha'), texto);
  cabeza.addEventListener('click', () => {
    cabeza.ariaExpanded = String(caja.classList.toggle('abiertos'));
    pintarFlecha();
  });
  const bloque: Bloque = {
    caja,
    cabeza,
    despierta: avisoDespierta(),
    lista: nodo('ul', 'pasos-lista'),
    plan: null,
    pasos: 0,
    ultimo: '',
  };
  caja.append(cabeza, bloque.despierta, bloque.lista);
  return bloque;
}

function pintarCabeza(bloque: Bloque): void {
  const esVivo = bloque === vivo;
  const texto = cabezaPasos({ pasos: bloque.pasos, vivo: esVivo, desde: chat.inicioTurno });
  ponerTexto(bloque.cabeza.lastElementChild!, texto);
  ponerOculto(bloque.despierta, !esVivo || minutosDe(chat.inicioTurno) < 1);
}

/** Pone al día los minutos del bloque en que trabaja. */
export function pintarMinutos(): void {
  if (vivo) pintarCabeza(vivo);
}

/** Un paso más. Los repetidos y los de llevar su plan, que ya se ve, sólo se leen al abrir el bloque. */
export function anotarPaso(texto: string, { deSuPlan = false } = {}): void {
  const nuevo = !vivo;
  vivo ??= nuevoBloque();
  const callado = deSuPlan || texto === vivo.ultimo;
  if (!callado) vivo.ultimo = texto;
  vivo.lista.append(nodo('li', callado ? 'paso callado' : 'paso', texto));
  vivo.pasos++;
  pintarCabeza(vivo);
  if (nuevo) alFinal(vivo.caja);
  else pintarFlecha();
}

export function cerrarPasos(): void {
  const bloque = vivo;
  if (!bloque) return;
  vivo = null;
  guardarEspacio();
  bloque.caja.classList.remove('vivos');
  pintarCabeza(bloque);
}

function nodosDelPlan(plan: Plan.PlanVisto): HTMLElement[] {
  const cabeza = con(
    nodo('div', 'plan-cabeza'),
    nodo('strong', '', 'Su plan'),
    pastillas([{ texto: plan.resumen, tono: plan.listo ? 'ok' : 'azul' }]),
    plan.termina && nodo('span', 'plan-termina', `Calcula terminar hacia ${laHora(plan.termina)}`),
  );
  const lista = nodo('ol', 'plan-pasos');
  for (const { texto, estado } of plan.pasos) {
    const paso = con(
      nodo('li', `plan-paso ${estado}`),
      adorno('plan-marca'),
      nodo('span', '', texto),
    );
    if (estado === 'hecho') paso.ariaLabel = `Hecho: ${texto}`;
    lista.append(paso);
  }
  return [cabeza, lista];
}

export function pintarPlan(): void {
  const plan = planVisto();
  if (plan && vivo) {
    if (!vivo.plan) {
      vivo.plan = nodo('div', 'plan');
      vivo.lista.before(vivo.plan);
    }
    vivo.plan.replaceChildren(...nodosDelPlan(plan));
    pintarFlecha();
  }
  avisarCambio();
}

/** Suma un evento al plan del asistente, y lo repinta si cambió. */
export function eventoDelPlan(ev: SessionEvent): void {
  if (Plan.evento(planAsistente, ev)) pintarPlan();
}

/** El plan de una sesión que siguió sin verse. */
export function traerPlan(guardado: Plan.PlanGuardado): void {
  planAsistente = Plan.traer(guardado);
  pintarPlan();
}

alReiniciar(() => {
  vivo = null;
  planAsistente = Plan.nuevo();
});
