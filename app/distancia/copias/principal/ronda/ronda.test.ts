/*
 * Tests how this computer decides when to publish its audit copies, and what it does with the
 * cloud's answers, with decisions taken elsewhere and with its own status report. The clock,
 * program runs and timers are replaced by closures that each test moves by hand, while the first
 * test writes real files in a temporary folder. `compu` ties the notice handler to the publisher
 * and leaves every program run pending until the test finishes it. The usual path is to feed an
 * answer, collect what ran, finish it and feed the next. State carries over from one assertion to
 * the next inside a test, so the steps can't be reordered.
 */
import assert from 'node:assert/strict';
import { mkdirSync, utimesSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import test from 'node:test';
import { puerta } from '../../../../cimientos/carpetas/principal/puerta.ts';
import { carpetaPasajera } from '../../../../cimientos/nucleo/principal/archivos.ts';
import type {
  CorrerPrograma,
  ProgramResult,
} from '../../../../cimientos/programas/principal/tipos.ts';
import { avisosDe, crearAplicar } from './aplicar.ts';
import { crearAviso } from './aviso.ts';
import { crearEstadoCompu } from './estado_compu.ts';
import { crearPublicar } from './publicar.ts';
import { crearVigilar, firmaVista } from './vigilar.ts';

const hayNube = async () => true;
/** Deja que corra lo que nadie espera. */
const asienta = () => new Promise(listo => setTimeout(listo, 5));

test('lo que cambia la copia se nota por sus fechas', async () => {
  const trabajo = carpetaPasajera();
  let segundo = 1_700_000_000;
  const dejar = (ruta: string) => {
    mkdirSync(dirname(join(trabajo, ruta)), { recursive: true });
    writeFileSync(join(trabajo, ruta), ruta);
    // Two quick writes could end up with the same date and look unchanged. Each call moves the
    // fake clock one second forward; `++segundo` is evaluated first, so both arguments get the new
    // value.
    utimesSync(join(trabajo, ruta), ++segundo, segundo);
  };
  dejar('_control/avance.json');
  let antes = await firmaVista(puerta, trabajo);
  // Compares with the previous signature, not the first one, so each path has to cause a change by
  // itself.
  const cambia = async (ruta: string) => {
    dejar(ruta);
    const ahora = await firmaVista(puerta, trabajo);
    const cambio = ahora !== antes;
    antes = ahora;
    return cambio;
  };
  // Most of these go from missing, which the signature counts as 0, to having a date;
  // `avance.json` already existed, so it covers a rewrite. `join` turns `_control` plus
  // `../Estado.MD` into a note in the root, where the upper-case extension must count too.
  for (const ruta of [
    'avance.json',
    'preguntas.json',
    'sellos.jsonl',
    'independencia_anual.json',
    'saldos_iniciales.json',
    'marcha.json',
    'auditable.json',
    '../Estado.MD',
    'cuadre_final.json',
    'estimaciones.json',
    'revelaciones.json',
    'mejoras.jsonl',
    'observaciones.json',
    'politicas.json',
    'contra_equipo.json',
  ].map(nombre => join('_control', nombre)))
    assert.equal(await cambia(ruta), true, ruta);
  // The signature takes the date of the `entregas` folder, not of the files inside it. Here the
  // folder goes from missing, 0, to having a date.
  assert.equal(await cambia('entregas/Bancos.xlsx'), true, 'un papel nuevo');
  // Both files land in folders that are listed, but neither is a watched name nor a note in the
  // root, so their dates must not cause a publication.
  for (const ruta of ['_control/chat.jsonl', 'Balanza.xlsx'])
    assert.equal(await cambia(ruta), false, ruta);
});

test('la copia abierta se publica al minuto de quedarse quieta, a los dos si no para, o ya si la miran', async () => {
  const aqui = { trabajo: '/a', t: 0, cambio: 0, miran: false, ocupado: false };
  const publicadas: [string, number][] = [];
  // The fake listing gives the same row for the audit's root and for `_control`. Only the
  // `_control` one moves the signature, because in the root `avance.json` is neither a note nor
  // `entregas`.
  const vigilar = crearVigilar({
    puerta: { listar: async () => [{ nombre: 'avance.json', cambio: aqui.cambio }] as never },
    abierta: () => aqui.trabajo,
    prendida: () => true,
    ahora: () => aqui.t * 1000,
    publicando: () => aqui.ocupado,
    laMiran: () => aqui.miran,
    async publicarVista([trabajo]) {
      publicadas.push([trabajo!, aqui.t]);
      return {};
    },
  });
  /** Vueltas de 10 segundos; cambia en las que se diga. */
  const pasan = async (hasta: number, cambia: (t: number) => boolean = () => false) => {
    // Each call reports only its own publications, but the clock and the watcher's memory continue
    // from the previous call.
    publicadas.length = 0;
    for (const desde = aqui.t; aqui.t < desde + hasta; ) {
      aqui.t += 10;
      // `cambia` receives the seconds since this call began, while the results carry the absolute
      // clock.
      if (cambia(aqui.t - desde)) aqui.cambio += 1;
      await vigilar();
    }
    return publicadas.map(([trabajo, t]) => `${trabajo} ${t}`);
  };
  // The first round, at 10, only records the starting signature; with no later difference there is
  // nothing to publish.
  assert.deepEqual(await pasan(100), [], 'como estaba al abrirla ya se publicó');
  // The change lands at 110 and nothing else moves, so the 60 quiet seconds are complete at 170.
  assert.deepEqual(await pasan(100, t => t === 10), ['/a 170']);
  // Changes every 30 seconds never leave a quiet minute. The first pending one is at 210, so the
  // two-minute limit falls at 330; that publication clears the wait, the next change at 360 starts
  // another, and it ends at 480.
  assert.deepEqual(await pasan(300, t => t % 30 === 10), ['/a 330', '/a 480']);
  await pasan(120);
  aqui.miran = true;
  assert.deepEqual(await pasan(40, t => t === 10 || t === 30), ['/a 630', '/a 650']);
  aqui.ocupado = true;
  // The change at 670 is noticed but stays pending while another publication runs. It goes out at
  // 690, the first round after that one ends, with no new change needed.
  assert.deepEqual(await pasan(20, t => t === 10), []);
  aqui.ocupado = false;
  assert.deepEqual(await pasan(10), ['/a 690']);
  // The date and the open audit change together: a different folder replaces the stored signature
  // instead of being compared with it.
  aqui.cambio += 1;
  aqui.trabajo = '/b';
  assert.deepEqual(await pasan(100), [], 'la que se abre empieza de cero');
});

/** Un programa que se tarda lo que se le diga. */
function compu() {
  const corridos: { que: string; entrada?: string | undefined; acaba(salida: unknown): void }[] =
    [];
  // The promise stays open until the test calls `acaba`, which makes it possible to act while a
  // run is still going.
  const programa: CorrerPrograma = (nombre, args, opciones) =>
    new Promise(contestar => {
      // Sin esto, la copia diría que a esta compu le faltan todos los libros de normas.
      if (args[0] === 'publicar') assert.ok(opciones?.conEntorno?.VAREMO_NORMAS);
      const acaba = (salida: unknown) =>
        contestar({ codigo: 0, salida: JSON.stringify(salida) } as ProgramResult);
      corridos.push({ que: [nombre, ...args].join(' '), entrada: opciones?.entrada, acaba });
    });
  const anotado: string[] = [];
  const anotar = (texto: string) => void anotado.push(texto);
  // Delayed tasks are kept here instead of on a timer: the test runs them by hand, and cancelling
  // takes them out of the list.
  const luego: (() => unknown)[] = [];
  let [avisos, cuentas] = [0, 0];
  // `aviso` and `publicar` need each other. The arrow functions look up the other one when called,
  // so `publicar` may be declared later, as long as nothing calls it during construction.
  const aviso = crearAviso({
    anotar,
    programa,
    trabajos: async () => ['/a', '/b'],
    empresaDe: async trabajo => `huella de ${trabajo}`,
    publicarVista: (trabajos, forzar) => publicar.publicarVista(trabajos, forzar),
    aplicarDecisiones: async () => {},
    recibirConteos: async () => {},
    otroAviso: async () => {
      avisos += 1;
    },
    async leerCuenta() {
      cuentas += 1;
    },
    luego(_, tarea) {
      luego.push(tarea);
      return { cancelar: () => void luego.splice(luego.indexOf(tarea), 1) };
    },
  });
  const publicar = crearPublicar({
    anotar,
    datos: '/datos',
    programa,
    hayNube,
    prendida: () => aviso.prendida() === true,
    faltaron: () => aviso.cambio(),
  });
  return {
    aviso,
    publicar,
    corridos,
    anotado,
    luego,
    avisos: () => avisos,
    cuentas: () => cuentas,
    /** Lo que corrió desde la última vez que se preguntó. */
    async corrio() {
      await asienta();
      // `splice(0)` empties the list as it returns it, so an empty result means nothing new has
      // started since the last question.
      return corridos.splice(0);
    },
  };
}

test('lo que contesta la nube: publica todas cuando toca, y lo que se atravesó no se pierde', async () => {
  const { aviso, anotado, corrio, cuentas, publicar } = compu();
  await aviso.atenderAviso(null);
  await aviso.atenderAviso({ ok: true, pedidos: [{}] });
  assert.equal(aviso.prendida(), null);
  // An explicit `false` is different from not knowing: the state goes from `null` to `false`, and
  // no program starts even though requests come along.
  await aviso.atenderAviso({ copia: false, pedidos: [{}], decisiones: true });
  assert.deepEqual([await corrio(), aviso.prendida()], [[], false]);
  assert.equal(cuentas(), 0);

  const TODAS = 'vista.py publicar --json --trabajo /a --trabajo /b';
  await aviso.atenderAviso({ copia: true, epoca: 3 });
  const [primera] = await corrio();
  assert.equal(primera?.que, TODAS);
  // La prendieron en otra compu: en ésta se lee sin esperar a que la página pregunte por la cuenta.
  assert.equal(cuentas(), 1);
  // Cambia la llave mientras se publica: las copias no se quedan con la de antes.
  await aviso.atenderAviso({ copia: true, epoca: 4 });
  assert.deepEqual(await corrio(), []);
  primera!.acaba({ auditorias: [{ error: 'no contesta su carpeta' }] });
  await asienta();
  assert.deepEqual(anotado, ['copia para el socio: no contesta su carpeta']);
  // The same epoch 4 arrives again once the first run is over, and now everything is published;
  // the change seen halfway was still owed.
  await aviso.atenderAviso({ copia: true, epoca: 4 });
  const [otra] = await corrio();
  assert.equal(otra?.que, TODAS);
  // Lo que alguien espera en su copia sale al acabar la que va, no a la hora.
  assert.equal(await publicar.publicarVista(['/b'], true), null);
  otra!.acaba({ auditorias: [] });
  const [enseguida, ...mas] = await corrio();
  assert.deepEqual([enseguida?.que, mas], ['vista.py publicar --json --forzar --trabajo /b', []]);
  enseguida!.acaba({ auditorias: [] });
  await asienta();
  // Epoch 4 has already been published without errors, so repeating it starts nothing.
  await aviso.atenderAviso({ copia: true, epoca: 4 });
  assert.deepEqual(await corrio(), []);
  assert.equal(await publicar.publicarVista([], true), null);
});

test('si otra compu la apaga y la prende, o la nube se calló a la mitad, salen todas y no a la hora', async () => {
  const { aviso, corrio } = compu();
  const prendida = { copia: true, epoca: 3 };
  const publican = async () => {
    await aviso.atenderAviso(prendida);
    return corrio();
  };
  const [primera] = await publican();
  // The run finishes, but with an error for `/a` and no network, so the same epoch must publish
  // again. Only after the clean run below does it go quiet.
  primera!.acaba({ auditorias: [{ trabajo: '/a', error: 'No se pudo.' }], sin_red: true });
  await asienta();
  const [otra] = await publican();
  otra!.acaba({ auditorias: [] });
  await asienta();
  assert.deepEqual(await publican(), []);

  await aviso.atenderAviso({ copia: false });
  const [denuevo] = await publican();
  assert.match(denuevo!.que, /publicar --json --trabajo \/a --trabajo \/b$/);
  denuevo!.acaba({ auditorias: [] });
  await asienta();
  // También si lo supo otra pantalla, y no el aviso.
  aviso.seSupo(false);
  assert.equal((await publican()).length, 1);
});

test('mientras alguien mira una auditoría, se publica y se avisa más seguido', async () => {
  const { aviso, avisos, corrio, luego } = compu();
  await aviso.atenderAviso({ copia: true });
  for (const { acaba } of await corrio()) acaba({ auditorias: [] });
  await asienta();
  // `huella de /b` matches what the fake `empresaDe` gives for `/b`; `otra` matches no audit here.
  // The answer is handled twice, yet one publication and one delayed notice must remain.
  const miran = { copia: true, ver_pronto: ['huella de /b', 'otra'] };
  await aviso.atenderAviso(miran);
  await aviso.atenderAviso(miran);
  assert.deepEqual(
    (await corrio()).map(({ que }) => que),
    ['vista.py publicar --json --trabajo /b'],
  );
  assert.deepEqual([aviso.laMiran('/a'), aviso.laMiran('/b'), luego.length], [false, true, 1]);
  await luego.pop()!();
  assert.equal(avisos(), 1);
  // La nube no contestó: se le avisa pronto otra vez, y si tampoco, a la vuelta de siempre.
  await aviso.atenderAviso(null);
  await luego.pop()!();
  assert.equal(avisos(), 2);
  await aviso.atenderAviso(null);
  assert.equal(luego.length, 0);
  await aviso.atenderAviso(miran);
  await aviso.atenderAviso({ copia: true, ver_pronto: [] });
  assert.equal(aviso.laMiran('/b'), false);
});

test('los papeles que piden se sirven de a un encargo', async () => {
  const { aviso, corrio } = compu();
  await aviso.atenderAviso({ copia: true, pedidos: [{ id: 1 }] });
  await aviso.atenderAviso({ copia: true, pedidos: [{ id: 2 }] });
  // Turning the copy on also starts a publication, so only the `servir` runs are kept. The first
  // is never finished, and request 2 must not open a second one beside it.
  const servidos = (await corrio()).filter(({ que }) => que.includes('servir'));
  assert.deepEqual(
    servidos.map(({ que, entrada }) => [que, entrada]),
    [['vista.py servir --desde - --json --trabajo /a --trabajo /b', '[{"id":1}]']],
  );
});

test('quien abre su compu en la mañana lee un aviso de todo lo que se decidió, no quince', () => {
  const [una, otra] = ['Añil, 2026', 'Beta, 2026'].map(auditoria => ({
    quien: 'Laura',
    auditoria,
  }));
  // Up to three decisions give one notice each, even when two are identical. The fourth joins them
  // all: the title counts 4, while the person and each audit are named once.
  assert.equal(avisosDe([una!, una!, otra!]).length, 3);
  assert.deepEqual(avisosDe([una!, una!, otra!, otra!]), [
    {
      titulo: '4 cosas decididas a distancia',
      texto: 'Laura, en “Añil, 2026” y “Beta, 2026”. Cada una está en el panel de su auditoría.',
    },
  ]);
});

test('lo decidido a distancia se aplica, se avisa y se ve en su copia', async () => {
  const decisiones = [
    {
      estado: 'aplicada',
      tipo: 'platica_pendiente',
      que: 'Platicar P3',
      quien: 'Laura',
      trabajo: '/a',
      auditoria: 'Añil, 2026',
      bitacora: 'P3',
    },
    { estado: 'no_aplicada', que: 'Aprobar “Bancos”', quien: 'Laura', trabajo: '/a' },
    { estado: 'aplicada', trabajo: '/b' },
  ];
  const [avisos, hecho]: [string[], unknown[]] = [[], []];
  const aplicar = crearAplicar({
    anotar: () => {},
    hayNube,
    trabajos: async () => ['/a', '/b'],
    persona: async () => 'yo',
    // The decisions come back only if the run carries the person's identity; otherwise the
    // arguments return in their place and the expected notices wouldn't match.
    programa: async (_, args, opciones) => ({
      codigo: 0,
      salida: JSON.stringify({
        decisiones: opciones?.persona === 'yo' ? decisiones : args,
        por_decir: [{ trabajo: '/b', por_decir: [] }],
      }),
    }),
    notificar: async ({ titulo, texto }) => void avisos.push(`${titulo} | ${texto}`),
    mandarTiempo: async trabajo => hecho.push(trabajo),
    publicarVista: async (...con) => void hecho.push(con) as never,
    decirlo: async ({ trabajo }) => hecho.push(`a su asistente: ${trabajo}`),
    alAcabar: () => hecho.push('contestar'),
  });
  // Two overlapping calls must leave a single set of effects. The decision that was not applied
  // gives no notice, and the one with no author or subject falls back to general wording.
  await Promise.all([aplicar(), aplicar()]);
  assert.deepEqual(avisos, [
    'Te escribieron a distancia | Laura, en “Añil, 2026”: Platicar P3.',
    'Decidido a distancia | El socio: una decisión.',
  ]);
  // The order matters here: time is sent once per audit, then both copies are published together
  // by force, then the assistant is told, and the closing step comes last.
  assert.deepEqual(hecho, ['/a', '/b', [['/a', '/b'], true], 'a su asistente: /b', 'contestar']);
});

test('si no le llegan las copias se dice una vez, y otra en cuanto cambia', async () => {
  let t = 0;
  const mandado: unknown[] = [];
  let llega = true;
  const avisar = crearEstadoCompu({
    app: '0.1.0',
    ahora: () => t,
    configNube: async () => ({}) as never,
    async mandar(_, { problema, desde }) {
      mandado.push([problema, desde]);
      return llega ? { ok: true } : { error: 'No contestó.' };
    },
  });
  // Calls happen at minutes 0, 1, 2 and 3. The repeated `sin_red` at minute 2 sends nothing, and
  // the one at minute 1 carries the time the problem began.
  const cada = [null, 'sin_red', 'sin_red', null] as const;
  for (const problema of cada) {
    await avisar(problema);
    t += 60_000;
  }
  assert.deepEqual(mandado, [
    [undefined, undefined],
    ['sin_red', '1970-01-01T00:01:00.000Z'],
    [undefined, undefined],
  ]);
  // Que ya le llegan no espera media hora si la nube no lo supo.
  t += 30 * 60_000;
  // The loop assigns the outer `llega`, which `mandar` reads when it answers. The failed send is
  // repeated with the clock still, and after the successful one the third call stays quiet: 3 + 2
  // = 5.
  for (llega of [false, true, true]) await avisar(null);
  assert.equal(mandado.length, 5);
});
