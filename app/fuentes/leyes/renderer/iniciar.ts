// Enciende las leyes y las normas de la página.

import { alPintarVisor } from '../../../cimientos/panel/renderer/visor.ts';
import { alCambiarGuia } from '../../../compu/guia/renderer/estado.ts';
import { leyes } from './actuales.ts';
import { remarcarCitas } from './citas.ts';
import { iniciarHojaLeyes, pintarLeyes } from './hoja.ts';
import { iniciarVistaLeyes } from './vista.ts';

export function iniciarLeyes(): void {
  iniciarHojaLeyes();
  iniciarVistaLeyes();
  alPintarVisor(remarcarCitas);
  // Con sus primeros pasos se sabe si esta persona sólo revisa.
  alCambiarGuia(() => pintarLeyes(leyes.actuales));
}
