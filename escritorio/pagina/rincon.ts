// Un rincón cerrado encima de la página, con los colores de ella si los tiene: ahí van la caja que
// pregunta y el menú del clic derecho.

const ESTILO = `
:host { all: initial; }
* { box-sizing: border-box; font-family: var(--fuente, system-ui, sans-serif); }
dialog { border: 0; padding: 28px 28px 22px; width: min(440px, calc(100vw - 48px)); max-height: calc(100vh - 48px);
  overflow: auto; border-radius: 24px; background: var(--hoja, Canvas); color: var(--ink, CanvasText);
  box-shadow: 0 24px 80px rgb(5 12 32 / .4), 0 0 0 1px var(--hair, rgb(127 127 127 / .3)); }
dialog::backdrop { background: rgb(10 18 40 / .38); }
h2 { margin: 0 0 10px; font-size: 18px; font-weight: 650; line-height: 1.35; }
p { margin: 0 0 .75em; font-size: 14px; line-height: 1.5; color: var(--ink2, inherit); white-space: pre-line; overflow-wrap: anywhere; }
footer { display: flex; flex-wrap: wrap; justify-content: flex-end; gap: 10px; margin-top: 20px; }
button { font-size: 14px; font-weight: 560; color: inherit; cursor: default; }
footer button { min-height: 40px; padding: 8px 18px; border: 0; border-radius: 20px; background: transparent;
  box-shadow: inset 0 0 0 1px var(--hair2, rgb(127 127 127 / .45)); }
footer button.principal { background: var(--acento, #3563f0); color: #fff; box-shadow: none; }
button:focus-visible { outline: 2px solid var(--acento, #3563f0); outline-offset: 3px; }
[role=menu] { position: fixed; margin: 0; border: 0; padding: 6px; min-width: 190px; border-radius: 14px;
  background: var(--hoja, Canvas); color: var(--ink, CanvasText);
  box-shadow: 0 12px 40px rgb(5 12 32 / .3), 0 0 0 1px var(--hair, rgb(127 127 127 / .3)); }
[role=menuitem] { display: block; width: 100%; padding: 7px 12px; border: 0; border-radius: 9px; background: none; text-align: left; font-weight: 400; }
[role=menuitem]:is(:hover, :focus-visible):not(:disabled) { background: var(--acento, #3563f0); color: #fff; outline: none; }
[role=menuitem]:disabled { opacity: .4; }
hr { margin: 5px 10px; border: 0; border-top: 1px solid var(--hair, rgb(127 127 127 / .3)); }`;

export function rincon(): { raiz: ShadowRoot; quitar(): void } {
  const casa = document.createElement('div');
  const raiz = casa.attachShadow({ mode: 'closed' });
  // La página no acepta una etiqueta de estilo que no sea suya; una hoja armada aquí, sí.
  const estilo = new CSSStyleSheet();
  estilo.replaceSync(ESTILO);
  raiz.adoptedStyleSheets = [estilo];
  (document.querySelector('.app') ?? document.body).append(casa);
  return { raiz, quitar: () => casa.remove() };
}

export const nodo = <K extends keyof HTMLElementTagNameMap>(etiqueta: K, texto = '') => {
  const elemento = document.createElement(etiqueta);
  elemento.textContent = texto;
  return elemento;
};
