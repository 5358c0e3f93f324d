// En la pantalla ningún párrafo pasa de cinco renglones y ninguna lista larga se queda escrita con
// comas. Un párrafo se parte sólo donde acaba una oración; cada pedazo recuerda con qué seguía al
// anterior, y lo que se copia sale siempre de como se escribió.

import { subrayarLoNuevo } from '../../../../cimientos/glosario/renderer/glosario.ts';
import { $, con, nodo } from '../../../../cimientos/piezas/renderer/nodo.ts';
import { conEtiqueta } from '../../../../cimientos/texto/comun/etiquetas.ts';
import {
  type ListaLarga,
  listaLarga,
  partir,
  renglonesEnteros,
  TOPE,
  tituloDe,
} from '../../../../cimientos/texto/comun/parrafos.ts';
import { enLinea, type OpcionesDePintar } from './linea.ts';

export const RENGLONES_MAX = 5;
/** Unos cinco renglones del chat más angosto. */
const TOPE_TARJETA = 160;
const PASADAS = 3;
/** Más de lo que cabe en cinco renglones del chat más ancho: se parte sin ponerlo entero en la página. */
export const NUNCA_CABE = 2000;
/** Un renglón no siempre se llena: cada pasada corta un poco antes. */
const HOLGURA = 0.12;
const LIMITE_MINIMO = 40;

function parrafoDe(markdown: string, opciones: OpcionesDePintar, clase = ''): HTMLElement {
  const parrafo = nodo('p', clase);
  parrafo.dataset.md = markdown;
  parrafo.append(...enLinea(conEtiqueta(markdown), opciones));
  return parrafo;
}

/** Una lista larga, cerrada bajo su título y cuántas cosas trae. */
export function listaPlegada(
  lista: ListaLarga,
  opciones: OpcionesDePintar = {},
): HTMLDetailsElement {
  const plegada = nodo('details', 'lista-larga');
  const titulo = con(nodo('summary'), con(nodo('span'), ...enLinea(tituloDe(lista))));
  const cuerpo = nodo('div', 'lista-larga-cuerpo');
  for (const { titulo: nombre, cosas } of lista.grupos) {
    if (nombre) {
      const deEste = enLinea(`${nombre} · ${cosas.length}`);
      cuerpo.append(con(nodo('p', 'lista-grupo'), ...deEste));
    }
    const puntos = cosas.map(cosa => con(nodo('li'), ...enLinea(cosa, opciones)));
    cuerpo.append(con(nodo('ul'), ...puntos));
  }
  return con(plegada, titulo, cuerpo);
}

/** Anota con qué seguía cada pedazo al anterior; el primero hereda lo que decía el párrafo entero. */
function seguidos(pedazos: HTMLElement[], con: string, entero?: HTMLElement): HTMLElement[] {
  pedazos.forEach((pedazo, i) => {
    const sigue = i === 0 ? entero?.dataset.sigue : con;
    if (pedazo.matches('p') && sigue !== undefined) pedazo.dataset.sigue ??= sigue;
  });
  return pedazos;
}

/** Lo que sale de un párrafo de un solo renglón escrito. */
export function parrafoCorto(
  texto: string,
  opciones: OpcionesDePintar = {},
  clase = '',
): HTMLElement[] {
  const lista = listaLarga(texto);
  if (!lista) {
    const pedazos = texto.length > NUNCA_CABE ? partir(texto) : [texto];
    return seguidos(
      pedazos.map(pedazo => parrafoDe(pedazo, opciones, clase)),
      ' ',
    );
  }
  return [
    ...(lista.antes ? [parrafoDe(lista.antes, opciones, clase)] : []),
    listaPlegada(lista, opciones),
    // Puede traer otra: «Del cliente: …. Del equipo: …».
    ...(lista.despues ? parrafoCorto(lista.despues, opciones, clase) : []),
  ];
}

/** Un párrafo por cada renglón escrito; los que siguen una oración se quedan con el anterior. */
export const parrafosDe = (
  renglones: readonly string[],
  opciones: OpcionesDePintar = {},
  entero?: HTMLElement,
): HTMLElement[] =>
  seguidos(
    renglonesEnteros(renglones).flatMap(otro => parrafoCorto(otro, opciones, entero?.className)),
    '\n',
    entero,
  );

/** Cuántos renglones ocupa en pantalla, o null si no se puede medir. */
export function renglonesDe(elemento: Element): number | null {
  const { height } = elemento.getBoundingClientRect();
  const renglon = Number.parseFloat(getComputedStyle(elemento).lineHeight);
  return height > 0 && renglon > 0 ? Math.round(height / renglon) : null;
}

const cabe = (renglones: number | null, largo: number) =>
  renglones === null ? largo <= TOPE : renglones <= RENGLONES_MAX;

const sinMedir = (raices: readonly Element[], dato: string): HTMLElement[] =>
  raices.flatMap(raiz => [
    ...raiz.querySelectorAll<HTMLElement>(`p[data-${dato}]:not([data-partido])`),
  ]);

function renglonesEscritos(parrafo: HTMLElement): string[] {
  try {
    return JSON.parse(parrafo.dataset.renglones!);
  } catch {
    return [];
  }
}

/** Los párrafos en que se reparten los renglones escritos de uno largo. */
function porRenglones(parrafo: HTMLElement, renglones: number | null, opciones: OpcionesDePintar) {
  const escritos = renglonesEscritos(parrafo);
  if (escritos.length === 0 || cabe(renglones, escritos.join(' ').length)) return null;
  return parrafosDe(escritos, opciones, parrafo);
}

/** Los pedazos de oraciones enteras en que se parte un párrafo largo. */
function porOraciones(
  parrafo: HTMLElement,
  renglones: number | null,
  opciones: OpcionesDePintar,
  pasada: number,
) {
  const markdown = parrafo.dataset.md!;
  if (cabe(renglones, markdown.length)) return null;
  const porRenglon = markdown.length / (renglones ?? 1);
  const limite = renglones
    ? Math.max(LIMITE_MINIMO, Math.floor(porRenglon * RENGLONES_MAX * (1 - HOLGURA * pasada)))
    : TOPE;
  const pedazos = partir(markdown, limite);
  if (pedazos.length < 2) return null;
  return seguidos(
    pedazos.map(pedazo => parrafoDe(pedazo, opciones, parrafo.className)),
    ' ',
    parrafo,
  );
}

/** Parte los párrafos largos que haya dentro de unas cajas ya pintadas. */
export function partirMedidos(
  raices: readonly Element[],
  opciones: OpcionesDePintar = {},
  glosarioOtraVez = false,
): void {
  const agregados: HTMLElement[] = [];
  // Se miden todos antes de escribir: así la página se acomoda una vez, no una por párrafo.
  const repasar = (
    parrafos: readonly HTMLElement[],
    partes: (parrafo: HTMLElement, renglones: number | null) => HTMLElement[] | null,
  ) => {
    const medidos = parrafos.map(parrafo => [parrafo, renglonesDe(parrafo)] as const);
    let partio = false;
    for (const [parrafo, renglones] of medidos) {
      parrafo.dataset.partido = '1';
      const nuevos = partes(parrafo, renglones);
      if (!nuevos) continue;
      parrafo.replaceWith(...nuevos);
      agregados.push(...nuevos);
      partio = true;
    }
    return partio;
  };

  repasar(sinMedir(raices, 'renglones'), (parrafo, renglones) =>
    porRenglones(parrafo, renglones, opciones),
  );
  for (let pasada = 0; pasada < PASADAS; pasada++) {
    const partio = repasar(sinMedir(raices, 'md'), (parrafo, renglones) =>
      porOraciones(parrafo, renglones, opciones, pasada),
    );
    if (!partio) break;
  }
  for (const parrafo of sinMedir(raices, 'md')) parrafo.dataset.partido = '1';
  if (!glosarioOtraVez) return;
  const suyas = new Set(agregados.map(nuevo => nuevo.closest('.burbuja.suya')));
  for (const burbuja of suyas) if (burbuja) subrayarLoNuevo(burbuja);
}

/** Mide otra vez todo el chat: hay menos ancho, o la letra es más grande. */
export function volverAPartir(): void {
  const mensajes = $('#mensajes')!;
  for (const parrafo of mensajes.querySelectorAll<HTMLElement>(
    '.burbuja :is(p[data-md], p[data-renglones])',
  ))
    delete parrafo.dataset.partido;
  partirMedidos([mensajes], {}, true);
}

const SE_QUEDA_QUIETO = 250;

/** El chat se mide otra vez cuando su ancho deja de cambiar, y al volver a verse si algo le llegó: escondido no se mide. */
export function vigilarAncho(): void {
  const mensajes = $('#mensajes')!;
  // Preguntarlo aquí acomodaría toda la página antes de tiempo: lo dice el primer aviso.
  let ancho = 0;
  let reloj: ReturnType<typeof setTimeout> | undefined;
  const burbujas = mensajes.getElementsByClassName('burbuja');
  const ultima = () => burbujas.item(burbujas.length - 1);
  /** La última al esconderse; nada mientras se ve. */
  let tenia: Element | null | undefined;
  new ResizeObserver(() => {
    const nuevo = mensajes.clientWidth;
    if (!nuevo) {
      tenia = ultima();
      return;
    }
    const llego = tenia !== undefined && tenia !== ultima();
    tenia = undefined;
    if (nuevo === ancho) {
      if (llego) volverAPartir();
      return;
    }
    ancho = nuevo;
    clearTimeout(reloj);
    reloj = setTimeout(volverAPartir, SE_QUEDA_QUIETO);
  }).observe(mensajes);
}

/** El texto de una tarjeta, partido desde que se arma: por sus renglones escritos y por su largo. */
export const textoDeTarjeta = (texto: string, opciones: OpcionesDePintar = {}): Node[] =>
  renglonesConAlgo(texto).flatMap((renglon, i) => {
    const suyos = renglonDeTarjeta(renglon, opciones);
    return i === 0 ? suyos : [siguiente(suyos)];
  });

export const renglonesConAlgo = (texto: string): string[] =>
  texto.split('\n').filter(renglon => renglon.trim());

function renglonDeTarjeta(texto: string, opciones: OpcionesDePintar): Node[] {
  const lista = listaLarga(texto);
  if (!lista) {
    const [primero = texto, ...resto] = partir(texto, TOPE_TARJETA);
    const pedazos = resto.length > 0 ? [primero, ...resto] : [texto];
    return pedazos.flatMap((pedazo, i) =>
      i === 0 ? enLinea(pedazo, opciones) : [siguiente(enLinea(pedazo, opciones))],
    );
  }
  const { antes, titulo, despues } = lista;
  const plegada = listaPlegada(lista, opciones);
  const inicio = Math.max(0, texto.indexOf(titulo, antes.length));
  const fin = despues ? texto.lastIndexOf(despues) : texto.length;
  plegada.dataset.copia = texto.slice(inicio, fin).trim();
  return [
    ...(antes ? renglonDeTarjeta(antes, opciones) : []),
    plegada,
    ...(despues ? [siguiente(renglonDeTarjeta(despues, opciones))] : []),
  ];
}

const siguiente = (nodos: readonly Node[]): HTMLElement =>
  con(nodo('span', 'parrafo-siguiente'), ...nodos);
