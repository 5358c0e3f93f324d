// Copiar con un botón que dice si se pudo.
import { varemo } from '../../../puente/renderer/puente.ts';
import { nodo } from '../nodo.ts';

const DICE_MS = 1600;

interface Copia {
  texto: string;
  /** El mismo texto con su formato. */
  html?: string;
}

const aBlob = (texto: string, tipo: string) => new Blob([texto], { type: tipo });

/** Lo escribe la página, que sólo puede si tiene el foco. */
async function desdeLaPagina({ texto, html }: Copia): Promise<boolean> {
  try {
    const partes = {
      'text/plain': aBlob(texto, 'text/plain'),
      ...(html && { 'text/html': aBlob(html, 'text/html') }),
    };
    await navigator.clipboard.write([new ClipboardItem(partes)]);
    return true;
  } catch {
    return navigator.clipboard.writeText(texto).then(
      () => true,
      () => false,
    );
  }
}

/** Deja una copia en el portapapeles; contesta si se pudo. */
export async function alPortapapeles({ texto, html = '' }: Copia): Promise<boolean> {
  try {
    return (await varemo.escribirPortapapeles({ texto, html })) === true;
  } catch {
    return desdeLaPagina({ texto, html });
  }
}

/** El botón copia al picarlo, y su rótulo dice un momento cómo salió. */
export function copiarAlPicar(
  boton: HTMLElement,
  copia: () => Copia,
  rotulo: HTMLElement = boton,
): void {
  const siempre = rotulo.textContent;
  let reloj: ReturnType<typeof setTimeout> | undefined;
  boton.addEventListener('click', async () => {
    const copiado = await alPortapapeles(copia());
    clearTimeout(reloj);
    boton.classList.toggle('copiado', copiado);
    boton.classList.toggle('fallo', !copiado);
    rotulo.textContent = copiado ? 'Copiado' : 'No se pudo copiar';
    reloj = setTimeout(() => {
      boton.classList.remove('copiado', 'fallo');
      rotulo.textContent = siempre;
    }, DICE_MS);
  });
}

export function botonCopiar(
  texto: string | (() => string),
  rotulo = 'Copiar',
  clase = 'boton-vidrio press',
): HTMLButtonElement {
  const boton = nodo('button', clase, rotulo);
  copiarAlPicar(boton, () => ({ texto: typeof texto === 'function' ? texto() : texto }));
  return boton;
}
