// Por qué no se puede leer todo lo de la auditoría abierta, en una frase que también dice qué hacer.
import { basename } from 'node:path';
import type { FallaDelPanel } from '../../../casa/comun/claves.ts';
import {
  FallaDeCarpeta,
  Falta,
  NoContesta,
  Repuesto,
  Roto,
  SinPermiso,
} from '../../carpetas/principal/puerta.ts';
import { estaEn } from '../../rutas/principal/dentro.ts';

/** Lo que las demás fallas explican: sin la carpeta, todo falla a la vez. */
const PRIMERO = [Falta, NoContesta, SinPermiso, Roto, FallaDeCarpeta];

const gravedad = (falla: FallaDeCarpeta) => {
  // Lo que ya se arregló va al final.
  if (falla instanceof Repuesto) return PRIMERO.length;
  return PRIMERO.findIndex(clase => falla instanceof clase);
};

const danado = (archivo: string, hayAnterior: boolean) =>
  hayAnterior
    ? `El archivo «${archivo}» de esta auditoría se dañó, y ves lo último que se guardó bien: revisa que no falte lo más reciente.`
    : `El archivo «${archivo}» de esta auditoría se dañó y aquí no quedó otra copia: recupéralo de un respaldo de su carpeta.`;

/** `fallas`: también de otras carpetas, como las copias, que tienen su propio aviso. */
export function porQueNoSeLee(
  trabajo: string,
  fallas: readonly FallaDeCarpeta[],
): FallaDelPanel | null {
  const suyas = fallas.filter(({ ruta }) => !ruta || estaEn(trabajo, ruta));
  const [peor] = suyas.sort((a, b) => gravedad(a) - gravedad(b));
  if (!peor) return null;
  if (peor instanceof Repuesto) return { frase: peor.message, sinCarpeta: false, alDia: true };
  if (!(peor instanceof Roto)) return { frase: peor.message, sinCarpeta: true };
  return { frase: danado(basename(peor.ruta ?? ''), peor.hayAnterior), sinCarpeta: false };
}
