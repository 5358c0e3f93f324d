// Los dos pasos de la hoja, escribir y ver lo que sale, y lo que contesta entre uno y otro.
import { ponerOculto, ponerTexto } from '../../../cimientos/piezas/renderer/comunes.ts';
import { $, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { COMENTARIO } from '../comun/textos.ts';
import { comentando } from './estado.ts';

const NOTA =
  'Antes de salir se revisa que no lleve datos de tus clientes: si los trae, no sale y te decimos qué quitar.';
const NOTA_PREVIA = 'Revísalo. Si algo no debe salir, “Cambiar algo”.';

const resultado = () => $('#comentario-resultado')!;

export function pasoComentario(paso: 'escribir' | 'previa'): void {
  const enPrevia = paso === 'previa';
  ponerOculto($('#comentario-escribir')!, enPrevia);
  // The click handler in iniciarRevision reads whether this block is hidden to choose between
  // sending and checking, so its visibility also holds the current step.
  ponerOculto($('#comentario-previa')!, !enPrevia);
  ponerOculto($('#comentario-cambiar')!, !enPrevia);
  const enviar = $<HTMLButtonElement>('#comentario-enviar')!;
  // verSalir disables the button while sending, and revisarComentario returns early while it is
  // disabled; without this, the sheet could not be checked again after a send.
  enviar.disabled = false;
  ponerTexto(
    enviar,
    enPrevia ? COMENTARIO[comentando?.tipo ?? 'error'].mandar : 'Ver antes de mandar',
  );
  ponerTexto($('#comentario-pie-nota')!, enPrevia ? NOTA_PREVIA : NOTA);
}

/**
 * traerDevuelto shows its HAY_OTRO notice only when this container has no children, so a message
 * left here holds that notice back.
 */
export const limpiarResultado = (): void => resultado().replaceChildren();

export const aLaVistaElResultado = (): void => resultado().scrollIntoView({ block: 'nearest' });

export function decir(...piezas: readonly Node[]): void {
  resultado().replaceChildren(...piezas);
  aLaVistaElResultado();
}

export const decirEnMarcha = (frase: string): void => decir(nodo('p', 'mensaje-campo', frase));

/**
 * Extra nodes follow the paragraph as siblings, as with the diagnostics button from pintarNoSalio.
 */
export const decirError = (frase: string, ...demas: readonly Node[]): void =>
  decir(nodo('p', 'mensaje-campo es-error', frase), ...demas);
