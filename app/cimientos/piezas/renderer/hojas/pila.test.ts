/*
 * Mounts a small page holding seven sheets together with the real stack, focus, keyboard and
 * double-click pieces, then drives it with clicks and keys and reads the result back from inside
 * the page. The page is opened once and shared, so before each test the stack is emptied and the
 * `cerradas` log cleared. Handlers and attributes are not restored: from the test that counts
 * clicks onward, `#abrir` no longer carries its first handler, so the order of the tests matters.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { abrirPagina, type Prueba } from '../../../../../escritorio/pagina_de_prueba.ts';

/**
 * The classes are the ones `montar` looks for: `.hoja-fondo[id]` to enter the stack, `.hoja-cabeza
 * > .redondo` for the X, `.hoja-nombre` to hold the arrow. Passing `hoja-letrero` as `clase` makes
 * `esPregunta` true, so that sheet gets no arrow.
 */
const hoja = (id: string, clase = '') => `
  <div class="hoja-fondo" id="${id}" hidden><section class="hoja ${clase}" role="dialog">
    <header class="hoja-cabeza">
      <div class="hoja-nombre"><h2>Hoja ${id}</h2></div>
      <button class="redondo cerrar">X</button>
    </header>
    <p>Texto</p><button class="otra">Otra</button>
  </section></div>`;

let prueba: Prueba;
let pagina: Prueba['ventana'];
before(async () => {
  // `#nota-atras` is the mould cloned for the arrows; without it no sheet would get one. Only `a`
  // and `c` have an entry in `cierres`, so when the stack closes `b` or `escribe` it just hides
  // them and nothing is logged.
  prueba = await abrirPagina({
    seDeja: true,
    estilos: '@import "./casa/renderer/estilos/estilos.css";',
    cuerpo: `<div class="app" id="app"><button id="abrir">Abrir</button>
        <div hidden><button id="nota-atras">‹</button></div>
        ${['a', 'b', 'c'].map(id => hoja(id)).join('')}${hoja('escribe')}${hoja('letrero', 'hoja-letrero')}
        <section class="vista">${hoja('lejos')}</section></div>`,
    guion: `
    import { montarApagados } from './cimientos/piezas/renderer/botones/apagar.ts';
    import * as DobleClic from './cimientos/piezas/renderer/botones/dobleclic.ts';
    import * as FocoHojas from './cimientos/piezas/renderer/hojas/foco.ts';
    import * as Hojas from './cimientos/piezas/renderer/hojas/pila.ts';
    import { montarLugar } from './cimientos/piezas/renderer/teclado/lugar.ts';
    const $ = s => document.querySelector(s);
    const cerradas = [];
    const cerrar = id => () => { cerradas.push(id); $('#' + id).hidden = true; };
    for (const x of document.querySelectorAll('.cerrar'))
      x.onclick = cerrar(x.closest('.hoja-fondo').id);
    const abre = (boton, id) => { $(boton).onclick = () => { $('#' + id).hidden = false; }; };
    abre('#abrir', 'c');
    abre('#c .otra', 'a');
    abre('#a .otra', 'b');
    montarApagados();
    montarLugar();
    FocoHojas.montar();
    DobleClic.montar();
    const pilaHojas = Hojas.montar(document, {
      cierres: { a: cerrar('a'), c: cerrar('c') },
      seQuedan: ['escribe'],
    });
    const rotulo = id => {
      pilaHojas.alDia();
      const flecha = $('#' + id + ' .hoja-atras');
      return flecha.hidden ? null : flecha.getAttribute('aria-label');
    };
    const abiertas = () => pilaHojas.alDia() ?? pilaHojas.pila.ids.join(' ');
    Object.assign(window, { $, cerradas, pilaHojas, rotulo, abiertas });
    `,
  });
  pagina = prueba.ventana;
});
after(() => prueba.cerrar());
// `cerrarTodas` runs the closers of `a` and `c`, which write to `cerradas`, so the log has to be
// emptied again afterwards.
beforeEach(() =>
  pagina.evaluar('cerradas.length = 0; pilaHojas.cerrarTodas(); cerradas.length = 0'),
);

/**
 * Inside the page `alDia()` returns undefined, so `??` goes on to the ids, already up to date and
 * listed from bottom to top.
 */
const abiertas = () => pagina.evaluar<string>('abiertas()');
const foco = () =>
  pagina.evaluar<string>(
    '((document.activeElement.closest(".hoja-fondo")?.id ?? "") + " " + (document.activeElement.textContent.trim())).trim()',
  );
const picar = (selector: string, veces = 1) => prueba.pica(selector, { veces });

test('la última hoja va al frente y su flecha regresa al botón que la abrió', async () => {
  await picar('#abrir');
  await picar('#c .otra');
  await picar('#a .otra');
  assert.equal(await abiertas(), 'c a b');
  // `c` has nothing beneath it, so its arrow stays hidden and `rotulo` gives null; each sheet
  // above names the title of the one just below.
  assert.deepEqual(
    await pagina.evaluar('["c", "a", "b"].map(id => [$("#" + id).style.zIndex, rotulo(id)])'),
    [
      ['50', null],
      ['51', 'Regresar a “Hoja c”'],
      ['52', 'Regresar a “Hoja a”'],
    ],
  );
  // Se cierra sola la de en medio: la de arriba ahora regresa a la otra.
  await pagina.evaluar('$("#a").hidden = true');
  // Hiding `a` leaves `b` on top, so `seCerro` stays false and the focus isn't moved; `pintar`
  // still runs and relabels the arrow of `b`.
  assert.equal(await pagina.evaluar('rotulo("b")'), 'Regresar a “Hoja c”');
  await picar('#b .hoja-atras');
  assert.equal(await abiertas(), 'c');
  assert.equal(await foco(), 'c Otra');
});

test('Escape regresa una hoja y la X las cierra todas, cada una a su modo', async () => {
  await picar('#abrir');
  await picar('#c .otra');
  await picar('#a .otra');
  await pagina.tecla('Escape');
  assert.equal(await abiertas(), 'c a');
  // A key held down keeps sending keydowns with `repeat` true. One is made by hand here, and it
  // must not take `a` away too.
  await pagina.evaluar(`document.activeElement.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Escape', repeat: true, bubbles: true }))`);
  assert.equal(await abiertas(), 'c a', 'aunque siga apretada');
  await picar('#a .otra');
  await picar('#b .cerrar');
  assert.equal(await abiertas(), '');
  // `b` is logged by its own `onclick`, which was set before `montar` added `conLaX` and so runs
  // first. `conLaX` then leaves `b` out and closes the rest from top to bottom: `a`, `c`.
  assert.deepEqual(await pagina.evaluar('cerradas'), ['b', 'a', 'c']);
  assert.equal(await foco(), 'Abrir');
});

test('la X regresa a la hoja donde se escribía, y la de ésa sí las cierra todas', async () => {
  await picar('#abrir');
  await pagina.evaluar('$("#escribe").hidden = false; $("#escribe .otra").focus()');
  await pagina.evaluar('$("#a").hidden = false; pilaHojas.alDia(); $("#b").hidden = false');
  // Below `b` lie `a`, `escribe`, `c`. `escribe` is found at index 1, so `slice(0, 1)` closes only
  // `a` and the stack stops at `escribe`.
  await picar('#b .cerrar');
  assert.equal(await abiertas(), 'c escribe');
  assert.equal(await foco(), 'escribe Otra');
  // Its own sheet is left out of the search, so only `c` remains, the index is -1 and everything
  // gets closed.
  await picar('#escribe .cerrar');
  assert.equal(await abiertas(), '');
});

test('el letrero queda encima, y Escape no lo contesta', async () => {
  // `letrero` opens first and `a` after it, so opening order alone would put `a` in front.
  await pagina.evaluar('$("#letrero").hidden = false; pilaHojas.alDia(); $("#a").hidden = false');
  await abiertas();
  assert.equal(
    await pagina.evaluar('Number($("#letrero").style.zIndex) > Number($("#a").style.zIndex)'),
    true,
  );
  // Ni cierra la que tapa, ni lo que se teclea le llega.
  await pagina.evaluar('$("#b").hidden = false; $("#b .cerrar").focus()');
  // `b` opened beneath `letrero`, so `pila.tope` is not `b` and `anotar` takes the focus from its
  // X to the sheet in front.
  assert.equal(await pagina.evaluar('$("#letrero").contains(document.activeElement)'), true);
  await pagina.tecla('Escape');
  assert.equal(await abiertas(), 'a b letrero');
  await pagina.evaluar('$("#a").hidden = $("#b").hidden = true');
});

test('Tab da la vuelta en la hoja del frente', async () => {
  await pagina.evaluar('$("#abrir").focus(); $("#c").hidden = false');
  const vuelta = [];
  // Alone in the stack, `c` has its arrow hidden, leaving X and Otra as stops. The third Tab wraps
  // from Otra to X, and Shift+Tab wraps back.
  for (const shift of [false, false, false, true]) {
    await pagina.tecla('Tab', { shift });
    vuelta.push(await foco());
  }
  assert.deepEqual(vuelta, ['c X', 'c Otra', 'c X', 'c Otra']);
  // Un texto largo, que se recorre con las flechas, no lo regresa al principio.
  await pagina.evaluar('$("#c p").style.cssText = "height: 4px; overflow: auto"');
  // The paragraph now scrolls and becomes a stop of its own. Starting on Otra, three Tabs pass X
  // and Texto and end on Otra again.
  for (const _ of ['X', 'Texto', 'Otra']) await pagina.tecla('Tab');
  assert.equal(await foco(), 'c Otra');
  await pagina.evaluar('$("#c p").style.cssText = ""');
});

test('una hoja abierta en una vista que no se ve no se queda con el teclado', async () => {
  await pagina.evaluar('$("#lejos").hidden = false; $("#abrir").focus()');
  await pagina.tecla('Escape');
  assert.equal(await abiertas(), 'lejos');
  // Telling the stack that `lejos` closed and opened puts it above `c` without touching `hidden`.
  // Escape must skip it, because `enPantalla` rejects it, and close `c`.
  await pagina.evaluar(
    '$("#c").hidden = false; pilaHojas.alDia(); pilaHojas.pila.visto("lejos", false); pilaHojas.pila.visto("lejos", true)',
  );
  await pagina.tecla('Escape');
  assert.equal(await abiertas(), 'lejos');
});

test('quien abre una hoja con doble clic ya está en ella', async () => {
  await picar('#abrir', 2);
  assert.equal(await pagina.evaluar('$("#c").contains(document.activeElement)'), true);
});

test('un doble clic oprime una vez, como Enter que sigue apretado, menos en lo que se repite', async () => {
  // The handler blurs the button so that a second click giving the focus back would show in
  // `activeElement`.
  await pagina.evaluar(`
    window.clics = 0; $('#abrir').onclick = e => { clics++; e.target.blur(); }`);
  await picar('#abrir', 2);
  assert.deepEqual(
    await pagina.evaluar('[clics, document.activeElement === $("#abrir")]'),
    [1, false],
    'el foco se queda donde lo dejó el primer clic',
  );
  // `dispatchEvent` returns false when a listener prevents the event, which needs `cancelable`;
  // false here means the repeated Enter was stopped.
  const apretada = `$("#abrir").dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Enter', repeat: true, bubbles: true, cancelable: true }))`;
  assert.equal(await pagina.evaluar(apretada), false);
  const enUnaCaja = apretada.replace('$("#abrir")', 'document.body.appendChild(caja)');
  assert.equal(
    await pagina.evaluar(`(() => { const caja = document.createElement('input');
      const sigue = ${enUnaCaja}; caja.remove(); return sigue; })()`),
    false,
    'tampoco manda otra vez su forma',
  );
  await pagina.evaluar('$("#abrir").dataset.repite = ""');
  assert.equal(await pagina.evaluar(apretada), true);
  await picar('#abrir', 2);
  // One click from before plus the two of this double click, now that `data-repite` lets both
  // through.
  assert.equal(await pagina.evaluar('clics'), 3);
  await pagina.evaluar('$("#abrir").click()');
  assert.equal(await pagina.evaluar('clics'), 4);

  // Lo que se abre con dos se queda abierto.
  await pagina.evaluar(
    `$('#app').insertAdjacentHTML('afterbegin', '<details id="mas"><summary>¿Cómo funciona?</summary>Así.</details>')`,
  );
  await picar('#mas summary', 2);
  assert.equal(await pagina.evaluar('$("#mas").open'), true);
});

test('el segundo de dos Enter seguidos no contesta lo que abrió el primero', async () => {
  await pagina.evaluar(`
    window.clics = 0; $('#c .otra').onclick = () => { clics++; };
    $('#abrir').onclick = () => { $('#c').hidden = false; $('#c .otra').focus(); }; $('#abrir').focus()`);
  // The first Enter opens `c` and moves the focus to Otra; the second Enter and the space land
  // there and must not count.
  for (const tecla of ['Enter', 'Enter', ' ']) await pagina.tecla(tecla);
  assert.deepEqual([await foco(), await pagina.evaluar('clics')], ['c Otra', 0]);
  // Quien se mueve con otra tecla ya sabe en qué está.
  for (const tecla of ['Tab', 'Tab', 'Enter']) await pagina.tecla(tecla);
  assert.equal(await pagina.evaluar('clics'), 1);
});

test('una pregunta que se abre bajo el ratón no se contesta con otro clic ahí mismo, sin leerla', async () => {
  await pagina.evaluar(`
    window.clics = 0;
    const fijo = 'position: fixed; z-index: 9999; inset: 200px auto auto 0; width: 200px; height: 80px';
    $('#app').insertAdjacentHTML('beforeend', '<button id="hace" style="' + fijo + '">Así</button>');
    $('#hace').onclick = () => {
      $('#hace').outerHTML = '<div class="pregunta-quita"><button id="si" style="' + fijo + '">Así</button></div>';
      // Contestado un punto, la rueda deja el siguiente en su lugar.
      const contesta = ({ target }) => {
        clics++;
        const sigue = target.cloneNode(true);
        sigue.onclick = contesta;
        target.style.display = 'none';
        target.after(sigue);
      };
      $('#si').onclick = contesta;
    };`);
  const pica = (x: number) => pagina.clic(x, 240).then(() => pagina.evaluar('clics'));
  // All three points fall in the same box, 200 wide and 80 high from y 200. The first click swaps
  // `#hace` for `#si`, the second repeats the spot and is ignored, and the third, 20 pixels away,
  // counts.
  assert.deepEqual([await pica(90), await pica(90), await pica(110)], [0, 0, 1]);
  assert.equal(await pica(110), 2, 'quien ya contesta sus puntos sigue con el siguiente');
  await pagina.evaluar(`$('.pregunta-quita').remove()`);
});
