// Las primeras copias que siguen por su cuenta mientras la persona trabaja: la de la carpeta del cliente,
// y la de otra que no se terminó.
import type { Rol } from '../../../cimientos/nucleo/comun/alta.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { conComas } from '../../../cimientos/texto/comun/cifras.ts';
import type { AvanceDeCopia } from './avance.ts';
import type { ComoAcabo } from './registros.ts';

export interface CopiaDeFondo extends AvanceDeCopia, Partial<ComoAcabo> {
  trabajo: Trabajo;
  rol: Rol;
  estado: 'en_fila' | 'copiando' | 'lista' | 'fallo';
  /** Se había cortado. */
  retomada?: true;
}

/** Lo que el panel dice de ella mientras no acaba: sin su avance, que cambia a cada archivo. */
export type CopiaInicial = Pick<CopiaDeFondo, 'trabajo' | 'rol' | 'estado'>;

export const copiando = <C extends { estado: CopiaDeFondo['estado'] }>(
  copia: C | null | undefined,
): copia is C & { estado: 'en_fila' | 'copiando' } =>
  copia?.estado === 'en_fila' || copia?.estado === 'copiando';

export const DE_ROL: Record<Rol, string> = {
  cliente: 'la carpeta del cliente',
  equipo: 'lo que reúne tu equipo',
  legajo: 'el legajo del año anterior',
};

export const EN_FILA = 'En fila: antes termina de copiarse la de otra auditoría.';
const ESPERA = 'Espera la copia de la carpeta del cliente';
const va = ({ hechos, total }: AvanceDeCopia) => `${conComas(hechos)} de ${conComas(total)}`;
const empezo = ({ estado, total }: CopiaDeFondo) => estado === 'copiando' && total > 0;

/** La que se está copiando de otra auditoría va antes: pueden ser horas. */
export const tieneOtraDelante = (
  { estado, trabajo }: CopiaDeFondo,
  todas: readonly CopiaDeFondo[],
): boolean =>
  estado === 'en_fila' &&
  todas.some(otra => otra.estado === 'copiando' && otra.trabajo !== trabajo);

/** Por qué espera lo que necesita esa carpeta. */
export function textoEspera(
  copia: CopiaDeFondo | null,
  todas: readonly CopiaDeFondo[],
): string | null {
  if (!copiando(copia)) return null;
  if (empezo(copia)) return `${ESPERA}: va en ${va(copia)}`;
  return `${ESPERA}: ${tieneOtraDelante(copia, todas) ? 'antes termina la de otra auditoría' : 'está por empezar'}`;
}

export const esEspera = (texto: string | null | undefined): boolean =>
  texto?.startsWith(ESPERA) ?? false;

/** El de la pastilla de la barra. */
export function textoArriba(copia: CopiaDeFondo | null): string | null {
  if (!copiando(copia)) return null;
  if (copia.retomada)
    return empezo(copia)
      ? `La copia se había cortado y sigue: ${va(copia)}`
      : 'La copia se había cortado: sigue sola…';
  return `Copiando ${DE_ROL[copia.rol]}${empezo(copia) ? `: ${va(copia)}` : '…'}`;
}

export const noSeTermino = (rol: Rol): string => `No se terminó de copiar ${DE_ROL[rol]}`;

export function avisoAlTerminar(
  { estado, rol }: Pick<CopiaDeFondo, 'estado' | 'rol'>,
  empresa: string,
): { titulo: string; texto: string } {
  const de = ` de “${empresa}”`;
  if (estado === 'lista' && rol !== 'cliente')
    return { titulo: `Ya se copió ${DE_ROL[rol]}`, texto: `Terminó la copia${de}.` };
  return estado === 'lista'
    ? {
        titulo: 'La carpeta del cliente ya está copiada',
        texto: `Terminó la copia${de}. Lo que dejaste pedido arranca solo al abrir esa auditoría, y lo demás ya se puede pedir.`,
      }
    : {
        titulo: noSeTermino(rol),
        // Con otra auditoría a la vista no se ve.
        texto: `Abre “${empresa}” en Varemo para ver qué pasó con la copia.`,
      };
}

/** Lo que el programa deja dicho en la copia mientras copia. */
export interface EstadoDeCopia {
  en_curso?: boolean;
  /** Cuándo acabó la última que acabó; vacío si ninguna. */
  termino?: string;
  desde?: string;
  pid?: number;
  /** Por qué no acabó la última. */
  error?: string;
}

/** Una primera copia que nadie está haciendo ya: la cortaron antes de que la aplicación abriera. */
export function primeraCortada(
  copia: EstadoDeCopia,
  abrio: number,
  vive: (pid: number) => boolean,
): boolean {
  const { en_curso, termino, desde, pid } = copia;
  if (en_curso !== true || termino || !(Date.parse(desde ?? '') < abrio)) return false;
  return !(Number.isInteger(pid) && pid! > 1 && vive(pid!));
}

/**
 * Si la copia de una carpeta está entera lo dice ella misma, y nadie más. Sin nada dicho nunca empezó: la
 * cortaron antes.
 */
export function comoQuedo(
  copia: EstadoDeCopia | null,
  ...como: [abrio: number, vive: (pid: number) => boolean]
): 'entera' | 'copiando' | 'cortada' | 'fallo' {
  if (copia?.termino) return 'entera';
  if (!copia || primeraCortada(copia, ...como)) return 'cortada';
  return copia.en_curso ? 'copiando' : 'fallo';
}
