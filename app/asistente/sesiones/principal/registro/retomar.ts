// Lo que hace falta para volver a pintar una sesión que trabaja, cuando la persona regresa a su
// auditoría: los eventos de su turno y, de lo que corre aparte, cómo empezó y en qué va.

import { esRegistro, registros } from '../../../../cimientos/nucleo/comun/formas.ts';
import * as Plan from '../../../chat/comun/plan.ts';
import {
  acabaTarea,
  bloques,
  deAgente,
  herramientas,
  LANZAN_AGENTE,
  type SessionEvent,
} from '../../comun/eventos.ts';
import { acortar } from '../proceso/medidas.ts';

export const TOPE_TURNO = 1500;
export const TOPE_AGENTES = 60;
const LARGO = 2000;

interface Guardado {
  /** El orden en que llegó. */
  n: number;
  ev: SessionEvent;
}

/** Pone la llave sin moverla de lugar, y tira la más vieja si ya no caben. */
function ponerConTope<T>(mapa: Map<string, T>, llave: string, valor: T, tope: number): void {
  mapa.set(llave, valor);
  if (mapa.size > tope) mapa.delete(mapa.keys().next().value!);
}

/** Volver a pintar no necesita los archivos que leyó o escribió: no se quedan enteros en memoria. */
function ligero(ev: SessionEvent): SessionEvent {
  if (ev.type !== 'user' && herramientas(ev).length === 0) return ev;
  const { tool_use_result: hecho, ...resto } = ev;
  const content = bloques(ev).map(b => {
    if (b.type === 'tool_use') return acortar(b);
    const largo = typeof b.content !== 'string' || b.content.length > LARGO;
    return b.type === 'tool_result' && largo ? { ...b, content: '…' } : b;
  });
  return {
    ...resto,
    ...(Array.isArray(ev.message?.content) && { message: { ...ev.message, content } }),
    ...(esRegistro(hecho) && { tool_use_result: { task: hecho.task } }),
  };
}

/** Donde acabó un mensaje suyo: sin esto, lo que ya contestó se junta con lo que escribió después en el mismo turno. */
const acabaMensaje = ({ event }: SessionEvent): boolean =>
  esRegistro(event) &&
  event.type === 'message_delta' &&
  esRegistro(event.delta) &&
  event.delta.stop_reason !== 'tool_use';

export class Retomar {
  private n = 0;
  /** El plan dura más que los turnos de los que salió. */
  readonly plan = Plan.nuevo();
  private inicio: Guardado | null = null;
  private turno: Guardado[] = [];
  /** Llamada que lanzó → el evento que lanzó a ese agente. */
  private readonly lanzados = new Map<string, Guardado>();
  /** Tarea → su primer aviso y el último. */
  private readonly tareas = new Map<string, Guardado[]>();
  private cambio: Guardado | null = null;
  /** Llamada que lanzó → el último paso de ese agente. */
  private readonly pasos = new Map<string, Guardado>();

  evento(ev: SessionEvent, ahora = Date.now()): void {
    if (!esRegistro(ev) || ev.type === 'rate_limit_event') return;
    if (ev.type === 'stream_event' && (deAgente(ev) || !acabaMensaje(ev))) return;
    Plan.evento(this.plan, ev);
    const este: Guardado = { n: ++this.n, ev: { ...ligero(ev), varemo_t: ahora } };
    if (deAgente(ev)) {
      ponerConTope(this.pasos, String(ev.parent_tool_use_id), este, TOPE_AGENTES);
      return;
    }
    if (ev.type === 'system' && this.deTareas(ev, este)) return;
    for (const uso of herramientas(ev))
      if (LANZAN_AGENTE.has(uso.name ?? ''))
        ponerConTope(this.lanzados, String(uso.id), este, TOPE_AGENTES);
    if (ev.type === 'result') {
      this.inicio = null;
      this.turno = [];
    } else if (ev.type === 'system' && ev.subtype === 'init') {
      this.inicio = este;
      this.turno = [];
    } else {
      this.turno.push(este);
      if (this.turno.length > TOPE_TURNO) this.turno.shift();
    }
  }

  /** Una tarea acabó: nada suyo se vuelve a pintar. */
  olvidar(tarea: string): void {
    for (const { ev } of this.tareas.get(tarea) ?? []) {
      if (typeof ev.tool_use_id !== 'string') continue;
      this.pasos.delete(ev.tool_use_id);
      this.lanzados.delete(ev.tool_use_id);
    }
    this.tareas.delete(tarea);
  }

  eventos(): SessionEvent[] {
    const todos = new Set([
      ...(this.inicio ? [this.inicio] : []),
      ...this.turno,
      ...this.lanzados.values(),
      ...[...this.tareas.values()].flat(),
      ...(this.cambio ? [this.cambio] : []),
      ...this.pasos.values(),
    ]);
    return [...todos].sort((a, b) => a.n - b.n).map(g => g.ev);
  }

  /** Los avisos de tareas de fondo; contesta si éste era uno. */
  private deTareas(ev: SessionEvent, este: Guardado): boolean {
    if (ev.subtype === 'background_tasks_changed') {
      this.cambio = este;
      const vivas = new Set(registros(ev.tasks).map(t => String(t.task_id)));
      for (const tarea of [...this.tareas.keys()]) if (!vivas.has(tarea)) this.olvidar(tarea);
      return true;
    }
    if (!ev.subtype?.startsWith('task_') || !ev.task_id) return false;
    const tarea = String(ev.task_id);
    const avisos = this.tareas.get(tarea) ?? [];
    if (acabaTarea(ev)) this.olvidar(tarea);
    else this.tareas.set(tarea, [...avisos.slice(0, 1), este]);
    return true;
  }
}
