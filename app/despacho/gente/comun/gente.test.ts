/*
 * Checks the sentences and the permissions worked out from raw cloud data about the office's
 * people, what depends on each of them and their computers. Cases pass small, partial records
 * straight to the functions, with no network or screen. The clock and the time zone are fixed at
 * the top, because many sentences say “hoy” or an hour. The expected texts are the exact Spanish
 * that people read, so rewording a sentence means changing it here too.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { alCambiarDePapel, alIrse, aSuCargo } from './a_su_cargo.ts';
import { vistaCompus } from './compus.ts';
import { diaDeUso, vistaPersonas } from './personas.ts';
import type { PeopleView, PersonaDeLaNube, TitularDeLaNube } from './registros.ts';
import { resumenDeLaGente } from './textos.ts';
import { textoVe } from './ve.ts';

// The days and hours below are read in this zone; on a machine set to another one, “hoy” and
// “9:05” could come out different.
process.env.TZ = 'America/Mexico_City';
/**
 * 14:00 on November 10 in Mexico City, so the day is the same there and in UTC.
 */
const ahora = Date.parse('2026-11-10T20:00:00Z');
const NORMAL = { papelElegido: false, copiaApagada: false, ahora };

/**
 * datos is spread last, so a case can replace the empty titular or the empty list of people.
 */
const ver = (datos: object, opciones = NORMAL) =>
  vistaPersonas({ datos: { titular: {}, personas: [], ...datos } }, opciones) as PeopleView;
/**
 * Gives back the one person it builds. Fields of persona win over the defaults, but a personas
 * list inside datos would be replaced.
 */
const fila = (persona: Partial<PersonaDeLaNube>, datos = {}) =>
  ver({ ...datos, personas: [{ id: 'p1', nombre: 'Ana', estado: 'activa', ...persona }] })
    .personas[0]!;

test('el papel del titular: el que cuenta, el que se dio y el que todavía no dice', () => {
  const casos: [TitularDeLaNube, boolean, string | RegExp, boolean][] = [
    // lo que dice la nube, si ya escogió en esta compu, qué se lee y si falta que nadie más sea socio
    [{ rol: 'socio', asignado: 'socio' }, false, 'Socio', false],
    [{ rol: null, asignado: null }, true, 'Auxiliar (alguien más es socio)', true],
    [{ rol: null, asignado: null }, false, /^¿Tú firmas.*“Auxiliar”\.$/, true],
    [{ rol: 'socio', por_omision: true, asignado: null }, false, /cuentas como socio\.$/, true],
    [
      { rol: 'socio', por_omision: true, asignado: 'encargado' },
      false,
      'Encargado; mientras nadie más sea socio, cuentas como socio',
      true,
    ],
    // Una nube anterior no dice cuál se dio.
    [
      { rol: 'socio', por_omision: true },
      false,
      'Cuentas como socio mientras nadie más lo sea',
      true,
    ],
  ];
  for (const [titular, papelElegido, dice, faltaSocio] of casos) {
    const vista = ver({ titular }, { ...NORMAL, papelElegido });
    // The kind of dice carries meaning: a string is the whole text of a role already settled,
    // while a pattern marks a titular who has yet to choose. That is why sinElegir is compared
    // with it below.
    if (typeof dice === 'string') assert.equal(vista.titular.texto, dice);
    else assert.match(vista.titular.texto, dice);
    assert.equal(vista.nota !== null, faltaSocio);
    assert.equal(vista.titular.sinElegir, typeof dice !== 'string');
  }
  // Quien administra con el titular no es quien cuenta como socio.
  const titular = { rol: 'socio', por_omision: true, asignado: null };
  // Same data as the fourth case, but read by someone else: the text goes from “cuentas” to
  // “cuenta”.
  const deOtro = ver({ titular, soy_titular: false });
  assert.match(deOtro.titular.texto, /, cuenta como socio$/);
  assert.match(deOtro.nota!, /el titular cuenta como socio/);
  const socio = { id: 'p1', nombre: 'Eva', rol: 'socio' };
  // The same Eva is tried twice and only her estado changes: active, she is the other socio and
  // the note goes away; without access, it comes back.
  assert.equal(ver({ personas: [{ ...socio, estado: 'activa' }] }).nota, null);
  const seFue = ver({ personas: [{ ...socio, estado: 'sin_acceso' }] });
  assert.ok(seFue.nota, 'ya no cuenta');
  assert.equal(resumenDeLaGente(seFue)[0]!.texto, 'Sólo tú');
});

test('cada persona dice cómo va, qué ve y qué se le puede cambiar', () => {
  const activa = fila({ ultimo: '2026-11-10', compus: 1 });
  assert.equal(activa.detalle, 'Usó Varemo hoy · 1 compu en 30 días');
  // 19:00 on the 10th in Mexico City, already the 11th in UTC. Both days must read as “hoy”, or a
  // computer used that evening would seem used tomorrow.
  const deNoche = Date.parse('2026-11-11T01:00:00Z');
  assert.deepEqual(
    ['2026-11-11', '2026-11-10', '2026-11-09'].map(dia => diaDeUso(dia, deNoche)),
    ['hoy', 'hoy', 'el 9 de noviembre'],
  );
  assert.deepEqual([activa.quitar, activa.invitar], ['Quitar acceso', 'Invitar otra compu']);
  const invitada = fila({ estado: 'invitada', invitacion_vence: '2026-11-03' });
  assert.equal(invitada.detalle, 'Su invitación vence el 3 de noviembre');
  assert.deepEqual(
    [invitada.puedeRol, invitada.puedeAdministra, invitada.quitar],
    [true, false, 'Cancelar invitación'],
  );
  // ve and lugar are filled in on purpose: they come out null because the person has no access,
  // not because the data was lacking.
  const ida = fila({
    estado: 'sin_acceso',
    baja: '2026-10-01',
    ve: { lleva: 1 },
    lugar: { no_se: true },
  });
  assert.deepEqual(
    [ida.ve, ida.lugar, ida.puedeRol, ida.puedeNombre, ida.quitar, ida.invitar],
    [null, null, false, false, null, 'Invitar otra vez'],
  );

  // Quien administra con el titular no toca lo de otro que también administra, ni se da su papel.
  const conOtro = { soy_titular: false };
  assert.equal(fila({ administra: true }, conOtro).puedeNombre, false);
  // On their own row they may change their name, but not their role or whether they administer.
  const yo = fila({ administra: true, yo: true }, conOtro);
  assert.deepEqual([yo.puedeNombre, yo.puedeRol, yo.puedeAdministra], [true, false, false]);
  assert.equal(yo.quitar, null, 'sólo otra persona lo podría regresar');
  assert.equal(fila({ estado: 'invitacion_vencida' }).quitar, 'Quitar invitación');

  // Neither the kind of problem nor its date can be recognized, so the general sentence is
  // expected, without a “desde”.
  const problema = { problema: 'otro', desde: 'ayer' };
  assert.equal(fila({ problema }).detalle, 'No puede traer las copias: algo falla en su compu.');
  // Someone only invited shows no problem, even if the data brings one.
  assert.equal(fila({ problema, estado: 'invitada' }).problema, null);
  const desde = new Date(ahora).toISOString();
  assert.match(fila({ problema: { problema: 'sin_red', desde } }).detalle, /desde hoy a las? \d/);
  assert.match(fila({ lugar: { lugar: 'premium', quien: 'p1' } }).lugar!.texto, /como lo dijo\.$/);
  assert.match(fila({ lugar: { no_se: true } }).lugar!.texto, /^No sabe .* \(tú compraste/);
  // Los lugares los compró el titular, y quien administra con él lee quién puso cada uno.
  const losPusieron = (datos: object, ...quienes: string[]) =>
    ver({
      ...datos,
      personas: [
        { id: 'p9', nombre: 'Iván', estado: 'activa', yo: 'soy_titular' in datos },
        ...quienes.map(quien => ({ id: 'p1', lugar: { lugar: 'premium', quien } })),
        { id: 'p2', lugar: { no_se: true } },
      ],
    })
      .personas.slice(1)
      .map(una => una.lugar!.texto.replace(/.* de Claude[,:] /, ''));
  // Without soy_titular in the data the reader is the titular, so “titular” reads as “tú” and p9
  // by name. The third text, of who doesn't know their place, is cut off here.
  assert.deepEqual(losPusieron({}, 'titular', 'p9').slice(0, 2), [
    'como lo pusiste tú.',
    'como lo puso Iván.',
  ]);
  // Now p9 is the reader and the words swap: the titular is named and p9 becomes “tú”.
  assert.deepEqual(losPusieron(conOtro, 'titular', 'p9'), [
    'como lo puso el titular.',
    'como lo pusiste tú.',
    'lo sabe el titular, que compró los lugares.',
  ]);

  // The total is the sum of the reasons, 2 + 1 = 3, and the order of the sentence doesn't follow
  // that of the object, where equipo comes first.
  for (const [ve, dice] of [
    [{ equipo: 1, encargado: 2 }, 'Ve 3 auditorías: 2 que lleva como encargado y 1 de su equipo.'],
    [{ firma: 1 }, 'Ve 1 auditoría: 1 que firma.'],
    [{ todas: 4 }, 'Ve todas las auditorías del despacho, como socio: 4 auditorías con copia.'],
  ] as const)
    assert.equal(textoVe(ve), dice);
  const copiaApagada = true;
  assert.match(textoVe({}, { copiaApagada })!, /está apagada/);
  // La misma lista no dice que hay copias y que están apagadas, ni que no sale lo que sí sale.
  assert.doesNotMatch(textoVe({ todas: 6 }, { copiaApagada })!, /copia/);
  // With salen, the advice to add the person to a team is given even though copies are turned off.
  assert.match(textoVe({}, { copiaApagada, salen: true })!, /súmala a un equipo/);
  assert.doesNotMatch(textoVe({}, { auxiliar: true })!, /equipo/);
});

test('antes de quitar a alguien se dice qué se queda sin nadie, y quién lo toma', () => {
  // Each huella is the name itself, so the lists below can be read without a table.
  const conocidas = ['Norte', 'Sur', 'Este', 'Oeste'].map(nombre => ({ huella: nombre, nombre }));
  // Four to sign pass the limit of three names and give “y 1 más”. The one in sola matches no
  // known audit, so its name is empty and it is told as “una auditoría”.
  const dicho = {
    firma: ['Norte', 'Sur', 'Este', 'Oeste'],
    encargado: ['Sur'],
    sola: ['ya no se sabe cuál'],
    con_otras: ['Este'],
    calidad: ['final'],
  };
  const suyo = aSuCargo(dicho, conocidas)!;
  const frase = alIrse(suyo);
  for (const parte of [
    /^Firma “Norte”, “Sur”, “Este” y 1 más: en “Lo que espera de ti”/,
    /encargado en “Sur”: se queda sin encargado/,
    /Sólo su compu lleva una auditoría:/,
    /Los papeles de “Este” .* nadie ha aprobado se hacen otra vez en otra/,
    /Responde por la calidad.* responde el titular de la cuenta, y se le avisa/,
  ])
    assert.match(frase, parte);
  assert.match(alIrse(aSuCargo(dicho, conocidas, { asignas: true })!), /aquí abajo, respondes tú/);
  // De la que sólo tiene su compu, lo último que la nube supo de su respaldo.
  const aviso = '2026-11-05T18:00:00.000Z';
  for (const [respaldo, dice] of [
    [
      { estado: 'atrasado', ultimo: '2026-11-03T18:00:00.000Z', aviso },
      /El último es del 3 de nov/,
    ],
    [{ estado: 'nunca', ultimo: null, aviso }, /Puede que no lo haya: el 5 de nov/],
    // Se guardó, y ya no está o no pasó su prueba.
    [{ estado: 'falta', ultimo: aviso, aviso }, /Puede que no lo haya/],
    [null, /No se sabe si lo hay/],
  ] as const) {
    // The same record goes through both alIrse and vistaCompus, which must say the same about the
    // backup. The year is part of the name, because each year may be on a different computer.
    const solas = [{ empresa: 'Este', ejercicio: '2026', respaldo }];
    const compus = [{ compu: 'a', de: 'p1', solas }];
    for (const frase of [
      alIrse(aSuCargo({ solas }, conocidas, { ahora })!),
      vistaCompus({ datos: { compus } }, ahora, conocidas)![0]!.soloAhi,
    ]) {
      assert.match(frase, /^Sólo .*“Este, 2026”/);
      assert.match(frase, dice);
    }
  }
  // Lists that don't come count as empty and add no sentence, so the one about quality comes
  // first.
  assert.match(alIrse(aSuCargo({ revisa: ['Sur'] }, conocidas)!), /^Revisa la calidad de “Sur”/);
  // Cambiar de papel sólo suelta lo de ese papel.
  assert.match(alCambiarDePapel(suyo, 'socio'), /^Firma [^:]*:[^:]*$/);
  assert.match(alCambiarDePapel(suyo, 'encargado'), /^Es su encargado en “Sur”/);
  // Without an earlier role there is nothing to let go of.
  assert.equal(alCambiarDePapel(suyo, null), '');
  // An empty record is an answer, with nothing left without anyone, and gives an empty text;
  // below, no record at all gives null.
  assert.equal(alIrse(aSuCargo({}, [])!), '');
  assert.equal(aSuCargo(undefined, conocidas), null, 'una nube de antes no lo dice');
});

test('de las compus se dice de quién son y cuándo se usaron; sin permiso no hay lista', () => {
  const compus = [
    { compu: 'a', de: 'titular', esta: true, ultima: '2026-11-10', primera: '2026-09-01' },
    { compu: 'b', de: 'p1', nombre: 'Ana', quitada: '2026-11-02' },
  ];
  // The first is dated by its use, and the removed one by the day it lost access.
  assert.deepEqual(
    vistaCompus({ datos: { compus } }, ahora)!.map(({ titulo, detalle }) => [titulo, detalle]),
    [
      ['Esta compu (tuya)', 'Usó Varemo hoy · desde el 1 de septiembre'],
      ['Compu de Ana', 'Sin acceso desde el 2 de noviembre'],
    ],
  );
  assert.equal(vistaCompus({ noPuede: true }), null);

  // A quien administra con el titular, las del titular no le parecen suyas ni las puede quitar.
  const deAna = [
    { compu: 'a', de: 'titular', nombre: 'Rosa' },
    { compu: 'b', de: 'p1', nombre: 'Ana', esta: true },
    { compu: 'c', de: 'p1', nombre: 'Ana' },
  ];
  // The reader is p1, known by the computer marked esta. Without puede_quitar in the data, the
  // titular's is refused for its owner, the second for being in use, and only Ana's other one is
  // left.
  assert.deepEqual(
    vistaCompus({ datos: { compus: deAna } }, ahora)!.map(una => [una.titulo, una.puedeQuitar]),
    [
      ['Compu de Rosa', false],
      ['Esta compu (tuya)', false],
      ['Una compu tuya', true],
    ],
  );
  // Dos que entraron el mismo día se distinguen por la hora, y por lo que llevan.
  const dia = { de: 'p2', nombre: 'Eva', primera: '2026-11-10', ultima: '2026-11-10' };
  // Months count from 0 in this constructor, so 10 is November. The hours are local, and only the
  // 9:05 computer carries an audit.
  const deEva = [9, 11].map(hora => {
    const entro = new Date(2026, 10, 10, hora, 5).toISOString();
    return { ...dia, compu: String(hora), entro, vista: entro, lleva: hora === 9 ? ['n'] : [] };
  });
  // Noon of that day, later than both entries.
  const tarde = new Date(2026, 10, 10, 12).getTime();
  assert.deepEqual(
    vistaCompus({ datos: { compus: deEva } }, tarde, [{ huella: 'n', nombre: 'Norte' }])!.map(
      una => una.detalle,
    ),
    [
      'Usó Varemo hoy a las 9:05 a. m. · desde hoy a las 9:05 a. m. · lleva “Norte”',
      'Usó Varemo hoy a las 11:05 a. m. · desde hoy a las 11:05 a. m.',
    ],
  );
  // Con una nube que lo deja, también la que le robaron al titular; queda dicho quién se la quitó.
  const robada = { ...deAna[0]!, puede_quitar: true };
  assert.equal(vistaCompus({ datos: { compus: [robada] } }, ahora)![0]!.puedeQuitar, true);
  const quitada = { ...robada, puede_quitar: false, quitada: '2026-11-02', quito: 'Ana' };
  // Nobody in this list is marked esta, so there is no name to compare with quito and the text
  // names Ana.
  const [sin] = vistaCompus({ datos: { compus: [quitada] } }, ahora)!;
  assert.equal(sin!.detalle, 'Sin acceso desde el 2 de noviembre · se lo quitó Ana');
  const deQuienLaQuito = { ...quitada, compu: 'c9', esta: true, nombre: 'Ana' };
  // With a computer of Ana's marked as the one in use, quito matches the reader's name and the
  // same removal reads as “tú”.
  const [, suya] = vistaCompus({ datos: { compus: [deQuienLaQuito, quitada] } }, ahora)!;
  assert.match(suya!.detalle, / · se lo quitaste tú$/);
});
