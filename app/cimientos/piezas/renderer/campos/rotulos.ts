// Un campo que ya tiene algo escrito sigue diciendo qué es: las palabras de su pista quedan sobre su orilla.
import { adorno } from '../nodo.ts';

/** Un ejemplo o una cifra no dicen qué es el campo; al buscar, lo escrito se entiende solo. */
const NO_NOMBRA = /^(?:Por ejemplo|[\d$])/;
const SIN_ROTULO = '[role="combobox"], #glosario-buscar';

const rotulos = new WeakMap<Element, HTMLElement>();
let cuantos = 0;

type Campo = HTMLInputElement | HTMLTextAreaElement;

/** El campo con su nombre a la vista no lo dice dos veces. */
function nombreDe(campo: Campo): string {
  if (campo.labels?.length || campo.matches(SIN_ROTULO) || NO_NOMBRA.test(campo.placeholder))
    return '';
  const nombre = campo.placeholder.replace(/(?:…$|:.*|\s*\(.*)/, '');
  return campo.previousElementSibling?.textContent?.startsWith(nombre) ? '' : nombre;
}

export function rotularCampo(campo: Campo): void {
  const nombre = nombreDe(campo);
  let rotulo = rotulos.get(campo);
  if (!rotulo && !nombre) return;
  if (!rotulo) {
    rotulo = adorno('rotulo-de-campo');
    rotulos.set(campo, rotulo);
    const ancla = `--campo-${++cuantos}`;
    const orilla = campo.closest<HTMLElement>('.numero') ?? campo;
    // Con un globo abierto, también es el suyo.
    orilla.style.setProperty('anchor-name', `${ancla}, var(--ancla-del-globo, ${ancla})`);
    rotulo.style.setProperty('position-anchor', ancla);
  }
  if (rotulo.textContent !== nombre) rotulo.textContent = nombre;
  if (campo.nextElementSibling !== rotulo) campo.after(rotulo);
}
