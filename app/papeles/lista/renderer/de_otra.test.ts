/*
 * Drives the panel in one shared page and checks how papers held by another computer are listed,
 * reviewed, asked for and chosen. Each test builds or edits an example state, pushes it in with
 * `llega`, clicks by visible text through `picar` and reads the DOM back with `ver`. Requests
 * leave the page through fakes that record them in `pedidos` and `escogidos` and answer with
 * `contestar`. The page, both arrays, `contestar` and the open or closed folds carry over from one
 * test to the next, so the tests depend on running in order.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { llavePapel } from '../../../cimientos/panel/comun/avance.ts';
import { ejemplo } from '../../../equipo/entre_compus/comun/ejemplo.ts';
import type {
  Contestado,
  PapelEscogido,
  RespuestaAlEquipo,
} from '../../../equipo/entre_compus/comun/puente.ts';
import type { Espera } from '../../../equipo/entre_compus/comun/registros.ts';

let pagina: Prueba;
/**
 * Has no initial value: a test that sends a request needs this set by itself or by an earlier
 * test. The second test sends “Hacer” with the function the first one left here.
 */
let contestar: (pedido: RespuestaAlEquipo) => Contestado;
/**
 * Tests take out what they have checked, with `splice(0)` or `pop()`, because a later one counts
 * from zero.
 */
const pedidos: RespuestaAlEquipo[] = [];
/**
 * Never emptied: choices are read by position, the first as element 0, the second as 1 and the
 * third as 2.
 */
const escogidos: PapelEscogido[] = [];
/**
 * The answer for an accepted request. Its `respuesta` is still `por_aplicar`, which matches the
 * row text that says the approval is applied on arrival.
 */
const LISTO: Contestado = {
  ok: true,
  para: null,
  respuesta: { rid: 'f', fecha: '2026-10-09', eleccion: '', estado: 'por_aplicar' },
};

before(async () => {
  // Besides the fakes, the page gets a script with its helpers. It multiplies `performance.now()`
  // by 1000, so 10 ms of real time read as 10 000 ms to whatever measures with it. `fila` finds a
  // row by its exact paper name, and only among `.de-otra-compu` rows; `boton` wants the exact
  // text and a visible button. Both give undefined when nothing matches.
  pagina = await abrirTodo(
    {
      abrirPapelEquipo: () => ({ ok: true }),
      pendientesDelPapel: () => ({
        pendientes: [],
        vio: {},
        cambio: null,
        noPuede: null,
        quien: null,
      }),
      fuentesDelPapel: () => ({ entrega: 'A.xlsx', demas: [], sinAprobar: [], fuentes: [] }),
      tutorDelPapel: () => ({ hay: false }),
      // These 3 figures are the ones the two-computer test expects to read as “3 cifras no
      // coinciden” next to Laura's version.
      cuantoDifieren: () => ({ cifras: 3, iguales: false }),
      escogerPapel: (pedido: PapelEscogido) => {
        escogidos.push(pedido);
        return { ok: true };
      },
      responderEquipo: (pedido: RespuestaAlEquipo) => {
        // Recorded before answering, so a request that `contestar` refuses with an error still
        // counts.
        pedidos.push(pedido);
        return contestar(pedido);
      },
    },
    `import { recibirCambios } from './cimientos/panel/renderer/visor.ts';
     import { chat } from './asistente/chat/renderer/estado.ts';
     Object.assign(window, { llega: recibirCambios, chat });
     const ahora = performance.now.bind(performance);
     performance.now = () => ahora() * 1000;
     window.fila = nombre => [...document.querySelectorAll('.de-otra-compu')]
       .find(f => f.querySelector('.nombre-papel').textContent === nombre);
     window.boton = (donde, texto) =>
       [...donde.querySelectorAll('button')].find(b => b.textContent === texto && b.checkVisibility());`,
  );
});
after(() => pagina.cerrar());
const ver = <T>(guion: string) => pagina.ver<T>(guion);

/**
 * Sends a whole state to the page. `suyo` is spread last and replaces top-level keys without
 * merging them: whoever passes `correcciones` must repeat `yo`, and whoever passes `equipo` must
 * put `espera` inside it again, or the first argument has no effect.
 */
async function llega(espera: Espera, suyo: object = {}) {
  const equipo = { activo: true, papeles: {}, mios: [], solo: null, espera, programa: null };
  const avance = { rubros: [{ clave: '500', nombre: 'Efectivo' }], papeles: [] };
  const yo = { rol: 'encargado', nombre: 'Ana Solís', personaId: 'p2' };
  const base = { trabajo: '/a', empresa: 'Añil', ejercicio: '2026', sinLeer: [], corridas: [] };
  const correcciones = { yo, decide: { puede: false } };
  // The state travels as JSON text, so the page gets a copy. Changing `espera` in a test shows
  // nothing until `llega` is called again, which is how the tests simulate news from the other
  // computer.
  await ver(`llega(${JSON.stringify({ ...base, equipo, avance, correcciones, ...suyo })})`);
  await pagina.asienta();
}
/**
 * `donde` is the source of an expression evaluated in the page, not a selector, and `texto` goes
 * between single quotes, so it can't contain one. If there is no visible button with that text the
 * click throws, which makes each call also a check that the button is there.
 */
const picar = async (donde: string, texto: string) => {
  await ver(`boton(${donde}, '${texto}').click()`);
  await pagina.asienta();
};
/**
 * Kept as source text so that the row is looked up again on each use; a stored element could be
 * one that a repaint has already replaced.
 */
const ARQUEO = `fila('Arqueo de caja')`;

test('uno de otra compu se aprueba en su hoja, con lo que se tuvo a la vista; si cambió, ya no', async () => {
  const sinContestar = ejemplo();
  // Takes the last pending item, leaves out its two answer fields and puts the rest back, so P11
  // starts unanswered. The untouched `ejemplo()` loaded further on plays the part of its answer
  // arriving.
  const { contestada, respondida, ...p11 } = sinContestar.compus[0]!.pendientes!.pop()!;
  sinContestar.compus[0]!.pendientes!.push(p11);
  // En el alcance va antes que uno de esta compu; en la lista, después.
  const papeles = [
    { rubro: '500', nombre: 'Arqueo de caja', estado: 'pendiente' },
    { rubro: '500', nombre: 'Bancos', estado: 'listo', corrida: 'c-bancos' },
  ];
  const avance = { rubros: [{ clave: '500', nombre: 'Efectivo' }], papeles };
  await llega(sinContestar, { avance });
  await ver(`$('#lista-revisar .plegable-boton').click()`);
  assert.equal(await ver(`$('#revisados-cuenta').textContent`), '1 aprobado por el equipo');
  // The first request comes without confirmation and gets a question back; the repeated one comes
  // with `confirmado` and is accepted. That is why the approve button is clicked twice below.
  contestar = ({ confirmado }) =>
    confirmado ? LISTO : { confirmar: true, texto: '¿Ya?', boton: 'Sí: aprobar' };
  // Esta compu también lo hizo, y su nota quedó a medias: no es de éste.
  const deAqui = { 'aprobar|/a|500|Arqueo de caja': { texto: 'Mal', cuando: Date.now() } };
  // The draft's key joins action, audit folder, rubro and name, all of which match the other
  // computer's paper too. The empty note box checked after opening the sheet proves that the draft
  // doesn't leak into it.
  await ver(`localStorage['varemo-borradores'] = '${JSON.stringify(deAqui)}'`);
  await picar(ARQUEO, 'Revisar');
  assert.equal(await ver(`$('#aprobar-nota').value`), '');
  await ver(`$('#aprobar-nota').value = 'Bien.'`);
  for (const _ of [1, 2]) {
    await ver(`$('#aprobar-boton').click()`);
    await pagina.asienta();
  }
  // Both requests must be equal except for `confirmado`, false and then true: the note and what
  // was on view have to survive the question. `splice(0)` also empties the array for the tests
  // that follow.
  assert.deepEqual(
    pedidos.splice(0).map(p => [p.id, p.eleccion, p.texto, p.confirmado, p.sinFuentes, p.vio]),
    [false, true].map(confirmado => [
      'KA1B2C3D4E5F',
      'aprobar',
      'Bien.',
      confirmado,
      true,
      { huella: 'huella-KA1B2C3D4E5F', corrida: 'c-arqueo', pendientes: [] },
    ]),
  );
  assert.match(await ver(`${ARQUEO}.textContent`), /Lo aprobaste: se aplica al llegar/);
  assert.equal(await ver(`boton(${ARQUEO}, 'Revisar') === undefined`), true);
  // Sigue el que en la lista va después.
  await ver(`$('#aprobar-siguiente').click()`);
  await pagina.asienta();
  assert.equal(await ver(`$('#aprobar-titulo').textContent`), 'Revisar “Antigüedad de saldos”');
  // Lo que se contesta de él mientras se revisa se ve en su hoja, y lo que se resuelve deja de contar.
  const dice = () =>
    ver<string>(`['aviso', 'pendientes', 'boton'].map(una => $('#aprobar-' + una))
      .map(una => una.hidden ? '-' : una.textContent.replace(/\\s+/g, ' ').trim()).join('\\n')`);
  // `dice` gives three lines, notice, pending items and button, with “-” for a hidden one. The dot
  // doesn't cross line breaks, so the negative lookahead only rules out “contest” on the P11 line.
  assert.match(await dice(), /^-\n.*P11 ·(?!.*[Cc]ontest).*\nAprobar con 1 pendiente$/);
  await llega(ejemplo());
  // An answered item is announced and marked, but it still counts: the button keeps saying 1
  // pending until the item leaves the list.
  assert.match(await dice(), /Ya se contestó P11.*\n.*P11 ·.*[Cc]ontest.*\nAprobar con 1/);
  const resuelto = ejemplo();
  resuelto.compus[0]!.pendientes!.pop();
  await llega(resuelto);
  assert.equal(await dice(), '-\n-\nAprobar');
  const otra = ejemplo();
  // A different `huella` is enough for the open sheet to treat the paper as changed and block the
  // approval.
  otra.compus[0]!.papeles![1]!.huella = 'otra';
  await llega(otra);
  assert.match(await ver(`$('#aprobar-aviso').textContent`), /El papel cambió/);
  assert.equal(await ver(`$('#aprobar-boton').ariaDisabled`), 'true');
  // Se sigue con la nueva ahí mismo.
  await picar(`$('#aprobar-aviso')`, 'Revisar la versión nueva');
  assert.doesNotMatch(await ver(`$('#aprobar-aviso').textContent`), /El papel cambió/);
  // `ariaDisabled` reflects the attribute: the text 'true' when it is set, and null, not 'false',
  // when it isn't there.
  assert.equal(await ver(`$('#aprobar-boton').ariaDisabled`), null);
  // The sheet is closed because the next test uses the same page.
  await ver(`$('#aprobar .hoja-cabeza [aria-label="Cerrar"]').click()`);
});

test('a su compu se le pide lo que toca: hacerlo si ya llegó lo que faltaba, o ver si ya se decidió', async () => {
  const espera = ejemplo();
  const bancos = espera.compus[0]!.papeles![3]!;
  // Changes pile up on the same object: the second call replaces `nota` and adds `llego`, which
  // then stays. The decision case has to go first, while there is no `llego` yet.
  const botones = async (suyo: Partial<typeof bancos>) => {
    Object.assign(bancos, suyo);
    await llega(espera);
    return ver<string[]>(
      `[...fila('Revisión de bancos').querySelectorAll('button')].map(b => b.textContent)`,
    );
  };
  await llega(espera);
  await ver(`$('#lista-falta .plegable-boton').click()`);
  const decision = { nota: 'Falta que el socio decida el alcance' };
  assert.deepEqual(await botones(decision), ['¿Ya se decidió? Revisarlo', 'Aclarar']);
  const yaLlego = { nota: 'Falta el estado de cuenta', llego: { archivo: 'Edo.pdf' } };
  // With the missing file already there, `botonLlego` offers to do the paper instead of asking
  // whether it arrived; the request checked below confirms it, with `hacer` as its choice.
  assert.deepEqual(await botones(yaLlego), ['Hacerlo', 'Aclarar']);
  // The first click only opens the question in the row; “Hacer” is the one that sends.
  await picar(`fila('Revisión de bancos')`, 'Hacerlo');
  await picar(`fila('Revisión de bancos')`, 'Hacer');
  assert.equal(pedidos.pop()!.eleccion, 'hacer');
  // Folds the section again, since the next test opens it with a plain click that would otherwise
  // close it.
  await ver(`$('#lista-falta .plegable-boton').click()`);
});

test('lo que se aclara no se pierde si el renglón cambia o no se pudo mandar', async () => {
  const espera = ejemplo();
  await llega(espera);
  await ver(`$('#lista-falta .plegable-boton').click()`);
  const BANCOS = `fila('Revisión de bancos')`;
  // Looked up again on each use, since the row is redrawn while the text is being written.
  const caja = `${BANCOS}.querySelector('textarea')`;
  // Setting `value` from a script fires no event, so `input` is dispatched by hand. Such an event
  // doesn't bubble by default: it reaches a listener on the box itself, not an ordinary one on a
  // parent.
  const escribir = (texto: string) =>
    ver(`${caja}.value = '${texto}'; ${caja}.dispatchEvent(new Event('input'))`);
  contestar = () => ({ error: 'Ese papel ya no está en su compu.' });
  await picar(BANCOS, 'Aclarar');
  // A single letter between spaces must not be sent, and the zero below only holds because earlier
  // tests took out their requests.
  await escribir(' a ');
  await picar(BANCOS, 'Mandar');
  assert.equal(pedidos.length, 0);
  await escribir('Ya lo subí');
  await picar(BANCOS, 'Mandar');
  assert.match(await ver(`${BANCOS}.textContent`), /ya no está en su compu/);
  // Changing the note forces the row to change while its box is open with a failed message inside;
  // the text must still be there afterwards.
  espera.compus[0]!.papeles![3]!.nota = 'Falta otra cosa.';
  await llega(espera);
  assert.equal(await ver(`${caja}.value`), 'Ya lo subí');
  await picar(BANCOS, 'Cancelar');
  assert.match(await ver(`${BANCOS}.textContent`), /Falta otra cosa/);
  // Cancelling puts the box away but keeps what was written, so opening it again brings it back.
  await picar(BANCOS, 'Aclarar');
  assert.equal(await ver(`${caja}.value`), 'Ya lo subí');
  contestar = () => LISTO;
  await picar(BANCOS, 'Mandar');
  // Two requests: the one refused with an error and the one accepted. The short text never became
  // one.
  assert.deepEqual([pedidos.length, pedidos.at(-1)!.texto], [2, 'Ya lo subí']);
});

test('lo que pide el correo y parece haber llegado para otra compu se atiende en “Les falta”', async () => {
  const estado = 'Estado de cuenta de diciembre';
  const parece = { archivo: `${estado}.pdf`, ruta: `${estado}.pdf`, de: 'cliente', mas: 0 };
  const nada = { puntos: 0, abierta: null, antes: [] };
  const correo = {
    total: 1,
    vencidas: 0,
    asunto: 'Lo que falta',
    whatsapp: '',
    liga: null,
    markdown: estado,
    ids: ['S1'],
    copiado: null,
    mandado: null,
    sinMandar: 0,
    ligaPrendida: true,
    grupos: [{ area: 'Bancos', markdown: estado, cosas: [estado] }],
  };
  // The key of `pareceDeOtras` joins rubro and name, and has to match the example's paper for the
  // arrival to be tied to its row.
  const dicho = {
    pareceDeOtras: { '500|Revisión de bancos': { ...parece, en_copia: true } },
    pedidoAlCliente: { correo, lista: { total: 1, faltan: 1, markdown: estado } },
    respuestas: { cliente: nada, equipo: nada },
  };
  await llega(ejemplo(), dicho);
  await ver(`$('#lista-cliente .plegable-boton').click()`);
  assert.match(await ver(`$('#correo-parece').textContent`), /1 de estas parece que ya llegó/);
  // Closes the section only if it was left open, so that the link in the mail has to open it by
  // itself.
  await ver(`$('#lista-falta .plegable-boton').ariaExpanded === 'true' &&
    $('#lista-falta .plegable-boton').click()`);
  await picar(`$('#correo-parece')`, 'Verla en “Les falta”');
  // Looks at the focused element: the link must take the focus into the paper's own row, not just
  // open the section.
  const llego = `document.activeElement.closest('#falta-filas .fila-papel')`;
  assert.equal(
    await ver(`${llego}?.querySelector('.nombre-papel').textContent`),
    'Revisión de bancos',
  );
  await ver(`$('#lista-destraba .plegable-boton').ariaExpanded === 'true' ||
    $('#lista-destraba .plegable-boton').click()`);
  assert.match(
    await ver(`$('#destraba-filas .llegada').textContent`),
    /Lo confirma el asistente de Laura Medina/,
  );
  // Al platicarlo, el asistente de esta compu sabe que no es suyo.
  await picar(`$('#destraba-filas .llegada').closest('.fila-papel')`, 'Platicarlo');
  // The text comes from `fila` in destraba.ts, which adds the computer to the rubro before listing
  // the papers: “500” becomes “500, en la compu de Laura Medina”.
  assert.match(
    await ver('chat.sobre.contexto'),
    /“Revisión de bancos” \(rubro 500, en la compu de Laura Medina\)/,
  );
  // Un auxiliar no se lo puede pedir.
  const yo = { rol: 'auxiliar', nombre: 'Luis Mora', personaId: 'p3' };
  // `correcciones` goes after `dicho` and replaces the default manager with an assistant; the same
  // arrival then has to point to the computer that holds the paper.
  await llega(ejemplo(), { ...dicho, correcciones: { yo, decide: { puede: false } } });
  assert.match(await ver(`$('#correo-parece').textContent`), /la compu que tiene el papel\./);
});

test('por qué esperan los de la fila se dice sólo si todos son de esta compu', async () => {
  const papeles = [
    { rubro: '500', nombre: 'Arqueo', estado: 'en_fila', corrida: 'c1' },
    { rubro: '500', nombre: 'Bancos', estado: 'pendiente' },
  ];
  const alla = { '500|bancos': { tipo: 'otra', estado: 'en_fila' } };
  const corridas = [{ id: 'c1', estado: 'en_fila', espera_tipo: 'memoria' }];
  // In the first case only Arqueo is queued, so its wait for memory is told. In the second, Bancos
  // is queued on another computer: the count rises to 2 and the reason is dropped, since it is
  // only known for c1.
  for (const [deOtra, dice] of [
    [{}, '1 en fila · espera memoria'],
    [alla, '2 en fila'],
  ] as const) {
    // This `equipo` replaces the default one and has no `espera`, so the example's papers don't
    // enter the count.
    const equipo = { activo: true, papeles: deOtra, mios: [], solo: null, programa: null };
    await llega(ejemplo(), { equipo, corridas, avance: { rubros: [], papeles } });
    assert.equal(await ver(`$('#avance-leyenda li').textContent`), dice);
  }
});

test('de uno que hicieron dos compus hay un renglón: dice quién más lo hizo y deja escoger', async () => {
  const suyo = { rubro: '500', nombre: 'Arqueo de caja', estado: 'listo', corrida: 'c1' };
  const avance = { rubros: [{ clave: '500', nombre: 'Efectivo' }], papeles: [suyo] };
  await llega(ejemplo(), { avance });
  // Takes the section's direct children with that name, whichever computer they come from, so a
  // length of 1 proves that both versions share one row.
  const iguales = `[...document.querySelectorAll('#revisar-filas > *')]
    .filter(f => f.querySelector('.nombre-papel')?.textContent === 'Arqueo de caja')`;
  assert.equal(await ver(`${iguales}.length`), 1);
  assert.match(await ver(`${iguales}[0].textContent`), /También lo hizo Laura Medina\./);
  const suyas = `[...${iguales}[0].querySelectorAll('[role=group]')]`;
  assert.deepEqual(
    await ver(
      `${suyas}.map(una => [una.ariaLabel, ...[...una.querySelectorAll('button')].map(b => b.textContent)])`,
    ),
    [
      ['El de esta compu', 'Abrir', 'Escoger éste'],
      ['El de Laura Medina', 'Abrir', 'Escoger éste'],
    ],
  );
  const compara = /3 cifras no coinciden con el de esta compu\./;
  assert.match(await ver(`${suyas}[1].textContent`), compara);
  // Hasta entonces no hay cómo aprobar ninguno: ni del que sigue, ni desde lo que le cambió.
  const corregido = { ...suyo, corregido: { celdas: [{ celda: 'A!B7', antes: '1', ahora: '2' }] } };
  // A second paper, so that there is also a next one in the list while the first still waits for a
  // choice.
  const otro = { ...suyo, nombre: 'Bancos', corrida: 'c2' };
  await llega(ejemplo(), { avance: { ...avance, papeles: [corregido, otro] } });
  assert.equal(await ver(`boton(${iguales}[0], 'Revisar') === undefined`), true);
  await picar(`${iguales}[0]`, 'Qué cambió');
  assert.equal(await ver(`boton($('#cambio-papel'), 'Revisar') === undefined`), true);
  await ver(`$('#cambio-papel .hoja-cabeza [aria-label="Cerrar"]').click()`);
  await llega(ejemplo(), { avance });
  await picar(`${suyas}[1]`, 'Escoger éste');
  // The first click only asks. This also needs the earlier tests to have chosen nothing.
  assert.deepEqual(escogidos, [], 'antes pregunta');
  // The button that confirms is found by position, as the last one in the row; adding another
  // after it would break this step.
  await ver(`[...${iguales}[0].querySelectorAll('button')].at(-1).click()`);
  await pagina.asienta();
  // The default object makes a missing choice fail in the comparison below instead of throwing
  // while destructuring.
  const [{ a, papel } = {} as PapelEscogido] = escogidos;
  assert.deepEqual([papel, a], ['Arqueo de caja', ejemplo().compus[0]!.compu]);

  // El que cedió se puede volver a escoger.
  const cedio = { ...suyo, estado: 'espera', de_otra: 'b', hecho_aqui: true };
  await llega(ejemplo(), { avance: { ...avance, papeles: [cedio] } });
  assert.match(await ver(`${iguales}[0].textContent`), /También se hizo en esta compu\./);
  await picar(`${iguales}[0]`, 'Quedarnos con el de esta compu');
  await ver(`[...${iguales}[0].querySelectorAll('button')].at(-1).click()`);
  await pagina.asienta();
  const [, deAqui = {} as PapelEscogido] = escogidos;
  // `a` carries the identifier of the chosen computer, and null when the choice is this one.
  assert.equal(deAqui.a, null);

  // Ya escogido, se dice con cuál se quedaron, y el otro no se ofrece.
  const escogido = { rubro: '500', nombre: 'Arqueo de caja', compu: 'a', de: 'Ana Solís' };
  // The inner `suyo` hides the paper of the same name above: here it holds the fields that change
  // in the recorded choice, such as `compu` and `de`.
  const conEscogido = (suyo: object) => ({
    avance: { ...avance, se_queda: { '500/arqueo de caja': { ...escogido, ...suyo } } },
  });
  const dice = () => ver<string>(`${iguales}[0].textContent`);
  // The state takes `compu: 'a'`, the same as the recorded choice, so this computer recognises the
  // chosen version as its own.
  await llega({ ...ejemplo(), compu: 'a' }, conEscogido({}));
  // With the `s` flag the dot crosses line breaks, so the lookahead rules out “También” in the
  // whole row.
  assert.match(await dice(), /^(?!.*También).*El equipo se quedó con éste\./s);
  // Y desde aquí también se puede regresar al otro, que llega cuando su compu lo sepa.
  const [laura] = ejemplo().compus;
  const cedidos = [{ rubro: '500', nombre: 'Arqueo de caja' }];
  // Laura's computer no longer lists the paper and only names it among `cedidos`; that must be
  // enough to offer going back to hers.
  const sinElSuyo = { ...ejemplo(), compu: 'a', compus: [{ ...laura!, papeles: [], cedidos }] };
  await llega(sinElSuyo, conEscogido({}));
  await picar(`${iguales}[0]`, 'Quedarnos con el de Laura Medina');
  await ver(`[...${iguales}[0].querySelectorAll('button')].at(-1).click()`);
  await pagina.asienta();
  const [, , elOtro = {} as PapelEscogido] = escogidos;
  assert.equal(elOtro.a, laura!.compu);
  await llega(sinElSuyo, conEscogido({ compu: laura!.compu, de: 'Laura Medina' }));
  assert.match(await dice(), /se quedó con el de Laura Medina: cuenta en cuanto allá se sepa/);
  const cerrado = { fechas: { legajo: { cerrado: '2027-05-20' } } };
  // With a closing date on the file, the row still says which version was kept but no longer
  // offers to change it.
  await llega(sinElSuyo, { ...conEscogido({}), ...cerrado });
  assert.match(await dice(), /se quedó con éste\.(?!.*Quedarnos)/s);
});

test('quien revisa un papel que otra compu también hizo lo lee antes de aprobarlo', async () => {
  const suyo = { rubro: '500', nombre: 'Arqueo de caja', estado: 'listo', corrida: 'c1' };
  const avance = { rubros: [{ clave: '500', nombre: 'Efectivo' }], papeles: [suyo] };
  // `fechas` goes back to null because the previous test sent a closed file, and closing takes
  // actions away.
  const conEl = { avance, fechas: null };
  const espera = ejemplo();
  // Takes Laura's version out of the state but keeps the object, to put it back with the sheet
  // open. The name must exist in the example: with -1, `splice` would silently take the last
  // paper.
  const deLaura = espera.compus[0]!.papeles!.splice(
    espera.compus[0]!.papeles!.findIndex(({ nombre }) => nombre === suyo.nombre),
    1,
  )[0]!;
  await llega(espera, conEl);
  await ver(`$('#lista-revisar .plegable-boton').ariaExpanded === 'true' ||
    $('#lista-revisar .plegable-boton').click()`);
  await picar(`$('#revisar-filas [data-papel="500|arqueo de caja"]')`, 'Revisar');
  // Uses `innerText`, which leaves out hidden text, so the anchored patterns below compare what is
  // actually shown.
  const dice = (que: string) => ver<string>(`$('#aprobar-${que}').innerText`);
  assert.equal(await ver(`$('#aprobar-tambien').hidden`), true);
  // Llega el de Laura con la hoja abierta: se escoge uno.
  espera.compus[0]!.papeles!.push(deLaura);
  await llega(espera, conEl);
  assert.match(await dice('aviso'), /^Falta escoger con cuál se queda el equipo/);
  assert.equal(await ver(`$('#aprobar-boton').ariaDisabled`), 'true');
  await picar(`$('#aprobar-aviso')`, 'Cerrar');
  // Ya aprobado allá, no se escoge: se dice.
  deLaura.estado = 'revisado';
  // `deLaura` is the same object already in `espera`, so changing its state above is enough for
  // this call to send it.
  await llega(espera, conEl);
  await picar(`$('#revisar-filas [data-papel="500|arqueo de caja"]')`, 'Revisar');
  assert.match(await dice('tambien'), /^También lo hizo Laura Medina y ya se aprobó\. Si apruebas/);
  await ver(`$('#aprobar .hoja-cabeza [aria-label="Cerrar"]').click()`);
});

test('un auxiliar ve el que ya sólo espera al socio, sin que se le ofrezca revisarlo como socio', async () => {
  const espera = ejemplo();
  espera.compus[0]!.papeles![0]!.primera_firma = 'Laura Medina';
  const yo = { rol: 'auxiliar', nombre: 'Luis Mora', personaId: 'p3' };
  // `boton` compares the whole text, so “Revisar” isn't satisfied by “Revisar como socio”: the
  // first case does prove that the partner's label is absent from the button found.
  for (const [puede, dice] of [
    [false, 'Revisar'],
    [true, 'Revisar como socio'],
  ] as const) {
    await llega(espera, { correcciones: { yo, decide: { puede } }, fechas: null });
    assert.equal(await ver(`boton(${ARQUEO}, '${dice}') !== undefined`), true, dice);
  }
  // Lo que falta no lo puede pedir él desde su lista.
  await ver(`$('#lista-destraba .plegable-boton').click()`);
  // `quienLosLleva` adds how to ask only when some paper has `soloVer` false; for this assistant
  // the sentence ends at the computer's name.
  assert.equal(
    await ver(`$('#destraba-filas .fila-papel > .nota').textContent`),
    'Lo lleva la compu de Laura Medina.',
  );
  await ver(`$('#lista-falta .plegable-boton').ariaExpanded === 'true' ||
    $('#lista-falta .plegable-boton').click()`);
  assert.equal(await ver(`$('#falta-nota').textContent`), 'Lo que necesita cada uno.');
});

test('“Qué cambió” de uno de otra compu sigue abierto mientras se lee, aunque a quien lo lee no le toque aprobarlo', async () => {
  const espera = ejemplo();
  const [arqueo] = espera.compus[0]!.papeles!;
  const celda = { celda: 'Arqueo!B7', antes: '1', ahora: '2', clase: 'cifra' };
  // Changes the object inside `espera`. With a first signature and `puede` false by default,
  // approving isn't up to this viewer.
  Object.assign(arqueo!, {
    primera_firma: 'Laura Medina',
    corregido: { celdas: [celda], pendientes: ['P7'] },
  });
  await llega(espera);
  await picar(ARQUEO, 'Qué cambió');
  assert.match(
    await ver(`$('#cambio-papel-resumen').textContent`),
    /se contestó en su compu \(P7\)/,
  );
  // Changes another paper, so the page receives news that has nothing to do with the open sheet.
  espera.compus[0]!.papeles![3]!.nota = 'Otra cosa cambió.';
  await llega(espera);
  assert.equal(await ver(`seVe('#cambio-papel')`), true);
  // Ya aprobado allá se dice, sin quitárselo de enfrente.
  arqueo!.estado = 'revisado';
  await llega(espera);
  assert.match(await ver(`$('#cambio-papel-acciones').innerText`), /^Ya no espera tu revisión/);
  // Un aviso abrió otra auditoría: ahí no se sabe si ya lo aprobaron.
  await llega(espera, { trabajo: '/b' });
  assert.equal(await ver(`seVe('#cambio-papel')`), false);
});

test('en su rubro, el que ya se aprobó desde aquí no dice que nadie lo aprueba', async () => {
  const espera = ejemplo();
  const arqueo = espera.compus[0]!.papeles!.find(({ nombre }) => nombre === 'Arqueo de caja')!;
  const rid = 'f';
  const como = { eleccion: 'aprobar', estado: 'por_aplicar', mia: true, fecha: '2026-10-09' };
  // An approval of this person's own, not yet applied: it has to win over the reason in `hecho`,
  // which says that nobody has approved.
  Object.assign(arqueo, { respondida: { rid, ...como } });
  const hecho = { tipo: 'hecho', chip: 'Lo hizo Luis', razon: 'Todavía no lo aprueba nadie.' };
  const papeles = { [llavePapel('500', 'Arqueo de caja')]: hecho };
  const deAqui = { rubro: '500', nombre: 'Arqueo de caja', estado: 'pendiente' };
  // `equipo` is replaced whole, so `espera` goes inside it again; without that, the answer
  // wouldn't reach the page.
  await llega(espera, {
    equipo: { activo: true, papeles, mios: [], solo: null, espera, programa: null },
    avance: { rubros: [{ clave: '500', nombre: 'Efectivo' }], papeles: [deAqui] },
  });
  await ver(`$('#visor-rubros .plegable-boton').click()`);
  await ver(`$('[data-rubro="500"] > button').click()`);
  const dice = await ver<string>(`$('#papeles-filas').textContent`);
  assert.match(dice, /Lo hizo Luis.*Lo aprobaste: se aplica al llegar/);
  assert.doesNotMatch(dice, /nadie/);

  // El que allá se está haciendo no se repite aquí, y su botón dice por qué.
  Object.assign(arqueo, { estado: 'elaborando', respondida: null });
  const otra = { tipo: 'otra', chip: 'En la compu de Luis', razon: 'Lo está haciendo Luis.' };
  await llega(espera, {
    equipo: { activo: true, papeles: { [llavePapel('500', 'Arqueo de caja')]: otra }, espera },
    avance: { rubros: [{ clave: '500', nombre: 'Efectivo' }], papeles: [deAqui] },
  });
  // Comparing the complete list proves that there is a single button, and its title has to join
  // the reason given in `otra` with the explanation of why it doesn't run here.
  assert.deepEqual(
    await ver(
      `[...document.querySelectorAll('#papeles-filas button')].map(b => [b.textContent, b.title])`,
    ),
    [['Hacer', 'Lo está haciendo Luis. Para no hacerlo dos veces, aquí no se corre.']],
  );
});
