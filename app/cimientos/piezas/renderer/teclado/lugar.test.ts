/*
 * Drives one real page, holding a list, a detail area, a sheet and a second view, to pin down
 * where keyboard focus lands after things are repainted, hidden, removed or disabled. Each test
 * runs snippets of page code through `prueba.ver`, then compares the text that `foco()` gives for
 * the focused control, or a position in the scrolled zone. The page opens once and is shared, so
 * `beforeEach` puts the visible pieces back, while what the focus modules remember carries over
 * from test to test.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { abrirPagina, type Prueba } from '../../../../../escritorio/pagina_de_prueba.ts';

let prueba: Prueba;
before(async () => {
  // `lista` keys each row by its first word, so 'Bancos (2)' is still the row Bancos with other
  // contents, and a paper ending in 'aprobado' gets no 'Revisar' button. `enfoca` sends an F6
  // keydown before focusing: that marks the last action as a plain key, not a Tab or a pointer, so
  // the next focus can be noted as opened from there. Rows are 40px in a 90px zone, so little more
  // than two fit.
  prueba = await abrirPagina({
    seDeja: true,
    cuerpo: `<div class="vista" id="panel">
        <section class="aviso glass" id="aviso"><button>Entendido</button></section>
        <section class="plegable glass" id="seccion">
          <h2 class="plegable-titulo"><button class="plegable-boton">Para revisar</button></h2>
          <div id="zona"><div id="filas"></div></div><div id="detalle"></div>
        </section>
        <textarea placeholder="Escribe…"></textarea>
        <div class="hoja-fondo" id="hoja" hidden><section class="hoja" role="dialog">
          <button id="aprobar">Aprobar</button><button id="cerrar">Cerrar</button></section></div>
      </div>
      <div class="vista" id="alta" hidden><button id="cancelar">Cancelar</button></div>`,
    estilos:
      '#zona { height: 90px; overflow: auto } .fila-lista { height: 40px; box-sizing: border-box }',
    guion: `
      import { enEspera } from './cimientos/piezas/renderer/botones/espera.ts';
      import { ponerFilas } from './cimientos/piezas/renderer/filas_vivas.ts';
      import * as FocoHojas from './cimientos/piezas/renderer/hojas/foco.ts';
      import { boton, con, nodo } from './cimientos/piezas/renderer/nodo.ts';
      import { montarLugar } from './cimientos/piezas/renderer/teclado/lugar.ts';
      import { sinMoverElFoco } from './cimientos/piezas/renderer/teclado/quieto.ts';
      import { montarRaya } from './cimientos/piezas/renderer/teclado/raya.ts';
      montarLugar();
      FocoHojas.montar();
      window.$ = s => document.querySelector(s);
      Object.assign(window, { enEspera, montarRaya, sinMoverElFoco });
      window.alto = () => Math.round(document.activeElement.getBoundingClientRect().top - $('#zona').getBoundingClientRect().top);
      window.lista = (...papeles) => ponerFilas($('#filas'), papeles, {
        clave: papel => papel.split(' ')[0],
        fila: papel => con(nodo('div', 'fila-lista'), nodo('b', '', papel),
          boton('', 'Abrir'), !papel.endsWith('aprobado') && boton('', 'Revisar', () => { $('#hoja').hidden = false; })),
      });
      window.detalle = (...rotulos) => $('#detalle').replaceChildren(...rotulos.map(uno => boton('', uno)));
      window.enfoca = (rotulo, fila = '') => {
        const suyo = [...document.querySelectorAll('button')].find(uno => uno.textContent === rotulo &&
          (!fila || uno.closest('.fila-lista')?.textContent.startsWith(fila)));
        document.dispatchEvent(new KeyboardEvent('keydown', { key: 'F6' }));
        suyo.focus();
        return suyo;
      };
      window.foco = () => {
        const suyo = document.activeElement;
        const fila = suyo.closest('.fila-lista')?.querySelector('b').textContent;
        return [fila, suyo.placeholder ?? (suyo === document.body ? 'nada' : suyo.textContent)].filter(Boolean).join(': ');
      };`,
  });
});
after(() => prueba.cerrar());
// Nothing here resets the memory of the focus modules; a test that depends on the last action must
// produce it itself, usually through `enfoca`.
beforeEach(() =>
  prueba.ver(`$('#hoja').hidden = $('#alta').hidden = true;
    $('#panel').hidden = $('#aviso').hidden = false;
    lista('Caja', 'Bancos', 'Clientes'); detalle();`),
);

/** Dónde queda el foco cuando ya se pintó lo que pasó. */
async function tras(pasa: string): Promise<string> {
  // The async wrapper lets a snippet write `await 0`, which gives the microtask queued on
  // `focusout` its turn before the next step.
  await prueba.ver(`(async () => { ${pasa} })()`);
  await prueba.asienta();
  // Read in a separate call because focus comes back in a microtask, or later through an observer;
  // inside the snippet it could still be on the body.
  return prueba.ver('foco()');
}

test('la raya de donde se escribe deja de parpadear al rato de no teclear, y sigue con la siguiente tecla', async () => {
  // `setTimeout` is swapped for one that just keeps the callback, so the pause is triggered by
  // hand instead of waited for. The swap comes before `montarRaya` and is undone after the key, so
  // the timer that the key may start is not a real one either.
  const quietas = await prueba.ver(`(() => {
    const deVerdad = window.setTimeout;
    let pasaUnRato;
    window.setTimeout = tarea => { pasaUnRato = tarea; };
    montarRaya();
    const caja = $('textarea');
    const quieta = () => caja.matches('[data-raya-quieta]');
    caja.focus();
    const dichas = [quieta()];
    pasaUnRato();
    dichas.push(quieta());
    caja.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', bubbles: true }));
    window.setTimeout = deVerdad;
    return [...dichas, quieta()]; })()`);
  assert.deepEqual(quietas, [false, true, false]);
});

test('lo que se pinta otra vez, se va o se cierra deja el foco donde iba la persona', async () => {
  // Each snippet ends with the change that loses the focus, and the last column is what `foco()`
  // must then say: row, colon, button, or just the button outside a row. The repeated 'Ver la
  // norma' has one equal label before it, so its order is 1 and the second match is chosen. That
  // case also throws if focus returns before the repaint is over.
  const casos: [caso: string, pasa: string, queda: string][] = [
    [
      'su renglón cambió y llegó otro arriba',
      `enfoca('Revisar', 'Bancos'); lista('Anticipos', 'Caja', 'Bancos (2)', 'Clientes')`,
      'Bancos (2): Revisar',
    ],
    [
      'en su renglón ya no hay ese botón',
      `enfoca('Revisar', 'Bancos'); lista('Caja', 'Bancos aprobado', 'Clientes')`,
      'Bancos aprobado: Abrir',
    ],
    [
      'en su renglón ya no hay ese botón, y luego se fue: el que sigue no se salta',
      `enfoca('Abrir', 'Caja'); enfoca('Revisar', 'Caja'); lista('Caja aprobado', 'Bancos', 'Clientes'); await 0; lista('Bancos', 'Clientes')`,
      'Bancos: Revisar',
    ],
    [
      'su renglón se fue',
      `enfoca('Revisar', 'Bancos'); lista('Caja', 'Clientes')`,
      'Clientes: Revisar',
    ],
    [
      'su renglón se fue y otro tomó su lugar',
      `enfoca('Revisar', 'Bancos'); lista('Caja', 'Deudores', 'Clientes')`,
      'Deudores: Revisar',
    ],
    [
      'lo que hizo lo mandó más abajo: sigue en el que quedó ahí',
      `enfoca('Revisar', 'Caja'); lista('Bancos', 'Clientes', 'Caja aprobado')`,
      'Bancos: Revisar',
    ],
    [
      'toda la lista se hizo otra vez, y en su renglón ya no hay ese botón',
      `enfoca('Revisar', 'Clientes'); const otra = $('#filas').cloneNode(true);
       for (const uno of otra.querySelectorAll('button')) if (uno.textContent === 'Revisar') uno.remove();
       $('#filas').replaceWith(otra)`,
      'Clientes: Abrir',
    ],
    [
      'se fue el último',
      `enfoca('Revisar', 'Clientes'); lista('Caja', 'Bancos')`,
      'Bancos: Revisar',
    ],
    ['ya no queda ninguno', `enfoca('Revisar', 'Bancos'); lista()`, 'Para revisar'],
    [
      'el detalle se hizo otra vez, sin ser una lista',
      `detalle('Ver la norma', 'Copiar', 'Ver la norma'); $('#detalle').lastChild.focus();
       detalle('Ver la norma', 'Copiar', 'Ver la norma', 'Nuevo');
       if (document.activeElement !== document.body) throw Error('se adelantó')`,
      'Ver la norma',
    ],
    [
      'la forma que abrió se cerró: vuelve a su botón y no a donde se escribe',
      `detalle('Cambiar nombre'); const abre = enfoca('Cambiar nombre');
       const forma = document.createElement('p'); forma.innerHTML = '<input placeholder="Nombre"><button>Guardar</button>';
       $('#detalle').append(forma); forma.firstChild.focus(); enfoca('Guardar'); forma.remove()`,
      'Cambiar nombre',
    ],
    [
      'un aviso que se cierra lleva a lo que sigue',
      `enfoca('Entendido'); $('#aviso').hidden = true`,
      'Para revisar',
    ],
    [
      'donde estaba ya no cupo: sigue en el botón que lo vuelve a abrir',
      `detalle('Mostrar los avisos'); $('#detalle button').setAttribute('aria-controls', 'aviso');
       enfoca('Entendido'); $('#aviso').hidden = true`,
      'Mostrar los avisos',
    ],
    [
      'otra vista que se cierra',
      `enfoca('Abrir', 'Caja'); $('#alta').hidden = false; $('#cancelar').focus(); $('#panel').hidden = true;
       await 0; $('#alta').hidden = true; $('#panel').hidden = false`,
      'Caja: Abrir',
    ],
  ];
  for (const [caso, pasa, queda] of casos) {
    // `beforeEach` runs once for the whole table, not per case, so what the previous case hid is
    // shown again here. Emptying the list first keeps a case from starting on the rows left by the
    // one before.
    await prueba.ver(
      `$('#panel').hidden = $('#aviso').hidden = false; lista(); lista('Caja', 'Bancos', 'Clientes')`,
    );
    assert.equal(await tras(pasa), queda, caso);
  }
});

test('una hoja regresa a su renglón, aunque lo hayan pintado mientras o ya no esté', async () => {
  // The click comes from the focused 'Revisar' of Bancos, so when '#aprobar' takes the focus,
  // `entrar` stores that button's place as the opener of the sheet.
  const abrir = `lista('Caja', 'Bancos', 'Clientes'); enfoca('Revisar', 'Bancos').click(); await 0; $('#aprobar').focus();`;
  const cerrar = `await 0; $('#hoja').hidden = true;`;
  // Two repaints while the sheet is open: the stored place dates from before both, so `vigente`
  // may have to follow more than one replacement to reach the row now on the page.
  assert.equal(
    await tras(
      `${abrir} lista('Caja', 'Bancos (2)', 'Clientes'); lista('Caja', 'Bancos (3)', 'Clientes'); ${cerrar}`,
    ),
    'Bancos (3): Revisar',
  );
  // First the button goes and then the whole row; the answer is the same action in the row that
  // follows, not the remaining 'Abrir' of another one.
  assert.equal(
    await tras(
      `${abrir} lista('Caja', 'Bancos aprobado', 'Clientes'); lista('Caja', 'Clientes'); ${cerrar}`,
    ),
    'Clientes: Revisar',
  );
  // With no rows left there is no neighbour to go to, so `enSuLugar` falls back to the title
  // button of the section.
  assert.equal(await tras(`${abrir} lista(); ${cerrar}`), 'Para revisar');
  // The label changes after the button has received the focus, so the place must be found by the
  // text noted on arrival, 'Revisar', not by 'Abriendo…'. The 60 focus moves inside the sheet must
  // not wear out the memory of who opened it: `quienLoAbrio` starts from the outermost closed
  // container, so it need not walk back through them.
  const trabaja = `lista('Caja', 'Bancos'); const suyo = enfoca('Revisar', 'Bancos'); suyo.textContent = 'Abriendo…';
    suyo.click(); await 0; for (let i = 0; i < 60; i++) {
      const otro = document.createElement('button');
      $('#aprobar').before(otro);
      otro.focus();
    } lista('Caja', 'Bancos (2)');`;
  assert.equal(
    await tras(`${trabaja} ${cerrar}`),
    'Bancos (2): Revisar',
    'tras andar mucho en ella',
  );
  // Cambiar el nombre pone un campo en lugar de su botón: sigue siendo la misma hoja.
  const cambia = `const campo = document.createElement('input'); $('#aprobar').replaceWith(campo); campo.focus();`;
  // Keep this as the last use of '#aprobar': the input takes its place in the shared page and
  // `beforeEach` does not bring the button back.
  assert.equal(await tras(`${abrir} ${cambia} ${cerrar}`), 'Bancos: Revisar', 'con una forma');
});

test('cancelar una pregunta regresa a quien la abrió, también después de salir y volver a ella', async () => {
  // The opener hides itself while the question is up, so it can't receive the focus until
  // 'Cancelar' has removed the question and shown it again.
  await prueba.ver(`(async () => {
    detalle('Así', 'Cerrar');
    const abre = enfoca('Así');
    const caja = document.createElement('p');
    caja.innerHTML = '<button>Cancelar</button>';
    $('#detalle').prepend(caja);
    abre.hidden = true;
    caja.firstChild.onclick = () => { caja.remove(); abre.hidden = false; };
    caja.firstChild.focus();
  })()`);
  // The key goes through the window because a `KeyboardEvent` dispatched by script does not move
  // the focus.
  await prueba.ventana.tecla('Tab');
  assert.equal(await prueba.ver('foco()'), 'Cerrar');
  // Coming back with Tab opens nothing: `entrar` returns early, and the question keeps 'Así' as
  // its opener instead of taking 'Cerrar'.
  await prueba.ventana.tecla('Tab', { shift: true });
  await prueba.ventana.tecla('Enter');
  assert.equal(await tras(''), 'Así');
});

test('lo que se pinta arriba no mueve en la vista el renglón de quien sigue con el teclado', async () => {
  await prueba.ver(
    `lista('Caja', 'Bancos', 'Clientes', 'Anticipos', 'Deudores'), enfoca('Abrir', 'Clientes')`,
  );
  // Tab goes from 'Abrir' to 'Revisar' in the same row and leaves the keyboard as the last thing
  // used, without which `sinMoverElFoco` would just paint.
  await prueba.ventana.tecla('Tab');
  const antes = await prueba.ver('alto()');
  // Clientes goes from third to fifth: two new 40px rows above it would push it down 80px if the
  // scroll were not corrected.
  await tras(
    `sinMoverElFoco(() => lista('Uno', 'Caja', 'Otro', 'Bancos', 'Clientes (2)', 'Anticipos', 'Deudores'))`,
  );
  assert.deepEqual(await prueba.ver('[foco(), alto()]'), ['Clientes (2): Revisar', antes]);
});

test('el renglón que se va no se lleva la vista de quien lo picó: lo demás se queda donde lo veía', async () => {
  const demas = `'Clientes', 'Anticipos', 'Deudores', 'Ventas', 'Gastos'`;
  // The pointer event must come after `enfoca`, whose F6 would turn keyboard mode back on, and in
  // that mode the returned focus would bring its row into view.
  await prueba.ver(`lista('Caja', 'Bancos', ${demas}); $('#zona').scrollTop = 50;
    enfoca('Abrir', 'Bancos'); document.dispatchEvent(new Event('pointerdown'))`);
  await prueba.asienta();
  // Kept as text to be evaluated before and after, looking the row up by name each time. The row
  // that goes is 40px high and sits above it, so an uncorrected scroll would show Clientes 40px
  // higher.
  const alto = `[...document.querySelectorAll('.fila-lista')].find(una => una.textContent.startsWith('Clientes')).getBoundingClientRect().top`;
  const antes = await prueba.ver(alto);
  await tras(`lista('Caja', ${demas})`);
  assert.equal(await prueba.ver(alto), antes);
});

test('un botón que se apaga mientras trabaja recupera el foco, salvo de quien ya siguió', async () => {
  // The function that ends the wait is left on `window` because a later call to the page has to
  // run it.
  const trabaja = `window.acabo = enEspera(enfoca('Revisar', 'Bancos'))`;
  // A disabled button can't hold the focus, so for now nobody has it; `esperarA` keeps watching
  // until the button is enabled, hidden or removed.
  assert.equal(await tras(trabaja), 'nada');
  assert.equal(await tras('acabo()'), 'Bancos: Revisar');
  await tras(trabaja);
  assert.equal(await tras(`lista('Caja', 'Clientes')`), 'Clientes: Revisar', 'acabó y se fue');
  // The previous check took Bancos away, and the next one needs its button again.
  await prueba.ver(`lista('Caja', 'Bancos', 'Clientes')`);
  await tras(trabaja);
  await prueba.ventana.tecla('Tab');
  // The focus that Tab gives to the next row disconnects the observer, so finishing the work no
  // longer pulls the person back to Bancos.
  assert.equal(await tras('acabo()'), 'Clientes: Abrir', 'Tab sigue desde donde iba');
  // The `await 0` matters: `alSoltarse` has to run while the button is still there and enabled,
  // which is how it tells a deliberate blur from a lost place.
  assert.equal(
    await tras(`enfoca('Abrir', 'Caja').blur(); await 0; lista('Bancos', 'Clientes')`),
    'nada',
    'a quien lo soltó no se le pone',
  );
});

test('el que sigue se ve con su renglón: un botón suelto no dice de qué es', async () => {
  // With the name on its own line above the buttons, a button can be in view while its name is
  // not. At a scroll of 70, Clientes, which spans 40 to 80, shows just its last 10px. The scroll
  // is set before the microtask returns the focus, so that return has to correct it.
  const queda = await tras(`lista('Caja', 'Bancos', 'Clientes', 'Proveedores', 'Capital');
    for (const b of document.querySelectorAll('.fila-lista b')) b.style.display = 'block';
    enfoca('Revisar', 'Bancos'); lista('Caja', 'Clientes', 'Proveedores', 'Capital');
    $('#zona').scrollTop = 70`);
  const arriba = (cual: string) => prueba.ver<number>(`${cual}.getBoundingClientRect().top`);
  // The pixel of slack absorbs fractional positions.
  const seVeEntero = async () =>
    (await arriba(`document.activeElement.closest('.fila-lista')`)) >=
    (await arriba(`$('#zona')`)) - 1;
  assert.deepEqual([queda, await seVeEntero()], ['Clientes: Revisar', true]);
  // También de regreso con Tab, cuando su botón se asomaba.
  await prueba.ver(`enfoca('Abrir', 'Proveedores'); $('#zona').scrollTop = 70`);
  // The scroll was set again after `enfoca`, since focusing may move it; this step back must bring
  // in the whole row of Clientes, not just its button.
  await prueba.ventana.tecla('Tab', { shift: true });
  assert.deepEqual([await prueba.ver('foco()'), await seVeEntero()], ['Clientes: Revisar', true]);
  // Siguió leyendo con la rueda, se fue a otra ventana y regresó.
  const sigue =
    await prueba.ver(`$('#zona').dispatchEvent(new WheelEvent('wheel', { bubbles: true }));
    $('#zona').scrollTop = 70;
    document.activeElement.dispatchEvent(new FocusEvent('focusin', { bubbles: true }));
    $('#zona').scrollTop`);
  // The wheel turned keyboard mode off although the last key was still Tab, so the repeated
  // `focusin` must leave the scroll at 70.
  assert.equal(sigue, 70);
});
