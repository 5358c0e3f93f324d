// El pie del alta: qué falta y si ya se puede continuar.

import { apagar } from '../../piezas/botones/apagar.ts';
import { ponerTexto } from '../../piezas/comunes.ts';
import { $ } from '../../piezas/nodo.ts';

/** Por qué no se puede continuar; null si se puede. */
let porque: string | null = null;

export const sePuede = (): boolean => porque === null;

export function pintarPie(estado: string, puede: boolean): void {
  ponerTexto($('#alta-estado')!, estado);
  $('#alta-estado')!.classList.toggle('lista', puede);
  const nuevo = puede ? null : estado;
  if (nuevo === porque && $('#alta-continuar')!.ariaDisabled) return;
  porque = nuevo;
  apagar($('#alta-continuar')!, porque !== null && { titulo: 'Continuar', estado: porque });
}
