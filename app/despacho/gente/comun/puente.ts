// Lo que la página pide de la gente del despacho y de sus compus.
import type { Papel } from '../../../cimientos/nube/comun/registros.ts';
import { pide } from '../../../cimientos/puente/comun/tabla.ts';
import type { ComputerRow, ConError, InvitationResult, Lugar, PeopleView } from './registros.ts';

type Hecho<T = object> = ConError<{ ok: true } & T>;
/** El titular se nombra «titular». */
type Id = string;

export const gente = {
  personas: pide<() => ConError<PeopleView> | null>('personas:leer', { callada: true }),
  /** Con nombre, alguien nuevo; con `id`, otra vez a la misma persona. */
  invitarPersona:
    pide<(quien: { nombre: string } | { id: Id }) => ConError<InvitationResult>>(
      'personas:invitar',
    ),
  bajaPersona: pide<(id: Id) => Hecho>('personas:baja'),
  papelPersona:
    pide<(cambio: { id: Id; rol: Papel | null }) => Hecho<{ rol: Papel | null }>>('personas:rol'),
  administraPersona:
    pide<(cambio: { id: Id; administra: boolean }) => Hecho<{ administra: boolean }>>(
      'personas:administra',
    ),
  nombrePersona:
    pide<(cambio: { id: Id; nombre: string }) => Hecho<{ nombre: string }>>('personas:nombre'),
  lugarPersona:
    pide<
      (cambio: {
        id?: Id;
        lugar: Lugar | null;
        noSe?: boolean;
      }) => Hecho<{ lugar: Lugar | null; noSe: boolean }>
    >('personas:lugar'),
  /** Como ve el despacho a quien usa esta compu. */
  miNombre: pide<(escrito: string) => Hecho<{ nombre: string }>>('personas:mi-nombre'),
  /** Sin lugar y con `noSe`, se le pregunta a quien compró los lugares. `nube`: si ya lo sabe. */
  miLugar:
    pide<
      (dicho: {
        lugar: Lugar | null;
        noSe: boolean;
      }) => Hecho<{ lugar: Lugar | null; noSe?: boolean; nube?: boolean }>
    >('lugar:mio'),
  compus: pide<() => ComputerRow[] | null>('compus:leer', { callada: true }),
  /** `celulares`: los que se emparejaron con ella y siguen entrando. */
  quitarCompu:
    pide<(huella: string) => Hecho<{ titular?: boolean; celulares?: number }>>('compus:quitar'),
};
