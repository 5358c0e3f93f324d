// El botón que copia y dice si pudo.
import { nodo } from '../nodo.ts';

const DICE_MS = 1600;

type Escribe = (que: { texto: string; html?: string }) => Promise<boolean>;

/** El portapapeles de la página, mientras nadie registre uno mejor. */
let escribir: Escribe = async ({ texto }) => {
  try {
    await navigator.clipboard.writeText(texto);
    return true;
  } catch {
    return false;
  }
};

/** Registra quién escribe en el portapapeles para toda la página. */
export function usarPortapapeles(quien: Escribe): void {
  escribir = quien;
}

export function botonCopiar(
  texto: string | (() => string),
  rotulo = 'Copiar',
  clase = 'boton-vidrio press',
): HTMLButtonElement {
  const boton = nodo('button', clase, rotulo);
  boton.addEventListener('click', async () => {
    const copiado = await escribir({ texto: typeof texto === 'function' ? texto() : texto });
    boton.textContent = copiado ? 'Copiado' : 'No se pudo copiar';
    setTimeout(() => {
      boton.textContent = rotulo;
    }, DICE_MS);
  });
  return boton;
}
