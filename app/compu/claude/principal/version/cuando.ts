// Cuándo conviene revisar de noche, y quién instaló a Claude Code.
import { iso } from '../../../../cimientos/texto/comun/fecha.ts';

const NOCHE_FILA = { desde: 20, hasta: 6 };
/** Los segundos sin tocarla con que se da por hecho que nadie usa la compu. */
const INACTIVA = 600;

/** El día en que empezó esta noche; null de día o si alguien la está usando. */
export function nocheDeLaFila(ahora: Date, sinUso: number): string | null {
  const hora = ahora.getHours();
  const madrugada = hora < NOCHE_FILA.hasta;
  if ((!madrugada && hora < NOCHE_FILA.desde) || sinUso < INACTIVA) return null;
  const dia = new Date(ahora);
  if (madrugada) dia.setDate(dia.getDate() - 1);
  return iso(dia);
}

/** De la ruta verdadera del programa. Lo de Homebrew no se actualiza solo. */
export const instalacionDe = (ruta: string): 'homebrew' | 'nativa' =>
  /\/(?:Caskroom|Cellar)\//.test(ruta) ? 'homebrew' : 'nativa';
