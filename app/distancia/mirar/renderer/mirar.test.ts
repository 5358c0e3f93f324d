/*
 * Drives the real panel in a test page to check how a copy from another computer behaves beside
 * the person's own audit. One page is opened for the whole run, with prepared answers behind the
 * bridge; the tests paint copies through ensena, push newer ones through alDiaLaCopia, click, and
 * read back what is visible. State carries over from test to test: papers already opened, the
 * explaining sheet already read, the call log and the variables that the answers read. Order
 * therefore matters, and some tests put back what they changed.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { COPIA, copiaCon, PEDIDOS } from '../../../../photo/ejemplo_copia.ts';
import { MEJORAS } from '../../../../photo/ejemplo_mejoras.ts';
import { PANEL } from '../../../../photo/ejemplo_panel.ts';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import type { FirmAuditRow } from '../../../cimientos/nucleo/comun/alta.ts';
import { porBorrarEnTeEspera } from '../../../despacho/accesos/comun/vista.ts';
import { leerRespuestas, pendientesDelEjercicio } from '../../../dudas/pendientes/comun/leer.ts';
import type { PaperRequestView } from '../../copias/comun/registros.ts';

/**
 * The identity of the sample copy. Prepared answers and expected calls reuse it, because the panel
 * matches by empresa: an answer with another one would leave its section empty.
 */
const { empresa, compu } = COPIA.soloVer;
const encargado = { id: 'p1', nombre: 'Laura Campos' };
/**
 * The row is found by huella, so it has to equal the copy's empresa. The button to change the
 * person needs three things at once: cambia here, cambia in the row, and at least one entry in
 * personas. A later test rewrites linea.texto in this same object.
 */
const ENCARGADOS = {
  personas: [encargado],
  encargados: { [empresa]: 'p1' },
  lleva: {},
  cambia: true,
  soloLasSuyas: false,
  sinEncargado: 0,
  resumen: '',
  nota: null,
  yo: null,
  auditorias: [
    {
      huella: empresa,
      nombre: 'Norte',
      encargado,
      cambia: true,
      linea: { texto: 'Su encargado: Laura Campos', id: 'p1' },
    },
  ],
};

const porBorrar = [
  { quien: 'Ramón Quiroga', que: 'perdió el acceso', detalle: '', compu: 'su compu', dias: 4 },
];
/**
 * teEspera is worked out by the program's own function from the same porBorrar list, so the notice
 * and the detail cannot disagree.
 */
const QUIEN_LA_ABRIO = {
  filas: [],
  porBorrar,
  teEspera: porBorrarEnTeEspera(porBorrar),
  cuenta: '0',
  detalle: null,
  nota: null,
  porMandar: null,
  error: null,
};

let pagina: Prueba;
const pedidos: PaperRequestView[] = PEDIDOS;
/**
 * Swapped inside a test to make the opening of a paper fail or succeed; the bridge calls whichever
 * function is here at that moment.
 */
let alAbrir: (id: string) => unknown = () => ({ ok: true, abierta: '' });
let filas: FirmAuditRow[] = [];
let juntada = COPIA;
/**
 * Holds the resolver of the latest abrirNota call, so a test decides when the note arrives and can
 * change the view before it does. lleganSocios does the same for calidadSocios.
 */
let llegaNota: (dicho: object) => void = () => {};
let lleganSocios: (dicho: object) => void = () => {};
/**
 * Grows through the whole run and is not emptied between tests, so checks look at the last entry,
 * at the last one of its kind, or at a difference of counts.
 */
const llamadas: unknown[][] = [];

before(async () => {
  // Wraps an answer so the call is logged first, as its name followed by its arguments. When da is
  // a function it runs with those arguments; otherwise it is returned as it is.
  const anota =
    <T>(que: string, da: T | ((...a: unknown[]) => T)) =>
    (...a: unknown[]) => {
      llamadas.push([que, ...a]);
      return typeof da === 'function' ? (da as (...a: unknown[]) => T)(...a) : da;
    };
  pagina = await abrirTodo(
    {
      pedidosVista: () => pedidos,
      abrirNota: () =>
        new Promise(listo => {
          llegaNota = listo;
        }),
      calidadSocios: () =>
        new Promise(listo => {
          lleganSocios = listo;
        }),
      encargados: () => ENCARGADOS,
      guardarEncargados: () => ({ ok: true, encargados: {}, yaEs: 'Iván Paz' }),
      // Answers null for any other company, so the list of who opened the copy can only show up in
      // the sample one.
      accesosDeCopia: (cual: string) => (cual === empresa ? QUIEN_LA_ABRIO : null),
      pedirPapel: anota('pedirPapel', () => ({ ok: true, pedidos })),
      abrirCopiaPapel: anota('abrirCopiaPapel', id => alAbrir(id as string)),
      marcarEntrada: anota('marcarEntrada', true),
      notaEnWord: anota('notaEnWord', { cancelado: true }),
      // Read through a function so that rows put into filas by the last test are seen; until then
      // the list is empty.
      auditoriasDelDespacho: () => filas,
      vistas: () => ({ estado: 'ok', filas: [], sin: [] }),
      cerrarVista: () => true,
      abrirVista: anota('abrirVista', () => juntada),
      misDecisiones: () => ({ filas: [], pastillas: [], sinRed: false, error: null, resumen: '' }),
    },
    `import { dejarDespacho, pintarVisor, recibirCambios, verDespacho } from './cimientos/panel/renderer/visor.ts';
     import { alDiaLaCopia, seFueLaCopia } from './distancia/mirar/renderer/iniciar.ts';
     import { abrirVistaDe } from './distancia/copias/renderer/abrir.ts';
     import { ponerPedidos } from './distancia/mirar/renderer/pedidos.ts';
     import { cambioLaGente } from './despacho/gente/renderer/cambios.ts';
     import { ponerLetrero } from './fila/turnos/renderer/letrero.ts';
     Object.assign(window, { abrirVistaDe, alDiaLaCopia, cambioLaGente, dejarDespacho, llega: recibirCambios, ponerLetrero, ponerPedidos, seFueLaCopia, verDespacho });
     window.fallas = [];
     varemo.anotar = renglon => void fallas.push(renglon);
     window.ensena = registro => { verDespacho(); pintarVisor(registro); };
     window.fila = nombre => [...document.querySelectorAll('#revisar-filas > .fila-papel')]
       .find(una => una.querySelector('.nombre-papel').textContent === nombre);
     window.acciones = nombre => [...fila(nombre).querySelectorAll('[data-en-copia] :is(button, .chip)')]
       .filter(e => e.checkVisibility()).map(e => e.textContent);
     window.pideEn = (nombre, texto) =>
       [...fila(nombre).querySelectorAll('button')].find(b => b.textContent === texto).click();`,
  );
  // The person's own audit has to be loaded first: it is what the panel goes back to when a copy
  // is left.
  await llegaLaMia();
});
after(() => pagina.cerrar());
const ver = <T>(guion: string) => pagina.ver<T>(guion);
/**
 * The hook above uses this before its place in the text, which works because by then the module
 * has finished loading. Other tests call it again to bring the own audit back.
 */
const llegaLaMia = () =>
  ver(`llega(${JSON.stringify({ ...PANEL, trabajo: '/casa/mia', empresa: 'La mía' })})`);
/**
 * Goes through verDespacho before painting, so the copy comes in as something seen from the firm's
 * list and does not replace the person's own audit.
 */
const ensena = (copia: object) => ver(`ensena(${JSON.stringify(copia)})`);

test('la abierta sigue al día mientras se ve una copia, y al volver se ve como va', async () => {
  await ensena({ ...COPIA, empresa: 'La otra' });
  assert.equal(await ver(`$('#visor-titulo').textContent`), 'La otra');
  // Quién la abrió también se lee en su copia: quien la firma suele verla sólo así.
  await pagina.hasta(`seVe('#te-espera-filas [data-clave="porBorrar"] button')`);
  await ver(`$('#te-espera-filas [data-clave="porBorrar"] button').click()`);
  await pagina.hasta(`$('#cuerpo-accesos').textContent.includes('Ramón Quiroga')`);
  // News for the own audit, told apart by its trabajo, arrives while the copy is on screen. The
  // title must stay with the copy, and the new name must be there on the way back.
  await ver(`llega({ trabajo: '/casa/mia', empresa: 'La mía, S.C.' })`);
  assert.equal(await ver(`$('#visor-titulo').textContent`), 'La otra');
  assert.ok(
    !(await ver(`seVe('#cambiar-nombre') || seVe('#rutina-boton') || seVe('#ver-asistente')`)),
  );
  // Lo que destraba se pide en la compu que la lleva.
  assert.equal(await ver(`seVe('#lista-falta') && !seVe('#lista-destraba')`), true);
  // Leaving the copy also has to take away its banner, notes and access list, which the own audit
  // does not show.
  await ver('dejarDespacho()');
  assert.equal(await ver(`$('#visor-titulo').textContent`), 'La mía, S.C.');
  assert.ok(
    !(await ver(`seVe('#letrero-solo-ver') || seVe('#lista-notas') || seVe('#lista-accesos')`)),
  );
  // Una copia más nueva que llega tarde no toma su lugar.
  await ver(`alDiaLaCopia(${JSON.stringify(COPIA)})`);
  // alDiaLaCopia compares empresa with the copy on view; since that one was left, it returns
  // before painting.
  assert.equal(await ver(`$('#visor-titulo').textContent`), 'La mía, S.C.');
});

// A copy hides controls that act on the audit, but notices that belong to this computer must keep
// theirs, or nobody could dismiss the first one or answer the question about the battery.
test('en una copia, lo que avisa esta compu conserva sus botones', async () => {
  await ensena(COPIA);
  await ver(`$('#que-cambio').hidden = false, $('#que-cambio .aviso-cabeza').click()`);
  assert.equal(await ver(`seVe('#que-cambio-listo')`), true);
  await ver(`$('#que-cambio-listo').click()`);
  assert.equal(await ver(`seVe('#que-cambio')`), false);
  // Sus papeles esperan la respuesta.
  await ver(
    `ponerLetrero({ clave: 'energia', texto: '¿Sigo con pila?', botones: [['Seguir', () => {}]] })`,
  );
  assert.equal(await ver(`seVe('#aviso-rutina button')`), true);
  await ver(`$('#aviso-rutina button').click()`);
});

test('con la copia que ya no se puede ver se van sus hojas', async () => {
  await ensena(COPIA);
  // The sheet is shown by hand, since what matters here is whether it gets closed, not how it was
  // opened.
  await ver(`$('#copia-papel').hidden = false`);
  // ejercicio goes as text because seFueLaCopia compares it strictly with the one on view. With
  // 'otra' the empresa differs, so it returns before closing any sheet; with the right one it
  // closes them and goes to the list.
  const seFue = (de: string) => ver(`seFueLaCopia({ empresa: '${de}', ejercicio: '2026' })`);
  await seFue('otra');
  assert.equal(await ver(`$('#copia-papel').hidden`), false);
  await seFue(empresa);
  assert.equal(await ver(`$('#copia-papel').hidden`), true);
  // Y se le dice por qué está en otro lado.
  await pagina.hasta(`!$('#despacho-tabla').ariaBusy`);
  // The pattern stops before the reason, so it holds for both texts, the one for a closed file and
  // the one for a copy that stopped coming.
  assert.match(await ver(`$('#despacho-nota').innerText`), /^La copia de “.+, 2026” que veías/);
});

test('un papel se pide a su compu y, cuando llega, se abre; la hoja que lo explica sale una vez', async () => {
  await ensena(COPIA);
  await pagina.hasta(`$('#lista-revisar')`);
  await ver(`$('#lista-revisar .plegable-boton').click()`);
  // Waits for the request that had already arrived to be matched with its paper; before that, the
  // first action would not be «Abrir la copia».
  await pagina.hasta(`acciones('Conciliación bancaria')[0] === 'Abrir la copia'`);
  const pide = `$('#revisar-filas .pregunta-quita .boton-acento')`;
  await ver(`pideEn('Recálculo de la depreciación', 'Abrir')`);
  // La copia se pone al día cada minuto: lo que la persona lee no se cierra.
  await ver(`alDiaLaCopia(${JSON.stringify(copiaCon({ texto: 'Otra hora' }))})`);
  // The confirmation opened two steps earlier must survive the repaint, or the person would lose
  // the question each time a newer copy arrives.
  assert.ok(await ver(`${pide} !== null`));
  await ver(`${pide}.click()`);
  await pagina.hasta(`!${pide}`);
  const [, pedido] = llamadas.find(([que]) => que === 'pedirPapel')!;
  // The request must name the copy by company, computer and year, since the same audit can have
  // copies on several computers.
  assert.deepEqual((pedido as { copia: object }).copia, { empresa, compu, ejercicio: '2026' });

  // First try, with an error: the sheet is out because nobody has read it here yet. It must stay
  // open and swap its note for the reason, without being marked as read.
  alAbrir = () => ({ error: 'Esa copia ya se borró.' });
  await ver(`pideEn('Conciliación bancaria', 'Abrir la copia')`);
  await ver(`$('#copia-papel-abrir').click()`);
  await pagina.hasta(`$('#copia-papel-nota').textContent === 'Esa copia ya se borró.'`);
  alAbrir = () => ({ ok: true, abierta: '' });
  const abiertas = () => llamadas.filter(([que]) => que === 'abrirCopiaPapel').length;
  // The failed try already left one entry, so antes is 1 and the double click has to bring the
  // count to 2, not 3.
  const antes = abiertas();
  await ver(`$('#copia-papel-abrir').click(), $('#copia-papel-abrir').click()`);
  await pagina.hasta(`$('#copia-papel').hidden`);
  assert.equal(abiertas() - antes, 1, 'el segundo clic no la abre otra vez');
  // «Revisar» joins the actions once the copy has really been opened, because abrir calls
  // anotarVista only after a good answer.
  await pagina.hasta(`acciones('Conciliación bancaria').at(-1) === 'Revisar'`);
  // The mark is sent after the first good opening, so the earlier failure must not have saved it.
  assert.deepEqual(llamadas.at(-1), ['marcarEntrada', { hojaCopia: true }]);
  await ver(`pideEn('Conciliación bancaria', 'Abrir la copia')`);
  await pagina.asienta();
  // With the flag on, abrirCopiaPapel skips the sheet and opens directly; it would come out again
  // only to tell an error.
  assert.ok(await ver(`$('#copia-papel').hidden`), 'ya se leyó');

  // Se volvió a hacer allá: la que llegó es de otra versión.
  const indice = COPIA.soloVer.indice.map(una => ({ ...una, huella: 'v2' }));
  await ver(`alDiaLaCopia(${JSON.stringify(copiaCon({ indice }))})`);
  // The copy that arrived was for the former huella. Once the index says 'v2' it no longer counts,
  // neither as arrived nor as seen, and the paper goes back to «Abrir».
  assert.deepEqual(await ver(`acciones('Conciliación bancaria')`), ['Abrir']);
});

test('el que ya aprobó el encargado sólo lo revisa el socio que la firma', async () => {
  const primera_firma = { quien: 'Ana Ruiz' };
  // Only papers in 'listo' get the first signature; the others stay as they are, so the sample
  // keeps its mix of states.
  const papeles = COPIA.avance!.papeles.map(papel =>
    papel.estado === 'listo' ? { ...papel, primera_firma } : papel,
  );
  const avance = { ...COPIA.avance!, papeles };
  await ensena(COPIA);
  await pagina.hasta(`acciones('Conciliación bancaria')[0] === 'Abrir la copia'`);
  // Opening it makes «Revisar» possible at all. No sheet gets in the way because the test before
  // this one already marked it as read.
  await ver(`pideEn('Conciliación bancaria', 'Abrir la copia')`);
  const espera = `!!$('#te-espera-filas [data-clave="revisar"]')`;
  for (const [puede, revisa] of [
    [true, ['Abrir la copia', 'Revisar']],
    [false, ['Abrir la copia']],
  ] as const) {
    // Only puede changes between the two turns, so any difference in the buttons comes from the
    // right to decide and not from the paper.
    const decide = { ...COPIA.correcciones!.decide, puede };
    await ensena({ ...COPIA, avance, correcciones: { ...COPIA.correcciones!, decide } });
    await pagina.asienta();
    assert.deepEqual(await ver(`acciones('Conciliación bancaria')`), revisa);
    // The notice of what awaits the person must agree with the button: it is there when puede is
    // true and gone when it is false.
    assert.equal(await ver(espera), puede);
  }
});

test('en una copia que junta varias, cada papel llega y se lee desde la compu que lo tiene', async () => {
  const [llega, espera] = ['Conciliación bancaria', 'Memorándum de planeación'];
  const otra = COPIA.soloVer.compus[1]!.compu;
  // Moves two papers to the second computer. One is still to be asked for; the other also carries
  // a note and the folder it came in, which is not that of the copy on view.
  const indice = COPIA.soloVer.indice.map(una =>
    una.papel === espera
      ? { ...una, compu: otra }
      : una.papel === llega
        ? { ...una, compu: otra, nota: 'a.md', carpeta: '/vistas/de-julian' }
        : una,
  );
  await ensena(
    copiaCon({ junta: true, enLinea: false, indice: indice as typeof COPIA.soloVer.indice }),
  );
  // The requests are moved to that same computer, otherwise they would not match the papers whose
  // compu has just changed.
  const suyos = PEDIDOS.map(uno => ({ ...uno, compu: otra }));
  await ver(`ponerPedidos(${JSON.stringify(suyos)})`);
  assert.deepEqual(await ver(`acciones('${espera}')`), ['Pedido; llega en unos minutos']);
  await ver(`pideEn('${llega}', 'Leer')`);
  const nota = { id: '/n', titulo: 'N', conTitulo: false, ubicacion: '', texto: 'x', citas: [] };
  // Settles the pending abrirNota. The panel had not moved meanwhile, so abrirNotaDe lets the note
  // through and adds its own folder to it as de.
  llegaNota({ nota: { ...nota, apartado: null } });
  await pagina.hasta(`seVe('#nota')`);
  await ver(`$('#nota-word').click()`);
  await pagina.asienta();
  const [, pedida] = llamadas.findLast(([que]) => que === 'notaEnWord')!;
  // The export must carry the folder of the note, '/vistas/de-julian'. With that of the joined
  // copy, the note would be looked for in the wrong place.
  assert.deepEqual(pedida, { trabajo: '/vistas/de-julian', id: '/n', titulo: 'N' });
  await ver(`$('#nota-cerrar').click()`);
  // Puts the usual requests back, since the page is shared with the tests that follow.
  await ver(`ponerPedidos(${JSON.stringify(PEDIDOS)})`);
  // El que también se hizo en otra lo dice, y no se aprueba mientras el equipo no escoja uno.
  for (const [estado, dice, seAprueba] of [
    ['revisado', /También lo hizo Luis Mora y ya se aprobó\.(?!Antes)/, true],
    ['listo', /También lo hizo Luis Mora\.Antes de aprobarlo, el equipo escoge/, false],
  ] as const) {
    const papeles = COPIA.avance!.papeles.map(uno =>
      uno.nombre === llega ? { ...uno, tambien: [{ quien: 'Luis Mora', estado }] } : uno,
    );
    await ensena({ ...COPIA, avance: { ...COPIA.avance!, papeles } });
    // In the first turn the lookahead makes sure the warning does not come right after the
    // sentence; in the second the warning has to be there.
    assert.match(await ver(`$('#revisar-filas').textContent`), dice);
    assert.equal((await ver<string[]>(`acciones('${llega}')`)).includes('Revisar'), seAprueba);
  }
});

test('lo que espera en las otras copias: el socio que firma lo decide; quien sólo la mira, lo lee', async () => {
  const pendiente = { id: 'P4', clase: 'pendiente', para: 'socio', recomendacion: 'Ajustarlo' };
  // The other computer's id has 32 characters, 'c3' sixteen times over. The last check of this
  // test expects that same id in the call.
  const otra = { compu: 'c3'.repeat(16), persona: 'Julián Paz', avisos: 1 };
  const espera = { activo: true, aDistancia: true, compus: [{ ...otra, pendientes: [pendiente] }] };
  const equipo = { activo: false, papeles: {}, mios: [], solo: null, programa: null, espera };
  const decide = { puede: true, caso: 'puede', nota: '' };
  // mas changes the data in soloVer and puede the right to decide, so the same waiting item can be
  // seen as a partner and as someone who just looks. The cast is needed because equipo carries
  // only a few fields.
  const deCopia = (mas: Parameters<typeof copiaCon>[0], puede: boolean) =>
    ({
      ...copiaCon({ junta: true, ...mas }),
      equipo,
      correcciones: { ...COPIA.correcciones!, decide: { ...decide, puede } },
    }) as unknown as typeof COPIA;
  const abre = async (copia: typeof COPIA) => {
    // The bridge returns juntada when abrirVista is called, so it has to be set before
    // abrirVistaDe runs. This goes through the real opening instead of ensena.
    juntada = copia;
    await ver(
      `abrirVistaDe({ empresa: '${empresa}', ejercicio: '2026', compus: [] }).then(() => 1)`,
    );
    await ver(`$('#lista-de-equipo .plegable-boton').click()`);
    await pagina.hasta(`seVe('.de-equipo-fila')`);
    return ver(`[...document.querySelectorAll('.de-equipo-compu .botones-pendiente button')]
      .filter(uno => uno.checkVisibility()).map(uno => uno.textContent)`);
  };
  // With puede false the item can be read but offers no button, and its foot says on whose
  // computer it is answered.
  assert.deepEqual(await abre(deCopia({ decide: false, papel: null }, false)), []);
  await ver(`$('.de-equipo-fila .boton-titulo').click()`);
  assert.match(
    await ver(`$('#pendiente-pie').textContent`),
    /^Es una copia para revisar: se contesta en la compu de Julián Paz/,
  );
  await ver(`$('#pendiente-cerrar').click()`);
  assert.deepEqual(await abre(deCopia({}, true)), ['Decidirlo', 'Así', 'Platicarlo']);
  await ver(`$('.de-equipo-avisos button').click()`);
  await pagina.asienta();
  const pedida = { empresa, ejercicio: '2026', compu: otra.compu };
  // The notice button must open the copy of the computer that has the notices, not paint the
  // joined one again.
  assert.deepEqual(llamadas.at(-1), ['abrirVista', pedida]);
});

test('lo que espera un “Así” en la copia se ve al picarlo, aunque espere en su rubro entre los demás', async () => {
  // Ten items, P1 to P10, in one section. P1 and P2 have priority; P1 recommends something about a
  // suspicious document, and P10 is the one with a plain recommendation, placed last on purpose.
  const pendientes = Array.from({ length: 10 }, (_, i) => ({
    id: `P${i + 1}`,
    ejercicio: '2026',
    estado: 'abierta',
    titulo: 'Una duda',
    rubro: '500',
    prioritario: i < 2,
    ...(i === 0 && { sospechoso: 'D1', recomendacion: 'No usarlo' }),
    ...(i === 9 && { recomendacion: 'Ajustarlo' }),
  }));
  const suyos = pendientesDelEjercicio({ pendientes }, '2026', new Map(), null);
  await ensena({ ...copiaCon({ papel: 'encargado' }), pendientes: suyos });
  await ver(`$('#te-espera-filas [data-clave="pendientes"] button').click()`);
  const llego = `document.activeElement.closest('#lista-pendientes [data-pendiente]')?.dataset.pendiente`;
  // The click has to reach the last row and leave the focus in it. P1 also has a recommendation,
  // but because of its sospechoso it is not the one looked for.
  assert.equal(await ver(llego), 'P10');
  // De los que el asistente no recomienda qué hacer no es el del documento apartado.
  assert.match(await ver(`$('#te-espera-filas [data-clave="platicar"]').textContent`), /· 8El/);
});

test('el papel que espera una respuesta no se pide corregir desde su copia hasta que la tiene', async () => {
  // The correction names P1, and that link is what holds it back: while P1 is open the button is
  // missing, and once resolved it appears.
  const corregir = [{ que: 'Quitar la partida', pendientes: ['P1'] }];
  const papeles = [{ rubro: '500', nombre: 'Bancos', estado: 'por_corregir', corregir }];
  for (const estado of ['abierta', 'resuelta']) {
    const suyos = { pendientes: [{ id: 'P1', ejercicio: '2026', estado }] };
    const pendientes = pendientesDelEjercicio(suyos, '2026', new Map(), null);
    const avance = { ...COPIA.avance!, papeles };
    await ensena({ ...copiaCon({ papel: 'encargado' }), avance, pendientes });
    // Clicks only if the section is still closed; on the second turn it may already be open, and a
    // blind click would close it.
    await ver(`$('#lista-revisar .plegable-boton[aria-expanded="false"]')?.click()`);
    await pagina.asienta();
    const acciones = await ver<string[]>(`acciones('Bancos')`);
    assert.equal(acciones.includes('Corregir ahora'), estado === 'resuelta', estado);
  }
});

test('el pendiente que decide quien firma lo espera en su copia, aunque no traiga qué hacer', async () => {
  // It has no recomendacion, so what makes it wait for the partner is resuelve. The notice must
  // appear only for the person who can decide.
  const pendientes = [{ id: 'P6', ejercicio: '2026', estado: 'abierta', resuelve: 'socio' }];
  const suyos = pendientesDelEjercicio({ pendientes }, '2026', new Map(), null);
  for (const puede of [true, false]) {
    const decide = { ...COPIA.correcciones!.decide, puede };
    const correcciones = { ...COPIA.correcciones!, decide };
    await ensena({ ...COPIA, correcciones, pendientes: suyos });
    await pagina.asienta();
    assert.equal(await ver(`!!$('#te-espera-filas [data-clave="platicar"]')`), puede);
  }
});

test('con lo que ya contestó el encargado se puede no estar de acuerdo: se platica desde la copia', async () => {
  const pendientes = [
    { id: 'P3', ejercicio: '2026', estado: 'abierta', recomendacion: 'Ajustarlo' },
  ];
  const dada = { id: 'P3', fecha: '2026-10-09T10:00:00.000Z', texto: 'Se deja', quien: 'Ana' };
  // The answer goes through the program's own reader as JSON text, so the test also depends on the
  // shape in which answers are stored.
  const respuestas = leerRespuestas(JSON.stringify(dada));
  const suyos = pendientesDelEjercicio({ pendientes }, '2026', respuestas, null);
  await ensena({ ...COPIA, pendientes: suyos });
  const seccion = `$('#lista-pendientes .plegable-boton')`;
  // Opens the section only when it is closed, since an earlier test may have left it open.
  await ver(`${seccion}.ariaExpanded === 'true' || ${seccion}.click()`);
  await pagina.asienta();
  const botones = `[...document.querySelectorAll('[data-pendiente="P3"] .botones-pendiente button')]`;
  // The item has a recommendation, yet with an answer already given there is nothing left to
  // accept; talking it over is the one thing offered.
  assert.deepEqual(await ver(`${botones}.map(b => b.textContent)`), ['Platicarlo']);
  await ver(`${botones}[0].click()`);
  assert.equal(await ver(`seVe('#platica-distancia')`), true);
  await ver(`$('#pendiente-cerrar').click()`);
});

test('la mejora que se le propone al socio se abre desde su copia, y ahí no se deshace ninguna', async () => {
  const pendientes = [{ id: 'P3', ejercicio: '2026', estado: 'abierta', titulo: 'Cuánto revisar' }];
  const suyos = pendientesDelEjercicio({ pendientes }, '2026', new Map(), null);
  await ensena({ ...COPIA, mejoras: MEJORAS, pendientes: suyos });
  await ver(`$('#lista-mejoras .plegable-boton').click()`);
  const botones = `[...document.querySelectorAll('#mejoras-filas .bloque-botones button')]
    .filter(b => b.checkVisibility())`;
  // Hidden buttons are filtered out, so this says what the person can really press: seeing the
  // item, and nothing that undoes an improvement.
  assert.deepEqual(await ver(`${botones}.map(b => b.textContent)`), ['Verlo']);
  await ver(`${botones}[0].click()`);
  assert.equal(await ver(`seVe('#pendiente')`), true);
  await ver(`$('#pendiente-cerrar').click()`);
});

test('quien va a firmar se halla como «Tú», aunque los socios lleguen cuando ya se fue a otra parte', async () => {
  // Without a signature the panel has to offer the partners, so it asks for them and waits on the
  // answer that this test holds.
  const sinFirma = { ...COPIA, correcciones: { ...COPIA.correcciones, firma: null } };
  await ensena(sinFirma);
  // La nube no contestó: al regresar se pregunta otra vez.
  lleganSocios({ error: 'La nube no contesta.' });
  await pagina.asienta();
  await ensena(sinFirma);
  // En esta compu no lleva ninguna.
  await ver('verDespacho(); llega(null)');
  // The list arrives while no copy is on view. It must be kept for the next painting instead of
  // being lost with the panel that asked for it.
  lleganSocios({ lista: [{ id: 'p-luis', nombre: 'Luis Mora' }] });
  // Lo que se pide después llega después.
  await ver('varemo.pedidosVista()');
  await ensena(sinFirma);
  await pagina.hasta(`seVe('#te-espera-filas [data-clave="socioFirma"]')`);
  // The one partner in the list is Luis Mora, but the button has to say «Tú» and not his name.
  assert.deepEqual(await ver(`textos('#te-espera-filas [data-clave="socioFirma"] button')`), [
    'Tú',
  ]);
  // llega(null) took the own audit away; it is loaded again for the tests that follow.
  await llegaLaMia();
});

test('lo que tarda no se abre sobre lo de otro cliente', async () => {
  await ensena(COPIA);
  await ver(`$('#lista-notas .plegable-boton').click()`);
  await ver(`$('#cuerpo-notas button.ver').click()`);
  await pagina.hasta(`$('#cuerpo-notas') !== null`);
  // The copy is left while its note is still pending. When the note arrives, laQueSeVe no longer
  // gives what it gave at the click, so abrirNotaDe answers null and nothing opens.
  await ver('dejarDespacho()');
  const nota = { id: '/n', titulo: 'N', conTitulo: false, ubicacion: '', texto: 'x', citas: [] };
  llegaNota({ nota: { ...nota, apartado: null } });
  await pagina.asienta();
  assert.ok(await ver(`$('#nota').hidden`));
});

test('una copia de la que casi no se sabe nada se pinta igual', async () => {
  // Empties the page's error log, so what is read at the end belongs to this test alone.
  await ver('void (fallas.length = 0)');
  // soloVer arrives without empresa, compus or texto. The banner has to manage with its defaults:
  // an empty text, no row of computers and no line for the person in charge.
  await ensena({ ...PANEL, trabajo: '/vistas/otra', soloVer: { enLineaTexto: 'la aplica' } });
  for (const seccion of ['visor-rubros', 'lista-revisar', 'lista-pendientes', 'lista-falta'])
    await ver(`$('#${seccion} .plegable-boton').click()`);
  await ver(`$('#rubros-lista button').click()`);
  await pagina.asienta();
  assert.deepEqual(await ver('fallas'), []);

  // Sin papeles todavía, se lee en qué va su preparación; lo que pregunta y lo que gasta es de quien la lleva.
  const nota = 'Falta: la balanza.';
  // Four states of the preparation: unknown, under way, paused by the limit and paused by the
  // person. The last one must also show the note, before the pause.
  for (const [preparacion, dice] of [
    [undefined, /La prepara la compu que la lleva/],
    [{ estado: 'en_curso' }, /en la compu que la lleva/],
    [{ estado: 'en_curso', pausa: { por: 'limite' } }, /límite de Claude de quien la lleva/],
    [
      { estado: 'en_curso', nota, pausa: { por: 'persona' } },
      /Falta: la balanza\.[\s\S]*La pausó quien la lleva/,
    ],
  ] as const) {
    await ensena({ ...COPIA, avance: { rubros: [], papeles: [], preparacion } });
    const seLee = await ver<string>(`$('#visor-preparar').innerText`);
    assert.match(seLee, dice);
    // These are words of the person's own panel. In a copy they would offer to go on with, or
    // blame on the reader, something that belongs to another computer.
    assert.doesNotMatch(seLee, /Seguir con la preparación|de tu semana|te pregunta|tu límite/i);
  }
});

test('quien la lleva como encargado se lee en el letrero, y al escoger a otro nada lo cierra', async () => {
  await ensena(COPIA);
  await pagina.hasta(
    `$('#solo-ver-encargado')?.textContent.includes('Su encargado: Laura Campos')`,
  );
  // Se cambia en “Tu cuenta” con la copia a la vista.
  ENCARGADOS.auditorias[0]!.linea.texto = 'Su encargado: Iván Paz';
  // Runs the listener set in iniciarEncargado, which drops the remembered answer. Without that,
  // the former name could stay for up to a minute, which is how long encargados reuses what it
  // knows.
  await ver(`cambioLaGente()`);
  await pagina.hasta(`$('#solo-ver-encargado').textContent.includes('Iván Paz')`);
  await ver(`$('#solo-ver-encargado button').click()`);
  await ver(`alDiaLaCopia(${JSON.stringify(copiaCon({ texto: 'Más nueva' }))})`);
  await pagina.asienta();
  // The newer copy did get painted, as the next check on the text shows, but the line of the
  // person in charge skips its own repaint while a choice is open in it.
  assert.ok(await ver(`$('#solo-ver-encargado .segmento') !== null`));
  assert.equal(await ver(`$('#solo-ver-texto').textContent`), 'Más nueva');
  // Alguien más ya puso a otro: por qué no se cambió se alcanza a leer.
  await ver(`$('#solo-ver-encargado .segmento').lastElementChild.click()`);
  await ver(`$('#solo-ver-encargado .pregunta-quita button:last-of-type').click()`);
  // The prepared answer to guardarEncargados says in yaEs that Iván Paz is already there, so the
  // choice is not applied and the reason takes the place of the chooser.
  await pagina.hasta(`$('#solo-ver-encargado').textContent.startsWith('No se cambió')`);
  // The reason carries data-recien for six seconds, and during that time another newer copy must
  // not wipe it.
  await ver(`alDiaLaCopia(${JSON.stringify(copiaCon({ texto: 'Más nueva' }))})`);
  await pagina.asienta();
  assert.match(await ver(`$('#solo-ver-encargado').textContent`), /^No se cambió: .*Iván Paz/);
  // La auditoría pasó a otra compu: se sigue viendo, ya de la que la lleva.
  const deOtra = {
    ...copiaCon({ compu: 'otra', texto: 'La lleva Luis' }),
    trabajo: '/copias/otra',
  };
  // Lo que se lee en una hoja o se contesta en el panel se queda hasta cerrarlo, y la sección abierta sigue abierta.
  await ver(`$('#lista-revisar .plegable-boton').click()`);
  // Adds a question by hand inside the panel: alDiaLaCopia looks for that class to know that
  // something is half answered.
  await ver(`$('#revisar-filas').append(
    Object.assign(document.createElement('div'), { className: 'pregunta-quita' }),
  )`);
  // The computer changes, so the copy is held back while anything is open. With the sheet out it
  // waits; with the sheet closed the question still holds it; with the question gone, the same
  // copy is finally painted.
  for (const [antes, dice] of [
    [`$('#copia-papel').hidden = false`, 'Más nueva'],
    [`$('#copia-papel').hidden = true`, 'Más nueva'],
    [`$('#revisar-filas .pregunta-quita').remove()`, 'La lleva Luis'],
  ] as const) {
    await ver(antes);
    await ver(`alDiaLaCopia(${JSON.stringify(deOtra)})`);
    assert.equal(await ver(`$('#solo-ver-texto').textContent`), dice);
  }
  assert.equal(await ver(`$('#lista-revisar .plegable-boton').ariaExpanded`), 'true');
});

test('en una copia, ninguna tarjeta queda vacía por los botones que ahí no sirven', async () => {
  // Papers without instructions yet are the ones whose buttons make no sense in a copy, so their
  // cards are the likeliest to end up blank.
  const nuevos = ['Uno', 'Dos'].map(nombre => ({ rubro: '500', nombre, estado: 'por_instruir' }));
  const avance = { ...COPIA.avance!, papeles: [...COPIA.avance!.papeles, ...nuevos] };
  await ensena({ ...COPIA, avance });
  await ver(`for (const una of document.querySelectorAll('#visor .plegable-boton[aria-expanded="false"]'))
    if (una.checkVisibility()) una.click();`);
  await pagina.asienta();
  // Looks for rows that take up space but have no text, and returns their HTML so that a failure
  // shows which card it was.
  const vacias = `[...document.querySelectorAll('#visor .fila-lista')]
    .filter(una => una.checkVisibility() && !una.innerText.trim()).map(una => una.outerHTML)`;
  assert.deepEqual(await ver(vacias), []);
  // Ni se explica uno que ahí no está.
  await ver(`$('#lista-calendario details').open = true`);
  const explica = await ver<string>(`$('#lista-calendario details').innerText`);
  assert.match(explica, /Están las visitas/);
  assert.doesNotMatch(explica, /Agregar a tu calendario/);
});

test('en la copia de una con el legajo cerrado no se pide ni se decide nada: su compu ya no lo aplica', async () => {
  const seOfrece = async (cerrado: string | null) => {
    await ensena({ ...COPIA, fechas: { ...COPIA.fechas, legajo: { cerrado } } });
    // Opens what is folded, leaving the sections for later, and then clicks through them until one
    // shows a pending paper; that is where the button to ask for it lives.
    await ver(`for (const una of document.querySelectorAll('#visor [aria-expanded="false"]:not(.rubro)'))
      if (una.checkVisibility()) una.click();
      for (const uno of document.querySelectorAll('.rubro'))
        if (!$('#papeles-filas [data-estado="pendiente"]')) uno.click()`);
    await pagina.asienta();
    // Gathers the distinct labels of the visible actions. The porBorrar notice is left out because
    // it comes from the access list, which the bridge answers the same whether the file is closed
    // or not.
    return ver<string[]>(`[...new Set(
      [...document.querySelectorAll('#visor .a-distancia, #te-espera-filas :not([data-clave="porBorrar"]) > button')]
        .filter(uno => uno.checkVisibility()).map(uno => uno.textContent))]`);
  };
  // First the open file, to prove that the buttons do appear; without this, an empty list for the
  // closed one would prove nothing.
  const antes = await seOfrece(null);
  for (const uno of ['Verlos', 'Platicarlo', 'Pedirlo'])
    assert.ok(antes.includes(uno), antes.join());
  // Al revisarlo se lee, y ahí dice que ya se cerró.
  assert.deepEqual(await seOfrece('2027-05-20'), ['Revisar']);
});

test('«Trabajarla en mi compu» lleva al alta, ya unida a ella; sin estar en la lista, lo dice', async () => {
  const trabajarla = async () => {
    await ensena(copiaCon({ papel: 'encargado' }));
    await ver(`$('#solo-ver-trabajarla').click()`);
    await pagina.hasta(`$('#vista-alta').classList.contains('activa')`);
  };
  const fechas = { ...COPIA.fechas, legajo: { cerrado: '2027-05-20' } };
  await ensena({ ...copiaCon({ papel: 'encargado' }), fechas });
  // The role alone is not enough: seTrabajaAqui also asks that the file is not closed, and the
  // closing date is the only thing this copy changes.
  assert.ok(await ver(`$('#solo-ver-trabajarla').hidden`), 'cerrada, ya no se trabaja');
  // The list of audits is still empty, so the sign-up screen opens but cannot join anything, and
  // has to say so.
  await trabajarla();
  await pagina.hasta(`$('#alta-error-buscar').textContent.includes('todavía no sale en la lista')`);
  // The huella equals the copy's empresa, which lets the sign-up find the same audit; trabajo is
  // null because it is not on this computer yet.
  filas = [
    {
      nombre: 'Norte',
      identidad: 'Norte',
      ejercicio: '2026',
      huella: empresa,
      personas: ['Ana'],
      mia: false,
      trabajo: null,
    },
  ];
  await trabajarla();
  await pagina.hasta(`$('#alta-union').textContent.includes('Norte')`);
  // On the way to the sign-up the copy has to be left behind, or the screen would keep the look of
  // something that can only be read.
  assert.ok(!(await ver(`document.body.classList.contains('solo-ver')`)));
});
