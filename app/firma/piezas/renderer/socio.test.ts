/*
 * Drives the partner's decision rows in one shared page and checks which buttons they offer, what
 * they send and what they say afterwards. A test paints a registry with `llega`, clicks and types
 * through the helpers, then reads the page or the calls that the replaced bridge functions left in
 * `pedidos`. `contesta` sets the answer to local decisions, while `decisiones` is the list a copy
 * reads about decisions sent from a distance. Page, drafts and these variables are shared, so the
 * tests lean on running one after another and on the order of steps inside them.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { ejemplo as auditable } from '../../auditable/comun/ejemplo.ts';
import { verAuditable } from '../../auditable/comun/ver.ts';
import { ejemplo as incorrecciones } from '../../incorrecciones/comun/ejemplo.ts';
import { verIncorrecciones } from '../../incorrecciones/comun/ver.ts';
import { ejemplo as marcha } from '../../marcha/comun/ejemplo.ts';
import { verMarcha } from '../../marcha/comun/ver.ts';
import type { Quedo } from '../comun/puente.ts';

let pagina: Prueba;
/**
 * Pairs of the bridge function's label and the argument it got, in call order. Refused answers are
 * recorded too, so a test that retries reads the last entry.
 */
const pedidos: [string, Record<string, unknown>][] = [];
let decisiones: { filas: object[] } | null = null;
/**
 * May be a promise the test resolves later, to hold a decision half saved while the page moves on.
 */
let contesta: Quedo | { error: string } | Promise<Quedo>;
/**
 * `contesta` is read when the page calls, not when the function is built, so a test can change the
 * answer between two clicks.
 */
const responde = (que: string) => (d: Record<string, unknown>) => {
  pedidos.push([que, d]);
  return contesta;
};
before(async () => {
  // The first argument replaces bridge functions; the second is a script run in the page. That
  // script puts on `window` what the tests call by name, including `boton`, which returns the
  // first visible button with exactly that text, or undefined.
  pagina = await abrirTodo(
    {
      marchaSocio: responde('marcha'),
      auditableDecidir: responde('auditable'),
      // Sending from a distance succeeds here whatever `contesta` holds, with a fixed id and date.
      decidirDistancia: (d: Record<string, unknown>) => {
        pedidos.push(['distancia', d]);
        return { ok: true, id: '1'.repeat(32), decidida: '2027-02-20T18:00:00.000Z' };
      },
      misDecisiones: () => decisiones,
    },
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     import * as mias from './distancia/decisiones/renderer/mias.ts';
     Object.assign(window, { pintarVisor, mias });
     window.boton = (donde, texto) =>
       [...document.querySelectorAll(donde + ' button')].find(b => b.textContent === texto && b.checkVisibility());`,
  );
});
after(() => pagina.cerrar());
/**
 * Looks up `pagina` at call time, because it has no value until `before` has run.
 */
const ver = <T>(guion: string) => pagina.ver<T>(guion);

/**
 * What marks a registry as a copy. `socio: true` lets the partner decide from it; with false the
 * row shows `socioNota` instead. `enLinea: false` goes with the wording that the decision is noted
 * down when the other computer is turned on.
 */
const SOLO_VER = {
  empresa: 'e'.repeat(32),
  compu: 'c'.repeat(32),
  quien: 'la compu de Ana',
  enLinea: false,
  junta: false,
  notas: [],
  indice: [],
  compus: [],
  decide: true,
  papel: 'socio',
  socio: true,
  socioNota: 'Esa compu todavía no lo entiende.',
  enLineaTexto: 'Ana la aplica',
};

/**
 * Paints a registry as if it had just arrived. `mas` is spread last and replaces whole keys, so `{
 * trabajo: '/b' }` changes audit and keeps the rest. `personaId` falls back to 'p1' also when
 * undefined is passed explicitly.
 */
async function llega(mas: object = {}, personaId = 'p1') {
  const yo = { personaId, nombre: 'Jorge Medina' };
  const correcciones = { socio: [], esperaSocio: [], avisos: [], total: 0, yo, firma: null };
  const registro = {
    trabajo: '/a',
    empresa: 'Añil',
    ejercicio: '2026',
    sinLeer: [],
    corridas: [],
    avance: { rubros: [], papeles: [] },
    correcciones,
    antes: null,
    marcha: verMarcha({ marcha: marcha() }),
    auditable: verAuditable({ auditable: auditable() }),
    ...mas,
  };
  await ver(`pintarVisor(${JSON.stringify(registro)})`);
  await pagina.asienta();
  // The section is clicked only when it isn't already expanded: a test calls this several times,
  // and another click would fold it. Folded buttons aren't visible, so `botones` would return an
  // empty list.
  await ver(`{ const b = $('[data-seccion="firmar"] .plegable-boton');
    if (b.ariaExpanded !== 'true') b.click(); } null`);
  await pagina.asienta();
}
/**
 * Returns the visible buttons in page order, so comparing the list checks their order as well as
 * their presence.
 */
const botones = (donde: string) =>
  ver<string[]>(
    `[...$('${donde}').querySelectorAll('.bloque-botones button')].filter(b => b.checkVisibility()).map(b => b.textContent)`,
  );
/**
 * A missing or hidden button makes `boton` return undefined and the click throw, so this also
 * asserts that the button is offered. Both arguments go inside single quotes and can't contain
 * one.
 */
const picar = async (donde: string, texto: string) => {
  await ver(`boton('${donde}', '${texto}').click()`);
  await pagina.asienta();
};
/**
 * Replaces the whole text. Setting `value` from a script fires no event, so `input` is dispatched
 * by hand for the page to notice the change.
 */
const escribir = (texto: string) =>
  ver(
    `{ const c = $('.porque-campo'); c.value = '${texto}'; c.dispatchEvent(new Event('input')); } null`,
  );
const falla = () => ver<string>(`$('.pregunta-quita .mensaje-campo').textContent`);

// Runs before each test, but leaves `decisiones` as the previous one set it; a test that depends
// on that list assigns it first.
beforeEach(async () => {
  pedidos.length = 0;
  contesta = { ok: true, mensaje: 'Listo.' };
  // Cada prueba empieza sin nada abierto.
  await ver('pintarVisor(null)');
});

test('sólo a quien firma se le ofrece decidir', async () => {
  await llega({}, 'p2');
  assert.deepEqual(await botones('#firmar-marcha'), ['Platicarlo']);
  assert.deepEqual(await botones('#firmar-auditable'), ['Platicarlo']);
  await llega();
  assert.deepEqual(await botones('#firmar-marcha'), [
    'Abrir el papel',
    'Me aparto',
    'Concluyo así',
    'Platicarlo',
  ]);
  // Once concluded, the two deciding buttons go away, but opening the paper and talking it over
  // remain.
  const asi = { ...marcha(), impide: null, socio_conclusion: { como: 'asi' } };
  await llega({ marcha: verMarcha({ marcha: asi }) });
  assert.deepEqual(await botones('#firmar-marcha'), ['Abrir el papel', 'Platicarlo']);
  // Sin saber quién firma, nadie.
  await llega({ marcha: verMarcha({ marcha: { ...marcha(), firma: null } }) }, undefined);
  // The viewer is still 'p1' here, through the default of `llega`; it is the null `firma` that
  // takes the deciding buttons away.
  assert.deepEqual(await botones('#firmar-marcha'), ['Platicarlo']);

  // La firmaba otro cuando se decidió.
  const decision = { salida: 'sustantivo', razon: 'Se ve', nombre: 'Ana Solís', persona_id: 'p9' };
  // The decision carries 'p9' while the viewer is 'p1', so the row has to name who decided.
  await llega({ auditable: verAuditable({ auditable: { ...auditable(), decision } }) });
  assert.match(await ver(`$('#firmar-auditable').textContent`), /Lo decidió Ana Solís: /);
});

test('lo que se escribe no lo quita lo que llega; si lo que se leyó cambió, no se manda', async () => {
  await llega();
  await picar('#firmar-marcha', 'Me aparto');
  // Eleven characters, counting the space, are too few: the refusal quotes them back, and typing
  // again clears the message.
  await escribir('once letras');
  await picar('#firmar-marcha', 'Apartarme');
  assert.equal(
    await falla(),
    'Escribe por qué te apartas, en una línea. Con “once letras” no alcanza.',
  );
  await escribir('-La nota no lo dice');
  assert.equal(await falla(), '');
  // A different `huella` stands for content that changed after the question was opened. The redraw
  // must keep the field being typed in, yet sending must stop before the bridge, which is why
  // `pedidos` is still empty.
  const otra = verMarcha({ marcha: { ...marcha(), huella: 'otra' } });
  await llega({ marcha: otra });
  assert.equal(await ver(`$('.porque-campo').value`), '-La nota no lo dice');
  await picar('#firmar-marcha', 'Apartarme');
  assert.match(await falla(), /Cambió mientras decidías/);
  assert.equal(pedidos.length, 0);

  // Para leerla hay que cancelar: lo escrito regresa, sólo en esa auditoría.
  await picar('#firmar-marcha', 'Cancelar');
  await llega({ trabajo: '/b', marcha: otra });
  await picar('#firmar-marcha', 'Me aparto');
  assert.equal(await ver(`$('.porque-campo').value`), '');
  await llega({ marcha: otra });
  await picar('#firmar-marcha', 'Me aparto');
  assert.equal(await ver(`$('.porque-campo').value`), '-La nota no lo dice');
  // An error from the bridge leaves the question open with its text, so the same button can be
  // clicked again without retyping.
  contesta = { error: 'Lo decide sólo el socio que firma.' };
  await picar('#firmar-marcha', 'Apartarme');
  assert.equal(await falla(), 'Lo decide sólo el socio que firma.');
  contesta = { ok: true, mensaje: 'Listo.' };
  await picar('#firmar-marcha', 'Apartarme');
  await pagina.hasta(`!$('.pregunta-quita')`);
  // The refused attempt was recorded too, hence the last entry. Its `vio` is 'otra', the `huella`
  // on screen when the question was reopened, and the reason keeps its leading hyphen.
  const [, pedido] = pedidos.at(-1)!;
  assert.deepEqual(
    [pedido.trabajo, pedido.ejercicio, pedido.como, pedido.razon, pedido.vio],
    ['/a', '2026', 'aparta', '-La nota no lo dice', 'otra'],
  );
  assert.match(await ver(`$('#firmar-marcha').textContent`), /Listo: quedó con tu razón\./);
  // No se ofrece otra vez mientras llega cómo quedó.
  assert.deepEqual(await botones('#firmar-marcha'), ['Abrir el papel', 'Platicarlo']);
  await llega();
  await picar('#firmar-marcha', 'Me aparto');
  // A reason that was sent successfully no longer comes back as a draft, unlike the cancelled one
  // above.
  assert.equal(await ver(`$('.porque-campo').value`), '');
  // Cambió de idea luego luego: se lee lo último.
  await picar('#firmar-marcha', 'Cancelar');
  await picar('#firmar-marcha', 'Concluyo así');
  await picar('#firmar-marcha', 'Concluir así');
  assert.match(await ver(`$('#firmar-marcha').textContent`), /Listo: quedó con tu nombre\./);
  assert.deepEqual(await botones('#firmar-marcha'), ['Abrir el papel', 'Platicarlo']);
  // En otra auditoría nadie decidió nada.
  await llega({ trabajo: '/b' });
  assert.doesNotMatch(await ver(`$('#firmar-marcha').textContent`), /Listo:/);
});

test('si tarda en anotarse, se dice en la auditoría donde se decidió y no en la que ya se ve', async () => {
  await llega();
  await picar('#firmar-marcha', 'Concluyo así');
  // The empty function only gives the variable a starting value. A promise runs its executor at
  // once, so by the next click `anotar` is already the real resolver.
  let anotar: (quedo: Quedo) => void = () => {};
  contesta = new Promise(listo => {
    anotar = listo;
  });
  await picar('#firmar-marcha', 'Concluir así');
  const yaDice = (que: object) =>
    llega(que).then(() => ver<boolean>(`$('#firmar-marcha').textContent.includes('Listo:')`));
  const otroAno = { trabajo: '/a//2025', ejercicio: '2025' };
  await llega(otroAno);
  anotar({ ok: true, mensaje: 'Listo.' });
  await pagina.asienta();
  // The two calls run in order: first the other year, where nothing may be said, then '/a', where
  // the decision was made and the notice has to appear.
  assert.deepEqual([await yaDice(otroAno), await yaDice({})], [false, true]);
});

test('si se puede auditar se decide con su salida, y el asistente se entera de la de cada año', async () => {
  await llega();
  await picar('#firmar-auditable', 'Decidir');
  await escribir('Limita el acceso');
  await picar('#firmar-auditable', 'Guardar la decisión');
  // A written reason isn't enough without one of the three outcomes.
  assert.equal(await falla(), 'Elige una de las tres salidas.');
  contesta = { ok: true, mensaje: 'Listo.', paraElAsistente: 'Agrégalo al memo.' };
  await picar('#firmar-auditable', 'No se acepta el encargo');
  assert.match(await ver(`$('.pregunta-quita').textContent`), /Su fundamento: NIA 210/);
  await picar('#firmar-auditable', 'Guardar la decisión');
  await pagina.hasta(`!$('.pregunta-quita')`);
  assert.equal(pedidos.at(-1)![1].salida, 'no_aceptar');
  await llega({ trabajo: '/a//2025', ejercicio: '2025' });
  await picar('#firmar-auditable', 'Decidir');
  await escribir('Limita el acceso');
  await picar('#firmar-auditable', 'No se acepta el encargo');
  contesta = { ok: true, mensaje: 'Listo.', paraElAsistente: 'Agrégalo al de 2025.' };
  await picar('#firmar-auditable', 'Guardar la decisión');
  await pagina.hasta(`!$('.pregunta-quita')`);
  // The second decision was made in '/a//2025', yet both notes end up under the key of '/a'. The
  // pattern also demands their order, so the later note must be added and not overwrite the first.
  assert.match(
    await ver(`localStorage.getItem('varemo-juntas:/a')`),
    /Agrégalo al memo.*Agrégalo al de 2025/,
  );
});

test('desde una copia se manda a la compu que la lleva, con lo que se leyó', async () => {
  await llega({ trabajo: '/copia', soloVer: { ...SOLO_VER, socio: false } });
  assert.match(await ver(`$('#firmar-marcha').textContent`), /Esa compu todavía no lo entiende\./);
  assert.deepEqual(await botones('#firmar-auditable'), []);
  await llega({ trabajo: '/copia', soloVer: SOLO_VER });
  await picar('#firmar-marcha', 'Concluyo así');
  assert.match(
    await ver(`$('.pregunta-quita').textContent`),
    /Le llega a la compu de Ana, que lo anota cuando se prenda\./,
  );
  await picar('#firmar-marcha', 'Concluir así');
  await pagina.hasta(`!$('.pregunta-quita')`);
  // The call goes through 'distancia' instead of 'marcha': the choice travels in `objeto`, and the
  // `huella` that was read is wrapped inside `vio`.
  const [[que, pedido]] = pedidos as [[string, Record<string, unknown>]];
  assert.deepEqual(
    [que, pedido.tipo, pedido.objeto, pedido.vio],
    ['distancia', 'marcha_concluir', { como: 'asi' }, { huella: marcha().huella }],
  );
  // Mientras llega, su pastilla toma el lugar de los botones.
  await pagina.hasta(`$('#firmar-marcha').textContent.includes('A distancia')`);
  assert.equal(await ver(`boton('#firmar-marcha', 'Concluyo así') === undefined`), true);
  // Kept as text and evaluated afresh by each `ver`, so it reflects the page at that moment.
  const mandado = `$('#firmar-marcha').textContent.includes('Mandado:')`;
  assert.equal(await ver(mandado), true);
  // La copia ya trae lo que decidió, antes que su lista.
  const asi = { ...marcha(), socio_conclusion: { como: 'asi' } };
  await llega({
    trabajo: '/copia',
    soloVer: SOLO_VER,
    marcha: verMarcha({ marcha: asi }),
  });
  assert.equal(await ver(mandado), false);
  // Painting the older content again brings the notice back: seeing the decision in the copy hides
  // it without forgetting that it was sent.
  await llega({ trabajo: '/copia', soloVer: SOLO_VER });
  assert.equal(await ver(mandado), true);
  // Ya se supo en qué quedó: no va a aplicarse.
  const { filas } = await ver<{ filas: object[] }>('mias.misDecisiones');
  // Reuses the rows the page itself built and changes just their state, so they still match this
  // copy.
  decisiones = { filas: filas.map(una => ({ ...una, estado: 'no_aplicada' })) };
  await ver('mias.refrescarDecisiones(true)');
  await pagina.hasta(`boton('#firmar-marcha', 'Concluyo así')`);
  assert.equal(await ver(mandado), false);

  // Lo que escribió con la que no quedó regresa al decidirla otra vez.
  const aparta = { objeto: { como: 'aparta' }, escribio: 'La nota no lo dice' };
  decisiones = { filas: decisiones.filas.map(una => ({ ...una, ...aparta })) };
  await ver('mias.refrescarDecisiones(true)');
  await pagina.asienta();
  await picar('#firmar-marcha', 'Me aparto');
  assert.equal(await ver(`$('.porque-campo').value`), 'La nota no lo dice');
  // Y lo que lleva escrito, aunque al volver se vea la copia que mandó otra de sus compus.
  await escribir('La nota no dice cuánto debe');
  // The `trabajo` differs but `SOLO_VER` is the same, so company and computer match and the draft
  // carries over. Between '/a' and '/b', earlier, it didn't.
  await llega({ trabajo: '/copia-de-luis', soloVer: SOLO_VER });
  await picar('#firmar-marcha', 'Me aparto');
  assert.equal(await ver(`$('.porque-campo').value`), 'La nota no dice cuánto debe');
});

test('la que no quedó deja de decirse cuando ya se ve lo que se decidió después', async () => {
  const { empresa, compu } = SOLO_VER;
  const suya = { empresa, compu, ejercicio: '2026', tipo: 'marcha_concluir', chip: 'No se aplicó' };
  const noQuedo = { ...suya, id: '1', objeto: { como: 'asi' }, estado: 'no_aplicada' };
  const quedo = { ...suya, id: '2', objeto: { como: 'aparta' }, estado: 'aplicada' };
  const socio_conclusion = { como: 'aparta', razon: 'La nota no lo dice' };
  const seVe = verMarcha({ marcha: { ...marcha(), socio_conclusion } });
  // The same two rows in both orders. With the applied one first, the failed one is no longer
  // mentioned; with the failed one first, it is, even though the copy shows 'aparta'.
  for (const [filas, dice] of [
    [[quedo, noQuedo], false],
    [[noQuedo, quedo], true],
  ] as const) {
    decisiones = { filas: [...filas] };
    await llega({ trabajo: '/copia', soloVer: SOLO_VER, marcha: seVe });
    await ver('mias.refrescarDecisiones(true)');
    await pagina.asienta();
    assert.equal(await ver(`$('#firmar-marcha').textContent.includes('A distancia')`), dice);
    assert.deepEqual((await botones('#firmar-marcha')).slice(-2), ['Me aparto', 'Concluyo así']);
  }
});

test('desde una copia, cambiar sólo la razón de lo que ya se ve también dice que va en camino', async () => {
  const { empresa, compu } = SOLO_VER;
  const suya = { empresa, compu, ejercicio: '2026', chip: 'Por aplicar', estado: 'por_aplicar' };
  const decision = { salida: 'sustantivo', razon: 'Se ve', nombre: 'Jorge', persona_id: 'p1' };
  const socio_conclusion = { conclusion: 'No importan', nombre: 'Jorge', persona_id: 'p1' };
  const copia = {
    trabajo: '/copia',
    soloVer: SOLO_VER,
    auditable: verAuditable({ auditable: { ...auditable(), decision } }),
    incorrecciones: verIncorrecciones({
      incorrecciones: { ...incorrecciones(), socio_conclusion },
    }),
  };
  // Sets the list, paints the copy and forces a refresh, then returns the buttons of both rows
  // joined, so an empty result means neither offers anything.
  const ofrece = async (filas: object[]) => {
    decisiones = { filas };
    await llega(copia);
    await ver('mias.refrescarDecisiones(true)');
    await pagina.asienta();
    return [...(await botones('#firmar-auditable')), ...(await botones('#firmar-incorrecciones'))];
  };
  assert.deepEqual(await ofrece([]), ['Cambiar la decisión', 'Cambiar lo que concluyo']);
  // The pending 'sustantivo' equals the outcome already shown, and the other `objeto` is empty, so
  // comparing choices alone would make both look applied. The pending state must still replace the
  // buttons.
  const van = [
    { ...suya, id: '1', tipo: 'auditable', objeto: { salida: 'sustantivo' } },
    { ...suya, id: '2', tipo: 'incorrecciones_concluir', objeto: {} },
  ];
  assert.deepEqual(await ofrece(van), []);
  for (const donde of ['#firmar-auditable', '#firmar-incorrecciones'])
    assert.match(await ver(`$('${donde}').textContent`), /A distancia: por aplicar/);
});
