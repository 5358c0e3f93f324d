// Lo que cada tema de la firma pone en la sección «Antes de firmar».
import type { ClaveDelPanel, VisorRecord } from '../../../cimientos/panel/comun/registro.ts';

export interface Bloque {
  /** Las claves del panel que lee. */
  de: readonly ClaveDelPanel[];
  /** Si esa auditoría tiene algo de esto: con uno basta para que la sección salga. */
  hay: (registro: VisorRecord) => boolean;
  /** Sólo mientras la sección está abierta. */
  pintar: (registro: VisorRecord) => unknown;
  /** Las frases de `antes` que este bloque ya dice con sus palabras. */
  yaDice?: (registro: VisorRecord) => readonly (string | null | undefined)[];
}
