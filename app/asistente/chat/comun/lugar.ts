// Por dónde va la persona leyendo, para regresarla ahí cuando el texto ocupa más o menos renglones.

/** Cuánto puede faltar para el final y contar como abajo. */
export const HASTA_ABAJO = 4;

export interface CajaQueCorre {
  arriba: number;
  alto: number;
  total: number;
}

export interface Medida {
  arriba: number;
  alto: number;
}

export type LugarDeLectura<E> =
  | { abajo: true }
  /** Qué parte del mensaje quedó más arriba de lo que se ve. */
  | { el: E; dentro: number }
  /** Cuánto hay de lo primero que se ve al mensaje. */
  | { el: E; antes: number };

export function medirLugar<E>(
  { arriba, alto, total }: CajaQueCorre,
  hijos: Iterable<readonly [E, Medida]>,
): LugarDeLectura<E> {
  if (total - alto - arriba <= HASTA_ABAJO) return { abajo: true };
  for (const [el, medida] of hijos) {
    if (medida.alto <= 0 || medida.arriba + medida.alto <= arriba + 1) continue;
    return medida.arriba < arriba
      ? { el, dentro: (arriba - medida.arriba) / medida.alto }
      : { el, antes: medida.arriba - arriba };
  }
  return { abajo: true };
}

/** A dónde se desplaza la caja para volver al lugar; null si no se mueve. */
export function arribaPara<E>(
  lugar: LugarDeLectura<E> | null,
  { alto, total }: Pick<CajaQueCorre, 'alto' | 'total'>,
  medir: (el: E) => Medida | null,
): number | null {
  if (!lugar) return null;
  const fin = Math.max(0, total - alto);
  if ('abajo' in lugar) return fin;
  const medida = medir(lugar.el);
  if (!medida) return null;
  const arriba =
    'dentro' in lugar ? medida.arriba + lugar.dentro * medida.alto : medida.arriba - lugar.antes;
  return Math.min(fin, Math.max(0, arriba));
}
