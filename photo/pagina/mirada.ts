// Lo que nota cualquiera que mire la pantalla: un botón sin nombre, un texto cortado o fuera de su
// botón, cosas encimadas y frases que no están en español.
import type { Letra } from '../hallazgos.ts';
import { malDicho } from '../lengua.ts';
import { malArmadas } from './frases.ts';
import { piezas } from './piezas.ts';
import {
  AJENO,
  caja,
  corto,
  crearSeVe,
  distintos,
  ESCONDIDO,
  encima,
  hayTexto,
  limpio,
  PLEGADO,
  px,
  renglonesDe,
  textos,
  todos,
} from './visto.ts';

const BOTONES = 'button, [role="button"], a[href], input, select, textarea';
const CON_ORILLA = 'button, .chip, .pastilla, .cuenta';
/** Flotan sobre la plática a propósito. */
const FLOTAN = '#ir-abajo, .lanzador-chat';
/** Lo que se desvanece debajo de ella se lee al recorrer la plática. */
const SE_DESVANECE = 16;
const bajoLaFlecha = (de: Element, { bottom }: DOMRect): boolean => {
  const flecha = document.querySelector('#ir-abajo');
  return (
    flecha !== null &&
    flecha.checkVisibility() &&
    de.closest('#mensajes') !== null &&
    bottom > flecha.getBoundingClientRect().top - SE_DESVANECE
  );
};
const APAGADO = ':disabled, [aria-disabled="true"]';

/** Cómo se llama un control para quien no lo ve. */
function seLlama(control: HTMLElement): string {
  const rotulos = (control.getAttribute('aria-labelledby') ?? '').split(/\s+/).filter(Boolean);
  return limpio(
    [
      control.ariaLabel,
      ...rotulos.map(id => document.getElementById(id)?.textContent),
      ...[...((control as HTMLInputElement).labels ?? [])].map(l => l.textContent),
      control.matches('input, select, textarea') ? '' : control.textContent,
      control.title,
      control.getAttribute('placeholder'),
    ].join(' '),
  );
}

interface Borde {
  elemento: Element;
  x: boolean;
  y: boolean;
  /** Se puede desplazar para ver lo demás, a lo ancho y a lo alto. */
  ruedaX: boolean;
  ruedaY: boolean;
  puntos: boolean;
}

/** Quién puede cortar lo que hay en un elemento, de adentro hacia afuera. */
function crearBordes(): (elemento: Element) => Borde[] {
  const sabidos = new Map<Element, Borde[]>();
  return function bordes(elemento): Borde[] {
    const sabido = sabidos.get(elemento);
    if (sabido) return sabido;
    const estilo = getComputedStyle(elemento);
    const { overflowX, overflowY, position, textOverflow } = estilo;
    const [x, y] = [overflowX, overflowY].map(como => como !== 'visible') as [boolean, boolean];
    const [ruedaX, ruedaY] = [overflowX, overflowY].map(como => /auto|scroll/.test(como)) as [
      boolean,
      boolean,
    ];
    let padre = elemento.parentElement;
    if (position === 'fixed') padre = null;
    else if (position === 'absolute') padre = (elemento as HTMLElement).offsetParent as HTMLElement;
    const suyos = [
      ...(x || y ? [{ elemento, x, y, ruedaX, ruedaY, puntos: textOverflow === 'ellipsis' }] : []),
      ...(padre ? bordes(padre) : []),
    ];
    sabidos.set(elemento, suyos);
    return suyos;
  };
}

interface Visto {
  /** El elemento que lo pinta. */
  de: HTMLElement;
  caja: DOMRect;
  texto: Text | null;
  corte: 'cortado' | 'con puntos' | null;
  /** Algo que no lo esconde le pasa por encima. */
  debajo: boolean;
}

const esSolido = (elemento: Element): boolean => {
  const { backgroundColor, backgroundImage, backdropFilter } = getComputedStyle(elemento);
  const alfa = Number(/,\s*([\d.]+)\)$/.exec(backgroundColor.replace('rgb(', ''))?.[1] ?? 1);
  return (
    backgroundImage !== 'none' ||
    !['', 'none'].includes(backdropFilter) ||
    (backgroundColor !== 'rgba(0, 0, 0, 0)' && (backgroundColor.startsWith('rgb(') || alfa > 0.85))
  );
};

/** Contesta si algo esconde a propósito lo que tiene debajo: una hoja, un menú o un título pegado. */
function esconde(elemento: Element, debajo: Element): boolean {
  if (!esSolido(elemento)) return false;
  // Lo que va en su lugar de la página no tiene por qué taparle nada a lo de junto.
  for (let e: Element | null = elemento; e && !e.contains(debajo); e = e.parentElement)
    if (/absolute|fixed|sticky/.test(getComputedStyle(e).position)) return true;
  return false;
}

/** Lo que queda a la vista de una caja, o null si nada. */
function aLaVista(toda: DOMRect, de: HTMLElement, bordes: Borde[]): Omit<Visto, 'texto'> | null {
  let { left, top, right, bottom } = toda;
  let corte: Visto['corte'] = null;
  const cortar = (orilla: DOMRect, borde: Omit<Borde, 'elemento'>) => {
    const { x, y, ruedaX, ruedaY, puntos } = borde;
    const [ancho, alto] = [right - left, bottom - top];
    if (x) [left, right] = [Math.max(left, orilla.left), Math.min(right, orilla.right)];
    if (y) [top, bottom] = [Math.max(top, orilla.top), Math.min(bottom, orilla.bottom)];
    const falta =
      (!ruedaX && ancho - (right - left) > 1.5) || (!ruedaY && alto - (bottom - top) > 0.3 * alto);
    if (falta) corte ??= puntos ? 'con puntos' : 'cortado';
  };
  for (const borde of bordes) cortar(caja(borde.elemento), borde);
  cortar(new DOMRect(0, 0, innerWidth, innerHeight), {
    x: true,
    y: true,
    ruedaX: bordes.some(b => b.ruedaX),
    ruedaY: bordes.some(b => b.ruedaY),
    puntos: false,
  });
  if (right - left < 2 || bottom - top < 2) return null;
  const ahi = document.elementsFromPoint((left + right) / 2, (top + bottom) / 2);
  const lugar = ahi.findIndex(hay => de.contains(hay) || hay.contains(de));
  if (lugar < 0 || ahi.slice(0, lugar).some(e => esconde(e, de))) return null;
  const suya = new DOMRect(left, top, right - left, bottom - top);
  return { de, caja: suya, corte, debajo: lugar > 0 };
}

/** Lo que quedó entero más allá de donde se corta su caja o la ventana, sin manera de llegar a él. */
function noSeAlcanza(cual: DOMRect, bordes: Borde[]): boolean {
  const { left, top, right, width, height } = cual;
  const antesDe = (rueda: 'ruedaX' | 'ruedaY') => {
    const hasta = bordes.findIndex(b => b[rueda]);
    return bordes.slice(0, hasta < 0 ? bordes.length : hasta);
  };
  const fondos = antesDe('ruedaY').flatMap(({ elemento, y }) => (y ? [caja(elemento).bottom] : []));
  const seRecorre =
    bordes.some(b => b.ruedaY) || document.documentElement.scrollHeight > innerHeight;
  if (!seRecorre) fondos.push(innerHeight);
  const orillas = antesDe('ruedaX').flatMap(({ elemento, x, puntos }) =>
    x && !puntos ? [caja(elemento).right] : [],
  );
  if (!bordes.some(b => b.ruedaX)) orillas.push(innerWidth);
  return (
    width > 1 &&
    height > 1 &&
    (fondos.some(fondo => top >= fondo - 2) ||
      orillas.some(orilla => left >= orilla - 2) ||
      // A la izquierda de la página no se puede ir.
      (right <= 2 && !bordes.some(b => b.ruedaX)))
  );
}

/** Lo que va dentro de otro se pinta sobre él; un icono, no sobre las letras de junto. */
const esSuyo = (uno: Visto, otro: Visto): boolean =>
  uno.de.contains(otro.de) && !(uno.texto && otro.de.matches('.icono'));

/** Dos cosas se pintan una sobre otra; lo que pasa por debajo de una hoja o de un título pegado, no. */
function seEnciman(uno: Visto, otro: Visto): boolean {
  const { x, y } = encima(uno.caja, otro.caja);
  if (x <= 2 || y <= 3 || esSuyo(uno, otro) || esSuyo(otro, uno)) return false;
  const ahi = document.elementsFromPoint(
    Math.max(uno.caja.left, otro.caja.left) + x / 2,
    Math.max(uno.caja.top, otro.caja.top) + y / 2,
  );
  const lugar = ({ de }: Visto) => ahi.findIndex(e => de.contains(e));
  const [a, b] = [lugar(uno), lugar(otro)];
  if (a < 0 || b < 0) return false;
  const [arriba, abajo] = a < b ? [uno, otro] : [otro, uno];
  return !ahi.slice(0, Math.max(a, b)).some(e => !arriba.de.contains(e) && esconde(e, abajo.de));
}

function opacidad(elemento: Element | null): number {
  let total = 1;
  for (let e = elemento; e; e = e.parentElement) total *= Number(getComputedStyle(e).opacity);
  return total;
}

/** De los que dicen la frase, los más chicos; uno escondido no cuenta, ni quien sólo la dice por él. */
function* losMasChicos(
  dicen: readonly Element[],
  laDice: (elemento: Element) => boolean,
): Generator<Element> {
  for (const uno of dicen) {
    if (uno.matches(ESCONDIDO)) continue;
    const suyos = [...uno.children].filter(laDice);
    if (suyos.length > 0) yield* losMasChicos(suyos, laDice);
    else yield uno;
  }
}

/** Contesta si esa frase está a la vista, sin nada encima. */
export function seLeeAhi(frase: string): boolean {
  const seVe = crearSeVe(`${ESCONDIDO}, ${PLEGADO}`);
  const bordes = crearBordes();
  const laDice = (elemento: Element) => limpio(elemento.textContent).includes(frase);
  return [...losMasChicos([...document.body.children].filter(laDice), laDice)].some(
    elemento =>
      seVe(elemento) &&
      textos(elemento).some(texto =>
        renglonesDe(texto).some(
          c => aLaVista(c, texto.parentElement!, bordes(elemento))?.debajo === false,
        ),
      ),
  );
}

const SIN_LETRA = '[type="checkbox"], [type="radio"], [type="range"], [type="file"]';

interface Escrito {
  texto: string;
  /** El color con que se ve. */
  color: string;
  opacidad: number;
  cabe: boolean;
}

/** Lo que se lee dentro de un campo, que no es un texto de la página; null si no dice nada. */
function escritoEn(campo: HTMLElement): Escrito | null {
  if (!campo.matches('input, select, textarea') || campo.matches(SIN_LETRA)) return null;
  const { value, placeholder = '' } = campo as HTMLInputElement;
  const escogido = (campo as HTMLSelectElement).selectedOptions?.[0]?.text;
  const texto = limpio(escogido ?? (value || placeholder));
  if (!texto) return null;
  const suyo = getComputedStyle(campo);
  const { color, opacity, whiteSpace } = value ? suyo : getComputedStyle(campo, '::placeholder');
  // Lo que la persona escribe se recorre con el cursor; lo demás tiene que caber.
  let cabe = Boolean(value) && escogido === undefined;
  if (!cabe && campo.matches('textarea') && whiteSpace !== 'nowrap')
    cabe = campo.scrollHeight <= campo.clientHeight + 2;
  else if (!cabe) {
    const pincel = document.createElement('canvas').getContext('2d')!;
    pincel.font = suyo.font;
    const hueco = campo.clientWidth - px(suyo.paddingLeft) - px(suyo.paddingRight);
    cabe = pincel.measureText(texto).width <= hueco + 1;
  }
  return { texto: texto.slice(0, 44), color, opacidad: value ? 1 : Number(opacity), cabe };
}

const comoSeDice = (elemento: HTMLElement): string =>
  corto(elemento, 30) ||
  seLlama(elemento) ||
  `icono ${elemento.dataset.icono ?? elemento.localName}`;

export function mirada(): { malos: string[]; letras: Letra[] } {
  const malos: string[] = [];
  const seVe = crearSeVe(`${ESCONDIDO}, ${PLEGADO}`);
  const bordes = crearBordes();

  const botones = todos(BOTONES)
    .filter(seVe)
    .flatMap((boton): Visto[] => {
      const suyos = bordes(boton.parentElement!);
      if (noSeAlcanza(caja(boton), suyos))
        malos.push(`un botón al que no se llega: «${corto(boton, 30) || seLlama(boton)}»`);
      const visto = aLaVista(caja(boton), boton, suyos);
      return visto ? [{ ...visto, texto: null }] : [];
    });
  const escritas: Letra[] = [];
  for (const { de, caja: c, debajo, corte } of botones) {
    if (corte && !debajo && !hayTexto(de)) malos.push(`un botón cortado: «${seLlama(de)}»`);
    const escrito = debajo ? null : escritoEn(de);
    if (escrito && !escrito.cabe) malos.push(`un texto cortado: «${escrito.texto}»`);
    if (escrito && !de.matches(APAGADO))
      escritas.push({
        texto: escrito.texto,
        // Por dentro de su orilla.
        x: c.x + 4,
        y: c.y + 4,
        ancho: c.width - 8,
        alto: c.height - 8,
        color: escrito.color,
        opacidad: escrito.opacidad * opacidad(de),
      });
    const nombre = seLlama(de);
    if (!nombre) malos.push(`un botón sin nombre: ${de.id ? `#${de.id}` : `.${de.className}`}`);
    const mal = de.closest(AJENO) ? null : malDicho([de.ariaLabel, de.title].join('\n'));
    if (mal) malos.push(`${mal} (el nombre de un botón)`);
  }

  const renglones: (Visto & { toda: DOMRect })[] = [];
  for (const texto of textos()) {
    const de = texto.parentElement;
    if (!de || !seVe(de) || de.closest('svg, script, style')) continue;
    const suyos = renglonesDe(texto)
      .filter(c => c.width > 1 && c.height > 1)
      .flatMap(c => {
        const visto = aLaVista(c, de, bordes(de));
        return visto ? [{ ...visto, texto, toda: c }] : [];
      });
    renglones.push(...suyos);
    if (!suyos.some(s => !s.debajo)) continue;
    const dice = `«${limpio(texto.data).slice(0, 44)}»`;
    // Un nombre largo se acorta con puntos si completo sale al pasar el cursor.
    const corte =
      suyos.some(
        ({ corte }) => corte === 'cortado' || (corte === 'con puntos' && !de.closest('[title]')),
      ) ||
      (!de.closest('.cortado, [title]') &&
        renglonesDe(texto).some(c => noSeAlcanza(c, bordes(de))));
    if (corte) malos.push(`un texto cortado: ${dice}`);
    const orilla = de.closest(CON_ORILLA);
    const fuera = ({ toda }: { toda: DOMRect }) => {
      const c = caja(orilla!);
      return (
        toda.left < c.left - 1 ||
        toda.right > c.right + 1 ||
        toda.top < c.top - 3 ||
        toda.bottom > c.bottom + 3
      );
    };
    if (!corte && orilla && suyos.some(s => !s.corte && fuera(s)))
      malos.push(`un texto fuera de su botón: ${dice}`);
    const mal = de.closest(AJENO) ? null : malDicho(texto.data);
    if (mal) malos.push(mal);
  }
  const leidos = renglones.filter(({ debajo }) => !debajo).map(({ de }) => de);
  malos.push(...malArmadas(leidos), ...piezas(seVe));

  const iconos = todos('svg.icono').flatMap((icono): Visto[] => {
    const padre = icono.parentElement!;
    const visto = seVe(icono) && aLaVista(caja(icono), icono, bordes(padre));
    return visto ? [{ ...visto, texto: null }] : [];
  });
  const cosas = [...renglones, ...botones, ...iconos].filter(({ de }) => !de.closest(FLOTAN));
  for (const [i, uno] of cosas.entries())
    for (const otro of cosas.slice(i + 1))
      if ((!uno.texto || uno.texto !== otro.texto) && seEnciman(uno, otro))
        malos.push(`encimados: «${comoSeDice(uno.de)}» y «${comoSeDice(otro.de)}»`);

  const letras = renglones
    // De uno casi todo desplazado fuera de su hoja sólo se ve la orilla de la pastilla.
    .filter(
      ({ de, caja: c, toda, debajo }) =>
        !debajo && !bajoLaFlecha(de, c) && !de.closest(APAGADO) && c.height >= toda.height / 2,
    )
    .map(({ de, texto, caja: c }) => ({
      texto: limpio(texto!.data).slice(0, 44),
      x: c.x,
      y: c.y,
      ancho: c.width,
      alto: c.height,
      color: getComputedStyle(de).color,
      opacidad: opacidad(de),
    }))
    // Lo que sólo sale al pasar el cursor.
    .filter(letra => letra.opacidad > 0);
  const dibujados = iconos
    .filter(({ de, debajo, corte }) => !debajo && !corte && !de.closest(APAGADO))
    .map(
      ({ de, caja: c }): Letra => ({
        texto: comoSeDice(de),
        x: c.x,
        y: c.y,
        ancho: c.width,
        alto: c.height,
        color: getComputedStyle(de).stroke,
        opacidad: opacidad(de),
        esIcono: true,
      }),
    )
    .filter(icono => icono.opacidad > 0);
  return { malos: distintos(malos), letras: [...letras, ...escritas, ...dibujados] };
}
