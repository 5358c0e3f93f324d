// Un papel por corregir puede esperar respuestas: cuáles faltan, cuáles decide otro y cuáles ya están.

import { esperaRespuesta } from '../../../agenda/teespera/comun/teespera.ts';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import type { Pendiente, Pendientes } from './panel.ts';

/** De cuáles respuestas depende una corrección. */
export const idsDe = ({ pendientes = [] }: { pendientes?: string[] }): string[] =>
  pendientes.map(id => id.toUpperCase());

export const idsPorCorregir = ({ corregir = [] }: Papel): string[] => [
  ...new Set(corregir.flatMap(idsDe)),
];

/** A quién le toca decidirlo, si no es a quien lo lee. */
export type DeOtro = (p: Pendiente) => 'encargado' | 'socio' | null;

/** `prueba`: la del cliente. */
export type EstadoDeRespuesta = 'falta' | 'encargado' | 'socio' | 'prueba' | 'contestado';

/** Sin la lista no se sabe: no se da por contestado lo que nadie contestó. */
export function estadoDeRespuesta(
  id: string,
  pendientes: Pendientes | null,
  deOtro: DeOtro = () => null,
): EstadoDeRespuesta {
  if (!pendientes) return 'falta';
  const suyo = pendientes.abiertas.find(uno => uno.id === id);
  if (suyo?.espera) return suyo.espera;
  return suyo && esperaRespuesta(suyo) ? (deOtro(suyo) ?? 'falta') : 'contestado';
}

/** Los que se pueden contestar juntos con lo recomendado; los demás piden palabras, o los decide otro. */
export function deUnaVez(
  abiertas: readonly Pendiente[],
  ids: readonly string[],
  loDecideOtro: (p: Pendiente) => boolean = ({ delSocio }) => delSocio,
) {
  const suyos = abiertas.filter(p => ids.includes(p.id) && esperaRespuesta(p));
  const seAcepta = (p: Pendiente) =>
    p.recomendacion && !p.aviso && !p.espera && !p.delSocio && !loDecideOtro(p);
  return { asi: suyos.filter(seAcepta), aparte: suyos.filter(p => !seAcepta(p)) };
}
