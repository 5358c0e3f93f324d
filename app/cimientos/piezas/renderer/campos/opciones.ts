// Un riel de opciones donde se escoge una, con ratón o con las flechas.
import { nodo } from '../nodo.ts';

export interface Opcion {
  valor: string;
  texto: string;
}

/** Llena el riel una sola vez y marca la escogida. Si `seQuita`, picarla otra vez escoge ninguna. */
export function pintarOpciones(
  riel: HTMLElement,
  opciones: readonly Opcion[],
  escogida: string,
  alEscoger: (valor: string) => void,
  seQuita = false,
): void {
  if (riel.childElementCount === 0) {
    for (const { valor, texto } of opciones) {
      const boton = nodo('button', 'press', texto);
      boton.dataset.valor = valor;
      boton.setAttribute('role', 'radio');
      boton.addEventListener('click', () => {
        if (boton.getAttribute('aria-checked') !== 'true') alEscoger(valor);
        else if (seQuita) alEscoger('');
      });
      riel.append(boton);
    }
    riel.addEventListener('keydown', moverConFlechas);
  }
  const botones = [...riel.querySelectorAll<HTMLElement>('[role="radio"]')];
  const elegido = botones.find(boton => boton.dataset.valor === escogida);
  for (const boton of botones) {
    boton.setAttribute('aria-checked', String(boton === elegido));
    boton.tabIndex = boton === (elegido ?? botones[0]) ? 0 : -1;
  }
}

const PASOS: Record<string, number> = { ArrowRight: 1, ArrowDown: 1, ArrowLeft: -1, ArrowUp: -1 };

function moverConFlechas(e: KeyboardEvent): void {
  const riel = e.currentTarget as HTMLElement;
  const paso = PASOS[e.key];
  const botones = [...riel.querySelectorAll<HTMLElement>('[role="radio"]')];
  const actual = botones.indexOf(document.activeElement as HTMLElement);
  if (!paso || actual < 0) return;
  e.preventDefault();
  const otro = botones[(actual + paso + botones.length) % botones.length]!;
  otro.focus();
  // Donde escoger pregunta o se guarda, las flechas sólo recorren: si no, se contestaría cada una de las que hay en medio.
  if (riel.dataset.recorre === undefined) otro.click();
}

export type OpcionesSimples<V> = HTMLElement & { readonly valor: () => V | null };

/** Un riel de una forma: se escoge una, o ninguna si `seQuita`, y se lee al mandarla. */
export function opcionesSimples<V extends string | number>(
  etiqueta: string,
  opciones: readonly { valor: V; texto: string }[],
  escogida: V | null = null,
  alEscoger: () => void = () => {},
  seQuita = true,
): OpcionesSimples<V> {
  const riel = nodo('div', 'segmento');
  riel.role = 'radiogroup';
  riel.ariaLabel = etiqueta;
  let esta = String(escogida ?? '');
  const dichas = opciones.map(({ valor, texto }) => ({ valor: String(valor), texto }));
  const pintar = () =>
    pintarOpciones(
      riel,
      dichas,
      esta,
      valor => {
        esta = valor;
        pintar();
        alEscoger();
      },
      seQuita,
    );
  pintar();
  return Object.assign(riel, {
    valor: () => opciones.find(({ valor }) => String(valor) === esta)?.valor ?? null,
  });
}
