/*
 * Checks how an auditoría's chat is noted, read, pruned and handed on to a new session, against
 * real files in throwaway folders. An entry passes through anotar, which cleans it and queues its
 * line; leer then shows it from memory, and releer waits for the disk before fetching it again.
 * That lets the tests compare what is seen before and after a save. Several tests put a directory
 * where a file belongs, which makes saving fail. Times are passed in explicitly, so expiry never
 * depends on the real clock.
 */
import assert from 'node:assert/strict';
import { appendFileSync, mkdirSync, readFileSync, rmSync, statSync } from 'node:fs';
import { join } from 'node:path';
import { beforeEach, test } from 'node:test';
import { asentado, poner, sinGuardar } from '../../../../cimientos/carpetas/principal/cuadernos.ts';
import { carpetaPasajera } from '../../../../cimientos/nucleo/principal/archivos.ts';
import type { EntradaDeChat, SavedChatLine } from '../../comun/registros.ts';
import { anotar, contexto, leer, leFalta, MES, podar, ruta, traer } from './guardado.ts';

const AHORA = Date.parse('2026-10-27T21:05:00Z');
let trabajo = '';
// traer has to come before leer or podar, so each test starts with its folder's chat already
// fetched, here an empty one.
beforeEach(async () => {
  trabajo = carpetaPasajera();
  mkdirSync(join(trabajo, '_control'));
  await traer(trabajo, AHORA);
});
/** Espera a que lo dicho esté en el disco y lo lee de ahí. */
const releer = async () => {
  const seGuardo = await asentado(join(trabajo, '_control'));
  await traer(trabajo, AHORA);
  return seGuardo;
};

/**
 * Counts the physical lines of the file, which can be more than leer shows: repeated cards and
 * expired lines stay there until podar runs.
 */
const renglones = () => readFileSync(ruta(trabajo), 'utf8').split('\n').filter(Boolean);
const decir = (texto: string, ahora = AHORA) => anotar(trabajo, { quien: 'persona', texto }, ahora);
const textos = (ahora = AHORA) =>
  leer(trabajo, ahora).map(linea => (linea.quien === 'tarjeta' ? linea.id : linea.texto));

test('cada entrada se guarda limpia y se lee igual; lo que no es entrada no se guarda', async () => {
  const largo = 'ñ'.repeat(25_000);
  // Each pair holds an entry and the fields expected besides t and quien; null means it is
  // refused. '/casa/' leaves no file name and disappears, an empty adjuntos is not written, and
  // Q1234567 has seven digits where six are the limit.
  const casos: [EntradaDeChat, object | null][] = [
    [{ quien: 'persona', texto: `  ${largo} ` }, { texto: `${largo.slice(0, 20_000)}…` }],
    [
      { quien: 'persona', texto: 'Van', adjuntos: ['C:\\Docs\\a.pdf', '/casa/b.pdf', '/casa/'] },
      { texto: 'Van', adjuntos: ['a.pdf', 'b.pdf'] },
    ],
    [{ quien: 'asistente', texto: 'dos\nrenglones', adjuntos: [] }, { texto: 'dos\nrenglones' }],
    [{ quien: 'tarjeta', id: 'Q12' }, { id: 'Q12' }],
    [{ quien: 'tarjeta', id: 'Q1234567' }, null],
    [{ quien: 'persona', texto: ' \n ' }, null],
    [{ quien: 'otro', texto: 'hola' } as never, null],
  ];
  const esperadas: SavedChatLine[] = [];
  for (const [entrada, queda] of casos) {
    const linea = queda && {
      t: new Date(AHORA).toISOString(),
      quien: entrada.quien,
      ...queda,
    };
    assert.deepEqual(anotar(trabajo, entrada, AHORA), linea);
    if (linea) esperadas.push(linea as SavedChatLine);
  }
  assert.deepEqual(leer(trabajo, AHORA), esperadas);
  await releer();
  assert.deepEqual(leer(trabajo, AHORA), esperadas);
  assert.equal(podar(trabajo, AHORA), 0);
});

test('se ve el último mes, cada tarjeta una vez y a lo más 400 entradas; podar deja eso mismo', async () => {
  // One millisecond past the month, so it expires; "hace 31", exactly MES old, is still within it.
  decir('viejo', AHORA - MES - 1);
  const dias = Array.from({ length: 31 }, (_, i) => 31 - i);
  for (const dia of dias) decir(`hace ${dia}`, AHORA - (dia * MES) / 31);
  for (const id of ['Q1', 'Q2', 'Q1']) anotar(trabajo, { quien: 'tarjeta', id }, AHORA);
  await releer();
  // Neither line can be shown: the first fails to parse, and "ayer" parses to NaN, which vencio
  // counts as expired.
  appendFileSync(ruta(trabajo), 'esto no es JSON\n{"t":"ayer","quien":"persona","texto":"x"}\n');
  await releer();
  decir('último');
  const quedan = [...dias.map(dia => `hace ${dia}`), 'Q1', 'Q2', 'último'];
  assert.deepEqual(textos(), quedan);
  assert.equal(podar(trabajo, AHORA), 4);
  await releer();
  assert.deepEqual([textos(), renglones().length], [quedan, 34]);
  const antes = statSync(ruta(trabajo)).ino;
  assert.equal(podar(trabajo, AHORA), 0);
  await releer();
  assert.equal(statSync(ruta(trabajo)).ino, antes, 'si nada sobra, no se reescribe');

  // Más que un trozo de lectura, con letras de varios bytes en sus orillas.
  for (let i = 0; i < 450; i++) decir(`${i} ${'ñ€😀'.repeat(300)}`);
  // Each message takes over 2,700 bytes, so 450 of them pass 1.2 MB. The first 512 KiB hold fewer
  // than 400 entries, and traer must go back for a larger piece.
  await releer();
  assert.equal(textos().length, 400);
  // The newest 400 of 450 remain, so the first one seen is number 50.
  assert.ok(textos().every((texto, i) => texto === `${i + 50} ${'ñ€😀'.repeat(300)}`));
  assert.ok(podar(trabajo, AHORA) > 0);
  await releer();
  assert.equal(renglones().length, 400);
});

test('con el reloj adelantado no se borra lo del último mes, tampoco después de platicar así', async () => {
  // The clock runs ahead about 22 days, then 62. Judged by plain age, much or all of the chat
  // would look expired.
  for (const meses of [0.7, 2]) {
    const suya = carpetaPasajera();
    mkdirSync(join(suya, '_control'));
    const adelantado = AHORA + meses * MES;
    const dice = (texto: string, cuando: number) =>
      anotar(suya, { quien: 'persona', texto }, cuando);
    await traer(suya, AHORA);
    for (let dia = 30; dia > 0; dia--) dice(`hace ${dia}`, AHORA - (dia * MES) / 31);
    // delMes counts at most one day between neighbouring lines: one for the jump from the wrong
    // clock plus 29 between messages makes 30, under the 31 allowed.
    assert.equal(podar(suya, adelantado), 0);
    dice('hola', adelantado);
    assert.equal(podar(suya, adelantado + 1), 0);
    // Thirty days plus "hola". Its time lies in the future, so its age is negative and it does not
    // count as expired.
    assert.equal(leer(suya, AHORA).length, 31);
    assert.equal(await asentado(join(suya, '_control')), true);
  }
});

test('un renglón que quedó a medias no se lleva al que sigue, y se sabe que falta', async () => {
  decir('uno');
  await releer();
  assert.equal(leFalta(trabajo), false);
  // The fragment has no line break at its end, so "dos" would be glued to it and lost unless the
  // append starts a fresh line. leFalta notices the fragment because it does not parse.
  appendFileSync(ruta(trabajo), '{"t":"2026-10-27T21:05:00.000Z","quien":"persona","texto":"a me');
  decir('dos');
  await releer();
  assert.deepEqual([textos(), leFalta(trabajo)], [['uno', 'dos'], true]);
});

test('lo que no se pudo guardar se sigue viendo, y entra en cuanto se puede', async () => {
  // A directory at the chat's own path makes the write fail until it is removed.
  mkdirSync(ruta(trabajo), { recursive: true });
  decir('no cabe');
  assert.equal(await releer(), false);
  assert.deepEqual(textos(), ['no cabe']);
  assert.match(sinGuardar()[0]!.porque, /^No se pudo/);
  rmSync(ruta(trabajo), { recursive: true });
  decir('ya cabe');
  assert.equal(await releer(), true);
  assert.deepEqual([textos(), renglones().length, sinGuardar()], [['no cabe', 'ya cabe'], 2, []]);
});

test('un chat largo llega completo aunque algo se haya dicho con el reloj atrasado u otra cosa no se pueda guardar', async () => {
  const otra = carpetaPasajera();
  const suya = join(otra, '_control', 'aclaraciones.json');
  mkdirSync(suya, { recursive: true });
  const linea = { t: new Date(AHORA).toISOString(), quien: 'asistente', texto: 'x'.repeat(15_000) };
  // The extra i keeps the raw lines distinct. vigentes uses the line itself as its key, so sixty
  // identical ones would count as a single message.
  const lineas = Array.from({ length: 60 }, (_, i) => JSON.stringify({ ...linea, i }));
  const atrasada = JSON.stringify({ ...linea, t: '2020-01-01T06:00:00.000Z' });
  // Al final, y donde se corta el primer trozo que se lee.
  lineas.splice(30, 0, ...Array(10).fill(atrasada));
  appendFileSync(ruta(otra), `${[...lineas, atrasada].join('\n')}\n`);
  poner(suya, '[]');
  // The failure belongs to aclaraciones.json, not to the chat, and must not stop traer from
  // fetching all of the chat.
  assert.equal(await asentado(join(otra, '_control')), false);
  await traer(otra, AHORA);
  // The first piece ends among the ten late-clock lines. Fewer than the 20 expired in a row that
  // BASTAN asks for, they do not end the search, and the older 30 messages are reached.
  assert.equal(leer(otra, AHORA).length, 60);
  rmSync(suya, { recursive: true });
});

test('con el archivo del chat dañado se platica igual, y se dice que no se guarda', async () => {
  const otra = carpetaPasajera();
  mkdirSync(ruta(otra), { recursive: true });
  await traer(otra, AHORA);
  anotar(otra, { quien: 'persona', texto: 'Hola' }, AHORA);
  assert.equal(leer(otra, AHORA).length, 1);
  assert.equal(await asentado(join(otra, '_control')), false);
  rmSync(ruta(otra), { recursive: true });
});

test('una sesión nueva recibe lo último que se platicó, sin pasarse', () => {
  // Built from local time because fechaCorta prints local time, so the expected texts hold in any
  // time zone. Odd hours are the person's.
  const dicho = (texto: string, hora: number): SavedChatLine => ({
    t: new Date(2026, 9, 27, hora, 5).toISOString(),
    quien: hora % 2 ? 'persona' : 'asistente',
    texto,
  });
  const tarjeta: SavedChatLine = { t: new Date().toISOString(), quien: 'tarjeta', id: 'Q1' };
  // The closing card keeps the unanswered-message notice from being added, and slice drops the
  // heading, leaving just the messages.
  const partes = (chat: SavedChatLine[]) =>
    contexto([...chat, tarjeta])
      ?.split('\n\n')
      .slice(1);

  assert.equal(contexto([tarjeta]), null);
  assert.deepEqual(partes([dicho('Hola', 0), dicho('¿Cómo vamos?', 15), tarjeta]), [
    'Tú (27 oct, 12:05 a. m.): Hola',
    'La persona (27 oct, 3:05 p. m.): ¿Cómo vamos?',
  ]);
  const deOtro = { ...dicho('Sí', 15), nota: 'Ejercicio 2025' };
  assert.deepEqual(partes([deOtro]), ['La persona (27 oct, 3:05 p. m. · Ejercicio 2025): Sí']);
  assert.match(contexto([tarjeta, deOtro])!, /: Sí\n\nLo último .* no lo alcanzaste a contestar/);
  assert.deepEqual(partes([dicho('x'.repeat(3000), 15)]), [
    `La persona (27 oct, 3:05 p. m.): ${'x'.repeat(1500)}…`,
  ]);
  // From number 10 on, each text is 1,000 characters before its name and date. Five fit in 6,000;
  // a sixth goes over because of those prefixes.
  const muchos = Array.from({ length: 20 }, (_, i) => dicho(`${i} ${'x'.repeat(997)}`, i));
  assert.deepEqual(
    partes(muchos)?.map(parte => /: (\d+) /.exec(parte)?.[1]),
    ['15', '16', '17', '18', '19'],
  );
});
