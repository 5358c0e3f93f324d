// Qué se le pidió a cada agente, por dónde va y cómo se le nombra.
import type { Agente } from '../../../sesiones/comun/eventos.ts';
import { enEspanol } from '../../comun/idioma.ts';
import { nombresAparte, verbo } from '../../comun/nombres.ts';
import { agentes, alReiniciar, aparte } from '../estado.ts';

/** Lo que el asistente le pidió a cada agente, por la llamada que lo lanzó. */
const encargos = new Map<string, string>();
/** El último paso de cada agente, por esa misma llamada. */
export const pasosAgente = new Map<string, { texto: string; t: number }>();

export const anotarEncargo = (uso: string, encargo: string): void =>
  void encargos.set(uso, encargo);

export function anotarPasoAgente(uso: string, texto: string, t: number): void {
  pasosAgente.set(uso, { texto, t });
  agentes.ultimoPaso = { texto, encargo: encargos.get(uso) ?? '', t };
}

export function nombreAparte({ uso, descripcion }: Agente): string {
  const encargo = (uso && encargos.get(uso)) || '';
  return encargo || (enEspanol(descripcion) ? descripcion : '');
}

export const nombresDe = (lista: readonly Agente[]): string =>
  nombresAparte(lista.map(nombreAparte));

/** «“Juzgar el papel” sigue trabajando aparte», o null si no queda ninguno. */
export function quienSigue(lista = aparte.lista()): string | null {
  if (lista.length === 0) return null;
  return `${nombresDe(lista)} ${verbo(lista.length, 'sigue', 'siguen')} trabajando aparte`;
}

alReiniciar(() => {
  encargos.clear();
  pasosAgente.clear();
  agentes.ultimoPaso = null;
  aparte.olvidar();
});
