// Las fuentes de un papel, como viajan con la copia de su auditoría: cada una, con la liga a su copia en el legajo.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { esDeOneDrive } from '../../../fuentes/ligas/comun/fuentes.ts';
import type { Fuente } from '../../../papeles/revision/comun/puente.ts';

export type FuenteConLiga = Fuente & { liga: string | null };

const texto = (valor: unknown): string => (typeof valor === 'string' ? valor : '');

export const fuentesDeLaCopia = (fuentes: readonly unknown[]): FuenteConLiga[] =>
  fuentes
    .filter(esRegistro)
    .filter(({ archivo }) => texto(archivo))
    .map(({ archivo, de, lugar, liga }) => ({
      archivo: texto(archivo),
      de: texto(de),
      lugar: texto(lugar),
      liga: esDeOneDrive(liga) ? liga : null,
      esta: esDeOneDrive(liga),
    }));

const PARA_COMPARAR = 'Lo que leyó el asistente para cada cifra';

/** Lo que se dice antes de ellas. */
export function notaDeLasFuentes(fuentes: readonly FuenteConLiga[]): string {
  const conLiga = fuentes.filter(({ liga }) => liga).length;
  if (conLiga === 0)
    return `${PARA_COMPARAR}: su nombre y su lugar. Todavía no traen su liga: se abren en la compu que la lleva.`;
  const faltan =
    conLiga < fuentes.length
      ? ' Las que no traen botón todavía no tienen su liga: de ésas, su nombre y su lugar.'
      : '';
  return `${PARA_COMPARAR}: ábrelo y compáralo. Cada una abre, en tu navegador, su copia en el legajo.${faltan}`;
}
