// Enciende las leyes y las normas de la página.

import { alCambiarGuia } from '../../../compu/guia/renderer/estado.ts';
import { leyes } from './actuales.ts';
import { iniciarHojaLeyes, pintarLeyes } from './hoja.ts';
import { iniciarVistaLeyes } from './vista.ts';

export function iniciarLeyes(): void {
  iniciarHojaLeyes();
  iniciarVistaLeyes();
  // Con sus primeros pasos se sabe si esta persona sólo revisa.
  alCambiarGuia(() => pintarLeyes(leyes.actuales));
}
