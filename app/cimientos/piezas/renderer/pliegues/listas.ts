// Una lista larga enseña sus primeros renglones y guarda los demás tras «Ver N más».
import { conComas } from '../../../texto/comun/cifras.ts';
import { ponerOculto, ponerTexto } from '../comunes.ts';
import { type LugarEnPantalla, lugarDe, regresarA } from '../desplazar.ts';
import { type Como, ponerFilas, seEscribeEn } from '../filas_vivas.ts';
import { nodo } from '../nodo.ts';
import { trasElCuadro } from '../pantalla.ts';
import { enfocarEn } from '../teclado/llevar.ts';
import { traerConSuFila } from '../teclado/lugar.ts';
import { abiertasAqui } from './abiertas.ts';
import { abrirTodo, alCambiarEn, cortarParrafos, seAbreTodo } from './todo.ts';

export const LOS_PRIMEROS = 5;
/** Los que salen de una vez: más detendrían la página. */
const TANDA = 25;

/** Dónde estaba cada «Ver N más» cuando la persona lo picó. */
const lugaresVerMas = new Map<string, LugarEnPantalla | null>();

export function verMas(caja: HTMLElement, clave: string, cuantos = LOS_PRIMEROS): void {
  const filas = [...caja.children] as HTMLElement[];
  const abierta = filas.length <= cuantos || abiertasAqui.has(clave);
  for (const [i, fila] of filas.entries()) ponerOculto(fila, !abierta && i >= cuantos);
  const pintar = () => verMas(caja, clave, cuantos);
  botonVerMas(caja, clave, filas.length - cuantos, { pintar, abrir: pintar });
}

interface ComoLista<T> extends Como<T> {
  /** El que no se guarda aunque no sea de los primeros. */
  siempre?: (dato: T) => boolean;
}

interface Saliendo {
  van: number;
  /** Lo pidió «Abrir todo»: lo que traen también se abre. */
  conTodo: boolean;
  pintar: () => unknown;
}
/** Las que la persona abrió y todavía no enseñan todos sus renglones. */
const saliendo = new WeakMap<Element, Saliendo>();

/** Los renglones que siguen, y luego los demás: entre una tanda y otra la página contesta. */
const sacarMas = (caja: HTMLElement): void =>
  trasElCuadro(() => {
    const suya = caja.isConnected && saliendo.get(caja);
    if (!suya) {
      saliendo.delete(caja);
      return;
    }
    const antes = new Set(caja.children);
    suya.van += TANDA;
    suya.pintar();
    const nuevas = [...caja.children].filter(fila => !antes.has(fila)) as HTMLElement[];
    if (suya.conTodo) abrirTodo(nuevas);
    else cortarParrafos(...nuevas);
    sacarMas(caja);
  });

/**
 * Una lista de datos con sus primeros renglones, y el que tenga a la persona escribiendo; los demás se hacen cuando los
 * pide, y si son muchos, por tandas. Contesta si algo cambió.
 */
export function ponerLista<T>(
  caja: HTMLElement,
  datos: readonly T[],
  como: ComoLista<T>,
  clave: string,
  cuantos = LOS_PRIMEROS,
): boolean {
  const otraVez = (sigueIgual: boolean) =>
    ponerLista(caja, datos, { ...como, sigueIgual }, clave, cuantos);
  const abierta = abiertasAqui.has(clave);
  const suya = saliendo.get(caja);
  if (suya) suya.pintar = () => otraVez(true);
  if (!abierta || (suya && suya.van >= datos.length)) saliendo.delete(caja);
  const hasta = abierta ? (saliendo.get(caja)?.van ?? datos.length) : cuantos;
  const seVen = datos.filter(
    (uno, i) => i < hasta || como.siempre?.(uno) || seEscribeEn(caja, como.clave(uno)),
  );
  const cambio = ponerFilas(caja, seVen, como);
  const sobran = datos.length - (abierta ? cuantos : seVen.length);
  botonVerMas(caja, clave, sobran, {
    pintar: () => otraVez(false),
    // Quien la abre para ir a uno de sus renglones lo busca enseguida: a él le salen todos.
    abrir(clic) {
      const conTodo = seAbreTodo();
      const van = caja.children.length + TANDA;
      if (clic.isTrusted || conTodo)
        saliendo.set(caja, { van, conTodo, pintar: () => otraVez(true) });
      otraVez(false);
      sacarMas(caja);
    },
  });
  return cambio;
}

interface AlPicar {
  pintar: () => unknown;
  abrir: (clic: MouseEvent) => unknown;
}

function botonVerMas(
  caja: HTMLElement,
  clave: string,
  sobran: number,
  { pintar, abrir }: AlPicar,
): void {
  const id = `ver-mas-${clave}`;
  const junto = caja.nextElementSibling;
  const anterior = junto?.id === id ? (junto as HTMLElement) : document.getElementById(id);
  if (sobran <= 0) {
    anterior?.remove();
    return;
  }
  const abierta = abiertasAqui.has(clave);
  const boton = anterior ?? nodo('button');
  boton.id = id;
  boton.className = `boton-texto press ${abierta ? 'ver-menos' : 'ver-mas'}`;
  ponerTexto(boton, abierta ? 'Ver menos' : `Ver ${conComas(sobran)} más`);
  boton.onclick = clic => {
    // Hace lo que dice, aunque mientras otro botón haya abierto o cerrado su lista.
    if (boton.classList.contains('ver-menos')) {
      abiertasAqui.delete(clave);
      pintar();
      alCambiarEn(caja);
      if (clic.isTrusted) regresarA(boton, lugaresVerMas.get(clave));
      lugaresVerMas.delete(clave);
      return;
    }
    // «Abrir todo» también pica aquí: entonces no hay un lugar al que regresar.
    lugaresVerMas.set(clave, clic.isTrusted ? lugarDe(boton) : null);
    abiertasAqui.add(clave);
    const antes = new Set([...caja.children].filter(fila => !(fila as HTMLElement).hidden));
    abrir(clic);
    // Los que salieron quedan antes del botón: con el teclado se sigue en el primero, y se ve.
    const nueva = [...caja.children].find(fila => !antes.has(fila)) as HTMLElement | undefined;
    if (clic.isTrusted && clic.detail === 0 && nueva) {
      enfocarEn(nueva);
      traerConSuFila(document.activeElement as HTMLElement);
    }
    cortarParrafos(caja.closest<HTMLElement>('.plegable-cuerpo') ?? caja);
  };
  if (junto === boton) return;
  if (caja.parentNode) caja.after(boton);
  // La lista todavía no está en su lugar: el botón llega en cuanto la pongan.
  else queueMicrotask(() => caja.after(boton));
}

/** Una carta larga al cliente se lee por partes; lo que se copia es siempre la carta entera. */
export function cortarCarta(carta: HTMLElement, clave: string): void {
  const listas = [...carta.children].filter(hijo => hijo.matches('ul, ol')) as HTMLElement[];
  for (const [i, lista] of listas.entries()) {
    for (const cosa of lista.querySelectorAll('li:not(:has(> .renglon-carta))')) {
      const renglon = nodo('span', 'renglon-carta');
      renglon.append(...[...cosa.childNodes].filter(n => !(n as Element).matches?.('ul, ol')));
      cosa.prepend(renglon);
    }
    verMas(lista, `${clave}-${i}`);
  }
  cortarParrafos(carta);
}
