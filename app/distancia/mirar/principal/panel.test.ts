/*
 * These tests write small copy folders, open them through paraElVisor and check the panel that
 * comes back. Almost every call goes through `ver`, which fixes the clock and the reader, so a
 * test states only the files, the row of the compu and the options that matter to it. The first
 * tests take one copy alone, then several compus joined in one view, and the later ones cover who
 * may decide, which notes are listed, and that the joined view is the same from either copy. The
 * rows carry the order: the compu with the later `hora` is the one expected to know the latest.
 */
import assert from 'node:assert/strict';
import { basename } from 'node:path';
import test from 'node:test';
import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import { pregunta } from '../../../equipo/entre_compus/comun/contestar.ts';
import { notasDePregunta } from '../../../equipo/entre_compus/comun/palabras.ts';
import { paraLaPantalla } from '../../../equipo/entre_compus/comun/pantalla.ts';
import type { CopyEntry } from '../../copias/comun/registros.ts';
import type { Decision } from '../../decisiones/comun/registros.ts';
import { avance, copia } from './de-prueba.ts';
import { type Como, paraElVisor } from './panel.ts';

/**
 * The clock is fixed so the texts about age can be compared exactly: HORA is 3 minutes before
 * AHORA, and the row of Luis, at 17:59, is 1 minute before.
 */
const AHORA = Date.parse('2026-11-06T18:00:00Z');
const HORA = '2026-11-06T17:57:00.000Z';

/**
 * The id is P2 in whichever copy uses this helper, so two compus can hold different pendientes
 * under the same id. `mas` is spread last and can add or replace fields.
 */
const pendientes = (titulo: string, mas = {}) => ({
  pendientes: [{ id: 'P2', ejercicio: '2026', estado: 'abierta', titulo, ...mas }],
});
const entrega = (papel: string, id: string) => ({
  id,
  papel,
  rubro: 500,
  archivo: `${papel}.xlsx`,
});

/**
 * The default row is online and has a `porque` of 'firma'. A test overrides just the field it is
 * about, and `suyo` goes last so that it wins.
 */
const fila = (suyo: Partial<CopyEntry> = {}): CopyEntry => ({
  empresa: 'e',
  ejercicio: '2026',
  compu: 'c1',
  persona: 'Ana Ruiz',
  hora: HORA,
  en_linea: true,
  version_app: '0.1.0',
  porque: 'firma',
  ...suyo,
});
/**
 * Two minutes newer than the default row, so when both are joined, what is taken from the newest
 * copy comes from Luis, even if the open folder is Ana's.
 */
const deLuis = fila({ compu: 'c2', persona: 'Luis Soto', hora: '2026-11-06T17:59:00.000Z' });
/**
 * personaId 'p1' is what ties this reader to the `socio_firma` and `revisor` entries in the copies
 * below. Changing it would alter who is allowed to decide in several tests.
 */
const socia = {
  rol: 'socio',
  personaId: 'p1',
  nombre: 'Laura',
  titular: false,
  sinNube: false,
  porOmision: false,
} as WhoAmI;
/**
 * `como` is spread after the defaults, so a test can replace `yo` or add `otras`. `suya` is the
 * row of the compu whose folder is opened, and it must not be confused with the rows inside
 * `otras`.
 */
const ver = (carpeta: string, como: Partial<Como> = {}, suya = fila()) =>
  paraElVisor(carpeta, suya, { ahora: AHORA, yo: socia, ...como });

test('una copia se ve en el mismo panel, y lo que no trae no lo tiene', async () => {
  const carpeta = copia({
    '_control/alta.json': { socio_firma: { persona_id: 'p1', nombre: 'Laura' } },
    '_control/avance.json': avance([{ rubro: '500', nombre: 'Bancos', estado: 'listo' }]),
    '_control/pendientes.json': pendientes('¿De quién es el depósito?'),
    '_control/legajo.json': {
      2026: {
        'a.xlsx': { tipo: 'papel', de: 'Arqueo (caja) (500)', derivado: { forma: '0.0.13' } },
      },
    },
    '_control/toma_celular.json': {
      tomas: [
        { id: 1, tipo: 'inventario', total: 0, renglones: [{ contado: 3 }, { contado: 1 }, {}] },
      ],
    },
    'calculado/entregas.json': [entrega('Bancos', 'x1')],
    'calculado/libros_que_faltan.json': { nia: false, nif: true },
    'calculado/rutina.json': { a_mano: true },
  });
  const suyo = (await ver(carpeta))!;
  assert.equal(suyo.soloVer.aMano, true);
  assert.deepEqual(suyo.soloVer.librosQueFaltan, { nia: false, nif: true });
  assert.deepEqual([suyo.empresa, suyo.ejercicio, suyo.trabajo], ['Gamma', '2026', carpeta]);
  assert.equal(suyo.avance?.papeles[0]?.nombre, 'Bancos');
  assert.equal(suyo.pendientes?.abiertas[0]?.titulo, '¿De quién es el depósito?');
  // The key joins the rubro and the name of the papel. 'Arqueo (caja) (500)' loses just its last
  // parenthesis, which is the rubro, and keeps the one that belongs to the name.
  assert.deepEqual(suyo.formas, { '500|Arqueo (caja)': '0.0.13' });
  // The stored total is 0 but three renglones came, so 3 is expected; two of them have `contado`,
  // hence 2. The `in` check narrows the type, since not every kind of toma has a total.
  assert.deepEqual(
    suyo.toma?.map(una => 'total' in una && [una.titulo, una.contados, una.total]),
    [['Toma física', 2, 3]],
  );
  // He can decide because the `socio_firma` in alta.json is p1, the same person as the reader.
  assert.equal(suyo.correcciones?.decide.puede, true);
  // With no other copies and no questions from the assistant there is nothing to join, so `equipo`
  // must be null and not an empty object.
  assert.deepEqual([suyo.fechas, suyo.equipo, suyo.contraEquipo], [null, null, null]);
  assert.equal(suyo.soloVer.texto, 'La lleva la compu de Ana Ruiz · al día hace 3 min');
  assert.deepEqual(
    suyo.soloVer.indice.map(({ id, compu }) => [id, compu]),
    [['x1', 'c1']],
  );

  // A folder counts as a copy only if its heading says so: `solo_ver` false gives null, and a
  // VISTA.json cut off halfway also gives null instead of throwing.
  assert.equal(await ver(copia({ 'VISTA.json': { solo_ver: false, empresa: 'Gamma' } })), null);
  assert.equal(await ver(copia({ 'VISTA.json': '{"solo_ver": tr' })), null);
  // Null here is the avance, not the panel. If the panel itself were null, `?.` would give
  // undefined and the strict comparison would fail.
  assert.equal((await ver(copia({})))?.avance, null);
});

test('si la llevan dos compus, cada papel sale como va en la que lo tiene', async () => {
  const papel = (nombre: string, estado: string, desde = '') => ({
    rubro: '500',
    nombre,
    estado,
    desde,
  });
  // Each papel of this pair of copies sets up one rule for choosing between compus: further along,
  // later date, a tie, a request already made, and an approval against a later finish.
  const abierta = copia({
    '_control/avance.json': avance([
      papel('Conciliación', 'pendiente'),
      papel('Bancos', 'listo', '2026-11-01'),
      papel('Caja', 'listo', '2026-11-03'),
      papel('Inversiones', 'pendiente'),
      // Se acabó aquí cuando ya se había aprobado el de la otra.
      papel('Nómina', 'listo', '2026-11-06'),
    ]),
    '_control/pendientes.json': pendientes('El de Ana'),
    'calculado/entregas.json': [entrega('Bancos', 'x1')],
    'calculado/preguntas.json': {
      abiertas: [
        {
          id: 'Q1',
          tipo: 'eleccion',
          titulo: 'Las fechas',
          recomendacion: 'La carta: 3 de mayo.',
          se_anota: true,
          fundamento: 'NIA 300, párrafo 9',
        },
        {
          id: 'Q2',
          tipo: 'ficha',
          titulo: 'Para la ficha',
          ficha: { texto: 'Renta su bodega.', antes: 'Es dueña.' },
        },
      ],
    },
  });
  // Accents, capitals and outer spaces differ in ' CONCILIACION ' on purpose: it must still match
  // 'Conciliación'. Of the two rubros, 500 joins the view because some papel uses it, while 900
  // has none and stays out.
  const otra = copia({
    '_control/avance.json': avance(
      [
        papel(' CONCILIACION ', 'elaborando', '2026-11-02'),
        papel('Bancos', 'listo', '2026-11-05'),
        papel('Caja', 'listo', '2026-11-03'),
        papel('Nómina', 'revisado', '2026-11-04'),
        // Pedido ahí: no se pide también en la otra.
        { ...papel('Inversiones', 'pendiente'), pedido_distancia: { quien: 'Eva' } },
      ],
      [
        { clave: '500', nombre: 'Bancos' },
        { clave: '900', nombre: 'Sin papeles' },
      ],
    ),
    '_control/pendientes.json': pendientes('El de Luis', {
      atendida_hasta: '2026-11-02T00:00:00Z',
      platica_socio: [{ decision: 'd9', texto: '¿Y si no paga?', respuesta: { texto: 'Va.' } }],
    }),
    'calculado/entregas.json': [entrega('Nómina', 'x2')],
    '_control/toma_celular.json': { tomas: [{ id: 1, tipo: 'arqueo', titulo: 'Caja chica' }] },
  });
  const resultado = { por_que: 'No se aplicó: cambió. Ya lo aprobó Eva.' };
  // Both decisions are about the same P2 at the same hour. The withdrawn d0 must not hide d1,
  // whose result is the one to show.
  const decisiones = [
    { id: 'd0', estado: 'retirada' },
    { id: 'd1', estado: 'no_aplicada', resultado },
  ].map(una => ({
    tipo: 'asi_pendiente',
    objeto: { pendiente: 'P2' },
    decidida: HORA,
    empresa: 'e',
    compu: 'c2',
    ...una,
  })) as Decision[];
  const suyo = (await ver(abierta, { otras: [{ carpeta: otra, fila: deLuis }], decisiones }))!;
  // Conciliación goes to c2 because 'elaborando' is ahead of 'pendiente'. Bancos is 'listo' in
  // both, and 5 November beats 1 November. Caja ties in state and date, so the open copy keeps it.
  // Inversiones is 'pendiente' in both, but c2 has the request. Nómina stays 'revisado' from the
  // 4th although c1 finished its own on the 6th.
  assert.deepEqual(
    suyo.avance?.papeles.map(({ nombre, estado, ...mas }) => [
      nombre.trim(),
      estado,
      (mas as { enCompu?: { compu: string } }).enCompu?.compu,
    ]),
    [
      ['CONCILIACION', 'elaborando', 'c2'],
      ['Bancos', 'listo', 'c2'],
      ['Caja', 'listo', 'c1'],
      ['Inversiones', 'pendiente', 'c2'],
      ['Nómina', 'revisado', 'c2'],
    ],
  );
  // El que sólo está allá también se lee por su nombre.
  assert.deepEqual(suyo.avance?.rubros, [{ clave: '500', nombre: 'Bancos' }]);
  // The age comes from the latest `hora` among the joined compus, 17:59, and not from that of the
  // open copy.
  assert.equal(
    suyo.soloVer.texto,
    'La llevan la compu de Ana Ruiz y la de Luis Soto · al día hace 1 min',
  );
  // The index keeps the entregas of both copies, own ones first, without dropping those of a papel
  // that another compu now holds: x1 is Bancos, shown above as held by c2. The compu beside each
  // id tells which folder it came from.
  assert.deepEqual(
    suyo.soloVer.indice.map(({ id, compu }) => `${id} ${compu}`),
    ['x1 c1', 'x2 c2'],
  );
  // `en` is added to a toma just when copies are joined; with one compu there would be nothing to
  // tell apart.
  assert.deepEqual(
    suyo.toma?.map(({ titulo, en }) => [titulo, en]),
    [['Caja chica', 'la compu de Luis Soto']],
  );
  // El P2 de una compu no es el de la otra.
  assert.deepEqual(
    suyo.pendientes?.abiertas.map(({ titulo }) => titulo),
    ['El de Ana'],
  );
  // The other compus come first and the open one goes last, an order the `at(-1)` further down
  // also relies on.
  const [luis, ana] = suyo.equipo!.espera!.compus;
  // `razon` keeps the last sentence of `por_que`: the notice that it was not applied is already
  // told by the state.
  assert.equal(luis?.pendientes?.[0]?.titulo, 'El de Luis');
  assert.deepEqual(
    [luis?.pendientes?.[0]?.respondida?.estado, luis?.pendientes?.[0]?.respondida?.razon],
    ['no_aplicada', 'Ya lo aprobó Eva.'],
  );
  // Vale la más nueva, y lo que se le escribió a su asistente se halla en su plática.
  const enP2 = async (...suyas: [id: string, tipo: string, estado: string, dia: number][]) => {
    // Everything but id, type, state and day is the same, so those four alone explain the
    // differences between the cases below. The days fall around the `atendida_hasta` of the
    // pendiente, the start of 2 November.
    const dichas = suyas.map(([id, tipo, estado, dia]) => ({
      id,
      tipo,
      estado,
      objeto: { pendiente: 'P2' },
      empresa: 'e',
      compu: 'c2',
      decidida: `2026-11-0${dia}T18:00:00Z`,
    })) as Decision[];
    const como = { otras: [{ carpeta: otra, fila: deLuis }], decisiones: dichas };
    const p = (await ver(abierta, como))!.equipo!.espera!.compus[0]!.pendientes![0]!;
    return [p.respondida?.rid, p.respondida?.estado, p.platica_socio?.[0]?.decision];
  };
  // The expired answer of day 2 gives way to the one of day 4. The plática d9 is there even though
  // no decision with that id was passed: it comes from the copy.
  assert.deepEqual(
    await enP2(['a', 'asi_pendiente', 'vencida', 2], ['b', 'asi_pendiente', 'por_aplicar', 4]),
    ['b', 'por_aplicar', 'd9'],
  );
  // d9 is newer, but it is a message to the assistant and not an answer, so `respondida` stays
  // with the decision of day 2.
  assert.deepEqual(
    await enP2(
      ['a', 'asi_pendiente', 'por_aplicar', 2],
      ['d9', 'platica_pendiente', 'aplicada', 4],
    ),
    ['a', 'por_aplicar', 'd9'],
  );
  // An applied answer of day 1 is earlier than `atendida_hasta` and no longer shows as the answer.
  // The plática stays.
  assert.deepEqual(await enP2(['a', 'asi_pendiente', 'aplicada', 1]), [undefined, undefined, 'd9']);
  // The open copy's own pendientes already go in `suyo.pendientes`, so here its list is empty and
  // it contributes its two questions.
  assert.deepEqual([ana?.alFrente, ana?.pendientes, ana?.preguntas?.length], [true, [], 2]);
  // Aunque la lleve una sola, lo que pregunta su asistente se contesta desde aquí.
  assert.deepEqual(
    (await ver(abierta))!.equipo?.espera?.compus.map(una => una.preguntas?.length),
    [2],
  );
  // Nadie dice que sí a algo que no leyó.
  const [entra, deLaFicha] = paraLaPantalla(suyo.equipo!.espera).compus.at(-1)!.preguntas;
  // What would be noted is taken from `recomendacion`, so the person reads the exact text before
  // accepting it.
  assert.ok(notasDePregunta(entra!).includes('Fundamento: NIA 300, párrafo 9'));
  assert.ok(notasDePregunta(entra!).includes('Se anota: La carta: 3 de mayo.'));
  // Quien acepta un cambio desde lejos también lee lo que se quita.
  assert.match(notasDePregunta(deLaFicha!)[0]!, /en lugar de “Es dueña”, Renta su bodega/);
  // The answer that is sent carries the new text and not a bare yes, so it says by itself what was
  // accepted.
  assert.match(pregunta(deLaFicha!, 'si').texto!, /Renta su bodega/);
  // Sin acceso ya nadie decide ahí, y lo que no estaba aprobado lo sigue otra.
  const sinAcceso = { carpeta: otra, fila: { ...deLuis, quitada: '2026-11-06' } };
  // With `quitada` set, the other copy contributes just its 'revisado' papeles. Nómina therefore
  // survives from there, and the remaining four go back to how the open copy has them.
  const queda = (await ver(abierta, { otras: [sinAcceso] }))!;
  assert.deepEqual(
    queda.avance?.papeles.map(({ nombre, estado }) => `${nombre.trim()} ${estado}`),
    [
      'Conciliación pendiente',
      'Bancos listo',
      'Caja listo',
      'Inversiones pendiente',
      'Nómina revisado',
    ],
  );
  // A compu without access also leaves the list of those that wait for something, and the text
  // below goes back to the singular.
  assert.deepEqual(
    queda.equipo!.espera!.compus.map(una => una.alFrente),
    [true],
  );
  assert.match(queda.soloVer.texto, /^La lleva la compu de Ana Ruiz ·/);
});

test('sin la copia de otra de sus compus, los papeles que ella lleva no salen por hacer', async () => {
  const caja = { rubro: '500', nombre: 'Caja' };
  // The avance says the papel is waiting on c2, while en_otras.json tells how c2 had it. The
  // second entry has no `compu`, so nobody can be named as its holder and it must not appear.
  const carpeta = copia({
    '_control/avance.json': avance([{ ...caja, estado: 'espera', de_otra: 'c2' }]),
    'calculado/en_otras.json': [
      { ...caja, estado: 'listo', compu: 'c2', persona: 'Luis Soto' },
      { rubro: '510', nombre: 'De antes', estado: 'listo' },
    ],
  });
  const enCompu = { compu: 'c2', quien: 'la compu de Luis Soto', otra: true };
  const papeles = async (compus: CopyEntry[]) =>
    (await ver(carpeta, { compus }))!.avance!.papeles.map(uno => ({ ...uno }));
  // c2 is not among the known compus, so its entry in en_otras.json replaces the waiting one:
  // 'espera' becomes 'listo', with the holder named.
  assert.deepEqual(await papeles([fila()]), [{ ...caja, estado: 'listo', enCompu }]);
  // Once the row of Luis is in the list, his copy is expected to speak for itself, and the
  // remembered state is not used.
  assert.equal((await papeles([fila(), deLuis]))[0]!.estado, 'espera');
  // La que se cambió por otra ya no tiene copia: lo suyo es como va en la que la sigue.
  const laSigue = fila({ compu: 'c4', resumen: { avance: { ya_cuenta: ['c2'] } } });
  // c4 lists c2 in `ya_cuenta`, which makes c2 count as known even without a row of its own.
  assert.equal((await papeles([fila(), laSigue]))[0]!.estado, 'espera');
  // Tampoco si se abre la de una compu apagada desde antes, que no supo de ellos.
  const vieja = copia({ '_control/avance.json': avance([{ ...caja, estado: 'pendiente' }]) });
  // Her row is two days older and her copy still has the papel as 'pendiente'. The 'listo' has to
  // come from the en_otras.json of the other joined copy, since those lists are gathered from each
  // copy that still has access and not just from the open one.
  const deEva = fila({ compu: 'c3', persona: 'Eva', hora: '2026-11-04T18:00:00.000Z' });
  const como = { compus: [fila(), deEva], otras: [{ carpeta, fila: fila() }] };
  assert.equal((await ver(vieja, como, deEva))!.avance!.papeles[0]!.estado, 'listo');
});

test('el papel que ya salió del alcance no se le da a revisar a nadie, aunque la compu que lo hizo no lo sepa', async () => {
  const caja = { rubro: '500', nombre: 'Caja' };
  const deEva = copia({ '_control/avance.json': avance([{ ...caja, estado: 'listo' }]) });
  const apagada = fila({ compu: 'c3', persona: 'Eva', hora: '2026-11-04T18:00:00.000Z' });
  // Both cases have Caja in `fuera` of the newest copy. With no papel there, the finished one in
  // Eva's older copy is dropped, leaving 0; if the newest copy lists it again, it stays, leaving
  // 1.
  for (const [papeles, quedan] of [
    [[], 0],
    [[{ ...caja, estado: 'pendiente' }], 1],
  ] as const) {
    const suyo = avance([...papeles]);
    // `fuera` is added by hand to the year after building the avance. It counts here because this
    // copy, at 17:57 on the 6th, is newer than Eva's of the 4th.
    Object.assign(suyo.ejercicios[2026], { fuera: { '500/caja': caja } });
    const carpeta = copia({ '_control/avance.json': suyo });
    const otras = [{ carpeta: deEva, fila: apagada }];
    assert.equal((await ver(carpeta, { otras }))!.avance!.papeles.length, quedan);
  }
});

test('quien la ve sólo porque las ve todas, o porque la inspecciona, no decide en ella', async () => {
  const carpeta = copia({});
  // Three separate answers are compared: the role, whether anything can be decided here, and the
  // reason given for corrections. They do not have to agree, as the cases below show.
  const papel = async (yo: Partial<WhoAmI>, porque: CopyEntry['porque']) => {
    const suyo = (await ver(carpeta, { yo: { ...socia, ...yo } }, fila({ porque })))!;
    return [suyo.soloVer.papel, suyo.soloVer.decide, suyo.correcciones?.decide.caso];
  };
  for (const porque of ['todas', 'inspeccion'] as const)
    assert.deepEqual(await papel({}, porque), [null, false, 'sin_papel']);
  // The titular does get a role, so she decides in general. Corrections depend on the signature,
  // and this copy has no `socio_firma`, hence 'sin_firma'.
  assert.deepEqual(await papel({ titular: true }, 'todas'), ['socio', true, 'sin_firma']);
  const sinFirma = await ver(carpeta, { yo: socia }, fila({ porque: 'sin_socio' }));
  assert.match(sinFirma!.correcciones!.decide.nota, /un socio, en “Lo que espera de ti”/);
  const firma = { persona_id: 'p9', nombre: 'Laura Medina' };
  const deLaura = copia({ '_control/alta.json': { socio_firma: firma } });
  // The row says there is no socio and no `sigueSiendoSocio` was passed, so the signature in the
  // copy is treated as a former one: its name moves to `firmaba` and `firma` becomes null.
  const seFue = (await ver(
    deLaura,
    { yo: socia },
    fila({ porque: 'sin_socio', sin_socio: true }),
  ))!;
  assert.equal(seFue.soloVer.firmaba, 'Laura Medina');
  assert.match(seFue.correcciones!.decide.nota, /la firmaba Laura Medina, que no es socio/);
  // Se acaba de poner: la nube todavía no lo sabe, y sigue siendo socia.
  const como = { yo: socia, sigueSiendoSocio: (id: string) => id === 'p9' };
  // Same copy and same row; the one difference is that p9 is still recognised as socio, which is
  // enough to keep the signature in force.
  const recien = (await ver(deLaura, como, fila({ porque: 'sin_socio', sin_socio: true })))!;
  assert.equal(recien.soloVer.firmaba, undefined);
  assert.match(
    recien.correcciones!.decide.nota,
    /el socio que firma esta auditoría \(Laura Medina/,
  );
  // An encargado can decide here, but corrections are for the role 'socio' alone, so their reason
  // is 'sin_papel' whatever the signature says.
  assert.deepEqual(await papel({ rol: 'encargado', encargadoDe: ['e'] }, 'todas'), [
    'encargado',
    true,
    'sin_papel',
  ]);
  // The version in the row wins over the one in the heading of the copy, and 0.0.3 is too old for
  // either feature.
  const deAntes = (await ver(carpeta, {}, fila({ version_app: '0.0.3', en_linea: false })))!
    .soloVer;
  assert.deepEqual([deAntes.platica, deAntes.socio], [false, false]);
  assert.match(deAntes.apagada!, /^La compu de Ana Ruiz está apagada/);
  // Without network the last known `en_linea` proves nothing, so the compu is not said to be off.
  const sinRed = await ver(carpeta, { sinRed: true }, fila({ en_linea: false }));
  assert.equal(sinRed?.soloVer.apagada, null);
  // Being set is enough for `quitada`: the date is not compared with the clock, and this one is
  // even later than AHORA. It also takes precedence over the notice of being off.
  const { soloVer } = (await ver(carpeta, { yo: socia }, fila({ quitada: '2026-12-01' })))!;
  assert.equal(soloVer.decide, false);
  assert.match(soloVer.apagada!, /^A la compu de Ana Ruiz se le quitó el acceso/);
});

test('quien revisa su calidad no contesta por su equipo, y le puede preguntar', async () => {
  const calendario = (situacion: string) => ({
    calidad: { situacion, decision: { lleva: true, revisor: { persona_id: 'p1' } } },
  });
  // `yo` stays filled in both cases: the reviewer keeps the role of socio and can still ask, and
  // what is withdrawn is `soloVer.decide`. In the second case there is no reviewer, so it comes
  // back.
  const decide = async (calidad: object) => {
    const carpeta = copia({ 'calculado/calendario.json': calidad });
    const { correcciones, soloVer } = (await ver(carpeta, {}, fila({ porque: 'revision' })))!;
    return [soloVer.decide, soloVer.papel, correcciones?.yo?.personaId];
  };
  assert.deepEqual(await decide(calendario('en_revision')), [false, 'socio', 'p1']);
  // Ya la revisa otro.
  assert.deepEqual(await decide({ calidad: { situacion: 'por_decidir' } }), [true, 'socio', 'p1']);
});

test('las notas llevan su título, y ninguna se lee de fuera de la copia', async () => {
  // A second folder beside the copy, reachable with '../' from it. If the path were followed, its
  // heading 'De otro cliente' would turn up as a title.
  const secreta = copia({ 'otra.md': '# De otro cliente' });
  const rutas = [
    'entregas/500/MAPA de bancos (AGENTE).md',
    'MAPA_CLIENTE.md',
    'Riesgos.md',
    `../${basename(secreta)}/otra.md`,
  ];
  const notas = (
    await ver(
      copia({
        'VISTA.json': {
          solo_ver: true,
          empresa: 'Gamma',
          ejercicio: '2026',
          piezas: rutas.map(ruta => ({ tipo: 'nota', ruta })),
        },
        'entregas/500/MAPA de bancos (AGENTE).md': 'Sin título',
        'MAPA_CLIENTE.md': 'Antes\n # Dónde está cada cosa \n',
        'Riesgos.md': '# Lo que preocupa',
      }),
    )
  )?.soloVer.notas;
  // The title is the first heading, even when indented or after other text; without one it is the
  // file name, less '(AGENTE)'. The path that leaves the copy shows 'otra', its file name, which
  // proves its contents were not read. The note of a papel goes last although it was listed first.
  assert.deepEqual(
    notas?.map(({ titulo, deUnPapel, paraElAsistente }) => [titulo, deUnPapel, paraElAsistente]),
    [
      ['Dónde está cada cosa', false, true],
      ['Lo que preocupa', false, false],
      ['otra', false, false],
      ['MAPA de bancos', true, false],
    ],
  );
});

test('si la llevan dos compus, la nota de cada papel es la de la que lo tiene', async () => {
  // Each note under 'entregas/' also gets an entrega that points to it, which is what links it to
  // a papel. The slice removes the 9 characters of 'entregas/' and the final '.md':
  // 'entregas/Caja.md' gives 'Caja'.
  const con = (papeles: object[], ...notas: string[]) =>
    copia({
      'VISTA.json': {
        solo_ver: true,
        empresa: 'Gamma',
        ejercicio: 2026,
        piezas: notas.map(ruta => ({ tipo: 'nota', ruta })),
      },
      '_control/avance.json': avance(papeles),
      'calculado/entregas.json': notas
        .filter(ruta => ruta.startsWith('entregas/'))
        .map((nota, i) => ({ ...entrega(nota.slice(9, -3), `n${i}`), nota })),
    });
  const papel = (nombre: string, estado: string) => ({ rubro: '500', nombre, estado });
  const [bancos, caja] = ['entregas/Bancos.md', 'entregas/Caja.md'];
  // Caja se pasó a la compu de Luis.
  const abierta = con([papel('Bancos', 'listo'), papel('Caja', 'pendiente')], bancos!, caja!);
  // Both copies bring a note for Caja, but here it is 'listo' and in the open one 'pendiente', so
  // this one must win. ESTADO_ACTUAL.md is not expected in the list.
  const otra = con([papel('Caja', 'listo')], caja!, 'ESTADO_ACTUAL.md');
  const { notas } = (await ver(abierta, { otras: [{ carpeta: otra, fila: deLuis }] }))!.soloVer;
  // `carpeta` is undefined for a note of the open copy and holds the other folder when the note
  // has to be read from there.
  assert.deepEqual(
    notas.map(({ titulo, carpeta }) => [titulo, carpeta]),
    [
      ['Bancos', undefined],
      ['Caja', otra],
    ],
  );
});

test('la ficha es una aunque la traiga la copia de cada compu: la de la que sabe lo último', async () => {
  const con = (ficha: string, dice: string) =>
    copia({
      'VISTA.json': {
        solo_ver: true,
        empresa: 'Gamma',
        ejercicio: 2026,
        piezas: [ficha, 'Riesgos.md'].map(ruta => ({ tipo: 'nota', ruta })),
      },
      [ficha]: `# ${dice}`,
      'Riesgos.md': `# Riesgos, ${dice}`,
    });
  // La de Luis se unió después de que le cambiaron el nombre.
  const [abierta, otra] = [con('EMPRESA_Alfa.md', 'de antes'), con('EMPRESA_Gamma.md', 'de hoy')];
  // The two fichas have different file names, so comparing paths would not show they are the same
  // thing. Riesgos.md shares its name in both copies and yet is kept twice.
  const { notas } = (await ver(abierta, { otras: [{ carpeta: otra, fila: deLuis }] }))!.soloVer;
  assert.deepEqual(
    notas.map(({ titulo }) => titulo),
    ['de hoy', 'Riesgos, de antes', 'Riesgos, de hoy'],
  );
});

test('de una auditoría que llevan varias compus se ve lo mismo, se abra la copia de cualquiera', async () => {
  // `markdown` and `de_otras` describe one compu alone, so the joined view has to rebuild the text
  // from the `escrito` of each papel and drop the notice about what is missing.
  const evidencia = (papel: string, nivel: string) => ({
    semaforo: {
      papeles: [{ rubro: '500', papel, nivel, escrito: `## ${papel}\n\n## Su nota\n\n${nivel}.` }],
      de_otras: 'Falta el de la otra.',
      arriba: '# Lo fuerte',
      markdown: 'Lo de una sola.',
    },
  });
  const carta = (id: string, abogado: string, confirmacion?: string) => ({
    id,
    abogado,
    confirmacion,
    estado: confirmacion ? 'enviada' : 'por_mandar',
  });
  const deTodas = (dice: string, total: number) => ({
    calidad: {
      situacion: 'en_revision',
      puntos: [{ clave: 'riesgos', titulo: dice, texto: dice }],
    },
    cierre: { documentos: [{ clave: 'socio', titulo: 'Resumen', markdown: dice }] },
    correo: { total, asunto: dice },
    solicitudes: { total },
  });
  const final = { desde: '2026-01', hasta: '2026-12', cierre: '2026-12-31' };
  const recomendada = { final, fecha: HORA };
  // The two copies differ on purpose in what each one lacks. For some parts the newest must win,
  // and for others the older one holds the only real data, so taking everything from a single copy
  // would fail below.
  const [apagada, otra] = [
    {
      ...deTodas('Lo de ayer.', 1),
      cuadre_final: { situacion: 'con_diferencias', fecha: HORA, impide: 'no cuadra', despues: 1 },
      litigios: { cartas: [carta('L1', 'Sur'), carta('L2', 'Bufete Norte', 'K1')] },
      contexto: { borradores: { comparaciones: [{ tipo: 'cifras', fecha: HORA }] } },
      observaciones: { observaciones: [{ id: 'O1', titulo: 'La caja' }] },
      evidencia: evidencia('Nómina', 'fuerte'),
    },
    {
      ...deTodas('Lo de hoy.', 2),
      cuadre_final: { situacion: 'sin_cuadrar' },
      litigios: { cartas: [carta('L1', 'BUFETE NORTE, S.C.'), carta('L2', 'Lic. Sur')] },
      contexto: { borradores: { comparaciones: [] } },
      evidencia: evidencia('Bancos', 'debil'),
    },
  ].map((uno, n) => ({
    fila: n ? deLuis : fila({ en_linea: false }),
    carpeta: copia({
      'calculado/calendario.json': uno,
      'calculado/correcciones.json': n
        ? { socio: [], socioMarkdown: '# Lo sostenido\n\nNada.' }
        : { socio: [{ id: 'C1', renglones: [] }], socioMarkdown: '# Lo sostenido\n\nLa reserva.' },
      '_control/avance.json': {
        ejercicios: { 2026: { rubros: [], papeles: [], visitas: n ? { recomendada } : {} } },
      },
      '_control/pendientes.json': {
        pendientes: [],
        materialidades: n ? { 2026: { global: 9e5, ejecucion: 6e5 } } : {},
        materialidades_recomendadas: { 2026: { global: 9e5, ejecucion: 6e5, trivial: 1e4 } },
      },
    }),
  }));
  // What may rightly change with the folder that is opened is set apart: `soloVer`, `equipo`,
  // `trabajo` and the rest of the corrections. Whatever stays in `igual` must match in both
  // directions, so a new field of the panel is compared too without touching this test.
  const abrir = async (una: typeof otra, demas: typeof otra) => {
    const { soloVer, correcciones, ...suyo } = (await ver(
      una!.carpeta,
      { otras: [demas!] },
      una!.fila,
    ))!;
    const { equipo, trabajo, ...igual } = suyo;
    const { socio, socioMarkdown, firma } = correcciones!;
    return { soloVer, igual: { ...igual, socio, socioMarkdown, firma } };
  };
  const { igual, soloVer } = await abrir(apagada, otra);
  const alReves = await abrir(otra, apagada);
  assert.deepEqual(igual, alReves.igual);
  // Se abra la que se abra, se dice cuál no contesta.
  for (const una of [soloVer, alReves.soloVer])
    assert.match(una.apagada!, /^La compu de Ana Ruiz está apagada/);
  // `deTodas` is present because the newest row is not the opened one: what belongs to the whole
  // auditoría is applied by Luis's compu, which is online.
  assert.match(soloVer.deTodas!.enLineaTexto, /^la compu de Luis Soto la aplica en cuanto/);

  const { calidad, cierre, cuadre, litigios, pedidoAlCliente, pendientes, visitas } = igual;
  assert.deepEqual(
    [calidad?.puntos?.[0]?.texto, cierre?.documentos[0]?.markdown, pedidoAlCliente?.correo.total],
    ['Lo de hoy.', 'Lo de hoy.', 2],
  );
  // The older copy still has a recommended materialidad, but the newest already has one set for
  // 2026, so nothing is left to recommend.
  assert.deepEqual([pendientes?.recomendada, visitas?.estado], [null, 'recomendada']);
  // The newest copy says just 'sin_cuadrar'; the result that blocks comes from the older one and
  // must not be lost for that.
  assert.equal(cuadre?.impide, 'no cuadra');
  assert.match(cuadre!.falto[0]!, /se cuadra otra vez/, 'a quien mira no se le pide que lo haga');
  assert.equal(igual.socio.length, 1);
  // A copy without corrections adds no section, so 'Nada.' does not appear. The heading of the one
  // that remains is extended with the name of its compu, which is why the pattern allows more text
  // after it.
  assert.match(igual.socioMarkdown, /^# Lo sostenido.*\n\nLa reserva\.$/);
  // The letters are matched by abogado and not by id: L1 of one copy is L2 of the other. 'Bufete
  // Norte' keeps the 'Enviada' of the older copy although the newer has it unsent. They are sorted
  // because their order is not what is tested.
  assert.deepEqual(litigios!.filas.map(({ titulo, chip }) => `${titulo}: ${chip}`).sort(), [
    'Bufete Norte: Enviada',
    'Lic. Sur: Por mandar',
  ]);
  // Both surviving letters could bring the id L2 from their own copies, so the joined list has to
  // tell them apart.
  assert.notEqual(litigios!.filas[0]!.id, litigios!.filas[1]!.id);
  assert.deepEqual([igual.contexto?.borradores.comparaciones.length, igual.carta?.total], [1, 1]);
  const { fuertes, debiles, deOtras, markdown } = igual.evidencia!.semaforo!;
  // Nothing is missing once both copies are joined, so `deOtras` is empty even though each copy
  // says the other's is lacking.
  assert.deepEqual([fuertes, debiles, deOtras], [1, 1, '']);
  // Bancos goes before Nómina whichever copy is opened, and the shared opening appears once, not
  // once per copy.
  const escrito = ['## Bancos', '## Su nota', 'debil.', '## Nómina', '## Su nota', 'fuerte.'];
  assert.deepEqual(markdown.trim().split('\n\n'), ['# Lo fuerte', ...escrito]);
});
