// Las cajas donde se anota algo de la calidad del despacho, en su renglón o al final de su bloque; una a la vez.

import { llaveDe } from '../../../cimientos/piezas/comun/borradores.ts';
import { rotulo } from '../../../cimientos/piezas/renderer/campos/formas.ts';
import {
  type Opcion,
  opcionesSimples,
} from '../../../cimientos/piezas/renderer/campos/opciones.ts';
import { zonaQueDesplaza } from '../../../cimientos/piezas/renderer/desplazar.ts';
import { borradorSuelto } from '../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { con, nodo } from '../../../cimientos/piezas/renderer/nodo.ts';
import { comoDesplazar } from '../../../cimientos/piezas/renderer/pantalla.ts';
import type { PanelDePregunta } from '../../../cimientos/piezas/renderer/pregunta/panel.ts';
import {
  preguntaConCampo,
  preguntaEn,
} from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import type { ActionQuestion } from '../../../cimientos/preguntas/comun/registros.ts';
import { alDia, elegirPrincipal, pintarLoNuevo } from './marco.ts';
import { etiquetado } from './piezas.ts';

export interface Campo<V = unknown> {
  caja: HTMLElement;
  valor: () => V;
  sinContestar?: () => boolean;
  /** Lo que tiene ahora, y cómo se le regresa si se cerró sin guardar. */
  escrito: () => string;
  poner: (valor: string) => void;
  /** Por qué no alcanza lo escrito. */
  falta?: () => string | null;
  escribir?: () => void;
}

export const opcionesDe = <V extends string>(
  rotulos: Readonly<Partial<Record<V, string>>>,
): { valor: V; texto: string }[] =>
  (Object.keys(rotulos) as V[]).map(valor => ({ valor, texto: rotulos[valor]! }));

export const SI_NO = opcionesDe({ si: 'Sí', no: 'No' });

/** Con más letras, las opciones van en columnas: una suelta no se estira a todo lo ancho. */
const EN_UN_RENGLON = 50;
/** Con más opciones, se recorren en su caja, y la escogida va primero: lo que sigue queda a la vista. */
const A_LA_VISTA = 12;

/** Para que quepan, sean cuantas sean. */
export function acomodarOpciones(riel: HTMLElement, opciones: readonly { texto: string }[]): void {
  const letras = opciones.reduce((suma, { texto }) => suma + texto.length, 0);
  riel.classList.toggle('largas', letras > EN_UN_RENGLON);
  riel.classList.toggle('muchas', opciones.length > A_LA_VISTA);
}

interface DeOpciones {
  /** Lo que ya se sabe del punto, bajo su nombre. */
  dato?: { etiqueta: string; texto: string } | null;
  alCambiar?: () => void;
}

export function escoger<V extends string | number>(
  etiqueta: string,
  opciones: readonly (Omit<Opcion, 'valor'> & { valor: V })[],
  inicial: V | null,
  { dato, alCambiar }: DeOpciones = {},
): Campo<V> {
  const muchas = opciones.length > A_LA_VISTA;
  const esLaEscogida = ({ valor }: { valor: V }) => Number(valor === inicial);
  const enOrden = muchas
    ? opciones.toSorted((una, otra) => esLaEscogida(otra) - esLaEscogida(una))
    : opciones;
  const riel = opcionesSimples(etiqueta, enOrden, inicial, alCambiar, false);
  acomodarOpciones(riel, opciones);
  return {
    caja: con(
      nodo('div', 'calidad-campo'),
      rotulo(etiqueta),
      dato && etiquetado(dato.etiqueta, dato.texto),
      riel,
    ),
    // Sin contestar no se llega a leer.
    valor: () => riel.valor()!,
    sinContestar: () => riel.valor() === null,
    escrito: () => String(riel.valor() ?? ''),
    poner(valor) {
      const suya = [...riel.querySelectorAll('button')].find(una => una.dataset.valor === valor);
      if (suya?.ariaChecked !== 'true') suya?.click();
    },
  };
}

interface DeTexto {
  escrito?: string;
  alto?: number;
  minimo?: number;
  falta?: string;
  /** Sus renglones se quedan como se escribieron. */
  conRenglones?: boolean;
}

export function escribir(
  etiqueta: string,
  { escrito = '', alto = 3, minimo = 0, falta = '', conRenglones = false }: DeTexto = {},
): Campo<string> {
  const campo = nodo('textarea', 'campo porque-campo');
  campo.rows = alto;
  campo.placeholder = etiqueta;
  campo.ariaLabel = etiqueta;
  campo.value = escrito;
  const valor = () => (conRenglones ? campo.value : campo.value.replace(/\s+/g, ' ')).trim();
  // Con algo ya escrito, lo que se pide no se leería dentro.
  const arriba = rotulo(etiqueta);
  arriba.hidden = !escrito;
  return {
    caja: con(nodo('div', 'calidad-campo'), arriba, campo),
    valor,
    escrito: () => campo.value,
    poner(dicho) {
      campo.value = dicho;
      arriba.hidden = !dicho;
    },
    falta: () => (valor().length < minimo ? falta || 'Escribe un poco más.' : null),
    escribir: () => campo.focus(),
  };
}

function loQueFalta(campos: readonly Campo[]): string | null {
  const seVen = campos.filter(({ caja }) => !caja.hidden);
  const puntos = seVen.filter(uno => uno.sinContestar?.()).length;
  if (puntos > 0)
    return puntos === 1 ? 'Falta contestar un punto.' : `Faltan ${puntos} puntos por contestar.`;
  const corto = seVen.find(uno => uno.falta?.());
  corto?.escribir?.();
  return corto?.falta?.() ?? null;
}

type Borrador = ReturnType<typeof borradorSuelto>;

/** Lo escrito y no guardado en esa caja, de esa persona y ese despacho: en esta compu puede entrar otra cuenta. */
function borradorDe(lugar: HTMLElement, pregunta: string): Borrador {
  const { yo, gente } = alDia();
  const [bloque, renglon] = ['bloque', 'id'].map(
    cual => lugar.closest<HTMLElement>(`[data-${cual}]`)?.dataset[cual],
  );
  return borradorSuelto(
    llaveDe('calidad', JSON.stringify([gente[0], yo, bloque, renglon, pregunta])),
  );
}

interface Escrito {
  /** Lo que tenía cada campo antes de escribir. */
  sobre: string;
  dice: readonly string[];
}

function leerEscrito(borrador: Borrador): Escrito | null {
  try {
    return JSON.parse(borrador.leer() || 'null');
  } catch {
    return null;
  }
}

/** Una opción que se picó y nada más no es algo escrito; las de una lista larga, sí. */
function recordar(
  forma: HTMLElement,
  borrador: Borrador,
  { campos, esLista, cambiaLoGuardado }: Caja,
) {
  const loQueDice = () => campos.map(campo => campo.escrito());
  const [sobre, antes] = [JSON.stringify(loQueDice()), leerEscrito(borrador)];
  if (antes && (!cambiaLoGuardado || antes.sobre === sobre)) {
    // Lo que la persona no tocó llega como se sugiere hoy; de una lista larga vale todo lo contestado.
    const sugerido: readonly string[] = esLista ? [] : JSON.parse(antes.sobre);
    for (const [i, campo] of campos.entries())
      if (antes.dice[i] !== sugerido[i]) campo.poner(antes.dice[i] ?? '');
  }
  const anotar = () => borrador.guardar(JSON.stringify({ sobre, dice: loQueDice() }));
  forma.addEventListener('input', anotar);
  forma.addEventListener('click', ({ target }) => {
    const escogio = (target as Element).closest('[role="radio"]');
    if (escogio && (esLista || borrador.leer())) anotar();
  });
}

export type FormaDeCaja = HTMLFormElement & {
  cerrarla: () => void;
  pie: HTMLElement;
  actuar: HTMLButtonElement;
};

interface Caja extends ActionQuestion {
  campos: readonly Campo[];
  alGuardar: () => unknown;
  /** La que se abre sola, sin que la persona la acabe de pedir, no cierra lo que ya se escribe. */
  conLasDemas?: boolean;
  /** Una lista larga: también lo que sólo se escogió sigue ahí. */
  esLista?: boolean;
  /** Empieza con lo ya guardado: si desde entonces alguien guardó otra cosa, lo escrito no va ahí. */
  cambiaLoGuardado?: boolean;
}

export function abrirCaja(lugar: HTMLElement, suya: Caja): FormaDeCaja {
  const { campos, alGuardar, conLasDemas = false, ...q } = suya;
  if (!conLasDemas)
    for (const otra of lugar
      .closest('.parte-hoja')!
      .querySelectorAll<PanelDePregunta>('.pregunta-quita'))
      otra.cerrarPregunta?.();
  const forma = nodo('form', 'calidad-caja');
  lugar.append(forma);
  const borrador = borradorDe(lugar, q.pregunta);
  const panel = preguntaConCampo(
    forma,
    q,
    { partes: campos.map(({ caja }) => caja), falta: () => loQueFalta(campos) },
    async () => {
      await alGuardar();
      borrador.quitar();
    },
    {
      reemplaza: lugar.querySelector<HTMLElement>(':scope > .botones-tarjeta'),
      alCerrar() {
        forma.remove();
        elegirPrincipal();
      },
    },
  )!;
  recordar(forma, borrador, suya);
  const pie = panel.querySelector<HTMLElement>('.hoja-acciones')!;
  pie.classList.add('pregunta-pie');
  const actuar = pie.querySelector<HTMLButtonElement>('.boton-acento')!;
  forma.addEventListener('submit', envio => {
    envio.preventDefault();
    actuar.click();
  });
  elegirPrincipal();
  panel
    .querySelector<HTMLElement>('textarea, [role="radio"][tabindex="0"]')
    ?.focus({ preventScroll: true });
  // Con su renglón, si cabe: ahí dice de qué es. Una que no cabe se lee desde el principio.
  const alto = zonaQueDesplaza(lugar)?.clientHeight ?? 0;
  (lugar.offsetHeight <= alto ? lugar : forma).scrollIntoView({
    block: forma.offsetHeight <= alto ? 'nearest' : 'start',
    behavior: comoDesplazar(),
  });
  // Lo que falta se lee junto a los botones.
  const mensaje = panel.querySelector('.mensaje-campo')!;
  const aLaVista = () => mensaje.textContent && pie.scrollIntoView({ block: 'nearest' });
  new MutationObserver(aLaVista).observe(mensaje, { childList: true });
  return Object.assign(forma, { cerrarla: () => panel.cerrarPregunta!(), pie, actuar });
}

export function preguntarAqui(
  lugar: HTMLElement,
  q: ActionQuestion,
  alSi: () => unknown,
  reemplaza: HTMLElement | null = lugar.querySelector<HTMLElement>(':scope > .botones-tarjeta'),
): PanelDePregunta | null {
  const alCerrar = () => {
    elegirPrincipal();
    // Después de lo que se abre en su lugar.
    setTimeout(pintarLoNuevo);
  };
  const panel = preguntaEn(lugar, q, alSi, { reemplaza, alCerrar });
  elegirPrincipal();
  return panel;
}
