// Quién puede ver, decidir y firmar qué. La tabla es una sola, `plugin/derechos.json`, y la leen la aplicación, el
// plugin y la nube: cada renglón es una decisión, y dice a quién le toca. Quien no está en su renglón, no puede.
import tabla from '../../../../plugin/derechos.json';
import type { WhoAmI } from './registros.ts';

/** El socio que firma una auditoría. */
export interface QuienFirma {
  persona_id: string;
  nombre: string | null;
}

/** El número de quien trabaja por su cuenta, que firma lo suyo: ningún despacho lo da (`plugin/expediente/derechos.py`). */
export const SIN_DESPACHO = 'p00000000';

/** El de quien revisa la calidad sin ser del despacho: lo que hace lo anota quien firma por su cuenta (`plugin/expediente/calidad.py`). */
export const DE_FUERA = 'fuera';

/** De quien la firmaba y ya no es socio, cómo se llama. Quien la firmaba por su cuenta y entró al despacho sí puede serlo. */
export const quienLaFirmaba = (firma: QuienFirma | null | undefined): string | null =>
  firma && firma.persona_id !== SIN_DESPACHO ? firma.nombre : null;

export type Decision = keyof typeof tabla;

/**
 * Por qué una auditoría es de una persona; `sola` es que ninguna otra compu la lleva, y `titular`, que todas son de quien
 * tiene la cuenta del despacho. `sin_titular` no es de una auditoría: quien tiene la cuenta ya no entra desde ninguna compu.
 */
export type PorQue =
  | 'encargado'
  | 'firma'
  | 'revision'
  | 'lleva'
  | 'reparto'
  | 'equipo'
  | 'inspeccion'
  | 'sin_socio'
  | 'sola'
  | 'titular'
  | 'sin_titular';

/** Los papeles del sistema de calidad del despacho. */
export const PAPELES_CALIDAD = ['final', 'operativo', 'independencia', 'seguimiento'] as const;
export type PapelDeCalidad = (typeof PAPELES_CALIDAD)[number];

export type Quien = Pick<WhoAmI, 'rol' | 'titular' | 'administra'> & {
  sinNube?: boolean;
  /** Los que ya aceptó. */
  calidad?: readonly PapelDeCalidad[];
};

/** Puede ser varias cosas: el titular también administra, y un socio puede responder por la calidad. */
export function loQueEs({ sinNube, rol, titular, administra, calidad = [] }: Quien): string[] {
  if (sinNube) return ['sin_nube'];
  const suyo = [
    ...(titular ? ['titular'] : []),
    ...(titular || administra ? ['administra'] : []),
    ...(rol ? [rol] : []),
  ];
  const deCalidad = calidad.map(papel => `responsable_${papel}`);
  return [...(suyo.length > 0 ? suyo : ['auxiliar']), ...deCalidad];
}

/** `suya` es por qué es suya la auditoría de la que se trata, si se trata de una. */
export function puede(decision: Decision, yo: Quien, suya: readonly PorQue[] = []): boolean {
  const renglon: Partial<Record<string, string | string[]>> = tabla[decision];
  return loQueEs(yo).some(uno => {
    const derecho = renglon[uno];
    return Array.isArray(derecho) ? suya.some(una => derecho.includes(una)) : derecho === 'si';
  });
}
