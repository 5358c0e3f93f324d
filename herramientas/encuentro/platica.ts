// Una sesión como las abre la aplicación, y cómo esperar lo que cuenta.
import { setTimeout as pausa } from 'node:timers/promises';
import {
  herramientas,
  resultados,
  type SessionEvent,
  textoDelResultado,
} from '../../app/asistente/sesiones/comun/eventos.ts';
import {
  type OpcionesSesion,
  Sesion,
} from '../../app/asistente/sesiones/principal/proceso/sesion.ts';
import type { Equipo } from '../../app/asistente/sesiones/principal/programa/equipo.ts';

const TOPE = 4 * 60_000;

export class Platica {
  readonly eventos: SessionEvent[] = [];
  readonly sesion: Sesion;
  errores = '';
  private acabo = false;
  private visto = 0;

  constructor(opciones: Omit<OpcionesSesion, 'alEvento' | 'alTerminar'>, equipo: Equipo) {
    this.sesion = new Sesion(
      {
        ...opciones,
        alEvento: ev => this.eventos.push(ev),
        alTerminar: (_, errores) => {
          this.errores = errores;
          this.acabo = true;
        },
      },
      equipo,
    );
  }

  /** El siguiente que cumple, de los que no se han esperado; null si la sesión acaba o no llega. */
  async llega(cumple: (ev: SessionEvent) => unknown, tope = TOPE): Promise<SessionEvent | null> {
    const hasta = Date.now() + tope;
    while (Date.now() < hasta) {
      const { acabo } = this;
      while (this.visto < this.eventos.length) {
        const ev = this.eventos[this.visto++]!;
        if (cumple(ev)) return ev;
      }
      if (acabo) return null;
      await pausa(20);
    }
    return null;
  }

  /** Lo que contestó la herramienta que se usó con eso; sin ella, no se llegó a usar. */
  dijo(nombre: string, con = ''): { texto: string; mal: boolean } | undefined {
    const llamada = this.eventos
      .flatMap(herramientas)
      .find(uno => uno.name === nombre && JSON.stringify(uno.input).includes(con));
    const suyo =
      llamada && this.eventos.flatMap(resultados).find(uno => uno.tool_use_id === llamada.id);
    return suyo && { texto: textoDelResultado(suyo), mal: suyo.is_error === true };
  }

  async cerrar(): Promise<void> {
    this.sesion.cerrar();
    const hasta = Date.now() + 15_000;
    while (!this.acabo && Date.now() < hasta) await pausa(20);
    if (!this.acabo) this.sesion.matar();
  }
}

export const deTipo = (type: string) => (ev: SessionEvent) => ev.type === type;
