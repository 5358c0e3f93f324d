// Lo que la aplicación apunta mientras una sesión trabaja: cuánto contexto lleva y qué hacen sus
// agentes. Se escribe aparte y en orden; si no se puede, el trabajo sigue.
import { join } from 'node:path';
import { puerta } from '../../../../cimientos/carpetas/principal/puerta.ts';
import { esRegistro } from '../../../../cimientos/nucleo/comun/formas.ts';
import { escribirEntero } from '../../../../cimientos/nucleo/principal/archivos.ts';
import { hoyIso } from '../../../../cimientos/texto/comun/fecha.ts';
import {
  type Bloque,
  deAgente,
  herramientas,
  LANZAN_AGENTE,
  type SessionEvent,
} from '../../comun/eventos.ts';

const VENTANA = 1_000_000;
const LARGO = 200;

const numero = (valor: unknown): number =>
  typeof valor === 'number' && Number.isFinite(valor) ? valor : 0;

/** La ventana de contexto que reporta un fin de turno; 0 si no dice. */
export function ventanaDe(ev: SessionEvent): number {
  if (ev.type !== 'result' || !esRegistro(ev.modelUsage)) return 0;
  return Math.max(
    0,
    ...Object.values(ev.modelUsage).map(uso => (esRegistro(uso) ? numero(uso.contextWindow) : 0)),
  );
}

/** Cuántos tokens lleva la conversación, o null si el evento no lo dice. */
export function tokensDe(ev: SessionEvent): number | null {
  const uso = ev.message?.usage;
  if (ev.type !== 'assistant' || deAgente(ev) || !esRegistro(uso)) return null;
  return (
    numero(uso.input_tokens) +
    numero(uso.cache_creation_input_tokens) +
    numero(uso.cache_read_input_tokens) +
    numero(uso.output_tokens)
  );
}

/** El mismo uso de herramienta, con los textos que escribe en archivos recortados. */
export function acortar(bloque: Bloque): Bloque {
  if (!esRegistro(bloque.input)) return bloque;
  const input = { ...bloque.input };
  for (const llave of ['content', 'new_string', 'old_string']) {
    const texto = input[llave];
    if (typeof texto === 'string' && texto.length > LARGO)
      input[llave] = `${texto.slice(0, LARGO)}…`;
  }
  return { ...bloque, input };
}

/** El renglón del registro de agentes, o null si el evento no lanza a ninguno ni viene de uno. */
export function renglonDeAgentes(ev: SessionEvent, ahora: Date): object | null {
  const usos = herramientas(ev);
  const cuenta = deAgente(ev)
    ? usos.length > 0
    : usos.some(uso => LANZAN_AGENTE.has(uso.name ?? ''));
  if (!cuenta) return null;
  return {
    t: ahora.toISOString(),
    type: 'assistant',
    parent_tool_use_id: ev.parent_tool_use_id ?? null,
    message: { content: usos.map(acortar) },
  };
}

export class Medidas {
  /** La última ventana que se supo. */
  ventana: number | undefined;
  private cola: Promise<unknown> = Promise.resolve();
  private porEscribir: string | null = null;

  /**
   * `compact` es donde se deja cuánto contexto lleva y `trabajo` la auditoría donde se apunta a los
   * agentes; sin alguno, eso no se apunta.
   */
  constructor(private readonly donde: { compact: string | null; trabajo: string | null }) {}

  evento(ev: SessionEvent): void {
    if (this.donde.compact) this.medirContexto(ev, join(this.donde.compact, 'contexto.json'));
    if (this.donde.trabajo) this.anotarAgentes(ev, this.donde.trabajo);
  }

  /** Termina cuando ya no queda nada por escribir. */
  acabar(): Promise<unknown> {
    return this.cola;
  }

  private formar(tarea: () => Promise<unknown>): void {
    this.cola = this.cola.then(tarea).catch(() => {});
  }

  private medirContexto(ev: SessionEvent, ruta: string): void {
    this.ventana = ventanaDe(ev) || this.ventana;
    const tokens = tokensDe(ev);
    if (tokens === null) return;
    const yaFormada = this.porEscribir !== null;
    this.porEscribir = JSON.stringify({
      pct: (100 * tokens) / (this.ventana ?? VENTANA),
      tokens,
    });
    // Si la anterior no ha salido, sale ésta en su lugar.
    if (yaFormada) return;
    this.formar(() => {
      const texto = this.porEscribir ?? '';
      this.porEscribir = null;
      return escribirEntero(ruta, texto);
    });
  }

  private anotarAgentes(ev: SessionEvent, trabajo: string): void {
    const hoy = new Date();
    const renglon = renglonDeAgentes(ev, hoy);
    if (!renglon) return;
    const ruta = join(trabajo, '_control', 'agentes', `${hoyIso(hoy)}.jsonl`);
    this.formar(() => puerta.agregar(ruta, [renglon]));
  }
}
