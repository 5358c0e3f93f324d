/*
 * Drives the quality cards in a real page whose bridge is answered from variables in this module.
 * A test paints a record with `llega`, clicks and writes through small helpers, then compares the
 * text on screen and the requests that were stored. The page is opened once and shared, so the
 * tests depend on `beforeEach` and on their own clean-up to start alike.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { DE_FUERA, SIN_DESPACHO } from '../../../cimientos/nube/comun/derechos.ts';
import { paraLaLista } from '../../../distancia/decisiones/comun/lista.ts';
import type { Decision } from '../../../distancia/decisiones/comun/registros.ts';
import { ejemploCalidad, ejemploRevisor } from '../comun/ejemplo.ts';
import { elegibles, SOCIOS_EJEMPLO } from '../comun/elegibles.ts';
import { calidadParaVer } from '../comun/ver.ts';

type Pedido = Record<string, unknown>;
type Momento = NonNullable<Parameters<typeof ejemploCalidad>[0]>;

/**
 * The page outlives each test. The variables below are read by the bridge at the moment it is
 * called, so assigning one halfway through a test changes the next answer without opening the page
 * again.
 */
let pagina: Prueba;
let socios: readonly { id: string; nombre: string }[];
let contesta: object;
let sinNube = false;
let decisiones: Decision[] = [];
const pedidos: [string, Pedido][] = [];
/**
 * Stores the request under a short name and answers with whatever `contesta` holds at that moment,
 * which is how one test can be refused first and accepted on the second try.
 */
const responde = (que: string) => (d: Pedido) => {
  pedidos.push([que, d]);
  return contesta;
};
before(async () => {
  // The second argument runs inside the page. It hangs both functions on `window` because the
  // scripts sent later through `ver` call them by their global names.
  pagina = await abrirTodo(
    {
      calidadSocios: (excluye: object) =>
        sinNube ? { error: 'La nube no contesta.' } : { lista: elegibles(socios, excluye) },
      calidadDecidir: responde('decidir'),
      calidadTerminar: responde('terminar'),
      decidirDistancia: responde('distancia'),
      misDecisiones: () => paraLaLista({ decisiones }, Date.now()),
    },
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     import { refrescarDecisiones } from './distancia/decisiones/renderer/mias.ts';
     Object.assign(window, { pintarVisor, refrescarDecisiones });`,
  );
});
after(() => pagina.cerrar());
const ver = <T>(guion: string) => pagina.ver<T>(guion);

/**
 * The computer that holds the audit is off here, so a decision taken on this copy can only wait.
 * `enLineaTexto` is the phrase the card later shows with a capital letter.
 */
const COPIA = {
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
  enLineaTexto: 'se aplica cuando se prenda la compu de Ana',
};

/**
 * Paints the panel as one person would see it. A null `momento` means an audit without quality
 * review, and a null `personaId` a viewer nobody has identified. `mas` is spread last, so it can
 * replace any field, including `calidad` and `correcciones`.
 */
async function llega(momento: Momento | null, personaId: string | null, mas: object = {}) {
  const yo = personaId && { personaId, nombre: 'Julián Ortega' };
  const calidad = momento && calidadParaVer(ejemploCalidad(momento));
  const registro = {
    trabajo: '/a',
    empresa: 'Añil',
    ejercicio: '2026',
    sinLeer: [],
    corridas: [],
    calidad,
    correcciones: { socio: [], esperaSocio: [], avisos: [], total: 0, yo, firma: null },
    ...mas,
  };
  await ver(`pintarVisor(${JSON.stringify(registro)})`);
  // The section keeps its state between paintings, so it is clicked only when folded; a blind
  // click would close it on the second call.
  await ver(`{ const b = $('#lista-calidad .plegable-boton');
    if (b.ariaExpanded !== 'true') b.click(); } null`);
  await pagina.asienta();
}
const TARJETA = '#calidad-filas .calidad-revision';
const texto = () => ver<string>(`$('${TARJETA}').textContent`);
/**
 * The child selector takes just the card's own row of buttons. Those inside an open question are
 * not counted.
 */
const botones = () =>
  ver<string[]>(
    `[...document.querySelectorAll('${TARJETA} > .bloque-botones button')].map(b => b.textContent)`,
  );
/**
 * Looks for the exact text among visible buttons. If there is none, `find` gives undefined and the
 * click throws, so a missing button fails the test at this step.
 */
const picar = async (dice: string) => {
  await ver(`[...document.querySelectorAll('${TARJETA} button')]
    .find(b => b.textContent === ${JSON.stringify(dice)} && b.checkVisibility()).click()`);
  await pagina.asienta();
};
/**
 * Assigning `value` from a script fires no event, so the input event is sent by hand for the page
 * to notice the text.
 */
const escribir = (que: string) =>
  ver(`{ const c = $('.porque-campo'); c.value = ${JSON.stringify(que)};
    c.dispatchEvent(new Event('input', { bubbles: true })); } null`);
const falla = () => ver<string>(`$('${TARJETA} .es-error')?.textContent ?? ''`);
/**
 * Saving is asynchronous: this waits until the question has left the card before the stored
 * requests are read.
 */
const cerrada = () => pagina.hasta(`!$('${TARJETA} .pregunta-quita')`);

// `sinNube` is not reset here, so the test that turns it on has to turn it off itself. Painting
// null takes away the previous record, together with any box left open on it.
beforeEach(async () => {
  pedidos.length = 0;
  decisiones = [];
  socios = SOCIOS_EJEMPLO;
  contesta = { ok: true, mensaje: 'Quedó con tu nombre.' };
  await ver('pintarVisor(null)');
});

test('a cada quien, lo suyo; ya con su fecha el informe, nada', async () => {
  const FECHADO = { calidad: calidadParaVer({ ...ejemploCalidad('en_revision'), fechado: true }) };
  // Each row gives the moment, the viewer, what the card must say and the buttons offered.
  // “Platicarlo” is added in the comparison because it is expected in every case. The last row
  // repeats an earlier one with a dated report, and its button must be gone.
  const casos = [
    ['por_decidir', 'p1', /Lo decides tú/, ['Decidir']],
    ['por_decidir', 'p7', /Lo decide Julián Ortega, el socio que firma/, []],
    ['por_decidir', null, /el informe no se fecha/, []],
    ['en_revision', 'p1', /La revisa Laura Medina/, ['Cambiar la decisión']],
    ['en_revision', 'titular', /La revisas tú/, ['Terminé la revisión']],
    ['terminada', 'p1', /la terminó el 20 de marzo de 2027.*Su conclusión/, []],
    ['no_lleva', 'p1', /Varemo la proponía: es el primer año/, ['Cambiar la decisión']],
    ['en_revision', 'titular', /La revisas tú/, [], FECHADO],
  ] as const;
  for (const [momento, quien, dice, ofrece, mas] of casos) {
    await llega(momento, quien, mas);
    assert.match(await texto(), dice);
    assert.deepEqual(await botones(), [...ofrece, 'Platicarlo'], `${momento} ${quien}`);
  }
  await llega(null, 'p1');
  assert.equal(await ver(`seVe('#lista-calidad')`), false);
});

test('los socios que la nube no dio salen solos cuando vuelve, sin cancelar', async () => {
  await llega('por_decidir', 'p1');
  sinNube = true;
  // Caps the page's timers at 200 ms so that its own retry comes soon; shorter delays are kept.
  // `alRato` puts the real timer back.
  await ver(`{ const espera = setTimeout;
    window.setTimeout = (f, ms, ...con) => espera(f, Math.min(ms, 200), ...con);
    window.alRato = () => { window.setTimeout = espera; }; } null`);
  try {
    await picar('Decidir');
    await picar('Lleva revisión');
    assert.match(await texto(), /La nube no contesta\./);
    sinNube = false;
    // Nothing is clicked between the failure and this wait, so the names can only appear through
    // the page's own retry.
    await pagina.hasta(`$('${TARJETA}').textContent.includes('Laura Medina')`);
  } finally {
    // Runs even when an assertion fails, because both the flag and the patched timer would
    // otherwise reach the following tests.
    sinNube = false;
    await ver('alRato()');
    await picar('Cancelar');
  }
});

test('sin despacho la revisa alguien de fuera, y lo que haga lo anota quien firma', async () => {
  const yo = { personaId: SIN_DESPACHO, rol: null, titular: true, sinNube: true };
  const correcciones = { socio: [], esperaSocio: [], avisos: [], total: 0, yo, firma: null };
  const socio_firma = { persona_id: SIN_DESPACHO, nombre: 'Eva Luna' };
  // Only a moment that already has a decision gets the outside reviewer put into it; the undecided
  // one has nowhere to put it.
  const suya = (momento: Momento) => {
    const dicha = { ...ejemploCalidad(momento), ...ejemploRevisor(0), socio_firma };
    const revisor = { persona_id: DE_FUERA, nombre: 'Rosa Peña' };
    return calidadParaVer(
      dicha.decision ? { ...dicha, decision: { ...dicha.decision, revisor } } : dicha,
    );
  };
  await llega(null, null, { correcciones, calidad: suya('por_decidir') });
  await picar('Decidir');
  await picar('Lleva revisión');
  await escribir('Es su primer año conmigo');
  await picar('Guardar la decisión');
  assert.equal(await falla(), 'Escribe quién la revisa.');
  // The name is written with spaces around it, and the request below must carry it trimmed. No
  // event is sent, so the field has to be read when saving.
  await ver(`{ const c = $('${TARJETA} input.campo'); c.value = ' Rosa Peña '; } null`);
  await picar('Guardar la decisión');
  await cerrada();
  assert.deepEqual([pedidos.at(-1)![1].lleva, pedidos.at(-1)![1].revisor], ['si', 'Rosa Peña']);

  await llega(null, null, { correcciones, calidad: suya('en_revision') });
  assert.match(await texto(), /enséñale aquí/);
  assert.deepEqual(await botones(), ['Ya la terminó', 'Cambiar la decisión', 'Platicarlo']);
  await picar('Ya la terminó');
  assert.match(await texto(), /¿Rosa Peña terminó la revisión de calidad\?/);
  await escribir('Vio los juicios importantes y nada le preocupa');
  await picar('Terminar la revisión');
  await cerrada();
  assert.equal(pedidos.at(-1)![0], 'terminar');
});

test('se decide con quién la revisa y por qué; sin revisión no se manda a nadie', async () => {
  await llega('por_decidir', 'p1');
  await picar('Decidir');
  await escribir('Es el primer año con ella');
  await picar('Guardar la decisión');
  // The mistakes come out one at a time and in this order: first whether there is a review, then
  // who does it, then the reason. A valid reason is already written here, so only the missing
  // choice can be to blame.
  assert.equal(await falla(), 'Elige si lleva revisión de calidad o no.');
  // Con un doble clic también queda escogida.
  await picar('Lleva revisión');
  await picar('Lleva revisión');
  assert.equal(await falla(), '');
  assert.match(await texto(), /No pueden: Julián Ortega \(firma esta auditoría\); Ramón Quiroga/);
  await picar('Guardar la decisión');
  assert.equal(await falla(), 'Elige quién la revisa.');
  await picar('Laura Medina');
  await picar('Laura Medina');
  // Spaces are collapsed before the reason is measured: 14 characters typed become the 9 of “once
  // letr”, and the message quotes that shorter form.
  await escribir('  once   letr ');
  await picar('Guardar la decisión');
  assert.equal(await falla(), 'Escribe tu razón, en una línea. Con “once letr” no alcanza.');
  await escribir('Es el primer año con ella');
  // A refusal from the program must leave the box open with its choices and reason, since the next
  // click sends the same thing again without filling anything in.
  contesta = { error: 'Lo decide sólo el socio que firma.' };
  await picar('Guardar la decisión');
  assert.equal(await falla(), 'Lo decide sólo el socio que firma.');
  contesta = { ok: true, mensaje: 'Quedó con tu nombre.' };
  await picar('Guardar la decisión');
  await cerrada();
  // The reviewer travels as an id, not as the name that was clicked, and `vio` is the fingerprint
  // of the quality that was on screen when the box was opened.
  assert.deepEqual(pedidos.at(-1), [
    'decidir',
    {
      trabajo: '/a',
      ejercicio: '2026',
      quien: '',
      vio: 'calidad-por_decidir',
      lleva: 'si',
      revisor: 'titular',
      razon: 'Es el primer año con ella',
    },
  ]);
  assert.match(await texto(), /Quedó con tu nombre\./);
  // A la siguiente persona de esta compu no se le dice.
  await llega('en_revision', 'titular');
  assert.doesNotMatch(await texto(), /Quedó con tu nombre\./);

  // Lo que ya se había decidido viene escogido, aunque ese socio ya no se ofrezca.
  socios = SOCIOS_EJEMPLO.slice(1);
  await llega('en_revision', 'p1');
  await picar('Cambiar la decisión');
  assert.match(await texto(), /Nadie del despacho puede revisarla ahora/);
  await escribir('La revisa ella, como siempre');
  await picar('Guardar la decisión');
  await cerrada();
  assert.equal(pedidos.at(-1)![1].revisor, 'titular');
  assert.deepEqual(await botones(), ['Platicarlo'], 'no se ofrece otra vez mientras llega');
  // Going through another moment and back makes the card take the decision as new, which brings
  // its button back after the previous save hid it.
  await llega('por_decidir', 'p1');
  await llega('en_revision', 'p1');
  await picar('Cambiar la decisión');
  await picar('No lleva');
  await escribir('El crédito ya se renovó');
  // Al regresar, su razón no se queda junto a lo que había decidido antes.
  await picar('Cancelar');
  await picar('Cambiar la decisión');
  // The choice was cleared by the cancel but the reason was not: the save further down succeeds
  // without writing it again.
  await picar('Guardar la decisión');
  assert.equal(await falla(), 'Elige si lleva revisión de calidad o no.');
  await picar('No lleva');
  await picar('Guardar la decisión');
  await cerrada();
  const { lleva, revisor } = pedidos.at(-1)![1];
  assert.deepEqual([lleva, revisor], ['no', null]);
});

test('la conclusión a medias de una auditoría no llega a otra; la que cambió no se manda', async () => {
  // The points are set after `calidadParaVer`, directly in the shape of the view, so that exactly
  // one is left unmarked.
  const punto = { clave: 'riesgos', titulo: 'Los riesgos', estado: 'sin_revisar', veces: 0 };
  const suya = { ...calidadParaVer(ejemploCalidad('en_revision')), puntos: [punto] };
  await llega('en_revision', 'titular', { calidad: suya });
  await picar('Terminé la revisión');
  assert.match(
    await ver(`$('${TARJETA} .pregunta-quita').textContent`),
    /Queda un punto sin marcar/,
  );
  assert.equal(await ver(`$('.porque-campo').maxLength`), 2000);
  // This text is 19 characters long and is refused, while the 36 of the next conclusion get past
  // the length check.
  await escribir('Diecinueve letras..');
  await picar('Terminar la revisión');
  assert.match(await falla(), /^Escribe tu conclusión/);
  await escribir('Revisé la materialidad y los riesgos');
  // Lo que llega mientras escribe no se lo quita.
  await llega('terminada', 'titular');
  assert.match(await ver(`$('.porque-campo').value`), /^Revisé/);
  await picar('Terminar la revisión');
  assert.match(await falla(), /^Cambió mientras decidías/);
  await llega('en_revision', 'titular', { trabajo: '/b' });
  assert.equal(await ver(`$('${TARJETA} .pregunta-quita') === null`), true);
  // Neither the short conclusion nor the outdated one may have reached the bridge.
  assert.equal(pedidos.length, 0);
});

test('desde una copia sale a la compu que la lleva, y mientras llega no se decide otra vez', async () => {
  const copia = { trabajo: '/copia', soloVer: COPIA };
  await llega('por_decidir', null, copia);
  // On a copy, a viewer who is not identified doesn't even get “Platicarlo”.
  assert.deepEqual(await botones(), []);
  await llega('por_decidir', 'p1', copia);
  assert.deepEqual(await botones(), ['Decidir']);
  await picar('Decidir');
  await picar('No lleva');
  await escribir('El crédito ya se renovó');
  // A decision sent from a copy is answered with its own receipt, not with a message. The list is
  // filled before saving because the page asks for it again right after.
  contesta = { ok: true, id: '1', decidida: '2026-11-02', quien: 'x', en_linea: false };
  const deAhora = { id: '1'.repeat(32), decidida: '2026-11-02', estado: 'por_aplicar' as const };
  decisiones = [
    {
      ...deAhora,
      tipo: 'calidad_decidir',
      objeto: { lleva: 'no' },
      empresa: COPIA.empresa,
      compu: COPIA.compu,
      ejercicio: '2026',
    },
  ];
  await picar('Guardar la decisión');
  await cerrada();
  const [que, { tipo, objeto, razon, titulo, vio }] = pedidos.at(-1)!;
  // The same card uses another channel here: the choice goes inside `objeto`, and the fingerprint
  // is wrapped in an object instead of travelling as plain text. Without a review, no reviewer is
  // included.
  assert.deepEqual(
    [que, tipo, objeto, razon, titulo, vio],
    [
      'distancia',
      'calidad_decidir',
      { lleva: 'no' },
      'El crédito ya se renovó',
      'No lleva revisión de calidad',
      { huella: 'calidad-por_decidir' },
    ],
  );
  await pagina.hasta(`$('.calidad-mandado')`);
  assert.equal(
    await ver(`$('.calidad-mandado').textContent`),
    'Mandado: Se aplica cuando se prenda la compu de Ana.',
  );
  assert.match(
    await ver(`$('${TARJETA} [aria-disabled="true"]').title`),
    /^Ya mandaste tu decisión/,
  );
  // Only the state changes; the id stays, so the page sees the same decision move on and not a
  // second one.
  decisiones = [{ ...decisiones[0]!, estado: 'por_mandar' }];
  await ver('refrescarDecisiones(true)');
  await pagina.hasta(`/^La nube no contesta/.test($('.calidad-mandado').textContent)`);

  // Allá cambió mientras tanto: lo dice junto a lo que hay que decidir otra vez.
  const resultado = { aplicada: false, clase: 'cambio' };
  decisiones = [{ ...decisiones[0]!, estado: 'no_aplicada', resultado } as Decision];
  await ver('refrescarDecisiones(true)');
  await pagina.hasta(`!$('.calidad-mandado')`);
  // The message and the button come out joined because `textContent` puts no space between
  // elements. The end of the pattern also proves that “Decidir” is offered again.
  assert.match(await texto(), /A distancia: no se aplicó: cambióDecidir$/);
});

test('lo que ya se aplicó no se ofrece otra vez mientras la copia no lo trae', async () => {
  const planeacion = { politica: true, vigente: false, cambio: false, falta: [], aprobada: null };
  const punto = { clave: 'riesgos', titulo: 'Los riesgos', estado: 'sin_revisar', veces: 0 };
  // Starts with a planning that still needs approval and three unmarked points, so the decisions
  // below have something to hide in more than one card.
  const suya = {
    ...calidadParaVer(
      ejemploCalidad('en_revision', { ...planeacion, materialidad: { global: 1 } }),
    ),
    puntos: [punto, { ...punto, clave: 'marcha' }, { ...punto, clave: 'socio' }],
  };
  const copia = { trabajo: '/copia', soloVer: COPIA, calidad: suya };
  // Uses the type as the id, so calling it twice with the same type moves one decision from
  // waiting to applied. Each call replaces the whole list.
  const van = async (estado: Decision['estado'], ...cuales: [Decision['tipo'], object][]) => {
    decisiones = cuales.map(([tipo, objeto]) => ({
      id: tipo,
      decidida: '2026-11-02',
      estado,
      tipo,
      objeto: objeto as Decision['objeto'],
      empresa: COPIA.empresa,
      compu: COPIA.compu,
      ejercicio: '2026',
    }));
    await ver('refrescarDecisiones(true)');
    await pagina.asienta();
  };
  // Looks at the whole list of cards, not just the review, so a button left behind in another card
  // is caught too.
  const ofrece = () =>
    ver<string[]>(`[...document.querySelectorAll('#calidad-filas button')]
      .filter(b => b.checkVisibility()).map(b => b.textContent)`);

  await llega('en_revision', 'titular', copia);
  const marco: [Decision['tipo'], object] = ['calidad_revisar', { punto: 'riesgos' }];
  await van('por_aplicar', marco);
  // Mientras, la copia trae otro que ya estaba marcado.
  const [riesgos, marcha, socio] = suya.puntos;
  const conUno = [riesgos, { ...marcha, estado: 'revisado', veces: 1 }, socio];
  await llega('en_revision', 'titular', { ...copia, calidad: { ...suya, puntos: conUno } });
  await van('aplicada', marco);
  await picar('Terminé la revisión');
  // Of the three points, one is covered by the applied decision and another came marked in the
  // copy. One is left, although the copy alone would still count two.
  assert.match(await texto(), /Queda un punto sin marcar/);
  await picar('Cancelar');

  await van('por_aplicar', ['calidad_terminar', {}]);
  await van('aplicada', ['calidad_terminar', {}]);
  assert.deepEqual(await ofrece(), []);

  await llega('en_revision', 'p1', copia);
  assert.ok((await ofrece()).includes('Aprobar la planeación'));
  await van('por_aplicar', ['aprobar_planeacion', {}]);
  // Mientras, con el trabajo de allá cambia otra cosa de la calidad.
  await llega('en_revision', 'p1', { ...copia, calidad: { ...suya, texto: 'Otro' } });
  // The planning's fingerprint is the same as when it was approved, so the button must stay hidden
  // even though another part of the quality changed. Only the new fingerprint, further down,
  // brings it back.
  await van('aplicada', ['aprobar_planeacion', {}]);
  assert.ok(!(await ofrece()).includes('Aprobar la planeación'));
  // Ya llegó, y allá cambió otra vez.
  const otra = { ...suya, planeacion: { ...suya.planeacion, cambio: true, huella: 'otra' } };
  await llega('en_revision', 'p1', { ...copia, calidad: otra });
  assert.ok((await ofrece()).includes('Aprobar la planeación'));

  // Si lleva revisión, y quién la revisa.
  const porDecidir = calidadParaVer(ejemploCalidad('por_decidir'));
  await llega('por_decidir', 'p1', { ...copia, calidad: porDecidir });
  assert.ok((await ofrece()).includes('Decidir'));
  await van('por_aplicar', ['calidad_decidir', { lleva: 'si', revisor: 'titular' }]);
  await van('aplicada', ['calidad_decidir', { lleva: 'si', revisor: 'titular' }]);
  assert.ok(!(await ofrece()).includes('Decidir'));

  // La copia ya lo trae, y en seguida se sabe que se aplicó: se puede marcar otra vez.
  await llega('en_revision', 'titular', copia);
  const otro: [Decision['tipo'], object] = ['calidad_revisar', { punto: 'socio' }];
  await van('por_aplicar', otro);
  const puntos = [{ ...punto, clave: 'socio', estado: 'revisado', veces: 1 }];
  await llega('en_revision', 'titular', { ...copia, calidad: { ...suya, puntos } });
  // Here the order is reversed: the copy brings the mark before the decision is known to be
  // applied. Hiding must not start then, or the point could not be marked again.
  await van('aplicada', otro);
  assert.ok((await ofrece()).includes('Lo revisé otra vez'));
});

test('a quien la revisa no se le pide aprobar sus papeles: dejaría de poder revisarla', async () => {
  const papel = { rubro: '500', nombre: 'Bancos', estado: 'listo', corrida: '1' };
  // Paints a copy with one paper ready for approval and returns the keys of the rows waiting for
  // that person. Only the viewer changes between calls, so any difference comes from who is
  // looking.
  const espera = async (personaId: string) => {
    const firma = { persona_id: 'p1', nombre: 'Julián Ortega' };
    const yo = { personaId, nombre: 'Quien la ve' };
    const correcciones = { socio: [], esperaSocio: [], avisos: [], total: 0, yo, firma };
    await llega('en_revision', personaId, {
      trabajo: '/copia',
      soloVer: COPIA,
      avance: { rubros: [], papeles: [papel] },
      correcciones: { ...correcciones, decide: { puede: false } },
    });
    return ver<string[]>(`[...$('#te-espera-filas').children].map(({ dataset }) => dataset.clave)`);
  };
  const nota = () => ver<string>(`$('#revisar-nota').textContent`);
  // The first call only paints the list so that it can be unfolded; the result that counts is
  // taken from the second.
  await espera('p1');
  await ver(`$('#lista-revisar .plegable-boton').click()`);
  assert.ok((await espera('p1')).includes('revisar'));
  assert.match(await nota(), /falta la tuya/);
  assert.ok(!(await espera('titular')).includes('revisar'));
  assert.match(await nota(), /^Ya lo hizo Varemo y pasó su revisión: lo aprueba su equipo/);
  // Tampoco se le promete al pedirlo.
  await llega('en_revision', 'titular', {
    avance: { rubros: [], papeles: [{ ...papel, estado: 'por_calificar' }] },
  });
  // Builds the question the button would ask, without sending it, and reads its text.
  const pregunta = `$('[data-clave="calificar"] button').armarPregunta().q.texto`;
  assert.match(await ver(pregunta), /lo aprueba el encargado o el socio\.$/);
});

test('una junta que se guarda se ve anotada aunque la otra se siga escribiendo', async () => {
  const con = (como: 'toca' | 'una') => {
    // The fourth argument sets the meetings: `toca` leaves them to be held and `una` brings one
    // already recorded. The reviewer's fields are spread last so that they win.
    const suya = { ...ejemploCalidad('por_decidir'), ...ejemploRevisor(0, 'falta', 1, como) };
    return { calidad: calidadParaVer(suya as ReturnType<typeof ejemploCalidad>) };
  };
  const botonesDe = `[...document.querySelectorAll('#calidad-filas button')]
    .filter(b => /junta|minuta/.test(b.textContent) && b.checkVisibility())`;
  await llega('por_decidir', 'p1', con('toca'));
  // Opens the second meeting's box, so the first is the one that can change while this text is
  // still unfinished.
  await ver(`${botonesDe}[1].click()`);
  await pagina.asienta();
  await escribir('A medias');
  await llega('por_decidir', 'p1', con('una'));
  // Both are read in one script: the first card must already offer to change its minutes, and the
  // text in the other must be untouched.
  assert.deepEqual(await ver(`[${botonesDe}[0].textContent, $('.porque-campo').value]`), [
    'Cambiar la minuta',
    'A medias',
  ]);
});
