/*
 * Drives the whole renderer in one real page and checks how pending questions are listed, opened,
 * answered one by one or together, and discussed. Data goes in through `llega`, clicks and typing
 * go through `picar` and `escribir`, and what comes out is read from the page's text or from the
 * requests that the stubbed bridge records. The page is opened once and shared, so state such as
 * stored names, open sheets, window size and panel fields survives from test to test unless
 * beforeEach or the test itself puts it back. The tests therefore depend on running in order.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { ESCONDEN, seEsconde } from '../../../cimientos/texto/comun/de-prueba.ts';
import { hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import { leerRespuestas, pendientesDelEjercicio } from '../comun/leer.ts';
import type { DecisionDeApartado, RespuestaAPendiente } from '../comun/puente.ts';

type Dicho = { ok: true; respuesta: object } | { error: string };

let pagina: Prueba;
/**
 * Filled by the bridge stub and not emptied between tests, unlike `pedidos`. That is why the tests
 * that read it take the last entry or pop it, and why an empty list can be asserted only before
 * the first decision.
 */
const decididos: DecisionDeApartado[] = [];
/**
 * Also kept for the whole run: the comparison with a single run id further down holds only while
 * no earlier test opens a paper.
 */
const abiertos: string[] = [];
let pedidos: RespuestaAPendiente[];
/**
 * Each test swaps this to choose the reply. The stub records the request before calling it, so a
 * reply can depend on `pedidos.length`, which is already 1 during the first request. Returning a
 * promise leaves the answer pending for as long as the test wants.
 */
let contestar: (pedido: RespuestaAPendiente) => Dicho | Promise<Dicho>;
const FECHA = '2026-10-09T10:00:00.000Z';

before(async () => {
  // The first argument stands in for the bridge; the second is a script for the page that hangs
  // its inner functions on window so the tests can call them. The `boton` helper compares the
  // whole text, so asking for “Así” doesn't find “Contestar “Así””, and it gives undefined when
  // there is no such button.
  pagina = await abrirTodo(
    {
      resolverApartado: (pedido: DecisionDeApartado) => {
        decididos.push(pedido);
        // Refuses only a document that is to be used with a reason under 12 characters; not using
        // it needs no reason. The request has been recorded by then, so a refusal here would still
        // show up in `decididos`.
        return pedido.usa && pedido.razon.length < 12
          ? { error: 'Escribe qué viste.' }
          : { ok: true, respuesta: null };
      },
      abrirPapel: (corrida: string) => {
        abiertos.push(corrida);
        return { ok: true };
      },
      responderPendiente: (pedido: RespuestaAPendiente) => {
        pedidos.push(pedido);
        return contestar(pedido);
      },
    },
    `import { recibirCambios } from './cimientos/panel/renderer/visor.ts';
     import { llevarA } from './compu/guia/renderer/lugares.ts';
     import { leyes } from './fuentes/leyes/renderer/actuales.ts';
     window.leyes = leyes;
     window.pasoDeLaGuia = llevarA;
     window.llega = recibirCambios;
     window.boton = (donde, texto) =>
       [...document.querySelectorAll(donde + ' button')].find(b => b.textContent === texto);`,
  );
});
after(() => pagina.cerrar());

const ver = <T>(guion: string) => pagina.ver<T>(guion);
/**
 * The defaults make an open item with a recommendation, so its row offers “Así”. `mas` is spread
 * last and can replace any field, even the state. The year must match the one `llega` asks for.
 */
const uno = (id: string, mas: object = {}) => ({
  id,
  ejercicio: '2026',
  estado: 'abierta',
  titulo: `¿Qué hacer con ${id}?`,
  recomendacion: `Registrar ${id}`,
  fundamento: { cita: 'NIA 500, párrafo 6' },
  ...mas,
});

/** Llega al panel con esos pendientes; `respuestas`, como las guarda el plugin. */
async function llega(pendientes: object[], respuestas: object[] = []) {
  // Answers are turned into one JSON object per line and go through the real reader, so the tests
  // cover that parsing and the matching of answers to items, not just the painting.
  const renglones = respuestas.map(una => JSON.stringify(una)).join('\n');
  const suyos = pendientesDelEjercicio({ pendientes }, '2026', leerRespuestas(renglones), null);
  // Names the audit in full. Other messages in these tests carry only `trabajo` and the field that
  // changes, and rely on the rest staying as it was.
  const base = { trabajo: '/a', empresa: 'Añil', ejercicio: '2026', sinLeer: [] };
  await ver(`llega(${JSON.stringify({ ...base, pendientes: suyos })})`);
  await pagina.asienta();
}
/**
 * If no button has exactly that text, the click is called on undefined and throws in the page, so
 * a missing button isn't taken for a click without effect. The text is placed inside single
 * quotes, so it can't contain one.
 */
const picar = async (donde: string, texto: string) => {
  await ver(`boton('${donde}', '${texto}').click()`);
  await pagina.asienta();
};
/**
 * Setting the value from a script doesn't fire an input event, so it is dispatched by hand;
 * otherwise the code that listens to typing would not notice. Like `picar`, it can't take a text
 * with single quotes or line breaks.
 */
const escribir = (caja: string, texto: string) =>
  ver(`$('${caja}').value = '${texto}'; $('${caja}').dispatchEvent(new Event('input'))`);
const mensaje = () => ver<string>(`$('#pendiente-mensaje').textContent`);
const P1 = '[data-pendiente="P1"]';

// Starts each test without a stored name, with the sheet hidden and with two items: P1 has a
// recommendation and P2 doesn't. Fields such as fechas, correcciones or avance aren't touched
// here, so a test that sets them and would disturb the next ones has to clear them.
beforeEach(async () => {
  pedidos = [];
  contestar = ({ id, texto, quien }) => ({
    ok: true,
    respuesta: { fecha: FECHA, id, texto, quien, eleccion: 'asi' },
  });
  // Hiding the sheet is more than cosmetic: its observer closes an open question, puts away the
  // writing box and forgets the current item. That runs after this script, hence the wait before
  // new data is sent.
  await ver(`localStorage.clear(); $('#pendiente').hidden = true`);
  await pagina.asienta();
  await llega([uno('P1'), uno('P2', { recomendacion: '' })]);
  // The list keeps its open or closed state from the previous test, so it is clicked only when
  // closed. An unconditional click would close it every other time.
  await ver(`$('#lista-pendientes .plegable-boton').ariaExpanded === 'true' ||
    $('#lista-pendientes .plegable-boton').click()`);
  await pagina.asienta();
});

// Covers the full trip of a one-click answer: ask, fail, try again, succeed. The first reply is an
// error, and the question has to stay with that message so the same button can be pressed a second
// time.
test('“Así” pregunta antes, manda lo que se leyó y se queda abierta si no se pudo', async () => {
  await ver(`localStorage.setItem('varemo-quien', 'Ana')`);
  contestar = () => ({ error: 'Luis ya lo contestó: léelo antes de cambiarlo.' });
  await picar(P1, 'Así');
  // The first click only opens the question; nothing may leave before the confirmation.
  assert.deepEqual(pedidos, []);
  // La pregunta abierta sigue en su lugar aunque la lista se pinte otra vez.
  await llega([uno('P1', { prioritario: true }), uno('P2')]);
  await picar(P1, 'Contestar “Así”');
  assert.match(await ver(`$('${P1} .pregunta-quita').textContent`), /Luis ya lo contestó/);
  contestar = () => ({ ok: true, respuesta: { fecha: FECHA, texto: '', quien: 'Ana' } });
  await picar(P1, 'Contestar “Así”');
  // Index 0 is the attempt that failed, so 1 is the retry. The request carries the recommendation
  // and what was read, with empty strings for what the item doesn't have, so the receiver can
  // compare it with the current item.
  assert.deepEqual(pedidos[1], {
    trabajo: '/a',
    quien: 'Ana',
    id: 'P1',
    eleccion: 'asi',
    texto: '',
    vista: null,
    recomendacion: 'Registrar P1',
    leido: { titulo: '¿Qué hacer con P1?', observado: '', pregunta: '' },
  });
  assert.equal(await ver(`$('${P1} .pregunta-quita')`), null);
  // Sin esperar a que el panel lo vuelva a leer.
  assert.deepEqual(await ver(`textos('${P1} .botones-pendiente button')`), ['Platicarlo']);
});

// The recommendation is built from strings that could hide part of a text, one per line. The
// question has to show it with nothing hidden, so `seEsconde` must count 0. Cancelling at the end
// leaves no question open.
test('lo que se acepta con un clic se lee entero y como está escrito', async () => {
  await ver(`localStorage.setItem('varemo-quien', 'Ana')`);
  await llega([uno('P1', { recomendacion: ESCONDEN.join('\n') })]);
  await picar(P1, 'Así');
  assert.equal(seEsconde(await ver(`$('${P1} .pregunta-quita-texto').textContent`)), 0);
  await picar(P1, 'Cancelar');
});

// The same data is sent twice with the clock a day apart. The pill has to change although the item
// didn't, so a repaint can't depend on the item's data alone.
test('con la aplicación abierta de un día para otro, lo que venció lo dice', async () => {
  const hoy = hoyIso();
  const vence = [uno('P1', { vence: { fecha: hoy, por: '' } })];
  await llega(vence);
  const dice = () => ver<string>(`$('${P1} .chip').textContent`);
  assert.match(await dice(), /^Vence el/);
  // Only `new Date()` without arguments moves forward, by 86,400,000 ms, which is 24 hours. Calls
  // with arguments pass through so stored dates still mean the same, and the inherited Date.now()
  // isn't shifted. The block keeps DeHoy out of the page's globals.
  await ver(`{ const DeHoy = Date; window.Date = class extends DeHoy {
    constructor(...a) { super(...(a.length ? a : [DeHoy.now() + 86_400_000])); } }; }`);
  await llega(vence);
  assert.match(await dice(), /^Venció el/);
  // A class that extends another has it as its own prototype, so this recovers the real Date
  // without having saved it anywhere.
  await ver(`window.Date = Object.getPrototypeOf(Date)`);
});

// Walks the sheet from a nameless reader to a recorded answer. On the way it checks that markdown
// asterisks are dropped, that “¶7” is read as “párrafo 7”, and that the foot goes from two buttons
// to one.
test('su hoja se contesta con “Así” o se platica: nada se escribe como respuesta', async () => {
  const enPie = () => ver<string[]>(`textos('#pendiente-botones button:not([hidden])')`);
  const cita = 'NIA 230, párrafo 8; NIF C-1';
  const recomendacion = '**Registrar** P1 (NIA 505 ¶7)';
  // Keeps the default reply and wraps it so the answer comes back with the wording that is stored
  // for an accepted recommendation, asterisks included. The detail must later show it without
  // them.
  const [antes, dicho] = [contestar, `Así, como lo recomienda el asistente: ${recomendacion}`];
  contestar = pedido => antes({ ...pedido, texto: dicho });
  await llega([
    uno('P1', {
      fundamento: { cita, por_que: 'Lo pide el **párrafo 8**' },
      recomendacion,
      comprobado: 'Contra el **auxiliar**',
      dijeron: { texto: 'No hay factura: fue un préstamo.', de: 'cliente' },
    }),
    uno('P2', { recomendacion: '' }),
  ]);
  // Antes de aceptar que se le pida, lo que ya contestó.
  const dijo = 'El cliente contestó: “No hay factura: fue un préstamo”.';
  assert.equal(await ver(`$('${P1} .nota-papel').textContent`), dijo);
  // Sin los asteriscos con que lo escribió el asistente.
  assert.equal(
    await ver(`$('${P1} .recomienda-papel').textContent`),
    'Recomiendo: Registrar P1 (NIA 505, párrafo 7).',
  );
  assert.deepEqual(await ver(`textos('${P1} .botones-pendiente button')`), ['Así', 'Platicarlo']);
  assert.deepEqual(await ver(`textos('[data-pendiente="P2"] .botones-pendiente button')`), [
    'Platicarlo',
  ]);
  // Sin nombre, «Así» abre la hoja para escribirlo.
  await picar(P1, 'Así');
  assert.deepEqual(await enPie(), ['Platicarlo', 'Así']);
  assert.deepEqual(await ver(`textos('#pendiente .ver-norma')`), [
    'Ver la NIA 230',
    'Ver la NIF C-1',
  ]);
  assert.match(
    await ver(`$('#pendiente-detalle').textContent`),
    /El cliente contestóNo hay factura.*Contra el auxiliar.*Lo pide el párrafo 8\./s,
  );
  // The sheet picks its first focus by what is visible: the name box when “Así” is offered and no
  // name is known, “Así” when there is a name, and “Platicarlo” when “Así” is hidden.
  assert.equal(await ver(`document.activeElement.id`), 'pendiente-quien');
  await picar('#pendiente', 'Así');
  assert.match(await mensaje(), /quién contesta/);
  await escribir('#pendiente-quien', 'Ana');
  // Simulates not having the NIA texts at hand, which makes the question add “por verificar” to
  // the citation. It is undone as soon as the text has been read, because `leyes` is shared by the
  // whole page.
  await ver(`leyes.actuales = { sinNia: true }`);
  await picar('#pendiente', 'Así');
  // Lo que se acepta dice lo que nadie ha podido comprobar.
  assert.match(
    await ver(`$('#pendiente .pregunta-quita').textContent`),
    /Registrar P1 \(NIA 505, párrafo 7, por verificar\)/,
  );
  await ver(`leyes.actuales = null`);
  // Lo que se está leyendo no cambia; al contestar, la hoja dice lo de ahora.
  await llega([uno('P1', { observado: 'Algo nuevo' })]);
  assert.doesNotMatch(await ver(`$('#pendiente-detalle').textContent`), /Algo nuevo/);
  // With the question open the sheet's buttons are hidden, and the new data that just arrived has
  // neither sent anything nor changed the detail being read.
  assert.deepEqual([pedidos.length, await ver(`seVe('#pendiente-acciones')`)], [0, false]);
  await picar('#pendiente', 'Contestar “Así”');
  assert.deepEqual([pedidos[0]!.quien, pedidos[0]!.eleccion], ['Ana', 'asi']);
  // Con la rutina a mano nada se aplica solo.
  assert.match(await mensaje(), /^Contestado: “Revisar lo nuevo” lo aplica/);
  assert.match(
    await ver(`$('#pendiente-detalle').textContent`),
    /como lo recomienda el asistente: Registrar P1 \(NIA 505, párrafo 7\) \(Ana/,
  );
  assert.doesNotMatch(await ver(`$('#pendiente').innerText`), /rutina/);
  // Once answered, “Así” goes away and so does the name box, which is shown only together with it.
  // “Platicarlo” stays because the answer hasn't been applied yet.
  assert.deepEqual(await enPie(), ['Platicarlo']);
  assert.equal(await ver(`seVe('#pendiente-quien')`), false);
});

// The new version can reach the panel before the refusal or after it, and both orders must end the
// same way: question closed, current text in view and the reason in the message.
test('si lo que se contesta en su hoja cambió mientras se leía, se ve lo de ahora y por qué no quedó', async () => {
  await ver(`localStorage.setItem('varemo-quien', 'Ana')`);
  await picar(P1, 'P1 · ¿Qué hacer con P1?');
  await picar('#pendiente', 'Así');
  contestar = () => ({ error: 'El asistente cambió lo que recomienda: léelo otra vez.' });
  const otra = [uno('P1', { recomendacion: 'Condonarlo' })];
  // In the first round “Condonarlo” arrives while the question is open and is held back until the
  // failure. In the second the failure comes first with nothing new to show, so the question stays
  // until the original recommendation arrives and differs from what was read.
  for (const llegaAntes of [true, false]) {
    if (llegaAntes) await llega(otra);
    await picar('#pendiente', 'Contestar “Así”');
    if (!llegaAntes) await llega([uno('P1')]);
    await pagina.hasta(`!$('#pendiente .pregunta-quita')`);
    const dice = llegaAntes ? /Condonarlo/ : /Registrar P1/;
    assert.match(await ver(`$('#pendiente-detalle').textContent`), dice);
    assert.match(await mensaje(), /léelo otra vez/);
    // Opens the question again with the text now in view, which is what the next round confirms.
    // Asking again also drops the earlier reason, so an old failure can't close the new question.
    await picar('#pendiente', 'Así');
  }
});

test('en una ventana baja, una recomendación larga se lee desde su título y no esconde con qué se confirma', async () => {
  await ver(`localStorage.setItem('varemo-quien', 'Ana')`);
  for (const alto of [490, 400]) {
    await pagina.ventana.ponerTamano({ ancho: 850, alto });
    // Resizing isn't immediate, so the page's own height is checked before anything is measured.
    await pagina.hasta(`innerHeight <= ${alto}`);
    await llega([
      uno('P1', { recomendacion: 'Registrarlo contra los anticipos de clientes. '.repeat(12) }),
    ]);
    await picar(P1, 'P1 · ¿Qué hacer con P1?');
    // Gives the sheet's scroll position, which must be 0 so reading starts at the title, and
    // whether the text spills out of its box: it doesn't fit and overflow is visible. The extra
    // pixel absorbs rounding in the measured heights.
    const [arriba, seSale] = await ver<[number, boolean]>(`(() => {
      const [hoja, cuerpo] = [$('#pendiente .hoja'), $('#pendiente-cuerpo')];
      const cabe = cuerpo.scrollHeight <= cuerpo.clientHeight + 1;
      return [hoja.scrollTop, !cabe && estilo('#pendiente-cuerpo', 'overflowY') === 'visible'];
    })()`);
    assert.equal(arriba, 0);
    assert.ok(!seSale, 'lo que se lee queda encima de los botones');
    await picar('#pendiente', 'Así');
    // Looks up what is painted at the centre of the confirm button. If something covers it the
    // result is another element, and outside the window it is null; in both cases `contains` gives
    // false and the wait goes on.
    await pagina.hasta(`(() => {
      const suyo = boton('#pendiente', 'Contestar “Así”');
      const { x, y, width, height } = suyo.getBoundingClientRect();
      return suyo.contains(document.elementFromPoint(x + width / 2, y + height / 2));
    })()`);
    await picar('#pendiente', 'Cancelar');
    await ver(`$('#pendiente-cerrar').click()`);
  }
  // Restores a roomy size, since the later tests use this same window.
  await pagina.ventana.ponerTamano({ ancho: 1280, alto: 840 });
});

test('después de “Usar la corregida”, su hoja dice una sola cosa: que ya se usa', async () => {
  await ver(`localStorage.setItem('varemo-quien', 'Ana')`);
  await llega([uno('P1', { plantillas: [{ papel: 'Arqueo de caja' }] })]);
  await picar(P1, 'P1 · ¿Qué hacer con P1?');
  await picar('#pendiente', 'Así');
  // A reply with `aplicada` set means the work is already done, so the sheet says the corrected
  // one is in use instead of saying who will apply it. With `plantillas`, the confirm button also
  // has its own wording.
  contestar = ({ texto, quien }) => ({
    ok: true,
    respuesta: { fecha: FECHA, texto, quien, eleccion: 'asi', aplicada: true },
  });
  await picar('#pendiente', 'Usar la corregida');
  assert.match(await mensaje(), /ya se usa la corregida/);
  assert.doesNotMatch(await ver(`$('#pendiente').innerText`), /rutina/);
});

// Whether “Así” appears depends on the role and on the `caso` sent with `decide`, not on the role
// alone. With the same partner role, `sin_firma` offers it and `otro` doesn't.
test('lo que decide el socio que firma no se ofrece a quien no lo es', async () => {
  const yo = { rol: 'encargado', titular: false, sinNube: false };
  await ver(`llega({ trabajo: '/a', correcciones: { socio: [], esperaSocio: [], avisos: [],
    decide: { puede: false, nota: '' }, yo: ${JSON.stringify(yo)} } })`);
  await llega([uno('P1', { resuelve: 'socio' })]);
  assert.deepEqual(await ver(`textos('${P1} .botones-pendiente button')`), ['Platicarlo']);
  assert.match(await ver(`$('${P1} .nota-papel').textContent`), /^Lo decide el socio/);
  // Otro socio lo decide sólo mientras la auditoría no diga quién la firma.
  // A quien trabaja solo, sin la nube de un despacho, no se le manda con nadie.
  for (const [caso, botones, quien, suyo] of [
    ['sin_nube', ['Así', 'Platicarlo'], /^Lo decides tú/, { sinNube: true }],
    ['sin_firma', ['Así', 'Platicarlo'], /^Lo decide el socio/, { rol: 'socio' }],
    ['otro', ['Platicarlo'], /^Lo decide el socio/, { rol: 'socio' }],
  ] as const) {
    await ver(`llega({ trabajo: '/a', correcciones: { socio: [], esperaSocio: [], avisos: [],
      decide: { puede: false, caso: '${caso}', nota: '' }, yo: ${JSON.stringify({ ...yo, ...suyo })} } })`);
    await pagina.asienta();
    assert.deepEqual(await ver(`textos('${P1} .botones-pendiente button')`), botones);
    assert.match(await ver(`$('${P1} .chip').textContent`), quien);
  }
  // Ni se le dice que confirme lo apartado, ni que cambie lo que ya contestó quien lo decide.
  const otra = { sospechoso: 'D4', se_usa_en_otra: { quien: 'Luis', razon: 'Es de su sistema' } };
  // The item has both a set-aside document and a note that it is used elsewhere. Since somebody
  // else decides it, the row shows who does and leaves out the request to confirm.
  await llega([uno('P1', { resuelve: 'socio', ...otra })]);
  assert.doesNotMatch(await ver(`$('${P1}').textContent`), /confirmes/);
  const dada = { id: 'P1', fecha: FECHA, texto: 'Se deja', quien: 'Julián' };
  await llega([uno('P1', { resuelve: 'socio' })], [dada]);
  await ver(`$('${P1} .boton-titulo').click()`);
  assert.match(await ver(`$('#pendiente-pie').textContent`), /^Lo decide el socio/);
});

test('a quien decide lo que se insistió le dice que lo decide él, y dónde', async () => {
  const dada = {
    id: 'P1',
    fecha: FECHA,
    texto: 'Se deja',
    insiste: true,
    razon: 'Lo vi',
    quien: 'Ana',
  };
  // Sends the same insisted answer under a different `decide` and returns two readings: the first
  // pill, and the words after “hasta que” up to a comma or semicolon. When that phrase is absent
  // the second is undefined, which is what working without a firm has to give.
  const como = async (decide: object) => {
    await ver(`llega({ trabajo: '/a', correcciones: { socio: [], esperaSocio: [], avisos: [],
      decide: ${JSON.stringify({ nota: '', ...decide })}, yo: { rol: 'socio' } } })`);
    await llega([uno('P1')], [dada]);
    await ver(`$('${P1} .boton-titulo').click()`);
    const dice = await ver<string>(`$('#pendiente-detalle').textContent`);
    assert.doesNotMatch(dice, /no la aplica/);
    return [
      await ver(`$('#pendiente-chips .chip').textContent`),
      /hasta que ([^,;]*)/.exec(dice)?.[1],
    ];
  };
  const insistio = 'Ana insistió sin fundamento';
  assert.deepEqual(await como({ puede: true, caso: 'puede' }), [
    `Lo decides tú: ${insistio}`,
    'lo decidas',
  ]);
  assert.deepEqual(await como({ puede: false, caso: 'otro' }), [
    `Espera al socio: ${insistio}`,
    'el socio decida',
  ]);
  // Quien trabaja sin despacho no tiene a quién esperar.
  assert.deepEqual(await como({ puede: false, caso: 'sin_nube' }), [
    `No se aplica: ${insistio}`,
    undefined,
  ]);
});

// The first reading proves that the date really is overdue, so the empty list of pills after
// closing is due to the closing and not to the data.
test('en un legajo ya cerrado se lee, sin que nada venza ni se ofrezca contestarlo', async () => {
  const pastillas = () => ver(`textos('${P1} .chip')`);
  const suyo = uno('P1', { vence: { fecha: '2026-01-02' }, detiene: true });
  await llega([suyo]);
  assert.match(String(await pastillas()), /Venció/);
  await ver(`llega({ trabajo: '/a', fechas: { legajo: { cerrado: '30 de abril' } } })`);
  await pagina.asienta();
  assert.deepEqual(await pastillas(), []);
  assert.equal(await ver(`$('#cuenta-pendientes').className`), 'cuenta');
  assert.deepEqual(await ver(`textos('${P1} .botones-pendiente button')`), ['Platicarlo']);
  await ver(`$('${P1} .boton-titulo').click()`);
  assert.match(await ver(`$('#pendiente-pie').textContent`), /^El legajo ya se cerró/);
  assert.equal(await ver(`$('#pendiente-asi').hidden`), true);
  // Lo que se contestó y nadie aplicó ya no lo toma ninguna rutina.
  await llega([suyo], [{ id: 'P1', fecha: FECHA, texto: 'Se deja', insiste: true, quien: 'Ana' }]);
  const dice = await ver<string>(`$('#pendiente-detalle').textContent`);
  assert.match(dice, /Se deja \(Ana, .*No se aplicó: el legajo se cerró antes\./);
  assert.doesNotMatch(dice, /Todavía|No se cierra hasta/);
  // Reopens the file for the tests that follow: the message sent by beforeEach doesn't mention
  // fechas, so the closing would remain.
  await ver(`llega({ trabajo: '/a', fechas: null })`);
});

test('a quien le quitaron el acceso a su despacho no se le ofrece contestar', async () => {
  await llega([uno('P1')]);
  const botones = () => ver(`textos('${P1} .botones-pendiente button')`);
  assert.deepEqual(await botones(), ['Así', 'Platicarlo']);
  // No new items are sent here. The row has to lose “Así” just because the access changed, and get
  // it back below when it returns.
  await ver(`pintarSinAcceso({ sinAcceso: true, error: 'Se quitó tu acceso.' })`);
  await pagina.asienta();
  assert.deepEqual(await botones(), ['Platicarlo']);
  await ver(`$('${P1} .boton-titulo').click()`);
  assert.match(await ver(`$('#pendiente-pie').textContent`), /^Ya no tienes acceso/);
  await ver(`pintarSinAcceso({ sinAcceso: false })`);
  await pagina.asienta();
  assert.deepEqual(await botones(), ['Así', 'Platicarlo']);
});

test('trescientos se leen por su rubro, y sólo se hacen los que se ven', async () => {
  // Gives ten groups of 30, from 500 to 509, with only the first three items marked as priority.
  const muchos = Array.from({ length: 300 }, (_, i) =>
    uno(`P${i + 1}`, { rubro: String(500 + (i % 10)), prioritario: i < 3 }),
  );
  await llega(muchos);
  assert.equal(await ver(`$('#pendientes-rubros-titulo').textContent`), 'Por rubro, todos · 300');
  // Just the three priority items are painted at the top; together with the rest, at most 53 full
  // rows may exist for the 300. The counts must still say 300, so they can't be taken from the
  // painted rows.
  assert.equal(await ver(`document.querySelectorAll('#pendientes-filas > *').length`), 3);
  assert.ok((await ver<number>(`document.querySelectorAll('.fila-pendiente').length`)) <= 53);
  assert.match(await ver(`$('#te-espera-filas [data-clave="pendientes"]').textContent`), /300/);
  // Lo que no cambió es el mismo renglón.
  await ver(`window.fila = $('${P1}')`);
  // Only P2 changes. P1 is compared by identity, not by content: rebuilding its row would lose the
  // focus or an open question in it.
  await llega(muchos.map(p => (p.id === 'P2' ? { ...p, titulo: 'Otra cosa' } : p)));
  assert.equal(await ver(`window.fila === $('${P1}')`), true);
});

test('“Lo que espera de ti” lleva al que falta contestar, aunque espere en su rubro entre otros ya contestados', async () => {
  // All twelve share a group and the first three are priority. Answering all but the last leaves
  // P12, which isn't at the top, as the only valid destination.
  const varios = Array.from({ length: 12 }, (_, i) =>
    uno(`P${i + 1}`, { rubro: '500', prioritario: i < 3 }),
  );
  const contestados = varios
    .slice(0, -1)
    .map(({ id }) => ({ fecha: FECHA, id, texto: 'Sí', quien: 'Ana', eleccion: 'platicado' }));
  await llega(varios, contestados);
  await picar('#te-espera-filas [data-clave="pendientes"]', 'Verlo');
  assert.equal(
    await ver(
      `document.activeElement.closest('#lista-pendientes [data-pendiente]')?.dataset.pendiente`,
    ),
    'P12',
  );
});

test('la cuenta de la sección dice por qué no es la de “Lo que espera de ti”', async () => {
  const correcciones = { decide: { puede: false, caso: 'otro' }, yo: { rol: 'encargado' } };
  await ver(`llega({ trabajo: '/a', correcciones: ${JSON.stringify(correcciones)} })`);
  const dada = { id: 'P1', fecha: FECHA, texto: 'Sí', quien: 'Ana', eleccion: 'platicado' };
  // Three items that split into one for each case: P1 is answered, P3 belongs to the partner and
  // only P2 waits for this reader. The section's detail has to account for the other two.
  await llega([uno('P1'), uno('P2'), uno('P3', { resuelve: 'socio' })], [dada]);
  assert.match(await ver(`$('#te-espera-filas [data-clave="pendientes"]').textContent`), /· 1/);
  assert.equal(
    await ver(`$('#cuenta-pendientes + .cuenta-detalle').textContent`),
    '1 ya contestado · 1 del socio',
  );
  // Removes the role and the decision rule, so the items of later tests aren't withheld from the
  // reader.
  await ver(`llega({ trabajo: '/a', correcciones: null })`);
});

test('el papel que espera respuestas lleva a contestarlas, y con ellas se corrige', async () => {
  const corregir = [{ que: 'La estimación', pendientes: ['P1', 'P2'] }];
  const papel = { rubro: '510', nombre: 'Estimación', estado: 'por_corregir', corregir };
  const avance = { rubros: [], papeles: [papel] };
  // Sends the paper again before reading, so its buttons reflect the items as they are now. With
  // P2 unanswered the last one is “Contestar”; when P2 is resolved it becomes “Corregir ahora”.
  const botones = async () => {
    await ver(`llega({ trabajo: '/a', avance: ${JSON.stringify(avance)} })`);
    await pagina.asienta();
    return ver(`textos('#revisar-filas button')`);
  };
  const de = (id: string) => ({
    id,
    fecha: FECHA,
    texto: 'Sí',
    quien: 'Ana',
    eleccion: 'platicado',
  });
  await ver(`$('#lista-revisar .plegable-boton').click()`);
  await llega([uno('P1'), uno('P2')], [de('P1')]);
  assert.deepEqual(await botones(), ['Mejorar', 'Abrir', 'Contestar']);
  await picar('#revisar-filas', 'Contestar');
  assert.match(await ver(`$('#pendiente-sub').textContent`), /P2/);
  // Uno resuelto ya no está en la lista.
  await llega([uno('P1'), uno('P2', { estado: 'resuelta' })], [de('P1')]);
  assert.deepEqual(await botones(), ['Mejorar', 'Abrir', 'Corregir ahora']);

  // Los que no se contestan juntos se señalan donde están, aunque su lista esté cerrada.
  await ver(`$('#pendiente').hidden = true`);
  // None has a recommendation, so there is nothing to accept together. P1 is made a priority so
  // the two items the paper waits for end up in different places, and both must be highlighted and
  // visible without opening a sheet.
  const muchos = Array.from({ length: 12 }, (_, i) => uno(`P${i + 1}`, { recomendacion: '' }));
  await llega(muchos.map(p => (p.id === 'P1' ? { ...p, prioritario: true } : p)));
  assert.deepEqual(await botones(), ['Mejorar', 'Abrir', 'Contestar']);
  await picar('#revisar-filas', 'Contestar');
  assert.equal(await ver(`seVe('#pendiente')`), false);
  assert.deepEqual(
    await ver(`[...document.querySelectorAll('.senalado')].filter(uno => uno.checkVisibility())
      .map(uno => uno.dataset.pendiente)`),
    ['P1', 'P2'],
  );
});

// The button for the work programme appears for three different reasons, checked in turn: a
// question about it, a paper already made, and one kept on another computer. With none of them,
// the button and its sheet disappear.
test('lo que se pregunta del programa de trabajo se contesta aunque todavía no haya libro', async () => {
  assert.equal(await ver(`seVe('#ver-programa')`), false);
  await llega([uno('P1', { papel: 'Programa de trabajo' })]);
  await ver(`$('#ver-programa').click()`);
  await pagina.asienta();
  assert.deepEqual(await ver(`textos('#programa-filas .nombre-papel')`), [
    'P1 · ¿Qué hacer con P1?',
  ]);
  assert.equal(await ver(`seVe('#programa-hoja .hoja-pie')`), false);
  await llega([]);
  assert.equal(await ver(`seVe('#programa-hoja') || seVe('#ver-programa')`), false);
  // Sin libro, se abre el papel que ya se hizo.
  const suyo = { rubro: '100', nombre: 'Programa de trabajo', estado: 'revisado', corrida: 'c9' };
  const avance = { rubros: [], papeles: [suyo] };
  await ver(`llega({ trabajo: '/a', avance: ${JSON.stringify(avance)} })`);
  await ver(`$('#ver-programa').click()`);
  await pagina.asienta();
  // The run id reaching the bridge shows that the click opened the paper instead of the sheet with
  // the question.
  assert.deepEqual(abiertos, ['c9']);
  // El de otra compu dice antes de abrirlo que es para verlo.
  const equipo = { papeles: {}, programa: { compu: 'c2', persona: 'Luis' } };
  await ver(`llega({ trabajo: '/a', avance: null, equipo: ${JSON.stringify(equipo)} })`);
  assert.match(await ver(`$('#ver-programa-texto').title`), /^El que lleva la compu de Luis, /);
});

test('el aviso de una respuesta que choca sólo le dice “tu respuesta” a quien la dio', async () => {
  // Each case gives the item, who is using the application, who answered and the expected text.
  // “Tu respuesta” needs both names to match; a different name or an empty one gets the neutral
  // wording.
  for (const [id, quien, de, dice] of [
    ['P1', 'Ana', 'Ana', /te dejó.*: tu respuesta choca.*Tu respuesta: .* \(Ana\)/],
    ['P2', 'Luis', 'Ana', /asistente dejó.*: la respuesta choca.*La respuesta: .* \(Ana\)/],
    // Una de antes no dice de quién es.
    ['P3', 'Luis', '', /asistente dejó.*: la respuesta choca.*La respuesta: /],
  ] as const) {
    // Used in the notice and also in the stored answer, so both speak of the same text and the
    // same author.
    const sobre = { texto: 'Es un cobro', quien: de };
    await ver(`localStorage.setItem('varemo-quien', '${quien}')`);
    await llega(
      [uno(id, { aviso: { estado: 'abierto', fecha: FECHA, texto: 'No cuadra.', sobre } })],
      [{ id, fecha: FECHA, eleccion: 'otra', ...sobre }],
    );
    await ver(`$('#lista-pendientes .plegable-boton').ariaExpanded === 'true' ||
      $('#lista-pendientes .plegable-boton').click()`);
    await pagina.asienta();
    assert.match(await ver(`$('[data-pendiente="${id}"]').textContent`), dice);
  }
  await ver(`localStorage.removeItem('varemo-quien')`);
});

test('un papel por revisar dice que todavía no lleva lo que se contestó, y lo que cambió se revisa desde ahí', async () => {
  const corregido = { celdas: [{ celda: 'B7', antes: '1', ahora: '2', que: 'cambió' }] };
  const papel = { rubro: '510', nombre: 'Estimación', estado: 'listo', corrida: 'c1', corregido };
  // Sends the whole paper each time, so a signature passed in `mas` is gone on the next call that
  // doesn't include it.
  const avance = (estado: string, mas = {}) =>
    ver(`llega({ trabajo: '/a', avance: { rubros: [],
      papeles: [${JSON.stringify({ ...papel, estado, ...mas })}] } })`);
  const de = { id: 'P1', fecha: FECHA, texto: 'Sí', quien: 'Ana', eleccion: 'platicado' };
  await llega([uno('P1', { papel: 'Estimación' })], [de]);
  await avance('listo');
  await ver(`$('#lista-revisar .plegable-boton').ariaExpanded === 'true' ||
    $('#lista-revisar .plegable-boton').click()`);
  await pagina.asienta();
  const dice = () => ver<string>(`$('#revisar-filas').textContent`);
  assert.match(await dice(), /Sin sus respuestas.*Aplicar las respuestas/);
  await ver(`localStorage.setItem('varemo-quien', 'Ana')`);
  // Storing the name doesn't notify its own window, so the paper goes to another state and back to
  // have the row painted with the new name.
  await avance('revisado');
  await avance('listo');
  assert.match(await dice(), /Sin tus respuestas.*Aplicar mis respuestas/);
  // The paper is attended up to exactly the date of the answer. An equal date counts as included,
  // so the notice about missing answers goes away.
  await llega([uno('P1', { papel: 'Estimación', atendida_hasta: FECHA })], [de]);
  assert.doesNotMatch(await dice(), /respuestas/);
  // Aprobado desde ahí, ya no hay qué revisar; tampoco si falta la firma del socio. Si lo aprobó alguien más, se dice.
  for (const [estado, firmas] of [
    ['revisado', {}],
    ['listo', { primera_firma: { quien: 'Ana' } }],
  ] as const) {
    await avance('listo');
    // Each round runs the same approval twice. First it arrives on its own, and the sheet stays
    // open to say that it no longer waits for a review. Then it arrives after pressing “Revisar”
    // there, and the sheet closes by itself.
    await picar('#revisar-filas', 'Qué cambió');
    assert.deepEqual(await ver(`textos('#cambio-papel-acciones button')`), ['Abrir', 'Revisar']);
    await avance(estado, firmas);
    await pagina.asienta();
    assert.match(await ver(`$('#cambio-papel-acciones').innerText`), /^Ya no espera tu revisión/);
    await ver(`$('#cambio-papel .hoja-cabeza [aria-label="Cerrar"]').click()`);
    await avance('listo');
    await picar('#revisar-filas', 'Qué cambió');
    await picar('#cambio-papel-acciones', 'Revisar');
    await avance(estado, firmas);
    await pagina.asienta();
    assert.equal(await ver(`seVe('#cambio-papel')`), false);
  }
});

// P4 belongs to the partner and is left out from the start, so three are offered. Switching off
// the first box removes P1, and P3 drops out when its recommendation changes, which leaves just P2
// on the button.
test('varios se contestan juntos: el que falló se intenta otra vez, y sólo ése', async () => {
  const ids = ['P1', 'P2', 'P3', 'P4'];
  const papel = {
    rubro: '510',
    nombre: 'Estimación',
    estado: 'por_corregir',
    corregir: [{ que: 'La estimación', pendientes: ids }],
  };
  await ver(`localStorage.setItem('varemo-quien', 'Ana')`);
  const llegan = (deP3 = {}) =>
    llega(ids.map(id => uno(id, id === 'P4' ? { resuelve: 'socio' } : id === 'P3' ? deP3 : {})));
  await llegan();
  await ver(
    `llega({ trabajo: '/a', avance: { rubros: [], papeles: [${JSON.stringify(papel)}] } })`,
  );
  await ver(`$('#lista-revisar .plegable-boton').ariaExpanded === 'true' ||
    $('#lista-revisar .plegable-boton').click()`);
  await pagina.asienta();
  await picar('#revisar-filas', 'Contestar los 3');
  assert.match(await ver(`$('#de-una-vez-aparte').textContent`), /Uno se platica aparte: P4/);
  await ver(`$('#de-una-vez-filas input').click()`);
  // Lo que ahora recomienda otra cosa no se contesta sin leerlo.
  await llegan({ recomendacion: 'Cancelarla' });
  assert.equal(await ver(`$('#de-una-vez-si').textContent`), 'Contestar 1, así');
  assert.match(await ver(`$('#de-una-vez-filas').textContent`), /Cancelarla.*Cambió mientras/);
  // Switching P3 on by hand counts as having read its new recommendation, and the button goes from
  // 1 to 2.
  await ver(`$('#de-una-vez-filas [aria-label="Así, en P3"]').click()`);
  // The first request, P2, fails and the next one, P3, succeeds. The second press sends only P2,
  // which gives the order P2, P3, P2 checked below.
  contestar = () => (pedidos.length === 1 ? { error: 'No' } : { ok: true, respuesta: {} });
  await picar('#de-una-vez', 'Contestar los 2, así');
  assert.match(await ver(`$('#de-una-vez-mensaje').textContent`), /guardar P2/);
  await picar('#de-una-vez', 'Contestar 1, así');
  assert.deepEqual(
    pedidos.map(({ id, eleccion }) => [id, eleccion]),
    ['P2', 'P3', 'P2'].map(id => [id, 'asi']),
  );
  // El que apagó se platica después.
  assert.equal(await ver(`seVe('#de-una-vez')`), false);
  assert.match(
    await ver(`$('#aclaracion-titulo').textContent + $('#aclaracion-sub').textContent`),
    /P1/,
  );
});

// The answer here is a decision about the document, D4, and not about the item, so it travels
// through `resolverApartado` with both ids and `pedidos` isn't involved.
test('un documento apartado no se contesta con “Así”: se decide si se usa, con lo que se vio al abrirlo', async () => {
  await ver(`localStorage.setItem('varemo-quien', 'Ana')`);
  await llega([uno('P1', { sospechoso: 'D4' })]);
  assert.equal(await ver(`boton('${P1}', 'Así') === undefined`), true);
  await picar(P1, 'No se usa');
  assert.deepEqual(decididos, []);
  // Con la rutina a mano, nadie pide la copia nueva hasta que se revise lo nuevo.
  assert.match(await ver(`$('${P1}').textContent`), /se la pide al cliente “Revisar lo nuevo”/);
  await picar(P1, 'No usarlo');
  const suyo = { trabajo: '/a', quien: 'Ana', id: 'D4', pendiente: 'P1' };
  // Taken out of the list while being checked, so the length of 0 asserted after the short reason
  // means that the renderer stopped it before reaching the bridge.
  assert.deepEqual(decididos.pop(), { ...suyo, usa: false, razon: '' });
  await picar(P1, 'Se usa');
  await escribir(`${P1} textarea`, 'Corto');
  await picar(P1, 'Usarlo');
  assert.equal(decididos.length, 0);
  await escribir(`${P1} textarea`, 'Es el pie de su sistema');
  // Lo que llega del trabajo mientras escribe no se lo quita.
  await ver(`llega({ trabajo: '/a', avance: { rubros: [{ nombre: 'Caja', papeles: [] }] } })`);
  await picar(P1, 'Usarlo');
  assert.deepEqual(decididos.at(-1), { ...suyo, usa: true, razon: 'Es el pie de su sistema' });
  // Quien todavía no dice cómo se llama lo escribe ahí mismo.
  await ver(`localStorage.removeItem('varemo-quien')`);
  await picar(P1, 'Se usa');
  await escribir(`${P1} .pregunta-quita input`, 'Sol');
  await escribir(`${P1} textarea`, 'Es una nota de su sistema');
  await picar(P1, 'Usarlo');
  const deSol = { ...suyo, quien: 'Sol', usa: true, razon: 'Es una nota de su sistema' };
  assert.deepEqual(decididos.at(-1), deSol);
  // The name typed inside the question is stored too, so it won't be asked for the next time. It
  // is removed right after, to go through the other choice without a name.
  assert.equal(await ver(`localStorage.getItem('varemo-quien')`), 'Sol');
  // Si Varemo no halló lo que dice quien lo abrió, no usarlo es uno de dos caminos.
  await ver(`localStorage.removeItem('varemo-quien')`);
  // With a recommendation, not using the document is the highlighted choice. Without one neither
  // button is highlighted, and both remain available.
  assert.equal(await ver(`$('${P1} .botones-pendiente .boton-acento').textContent`), 'No se usa');
  await llega([uno('P1', { sospechoso: 'D4', recomendacion: '' })]);
  assert.equal(await ver(`$('${P1} .botones-pendiente .boton-acento')`), null);
  await picar(P1, 'No se usa');
  await escribir(`${P1} .pregunta-quita input`, 'Sol');
  await picar(P1, 'No usarlo');
  assert.deepEqual(decididos.at(-1), { ...suyo, quien: 'Sol', usa: false, razon: '' });
});

test('lo que se contesta de una vez y no queda se dice aunque ya se vea otra auditoría, sin abrir lo de otro cliente', async () => {
  // An earlier test can leave the conversation sheet open, and the final check needs it to start
  // hidden.
  await ver(`localStorage.setItem('varemo-quien', 'Ana'); $('#aclaracion').hidden = true`);
  const papel = { rubro: '510', nombre: 'Caja', estado: 'por_corregir' };
  const corregir = [{ que: 'El arqueo', pendientes: ['P1', 'P2', 'P3'] }];
  const avance = { rubros: [], papeles: [{ ...papel, corregir }] };
  await llega([uno('P1'), uno('P2'), uno('P3')]);
  await ver(`llega(${JSON.stringify({ trabajo: '/a', avance })})`);
  await ver(`$('#lista-revisar .plegable-boton').ariaExpanded === 'true' ||
    $('#lista-revisar .plegable-boton').click()`);
  await pagina.asienta();
  await picar('#revisar-filas', 'Contestar los 3');
  await ver(`$('#de-una-vez-filas input').click()`);
  // Holds the function that ends the latest request. Each request replaces it, so the test can
  // change audits while an answer is still on its way.
  let acaba = (_: Dicho) => {};
  contestar = () => new Promise(listo => (acaba = listo));
  await picar('#de-una-vez', 'Contestar los 2, así');
  // The other audit has its own P1, the same number as the item switched off in the first one.
  // Opening the conversation by number after the batch would show another client's question.
  const pendientes = { abiertas: [uno('P1')], resueltas: 0, cerradas: [] };
  await ver(`llega(${JSON.stringify({ trabajo: '/b', empresa: 'Sur', pendientes })})`);
  acaba({ error: 'Se llenó el disco.' });
  // Waits for the second request, because only then does `acaba` point to P3. Called earlier, it
  // would act on the promise of P2, already settled, and P3 would never end.
  while (pedidos.length < 2) await pagina.asienta();
  acaba({ ok: true, respuesta: {} });
  await pagina.asienta();
  assert.match(await ver(`$('#mensajes').textContent`), /No se pudo guardar P2/);
  assert.deepEqual(await ver(`[seVe('#de-una-vez'), seVe('#aclaracion')]`), [false, false]);
});

test('“Ver los pendientes”, de los pasos, llega al que falta contestar aunque espere en su rubro', async () => {
  // The first seven go in one group and the other seven in another. With 13 answered, only P14 is
  // left, in the second group, and the focus must land on its “Así” button and not just on its
  // row.
  const suyos = Array.from({ length: 14 }, (_, i) =>
    uno(`P${i + 1}`, { rubro: i < 7 ? '500' : '1500' }),
  );
  await llega(
    suyos,
    suyos
      .slice(0, 13)
      .map(({ id }) => ({ id, fecha: FECHA, texto: 'Sí', quien: 'Ana', eleccion: 'platicado' })),
  );
  await ver(`pasoDeLaGuia('pendientes')`);
  assert.deepEqual(
    await ver(`[document.activeElement.closest('[data-pendiente]')?.dataset.pendiente,
      document.activeElement.textContent]`),
    ['P14', 'Así'],
  );
});

test('“Ver qué revisar” dice que hoy no hay nada si en la lista sólo quedan papeles por corregir', async () => {
  // Builds one paper for each state given and then takes the guide's step. Papers to be corrected
  // are in the list but don't wait for a review, so the note appears with them alone and goes away
  // as soon as one is ready.
  const con = (...estados: string[]) => {
    const papeles = estados.map(estado => ({ rubro: '500', nombre: estado, estado, corrida: 'c' }));
    return ver(`llega({ trabajo: '/a', avance: { rubros: [], papeles: ${JSON.stringify(papeles)} } });
      pasoDeLaGuia('revisar')`);
  };
  await con('por_corregir');
  assert.match(await ver(`$('#aviso-guia-nota').textContent`), /^Hoy nada espera tu revisión/);
  await con('por_corregir', 'listo');
  assert.equal(await ver(`seVe('#aviso-guia-nota')`), false);
});
