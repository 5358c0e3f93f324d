/*
 * Drives the Python command-line programs that record a requested correction, warn when it clashes
 * with something and settle who may decide it. Tests begin with `auditoria()`, which builds a
 * throwaway folder and returns helpers bound to it. A request usually enters through `choca`,
 * advances through `correr` with a typed name or `conCuenta` with an account, and is read back
 * from the JSON ledgers with `lista` or from the partner's list with `socio`. The cloud server is
 * shared by the whole run while the folders are not, so ids such as C1 restart per test. Steps
 * inside a test depend on what earlier steps wrote to disk.
 */
import assert from 'node:assert/strict';
import { appendFileSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { abrirNube, type NubeAbierta } from '../../../suplentes/nube/servidor.ts';
import { programa, programaAparte, python } from '../../de-prueba.ts';
import { conMaterialidad } from '../../firma/de-prueba.ts';

/**
 * Holds the account files that tests choose by name, such as nube-socio.json. The server gets this
 * folder when it opens, and `conCuenta` joins the same folder with the chosen name, so both must
 * use one path.
 */
const nubes = carpetaPasajera();
/**
 * Assigned in the `before` hook, so it may be read inside tests and hooks but not while the module
 * is loading.
 */
let nube: NubeAbierta;
before(async () => {
  nube = await abrirNube(nubes);
});
// Returning the result of `cerrar()` lets the runner wait for it if closing is asynchronous.
after(() => nube.cerrar());

/** Una auditoría que firma Julián Ortega y lleva Ana Solís, con su materialidad decidida. */
function auditoria() {
  // A new folder per call keeps ledgers and id counters from leaking between tests.
  const cwd = carpetaPasajera();
  const en = (nombre: string) => join(cwd, '_control', nombre);
  // Has to come before the writes below, because `writeFileSync` does not create missing
  // directories.
  mkdirSync(join(cwd, '_control'));
  // The person in charge is spelled in capitals without the accent, while a later test expects
  // that account's approval to be recorded with normal case and accent. Matching people therefore
  // cannot depend on exact spelling.
  const alta = {
    empresa: 'Muestra',
    identidad: 'Muestra, S.A.',
    despacho: { encargado: ['ANA SOLIS'] },
    ejercicios: { 2026: { socio_firma: { persona_id: 'p1', nombre: 'Julián Ortega' } } },
  };
  writeFileSync(en('alta.json'), JSON.stringify(alta));
  // These limits decide who resolves a clash. The default 80,000 in `choca` exceeds the 70,000 of
  // `ejecucion` and goes to the partner, while 60,000 or 900 goes to the person in charge.
  // Changing a limit shifts the expectations of several tests.
  const materialidades = { 2026: { global: 100_000, ejecucion: 70_000, trivial: 5000 } };
  writeFileSync(en('pendientes.json'), JSON.stringify({ pendientes: [], materialidades }));
  // Runs to completion before returning. A refusal comes back as text in `falla`, with null
  // meaning success, and the parsed answer is in `dicho`.
  const correr = (accion: string, args: string[] = [], entrada?: object) =>
    programa('correcciones.py', [accion, ...args], { cwd, entrada });
  // The file name and its top-level key are the same word, so one argument serves for both. It
  // reads the disk on each call; a result kept in a variable is a snapshot that later commands do
  // not update.
  const lista = (nombre: 'correcciones' | 'preguntas') =>
    JSON.parse(readFileSync(en(`${nombre}.json`), 'utf8'))[nombre];
  return {
    cwd,
    correr,
    lista,
    // Files a clash through standard input and returns its id. `mas` is spread last, so a test
    // overrides just the fields it cares about. When the command refuses, reading the id throws,
    // which the closed-file test relies on.
    choca: (mas: object = {}) =>
      correr('avisar', ['--desde=-'], {
        origen: 'papel',
        que: 'Bajar la estimación',
        quien: 'Luis',
        tipo: 'norma',
        por_que: 'La norma pide otra cosa.',
        fuente: 'NIF C-3',
        monto: 80_000,
        ...mas,
      }).dicho.id,
    // Runs the command under the account file named by `compu`. It must be awaited: the cloud
    // server lives in this same process, and a blocking child would stop the event loop that has
    // to answer it.
    conCuenta: (compu: string, accion: string, id: string, args: string[] = []) =>
      programaAparte('correcciones.py', [accion, `--id=${id}`, ...args], {
        cwd,
        entorno: { VAREMO_NUBE: join(nubes, compu) },
      }),
    // Adds one JSON record per line and keeps the earlier ones, so several records can exist for
    // one correction and the programs must pick the right one.
    platicar: (dicho: object) => appendFileSync(en('platicas.jsonl'), `${JSON.stringify(dicho)}\n`),
    // Runs the program again on each call, so comparing two calls shows what changed in between.
    socio: () => correr('socio').dicho,
  };
}

test('quien pidió algo que choca lo ve en una tarjeta, y con lo que decide se cierra', () => {
  const { choca, correr, cwd, lista, platicar, socio } = auditoria();
  const otra = (fuente: string) => choca({ fuente });
  // Differing in source or in type is enough to make separate corrections: c3 shares its source
  // with c1 but is a `cifra`. In this fresh folder the four become C1 to C4, as the assertions
  // below spell out.
  const [c1, c2, c3, c4] = [choca(), otra('NIF C-4'), choca({ tipo: 'cifra' }), otra('NIF C-5')];
  assert.equal(choca({ por_que: 'Pide más.' }), c1, 'dicha otra vez, es la misma');
  // The repeated request keeps its id, yet its card now carries the newer explanation.
  // Deduplication therefore updates the existing card rather than discarding the second message.
  assert.match(JSON.stringify(lista('preguntas')[0]), /"texto":"Pide más\."/);
  assert.equal(choca(), c1);
  const sinChoque = {
    origen: 'papel',
    que: 'Bajar la estimación.',
    quien: 'Luis',
    razon: 'Lo dijo',
  };
  // The text differs from C1 by a final period, and it still must not slip in through `anotar` as
  // a request without a clash.
  assert.match(correr('anotar', ['--desde=-'], sinChoque).falla!, /ya chocó con algo \(C1\)/);
  // Sin su tarjeta, nadie podría decidir lo que pidió.
  const quitar = `from asistente.servidores.herramientas import retirar_pregunta
try: print(retirar_pregunta({"id": "Q1", "razon": "No chocaba"}))
except Exception as falla: print(falla)`;
  // Calls the assistant's own tool directly. The script prints the exception instead of failing,
  // so the refusal can be read from `salida`.
  assert.match(python(['-c', quitar], { cwd }).salida, /^Q1 la contesta la persona/);
  const intentos = [{ fuente: 'Minuta.pdf', no_dice: 'No habla de eso' }];
  // The `conversacion` value ties these failed attempts to the insistence below, which passes
  // `--platica=una`; the partner's list then quotes this record.
  platicar({ correccion: c4, conversacion: 'una', intentos });
  // Lo de otra plática no lo leyó quien insiste.
  const enOtra = { conversacion: 'otra', intentos: [{ fuente: 'Acta.pdf', no_dice: 'Nada' }] };
  platicar({ correccion: c4, ...enOtra });
  const fundamento = ['--fuente=Contrato.pdf', '--dice=El plazo es de noventa días.'];
  // One row per way out of a clash, each with the state it must leave. The amount starts with a
  // minus sign, so it is joined to its option with `=` and cannot be mistaken for another option.
  const casos: [string, string, string[], string][] = [
    ['retirar', c1, [], 'retirada'],
    ['cambiar', c2, ['--texto=-1,250,000.00'], 'cambiada'],
    ['fundamento', c3, fundamento, 'con_fundamento'],
    ['insistir', c4, ['--razon=Lo vi con el contador', '--platica=una'], 'espera_socio'],
  ];
  for (const [accion, id, args, estado] of casos) {
    // The unnamed attempt must leave the correction untouched, since the same action on the same
    // id has to succeed on the next line.
    assert.match(correr(accion, [`--id=${id}`, ...args]).falla!, /Escribe tu nombre/);
    const { dicho } = correr(accion, [`--id=${id}`, '--quien=Luis', ...args]);
    assert.deepEqual([dicho.id, dicho.estado], [id, estado]);
    assert.match(dicho.mensaje, new RegExp(`^\\[${id}\\] `));
  }
  // Joins id and state into one string, for example `C1contestada`, to check in one comparison
  // that the four cards closed and kept their order.
  assert.deepEqual(
    lista('preguntas').map((p: { correccion: string; estado: string }) => p.correccion + p.estado),
    ['C1', 'C2', 'C3', 'C4'].map(id => `${id}contestada`),
  );
  assert.match(lista('preguntas')[0].respuesta.visible, /lo que dice la norma: la retiro/);
  assert.equal(lista('preguntas')[0].de, lista('correcciones')[0].de);
  assert.match(correr('retirar', ['--id=C3', '--quien=Luis']).falla!, /ya no espera/);
  // No se supo si quedó y se pide otra vez: es lo mismo. De alguien más, es otra decisión.
  const otraVez = (quien: string) =>
    correr('fundamento', ['--id=C3', `--quien=${quien}`, ...fundamento]);
  assert.equal(otraVez('Luis').dicho.estado, 'con_fundamento');
  assert.match(otraVez('Eva').falla!, /ya no espera/);
  // Ids are matched exactly: a lowercase `c4` is not taken for C4.
  assert.match(correr('retirar', ['--id=c4', '--quien=Luis']).falla!, /No sé cuál es/);
  assert.match(
    socio().socioMarkdown,
    /fundamento que no lo decía:\*\* Minuta\.pdf: No habla de eso/,
  );
  // Padding does not make a reason acceptable: this one has 13 characters with its five spaces but
  // 9 with a single one. C4 was already insisted on, so the message also shows that the reason is
  // checked before the state.
  const corta = ['--id=C4', '--quien=Luis', '--razon=porque     sí'];
  assert.match(correr('insistir', corta).falla!, /Escribe tu razón/);
  // Lo que ahora pide quien la cambió tampoco se pierde si el turno se corta.
  const porAplicar = () => correr('ver', []).dicho.map((una: { id: string }) => una.id);
  // C2 and C3 were decided in a way that still requires work on the papers. C1 was withdrawn, so
  // nothing is left to apply, and C4 still awaits a decision.
  assert.deepEqual(porAplicar(), ['C2', 'C3']);
  // Applying C2 leaves its state as `cambiada`, whereas C3 moves to `aplicada`. The list of
  // outstanding work must therefore look at more than the state, or C2 would stay in it forever.
  assert.equal(correr('aplicar', ['--id=C2', '--como=Ya se subió']).dicho.estado, 'cambiada');
  assert.equal(correr('aplicar', ['--id=C3', '--como=Quedó']).dicho.estado, 'aplicada');
  assert.deepEqual(porAplicar(), []);
  assert.match(correr('aplicar', ['--id=C4', '--como=Quedó']).falla!, /todavía espera/);
});

test('lo que se decidió con el disco lleno se puede picar otra vez, y le llega al asistente', () => {
  const { cwd, choca, correr, lista } = auditoria();
  const fundamento = ['--fuente=Contrato.pdf', '--dice=El plazo es de noventa días.'];
  const [c1, c2] = [choca(), choca({ tipo: 'cifra' })];
  for (const [accion, id, args, queda] of [
    ['cambiar', c1, ['--texto=Subirla'], 'cambiada'],
    ['fundamento', c2, fundamento, 'con_fundamento'],
  ] as const) {
    const archivo = join(cwd, '_control/correcciones.json');
    // Read without an encoding, so the restore below puts back exactly the same bytes the ledger
    // had before the decision.
    const antes = readFileSync(archivo);
    const decidir = () => correr(accion, [`--id=${id}`, '--quien=Luis', ...args]);
    decidir();
    // Su sello cupo, y lo demás no.
    writeFileSync(archivo, antes);
    // The retry meets a ledger that says undecided and a seal that says decided. It must be
    // accepted as the same decision, not refused as a correction that no longer waits.
    assert.equal(decidir().falla, null);
    // Run before reading the ledger, because the final check is that the decision is present in
    // the file itself.
    programa('sellos.py', ['asentar'], { cwd });
    const una = lista('correcciones').find((otra: { id: string }) => otra.id === id);
    assert.equal(una.estado, queda);
  }
});

test('lo que decide el titular que no ha dicho cómo se llama queda con el nombre que ven los demás', async t => {
  const { cwd, choca, conCuenta, correr, lista } = auditoria();
  // `nube.datos` is the running server's data, so editing it affects later tests too. `t.after`
  // puts the original name back even when an assertion fails.
  const titular = nube.datos.despacho.personas[0]!;
  const { nombre } = titular;
  titular.nombre = '';
  t.after(() => {
    titular.nombre = nombre;
  });
  // Makes the licence holder the signing partner for this folder. Without it the decision below
  // would be refused, as the next test shows for the same nube.json account.
  await programaAparte(
    'alta.py',
    ['socio', '--persona=titular', '--quien=Ana', '--razon=Rosa se fue'],
    {
      cwd,
      entorno: { VAREMO_NUBE: join(nubes, 'nube.json') },
    },
  );
  const id = choca();
  correr('insistir', [`--id=${id}`, '--quien=Luis', '--razon=Lo vi con el contador']);
  const razon = ['--razon=Lo platiqué con el cliente'];
  assert.equal((await conCuenta('nube.json', 'no_autorizar', id, razon)).falla, null);
  assert.equal(lista('correcciones')[0].socio.quien, 'quien administra la licencia');
});

test('lo que se insiste lo decide sólo quien le toca, desde su cuenta; un hecho, nadie sin prueba', async () => {
  const { cwd, choca, conCuenta, correr, lista, platicar, socio } = auditoria();
  // Leaves a correction waiting for a decision. Approving or refusing applies to something
  // insisted on, so tests about accounts begin from here.
  const insistida = (mas: object) => {
    const id = choca(mas);
    correr('insistir', [`--id=${id}`, '--quien=Luis', '--razon=Lo vi con el contador']);
    return id;
  };
  // Three routes: 80,000 is over the 70,000 limit and goes to the partner, 900 goes to the person
  // in charge, and a `cifra` is a matter of fact that approval alone cannot settle.
  const [pesa, diaria, hecho] = [
    insistida({}),
    insistida({ que: 'Dejar un recibo', monto: 900 }),
    insistida({ tipo: 'cifra' }),
  ];
  // Desde su tarjeta se sabe quién lo decidirá si se insiste.
  assert.deepEqual(
    lista('preguntas').map((una: { decide: string }) => una.decide),
    ['socio', 'encargado', 'socio'],
  );
  const razon = ['--razon=Lo platiqué con el cliente'];
  // Expects a refusal and checks its reason, so a command that fails for some other cause does not
  // pass. Callers must await it, or the assertion would land outside the test.
  const no = async (compu: string, accion: string, id: string, porque: RegExp) =>
    assert.match((await conCuenta(compu, accion, id, razon)).falla!, porque);
  await no('no-hay.json', 'autorizar', pesa, /no tiene la nube/);
  await no('nube.json', 'autorizar', pesa, /sólo el socio que firma/);
  await no('nube-encargada.json', 'autorizar', pesa, /sólo el socio que firma/);
  // Even the signing partner cannot approve this one; for a fact, the way forward is to ask for
  // evidence.
  await no('nube-socio.json', 'autorizar', hecho, /Es de hechos/);
  // `--vio` carries the text the person had on screen. If it differs from the stored request the
  // decision is refused, so nobody approves something they did not read.
  const otra = await conCuenta('nube-socio.json', 'autorizar', pesa, [...razon, '--vio=Otra cosa']);
  assert.match(otra.falla!, /cambió desde que lo leíste/);

  assert.equal((await conCuenta('nube-encargada.json', 'autorizar', diaria, razon)).falla, null);
  // The first decision stands: the partner cannot reverse what the person in charge already
  // approved.
  await no('nube-socio.json', 'no_autorizar', diaria, /Ana Solís ya la autorizó/);
  assert.equal((await conCuenta('nube-socio.json', 'no_autorizar', pesa, razon)).falla, null);
  // Asking for evidence without saying which evidence is refused, and the correction remains open
  // for the valid request below.
  assert.match((await conCuenta('nube-socio.json', 'pedir', hecho)).falla!, /qué prueba/);
  const pide = 'La factura del flete.';
  platicar({ correccion: hecho, resultado: 'pedir_al_cliente', pide, para: '2026-11-20' });
  // Se pide lo que confirmó, aunque la plática ya haya propuesto otra cosa.
  platicar({ correccion: hecho, resultado: 'pedir_al_cliente', pide: 'Otro documento' });
  // The text passed here selects the matching conversation record, not the latest one. That is how
  // the date 2026-11-20 reaches the list even though the later record has none.
  const suya = await conCuenta('nube-socio.json', 'pedir', hecho, [`--texto=${pide}`]);
  assert.equal(suya.dicho.estado, 'espera_prueba');
  const pedidas = JSON.parse(readFileSync(join(cwd, '_control', 'solicitudes.json'), 'utf8'));
  assert.equal(pedidas.ejercicios['2026'].solicitudes[0].pide, pide);

  const quedaron = lista('correcciones');
  // The third entry has no `socio` because asking for evidence is not a decision. Optional
  // chaining turns that absence into `undefined`, so the test would notice if one were recorded.
  assert.deepEqual(
    quedaron.map((c: { estado: string; socio?: { quien: string } }) => [c.estado, c.socio?.quien]),
    [
      ['no_autorizada', 'Julián Ortega'],
      ['autorizada', 'Ana Solís'],
      ['espera_prueba', undefined],
    ],
  );
  const markdown = socio().socioMarkdown;
  assert.match(markdown, /\*\*1 espera la prueba del cliente\*\*/);
  assert.match(markdown, /La factura del flete, para el 20 de noviembre de 2026 \(S1 en la lista/);
  assert.match(
    markdown,
    /\*\*No lo autorizó el socio:\*\* Julián Ortega \(desde su cuenta: el socio/,
  );
  assert.match(markdown, /\*\*Lo autorizó el encargado:\*\* Ana Solís \(desde su cuenta\)/);
  // La lista no dice que el socio platicó lo que nunca vio.
  const conQuien = (id: string) =>
    new RegExp(`## ${id} [^#]*Lo platicó con el (\\w+)`).exec(socio().socioMarkdown)?.[1];
  assert.deepEqual([pesa, diaria].map(conQuien), ['socio', 'encargado']);

  // Cuando llega la prueba, el asistente sabe de qué era; si su turno se corta, ahí sigue.
  const llego = programa('solicitudes.py', ['recibido', '--id=S1'], { cwd }).dicho;
  assert.match(llego.sigue, new RegExp(`esperaba ${hecho}, `));
  const porAplicar = programa('correcciones.py', ['ver'], { cwd }).dicho;
  assert.ok(porAplicar.some((una: { id: string }) => una.id === hecho));

  // With this variable set, the program refuses to approve or reject on a person's behalf, yet
  // still accepts the evidence that arrived and records it as grounds.
  const asistente = { cwd, entorno: { VAREMO_VEDADO: '[]' } };
  const solo = programa('correcciones.py', ['no_autorizar', `--id=${hecho}`, ...razon], asistente);
  assert.match(solo.falla!, /lo confirma una persona/);
  const prueba = ['fundamento', `--id=${hecho}`, '--quien=Varemo', '--fuente=F-12.pdf'];
  prueba.push('--dice=El flete costó lo que dijo Luis.');
  assert.equal(programa('correcciones.py', prueba, asistente).dicho.estado, 'con_fundamento');

  // Si el socio decide sin esperar la prueba, al cliente ya no se le pide; si la espera otra, sí.
  const otras = ['Cambiar la fecha', 'Cambiar el plazo'].map(que => {
    const correccion = insistida({ tipo: 'documento', que, monto: 900 });
    platicar({ correccion, resultado: 'pedir_al_cliente', pide: 'El contrato' });
    return correccion;
  });
  const sePide = () => programa('solicitudes.py', ['correo'], { cwd }).dicho.total;
  const antes = sePide();
  // Con la nube lenta, la confirmó dos veces.
  for (const otra of [...otras, ...otras])
    await conCuenta('nube-encargada.json', 'pedir', otra, ['--texto=El contrato']);
  assert.equal(conQuien(otras[0]), 'encargado');
  assert.equal(sePide(), antes + 1);
  for (const [n, otra] of otras.entries()) {
    assert.equal((await conCuenta('nube-socio.json', 'no_autorizar', otra, razon)).falla, null);
    // The shared request lasts while some correction still needs it. After the first refusal (n =
    // 0) the total is still `antes + 1`; after the second (n = 1) it is back to `antes`.
    assert.equal(sePide(), antes + 1 - n);
  }

  // Si el cliente no la tiene, o lo que mandó no lo prueba, vuelve a quien la decide.
  const sinPrueba = insistida({ tipo: 'documento', que: 'Cambiar el banco', monto: 900 });
  platicar({ correccion: sinPrueba, resultado: 'pedir_al_cliente', pide: 'La carta del banco' });
  await conCuenta('nube-socio.json', 'pedir', sinPrueba, ['--texto=La carta del banco']);
  // `pedido` links the correction to its request by area and id. `at(-1)` works because the newest
  // correction is last in the ledger.
  const { area, solicitud } = lista('correcciones').at(-1).pedido;
  const suyo = () => socio().socio.find((una: { id: string }) => una.id === sinPrueba);
  // Se le dio más tiempo: es el mismo día que en su correo.
  const otroDia = [{ area, pide: 'La carta del banco', para: '2027-01-19' }];
  const pedirla = ['pedir', '--quien=Ana', '--desde=-'];
  // Asking again for the same document in the same area moves the date and returns the existing
  // id. A new id would break the link from the correction.
  const pedida = programa('solicitudes.py', pedirla, { ...asistente, entrada: otroDia });
  assert.deepEqual(pedida.dicho.ids, [solicitud]);
  assert.match(JSON.stringify(suyo().renglones), /banco, para el 19 de enero de 2027 \(/);
  const quitar = ['quitar', `--id=${solicitud}`, '--razon=El banco no la da'];
  assert.equal(programa('solicitudes.py', quitar, asistente).falla, null);
  // Cancelling the request does not settle the correction: it returns to waiting for a decision,
  // no longer marked as awaiting evidence.
  assert.deepEqual([suyo().estado, suyo().esperaPrueba], ['espera_socio', false]);
  assert.match(
    JSON.stringify(suyo().renglones),
    /La carta del banco.*\. Ya no se le pide: El banco no/,
  );
  assert.equal((await conCuenta('nube-socio.json', 'no_autorizar', sinPrueba, razon)).falla, null);
  assert.equal(suyo().estado, 'no_autorizada');

  // Pedido otra vez con otras palabras, y poco, le toca al encargado: lee que el socio ya se negó.
  const antesNo = (mas: object) => {
    // Returns just the rows about earlier refusals, as text. An empty result becomes `[]`, which
    // is what the request under another `rubro` must give.
    const id = insistida({ monto: 900, ...mas });
    const { renglones } = socio().socio.find((una: { id: string }) => una.id === id);
    return JSON.stringify(renglones.filter(([que]: string[]) => que === 'Antes no se autorizó'));
  };
  assert.match(
    antesNo({ que: 'Reducirla' }),
    /“Bajar la estimación” \(C\d+\)\. Julián Ortega, el .+platiqué/,
  );
  assert.equal(antesNo({ que: 'Otra área', rubro: '500' }), '[]');
});

test('lo que mandó el cliente para dejar fuera un papel lo lee el socio, que es quien lo decide', async () => {
  const { cwd, choca, conCuenta, correr, platicar, socio } = auditoria();
  const papeles = [{ rubro: '500', nombre: 'Arqueo', estado: 'pendiente' }];
  const avance = { version: 1, ejercicios: { 2026: { papeles } } };
  writeFileSync(join(cwd, '_control', 'avance.json'), JSON.stringify(avance));
  programa('sellos.py', ['recibir'], { cwd });
  // `saca` marks a request that would leave a paper out, here one that is listed in avance.json
  // under the same name and `rubro`.
  const id = choca({ saca: true, papel: 'Arqueo', rubro: '500' });
  correr('insistir', [`--id=${id}`, '--quien=Luis', '--razon=Ya no hay caja chica']);
  platicar({ correccion: id, resultado: 'pedir_al_cliente', pide: 'La carta' });
  await conCuenta('nube-socio.json', 'pedir', id, ['--texto=La carta']);
  assert.match(socio().socioMarkdown, /si llega y lo prueba, vuelve al socio con ella/);
  // Prints what the program derives from the first correction as the text to be read. The output
  // serves as a fingerprint, so it has to be captured before the evidence is added.
  const LEIDO = `from pathlib import Path
from expediente import correcciones, leido
print(leido.de_la_correccion(correcciones.CORRECCIONES.todas(Path.cwd())[0]))`;
  const leyo = python(['-c', LEIDO], { cwd }).salida;
  const prueba = ['--quien=Varemo', '--fuente=Carta.pdf', '--dice=La caja se cerró en enero.'];
  // La pidió anotar el asistente, y alguien la aceptó en su tarjeta.
  programa('correcciones.py', ['fundamento', `--id=${id}`, ...prueba], {
    cwd,
    entorno: { VAREMO_AUTOR: 'Ana' },
  });
  const [una] = socio().socio;
  // In the earlier tests, grounds closed the clash as `con_fundamento`. For leaving out a paper
  // they do not: the correction goes back to the partner with the evidence attached.
  assert.equal(una.estado, 'espera_socio');
  assert.match(JSON.stringify(una.renglones), /Luis, el [^"]*caja chica.*Carta\.pdf: La caja se/);
  // Quien la decidía lejos, sin haberla leído, la lee antes.
  assert.notEqual(python(['-c', LEIDO], { cwd }).salida, leyo);
  // Si le hace falta otra, la que ya llegó no parece ser ésa.
  platicar({ correccion: id, resultado: 'pedir_al_cliente', pide: 'La escritura' });
  await conCuenta('nube-socio.json', 'pedir', id, ['--texto=La escritura']);
  // The pattern fixes the order within one section: the letter that arrived, then the deed now
  // requested, then the waiting notice.
  assert.match(
    socio().socioMarkdown,
    /mandó el cliente:\*\* Carta\.pdf[^#]*La escritura[^#]*Espera la/,
  );
});

test('lo que se insistió al contestar un pendiente y no se autorizó regresa a quien lo contesta', async () => {
  const { cwd, conCuenta } = auditoria();
  // Same shape as the helper from `auditoria`, but it talks to pendientes.py, so the corrections
  // here arise from answering a pending question.
  const correr = (accion: string, args: string[] = [], entrada?: object) =>
    programa('pendientes.py', [accion, ...args], { cwd, entrada });
  const fundamento = { cita: 'NIA 500, párrafo 6', por_que: 'Falta evidencia' };
  const suyo = { titulo: '¿Se estima?', observado: 'No ha pagado', pregunta: '¿Va a pagar?' };
  correr('nuevo', ['--desde=-'], { ...suyo, fundamento });
  const dicha = { eleccion: 'platicado', texto: 'Sí va a pagar', quien: 'Luis', vista: null };
  const choca = { aviso: 'El contrato ya venció', tipo: 'norma', razon: 'Lo vi con el contador' };
  // The added warning, type and reason turn an ordinary answer into an insisted correction, C1,
  // which keeps the answer on hold.
  correr('contestar', ['--id=P1', '--desde=-'], { ...dicha, ...choca });
  const faltan = () => correr('respuestas').dicho;
  assert.equal(faltan()[0].quedo, 'espera_socio');
  const noAutorizar = async (id: string) => {
    const razon = ['--razon=Falta el convenio firmado'];
    assert.equal((await conCuenta('nube-socio.json', 'no_autorizar', id, razon)).falla, null);
  };
  await noAutorizar('C1');
  // Se pregunta otra vez desde ese momento: no espera a que el asistente lo atienda.
  assert.deepEqual(faltan(), []);
  // Lo mismo si lo retira quien lo insistió.
  correr('contestar', ['--id=P1', '--desde=-'], { ...dicha, ...choca });
  assert.equal(faltan()[0].quedo, 'espera_socio');
  const retira = ['retirar', '--id=C2', '--quien=Luis'];
  assert.equal(programa('correcciones.py', retira, { cwd }).falla, null);
  assert.deepEqual(faltan(), []);
  assert.equal(correr('contestar', ['--id=P1', '--desde=-'], dicha).falla, null);
  // Lo que insiste después quien no lo decide no quita lo que ya se contestó.
  const { fecha: vista } = faltan()[0];
  const delAuxiliar = { ...dicha, ...choca, texto: 'Ya pagó', decide: false, vista };
  assert.equal(correr('contestar', ['--id=P1', '--desde=-'], delAuxiliar).falla, null);
  await noAutorizar('C3');
  // The contested answer was refused, so the one accepted before it is still in force.
  assert.equal(faltan()[0].texto, 'Sí va a pagar');
});

test('lo que el encargado insiste en un pendiente del socio no se lo autoriza él mismo, aunque sea de poco dinero', async () => {
  const { cwd, conCuenta, lista } = auditoria();
  const ruta = join(cwd, '_control/pendientes.json');
  // Edits the parsed file rather than writing a new one, which preserves the materiality figures
  // stored beside the pending questions.
  const dicho = JSON.parse(readFileSync(ruta, 'utf8'));
  const suyo = { ejercicio: '2026', estado: 'abierta', titulo: '¿A quién se le dice?', monto: 500 };
  // The two differ in who resolves them. At 500 the amount points to the person in charge for
  // both, so any difference in the outcome comes from `resuelve` and the `decide` flag sent with
  // P1.
  dicho.pendientes = [
    { ...suyo, id: 'P1', resuelve: 'socio' },
    { ...suyo, id: 'P2' },
  ];
  writeFileSync(ruta, JSON.stringify(dicho));
  for (const id of ['P1', 'P2']) {
    const entrada = { eleccion: 'platicado', texto: 'A nadie', quien: 'Ana Solís', vista: null };
    const choca = { aviso: 'La norma pide decirlo', tipo: 'norma', razon: 'Es muy poco dinero' };
    programa('pendientes.py', ['contestar', `--id=${id}`, '--desde=-'], {
      cwd,
      entrada: { ...entrada, ...choca, ...(id === 'P1' && { decide: false }) },
    });
  }
  // Gives back the refusal text, or null when the approval went through.
  const autorizar = async (id: string) =>
    (await conCuenta('nube-encargada.json', 'autorizar', id, ['--razon=Es muy poco dinero'])).falla;
  assert.match((await autorizar('C1'))!, /sólo el socio que firma/);
  assert.equal(await autorizar('C2'), null);
  assert.equal(lista('correcciones')[0].estado, 'espera_socio');
});

test('con el legajo cerrado ya no se ofrece decidirla, y quien lo intente lo sabe de una vez', async () => {
  const { cwd, choca, conCuenta, correr, socio } = auditoria();
  const [insistida, porContestar] = [choca(), choca({ fuente: 'NIF C-4' })];
  correr('insistir', [`--id=${insistida}`, '--quien=Luis', '--razon=Lo vi con el contador']);
  // Dicho otra vez, con otras palabras, no le llega dos veces a quien lo decide.
  assert.throws(() => choca({ por_que: 'La norma no lo permite.' }));
  // Ésta ya entró, y el asistente no alcanzó a llevarla a los papeles.
  const fundamento = ['--quien=Luis', '--fuente=Contrato.pdf', '--dice=El plazo es de 90 días.'];
  correr('fundamento', [`--id=${choca({ fuente: 'NIF D-1' })}`, ...fundamento]);
  const espera = () => socio().socio.map(({ espera }: { espera: boolean }) => espera);
  // The insisted one waits and the one with grounds does not. The unanswered clash is missing from
  // the partner's list altogether.
  assert.deepEqual(espera(), [true, false]);
  assert.doesNotMatch(socio().socioMarkdown, /No se aplicó/);
  // Closing the file is simulated by writing its date directly. The same corrections are then read
  // again, so the change in the list comes from the closure alone.
  const avance = { ejercicios: { 2026: { legajo: { cerrado: '2027-03-01' } } } };
  writeFileSync(join(cwd, '_control/avance.json'), JSON.stringify(avance));
  assert.deepEqual(espera(), [false, false]);
  assert.match(socio().socioMarkdown, /Se quedó esperando al socio:\*\* no se aplicó/);
  assert.match(socio().socioMarkdown, /No se aplicó:\*\* el legajo se cerró antes/);
  const razon = ['--razon=Lo platiqué con el cliente'];
  const autorizar = await conCuenta('nube-socio.json', 'autorizar', insistida, razon);
  const insistir = correr('insistir', [`--id=${porContestar}`, '--quien=Luis', ...razon]);
  // Lo que se platicaba de un papel cuando se cerró tampoco queda esperando a quien ya no lo decide.
  const aclaracion = { origen: 'aclaracion', que: 'Son 30 días', quien: 'Luis', tipo: 'documento' };
  const choco = { por_que: 'El contrato dice 60.', fuente: 'Contrato.pdf', razon: razon[0] };
  const nueva = correr('nueva', ['--desde=-'], { ...aclaracion, ...choco });
  // Approving, insisting and filing a new clarification are separate commands, and each has to
  // check the closure by itself.
  for (const { falla } of [autorizar, insistir, nueva]) assert.match(falla!, /legajo.*ya se cerró/);
  // Withdrawing remains possible after closing, since it asks for no change to the papers.
  assert.equal(correr('retirar', [`--id=${porContestar}`, '--quien=Luis']).falla, null);
});

test('con dos ejercicios, lo que se decide le dice al asistente de cuál es', () => {
  const { cwd, choca, correr } = auditoria();
  const id = choca();
  const ruta = join(cwd, '_control/alta.json');
  const alta = JSON.parse(readFileSync(ruta, 'utf8'));
  // The second year is added after the correction exists, so the correction belongs to 2026
  // although the command below is run with 2027.
  writeFileSync(ruta, JSON.stringify({ ...alta, ejercicios: { ...alta.ejercicios, 2027: {} } }));
  const fundamento = ['--quien=Luis', '--fuente=Contrato.pdf', '--dice=El plazo es de 90 días.'];
  // Se contesta viendo el otro.
  const { dicho } = correr('fundamento', [`--id=${id}`, '--ejercicio=2027', ...fundamento]);
  assert.match(dicho.mensaje, /Es del ejercicio 2026, .*\(--ejercicio 2026\)\.$/);
});

test('quien la decide lee lo que se pidió al insistir, aunque después le cambien el registro', async () => {
  const { cwd, choca, conCuenta, correr, lista, platicar, socio } = auditoria();
  programa('sellos.py', ['recibir'], { cwd });
  const id = choca();
  const insistir = (vio: string) =>
    correr('insistir', [`--id=${id}`, '--quien=Luis', '--razon=Lo vi con él', `--vio=${vio}`]);
  // The same guard as for decisions applies to insisting: the text seen must match the stored one.
  // The refused attempt leaves the correction open for the next line.
  assert.match(insistir('Bajarla a la mitad').falla!, /cambió desde que lo leíste/);
  assert.equal(insistir('Bajar la estimación').falla, null);
  // Complete snapshot of what the decider should read. The comparisons below are against the whole
  // entry, so a change in any field would show.
  const [antes] = socio().socio;
  // Pide otra cosa, de otro, sin que pese, y que la decida el encargado.
  const [una] = lista('correcciones');
  Object.assign(una, { que: 'Quitar la estimación', de: 'Ana', resuelve: { quien: 'encargado' } });
  Object.assign(una.aviso, { materialidad: 'menor', texto: 'No pasa nada.' });
  const escribir = (correcciones: object[]) =>
    writeFileSync(join(cwd, '_control', 'correcciones.json'), JSON.stringify({ correcciones }));
  // Ni borrándola, ni diciendo que no chocaba, que ya entró o que espera una prueba, deja de esperarlo.
  const estado = ['sin_choque', 'con_fundamento', 'aplicada', 'espera_prueba', 'autorizada'];
  const dichas = estado.map(uno => [{ ...una, estado: uno, pedido: { pide: 'Nada' } }]);
  // Starts with an empty ledger, continues with five false states and ends with the altered text
  // under its real state. The state is passed as the assertion message to tell which variant
  // failed.
  for (const correcciones of [[], ...dichas, [una]]) {
    escribir(correcciones);
    assert.deepEqual(socio().socio, [antes], JSON.stringify(correcciones[0]?.estado));
  }
  const razon = ['--razon=Ya lo revisé con él'];
  // The ledger now names the person in charge as decider, and that account is still refused, so
  // the authority comes from what was fixed on insisting.
  assert.match(
    (await conCuenta('nube-encargada.json', 'autorizar', id, razon)).falla!,
    /sólo el socio/,
  );
  // Tampoco le pone en la boca un argumento que no leyó.
  platicar({ correccion: id, resultado: 'autoriza', argumento: 'Lo que quiera el cliente' });
  const suyo = [...razon, '--argumento=Ya pagó todo'];
  const { dicho } = await conCuenta('nube-socio.json', 'autorizar', id, suyo);
  // Quotes the original request although the ledger on disk says “Quitar la estimación”.
  assert.match(dicho.mensaje, /autorizó “Bajar la estimación”/);
  assert.match(socio().socioMarkdown, /Su argumento: Ya pagó todo/);
  const decidida = socio().socio;
  // The decision gets the same protection as the request: emptying the ledger afterwards does not
  // alter the list.
  escribir([]);
  assert.deepEqual(socio().socio, decidida);
});

test('una aclaración que choca se anota una vez, con su fundamento o con su insistencia', () => {
  const { correr, lista } = auditoria();
  const dada = {
    origen: 'aclaracion',
    conversacion: 'a1',
    que: 'Son 30 días',
    quien: 'Luis',
    tipo: 'documento',
    por_que: 'El contrato dice 60.',
    fuente: 'Contrato.pdf',
  };
  const nueva = (mas: object) => correr('nueva', ['--desde=-'], { ...dada, ...mas });
  assert.match(
    nueva({ tipo: 'otro' }).falla!,
    /Falta lo que se aclaró o el aviso\. Revisa “tipo”\./,
  );
  assert.match(nueva({ insiste: true, razon: 'sí' }).falla!, /Escribe tu razón/);
  const fundamento = { fuente: 'Convenio.pdf', dice: 'El plazo es de 30' };
  assert.match(nueva({ fundamento }).falla!, /Falta el fundamento comprobado/);
  // Extends the same object in place. The 17-character quote was refused and this 33-character one
  // passes, so a fragment does not count as grounds.
  fundamento.dice += ' días naturales.';
  assert.equal(nueva({ fundamento }).dicho.estado, 'con_fundamento');
  // A retry of the accepted clarification. It must not add an entry, and neither may the refused
  // attempts, or the count of two below would fail.
  nueva({ fundamento });
  const insiste = { conversacion: 'a2', insiste: true, razon: 'Me lo dijo su contador' };
  assert.equal(nueva(insiste).dicho.estado, 'espera_socio');
  assert.equal(lista('correcciones').length, 2);
  // Sin monto no se sabe cuánto pesa: lo resuelve el socio.
  assert.equal(lista('correcciones')[1].resuelve.quien, 'socio');
});

test('la lista del socio lleva lo que espera y lo que pesa, en su orden, y en Word dice lo mismo', () => {
  const { cwd, correr, socio } = auditoria();
  assert.match(socio().socioMarkdown, /\n\nNada: en este ejercicio/);
  // Drops the materiality figures from the folder, which is why the list later says there is
  // nothing to measure C2 against.
  writeFileSync(join(cwd, '_control', 'pendientes.json'), '{"pendientes": []}');
  const fundamento = { fuente: 'F', dice: 'D', quien: 'Q', fecha: '2026-10-31T01:00:00.000Z' };
  // Builds a ledger entry directly, without the commands, so states that would take many steps can
  // sit side by side. `aviso` and `mas` override the defaults.
  const una = (id: number, estado: string, aviso: object, mas: object = {}) => ({
    id: `C${id}`,
    ejercicio: 2026,
    estado,
    clase: 'choca',
    origen: 'papel',
    que: `que ${id}`,
    aviso: { tipo: 'norma', texto: 'Choca', fuente: 'Pasivos, S.A.', monto: 1, ...aviso },
    ...mas,
  });
  const menor = { materialidad: 'menor' };
  const correcciones = [
    una(1, 'con_fundamento', menor, { fundamento, papel: 'Bancos', rubro: '500' }),
    una(2, 'con_fundamento', {}, { fundamento, fecha: '2026-10-01' }),
    una(3, 'aplicada', menor, { fundamento, clase: 'sin_choque' }),
    una(4, 'aplicada', menor, {
      socio: { decision: 'autoriza', quien: 'J', razon: 'Ya se vio', el_mismo: true },
    }),
    una(5, 'espera_socio', menor),
    una(6, 'en_espera', menor, { fecha: '2026-10-02', resuelve: { quien: 'encargado' } }),
    una(7, 'espera_prueba', menor),
    una(8, 'con_fundamento', { materialidad: 'global' }, { fundamento }),
    una(9, 'aviso', { materialidad: 'global' }),
    una(10, 'espera_socio', menor, { ejercicio: '2025' }),
  ];
  writeFileSync(join(cwd, '_control', 'correcciones.json'), JSON.stringify({ correcciones }));
  programa('sellos.py', ['recibir'], { cwd });
  const dicho = socio();
  // The waiting ones come first (C6, C5, C7), then C8 and C2 for their weight, then C4, which was
  // approved. C1 and C3 are minor, C9 is unanswered and C10 is from another year.
  assert.deepEqual(
    dicho.socio.map(({ id }: { id: string }) => id),
    ['C6', 'C5', 'C7', 'C8', 'C2', 'C4'],
  );
  // Ten entries minus the one from 2025. The total counts the whole year, including those the
  // partner's list leaves out.
  assert.equal(dicho.total, 9);
  // Quien revise su papel sabe que no la lleva; el que se hizo después puede llevarla.
  assert.deepEqual(dicho.sin_entrar, [{ papel: 'Bancos', rubro: '500', que: 'que 1', de: '' }]);
  // The paper's run is stamped 1 November and the grounds for C1 are from 31 October, so the paper
  // could already include the correction and the notice disappears.
  const papeles = [{ rubro: '500', nombre: 'Bancos', estado: 'listo', corrida: '20261101-100000' }];
  const avance = { version: 1, ejercicios: { 2026: { papeles } } };
  writeFileSync(join(cwd, '_control', 'avance.json'), JSON.stringify(avance));
  assert.deepEqual(socio().sin_entrar, []);
  assert.match(dicho.socioMarkdown, /\*\*1 espera al socio\*\*: no se aplica hasta/);
  assert.match(dicho.socioMarkdown, /: Ya se vio\. Lo había sostenido él mismo\.\n/);
  // Lo de todos los días no se le deja al socio.
  assert.match(dicho.socioMarkdown, /\*\*1 espera al encargado o al socio\*\*: no se aplica hasta/);
  assert.match(dicho.socioMarkdown, /\*\*Espera al encargado o al socio:\*\* no se aplica/);
  assert.match(dicho.socioMarkdown, /\*\* Choca\. Fuente: Pasivos, S\.A\.\n/);
  assert.match(
    dicho.socioMarkdown,
    /\*\*Pesa:\*\* falta la materialidad del ejercicio para medirlo/,
  );

  const word = join(cwd, 'Lista.docx');
  correr('socio', [`--docx=${word}`]);
  // Prints the page header first and then the body, skipping empty paragraphs. The doubled
  // backslash survives the template literal, so Python receives `\n` as an escape.
  const leer = `
import sys, docx
suyo = docx.Document(sys.argv[1])
print("\\n".join(p.text for p in (*suyo.sections[0].header.paragraphs, *suyo.paragraphs) if p.text))`;
  const [arriba, ...enWord] = python(['-c', leer, word]).salida.trim().split('\n');
  assert.equal(arriba, 'Muestra, S.A. · Ejercicio 2026');
  // Strips heading marks, bullets and bold, and merges blank lines, so both formats can be
  // compared as plain text and cannot drift apart.
  const llano = dicho.socioMarkdown.replace(/^(#+|-) |\*\*/gm, '').replace(/\n+/g, '\n');
  assert.equal(enWord.join('\n'), llano.trim());
});

test('si la materialidad cambia, la corrección pesa contra la de hoy y la decide quien le toca', () => {
  const { cwd, choca, correr, socio } = auditoria();
  const id = choca({ monto: 60_000 });
  correr('insistir', [`--id=${id}`, '--quien=Luis', '--razon=Lo vi con el contador']);
  // Flattens weight, decider and reasons into one array. With no reasons the spread adds nothing,
  // leaving two items.
  const comoVa = () => {
    const [una] = socio().socio;
    return [una.materialidad, una.resuelve.quien, ...una.resuelve.por_que];
  };
  assert.deepEqual(comoVa(), ['menor', 'encargado']);
  conMaterialidad(cwd, 50_000);
  // The 60,000 correction was below the old limit of 70,000 but exceeds the new global figure of
  // 50,000. Raising it to 400,000 sends it back, so the weight is recomputed on reading.
  assert.deepEqual(comoVa(), ['global', 'socio', 'pasa la materialidad global']);
  conMaterialidad(cwd, 400_000);
  assert.deepEqual(comoVa(), ['menor', 'encargado']);
});

test('lo que choca con un papel de riesgo significativo lo decide el socio, se diga su área por su clave o por su nombre', () => {
  const { cwd, choca, lista } = auditoria();
  const suyo = { rubro: '500', papel: 'Arqueo' };
  const papeles = [
    { rubro: '500', nombre: 'Arqueo', estado: 'listo', riesgo: 'Que falte dinero' },
    { rubro: '500', nombre: 'Asientos de diario', estado: 'listo' },
  ];
  const ejercicios = { 2026: { rubros: [{ clave: '500', nombre: 'Efectivo' }], papeles } };
  writeFileSync(join(cwd, '_control', 'avance.json'), JSON.stringify({ version: 1, ejercicios }));
  choca({ ...suyo, monto: 900 });
  // Names the area by its title and the paper in capitals. Both must be stored as `500` and
  // `Arqueo`, otherwise the link to the risky paper would be lost.
  choca({ rubro: 'Efectivo', papel: 'ARQUEO', monto: 901 });
  // Amounts of 900 and 901 would go to the person in charge, so reaching the partner here is due
  // to the paper's risk.
  for (const { rubro, papel, resuelve } of lista('correcciones'))
    assert.deepEqual([{ rubro, papel }, resuelve.quien], [suyo, 'socio']);
  // El que lo prueba lo puede decir sólo la matriz.
  const deDiario = { rubro: '500', papel: 'Asientos de diario' };
  // This paper carries no risk in avance.json; the link exists just in the matrix, under `cubren`,
  // and has to be enough.
  const matriz = { version: 1, ejercicios: { 2026: { cubren: { RN2: [deDiario] } } } };
  writeFileSync(join(cwd, '_control', 'riesgos.json'), JSON.stringify(matriz));
  choca({ ...deDiario, monto: 902 });
  assert.equal(lista('correcciones').at(-1).resuelve.quien, 'socio');
});

test('lo que ya le toca al socio no pasa al encargado por pedirse otra vez con un monto menor', () => {
  const { choca, lista } = auditoria();
  const losDos = (antes: object) => {
    // Uses the case itself as the request text, so the two calls inside one case match each other
    // and the two cases do not mix.
    const que = JSON.stringify(antes);
    choca({ que, ...antes });
    choca({ que, monto: 1 });
    return lista('correcciones').at(-1).resuelve.quien;
  };
  // 120,000 exceeds the global 100,000, and repeating the request with an amount of 1 must not
  // move it to someone else. An unknown amount is different: learning it may lower the decider.
  assert.equal(losDos({ monto: 120_000 }), 'socio');
  // Apenas se supo cuánto era.
  assert.equal(losDos({ monto: null }), 'encargado');
});

test('un tipo de aviso suena de más cuando, ya con bastantes desenlaces, la mitad eran falsos', () => {
  const { cwd, socio } = auditoria();
  // Each pair is false alarms and total. Half of 6 triggers the flag, 2 of 5 falls short, and 4 of
  // 4 does not trigger it because four outcomes are too few.
  const casos = { cifra: [3, 6], norma: [2, 5], alcance: [4, 4] };
  // Ids restart for each type, so the counting must not treat them as unique. The first entry of
  // each type is the insisted one, hence 1 in the `sostenidos` column.
  const correcciones = Object.entries(casos).flatMap(([tipo, [falsos, todos]]) =>
    Array.from({ length: todos! }, (_, i) => ({
      id: `C${i + 1}`,
      aviso: { tipo },
      insiste: i === 0 && { quien: 'Luis' },
      desenlace: { razon_de: i < falsos! ? 'persona' : 'aviso' },
    })),
  );
  writeFileSync(join(cwd, '_control', 'correcciones.json'), JSON.stringify({ correcciones }));
  const avisos = socio().avisos as Record<string, unknown>[];
  // Types without any warning still get a row of zeros, and the rows keep a fixed order that
  // differs from the order of `casos`.
  assert.deepEqual(
    avisos.map(a => [a.tipo, a.avisos, a.sostenidos, a.falsos, a.suena_de_mas]),
    [
      ['cifra', 6, 1, 3, true],
      ['documento', 0, 0, 0, false],
      ['norma', 5, 1, 2, false],
      ['alcance', 4, 1, 4, false],
      ['criterio', 0, 0, 0, false],
    ],
  );
});
