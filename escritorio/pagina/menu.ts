// El menú del clic derecho.
import type { Hilo } from './canal.ts';
import { nodo, rincon } from './rincon.ts';

export const editable = (e: EventTarget | null): e is HTMLElement =>
  e instanceof HTMLElement &&
  (e.isContentEditable ||
    e instanceof HTMLTextAreaElement ||
    (e instanceof HTMLInputElement &&
      /^(text|search|email|url|tel|password|number|)$/.test(e.type)));

type Opcion = readonly [letrero: string, orden: string, sirve: boolean] | null;
const COPIAR: Opcion = ['Copiar', 'copy', true];

/** El clic fue encima de lo que está escogido, y no en otra parte de la página. */
function enLoEscogido({ clientX: x, clientY: y }: MouseEvent): boolean {
  const escogido = getSelection();
  if (!escogido?.rangeCount || !String(escogido).trim()) return false;
  return [...escogido.getRangeAt(0).getClientRects()].some(
    ({ left, right, top, bottom }) => left <= x && x <= right && top <= y && y <= bottom,
  );
}

/** Lo que se puede hacer ahí; nada, y no se abre. */
export function opcionesEn(evento: MouseEvent): readonly Opcion[] {
  const donde = evento.composedPath()[0] ?? null;
  if (!editable(donde)) return enLoEscogido(evento) ? [COPIAR] : [];
  const deTexto = donde instanceof HTMLInputElement || donde instanceof HTMLTextAreaElement;
  const texto = deTexto
    ? donde.value.slice(donde.selectionStart ?? 0, donde.selectionEnd ?? 0)
    : String(getSelection() ?? '');
  // Una contraseña no sale de su campo.
  const sale = texto !== '' && !(deTexto && donde.type === 'password');
  if (deTexto && donde.readOnly) return sale && texto.trim() ? [COPIAR] : [];
  return [
    ['Cortar', 'cut', sale],
    ['Copiar', 'copy', sale],
    ['Pegar', 'paste', true],
    null,
    ['Seleccionar todo', 'selectAll', true],
  ];
}

function abrirMenu(evento: MouseEvent, hilo: Hilo) {
  const opciones = opcionesEn(evento);
  if (opciones.length === 0) return;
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

export function ponerMenu(hilo: Hilo): void {
  addEventListener('contextmenu', evento => {
    if (evento.defaultPrevented) return;
    evento.preventDefault();
    abrirMenu(evento, hilo);
  });
}
