// El aviso de arriba: se queda mientras a la compu le falte algo, y lleva a cómo arreglarlo.
import { vistaActual } from '../../../cimientos/marco/renderer/vistas.ts';
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { ponerPastilla } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import { compu, tituloCompu } from './estado.ts';
import { vecinos } from './vecinos.ts';

export function pintarAvisoCompu(): void {
  const deLinux = vecinos.avisoDeLinux?.() ?? null;
  const faltas = compu.ultima?.faltas ?? [];
  const enLoSuyo = vistaActual === 'compu' || vistaActual === 'linux';
  const seVe = !enLoSuyo && (deLinux !== null || faltas.length > 0);
  ponerOculto($('#aviso-compu')!, !seVe);
  if (seVe) ponerPastilla($('#aviso-compu-texto')!, deLinux ?? tituloCompu(faltas));
}
