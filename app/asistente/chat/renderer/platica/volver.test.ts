/*
 * Drives the real chat page in a test window and checks what a person would read when they leave
 * an auditoría and come back to it. Each test sets what the bridge answers, reopens the chat
 * through `abrir`, sends events or clicks, and then compares the text on the page with the
 * messages that reached `enviar`. One page serves the whole run, so its clock, panel, text box and
 * last answers pass from one test to the next. That is why the tests run in the order written, and
 * why many of them finish by returning to `/casa/norte` or putting a replaced answer back.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import type { EnLaCaja } from '../../../sesiones/comun/eventos.ts';
import type { Escrito, SavedChatLine } from '../../../sesiones/comun/registros.ts';
import {
  ACABA,
  abrirChat,
  type ChatDePrueba,
  dice,
  EMPIEZA,
  SESION_NUEVA,
  usa,
} from '../de-prueba.ts';

const HORA = 3_600_000;
/**
 * ISO time this many hours ago. A negative number gives a time still to come: `hace(-1)` is an
 * hour from now, which some tests use for a reply later than the moment of leaving or for a clock
 * that was running ahead.
 */
const hace = (horas: number) => new Date(Date.now() - horas * HORA).toISOString();
const persona = (texto: string, horas = 0): SavedChatLine => ({
  t: hace(horas),
  quien: 'persona',
  texto,
});
const asistente = (texto: string, horas = 0): SavedChatLine => ({
  t: hace(horas),
  quien: 'asistente',
  texto,
});

/**
 * One page and one table of answers for every test; `before` opens it and `after` closes it.
 */
let chat: ChatDePrueba;
before(async () => {
  // The first argument holds the starting answers of the bridge. The second is source code run
  // inside the page: it hangs the functions and state the tests need on `window`, because strings
  // given to `chat.ver` can only reach globals. `otra()` empties the chat without naming an
  // auditoría and shows the assistant, so the page has to ask again which one is open.
  chat = await abrirChat(
    {
      chatGuardado: () => null,
      cuentaClaude: () => null,
    },
    `import { platicarSobre } from './asistente/chat/renderer/caja/sobre.ts';
     import { aparte, chat } from './asistente/chat/renderer/estado.ts';
     import { confirmarCambio } from './asistente/chat/renderer/platica/cambiar_auditoria.ts';
     import { reiniciarChat } from './asistente/chat/renderer/platica/restaurar.ts';
     import { juntas } from './asistente/chat/renderer/pedidos/juntas.ts';
     import { pedir } from './asistente/chat/renderer/pedidos/pedir.ts';
     import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     Object.assign(window, { aparte, chat, confirmarCambio, juntas, pedir, pintarVisor, platicarSobre,
       otra: () => { reiniciarChat(); mostrar('asistente'); } });`,
  );
});
after(() => chat.cerrar());

const asienta = (ms?: number) => chat.asienta(ms);
const textos = (selector: string) => chat.ver<string[]>(`textos('${selector}')`);
/**
 * Merges the new answers over those already there and then reopens the chat. What a test doesn't
 * replace keeps the answer of an earlier one, so `abrir({})` means opening again with everything
 * as it was.
 */
async function abrir(contesta: ChatDePrueba['contesta']) {
  Object.assign(chat.contesta, contesta);
  await chat.ver('otra()');
  await asienta();
}

// The same lines come twice, first from `chatGuardado` and then inside the answer of
// `abrirSesion`. The second pass starts after the last line whose time equals the last one
// painted, so here it has nothing left to add.
test('lo platicado regresa con sus días, una sola vez, y lo último no se repite', async () => {
  const lineas = [
    { ...persona('Sube la balanza', 24), adjuntos: ['Balanza 2025.xlsx'] },
    asistente('Ya la **leí**.', 24),
    { t: hace(0), quien: 'tarjeta', id: 'Q9' } as const,
    { ...persona('¿Cómo vamos?'), nota: 'Ejercicio 2025' },
    asistente('Vamos bien.'),
  ];
  const guardado = { trabajo: '/casa/norte', chat: lineas, preguntas: [] };
  await chat.ver(`document.activeElement.blur()`);
  await abrir({
    chatGuardado: () => guardado,
    abrirSesion: () => ({ ...SESION_NUEVA, ...guardado }),
  });
  assert.equal(await chat.ver('document.activeElement.id'), 'entrada-chat', 'ya se puede escribir');
  assert.deepEqual(await textos('.chat-fecha'), ['Ayer', 'Hoy']);
  assert.deepEqual(await textos('.burbuja.tuya + .marca'), ['Ejercicio 2025']);
  assert.deepEqual(await textos('#mensajes .burbuja'), [
    'Sube la balanzaBalanza 2025.xlsx',
    'Ya la leí.',
    '¿Cómo vamos?',
    'Vamos bien.',
    'Hola de nuevo. Estás en Ferretería del Norte, S. A. Arriba está lo que ya platicamos; pregúntame por el avance o pídeme un papel.',
  ]);
  // The text is now said three times: once in what was saved and twice by the session. Two bubbles
  // must remain, so a session telling again the last restored line adds nothing, while a later
  // turn with the same words does.
  await chat.cuenta(EMPIEZA, dice('Vamos bien.'), { type: 'result' });
  await chat.cuenta(EMPIEZA, dice('Vamos bien.'), { type: 'result' });
  const repetidas = (await textos('.burbuja.suya')).filter(t => t === 'Vamos bien.');
  assert.equal(repetidas.length, 2, 'la de antes y la que sí es nueva');
  // Se queda abierto toda la noche.
  await chat.ver(`window.Reloj = Date, window.Date = class extends Date {
    constructor(...de) { super(...(de.length > 0 ? de : [Reloj.now() + 24 * ${HORA}])); }
  }, null`);
  // With the page's clock 24 hours ahead, this message belongs to the next day. The heading that
  // read `Hoy` has to become `Ayer` and a new `Hoy` has to open before the bubble. `slice(1)`
  // leaves out the oldest heading, which isn't what is being checked.
  await chat.cuenta(EMPIEZA, dice('Buenos días.'), { type: 'result' });
  await chat.ver('window.Date = Reloj, null');
  assert.deepEqual((await textos('.chat-fecha')).slice(1), ['Ayer', 'Hoy']);
  assert.equal((await textos('.chat-fecha ~ .burbuja')).at(-1), 'Buenos días.');
  // Al volver a abrir, a quien está en un botón no se le quita el foco: su Enter mandaría lo escrito.
  await chat.ver(`$('#ver-lateral').focus()`);
  await abrir({});
  assert.equal(await chat.ver('document.activeElement.id'), 'ver-lateral');
});

// The only saved line is a `tarjeta`, so `platicaron` is false in `pintarLoGuardado` and the
// returning greeting is never prepared. Questions are placed below the greeting, so one that
// pointed upwards would point at nothing.
test('donde sólo hay preguntas por contestar, el saludo no dice que arriba está lo platicado', async () => {
  const Q1 = { id: 'Q1', tipo: 'si_no', estado: 'pendiente', importa: [] };
  const guardado = {
    trabajo: '/casa/norte',
    chat: [{ t: hace(1), quien: 'tarjeta', id: 'Q1' } as const],
    preguntas: [Q1],
  };
  await abrir({
    chatGuardado: () => guardado,
    abrirSesion: () => ({ ...SESION_NUEVA, ...guardado }),
  });
  assert.match((await textos('#saludo'))[0]!, /^Hola\. Estás en/);
});

test('mientras Claude dice si hay cuenta se lee lo platicado, y lo que se manda le llega', async t => {
  // Hides the imported `dice` inside this test. It will hold the function that resolves the
  // pending account question.
  let dice = (_cuenta: unknown) => {};
  const contesto = () => {
    chat.contesta.cuentaClaude = () => null;
    dice(null);
  };
  // Runs even when an assertion fails. Without it, `cuentaClaude` would stay pending and the tests
  // that follow would be waiting on an account nobody answers.
  t.after(contesto);
  // Como al abrir la aplicación.
  await chat.ver(`$('#entrada-chat').disabled = true`);
  // Emptied in place, because the same array goes on collecting what earlier tests sent.
  chat.mandados.length = 0;
  const guardado = { trabajo: '/casa/norte', chat: [persona('¿Cómo vamos?')], preguntas: [] };
  await abrir({
    chatGuardado: () => guardado,
    abrirSesion: () => ({ ...SESION_NUEVA, ...guardado }),
    cuentaClaude: () => new Promise(listo => (dice = listo)),
  });
  // Read while the account is still unanswered: `pintarGuardado` doesn't wait for the session, so
  // the saved line must already be there.
  assert.deepEqual(await textos('.burbuja.tuya'), ['¿Cómo vamos?']);
  await chat.escribe('Haz bancos');
  contesto();
  await asienta();
  assert.deepEqual(await textos('.burbuja.tuya'), ['¿Cómo vamos?', 'Haz bancos']);
  assert.deepEqual(
    chat.mandados.map(m => m.visible),
    ['Haz bancos'],
  );
});

test('al buscar con Ctrl+F está toda la plática, también lo que no se había pintado', async () => {
  // All 300 lines are made in one go and many can share the same millisecond. The cut between the
  // two passes looks for the last match, so equal times don't bring lines back.
  const lineas = Array.from({ length: 300 }, (_, i) => persona(`Partida ${i}`));
  const guardado = { trabajo: '/casa/norte', chat: lineas, preguntas: [] };
  await abrir({
    chatGuardado: () => guardado,
    abrirSesion: () => ({ ...SESION_NUEVA, ...guardado }),
  });
  const pintadas = async () => (await textos('.burbuja.tuya')).length;
  // A long conversation is first painted only in part; otherwise the shortcut below would have
  // nothing to prove.
  assert.ok((await pintadas()) < 300);
  await chat.ver(`document.body.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'f', ctrlKey: true, bubbles: true })), null`);
  // Exactly 300: the missing ones were painted and none came out twice, although the conversation
  // arrived by two ways.
  assert.equal(await pintadas(), 300);
});

test('la plática que se abrió con el asistente escondido se enseña por su final, sin pintarla toda', async () => {
  const lineas = Array.from({ length: 300 }, (_, i) => persona(`Partida ${i}`));
  const guardado = { trabajo: '/casa/norte', chat: lineas, preguntas: [] };
  const contesta = {
    chatGuardado: () => guardado,
    abrirSesion: () => ({ ...SESION_NUEVA, ...guardado }),
  };
  await abrir(contesta);
  // Moves away from the end before hiding the assistant, so that the reopening can't pass just
  // because the old scroll position was already at the bottom.
  await chat.ver(`$('#mensajes').scrollTop -= 300, quieto()`);
  await chat.pica('#ocultar-asistente');
  await abrir(contesta);
  await chat.ver('quieto()');
  // While the panel is hidden nothing can be measured as on screen, and the count must stay at the
  // small first batch. Painting more at this point would mean the page went through the whole
  // conversation for nobody.
  assert.equal((await textos('.burbuja.tuya')).length, 12);
  await chat.pica('#ver-asistente');
  await chat.hasta(`$$('.burbuja.tuya').length > 12`);
  await chat.ver('quieto()');
  // Pixels left to scroll. With a scroll height of 1000, a visible height of 400 and a scroll top
  // of 597, 3 are left, which is inside the margin of 4 allowed for rounding.
  const falta = `(m => m.scrollHeight - m.clientHeight - m.scrollTop)($('#mensajes'))`;
  assert.ok((await chat.ver<number>(falta)) <= 4);
});

test('una sesión que siguió por detrás se ve por donde va, con lo que espera', async () => {
  // Twelve minutes back, stamped on every replayed event, so the step header can count from when
  // the work began and not from when the page was reopened.
  const varemo_t = Date.now() - 12 * 60_000;
  const eventos = [
    EMPIEZA,
    dice('Voy a lanzar al juez.'),
    usa('Agent', { description: 'Juzgar el papel de bancos' }, 'u1'),
    {
      type: 'system',
      subtype: 'task_started',
      task_id: 'a',
      tool_use_id: 'u1',
      task_type: 'local_agent',
      is_backgrounded: true,
    },
  ].map(ev => ({ ...ev, varemo_t }));
  // Here `restaurar` takes its longest path. `retomada` with `ocupada` makes `sigue` true, which
  // hides the greeting; the events are then replayed, the plan is brought in, the stopped task is
  // announced, and what was waiting is painted last, below everything else.
  await abrir({
    chatGuardado: () => null,
    abrirSesion: () => ({
      ...SESION_NUEVA,
      retomada: true,
      ocupada: true,
      aparte: 1,
      plan: {
        tareas: [
          ['1', { texto: 'Leer la balanza', activo: null, estado: 'hecho' }],
          ['2', { texto: 'Cuadrar', activo: null, estado: 'pendiente' }],
        ],
        creando: [],
      },
      detenidos: [
        { id: 'b', uso: null, descripcion: 'Leer los contratos', desde: 0, t: Date.now() },
      ],
      chat: [persona('Juzga bancos')],
      eventos,
      esperando: [{ id: '1700000000000-abcd', visible: 'Y clientes', adjuntos: [], alFinal: true }],
    }),
  });
  assert.equal(await chat.ver(`$('#texto-estado').textContent`), 'Trabajando…');
  assert.equal(await chat.ver(`$('#saludo').checkVisibility()`), false);
  // Either form is accepted: the header may show the number of steps or the time elapsed.
  assert.match((await textos('.pasos-cabeza'))[0]!, /2 pasos|lleva 12 min/);
  assert.deepEqual(await textos('.pasos-lista > li'), [
    'Voy a lanzar al juez.',
    'Encarga a otro asistente: Juzgar el papel de bancos',
  ]);
  // The first bubble comes from the saved lines and the second from `esperando`. Neither is sent
  // again by being painted.
  assert.deepEqual(await textos('.burbuja.tuya'), ['Juzga bancos', 'Y clientes']);
  assert.deepEqual(await textos('.burbuja.aviso'), [
    'Se detuvo “Leer los contratos”, que corría aparte: no terminó.',
  ]);
  // “Ahora” también lo enlista.
  assert.deepEqual(await chat.ver('aparte.detenidos().map(({ id }) => id)'), ['b']);
  // Task 1 arrived as done and this completes task 2, so the plan goes from 1 to `2 de 2`. The
  // same event carries in `varemo_leidos` the id given in `esperando`; the two must match for the
  // waiting message to turn to `Leído`.
  const avanza = { taskId: '2', status: 'completed' };
  await chat.cuenta({ ...usa('TaskUpdate', avanza), varemo_leidos: ['1700000000000-abcd'] });
  assert.deepEqual(await textos('.vivos .plan-cabeza > :last-child'), ['2 de 2']);
  assert.deepEqual(await textos('.espera-mensaje'), ['Leído']);
});

test('al volver a una que sigue trabajando, lo que se le pidió va junto a sus pasos, no arriba de las preguntas', async () => {
  const pregunta = (id: string) => ({ id, tipo: 'si_no', estado: 'abierta', importa: [] });
  const preguntas = ['Q1', 'Q2', 'Q3'].map(pregunta);
  const tarjeta = (id: string) => ({ t: hace(1), quien: 'tarjeta', id }) as const;
  const lineas = [tarjeta('Q1'), tarjeta('Q2'), asistente('Listo.', 1), persona('Haz Caja')];
  // Keeps the session unanswered until the panel has been painted, so that the questions are
  // already known when `restaurar` arranges the conversation.
  let llega = (_: unknown) => {};
  await abrir({
    chatGuardado: () => null,
    abrirSesion: () => new Promise(listo => (llega = listo)),
  });
  // El panel ya se había leído. La última la hizo en este turno.
  const base = { trabajo: '/casa/norte', ejercicio: '2025', sinLeer: [], corridas: [] };
  // `base` has no `empresa`, so the listener that rewrites the greeting returns at once and
  // doesn't interfere with the order being checked.
  await chat.ver(`pintarVisor(${JSON.stringify({ ...base, preguntas })})`);
  const eventos = [EMPIEZA, dice('Voy a leer.'), usa('Read', { file_path: '/a' }, 'u1')];
  const sigue = { ...SESION_NUEVA, retomada: true, ocupada: true, eventos };
  // `bajarLoPedido` starts from the last request, `Y Bancos`, and walks back over the bubbles of
  // the person to `Haz Caja`. The lines before the last request hold Q1 and Q2 but not Q3, so Q2
  // is the last question that was already waiting, and both requests with what follows them move
  // below it. Q3 stays next to the steps of the turn that asked it.
  llega({ ...sigue, chat: [...lineas, persona('Y Bancos')], preguntas });
  await asienta();
  // Lists only what is visible, in page order: the id for a question, `pasos` for the block of
  // steps and the text for a bubble.
  const orden = `$$('#mensajes :is(.burbuja, .pregunta, .pasos)').filter(e => e.checkVisibility())
    .map(e => e.dataset.id ?? (e.matches('.pasos') ? 'pasos' : e.textContent))`;
  assert.deepEqual(await chat.ver(orden), [
    'Listo.',
    'Q1',
    'Q2',
    'Haz Caja',
    'Y Bancos',
    'Q3',
    'pasos',
  ]);
  // The panel is shared by the whole run; left painted, its questions would appear in the next
  // conversations.
  await chat.ver('pintarVisor(null)');
});

test('al volver se empieza por lo que contestó mientras se veía otra', async () => {
  const guardado = { trabajo: '/casa/norte', chat: [persona('Haz Caja', 1)], preguntas: [] };
  const contesta = {
    chatGuardado: () => guardado,
    abrirSesion: () => ({ ...SESION_NUEVA, ...guardado }),
  };
  await abrir(contesta);
  // An hour ahead, so it is later than the time `reiniciarChat` notes on leaving, which is what
  // marks it as unread. It goes into the same array both answers read from, and its 80 paragraphs
  // are far taller than the window, so the place where reading begins matters.
  guardado.chat.push(asistente('Ya quedó.\n\n'.repeat(80), -1));
  await abrir(contesta);
  // Distance from the top edge of the message area to the top of the element. A negative value
  // means it has already scrolled out above.
  const arriba = (selector: string) =>
    chat.ver<number>(
      `document.querySelector('${selector}').getBoundingClientRect().top - document.querySelector('#mensajes').getBoundingClientRect().top`,
    );
  const donde = await arriba('.burbuja.tuya');
  assert.ok(donde >= 0 && donde < 100, `lo que pidió queda a ${donde}`);
});

// Replaying `api_retry` sets the status and leaves the turn busy, and `restaurar` writes
// `Trabajando…` only when the replay didn't leave it busy. Writing it regardless would cover the
// news that there is no internet.
test('al volver a una que espera el internet se lee eso, y no que trabaja', async () => {
  const eventos = [EMPIEZA, { type: 'system', subtype: 'api_retry', error_status: null }];
  const sigue = { ...SESION_NUEVA, retomada: true, ocupada: true, chat: [persona('Hola')] };
  const estado = () => chat.ver(`$('#texto-estado').textContent`);
  await abrir({ chatGuardado: () => null, abrirSesion: () => ({ ...sigue, eventos }) });
  assert.equal(await estado(), 'Sin internet');
  // Todavía no cuenta nada.
  await abrir({ abrirSesion: () => sigue });
  // With no events to replay nothing has set a status, so `restaurar` writes it and marks the chat
  // as busy itself.
  assert.equal(await estado(), 'Trabajando…');
});

test('a la empresa que se le corrige el nombre, o se cierra, el saludo le dice como está hoy', async () => {
  const base = { trabajo: '/casa/norte', ejercicio: '2025', sinLeer: [], corridas: [] };
  // Runs once with an empty conversation and once with lines, because the greeting comes from a
  // different function in each case and both must be rewritten when the panel changes.
  for (const lineas of [[], [persona('¿Cómo vamos?'), asistente('Bien.')]]) {
    const guardado = { trabajo: '/casa/norte', chat: lineas, preguntas: [] };
    await abrir({
      chatGuardado: () => guardado,
      abrirSesion: () => ({ ...SESION_NUEVA, ...guardado }),
    });
    assert.match((await textos('#saludo'))[0]!, /Estás en Ferretería del Norte, S\. A\./);
    await chat.ver(`pintarVisor(${JSON.stringify({ ...base, empresa: 'Ferre Norte' })})`);
    assert.match((await textos('#saludo'))[0]!, /Estás en Ferre Norte\. .*pídeme un papel/);
    // The name is the same as in the previous painting, so only the closing of the legajo can
    // trigger the new greeting. It checks the `cerrada` half of the comparison, apart from the
    // name.
    const fechas = { legajo: { cerrado: { fecha: '2026-12-20' } } };
    await chat.ver(`pintarVisor(${JSON.stringify({ ...base, empresa: 'Ferre Norte', fechas })})`);
    assert.match((await textos('#saludo'))[0]!, /pregúntame lo que necesites saber de ella\.$/i);
    // Without a panel `aquiYaCerro()` is false, so the second round doesn't begin with an
    // auditoría already closed.
    await chat.ver('pintarVisor(null)');
  }
});

test('lo que contestó mientras se volvía a abrir también se ve, una vez', async () => {
  // Lo primero se dijo antes de que la compu corrigiera su reloj.
  const antes = [persona('Revisa caja', -6), persona('¿Cuadra bancos?', 0.001)];
  const luego = [...antes, asistente('Sí cuadra.')];
  await abrir({
    chatGuardado: () => ({ trabajo: '/casa/norte', chat: antes, preguntas: [] }),
    abrirSesion: () => ({ ...SESION_NUEVA, retomada: true, chat: luego }),
  });
  assert.deepEqual(await textos('.burbuja:not(#saludo), .chat-fecha'), [
    'Hoy',
    'Revisa caja',
    '¿Cuadra bancos?',
    'Sí cuadra.',
  ]);
  assert.match((await textos('#saludo'))[0]!, /Arriba está lo que ya platicamos/);
  // The session ends and the assistant is shown again. After `restaurar`, `pintadoHasta` is null
  // and `pintarLoGuardado` returns without painting, so the reply must still be there just once.
  await chat.cuenta({ type: 'varemo_fin' });
  await chat.ver(`mostrar('inicio'), mostrar('asistente'), null`);
  await asienta();
  assert.equal((await textos('.burbuja.suya')).filter(t => t === 'Sí cuadra.').length, 1);
});

test('lo escrito sin mandar se queda en su auditoría, y lo mandado también hasta que llega', async () => {
  // Stands in for the disk: for each folder, the boxes last saved. The box in use is the last in
  // the list, after any messages still on their way, and so `loEscrito` gives back `at(-1)`.
  const escritos: Record<string, EnLaCaja[]> = {};
  const en = (trabajo: string) =>
    abrir({
      auditoria: () => ({ trabajo, alta: { empresa: trabajo } }),
      abrirSesion: () => SESION_NUEVA,
      loEscrito: (de: string) => escritos[de]?.at(-1) ?? null,
      guardarEscrito: (nuevo: Escrito) => {
        // Leaves out `t`, which changes from run to run and would make the exact comparisons below
        // fail.
        escritos[nuevo.trabajo] = nuevo.cajas.map(({ t: _, ...caja }) => caja);
      },
      elegirArchivos: () => ['/casa/acta.pdf'],
    });
  const caja = () => chat.ver(`$('#entrada-chat').value`);
  await en('/casa/sur');
  await chat.ver(`$('#entrada-chat').focus()`);
  await chat.ventana.escribir('A medias');
  await chat.ver(`$('#adjuntar').click()`);
  await chat.ver(`platicarSobre({ donde: 'Les falta', titulo: 'Actas' })`);
  await asienta();
  // Returns false when the label is hidden and its text when it is shown, so one call checks both
  // things.
  const deQue = () => chat.ver(`seVe('#sobre-chat') && $('#sobre-texto').textContent`);
  await en('/casa/norte');
  assert.deepEqual([await caja(), await textos('#adjuntos .adjunto')], ['', []]);
  assert.equal(await deQue(), false);
  await en('/casa/sur');
  assert.deepEqual([await caja(), await textos('#adjuntos .adjunto')], ['A medias', ['acta.pdf']]);
  assert.equal(await deQue(), 'Sobre: Les falta › Actas');
  await chat.ver(`$('#sobre-quitar').click()`);
  // Lo último, aunque la ventana se cierre en ese instante.
  await chat.ventana.escribir(' y');
  // No wait between the typing and this event: the text has to be saved as the window closes,
  // without counting on a later save.
  await chat.ver(`dispatchEvent(new Event('beforeunload'))`);
  assert.equal(escritos['/casa/sur']?.[0]?.texto, 'A medias y');

  const { enviar } = chat.contesta;
  // Never resolves, so the message stays on its way. Until it arrives it must be saved as a box of
  // its own, ahead of the empty one the person is now looking at.
  chat.contesta.enviar = () => new Promise(() => {});
  await chat.escribe(' ya');
  await asienta(400);
  assert.deepEqual(escritos['/casa/sur'], [
    { texto: 'A medias y ya', archivos: ['/casa/acta.pdf'] },
    { texto: '', archivos: [] },
  ]);
  // El que esperaba y ya regresó a la caja no va además en camino.
  chat.contesta.quitarEspera = () => ({ quitado: true });
  await chat.escribe('Y clientes');
  await asienta();
  await chat.ver(`$('.espera-botones .peligro').click()`);
  await chat.ver(`$('.pregunta-quita .peligro').click()`);
  await asienta(400);
  // The withdrawn message appears only as the current box. If it were also listed as on its way,
  // it would be sent twice. The first entry, still unanswered by `enviar`, isn't part of this
  // check.
  assert.deepEqual(escritos['/casa/sur']?.slice(1), [{ texto: 'Y clientes', archivos: [] }]);
  chat.contesta.enviar = enviar!;

  // El que iba a interrumpir tampoco se pierde si la persona se va antes de que corte.
  await en('/casa/norte');
  await en('/casa/sur');
  // Starts a turn, so that what is written next has to wait and can be asked to interrupt. The
  // person leaves before the cut takes effect, and the text must be found in the saved boxes.
  await chat.cuenta(EMPIEZA);
  await chat.ver(`$('#entrada-chat').value = ''`);
  await chat.escribe('Mejor pesos');
  await chat.ver(`pica('Interrumpir y que lo lea ya')`);
  await chat.ver(`pica('Interrumpirlo')`);
  await asienta();
  await en('/casa/norte');
  assert.ok(escritos['/casa/sur']?.some(({ texto }) => texto === 'Mejor pesos'));

  // Todavía se conecta, y ya se guarda.
  await abrir({
    auditoria: () => ({ trabajo: '/casa/este', alta: { empresa: 'Este' } }),
    abrirSesion: () => new Promise(() => {}),
  });
  await chat.ver(`$('#entrada-chat').focus()`);
  await chat.ventana.escribir('Deprisa');
  await asienta(400);
  // Typing is saved under the folder even though `abrirSesion` never answers: keeping a draft
  // doesn't depend on the session.
  assert.deepEqual(escritos['/casa/este'], [{ texto: 'Deprisa', archivos: [] }]);
  await en('/casa/norte');
});

test('quien va y vuelve antes de que el asistente abra lo encuentra abierto', async () => {
  const en = (trabajo: string, abrirSesion: () => unknown) =>
    abrir({ auditoria: () => ({ trabajo, alta: { empresa: trabajo } }), abrirSesion });
  // One resolver for each opening through `tarda`: 0 is the first visit to `/casa/sur`, 1 the
  // second, and 2 the reopening caused by writing after the session ended. `/casa/norte` answers
  // directly and takes no place here.
  const abren: ((sesion: unknown) => void)[] = [];
  const tarda = () => new Promise(listo => abren.push(listo));
  await en('/casa/sur', tarda);
  await en('/casa/norte', () => SESION_NUEVA);
  await en('/casa/sur', tarda);
  // La primera ya no abrió: la persona se había ido.
  abren[0]!(false);
  await asienta();
  // Lo que se le pide mientras abre lo espera.
  chat.mandados.length = 0;
  await chat.ver(
    `juntas.agregar({ id: 'Q1', mensaje: 'Sí', visible: 'Sí' }); juntas.soltar(), null`,
  );
  await asienta();
  // The released answer must be held while the second opening is pending; the late `false` from
  // the first must neither send it nor leave a notice.
  assert.equal(chat.mandados.length, 0);
  abren[1]!(SESION_NUEVA);
  await asienta();
  assert.equal(chat.mandados.length, 1);
  assert.deepEqual(await textos('.burbuja.aviso'), []);

  // Lo que escribió para volver a abrirlo está en su caja: no sale además por su cuenta.
  await chat.cuenta({ type: 'varemo_fin' });
  chat.contesta.abrirSesion = tarda;
  await chat.escribe('¿Cuadra?');
  await asienta();
  await en('/casa/norte', () => SESION_NUEVA);
  await en('/casa/sur', () => SESION_NUEVA);
  abren[2]!(SESION_NUEVA);
  await asienta();
  // Still 1: the opening that was asked for before leaving answers late, and its message is
  // already back in the box. Sending it here as well would deliver it without the person asking
  // again.
  assert.equal(chat.mandados.length, 1);
  // Lo que sí sale sin que la página lo mande tiene su burbuja, una vez.
  const { enviar } = chat.contesta;
  // Sends the event that tells the page a text was said. `Suma bancos` already has its bubble
  // because it is on its way, so only the second text adds one.
  const dicho = (texto: string) =>
    chat.cuenta({ type: 'varemo_dicho', varemo_dicho: { texto, archivos: [] } });
  chat.contesta.enviar = () => new Promise(() => {});
  await chat.escribe('Suma bancos');
  await asienta();
  for (const texto of ['Suma bancos', 'Lo pidió Ana']) await dicho(texto);
  assert.deepEqual(await textos('.burbuja.tuya'), ['Suma bancos', 'Lo pidió Ana']);
  chat.contesta.enviar = enviar!;
  await en('/casa/norte', () => SESION_NUEVA);
});

test('lo que se manda mientras el asistente abre le llega en cuanto abre, en su orden', async () => {
  let abre = (_sesion: unknown) => {};
  // Como al abrir la aplicación.
  await chat.ver(`$('#entrada-chat').disabled = true`);
  await abrir({
    auditoria: () => ({ trabajo: '/casa/lenta', alta: { empresa: 'Lenta' } }),
    abrirSesion: () => new Promise(listo => (abre = listo)),
  });
  chat.mandados.length = 0;
  assert.equal(await chat.ver(`$('#entrada-chat').disabled`), false);
  for (const texto of ['Uno', 'Dos']) await chat.escribe(texto);
  // Three things while it opens: nothing has reached the assistant, both messages are visible, and
  // the box is free for more.
  assert.deepEqual(
    [
      chat.mandados.length,
      await textos('.burbuja.tuya'),
      await chat.ver(`$('#entrada-chat').value`),
    ],
    [0, ['Uno', 'Dos'], ''],
  );
  abre(SESION_NUEVA);
  await asienta();
  assert.deepEqual(
    chat.mandados.map(m => m.visible),
    ['Uno', 'Dos'],
  );
});

test('lo que se manda en cuanto se escoge otra auditoría le llega a ella', async () => {
  await abrir({ abrirSesion: () => SESION_NUEVA });
  // The page may ask more than once which auditoría is open, so every pending question is kept and
  // answered in the loop. The message is written before that, when only
  // `reiniciarChat('/casa/sur')` has said whose it is.
  const preguntan: ((abierta: object) => void)[] = [];
  chat.contesta.auditoria = () => new Promise(listo => preguntan.push(listo));
  chat.mandados.length = 0;
  await chat.ver(`reiniciarChat('/casa/sur'), mostrar('asistente')`);
  await chat.escribe('¿Cómo vamos?');
  for (const contestar of preguntan) contestar({ trabajo: '/casa/sur', alta: { empresa: 'Sur' } });
  await asienta();
  assert.deepEqual(
    [chat.mandados.map(m => m.visible), await chat.ver(`$('#entrada-chat').value`)],
    [['¿Cómo vamos?'], ''],
  );
});

test('lo pedido con un botón a quien todavía abre le llega, aunque la persona ya esté en otra', async () => {
  const en = (trabajo: string, abrirSesion: () => unknown) =>
    abrir({ auditoria: () => ({ trabajo, alta: { empresa: trabajo } }), abrirSesion });
  const { enviar, guardarEscrito } = chat.contesta;
  const llegan: unknown[] = [];
  const enSuCaja: string[] = [];
  chat.contesta.guardarEscrito = ({ cajas }: Escrito) => {
    // An empty text becomes an empty array, which `flatMap` drops: `['Prepara bancos', '']` would
    // leave only the first. What remains is what would really be seen in a box.
    enSuCaja.push(...cajas.flatMap(({ texto }) => texto || []));
  };
  let sePuede = true;
  // Notes a message only when it is accepted. Returning false plays the case where there is no
  // room for it behind the scenes.
  chat.contesta.enviar = ({ visible }: { visible: string }, a: string) => {
    if (sePuede) llegan.push([visible, a]);
    return sePuede;
  };
  // Asks with a button while `/casa/sur` is still opening, moves to `/casa/norte`, and only then
  // lets the first opening answer that it didn't open.
  const pideYSeVa = async (visible: string) => {
    let abre = (_sesion: unknown) => {};
    await en('/casa/sur', () => new Promise(listo => (abre = listo)));
    await chat.ver(`pedir('Prepara', { en: '/casa/sur', visible: '${visible}' }), null`);
    await en('/casa/norte', () => SESION_NUEVA);
    abre(false);
    await asienta();
  };
  await pideYSeVa('Prepara bancos');
  assert.deepEqual(llegan, [['Prepara bancos', '/casa/sur']]);
  // No cupo por detrás: sale al volver.
  sePuede = false;
  await pideYSeVa('Prepara clientes');
  sePuede = true;
  await en('/casa/sur', () => SESION_NUEVA);
  // The refused request wasn't lost or noted as delivered: it goes out on returning, still
  // addressed to its own folder.
  assert.deepEqual(llegan.slice(1), [['Prepara clientes', '/casa/sur']]);
  // En la caja se mandaría otra vez.
  assert.deepEqual(enSuCaja, []);
  Object.assign(chat.contesta, { enviar, guardarEscrito });
  await en('/casa/norte', () => SESION_NUEVA);
});

test('en un disco lento se abre el asistente de la última que se escogió', async () => {
  let contestar = (_laDeAntes: object) => {};
  const cual = (trabajo: string) => ({ trabajo, alta: { empresa: trabajo } });
  await abrir({ auditoria: () => new Promise(listo => (contestar = listo)) });
  await abrir({ auditoria: () => cual('/casa/sur'), abrirSesion: () => SESION_NUEVA });
  // The answer for the first choice arrives after the second has opened. If it were heeded, the
  // screen would jump back to `/casa/norte`.
  contestar(cual('/casa/norte'));
  await asienta();
  assert.equal(await chat.ver('chat.auditoria'), '/casa/sur');
  await abrir({ auditoria: () => cual('/casa/norte') });
});

test('dejar una auditoría que trabaja se pregunta; Escape es quedarse', async () => {
  const antes = { trabaja: true, lleno: false, detras: [], aqui: 'Norte', gb: 8, maximo: 1 };
  const elegir = async (como: object, hacer: string) => {
    chat.contesta.antesDeCambiar = () => ({ ...antes, ...como });
    // The promise is kept on `window` and the expression ends in null, because `chat.ver` waits
    // for a promise it is given and this one isn't settled until the button or key below. Its
    // result is read afterwards with `seVa`.
    await chat.ver(`window.seVa = confirmarCambio('/casa/sur'), null`);
    await asienta();
    const dicho = await chat.ver(
      `[$('#cambiar-titulo').textContent, document.activeElement.textContent]`,
    );
    if (hacer === 'Escape') await chat.ventana.tecla('Escape');
    else await chat.ver(`pica('${hacer}')`);
    return [dicho, await chat.ver('seVa'), await chat.ver(`$('#aviso-cambiar').hidden`)];
  };
  // With `lleno` false, leaving doesn't stop the assistant, so the focus falls on `Cambiar`.
  // Further down, with `lleno` true, it falls on `Quedarme`, so that a hasty Enter doesn't stop
  // the work.
  assert.deepEqual(await elegir({}, 'Escape'), [
    ['¿Cambiar de auditoría?', 'Cambiar'],
    false,
    true,
  ]);
  chat.contesta.antesDeCambiar = () => ({ ...antes, trabaja: false });
  assert.equal(await chat.ver(`confirmarCambio('/casa/sur')`), true);
  await chat.cuenta(EMPIEZA);
  await chat.escribe('Y clientes');
  await asienta();
  assert.deepEqual(await elegir({ lleno: true, detras: ['Sur'] }, 'Detener y cambiar'), [
    ['¿Detener el asistente y cambiar?', 'Quedarme'],
    true,
    true,
  ]);
  assert.equal(await chat.ver(`$('#entrada-chat').value`), 'Y clientes', 'nadie lo iba a leer');
  await chat.cuenta({ type: 'result' });
  await chat.ver(`$('#entrada-chat').value = '';
    $('#entrada-chat').dispatchEvent(new Event('input'))`);
  // `irse` notes the stop before leaving, and the note is kept under the folder of the auditoría,
  // so on returning the work isn't taken up again by itself.
  assert.match(await chat.ver(`localStorage['varemo-detenido:/casa/norte']`), /"lista":\[/);

  // Dijo que sí, y se quedó antes de que se supiera si lo detiene.
  await chat.cuenta(EMPIEZA);
  let contestar = (_como: object) => {};
  const lleno = { ...antes, lleno: true };
  chat.contesta.antesDeCambiar = () => lleno;
  await chat.ver(`window.seVa = confirmarCambio('/casa/sur'), null`);
  await asienta();
  // Changed once the question is on screen, so only the second query, the one `irse` makes after
  // the click, stays pending. Escape then closes the question, and when the answer comes `irse`
  // finds that `contestar` is no longer its own and returns before stopping anything.
  chat.contesta.antesDeCambiar = () => new Promise(listo => (contestar = listo));
  await chat.ver(`pica('Detener y cambiar')`);
  await chat.ventana.tecla('Escape');
  const { detenerParaCambiar } = chat.contesta;
  const detenidas: unknown[] = [];
  chat.contesta.detenerParaCambiar = cual => detenidas.push(cual);
  contestar(lleno);
  await asienta();
  assert.deepEqual([await chat.ver('seVa'), detenidas], [false, []]);
  Object.assign(chat.contesta, { detenerParaCambiar });
  await chat.cuenta({ type: 'result' });

  // Acaba mientras se pregunta: ya no dice que sigue trabajando, y se va a donde se pidió.
  await chat.cuenta(EMPIEZA);
  chat.contesta.antesDeCambiar = () => antes;
  await chat.ver(`window.seVa = confirmarCambio('/casa/sur'), null`);
  await asienta();
  assert.equal(await chat.ver(`$('#aviso-cambiar').hidden`), false);
  chat.contesta.antesDeCambiar = () => ({ ...antes, trabaja: false });
  // The end of the turn wakes `seguirSiAcabo`, which asks again, gets `trabaja: false` and answers
  // yes by itself. `seVa` must come out true with nobody pressing a button.
  await chat.cuenta({ type: 'result' });
  assert.deepEqual(await chat.ver(`seVa.then(va => [va, $('#aviso-cambiar').hidden])`), [
    true,
    true,
  ]);
});

test('las respuestas a tarjetas salen juntas y antes de lo que se escriba', async () => {
  await abrir({ abrirSesion: () => SESION_NUEVA });
  chat.mandados.length = 0;
  // The answers are added but not released; writing `Sigue` is what sends them. They go as one
  // message joined by a line break, ahead of the text.
  await chat.ver(`for (const id of ['Q1', 'Q2'])
    juntas.agregar({ id, mensaje: '[' + id + '] Sí', visible: 'Sí a ' + id })`);
  await chat.escribe('Sigue');
  await asienta();
  assert.deepEqual(
    chat.mandados.map(m => m.visible),
    ['Sí a Q1\nSí a Q2', 'Sigue'],
  );
  await chat.cuenta({ type: 'varemo_fin' });
  await chat.ver(
    `juntas.agregar({ id: 'Q3', mensaje: '[Q3] No', visible: 'No a Q3' }); juntas.soltar(), null`,
  );
  assert.equal(chat.mandados.length, 2, 'sin sesión, esperan');
  const { enviar } = chat.contesta;
  chat.contesta.enviar = () => ({ error: 'No hay espacio.' });
  await abrir({});
  await asienta();
  // The failed attempt also counts in `mandados`, as the third. The answer to the card isn't put
  // in the box: it stays waiting to be tried again.
  assert.deepEqual(
    [chat.mandados.at(-1)?.visible, await chat.ver(`$('#entrada-chat').value`)],
    ['No a Q3', 'Sigue'],
  );
  chat.contesta.enviar = enviar!;
  await abrir({});
  await asienta();
  // Four attempts: the two joined answers, `Sigue`, Q3 refused and Q3 accepted. The next reopening
  // must leave the count there.
  assert.deepEqual([chat.mandados.length, chat.mandados.at(-1)?.visible], [4, 'No a Q3']);
  await abrir({});
  await asienta();
  assert.equal(chat.mandados.length, 4, 'ya llegaron');
  // Lo que se contesta mientras su asistente abre no borra lo que ya esperaba.
  await chat.cuenta({ type: 'varemo_fin' });
  await chat.ver(
    `juntas.agregar({ id: 'Q4', mensaje: '[Q4] Sí', visible: 'Sí a Q4' }); juntas.soltar(), null`,
  );
  let abre = (_: typeof SESION_NUEVA) => {};
  await abrir({ abrirSesion: () => new Promise(listo => (abre = listo)) });
  await chat.ver(`juntas.agregar({ id: 'Q5', mensaje: '[Q5] Sí', visible: 'Sí a Q5' }), null`);
  abre(SESION_NUEVA);
  await asienta();
  // Q4 was waiting from the closed session and Q5 was added while the new one opened. Both go in a
  // single message, the older first.
  assert.equal(chat.mandados.at(-1)?.visible, 'Sí a Q4\nSí a Q5');
  assert.deepEqual(chat.errores, []);
});

test('el asistente que no abrió porque su carpeta no dejaba abre solo en cuanto se puede', async () => {
  // Shortens only the delays of exactly 60000 ms, to 20, so the retry can be seen without waiting
  // a minute. The other timers keep their time, and the original function is put back at the end.
  await chat.ver(`window.esperar = setTimeout,
    window.setTimeout = (f, ms, ...con) => esperar(f, ms === 60000 ? 20 : ms, ...con), null`);
  await abrir({ abrirSesion: () => Promise.reject(new Error('Se está copiando.')) });
  const avisos = () => textos('.burbuja.aviso');
  assert.match((await avisos()).at(-1)!, /^Se está copiando\. /);
  const hay = (await avisos()).length;
  // In 200 ms there is time for several retries at 20 ms each, and none of them may add another
  // notice.
  await asienta(200);
  assert.equal((await avisos()).length, hay);
  chat.contesta.abrirSesion = () => SESION_NUEVA;
  await chat.hasta(`!$$('.burbuja.aviso').some(uno => /copiando/.test(uno.textContent))`);
  await chat.ver('window.setTimeout = esperar, null');
  assert.deepEqual(chat.errores, []);
});

test('con la sesión cerrada, lo contestado sale antes que lo escrito, y nunca acaba en la caja', async () => {
  await abrir({ abrirSesion: () => SESION_NUEVA });
  const contestar = (id: string) =>
    chat.ver(`juntas.agregar({ id: '${id}', mensaje: 'Sí', visible: 'Sí a ${id}' }), null`);
  const burbujas = () => textos('.burbuja.tuya, .burbuja.aviso');
  await chat.cuenta({ type: 'varemo_fin' });
  await contestar('Q6');
  chat.mandados.length = 0;
  await chat.ver(`$('#entrada-chat').value = ''`);
  const { enviar } = chat.contesta;
  chat.contesta.abrirSesion = () => Promise.reject(new Error('El disco no contesta.'));
  await chat.escribe('¿Y ahora?');
  await asienta();
  assert.deepEqual((await burbujas()).slice(-2), [
    '¿Y ahora?',
    'El disco no contesta. Mándalo otra vez para volver a intentarlo.',
  ]);
  let guardado: Escrito['cajas'] = [];
  chat.contesta.guardarEscrito = (nuevo: Escrito) => {
    guardado = nuevo.cajas;
  };
  Object.assign(chat.contesta, {
    abrirSesion: () => SESION_NUEVA,
    enviar: () => new Promise(() => {}),
  });
  // Sends what the failed attempt left in the box, without typing anything new. The session now
  // opens, and the pending answer to Q6 has to go ahead of it.
  await chat.escribe('');
  await asienta(400);
  assert.deepEqual(
    chat.mandados.map(m => m.visible),
    ['Sí a Q6', '¿Y ahora?'],
  );
  // Only the box of a message on its way carries `t`; the current one doesn't. The answer to Q6
  // appears in neither, since it isn't something the person wrote in the box.
  assert.deepEqual(
    guardado.map(({ texto, t }) => [texto, t !== undefined]),
    [
      ['¿Y ahora?', true],
      ['', false],
    ],
  );
  chat.contesta.enviar = enviar!;
});

test('con el disco de la auditoría desconectado, lo escrito también sigue ahí al volver', async () => {
  // With this, opening, reading and saving all fail for the folder, so the draft and its
  // attachment can only come back from what the page itself remembers.
  const noEsta = () => Promise.reject(new Error('Falta su carpeta.'));
  const en = (trabajo: string, disco: () => unknown) =>
    abrir({
      auditoria: () => ({ trabajo, alta: { empresa: trabajo } }),
      abrirSesion: disco,
      loEscrito: disco,
      guardarEscrito: noEsta,
      elegirArchivos: () => ['/casa/acta.pdf'],
    });
  const enLaCaja = async () => [
    await chat.ver(`$('#entrada-chat').value`),
    await textos('#adjuntos .adjunto'),
  ];
  await en('/casa/oeste', noEsta);
  await chat.ver(`$('#entrada-chat').focus()`);
  await chat.ventana.escribir('A medias');
  await chat.ver(`$('#adjuntar').click()`);
  await asienta(400);
  await en('/casa/norte', () => null);
  assert.deepEqual(await enLaCaja(), ['', []]);
  await en('/casa/oeste', noEsta);
  assert.deepEqual(await enLaCaja(), ['A medias', ['acta.pdf']]);
  // Lo mandó, y se fue mientras se volvía a intentar.
  chat.contesta.abrirSesion = () => new Promise(() => {});
  await chat.escribe('');
  await asienta();
  assert.deepEqual(await enLaCaja(), ['', []]);
  await en('/casa/norte', () => null);
  await en('/casa/oeste', noEsta);
  assert.deepEqual(await enLaCaja(), ['A medias', ['acta.pdf']]);
});

test('lo que Claude no contestó mientras se veía otra está en la caja al volver', async () => {
  const vacia = { trabajo: '/casa/norte', chat: [] as SavedChatLine[], preguntas: [] };
  await abrir({
    loEscrito: () => null,
    guardarEscrito: () => true,
    chatGuardado: () => vacia,
    abrirSesion: () => ({ ...SESION_NUEVA, ...vacia }),
  });
  const caja = () => chat.ver(`$('#entrada-chat').value`);
  await chat.ver(`$('#entrada-chat').value = ''`);
  await chat.escribe('Haz Caja');
  await asienta();
  assert.equal(await caja(), '');
  const pedido = { ...vacia, chat: [persona('Haz Caja')] };
  // Todavía trabaja, y falla ya de regreso.
  const sigue = { ...SESION_NUEVA, ...pedido, retomada: true, ocupada: true };
  await abrir({ chatGuardado: () => pedido, abrirSesion: () => sigue });
  assert.equal(await caja(), '');
  // Until now the turn was still running and the box had to stay empty. A result with an error
  // means the request got no reply, so its text goes back for the person to send again.
  await chat.cuenta({ ...ACABA, is_error: true });
  assert.equal(await caja(), 'Haz Caja');
  // Falló mientras se veía otra.
  await chat.ver(`$('#entrada-chat').value = ''`);
  await abrir({ abrirSesion: () => ({ ...SESION_NUEVA, ...vacia }), chatGuardado: () => vacia });
  await chat.escribe('Haz Bancos');
  await asienta();
  // Created before `abrir` notes the time of leaving, so its time is no later than that one and
  // `sigueSinRespuesta` counts it as a request left unanswered. In the last case the final line is
  // the assistant's, and nothing returns.
  const otro = { ...vacia, chat: [persona('Haz Bancos')] };
  await abrir({ chatGuardado: () => otro, abrirSesion: () => ({ ...SESION_NUEVA, ...otro }) });
  await chat.hasta(`$('#entrada-chat').value === 'Haz Bancos'`);
  // Ya contestado no regresa.
  await chat.ver(`$('#entrada-chat').value = ''`);
  const contestado = { ...otro, chat: [...otro.chat, asistente('Ya quedó.')] };
  await abrir({
    chatGuardado: () => contestado,
    abrirSesion: () => ({ ...SESION_NUEVA, ...contestado }),
  });
  assert.equal(await caja(), '');
});

test('lo que se escribe mientras el asistente abre no sale si la persona se va: se le dice, y está una vez en su caja', async () => {
  let guardado: Escrito['cajas'] = [];
  const en = (trabajo: string, abrirSesion: () => unknown) =>
    abrir({
      auditoria: () => ({ trabajo, alta: { empresa: trabajo } }),
      abrirSesion,
      guardarEscrito: (nuevo: Escrito) => {
        // Saves for `/casa/norte` are ignored; otherwise its empty box would replace the one being
        // checked, that of the auditoría just left.
        if (nuevo.trabajo !== '/casa/norte') guardado = nuevo.cajas;
      },
    });
  await en('/casa/este', () => new Promise(() => {}));
  await chat.escribe('Haz bancos');
  await chat.escribe('Mejor caja');
  await chat.ver(`pica('Interrumpir y que lo lea ya'), pica('Interrumpirlo')`);
  await asienta();
  await en('/casa/norte', () => SESION_NUEVA);
  // The two unsent messages in the order written, then the empty box. Asking to interrupt for one
  // of them must not save it a second time.
  assert.deepEqual(
    guardado.map(({ texto }) => texto),
    ['Haz bancos', 'Mejor caja', ''],
  );
  const avisos = () => textos('.burbuja.aviso');
  assert.deepEqual(await avisos(), [
    'En /casa/este, el asistente todavía abría y lo que le escribiste no salió. Está en su caja, para que lo mandes.',
  ]);

  // También si lo mandó antes de que se leyera lo que había en su caja.
  let leida = (_: null) => {};
  // The reading of the box is held back until after the message has been sent, and then answers
  // that there was nothing. That late answer must not erase the message still waiting to go out.
  chat.contesta.loEscrito = () => new Promise(listo => (leida = listo));
  await en('/casa/centro', () => new Promise(() => {}));
  await chat.escribe('Haz clientes');
  await asienta(400);
  leida(null);
  await asienta();
  chat.contesta.loEscrito = () => null;
  await en('/casa/norte', () => SESION_NUEVA);
  assert.equal(guardado[0]?.texto, 'Haz clientes');

  // Lo que ya le llegó no se anuncia.
  await en('/casa/este', () => SESION_NUEVA);
  await chat.escribe('Sigue');
  await en('/casa/norte', () => SESION_NUEVA);
  assert.deepEqual(await avisos(), []);
});
