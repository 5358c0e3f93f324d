// A quién se le escribe cuando algo no funciona, y el aviso de privacidad que se enseña doblado.
import { varemo } from '../../../../package.json';

export interface AvisoCorto {
  texto: string;
  version: string;
  fecha: string;
}

export interface DatosDeAyuda {
  correo: string;
  aviso: AvisoCorto | null;
}

/** Se ajusta en package.json. */
export const CORREO: string = varemo.soporte;
