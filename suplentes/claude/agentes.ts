// Los que trabajan aparte mientras la conversación sigue.
import { setTimeout as esperar } from 'node:timers/promises';
import { RITMO } from './ambiente.ts';
import { mensaje, nuevaId, resultadoDe, sistema } from './eventos.ts';
import type { Hacer } from './herramientas.ts';
import type { Paso } from './paso.ts';

/** Con lo que empieza lo que un agente le cuenta a su asistente al acabar. */
export const TERMINO = '[Terminó]';

interface Agente {
  tarea: string;
  uso: string;
  descripcion: string;
}

interface AlTrabajar {
  hacer: Hacer;
  pausa(ms: number): Promise<void>;
  /** Terminó: lo que hay que contarle al asistente. */
  alAcabar(aviso: string): void;
  alLanzar(descripcion: string): void;
}

export class Agentes {
  private lista: Agente[] = [];

  constructor(private readonly al: AlTrabajar) {}

  get vivos(): number {
    return this.lista.length;
  }

  async lanzar({ encarga, pasos }: Extract<Paso, { encarga: string }>): Promise<void> {
    const uso = {
      id: nuevaId('uso'),
      name: 'Agent',
      input: { description: encarga, prompt: encarga, run_in_background: true },
    };
    mensaje([{ type: 'tool_use', ...uso }]);
    this.al.alLanzar(encarga);
    const agente = { tarea: nuevaId('tarea'), uso: uso.id, descripcion: encarga };
    this.lista.push(agente);
    sistema('task_started', {
      task_id: agente.tarea,
      tool_use_id: uso.id,
      task_type: 'local_agent',
      is_backgrounded: true,
      description: encarga,
    });
    this.contar();
    resultadoDe(uso, 'Trabaja aparte.');
    void this.trabajar(agente, pasos);
    await this.al.pausa(RITMO * 5);
  }

  /** Una interrupción se los lleva a todos. */
  matar(): void {
    const muertos = this.lista;
    this.lista = [];
    for (const { tarea } of muertos)
      sistema('task_notification', { task_id: tarea, status: 'killed' });
    if (muertos.length > 0) this.contar();
  }

  private async trabajar(agente: Agente, pasos: readonly Paso[]): Promise<void> {
    let dicho = '';
    for (const paso of pasos) {
      // Lo que corta el turno no los apura.
      await esperar(RITMO * 60);
      if (!this.lista.includes(agente)) return;
      if ('dice' in paso) {
        dicho = paso.dice;
        mensaje([{ type: 'text', text: dicho }], { padre: agente.uso });
      } else if ('usa' in paso) {
        const uso = { id: nuevaId('uso'), name: paso.usa, input: paso.con };
        mensaje([{ type: 'tool_use', ...uso }], { padre: agente.uso });
        resultadoDe(uso, await this.al.hacer(paso.usa, paso.con), { padre: agente.uso });
      }
    }
    this.lista = this.lista.filter(a => a !== agente);
    sistema('task_notification', { task_id: agente.tarea, status: 'completed' });
    this.contar();
    this.al.alAcabar(`${TERMINO} ${agente.descripcion}: ${dicho}`);
  }

  private contar(): void {
    sistema('background_tasks_changed', {
      tasks: this.lista.map(({ tarea, descripcion }) => ({
        task_id: tarea,
        task_type: 'local_agent',
        description: descripcion,
      })),
    });
  }
}
