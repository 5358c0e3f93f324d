/*
 * Tests the panel's rounds against real folders in a temporary place, with a fake window that
 * records what the page is told. Most tests write an audit, run a round and compare either those
 * messages or the full record from datosVisor. The ones about respuestaDe skip the panel: they
 * build rounds by hand and finish each program when they choose, so the order of start, change and
 * answer is fixed.
 */
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { mkdirSync, renameSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import test from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { puerta } from '../../carpetas/principal/puerta.ts';
import { enElAno } from '../../nucleo/principal/ano.ts';
import { carpetaPasajera } from '../../nucleo/principal/archivos.ts';
import { comoTrabajo } from '../../puente/comun/trabajo.ts';
import type { CambiosDelPanel } from '../comun/registro.ts';
import { panelDePrueba } from './de-prueba.ts';
import { archivo, desde, nuevaVuelta, respuestaDe } from './fuentes.ts';

/**
 * One folder for the whole file. `Una` and `Otra` are used by two tests, which works because
 * auditoria accepts a folder that exists and writes both of its files again.
 */
const casa = carpetaPasajera();

/**
 * The alta lists two years but `avance` fills only 2026, so the tests that set no year count on
 * 2026 being the one in view.
 */
function auditoria(nombre: string, papeles: object[]) {
  const trabajo = join(casa, nombre);
  mkdirSync(join(trabajo, '_control', 'corridas'), { recursive: true });
  // Text goes to disk as it is, which lets a test leave a half-written JSON; anything else is
  // serialized first.
  const escribir = (que: string, dice: unknown) =>
    writeFileSync(
      join(trabajo, '_control', que),
      typeof dice === 'string' ? dice : JSON.stringify(dice),
    );
  escribir('alta.json', { empresa: nombre, ejercicios: { 2025: {}, 2026: {} } });
  const avance = (suyos: object[]) =>
    escribir('avance.json', { ejercicios: { 2026: { rubros: [], papeles: suyos } } });
  avance(papeles);
  return { trabajo, escribir, avance };
}

/**
 * The panel asks for the folder through a function, so assigning `estado.carpeta` is how a test
 * opens another audit, even with a round pending. A null in `dichos` means the page was told to
 * clear itself.
 */
function abrir(primera: string) {
  const dichos: (CambiosDelPanel | null)[] = [];
  const estado = {
    carpeta: primera as string | null,
    ejercicio: null as string | null,
    escondida: false,
    solos: false,
    ventana: {
      decir: (_: string, cambios: CambiosDelPanel | null) => dichos.push(cambios),
      // Gives `escondida` whatever the expression, since the panel only asks whether the document
      // is hidden.
      evaluar: async () => estado.escondida,
    },
  };
  const panel = panelDePrueba(() => estado.carpeta, estado);
  return { panel, dichos, estado };
}

test('la página recibe todo una vez y después sólo lo que cambió', async () => {
  const { trabajo, avance, escribir } = auditoria('Norte', [{ nombre: 'Bancos', estado: 'listo' }]);
  const { panel, dichos } = abrir(trabajo);
  await panel.vuelta();
  await panel.vuelta();
  // The second round reads again, but each value has the same text as the one already told, so no
  // message goes out.
  assert.equal(dichos.length, 1);
  assert.equal(dichos[0]!.empresa, 'Norte');
  assert.deepEqual(dichos[0]!.sinLeer, []);

  avance([{ nombre: 'Bancos', estado: 'revisado' }]);
  await panel.vuelta();
  // `trabajo` goes with every partial message, so the page knows whose change it is; only `avance`
  // differs in text here.
  assert.deepEqual(Object.keys(dichos[1]!), ['trabajo', 'avance']);

  // A medio escribir, sigue lo último bueno.
  escribir('avance.json', '{"ejercicios": {');
  await panel.vuelta();
  // Still two messages: the broken read changes neither `avance` nor `falla` the first time.
  assert.equal(dichos.length, 2);
  assert.equal((await panel.datosVisor())!.avance!.papeles[0]!.estado, 'revisado');
});

test('una auditoría quieta se mira con pocas preguntas, y lo que cambia en ella se ve tan pronto como siempre', async t => {
  const { trabajo, avance } = auditoria('Quieta', [{ nombre: 'Bancos', estado: 'listo' }]);
  const { panel, dichos, estado } = abrir(trabajo);
  estado.ejercicio = '2026';
  // Only Date is faked. The waits in vueltaSiHaceFalta compare Date.now(), while file reads and
  // promises go on for real.
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
  /** Lo que se le pregunta a sus carpetas en ese rato, mirando cada dos segundos. */
  const preguntas = async (segundos: number) => {
    // The spies still call the real methods, so the rounds work as usual while their questions are
    // counted.
    const hechas = (['datos', 'listar', 'leer', 'exigirJson', 'repasar'] as const).map(que =>
      t.mock.method(puerta, que),
    );
    for (let van = 0; van < segundos; van += 2) {
      t.mock.timers.tick(2000);
      await panel.vueltaSiHaceFalta();
    }
    for (const { mock } of hechas) mock.restore();
    // Restoring a mock puts the method back but keeps its call count, so it can still be added up
    // here.
    return hechas.reduce((suma, { mock }) => suma + mock.callCount(), 0);
  };
  // The first minute includes the full first read, so it is left out of the count. The second has
  // 30 rounds, and 45 questions allow one for each plus fifteen for the deeper looks.
  await preguntas(60);
  const enUnMinuto = await preguntas(60);
  assert.ok(enUnMinuto <= 45, `fueron ${enUnMinuto}`);

  // Lo que no está junto a sus registros se ve en ocho segundos.
  const corrida = join(trabajo, '_control', 'corridas', 'c1');
  // The new folder sits inside `corridas`, so the listing of `_control` stays the same and does
  // not reveal it.
  mkdirSync(corrida);
  writeFileSync(
    join(corrida, 'estado.json'),
    '{"id":"c1","estado":"terminada","ejercicio":"2026"}',
  );
  // Four rounds of two seconds: by the last one 8000 ms have passed since the previous deeper
  // look, whenever that was.
  await preguntas(8);
  assert.equal(dichos.at(-1)!.corridas?.length, 1);

  avance([{ nombre: 'Bancos', estado: 'revisado' }]);
  // No time has passed, yet this is seen at once: writing in `_control` changes its listing, and
  // that skips the eight-second wait.
  await panel.vueltaSiHaceFalta();
  assert.equal(dichos.at(-1)!.avance!.papeles[0]!.estado, 'revisado');

  // Con la ventana escondida ni eso se pregunta a cada rato; al volver a ella, sí.
  estado.escondida = true;
  avance([{ nombre: 'Bancos', estado: 'listo' }]);
  // This round still reads, because the panel learns that the window is hidden only at its end.
  // The next one finds 0 ms elapsed of the 30,000 it must wait and returns, so the page stays at
  // 'listo'.
  await panel.vueltaSiHaceFalta();
  avance([{ nombre: 'Bancos', estado: 'revisado' }]);
  await panel.vueltaSiHaceFalta();
  const enQueVa = () => dichos.at(-1)!.avance!.papeles[0]!.estado;
  assert.equal(enQueVa(), 'listo');
  estado.escondida = false;
  // Coming back forces a round and marks the window as visible, which is why the change after it
  // is seen without any tick.
  await panel.da.alEnfocar();
  assert.equal(enQueVa(), 'revisado');
  avance([{ nombre: 'Bancos', estado: 'listo' }]);
  await panel.vueltaSiHaceFalta();
  assert.equal(enQueVa(), 'listo');

  // A la vista, y sin nadie en la compu, tampoco.
  estado.solos = true;
  avance([{ nombre: 'Bancos', estado: 'revisado' }]);
  await panel.vueltaSiHaceFalta();
  assert.equal(enQueVa(), 'listo');
  // Exactly the wait for when nobody is there: the check is a strict less-than, so at 120,000 ms
  // the round goes ahead.
  t.mock.timers.tick(120_000);
  await panel.vueltaSiHaceFalta();
  assert.equal(enQueVa(), 'revisado');
});

test('lo que falta, se dañó o no contesta deja lo último que se vio, con su causa', async () => {
  const { trabajo, escribir, avance } = auditoria('Oeste', [{ nombre: 'Caja' }]);
  const { panel } = abrir(trabajo);
  // Each look runs a round and demands that the last good data is still there, then gives null if
  // all is well or the failure's two fields. The inner `avance` is what was read and hides the
  // outer one, which writes.
  const ver = async () => {
    await panel.vuelta();
    const { empresa, avance, falla } = (await panel.datosVisor())!;
    assert.deepEqual([empresa, avance?.papeles.length], ['Oeste', 1]);
    return falla && [falla.sinCarpeta, falla.frase];
  };
  assert.equal(await ver(), null);

  renameSync(trabajo, `${trabajo} (otra)`);
  const [sinCarpeta, frase] = (await ver())!;
  assert.equal(sinCarpeta, true);
  assert.match(String(frase), /^No encuentro la carpeta.*búscala/);
  renameSync(`${trabajo} (otra)`, trabajo);
  assert.equal(await ver(), null);

  escribir('avance.json', '{"ejercicios": {');
  // The first bad read is forgiven; the same damage in the next round is reported, so these two
  // calls must stay in this order.
  assert.equal(await ver(), null, 'alguien puede estarlo escribiendo');
  assert.match(String((await ver())![1]), /«avance.json».*se dañó/);

  // Recién abierta, se sigue de donde lo deja el plugin al cambiarlo.
  mkdirSync(join(trabajo, '_control', 'anteriores'));
  escribir('anteriores/avance.json', { ejercicios: { 2026: { papeles: [{ nombre: 'Caja' }] } } });
  // A new panel has no earlier record to fall back on, so with `avance.json` still broken its one
  // paper has to come from the copy in `anteriores`.
  const otro = abrir(trabajo).panel;
  await otro.vuelta();
  assert.equal((await otro.datosVisor())!.avance?.papeles.length, 1);
  // Que ya no esté tampoco es que no haya ninguno.
  rmSync(join(trabajo, '_control', 'avance.json'));
  const uno = abrir(trabajo).panel;
  await uno.vuelta();
  assert.equal((await uno.datosVisor())!.avance?.papeles.length, 1);

  // Windows has no mkfifo, so the test ends here there, without the checks on set-aside files.
  if (process.platform === 'win32') return;
  // Opening a FIFO for reading blocks until someone writes to it, which gives a file that exists
  // and does not answer.
  execFileSync('mkfifo', [join(trabajo, '_control', 'avance.json')]);
  assert.match(String((await ver())![1]), /no contesta/);
  rmSync(join(trabajo, '_control', 'avance.json'));
  avance([{ nombre: 'Caja' }]);
  // The blocked read may take a while to let go, so it looks every 50 ms until no failure is left;
  // it has no limit of its own.
  while (await ver()) await pausa(50);

  // El que un programa ya apartó se lee bien, y le puede faltar lo último: se dice unos días.
  const apartar = (dias: number, cual = 'solicitudes.json') => {
    // The age goes in the file's name, with the colons taken out. Every file is written just now,
    // so its date on disk could not tell 8 days from 2.
    const cuando = new Date(Date.now() - dias * 24 * 60 * 60_000).toISOString().replaceAll(':', '');
    escribir(`dañados/${cuando} ${cual}`, '{');
  };
  // escribir does not create folders, so this one has to exist before the first apartar.
  mkdirSync(join(trabajo, '_control', 'dañados'));
  // Eight days is already too old to mention, while two days is still reported.
  apartar(8);
  assert.equal(await ver(), null);
  apartar(2);
  assert.match(String((await ver())![1]), /^Se dañó «solicitudes.json».*falte lo más reciente\.$/);
  apartar(1, 'mejoras.jsonl');
  assert.match(String((await ver())![1]), /^Se dañaron .*«mejoras.jsonl»/);
});

test('un avance que no se pudo leer ni una vez no es una auditoría por preparar', async () => {
  const { trabajo, escribir, avance } = auditoria('Sur', []);
  escribir('avance.json', '{');
  const { panel, dichos } = abrir(trabajo);
  await panel.vuelta();
  // A null `avance` alone would look like an audit with nothing prepared; `sinLeer` tells the page
  // it was never read. The first good read empties it.
  assert.ok(dichos[0]!.sinLeer!.includes('avance'));
  avance([{ nombre: 'Caja' }]);
  await panel.vuelta();
  assert.equal(dichos[1]!.avance?.papeles.length, 1);
  assert.deepEqual(dichos[1]!.sinLeer, []);
});

test('al cambiar de auditoría lo de la anterior se quita antes de leer la nueva', async () => {
  const una = auditoria('Una', []);
  const otra = auditoria('Otra', []);
  const { panel, dichos, estado } = abrir(una.trabajo);
  await panel.vuelta();
  // The folder changes with this round pending. Its loop repeats until what it read is still what
  // is open, so waiting for it is enough and the round after it adds no message.
  const enCurso = panel.vuelta();
  estado.carpeta = otra.trabajo;
  await enCurso;
  await panel.vuelta();
  assert.deepEqual(
    dichos.map(uno => uno?.empresa ?? null),
    ['Una', null, 'Otra'],
  );
  // Al volver, lo último que se vio está ahí mientras se lee; después llega sólo lo que cambió.
  una.avance([{ nombre: 'Bancos' }]);
  estado.carpeta = una.trabajo;
  await panel.vuelta();
  // The remembered record goes out first, still with 0 papers. After reading, only the difference
  // follows, so it has 1 paper and no `empresa`.
  assert.deepEqual(
    dichos.slice(3).map(uno => [uno?.empresa, uno?.avance?.papeles.length]),
    [
      ['Una', 0],
      [undefined, 1],
    ],
  );
  estado.carpeta = null;
  await panel.vuelta();
  assert.equal(dichos.at(-1), null);
});

test('cada año de una auditoría es otro panel: al pasar de uno a otro no queda nada del anterior', async () => {
  const { trabajo, escribir } = auditoria('Dos años', []);
  const del = (nombre: string) => ({ rubros: [], papeles: [{ nombre }] });
  escribir('avance.json', { ejercicios: { 2025: del('De 2025'), 2026: del('De 2026') } });
  const { panel, dichos, estado } = abrir(trabajo);
  for (const ano of ['2026', '2025', '2026']) {
    estado.ejercicio = ano;
    await panel.vuelta();
    const { ejercicio, avance, trabajo: suya } = (await panel.datosVisor(trabajo))!;
    assert.deepEqual(
      [suya, ejercicio, avance!.papeles[0]!.nombre],
      [comoTrabajo(trabajo, ano), ano, `De ${ano}`],
    );
  }
  // Three rounds give four messages: 2025 is new, so the page is cleared before it, while the
  // second 2026 comes from memory and reading it again changes nothing.
  assert.deepEqual(
    dichos.map(uno => uno && uno.ejercicio),
    ['2026', null, '2025', '2026'],
  );
  // Lo que se pidió en el otro año no se contesta con lo de éste.
  assert.equal(await enElAno(trabajo, '2025', () => panel.datosVisor(trabajo)), null);
});

test('un programa corre al abrir y cuando cambia lo que mira, uno a la vez', async () => {
  const { trabajo, escribir } = auditoria('Este', []);
  let corridas = 0;
  let acabar = () => {};
  const mira = archivo('_control/x.json', dicho => dicho);
  // `acabar` belongs to the latest run and answers with the number of runs so far, so a result of
  // 2 after doubling means the first run and 4 the second.
  const respuesta = respuestaDe({
    cuando: [mira],
    correr: () => {
      corridas++;
      return new Promise<number>(listo => {
        acabar = () => listo(corridas);
      });
    },
    alAcabar: () => {},
  });
  const doble = desde([respuesta], n => (n ?? 0) * 2);
  const dar = () => doble(nuevaVuelta(trabajo, puerta));
  assert.equal(await dar(), 0);
  escribir('x.json', [1]);
  assert.equal(await dar(), 0);
  assert.equal(corridas, 1, 'sigue la primera');
  acabar();
  // setImmediate comes after the pending promise callbacks, so the answer is already stored when
  // it is asked for again.
  await new Promise(setImmediate);
  assert.equal(await dar(), 2);
  acabar();
  await new Promise(setImmediate);
  assert.equal(await dar(), 4, 'lo que cambió mientras corría también se mira');
  assert.equal(corridas, 2);

  // Lo que en Windows falló porque Linux dormía no espera un minuto a intentarse otra vez.
  const enLinux = respuestaDe({
    cuando: [],
    correr: async (_, { linuxListo }) => {
      if (!linuxListo) throw new Error('Linux no contestó.');
      return 'sí';
    },
    alAcabar: () => {},
  });
  // In each pass the first call starts the program and the second sees how it ended. The failure
  // with Linux asleep leaves null, and the next pass gets 'sí' with no wait between them.
  for (const [listo, dice] of [
    [false, null],
    [true, 'sí'],
  ] as const) {
    const una = () => enLinux(nuevaVuelta(trabajo, puerta, null, listo));
    await una();
    await new Promise(setImmediate);
    assert.equal(await una(), dice);
  }
});

// `leyo` is fixed when a run starts, so each answer shows which value of `hay` that run saw. The
// round receives `decididas` as a function, which lets respuestaDe notice a decision made during
// the run.
test('lo que la persona decide mientras corre un programa no se ve otra vez como estaba', async t => {
  let [hay, decididas] = [1, 0];
  let acabar = () => {};
  const respuesta = respuestaDe<number>({
    cuando: [async () => hay],
    correr() {
      const leyo = hay;
      return new Promise(listo => {
        acabar = () => listo(leyo);
      });
    },
    alAcabar: () => {},
  });
  const dar = () => respuesta(nuevaVuelta('/a', puerta, null, true, () => decididas));
  const contestar = async () => {
    acabar();
    await new Promise(setImmediate);
    return dar();
  };
  const decidir = () => {
    hay++;
    decididas++;
  };
  await dar();
  assert.equal(await contestar(), 1);
  hay++;
  await dar();
  decidir();
  // The run that read 2 started before the decision took `hay` to 3, so its answer is dropped and
  // 1 stays. The run after it answers 3, and 2 is never seen.
  assert.deepEqual([await contestar(), await contestar()], [1, 3]);

  // A quien decide sin parar también se le pone al día lo demás.
  decidir();
  await dar();
  const vistas: unknown[] = [];
  for (let van = 0; van < 3; van++) {
    decidir();
    vistas.push(await contestar());
  }
  // Every run here is overtaken by a decision. The answers 4 and 5 are held back and 3 stays, but
  // the third in a row, 6, is let through even though `hay` is already 7.
  assert.deepEqual(vistas, [3, 3, 6]);

  // Del que tarda no se espera otra.
  t.mock.timers.enable({ apis: ['Date'], now: Date.now() });
  decidir();
  // The run that read 7 now seems to have taken 40 seconds, so its answer is accepted although a
  // decision moved `hay` to 8 meanwhile.
  t.mock.timers.tick(40_000);
  assert.equal(await contestar(), 7);
});

test('al volver a una auditoría, lo que sus programas ya dijeron sigue mientras contestan otra vez', async () => {
  const acabar: (() => void)[] = [];
  const respuesta = respuestaDe({
    cuando: [],
    correr: (trabajo, { ejercicio }) =>
      new Promise<string>(listo => {
        acabar.push(() => listo(`${trabajo} ${ejercicio}`));
      }),
    alAcabar: () => {},
  });
  const dar = (trabajo: string, ano: string) => respuesta(nuevaVuelta(trabajo, puerta, ano));
  const contestar = async () => {
    // Taking the callback out leaves in `acabar` only the runs still unanswered, which is what the
    // last check counts.
    acabar.pop()!();
    await new Promise(setImmediate);
  };
  for (const [trabajo, ano] of [
    ['una', '2025'],
    ['una', '2026'],
    ['otra', '2026'],
  ] as const) {
    assert.equal(await dar(trabajo, ano), null, 'lo de otra, o de otro año, no vale');
    await contestar();
  }
  // `cuando` is empty, so nothing watched has changed: going back is enough to start another run,
  // and the old answer for that folder and year is given meanwhile.
  assert.equal(await dar('una', '2025'), 'una 2025');
  assert.equal(acabar.length, 1, 'y se le pregunta otra vez');
});

test('lo que se estaba leyendo de una auditoría no se pinta en la que se abrió', async () => {
  const una = auditoria('Una', []);
  const otra = auditoria('Otra', []);
  const { panel, dichos, estado } = abrir(una.trabajo);
  const enCurso = panel.vuelta();
  estado.carpeta = otra.trabajo;
  await enCurso;
  await panel.vuelta();
  // Nothing of `Una` had been told yet, so there is nothing to clear and no null comes before
  // `Otra`.
  assert.deepEqual(
    dichos.map(uno => uno?.empresa ?? null),
    ['Otra'],
  );
});
