// El aviso de arriba: se queda mientras a la compu le falte algo, y lleva a cómo arreglarlo.
import { vistaActual } from '../marco/vistas.ts';
import { ponerOculto } from '../piezas/comunes.ts';
import { $ } from '../piezas/nodo.ts';
import { ponerPastilla } from '../piezas/senales/pastillas.ts';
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
