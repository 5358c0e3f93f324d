/*
 * Drives the list of copies from other compus in an opened page and checks both what it shows and
 * what it asks for. The page's calls land on handlers that read module variables: `da` and `alDia`
 * supply the tables, `copias` keeps a resolver for each copy requested, and `pedidas` logs
 * requests. A test sets those variables, acts through `ver`, then answers `copias` in the order it
 * wants to try. Nearly all tests share one page, so `beforeEach` leaves the list and resets most
 * state; `cuenta`, `llegan`, `da` and the chosen year carry over.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { abrirTodo, auditoria, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import type { RenglonDeAuditoria } from '../../../cimientos/nucleo/comun/registros.ts';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import { pendientesDelEjercicio } from '../../../dudas/pendientes/comun/leer.ts';
import type { CopiesTable, CopyEntry, CopyListing, QuienMiraLaTabla } from '../comun/registros.ts';
import { paraTabla } from '../comun/tabla.ts';

/**
 * Passed to `paraTabla` as the current time, so the ages and overdue days it works out do not
 * depend on the day the tests run.
 */
const AHORA = Date.parse('2026-11-06T18:00:00Z');
/**
 * The merge with `mas` is shallow: a test that passes its own `resumen` replaces the whole object,
 * which is why those tests repeat `empresa` inside it. The default hora is 180,000 ms, or 3
 * minutes, before AHORA.
 */
const copia = (empresa: string, mas: Partial<CopyEntry> = {}): CopyEntry => ({
  empresa,
  ejercicio: '2026',
  compu: 'c1',
  persona: 'Ana',
  en_linea: true,
  hora: new Date(AHORA - 180_000).toISOString(),
  resumen: { empresa },
  ...mas,
});
/**
 * `mas` is spread last, so it can override `copia` and `vistas`. `pasan` counts minutes and moves
 * the clock, not the copies: with 40, a default copy stamped 3 minutes before AHORA is 43 minutes
 * old.
 */
const tabla = (vistas: CopyEntry[], quien?: QuienMiraLaTabla, mas?: CopyListing, pasan = 0) =>
  paraTabla({ copia: true, vistas, ...mas }, AHORA + pasan * 60_000, quien);

let pagina: Prueba;
/**
 * Called anew on each `vistas` request, so a test can swap the answer between two steps, return a
 * promise that stays pending, or reject.
 */
let da: () => CopiesTable | Promise<CopiesTable>;
let alDia: CopiesTable | null;
/**
 * Resolvers in the order the copies were requested, counted from the start of each test.
 * `copias[1]` answers the second opening even if the first is still waiting; null stands for a
 * copy that could not be opened.
 */
let copias: ((registro: object | null) => void)[];
let deAqui: RenglonDeAuditoria[];
/**
 * While this is pending, `auditorias` does not answer, which imitates a slow disk. Undefined or
 * already resolved, it holds nothing back.
 */
let llegan: Promise<void> | undefined;
/**
 * Not reset between tests, so one that changes it must put back what later tests count on.
 */
let cuenta: object = { sinNube: true };
const pedidas: [string, unknown?][] = [];

before(async () => {
  // Set before the page opens because `auditorias` may be called during startup, earlier than the
  // first `beforeEach`.
  deAqui = [];
  pagina = await abrirTodo(
    {
      cuenta: () => cuenta,
      vistas: (d: unknown) => (pedidas.push(['vistas', d]), da()),
      vistasAlDia: () => alDia,
      cerrarVista: () => true,
      abrirVista: (d: unknown) => {
        // Logs the request first, then leaves it open until the test calls the stored resolver.
        // That gap is what lets a test act while a copy is still on its way.
        pedidas.push(['abrir', d]);
        return new Promise(listo => copias.push(listo));
      },
      cambiarAuditoria: (trabajo: string) => (pedidas.push(['cambiar', trabajo]), { ok: true }),
      async auditorias() {
        await llegan;
        return { actual: null, auditorias: deAqui };
      },
    },
    `import * as abrir from './distancia/copias/renderer/abrir.ts';
     import { accionSocio } from './distancia/copias/renderer/lo_tuyo.ts';
     import { revisarDelDespacho } from './distancia/copias/renderer/quien_lo_ve.ts';
     import { recibirCambios } from './cimientos/panel/renderer/visor.ts';
     import { revisarEsperaCuenta } from './despacho/cuenta/renderer/espera.ts';
     Object.assign(window, { revisarEsperaCuenta, ...abrir, accionSocio, revisarDelDespacho, llega: recibirCambios });
     window.fila = n => document.querySelectorAll('.fila-despacho')[n];`,
  );
});
after(() => pagina.cerrar());

const ver = <T>(guion: string) => pagina.ver<T>(guion);
/**
 * Sets the answer before opening and returns once the list has opened. The `.then(() => null)`
 * keeps the wait but drops the result. It suits tables that are ready; a pending answer has to be
 * started with `void` instead.
 */
const entra = (t: CopiesTable) => {
  da = () => t;
  return ver('abrirDespacho().then(() => null)');
};
const dice = (selector: string) =>
  ver<string[]>(`textos('${selector}').map(t => t.replaceAll('\\u00a0', ' '))`);
/**
 * The smallest panel of a copy opened just to be looked at. `soloVer` is what marks it as such;
 * the test that needs this compu's own auditoría reuses it with `soloVer: null`.
 */
const registro = (empresa: string) => ({
  trabajo: `/vistas/${empresa}`,
  empresa,
  ejercicio: '2026',
  sinLeer: [],
  falla: null,
  corridas: [],
  avance: null,
  soloVer: { empresa, compu: 'c1', notas: [], compus: [] },
});

beforeEach(async () => {
  copias = [];
  alDia = null;
  deAqui = [];
  await ver('salirDelDespacho()');
  // Emptied after leaving, so requests set off by the exit itself are not counted in the next
  // test. The array is a constant captured by the handlers, hence the change of length instead of
  // a new array.
  pedidas.length = 0;
});

test('lo que tarda en abrirse no toma el lugar de lo que la persona ya está viendo', async () => {
  await entra(tabla([copia('Alfa'), copia('Beta')]));
  // Both openings are pending at once. Alfa, clicked first, is answered first, yet the title must
  // be Beta, the last one clicked.
  await ver('fila(0).click(); fila(1).click()');
  await pagina.hasta(`$('.fila-despacho[aria-busy]')`);
  copias[0]!(registro('Alfa'));
  copias[1]!(registro('Beta'));
  await pagina.hasta(`document.body.matches('.solo-ver')`);
  assert.deepEqual(await dice('#visor-titulo'), ['Beta']);
  // `void` stops `ver` from waiting on the opening. That opening ends when `copias[2]` is answered
  // on the next line, so waiting here would block the test.
  await ver(`void abrirVistaDe({ empresa: 'Beta', ejercicio: '2026', compus: [] }, 'c2')`);
  copias[2]!(null);
  await pagina.hasta(`seVe('#despacho-nota')`);

  await entra(tabla([copia('Alfa')]));
  assert.deepEqual(await dice('#visor-titulo'), ['Todas las auditorías']);
  await ver('fila(0).click()');
  await ver('salirDelDespacho()');
  // This failure arrives after the person has left: it must neither bring the list back nor leave
  // a note for the next visit. The fifth opening then fails while the list is in view, which shows
  // that the note does still appear when it should.
  copias[3]!(null);
  // An absence cannot be waited for with `hasta`, so pending work is left to settle before
  // checking that nothing appeared.
  await pagina.asienta();
  assert.equal(await ver(`seVe('#despacho')`), false);
  await entra(tabla([copia('Alfa')]));
  assert.equal(await ver(`seVe('#despacho-nota')`), false, 'la falla de una que ya se dejó');
  await ver('fila(0).click()');
  copias[4]!(null);
  await pagina.hasta(`seVe('#despacho-nota')`);
  assert.match((await dice('#despacho-nota'))[0]!, /^No se pudo abrir su copia/);
});

test('a quien sólo mira copias también se le dice lo que ya no le toca; lo demás de su cuenta, no', async () => {
  const relevo = { id: 'r1', que: 'firma', deja: true, titulo: 'Alfa, 2026', antes: 'Julián' };
  const cambio = { ahora: 'Rosa Peña', quien: 'Ana', razon: null, cuando: '2026-11-05' };
  const calidadEspera = { independencia: true, anio: 2026 };
  // The account carries two things that could be waiting: `calidadEspera` and one relevo. The
  // single expected row, with a count of 1, proves that the first is left out for someone who is
  // just looking at copies.
  cuenta = { resumen: 'Norte', calidadEspera, relevos: [{ ...relevo, ...cambio }] };
  const esperan = () => dice('#te-espera-filas .te-espera-cuanto');
  const seVe = () => ver(`seVe('#te-espera')`);
  await entra(tabla([copia('Alfa')]));
  assert.equal(await seVe(), false);
  await ver('revisarEsperaCuenta()');
  assert.deepEqual([await esperan(), await seVe()], [['Ya no te toca · 1'], true]);
  await ver('fila(0).click()');
  copias[0]!(registro('Alfa'));
  await pagina.hasta(`document.body.matches('.solo-ver')`);
  assert.deepEqual([await esperan(), await seVe()], [['Ya no te toca · 1'], true]);
  await ver('salirDelDespacho()');
  assert.equal(await seVe(), false, 'sin ninguna auditoría abierta');
  // `beforeEach` does not restore the account, so it is put back here and the page is made to read
  // it again.
  cuenta = { sinNube: true };
  await ver('revisarEsperaCuenta()');
});

test('el reloj cambia lo que dice un renglón sin hacerlo otra vez; una lista igual tampoco lo mueve', async () => {
  const fechas = [{ titulo: 'Informe', fecha: '2026-11-04' }];
  const vistas = [copia('Alfa', { resumen: { empresa: 'Alfa', fechas } })];
  await entra(tabla(vistas));
  // Keeps the row's node itself. The later `===` fails if the row was rebuilt, even with identical
  // text.
  await ver('window.antes = fila(0)');
  // 2 * 24 * 60 = 2880 minutes moves the clock from 6 to 8 November. The Informe was due on the
  // 4th, so the row must say 4 days ago, and the copy's age is now given as a date instead of in
  // minutes.
  alDia = tabla(vistas, { traida: AHORA }, {}, 2 * 24 * 60);
  await ver('vueltaDelDespachoQuieto()');
  assert.deepEqual(await dice('.despacho-proxima'), [
    'Ya venció: Informe · 4 de noviembre, hace 4 días',
  ]);
  assert.match((await dice('.despacho-detalle'))[0]!, /Al día del 6 de noviembre/);
  await ver(`$('#del-despacho').click()`);
  await pagina.hasta(`!$('#despacho-tabla').ariaBusy`);
  assert.deepEqual(pedidas.at(-1), ['vistas', { forzar: true }]);
  assert.ok(await ver('fila(0) === antes'), 'quien lo está picando no pierde su clic');
  // Lo que cambió en su auditoría sale con su hora, aunque nadie salga y vuelva a entrar.
  const hoy = copia('Alfa', { resumen: { empresa: 'Alfa', fechas, avance: { terminados: 2 } } });
  alDia = tabla([hoy, copia('Beta')], { traida: AHORA });
  await ver('vueltaDelDespachoQuieto()');
  assert.deepEqual(await dice('.fila-despacho .del-avance'), ['2 terminados']);
  assert.equal((await dice('.fila-despacho')).length, 2);
  // A quiet round that comes back as an error with no rows must not wipe the list: the two rows
  // from the previous round stay.
  alDia = { ...alDia!, estado: 'error', filas: [] };
  await ver('vueltaDelDespachoQuieto()');
  assert.equal((await dice('.fila-despacho')).length, 2);
});

test('al volver de una copia, la lista ya dice lo de ahora aunque la nube tarde', async () => {
  await entra(tabla([copia('Alfa')]));
  await ver('fila(0).click()');
  copias[0]!(registro('Alfa'));
  await pagina.hasta(`document.body.matches('.solo-ver')`);
  // The copy is 3 minutes old at AHORA and the clock advances 40, hence the 43 min expected below.
  // This table arrives while a copy is on screen, and the next request to `vistas` never answers,
  // so the text can come from nowhere else.
  alDia = tabla([copia('Alfa')], { traida: AHORA }, {}, 40);
  await ver('vueltaDelDespachoQuieto()');
  da = () => new Promise(() => {});
  await ver('void abrirDespacho()');
  assert.match((await dice('.despacho-detalle'))[0]!, /Al día hace 43 min/);
});

test('a quien ya lleva el ratón a una auditoría no se le pone otra en su lugar', async () => {
  await entra(tabla([copia('Beta')]));
  // Takes a point 20 pixels inside the first row. The click later uses the same coordinates,
  // whatever row the page has there by then.
  const [x, y] = await ver<[number, number]>(`(() => {
    const { left, top } = fila(0).getBoundingClientRect();
    return [left + 20, top + 20];
  })()`);
  // En una compu lenta, la mano se quedaría quieta antes de picar.
  await ver('performance.now = () => 1000, 0');
  await pagina.ventana.mover(x, y);
  alDia = tabla([copia('Alfa'), copia('Beta')]);
  await ver('vueltaDelDespachoQuieto()');
  await pagina.ventana.clic(x, y);
  // The second row shows up after the click: the list that puts Alfa first was held back while the
  // pointer was on Beta, not thrown away.
  await pagina.hasta(`fila(1)`);
  // The frozen clock is a property set on the object itself; deleting it uncovers the method
  // inherited from the prototype.
  await ver('delete performance.now');
  await pagina.asienta();
  // La tabla se pudo volver a pedir mientras.
  const abierta = pedidas.findLast(([que]) => que === 'abrir');
  assert.deepEqual(abierta, ['abrir', { empresa: 'Beta', ejercicio: '2026', compu: 'c1' }]);
  copias[0]!(null);
});

test('la primera copia que llega aparece ahí, sin salir y volver a entrar', async () => {
  await entra(tabla([], undefined, { todas: false }));
  assert.match((await dice('.despacho-vacia'))[0]!, /^Todavía no tienes ninguna/);
  // Ya tiene una, aunque no mande su copia.
  const sin_copia = [{ empresa: 'Alfa', ejercicio: '2026', persona: 'Ana' }];
  await entra(tabla([], undefined, { todas: false, sin_copia }));
  assert.match((await dice('.despacho-vacia'))[0]!, /en cuanto la mande, aparece aquí/);
  da = () => tabla([copia('Alfa')]);
  // `alDia` is null here, so the new row has to come from asking `vistas` again.
  await ver('vueltaDelDespachoQuieto()');
  assert.deepEqual(
    [(await dice('.fila-despacho')).length, (await dice('.despacho-vacia')).length],
    [1, 0],
  );
});

test('la de esta compu se abre de verdad, y las copias que mandan las demás quedan a la mano', async () => {
  deAqui = [auditoria('Alfa', '2026')];
  // Keys join empresa and ejercicio, as in 'Alfa:2026', and point to the trabajo on this compu.
  // That is how a listed copy is recognised as one that lives here.
  const mias = { 'Alfa:2026': deAqui[0]!.trabajo };
  // Luis entró otra vez, con otra compu.
  const deLuis = [{ compu: 'c2' }, { compu: 'c3', quitada: '2026-10-01' }].map(una =>
    copia('Alfa', { ...una, persona: 'Luis' }),
  );
  // Three copies of the same auditoría make one row. The one from c1 is this compu's own, c2
  // becomes a button, and c3 gets none because it carries `quitada`.
  await entra(tabla([copia('Alfa'), ...deLuis], { mias, compu: 'c1' }));
  assert.deepEqual(await dice('.despacho-estado'), ['En esta compu']);
  assert.deepEqual(await dice('.despacho-otras button'), ['Ver la copia de la compu de Luis']);
  await ver(`$('.despacho-otras button').click()`);
  assert.deepEqual(pedidas.at(-1), ['abrir', { empresa: 'Alfa', ejercicio: '2026', compu: 'c2' }]);
  // En un disco lento se queda en lo último que picó.
  let contestar = () => {};
  llegan = new Promise(listo => (contestar = listo));
  // The row's click has to wait for `auditorias`, which is held. When it is released, the button
  // clicked afterwards must win: the last request is 'abrir', not 'cambiar'.
  await ver(`fila(0).click(), $('.despacho-otras button').click()`);
  contestar();
  await pagina.asienta();
  assert.equal(pedidas.at(-1)![0], 'abrir');
  await ver('fila(0).click()');
  await pagina.hasta(`!document.body.matches('.en-despacho')`);
  assert.deepEqual(pedidas.at(-1), ['cambiar', deAqui[0]!.trabajo]);
  // Ni le quita la que después picó en la barra de al lado.
  const antes = pedidas.length;
  llegan = new Promise(listo => (contestar = listo));
  const suya = JSON.stringify({ trabajo: deAqui[0]!.trabajo });
  await ver(`void abrirDesdeOtraLista(${suya}), salirDelDespacho()`);
  contestar();
  await pagina.asienta();
  // Equal counts mean that the delayed opening asked for nothing at all once the person had gone
  // elsewhere.
  assert.equal(pedidas.length, antes);
});

test('se ven las del año escogido; lo que no se pudo leer, siempre, y lo archivado aparte', async () => {
  const cerrado = { resumen: { empresa: 'Vieja', legajo: 'cerrado' } };
  await entra(
    tabla([
      copia('Alfa'),
      copia('Rota', { ejercicio: '2024', error: 'Se dañó.' }),
      copia('Vieja', { ejercicio: '2025', ...cerrado }),
    ]),
  );
  const titulos = () => dice('#despacho-filas .despacho-titulo');
  // With 2026 in force, Rota stays despite being from 2024 because it carries an error, and its
  // row is disabled. Vieja, closed and from 2025, is neither listed nor counted as archived until
  // its year is chosen.
  assert.deepEqual(await titulos(), ['Alfa, 2026', 'Rota, 2024']);
  assert.equal(await ver(`fila(1).disabled`), true);
  assert.equal(await ver(`$('#despacho-archivadas')`), null);
  await ver(`$('#selector-anio [data-valor="2025"]').click()`);
  assert.deepEqual(await titulos(), ['Rota, 2024']);
  assert.deepEqual(await dice('#despacho-archivadas .cuenta'), ['1 con su legajo cerrado']);
  await ver(`$('#selector-anio [data-valor="todos"]').click()`);
  await entra(tabla([copia('Vieja', cerrado)]));
  assert.match(
    (await dice('.despacho-vacia'))[0]!,
    /^Todas tienen su legajo cerrado.*“Archivadas”/,
  );
  // La del año que sigue todavía no manda la suya.
  const sin_copia = [{ empresa: 'Vieja', ejercicio: '2027', persona: 'Ana' }];
  await entra(tabla([copia('Vieja', cerrado)], undefined, { sin_copia }));
  assert.match((await dice('.despacho-vacia'))[0]!, /^Todas las que tienen copia tienen/);
  // Ni la que se acaba de dar de alta aquí.
  deAqui = [auditoria('Vieja', '2026'), auditoria('Vieja', '2027')];
  await ver('pintarAuditorias()');
  await ver(`$('#selector-anio [data-valor="2027"]').click()`);
  assert.match((await dice('.despacho-vacia'))[0]!, /^Ninguna de 2027 con copia\./);
  // The chosen year lives in the shared page and `beforeEach` does not touch it, so the test
  // returns it to all years.
  await ver(`$('#selector-anio [data-valor="todos"]').click()`);
});

test('si no se pudieron traer, dice por qué y qué hacer; la última buena no se queda a la vista', async () => {
  await entra(tabla([copia('Alfa')]));
  da = () => Promise.reject(new Error('se cayó'));
  // Unlike the quiet round that fails, a forced opening that fails does remove the earlier rows,
  // leaving the explanation and a button to retry.
  await ver('abrirDespacho({ forzar: true }).then(() => null)');
  assert.deepEqual(await dice('.despacho-vacia'), ['No se pudieron traer las copias.']);
  assert.deepEqual(await dice('#despacho-tabla button'), ['Volver a revisar']);
  // Calls `paraTabla` directly because `tabla` would add `copia: true` and a list of vistas, and
  // this answer must have neither.
  da = () => paraTabla({ error: 'Falta Linux', sinLinux: true }, AHORA);
  await ver(`$('#despacho-tabla button').click()`);
  await pagina.hasta(`$('#despacho-tabla .boton-acento')`);
  assert.deepEqual(await dice('#despacho-tabla button'), [
    'Volver a revisar',
    'Mandar diagnóstico',
    'Preparar mi compu',
  ]);
  // Al poderse preguntar otra vez, también se sabe que ya no las puede ver.
  da = () => paraTabla({ vistas: [], sin_acceso: true, error: 'Se quitó tu acceso.' }, AHORA);
  await ver('vueltaDelDespachoQuieto()');
  assert.deepEqual(await dice('.despacho-vacia'), ['Se quitó tu acceso.']);
  // O que la copia está apagada.
  da = () => paraTabla({ copia: false }, AHORA, { prende: true });
  await ver('vueltaDelDespachoQuieto()');
  assert.deepEqual(await dice('#despacho-tabla button'), ['Prenderla en Tu cuenta']);
  assert.deepEqual(await dice('#del-despacho-detalle'), ['La copia está apagada']);
});

test('cada paso del socio lo lleva a la auditoría que lo espera, sin abrir de más', async () => {
  const con = (empresa: string, avance: object, mas?: Partial<CopyEntry>) =>
    copia(empresa, { resumen: { empresa, avance }, ...mas });
  da = () =>
    tabla([
      // La firma otro: la ve, y no la aprueba.
      con('Alfa', { por_aprobar: 1 }, { porque: 'todas' }),
      con('Beta', { por_aprobar: 2 }, { porque: 'firma' }),
    ]);
  // Not awaited: the step does not finish until the copy it opens is answered below. Alfa comes
  // first and has something to approve, but its `porque` is 'todas', so Beta, with 'firma', is the
  // one opened.
  void ver(`accionSocio('aprobar').then(() => null)`);
  await pagina.hasta(`$('.fila-despacho[aria-busy]')`);
  assert.deepEqual(pedidas.at(-1), ['abrir', { empresa: 'Beta', ejercicio: '2026', compu: 'c1' }]);
  copias[0]!(registro('Beta'));
  await pagina.hasta(`document.body.matches('.solo-ver')`);

  // De las que sólo se miran, nada se pinta ni cuenta como abierto.
  const buscando = ver(`accionSocio('asi').then(() => null)`);
  // The search opens both copies with `buscar: true`. Neither panel holds anything to decide, so
  // the list must remain on screen throughout and end with a note.
  for (const cual of [1, 2]) {
    await pagina.hasta(`$('#despacho-filas .fila-despacho')`);
    // Waits until the request for this index exists; calling its resolver earlier would fail.
    while (copias.length <= cual) await pagina.asienta();
    assert.equal((pedidas.at(-1) as [string, { buscar?: boolean }])[1].buscar, true);
    copias[cual]!(registro('Alfa'));
  }
  await buscando;
  assert.match((await dice('#despacho-nota'))[0]!, /^Hoy nada espera tu “Así”/);
  assert.deepEqual(await dice('#visor-titulo'), ['Todas las auditorías']);

  // En un despacho grande no se abren todas: primero las que dicen que hay algo por decidir.
  const muchas = Array.from({ length: 14 }, (_, i) => copia(`A${10 + i}`));
  const resumen = { empresa: 'Zeta', te_espera: { para_decidir: 1 } };
  da = () => tabla([...muchas, copia('Zeta', { resumen })]);
  void ver(`accionSocio('asi').then(() => null)`);
  while (copias.length <= 3) await pagina.asienta();
  assert.equal((pedidas.at(-1) as [string, { empresa: string }])[1].empresa, 'Zeta');
  await ver('salirDelDespacho()');
  copias[3]!(null);
});

test('sin las copias de hoy, al socio no se le dice que nada lo espera', async () => {
  const casos: [CopiesTable, string][] = [
    [tabla([copia('Alfa')]), 'Hoy nada espera tu revisión'],
    [tabla([copia('Alfa')], {}, { sin_red: true, error: 'x' }), 'La nube no contesta'],
    [paraTabla({ error: 'x' }, AHORA), ''],
  ];
  for (const [llega, nota] of casos) {
    da = () => llega;
    await ver(`accionSocio('aprobar').then(() => null)`);
    // Compares just as many characters as the expected text has: 27 for 'Hoy nada espera tu
    // revisión'. For a length of 0, `slice(0, 0)` would match any note, so up to 99 characters are
    // compared instead.
    assert.equal((await dice('#despacho-nota'))[0]!.slice(0, nota.length || 99), nota);
  }
});

test('lo que alguien insistió se decide en la copia de su compu, aunque la de otra sea más nueva o viva aquí', async () => {
  const resumen = { empresa: 'Gama', te_espera: { autorizar: 1 } };
  // The c1 copy is newer, 6 November against the 1st, and also lives on this compu. The c2 copy is
  // still the one to open because it alone carries `autorizar`.
  const deDos = [copia('Gama'), copia('Gama', { resumen, compu: 'c2', hora: '2026-11-01' })];
  da = () => tabla(deDos, { mias: { 'Gama:2026': '/gama' as Trabajo }, compu: 'c1' });
  void ver(`accionSocio('insistio').then(() => null)`);
  await pagina.hasta(`$('.fila-despacho[aria-busy]')`);
  assert.deepEqual(pedidas.at(-1), ['abrir', { empresa: 'Gama', ejercicio: '2026', compu: 'c2' }]);
  copias[0]!(null);
});

test('si la que espera al socio es de esta compu, lo lleva a su lugar en cuanto llega su panel', async () => {
  const papeles = [{ rubro: '500', nombre: 'Bancos', estado: 'listo', corrida: 'c' }];
  const avance = { rubros: [{ clave: '500', nombre: 'Efectivo' }], papeles };
  const fundamento = { cita: 'NIA 500' };
  const uno = { id: 'P1', ejercicio: '2026', estado: 'abierta', titulo: '¿Se cobra?', fundamento };
  const pendientes = pendientesDelEjercicio({ pendientes: [uno] }, '2026', new Map(), null);
  // Each case pairs the counts announced in the list with the items that arrive later in the
  // panel, plus the section that must end up unfolded. `as const` keeps each entry a tuple with
  // its own types when it is taken apart in the loop.
  const casos = [
    ['aprobar', 'Alfa', { avance: { por_aprobar: 1 } }, { avance }, '#lista-revisar'],
    ['asi', 'Beta', { te_espera: { pendientes: 1 } }, { pendientes }, '#lista-pendientes'],
  ] as const;
  for (const [paso, empresa, espera, trae, lista] of casos) {
    deAqui = [auditoria(empresa, '2026')];
    const { trabajo } = deAqui[0]!;
    const suya = copia(empresa, { resumen: { empresa, ...espera } });
    da = () => tabla([suya], { mias: { [`${empresa}:2026`]: trabajo }, compu: 'c1' });
    // This one can be awaited: the auditoría is local, so it goes through `cambiarAuditoria`,
    // which answers at once, and no copy is left pending.
    await ver(`accionSocio('${paso}').then(() => null)`);
    assert.deepEqual(pedidas.at(-1), ['cambiar', trabajo]);
    const panel = { trabajo, empresa, ejercicio: '2026', sinLeer: [], corridas: [] };
    // The step was asked for before there was a panel. Delivering it now must unfold the right
    // section without a second click.
    await ver(`llega(${JSON.stringify({ ...panel, ...trae })})`);
    await pagina.hasta(`$('${lista} .plegable-boton').ariaExpanded === 'true'`);
  }
});

test('quien ve las copias tiene por dónde entrar; si aquí no lleva ninguna, entra solo', async () => {
  assert.equal(await ver(`seVe('#del-despacho-lateral')`), false);
  da = () => tabla([copia('Alfa', { porque: 'firma' })], {}, { todas: false });
  // With `deAqui` empty there is nothing of this compu's own to show, so learning that the account
  // sees copies is enough to enter the list. With one in `deAqui`, further down, the same
  // permission leaves the person where they were.
  cuenta = { veVistas: true, veTodas: false };
  await ver('revisarDelDespacho().then(() => null)');
  await pagina.hasta(`seVe('#despacho') && seVe('#del-despacho')`);
  assert.deepEqual(await dice('#visor-titulo, #del-despacho .nombre-auditoria'), [
    'Tus auditorías',
    'Tus auditorías',
  ]);
  assert.equal(await ver(`seVe('#despacho-primera')`), false, 'el despacho ya tiene una');
  await entra(tabla([]));
  await pagina.hasta(`seVe('#despacho-primera')`);
  deAqui = [auditoria('Mía', '2026')];
  cuenta = { sinNube: true };
  await ver('revisarDelDespacho().then(() => null)');
  assert.equal(await ver(`seVe('#del-despacho-lateral')`), false);
  assert.equal(await ver(`seVe('#despacho')`), false, 'sin acceso no se queda mirándolas');
  // Aunque todavía no abra la lista, ahí no dice otra cosa que adentro.
  for (const [prendida, detalle] of [
    [false, 'La copia está apagada'],
    [true, 'De todas las compus'],
  ] as const) {
    cuenta = { veVistas: true, copia: { existe: true, prendida } };
    await ver('revisarDelDespacho().then(() => null)');
    await pagina.asienta();
    assert.deepEqual(await dice('#del-despacho-detalle'), [detalle]);
  }
  assert.equal(await ver(`seVe('#despacho')`), false, 'aquí lleva una: se queda en ella');
  // Le quitaron el papel con que las veía mientras miraba una.
  await entra(tabla([copia('Alfa')]));
  cuenta = { veVistas: false };
  await ver('revisarDelDespacho().then(() => null)');
  assert.equal(await ver(`seVe('#despacho')`), false);
  assert.match((await dice('#mensajes')).join(), /Ya no ves las auditorías de otras compus/);
});

test('con la nube callada, quien ya veía las del despacho entra a ellas desde el principio', async t => {
  // Needs its own page because what matters is the startup, with `cuenta` and `vistas` never
  // answering. All that can tell it the person sees copies is `entrada`.
  const callada = await abrirTodo({
    cuenta: () => new Promise(() => {}),
    entrada: () => ({ yaVio: true, veCopias: true }),
    cerrarVista: () => true,
    vistas: () => new Promise(() => {}),
    vistasAlDia: () => null,
  });
  // Registered before any check, so the second page is closed even if one of them fails.
  t.after(() => callada.cerrar());
  await callada.hasta(`seVe('#del-despacho') && seVe('#despacho')`);
  assert.equal(await callada.ver(`seVe('#visor-vacio')`), false);
});

test('que todavía no había ninguna copia no se queda dicho al dejar de mirar', async () => {
  await entra(tabla([]));
  assert.deepEqual(await dice('#del-despacho-detalle'), ['Ninguna copia todavía']);
  await ver('salirDelDespacho()');
  assert.deepEqual(await dice('#del-despacho-detalle'), ['De todas las compus']);
});

test('la que lleva otra compu también se halla desde su auditoría, y la lista de entonces no la quita', async () => {
  // The `!` tells TypeScript that it will be assigned: that happens when the page asks for the
  // list and the promise is created, so calling it earlier would fail.
  let llega!: (t: CopiesTable) => void;
  await entra(tabla([copia('Alfa')]));
  await ver('salirDelDespacho()');
  da = () => new Promise(listo => (llega = listo));
  await ver('void copiasParaBuscar()[0].ir()');
  await pagina.hasta(`$('.fila-despacho[aria-busy]')`);
  copias[0]!(registro('Alfa'));
  await pagina.hasta(`document.body.matches('.en-despacho.solo-ver')`);
  // The list arrives with a copy already on screen. It must not replace it, but it must be kept:
  // the next opening gets no answer and still shows Beta, which came in this table alone.
  llega(tabla([copia('Alfa'), copia('Beta')]));
  await pagina.asienta();
  assert.deepEqual(await dice('#visor-titulo'), ['Alfa']);
  da = () => new Promise(() => {});
  await ver('void abrirDespacho()');
  assert.deepEqual(await dice('.despacho-titulo'), ['Alfa, 2026', 'Beta, 2026']);
});

test('“Buscar” halla la que lleva otra compu aunque nadie haya entrado a verlas, sin cambiar lo escogido', async () => {
  let llega!: (t: CopiesTable) => void;
  deAqui = [auditoria('Beta Dos', '2026')];
  await entra({ ...tabla([]), estado: 'error' });
  await ver('salirDelDespacho()');
  da = () => new Promise(listo => (llega = listo));
  // The account left by an earlier test has `veVistas: false`, so the entry is made visible by
  // hand.
  await ver(`$('#del-despacho-lateral').hidden = false`);
  await pagina.pica('#buscar-boton');
  await pagina.ventana.escribir('beta');
  const hallo = (n: number) => pagina.hasta(`textos('.buscar-item b').length === ${n}`);
  await hallo(1);
  await pagina.ventana.escribir(' tres');
  assert.match((await dice('#buscar-nota'))[0]!, /^Todavía no encuentro “beta tres”/);
  // Selects the text already in the box so that what is typed next replaces it instead of being
  // added to it.
  await ver(`$('#buscar-caja').select()`);
  await pagina.ventana.escribir('beta');
  llega(tabla([copia('Beta')]));
  await hallo(2);
  assert.deepEqual(await dice('.buscar-item b'), ['Beta Dos', 'Beta, 2026']);
  // The result from the other compu is added below and the selection stays on Beta Dos, so a
  // person about to confirm does not open something else.
  assert.deepEqual(await dice('.buscar-item[aria-selected="true"] b'), ['Beta Dos']);
  await pagina.ventana.tecla('Escape');

  // La que otra compu empezó después también se halla.
  da = () => tabla([copia('Beta'), copia('Beta Nueva')]);
  // Moves the page's clock forward 60 seconds so the list already obtained counts as old and is
  // requested again. The original method is kept as `antes` and invoked with `call`, since it
  // needs `performance` as its receiver.
  await ver(
    `void (performance.now = (antes => () => antes.call(performance) + 60_000)(performance.now))`,
  );
  await pagina.pica('#buscar-boton');
  await pagina.ventana.escribir('beta');
  await hallo(3);
  await pagina.ventana.tecla('Escape');
});

test('desde la de esta compu se llega a la copia de otra, a decidir lo que ahí espera al socio que firma', async () => {
  const { trabajo } = auditoria('Alfa', '2026');
  const otra = copia('Alfa', { compu: 'c2', persona: 'Luis' });
  const lista = tabla([copia('Alfa'), otra], { mias: { 'Alfa:2026': trabajo }, compu: 'c1' });
  // A script, not a result: each time it runs, it delivers this compu's own Alfa, which is the
  // starting point for looking up the copy on c2.
  const seVe = `llega(${JSON.stringify({ ...registro('Alfa'), trabajo, soloVer: null })})`;
  await ver(seVe);
  // Quien se va a otra parte mientras llega la lista se queda ahí.
  let llega = (_: CopiesTable) => {};
  da = () => new Promise(listo => (llega = listo));
  await ver(`void abrirLaCopiaDe('c2')`);
  await pagina.asienta();
  await ver('salirDelDespacho()');
  llega(lista);
  await pagina.asienta();
  // The last request is still the one for the list, so no 'abrir' followed when it arrived after
  // the person had left.
  assert.equal(pedidas.at(-1)![0], 'vistas');

  da = () => lista;
  await ver(seVe);
  await ver(`void abrirLaCopiaDe('c2')`);
  await pagina.asienta();
  assert.deepEqual(pedidas.at(-1), ['abrir', { empresa: 'Alfa', ejercicio: '2026', compu: 'c2' }]);

  // Si no se abrió porque la copia está apagada, se dice eso y no que lo intente otra vez.
  da = () => ({ ...tabla([]), estado: 'apagada', nota: 'La copia para el socio está apagada.' });
  await ver('salirDelDespacho()');
  await ver(seVe);
  await ver(`void abrirLaCopiaDe('c2')`);
  await pagina.asienta();
  assert.deepEqual(await dice('#despacho-nota'), ['La copia para el socio está apagada.']);
  // Ya prendida, deja de decirse.
  da = () => lista;
  await ver('vueltaDelDespachoQuieto()');
  await pagina.asienta();
  // Reads `textContent` directly, which returns the text even if the note is hidden: the old
  // message must be erased, not just out of sight.
  assert.equal(await ver(`document.querySelector('#despacho-nota').textContent`), '');
});
