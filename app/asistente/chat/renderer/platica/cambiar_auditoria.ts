// Antes de dejar una auditoría cuyo asistente trabaja, se dice qué pasa con él.
//
//   if (!(await confirmarCambio(destino))) return;

import { $ } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { varemo } from '../../../../cimientos/puente/renderer/puente.ts';
import type { AntesDeCambiar } from '../../../sesiones/comun/registros.ts';
import { avisoDeCambio } from '../../comun/guardado.ts';
import { devolverEsperando } from '../envio/espera.ts';
import { anotarDetenido } from '../envio/mandar.ts';
import { alCambiarChat, chat } from '../estado.ts';
import { dejarFila, quitarDeFila } from '../pedidos/fila.ts';
import { juntas } from '../pedidos/juntas.ts';

/** Cierra la pregunta abierta con su respuesta. */
let contestar: ((seVa: boolean) => void) | null = null;
/** Irse detiene al asistente de esta auditoría. */
let seDetiene = false;
let destinoPedido: string | null | undefined;
/** Cuántas veces ha dicho a dónde va: vale la última. */
let veces = 0;

const comoVa = () => varemo.antesDeCambiar(destinoPedido).catch(() => null);

/** Si el asistente acaba mientras se pregunta, ya no hay qué preguntar: sigue el cambio que se pidió. */
async function seguirSiAcabo(): Promise<void> {
  const suya = contestar;
  if (!suya || chat.ocupado) return;
  const antes = await comoVa();
  if (antes?.trabaja === false && contestar === suya) suya(true);
}

async function irse(): Promise<void> {
  const suya = contestar;
  // Mientras se preguntaba pudo hacerse lugar para que siga por detrás.
  const lleno = seDetiene && (await comoVa())?.lleno !== false;
  // O la persona se quedó: no se le detiene nada.
  if (contestar !== suya) return;
  if (lleno) {
    // Lo que esperaba ya no lo lee nadie: se queda en la caja de esta auditoría.
    await devolverEsperando('detuviste');
    // Al volver, que no lo retome por su cuenta.
    anotarDetenido();
    quitarDeFila();
    if (chat.auditoria) await varemo.detenerParaCambiar(chat.auditoria).catch(() => {});
  }
  if (contestar === suya) suya?.(true);
}

export function pintarAvisoCambiar(antes: AntesDeCambiar): void {
  const { titulo, texto, nota, quedarme, cambiar } = avisoDeCambio(antes);
  const [quedarse, si] = [$('#cambiar-quedarme')!, $('#cambiar-si')!];
  seDetiene = antes.lleno;
  $('#cambiar-titulo')!.textContent = titulo;
  $('#cambiar-texto')!.textContent = texto;
  $('#cambiar-nota')!.textContent = nota;
  $('#cambiar-nota')!.hidden = !nota;
  quedarse.textContent = quedarme;
  si.textContent = cambiar;
  // Lo principal, a la derecha y con el foco: quedarse, si irse lo detiene.
  const [otro, principal] = seDetiene ? [si, quedarse] : [quedarse, si];
  otro.className = 'boton-texto press';
  principal.className = 'boton-acento press';
  principal.before(otro);
  $('#aviso-cambiar')!.hidden = false;
  principal.focus();
}

/** La persona se queda: si iba a otra, ya no va, ni se le pregunta. */
export function quedarse(): void {
  veces++;
  contestar?.(false);
}

/** Contesta si la persona deja la auditoría en pantalla. `destino` es la carpeta de trabajo a la que va. */
export async function confirmarCambio(destino?: string | null): Promise<boolean> {
  const esta = ++veces;
  const antes = await varemo.antesDeCambiar(destino).catch(() => null);
  if (esta !== veces) return false;
  if (antes?.trabaja && !(await preguntarSiSeVa(antes, destino))) return false;
  // Lo que ya contestó y lo que dejó en fila son de esta auditoría: salen antes de dejarla.
  juntas.soltar();
  dejarFila();
  return true;
}

function preguntarSiSeVa(antes: AntesDeCambiar, destino?: string | null): Promise<boolean> {
  contestar?.(false);
  destinoPedido = destino;
  return new Promise<boolean>(listo => {
    contestar = seVa => {
      contestar = null;
      $('#aviso-cambiar')!.hidden = true;
      listo(seVa);
    };
    pintarAvisoCambiar(antes);
  });
}

export function iniciarCambiar(): void {
  $('#cambiar-quedarme')!.addEventListener('click', () => contestar?.(false));
  $('#cambiar-si')!.addEventListener('click', irse);
  alCambiarChat(() => void seguirSiAcabo());
  document.addEventListener('keydown', tecla => {
    if (tecla.key === 'Escape' && !$('#aviso-cambiar')!.hidden) contestar?.(false);
  });
}
