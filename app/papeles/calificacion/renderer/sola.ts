// Lo que termina en la auditoría en pantalla se manda a calificar solo, con la misma burbuja que si la
// persona lo pidiera.

import { enviar } from '../../../asistente/chat/renderer/envio/enviar.ts';
import { alCambiarChat, alReiniciar, chat } from '../../../asistente/chat/renderer/estado.ts';
import { vecinosDelChat } from '../../../asistente/chat/renderer/vecinos.ts';
import { notaDe } from '../../../asistente/sesiones/comun/nota.ts';
import { seTrabaja } from '../../../cimientos/nucleo/comun/altas.ts';
import { abierta, type Pintor } from '../../../cimientos/panel/renderer/visor.ts';
import { varemo } from '../../../cimientos/puente/renderer/puente.ts';
import { LO_PIDIO, mensajeCalificar, porPedir } from '../comun/pedir.ts';
import { anotarPedidos } from './atencion.ts';

/** Las que se acaban de pedir y el panel todavía no trae anotadas. */
const pedidasAhora = new Set<string>();
/** Las que no le llegaron a esta sesión: se le piden a la siguiente. */
const noSalieron = new Set<string>();

function pedirLoQueTermino(): void {
  const { trabajo, avance, calificarPedidas, ejemplo } = abierta ?? {};
  if (!chat.sesionLista) noSalieron.clear();
  const contesta = chat.sesionLista && chat.auditoria === trabajo;
  if (!trabajo || !avance || !calificarPedidas || ejemplo || !contesta) return;
  // Con el legajo cerrado, lo que se quedó sin calificar así se queda.
  if (!seTrabaja(avance)) return;
  // Desde que está anotada manda lo anotado: si su calificación se corta, se pide otra vez.
  for (const id of calificarPedidas) pedidasAhora.delete(id);
  const faltan = porPedir(avance.papeles, [...calificarPedidas, ...pedidasAhora, ...noSalieron]);
  if (faltan.length === 0) return;

  const corridas = faltan.map(({ corrida }) => corrida!);
  for (const id of corridas) pedidasAhora.add(id);
  const anotar = (salieron = true) =>
    void varemo.anotarCalificar({ trabajo, corridas, salieron }).catch(() => {});
  anotar();
  const { texto, visible } = mensajeCalificar(faltan, avance.rubros, { sola: true });
  const nota = notaDe(LO_PIDIO, vecinosDelChat.enCualAno?.(trabajo));
  const burbuja = enviar(texto, visible, [], { quieto: true, nota });
  anotarPedidos(trabajo, faltan);
  void burbuja.envio?.then(salio => {
    if (salio) return;
    for (const id of corridas) noSalieron.add(id);
    anotar(false);
    anotarPedidos(trabajo, faltan, { siguen: false });
  });
}

export const pintores: readonly Pintor[] = [
  {
    ...({ de: ['avance', 'calificarPedidas', 'ejemplo'], deLaAbierta: true } as const),
    pintar: pedirLoQueTermino,
  },
];

export function iniciarCalificacion(): void {
  alCambiarChat(pedirLoQueTermino);
  alReiniciar(() => pedidasAhora.clear());
}
