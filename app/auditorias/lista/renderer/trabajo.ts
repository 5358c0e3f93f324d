// La carpeta donde trabaja la auditoría abierta, en la barra lateral: cómo se llama y, si se pide, dónde está.
import { ponerOculto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { carpetaDe } from '../../../cimientos/puente/comun/trabajo.ts';
import { pintarCarpeta } from './carpeta.ts';
import { alListarAuditorias } from './lista.ts';

export function iniciarCarpetaDeTrabajo(): void {
  alListarAuditorias(({ actual }) => {
    ponerOculto($('#trabajo-lateral')!, actual === null);
    pintarCarpeta($('#trabajo-carpeta')!, actual && carpetaDe(actual), null, { completa: true });
  });
}
