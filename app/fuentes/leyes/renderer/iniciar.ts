// Enciende las leyes y las normas de la página.

import { ponerVecinos } from '../../../cimientos/piezas/renderer/vecinos.ts';
import { alCambiarGuia } from '../../../compu/guia/renderer/estado.ts';
import { leyes, librosQueFaltan } from './actuales.ts';
import { botonNorma } from './citas.ts';
import { iniciarHojaLeyes, pintarLeyes } from './hoja.ts';
import { iniciarVistaLeyes } from './vista.ts';

export function iniciarLeyes(): void {
  ponerVecinos({
    librosQueFaltan,
    botonNorma: (norma, rotulo) => botonNorma(norma, undefined, rotulo),
  });
  iniciarHojaLeyes();
  iniciarVistaLeyes();
  // Con sus primeros pasos se sabe si esta persona sólo revisa.
  alCambiarGuia(() => pintarLeyes(leyes.actuales));
}
