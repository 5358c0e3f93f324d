/*
 * Checks how crearReglas carries the rules into the audit folders, and how the store it relies on
 * copes with an unreadable file. Files are really written in temporary folders, while the program
 * runner, the log and the closed-year lookup are small functions that record or answer. The steps
 * of the first test depend on their order: each call starts from the saved rules, pending list and
 * run count that the previous ones left.
 */
import assert from 'node:assert/strict';
import {
  existsSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmdirSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import { crearActualizacion } from './actualizacion.ts';
import { crearReglas } from './reglas.ts';

const raiz = carpetaPasajera();

test('las reglas del despacho llegan a la auditoría abierta y sólo se escriben si cambian', async () => {
  const trabajo = join(raiz, 'auditoria');
  const archivo = join(trabajo, '_control', 'politicas.json');
  const lasDemas = ['otra', 'vieja', 'sin saberse'].map(una => join(raiz, una));
  const [otra, vieja, sinSaberse] = lasDemas as [string, string, string];
  // La otra también cerró 2025, y lleva además un año que apenas empieza.
  for (const [una, ejercicios] of [
    [sinSaberse, { 2025: {} }],
    [otra, { 2025: {}, 2026: {} }],
    [vieja, { 2025: {} }],
  ] as const) {
    mkdirSync(join(una, '_control'), { recursive: true });
    writeFileSync(join(una, '_control', 'alta.json'), JSON.stringify({ ejercicios }));
  }
  mkdirSync(join(trabajo, '_control'), { recursive: true });
  // An audit is marked as pending only when this folder exists, so otra, which lacks it, gets the
  // rules without a program run.
  mkdirSync(join(trabajo, '_PLANTILLAS PREDETERMINADAS'));
  const actualizacion = crearActualizacion(join(raiz, 'datos'));
  actualizacion.guardar({ noche: 3 });
  const corridas: unknown[] = [];
  const renglones: string[] = [];
  const armar = () =>
    crearReglas({
      actualizacion,
      programa: async (nombre, args, opciones) => {
        corridas.push([nombre, args, opciones?.cwd]);
        // The call is recorded before the count is read, so it is the second run itself that fails
        // with code 1.
        return { codigo: corridas.length === 2 ? 1 : 0, salida: '' };
      },
      anotar: texto => renglones.push(texto),
      abierta: () => trabajo,
      trabajos: () => [trabajo, otra, vieja, sinSaberse],
      async legajosCerrados(una): Promise<Record<string, string>> {
        if (una === sinSaberse) throw new Error('no se dejó leer');
        return una === trabajo ? {} : { 2025: '2026-03-30' };
      },
    });
  const reglas = armar();
  const llega = (politicas: object) =>
    reglas.anotarReglas({ datos: { estado: 'activa', politicas: politicas as never } });
  const escrito = () => JSON.parse(readFileSync(archivo, 'utf8'));

  await llega({ fijar_version: true }); // una nube que no sabe de reglas
  assert.equal(existsSync(archivo), false);

  const base = {
    aprobar_planeacion: true,
    frases: { saludo: 'Hola', vacia: '  ' },
    pasa: '0.2.0',
    puntaje: {},
    parametros: {},
    quien: 'Rosa',
  };
  await llega(base);
  assert.equal(
    readFileSync(archivo, 'utf8'),
    `${JSON.stringify(
      {
        aprobar_planeacion: true,
        fijar_version: false,
        filtros_polizas: true,
        frases: { saludo: 'Hola' },
        parametros: {},
        parametros_desde: null,
        parametros_quien: null,
        desde: null,
        quien: 'Rosa',
        de: 'nube del despacho',
      },
      null,
      1,
    )}\n`,
  );
  assert.equal(actualizacion.leer().noche, 3);
  // También a las demás: esta noche trabajan con ellas. La que ya cerró su legajo se queda como estaba.
  const suyas = (una: string) => join(una, '_control', 'politicas.json');
  assert.equal(readFileSync(suyas(otra), 'utf8'), readFileSync(archivo, 'utf8'));
  // vieja has 2025 alone, and closed; otra was written because its 2026 is still open. For
  // sinSaberse the lookup throws, which cerrada treats as closed.
  for (const una of [vieja, sinSaberse]) assert.equal(existsSync(suyas(una)), false);
  // Empty parametros and a file that did not exist both compare as an empty string, so the first
  // write asks for no run.
  assert.deepEqual(corridas, []);

  // Lo que sólo es de la compu no toca la auditoría.
  const { mtimeMs, ino } = statSync(archivo);
  // Changing pasa alters the saved copy, so guardarReglas runs, but paraLaAuditoria leaves pasa
  // out and the text comes out identical. The same mtime and inode show the file was neither
  // rewritten nor replaced.
  await llega({ ...base, pasa: null });
  await reglas.ponerReglasEnLaAuditoria(trabajo);
  assert.deepEqual([statSync(archivo).mtimeMs, statSync(archivo).ino], [mtimeMs, ino]);
  assert.equal((actualizacion.leer().reglas as { pasa: unknown }).pasa, null);

  // Con parámetros nuevos, las calculadoras que ya están puestas los toman.
  const orden = ['plantillas_predeterminadas.py', ['.'], trabajo];
  await llega({ ...base, parametros: { materialidad: 5 } });
  // Only quien differs, so the file is rewritten but parametrosDe gives the same string and the
  // count stays at one.
  await llega({ ...base, parametros: { materialidad: 5 }, quien: 'Ana' });
  assert.deepEqual(corridas, [orden]);
  // Going from 5 to 4 clears the ten-minute wait, so the second run follows at once; it fails, and
  // the audit stays pending.
  await llega({ ...base, parametros: { materialidad: 4 }, puntaje: { alto: 80 } });
  assert.equal(escrito().puntaje.alto, 80);
  assert.deepEqual(renglones, [
    'parámetros del despacho: las predeterminadas, otra vez (bien)',
    'parámetros del despacho: las predeterminadas, otra vez (no se pudo)',
  ]);

  // La que no se pudo se intenta otra vez, también si la aplicación se cerró; no a cada rato.
  await reglas.ponerReglasEnLaAuditoria(trabajo);
  assert.equal(corridas.length, 2);
  const reabierta = armar();
  // A new instance has no memory of earlier attempts but reads the pending list from the store, so
  // it retries without waiting. This third run succeeds and clears the mark, which leaves the next
  // instance nothing to run.
  await reabierta.ponerReglasEnLaAuditoria(trabajo);
  await armar().ponerReglasEnLaAuditoria(trabajo);
  assert.deepEqual(corridas, [orden, orden, orden]);

  // Una auditoría que se movió o se desconectó no se vuelve a crear.
  await reglas.ponerReglasEnLaAuditoria(join(raiz, 'ya no está'));
  assert.equal(existsSync(join(raiz, 'ya no está')), false);
});

test('lo que cambia mientras se escribe, o con el disco desconectado, también llega', async () => {
  const [una, lejos] = ['una', 'lejos'].map(cual => join(raiz, 'dos', cual)) as [string, string];
  const escritas = (trabajo: string) =>
    JSON.parse(readFileSync(join(trabajo, '_control', 'politicas.json'), 'utf8'));
  mkdirSync(join(una, '_control'), { recursive: true });
  const reglas = crearReglas({
    actualizacion: crearActualizacion(join(raiz, 'dos', 'datos')),
    programa: async () => ({ codigo: 0, salida: '' }),
    anotar: () => {},
    abierta: () => null,
    trabajos: () => [una, lejos].filter(existsSync),
    legajosCerrados: async () => ({}),
  });
  const politicas = { aprobar_planeacion: false, fijar_version: false };
  // Nothing is awaited between these calls: the second starts writing false, and the third saves
  // true before that write ends. The writing loop reads the saved rules again after each pass, so
  // the last value wins.
  const alMismoTiempo = [
    reglas.guardarReglas(politicas),
    reglas.ponerReglasEnLaAuditoria(una),
    reglas.guardarReglas({ ...politicas, aprobar_planeacion: true }),
  ];
  await Promise.all(alMismoTiempo);
  assert.equal(escritas(una).aprobar_planeacion, true);

  // trabajos lists lejos only from here on. The rules that arrive next equal the saved ones, yet
  // they still go to every open audit, which is how this one catches up.
  mkdirSync(join(lejos, '_control'), { recursive: true });
  const datos = { estado: 'activa', politicas: { ...politicas, aprobar_planeacion: true } };
  await reglas.anotarReglas({ datos: datos as never });
  assert.equal(escritas(lejos).aprobar_planeacion, true);
});

test('un momento sin poder leer lo que se recuerda no borra lo demás; uno dañado se aparta', () => {
  const datos = carpetaPasajera();
  const [archivo, aparte] = [join(datos, 'actualizacion.json'), join(datos, 'aparte')];
  const actualizacion = crearActualizacion(datos);
  actualizacion.guardar({ noche: 3, avisos: ['uno'] });
  // Con una carpeta en su lugar no se lee ni se escribe.
  renameSync(archivo, aparte);
  mkdirSync(archivo);
  // This change cannot reach the disk, but it must not be lost: the next guardar has to return it
  // merged with what the restored file holds.
  actualizacion.guardar({ intento: '0.2.0' });
  rmdirSync(archivo);
  renameSync(aparte, archivo);
  assert.deepEqual(actualizacion.guardar({ noche: 4 }), {
    noche: 4,
    avisos: ['uno'],
    intento: '0.2.0',
  });
  // Text cut short can be read but not parsed, so the file is set aside under a .danado name.
  writeFileSync(archivo, '{"noche":');
  actualizacion.guardar({ noche: 5 });
  assert.equal(readdirSync(datos).filter(nombre => nombre.endsWith('.danado')).length, 1);
});
