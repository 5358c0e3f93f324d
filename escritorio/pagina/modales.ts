// Lo que una ventana de escritorio pone encima de la página: la caja que pregunta y el menú del clic
// derecho. Viven en un rincón cerrado, con los colores de la página si ella los tiene.
import type { Hilo } from './canal.ts';

const ESTILO = `
:host { all: initial; }
* { box-sizing: border-box; font-family: system-ui, sans-serif; }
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

function rincon(): { raiz: ShadowRoot; quitar(): void } {
  const casa = document.createElement('div');
  const raiz = casa.attachShadow({ mode: 'closed' });
  // La página no acepta una etiqueta de estilo que no sea suya; una hoja armada aquí, sí.
  const estilo = new CSSStyleSheet();
  estilo.replaceSync(ESTILO);
  raiz.adoptedStyleSheets = [estilo];
  (document.querySelector('.app') ?? document.body).append(casa);
  return { raiz, quitar: () => casa.remove() };
}

const nodo = <K extends keyof HTMLElementTagNameMap>(etiqueta: K, texto = '') => {
  const elemento = document.createElement(etiqueta);
  elemento.textContent = texto;
  return elemento;
};

interface Caja {
  mensaje: string;
  detalle?: string;
  botones: string[];
  porOmision: number;
  alCerrar: number;
}

/** Pregunta sobre la página y contesta el número del botón. */
function preguntar(caja: Caja): Promise<number> {
  return new Promise(contestar => {
    const { raiz, quitar } = rincon();
    const dialogo = nodo('dialog');
    dialogo.setAttribute('role', 'alertdialog');
    const titulo = nodo('h2', caja.mensaje);
    titulo.id = 'titulo';
    dialogo.setAttribute('aria-labelledby', 'titulo');
    dialogo.append(
      titulo,
      ...(caja.detalle ?? '')
        .split('\n\n')
        .filter(Boolean)
        .map(t => nodo('p', t)),
    );
    const pie = nodo('footer');
    let elegido = caja.alCerrar;
    caja.botones.forEach((texto, numero) => {
      const boton = nodo('button', texto);
      if (numero === caja.porOmision) {
        boton.className = 'principal';
        boton.autofocus = true;
      }
      boton.onclick = () => {
        elegido = numero;
        dialogo.close();
      };
      pie.append(boton);
    });
    // Las teclas de la página no se enteran de lo que pasa en la caja.
    dialogo.addEventListener('keydown', e => e.stopPropagation());
    dialogo.onclose = () => {
      quitar();
      contestar(elegido);
    };
    dialogo.append(pie);
    raiz.append(dialogo);
    dialogo.showModal();
  });
}

const editable = (e: EventTarget | null): e is HTMLElement =>
  e instanceof HTMLElement &&
  (e.isContentEditable ||
    e instanceof HTMLTextAreaElement ||
    (e instanceof HTMLInputElement &&
      /^(text|search|email|url|tel|password|number|)$/.test(e.type)));

function abrirMenu(evento: MouseEvent, hilo: Hilo) {
  const donde = evento.composedPath()[0] ?? null;
  const campo = editable(donde);
  const texto =
    donde instanceof HTMLInputElement || donde instanceof HTMLTextAreaElement
      ? donde.value.slice(donde.selectionStart ?? 0, donde.selectionEnd ?? 0)
      : String(getSelection() ?? '');
  if (!campo && !texto.trim()) return;
  const fijo = campo && (donde as HTMLInputElement).readOnly === true;
  const opciones: ([string, string, boolean] | null)[] = campo
    ? [
        ['Cortar', 'cut', !!texto && !fijo],
        ['Copiar', 'copy', !!texto],
        ['Pegar', 'paste', !fijo],
        null,
        ['Seleccionar todo', 'selectAll', true],
      ]
    : [['Copiar', 'copy', true]];

  const { raiz, quitar } = rincon();
  const menu = nodo('div');
  menu.setAttribute('role', 'menu');
  menu.popover = 'manual';
  for (const opcion of opciones) {
    if (!opcion) {
      menu.append(nodo('hr'));
      continue;
    }
    const [letrero, orden, sirve] = opcion;
    const boton = nodo('button', letrero);
    boton.setAttribute('role', 'menuitem');
    boton.disabled = !sirve;
    // El foco se queda en el campo: la orden actúa sobre lo que estaba elegido.
    boton.onmousedown = e => e.preventDefault();
    boton.onclick = () => {
      cerrar();
      hilo.suyo('editar', orden);
    };
    menu.append(boton);
  }
  // El mismo clic que abre el menú lo cerraría si se dejara al navegador.
  const cerrar = () => {
    removeEventListener('pointerdown', alTocar, true);
    removeEventListener('keydown', alTeclear, true);
    removeEventListener('blur', cerrar);
    quitar();
  };
  const alTocar = (e: Event) => !e.composedPath().includes(raiz.host) && cerrar();
  const alTeclear = (e: KeyboardEvent) => {
    if (e.key !== 'Escape') return cerrar();
    e.preventDefault();
    e.stopImmediatePropagation();
    cerrar();
  };
  addEventListener('pointerdown', alTocar, true);
  addEventListener('keydown', alTeclear, true);
  addEventListener('blur', cerrar);
  raiz.append(menu);
  menu.showPopover();
  const { width, height } = menu.getBoundingClientRect();
  menu.style.left = `${Math.max(8, Math.min(evento.clientX, innerWidth - width - 8))}px`;
  menu.style.top = `${Math.max(8, Math.min(evento.clientY, innerHeight - height - 8))}px`;
}

export function ponerModales(hilo: Hilo): void {
  hilo.alSuyo('preguntar', preguntar);
  addEventListener('contextmenu', evento => {
    if (evento.defaultPrevented) return;
    evento.preventDefault();
    abrirMenu(evento, hilo);
  });
}
