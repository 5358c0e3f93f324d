/*
 * Tests how the application closes, hides, reopens and keeps the computer awake, joining the real
 * salida, ventana and estado to a test desktop that records requested actions in pedido and
 * dialogs in cajas. Several tests open that set through abrir, fire desktop events or call salida,
 * and compare the recorded order. The last one runs this same file as a child process, with
 * LECTURA_TRABADA set, to see a real process end while a read is blocked.
 */
import assert from 'node:assert/strict';
import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { readFile } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { fileURLToPath } from 'node:url';
import { acabar } from './acabar.ts';
import { carpetaPasajera } from './archivos.ts';
import { EscritorioDePrueba } from './de-prueba.ts';
import { SIN_TRABAJO, type TrabajoEnCurso, textoSalida } from './despierta.ts';
import { crearEstado } from './estado.ts';
import { crearSalida } from './salida.ts';
import { crearVentana } from './ventana.ts';

// El mismo archivo, corrido aparte, se queda leyendo algo que nunca llega y quiere acabar.
if (process.env.LECTURA_TRABADA) {
  // The parent test looks for this text to know that the child reached its exit event.
  process.on('exit', () => console.log('se despide'));
  readFile(process.env.LECTURA_TRABADA, () => {});
  acabar();
}

/**
 * Hands the trabajo object back to the test: salida reads it through trabajos, so changing it
 * later changes what counts as work in progress.
 */
async function abrir({ mac = false, trabajo = {} as Partial<TrabajoEnCurso> } = {}) {
  const prueba = new EscritorioDePrueba();
  const estado = crearEstado();
  const { escritorio, pedido } = prueba;
  const en = (que: string) => async () => void pedido.push(que);
  const salida = crearSalida({
    escritorio,
    estado,
    mac,
    foto: false,
    trabajos: () => [() => ({}), () => trabajo],
    alSalir: () => [
      en('sesiones'),
      async () => {
        // Fails between two recorded steps, so finding marca in pedido proves that the shutdown
        // went on.
        throw new Error('un paso falla');
      },
      en('marca'),
    ],
    acabar: en('acabar'),
    anotar: () => {},
  });
  let xVista = false;
  await crearVentana(
    {
      escritorio,
      estado,
      salida,
      mac,
      linux: { activo: () => false },
      letra: { leerLetra: () => 'normal', atajo: () => {} },
      marca: {
        faltaAvisarLaX: () => !xVista,
        xVista() {
          xVista = true;
        },
      },
      interruptores: { foto: false, humo: null, hora: null, auditorias: [], cursorReal: false },
    },
    null,
    () => {},
  );
  prueba.sucede('cuadro');
  // Emptied in place because the desktop goes on pushing to this same array; what opening asked
  // for is dropped.
  pedido.length = 0;
  return { prueba, pedido, estado, salida, trabajo };
}
const APAGADO = ['sesiones', 'marca', 'cerrar', 'acabar'];
const pasa = () => new Promise(r => setImmediate(r));

test('cerrar la ventana con trabajo pregunta; seguir trabajando no cambia nada', async () => {
  const { prueba, pedido, estado, trabajo } = await abrir({ trabajo: { corridas: 1 } });
  assert.equal(await prueba.sucede('quererCerrar'), false);
  assert.deepEqual([estado.saliendo, pedido], [false, []]);
  assert.match(
    prueba.cajas[0]!.detalle!,
    /^Un papel se sigue haciendo: termina solo, .*\n\nPara dejarlo/,
  );

  // Button 1 is the answer that leaves; the default used above kept the window open.
  prueba.boton = 1;
  assert.equal(await prueba.sucede('quererCerrar'), true);
  await prueba.sucede('cerrarse');
  await pasa();
  // Un paso que falla no detiene a los demás, y ya no se pregunta otra vez.
  assert.deepEqual(pedido, APAGADO);
  // Two dialogs, one per attempt to close: cerrarse did not ask a third time.
  assert.deepEqual([prueba.cajas.length, estado.motivoSalida], [2, 'ventana']);
  assert.equal(trabajo.corridas, 1);
});

test('salir sin nada que perder no pregunta y apaga una sola vez', async () => {
  const { prueba, pedido, salida } = await abrir({ trabajo: { leyes: true } });
  // Two calls at once must share one shutdown, or the steps would appear twice in pedido. leyes
  // alone is not work to ask about.
  await Promise.all([salida.salir(), salida.salir()]);
  assert.deepEqual([prueba.cajas.length, pedido], [0, APAGADO]);

  // Cerrada mientras abría, aunque un papel se siga haciendo: no hay ventana donde preguntarlo.
  const otra = await abrir({ trabajo: { corridas: 1 } });
  otra.estado.ventanaLista = false;
  await otra.salida.salir();
  assert.deepEqual([otra.prueba.cajas.length, otra.pedido], [0, APAGADO]);
});

test('en la Mac la X esconde la ventana, sólo la primera vez lo explica y desde el Dock se sale', async () => {
  const { prueba, pedido, estado } = await abrir({ mac: true, trabajo: { asistente: true } });
  assert.equal(await prueba.sucede('quererCerrar'), false);
  // The second X hides the window without the dialog, since xVista was recorded the first time.
  assert.equal(await prueba.sucede('quererCerrar'), false);
  assert.deepEqual(pedido, ['ocultar', 'ocultar']);
  assert.deepEqual(
    prueba.cajas.map(c => c.mensaje),
    ['Varemo sigue abierto'],
  );
  // Ya escondida, cerrarla es salir desde el Dock.
  prueba.minimizada = true;
  prueba.boton = 1;
  assert.equal(await prueba.sucede('quererCerrar'), true);
  assert.equal(prueba.cajas.at(-1)!.mensaje, 'Varemo sigue trabajando');
  assert.equal(estado.motivoSalida, null);
});

test('abrirla otra vez la trae al frente; si se está cerrando, la vuelve a abrir una vez', async () => {
  const { pedido, salida, estado } = await abrir();
  await salida.otroInicio();
  assert.deepEqual(pedido.splice(0), ['restaurar', 'mostrar', 'enfocar']);
  // Cuando apenas abre, lo que hay es «Abriendo Varemo…».
  Object.assign(estado, { abriendo: estado.ventana, ventana: null, ventanaLista: false });
  // With only abriendo set, the request goes to that window and mostrar is not asked for.
  await salida.otroInicio();
  assert.deepEqual(pedido.splice(0), ['restaurar', 'enfocar']);
  estado.saliendo = true;
  await salida.otroInicio();
  await salida.otroInicio();
  assert.deepEqual(pedido.splice(0), ['reabrir']);
  const otra = await abrir();
  Object.assign(otra.estado, { saliendo: true, motivoSalida: 'actualizacion' });
  await otra.salida.otroInicio();
  assert.deepEqual(otra.pedido, []);
  // La acaba de cerrar, y la aplicación todavía no lo sabe.
  const cerrada = await abrir();
  cerrada.estado.ventana!.restaurar = async () => {
    // saliendo changes only in a later turn of the event loop, after restaurar has been called and
    // is failing, so otroInicio has to cope with learning it late.
    setImmediate(() => Object.assign(cerrada.estado, { saliendo: true }));
    throw new Error('El navegador ya no está.');
  };
  await cerrada.salida.otroInicio();
  assert.deepEqual(cerrada.pedido, ['reabrir']);
});

test('la compu no se duerme mientras algo trabaja', async () => {
  const { pedido, salida, trabajo } = await abrir();
  // The cases run in order on one salida, and a request is expected only when the state changes:
  // leyes turns it on, the next two keep it, and a last step 5 minutes old turns it off.
  const casos: [Partial<TrabajoEnCurso>, string[]][] = [
    [{}, []],
    [{ leyes: true }, ['despierta true']],
    [{ preparando: true }, []],
    [{ ultimoPasoAgente: Date.now() - 4 * 60_000 }, []],
    [{ ultimoPasoAgente: Date.now() - 5 * 60_000 }, ['despierta false']],
  ];
  for (const [ahora, pide] of casos) {
    // SIN_TRABAJO goes first to wipe the fields left by the previous case.
    Object.assign(trabajo, SIN_TRABAJO, ahora);
    salida.vigilarDespierta();
    assert.deepEqual(pedido.splice(0), pide);
  }
});

test('la pregunta al salir dice todo lo que se detiene, y nada más', () => {
  const [copia, sat, legajo] = [true, true, true];
  const todo = { asistente: true, aparte: 2, detras: 3, corridas: 2, copia, sat, legajo };
  // Only the first 46 characters of each paragraph are compared, enough to tell which ones appear
  // and in what order.
  const parrafos = (t: Partial<TrabajoEnCurso>, mac = false) =>
    textoSalida({ ...SIN_TRABAJO, ...t }, mac)
      ?.split('\n\n')
      .map(p => p.slice(0, 46));
  assert.deepEqual(parrafos(todo, true), [
    'El asistente está a media tarea: si sales, se ',
    'El asistente sigue trabajando por detrás en 3 ',
    '2 papeles se siguen haciendo: terminan solos, ',
    'Varemo está copiando tus carpetas: si sales, l',
    'Varemo está bajando del SAT: si sales, se deti',
    'Varemo está armando un legajo: si sales, se de',
    'Para dejarlo trabajando, cierra sólo la ventan',
  ]);
  assert.equal(parrafos({ aparte: 1 })![0], 'Un asistente sigue trabajando aparte: si sales');
  assert.deepEqual(parrafos({ sinGuardar: true }), [
    'Lo último que platicaste no se ha podido guard',
  ]);
  // leyes and a recent agent step keep the computer awake in the test above, but do not lead to a
  // question.
  assert.equal(parrafos({ leyes: true, ultimoPasoAgente: Date.now() }), undefined);
});

test('una lectura que nunca regresa no deja a la aplicación viva sin verse', {
  skip: process.platform === 'win32',
  timeout: 60_000,
}, async t => {
  const casa = carpetaPasajera();
  const tubo = join(casa, 'nunca');
  // Opening a named pipe for reading blocks until someone opens it for writing, and nobody does.
  execFileSync('mkfifo', [tubo]);
  const hijo: ChildProcess = spawn(process.execPath, [fileURLToPath(import.meta.url)], {
    env: { ...process.env, LECTURA_TRABADA: tubo },
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  t.after(() => hijo.kill('SIGKILL'));
  let dicho = '';
  hijo.stdout!.on('data', d => {
    dicho += d;
  });
  // close comes after the output streams end, so dicho is complete when checked.
  await new Promise(r => hijo.on('close', r));
  assert.match(dicho, /se despide/);
});
