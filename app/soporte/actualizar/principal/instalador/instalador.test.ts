/*
 * Exercises the updater against a local HTTP server, real folders and launched child processes.
 * `instalada` joins a publishing folder, an installed copy and an `Instalador`, whose events land
 * in one shared list; its `buscar` turns each search into a string such as `hay bajada`, which the
 * tests compare. The first test follows one copy from 0.1.0 to 0.3.0, and the second feeds it bad
 * answers and packages that must leave 0.1.0 in place. Steps within a test build on the files and
 * variables left by earlier ones, so their order matters.
 */
import assert from 'node:assert/strict';
import { createPublicKey, generateKeyPairSync } from 'node:crypto';
import { readdirSync, readFileSync, rmSync, utimesSync, writeFileSync } from 'node:fs';
import type { RequestListener } from 'node:http';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../../cimientos/nucleo/principal/archivos.ts';
import { Actualizador } from '../actualizador.ts';
import { crearCopia } from './copia.ts';
import { abrir, aplicacion, LLAVE, PUBLICA, publicar, servir } from './de-prueba.ts';
import { firmarDescripcion, leerDescripcion, nombreDe } from './descripcion.ts';
import { Instalador } from './instalador.ts';
import { exigirMasNueva, instalarEn, publicar as publicarUna } from './publicar.ts';

/**
 * The file a search asks for first; the bad cases below overwrite or delete it.
 */
const SUYA = nombreDe('latest', process.platform);

/** Una copia con la 0.1.0 y su actualizador; en `publicadas` está esa misma. */
async function instalada(antes?: RequestListener) {
  const publicadas = carpetaPasajera();
  const carpeta = join(carpetaPasajera(), 'Varemo');
  await instalarEn(carpeta, publicadas, await publicar(publicadas, '0.1.0'));
  const url = await servir(publicadas, antes);
  const hecho: string[] = [];
  // An object, not a number, so a test can change the free space after the updater is built.
  const disco = { libres: 1e12 };
  const updater = new Instalador({
    libres: async () => disco.libres,
    copia: crearCopia(carpeta),
    version: '0.1.0',
    origen: { url, llave: PUBLICA },
    // Without this the default hooks the process's `exit`, and a downloaded version would be
    // switched to when the test run ends.
    alAcabar: () => {},
    salir: () => hecho.push('sale'),
    reabrirAlAcabar: () => hecho.push('reabre'),
  });
  const codigos: unknown[] = [];
  for (const suceso of ['no_hay', 'hay', 'bajada'] as const)
    updater.on(suceso, () => hecho.push(suceso));
  updater.on('error', error => codigos.push((error as { code?: string }).code));
  const buscar = async () => {
    // Emptied in place: the listeners hold these same arrays, so new ones would stay empty.
    hecho.length = codigos.length = 0;
    // The rejection is dropped because the same error already came through the `error` event,
    // which recorded its code.
    await updater.buscar().catch(() => {});
    return [...hecho, ...codigos].join(' ');
  };
  return { publicadas, carpeta, updater, buscar, hecho, disco };
}

test('baja una más nueva, la instala y la abre; la retirada no', async () => {
  const { publicadas, carpeta, updater, buscar, hecho, disco } = await instalada();
  const actualizador = new Actualizador({ updater });
  actualizador.iniciar();
  assert.equal(await buscar(), 'no_hay');
  await publicar(publicadas, '0.2.0');
  // El último espacio del disco es de la persona: ni lo que ya se había bajado se queda.
  disco.libres = 100e6;
  writeFileSync(join(carpeta, 'provisional', 'otra.parcial'), 'x');
  // 100e6 is below the 200 MiB (209,715,200 bytes) kept for the person, so it fails whatever the
  // package measures. `hay` comes first because space is checked after announcing.
  assert.equal(await buscar(), 'hay ENOSPC');
  assert.deepEqual(readdirSync(carpeta).sort(), ['abrir.mjs', 'version.json', 'versiones']);
  disco.libres = 1e12;
  assert.equal(await buscar(), 'hay bajada');
  // Downloading only fills `versiones/`; `version.json` still names 0.1.0 until the switch.
  assert.equal(await abrir(carpeta), '0.1.0');

  actualizador.revisarRetiradas(['0.2.0']);
  assert.deepEqual([actualizador.reabrir(), updater.instalaAlSalir], [false, false]);
  actualizador.revisarRetiradas([]);
  assert.equal(actualizador.reabrir(), true);
  // `reabre` must precede `sale`: the reopening is arranged before leaving.
  assert.deepEqual(hecho, ['hay', 'bajada', 'reabre', 'sale']);
  assert.equal(await abrir(carpeta), '0.2.0');

  // Abrió bien: queda con la de antes, y la que sigue quita la más vieja si ya nadie debe estar en ella.
  const copia = crearCopia(carpeta);
  await copia.abrioBien('0.2.0');
  assert.deepEqual(copia.leer(), { abre: '0.2.0', antes: '0.1.0' });
  const { archivo, sha512 } = await publicar(publicadas, '0.3.0');
  await copia.agregar('0.3.0', readFileSync(join(publicadas, archivo)), sha512);
  copia.abrirCon('0.3.0', '0.2.0');
  await copia.abrioBien('0.3.0');
  // All three stay, since the folder of 0.2.0, the previous one, was modified less than seven days
  // ago and the cleanup stops there.
  assert.equal(readdirSync(join(carpeta, 'versiones')).length, 3);
  // `utimesSync` takes seconds. Eight days is past the seven allowed, so the next call removes
  // 0.1.0 but keeps 0.2.0 as the one to return to.
  const haceDias = Date.now() / 1000 - 8 * 24 * 3600;
  utimesSync(join(carpeta, 'versiones', '0.2.0'), haceDias, haceDias);
  await copia.abrioBien('0.3.0');
  assert.deepEqual(readdirSync(join(carpeta, 'versiones')).sort(), ['0.2.0', '0.3.0']);
  // Quien sigue en una más vieja no regresa a las demás personas de la compu.
  assert.equal(copia.abrirCon('0.2.0', '0.1.0'), false);
});

function* sinFin() {
  // One chunk of 100,000 bytes already exceeds the 65,536 allowed for a description, though it
  // begins like one.
  while (true) yield Buffer.alloc(100_000, 'version: 0.2.0\n');
}

test('sólo instala lo que Varemo publicó, como lo publicó', async () => {
  const otra = generateKeyPairSync('ed25519').privateKey;
  let contesta: RequestListener | null = null;
  // Looks up `contesta` on every request, so a case can replace it while the server runs; when
  // null, the published folder answers.
  const { publicadas, carpeta, buscar } = await instalada((...con) => contesta?.(...con));
  const bueno = await publicar(publicadas, '0.2.0');
  const paquete = join(publicadas, bueno.archivo);
  const entero = readFileSync(paquete);
  // Signs the good description again with the changes, leaving the package alone, so a case fails
  // for its changed field and not for its signature.
  const describir = (cambio: object, llave = LLAVE) =>
    writeFileSync(join(publicadas, SUYA), firmarDescripcion({ ...bueno, ...cambio }, llave));
  const firmado = () => readFileSync(join(publicadas, SUYA), 'utf8');

  // Name, preparation and what `buscar` must return. Cases share state: `contesta` stays set until
  // the older version clears it, and `cortado` needs the intact description that the altered
  // package case signs.
  const casos: [string, () => unknown, string][] = [
    ['con otra llave', () => describir({}, otra), 'ERR_UPDATER_INVALID_SIGNATURE'],
    [
      'con un dato cambiado',
      () => {
        // Starts from a valid signature, so the replaced version is the only thing that breaks it.
        describir({});
        writeFileSync(join(publicadas, SUYA), firmado().replace('0.2.0', '0.3.0'));
      },
      'ERR_UPDATER_INVALID_SIGNATURE',
    ],
    [
      'una página cualquiera',
      () => writeFileSync(join(publicadas, SUYA), '<h1>Bienvenido</h1>'),
      'ERR_UPDATER_INVALID_INFO',
    ],
    ['la de otro sistema', () => describir({ sistema: 'otro' }), 'ERR_UPDATER_INVALID_INFO'],
    ['la de prueba', () => describir({ canal: 'pruebas' }), 'ERR_UPDATER_INVALID_INFO'],
    ['sin publicar', () => rmSync(join(publicadas, SUYA)), 'HTTP_ERROR_404'],
    [
      'otra dirección',
      () => {
        contesta = (_, r) => r.writeHead(302, { Location: '/versiones/otra.yml' }).end();
      },
      'HTTP_ERROR_302',
    ],
    [
      'algo que no acaba',
      () => {
        contesta = (_, r) => void Readable.from(sinFin()).pipe(r.writeHead(200));
      },
      'ECONNABORTED',
    ],
    [
      'una más vieja',
      () => {
        contesta = null;
        describir({ version: '0.0.9' });
      },
      'no_hay',
    ],
    [
      'un paquete alterado',
      () => {
        describir({});
        const alterado = Buffer.from(entero);
        // Flips one bit in the middle and keeps the length, so the download completes and only the
        // hash can tell.
        alterado[entero.length >> 1]! ^= 1;
        writeFileSync(paquete, alterado);
      },
      'hay ERR_CHECKSUM_MISMATCH',
    ],
    ['cortado', () => writeFileSync(paquete, entero.subarray(0, -9)), 'hay HTTP_ERROR_416'],
    [
      'el de otra versión',
      () =>
        publicarUna({ ...bueno, archivos: aplicacion('0.5.0'), llave: LLAVE, carpeta: publicadas }),
      'hay ERR_UPDATER_BAD_PACKAGE',
    ],
    [
      'con un archivo fuera de su lugar',
      () => {
        // From `provisional/<version>.<hex>`, this path climbs to the copy's own `abrir.mjs`. The
        // package is properly signed and hashed, so the refusal has to come from unpacking.
        const archivos = aplicacion('0.2.0').set('../../abrir.mjs', Buffer.from('otro'));
        return publicarUna({ ...bueno, archivos, llave: LLAVE, carpeta: publicadas });
      },
      'hay ERR_UPDATER_BAD_PACKAGE',
    ],
  ];
  for (const [que, poner, pasa] of casos) {
    // Awaited because some preparations publish a package and return a promise.
    await poner();
    assert.equal(await buscar(), pasa, que);
    assert.deepEqual(readdirSync(join(carpeta, 'versiones')), ['0.1.0'], que);
  }
  assert.equal(await abrir(carpeta), '0.1.0');
  // Una que se instaló dos veces y no abrió ya no se insiste.
  await publicar(publicadas, '0.2.0');
  const fallo = (veces: number) => ({ fallo: { version: '0.2.0', veces, porque: 'acabó con 1' } });
  const cual = (mas: object) =>
    writeFileSync(join(carpeta, 'version.json'), JSON.stringify({ abre: '0.1.0', ...mas }));
  // Two failures reach the limit of two, so the search stops before `hay`; with one, below, it
  // still downloads.
  cual(fallo(2));
  assert.equal(await buscar(), 'ERR_UPDATER_DOES_NOT_OPEN');
  cual(fallo(1));
  // Lo que se quedó de las demás veces no estorba.
  assert.equal(await buscar(), 'hay bajada');
  assert.throws(() => leerDescripcion(firmado(), createPublicKey(otra)), /firma/);
  // Con un error de quien publica, nadie podría actualizarse.
  const otraVez = { version: '0.3.0', archivos: aplicacion('0.3.0'), carpeta: publicadas };
  await assert.rejects(publicarUna({ ...otraVez, llave: otra }), /otra llave/);
  assert.throws(() => exigirMasNueva('0.0.9', { version: '0.1.4' }), /es más nueva que la 0\.0\.9/);
  // Parts compare as numbers: 10 is above 4, though as text `0.1.10` sorts before `0.1.4`.
  exigirMasNueva('0.1.10', { version: '0.1.4' });
  await assert.rejects(publicarUna({ ...otraVez, llave: LLAVE, version: 'v0.3' }), /tres números/);
});
