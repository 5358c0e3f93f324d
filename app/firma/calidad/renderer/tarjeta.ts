// Una tarjeta de «La calidad del encargo». Quien la hace pone sus botones; «Platicarlo» va al final, solo.
import { botonPlaticar } from '../../../asistente/chat/renderer/caja/sobre.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import type { Pill } from '../../../cimientos/piezas/comun/pastilla.ts';
import { con } from '../../../cimientos/piezas/renderer/nodo.ts';
import type { Linea } from '../../piezas/comun/firma.ts';
import { renglonDelSocio } from '../../piezas/renderer/renglon.ts';
import type { QuienMira } from '../comun/palabras.ts';
import type { QualityReviewView } from '../comun/ver.ts';
import { avisoCalidad, type Lugar } from './caja.ts';

export const DONDE = 'La calidad del encargo';

export interface Tarjeta {
  /** La distingue de las demás de la sección. */
  clave: string;
  hay: (calidad: QualityReviewView) => boolean;
  fila: (calidad: QualityReviewView, mira: QuienMira) => HTMLElement;
  /** Pone al día sus renglones: también mientras se escribe en uno de ellos. `con`, de qué más dependen. */
  renglones?: (calidad: QualityReviewView, mira: QuienMira, con: unknown) => void;
}

interface Partes {
  clase?: string;
  titulo: string;
  pastilla: Pill;
  lineas: readonly Linea[];
  /** El lugar de su aviso. */
  donde?: Lugar;
  /** Lo que el asistente recibe con «Platicarlo». */
  contexto: string;
  /** De qué se platica, si no se llama como la tarjeta. */
  sobre?: string;
}

/** `poner` puede agregar algo a la fila, debajo de sus líneas, y botones a su caja. */
export function tarjetaCalidad(
  { clase, titulo, pastilla, lineas, donde, contexto, sobre = titulo }: Partes,
  poner: (botones: HTMLElement, fila: HTMLElement) => void = () => {},
): HTMLElement {
  const aviso = donde ? avisoCalidad.en(donde) : null;
  const fila = renglonDelSocio(
    { titulo, pastilla, renglon: null, lineas: [...lineas], aviso },
    (botones, suya) => {
      poner(botones, suya);
      con(botones, !soloVer && botonPlaticar(DONDE, sobre, contexto));
    },
  );
  if (clase) fila.classList.add(clase);
  return fila;
}
