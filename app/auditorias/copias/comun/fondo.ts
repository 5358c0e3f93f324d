// La primera copia de la carpeta del cliente, que sigue por su cuenta mientras la persona trabaja.
import type { AvanceDeCopia } from './avance.ts';
import { conComas } from './medidas.ts';
import type { ComoAcabo } from './registros.ts';

export interface CopiaDeFondo extends AvanceDeCopia, Partial<ComoAcabo> {
  trabajo: string;
  rol: 'cliente';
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

const ESPERA = 'Espera la copia de la carpeta del cliente';
const va = ({ hechos, total }: AvanceDeCopia) => `${conComas(hechos)} de ${conComas(total)}`;
const empezo = ({ estado, total }: CopiaDeFondo) => estado === 'copiando' && total > 0;

/** Por qué espera lo que necesita esa carpeta. */
export const textoEspera = (copia: CopiaDeFondo | null): string | null =>
  copiando(copia)
    ? `${ESPERA}: ${empezo(copia) ? `va en ${va(copia)}` : 'está por empezar'}`
    : null;

export const esEspera = (texto: string | null | undefined): boolean =>
  texto?.startsWith(ESPERA) ?? false;

/** El de la pastilla de la barra. */
export function textoArriba(copia: CopiaDeFondo | null): string | null {
  if (!copiando(copia)) return null;
  if (copia.retomada)
    return empezo(copia)
      ? `La copia se había cortado y sigue: ${va(copia)}`
      : 'La copia se había cortado: sigue sola…';
  return `Copiando la carpeta del cliente${empezo(copia) ? `: ${va(copia)}` : '…'}`;
}

export function avisoAlTerminar(
  { estado }: Pick<CopiaDeFondo, 'estado'>,
  empresa: string | null,
): { titulo: string; texto: string } {
  const de = empresa ? ` de “${empresa}”` : '';
  return estado === 'lista'
    ? {
        titulo: 'La carpeta del cliente ya está copiada',
        texto: `Terminó la copia${de}. Lo que dejaste pedido arranca solo al abrir esa auditoría, y lo demás ya se puede pedir.`,
      }
    : {
        titulo: 'No se terminó de copiar la carpeta del cliente',
        texto: `Abre Varemo para ver qué pasó con la copia${de}.`,
      };
}

/** Lo que el programa deja dicho en la copia mientras copia. */
export interface EstadoDeCopia {
  en_curso?: boolean;
  /** Cuándo acabó la última que acabó; vacío si ninguna. */
  termino?: string;
  desde?: string;
  pid?: number;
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
