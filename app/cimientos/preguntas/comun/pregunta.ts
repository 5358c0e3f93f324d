// La pregunta de cada acción, armada con lo que se sabe en ese momento: qué le llega al asistente,
// qué gasta y cómo se deshace.
import { HACE } from './acciones/acciones.ts';
import { QUITA } from './fijas.ts';
import { gastaDe } from './limite.ts';
import type { Accion, ActionQuestion, CostEstimate, LimitLeft, Renglon } from './registros.ts';
import { type Tanda, tanda } from './tanda.ts';

/** Lo que cualquier pregunta del asistente puede traer además de sus propios datos. */
export interface Momento {
  /** Lo que recibe el asistente, como lo dirá la burbuja del chat. */
  visible?: string | null;
  lleva?: CostEstimate | string | null;
  queda?: LimitLeft | null;
  /** La cuenta de Claude paga lo que usa. */
  porUso?: boolean;
  sinInternet?: boolean;
  /** La carpeta del cliente de esta auditoría es una copia bajada a esta compu. */
  copiaCliente?: boolean;
  /** Se ve la auditoría de ejemplo: ahí el asistente sólo explica. */
  deEjemplo?: boolean;
}

type Hace = typeof HACE;
type DatosDe<F extends (...datos: never[]) => Accion> =
  Parameters<F> extends [] ? unknown : NonNullable<Parameters<F>[0]>;

export type ClaveDePregunta = keyof Hace | keyof typeof QUITA;
/** Los datos que pide cada pregunta; sólo son obligatorios donde el texto no se puede armar sin ellos. */
export type DatosDePregunta<K extends ClaveDePregunta> = Momento &
  (K extends keyof Hace ? DatosDe<Hace[K]> : unknown);
export type ConDatos<K extends ClaveDePregunta> =
  Momento extends DatosDePregunta<K> ? [datos?: DatosDePregunta<K>] : [datos: DatosDePregunta<K>];

/** La pregunta de esa clave, o null si no hay. */
export function pregunta<K extends ClaveDePregunta>(
  clave: K,
  ...[datos]: ConDatos<K>
): ActionQuestion | null {
  if (!Object.hasOwn(HACE, clave))
    return Object.hasOwn(QUITA, clave) ? QUITA[clave as keyof typeof QUITA] : null;
  const armar = HACE[clave as keyof Hace] as (datos: object) => Accion;
  const accion = armar(datos ?? {});
  return {
    pregunta: accion.pregunta,
    texto: accion.texto,
    ...(accion.cosas && { cosas: accion.cosas }),
    boton: accion.boton,
    peligro: accion.peligro ?? false,
    renglones: renglonesDe(accion, datos ?? {}, clave === 'revisarNuevo'),
  };
}

const SIN_INTERNET = 'se manda en cuanto vuelva; mientras, no corre nada.';
const EN_LA_DE_EJEMPLO: Renglon[] = [
  {
    etiqueta: 'En la de ejemplo',
    texto: 'el asistente no cambia nada: te explica cómo lo haría en una tuya.',
  },
  { etiqueta: 'Gasta', texto: 'Muy poco de tu límite: contesta el modelo más chico de Claude.' },
];

function renglonesDe(accion: Accion, momento: Momento, bajaLoDelCliente: boolean): Renglon[] {
  const { asistente } = accion;
  if (asistente && momento.deEjemplo) return EN_LA_DE_EJEMPLO;
  const gasta = asistente ? gastaDe(momento.lleva, momento.queda, momento.porUso) : accion.gasta;
  const posibles: [etiqueta: string, texto: unknown][] = [
    [
      'La carpeta del cliente',
      bajaLoDelCliente &&
        momento.copiaCliente &&
        'es una copia en esta compu y no se pone al día sola. Si el cliente subió algo, bájala otra vez antes.',
    ],
    ['Sin internet', asistente && momento.sinInternet && SIN_INTERNET],
    ['Le llega al asistente', asistente && momento.visible],
    ['Gasta', gasta],
    ['Vuelta atrás', accion.vuelta],
  ];
  return losQueAplican(posibles);
}

const losQueAplican = (posibles: readonly [etiqueta: string, texto: unknown][]): Renglon[] =>
  posibles.flatMap(([etiqueta, texto]) =>
    typeof texto === 'string' && texto ? [{ etiqueta, texto }] : [],
  );

/** La pregunta de varios papeles de una vez; pregunta siempre, aunque sean pocos. */
export function preguntaTanda(
  datos: Tanda,
  {
    boton,
    visible,
    sinInternet,
    deEjemplo,
  }: { boton: string } & Pick<Momento, 'visible' | 'sinInternet' | 'deEjemplo'>,
): ActionQuestion {
  const { pregunta, son, texto } = tanda({ ...datos, siempre: true })!;
  const suya = { pregunta, boton, peligro: false };
  if (deEjemplo) return { ...suya, texto: son, renglones: EN_LA_DE_EJEMPLO };
  return {
    ...suya,
    texto,
    renglones: losQueAplican([
      ['Sin internet', sinInternet && SIN_INTERNET],
      ['Le llega al asistente', visible],
    ]),
  };
}
