// El pie del alta: qué falta y si ya se puede continuar.

import { apagar } from '../../../../cimientos/piezas/renderer/botones/apagar.ts';
import { ponerTexto } from '../../../../cimientos/piezas/renderer/comunes.ts';
import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';

/** Por qué no se puede continuar; null si se puede. */
let porque: string | null = '';

export const sePuede = (): boolean => porque === null;

/** Lo que salió mal, o que se está revisando, sin cambiar si se puede continuar. */
export function avisarEnElPie(frase: string): void {
  ponerTexto($('#alta-estado')!, frase);
  $('#alta-estado')!.classList.remove('lista');
}

/** `irALoQueFalta`, si hay a dónde, se ofrece a quien pica «Continuar» antes de tiempo. */
export function pintarPie(estado: string, puede: boolean, irALoQueFalta?: () => void): void {
  ponerTexto($('#alta-estado')!, estado);
  $('#alta-estado')!.classList.toggle('lista', puede);
  const nuevo = puede ? null : estado;
  if (nuevo === porque) return;
  porque = nuevo;
  const botones = irALoQueFalta && ([['Llévame ahí', true, irALoQueFalta]] as const);
  apagar(
    $('#alta-continuar')!,
    porque !== null && { titulo: 'Continuar', estado: porque, ...(botones && { botones }) },
  );
}
