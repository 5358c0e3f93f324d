// Un papel por corregir puede esperar respuestas: cuáles faltan, cuáles decide otro y cuáles ya están.
import type { Papel } from '../panel/avance.ts';
import { esperaRespuesta } from '../panel/teespera.ts';
import type { Pendientes } from './panel.ts';

export const idsPorCorregir = ({ corregir = [] }: Papel): string[] => [
  ...new Set(corregir.flatMap(({ pendientes = [] }) => pendientes.map(id => id.toUpperCase()))),
];

export type EstadoDeRespuesta = 'falta' | 'otro' | 'contestado';

/** Sin la lista no se sabe: no se da por contestado lo que nadie contestó. */
export function estadoDeRespuesta(id: string, pendientes: Pendientes | null): EstadoDeRespuesta {
  if (!pendientes) return 'falta';
  const suyo = pendientes.abiertas.find(uno => uno.id === id);
  if (suyo?.espera) return 'otro';
  return suyo && esperaRespuesta(suyo) ? 'falta' : 'contestado';
}
