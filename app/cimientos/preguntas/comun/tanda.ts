// Varios papeles de una vez: desde tres, se pregunta antes con lo que gastan.
import { conComas } from '../../texto/comun/cifras.ts';
import { conMayuscula, porcentaje, sinUnos } from './costo.ts';
import { cabe, POR_USO } from './limite.ts';
import type { LimitLeft } from './registros.ts';

export const TANDA = 3;

export interface Tanda {
  n: number;
  /** En infinitivo: «Hacer», «Instruir». */
  verbo?: string;
  que?: string;
  /** Los puntos de la semana y de las 5 horas que gasta cada papel; null si alguno no se sabe. */
  porPapel?: number | null;
  porPapelCinco?: number | null;
  /** Asistentes por papel. */
  agentes?: number;
  queda?: LimitLeft | null;
  aprox?: boolean;
  /** La cuenta de Claude no tiene límite de plan. */
  porUso?: boolean;
  /** Preguntar aunque sean menos de tres. */
  siempre?: boolean;
}

export interface BatchQuestion {
  pregunta: string;
  /** Cuántos son, sin lo que gastan. */
  son: string;
  texto: string;
  /** Lo que gasta, para ponerlo junto al botón. */
  costo: string;
}

function costoDe(total: number | null, aprox: boolean): string {
  if (total === null) return 'Lo que gasta, sin medir todavía';
  const parte = porcentaje(total);
  return aprox
    ? `Gasta aprox. ${sinUnos(parte)} de tu semana de Claude (lo que no está medido en esta auditoría, con lo de otras del despacho o las cifras de referencia)`
    : `Gasta ${parte} de tu semana de Claude, de lo medido en esta auditoría`;
}

export function tanda(datos: Tanda): BatchQuestion | null {
  const { n, verbo = 'Hacer', que = 'papeles', agentes = 1, queda, aprox = false } = datos;
  if (n < TANDA && !datos.siempre) return null;
  const porTodos = (cada?: number | null) => (cada == null ? null : cada * n);
  const total = porTodos(datos.porPapel);
  const costo = datos.porUso ? conMayuscula(POR_USO) : costoDe(total, aprox);
  const cabida = cabe(total, porTodos(datos.porPapelCinco), queda);
  const asistentes =
    agentes > 1 ? ` (${conComas(n * agentes)} asistentes: ${agentes} por cada uno)` : '';
  const gasta = `${costo}.${cabida ? ` ${cabida.texto}` : ''}`;
  const uno = que === 'papeles' ? 'un papel' : `uno de los ${que}`;
  const son = `${n === 1 ? `Es ${uno}` : `Son ${conComas(n)} ${que}`}${asistentes}.`;
  return n === 1
    ? {
        pregunta: `¿${verbo}lo?`,
        son,
        texto: `${son} ${gasta} Corre sin trabar la compu, y lo puedes quitar de la fila.`,
        costo,
      }
    : {
        pregunta: `¿${verbo} los ${conComas(n)}?`,
        son,
        texto: `${son} ${gasta} Corren de a poco, sin trabar la compu, y los puedes quitar de la fila.`,
        costo,
      };
}
