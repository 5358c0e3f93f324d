import assert from 'node:assert/strict';
import test from 'node:test';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';

test('lo largo espera tras «Ver más», sin lo que pide algo; lo que ya se dio por leído no regresa, si se guardó', async t => {
  let contestar = (_: Error) => {};
  const pagina = await abrirTodo(
    { mientrasEntendido: () => new Promise((_, falla) => (contestar = falla)) },
    `import { dejarDespacho, iniciarVisor, recibirCambios, verDespacho } from './cimientos/panel/renderer/visor.ts';
     import { pintores } from './agenda/mientras/renderer/tarjeta.ts';
     varemo.alVisor = f => (window.llega = f);
     iniciarVisor(pintores);
     window.irYVolver = () => { verDespacho(); dejarDespacho(); };
     const partes = Array.from('12345678', texto => ({ tono: 'ok', texto, papeles: [] }));
     partes.push({ ...partes[0], texto: 'Cambiaron lo mismo', que: 'Vuelve a anotarlo.' });
     const mientras = { horas: 5, partes, gasto: null };
     recibirCambios({ trabajo: '/a', ejercicio: '2026', sinLeer: [], corridas: [], mientras });`,
  );
  t.after(pagina.cerrar);
  assert.match(await pagina.ver(`$('#mientras').innerText`), /\n6\n.*Cambiaron.*\nVer 2 más/s);
  const seVe = () => pagina.ver(`$('#mientras').hidden === false`);
  assert.equal(await seVe(), true);
  // Lo que llega mientras la mano va al botón se enseña, y no se da por leído.
  const hechos = ['No se pudo guardar'];
  const nuevo = { trabajo: '/a', mientras: { horas: 5, partes: [], gasto: null, hechos } };
  await pagina.ver(
    `$('#mientras').dispatchEvent(new PointerEvent('pointermove', { bubbles: true })),
     llega(${JSON.stringify(nuevo)}), $('#mientras-entendido').click()`,
  );
  assert.match(await pagina.ver(`$('#mientras').innerText`), /No se pudo guardar/);
  await pagina.ver(`$('#mientras-entendido').click(), irYVolver()`);
  assert.equal(await seVe(), false);
  contestar(new Error('El disco no contesta.'));
  await pagina.hasta(`!$('#mientras').hidden`);
});

test('lo que dos compus escribieron a la vez se lee entero', async t => {
  const pedidas: unknown[] = [];
  const pagina = await abrirTodo(
    { abrirNota: (pedido: { ruta: string }) => (pedidas.push(pedido.ruta), { error: 'No está.' }) },
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     const parte = { tono: 'warn', texto: 'x', que: 'y', papeles: ['Y 7 más.'], entero: 'a.md' };
     pintarVisor({ trabajo: '/a', sinLeer: [], mientras: { horas: 5, partes: [parte], gasto: null } });`,
  );
  t.after(pagina.cerrar);
  await pagina.ver(`$('#mientras .mientras-ver button').click()`);
  await pagina.hasta(`$('#globo').matches(':popover-open')`);
  assert.deepEqual(pedidas, ['a.md']);
});

test('en una copia, lo que llega mientras se anota el «Entendido» no lo regresa', async t => {
  let contestar = () => {};
  const pagina = await abrirTodo(
    { copiaEntendida: () => new Promise<true>(listo => (contestar = () => listo(true))) },
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     const mientras = { horas: 5, partes: [{ tono: 'ok', texto: 'x', papeles: [] }], gasto: null };
     const soloVer = { empresa: 'e', compu: 'c', compus: [] };
     window.llega = () =>
       pintarVisor({ trabajo: '/a', ejercicio: '2026', sinLeer: [], corridas: [], mientras, soloVer });
     llega();`,
  );
  t.after(pagina.cerrar);
  await pagina.ver(`$('#mientras-entendido').click(), llega()`);
  contestar();
  await pagina.hasta(`$('#mientras').hidden`);
});
