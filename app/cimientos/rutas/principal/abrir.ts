// Abrir un archivo con el programa que esta compu tenga para él. Si no se pudo, dice por qué con el
// nombre del archivo, nunca con su ruta.

import type { Puerta } from '../../carpetas/principal/puerta.ts';
import type { Sistema } from '../../nucleo/principal/sistema.ts';
import { citaVisible, noAbrio, noEsta } from '../../texto/comun/palabras.ts';
import type { Nota } from '../comun/registros.ts';
import { copiaCorta } from './copias.ts';
import { AVISO, carpetaDeCopias, type FallaDeCopia, hayQueCopiar, noSeCopio } from './largas.ts';

/** `copia`: lo que se abrió es una copia de sólo lectura; una nota llega para leerse aquí. */
export type Apertura = { ok: true; copia?: typeof AVISO } | { nota: Nota } | { error: string };
export type AbrirArchivo = (ruta: string) => Promise<Apertura>;
/** El de una auditoría: una nota suya se lee con lo que ella alcanza. */
export type AbrirDeUna = (ruta: string, trabajo: string | null) => Promise<Apertura>;

interface Piezas {
  datos: string;
  sistema: Sistema;
  puerta: Puerta;
  abrirConSuPrograma: (ruta: string) => Promise<boolean>;
}

export const crearAbrirArchivo =
  ({ datos, sistema, puerta, abrirConSuPrograma }: Piezas): AbrirArchivo =>
  async ruta => {
    const suyos = await puerta.datos(ruta);
    if (!suyos) return { error: noEsta(ruta) };
    const copiar = !suyos.carpeta && hayQueCopiar(ruta, sistema);
    let abrir = ruta;
    if (copiar) {
      try {
        abrir = await copiaCorta(ruta, carpetaDeCopias(datos, sistema));
      } catch (falla) {
        return { error: noSeCopio(citaVisible(ruta, 'archivo'), falla as FallaDeCopia) };
      }
    }
    if (!(await abrirConSuPrograma(abrir))) return { error: noAbrio(ruta) };
    return copiar ? { ok: true, copia: AVISO } : { ok: true };
  };
