// De las copias que varias compus mandan de una misma auditoría, cuál va primero: de ella se toma lo que es de toda la auditoría.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';

interface DeCuando {
  hora?: string;
  /** El día en que a su compu se le quitó el acceso. */
  quitada?: string;
  resumen?: unknown;
}

/** La de una compu que apenas se une todavía no trae nada. */
const traeAlcance = (resumen: unknown): boolean =>
  esRegistro(resumen) && esRegistro(resumen.avance) && Number(resumen.avance.papeles) > 0;

/**
 * De cuándo es lo último que su compu sabe de lo que es de toda la auditoría. La de una versión de antes no lo dice, y puede
 * ser la única que sigue prendida: cuenta de cuándo es su copia.
 */
const loUltimo = (resumen: unknown, hora: string): string =>
  esRegistro(resumen) && typeof resumen.en_comun === 'string' ? resumen.en_comun : hora;

/**
 * La de una compu sin acceso va después que todas: ahí ya no se decide nada. La que no ha juntado lo nuevo no va antes por
 * haberse mandado después: cada copia que llegara cambiaría lo que se ve.
 */
const cuando = ({ hora = '', quitada, resumen }: DeCuando): string =>
  `${quitada ? 0 : traeAlcance(resumen) ? 2 : 1} ${loUltimo(resumen, hora)} ${hora}`;

export function masNueva(a: DeCuando, b: DeCuando): number {
  const [una, otra] = [cuando(a), cuando(b)];
  return una === otra ? 0 : una < otra ? 1 : -1;
}
