// Lo que queda del límite de Claude antes de la reserva de la persona, y si un gasto cabe en ello.
import { conComas } from '../../texto/comun/cifras.ts';
import { cifra, SIN_MEDIR } from './costo.ts';
import type { CostEstimate, LimitLeft } from './registros.ts';

/** Lo que queda del límite, en palabras, o null si no se sabe. */
export function quedaDe(queda?: LimitLeft | null): string | null {
  const puntos = (n: number) => `${conComas(Math.max(0, Math.round(n)))} %`;
  const partes = [
    queda && cifra(queda.semana) !== null && `${puntos(queda.semana!)} más de tu semana`,
    queda && cifra(queda.cinco) !== null && `${puntos(queda.cinco!)} más de tus 5 horas`,
  ].filter(Boolean);
  if (partes.length === 0) return null;
  const reserva = partes.length === 2 ? 'de cada uno es' : 'es';
  return `Varemo puede usar ${partes.join(' y ')} (el último 10 % ${reserva} para ti)`;
}

export interface Cabida {
  /** null: no se puede saber. */
  cabe: boolean | null;
  texto: string;
}

/** Si un gasto cabe en lo que queda antes de la reserva. */
export function cabe(
  semana: number | null,
  cinco: number | null,
  queda?: LimitLeft | null,
): Cabida | null {
  const base = quedaDe(queda);
  if (!base || !queda) return null;
  const cuando = (renueva: string | null) => (renueva ? ` (${renueva})` : '');
  if (semana !== null && queda.semana !== null && semana > queda.semana)
    return {
      cabe: false,
      texto: `${base}: no cabe en tu semana; corre lo que quepa y lo demás espera a que se renueve${cuando(queda.renuevaSemana)}.`,
    };
  if (cinco !== null && queda.cinco !== null && cinco > queda.cinco)
    return {
      cabe: false,
      texto: `${base}: no cabe en tus 5 horas; corre lo que quepa y lo demás sigue solo cuando se renueven${cuando(queda.renuevaCinco)}.`,
    };
  if (semana !== null && (cinco !== null || queda.cinco === null))
    return { cabe: true, texto: `${base}: cabe.` };
  return {
    cabe: null,
    texto: `${base}; lo que gasta${semana === null ? '' : ' de tus 5 horas'} no está medido, así que no se sabe si cabe.`,
  };
}

export const POR_USO = 'se paga por lo que se usa';

/** El renglón «Gasta» de lo que hace el asistente. `porUso`: la cuenta de Claude no tiene límite de plan. */
export function gastaDe(
  lleva?: CostEstimate | string | null,
  queda?: LimitLeft | null,
  porUso = false,
): string {
  if (typeof lleva === 'string' && lleva) return lleva;
  const base = quedaDe(queda);
  if (
    !lleva ||
    typeof lleva === 'string' ||
    lleva.texto === SIN_MEDIR ||
    !(lleva.medido || lleva.aprox)
  )
    return porUso
      ? `De tu cuenta de Claude, que ${POR_USO}.`
      : `De tu límite de Claude; todavía sin medir.${base ? ` ${base}.` : ''}`;
  const cabida = cabe(lleva.pct, lleva.cinco, queda);
  if (!cabida) return `${lleva.texto}.`;
  return `${lleva.texto}. ${cabida.cabe === null ? `${base}.` : cabida.texto}`;
}
