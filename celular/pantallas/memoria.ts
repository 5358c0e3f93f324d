// Lo que la página tiene abierto. Al cerrarse con el bloqueo se vacía: de lo leído no queda nada a la mano.

import { SALE_EN_TODAS } from '../../app/distancia/copias/comun/ya_decidido.ts';
import { SIN_QUEDAR } from '../../app/distancia/decisiones/comun/clases.ts';
import { decisionEn } from '../../app/distancia/decisiones/comun/de_la_copia.ts';
import { paraLaLista } from '../../app/distancia/decisiones/comun/lista.ts';
import type {
  DecisionRow,
  Objetos,
  RemoteDecisionType,
} from '../../app/distancia/decisiones/comun/registros.ts';
import { esDeAntes } from '../../app/distancia/mirar/comun/control.ts';
import type { Copia } from '../copia/leer.ts';
import type { Lista, MiDecision, MisDecisiones, Origen, YaContado } from '../copia/registros.ts';
import { ahora } from '../marco/reloj.ts';

export type Pestana = 'espera' | 'avance' | 'notas' | 'fechas';

interface Memoria {
  origen: Origen | null;
  vistas: Lista | null;
  mias: MisDecisiones | null;
  abierta: Copia | null;
  pestana: Pestana;
  /** Lo que acaba de salir y la nube todavía no cuenta. */
  recien: MiDecision[];
  /** De cada lista de la abierta, lo que se contó desde aquí: su copia tarda en decirlo. */
  contado: Record<string, YaContado>;
}

const VACIA: Memoria = {
  origen: null,
  vistas: null,
  mias: null,
  abierta: null,
  pestana: 'espera',
  recien: [],
  contado: {},
};

export const memoria: Memoria = { ...VACIA };

export const vaciar = (): void => void Object.assign(memoria, VACIA, { recien: [], contado: {} });

export const elOrigen = (): Origen => {
  if (!memoria.origen) throw new Error('Este celular no está emparejado.');
  return memoria.origen;
};

/** Lo que la persona ha decidido, con lo que apenas salió de aquí. */
export function decididas(): readonly MiDecision[] {
  const mias = memoria.mias?.decisiones ?? [];
  const sabidas = new Set(mias.map(({ id }) => id));
  return [...memoria.recien.filter(({ id }) => !sabidas.has(id)), ...mias];
}

export const filas = (): readonly DecisionRow[] =>
  paraLaLista({ decisiones: decididas() }, ahora()).filas;

/** Lo que la persona ya decidió de algo de esa copia, mientras valga. `desde`: de cuándo es lo que se ve. */
export function yaDecidi<T extends RemoteDecisionType>(
  { vista: { empresa, compu }, ejercicio }: Copia,
  tipo: T,
  es: (objeto: Partial<Objetos[T]>) => boolean,
  desde?: string | null,
): DecisionRow | null {
  // Lo de toda la auditoría pudo decidirse en la copia de otra de sus compus.
  const copia = { empresa, ejercicio, compu, junta: SALE_EN_TODAS.includes(tipo) };
  const suya = decisionEn(filas(), copia, tipo, es);
  return !suya || SIN_QUEDAR.includes(suya.estado) || esDeAntes(suya, { desde: desde ?? '' })
    ? null
    : suya;
}
