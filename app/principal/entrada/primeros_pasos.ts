// Lo que esta compu recuerda de los primeros pasos. Cada quien cambia sólo sus claves.
import { join } from 'node:path';
import type { PasosDeSuPapel, PrimerosPasos } from '../../comun/entrada/registro.ts';
import { esRegistro } from '../../comun/nucleo/formas.ts';
import { type Cuaderno, crearCuaderno } from '../nucleo/cuaderno.ts';

export type { PasosDeSuPapel, PrimerosPasos };

export const abrirPrimerosPasos = (datos: string): Cuaderno<PrimerosPasos> =>
  crearCuaderno(join(datos, 'primeros_pasos.json'), leido => (esRegistro(leido) ? leido : {}));
