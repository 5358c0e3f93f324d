/*
 * Drives `crearPreparacion` through the answers the page would ask for, on a pretend Windows whose
 * PowerShell and shutdown programs are bash scripts. Tests and scripts talk through files: a
 * script leaves what it received or did, and a test leaves what lets it go on. Each test builds
 * its own machine, and every `abrir()` on it makes a new instance over the same folders, as
 * reopening the application would. The helpers that read lines and phrase failures are also tested
 * directly.
 */
import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { compuConWindows } from '../../../cimientos/linux/principal/de-prueba.ts';
import { crearEstado } from '../../../cimientos/nucleo/principal/estado.ts';
import type { AvanceLinux } from '../comun/puente.ts';
import { crearPreparacion } from './crear.ts';
import { alAbrir, errorLlano, leer, limpiar, ultimos } from './renglones.ts';

/** Una compu con Windows cuyo PowerShell hace lo que diga `guion`; Linux está listo si su cuenta no es root. */
function compu({ alFrente = false, uid = '0' } = {}) {
  const windows = compuConWindows({}, uid);
  const { system32, linux } = windows;
  const datos = join(system32, 'datos');
  const recursos = join(system32, 'recursos');
  mkdirSync(join(recursos, 'windows'), { recursive: true });
  // An empty file is enough: the script only has to exist to pass the check before launch, since
  // the fake PowerShell never runs it.
  writeFileSync(join(recursos, 'windows/preparar_windows.ps1'), '');
  const programa = (nombre: string, texto: string) => {
    const ruta = join(system32, nombre);
    mkdirSync(join(ruta, '..'), { recursive: true });
    writeFileSync(ruta, `#!/bin/bash\n${texto}\n`, { mode: 0o755 });
  };
  const avances: AvanceLinux[] = [];
  const avisos: string[] = [];
  const estado = crearEstado();
  // Only the window members these tests reach are present, hence the cast. `decir` collects
  // progress, and `evaluar` settles whether the window counts as being in front.
  estado.ventana = {
    destruida: false,
    evaluar: async () => alFrente,
    llamar: () => avisos.push('llama'),
    decir: (_canal: string, avance: AvanceLinux) => avances.push(avance),
  } as never;
  // Zero places the boot before any mark, so a requested restart is still pending. `reinicia`
  // moves it a second past now, later than the mark already written.
  let arranque = 0;
  const abrir = () =>
    crearPreparacion({
      linux,
      estado,
      arranque: () => arranque,
      sistema: { ...windows.sistema, datos, recursos, instalada: true },
      escritorio: { abrirConSuPrograma: async () => true },
      notificar: ({ titulo }) => avisos.push(titulo),
    });
  return {
    ...windows,
    datos,
    recursos,
    avances,
    avisos,
    abrir,
    programa,
    powershell: (texto: string) => programa('WindowsPowerShell/v1.0/powershell.exe', texto),
    reinicia: () => {
      arranque = Date.now() + 1000;
    },
    marca: () => {
      const ruta = join(datos, 'preparar_linux.json');
      return existsSync(ruta) ? JSON.parse(readFileSync(ruta, 'utf8')).estado : null;
    },
  };
}

test('prepara una sola vez para todos, dice en qué va y al acabar Linux está listo', async () => {
  const windows = compu();
  const { system32, avances, avisos, abrir, marca } = windows;
  // Leaves its arguments and a line per run, announces steps 1, 4 and 3, then waits for `sigue` so
  // the test can look while it is running. Changing `uid` at the end is what makes Linux count as
  // ready.
  windows.powershell(`
    printf '%s\\n' "$@" "$VAREMO_REABRIR" > '${system32}/pedido'
    echo vez >> '${system32}/veces'
    echo 'varemo: paso 1 permiso'; echo 'varemo: paso 4'; echo 'varemo: paso 3'
    while [ ! -f '${system32}/sigue' ]; do sleep 0.05; done
    echo 1000 > '${system32}/uid'`);
  const { respuestas, preparandoLinux, enVezDeInstalar } = abrir();
  // All three ask before any of them has started the work; they must end up sharing one promise,
  // which the single line in `veces` confirms.
  const va = Promise.all([
    respuestas.prepararLinux(),
    respuestas.prepararLinux(),
    enVezDeInstalar(),
  ]);
  while (avances.length < 3) await new Promise(listo => setTimeout(listo, 20));
  assert.deepEqual(avances, [
    { paso: 1, texto: 'Paso 1 de 7: activar Linux en Windows', permiso: true },
    ...Array(2).fill({
      paso: 4,
      texto: 'Paso 4 de 7: los programas de los papeles',
      permiso: false,
    }),
  ]);
  assert.equal(preparandoLinux(), true);
  assert.equal(marca(), 'preparando');
  const { corriendo, listo, pendiente, avance } = await respuestas.linuxEstado();
  // The mark already says `preparando`, yet `pendiente` is null: work under way in this instance
  // is not something left to resume.
  assert.deepEqual([corriendo, listo, pendiente, avance?.paso], [true, false, null, 4]);

  writeFileSync(join(system32, 'sigue'), '');
  assert.deepEqual(await va, [{ ok: true }, { ok: true }, { ok: true }]);
  assert.deepEqual([marca(), preparandoLinux()], [null, false]);
  assert.equal((await respuestas.linuxEstado()).listo, true);
  assert.deepEqual(await respuestas.prepararLinux(), { ok: true });
  assert.equal(windows.leer('veces'), 'vez\n');
  // One pair of notices for three callers, because the notice belongs to the shared run and not to
  // each request.
  assert.deepEqual(avisos, ['llama', 'Tu compu está lista']);
  const pedido = windows.leer('pedido').split('\n');
  // Positions 0 to 4 hold PowerShell's own switches and the script path, 5 to 12 the four
  // parameter pairs, and 13 the reopening command.
  assert.deepEqual(pedido.slice(5, 13), [
    '-Etapa',
    'todo',
    '-Distro',
    'Ubuntu',
    '-Bitacora',
    join(windows.datos, 'preparar_linux.txt'),
    '-Requisitos',
    join(windows.recursos, 'plugin/requirements.txt'),
  ]);
  assert.ok(pedido[13]!.startsWith(`"${process.execPath}" "`), 'con qué se vuelve a abrir');
});

test('cortada o a la espera de un reinicio, al abrir otra vez se sabe por dónde seguir', async () => {
  const windows = compu({ alFrente: true });
  windows.powershell('exit 3010');
  const { respuestas, enVezDeInstalar } = windows.abrir();
  assert.deepEqual(await respuestas.prepararLinux(), { reiniciar: true });
  assert.deepEqual(windows.avisos, [], 'quien la mira no necesita otro aviso');
  // A new instance each time, so the answer can come only from the mark on disk and the boot time.
  const pendiente = async () => (await windows.abrir().respuestas.linuxEstado()).pendiente;
  assert.equal(await pendiente(), 'reiniciar');
  // Linux is still not ready, so this runs the script again and renews the mark; the restart must
  // come after it to be the later of the two.
  assert.match(JSON.stringify(await enVezDeInstalar()), /necesita reiniciarse/);
  windows.reinicia();
  assert.equal(await pendiente(), 'seguir');

  writeFileSync(join(windows.datos, 'preparar_linux.json'), '{"estado":"preparando"}');
  assert.equal(await pendiente(), 'seguir');
  // A mark cut off mid-write does not parse and counts as no mark.
  writeFileSync(join(windows.datos, 'preparar_linux.json'), '{"est');
  assert.equal(await pendiente(), null);
  // With a date that cannot be read there is no telling whether the restart happened, so it goes
  // on instead of asking for another.
  assert.equal(
    alAbrir({ estado: 'reiniciar', desde: 'ayer' }, { listo: false, arranque: 1 }),
    'seguir',
  );
});

test('a un Linux que no contesta no se le espera para abrir: todavía no está listo', async t => {
  const windows = compu({ uid: '1000' });
  windows.linux.revisar = () => new Promise(() => {});
  // The fake clock must be in place before the wait is armed. `linuxEstado` arms it before its
  // first pause, so the tick right after the call reaches it. The account is ready here, so only
  // the expired wait explains the false.
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const dicho = windows.abrir().respuestas.linuxEstado();
  t.mock.timers.tick(5000);
  assert.equal((await dicho).listo, false);
});

test('al que sólo está lento no se le prepara otra vez: se apagaría con sus papeles', async () => {
  const windows = compu({ uid: '1000' });
  // `revisar` says no while `comprobar` still finds the account, and `prepararLinux` trusts the
  // latter before starting anything.
  windows.linux.revisar = async () => false;
  assert.deepEqual(await windows.abrir().respuestas.prepararLinux(), { ok: true });
});

test('si falla, dice en qué paso, por qué y qué hacer, aunque lo último llegue tarde', async () => {
  const windows = compu();
  const preparar = () => windows.abrir().respuestas.prepararLinux();
  // Acaba antes que lo que dejó escribiendo.
  windows.powershell(`echo 'varemo: paso 2'
    (sleep 0.3; echo 'Wsl/CreateVm/HCS/HCS_E_HYPERV_NOT_INSTALLED') & exit 1`);
  // The late line arrives 0.3 s after the exit, within the 2 s allowed, and decides both `ultimos`
  // and `virtualizacion`. The script's own announcement is left out of `ultimos`.
  assert.deepEqual(await preparar(), {
    error:
      'No se pudo terminar en el paso 2, “bajar Ubuntu”. Vuelve a intentarlo: sigue donde se quedó. Abajo, lo último que dijeron Windows y Linux.',
    ultimos: ['Wsl/CreateVm/HCS/HCS_E_HYPERV_NOT_INSTALLED'],
    virtualizacion: true,
    paso: 2,
  });
  // A failure removes the mark, so reopening does not offer to continue it.
  assert.equal(windows.marca(), null);

  rmSync(join(windows.system32, 'WindowsPowerShell'), { recursive: true });
  assert.deepEqual(await preparar(), {
    error: 'No se pudo abrir PowerShell para preparar tu compu.',
  });
  rmSync(join(windows.recursos, 'windows'), { recursive: true });
  assert.match(JSON.stringify(await preparar()), /tu antivirus lo apartó/);
  assert.equal(windows.marca(), null);
});

test('la frase de una falla sólo aconseja lo que vio', () => {
  const frase = (salida: string[], error: string | null = null, paso = 4) =>
    errorLlano(error, { paso, falta: null, salida });
  assert.match(
    frase(['E: Failed to fetch http://…']),
    /Revisa tu internet y vuelve a intentarlo\./,
  );
  // Both a connection and a certificate failure are present; the certificate one must win, or the
  // advice would be to check the internet.
  assert.match(
    frase(['NewConnectionError', 'curl: (60) SSL certificate problem: unable to get…']),
    /casi siempre el antivirus: páusalo/,
  );
  for (const lleno of [
    'cp: No space left on device',
    "E: You don't have enough free space in /var/",
  ])
    assert.match(frase([lleno]), /libera espacio/);
  for (const otra of [
    'wsl --install --no-distribution: 1618',
    'E: Could not get lock /var/lib/dpkg/',
  ])
    assert.match(frase([otra]), /espera a que termine/);
  assert.doesNotMatch(frase(['E: algo']), /internet/);
  assert.match(frase([], 'permiso', 1), /elige “Sí”\.$/);
  assert.match(
    errorLlano(null, { paso: 7, falta: 'Claude Code', salida: [] }),
    /“la revisión”\. Falta Claude Code\./,
  );
  // Step 0 means no step was ever announced, so there is none to name.
  assert.match(frase([], null, 0), /^No se pudo empezar/);
  // Repeats, blanks and the script's own announcements are dropped.
  assert.deepEqual(ultimos(['a', 'a', 'varemo: paso 1', ' ', 'b']), ['a', 'b']);
  // A carriage return redraws the same line, so only the last piece with text remains.
  assert.equal(limpiar('10%\r20%\r'), '20%');
  // A step beyond the seven and a line without the prefix are both no announcement.
  assert.deepEqual([leer('varemo: paso 9'), leer('paso 1')], [null, null]);
});

test('reinicia Windows, y dice si no pudo', async () => {
  const windows = compu();
  const { respuestas } = windows.abrir();
  // There is no `shutdown.exe` yet, so the launch itself fails.
  assert.equal(await respuestas.reiniciarCompu(), false);
  // Written aside and then renamed, so the loop below can never find the file half written.
  windows.programa(
    'shutdown.exe',
    `echo "$*" > '${windows.system32}/apagar.tmp'
    mv '${windows.system32}/apagar.tmp' '${windows.system32}/apagar'`,
  );
  // True means the program started, not that it finished, which is why its output is waited for.
  assert.equal(await respuestas.reiniciarCompu(), true);
  while (!existsSync(join(windows.system32, 'apagar')))
    await new Promise(listo => setTimeout(listo, 20));
  assert.equal(windows.leer('apagar'), '/r /t 0\n');
  assert.deepEqual(await respuestas.bitacoraLinux(), { error: 'Todavía no hay nada escrito.' });
});
