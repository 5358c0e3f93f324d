// El teclado dentro de las hojas: Tab da la vuelta en la del frente, y al cerrarse la última el foco
// regresa a donde estaba.
import { cerrarGlobo, globoAbiertoDe } from '../botones/globo.ts';
import { enPantalla } from '../pantalla.ts';
import { regresarElFoco, SE_ENFOCA, seEnfoca } from '../teclado/lugar.ts';

/** Tab llega a él: a las opciones de un grupo que se recorre con las flechas, no. */
const conTab = (elemento: HTMLElement): boolean => elemento.tabIndex >= 0 && seEnfoca(elemento);

/** El nivel con que se ve una hoja, o 0 si no tiene. */
const nivelEnPantalla = (hoja: HTMLElement): number =>
  Number.parseInt(getComputedStyle(hoja).zIndex, 10) || 0;

/** A qué lugar de la lista va Tab: -1 a ninguno; null, a donde lo lleve el navegador. */
export function destinoTab(lista: readonly unknown[], actual: number, atras: boolean) {
  const ultimo = lista.length - 1;
  if (ultimo < 0) return -1;
  if (actual < 0) return atras ? ultimo : 0;
  if (atras) return actual === 0 ? ultimo : null;
  return actual === ultimo ? 0 : null;
}

/** La hoja abierta de más arriba; entre iguales, la última de la página. */
export function alFrente<H extends HTMLElement>(
  hojas: Iterable<H>,
  nivel: (hoja: H) => number = nivelEnPantalla,
): H | null {
  let frente: H | null = null;
  for (const hoja of hojas) {
    // Una hoja abierta en una vista que no se muestra no se queda con el teclado.
    if (hoja.hidden || !enPantalla(hoja)) continue;
    if (!frente || nivel(hoja) >= nivel(frente)) frente = hoja;
  }
  return frente;
}

export function montar(
  documento: Document = document,
  { nivel = nivelEnPantalla }: { nivel?: (hoja: HTMLElement) => number } = {},
): void {
  const hojas = [...documento.querySelectorAll<HTMLElement>('.hoja-fondo')];
  const dentroDe = (hoja: HTMLElement) => hoja.querySelector<HTMLElement>('.hoja') ?? hoja;

  documento.addEventListener(
    'keydown',
    tecla => {
      if (tecla.key !== 'Tab') return;
      const hoja = alFrente(hojas, nivel);
      if (!hoja) return;
      const activo = documento.activeElement;
      // El globo se recorre por su cuenta, también sobre una hoja.
      const donde = activo?.closest('[popover]') ?? hoja;
      const lista = [...donde.querySelectorAll<HTMLElement>(SE_ENFOCA)].filter(conTab);
      const actual = lista.indexOf(activo as HTMLElement);
      // Desde un texto que se recorre, o una pregunta, se sigue con lo que tiene al lado.
      const lado = tecla.shiftKey
        ? Node.DOCUMENT_POSITION_PRECEDING
        : Node.DOCUMENT_POSITION_FOLLOWING;
      const enMedio = actual < 0 && donde.contains(activo);
      if (enMedio && lista.some(uno => activo!.compareDocumentPosition(uno) & lado)) return;
      const destino = destinoTab(lista, actual, tecla.shiftKey);
      if (destino === null) return;
      tecla.preventDefault();
      lista[destino]?.focus();
    },
    true,
  );

  const vigia = new MutationObserver(cambios => {
    for (const { target } of cambios) {
      const hoja = target as HTMLElement;
      const activo = documento.activeElement;
      // El globo va encima de todo: el de un botón que quedó debajo taparía la hoja. El de una cerrada sobra.
      const deQuien = globoAbiertoDe();
      if (deQuien && hoja.contains(deQuien) === hoja.hidden) cerrarGlobo();
      if (!hoja.hidden) {
        if (!hoja.contains(activo)) dentroDe(hoja).focus({ preventScroll: true });
      } else if (hojas.every(otra => otra.hidden)) {
        if (!activo || activo === documento.body || activo.closest('.hoja-fondo')) regresarElFoco();
      }
    }
  });
  for (const hoja of hojas) {
    // Un clic en el texto de la hoja deja el foco en ella, y sus teclas la siguen oyendo.
    const cuerpo = dentroDe(hoja);
    if (!cuerpo.hasAttribute('tabindex')) cuerpo.tabIndex = -1;
    // El segundo clic de quien la abrió con dos cae junto a ella: lo que escriba no se pierde.
    hoja.addEventListener('mousedown', e => e.target === hoja && e.preventDefault());
    vigia.observe(hoja, { attributeFilter: ['hidden'] });
  }
}
