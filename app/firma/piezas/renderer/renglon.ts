// El renglón de algo que decide el socio que firma: su título con su pastilla, lo que se lee y sus botones.
import { aDistancia } from '../../../cimientos/panel/renderer/a_distancia.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { quienAplica, soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { ponerOculto, renglonTitulo } from '../../../cimientos/piezas/renderer/comunes.ts';
import { ponerFilas } from '../../../cimientos/piezas/renderer/filas_vivas.ts';
import { boton, con, negritas, nodo, type Quiza } from '../../../cimientos/piezas/renderer/nodo.ts';
import { pastillas } from '../../../cimientos/piezas/renderer/senales/pastillas.ts';
import type { EnPalabras, Linea } from '../comun/firma.ts';
import { avisoSocio } from './aviso.ts';

/** Como se lee, también con dos puntos: sólo lo que trae etiqueta la lleva en negritas. */
export const nota = (linea: Linea): HTMLElement =>
  typeof linea === 'string'
    ? con(nodo('p', 'nota-papel'), linea)
    : con(nodo('p', 'nota-papel'), negritas(`${linea.etiqueta}:`), ` ${linea.texto}`);

/** Una línea de una tarjeta; sin etiqueta va sólo el texto. */
export const renglonContexto = ([etiqueta, texto]: readonly [string, string]): HTMLElement =>
  con(
    nodo('div', 'contexto-renglon'),
    etiqueta && negritas(`${etiqueta}:`),
    etiqueta && ' ',
    texto,
  );

const punto = ([etiqueta, texto]: readonly [string, string]) =>
  con(nodo('li', 'detalle'), negritas(`${etiqueta}:`), ` ${texto}`);

export const puntos = (pares: readonly (readonly [string, string])[]): Quiza<HTMLElement> =>
  pares.length > 0 && con(nodo('ul', 'puntos-firma'), ...pares.map(punto));

/** Una lista plegada en su tarjeta. */
export const listaPlegada = (
  titulo: string,
  pares: readonly (readonly [string, string])[],
): HTMLElement => con(nodo('details', 'lista-plegada'), nodo('summary', '', titulo), puntos(pares));

interface Partes extends EnPalabras {
  titulo: string;
  renglon: Quiza<string>;
  lista?: Quiza<HTMLElement>;
  aviso: Quiza<HTMLElement>;
}

/** Los botones los pone quien lo pinta, en la caja que recibe; una vacía no queda. */
export function renglonDelSocio(
  { titulo, pastilla, renglon, lista, lineas, aviso }: Partes,
  poner: (botones: HTMLElement, fila: HTMLElement) => void,
): HTMLElement {
  const fila = con(
    nodo('div', 'fila-lista fila-papel'),
    renglonTitulo(nodo('span', 'nombre-papel', titulo), pastilla && pastillas([pastilla])),
    renglon && nota(renglon),
    lista,
    ...lineas.map(nota),
    aviso,
  );
  const botones = nodo('div', 'bloque-botones');
  poner(botones, fila);
  return con(fila, botones.childElementCount > 0 && botones);
}

/** Lo demás de lo que depende lo que se lee en un renglón: quién mira y, en una copia, cómo va lo que decidió. */
export function deQuienMira(): unknown[] {
  const { quien, enLinea } = quienAplica() ?? {};
  return [
    yaCerrada(),
    visor?.correcciones?.yo?.personaId,
    quien,
    enLinea,
    soloVer?.socio,
    aDistancia.vez?.(),
  ];
}

/**
 * Lo pinta solo en su lugar, o lo esconde si no hay nada. El mismo sigue mientras diga lo mismo, y mientras alguien escriba
 * en él. `donde` es el de su aviso.
 */
export function ponerRenglon<T>(
  lugar: HTMLElement,
  dato: T | null | undefined,
  donde: string,
  fila: (dato: T) => HTMLElement,
): void {
  ponerOculto(lugar, !dato);
  const aviso = avisoSocio.en(donde) !== null && avisoSocio.vez();
  const suyo = dato ? [{ dato, de: [...deQuienMira(), aviso] }] : [];
  ponerFilas(lugar, suyo, { clave: () => donde, fila: ({ dato }) => fila(dato) });
}

/** El que decide algo: en una copia también se ve. */
export const botonDecide = (clase: 'boton-acento' | 'boton-vidrio', texto: string, f: () => void) =>
  boton(`${clase} a-distancia`, texto, f);

/** A quién le llega lo que se decide desde una copia. */
export const aQuienLeLlega = (): string => quienAplica()?.quien || 'la compu que la lleva';
