// Las dos horas de la noche en que las compus del despacho se ponen al día.
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';

export const INICIOS_NOCHE = [20, 21, 22, 23, 0, 1, 2, 3, 4, 5] as const;
const DE_SIEMPRE = 3;
const HORAS = 2;

export type InicioDeNoche = (typeof INICIOS_NOCHE)[number];
export const esInicioDeNoche = (hora: unknown): hora is InicioDeNoche =>
  (INICIOS_NOCHE as readonly unknown[]).includes(hora);

export interface VentanaDeNoche {
  desde: number;
  hasta: number;
}

/** Una hora que no se puede escoger es la de siempre. */
export function ventanaNoche(inicio: unknown): VentanaDeNoche {
  const desde = esInicioDeNoche(inicio) ? inicio : DE_SIEMPRE;
  return { desde, hasta: (desde + HORAS) % 24 };
}

const parteDelDia = (hora: number) =>
  hora === 0 || hora >= 20 ? 'de la noche' : hora < 12 ? 'de la mañana' : 'de la tarde';

/** «de 3 a 5 de la mañana», «de 11 de la noche a 1 de la mañana». */
export function textoNoche({ desde, hasta }: VentanaDeNoche = ventanaNoche(DE_SIEMPRE)): string {
  const [una, otra] = [desde, hasta].map(hora => `${hora % 12 || 12}`);
  const [antes, despues] = [parteDelDia(desde), parteDelDia(hasta)];
  return `de ${una}${antes === despues ? '' : ` ${antes}`} a ${otra} ${despues}`;
}

export interface NocheDelDespacho {
  desde: number;
  texto: string;
  puede: boolean;
  /** Nadie la ha escogido. */
  porOmision: boolean;
  opciones: { desde: number; texto: string }[];
  nota: string;
}

const SOLA =
  'Si hay una versión nueva ya bajada, la compu está prendida y nadie la usa, Varemo se actualiza a esa hora sin cortar nada.';

/** Null con una nube que no la dice. */
export function nocheDe(dicha: unknown, puede: boolean): NocheDelDespacho | null {
  if (!esRegistro(dicha) || !Number.isInteger(dicha.desde)) return null;
  const suya = ventanaNoche(dicha.desde);
  const quien = puede
    ? 'La hora vale para todas las compus del despacho.'
    : 'La escoge el titular del despacho o un socio.';
  return {
    desde: suya.desde,
    puede,
    texto: textoNoche(suya),
    porOmision: dicha.por_omision === true,
    opciones: INICIOS_NOCHE.map(desde => ({ desde, texto: textoNoche(ventanaNoche(desde)) })),
    nota: `${SOLA} ${quien}`,
  };
}
