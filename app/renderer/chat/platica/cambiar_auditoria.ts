// Antes de dejar una auditoría cuyo asistente trabaja, se dice qué pasa con él.
//
//   if (!(await confirmarCambio(destino))) return;
import { avisoDeCambio } from '../../../comun/chat/guardado.ts';
import type { AntesDeCambiar } from '../../../comun/sesiones/registros.ts';
import { FOTO } from '../../marco/pagina.ts';
import { botonesJuntos } from '../../piezas/comunes.ts';
import { $, nodo } from '../../piezas/nodo.ts';
import { varemo } from '../../puente.ts';
import { anotarDetenido } from '../envio/mandar.ts';
import { juntas } from '../pedidos/juntas.ts';

/** Cierra la pregunta abierta con su respuesta. */
let contestar: ((seVa: boolean) => void) | null = null;

function boton(clase: string, texto: string, alPicar: () => void): HTMLButtonElement {
  const elemento = nodo('button', `${clase} press`, texto);
  elemento.type = 'button';
  elemento.addEventListener('click', alPicar);
  return elemento;
}

async function irse(lleno: boolean): Promise<void> {
  if (lleno) {
    // Al volver, que no lo retome por su cuenta.
    anotarDetenido();
    if (!FOTO) await varemo.detenerParaCambiar().catch(() => {});
  }
  contestar?.(true);
}

export function pintarAvisoCambiar(antes: AntesDeCambiar): void {
  const hoja = $('#aviso-cambiar')!;
  const { titulo, texto, nota, quedarme, cambiar } = avisoDeCambio(antes);
  const quedarse = () => contestar?.(false);
  // Lo principal, a la derecha y con el foco: quedarse, si irse lo detiene.
  const principal = antes.lleno
    ? boton('boton-acento', quedarme, quedarse)
    : boton('boton-acento', cambiar, () => irse(false));
  const otro = antes.lleno
    ? boton('boton-texto', cambiar, () => irse(true))
    : boton('boton-texto', quedarme, quedarse);
  $('#aviso-cambiar-titulo')!.textContent = titulo;
  hoja
    .querySelector('.leyes-cuerpo')!
    .replaceChildren(
      nodo('p', '', texto),
      ...(nota ? [nodo('p', 'nota', nota)] : []),
      botonesJuntos('hoja-acciones', otro, principal),
    );
  hoja.hidden = false;
  principal.focus();
}

/** Contesta si la persona deja la auditoría en pantalla. `destino` es la carpeta de trabajo a la que va. */
export async function confirmarCambio(destino?: string | null): Promise<boolean> {
  const antes = FOTO ? null : await varemo.antesDeCambiar(destino).catch(() => null);
  if (antes?.trabaja && !(await preguntarSiSeVa(antes))) return false;
  // Lo que ya contestó es de esta auditoría: sale antes de dejarla.
  juntas.soltar();
  return true;
}

function preguntarSiSeVa(antes: AntesDeCambiar): Promise<boolean> {
  contestar?.(false);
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
  document.addEventListener('keydown', tecla => {
    if (tecla.key === 'Escape' && !$('#aviso-cambiar')!.hidden) contestar?.(false);
  });
}
