// Si una sesión tiene los ganchos del plugin, que revisan cada cosa que abre. El de inicio siempre se anuncia antes del
// primer turno; si no lo hizo, tampoco corren los demás.
import type { SessionEvent } from './eventos.ts';
import { comoSuya } from './fallas.ts';

/** Con lo que empieza lo que dice el gancho de inicio (`plugin/hooks/inicio.py`): los de otros no cuentan. */
const SUYO = '<varemo>';

/** El gancho de inicio del plugin ya corrió. */
export function puestos(ev: SessionEvent): boolean {
  if (ev.type !== 'system' || ev.subtype !== 'hook_response') return false;
  const dichos = [ev.output, ev.stdout].filter(uno => typeof uno === 'string');
  return (
    /^SessionStart\b/.test(String(ev.hook_event ?? ev.hook_name)) &&
    (dichos.length === 0 || dichos.some(uno => uno.includes(SUYO)))
  );
}

/** Lo que se cuenta de la sesión que se cerró por eso, como si Claude Code no hubiera podido contestar. */
export const SIN_CANDADOS: readonly SessionEvent[] = [
  comoSuya('varemo_candados'),
  { type: 'result', subtype: 'error_during_execution', is_error: true },
];
