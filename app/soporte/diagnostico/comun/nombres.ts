// Los nombres que ningún renglón puede llevar: los de las auditorías de esta compu, y los de la persona.

import { esRegistro, textos } from '../../../cimientos/nucleo/comun/formas.ts';
import { LARGO } from '../../../cimientos/nucleo/comun/limpiar.ts';
import { forma } from '../../../cimientos/nucleo/comun/nombres.ts';
import type { DeEstaCuenta, DeUnaAuditoria } from './registros.ts';

/** Sin acentos ni mayúsculas. */
const plano = (texto: string) =>
  texto
    .normalize('NFD')
    .replace(/[\u0300-\u036f]/g, '')
    .toLowerCase();

/** Además, sus palabras separadas por un espacio: «S.A._de-C.V.» es «s a de c v». */
const enPalabras = (texto: string) =>
  plano(texto)
    .replace(/[^\p{L}\p{N}]+/gu, ' ')
    .trim();

/** El nombre sin su tipo de sociedad, vaya o no después de una coma. */
function sinTipo(nombre: string): string {
  const partes = nombre.split(/\s+/);
  const suya = forma(nombre);
  const hasta = partes.findIndex((_, i) => forma(partes.slice(0, i + 1).join(' ')) === suya);
  return partes.slice(0, hasta + 1).join(' ') || nombre;
}

const EN_LA_FICHA = /^\|[\s*]*(?:Razón social|RFC|Domicilio)\b[^|\n]*\|([^|\n]*)/gmu;
const NOMBRE_CORTO = /\s*\("([^"]*)"\)/g;

/** También quien dejó de firmarla a medio año. */
const losQueFirman = (ejercicios: unknown): unknown[] =>
  Object.values(esRegistro(ejercicios) ? ejercicios : {})
    .flatMap(uno => (esRegistro(uno) ? [uno.socio_firma, uno.firmaron].flat() : []))
    .map(socio => esRegistro(socio) && socio.nombre);

/** Como los dice cada alta y la ficha de su empresa. */
export function nombresDe(auditorias: readonly DeUnaAuditoria[]): string[] {
  const hallados: unknown[] = [];
  const deEmpresa = (nombre: unknown) => {
    if (typeof nombre !== 'string') return;
    hallados.push(nombre, nombre.split(',')[0], sinTipo(nombre.trim()));
  };
  for (const { alta, fichas } of auditorias) {
    if (!alta) continue;
    deEmpresa(alta.empresa);
    for (const nombre of [alta.identidad, ...textos(alta.se_llamo)]) deEmpresa(nombre);
    for (const { nombre, texto } of fichas) {
      for (const [, celda = ''] of texto.normalize('NFC').matchAll(EN_LA_FICHA)) {
        deEmpresa(celda.replace(NOMBRE_CORTO, ''));
        for (const [, corto] of celda.matchAll(NOMBRE_CORTO)) deEmpresa(corto);
      }
      deEmpresa(nombre.replace(/^EMPRESA_/i, '').replace(/\.md$/i, ''));
    }
    const despacho = esRegistro(alta.despacho) ? alta.despacho : {};
    const personas = [despacho.equipo, despacho.encargado, ...losQueFirman(alta.ejercicios)];
    for (const persona of textos(personas.flat()))
      hallados.push(persona, persona.trim().split(/\s+/).slice(0, 2).join(' '));
    for (const nombre of [despacho.nombre].flat()) deEmpresa(nombre);
  }
  const nombres = hallados.flatMap(uno => (typeof uno === 'string' ? [uno.trim()] : []));
  return [...new Set(nombres)].filter(uno => uno.length >= 3);
}

/** Lo menos que dice algo de un nombre que se cortó; al final de un renglón lleno se cree a menos. */
const PEDAZO = 8;
const PEDAZO_AL_CORTE = 3;

/** Con menos letras, sus palabras pegadas se forman por casualidad adentro de otra. */
const PEGADO = 10;

/** Las palabras de un nombre, juntas, desde cualquiera de ellas: «Comercial del Añil» es también «delanil». */
function pegados(nombre: string): string[] {
  const palabras = nombre.split(' ');
  return palabras
    .map((_, i) => palabras.slice(i).join(''))
    .filter((uno, i) => uno.length >= PEGADO && palabras.length - i > 1);
}

/** Si un renglón nombra a alguno, como se escriba: entero, pegado o cortado al final. */
export function candado(nombres: readonly string[]): (texto: string) => boolean {
  const suyos = [...new Set(nombres.map(enPalabras))].filter(uno => uno.length >= 3);
  const enteros = suyos.flatMap(uno => [` ${uno} `, ` ${uno.replaceAll(' ', '')} `]);
  const juntos = suyos.flatMap(pegados);
  const largo = Math.max(0, ...suyos.map(uno => uno.length));
  return texto => {
    const dicho = ` ${enPalabras(texto)} `;
    if (enteros.some(uno => dicho.includes(uno))) return true;
    const junto = dicho.replaceAll(' ', '');
    if (juntos.some(uno => junto.includes(uno))) return true;
    const minimo = texto.length >= LARGO ? PEDAZO_AL_CORTE : PEDAZO;
    const palabras = dicho.trim().split(' ');
    // La última palabra de una frase con su punto no se cortó, y en minúsculas es de cualquiera: la que acaba
    // en «tu despacho.» no habla de «Despacho Peña», ni la de «el servicio.», de «Servicios del Sur».
    const deCualquiera = /(?:^|\s)[^\s\p{Lu}]+[^.]\.$/u.test(texto);
    const seCorto = (final: string, n: number) => (uno: string) =>
      uno.startsWith(final) && !(deCualquiera && n === 1);
    for (let n = 1; n <= palabras.length; n++) {
      const final = palabras.slice(-n).join(' ');
      if (final.length >= largo) return false;
      if (final.length >= minimo && suyos.some(seCorto(final, n))) return true;
    }
    return false;
  };
}

/** Nombres de cuenta que no son de nadie; «varemo» está en casi todos los renglones. */
const COMUNES = new Set(
  'varemo root admin administrator administrador user usuario ubuntu windows linux'.split(' '),
);

/** Cómo se llama en Linux la cuenta de Windows: la misma regla con que se crea al preparar la compu. */
export function usuarioLinux(nombre: string): string {
  const letras = plano(nombre).replace(/[^a-z0-9_-]/g, '');
  const suyo = /^[a-z_]/.test(letras) ? letras : `c${letras}`;
  return suyo.length < 2 || suyo === 'root' ? 'varemo' : suyo.slice(0, 31);
}

export type Privado = readonly [patron: RegExp, enSuLugar: string, nombre: string];

/** Los nombres de la cuenta y de la compu, cada uno con lo que se lee en su lugar. */
export function privados({
  usuario = '',
  linux = '',
  compu = '',
}: Partial<DeEstaCuenta>): Privado[] {
  const vistos = new Set(COMUNES);
  const candidatos = [
    [usuario, '«usuario»'],
    [linux || usuarioLinux(usuario), '«usuario»'],
    // Una Mac dice «MacBook-de-Laura.local», y sus programas a veces no dicen lo del final.
    [compu.split('.')[0]!, '«compu»'],
  ] as const;
  return candidatos.flatMap(([dicho, enSuLugar]): Privado[] => {
    const nombre = dicho.trim();
    if (nombre.length < 2 || vistos.has(plano(nombre))) return [];
    vistos.add(plano(nombre));
    const literal = nombre.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&');
    const patron = new RegExp(`(?<![\\p{L}\\p{N}_-])${literal}(?![\\p{L}\\p{N}_-])`, 'giu');
    return [[patron, enSuLugar, nombre]];
  });
}
