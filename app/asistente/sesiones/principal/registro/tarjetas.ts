// Qué de cada evento queda en el chat guardado: las respuestas y las tarjetas que deja.
import {
  deAgente,
  dejaTarjeta,
  herramientas,
  resultados,
  type SessionEvent,
  textoDelResultado,
} from '../../comun/eventos.ts';
import { deClaudeCode } from '../../comun/fallas.ts';
import type { SessionEntry } from './entrada.ts';

/** Las tarjetas que nombra el resultado: las que vienen entre "Listo:" y el primer punto. */
const tarjetasDe = (texto: string): string[] =>
  texto
    .match(/^\s*Listo:([^.]*)/)?.[1]
    ?.match(/\bQ\d+\b/g)
    ?.slice() ?? [];

/** Le da el evento a quien decide las respuestas y contesta las tarjetas que acaba de dejar. */
export function anotarDe({ notas, preguntas }: SessionEntry, ev: SessionEvent): string[] {
  if (deAgente(ev) || deClaudeCode(ev)) return [];
  notas.evento(ev);
  for (const uso of herramientas(ev)) if (dejaTarjeta(uso.name) && uso.id) preguntas.add(uso.id);
  return resultados(ev)
    .filter(r => preguntas.delete(String(r.tool_use_id)) && !r.is_error)
    .flatMap(r => tarjetasDe(textoDelResultado(r)));
}
