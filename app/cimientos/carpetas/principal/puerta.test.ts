/*
 * Runs the gate, the notebooks and the readers against real files and real child processes. The
 * tests share one temporary folder, casa, and put differently named audits in it so their files
 * don't mix; an audit here is a folder with _control/alta.json inside, and several checks turn on
 * whether that folder exists. Disks that stall are played by named pipes, or by shell commands
 * started in the reader's place, and those tests skip Windows.
 */
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import {
  appendFileSync,
  chmodSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { before, test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import { crearCalladas } from './calladas.ts';
import * as cuadernos from './cuadernos.ts';
import { crearLectores } from './lectores.ts';
import {
  anteriorDe,
  FallaDeCarpeta,
  Falta,
  NoContesta,
  puerta,
  Roto,
  SinCarpeta,
  SinEspacio,
  SinPermiso,
} from './puerta.ts';

let casa = '';
before(() => {
  casa = carpetaPasajera();
});

/** La carpeta de trabajo de una auditoría, con su alta. */
function auditoria(nombre: string): string {
  const trabajo = join(casa, nombre);
  mkdirSync(join(trabajo, '_control'), { recursive: true });
  writeFileSync(join(trabajo, '_control', 'alta.json'), JSON.stringify({ empresa: nombre }));
  return trabajo;
}

const alta = (trabajo: string) => join(trabajo, '_control', 'alta.json');

test('lee y escribe entero, agrega por renglones y copia sin pisar', async () => {
  const trabajo = auditoria('Norte');
  const en = (nombre: string) => join(trabajo, '_control', nombre);
  // One group takes 2 + 3 + 4 = 9 bytes in UTF-8, so this is 2.7 million bytes, far more than one
  // read from a pipe brings. A piece can end inside a character, and decoding each piece alone
  // would spoil it.
  const grande = 'ñ€😀'.repeat(300_000);
  await puerta.escribir(en('nuevo/grande.txt'), grande);
  assert.equal(await puerta.leer(en('nuevo/grande.txt')), grande);
  assert.deepEqual(readdirSync(en('nuevo')), ['grande.txt'], 'nada provisional');

  // Muchos a la vez quedan en su orden, y uno a medias no se lleva al que sigue.
  appendFileSync(en('chat.jsonl'), '{"a me');
  // The half line has no newline, so one has to go in before {"n":1} or both would become a single
  // unreadable line. The three calls start together: their order in the file is the order of
  // asking, and the two values of a call stay side by side.
  await Promise.all([1, 2, 3].map(n => puerta.agregar(en('chat.jsonl'), [{ n }, 'sí'])));
  const renglones = '{"a me\n{"n":1}\n"sí"\n{"n":2}\n"sí"\n{"n":3}\n"sí"\n';
  assert.equal(readFileSync(en('chat.jsonl'), 'utf8'), renglones);
  // The limit counts bytes, not characters: í takes two, so the last 8 bytes are the 7 characters
  // from } to the final newline.
  assert.deepEqual(await puerta.leerFinal(en('chat.jsonl'), 8), {
    texto: '3}\n"sí"\n'.slice(-7),
    completo: false,
  });

  const equipo = join(casa, 'equipo');
  // Both copies want the same name in a folder that doesn't exist yet. The second must see the
  // name the first took, even though neither was awaited before the other began.
  const copias = [alta(trabajo), alta(trabajo)].map(ruta => puerta.copiar(ruta, equipo));
  assert.deepEqual(await Promise.all(copias), ['alta.json', 'alta (2).json']);
  assert.deepEqual(readdirSync(equipo).sort(), ['alta (2).json', 'alta.json']);
});

test('dice por qué no se pudo, cada cosa por su nombre', async () => {
  const trabajo = auditoria('Sur');
  const nada = join(casa, 'no está');
  assert.deepEqual(
    [await puerta.leer(nada), await puerta.datos(`${alta(trabajo)}x`), await puerta.listar(nada)],
    [null, null, []],
  );
  // Que no esté un archivo no es que falte su auditoría: de ésa no se contesta que no tiene nada.
  await assert.rejects(puerta.datos(alta(nada)), SinCarpeta);
  await assert.rejects(puerta.leerJson(alta(nada)), SinCarpeta);
  await puerta.quitar(nada);
  // La carpeta de una auditoría que no está conectada no se inventa.
  await assert.rejects(puerta.escribir(alta(nada), '{}'), Falta);
  await assert.rejects(puerta.agregar(alta(nada), [1]), Falta);
  // The two refused writes left nothing behind, not even the audit's empty folder.
  assert.equal(await puerta.datos(nada), null);

  const [buena, falta] = [alta(auditoria('Centro')), `${alta(trabajo)}x`];
  writeFileSync(alta(trabajo), '{"empresa": "Su');
  assert.equal(await puerta.leerJson(alta(trabajo)), null);
  // Uno que no se deja leer no se lleva a los que se leen con él.
  const juntos = [buena, alta(trabajo), falta, alta(nada), buena].map(puerta.leerJsonJuntos);
  // A refusal is turned into its error class, so values and failures can be compared in one list,
  // in the order asked. The good path goes in twice and must be answered twice.
  const dichos = (await Promise.allSettled(juntos)).map(uno =>
    uno.status === 'fulfilled' ? uno.value : uno.reason.constructor,
  );
  assert.deepEqual(dichos, [{ empresa: 'Centro' }, null, null, SinCarpeta, { empresa: 'Centro' }]);
  await assert.rejects(puerta.exigirJson(alta(trabajo)), Roto);
  // Entero, y no es él: es otro registro, o el de otra auditoría.
  const pendientes = join(trabajo, '_control', 'pendientes.json');
  // JSON.stringify leaves out a key whose value is undefined, so without a registro the file
  // carries no mark at all.
  const dejar = (ruta: string, registro?: string, pendientes = [{ id: 'P1' }]) => {
    mkdirSync(dirname(ruta), { recursive: true });
    writeFileSync(ruta, JSON.stringify({ pendientes, registro }, null, 1));
  };
  dejar(anteriorDe(pendientes), 'pendientes.json 1a');
  // The earlier copy is marked 'pendientes.json 1a'. The first mark here differs in its ending and
  // the second in its file name; either difference is enough to refuse a file that parses well.
  for (const ajena of ['pendientes.json 2b', 'riesgos.json 1a']) {
    dejar(pendientes, ajena);
    await assert.rejects(puerta.exigirJson(pendientes), Roto, ajena);
  }
  // With no mark to compare, the content decides: the earlier copy holds P1 and this one holds
  // nothing, so it is refused.
  dejar(pendientes, undefined, []);
  await assert.rejects(puerta.exigirJson(pendientes), Roto, 'se vació');
  // El de un respaldo de antes no traía con qué reconocerlo.
  for (const suya of ['pendientes.json 1a', undefined]) {
    dejar(pendientes, suya);
    assert.ok(await puerta.exigirJson(pendientes));
  }
  if (process.platform !== 'linux') return;
  // On Linux, writing to /dev/full fails as a full disk does, and reading it gives zeros without
  // end, so reading to the end could never finish.
  symlinkSync('/dev/full', join(trabajo, 'lleno.jsonl'));
  await assert.rejects(puerta.agregar(join(trabajo, 'lleno.jsonl'), [1]), SinEspacio);
  await assert.rejects(puerta.leer(join(trabajo, 'lleno.jsonl')), FallaDeCarpeta);
  // Root reads files whatever their permissions say, so the check below would fail for it.
  if (process.getuid?.() === 0) return;
  chmodSync(alta(trabajo), 0);
  await assert.rejects(puerta.leer(alta(trabajo)), SinPermiso);
});

test('por una liga que dejó el asistente no se lee ni se escribe lo de otra auditoría', async () => {
  const [suya, otra] = [auditoria('Este'), auditoria('Oeste')];
  const ajeno = join(otra, '_control', 'chat.jsonl');
  writeFileSync(ajeno, '"lo ajeno"\n');
  symlinkSync(ajeno, join(suya, '_control', 'chat.jsonl'));
  symlinkSync(dirname(ajeno), join(suya, '_control', 'platicas'));
  // One path is itself a link, the other two pass through a linked folder. The last names a file
  // that doesn't exist, so only writing is tried on it.
  for (const liga of ['chat.jsonl', 'platicas/chat.jsonl', 'platicas/nuevo.json']) {
    const ruta = join(suya, '_control', liga);
    if (!liga.includes('nuevo')) await assert.rejects(puerta.leer(ruta), FallaDeCarpeta, liga);
    await assert.rejects(puerta.agregar(ruta, ['mío']), FallaDeCarpeta, liga);
    await assert.rejects(puerta.escribir(ruta, 'mío'), FallaDeCarpeta, liga);
  }
  assert.equal(readFileSync(ajeno, 'utf8'), '"lo ajeno"\n');
  assert.deepEqual(readdirSync(dirname(ajeno)).sort(), ['alta.json', 'chat.jsonl']);
});

test('un cuaderno que un momento no se dejó leer no pasa por dañado', async t => {
  const ruta = join(auditoria('Sano'), '_control', 'aclaraciones.json');
  writeFileSync(ruta, '[{"id": "una plática"}]');
  const falla = async () => {
    throw new FallaDeCarpeta();
  };
  // Only the first call to leerFinal fails; later ones reach the real file, so the text can still
  // be there when traerLista ends.
  t.mock.method(puerta, 'leerFinal').mock.mockImplementationOnce(falla);
  assert.equal(await cuadernos.traerLista(ruta), false);
  assert.match(cuadernos.leer(ruta)!.texto, /una plática/);
});

test('un cuaderno dañado se aparta antes de escribir otro en su lugar', async () => {
  const ruta = join(auditoria('Cuaderno'), '_control', 'en_espera.json');
  writeFileSync(ruta, '[{"texto": "Lo que escri');
  await cuadernos.traerLista(ruta);
  const escribe = async (cual: string) => {
    cuadernos.poner(cual, '["nuevo"]');
    assert.equal(await cuadernos.asentado(dirname(cual)), true);
    assert.equal(readFileSync(cual, 'utf8'), '["nuevo"]');
  };
  await escribe(ruta);
  assert.match(
    readFileSync(join(dirname(ruta), 'en_espera (dañado).json'), 'utf8'),
    /Lo que escri/,
  );
  // Uno que ni siquiera se deja leer.
  const otra = join(auditoria('Ilegible'), '_control', 'en_espera.json');
  // A folder sits where the file should be, so reading it as a file fails whatever the
  // permissions.
  mkdirSync(otra);
  assert.equal(await cuadernos.traerLista(otra), true);
  await escribe(otra);
  assert.ok(readdirSync(dirname(otra)).includes('en_espera (dañado).json'));
});

test('lo que no se pudo escribir en la auditoría que cambió de carpeta se escribe en la de hoy', async () => {
  const deAntes = auditoria('De antes');
  const hoy = `${deAntes} (hoy)`;
  const enEspera = join('_control', 'en_espera.json');
  await cuadernos.traerLista(join(deAntes, enEspera));
  renameSync(deAntes, hoy);
  // Su asistente, que seguía trabajando, dejó algo donde estaba.
  mkdirSync(deAntes);
  // The folder put back at the old path has no _control, so neither of these can be written there.
  // They stay pending until mudar points them at the new path.
  cuadernos.poner(join(deAntes, enEspera), '["lo escrito"]');
  cuadernos.agregar(join(deAntes, '_control', 'chat.jsonl'), ['lo dicho']);
  assert.equal(await cuadernos.asentado(join(deAntes, '_control')), false);
  cuadernos.mudar(deAntes, hoy);
  assert.equal(await cuadernos.asentado(join(hoy, '_control')), true);
  assert.equal(readFileSync(join(hoy, enEspera), 'utf8'), '["lo escrito"]');
  assert.equal(readFileSync(join(hoy, '_control', 'chat.jsonl'), 'utf8'), '"lo dicho"\n');
  assert.deepEqual(cuadernos.sinGuardar(), []);
});

test('una lista en la que nada cambió es la misma; cualquier cambio la hace otra', async () => {
  const carpeta = join(auditoria('Lista'), 'Papeles');
  mkdirSync(join(carpeta, 'Bancos'), { recursive: true });
  writeFileSync(join(carpeta, 'a.xlsx'), 'uno');
  symlinkSync(join(carpeta, 'se fue'), join(carpeta, 'liga rota'));
  const una = await puerta.listar(carpeta);
  // Folders show true and files their size. The broken link is not listed.
  assert.deepEqual(una.map(({ nombre, bytes, carpeta: es }) => [nombre, es || bytes]).sort(), [
    ['Bancos', true],
    ['a.xlsx', 3],
  ]);
  // This compares identity, not content: an unchanged folder gives back the very same array, so a
  // caller can detect a change with ===.
  assert.equal(await puerta.listar(carpeta), una);
  const noEsta = join(carpeta, 'Todavía no');
  assert.equal(await puerta.listar(noEsta), await puerta.listar(noEsta));
  writeFileSync(join(carpeta, 'a.xlsx'), 'otro');
  assert.equal((await puerta.listar(carpeta)).find(e => e.nombre === 'a.xlsx')?.bytes, 4);
});

test('una lista es la misma la conteste el lector que la conteste', async () => {
  const carpeta = auditoria('Lectores');
  const huella = async () => {
    // A new set of readers for each call means a new process, so the mark can't depend on anything
    // one reader remembers.
    const pedir = crearLectores(crearCalladas(() => {}));
    const listas = [{ ruta: carpeta, huella: undefined }];
    const { cuerpo } = await pedir({ que: 'listar', ruta: carpeta, listas });
    return JSON.parse(cuerpo.toString())[0].huella;
  };
  const una = await huella();
  assert.equal(await huella(), una);
  writeFileSync(join(carpeta, 'a.xlsx'), 'uno');
  assert.notEqual(await huella(), una);
});

test('mientras un lector arranca no se abren otros', {
  skip: process.platform === 'win32',
}, async () => {
  const abiertos = join(casa, 'abiertos');
  // Each start adds an x and a newline, so the file's length divided by two is the number of
  // processes started. What is written to the reader during the sleep waits in the pipe, which
  // exec hands over to it.
  const lento = `echo x >> '${abiertos}'; sleep 0.5; exec '${process.execPath}' programas/lector.js`;
  const pedir = crearLectores(
    crearCalladas(() => {}),
    ['/bin/sh', '-c', lento],
  );
  const carpetas = Array.from({ length: 12 }, (_, i) => auditoria(`Lenta ${i}`));
  await Promise.race(carpetas.map(ruta => pedir({ que: 'datos', ruta, rutas: [] })));
  // En una compu muy ocupada puede hacer falta alguno más.
  assert.ok(readFileSync(abiertos, 'utf8').length / 2 <= 3);
});

test('si lo que tarda es la compu, lo que sigue no espera a que se pregunte por cada carpeta', {
  skip: process.platform === 'win32',
}, async () => {
  const carpeta = auditoria('Ocupada');
  const detenido = join(casa, 'detenido');
  // The first process leaves the mark file and sleeps, so it never answers; later ones find the
  // mark and become real readers. With exec, SIGKILL hits the sleep itself and not a shell around
  // it.
  const lector = `[ -e '${detenido}' ] || { touch '${detenido}'; exec sleep 60; }; exec '${process.execPath}' programas/lector.js`;
  const calladas = crearCalladas(() => {});
  let preguntas = 0;
  const callar: typeof calladas.callar = async () => {
    preguntas++;
    throw new Error('No se pudo abrir la sonda.');
  };
  const pedir = crearLectores({ ...calladas, callar }, ['/bin/sh', '-c', lector]);
  // These are 300 different folders, and all of them go to callar in one call, so preguntas must
  // end at 1.
  const rutas = Array.from({ length: 300 }, (_, i) => join(carpeta, 'entregas', `${i}`, 'a.xlsx'));
  const primero = assert.rejects(pedir({ que: 'datos', ruta: alta(carpeta), rutas }), NoContesta);
  // This shares the first request's row, so it waits about 4 seconds until that one is given up.
  // That is under the 8 seconds after which correr refuses a request for its age, and a callar
  // that fails must not hold it back.
  const { cuerpo } = await pedir({ que: 'leer', ruta: alta(carpeta) });
  assert.match(cuerpo.toString(), /Ocupada/);
  await primero;
  assert.equal(preguntas, 1);
});

test('diez carpetas que no contestan no detienen a las demás, y vuelven solas', {
  skip: process.platform === 'win32',
}, async () => {
  const calladas = Array.from({ length: 10 }, (_, i) => auditoria(`Callada ${i}`));
  for (const trabajo of calladas) {
    rmSync(alta(trabajo));
    // Opening a pipe to read blocks until somebody opens it to write, and nobody does.
    execFileSync('mkfifo', [alta(trabajo)]);
  }
  const buenas = Array.from({ length: 5 }, (_, i) => auditoria(`Buena ${i}`));
  let fallaron = 0;
  const fallan = calladas.map(trabajo =>
    assert.rejects(puerta.leerJson(alta(trabajo)), NoContesta).then(() => fallaron++),
  );
  const leidas = await Promise.all(buenas.map(trabajo => puerta.leerJson(alta(trabajo))));
  assert.equal(leidas.filter(Boolean).length, 5);
  assert.equal(fallaron, 0, 'las buenas no esperaron a que las otras fallaran');
  await Promise.all(fallan);

  const [una] = calladas as [string];
  // correr gives the refusal before callar has finished, so a folder may not count as silent yet
  // when its request fails.
  while (!calladas.every(puerta.callada)) await pausa(20);
  // Ya se sabe: se contesta sin preguntarle, y lo demás de su carpeta sí se lee.
  const desde = performance.now();
  await assert.rejects(puerta.leer(alta(una)), NoContesta);
  // Going through a stalled reader would take the full 4 seconds, so less than one means nobody
  // was asked.
  assert.ok(performance.now() - desde < 1000);
  assert.deepEqual((await puerta.listar(una)).length, 1);

  const buena = join(una, '_control', 'nueva.json');
  writeFileSync(buena, '{"empresa":"Volvió"}');
  // The rename swaps the pipe for a file in one step. Writing to the path itself would go into the
  // pipe and leave it there.
  renameSync(buena, alta(una));
  while (puerta.callada(una)) await pausa(20);
  assert.deepEqual(await puerta.leerJson(alta(una)), { empresa: 'Volvió' });
});

test('mientras una nube baja un archivo, lo demás de su carpeta contesta', {
  skip: process.platform === 'win32',
}, async () => {
  const carpeta = carpetaPasajera();
  const [baja, otro] = [join(carpeta, 'baja.pdf'), join(carpeta, 'otro.pdf')];
  execFileSync('mkfifo', [baja]);
  writeFileSync(otro, 'listo');
  // A huella with its own wait queues under the file's path and not its folder's, so otro.pdf
  // doesn't stand behind it.
  const bajando = puerta.huella(baja, 30_000);
  assert.ok(await puerta.lugar(otro));
  assert.equal((await puerta.datos(otro))?.bytes, 5);
  // Opening the pipe to write frees the blocked reader, and closing it marks the end of the file,
  // so the hash can finish.
  writeFileSync(baja, 'llegó');
  assert.match(await bajando, /^[0-9a-f]{64}$/);
});
