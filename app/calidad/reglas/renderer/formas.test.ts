/*
 * Checks how typed percentages are read and how the rules' forms behave in a real window. The
 * number checks call plain functions; the rest drive one page, opened before the tests and closed
 * after them, with an invented account and a save that records what it receives. Since the page is
 * shared, a draft left in a form can reappear later, so tests that leave one cancel it.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { vistaParametros } from '../comun/vista.ts';
import { numeroPorCiento, sirve } from './por_ciento.ts';

test('un porcentaje se entiende como lo escribe cada quien', () => {
  // A lone comma is a decimal sign, but in '1,000.5' it separates thousands. Empty gives null,
  // nothing written, while text that cannot be understood gives NaN; the strict comparison takes
  // NaN as equal to itself.
  const casos: [string, number | null][] = [
    ['0,5', 0.5],
    [' 5 % ', 5],
    ['1,000.5', 1000.5],
    ['', null],
    ['5 a 7', Number.NaN],
    ['1e2', Number.NaN],
    ['-3', Number.NaN],
  ];
  for (const [escrito, leido] of casos) assert.equal(numeroPorCiento(escrito), leido, escrito);
  // 0 is out and 100 is in. A null passes, because a field may be left blank.
  assert.deepEqual([0, 100, 100.1, Number.NaN, null].map(sirve), [false, true, false, false, true]);
});

const guardado: unknown[] = [];
let p: Prueba;
before(async () => {
  const senales = [{ senal: 'cierre', peso: 10, varemo: 10, porQue: 'Es normal.' }];
  const puntaje = { senales, alto: 40, altoVaremo: 40, porQueAlto: '', delDespacho: false };
  const reglas = { puede: true, parametros: vistaParametros({ parametros: null }), puntaje };
  // The push returns the new length, which is above 0, so one expression records the change and
  // answers ok. The answer also brings a rule switched on by someone else.
  p = await abrirTodo({
    cuenta: () => ({ resumen: 'Norte', reglas }),
    // Alguien más prendió una.
    guardarReglas: (cambio: object) => ({ ok: guardado.push(cambio) > 0, fijar_version: true }),
  });
});
after(() => p.cerrar());

test('lo que se cambia con la pregunta abierta también se guarda: se pregunta otra vez', async () => {
  const [campo, pregunta] = ['.pesos-puntaje input', '.pesos-puntaje .pregunta-quita'];
  // Setting a value from a script fires no event, so the input event is sent by hand; the form
  // needs it to notice the change.
  const escribe = (alto: number) =>
    p.ver(`{ const campo = $('${campo}'); campo.value = '${alto}';
      campo.dispatchEvent(new Event('input', { bubbles: true })); }`);
  const guardar = () => p.ver(`$('.pesos-puntaje [type=submit]').click()`);
  await p.ver(`abrirCuentaEn('Las reglas de tu despacho')`);
  await p.ver(`$('.pesos-puntaje > .bloque-botones .boton-vidrio').click()`);
  await escribe(30);
  await guardar();
  await p.hasta(`!!$('${pregunta}')`);
  await escribe(35);
  // Typing withdraws the question, so a confirmation asked for 30 cannot end up saving 35.
  assert.equal(await p.ver(`$('${pregunta}')`), null);
  await guardar();
  await p.ver(`$('${pregunta} .boton-acento').click()`);
  await p.asienta();
  // One save only, with the last number. The weight was not touched and is not sent, and `habia`
  // is empty because the office had no score of its own.
  assert.deepEqual(guardado, [{ puntaje: { alto: 35 }, habia: { puntaje: {} } }]);
  const prendidas = `[...document.querySelectorAll('.regla-casilla input')].map(una => una.checked)`;
  // The change was only about the score, yet the second box is now ticked: the page takes in all
  // that the answer brings.
  assert.deepEqual(await p.ver(prendidas), [false, true, true]);
});

test('lo que le falta a un campo se dice en su renglón; lo de todos, junto al botón', async () => {
  const forma = '.pesos-puntaje form';
  // Returns the class of the element just before the message, which tells where on the form it was
  // placed.
  const guardar = (...pesos: string[]) =>
    p.ver<string>(`{
      const campos = document.querySelectorAll('${forma} input');
      ${JSON.stringify(pesos)}.forEach((peso, i) => { campos[i].value = peso; });
      $('${forma} [type=submit]').click();
      $('${forma} .mensaje-campo').previousElementSibling.className;
    }`);
  await p.ver(`abrirCuentaEn('Las reglas de tu despacho')`);
  await p.ver(`$('.pesos-puntaje > .bloque-botones .boton-vidrio').click()`);
  // The first field is the high-score mark, and 0 falls outside 1 to 100, so the message belongs
  // to its row. Below, 40 is valid but the only weight is 0, which concerns the form as a whole.
  assert.equal(await guardar('0', '10'), 'pesos-renglon');
  assert.match(await p.ver(`$('${forma} .mensaje-campo').textContent`), /de 1 a 100/);
  assert.equal(await guardar('40', '0'), 'parametros-forma');
  await p.ver(`$('${forma} .hoja-acciones > .boton-texto').click()`);
});

test('lo escrito regresa después de Escape o de cerrar la hoja; lo que se canceló, no', async () => {
  // The second value is what the first field shows with no draft: blank for percentages never set,
  // 40 for the score in force.
  for (const [bloque, habia] of [
    ['.parametros-despacho', ''],
    ['.pesos-puntaje', '40'],
  ] as const) {
    const forma = `${bloque} .parametros-forma`;
    const abrir = () => p.ver(`$('${bloque} > .bloque-botones .boton-vidrio').click()`);
    const dice = () => p.ver(`$('${forma} input').value`);
    await p.ver(`abrirCuentaEn('Las reglas de tu despacho')`);
    await abrir();
    // Selects what is there so that the 7 replaces it; otherwise it would be added to the 40.
    await p.ver(`$('${forma} input').select()`);
    await p.ventana.escribir('7');
    await p.ventana.tecla('Escape');
    // Escape closes the form alone; the account sheet stays open.
    assert.deepEqual(await p.ver(`['#cuenta', '${forma}'].map(seVe)`), [true, false]);
    await abrir();
    assert.equal(await dice(), '7', bloque);
    // Opening the sheet anew must not lose the draft either, and the form then says the text was
    // never sent.
    await p.ver(`abrirCuentaEn('Las reglas de tu despacho')`);
    await abrir();
    assert.equal(await dice(), '7', bloque);
    assert.match(await p.ver(`$('${forma}').textContent`), /lo que escribiste y no mandaste/);
    // Cancelling is what discards the draft, so the next opening shows the starting value again.
    await p.ver(`$('${forma} .hoja-acciones > .boton-texto').click()`);
    await abrir();
    assert.equal(await dice(), habia, bloque);
  }
});
