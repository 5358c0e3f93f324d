// La caja de una pregunta: lo que pasa si se acepta, «Cancelar» y un botón que se llama como la acción.
import type { ActionQuestion } from '../../../preguntas/comun/registros.ts';
import { sinTocar } from '../../../texto/comun/aceptar.ts';
import { renglonesPregunta } from '../botones/renglones.ts';
import { sinCambios } from '../campos/formas.ts';
import { boton, con, nodo } from '../nodo.ts';
import { vecinos } from '../vecinos.ts';

export interface PanelDePregunta extends HTMLDivElement {
  /** La cierra como «Cancelar», sin mover la vista. */
  cerrarPregunta?: () => void;
  /** Lo que esconde mientras está abierta; al cerrarse vuelve a verse. */
  reemplazo?: HTMLElement | null;
  ultimoFoco?: HTMLElement | null;
  /** Dice otra cosa en la misma caja; quien la leía vuelve a empezar por «Cancelar». */
  decirOtra?: (q: ActionQuestion) => void;
  /** Lo que recupera el foco al cerrarse. */
  regresaA?: HTMLElement | null;
  /** La acomoda debajo de los títulos pegados de sus secciones. */
  bajoElTitulo?: () => void;
}

export interface PartesDelPanel {
  panel: PanelDePregunta;
  texto: HTMLElement;
  cancelar: HTMLButtonElement;
  actuar: HTMLButtonElement;
  /** Un renglón bajo el texto: vacío no ocupa lugar. */
  decir(frase: string): void;
  /** Mientras la acción corre no se puede repetir, ni cambiar lo que se mandó; cancelar, sí. */
  ocupar(ocupada: boolean): void;
}

let cuantas = 0;

/** Varias cosas que se aceptan de una vez, y lo demás que dice. */
const loDemas = (q: ActionQuestion): HTMLElement[] => [
  ...(q.cosas
    ? [con(nodo('ul', 'pregunta-cosas'), ...q.cosas.map(una => nodo('li', sinTocar(una), una)))]
    : []),
  ...renglonesPregunta(q),
];

/** Arma la caja, en rojo (quita o cancela) o en azul; `campos` van después del texto. */
export function armarPanel(
  q: ActionQuestion,
  rojo: boolean,
  campos: readonly HTMLElement[] = [],
): PartesDelPanel {
  const panel: PanelDePregunta = nodo('div', rojo ? 'pregunta-quita' : 'pregunta-quita cambia');
  const titulo = nodo('p', 'pregunta-quita-titulo', q.pregunta);
  const texto = nodo('p', `pregunta-quita-texto ${sinTocar(q.texto)}`.trim(), q.texto);
  let renglones = loDemas(q);
  const mensaje = nodo('p', 'mensaje-campo');
  mensaje.role = 'status';
  let no = q.no ?? 'Cancelar';
  let soltar = () => {};
  const cancelar = boton('boton-texto', no);
  const actuar = boton(rojo ? 'boton-vidrio peligro' : 'boton-acento', q.boton);
  const acciones = nodo('div', 'hoja-acciones');
  // Con ellos: si no cabe entera, se ve lo que responden sin ir hasta el final.
  acciones.append(mensaje, cancelar, actuar);
  // Si no cabe entera, esto se recorre, y lo que se contesta se queda a la vista.
  const lee = nodo('div', 'pregunta-lee');
  lee.append(titulo, texto, ...renglones);
  panel.append(lee, ...campos, acciones);
  panel.regresaA = document.activeElement as HTMLElement | null;
  panel.tabIndex = -1;

  // Quien la oye en vez de verla recibe primero la pregunta y después todo lo que explica.
  function nombrar() {
    const dicho = [titulo, texto, ...renglones];
    cuantas++;
    for (const [i, parte] of dicho.entries()) parte.id = `pregunta-${cuantas}-${i}`;
    panel.setAttribute('aria-labelledby', titulo.id);
    panel.setAttribute(
      'aria-describedby',
      dicho
        .slice(1)
        .map(parte => parte.id)
        .join(' '),
    );
  }
  panel.role = 'alertdialog';
  nombrar();

  panel.decirOtra = otra => {
    titulo.textContent = otra.pregunta;
    texto.classList.toggle('tal-cual', sinTocar(otra.texto) !== '');
    texto.textContent = otra.texto;
    for (const viejo of renglones) viejo.remove();
    renglones = loDemas(otra);
    texto.after(...renglones);
    no = otra.no ?? 'Cancelar';
    if (!actuar.disabled) cancelar.textContent = no;
    actuar.textContent = otra.boton;
    nombrar();
    panel.ultimoFoco = cancelar;
  };

  return {
    panel,
    texto,
    cancelar,
    actuar,
    decir(frase) {
      mensaje.textContent = frase;
      mensaje.classList.toggle('es-error', frase !== '');
    },
    ocupar(ocupada) {
      // Un botón que se apaga suelta el foco: lo guarda la caja, para que Escape la siga cancelando.
      if (ocupada && document.activeElement === actuar) panel.focus({ preventScroll: true });
      actuar.disabled = ocupada;
      soltar();
      soltar = ocupada ? sinCambios(panel.closest('form') ?? panel) : () => {};
      // Lo que ya empezó no se cancela: sólo se deja de ver.
      cancelar.textContent = ocupada ? 'Cerrar' : no;
      // Conserva su ancho: si los botones se acomodaran de otro modo, el segundo clic de quien da dos la cerraría.
      if (ocupada) cancelar.dataset.era = no;
      else delete cancelar.dataset.era;
      if (!ocupada && document.activeElement === panel) actuar.focus({ preventScroll: true });
    },
  };
}

/** Pone una caja en su lugar, o la cambia a otro, y esconde lo que está en vez de ella. */
export function ponerPanel(
  panel: PanelDePregunta,
  cont: HTMLElement,
  reemplaza: HTMLElement | null,
): void {
  if (panel.reemplazo) panel.reemplazo.hidden = false;
  if (reemplaza) reemplaza.hidden = true;
  panel.reemplazo = reemplaza;
  cont.append(panel);
}

/** Quita una caja, vuelve a enseñar lo que escondía y regresa el foco si lo tenía. */
export function quitarPanel(panel: PanelDePregunta): void {
  const conFoco = panel.contains(document.activeElement);
  panel.remove();
  if (panel.reemplazo) panel.reemplazo.hidden = false;
  if (conFoco) panel.regresaA?.focus({ preventScroll: true });
  if (panel.dataset.escribe !== undefined) queueMicrotask(() => vecinos.pintarLoQueLlego?.());
}

/** Cierra la pregunta que ya hubiera directamente en ese lugar. */
export function cerrarLaDeAhi(cont: HTMLElement): void {
  for (const panel of cont.querySelectorAll<PanelDePregunta>(':scope > .pregunta-quita'))
    if (panel.cerrarPregunta) panel.cerrarPregunta();
    else quitarPanel(panel);
}
