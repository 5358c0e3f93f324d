/*
 * Drives the copy sheet of an audit in one real page and checks what can be decided from it, what
 * gets sent, and how each decision's state is shown afterwards. The handlers given to the page
 * answer from module variables: a test changes decisiones or contesta, repaints with copia or
 * calls refrescarDecisiones(true), presses visible buttons, and then reads the DOM or the captured
 * requests. The page is opened once and shared, so tests run against whatever sheets, drafts and
 * storage earlier ones left; beforeEach resets just the decision list, the canned answer and the
 * captured requests.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { leerRespuestas, pendientesDelEjercicio } from '../../../dudas/pendientes/comun/leer.ts';
import { esperaDeOtras } from '../../mirar/comun/otras.ts';
import { paraLaLista } from '../comun/lista.ts';
import type { Decidido, Decision, PedidoDeDecidir } from '../comun/registros.ts';

const EMPRESA = 'e'.repeat(32);
/**
 * The copy on screen belongs to this compu. Tests build ids of the same length from 'd' or 'f'
 * when they need a decision or a note that comes from a different one.
 */
const COMPU = 'c'.repeat(32);
const NOTA = { id: '/n', titulo: 'N', conTitulo: false, ubicacion: '', texto: 'x', citas: [] };
let pagina: Prueba;
/**
 * The handler reads this variable at call time, so a test may reassign the array or mutate it in
 * place. The page doesn't notice until it asks again, which is why most changes are followed by
 * refrescarDecisiones(true).
 */
let decisiones: Decision[];
/**
 * What the next sends get back. Null means the default accepted answer in decidirDistancia; an
 * object stays in force for repeated sends until a test sets it back to null.
 */
let contesta: Decidido | null;
const mandadas: PedidoDeDecidir[] = [];
/**
 * Not emptied between tests, so read it from the end with at(-1).
 */
const notas: object[] = [];
/**
 * llegan holds the resolver of the last list request, so a test decides when the list arrives.
 * abiertas adds up over the whole run and isn't reset, so expected values depend on the order of
 * the steps.
 */
const vistas: { llegan?: (tabla: object) => void; abiertas: number } = { abiertas: 0 };

before(async () => {
  // The first argument answers the page's calls; the second is a script run in the page that hangs
  // on window the functions the tests call by name. boton wants an exact label and a visible
  // button, since a hidden sheet may hold one with the same text.
  pagina = await abrirTodo(
    {
      misDecisiones: () => paraLaLista({ decisiones }, Date.now()),
      cerrarVista: () => true,
      abrirNota(pedido: object) {
        notas.push(pedido);
        return { nota: NOTA };
      },
      vistas: () =>
        new Promise(listo => {
          vistas.llegan = listo;
        }),
      abrirVista: () => {
        vistas.abiertas += 1;
        return null;
      },
      decidirDistancia(d: PedidoDeDecidir) {
        // Recorded before the answer is chosen, so a rejected send is captured too. After a
        // failure and a retry, at(-1) is the retry and slice(-2) gives both.
        mandadas.push(d);
        return (
          contesta ?? { ok: true, id: '1', decidida: '2026-11-02', quien: 'x', en_linea: false }
        );
      },
    },
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     import { salirDelDespacho } from './distancia/copias/renderer/abrir.ts';
     import { refrescarDecisiones } from './distancia/decisiones/renderer/mias.ts';
     Object.assign(window, { llega: pintarVisor, refrescarDecisiones, salirDelDespacho });
     window.boton = (donde, texto) =>
       [...document.querySelectorAll(donde + ' button')]
         .find(b => b.textContent === texto && b.checkVisibility());`,
  );
});
after(() => pagina.cerrar());

const ver = <T>(guion: string) => pagina.ver<T>(guion);
/**
 * Also works as an assertion: when no visible button has that exact label, boton gives undefined
 * and click() throws inside the page. JSON.stringify quotes the arguments, so selectors containing
 * double quotes survive the trip into the script.
 */
const pica = async (donde: string, texto: string) => {
  await ver(`boton(${JSON.stringify(donde)}, ${JSON.stringify(texto)}).click()`);
  await pagina.asienta();
};
/**
 * Labels of the visible buttons, in document order. The selector is pasted between single quotes,
 * so it must not contain one.
 */
const botones = (donde: string) =>
  ver<string[]>(
    `[...document.querySelectorAll('${donde} button')].filter(b => b.checkVisibility()).map(b => b.textContent)`,
  );

/**
 * One recommended materiality and one open question, P4. Their dates matter: an applied decision
 * is compared with 2026-11-05, so one from 2026-11-06 still stands and one from 2026-11-02 has
 * been overtaken.
 */
const PENDIENTES = {
  materialidades_recomendadas: {
    2026: { global: 3_900_000, ejecucion: 2_900_000, trivial: 195_000, fecha: '2026-11-05' },
  },
  pendientes: [
    {
      // Lo que se contestó hasta entonces ya se aplicó, y pregunta otra cosa.
      atendida_hasta: '2026-11-05',
      id: 'P4',
      estado: 'abierta',
      ejercicio: '2026',
      titulo: '¿Se provisiona?',
      recomendacion: 'Provisionarlo.',
      para: 'encargado',
      rubro: '500',
    },
  ],
};

/**
 * Paints a copy. mas overrides fields of soloVer, that is, who is looking and from which compu;
 * panel overrides top-level fields of the record. Both spreads are shallow, so passing avance or
 * pendientes replaces the whole object and the caller must supply all the keys it needs. With no
 * arguments the reader is the socio, may decide, and the owning compu is offline.
 */
async function copia(mas: object = {}, panel: object = {}): Promise<void> {
  const soloVer = {
    empresa: EMPRESA,
    compu: COMPU,
    carpeta: '/c',
    quien: 'la compu de Ana',
    junta: false,
    decide: true,
    papel: 'socio',
    platica: true,
    platicaNota: '',
    enLinea: false,
    enLineaTexto: 'se aplica cuando se prenda la compu de Ana',
    notas: [],
    indice: [],
    compus: [],
    texto: '',
    ...mas,
  };
  // The fixture goes through the same reader the program uses, so the page gets pendientes in
  // their real shape rather than one written by hand.
  const pendientes = pendientesDelEjercicio(PENDIENTES, '2026', leerRespuestas(''), null);
  const avance = { rubros: [], papeles: [] };
  const visitas = {
    estado: 'recomendada',
    texto: 'De enero a octubre.',
    general: null,
    lista: [],
    puedeAbrirFinal: false,
  };
  const registro = {
    trabajo: '/c',
    empresa: 'Añil',
    ejercicio: '2026',
    sinLeer: [],
    corridas: [],
    avance,
    pendientes,
    visitas,
    aDistancia: [],
    soloVer,
    ...panel,
  };
  await ver(`llega(${JSON.stringify(registro)})`);
  // Buttons inside a folded section aren't visible and boton wouldn't find them. The click is
  // skipped when the section is already open, because a second click on a repainted page would
  // fold it.
  for (const seccion of ['#lista-pendientes', '#lista-visitas'])
    await ver(`$('${seccion} .plegable-boton').ariaExpanded === 'true' ||
      $('${seccion} .plegable-boton').click()`);
}

beforeEach(async () => {
  decisiones = [];
  contesta = null;
  mandadas.length = 0;
  // Without this the page would keep the decisions fetched during the previous test, even though
  // the array here is already empty.
  await ver('refrescarDecisiones(true)');
});

test('un pendiente de la copia se acepta como se leyó, y en lugar de su botón dice cómo va', async () => {
  await copia();
  const P4 = '[data-pendiente="P4"]';
  // slice(1) drops the row's first button, the one that opens the sheet of the pendiente; what
  // remains are the actions offered.
  assert.deepEqual((await botones(P4)).slice(1), ['Así', 'Platicarlo']);
  // The rejection leaves “Mandarlo” in place, so the same confirmation can be pressed again
  // further down without going through “Así”.
  contesta = { error: 'El asistente cambió lo que recomienda.', otra_version: true };
  await pica(P4, 'Así');
  await pica(P4, 'Mandarlo');
  assert.match(await ver(`$('${P4} .es-error').textContent`), /cambió lo que recomienda/);
  contesta = null;
  const { id, ...deAhora } = { id: '1', decidida: '2026-11-02', estado: 'por_aplicar' as const };
  // Filled before the click because the test asks for no refresh after it: the row can only say
  // “por aplicar” if the page fetches the list by itself once the send is accepted.
  decisiones = [
    {
      id,
      ...deAhora,
      tipo: 'asi_pendiente',
      objeto: { pendiente: 'P4' },
      empresa: EMPRESA,
      compu: COMPU,
      ejercicio: '2026',
    },
  ];
  await pica(P4, 'Mandarlo');
  await pagina.hasta(`/A distancia: por aplicar/.test($('${P4}').textContent)`);
  assert.deepEqual((await botones(P4)).slice(1), ['Platicarlo']);
  const { tipo, vio } = mandadas.at(-1)!;
  // vio carries the recommendation as it was read, which lets the receiving side tell whether it
  // has changed since.
  assert.deepEqual([tipo, vio], ['asi_pendiente', { recomendacion: 'Provisionarlo.' }]);

  // Lo que se le escribe a su asistente no se pierde si no salió.
  await pica(P4, 'Platicarlo');
  const caja = '#platica-distancia-texto';
  // Assigning value from a script fires no input event, so it is dispatched by hand for whatever
  // listens to typing.
  await ver(
    `$('${caja}').value = '¿Y si no paga?'; $('${caja}').dispatchEvent(new Event('input'))`,
  );
  contesta = { error: 'La nube no la aceptó.' };
  await pica('#pendiente', 'Mandar');
  assert.equal(await ver(`$('#pendiente-mensaje').textContent`), 'La nube no la aceptó.');
  assert.equal(await ver(`$('${caja}').value`), '¿Y si no paga?');
  contesta = null;
  // Copies the first decision so that pendiente, empresa, compu and ejercicio still match P4; the
  // id '2' is what later ties the written message to this decision.
  decisiones.push({ ...decisiones[0]!, id: '2', tipo: 'platica_pendiente' });
  await pica('#pendiente', 'Mandar');
  assert.match(
    await ver(`$('#pendiente-mensaje').textContent`),
    /^Mandado: le llega al asistente.*cuando se prenda/,
  );
  assert.equal((mandadas.at(-1) as { texto?: string }).texto, '¿Y si no paga?');
  // La copia no lo trae hasta que se vuelva a subir: si no se dijera, lo escribiría otra vez.
  for (const donde of [P4, '#pendiente-chips'])
    await pagina.hasta(`/Le escribiste a su asistente: lo lee al/.test($('${donde}').textContent)`);
  // Sin red todavía no le llega a nadie.
  await pica('#pendiente', 'Platicarlo');
  await ver(`$('${caja}').value = '¿Y entonces?'`);
  const sinRed = { id: '2', decidida: '2026-11-02', quien: 'x', en_linea: false, sin_red: true };
  // Still ok: true, so it isn't an error, but sin_red changes the message from “Mandado” to one
  // saying the cloud doesn't answer.
  contesta = { ok: true, ...sinRed };
  await pica('#pendiente', 'Mandar');
  assert.match(await ver(`$('#pendiente-mensaje').textContent`), /^La nube no contesta: queda por/);
  contesta = null;
  await ver(`$('#pendiente-cerrar').click()`);

  // Cuando la copia ya lo trae, su renglón dice si le contestó; lo de otra vez no es la respuesta de ésta.
  decisiones.at(-1)!.estado = 'aplicada';
  await ver('refrescarDecisiones(true)');
  const escrito = { quien: 'Rosa', fecha: '2026-11-02', texto: '¿Y si no paga?', delEquipo: false };
  // Gives each open pendiente a single written message whose decision field names the decision it
  // came from. That id is what separates the reply to this message from the reply to an earlier
  // one.
  const abiertas = (respuesta: object | null, decision: string) =>
    pendientesDelEjercicio(PENDIENTES, '2026', leerRespuestas(''), null)!.abiertas.map(p => ({
      ...p,
      escritos: [{ ...escrito, decision, respuesta }],
    }));
  const correcciones = { yo: { nombre: 'Rosa' }, decide: { puede: true }, esperaSocio: [] };
  const contestado = { texto: 'Se provisiona', fecha: '2026-11-02' };
  // '0' matches no decision in the list, so its reply must not count and the row keeps waiting for
  // '2'. With '2', a null reply still waits and a filled one is announced.
  for (const [respuesta, decision, dice] of [
    [contestado, '0', /Le escribiste a su asistente: espera su respuesta/],
    [null, '2', /Espera su respuesta/],
    [contestado, '2', /Te contestó el asistente/],
  ] as const) {
    const pendientes = { abiertas: abiertas(respuesta, decision), cerradas: [] };
    await copia({}, { correcciones, pendientes });
    assert.match(await ver(`$('${P4}').textContent`), dice);
  }

  // Quien se queda en la hoja ve su respuesta al llegar, y deja de leer que va en camino.
  const llega = (respuesta: object | null) =>
    copia({}, { correcciones, pendientes: { abiertas: abiertas(respuesta, '2'), cerradas: [] } });
  await llega(null);
  await pica(P4, 'Platicarlo');
  await ver(`$('${caja}').value = '¿Y si no paga?'`);
  await pica('#pendiente', 'Mandar');
  assert.match(await ver(`$('#pendiente-mensaje').textContent`), /^Mandado: /);
  // The 15-character phrase repeated 400 times makes 6,000 characters, enough to overflow the
  // sheet; with a short reply scrollTop would stay at 0 and the next check would prove nothing.
  await llega({ ...contestado, texto: 'Se provisiona. '.repeat(400) });
  assert.equal(await ver(`$('#pendiente-mensaje').textContent`), '');
  assert.ok(await ver(`$('#pendiente-cuerpo').scrollTop > 0`), 'su respuesta queda a la vista');
  await ver(`$('#pendiente-cerrar').click()`);
});

test('el periodo y la materialidad los fija el socio; quien la lleva como encargado lee quién los decide', async () => {
  await copia();
  assert.match(await ver(`$('#aviso-visita-nota').textContent`), /“Así” lo fija, a distancia/);
  await pica('#visita-fijar', 'Así');
  await pica('#visita-fijar', 'Mandarlo');
  assert.equal(mandadas.at(-1)!.tipo, 'asi_periodo');
  await ver(`$('#aviso-materialidad .aviso-cabeza').click()`);
  await pica('#aviso-materialidad', 'Así');
  // Su copia se pone al día mientras se lee: allá se sabe cuál se leyó. Ya que se le dijo, acepta la de ahora.
  const { recomendada, ...demas } = pendientesDelEjercicio(
    PENDIENTES,
    '2026',
    leerRespuestas(''),
    null,
  )!;
  // The copy is repainted between “Así” and “Mandarlo”, moving the recommendation's date from
  // 2026-11-05 to 2026-11-06 while the confirmation is open.
  await copia(
    {},
    { pendientes: { ...demas, recomendada: { ...recomendada, cuando: '2026-11-06' } } },
  );
  contesta = { error: 'El asistente cambió lo que recomienda.', otra_version: true };
  await pica('#aviso-materialidad', 'Mandarlo');
  contesta = null;
  await pica('#aviso-materialidad', 'Mandarlo');
  // The first send must carry 2026-11-05, the date on screen when “Así” was pressed, although the
  // page already had the newer one. Only after the rejection does the second send carry
  // 2026-11-06.
  assert.deepEqual(
    mandadas.slice(-2).map(({ tipo, vio }) => [tipo, vio]),
    ['2026-11-05', '2026-11-06'].map(fecha => ['asi_materialidad', { fecha }]),
  );
  await copia({ papel: 'encargado' });
  assert.deepEqual(await botones('#visita-fijar'), []);
  assert.match(await ver(`$('#aviso-materialidad-nota').textContent`), /La decide el socio/);
  // With decide false the row keeps its opening button and nothing else; the sheet still opens,
  // and its footer explains that this is a copy for reviewing.
  await copia({ decide: false, papel: null });
  assert.deepEqual((await botones('[data-pendiente="P4"]')).slice(1), []);
  await ver(`$('[data-pendiente="P4"] button').click()`);
  assert.match(await ver(`$('#pendiente .hoja-pie').innerText`), /^Es una copia para revisar: se/);
  await ver(`$('#pendiente-cerrar').click()`);
});

test('el periodo y la materialidad también cuentan en lo que espera su “Así”, y su botón lleva a ellos', async () => {
  const espera = `$('#te-espera-filas [data-clave="pendientes"]')`;
  const ya = (tipo: 'asi_pendiente' | 'asi_periodo'): Decision => ({
    id: tipo,
    tipo,
    objeto: tipo === 'asi_pendiente' ? { pendiente: 'P4' } : {},
    empresa: EMPRESA,
    compu: COMPU,
    ejercicio: '2026',
    decidida: '2026-11-06',
    estado: 'por_aplicar',
  });
  await copia();
  // Three are P4, the period and the materiality. textContent joins neighbouring elements without
  // a space, hence “3El”.
  assert.match(await ver(`${espera}.textContent`), /· 3El .* Entre ellos, el periodo de la aud/);
  // Decisions pile up through the loop: with P4 decided 2 remain and the button focuses the
  // period; with the period decided as well 1 remains and it focuses the materiality.
  for (const [tipo, quedan, lleva] of [
    ['asi_pendiente', 2, 'visita-asi'],
    ['asi_periodo', 1, 'materialidad-asi'],
  ] as const) {
    decisiones.push(ya(tipo));
    await ver('refrescarDecisiones(true)');
    await pagina.hasta(`${espera}.textContent.includes('· ${quedan}El')`);
    await ver(`${espera}.querySelector('button').click()`);
    assert.equal(await ver('document.activeElement.id'), lleva);
  }
  // Los fija el socio; y sin encargo, nadie.
  decisiones = [];
  await ver('refrescarDecisiones(true)');
  const sinEncargo = { pedidoAlCliente: { correo: { total: 0 }, sinEncargo: true } };
  // In both cases just P4 is left to count, so the total falls from 3 to 1 and the period offers
  // no button.
  for (const [como, panel] of [
    [{ papel: 'encargado' }, {}],
    [{}, sinEncargo],
  ] as const) {
    await copia(como, panel);
    assert.match(await ver(`${espera}.textContent`), /· 1El/);
    assert.deepEqual(await botones('#visita-fijar'), []);
  }
});

test('“con tu respuesta” sólo lo lee quien la puede dar desde la copia', async () => {
  const suyos = pendientesDelEjercicio(PENDIENTES, '2026', leerRespuestas(''), null)!.abiertas;
  const abiertas = suyos.map(p => ({ ...p, corrige: ['Bancos'] }));
  for (const [como, dice] of [
    [{}, /Con tu respuesta se corrige/],
    [{ decide: false, papel: null }, /Con la respuesta se corrige/],
  ] as const) {
    await copia(como, { pendientes: { abiertas, cerradas: [] } });
    assert.match(await ver(`$('[data-pendiente="P4"]').textContent`), dice);
  }
});

test('la nota de revisión de un pendiente se lee de la copia, si la trae', async () => {
  const suyos = pendientesDelEjercicio(PENDIENTES, '2026', leerRespuestas(''), null)!.abiertas;
  const abiertas = suyos.map(p => ({ ...p, papel: 'Bancos' }));
  const bancos = { rubro: '500', nombre: 'Bancos', estado: 'listo', corrida: 'c1' };
  const panel = {
    pendientes: { abiertas, cerradas: [] },
    avance: { rubros: [], papeles: [bancos] },
  };
  const una = (archivo: string, nota: string | null, compu = COMPU) => ({
    id: archivo,
    archivo,
    rubro: '500',
    papel: 'Bancos',
    huella: 'h',
    nota,
    fuentes: [],
    compu,
    carpeta: '/c',
  });
  const libro = una('Bancos (AGENTE).xlsx', null);
  // Same rubro, papel and file name as the right note, but from another compu, and placed ahead of
  // it in the index. A lookup that ignored compu would offer this one.
  const deOtra = una('REVISION_Bancos.md', 'entregas/de otra.md', 'd'.repeat(32));
  const suya = una('REVISION_Bancos.md', 'entregas/REVISION_Bancos.md');
  // The workbook has a null nota and the other note isn't from this compu, so the first case
  // offers no button. Adding suya is what makes “Bancos” appear.
  for (const [indice, notaDelPapel] of [
    [[libro, deOtra], []],
    [[libro, deOtra, suya], ['Bancos']],
  ] as const) {
    await copia({ indice }, panel);
    await ver(`$('[data-pendiente="P4"] button').click()`);
    assert.match(await ver(`$('#pendiente-detalle').innerText`), /Provisionarlo/);
    assert.deepEqual(await botones('#pendiente-detalle'), notaDelPapel);
  }
  await pica('#pendiente-detalle', 'Bancos');
  assert.deepEqual(notas.at(-1), { trabajo: '/c', ruta: suya.nota });
  for (const hoja of ['nota', 'pendiente']) await ver(`$('#${hoja}-cerrar').click()`);
});

test('lo que recomienda después de lo que ya se aplicó se vuelve a decidir', async () => {
  const ya = (decidida: string): Decision[] =>
    (['asi_pendiente', 'asi_materialidad'] as const).map(tipo => ({
      id: tipo,
      tipo,
      objeto: tipo === 'asi_pendiente' ? { pendiente: 'P4' } : {},
      empresa: EMPRESA,
      compu: COMPU,
      ejercicio: '2026',
      estado: 'aplicada',
      decidida,
    }));
  // Tells whether “Así” is offered again, first for the pendiente and then for the materiality;
  // Promise.all keeps that order. The list is refreshed before painting, and the materiality
  // notice is opened only if folded, since copia doesn't open it.
  const ofrece = async (decidida: string) => {
    decisiones = ya(decidida);
    await ver('refrescarDecisiones(true)');
    await copia();
    await ver(`$('#aviso-materialidad .aviso-cabeza[aria-expanded="false"]')?.click()`);
    const donde = ['[data-pendiente="P4"]', '#aviso-materialidad'];
    return Promise.all(donde.map(async una => (await botones(una)).includes('Así')));
  };
  assert.deepEqual(await ofrece('2026-11-06'), [false, false]);
  assert.deepEqual(await ofrece('2026-11-02'), [true, true]);

  // Si después lo contestó otra persona, la suya ya no es la que cuenta.
  await ofrece('2026-11-06');
  const suyos = pendientesDelEjercicio(PENDIENTES, '2026', leerRespuestas(''), null)!.abiertas;
  // The reader is Rosa. An answer signed by her leaves her applied decision showing, while a later
  // one by Ana replaces it. Passing quien to the assertion names the failing case.
  for (const [quien, sigue] of [
    ['Rosa', true],
    ['Ana', false],
  ] as const) {
    const contestada = { quien, fecha: '2026-11-07', texto: 'No', eleccion: '', aplicada: false };
    const pendientes = { abiertas: suyos.map(p => ({ ...p, contestada })), cerradas: [] };
    await copia({}, { correcciones: { yo: { nombre: 'Rosa' }, esperaSocio: [] }, pendientes });
    const dice = await ver<string>(`$('[data-pendiente="P4"]').textContent`);
    assert.equal(dice.includes('A distancia: aplicada'), sigue, quien);
  }
});

test('lo que decidió y no quedó se dice al volver a su copia, con cómo verlo otra vez', async () => {
  const una = (id: string, compu = COMPU): Decision => ({
    id,
    tipo: 'asi_pendiente',
    objeto: { pendiente: id },
    titulo: `El ${id}`,
    empresa: EMPRESA,
    compu,
    ejercicio: '2026',
    estado: 'vencida',
    decidida: '2026-11-02',
  });
  const mientras = { horas: 80, partes: [], espera: [], gasto: null };
  // P5 belongs to another compu, so of two expired decisions one is counted for this copy.
  decisiones = [una('P4'), una('P5', 'd'.repeat(32))];
  await ver('refrescarDecisiones(true)');
  await copia({}, { mientras });
  const dice = () => ver<string>(`$('#mientras-filas .con-tono.rojo')?.textContent ?? ''`);
  assert.equal(
    await dice(),
    '1 de lo que decidiste no se aplicó: vuelve a decidirloEl P4Velo otra vez',
  );
  // Lo que otro ya resolvió no se vuelve a decidir.
  const aprobar = { tipo: 'aprobar' as const, objeto: { rubro: '500', papel: 'Bancos' } };
  // P6 isn't among the copy's open pendientes and so isn't counted. Bancos counts while its papel
  // is 'listo' but not once it is 'revisado': that gives P4 alone, 1, and then P4 plus Bancos, 2.
  decisiones = [una('P4'), una('P6'), { ...una('Bancos'), ...aprobar }];
  const avance = (estado: string) => ({
    rubros: [],
    papeles: [{ rubro: '500', nombre: 'Bancos', estado }],
  });
  await ver('refrescarDecisiones(true)');
  await copia({}, { mientras, avance: avance('revisado') });
  assert.match(await dice(), /^1 de lo que decidiste/);
  await copia({}, { mientras, avance: avance('listo') });
  assert.match(await dice(), /^2 de lo que decidiste no se aplicaron: .*Verlas$/);

  // Quien se va a otro lado mientras llega la lista no regresa a la copia.
  decisiones = [una('P4')];
  await ver('refrescarDecisiones(true)');
  await copia({}, { mientras });
  // The case that leaves must go first because vistas.abiertas accumulates: it stays at 0 when the
  // list arrives too late, and rises to 1 for the reader who stayed.
  for (const [seVa, abiertas] of [
    [true, 0],
    [false, 1],
  ] as const) {
    await pica('#mientras-filas', 'Velo otra vez');
    if (seVa) await ver('salirDelDespacho()');
    vistas.llegan?.({
      estado: 'ok',
      filas: [
        { empresa: EMPRESA, ejercicio: '2026', clave: 'x', compus: [], avance: [], espera: [] },
      ],
      sin: [],
    });
    await pagina.asienta();
    assert.equal(vistas.abiertas, abiertas);
    await copia({}, { mientras });
  }
});

test('la nota que cambió mientras se veía su copia se revisa como está hoy', async () => {
  const papel = { rubro: '500', nombre: 'Bancos', estado: 'listo', corrida: 'c1' };
  const avance = { rubros: [{ clave: '500', nombre: 'Bancos' }], papeles: [papel] };
  const nota = { id: 'n1', compu: COMPU, rubro: '500', papel: 'Bancos', nota: 'bancos.md' };
  const con = (huella: string) =>
    copia(
      { indice: [{ ...nota, archivo: 'Bancos.md', huella, fuentes: [] }] },
      {
        avance,
        correcciones: { yo: { nombre: 'Rosa' }, decide: { puede: true }, esperaSocio: [] },
      },
    );
  await con('v1');
  await ver(`$('#lista-revisar .plegable-boton').click()`);
  await pagina.hasta(`boton('#revisar-filas', 'Revisar')`);
  // Only huella changes, with the review list already open. Reading the note must then be
  // remembered under v2, and the review sheet must recognise it as opened.
  await con('v2');
  await pica('#revisar-filas', 'Leer');
  await ver(`$('#nota-cerrar').click()`);
  await pica('#revisar-filas', 'Revisar');
  assert.ok(await ver(`JSON.stringify(localStorage).includes('d:n1:v2')`));
  assert.equal(await ver(`$('#aprobar .fuente-abierta')?.title`), 'Ya la abriste desde aquí');
});

test('lo que se escribió y no se mandó sigue ahí cuando la auditoría pasa a otra compu', async () => {
  const papel = { rubro: '500', nombre: 'Caja', estado: 'listo', corrida: 'c1' };
  const avance = { rubros: [{ clave: '500', nombre: 'Bancos' }], papeles: [papel] };
  const correcciones = { yo: { nombre: 'Rosa' }, decide: { puede: true }, esperaSocio: [] };
  // The first name is the compu that now has the audit and is marked actual; a further name is
  // listed under COMPU. trabajo changes with the compu, so a draft can't be found again by that
  // path alone.
  const de = (compu: string, quien: string, ...otras: string[]) =>
    copia(
      {
        compu,
        quien,
        compus: [quien, ...otras].map((una, i) => ({
          compu: i ? COMPU : compu,
          quien: una,
          enLinea: false,
          actual: !i,
        })),
        indice: [
          {
            id: 'n2',
            compu,
            rubro: '500',
            papel: 'Caja',
            archivo: 'Caja.md',
            nota: 'caja.md',
            huella: 'v1',
            fuentes: [],
          },
        ],
      },
      { trabajo: `/vistas/${compu}`, avance, correcciones },
    );
  const aAna = ['Falta enero', '¿Y si no paga?'];
  // Goes through the review note and the message to the assistant, returning what each box held on
  // opening. The value is read before pone is written, and the sheet is closed without sending, so
  // the text remains as a draft.
  async function escrito(pone?: readonly string[]): Promise<string[]> {
    const hay: string[] = [];
    await ver(`$('#lista-revisar .plegable-boton').ariaExpanded === 'true' ||
      $('#lista-revisar .plegable-boton').click()`);
    for (const [i, caja] of ['#aprobar-nota', '#platica-distancia-texto'].entries()) {
      const deUnPapel = caja === '#aprobar-nota';
      await pagina.hasta(`boton('#revisar-filas', 'Revisar')`);
      await (deUnPapel
        ? pica('#revisar-filas', 'Revisar')
        : pica('[data-pendiente="P4"]', 'Platicarlo'));
      hay.push(await ver(`$('${caja}').value`));
      if (pone)
        await ver(
          `$('${caja}').value = '${pone[i]}'; $('${caja}').dispatchEvent(new Event('input'))`,
        );
      await ver(`$('${deUnPapel ? '#aprobar-cerrar' : '#pendiente-cerrar'}').click()`);
    }
    return hay;
  }
  await de(COMPU, 'la compu de Ana');
  await escrito(aAna);
  // Mientras las dos la llevan, lo de una no es de la otra.
  await de('f'.repeat(32), 'la compu de Luis', 'la compu de Ana');
  const aLuis = ['Falta marzo', '¿Y si paga?'];
  assert.deepEqual(await escrito(aLuis), ['', '']);
  await de('f'.repeat(32), 'la compu de Luis');
  // Returns Luis's drafts and blanks them in the same pass. With his gone and Ana's compu no
  // longer listed, the next call finds what was written for hers.
  assert.deepEqual(await escrito(['', '']), aLuis);
  assert.deepEqual(await escrito(), aAna);
});

test('lo que ya se decidió desde la copia no se cuenta como si faltara', async () => {
  const papeles = ['Bancos', 'Caja'].map(nombre => ({
    rubro: '500',
    nombre,
    estado: 'listo',
    corrida: `c-${nombre}`,
  }));
  const de = { empresa: EMPRESA, compu: COMPU, ejercicio: '2026', decidida: '2026-11-07' };
  const ya = { ...de, estado: 'por_aplicar' as const };
  const aprobar = ({ nombre: papel }: { nombre: string }): Decision => ({
    ...ya,
    id: papel,
    tipo: 'aprobar',
    objeto: { rubro: '500', papel },
  });
  const asi: Decision = { ...ya, id: 'P4', tipo: 'asi_pendiente', objeto: { pendiente: 'P4' } };
  // Returns the small print beside the two counters, revisar first and pendientes second, with
  // null where there is none.
  const cuenta = async (unas: Decision[]) => {
    decisiones = unas;
    await ver('refrescarDecisiones(true)');
    await pagina.asienta();
    return ver(`['revisar', 'pendientes'].map(cual =>
      $('#cuenta-' + cual).parentElement.querySelector('.cuenta-detalle')?.textContent ?? null)`);
  };
  const correcciones = { yo: { nombre: 'Rosa' }, decide: { puede: true }, esperaSocio: [] };
  await copia({}, { avance: { rubros: [], papeles }, correcciones });
  assert.deepEqual(await cuenta([]), [null, null]);
  assert.deepEqual(await cuenta([aprobar(papeles[0]!)]), ['1 ya decidido', null]);
  // Al que nadie ha firmado le pidió un cambio: va en camino, le llegó al encargado, y él ya lo atendió.
  const cambio = { ...aprobar(papeles[0]!), tipo: 'cambio_papel' as const };
  const leLlego = { ...cambio, estado: 'aplicada' as const };
  const suyo = { ...PENDIENTES.pendientes[0], id: 'P9', papel: 'Bancos', pide_cambio: 'sin firma' };
  // Two papeles are ready. A change on its way takes Bancos out, leaving 1; once applied it stays
  // out while P9, the open request for that change, exists. With P9 gone Bancos needs review
  // again, and the count returns to 2.
  for (const [una, pendientes, faltan] of [
    [cambio, [], 1],
    [leLlego, [suyo], 1],
    [leLlego, [], 2],
  ] as const) {
    const abiertos = pendientesDelEjercicio({ pendientes }, '2026', leerRespuestas(''), null);
    await copia({}, { avance: { rubros: [], papeles }, correcciones, pendientes: abiertos });
    assert.deepEqual(await cuenta([una]), [faltan === 1 ? '1 ya decidido' : null, null]);
    const espera = `$('#te-espera-filas [data-clave="revisar"] .chip').textContent`;
    assert.equal(await ver(espera), `Para revisar · ${faltan}`);
  }
  // El de otra de sus compus también espera a que ella lo atienda.
  const suyos = pendientesDelEjercicio({ pendientes: [suyo] }, '2026', new Map(), null)!;
  const suCompu = { compu: 'f'.repeat(32), persona: 'Luis' };
  const luis = { de: suCompu, hora: null, papeles: [], preguntas: [], avisos: 0 };
  // Here the open request reaches the page through the team's wait list instead of the copy's own
  // pendientes, and the decision carries that other compu's id. Bancos must still count as
  // decided.
  const espera = esperaDeOtras([{ ...luis, pendientes: suyos.abiertas }], luis, '2026', []);
  const equipo = { activo: false, papeles: {}, mios: [], solo: null, programa: null, espera };
  await copia({ junta: true }, { avance: { rubros: [], papeles }, correcciones, equipo });
  assert.deepEqual(await cuenta([{ ...leLlego, compu: suCompu.compu }]), ['1 ya decidido', null]);
  await copia({}, { avance: { rubros: [], papeles }, correcciones });
  const fijados = (['asi_periodo', 'asi_materialidad'] as const).map(tipo => ({
    ...ya,
    id: tipo,
    tipo,
    objeto: {},
  }));
  // Five decisions, but the small print says 2 and 1: the period and the materiality aren't added
  // to the answered pendientes. With all of them decided, the block of what awaits the reader
  // disappears.
  assert.deepEqual(await cuenta([...papeles.map(aprobar), asi, ...fijados]), [
    '2 ya decididos',
    '1 ya contestado',
  ]);
  assert.match(await ver(`$('#revisar-nota').textContent`), /: ya se decidieron, y se aplican en/);
  assert.equal(await ver(`$('#te-espera').checkVisibility()`), false);
});
