// Lo que esta compu recuerda de los primeros pasos. Cada quien cambia sólo sus claves.
import { join } from 'node:path';
import { esRegistro } from '../../../cimientos/nucleo/comun/formas.ts';
import { type Cuaderno, crearCuaderno } from '../../../cimientos/nucleo/principal/cuaderno.ts';
import type { PasosDeSuPapel, PrimerosPasos } from '../comun/registro.ts';

export type { PasosDeSuPapel, PrimerosPasos };

export const abrirPrimerosPasos = (datos: string): Cuaderno<PrimerosPasos> =>
  crearCuaderno(join(datos, 'primeros_pasos.json'), leido => (esRegistro(leido) ? leido : {}));
