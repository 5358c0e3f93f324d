// Lo que Claude Code dice cuando algo sale mal, y lo que quiere decir aquí. La tabla es una sola: también la
// lee quien hace los papeles de la fila (`plugin/asistente/fallas.py`). Sus campos dicen más que sus palabras,
// que cambian con cada versión y vienen en inglés.
import tabla from '../../../../plugin/asistente/fallas.json' with { type: 'json' };
import { bloques, deAgente, type SessionEvent } from './eventos.ts';

export type Falla = keyof typeof tabla.fallas;

interface Regla {
  es: string;
  error?: (string | null)[];
  codigo?: number[];
  fin?: string[];
  dice?: string;
}

const REGLAS = (tabla.reglas as Regla[]).map(({ dice, ...regla }) => ({
  ...regla,
  dice: dice && new RegExp(dice, 'i'),
}));

interface Dicho {
  /** La clase de falla que nombra. */
  error?: unknown;
  /** Lo que contestó el servidor de Claude. */
  codigo?: unknown;
  /** Por qué acabó el turno. */
  fin?: unknown;
  texto?: string;
}

/** Qué pasó, o null si no es una falla. Vale la primera regla que cumpla en todo; lo nuevo se intenta otra vez. */
export function queFallo({ error = null, codigo, fin, texto = '' }: Dicho): Falla | null {
  const regla = REGLAS.find(
    una =>
      (!una.error || una.error.includes(error as string | null)) &&
      (!una.codigo || una.codigo.includes(codigo as number)) &&
      (!una.fin || una.fin.includes(fin as string)) &&
      (!una.dice || una.dice.test(texto)),
  );
  if (regla) return regla.es as Falla;
  return error || /^\s*API Error/i.test(texto) ? 'ocupado' : null;
}

/** Se le dice a la persona en el chat. Si nada de ese turno lo escribió ella, no hay mensaje `suyo` que mandar otra vez. */
export function fraseDe(falla: Falla, loEscribio = true): string {
  const { chat, suyo }: { chat: string; suyo?: string } = tabla.fallas[falla];
  return loEscribio && suyo ? `${chat} ${suyo}` : chat;
}

/**
 * Lo escribió el programa, no el asistente: nunca se enseña ni se guarda como respuesta. Se reconoce igual en
 * lo que cuenta una sesión y en la conversación que guarda.
 */
export const deClaudeCode = (ev: SessionEvent): boolean =>
  ev.type === 'assistant' &&
  (ev.message?.model === '<synthetic>' ||
    ev.is_api_error_message === true ||
    ev.isApiErrorMessage === true);

/** Una falla que Claude Code no alcanzó a contar, como la contaría él. */
export const comoSuya = (error: string): SessionEvent => ({
  type: 'assistant',
  error,
  message: { model: '<synthetic>', content: [] },
});

/** Lo que impidió que Claude contestara, si eso es lo que dice el evento. */
export function fallaDe(ev: SessionEvent): Falla | null {
  if (deAgente(ev) || !deClaudeCode(ev)) return null;
  const texto = bloques(ev)
    .map(bloque => bloque.text ?? '')
    .join(' ');
  const { error, api_error_status: codigo } = ev;
  // A veces sólo contesta un comando suyo, o avisa que no había nada que decir.
  return queFallo({ error, codigo, texto });
}

/** Lo que se le diga después tampoco lo va a leer, hasta que pase algo en su cuenta. */
export const nadieLee = (falla: Falla | null): boolean =>
  falla !== null && ['limite', 'cuenta', 'permiso', 'saldo'].includes(falla);

/** Si Claude le aceptó la cuenta a la persona; null si el evento no lo dice. */
export function aceptoLaCuenta(ev: SessionEvent): boolean | null {
  if (fallaDe(ev) === 'cuenta') return false;
  return ev.type === 'result' && ev.is_error === false ? true : null;
}

/** El turno se cortó porque alguien lo pidió: no es una falla. */
export const seCorto = (ev: SessionEvent): boolean =>
  ev.type === 'result' && /^aborted_/.test(String(ev.terminal_reason ?? ''));

/** Acabó un turno y ya hay otro mensaje por leer. */
export const vieneOtro = (ev: SessionEvent): boolean =>
  ev.type === 'result' && Number(ev.queued_turn_count ?? 0) > 0;

/** Acabó el turno y no le queda nada por leer; el que no lo cuenta, no se sabe. */
export const leyoTodo = (ev: SessionEvent): boolean =>
  ev.type === 'result' && ev.queued_turn_count === 0 && ev.is_error !== true && !seCorto(ev);

/** El evento como lo recibe la página: si Claude no pudo contestar, dice qué pasó en palabras llanas. */
export function conAviso(ev: SessionEvent): SessionEvent {
  const falla = fallaDe(ev);
  return falla ? { ...ev, varemo_aviso: fraseDe(falla) } : ev;
}
