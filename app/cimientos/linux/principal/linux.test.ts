/*
 * Exercises path translation on its own and then the whole Linux bridge on the machine from
 * compuConWindows, whose wsl.exe runs local programs and logs each order. A test reads the account
 * with revisar before it uses correr, which throws until then. Where a rule depends on waiting,
 * the time is passed as an argument, so a test can jump ahead without sleeping. The disk case also
 * swaps the system tools through PATH.
 */
import assert from 'node:assert/strict';
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import {
  existsSync,
  mkdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { RAIZ } from '../../nucleo/principal/lugares.ts';
import { crearVive } from '../../programas/principal/vive.ts';
import { crearLinux } from './crear.ts';
import { compuConWindows } from './de-prueba.ts';
import { crearTraduccion } from './traducir.ts';

test('una ruta cambia de nombre entre Windows y Linux, y lo que no es ruta se queda', () => {
  const { aLinux, aWindows, deLinux, deWindows, argumento, salidaAWindows } =
    crearTraduccion('Ubuntu');
  const ida = [
    ['C:\\Users\\ana\\Auditoría 2026', '/mnt/c/Users/ana/Auditoría 2026'],
    ['d:/datos/', '/mnt/d/datos'],
    ['E:', '/mnt/e'],
    ['C:\\', '/mnt/c'],
    ['\\\\wsl.localhost\\Ubuntu\\home\\ana\\.varemo', '/home/ana/.varemo'],
    ['//WSL$/ubuntu/home/ana/', '/home/ana'],
    ['\\\\wsl.localhost\\Ubuntu', '/'],
  ];
  for (const [windows, linux] of ida) assert.equal(aLinux(windows), linux);
  // None of these is a place in this distribution or on a lettered disk from its root: another
  // distribution, a path relative to the drive's current folder, a relative one, a network share
  // and the empty string come back untouched.
  const ajenas = ['\\\\wsl.localhost\\Debian\\home', 'C:carpeta', 'carpeta\\sub', '\\\\srv\\x', ''];
  for (const ruta of ajenas) assert.equal(aLinux(ruta), ruta);
  const vuelta = [
    ['/mnt/c/Users/ana/', 'C:\\Users\\ana'],
    ['/mnt/d', 'D:\\'],
    ['/home/ana', '\\\\wsl.localhost\\Ubuntu\\home\\ana'],
    ['/', '\\\\wsl.localhost\\Ubuntu'],
    ['/mnt/cd/x', '\\\\wsl.localhost\\Ubuntu\\mnt\\cd\\x'],
    ['relativa/x', 'relativa/x'],
  ];
  for (const [linux, windows] of vuelta) assert.equal(aWindows(linux), windows);

  const sinRutas = '{ "a": [1, "dice C:\\\\x en medio"] }';
  assert.equal(deWindows(sinRutas), sinRutas);
  // Values are translated and keys are not. JSON inside a string is translated too and comes out
  // without its blanks, whereas sinRutas, with nothing to translate, must keep its exact spacing.
  assert.deepEqual(deWindows({ 'C:\\x': ['C:\\x', '[ "D:\\\\y" ]', 7, null] }), {
    'C:\\x': ['/mnt/c/x', '["/mnt/d/y"]', 7, null],
  });
  assert.deepEqual(deLinux({ a: ['/mnt/c', '/v1/cuenta', '/home/ana'] }), {
    a: ['C:\\', '/v1/cuenta', '/home/ana'],
  });
  assert.equal(argumento('--trabajo=C:\\x'), '--trabajo=/mnt/c/x');
  // Free text changes in place, but a line that is JSON comes out serialized again, without its
  // leading blank and with the backslash doubled. /mnt/wsl and /mnt/cdrom stay because a disk is a
  // single letter.
  assert.equal(
    salidaAWindows(
      'Guardé «/mnt/c/x» (y /mnt/d/y), /mnt/wsl/z y /mnt/cdrom\n[aviso] /mnt/e\n {"r": "/mnt/c/x"}\r\n',
    ),
    'Guardé «C:\\x» (y D:\\y), /mnt/wsl/z y /mnt/cdrom\n[aviso] E:\\\n{"r":"C:\\\\x"}\n',
  );
});

test('un programa corre dentro de Linux con sus rutas, su carpeta y sólo las variables que cruzan', async () => {
  const { linux, casa, leer } = compuConWindows({ WSLENV: 'FOO/p:VAREMO_NORMAS/p' });
  assert.throws(() => linux.correr('python3'), /Linux todavía no está listo/);
  assert.equal(await linux.revisar(), true);
  // PYTHONNOUSERSITE and PATH don't match VARIABLES, so they must be missing from WSLENV. FOO/p
  // survives from the earlier WSLENV, while VAREMO_NORMAS/p gives way to /u because its value
  // crosses already translated. With no cwd, the program starts in the account's home.
  const hijo = linux.correr('python3', ['dos palabras', '--trabajo=C:\\x', '$HOME "q"'], {
    entorno: { VAREMO_NORMAS: 'C:\\normas', PYTHONNOUSERSITE: '1', PATH: '/nada' },
  });
  let salida = '';
  for await (const parte of hijo.stdout!) salida += parte;
  assert.equal(
    salida,
    `dos palabras|--trabajo=/mnt/c/x|$HOME "q"|${casa}|/mnt/c/normas|FOO/p:VAREMO_NORMAS/u|`,
  );

  // El asistente trabaja igual que en la Mac.
  const { entorno } = JSON.parse(readFileSync(join(RAIZ, 'plugin/modo_trabajo.json'), 'utf8'));
  const { WSLENV } = linux.orden('claude', [], { entorno })[2].entorno;
  // A variable added to modo_trabajo.json under a name that VARIABLES doesn't admit would stay out
  // of Linux without a word; here it fails by name.
  for (const nombre of Object.keys(entorno)) assert.ok(WSLENV!.includes(`${nombre}/u`), nombre);

  // Linux se reinició, como al actualizarse: con el siguiente programa se vuelve a quedar prendido.
  const despierto = linux.mantenerDespierto();
  despierto.kill();
  await once(despierto, 'exit');
  const veces = () => leer('ordenes').split('/bin/sleep').length;
  const antes = veces();
  await once(linux.correr('python3'), 'exit');
  // The relaunch may reach the log after the program has ended, so it is polled for up to 5 s (250
  // × 20 ms).
  for (let i = 0; i < 250 && veces() === antes; i++) await new Promise(r => setTimeout(r, 20));
  assert.equal(veces(), antes + 1);
});

test('la revisión es una a la vez, no recuerda a root y no hace caso a lo de antes de olvidar', async () => {
  const { linux, system32, leer } = compuConWindows({}, '0');
  const preguntas = () =>
    leer('ordenes')
      .split('\n')
      .filter(o => o.endsWith('/usr/bin/env')).length;
  const inicio = Date.now();
  const primera = linux.revisar(inicio);
  assert.equal(linux.revisar(), primera);
  assert.equal(linux.enCurso(), primera);
  assert.equal(await primera, false);
  assert.throws(() => linux.cuenta());
  assert.equal(await linux.revisar(inicio + 29_000), false);
  assert.equal(preguntas(), 1);

  // La compu prendió adelantada, y su reloj ya se corrigió.
  assert.equal(await linux.revisar(inicio - 3_600_000), false);
  assert.equal(preguntas(), 2);

  writeFileSync(join(system32, 'lento'), '');
  // The `lento` file makes wsl.exe wait 0.3 s before answering, so olvidar and the new uid both
  // land while this question is in flight.
  const vieja = linux.revisar(inicio + 31_000);
  linux.olvidar();
  writeFileSync(join(system32, 'uid'), '1000');
  assert.equal(linux.enCurso(), null);
  assert.equal(await vieja, true, 'quien la esperaba recibe su respuesta');
  assert.throws(() => linux.cuenta(), 'pero no se guarda');
  assert.equal(await linux.revisar(), true);
  assert.deepEqual([linux.cuenta().uid, linux.listo()], [1000, true]);

  // Se cayó mientras se trabajaba.
  const wsl = join(system32, 'wsl.exe');
  renameSync(wsl, `${wsl}.deja`);
  await linux.comprobar();
  assert.deepEqual([linux.listo(), linux.cuenta().uid], [false, 1000]);
  assert.equal(linux.enCurso(), null, 'la página no lo espera en cada clic');
  // This wsl.exe hangs for as long as its .deja neighbour exists, so revisar has to give up by
  // itself. Renaming the neighbour back ends the loop and restores the working program in one
  // step.
  writeFileSync(wsl, '#!/bin/sh\nwhile [ -f "$0.deja" ]; do sleep 0.1; done', { mode: 0o755 });
  const clic = Date.now();
  assert.equal(await linux.revisar(clic + 6000), false);
  assert.ok(Date.now() - clic < 10_000, 'lo que se decide tampoco');
  renameSync(`${wsl}.deja`, wsl);
  assert.equal(await linux.revisar(Date.now() + 6000), true);
});

test('lo privado queda completo y sólo para su cuenta; si no se puede, se sabe', async () => {
  const { linux, casa } = compuConWindows();
  // A shell would split the blanks and expand * and $x if the script let it. The ñ matters as
  // well: the text has 13 characters but 14 bytes, and the file takes its place only if wc -c
  // counts 14.
  const ruta = join(casa, 'mi nube/con * y $x/nube.json');
  await linux.escribirPrivado(ruta, '{"llave":"ñ"}');
  assert.equal(readFileSync(ruta, 'utf8'), '{"llave":"ñ"}');
  const modo = (que: string) => statSync(que).mode & 0o777;
  assert.deepEqual([modo(ruta), modo(join(ruta, '..'))], [0o600, 0o700]);
  assert.equal(modo(await linux.carpetaPrivada(join(casa, 'tmp privado'))), 0o700);
  await assert.rejects(linux.escribirPrivado(join(ruta, 'adentro de un archivo'), 'x'));
});

test('el guardián de los papeles arranca una vez cada 5 minutos, y siempre al salir', async () => {
  const { linux, system32, leer } = compuConWindows();
  await linux.mantenerCorridas();
  await linux.revisar();
  await linux.mantenerCorridas(true);
  await linux.mantenerCorridas();
  await linux.mantenerCorridas(true);
  // The brackets in [c]orrida keep pgrep -f from matching the shell that carries this same
  // pattern, which would otherwise loop forever. With flock -n, a second guardian quits while the
  // first holds the lock.
  const orden = `/d /s /c "start "" /b "${system32}/wsl.exe" -d Ubuntu --exec /usr/bin/flock -n /tmp/varemo-guardian-1000.lock /bin/sh -c "while pgrep -u 1000 -f servidor/[c]orrida[.]py >/dev/null 2>&1; do sleep 20; done""\n`;
  // Two launches out of four calls: the first comes before revisar, with no account known, and the
  // unforced one falls within 5 minutes of the last.
  assert.equal(leer('cmd'), orden.repeat(2));

  const rara = compuConWindows({ VAREMO_WSL: 'Mi Ubuntu & calc' });
  await rara.linux.revisar();
  await rara.linux.mantenerCorridas(true);
  assert.throws(() => rara.leer('cmd'));
});

test('los cortos nunca fallan: ni sin programa ni cuando se les acaba el tiempo', async () => {
  const { linux } = compuConWindows();
  assert.deepEqual(await linux.correrCorto('/no/hay', []), { codigo: -1, salida: '' });
  const antes = Date.now();
  // The background sleep inherits the output pipe, so ending just the shell would leave it open
  // for 90 s. What was printed before the 400 ms cut is kept.
  const cortado = await linux.correrCorto('/bin/sh', ['-c', 'echo ya; sleep 90 & sleep 90'], 400);
  assert.deepEqual(cortado, { codigo: -1, salida: 'ya\n', tarde: true });
  assert.ok(Date.now() - antes < 90_000, 'no esperó a que acabara');
  assert.equal(linux.pidsVivos(), null);
  while (!linux.pidsVivos()) await new Promise(r => setTimeout(r, 20));
  assert.ok(linux.pidsVivos()!.has(process.pid));
  const vive = crearVive(linux);
  const papel = spawn('sleep', ['90']);
  const alNacer = [vive(papel.pid!), vive(papel.pid!)];
  papel.kill();
  assert.deepEqual(alNacer, [true, true], 'la lista de antes no sabe del que acaba de arrancar');
  await once(papel, 'exit');
  const deAntes = linux.pidsVivos();
  while (linux.pidsVivos(Date.now() + 6000) === deAntes) await new Promise(r => setTimeout(r, 20));
  assert.deepEqual([vive(papel.pid!), vive(process.pid)], [false, true]);
  assert.equal(
    crearLinux({ plataforma: 'win32', entorno: { VAREMO_WSL: 'no' } } as never).activo(),
    false,
  );
});

// Hace de todo lo que toca un disco: `mnt/e` dice si está puesto y si contesta.
const DE_DISCOS = `#!/bin/sh
for ultimo; do :; done
case $(basename "$0") in
  getent) echo "ana:x:$2:1005::/home/ana:/bin/bash"; exit ;;
  mount) ultimo=$4; echo "$*" >> "$AQUI/puestos"; [ ! -f "$AQUI/no-deja" ] || exit 32 ;;
esac
disco="$AQUI$ultimo"
case $(basename "$0") in
  ls) [ "$(cat "$disco")" != muerto ] ;;
  mountpoint) [ -f "$disco" ] ;;
  mount) echo vivo > "$disco" ;;
  umount) rm "$disco" ;;
esac`;

test('un disco que se conecta con Linux prendido, o que se quita y regresa, lo alcanzan los programas', async t => {
  const bitacora: string[] = [];
  const { linux, system32, leer } = compuConWindows({}, '1000', texto => bitacora.push(texto));
  const camino = process.env.PATH;
  t.after(() => {
    process.env.PATH = camino;
  });
  const falsos = join(system32, 'falsos');
  for (const carpeta of [falsos, join(system32, 'mnt')]) mkdirSync(carpeta);
  for (const cual of 'getent mount umount mountpoint ls mkdir rmdir'.split(' '))
    writeFileSync(join(falsos, cual), DE_DISCOS, { mode: 0o755 });
  Object.assign(process.env, { PATH: `${falsos}:${camino}`, AQUI: system32 });
  const conectar = (...discos: string[]) =>
    writeFileSync(
      join(system32, 'mountvol.exe'),
      `#!/bin/sh\nprintf '    %s:\\\\\\r\\n' ${discos.join(' ')}`,
      { mode: 0o755 },
    );
  const puestos = () => leer('puestos').trim().split('\n');
  const disco = (letra: string) => join(system32, 'mnt', letra);
  await linux.revisar();

  conectar('C', 'D', 'F');
  // C: is the system drive and never enters `usados`. E: does, found inside the argument, but it
  // isn't connected, so it is due again after 3 s instead of 30.
  await linux.alcanzar(['C:\\Auditoría', '--trabajo=E:\\Auditoría', undefined], 0);
  assert.throws(() => leer('puestos'), 'el que no está conectado no se toca');

  conectar('C', 'D', 'E', 'F');
  // Both calls register their disks before the first look starts, so that look mounts E and D
  // together and the second finds nothing due until 35,000. F is connected but unused.
  await Promise.all([linux.alcanzar([], 5_000), linux.alcanzar(['{"a": "D:\\\\x"}'], 5_000)]);
  const esperados = ['E', 'D'].map(
    letra => `-t drvfs ${letra}: /mnt/${letra.toLowerCase()} -o uid=1000,gid=1005`,
  );
  assert.deepEqual(puestos(), esperados, 'los que se usan, y ningún otro');

  writeFileSync(disco('e'), 'muerto');
  // 40,000 is past 35,000, so both disks are looked at: E doesn't answer and is mounted again, D
  // does and is left alone.
  await linux.alcanzar([], 40_000);
  assert.deepEqual(puestos(), [...esperados, esperados[0]], 'el que contesta se queda como estaba');

  rmSync(disco('e'));
  writeFileSync(join(system32, 'no-deja'), '');
  // Two failed looks, one log line: `fallaron` remembers E until a look finds it well.
  for (const ahora of [80_000, 120_000]) await linux.alcanzar([], ahora);
  assert.deepEqual(bitacora, ['linux: no alcanza el disco E:']);
  rmSync(join(system32, 'no-deja'));
  await linux.alcanzar([], 160_000);
  assert.ok(existsSync(disco('e')));
});
