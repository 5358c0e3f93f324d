/*
 * Checks the list of audits against real temporary folders: opening, switching, dropping, finding
 * a moved one, and surviving damaged or silent files. Most tests start from preparar, which joins
 * a real registry and the audits module to a test desktop and to listeners that write down what
 * they are told. A test then plants JSON files, calls the responses as the page would, and
 * compares three things: the registry on disk, the folder in estado, and the recorded events.
 * Reading the events empties them, so a bare call to contado discards what an earlier step left
 * behind.
 */
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import {
  mkdirSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  symlinkSync,
  writeFileSync,
} from 'node:fs';
import { dirname, join } from 'node:path';
import { test } from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { crearLinux } from '../../../cimientos/linux/principal/crear.ts';
import { enElAno } from '../../../cimientos/nucleo/principal/ano.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { crearAvisarAuditorias } from '../../../cimientos/nucleo/principal/avisar_auditorias.ts';
import { EscritorioDePrueba } from '../../../cimientos/nucleo/principal/de-prueba.ts';
import { crearEstado } from '../../../cimientos/nucleo/principal/estado.ts';
import { crearRegistro } from '../../../cimientos/nucleo/principal/registro.ts';
import { leerSistema } from '../../../cimientos/nucleo/principal/sistema.ts';
import { comoTrabajo } from '../../../cimientos/puente/comun/trabajo.ts';
import { crearLegajos } from '../../../cimientos/sellos/principal/cerrados.ts';
import { crearAuditorias } from './auditorias.ts';
import { porAno } from './lista.ts';
import { revisarMudanza } from './mudanza.ts';

/** `donde`: otro lugar para el registro, dentro de sus datos. */
function preparar(trabajan: string[] = [], donde = '') {
  const datos = carpetaPasajera();
  const prueba = new EscritorioDePrueba();
  const estado = { ...crearEstado(), ventana: prueba.ventana };
  const linux = crearLinux(leerSistema(datos));
  const registro = crearRegistro({ datos: join(datos, donde), linux });
  const contado: unknown[][] = [];
  // An object rather than a plain number, so the callback and the test share one counter and a
  // test can set it back to zero.
  const avisadas = { veces: 0 };
  // Read again on each call to sinDatos, so a test can fill or free the disk after everything is
  // wired.
  const disco = { dice: null as string | null };
  const auditorias = crearAuditorias({
    registro,
    estado,
    escritorio: prueba.escritorio,
    legajos: crearLegajos(async () => []),
    // The array is consulted at call time: a test may push folders into it after preparar has
    // returned.
    trabaja: trabajo => trabajan.includes(trabajo),
    mudanza: revisarMudanza,
    anotar: texto => contado.push([texto]),
    avisarAuditorias: () => void avisadas.veces++,
    sinDatos: () => disco.dice,
    siguen: () => [
      {
        // Fails on purpose, and comes first in the list: the listener after it must still receive
        // its events, which the expected lists in the tests below confirm.
        enVista() {
          throw new Error('un tema falla');
        },
      },
      {
        enVista: (...que) => contado.push(['vista', ...que]),
        abierta: (...que) => contado.push(['abierta', ...que]),
        // The fourth value, the folder that takes the place of the closed one, is not present in
        // every case. Dropping undefined lets the tests compare short arrays without a trailing
        // hole.
        cerrada: (...que) => contado.push(['cerrada', ...que.filter(uno => uno !== undefined)]),
      },
    ],
  });
  // Text goes to disk exactly as given, which is how the tests plant truncated JSON; anything else
  // is serialized. Parent folders are created on the way.
  const escribir = (ruta: string, contenido: unknown) => {
    mkdirSync(dirname(join(datos, ruta)), { recursive: true });
    writeFileSync(
      join(datos, ruta),
      typeof contenido === 'string' ? contenido : JSON.stringify(contenido),
    );
  };
  return {
    ...auditorias,
    registro,
    datos,
    avisadas,
    disco,
    estado,
    prueba,
    escribir,
    /** Una auditoría con su alta; contesta su carpeta de trabajo. */
    alta(nombre: string, alta: object = { empresa: nombre }) {
      // Writing the same name again replaces the alta, and tests use that to change an audit that
      // is already listed.
      escribir(`${nombre}/_control/alta.json`, alta);
      return join(datos, nombre);
    },
    leer: () => JSON.parse(readFileSync(join(datos, 'auditorias.json'), 'utf8')),
    /** Lo que se les contó a los temas desde la última vez. */
    async contado() {
      // Gives the promise callbacks already queued a turn, since listeners may be told after the
      // response has resolved.
      await new Promise(r => setImmediate(r));
      // Taking everything out with splice makes the next call start from zero. The notes about the
      // listener that always throws are filtered out, so they don't have to appear in the
      // expectations.
      return contado.splice(0).filter(([que]) => !String(que).includes('un tema falla'));
    },
  };
}

test('abrir, cambiar, soltar y quitar dejan el registro y a los temas de acuerdo', async () => {
  const a = preparar();
  const { respuestas: pedir, estado } = a;
  const [uno, dos] = [a.alta('uno'), a.alta('dos')];
  // The key otra means nothing to these tests except that it must still be there after the
  // registry is rewritten.
  a.escribir('auditorias.json', { actual: null, recientes: [dos, uno], otra: 1 });

  assert.deepEqual(await pedir.cambiarAuditoria(uno), { ok: true });
  assert.deepEqual(await pedir.auditoria(), { trabajo: uno, alta: { empresa: 'uno' } });
  // Opening moves the audit to the front: [dos, uno] becomes [uno, dos].
  assert.deepEqual(a.leer(), { otra: 1, actual: uno, recientes: [uno, dos] });
  assert.deepEqual(await a.contado(), [
    ['vista', uno],
    ['abierta', uno, true],
  ]);
  // Opening the one already in view gives no vista event, and abierta carries false instead of
  // true.
  await pedir.cambiarAuditoria(uno);
  assert.deepEqual(await a.contado(), [['abierta', uno, false]]);

  // Dos cambios casi juntos: queda el último que pidió la persona.
  const [primero, ultimo] = await Promise.all([
    pedir.cambiarAuditoria(uno),
    pedir.cambiarAuditoria(dos),
  ]);
  // The first request answers false because the second overtook it, so a late reply can't pull the
  // window back to uno.
  assert.deepEqual([primero.ok, ultimo.ok, estado.carpeta], [false, true, dos]);
  // Left without await on purpose: abrirAuditoria must win over a change that is still in
  // progress.
  const lenta = pedir.cambiarAuditoria(uno);
  a.abrirAuditoria(dos);
  assert.deepEqual(
    [await lenta, estado.carpeta],
    [{ ok: false }, dos],
    'la dio de alta, o la buscó',
  );
  await a.contado();

  await pedir.quitarAuditoria(uno);
  // The last value tells the two closings apart: true when the audit leaves the list, false
  // further down, when it is merely let go and stays among recientes.
  assert.deepEqual(await a.contado(), [['cerrada', uno, true]]);
  assert.deepEqual([estado.carpeta, a.leer().recientes], [dos, [dos]]);
  await pedir.soltarAuditoria();
  assert.deepEqual(await a.contado(), [
    ['cerrada', dos, false],
    ['vista', null],
  ]);
  assert.deepEqual([a.leer().actual, a.leer().recientes], [null, [dos]]);
  assert.equal(await pedir.auditoria(), null);

  // Its alta is good, but its folder is not in the registry: the page can't open a folder just by
  // naming it, and gets no error text either.
  const ajena = a.alta('ajena');
  assert.deepEqual(await pedir.cambiarAuditoria(ajena), { ok: false });
  rmSync(dos, { recursive: true });
  // Reset so that the count below belongs to this failed change alone.
  a.avisadas.veces = 0;
  const { ok, error } = await pedir.cambiarAuditoria(dos);
  assert.equal(ok, false);
  assert.match(error!, /^No encuentro/);
  assert.equal(a.avisadas.veces, 1, 'su renglón ya ofrece buscarla');
  assert.equal(estado.carpeta, null);
});

test('una carpeta escogida toma el lugar de la que se movió sólo si es de la misma auditoría', async () => {
  const a = preparar();
  const nueva = a.alta('nueva', { empresa: 'Añil, S.A.', ejercicios: { 2025: {} } });
  const otra = a.alta('Beta');
  const perdida = join(a.datos, 'disco', 'Añil, S.A');
  // The registry keeps the year in view by folder path, so when a folder is replaced its year has
  // to be carried over to the new path.
  const ejercicios = { [perdida]: '2025' };
  a.escribir('auditorias.json', { actual: perdida, recientes: [perdida], ejercicios });

  // The test desktop has no folder to give yet: the answer is empty, with neither an audit nor an
  // error.
  assert.deepEqual(await a.respuestas.abrirAuditoria(perdida), {});
  a.prueba.carpeta = new Error('Falta zenity.');
  assert.equal((await a.respuestas.abrirAuditoria()).error, 'Falta zenity.');
  // This folder exists but holds no alta of its own, so it is refused and the registry stays as it
  // was.
  a.prueba.carpeta = a.datos;
  assert.match((await a.respuestas.abrirAuditoria(perdida)).error!, /le falta su alta/);
  assert.deepEqual(a.leer().recientes, [perdida]);
  a.prueba.carpeta = nueva;
  assert.equal((await a.respuestas.abrirAuditoria(perdida)).trabajo, comoTrabajo(nueva, '2025'));
  // Con el año en que se trabajaba.
  const enSuAno = { ...ejercicios, [nueva]: '2025' };
  // The new folder inherits 2025 from the lost one, and the entry of the lost path is kept beside
  // it.
  assert.deepEqual(a.leer(), { actual: nueva, recientes: [nueva], ejercicios: enSuAno });

  // La de otro año de la misma empresa es otra, aunque se llame igual.
  a.escribir('auditorias.json', { recientes: [perdida], ejercicios: { [perdida]: '2024' } });
  // The lost one was on 2024 and the chosen folder has just 2025: with no year in common nothing
  // is replaced, and both remain listed.
  assert.equal((await a.respuestas.abrirAuditoria(perdida)).deAntes, undefined);
  assert.deepEqual(a.leer().recientes, [nueva, perdida]);

  // Otra no es la que se movió, y la perdida vuelve con su disco; la que se movió, aunque ya se hubiera abierto, sí.
  a.escribir('auditorias.json', { actual: nueva, recientes: [nueva, perdida] });
  // The second round starts from the registry the first one left. Choosing otra gives [otra,
  // nueva, perdida]; choosing nueva then removes perdida and moves nueva to the front, leaving
  // [nueva, otra].
  for (const [escogida, quedan] of [
    [otra, [otra, nueva, perdida]],
    [nueva, [nueva, otra]],
  ] as const) {
    a.prueba.carpeta = escogida;
    await a.respuestas.abrirAuditoria(perdida);
    assert.deepEqual(a.leer().recientes, quedan);
  }

  // Por otro camino, es la misma.
  symlinkSync(a.datos, join(a.datos, 'atajo'), 'junction');
  a.prueba.carpeta = join(a.datos, 'atajo', 'Beta');
  // The answer carries the path already registered, not the one through the link; otherwise the
  // same audit would take two rows.
  assert.equal((await a.respuestas.abrirAuditoria()).trabajo, otra);
  assert.deepEqual(a.leer().recientes, [otra, nueva]);

  // Si también le cambiaron el nombre, su alta dice dónde estaba.
  const deAntes = join(a.datos, 'Papeles');
  // The mirror folder is named after the audit's own folder, so an alta that travels with its
  // folder still tells where it used to be.
  const en = (casa: string) => ({
    espejos: { cliente: join(a.datos, `${casa} (espejos)`, 'cliente') },
  });
  // Las copias de un año ya cerrado se quedaron donde estaba antes todavía.
  const suyos = { 2025: en('Otro disco'), 2026: en('Papeles') };
  const deHoy = a.alta('Papeles 2026', { empresa: 'Gama', ejercicios: suyos });
  a.prueba.carpeta = deHoy;
  // También si la persona la busca sin decir cuál es; una que sólo se llama igual no es ésa.
  const tocaya = join(a.datos, 'disco', 'Gama');
  // The first round names the lost folder and the second names none. Both must find Papeles
  // through the 2026 mirrors and leave alone the one called Gama, which matches just by company
  // name.
  for (const dicha of [[deAntes], []]) {
    a.escribir('auditorias.json', { actual: otra, recientes: [otra, tocaya, deAntes] });
    await a.contado();
    assert.equal((await a.respuestas.abrirAuditoria(...dicha)).deAntes, deAntes);
    // The fourth value tells the listeners which folder continues the one that closed.
    assert.deepEqual((await a.contado())[0], ['cerrada', deAntes, true, deHoy]);
    assert.deepEqual(a.leer().recientes, [deHoy, otra, tocaya]);
  }
});

test('la copia de una auditoría no se abre junto a ella, y sí cuando ya está en su lugar', async () => {
  const a = preparar();
  // These mirrors belong to the folder named Añil. Both folders carry this same alta, so the path
  // is what separates the one in its place from its copy.
  const espejos = { cliente: join(a.datos, 'Añil (espejos)', '2026', 'cliente') };
  const suya = { empresa: 'Añil, S.A.', identidad: 'Añil', ejercicios: { 2026: { espejos } } };
  const [hoy, ayer] = [a.alta('Añil', suya), a.alta('Añil de ayer', suya)];
  const delAnoPasado = a.alta('Añil 2025', { ...suya, ejercicios: { 2025: {} } });
  a.escribir('auditorias.json', { actual: hoy, recientes: [hoy] });

  a.prueba.carpeta = ayer;
  assert.match((await a.respuestas.abrirAuditoria()).error!, /copia de “Añil, S\.A\.”/);
  assert.deepEqual(a.leer().recientes, [hoy]);
  // Same identity but another year, 2025 against 2026: it is not a copy and opens beside the
  // other.
  a.prueba.carpeta = delAnoPasado;
  assert.equal((await a.respuestas.abrirAuditoria()).error, undefined);

  // With the original gone from its path there is nothing left to duplicate, so the folder refused
  // a moment ago now takes its row.
  renameSync(hoy, `${hoy} (dañada)`);
  a.prueba.carpeta = ayer;
  assert.equal((await a.respuestas.abrirAuditoria()).deAntes, hoy);
  assert.deepEqual(a.leer().recientes, [ayer, delAnoPasado]);
});

test('una que no contesta lo dice en su renglón, y al volver se abre la que estaba abierta', {
  skip: process.platform === 'win32',
}, async () => {
  // The alta is replaced by a named pipe: opening it to read blocks until someone writes, which
  // behaves like a disk that doesn't answer. Windows has no mkfifo, hence the skip.
  const a = preparar();
  const buena = a.alta('Buena');
  const callada = a.alta('Callada');
  const alta = join(callada, '_control', 'alta.json');
  a.escribir('auditorias.json', { actual: callada, recientes: [callada, buena] });
  rmSync(alta);
  execFileSync('mkfifo', [alta]);

  const lista = async () =>
    (await a.respuestas.auditorias()).auditorias.map(una => [una.empresa, una.existe, una.falla]);
  // Mientras sólo tarda, no se dice que no contesta.
  assert.deepEqual((await lista())[1], ['Callada', true, 'leyendo']);
  await a.retomar();
  assert.equal(a.estado.carpeta, null, 'la ventana no la espera');
  // Waits for the state to change rather than for a fixed time, because how long it stays in
  // leyendo is decided elsewhere.
  while ((await lista())[1]![2] === 'leyendo') await pausa(20);
  assert.deepEqual(await lista(), [
    ['Buena', true, undefined],
    ['Callada', true, 'callada'],
  ]);
  assert.match((await a.respuestas.cambiarAuditoria(callada)).error!, /no contesta/);
  // A silent file and an absent folder are different answers: the first is still there, the second
  // is not.
  const siguen = [callada, join(a.datos, 'Otra')].map(a.registro.sigueAhi);
  assert.deepEqual(await Promise.all(siguen), [true, false], 'la que tarda no falta');

  // The pipe must go before the alta is written again, or the write itself would block on it.
  rmSync(alta);
  a.alta('Callada');
  // Nobody asks for it again here: the pending audit has to open by itself once its alta can be
  // read.
  while (a.estado.carpeta !== callada) await pausa(20);
  assert.deepEqual((await lista())[1], ['Callada', true, undefined]);
});

test('la última abierta que no se encuentra se dice al arrancar, y se abre cuando aparece', async () => {
  const a = preparar();
  const una = a.alta('Una');
  a.escribir('auditorias.json', { actual: una, recientes: [una] });
  renameSync(una, `${una} (otro disco)`);
  await a.retomar();
  assert.equal(a.estado.carpeta, null);
  assert.match((await a.respuestas.auditorias()).porAbrir!, /^«Una» .* No encuentro la carpeta/);
  renameSync(`${una} (otro disco)`, una);
  // The folder returns under its old name and the test just waits; without the automatic retry
  // this loop would not end.
  while (a.estado.carpeta !== una) await pausa(50);
  assert.equal((await a.respuestas.auditorias()).porAbrir, undefined);

  // Si se va mientras está abierta, su renglón sigue siendo el de la abierta, con el nombre que ya tenía.
  a.alta('Una', { empresa: 'Una de hoy', ejercicios: { 2025: {}, 2026: {} } });
  // With no year chosen, the last one applies: 2026 out of 2025 and 2026.
  assert.equal((await a.respuestas.auditorias()).actual, comoTrabajo(una, '2026'));
  renameSync(una, `${una} (otro disco)`);
  const { actual, auditorias } = await a.respuestas.auditorias();
  assert.deepEqual(
    auditorias.map(({ trabajo, existe, empresa }) => [trabajo, existe, empresa]),
    [[actual, false, 'Una de hoy']],
  );

  // De una que no es la abierta, la página se entera en cuanto vuelve su disco.
  a.abrirAuditoria(a.alta('Otra'));
  assert.equal((await a.respuestas.auditorias()).auditorias.length, 2);
  // Counted before the folder comes back, so the loop below ends with a notice that arrived
  // afterwards.
  const antes = a.avisadas.veces;
  renameSync(`${una} (otro disco)`, una);
  while (a.avisadas.veces === antes) await pausa(50);

  // La que la persona quita de la lista ya no se le pide.
  const b = preparar();
  // This folder was never created, so the reminder can disappear for one reason alone: the person
  // removed it from the list.
  const perdida = join(b.datos, 'Perdida');
  b.escribir('auditorias.json', { actual: perdida, recientes: [perdida] });
  await b.retomar();
  assert.match((await b.respuestas.auditorias()).porAbrir!, /^«Perdida»/);
  assert.equal((await b.respuestas.quitarAuditoria(comoTrabajo(perdida))).porAbrir, undefined);
});

test('si el registro no se puede guardar se pasa a otra auditoría igual, y se dice', async () => {
  const a = preparar([], 'registro');
  // Donde iría su carpeta hay otra cosa.
  a.escribir('registro', '');
  const [uno, dos] = [a.alta('uno'), a.alta('dos')];
  // The registry can't be written from here on, so the change of audit has to live in memory.
  a.abrirAuditoria(uno);
  a.abrirAuditoria(dos);
  const lista = await a.respuestas.auditorias();
  assert.deepEqual([lista.actual, lista.auditorias.length], [dos, 2]);
  assert.match(lista.aviso!, /espacio/);
  // En cuanto se puede queda guardado, sin tener que abrir otra.
  rmSync(join(a.datos, 'registro'));
  // Asking for the list is enough to try the write again: the file is read right after, with both
  // audits and the last one opened as actual.
  assert.equal((await a.respuestas.auditorias()).aviso, undefined);
  const guardado = JSON.parse(readFileSync(join(a.datos, 'registro', 'auditorias.json'), 'utf8'));
  assert.deepEqual(guardado, { actual: dos, recientes: [dos, uno] });
});

test('que el disco se llenó se dice mientras dure, y se quita solo cuando ya hay lugar', async t => {
  // The fake clock must be in place before preparar, so that an interval created from then on
  // obeys tick.
  t.mock.timers.enable({ apis: ['setInterval'] });
  const a = preparar();
  const pasan = async () => {
    t.mock.timers.tick(4000);
    // Only setInterval is faked; setImmediate is real and lets the work started by the tick finish
    // before counting.
    await new Promise(r => setImmediate(r));
    return a.avisadas.veces;
  };
  a.disco.dice = 'El disco está lleno.';
  assert.equal((await a.respuestas.auditorias()).aviso, 'El disco está lleno.');
  assert.equal(await pasan(), 0);
  a.disco.dice = null;
  // One notice when the disk frees up, and the count stays at 1 after another tick: the watch
  // doesn't keep telling the page the same thing.
  assert.equal(await pasan(), 1);
  assert.equal((await a.respuestas.auditorias()).aviso, undefined);
  assert.equal(await pasan(), 1);
});

test('la lista dice cómo está cada auditoría, también la que ya no se encuentra', async () => {
  const trabajan: string[] = [];
  const a = preparar(trabajan);
  const conSocio = { socio_firma: { persona_id: 'p1' } };
  const roca = a.alta('roca', {
    empresa: 'Álamo',
    identidad: 'Roca',
    ejercicios: { 2025: conSocio, 2024: {} },
  });
  const prueba = a.alta('prueba', { empresa: 'alamo', prueba: true, ejercicios: { 2025: {} } });
  const sinSocio = a.alta('zinc', { empresa: 'Zinc', ejercicios: { 2025: { socio_firma: {} } } });
  const rota = join(a.datos, 'Rota');
  // Cut off in the middle of a string, so it doesn't parse: this audit must show as danada without
  // hiding the rest.
  a.escribir('Rota/_control/alta.json', '{"empresa": "Ro');
  a.escribir('roca/_control/avance.json', {
    ejercicios: { 2025: { legajo: { cerrado: '2026-04-30T10:00:00Z' } } },
  });
  a.escribir('auditorias.json', { actual: null, recientes: [sinSocio, rota, roca, prueba] });
  // The registry order differs from the expected one, and roca works without saying in which year;
  // the list has to decide on which row to show it.
  trabajan.push(sinSocio, prueba, roca);
  // El cerrado sólo se estaba viendo.
  await enElAno(roca, '2025', () => a.respuestas.cambiarAuditoria(roca));
  await a.respuestas.cambiarAuditoria(prueba);

  let lista = await a.respuestas.auditorias();
  // En una compu ocupada, quien las lee puede tardar en arrancar.
  while (lista.auditorias.some(una => /callada|leyendo/.test(una.falla ?? '')))
    lista = await a.respuestas.auditorias();
  const { actual, auditorias } = lista;
  assert.equal(actual, comoTrabajo(prueba, '2025'));
  const nada = { identidad: null, ejercicio: null, ejercicios: [], cerrado: null, cerrados: {} };
  const apagado = { prueba: false, ejemplo: false, trabajando: false, firmas: {} };
  // Sorted by company without regard to accents or capitals: alamo and Álamo tie, then Rota, then
  // Zinc. For zinc, the empty socio_firma gives no entry in firmas.
  assert.deepEqual(auditorias, [
    // Se escriben igual: se quedan en el orden del registro, con la recién abierta adelante.
    {
      ...apagado,
      trabajo: comoTrabajo(prueba, '2025'),
      empresa: 'alamo',
      identidad: 'alamo',
      ejercicio: '2025',
      ejercicios: ['2025'],
      existe: true,
      cerrado: null,
      cerrados: {},
      prueba: true,
    },
    // Un renglón por año: el que sigue abierto no se esconde detrás del último, y en él sigue su asistente.
    ...[
      { ejercicio: '2025', cerrado: '2026-04-30' },
      { ejercicio: '2024', cerrado: null, trabajando: true },
    ].map(suyo => ({
      ...apagado,
      ...suyo,
      trabajo: comoTrabajo(roca, suyo.ejercicio),
      empresa: 'Álamo',
      identidad: 'Roca',
      ejercicios: ['2024', '2025'],
      existe: true,
      cerrados: { 2025: '2026-04-30' },
      firmas: { 2025: { persona_id: 'p1', nombre: null } },
    })),
    { ...apagado, ...nada, trabajo: rota, empresa: 'Rota', existe: false, falla: 'danada' },
    {
      ...apagado,
      trabajo: comoTrabajo(sinSocio, '2025'),
      empresa: 'Zinc',
      identidad: 'Zinc',
      ejercicio: '2025',
      ejercicios: ['2025'],
      existe: true,
      cerrado: null,
      cerrados: {},
      trabajando: true,
    },
  ]);

  // It parses as JSON, but converting this value to text would throw, because its toString is not
  // a function. It must count as damaged, with the list unchanged.
  a.alta('Rota', { empresa: { toString: 'no es un nombre' } });
  assert.deepEqual((await a.respuestas.auditorias()).auditorias, auditorias);
  a.alta('Rota', { empresa: 'Aire' });
  // Once repaired it is read anew and sorts first, since Aire comes before alamo.
  assert.equal((await a.respuestas.auditorias()).auditorias[0]!.empresa, 'Aire');
});

test('una auditoría cuya alta se dañó o desapareció abre con la de antes de su último cambio', async () => {
  // Two kinds of damage: a file without valid JSON, and, with null, no file at all. In both the
  // previous alta under anteriores must be used.
  for (const danada of ['', null]) {
    const a = preparar();
    const una = join(a.datos, 'Una');
    if (danada !== null) a.escribir('Una/_control/alta.json', danada);
    a.escribir('Una/_control/anteriores/alta.json', { empresa: 'Una', ejercicios: { 2025: {} } });
    a.escribir('auditorias.json', { actual: una, recientes: [una] });
    await a.retomar();
    assert.equal(a.estado.carpeta, una);
    const { auditorias } = await a.respuestas.auditorias();
    assert.deepEqual(
      auditorias.map(({ empresa, existe }) => [empresa, existe]),
      [['Una', true]],
    );
  }
});

test('un registro dañado se aparta y se sigue con su copia; sin ella, tampoco se pierde', async () => {
  const b = preparar();
  const trabajos = [b.alta('uno'), b.alta('dos')];
  b.escribir('auditorias.json', { actual: trabajos[0], recientes: trabajos });
  // The good registry is read once before it is damaged, so there is a copy to return to. The
  // second half skips this step and therefore ends with an empty list.
  await b.retomar();
  b.escribir('auditorias.json', '{"actual": "/la');
  await b.retomar();
  assert.equal(b.estado.carpeta, trabajos[0]);
  assert.deepEqual(b.leer().recientes, trabajos);
  assert.match((await b.respuestas.auditorias()).aviso!, /se dañó y se recuperó/);
  assert.ok(readdirSync(b.datos).some(nombre => nombre.endsWith('.danado')));

  const a = preparar();
  const uno = a.alta('uno');
  a.escribir('auditorias.json', '{"recientes": ["/la/de/siempre"');
  await a.retomar();
  const { auditorias, aviso } = await a.respuestas.auditorias();
  assert.deepEqual([auditorias, /búscalas/.test(aviso!)], [[], true]);
  a.abrirAuditoria(uno);
  assert.deepEqual(a.leer().recientes, [uno]);
  const apartado = readdirSync(a.datos).find(nombre => nombre.endsWith('.danado'));
  // The damaged text is set aside whole, so the paths it held can still be recovered by hand even
  // after a new registry is written.
  assert.match(readFileSync(join(a.datos, apartado!), 'utf8'), /de\/siempre/);
});

test('una auditoría que no se puede leer no quita las carpetas de equipo de las demás', async () => {
  const a = preparar();
  const uno = a.alta('uno', {
    empresa: 'Uno',
    ejercicios: { 2025: { carpetas: { equipo: '/e' } } },
  });
  a.escribir('auditorias.json', { recientes: [join(a.datos, 'ya no está'), uno] });
  // A separate registry over the same data, so what it knows comes from its own reading.
  const registro = crearRegistro({ datos: a.datos, linux: crearLinux(leerSistema(a.datos)) });
  assert.deepEqual(await registro.carpetasDelEquipo(), ['/e']);
  // La que se deja de leer un momento sigue teniendo la suya: lo que se cree ahí no es de alguien más.
  await registro.ejercicioEnVista(uno);
  // From here the team folder can't come from the alta on disk, so the answer has to be what was
  // read before.
  rmSync(join(uno, '_control/alta.json'));
  assert.deepEqual(await registro.carpetasDelEquipo(), ['/e']);
});

test('muchos cambios seguidos en la lista son un solo aviso a la página', t => {
  t.mock.timers.enable({ apis: ['setTimeout'] });
  const prueba = new EscritorioDePrueba();
  const avisarAuditorias = crearAvisarAuditorias({ ...crearEstado(), ventana: prueba.ventana });
  // Calls fall at 0, 100, 200, 300 and 400 ms, and the clock ends at 650: by then exactly one
  // message must have gone out.
  for (let vez = 0; vez < 5; vez++) {
    avisarAuditorias();
    t.mock.timers.tick(100);
  }
  t.mock.timers.tick(150);
  assert.deepEqual(prueba.pedido, ['decir auditorias:cambio ']);
});

test('en Windows, lo que se guardó con rutas de Linux se alcanza desde la aplicación', async () => {
  const a = preparar();
  const trabajo = a.alta('uno', {
    empresa: 'Uno',
    ejercicios: {
      2024: null,
      2025: {
        carpetas: { cliente: '/mnt/c/Clientes/Uno' },
        espejos: { cliente: '/home/ana/Uno (espejos)/cliente' },
      },
    },
  });
  // La misma carpeta, dicha de tres maneras.
  const red = '\\\\wsl$\\Ubuntu\\home\\ana\\Uno';
  a.escribir('auditorias.json', { actual: '/home/ana/Uno', recientes: [red] });
  // The platform is forced to win32, so the translation of paths is tested on whatever system runs
  // this.
  const sistema = { ...leerSistema(a.datos), plataforma: 'win32' as const, entorno: {} };
  const registro = crearRegistro({ datos: a.datos, linux: crearLinux(sistema) });
  const enRed = '\\\\wsl.localhost\\Ubuntu\\home\\ana\\Uno';
  // The Linux path and the older network form end up as one spelling; if they didn't, actual would
  // not match its own entry in recientes.
  assert.deepEqual(registro.leerRegistro(), { actual: enRed, recientes: [enRed] });
  // The null for 2024 is there to show that a year without data doesn't stop the others from being
  // translated.
  const { carpetas, espejos } = (await registro.leerAlta(trabajo))!.ejercicios![2025]!;
  assert.deepEqual(carpetas, { cliente: 'C:\\Clientes\\Uno' });
  assert.deepEqual(espejos, { cliente: `${enRed} (espejos)\\cliente` });
});

test('de la que cambió de lugar se escogen las carpetas del año que se ve, como las pide su asistente', async () => {
  const { alta, escribir, respuestas: pedir } = preparar();
  const copias = (casa: string) => ({ espejos: { cliente: `${casa} (espejos)/cliente` } });
  const ejercicios = { 2024: copias('/otra/Añil'), 2025: copias('/otra/Añil') };
  const trabajo = alta('Añil', { ejercicios });
  // The mirrors of 2026 are named after the folder where the audit is now, so that year has
  // nothing to move. The alta is written twice because this path is known only after the first.
  const suya = { ejercicios: { ...ejercicios, 2026: copias(trabajo) } };
  alta('Añil', suya);
  const avance = { ejercicios: { 2024: { legajo: { cerrado: '2025-06-01' } } } };
  escribir('Añil/_control/avance.json', avance);
  escribir('auditorias.json', { actual: null, recientes: [trabajo] });

  // De uno con su legajo cerrado no se vuelven a escoger: se abre como está.
  for (const [ano, pide] of [
    ['2024', undefined],
    ['2025', '2025'],
    ['2026', undefined],
  ] as const) {
    await enElAno(trabajo, ano, () => pedir.cambiarAuditoria(trabajo));
    const deLaPagina = (await pedir.auditoria())?.mudanza?.ejercicio;
    // Asked directly, as the assistant would: page and assistant must agree on the year, or one
    // would request folders that the other considers in place.
    const delAsistente = await enElAno(trabajo, ano, () => revisarMudanza(trabajo, suya));
    assert.deepEqual([deLaPagina, delAsistente?.ejercicio], [pide, pide], ano);
  }
  // La que ya acabó se guarda en otro disco, y ahí se consulta sin las carpetas de entonces.
  const archivada = alta('Archivada', { ejercicios: { 2024: copias('/otra/Archivada') } });
  const pedirCarpetas = async () => (await pedir.auditoria())?.mudanza?.ejercicio;
  escribir('auditorias.json', { actual: archivada, recientes: [archivada] });
  await pedir.cambiarAuditoria(archivada);
  assert.equal(await pedirCarpetas(), '2024');
  // Closing 2024 is enough for the request to disappear, without opening the audit again.
  escribir('Archivada/_control/avance.json', avance);
  assert.equal(await pedirCarpetas(), undefined);
});

test('escoger el año que ya se veía no la abre otra vez: su asistente sigue con la página', async () => {
  const { alta, escribir, contado, respuestas: pedir } = preparar();
  const trabajo = alta('Añil', { ejercicios: { 2025: {}, 2026: {} } });
  escribir('auditorias.json', { actual: null, recientes: [trabajo] });
  await pedir.cambiarAuditoria(trabajo);
  await pedir.auditoria();
  await contado();
  const escoger = async (ano: string) => {
    await enElAno(trabajo, ano, () => pedir.cambiarAuditoria(trabajo));
    return contado();
  };
  // Opened without a year it was already on 2026, the last one, so choosing 2026 changes nothing:
  // no vista, and false in abierta.
  assert.deepEqual(await escoger('2026'), [['abierta', trabajo, false]]);
  assert.deepEqual(await escoger('2025'), [
    ['vista', trabajo],
    ['abierta', trabajo, true],
  ]);
});

test('que su asistente sigue por detrás lo dice un solo renglón', () => {
  // In each row: the years, the closed ones, the chosen year, and the one expected to show the
  // work. With 2025 closed and chosen, the work goes to 2026, still open; if 2025 is the sole
  // year, it stays there although closed.
  for (const [ejercicios, cerrados, escogido, cual] of [
    [['2025', '2026'], {}, '2025', '2025'],
    [['2025', '2026'], {}, undefined, '2026'],
    [['2025', '2026'], { 2025: '2026-04-30' }, '2025', '2026'],
    [['2025'], { 2025: '2026-04-30' }, '2025', '2025'],
    // Su carpeta ya no se encuentra, y no se sabe de qué años es.
    [[], {}, undefined, null],
  ] as const) {
    const una = { trabajo: '/a', trabajando: true, ejercicios, cerrados } as never;
    // Comparing the whole filtered list, not just its first element, also fails if two rows claim
    // the same assistant.
    const lo = porAno(una, escogido).filter(({ trabajando }) => trabajando);
    assert.deepEqual(
      lo.map(({ ejercicio }) => ejercicio),
      [cual],
    );
  }
});
