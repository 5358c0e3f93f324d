import assert from 'node:assert/strict';
import { test } from 'node:test';
import { ejemplo } from './ejemplo.ts';
import type { CompuDelTablero, SplitSuggestion, TeamBoardAnswer } from './registros.ts';
import { siglasDe } from './siglas.ts';
import { hora, paraElTablero } from './tablero.ts';

const AHORA = new Date(2026, 10, 5, 22, 0).getTime();
const COMO = { ahora: AHORA, version: '0.6.0' };
const ver = (dicho: TeamBoardAnswer | null, como = {}, sugerido: SplitSuggestion | null = null) =>
  paraElTablero(dicho, sugerido, null, { ...COMO, ...como });

test('las iniciales de una persona', () => {
  const casos = [
    ['Ángel de la Peña', 'AP'],
    ['Y. Óscar  Núñez (suplente)', 'ON'],
    ['Ana Bea Ce De Ele Fe Ge Hache I', 'ABCEFG'],
    ['', ''],
  ] as const;
  for (const [nombre, siglas] of casos) assert.equal(siglasDe(nombre), siglas, nombre);
});

test('cada persona con lo más que se sabe de su límite, y cada compu con lo que hace', () => {
  const compu = (suya: Partial<CompuDelTablero>): CompuDelTablero => ({
    compu_nombre: 'Una',
    persona_id: 'a',
    ...suya,
  });
  const cifras = (...semanas: (number | null)[]) =>
    ver({
      personas: [{ id: 'a', nombre: 'Ana' }],
      compus: semanas.map(semana => compu({ semana })),
    }).personas![0]!;
  assert.deepEqual(cifras(41, 22).cifras, [{ texto: 'Semana 41 %' }]);
  assert.deepEqual(cifras(75).cifras, [{ texto: 'Semana 75 %', tono: 'warn' }]);
  assert.deepEqual([cifras(89.6).sinLimite, cifras(90).sinLimite], [false, true]);
  assert.deepEqual(cifras(null).cifras, [{ texto: 'Sin dato de su límite' }]);
  assert.deepEqual(cifras().cifras, [{ texto: 'Todavía no conecta su compu' }]);

  const detalle = (ultimo: Date) =>
    ver({
      personas: [{ id: 'a', nombre: 'Ana' }],
      compus: [compu({ ultimo: ultimo.toISOString(), en_fila: 3 })],
    }).personas![0]!.compus[0]!.detalle;
  assert.equal(
    detalle(new Date(2026, 10, 5, 13, 5)),
    'Avisó por última vez a la 1:05 p. m. · 3 en su fila',
  );
  assert.match(detalle(new Date(2026, 10, 4, 21, 31)), /vez el 4 de noviembre a las 9:31 p\. m\./);
  assert.equal(hora('ayer', AHORA), '');
  const conUno = (en_linea: boolean) =>
    ver({
      personas: [{ id: 'a', nombre: 'Ana' }],
      compus: [compu({ en_linea, ultimo: new Date(2026, 10, 5, 18, 2).toISOString() })],
      apartados: [{ compu_nombre: 'Una', persona_id: 'a', estado: 'elaborando', papel: 'Caja' }],
    }).personas![0]!.compus[0]!.detalle;
  assert.deepEqual([true, false].map(conUno), [
    'Haciendo “Caja”',
    'Tenía “Caja” · Avisó por última vez a las 6:02 p. m.',
  ]);

  // De ésta, lo que corre ahora: el último aviso a la nube es de hace unos minutos.
  const { tablero, fila } = ejemplo(AHORA);
  const alAvisar = { ...tablero, apartados: [] };
  const [suya] = paraElTablero(alAvisar, null, fila, COMO).personas![0]!.compus;
  assert.match(suya!.detalle, /^Haciendo “Revisión de bancos” .* · 2 en su fila$/);
});

test('sin la nube, o con una que no contesta, se dice por qué y lo de esta compu sigue', () => {
  const { fila } = ejemplo(AHORA);
  const con = (dicho: TeamBoardAnswer | null) => paraElTablero(dicho, null, fila, COMO);
  assert.match(con(null).nota!, /^Esta compu trabaja sola/);
  const casos = [
    ['No se llegó.', 'sin_conexion', /revisa tu internet/],
    ['Se quitó tu acceso el 3 de mayo.', 'sin_acceso', /^Se quitó tu acceso el 3 de mayo\.$/],
    ['no se pudo leer', '', /^No se pudo leer el tablero: no se pudo leer\.$/],
    ['No se pudo: la nube tardó.', 'nube_tardo', /^No se pudo leer el tablero: la nube tardó\.$/],
  ] as const;
  for (const [error, por, dice] of casos) {
    const vista = con({ error, por });
    assert.match(vista.error!, dice);
    assert.equal(vista.estaCompu!.corriendo.length, 1);
  }
});

test('de una auditoría con dos años en la fila, cada papel dice de cuál es', () => {
  const de = (trabajo: string, ejercicio: string) => ({ papel: 'Bancos', trabajo, ejercicio });
  const fila = {
    corriendo: [de('/v/Añil', '2025'), de('/v/Norte', '2026')],
    esperan: [de('/v/Añil', '2026')],
  };
  const { corriendo, esperan } = paraElTablero(null, null, fila, COMO).estaCompu!;
  assert.deepEqual(
    [...corriendo, ...esperan],
    ['“Bancos” (Añil, 2025)', '“Bancos” (Norte)', '“Bancos” (Añil, 2026)'],
  );
});

test('la versión más nueva es la de la nube o, si no la dice, la más alta del equipo', () => {
  const { tablero } = ejemplo(AHORA);
  assert.match(
    ver(tablero).versiones!.texto,
    /^Se quedó en una versión de antes: Laptop de Julián/,
  );
  const alDia = { ...tablero, compus: tablero.compus!.slice(0, 2) };
  assert.match(ver(alDia).versiones!.texto, /^Todas las compus tienen la versión más nueva/);
  assert.match(ver(alDia, { sinInternet: true }).versiones!.texto, /no se sabe si ya salió otra/);
  const nueva = (como = {}) => ver(alDia, { ultima: '0.10.0', ...como }).versiones!.texto;
  assert.match(nueva(), /se instala sola al cerrar Varemo y volverlo a abrir\.$/);
  assert.match(nueva({ fijada: true }), /se instala sola al terminar la visita\.$/);
});

test('cada papel del reparto dice por qué, y sólo lo aprueba a quien le toca', () => {
  const { tablero, sugerido } = ejemplo(AHORA);
  const vista = ver(tablero, {}, sugerido);
  assert.deepEqual(
    vista.reparto!.map(({ porque }) => porque),
    [
      'del programa de trabajo',
      'va con lo demás de Efectivo en caja y bancos; le queda 59 % de su semana',
      'el programa decía JO: se quedó sin límite',
      'se quedó sin límite',
    ],
  );
  assert.deepEqual([vista.porRepartir, vista.puedeAprobar], [4, true]);
  assert.equal(ver(tablero, { soloAuxiliar: true }, sugerido).puedeAprobar, false);
  assert.equal(ver(tablero, {}, { ...sugerido, puede: false }).puedeAprobar, false);
  // Quien puede se lee entre quienes lo aprueban, aunque la nube sólo nombre al socio.
  const delSocio = { ...sugerido, aprueban: ['Sol Ibarra'] };
  const quien = (puede: boolean, soloAuxiliar = false) =>
    ver(tablero, { soloAuxiliar }, { ...delSocio, puede }).quienAprueba!;
  assert.match(quien(true), /: Sol Ibarra, Laura Medina\.$/);
  for (const suyo of [quien(false), quien(true, true)]) assert.match(suyo, /: Sol Ibarra\.$/);
  assert.equal(ver(tablero, {}, { error: 'No se pudo.' }).repartoError, 'No se pudo');
});
