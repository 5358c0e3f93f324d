// Lo que se recuerda de las versiones y de las reglas del despacho (`actualizacion.json`).
import { join } from 'node:path';
import { esRegistro } from '../../nucleo/comun/formas.ts';
import { escribirSiSePuede, leerJsonYa } from '../../nucleo/principal/archivos.ts';

export type Actualizacion = Record<string, unknown>;

export interface RegistroDeActualizacion {
  /** Vacío si falta o está roto. */
  leer(): Actualizacion;
  /** Junta el cambio con lo demás y contesta cómo quedó, aunque no se haya podido escribir. */
  guardar(cambio: Actualizacion): Actualizacion;
}

export function crearActualizacion(datos: string): RegistroDeActualizacion {
  const archivo = join(datos, 'actualizacion.json');
  const leer = (): Actualizacion => {
    const leido = leerJsonYa(archivo);
    return esRegistro(leido) ? leido : {};
  };
  return {
    leer,
    guardar(cambio) {
      const junto = { ...leer(), ...cambio };
      escribirSiSePuede(archivo, JSON.stringify(junto, null, 1));
      return junto;
    },
  };
}
