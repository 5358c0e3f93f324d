// Lo que se contesta de las copias mientras la aplicación se fotografía: nada se copia.

import { enSuAno } from '../../../cimientos/nucleo/principal/ano.ts';
import type { Respuestas } from '../../../cimientos/puente/comun/tabla.ts';
import { avanceVacio } from '../comun/avance.ts';
import { espacio, type Pesos } from '../comun/espacio.ts';
import type { CopiaDeFondo } from '../comun/fondo.ts';
import type { copias } from '../comun/puente.ts';
import type { ComoAcabo } from '../comun/registros.ts';

/** Lo que pone cada escena. */
export const foto = {
  copias: {} as Partial<Record<string, ComoAcabo | Promise<ComoAcabo>>>,
  pesos: null as Pesos | null,
  fondo: null as CopiaDeFondo | null,
  ajustes: 0,
};

const COPIADA: ComoAcabo = {
  ok: true,
  resultado: { archivos: 0 },
  error: null,
  sinPermiso: false,
  ocupada: false,
};

export const ejemplo: Respuestas<typeof copias> = {
  copiar: rol => foto.copias[rol] ?? COPIADA,
  pesarCarpetas: () => foto.pesos && espacio(foto.pesos),
  copiarDeFondo: (rol, trabajo) => ({
    ...avanceVacio(),
    trabajo: enSuAno(trabajo),
    rol,
    estado: 'copiando',
  }),
  copiaDeFondo: () => foto.fondo,
  empiezaPreparacion: () => null,
  terminaPreparacion: () => null,
  preparacionCortada: () => null,
  abrirAjustesPermiso() {
    foto.ajustes++;
    return { ok: true };
  },
  reelegirCarpeta: () => ({ ok: true, misma: true, cambio: false, puede: true, ruta: '' }),
};
