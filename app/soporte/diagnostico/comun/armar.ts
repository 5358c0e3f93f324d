// Armar un diagnóstico: sólo lo que se espera, limpio, y sin ningún renglón que pueda ser de un cliente.
import {
  type ComoSeLimpia,
  LARGO,
  limpiarEntero,
} from '../../../cimientos/nucleo/comun/limpiar.ts';
import { CAMPOS, origenDe, TOPE } from './campos.ts';
import { candado, type Privado, privados } from './nombres.ts';
import type { Diagnostic, DiagnosticInput } from './registros.ts';

/** Corta un renglón, y nunca a la mitad de un nombre que se iba a tapar o de un símbolo. */
function cortar(texto: string, lista: readonly Privado[]): string {
  const partidos = lista.flatMap(([patron]) =>
    Array.from(texto.matchAll(patron), ({ index, 0: nombre }) =>
      index < LARGO && index + nombre.length > LARGO ? index : LARGO,
    ),
  );
  return texto.slice(0, Math.min(LARGO, ...partidos)).replace(/[\ud800-\udbff]$/, '');
}

const tapar = (texto: string, lista: readonly Privado[]) =>
  lista.reduce((dicho, [patron, enSuLugar]) => dicho.replace(patron, enSuLugar), texto);

export const limpiar = (
  texto: unknown,
  lista: readonly Privado[] = [],
  como: ComoSeLimpia = {},
): string => tapar(cortar(limpiarEntero(texto, como), lista), lista);

/** Una cifra, un RFC, una CURP o una cuenta: de quién sea no importa. Lo que mide un archivo no es un importe. */
const DE_CLIENTE = new RegExp(
  [
    /\$\s?\d[\d,]*\d/,
    /(?<![\d.,])\d{1,3}(?:,\d{3})+(?:\.\d+)?(?!\d|[.,]\d|\s?(?:[kmgt]?i?b|bytes)\b)/,
    // Como los escribe un programa: 4250000.0 y 35000.5. La hora de una computadora también es un número largo.
    /(?<![\w.,:/]|\S-)(?!1[67]\d{8}\.)\d{4,}\.\d+(?!\d|[.,]\d|\s?(?:[kmgt]?i?b|bytes|m?s)\b)/,
    // Tampoco es de nadie el código con que falló algo de Windows: -2147024891.
    /(?<![\w.,:/]|\S-)(?!20\d\d(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\d|3[01])\b|1[67]\d{8}(?:\d{3})?\b|(?<=-)214\d{7}\b)\d{7,}(?![\w.:-]|\s?(?:[kmgt]?i?b|bytes|m?s)\b)/,
    /(?<![\d.,])\d{1,3}(?:(?: \d{3})+\.\d\d|(?:\.\d{3})+,\d\d)(?!\d)/,
    // Así empieza también el nombre de lo que se le manda al SAT: NIS030226JK4202612BN.zip.
    /(?<![\p{L}\d])[a-zñ&]{3,4}\d\d(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\d|3[01])(?:[a-z\d]{3}|[hmx][a-z]{5}[a-z\d]\d)(?:(?=20\d{4}[a-z]{2})|(?![\p{L}\d]))/u,
  ]
    .map(({ source }) => source)
    .join('|'),
  'iu',
);

/** Como lo escribe un programa que no sabe de acentos: «A\u00f1il», «A\xf1il» o «A%C3%B1il». */
function sinClaves(texto: string): string {
  const letra = (_: string, una?: string, otra?: string) =>
    String.fromCharCode(Number.parseInt(una ?? otra ?? '', 16));
  return texto
    .replace(/\\u([\da-f]{4})|\\x([\da-f]{2})/gi, letra)
    .replace(/(?:%[\da-f]{2})+/gi, clave => {
      try {
        return decodeURIComponent(clave);
      } catch {
        return clave;
      }
    });
}

const EMPIEZA = /^== .* ==$/;

/** La última vez que se preparó Linux. De una muy larga, cómo empezó y su final, que es donde falló. */
export function ultimaCorrida(texto: string, tope = TOPE.preparar): string[] {
  const renglones = texto
    .replaceAll('\r', '')
    .split('\n')
    .filter(uno => uno.trim());
  const desde = renglones.findLastIndex(uno => EMPIEZA.test(uno.trim()));
  const suya = renglones.slice(Math.max(0, desde));
  return suya.length > tope ? [suya[0]!, ...suya.slice(1 - tope)] : suya;
}

export interface Armado {
  diagnostico: Diagnostic;
  /** Los renglones y datos que se quitaron por poder ser de un cliente. */
  quitados: number;
}

export function armar(de: Partial<DiagnosticInput> = {}): Armado {
  const lista = privados(de.cuenta ?? {});
  const nombra = candado(de.nombres ?? []);
  let quitados = 0;

  const limpio = (texto: unknown, comillas: ComoSeLimpia['comillas']): string => {
    // Se revisa antes de cortarlo: la mitad de un nombre ya no se reconoce.
    const entero = limpiarEntero(texto, { comillas });
    if (!entero) return '';
    const esDeAlguien = [entero, sinClaves(entero)].some(
      uno => nombra(uno) || DE_CLIENTE.test(uno),
    );
    if (!esDeAlguien) return tapar(cortar(entero, lista), lista);
    quitados += 1;
    return '';
  };
  const renglones = (
    suyos: readonly string[] = [],
    tope: number,
    comillas: ComoSeLimpia['comillas'],
  ) => suyos.slice(-tope).flatMap(uno => limpio(uno, comillas) || []);

  const falla = limpio(de.falla, false);
  const datos = Object.keys(CAMPOS).flatMap(campo => {
    const valor = limpio(de.datos?.[campo], true);
    return valor ? [[campo, valor]] : [];
  });
  const preparar = renglones(ultimaCorrida(de.preparar ?? ''), TOPE.preparar, true);
  const app = renglones(de.app, TOPE.app, true);
  // Los corchetes del instalador de la Mac son números de proceso, y parecerían cifras.
  const delInstalador = de.shipit?.map(uno => uno.replace(/\[\d+:\d+\]/g, ''));
  const deProgramas = {
    actualizador: renglones(de.actualizador, TOPE.actualizador, false),
    shipit: renglones(delInstalador, TOPE.shipit, false),
    corrida: renglones(de.corrida, TOPE.corrida, 'suyas'),
  };
  return {
    diagnostico: {
      origen: origenDe(de.origen),
      ...(falla && { falla }),
      datos: Object.fromEntries(datos),
      preparar,
      app,
      ...Object.fromEntries(Object.entries(deProgramas).filter(([, suyos]) => suyos.length > 0)),
    },
    quitados,
  };
}
