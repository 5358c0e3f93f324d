// Por dónde se entra al abrir la aplicación, con lo que se sabe de la compu y de la persona.

import {
  type ClaudeCodeStatus,
  conectada,
  lista,
  type Privacidad,
} from '../../../asistente/sesiones/comun/cuenta_lista.ts';
import type { EstadoDeGuia } from '../../guia/comun/estado.ts';

/** Lo más que se espera a saber por dónde entrar; en Windows, primero tiene que arrancar Linux. */
export const TOPE = 8000;
export const TOPE_WINDOWS = 45_000;

export interface LoQueSeSabe {
  yaVio?: boolean;
  /** Windows trabaja dentro de Linux, y todavía no está listo. */
  linuxFalta?: boolean;
  guia?:
    | (Pick<EstadoDeGuia, 'sale' | 'completo' | 'aviso'> & Partial<Pick<EstadoDeGuia, 'pasos'>>)
    | null;
  e?: ClaudeCodeStatus | null;
  privacidad?: Privacidad;
  sinCuenta?: boolean;
  veCopias?: boolean;
  /** En esta compu hay auditorías, aunque sólo sea para verlas. */
  hayAuditorias?: boolean;
  /** A esta compu le quitaron el acceso al despacho. */
  sinAcceso?: boolean;
}

export type Destino =
  | { a: 'bienvenida' | 'guia' | 'linux' | 'panel' }
  /** El panel sin cuenta de Claude: la persona ya lo escogió, o dejó los pasos para después. */
  | { a: 'sin-cuenta' | 'dejada' }
  | { a: 'conexion'; volverAGuia: boolean };

/** Los primeros pasos se ofrecen y les falta alguno. */
export const guiaAbierta = (guia: LoQueSeSabe['guia']): boolean => !!guia?.sale && !guia.completo;

/** Ya siguió una vez sin su cuenta de Claude: así lo escogió, o se saltó ese paso. */
export const siguioSinCuenta = ({ sinCuenta, guia }: LoQueSeSabe): boolean =>
  sinCuenta === true ||
  guia?.pasos?.some(({ id, estado }) => id === 'cuenta' && estado === 'saltado') === true;

export function destino(sabe: LoQueSeSabe): Destino {
  const { guia, e, privacidad = {} } = sabe;
  if (!sabe.yaVio) return { a: 'bienvenida' };
  const abierta = guiaAbierta(guia);
  const dejada = !!guia?.aviso;
  if (sabe.linuxFalta) return { a: abierta ? 'guia' : 'linux' };
  if (sabe.sinAcceso) return { a: 'dejada' };
  if (conectada(e)) {
    const sigue = abierta && !dejada;
    if (!lista(e, privacidad)) return { a: 'conexion', volverAGuia: sigue };
    return { a: sigue ? 'guia' : 'panel' };
  }
  if (sabe.sinCuenta && (sabe.veCopias || sabe.hayAuditorias)) return { a: 'sin-cuenta' };
  if (dejada) return { a: 'dejada' };
  if (abierta) return { a: 'guia' };
  return siguioSinCuenta(sabe) ? { a: 'dejada' } : { a: 'conexion', volverAGuia: false };
}
