// Por qué un papel va a fondo o normal, y con o sin el asistente revisor.
import type { Hoy, Motivos } from './registros.ts';

export const ESFUERZOS: Readonly<Record<string, string>> = {
  max: 'a fondo',
  high: 'en alto',
  medium: 'normal',
};

const MOTIVOS: Readonly<Record<string, string>> = {
  sin_instructivo: 'no se sabe con qué instructivo va',
  nuevo: 'su instructivo es nuevo y se estrena con su prueba desde cero',
  ampliado: 'su instructivo se amplió y se prueba lo nuevo',
  primera: 'es su primera vez con esta empresa',
  cambio: 'su instructivo cambió y se prueba otra vez con esta empresa',
  riesgo: 'cubre un riesgo significativo de esta auditoría',
  modelo: 'todavía no se prueba normal con el modelo de Claude de hoy',
  regresa: 'su última corrida normal falló',
  probado: 'ya está probado con esta empresa',
  pedido: 'el asistente lo pidió así',
  primera_medio: 'es su primera vez normal',
  sorteo: 'le tocó en el sorteo',
  sin_sorteo: 'esta vez no le tocó el sorteo',
};

export const razonDe = (motivo: string | undefined, riesgo?: string): string => {
  const razon = (motivo && MOTIVOS[motivo]) || '';
  return razon && motivo === 'riesgo' && riesgo ? `${razon} (${riesgo})` : razon;
};

/** Las razones del esfuerzo y del revisor, sin repetir la que comparten. */
export function razonesDe({ motivo_esfuerzo, juez, motivo, riesgo }: Hoy): string[] {
  const delRevisor = juez === true && motivo !== motivo_esfuerzo ? razonDe(motivo, riesgo) : '';
  return [razonDe(motivo_esfuerzo, riesgo), delRevisor].filter(Boolean);
}

export const esComparacion = ({ regresion, revision }: Motivos): boolean =>
  regresion === true || revision === 'regresion';

/** Cómo va una corrida, de lo que ella misma dice. */
export const hoyDeCorrida = (corrida: Motivos): Hoy => ({
  esfuerzo: corrida.esfuerzo ?? corrida.esfuerzo_pedido,
  motivo_esfuerzo: corrida.motivo_esfuerzo,
  juez: corrida.revision === 'juez' ? true : corrida.revision === 'programa' ? false : null,
  motivo: corrida.motivo_revision,
  cada: corrida.cada,
  riesgo: corrida.riesgo,
});
