// Lo que se recuerda de las versiones y de las reglas del despacho (`actualizacion.json`).
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { esRegistro } from '../../nucleo/comun/formas.ts';
import { apartarDanado, escribirEnteroYa } from '../../nucleo/principal/archivos.ts';

export type Actualizacion = Record<string, unknown>;

export interface RegistroDeActualizacion {
  /** Vacío si falta o está roto. */
  leer(): Actualizacion;
  /** Junta el cambio con lo demás y contesta cómo quedó, aunque no se haya podido escribir. */
  guardar(cambio: Actualizacion): Actualizacion;
  /** Si todo lo guardado ya está en el disco. */
  asentado(): boolean;
}

export function crearActualizacion(datos: string): RegistroDeActualizacion {
  const archivo = join(datos, 'actualizacion.json');
  /** Lo que no se escribió: no cupo, o el archivo no se dejó leer y encima se perdería lo demás. */
  let porEscribir: Actualizacion = {};

  function abrir(): { dicho: Actualizacion; como: 'bien' | 'dañado' | 'cerrado' } {
    let texto: string;
    try {
      texto = readFileSync(archivo, 'utf8');
    } catch (error) {
      const falta = (error as NodeJS.ErrnoException).code === 'ENOENT';
      return { dicho: {}, como: falta ? 'bien' : 'cerrado' };
    }
    try {
      const leido: unknown = JSON.parse(texto);
      if (esRegistro(leido)) return { dicho: leido, como: 'bien' };
    } catch {}
    return { dicho: {}, como: 'dañado' };
  }

  return {
    leer: () => ({ ...abrir().dicho, ...porEscribir }),
    guardar(cambio) {
      const { dicho, como } = abrir();
      porEscribir = { ...porEscribir, ...cambio };
      const junto = { ...dicho, ...porEscribir };
      if (como === 'cerrado') return junto;
      try {
        if (como === 'dañado') apartarDanado(archivo);
        escribirEnteroYa(archivo, JSON.stringify(junto, null, 1));
        porEscribir = {};
      } catch {
        // Va con lo siguiente que se guarde.
      }
      return junto;
    },
    asentado: () => Object.keys(porEscribir).length === 0,
  };
}
