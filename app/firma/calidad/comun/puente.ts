// La revisión de calidad de una auditoría, en la compu que la lleva. Quién puede cada cosa lo decide el plugin.
import { pide, type Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { ConError } from '../../../despacho/gente/comun/registros.ts';
import type { Quedo } from '../../piezas/comun/puente.ts';
import type { Excluye, SocioElegible } from './elegibles.ts';

/** Lo más que se guarda de cada texto: su caja se detiene ahí, y nada se corta después. */
export const LARGO = {
  razon: 1500,
  conclusion: 2000,
  nota: 1500,
  asistieron: 300,
  minuta: 3000,
} as const;

export type MomentoJunta = 'riesgos' | 'pruebas';

interface EnCual {
  trabajo: Trabajo;
  ejercicio: string;
}

interface Decide extends EnCual {
  /**
   * La huella de lo que la persona leyó: si ya es otra cosa, no se anota. La trae el registro de la revisión: `huella` de
   * `planeacion`, de `equipo`, de `familiaridad` y de cada punto; para decidirla o terminarla, la suya.
   */
  vio: string | null;
}

export const calidadDelEncargo = {
  /** Los socios del despacho y si cada uno puede revisarla; sin `excluye`, todos pueden. */
  calidadSocios:
    pide<(excluye?: Excluye | null) => ConError<{ lista: SocioElegible[] }>>('calidad:socios'),
  calidadDecidir:
    pide<(d: Decide & { lleva: 'si' | 'no'; revisor: string | null; razon: string }) => Quedo>(
      'calidad:decidir',
    ),
  calidadTerminar: pide<(d: Decide & { conclusion: string }) => Quedo>('calidad:terminar'),
  calidadPlaneacion: pide<(d: Decide & { razon: string }) => Quedo>('calidad:planeacion'),
  /** `nota` puede ir vacía. */
  calidadRevisar: pide<(d: Decide & { punto: string; nota: string }) => Quedo>('calidad:revisar'),
  /** `desde`: el año desde el que firma esta empresa; null, desde el de la auditoría. */
  calidadEquipo:
    pide<(d: Decide & { razon: string; desde: number | null }) => Quedo>('calidad:equipo'),
  calidadFamiliaridad: pide<(d: Decide & { razon: string }) => Quedo>('calidad:familiaridad'),
  /** De la minuta quedan sus renglones. */
  calidadJunta:
    pide<
      (
        d: EnCual & { momento: MomentoJunta; asistieron: string; minuta: string; quien: string },
      ) => Quedo
    >('calidad:junta'),
};
