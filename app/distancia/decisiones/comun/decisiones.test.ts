/*
 * Checks, against one fixed clock, how remote decisions are worded, listed, matched to a copy and
 * turned into a trail. Small factories build a complete record and let a case override the fields
 * it cares about, so a row in a table shows just what matters to it. Most list cases go through
 * paraLaLista, whose sorted rows also feed decisionEn; the state table calls estadoDe directly, so
 * a later decision cannot alter its wording. The tests share no mutable state and can run in
 * whatever order.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import { papelAqui } from '../../../cimientos/nube/comun/en_su_copia.ts';
import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import type { PaperRequest } from '../../copias/comun/registros.ts';
import { decisionEn } from './de_la_copia.ts';
import { ejemplo, ejemploRastro } from './ejemplo.ts';
import { paraLaLista } from './lista.ts';
import { cuandoFue, estadoDe } from './palabras.ts';
import { deQuienDecidio, rastroParaElVisor } from './rastro.ts';
import type { Decision, DelRastro } from './registros.ts';
import { loQueVio } from './vio.ts';

/**
 * Months count from zero, so 10 is November: this is 12 November 2026 at 10:00 local time. The
 * dates written out in the expectations, such as 10 and 19 November, are counted from here, so
 * moving it breaks them.
 */
const AHORA = new Date(2026, 10, 12, 10, 0).getTime();
const MINUTO = 60_000;
/**
 * A negative number gives a future moment: hace(-7 * 1440) is 19 November. toISOString yields a
 * fixed-width UTC text, which is why the list code can order dates by comparing strings.
 */
const hace = (minutos: number) => new Date(AHORA - minutos * MINUTO).toISOString();

/**
 * The base waits to be applied and was decided 10 minutes ago. The override is shallow, so a case
 * that passes objeto replaces the whole object and loses rubro unless it repeats it. The id is 'a'
 * unless given, so cases that search by id must set their own.
 */
const una = (mas: Partial<Decision> = {}): Decision => ({
  id: 'a',
  tipo: 'aprobar',
  objeto: { rubro: '500', papel: 'Arqueo de caja' },
  empresa: 'e',
  compu: 'c',
  ejercicio: '2026',
  auditoria: 'ACME',
  quien: 'la compu de Ana',
  decidida: hace(10),
  estado: 'por_aplicar',
  ...mas,
});
/**
 * Results come back sorted, with waiting decisions first, so an index into filas is not the
 * position of the argument.
 */
const lista = (...decisiones: Partial<Decision>[]) =>
  paraLaLista({ decisiones: decisiones.map(una) }, AHORA);

test('cuándo fue, en palabras', () => {
  const casos: [number, string][] = [
    [-0.5, 'hace un momento'],
    [59.6, 'hace 1 h'],
    [23 * 60 + 40, 'hace 24 h'],
    [48 * 60, 'el 10 de noviembre a las 10:00 a. m.'],
  ];
  for (const [minutos, dice] of casos) assert.equal(cuandoFue(hace(minutos), AHORA), dice);
  // A text that is no date gives no wording instead of "Invalid Date" or an exception.
  assert.equal(cuandoFue('ayer', AHORA), '');
  // Aprobado sin internet: el día que lleva su firma, y no el que lo supo la nube.
  const sinRed = { hora: hace(180) };
  // The device time is 180 minutes old and the recorded one 10, a gap of 170 minutes. That exceeds
  // the 10 minutes laDecidio tolerates, so an approval shows its own hour.
  assert.equal(lista(sinRed).filas[0]!.cuando, 'hace 3 h');
  // With the same two times, a type other than aprobar keeps the recorded date.
  assert.equal(lista({ ...sinRed, tipo: 'asi_periodo' }).filas[0]!.cuando, 'hace 10 min');
});

test('cada estado se dice como es, y sólo ofrece lo que se puede', () => {
  // The expected details drop the opening "No se aplicó: cambió." and begin at the sentence after
  // it. That remaining sentence also picks the case: already resolved, answered differently, or
  // changed and open to be decided again.
  const cambio = (por_que: string) => ({
    estado: 'no_aplicada' as const,
    resultado: { clase: 'cambio', por_que },
  });
  // Each row holds the overrides, the chip, a pattern for the detail and the actions offered.
  // Leaving out the fourth item asserts that none is offered. Patterns anchored with ^ and $ also
  // prove that no extra sentence slips in. The last row forces a state outside the type and
  // expects a neutral chip, not a failure.
  const casos: [Partial<Decision>, string, RegExp, string?][] = [
    [{ estado: 'por_mandar' }, 'Por mandar', /La decidiste hace 10 min/, 'retirar'],
    [{ estado: 'por_confirmar' }, 'Por confirmar', /desde tu celular/, 'retirar,confirmar'],
    [
      { en_linea: true },
      'Por aplicar',
      /^La compu de Ana la aplica en cuanto la reciba\. Si no se aplica en 7 días, vence\.$/,
      'retirar',
    ],
    [
      { en_linea: false, vence: hace(-7 * 1440) },
      'Por aplicar',
      /se prenda la compu de Ana\. Si no se aplica, vence el 19 de noviembre\.$/,
      'retirar',
    ],
    [
      { tipo: 'pedir_papel', en_linea: false },
      'Esa compu está apagada',
      /ahí se pone en su fila y su asistente/,
      'retirar',
    ],
    [
      { tipo: 'pedir_papel', en_linea: true },
      'Por llegar',
      /lo pone en su fila en cuanto lo reciba y su/,
      'retirar',
    ],
    [
      { tipo: 'platica_pendiente', quien: null },
      'Por llegar',
      /asistente de la compu que la lleva/,
      'retirar',
    ],
    [
      { estado: 'aplicada', resultado: { texto: 'Se aplicó a las 5:10 p. m..' } },
      'Aplicada',
      /5:10 p\. m\.$/,
    ],
    [{ estado: 'aplicada', tipo: 'cambio_papel' }, 'Le llegó', /al encargado como pendiente/],
    [
      cambio('No se aplicó: cambió. Ya lo aprobó Ana.'),
      'Ya estaba resuelto',
      /^Ya lo aprobó Ana\.$/,
    ],
    [
      cambio('No se aplicó: cambió. Se volvió a hacer.'),
      'No se aplicó: cambió',
      /^Se volvió a hacer\. Lo que apruebas/,
      'verOtraVez',
    ],
    [
      cambio('No se aplicó: cambió. Rosa ya contestó otra cosa: “El fondo: no”.'),
      'No se aplicó',
      /^Rosa ya contestó otra cosa: “El fondo: no”\. Eso es lo que vale/,
    ],
    [
      cambio('No se aplicó: cambió. Ya se decidió otra cosa: Ana no la autorizó, “Son muchos”.'),
      'No se aplicó',
      /^Ya se decidió otra cosa: Ana no la autorizó, “Son muchos”\. Eso es lo que vale/,
    ],
    [
      { ...cambio('No se aplicó: cambió. Ana ya puso a Julián.'), tipo: 'socio_firma' },
      'No se aplicó: cambió',
      /^Ana ya puso a Julián\. Eso es lo que vale.* “Cambiar quién firma”\.$/,
      'verOtraVez',
    ],
    [
      cambio('No se aplicó: cambió. Ya no espera: Luis ya la retiró.'),
      'Ya estaba resuelto',
      /^Ya no espera: Luis ya la retiró\.$/,
    ],
    [
      { estado: 'no_aplicada', resultado: { por_que: 'No se aplicó: no te toca.' } },
      'No se aplicó',
      /^No te toca\.$/,
    ],
    [{ estado: 'vencida' }, 'Venció sin aplicarse', /la compu de Ana no la aplicó/, 'verOtraVez'],
    [
      { estado: 'vencida', sin_salir: true },
      'Venció sin aplicarse',
      /^Pasaron 7 días y no pudo salir de tu compu\./,
      'verOtraVez',
    ],
    [
      { estado: 'retirada', retirada: { fecha: hace(0), razon: 'Falta el arqueo' } },
      'Retirada',
      /^La retiraste hace un momento: Falta el arqueo$/,
    ],
    [
      { estado: 'retirada', retirada: { fecha: hace(3000) } },
      'Retirada',
      /^La retiraste el .* [ap]\. m\.$/,
    ],
    [
      { estado: 'cancelada', razon_estado: 'cambió la llave' },
      'Cancelada',
      /^Cambió la llave\. No se aplicó/,
      'verOtraVez',
    ],
    [
      // El celular sólo sabe que ya no tiene acceso.
      { estado: 'cancelada', sin_acceso: true },
      'Cancelada',
      /se le quitó el acceso\. No se aplicó: vuelve a decidirlo donde se siga/,
      'verOtraVez',
    ],
    [
      {
        estado: 'aplicada',
        tipo: 'cambio_papel',
        sin_acceso: true,
        resultado: { texto: 'Le llegó al encargado como P1. Cómo va, en tu copia.' },
      },
      'Le llegó',
      /^Le llegó al encargado como P1\. Después, a esa compu se le quitó el acceso: .* díselo a quien lleva la auditoría\.$/,
    ],
    [{ estado: 'por_retirar' }, 'Por retirar', /Si ya había llegado, puede aplicarse\.$/],
    [{ estado: 'aplicada', no_se_retiro: true }, 'Aplicada', /^Se aplicó aunque la retiraste/],
    [{ estado: 'no_salio', error: 'Ya no tienes acceso.' }, 'No salió', /^Ya no tienes acceso\.$/],
    [{ estado: 'otro' as never }, 'Sin noticias', /^$/],
  ];
  for (const [como, chip, detalle, ofrece = ''] of casos) {
    const dice = estadoDe(una(como), AHORA);
    assert.equal(dice.chip, chip);
    assert.match(dice.detalle, detalle, chip);
    // The order of this array, not that of the returned object, fixes the joined text: a draft
    // offering both gives "retirar,confirmar". An action added to estadoDe has to be added here
    // too, or the table will not notice it.
    const suyo = (['retirar', 'verOtraVez', 'confirmar'] as const).filter(cual => dice[cual]);
    assert.equal(suyo.join(), ofrece, chip);
  }
});

test('lo que se volvió a decidir ya no cuenta como falla, si es de la misma auditoría y del mismo año', () => {
  // 9000 minutes is six and a quarter days, older than the 10 minutes of the base record, so a
  // second decision left at its defaults counts as the newer one.
  const vencida = { id: 'v', estado: 'vencida', decidida: hace(9000) } as const;
  // The expired row is looked up by id because sorting puts the waiting one ahead of it. Its chip
  // changes when the other has the same subject, company, year and computer, is later, and is not
  // in a state that failed to stick.
  const deNuevo = (otra: Partial<Decision>) =>
    lista(vencida, otra).filas.find(({ id }) => id === 'v')?.chip === 'La volviste a decidir';
  // Same fields as the base, written in the opposite order. It matches because enOrden sorts the
  // entries before turning them into text.
  const alReves = { papel: 'Arqueo de caja', rubro: '500' };
  assert.ok(deNuevo({ objeto: alReves }));
  // Each entry breaks a single condition: another year, another computer, a decision withdrawn,
  // one that did not go out, one made before the expired one (10,000 minutes against 9000), and
  // another paper.
  const otras: Partial<Decision>[] = [
    { ejercicio: '2025' },
    { compu: 'otra' },
    { estado: 'retirada' },
    { estado: 'no_salio' },
    { decidida: hace(10_000) },
    { objeto: { rubro: '500', papel: 'Otro' } },
  ];
  for (const otra of otras) assert.ok(!deNuevo(otra), JSON.stringify(otra));
  // Con otra respuesta también se volvió a decidir.
  const correccion = { objeto: { correccion: 'C3' } } as const;
  // Three ways a different answer shares a subject in queDecide: cambio_papel is keyed as aprobar,
  // the correction types share one key, and auditable is keyed by type alone, so its differing
  // objeto does not count.
  const conOtra: [antes: Partial<Decision>, despues: Partial<Decision>][] = [
    [{}, { tipo: 'cambio_papel' }],
    [
      { tipo: 'autorizar', ...correccion },
      { tipo: 'no_autorizar', ...correccion },
    ],
    [
      { tipo: 'auditable', objeto: { salida: 'sustantivo' } },
      { tipo: 'auditable', objeto: { salida: 'salvedad' } },
    ],
  ];
  // Index 1 is the expired row, since the new decision is still waiting and sorts first. An
  // expired decision normally offers to be decided again; being superseded takes that away.
  for (const [antes, despues] of conOtra)
    assert.ok(!lista({ ...vencida, ...antes }, despues).filas[1]!.verOtraVez, despues.tipo);
  // The superseded row gets an empty tone, which makes it sinFalla, so the pills count one waiting
  // and no failure.
  const { filas, pastillas } = lista(vencida, {});
  assert.deepEqual(pastillas, [{ tono: 'warn', texto: '1 espera' }]);
  assert.equal(filas[1]!.verOtraVez, false);
});

test('la lista: primero lo que espera, y sus cuentas', () => {
  const platica = { tipo: 'platica_pendiente', objeto: { pendiente: 'P1' } } as const;
  const { filas, pastillas, resumen } = lista(
    { id: '1', estado: 'aplicada', decidida: hace(1) },
    { id: '2', estado: 'aplicada', decidida: hace(3) },
    { id: '3', estado: 'aplicada', ...platica, decidida: hace(2) },
    { id: '4', decidida: hace(900) },
  );
  // Decision 4 is the oldest, at 900 minutes, yet leads because it waits. The rest run from newest
  // to oldest: 1, 3 and 2 minutes ago.
  assert.equal(filas.map(({ id }) => id).join(''), '4132');
  // Three are applied, but the chat about a pending item belongs to LE_LLEGAN and is counted as
  // delivered, leaving two as applied.
  assert.deepEqual(
    pastillas.map(({ texto }) => texto),
    ['1 espera', '2 aplicadas', '1 le llegó'],
  );
  assert.equal(resumen, '4 decisiones');
  assert.equal(paraLaLista(null, AHORA).resumen, 'Ninguna todavía');
  // Lo que se escribió con algo que no quedó no se pierde.
  const [noSalio, quedo] = (['no_salio', 'aplicada'] as const).map(
    estado => lista({ estado, nota: 'Falta la nota 3.' }).filas[0]!,
  );
  // Written text is kept on a row whose decision did not stick, so it can be recovered; on an
  // applied one the field is absent.
  assert.deepEqual([noSalio!.escribio, quedo!.escribio], ['Falta la nota 3.', undefined]);
  // Ties the sample data to its counts: the rejected and the expired decision are both real
  // failures, because no later one in the sample has the same subject.
  assert.deepEqual(
    paraLaLista(ejemplo(AHORA), AHORA).pastillas.map(({ texto }) => texto),
    ['1 espera', '1 aplicada', '2 no se aplicaron'],
  );
});

test('en una copia sale lo que ya se decidió de esa auditoría, y nada de otra', () => {
  const materialidad = { tipo: 'asi_materialidad', objeto: {}, estado: 'aplicada' } as const;
  // Row d is newer than c and sorts ahead of it, but it arrived when the matter was already
  // settled. Rows p and a come from another computer, m from another year, and r was withdrawn.
  const { filas } = lista(
    { id: 'm', ...materialidad, ejercicio: '2025' },
    { id: 'p', tipo: 'asi_pendiente', objeto: { pendiente: 'P4' }, compu: 'otra' },
    { id: 'a', compu: 'otra' },
    { id: 'r', estado: 'retirada', objeto: { papel: 'Bancos' } },
    // Lo aceptó en su celular, y después en su compu.
    { id: 'c', tipo: 'asi_periodo', objeto: {}, estado: 'aplicada', decidida: hace(9) },
    {
      id: 'd',
      tipo: 'asi_periodo',
      objeto: {},
      estado: 'no_aplicada',
      decidida: hace(8),
      resultado: { clase: 'cambio', por_que: 'No se aplicó: cambió. Ya lo había contestado Ana.' },
    },
  );
  const copia = { empresa: 'e', ejercicio: '2026', compu: 'c', junta: false };
  const junta = { ...copia, junta: true };
  const esP4 = ({ pendiente }: { pendiente?: string }) => pendiente === 'P4';
  const esArqueo = ({ papel }: { papel?: string }) => papel === 'Arqueo de caja';
  // The only such decision belongs to 2025, so the 2026 copy must not show it; the next check
  // finds it under its own year.
  assert.equal(
    decisionEn(filas, copia, 'asi_materialidad', () => true),
    null,
  );
  assert.equal(
    decisionEn(filas, { ...copia, ejercicio: '2025' }, 'asi_materialidad', () => true)?.id,
    'm',
  );
  // d comes first in the list, but it is a no_aplicada without fault, so decisionEn skips it and
  // returns c, the one that settled the matter.
  assert.equal(decisionEn(filas, copia, 'asi_periodo', () => true)?.id, 'c');
  assert.equal(decisionEn(filas, copia, 'aprobar', esArqueo), null);
  // A joined copy accepts decisions from other computers unless they are listed in aparte, so the
  // row hidden from the single copy just above appears here.
  assert.equal(decisionEn(filas, junta, 'aprobar', esArqueo)?.id, 'a');
  // Joining does not help with pending items: P4 is numbered by each computer, so the computer
  // must match exactly, as it does in the next check.
  assert.equal(decisionEn(filas, junta, 'asi_pendiente', esP4), null);
  assert.equal(decisionEn(filas, { ...junta, compu: 'otra' }, 'asi_pendiente', esP4)?.id, 'p');
  assert.equal(
    decisionEn(filas, junta, 'aprobar', ({ papel }) => papel === 'Bancos'),
    null,
  );
});

test('cada decisión lleva lo que se vio: la versión abierta, no la más nueva', () => {
  const pedido = (mas: Partial<PaperRequest>): PaperRequest => ({
    id: '1',
    empresa: 'e',
    compu: 'c',
    papel: 'p1',
    archivo: 'x',
    quien: '',
    estado: 'listo',
    huella: 'h1',
    ...mas,
  });
  // The paper p1 has a delivery on two computers, and the one from the copy's own must win. The
  // request for p2 carries a fingerprint but is not ready, so it must not count as seen.
  const pedidos = [
    pedido({ compu: 'otra', huella: 'h0' }),
    pedido({}),
    pedido({ papel: 'p2', estado: 'pedido' }),
  ];
  const copia = { empresa: 'e', compu: 'c' };
  const vio = (d: Parameters<typeof loQueVio>[0]) => loQueVio(d, pedidos, copia);
  const corrida = '20261101-090000';
  const pendientes = ['P1'];
  assert.deepEqual(vio({ tipo: 'aprobar', papelId: 'p1', vio: { corrida, pendientes } }), {
    corrida,
    pendientes,
    entrega: 'h1',
  });
  // The strict comparison tells a null field from an absent one. Decisions on a paper's content
  // carry entrega even when nothing was delivered, while pedir_papel just below has no such key.
  assert.deepEqual(vio({ tipo: 'cambio_papel', papelId: 'p2' }), { corrida: null, entrega: null });
  assert.deepEqual(vio({ tipo: 'pedir_papel', vio: { corrida: null } }), { corrida: null });
  assert.deepEqual(vio({ tipo: 'asi_pendiente', vio: {} }), {});
  assert.deepEqual(vio({ tipo: 'contestar' }), {});
  assert.deepEqual(vio({ tipo: 'contestar', vio: { recomendacion: '' } }), { recomendacion: null });
  // Null here differs from the empty object expected for contestar: this type has no record at all
  // of what was seen.
  assert.equal(vio({ tipo: 'asi_materialidad' }), null);
});

test('quién decide desde una copia', () => {
  const yo = (mas: Partial<WhoAmI>): WhoAmI => ({
    rol: null,
    porOmision: false,
    sinNube: false,
    titular: false,
    nombre: 'Ana',
    personaId: 'p1',
    ...mas,
  });
  // Being a partner is not enough: without the cloud, or with decide set to false, the role is
  // lost. That same person can still act as encargado of this company, but being in charge of
  // another one gives nothing here.
  const casos: [WhoAmI | null, string | null][] = [
    [null, null],
    [yo({ rol: 'socio', sinNube: true }), null],
    [yo({ rol: 'socio' }), 'socio'],
    [yo({ titular: true, decide: true }), 'socio'],
    [yo({ rol: 'socio', decide: false }), null],
    [yo({ rol: 'socio', decide: false, encargadoDe: ['e'] }), 'encargado'],
    [yo({ rol: 'encargado', encargadoDe: ['otra'] }), null],
  ];
  for (const [quien, papel] of casos) assert.equal(papelAqui(quien, 'e'), papel);
});

test('el rastro dice quién decidió qué, y lo de hace más de 30 días ya no sale', () => {
  const rastro = (mas: Partial<DelRastro>): DelRastro => ({
    id: 'a',
    tipo: 'aprobar',
    objeto: { papel: 'Bancos' },
    quien: { nombre: 'Ana' },
    resultado: 'aplicada',
    fecha: hace(9),
    aplicada: hace(5),
    ...mas,
  });
  // Builds a trail of one row and takes it, so undefined means the row was filtered out, which the
  // age checks below rely on.
  const dice = (mas: Partial<DelRastro>) => rastroParaElVisor([rastro(mas)], AHORA)[0];
  // When nobody is recorded, the sentence falls back to "El socio". The chip follows the type as
  // well as the result: work handed to the assistant reads "A la fila" and a requested change "Le
  // llegó", though all were applied.
  const casos: [Partial<DelRastro>, string, string][] = [
    [{}, 'Ana aprobó “Bancos” a distancia', 'Aplicada'],
    [
      { tipo: 'asi_pendiente', objeto: { pendiente: 'P7' }, quien: null },
      'El socio le dio “Así” a P7 a distancia',
      'Aplicada',
    ],
    [{ tipo: 'cambio_papel' }, 'Ana pidió un cambio en “Bancos” a distancia', 'Le llegó'],
    [
      { tipo: 'calidad_decidir', objeto: { lleva: 'no' } },
      'Ana decidió que no lleva revisión de calidad a distancia',
      'Aplicada',
    ],
    [
      { tipo: 'pedir_al_asistente', objeto: { que: 'instruir', papel: 'Bancos' } },
      'Ana pidió a distancia que se instruya “Bancos”',
      'A la fila',
    ],
    [
      { tipo: 'socio_firma', objeto: {} },
      'Ana decidió a distancia que la firme otro socio',
      'Aplicada',
    ],
    [
      { tipo: 'socio_firma', objeto: { nombre: 'Ana' } },
      'Ana decidió a distancia firmarla',
      'Aplicada',
    ],
    [{ tipo: 'contestar', objeto: { pregunta: 'Q4' } }, 'Ana contestó Q4 a distancia', 'Aplicada'],
    [{ tipo: 'volver_a_pedir' }, 'Ana volvió a pedir “Bancos” a distancia', 'A la fila'],
  ];
  for (const [mas, texto, chip] of casos) {
    assert.equal(dice(mas)?.texto, texto);
    assert.equal(dice(mas)?.chip, chip, texto);
  }
  // In minutes, the unit hace expects.
  const DIA = 1440;
  assert.ok(dice({ aplicada: hace(29 * DIA), recibida: hace(1) }));
  // Age is measured from aplicada: the row disappears at 31 days even though it was decided and
  // received minutes ago. At 29 days it stays.
  assert.equal(dice({ aplicada: hace(31 * DIA), recibida: hace(1) }), undefined);
  assert.equal(dice({ aplicada: null, fecha: null }), undefined);
  assert.equal(dice({ razon: 'Ya lo vi' })?.detalle, 'Su razón: “Ya lo vi”');
  assert.equal(dice({ tipo: 'contestar', texto: 'El fondo: sí.' })?.detalle, 'El fondo: sí.');
  const reviso = { titulo: 'Revisado: La materialidad', texto: '¿Por qué las ventas?' };
  assert.equal(
    dice({ tipo: 'calidad_revisar', ...reviso })?.detalle,
    'La materialidad. Su nota: “¿Por qué las ventas?”',
  );
  // Spread over a base row, this turns it into a rejection caused by a change. If the reason says
  // someone had already approved it, the tone stays neutral and not red.
  const noQuedo = { resultado: 'no_aplicada', clase: 'cambio' } as const;
  const resuelto = dice({ ...noQuedo, por_que: 'No se aplicó: cambió. Ya lo aprobó Eva.' });
  assert.deepEqual([resuelto?.tono, resuelto?.detalle], ['', 'Ya lo aprobó Eva.']);
  // Lo que cambió y se decidió otra vez no deja la sección en rojo un mes; de otro papel, sí.
  const cambio = rastro({ ...noQuedo, id: 'b', por_que: 'Cambió.', aplicada: null });
  const tonos = (antes: DelRastro, despues = rastro({})) =>
    rastroParaElVisor([{ ...antes, fecha: hace(20) }, despues], AHORA).map(({ tono }) => tono);
  assert.deepEqual(tonos(cambio), ['ok', '']);
  // The later approval concerns another paper, so it does not excuse this failure and the red
  // remains.
  assert.deepEqual(tonos({ ...cambio, objeto: { papel: 'Otro' } }), ['ok', 'rojo']);
  // Quien no lo pudo aprobar y le pidió un cambio también lo volvió a decidir.
  assert.deepEqual(tonos(cambio, rastro({ tipo: 'cambio_papel' })), ['ok', '']);
  // El cambio que pidió alguien más no es el suyo.
  const [pidio, pidieron] = ['Eva', 'Luis'].map(nombre =>
    rastro({ tipo: 'cambio_papel', quien: { nombre, papel: 'socio' } }),
  );
  // Same paper and same type as the later row, but requested by someone else. In the trail the
  // person is part of the match, so the failure stays red.
  const deEva = { ...pidio!, ...noQuedo, id: 'c', aplicada: null, fecha: hace(20) };
  const comoQuedaron = rastroParaElVisor([deEva, pidieron!], AHORA).map(({ tono }) => tono);
  assert.deepEqual(comoQuedaron, ['ok', 'rojo']);
  // The first time comes from aplicada, 5 minutes, and not from fecha, 6. The second has no
  // aplicada, so its 128 minutes since fecha round to 2 h.
  assert.deepEqual(
    rastroParaElVisor(ejemploRastro(AHORA), AHORA).map(({ tono, cuando }) => [tono, cuando]),
    [
      ['ok', 'hace 5 min'],
      ['rojo', 'hace 2 h'],
    ],
  );
  const deQuien = (...papeles: ('socio' | 'encargado')[]) =>
    deQuienDecidio(papeles.map(papel => ({ papel }))).titulo;
  // With no rows the title still names the partner. When both roles appear, the partner goes first
  // whatever order the rows have.
  assert.equal(deQuien(), 'Del socio, a distancia');
  assert.equal(deQuien('encargado'), 'Del encargado, a distancia');
  assert.equal(deQuien('encargado', 'socio'), 'Del socio y del encargado, a distancia');
});
