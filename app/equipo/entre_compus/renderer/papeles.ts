// Los papeles del panel con los que llevan las otras compus, y lo que de ellos se le pide a la que los tiene.

import { llavePapel, type Papel } from '../../../cimientos/panel/comun/avance.ts';
import { yaCerrada } from '../../../cimientos/panel/renderer/cerrada.ts';
import { soloVer } from '../../../cimientos/panel/renderer/copia.ts';
import { auxiliarEnEquipo } from '../../../cimientos/panel/renderer/en_equipo.ts';
import { laQueSeVe, miNombre, soyYo } from '../../../cimientos/panel/renderer/en_esta.ts';
import { noCorre } from '../../../cimientos/panel/renderer/encargo.ts';
import { visor } from '../../../cimientos/panel/renderer/visor.ts';
import { mudarBorrador } from '../../../cimientos/piezas/renderer/hojas/borradores.ts';
import { boton } from '../../../cimientos/piezas/renderer/nodo.ts';
import { conPregunta } from '../../../cimientos/piezas/renderer/pregunta/pregunta.ts';
import { conMayuscula } from '../../../cimientos/texto/comun/fecha.ts';
import {
  llevaCorregirlo,
  llevaDe,
  llevaDeInstruir,
  llevaHacerlo,
} from '../../../fila/tablero/renderer/lleva.ts';
import {
  conLoQueParece,
  conLosDeOtras,
  losQueCedieron,
  type PapelConEquipo,
  type PapelEnOtra,
  type PorHacerEnOtra,
  papelesDeOtras,
  porHacerEn,
  tambienLoHicieron,
} from '../comun/papeles.ts';
import { CON_PALABRAS, faltaDecir, preguntaPapel } from '../comun/pedir.ts';
import { lista } from '../comun/quien.ts';
import { contestarConPalabras, llaveDeEscrito } from './escribir.ts';
import { esperaDeEquipo, responderDeEquipo } from './responder.ts';

const como = () => ({
  auxiliar: auxiliarEnEquipo(),
  firma: visor?.correcciones?.decide?.puede === true,
  cerrada: yaCerrada(),
  noCorre,
});

export const losDeOtras = (): PapelEnOtra[] => papelesDeOtras(esperaDeEquipo(), como());

/** Los de esta compu y, en su lugar o al final, los que lleva otra. */
export const papelesConEquipo = (): readonly PapelConEquipo[] =>
  conLoQueParece(conLosDeOtras(visor?.avance?.papeles ?? [], losDeOtras()), visor?.pareceDeOtras);

/** Como se revisan, en su lista y uno tras otro: los de esta compu y, al final, los que lleva otra. */
export function enOrdenDeRevisar(): readonly PapelConEquipo[] {
  const todos = papelesConEquipo();
  return [...todos.filter(({ suyo }) => !suyo), ...todos.filter(({ suyo }) => suyo)];
}

/** La compu del que ya escogió el equipo, si escogió, y si es éste. */
function laEscogida({ nombre, rubro, suyo }: PapelConEquipo) {
  const escogidos = Object.values(visor?.avance?.se_queda ?? {});
  const este = llavePapel(rubro, nombre);
  const compu = escogidos.find(uno => llavePapel(uno.rubro, uno.nombre) === este)?.compu;
  const suya = suyo ? suyo.deOtra.compu : esperaDeEquipo()?.compu;
  return { escogida: compu, esEste: compu !== undefined && compu === suya };
}

/** Las demás compus que también lo hicieron, las que ya no cuentan porque el equipo se quedó con otro, y con cuál. */
export const quienMasLoHizo = (papel: PapelConEquipo) => ({
  otros: tambienLoHicieron(esperaDeEquipo(), papel, papel.suyo?.deOtra.compu, como()),
  cedieron: losQueCedieron(esperaDeEquipo(), papel),
  ...laEscogida(papel),
});

/** Los de las demás compus entre los que el equipo todavía no escoge. Lo ya aprobado no se quita escogiendo otro. */
export function porEscoger(papel: PapelConEquipo): PapelEnOtra[] {
  if (soloVer || auxiliarEnEquipo() || yaCerrada() || papel.hecho_aqui) return [];
  const { otros, escogida } = quienMasLoHizo(papel);
  const yaSeSabe = escogida || [papel, ...otros].some(({ estado }) => estado === 'revisado');
  return yaSeSabe ? [] : otros;
}

/** Antes que nada se escoge uno: cada uno se abre donde se escoge, y ninguno se revisa. */
export const faltaEscoger = (papel: PapelConEquipo): boolean => porEscoger(papel).length > 0;

/** Los que ya se aprobaron, también en las otras compus. */
export function cuantosAprobados(): number {
  const deOtras = lista(esperaDeEquipo()?.compus).flatMap(({ papeles }) => lista(papeles));
  const aprobados = [...papelesConEquipo(), ...deOtras].filter(
    ({ estado }) => estado === 'revisado',
  );
  return new Set(aprobados.map(({ rubro, nombre }) => llavePapel(rubro, nombre))).size;
}

/** De los que llevan las otras compus, los que esperan algo de quien dirige la auditoría. */
export function cuantosMeTocan(): { corregir: number; revisar: number } {
  const suyos = papelesConEquipo().flatMap(({ suyo }) => (suyo && !noCorre(suyo) ? suyo : []));
  return {
    corregir: suyos.filter(({ estado, soloVer }) => estado === 'por_corregir' && !soloVer).length,
    revisar: suyos.filter(({ puedo }) => puedo.aprobar).length,
  };
}

/** El que le tocó a otra persona y su compu todavía no empieza. */
export const porHacerDe = (persona: string | undefined, papel: Papel): PorHacerEnOtra | null =>
  porHacerEn(esperaDeEquipo(), persona, papel, como());

const LLEVA: Readonly<Record<string, typeof llevaDe>> = {
  corregir: llevaCorregirlo,
  hacer: llevaHacerlo,
  instruir: llevaDeInstruir,
  llego: llevaDe,
  aclarar: llevaDe,
  mejorar: llevaDe,
};

/** Lo que lleva, dicho de la persona de esa compu; sin medirlo no se dice nada. */
function llevaEnOtra(p: PapelEnOtra | PorHacerEnOtra, eleccion: string): string | null {
  const lleva = LLEVA[eleccion]?.(p);
  return lleva?.medido ? conMayuscula(lleva.texto.replace('de tu semana', 'de su semana')) : null;
}

const loQueSeDice = (p: PapelEnOtra | PorHacerEnOtra, eleccion: string) => ({
  lleva: llevaEnOtra(p, eleccion),
  suya: miNombre() !== '' && soyYo(p.deOtra.persona),
});

interface Pedido {
  clase?: string;
  /** El archivo que parece ser lo que le falta. */
  archivo?: string;
  texto?: string;
}

/** Pregunta antes y se lo pide a la compu que lo tiene. */
export function botonDeOtra(
  p: PapelEnOtra | PorHacerEnOtra,
  eleccion: string,
  rotulo: string,
  { clase = 'boton-acento', archivo, texto = '' }: Pedido = {},
): HTMLElement {
  return conPregunta(boton(clase, rotulo), `papel-equipo:${p.llave}:${eleccion}`, () => {
    const trabajo = laQueSeVe();
    return {
      q: preguntaPapel(p, eleccion, { ...loQueSeDice(p, eleccion), archivo }),
      alSi: () => responderDeEquipo(p, { eleccion, texto }, trabajo),
    };
  });
}

/** Lo que se pide con palabras: se escriben ahí mismo, en lugar de `botones`; `borrador`, la llave de lo que ya se escribió. */
export function pedirConPalabras(
  p: PapelEnOtra,
  eleccion: keyof typeof CON_PALABRAS,
  botones: HTMLElement,
  borrador: string | null = null,
): void {
  const q = {
    ...preguntaPapel(p, eleccion, loQueSeDice(p, eleccion)),
    campo: CON_PALABRAS[eleccion].campo,
    falta: (escrito: string) => faltaDecir(eleccion, escrito),
  };
  mudarBorrador(borrador, llaveDeEscrito(p, eleccion));
  contestarConPalabras(p, eleccion, q, botones);
}

export function botonConCaja(
  p: PapelEnOtra,
  eleccion: keyof typeof CON_PALABRAS,
  rotulo: string,
): HTMLElement {
  const suyo: HTMLButtonElement = boton('boton-vidrio', rotulo, () =>
    pedirConPalabras(p, eleccion, suyo.parentElement!),
  );
  return suyo;
}
