/*
 * Exercises registering an audit, from the filled form to the folder, registry entry and identity
 * it ends up with. A test builds its own compu, fills a form with forma and passes it to
 * revisarAlta, which reports errors and similar audits, or to guardarAlta, which also writes.
 * Outside answers such as the office list, folder owners or the program are replaced through the
 * options given to compu. Saves are awaited in order because later steps depend on what earlier
 * ones left in the registry and on disk.
 */
import assert from 'node:assert/strict';
import { execFileSync } from 'node:child_process';
import { cpSync, existsSync, readdirSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { basename, join } from 'node:path';
import { test } from 'node:test';
import { programa } from '../../../../plugin/de-prueba.ts';
import { puerta } from '../../../cimientos/carpetas/principal/puerta.ts';
import type { AltaForm, EquipoLleva, FirmAuditRow } from '../../../cimientos/nucleo/comun/alta.ts';
import { RAIZ } from '../../../cimientos/nucleo/principal/lugares.ts';
import { altaVacia, formulario } from '../comun/formulario.ts';
import { sePuedeGuardar } from '../comun/resumen.ts';
import { compu } from './de-prueba.ts';

/** Todo lo que hay en una carpeta, con sus fechas. */
const fotoDe = (carpeta: string) =>
  readdirSync(carpeta, { recursive: true, encoding: 'utf8' })
    .sort()
    .map(nombre => {
      // Folders get null as content. ctime is kept beside mtime because it also moves on a
      // metadata change, so rewriting a file with the same text would still show.
      const datos = statSync(join(carpeta, nombre));
      const dice = datos.isFile() ? readFileSync(join(carpeta, nombre), 'utf8') : null;
      return [nombre, datos.mtimeMs, datos.ctimeMs, dice];
    });

test('guardar deja la auditoría nueva en la lista, sin abrirla, y no toca las carpetas de nadie', async () => {
  const c = compu();
  const alta = c.forma('Añil', { anterior: 'nadie', quien: `  Ana\n${'x'.repeat(150)}` });
  // Fills the client's folder with real files, so there is something to compare. The snapshot has
  // to come after this copy and before saving.
  cpSync(join(RAIZ, 'app/auditorias/lista/comun'), alta.cliente!, { recursive: true });
  const antes = [alta.cliente!, alta.equipo!].map(fotoDe);

  const hecha = await c.guardarAlta(alta);
  const trabajo = join(c.casa, 'Varemo', 'Añil');
  const { recientes } = c.registro.leerRegistro();
  // A null carpeta in the state shows that the new audit was listed without being opened.
  assert.deepEqual([hecha?.guardado, recientes, c.estado.carpeta], [true, [trabajo], null]);
  assert.deepEqual([alta.cliente!, alta.equipo!].map(fotoDe), antes);
  const saldos = JSON.parse(readFileSync(join(trabajo, '_control/saldos_iniciales.json'), 'utf8'));
  // The name is trimmed, its line break becomes a space and the result is cut to 120 characters:
  // “Ana ” plus 116 of the 150 x's, so its first five are “Ana x”.
  const { audito, quien } = saldos.ejercicios['2026'].anterior;
  assert.deepEqual([audito, quien.length, quien.slice(0, 5)], ['nadie', 120, 'Ana x']);
  // 'decir alta:paso' has 15 characters; slicing at 16 also drops the separator and leaves the
  // message.
  assert.deepEqual(
    c.pedido.filter(uno => uno.startsWith('decir alta:paso')).map(uno => uno.slice(16)),
    ['Guardando: creando la carpeta donde trabaja Varemo…', 'Abriendo la auditoría…'],
  );
  assert.deepEqual(c.bitacora, []);
});

test('en Windows, lo que sigue después de guardar busca su carpeta como sale en la lista', async () => {
  const guardadas: string[] = [];
  // The replacement adds a visible prefix to the path, so it can be told whether alGuardar and the
  // returned data both got the converted path and not the raw one.
  const c = compu({
    carpetaAlcanzable: <T>(ruta: T) => `desde Windows ${ruta}` as T,
    alGuardar: trabajo => guardadas.push(trabajo),
  });
  const hecha = await c.guardarAlta(c.forma('Añil'));
  assert.deepEqual(guardadas, [`desde Windows ${join(c.casa, 'Varemo', 'Añil')}`]);
  assert.equal(hecha?.datos.trabajo, guardadas[0]);
});

test('el año que se agrega a una empresa se dice a quien ya trabajaba en otro', async () => {
  const otros: string[][] = [];
  const c = compu({ alAbrirOtroAno: (...cual) => otros.push(cual) });
  const trabajo = (await c.guardarAlta(c.forma('Añil')))!.datos.trabajo!;
  // Opening 2026 makes it the year already being worked on, which is what the notice about another
  // year needs.
  c.abrirAuditoria(trabajo, '2026');
  // Quién auditó 2026 ya se sabe, aunque se haya contestado antes de escribir de cuál es.
  await c.guardarAlta(c.forma('Añil', { ejercicio: '2027', anterior: 'nadie' }));
  assert.equal(existsSync(join(trabajo, '_control/saldos_iniciales.json')), false);
  // Con otras carpetas es el mismo año.
  await c.guardarAlta(c.forma('Añil', { ejercicio: '2027', trabajo }));
  // 2027 is saved twice but reported once: the second save changes folders of a year that already
  // exists, and the first save of 2026 reports nothing.
  assert.deepEqual(otros, [[trabajo, '2027']]);
  // Quien ya trabajaba en el primero no sabe decir de cuál es lo suyo.
  const { falla } = programa('avance.py', ['ver'], { cwd: trabajo });
  assert.match(
    falla!,
    /tiene abiertos 2026 y 2027.* antes de que se abriera el 2027 .* es del 2026/,
  );
});

test('quien se une a otro año de una empresa que ya lleva lo agrega a su misma carpeta', async () => {
  const c = compu();
  // Saved outside the usual place, so reusing this folder cannot be confused with the default
  // choice.
  const trabajo = join(c.carpeta('Otro disco'), 'Añil');
  await c.guardarAlta(c.forma('Añil', { trabajo }));
  const union = { huella: null, ejercicio: '2027', nombre: 'Añil del Sur', identidad: 'Añil' };
  // No trabajo is set here and the name differs; the identity 'Añil' is what ties this to the
  // folder saved above.
  const suya = { ejercicio: '2027', identidad: 'Añil', union: { ...union, carpetas: [] } };
  const hecha = await c.guardarAlta(c.forma('Añil del Sur', suya));
  assert.deepEqual([hecha?.guardado, hecha?.datos.trabajo], [true, trabajo]);
});

test('si no se pudo guardar al unirse, lo que se sabe de la carpeta del equipo sigue dicho', async () => {
  const c = compu({ buscarNota: async () => ({ estado: 'ok' }) });
  // A plain file stands where a parent folder is needed, so creating the audit's folder beneath it
  // fails.
  const archivo = join(c.casa, 'archivo');
  writeFileSync(archivo, '');
  const union = {
    huella: null,
    ejercicio: '2026',
    nombre: 'Añil',
    identidad: 'Añil',
    carpetas: [],
  };
  const hecha = await c.guardarAlta(c.forma('Añil', { trabajo: join(archivo, 'Añil'), union }));
  assert.ok(hecha?.errores.trabajo);
  // The failed save still returns the union with its 'ok' state, so the form does not lose what
  // was already found out.
  assert.deepEqual([hecha.guardado, hecha.union?.estado], [false, 'ok']);
});

test('a la que su equipo ya le cambió el nombre se une quien la escribe como se llama hoy', async () => {
  const lleva = { empresa: 'Añil del Sur', identidad: 'Añil', ejercicio: '2026' } as EquipoLleva;
  const fila = { nombre: 'Añil del Sur', identidad: 'Añil', ejercicio: '2026', personas: [] };
  const c = compu({
    // The answer depends on how the team folder's name ends: 'otra' carries nothing, any other
    // carries the renamed audit.
    loQueLleva: async equipo => (equipo.endsWith('otra') ? [] : [lleva]),
    delDespacho: async () => [{ ...fila, mia: false, trabajo: null }],
  });
  // Con la carpeta de su equipo se sabe que es ésa; con otra, se pregunta.
  const seParecen = async (equipo: string) => {
    const suya = c.forma('Añil del Sur', { equipo: c.carpeta(equipo) });
    return (await c.revisarAlta(suya))?.parecidas?.length;
  };
  assert.deepEqual([await seParecen('suya'), await seParecen('otra')], [0, 1]);
  // Saves and then reads the identity back from disk. 'anil del sur' matches the renamed audit
  // despite case and accent and takes its identity 'Añil'; 'Beta' matches nothing and keeps its
  // own name.
  const identidadDe = async (empresa: string) => {
    const hecha = await c.guardarAlta(c.forma(empresa));
    return (await c.registro.leerAlta(hecha!.datos.trabajo!))?.identidad;
  };
  assert.deepEqual(
    [await identidadDe('anil del sur'), await identidadDe('Beta')],
    ['Añil', 'Beta'],
  );
  // Si ahora no se sabe, no se guarda como otra.
  const sinSaber = compu({ loQueLleva: () => Promise.reject(new Error('no contesta')) });
  await assert.rejects(async () => sinSaber.guardarAlta(sinSaber.forma('Añil del Sur')));
  // The failure has to come before any writing: not even the parent folder may exist afterwards.
  assert.equal(existsSync(join(sinSaber.casa, 'Varemo')), false);
  // Al agregarle otro año ya no se ofrece unirse al que esta compu lleva.
  const otroAno = await c.revisarAlta(c.forma('Añil del Sur', { ejercicio: '2027' }));
  assert.deepEqual(otroAno?.equipo_lleva, []);
});

test('la carpeta donde trabaja otra auditoría no se usa como la del cliente', async () => {
  const c = compu();
  await c.guardarAlta(c.forma('Añil'));
  const deAnil = join(c.casa, 'Varemo', 'Añil');
  // Covers both directions: the audit's own folder, one inside it, and two that contain it. The
  // path is passed as the assertion message so a failure tells which one it was.
  for (const cliente of [deAnil, join(deAnil, '_control'), join(c.casa, 'Varemo'), c.casa]) {
    const { errores, listo } = (await c.revisarAlta(c.forma('Beta', { cliente })))!;
    assert.equal(listo, false);
    assert.match(errores.cliente!, /trabaja Varemo una auditoría/, cliente);
  }
});

test('la carpeta de una empresa se llama igual en el lugar de siempre y en otro', async () => {
  const c = compu();
  const base = c.carpeta('Otro lugar');
  // Three awkward names: characters Windows does not allow in a folder name, nothing but dots, and
  // one of 128 characters (16 repeated 8 times).
  for (const empresa of ['Fideicomiso F/361: "Norte"', '...', 'Añil y compañía '.repeat(8)]) {
    const deSiempre = await c.revisarAlta({ ...c.forma('X'), empresa });
    const { trabajo } = formulario({ ...altaVacia(), empresa, base });
    // The form computes its path from base, and the review computes one in the usual place. Just
    // the last segment is compared, since the parents differ on purpose.
    assert.equal(trabajo, join(base, basename(deSiempre!.datos.trabajo!)));
  }
});

test('dos clientes con nombres parecidos se preguntan, y nunca quedan en la misma carpeta', async () => {
  const c = compu();
  const { trabajo } = (await c.guardarAlta(c.forma('Grupo Norte, S.A. de C.V.')))!.datos;
  // Reduces each similar audit to how it resembles the typed one and whether it is the same. A
  // different company type gives ['casi', false]; the same name in other case, with its own
  // folder, gives ['igual', true].
  const vistas = async (empresa: string, mas: Partial<AltaForm> = {}) =>
    (await c.revisarAlta(c.forma(empresa, mas)))!.parecidas!.map(una => [una.como, una.misma]);
  assert.deepEqual(await vistas('Grupo Norte, S.C.'), [['casi', false]]);
  assert.deepEqual(await vistas('grupo norte, s.a. de c.v.', { trabajo }), [['igual', true]]);
  // Otro año de la misma sólo se agrega a su carpeta.
  assert.deepEqual(await vistas('Grupo Norte, S.A. de C.V.', { ejercicio: '2027' }), []);
  assert.deepEqual(await vistas('Beta'), []);
  // Mientras se escribe el año, todavía no.
  const aMedias = c.forma('Grupo Norte, S.C.', { ejercicio: '20' });
  // undefined, unlike the empty list above, means the comparison was not made yet because the year
  // is incomplete.
  assert.equal((await c.revisarAlta(aMedias))!.parecidas, undefined);

  // A similar name pointed at the other client's folder must be refused, and the error has to name
  // the company already there.
  const enSuCarpeta = c.forma('Grupo Norte, S.C.', { trabajo });
  const { guardado, errores } = (await c.guardarAlta(enSuCarpeta))!;
  assert.equal(guardado, false);
  // Si sólo se escribió distinto, o no puede escoger otra carpeta, sabe con qué nombre sigue.
  assert.match(errores.trabajo!, /otra empresa, “Grupo Norte, S.A. de C.V.”/);
});

test('dos clientes que se llaman igual son dos también para la nube y su equipo', async () => {
  const c = compu();
  const identidades = [];
  // The last folder is repeated on purpose. The first three saves are different clients and get
  // 'Norte', 'Norte (2)' and 'Norte (3)'; the fourth finds its own entry and stays at (3). They
  // run one by one because each number depends on the ones already saved.
  for (const lugar of ['Varemo', 'Otro lugar', 'Y otro', 'Y otro']) {
    const trabajo = join(c.carpeta(lugar), 'Norte');
    assert.ok((await c.guardarAlta(c.forma('Norte', { trabajo })))?.guardado, lugar);
    identidades.push((await c.registro.leerAlta(trabajo))?.identidad);
  }
  // Volver a guardar la misma no la cambia.
  assert.deepEqual(identidades, ['Norte', 'Norte (2)', 'Norte (3)', 'Norte (3)']);
});

test('la nube lenta no detiene lo que se escribe, y nada se guarda sin comparar con el despacho', async () => {
  // A placeholder until the office list is requested; then it becomes the resolver of that pending
  // promise, so the test decides when the cloud answers.
  let contestar = (_: FirmAuditRow[]) => {};
  const c = compu({ delDespacho: () => new Promise(listo => (contestar = listo)) });
  const alta = c.forma('Añil');
  const primera = (await c.revisarAlta(alta))!;
  // The form is complete, so listo is true even with the cloud pending; sinComparar is what keeps
  // sePuedeGuardar from allowing the save.
  assert.deepEqual([primera.listo, primera.sinComparar, primera.porLlegar], [true, true, true]);
  assert.equal(sePuedeGuardar(primera, { union: null, parecida: false, ajena: false }), false);
  const fila = {
    identidad: 'Anil',
    ejercicio: '2026',
    personas: ['Ana'],
    mia: false,
    trabajo: null,
  };
  // Answers the request left pending by the first review. The second one must use it: the similar
  // name shows up and sinComparar is gone.
  contestar([{ nombre: 'Anil S.C.', ...fila }]);
  const { parecidas, sinComparar } = (await c.revisarAlta(alta))!;
  assert.deepEqual([parecidas?.[0]?.nombre, sinComparar], ['Anil S.C.', undefined]);
});

test('una carpeta que no contesta no detiene el alta: se revisa lo demás y no se guarda', {
  skip: process.platform === 'win32',
}, async () => {
  const c = compu();
  const callada = join(c.casa, 'red');
  // Opening a named pipe for reading blocks while nobody writes to it, which imitates a disk that
  // does not answer. mkfifo is not available on Windows, hence the skip.
  execFileSync('mkfifo', [callada]);
  await assert.rejects(puerta.leer(callada));
  // The first read fails, but the path may be marked as silent a little later, so this checks
  // every 20 ms until it is. The review below counts on that mark.
  while (!puerta.callada(callada)) await new Promise(listo => setTimeout(listo, 20));

  // The team folder is left out on purpose: its absence must still be reported, which shows that
  // the silent path did not stop the other checks.
  const alta = c.forma('Añil', { cliente: callada, equipo: null });
  const { errores, faltan, calladas, datos } = (await c.revisarAlta(alta))!;
  assert.match(errores.cliente!, /no contesta/);
  assert.deepEqual([faltan, calladas, datos.cliente], [['equipo'], ['cliente'], callada]);
  // With the team folder filled in, the silent client folder is the remaining obstacle, and
  // nothing may be written.
  const guardada = await c.guardarAlta({ ...alta, equipo: c.carpeta('Equipo') });
  assert.ok(!guardada?.guardado);
  assert.equal(existsSync(join(c.casa, 'Varemo')), false);
  // sabe is false so that the 0 is not taken for an empty folder.
  assert.deepEqual(await c.pareceCarpeta(callada), { sabe: false, total: 0 });
});

test('si el programa no alcanza a contestar se pregunta otra vez, sin decir que falta Python', async t => {
  let ahora = Date.now();
  // The clock is replaced so that time can run out without waiting. The test context restores it
  // when the test ends.
  t.mock.method(Date, 'now', () => ahora);
  const c = compu({
    async programa(_nombre, _args, opciones) {
      // Each call uses up its whole time limit and then returns no output, like a program cut off
      // before answering. The review must say more is to come, not report a definite failure.
      ahora += opciones!.limite!;
      return { codigo: -1, salida: '' };
    },
  });
  const { listo, porLlegar } = (await c.revisarAlta(c.forma('Añil')))!;
  assert.deepEqual([listo, porLlegar], [false, true]);
});

test('en un despacho de varios se dice qué carpetas no ve el equipo; lo que falla no detiene', async () => {
  // deQuienSon returns this same object, so filling it in between reviews changes the owners the
  // next one sees.
  const duenos: Record<string, 'propia' | 'ajena'> = {};
  const c = compu({
    personas: async () => 3,
    deQuienSon: async () => duenos,
    delDespacho: () => Promise.reject(new Error('sin red')),
    ligas: () => Promise.reject(new Error('sin red')),
  });
  const alta = c.forma('Añil', { legajo: c.carpeta('Legajo') });
  const lugares = async (una = alta) => {
    const { fuera, de_otra, listo, parecidas } = (await c.revisarAlta(una))!;
    // Both the office list and the links fail in this test, yet the form stays ready and the
    // similar audits are an empty list.
    assert.deepEqual([listo, parecidas], [true, []]);
    return { fuera, de_otra };
  };
  assert.deepEqual(await lugares(), { fuera: ['cliente', 'legajo'], de_otra: [] });
  // Folders with no known owner were in fuera. Once known, an 'ajena' one moves to de_otra and a
  // 'propia' one leaves both lists.
  duenos[alta.cliente!] = 'ajena';
  duenos[alta.legajo!] = 'propia';
  assert.deepEqual(await lugares(), { fuera: [], de_otra: ['cliente'] });
  const cliente = c.carpeta('OneDrive - Despacho', 'X');
  // With the client's folder under a OneDrive one and no legajo, both lists come back undefined
  // rather than empty.
  assert.deepEqual(await lugares({ ...alta, cliente, legajo: null }), {
    fuera: undefined,
    de_otra: undefined,
  });
});
