// Los agentes que el asistente de una sesión deja trabajando aparte: quién se detuvo sin que nadie lo
// pidiera, y si el asistente todavía tiene que leer lo que trajo el último. También espera lo que diga un comando que
// tardó y pasó a segundo plano.
import { esRegistro } from '../../../../cimientos/nucleo/comun/formas.ts';
import { FALTA, Registro } from '../../../chat/comun/aparte.ts';
import type { Agente, SessionEvent } from '../../comun/eventos.ts';

/** Lo que se espera a que el asistente empiece a leer lo que trajo el último agente. */
const LO_LEE = 30_000;

export interface AlSeguir {
  /** Se detuvieron solos; el asistente no lo sabe. */
  alDetenerse(agentes: Agente[]): void;
  /** Ya no hay nada que leer. */
  alReposar(): void;
}

export class Agentes {
  /** Cuántos trabajan. */
  vivos = 0;
  /** Con los comandos. */
  private siguen = 0;
  private readonly registro = new Registro();
  /** Lo que acabó y cuyo turno puede faltar: el asistente lee cada cosa en el suyo. */
  private porLeer = 0;
  private lectura: NodeJS.Timeout | undefined;
  private falta: NodeJS.Timeout | undefined;

  constructor(private readonly al: AlSeguir) {}

  /** Algo suyo sigue en segundo plano. */
  get corren(): boolean {
    return this.siguen > 0;
  }

  /** Su asistente quizá va a leer lo que acaban de traer. */
  get vaALeer(): boolean {
    return this.lectura !== undefined;
  }

  evento(ev: SessionEvent, ocupada: boolean, t: number): void {
    if (ev.type === 'system' && ev.subtype === 'init') this.yaLee();
    const antes = this.siguen;
    const tareas = enSegundoPlano(ev);
    if (tareas) {
      this.siguen = tareas.length;
      this.vivos = tareas.filter(t => t.task_type === 'local_agent').length;
    }
    this.porLeer += Math.max(0, antes - this.siguen);
    // El turno que lee lo que trajo empieza después, también si acabó a media respuesta: cerrar aquí lo cortaría.
    if (this.porLeer > 0 && this.siguen === 0 && !ocupada && !this.lectura) {
      this.porLeer--;
      this.lectura = setTimeout(() => {
        this.porLeer = 0;
        this.yaLee();
        this.al.alReposar();
      }, LO_LEE).unref();
    }
    this.avisar(this.registro.evento(ev, t));
    if (this.registro.faltaAlguno)
      this.falta ??= setTimeout(() => {
        this.falta = undefined;
        this.avisar(this.registro.decidir());
      }, FALTA).unref();
  }

  /** Su sesión acabó; contesta los que seguían. */
  acabar(): Agente[] {
    this.vivos = 0;
    this.siguen = 0;
    this.porLeer = 0;
    this.yaLee();
    clearTimeout(this.falta);
    return this.registro.cerrar();
  }

  private yaLee(): void {
    clearTimeout(this.lectura);
    this.lectura = undefined;
  }

  private avisar(agentes: Agente[]): void {
    if (agentes.length > 0) this.al.alDetenerse(agentes);
  }
}

/** Lo que este evento dice que sigue en segundo plano, o null si no habla de eso. */
function enSegundoPlano(ev: SessionEvent): Record<string, unknown>[] | null {
  if (ev.type !== 'system' || ev.subtype !== 'background_tasks_changed') return null;
  if (!Array.isArray(ev.tasks)) return null;
  return ev.tasks.filter(esRegistro).filter(t => !t.ambient);
}
