import { visor } from './visor.ts';

/** El nombre de un rubro; si no está en el avance, su clave. */
export const nombreDeRubro = (clave: string): string =>
  visor?.avance?.rubros.find(uno => String(uno.clave) === String(clave))?.nombre ?? String(clave);
