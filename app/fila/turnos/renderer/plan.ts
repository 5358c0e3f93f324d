// «Tu plan de Claude», en la hoja «Tu cuenta»: lo que se sabe del plan y, si Claude Code no lo distingue,
// un riel para escogerlo.

import { pintarOpciones } from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import {
  type Parte,
  parteHoja,
  ponerParte,
  resumenDeParte,
} from '../../../cimientos/piezas/renderer/hojas/partes.ts';
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoFunciona } from '../../../cimientos/piezas/renderer/pliegues/pliegues.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import type { PlanId } from '../comun/plan/planes.ts';
import type { PlanView } from '../comun/plan/vista.ts';

const TITULO = 'Tu plan de Claude';

const alElegir: (() => unknown)[] = [];

/** Corre cada vez que la persona elige su plan. */
export const alElegirPlan = (f: () => unknown): void => void alElegir.push(f);

const nota = (texto: string | null) => texto && nodo('p', 'nota', texto);

function riel(parte: Parte, vista: PlanView): HTMLElement {
  const opciones = vista.opciones.map(({ id, texto }) => ({ valor: id, texto }));
  const escogido = vista.opciones.find(una => una.elegido)?.id ?? '';
  const caja = nodo('div', 'segmento');
  caja.setAttribute('role', 'radiogroup');
  caja.dataset.recorre = '';
  caja.ariaLabel = TITULO;

  async function elegir(id: string): Promise<void> {
    if (caja.ariaBusy === 'true') return;
    caja.ariaBusy = 'true';
    pintarOpciones(caja, opciones, id, elegir);
    const nueva = await varemo.elegirPlan(id as PlanId).catch(() => null);
    // Si no se pudo, queda a la vista lo que sigue valiendo.
    if (nueva && !('error' in nueva)) pintar(parte, nueva);
    else pintar(parte, vista, 'No se pudo guardar: vuelve a elegirlo.');
    for (const f of alElegir) f();
  }
  pintarOpciones(caja, opciones, escogido, elegir);
  return caja;
}

function pintar(parte: Parte, vista: PlanView | null, falla = ''): void {
  if (!vista) {
    resumenDeParte(parte, [{ texto: 'No se pudo revisar', tono: 'espera' }]);
    ponerParte(parte, nota('No se pudo revisar tu plan.'));
    return;
  }
  const { opciones, aviso } = vista;
  const escogida = opciones.find(una => una.elegido);
  const falta = opciones.length > 0 && !escogida;
  resumenDeParte(parte, [
    { texto: falta ? 'Falta elegirlo' : (escogida?.texto ?? ''), tono: falta ? 'warn' : '' },
  ]);
  ponerParte(
    parte,
    nodo('p', '', vista.detectado),
    opciones.length > 0 && riel(parte, vista),
    falla && nodo('p', 'mensaje-campo es-error', falla),
    nota(vista.nota),
    nota(vista.ventana),
    nodo('p', '', vista.papel),
    nota(vista.medido),
    aviso && con(nodo('div', 'aviso-hoja'), nodo('p', '', aviso)),
    comoFunciona([vista.cuenta, vista.fuente]),
  );
}

export function bloquePlanClaude(): Parte {
  const parte = parteHoja(TITULO, 'medidor', nota('Revisando tu plan…'));
  parte.classList.add('plan-claude');
  varemo.planClaude().then(
    vista => pintar(parte, vista),
    () => pintar(parte, null),
  );
  return parte;
}
