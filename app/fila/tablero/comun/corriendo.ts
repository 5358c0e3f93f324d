// Lo que se dice de un papel mientras se hace: por qué tarda lo que tarda, y cuánto suele tardar.
import { sinAcentos } from '../../../cimientos/texto/comun/orden.ts';
import { ESFUERZOS, esComparacion, hoyDeCorrida, razonesDe } from './motivos.ts';
import type { Motivos } from './registros.ts';

type Minutos = Readonly<Record<string, number>>;

export function porQue(corrida: Motivos): string | null {
  if (esComparacion(corrida))
    return 'Es una prueba contra lo aprobado: se vuelve a hacer para compararla con el papel aprobado.';
  if (corrida.corrige)
    return 'Es su corrección: sólo cambia lo que encontró su revisión, y lo comprueba un programa.';
  const { riesgo: _, ...hoy } = hoyDeCorrida(corrida);
  if (hoy.esfuerzo !== 'max' && hoy.esfuerzo !== 'medium') return null;
  const tarda = hoy.esfuerzo === 'max' ? 'tarda más' : hoy.juez ? '' : 'tarda menos';
  const porque = [razonesDe(hoy).join(' y '), tarda].filter(Boolean).join(', ');
  const revisor = hoy.juez ? ' y con el asistente revisor' : '';
  return `Va ${ESFUERZOS[hoy.esfuerzo]}${revisor}${porque && `: ${porque}`}.`;
}

/** Los minutos que suele tardar un papel completo; de una corrección no se sabe. */
export function minutosQueSuele(corrida: Motivos, minutos: Minutos | null): number | null {
  const suyos = minutos?.[corrida.esfuerzo ?? corrida.esfuerzo_pedido ?? ''];
  return corrida.corrige || suyos === undefined || !(suyos >= 0) ? null : suyos;
}

export function suele(corrida: Motivos, minutos: Minutos | null): string | null {
  const suyos = minutosQueSuele(corrida, minutos);
  if (suyos === null) return null;
  return suyos < 1
    ? 'suele tardar menos de un minuto'
    : `suele tardar unos ${Math.round(suyos)} min`;
}

interface ConMinutos {
  rubro: string;
  papel: string;
  minutos: Minutos;
}

/** El mismo papel, aunque uno lo escriba sin acentos. */
export const clavePapel = (rubro: unknown, papel: unknown): string =>
  [rubro, papel].map(uno => sinAcentos(String(uno ?? '')).trim()).join('|');

/** Los minutos de cada esfuerzo del papel de esa corrida. */
export const minutosDe = (
  papeles: readonly ConMinutos[],
  corrida: { rubro?: string; papel?: string },
): Minutos | null => {
  const clave = clavePapel(corrida.rubro, corrida.papel);
  return papeles.find(uno => clavePapel(uno.rubro, uno.papel) === clave)?.minutos ?? null;
};
