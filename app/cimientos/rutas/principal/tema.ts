import { puerta } from '../../carpetas/principal/puerta.ts';
import type { Base } from '../../nucleo/principal/base.ts';
import type { Da } from '../../nucleo/principal/tema.ts';
import { crearAbrirArchivo } from './abrir.ts';
import { crearRutas } from './crear.ts';

export function rutas({ base }: { base: Base }) {
  const { limpiarCopias, borrarCopias } = crearRutas(base);
  return {
    /** Abre un archivo con su programa. */
    abrirArchivo: crearAbrirArchivo({
      ...base,
      puerta,
      abrirConSuPrograma: base.escritorio.abrirConSuPrograma,
    }),
    da: { limpiezas: [limpiarCopias], alSalir: [borrarCopias] } satisfies Da,
  };
}
