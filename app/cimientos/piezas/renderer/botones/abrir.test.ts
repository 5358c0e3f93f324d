/*
 * Runs the opening buttons on a real page and checks what a person would find on them: their
 * state, their title and the globe. The page's script keeps in 'contestar' the resolver of the
 * latest request, so each test decides when and what it answers. Usually a test clicks, waits past
 * one of the delays in abrir.ts, looks, answers and looks again. The page and its globals are
 * shared by the tests, so a request or an open globe left behind would reach the next one.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { abrirPagina, type Prueba } from '../../../../../escritorio/pagina_de_prueba.ts';

let prueba: Prueba;
// 'contesta' first reports zero copies in progress and then resolves, so a button still waiting
// goes back to “Abriendo…” before its answer arrives. 'pedidos' grows inside the handlers of the
// sheet's buttons, so a click stopped earlier does not count.
before(async () => {
  prueba = await abrirPagina({
    seDeja: true,
    estilos: '@import "./casa/renderer/estilos/estilos.css";',
    cuerpo: `<div class="app" id="app"><div id="hoja">
      <button class="boton-vidrio" id="abrir" title="El papel">Abrir</button>
      <button id="archivo">Caja.xlsx</button><div id="filas"></div></div>
      <div class="globo" id="globo" popover>${[
        'titulo',
        'que',
        'renglones',
        'estado',
        'nota',
        'botones',
      ]
        .map(parte => `<p id="globo-${parte}"></p>`)
        .join('')}</div></div>`,
    guion: `
      import { abrirDesde, abriendo, alPrepararCopia, montarAbrir, soltarAperturas, trasAbrir } from './cimientos/piezas/renderer/botones/abrir.ts';
      import { montarApagados } from './cimientos/piezas/renderer/botones/apagar.ts';
      import { botonQueArma } from './cimientos/piezas/renderer/botones/espera.ts';
      import { montarGlobo, olvidarBotones } from './cimientos/piezas/renderer/botones/globo.ts';
      import { ponerFilas } from './cimientos/piezas/renderer/filas_vivas.ts';
      import { boton, con, nodo } from './cimientos/piezas/renderer/nodo.ts';
      import { ponerVecinos } from './cimientos/piezas/renderer/vecinos.ts';
      const $ = s => document.querySelector(s);
      montarApagados();
      montarGlobo();
      montarAbrir();
      let contestar;
      window.pedidos = 0;
      for (const boton of document.querySelectorAll('#hoja button'))
        boton.onclick = async () => {
          pedidos++;
          trasAbrir(boton, await abriendo(new Promise(listo => { contestar = listo; })));
        };
      const renglon = () => {
        const suyo = boton('boton-vidrio', 'Abrir', () =>
          abrirDesde(suyo, new Promise(listo => { contestar = listo; })));
        return con(nodo('div'), suyo);
      };
      Object.assign(window, {
        pintar: nota => ponerFilas($('#filas'), [nota], { clave: () => 'papel', fila: renglon }),
        $, abrirDesde, soltarAperturas, olvidarBotones, ponerVecinos, alPrepararCopia, botonQueArma,
        quienContesta: () => contestar,
        contesta: que => { alPrepararCopia(0); contestar(que); },
        estado: id => {
          const boton = $('#' + id);
          return [boton.ariaDisabled === 'true', boton.title];
        },
        globo: () => $('#globo:popover-open')?.innerText.trim().split(/\\n+/)[0] ?? null,
      });
    `,
  });
});
after(() => prueba.cerrar());
const ver = <T>(expresion: string) => prueba.ver<T>(expresion);
// Closes the globe and resets the count, but it does not settle requests: a test that leaves one
// waiting has to answer it itself.
beforeEach(() =>
  ver('$("#globo").matches(":popover-open") && $("#globo").hidePopover(); pedidos = 0'),
);

const PREPARANDO = 'Preparando una copia para abrirla en esta compu…';

test('lo que abre rápido no cambia nada', async () => {
  // All in one go: the answer arrives before the 300 ms that a copy waits to be noticed. The pause
  // of 350 ms then shows that the timer was cancelled and not just late.
  await ver(`$('#abrir').click(); alPrepararCopia(1); contesta({ ok: true })`);
  await prueba.asienta(350);
  assert.deepEqual(await ver(`[estado('abrir'), globo()]`), [[false, 'El papel'], null]);
});

test('una copia que tarda se dice en su botón, no toma otro clic y al final deja su aviso', async () => {
  // The second click comes before the button is turned off, so what stops it is the capture
  // listener, which finds a request still waiting. That is why 'pedidos' stays at 1.
  await ver(`$('#archivo').click(); alPrepararCopia(1); $('#archivo').click()`);
  await prueba.asienta(400);
  // At 400 ms the 300 have passed, and this button has none of the pill classes, so its globe
  // opens at once instead of 2700 ms later.
  assert.deepEqual(await ver(`[estado('archivo'), globo(), pedidos]`), [
    [true, PREPARANDO],
    PREPARANDO,
    1,
  ]);
  await ver(`contesta({ ok: true, copia: { titulo: 'Es una copia para revisar' } })`);
  await prueba.asienta();
  assert.deepEqual(await ver(`[estado('archivo'), globo()]`), [
    [false, ''],
    'Es una copia para revisar',
  ]);
});

test('en un disco lento lo dice y no lo abre dos veces', async () => {
  await ver(`$('#abrir').click(); $('#abrir').click()`);
  // With no copy in progress the button takes 700 ms to say “Abriendo…”, so this waits for the
  // state and not for a fixed time.
  await prueba.hasta(`estado('abrir')[0]`);
  assert.deepEqual(await ver(`[estado('abrir'), pedidos]`), [[true, 'Abriendo…'], 1]);
  // En lugar de su texto gira algo: se ve ocupado, no apagado.
  const gira = `getComputedStyle($('#abrir'), '::before').content !== 'none'`;
  assert.equal(await ver(gira), true);
  await ver(`contesta({ ok: true })`);
  await prueba.asienta();
  assert.deepEqual(await ver(`[estado('abrir'), globo()]`), [[false, 'El papel'], null]);
  assert.equal(await ver(gira), false);
});

test('lo que todavía abre la auditoría de antes no ocupa el botón de ésta, ni deja ahí su aviso', async () => {
  // Keeps the first resolver aside, because the second click replaces 'contestar' with its own.
  await ver(`$('#abrir').click(); deAntes = quienContesta()`);
  await prueba.hasta(`estado('abrir')[0]`);
  // Letting go of the openings forgets the first request, so the button takes another click at
  // once: 'pedidos' reaches 2 and the new wait has not turned it off yet.
  await ver(`soltarAperturas(), $('#abrir').click()`);
  assert.deepEqual(await ver(`[estado('abrir')[0], pedidos]`), [false, 2]);
  // The late answer is not among the button's current requests, so it leaves no notice and does
  // not end the second wait, which still gets to say “Abriendo…”.
  await ver(`deAntes({ ok: true, copia: { titulo: 'Es una copia para revisar' } })`);
  await prueba.hasta(`estado('abrir')[0]`);
  assert.equal(await ver('globo()'), null);
  // Answers the second request so that it does not stay waiting on '#abrir' for the tests that
  // follow.
  await ver(`contesta({ ok: true })`);
});

test('si su renglón se pinta otra vez, lo que pasó al abrir se dice en el de ahora, y ahí se queda', async () => {
  for (const [respuesta, dice] of [
    [`{ ok: true, copia: { titulo: 'Es una copia para revisar' } }`, 'Es una copia para revisar'],
    [`{ error: 'No llegó.', aviso: { titulo: 'Todavía no llega' } }`, 'Todavía no llega'],
    [`{ error: 'Ya no está ese archivo.' }`, 'Ya no está ese archivo.'],
  ]) {
    // The row is replaced between the click and the answer, so the button that asked is no longer
    // the one on the page.
    await ver(`pintar('una'), $('#filas button').click(), pintar('otra'), contesta(${respuesta})`);
    await prueba.asienta();
    assert.equal(await ver('globo()'), dice);
    await ver(`pintar('y otra')`);
    await prueba.asienta();
    assert.equal(await ver('globo()'), dice);
    // beforeEach runs once per test, not per turn of this loop, so the globe is closed here;
    // otherwise the next turn could read the earlier one.
    await ver(`$('#globo').hidePopover()`);
  }
  // Mientras dice que abre, su renglón espera: otro clic no lo abre otra vez.
  await ver(
    `ponerVecinos({ pintarLoQueLlego: () => pintar('la última') }), $('#filas button').click()`,
  );
  await prueba.hasta(`$('#filas button').title === 'Abriendo…'`);
  assert.equal(await ver(`pintar('la última')`), false);
  await ver(
    `viejo = $('#filas button'), contesta({ ok: true, copia: { titulo: 'Es una copia' } })`,
  );
  await prueba.asienta();
  // The answer itself asks for the pending paint through pintarLoQueLlego. The old button leaves
  // the page, and the notice has to come out on the one that took its place.
  assert.deepEqual(await ver(`[viejo.isConnected, globo()]`), [false, 'Es una copia']);
});

test('lo que arma algo no empieza otro hasta que acaba', async () => {
  await ver(`window.armados = [],
    window.word = botonQueArma('', 'En Word', () => new Promise(listo => { armados.push(listo); })),
    $('#hoja').append(word), word.click(), word.click()`);
  // Here the button is really disabled, not just marked with aria-disabled, and the second click
  // arms nothing.
  assert.deepEqual(await ver('[armados.length, word.disabled]'), [1, true]);
  await ver('armados[0]()');
  await prueba.hasta('!word.disabled');
});

test('si no abrió, el botón dice por qué; si todavía no llega, se puede intentar otra vez', async () => {
  // Two phrases compete: trasAbrir leaves “No llegó.” first, and the fuller notice, sent with a
  // timer of 0, takes its place.
  await ver(
    `$('#abrir').click(); contesta({ error: 'No llegó.', aviso: { titulo: 'Todavía no llega' } })`,
  );
  await prueba.asienta();
  assert.deepEqual(await ver(`[estado('abrir')[0], globo()]`), [false, 'Todavía no llega']);
  await ver(`$('#abrir').click(); contesta({ error: 'Ya no está ese archivo.' })`);
  await prueba.asienta();
  assert.deepEqual(await ver(`[estado('abrir')[0], globo()]`), [false, 'Ya no está ese archivo.']);
  await ver(`$('#abrir').click(); contesta({ ok: true })`);
  // The count of 3 proves that neither failure left the button blocked.
  assert.equal(await ver('pedidos'), 3);
});

test('la nota que tardó en leerse no se abre sobre la auditoría de otro cliente', async () => {
  await ver(`leidas = []; ponerVecinos({ leerNota: nota => leidas.push(nota) })`);
  // In the second turn olvidarBotones runs after the request and before its answer is handled, so
  // abrirDesde finds that the view is no longer the same and does not read the note.
  for (const [nota, seVa] of [
    ['una', false],
    ['otra', true],
  ])
    await ver(`(async () => {
      const llega = abrirDesde($('#abrir'), Promise.resolve({ nota: '${nota}' }));
      if (${seVa}) olvidarBotones();
      await llega;
    })()`);
  assert.deepEqual(await ver('leidas'), ['una']);
});

test('una hoja ya cerrada no recibe un globo suelto', async () => {
  // The sheet is hidden with the request still in the air, so the copy's notice arrives when its
  // button is no longer in view.
  await ver(
    `$('#archivo').click(); $('#hoja').hidden = true; contesta({ ok: true, copia: { titulo: 'Es una copia' } })`,
  );
  await prueba.asienta();
  assert.equal(await ver('globo()'), null);
});
