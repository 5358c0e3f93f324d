// Por qué no se puede leer todo lo de la auditoría abierta, en una frase que también dice qué hacer.
import { basename, join } from 'node:path';
import type { FallaDelPanel } from '../../../casa/comun/claves.ts';
import {
  Apartado,
  FallaDeCarpeta,
  Falta,
  NoContesta,
  Repuesto,
  Roto,
  SinPermiso,
} from '../../carpetas/principal/puerta.ts';
import { estaEn } from '../../rutas/principal/dentro.ts';
import { enumerar } from '../../texto/comun/enumerar.ts';
import type { Vuelta } from './fuentes.ts';

/** Lo que las demás fallas explican: sin la carpeta, todo falla a la vez. */
const PRIMERO = [Falta, NoContesta, SinPermiso, Roto, FallaDeCarpeta];

const gravedad = (falla: FallaDeCarpeta) => {
  // Lo que ya se arregló va al final, y lo que no perdió nada, después.
  if (falla instanceof Repuesto) return PRIMERO.length + 1;
  if (falla instanceof Apartado) return PRIMERO.length;
  return PRIMERO.findIndex(clase => falla instanceof clase);
};

const danado = (archivo: string, hayAnterior: boolean) =>
  hayAnterior
    ? `El archivo «${archivo}» de esta auditoría se dañó, y ves lo último que se guardó bien: revisa que no falte lo más reciente.`
    : `El archivo «${archivo}» de esta auditoría se dañó y aquí no quedó otra copia: recupéralo de un respaldo de su carpeta.`;

const UNA_SEMANA = 7 * 24 * 60 * 60_000;
/** Como lo aparta `plugin/expediente/registro.py`. Lo demás que hay ahí lo dice quien lo aparta. */
const APARTADO = /^(\d{4}-\d\d-\d\dT)(\d\d)(\d\d)(\S*Z) ([^ ]+\.json|mejoras\.jsonl)$/;

/**
 * Los registros que se dañaron en estos días y ya se siguieron de su copia de antes: aunque ya se lean, les puede faltar lo último.
 */
export async function losApartados({ trabajo, puerta }: Vuelta): Promise<FallaDeCarpeta[]> {
  const hay = await puerta.listar(join(trabajo, '_control', 'dañados')).catch(() => []);
  const cuales = hay.flatMap(({ nombre }) => {
    const [, dia, hora, minuto, resto, archivo] = APARTADO.exec(nombre) ?? [];
    const hace = Date.now() - Date.parse(`${dia}${hora}:${minuto}:${resto}`);
    return archivo && hace < UNA_SEMANA ? `«${archivo}»` : [];
  });
  if (cuales.length === 0) return [];
  const unos = [...new Set(cuales)];
  const [se, como] = unos.length > 1 ? ['Se dañaron', 'quedaron'] : ['Se dañó', 'quedó'];
  return [
    new Apartado(
      `${se} ${enumerar(unos)} de esta auditoría, y ${como} como antes de su último cambio: revisa que no falte lo más reciente.`,
    ),
  ];
}

/** `fallas`: también de otras carpetas, como las copias, que tienen su propio aviso. */
export function porQueNoSeLee(
  trabajo: string,
  fallas: readonly FallaDeCarpeta[],
): FallaDelPanel | null {
  const suyas = fallas.filter(({ ruta }) => !ruta || estaEn(trabajo, ruta));
  const [peor] = suyas.sort((a, b) => gravedad(a) - gravedad(b));
  if (!peor) return null;
  if (peor instanceof Repuesto || peor instanceof Apartado)
    return { frase: peor.message, sinCarpeta: false, alDia: true };
  if (!(peor instanceof Roto)) return { frase: peor.message, sinCarpeta: true };
  return { frase: danado(basename(peor.ruta ?? ''), peor.hayAnterior), sinCarpeta: false };
}
