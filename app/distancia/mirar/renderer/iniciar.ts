// La copia de una auditoría que lleva otra compu, en el panel de siempre.
import { pintarBotonLateral } from '../../../cimientos/marco/renderer/lateral.ts';
import { alCambiarCopia, soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { pintarVisor, repintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { pilaHojas } from '../../../cimientos/piezas/renderer/hojas/pila.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { abrirDespacho } from '../../copias/renderer/abrir.ts';
import type { CualCopia } from '../../decisiones/comun/registros.ts';
import { alCambiarDecisiones, vueltaDeLasDecisiones } from '../../decisiones/renderer/mias.ts';
import type { RegistroDeCopia } from '../comun/registros.ts';
import { iniciarAbrirCopia } from './abrir_copia.ts';
import { iniciarLetrero } from './letrero.ts';
import { iniciarNotasDeLaCopia } from './notas.ts';
import { iniciarPedidos } from './pedidos.ts';
import { iniciarVivas } from './viva.ts';

/** La misma copia, más nueva. La de otra, o la que llega cuando ya no se ve, no se pinta. */
export function alDiaLaCopia(nueva: RegistroDeCopia): void {
  const { empresa, compu } = nueva.soloVer;
  const seVe = soloVer?.empresa === empresa && soloVer.compu === compu;
  if (!seVe || visor?.ejercicio !== nueva.ejercicio) return;
  pintarVisor(nueva);
  void vueltaDeLasDecisiones();
}

/** Ya no la puede ver, o dejó de mandarse: con ella se van sus hojas, que tienen lo mismo que ella. */
export function seFueLaCopia({ empresa, ejercicio }: Pick<CualCopia, 'empresa' | 'ejercicio'>) {
  if (soloVer?.empresa !== empresa || visor?.ejercicio !== ejercicio) return;
  pilaHojas.cerrarTodas();
  void abrirDespacho();
}

export function iniciarMirar(): void {
  alCambiarCopia(pintarBotonLateral);
  iniciarLetrero();
  iniciarNotasDeLaCopia();
  iniciarVivas();
  iniciarAbrirCopia();
  iniciarPedidos();
  // Lo que espera a la persona cuenta lo que ya mandó.
  alCambiarDecisiones(() => {
    if (soloVer) repintarVisor('correcciones', 'mientras');
  });
  varemo.alVista(alDiaLaCopia);
  varemo.alPerderVista(seFueLaCopia);
}
