// «Que la revise otro» lleva a la tarjeta de la revisión de calidad; a quien firma le deja la decisión ya empezada.

import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { llevarA } from '../../../../cimientos/piezas/renderer/teclado/llevar.ts';

export function queLaReviseOtro(esSuya: boolean): void {
  const revision = $('.calidad-revision');
  if (!revision) return;
  const decidir = revision.querySelector<HTMLElement>('[data-hace="decidir-revision"]');
  // Apagado, ya va en camino: sólo se enseña.
  if (esSuya && decidir && decidir.ariaDisabled !== 'true') {
    decidir.click();
    const lleva = revision.querySelector<HTMLElement>('[data-valor="si"]');
    if (lleva?.ariaChecked !== 'true') lleva?.click();
  }
  llevarA(revision);
}
