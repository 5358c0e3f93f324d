// El orden de toda tarjeta: la pastilla en el renglón del título, el texto a todo lo ancho, la nota
// después del texto y los botones juntos al final.
import {
  caja,
  corto,
  crearSeVe,
  distintos,
  ESCONDIDO,
  encima,
  idDe,
  PLEGADO,
  px,
  renglonesDe,
  todos,
} from './visto.ts';

const TARJETAS = `.fila-lista:not(.fila-plegable), .fila-cuerpo, .version, .permiso,
  .persona-fila, .equipo-persona, .capacidad-fila, .fila-despacho, .papel, .respaldo-fila,
  .honorarios-fila, .agenda-fila, .semana-fila, .contra-dif, .fuente-aprobar, .lonuevo-lista > *`;
const CAJAS =
  '.bloque-botones, .botones-tarjeta, .pregunta-botones, .papel-derecha, .botones-pendiente, .aviso-botones, .pregunta-pie';
const JUNTO_A_LA_PASTILLA = 'button, .nota-papel, .detalle, .rubro-papel';
const TEXTOS = '.nota-papel, .detalle-trabaja, .hoy-papel, .detalle, p, dd';
const NO_NOTAS = '.chip, .pastillas, .mensaje-campo, .lleva';
const BOTONES_DE_OTROS = '.pregunta-quita, .pregunta-caja, .textos, .fila-cuerpo > p';
const NO_BOTONES =
  '.ver-mas-parrafo, .ver-menos-parrafo, .ver-norma, .boton-titulo, .ver-mas, .ver-menos';

/** Lo que dice un botón, y las cifras que llevan su propio renglón. */
const NO_ES_DEL_TITULO = 'button, .honorarios-cifras';
/** Lo que separa a una pastilla de su título, si su renglón no lo dice. */
const HUECO = 8;

type SeVe = (elemento: Element) => boolean;

function* pastilla(tarjeta: Element, titulo: Element | undefined, donde: string, seVe: SeVe) {
  const pastillas = todos('.chip', tarjeta).filter(p => seVe(p) && !p.closest(NO_ES_DEL_TITULO));
  const [suya] = pastillas;
  if (!titulo || !suya || pastillas.length > 1) return;
  const lugar = caja(suya);
  if (encima(lugar, caja(titulo)).y > 2 || lugar.top < caja(titulo).bottom - 2) return;
  // La que no cabe junto a un título largo va debajo.
  const renglon = renglonesDe(titulo).at(-1)!;
  const suRenglon = titulo.closest('.renglon-titulo') ?? tarjeta;
  const { paddingRight, columnGap } = getComputedStyle(suRenglon);
  const orilla = caja(suRenglon).right - px(paddingRight);
  const hueco = px(columnGap) || HUECO;
  if (renglonesDe(titulo).length > 1 || renglon.right + hueco + lugar.width > orilla) return;
  const acompanada = todos(JUNTO_A_LA_PASTILLA, tarjeta).some(
    e => seVe(e) && !e.contains(suya) && encima(caja(e), lugar).y > 2,
  );
  const que = acompanada ? 'la pastilla lejos del título' : 'la pastilla sola en su renglón';
  yield `${que}: «${corto(titulo, 40)}» (${corto(suya, 40)}, en ${donde})`;
}

function* apretado(tarjeta: Element, titulo: string, donde: string, seVe: SeVe) {
  const ancho = caja(tarjeta).width;
  for (const texto of todos(TEXTOS, tarjeta)) {
    if (!corto(texto, 40) || !seVe(texto)) continue;
    const suya = caja(texto);
    const renglones = Math.round(suya.height / (px(getComputedStyle(texto).lineHeight) || 20));
    if (renglones < 2 || suya.width >= 0.8 * (ancho - 28)) continue;
    const alLado = todos('.chip, button, .pastillas', tarjeta).some(
      e =>
        !e.contains(texto) &&
        !texto.contains(e) &&
        seVe(e) &&
        caja(e).left >= suya.right - 1 &&
        encima(caja(e), suya).y > 2,
    );
    if (alLado)
      yield `el texto apretado por lo de al lado: «${corto(texto, 40)}» (${Math.round((suya.width / ancho) * 100)} % de «${titulo}», en ${donde})`;
  }
}

function* notaEntreBotones(tarjeta: Element, titulo: string, donde: string, seVe: SeVe) {
  for (const botones of todos(CAJAS, tarjeta).filter(seVe)) {
    const nota = [...botones.children].find(
      hijo =>
        corto(hijo, 40) &&
        !hijo.matches(`button, ${NO_NOTAS}`) &&
        !hijo.querySelector('button') &&
        seVe(hijo),
    );
    if (nota)
      yield `una nota en medio de los botones: «${corto(nota, 40)}» (en «${titulo}», ${donde})`;
  }
}

function* separados(tarjeta: Element, titulo: string, donde: string, seVe: SeVe) {
  const botones = todos('button', tarjeta).filter(
    // Los de un renglón de adentro son de él.
    b =>
      !b.matches(NO_BOTONES) &&
      !b.closest(BOTONES_DE_OTROS) &&
      b.closest(TARJETAS) === tarjeta &&
      seVe(b),
  );
  const cajas = new Set(botones.map(b => b.closest(CAJAS) ?? b.parentElement));
  if (botones.length < 2 || cajas.size < 2) return;
  const alto = Math.min(...botones.map(b => caja(b).top));
  const bajo = Math.max(...botones.map(b => caja(b).bottom));
  const enMedio = todos('.nota-papel, .detalle-trabaja, .detalle, p', tarjeta).find(
    t =>
      corto(t, 40) &&
      !t.closest('button') &&
      caja(t).top > alto &&
      caja(t).bottom < bajo &&
      // El que tiene su botón al lado va con él.
      !botones.some(b => encima(caja(b), caja(t)).y > 2) &&
      seVe(t),
  );
  if (enMedio)
    yield `los botones separados por texto: «${corto(enMedio, 40)}» (en «${titulo}», ${donde})`;
}

/** Los botones van al final: debajo de ellos sólo queda lo que pregunta o contesta uno. */
function* antesDelTexto(tarjeta: Element, titulo: Element | undefined, donde: string, seVe: SeVe) {
  for (const botones of todos(CAJAS, tarjeta)) {
    if (botones.closest(TARJETAS) !== tarjeta || !seVe(botones) || !botones.querySelector('button'))
      continue;
    const suya = caja(botones);
    if (titulo && encima(suya, caja(titulo)).y > 2) continue;
    const despues = todos(TEXTOS, tarjeta).find(
      t =>
        corto(t, 40) &&
        t.closest(TARJETAS) === tarjeta &&
        !t.closest(`button, .mensaje-campo, .pregunta-quita, ${CAJAS}`) &&
        caja(t).top >= suya.bottom - 2 &&
        seVe(t),
    );
    if (despues)
      yield `los botones antes de su texto: «${corto(despues, 40)}» (en «${corto(titulo ?? tarjeta, 40)}», ${donde})`;
  }
}

export function orden(): string[] {
  const seVe = crearSeVe(`${ESCONDIDO}, ${PLEGADO}`);
  return distintos(
    todos(TARJETAS).flatMap(tarjeta => {
      const { width, height } = caja(tarjeta);
      if (width < 140 || height < 30 || !seVe(tarjeta)) return [];
      const titulo = todos('.nombre-papel, .boton-titulo, strong, b', tarjeta).find(seVe);
      const nombre = corto(titulo ?? tarjeta, 40);
      const donde = `#${idDe(tarjeta)}`;
      return [
        ...pastilla(tarjeta, titulo, donde, seVe),
        ...apretado(tarjeta, nombre, donde, seVe),
        ...notaEntreBotones(tarjeta, nombre, donde, seVe),
        ...separados(tarjeta, nombre, donde, seVe),
        ...antesDelTexto(tarjeta, titulo, donde, seVe),
      ];
    }),
  );
}
