// Antes de copiar se sabe si las carpetas caben. Si no, la persona decide.

import { esMac, ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, con, negritas } from '../../../cimientos/piezas/renderer/nodo.ts';
import { type Espacio, POR_PESAR, textoEspacio, textoPeso } from '../comun/espacio.ts';
import type { DeFila, Fila } from './fila.ts';

export function pintarEspacio(espacio: Espacio | null, filas: Record<DeFila, Fila>): void {
  for (const rol of POR_PESAR) filas[rol].peso(textoPeso(espacio?.roles[rol]));
  const dice = textoEspacio(espacio, !esMac());
  const caja = $('#preparar-espacio')!;
  ponerOculto(caja, !dice);
  const falta = dice?.tono === 'falta';
  caja.classList.toggle('falta', falta);
  const botones = $('#preparar-espacio-botones')!;
  ponerOculto(botones, !falta);
  const texto = $('#preparar-espacio-texto')!;
  texto.replaceChildren();
  if (dice) con(texto, negritas(dice.etiqueta), ` ${dice.texto}`);
  for (const cual of ['como', 'riesgo'] as const) {
    const renglon = $(`#preparar-espacio-${cual}`)!;
    ponerTexto(renglon, dice?.[cual] ?? '');
    ponerOculto(renglon, !dice?.[cual]);
  }
  // Nada sigue hasta que la persona decida: en una ventana chica, sus botones quedaban bajo el pie.
  if (falta) botones.scrollIntoView({ block: 'nearest' });
}

/** Espera a que la persona decida; contesta si hay que volver a medir. */
export function siMideOtraVez(): Promise<boolean> {
  return new Promise(listo => {
    $('#preparar-otra-vez')!.onclick = () => listo(true);
    $('#preparar-de-todos-modos')!.onclick = () => {
      ponerOculto($('#preparar-espacio-botones')!, true);
      listo(false);
    };
  });
}
