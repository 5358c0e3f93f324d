// La copia de una auditoría que lleva otra compu, en el panel de siempre.
import { pintarBotonLateral } from '../../../cimientos/marco/renderer/lateral.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { alCambiarCopia, soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { pintarVisor, repintarVisor, visor } from '../../../cimientos/panel/renderer/visor.ts';
import { pilaHojas } from '../../../cimientos/piezas/renderer/hojas/pila.ts';
import { $ } from '../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { conEjercicio } from '../../copias/comun/nombres.ts';
import { abrirDespacho } from '../../copias/renderer/abrir.ts';
import { decirEnElDespacho } from '../../copias/renderer/pintar.ts';
import type { CualCopia } from '../../decisiones/comun/registros.ts';
import { alCambiarDecisiones, vueltaDeLasDecisiones } from '../../decisiones/renderer/mias.ts';
import type { RegistroDeCopia } from '../comun/registros.ts';
import { iniciarAbrirCopia } from './abrir_copia.ts';
import { iniciarEncargado } from './encargado.ts';
import { iniciarLetrero } from './letrero.ts';
import { iniciarNotasDeLaCopia } from './notas.ts';
import { iniciarPedidos } from './pedidos.ts';
import { iniciarVivas } from './viva.ts';

/** La lleve o no todavía otra compu: entonces sigue en la lista. */
const SE_FUE =
  'que veías ya no está: su compu dejó de mandarla, la auditoría dejó de ser de las tuyas o el despacho apagó las copias.';
const SE_FUE_CERRADA =
  'que veías ya no está: la de un legajo cerrado se borra a los 30 días, o la auditoría dejó de ser de las tuyas.';

/** Más nueva, o de la compu a la que pasó. La de otra, o la que llega cuando ya no se ve, no se pinta. */
export function alDiaLaCopia(nueva: RegistroDeCopia): void {
  const { empresa, compu } = nueva.soloVer;
  if (soloVer?.empresa !== empresa || visor?.ejercicio !== nueva.ejercicio) return;
  pilaHojas.alDia();
  // Lo que se lee en una hoja, o se decide también en el panel, es de la compu de antes: se pasa a la otra cuando se cierra.
  const aMedias = pilaHojas.pila.tope !== null || $('#visor .pregunta-quita') !== null;
  if (soloVer.compu !== compu && aMedias) return;
  pintarVisor(nueva);
  void vueltaDeLasDecisiones();
}

/** Con ella se van sus hojas, que tienen lo mismo que ella. */
export function seFueLaCopia({ empresa, ejercicio }: Pick<CualCopia, 'empresa' | 'ejercicio'>) {
  if (soloVer?.empresa !== empresa || visor?.ejercicio !== ejercicio) return;
  const cual = conEjercicio(visor.empresa ?? '', ejercicio);
  const porQue = yaCerrada() ? SE_FUE_CERRADA : SE_FUE;
  pilaHojas.cerrarTodas();
  void abrirDespacho();
  decirEnElDespacho(`La copia de “${cual}” ${porQue}`);
}

export function iniciarMirar(): void {
  alCambiarCopia(pintarBotonLateral);
  iniciarLetrero();
  iniciarEncargado();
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
