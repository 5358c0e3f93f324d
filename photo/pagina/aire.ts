// El aire de la página: interlineado, hueco entre párrafos, nada justificado, nada encimado y nada
// fuera de su tarjeta.
import {
  caja,
  corto,
  crearSeVe,
  distintos,
  encima,
  hayTexto,
  PLEGADO,
  px,
  renglonesDe,
  textos,
  todos,
} from './visto.ts';

const APARTE = '.rubro, .lanzador-chat, #ir-abajo, .oculto, [aria-hidden="true"], .sky';
const CORRIDOS = `.burbuja p:not(.titulo), .nota-cuerpo p:not(.titulo), .burbuja li, .nota-cuerpo li,
  p.nota, .nota-papel, .detalle-trabaja, .hoy-papel, .pregunta-detalle > *, .mensaje-campo,
  .cliente-carta p, .glosario-lista dd, .pendiente-detalle dd, .permiso li, .entrada,
  .aviso-rutina p, .termino-que`;
const TARJETAS = `.fila-lista, .pregunta, .pregunta-botones, .burbuja, .leyes-bloque, .aviso-rutina, .permiso,
  .pendiente-detalle, .tarjeta, .alta-carpeta, .hoja-cabeza, .cliente-carta, .tarjeta-avance,
  .tarjeta-ahora, .rutina-panel, .leyes-opcion, .persona-fila, .equipo-persona, .honorarios-fila,
  .glosario-lista > div, .lonuevo-lista > *, .preparar-tarjeta, .plegable-boton, .parte-titulo,
  .nota-cuerpo`;

type SeVe = (elemento: Element) => boolean;

function* interlineado(medidos: HTMLElement[]) {
  for (const texto of medidos) {
    const { lineHeight, fontSize } = getComputedStyle(texto);
    const razon = px(lineHeight) / px(fontSize);
    if (!(razon >= 1.49))
      yield `interlineado ${Number.isNaN(razon) ? lineHeight : razon.toFixed(2)}: «${corto(texto, 40)}»`;
  }
}

function* entreParrafos(seVe: SeVe) {
  for (const cuerpo of todos('.burbuja, .nota-cuerpo').filter(seVe)) {
    const suyos = todos(':scope > p:not(.titulo)', cuerpo).filter(seVe);
    for (const [i, parrafo] of suyos.entries()) {
      const previo = suyos[i - 1];
      if (!previo || parrafo.previousElementSibling !== previo) continue;
      const hueco = caja(parrafo).top - caja(previo).bottom;
      if (hueco < 0.75 * px(getComputedStyle(parrafo).fontSize) - 1)
        yield `entre párrafos ${Number(hueco.toFixed(1))} px: «${corto(parrafo, 40)}»`;
    }
  }
}

function* justificados(seVe: SeVe) {
  // Preguntar por el estilo de lo escondido lo calcula, y es casi toda la página.
  for (const elemento of todos('body *').filter(seVe))
    if (getComputedStyle(elemento).textAlign === 'justify')
      yield `justificado: «${corto(elemento, 40)}»`;
}

const seDesplaza = (elemento: Element): boolean => {
  const { overflowX, overflowY } = getComputedStyle(elemento);
  return /auto|scroll/.test(`${overflowX} ${overflowY}`);
};

interface Renglon {
  caja: DOMRect;
  texto: Text;
  padre: HTMLElement;
  libre: boolean;
}

/** En Windows la caja de la letra es más alta que su renglón y se enciman sin que se vea. */
function recortada(letra: DOMRect, padre: Element): DOMRect {
  const sobra = letra.height - px(getComputedStyle(padre).lineHeight);
  if (!document.body.matches('.win') || !(sobra > 0)) return letra;
  return new DOMRect(letra.x, letra.y + sobra / 2, letra.width, letra.height - sobra);
}

/** Lo que una lista que se recorre deja ver de un renglón: lo demás está debajo de su orilla. */
function aLaVista(letra: DOMRect, rueda: DOMRect | null): DOMRect {
  if (!rueda) return letra;
  const arriba = Math.max(letra.top, rueda.top);
  const alto = Math.max(0, Math.min(letra.bottom, rueda.bottom) - arriba);
  return new DOMRect(letra.x, arriba, letra.width, alto);
}

function renglones(tarjeta: HTMLElement, seVe: SeVe): Renglon[] {
  const todaLibre = seDesplaza(tarjeta);
  return textos(tarjeta).flatMap(texto => {
    const padre = texto.parentElement;
    if (!padre || padre.closest(TARJETAS) !== tarjeta || padre.closest(APARTE) || !seVe(padre))
      return [];
    let libre = todaLibre;
    let rueda: DOMRect | null = null;
    let hasta = Number.POSITIVE_INFINITY;
    for (let e: Element | null = padre; e && e !== tarjeta; e = e.parentElement) {
      const { textOverflow, webkitLineClamp } = getComputedStyle(e);
      if (textOverflow === 'ellipsis') return [];
      // Los renglones que esconde un texto cortado no se enciman con lo que le sigue.
      if (webkitLineClamp !== 'none') hasta = caja(e).bottom - 1;
      if (!seDesplaza(e)) continue;
      libre = true;
      rueda ??= caja(e);
    }
    return renglonesDe(texto)
      .filter(c => c.width > 0.5 && c.height > 0.5 && c.top < hasta)
      .map(c => ({ caja: aLaVista(recortada(c, padre), rueda), texto, padre, libre }));
  });
}

function* enSuTarjeta(tarjeta: HTMLElement, seVe: SeVe) {
  const marco = caja(tarjeta);
  const suyos = renglones(tarjeta, seVe);
  for (const { caja: c, padre, libre } of suyos)
    if (
      !libre &&
      (c.left < marco.left - 1 ||
        c.right > marco.right + 1 ||
        c.top < marco.top - 1 ||
        c.bottom > marco.bottom + 1)
    )
      yield `fuera de su tarjeta: «${corto(padre, 40)}»`;
  for (const [i, uno] of suyos.entries())
    for (const otro of suyos.slice(i + 1)) {
      if (uno.texto === otro.texto) continue;
      const { x, y } = encima(uno.caja, otro.caja);
      if (x > 1.5 && y > 2)
        yield `encimado: «${corto(uno.padre, 40)}» y «${corto(otro.padre, 40)}»`;
    }
}

export function aire(): { textos: number; tarjetas: number; malos: string[] } {
  const seVe = crearSeVe(PLEGADO);
  const medidos = todos(CORRIDOS).filter(t => hayTexto(t) && !t.closest(APARTE) && seVe(t));
  const tarjetas = todos(TARJETAS).filter(t => {
    const { width, height } = caja(t);
    return width >= 2 && height >= 2 && !t.closest(APARTE) && seVe(t);
  });
  return {
    textos: medidos.length,
    tarjetas: tarjetas.length,
    malos: distintos([
      ...interlineado(medidos),
      ...entreParrafos(seVe),
      ...justificados(seVe),
      ...tarjetas.flatMap(t => [...enSuTarjeta(t, seVe)]),
    ]),
  };
}
