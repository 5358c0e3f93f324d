// Las etiquetas de un renglón (“Pedir al cliente:”): en negritas, en su renglón y de su tamaño.
import { corto, esElemento, esTexto, hayTexto, px, textos, todos } from '../visto.ts';
import type { Revision } from './revision.ts';

const ETIQUETA = /^\s*([A-ZÁÉÍÓÚÑÜ¿][^:*_[\]<>|"“”«».,;!?¡·\n]{0,58}?)[ \t]*:(?=\s|$)/;
const NO_SON = /^(?:s[íi]|no)$|\b(?:https?|www)\b/i;
const NO_LLEVAN = `#mensajes, .burbuja, textarea, input, code, pre, .codigo, .tuya, dt, th, label,
  button, .chip, h1, h2, script, style, .cliente-carta, .tal-cual`;
const OPCIONES = '.segmento, [role="radiogroup"], .bloque-botones';

function bloqueDe(elemento: Element | null): Element | null {
  let bloque = elemento;
  while (bloque && getComputedStyle(bloque).display === 'inline') bloque = bloque.parentElement;
  return bloque;
}

/** Una línea que sólo presenta lo que sigue no es etiqueta, salvo en una lista o ante sus opciones. */
function presentaAlgo(texto: Text, despues: string, bloque: Element): boolean {
  const sigue = [...bloque.childNodes].some(
    hijo =>
      hayTexto(hijo) &&
      texto.compareDocumentPosition(hijo) & Node.DOCUMENT_POSITION_FOLLOWING &&
      !hijo.contains(texto),
  );
  return (
    Boolean(despues.trim()) ||
    sigue ||
    bloque.matches('li') ||
    Boolean(bloque.nextElementSibling?.matches(OPCIONES))
  );
}

export function* sinNegritas({ seVe }: Revision): Generator<string> {
  for (const texto of textos()) {
    const [todo = '', etiqueta = ''] = ETIQUETA.exec(texto.data) ?? [];
    const padre = texto.parentElement;
    if (!etiqueta || !padre || etiqueta.trim().split(/\s+/).length > 6) continue;
    if (NO_SON.test(etiqueta.trim()) || padre.closest(NO_LLEVAN) || !seVe(padre)) continue;
    if (Number(getComputedStyle(padre).fontWeight) >= 600) continue;
    const bloque = bloqueDe(padre);
    if (!bloque || textos(bloque).find(t => !t.parentElement?.closest('.icono')) !== texto)
      continue;
    if (presentaAlgo(texto, texto.data.slice(todo.length), bloque))
      yield `una etiqueta sin negritas: «${etiqueta.trim()}:»`;
  }
}

export function* fueraDeSuRenglon({ seVe }: Revision): Generator<string> {
  for (const negrita of todos('strong, b')) {
    const suya = negrita.matches('.etiqueta-renglon');
    const sigue = negrita.nextSibling;
    if (!suya) {
      if (!negrita.textContent?.trim().endsWith(':')) continue;
      if (!sigue || !esTexto(sigue) || !hayTexto(sigue)) continue;
      if (negrita.closest('#mensajes, .burbuja, .tuya, .cliente-carta')) continue;
    }
    const padre = negrita.parentNode;
    if (!padre || !esElemento(padre) || !seVe(negrita)) continue;
    const delPadre = getComputedStyle(padre);
    if (/flex|grid/.test(delPadre.display)) continue;
    const estilo = getComputedStyle(negrita);
    const falta =
      estilo.display !== 'inline'
        ? 'en su propio renglón, aparte de su texto'
        : px(estilo.fontSize) - px(delPadre.fontSize) > 0.5
          ? 'más grande que su texto'
          : null;
    const que = suya ? 'una etiqueta en negritas' : 'un rótulo en negritas, puesto a mano,';
    if (falta) yield `${que} ${falta}: «${corto(negrita, 44)}»`;
  }
}
