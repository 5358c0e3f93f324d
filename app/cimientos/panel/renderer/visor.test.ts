/*
 * Runs the panel in a test page, with a small table of painters, to check two promises: a change
 * repaints only the painters that look at it, and rows hold still under a pointer that is about to
 * click. The first test calls `recibirCambios` directly, so each message is painted at once. The
 * second sends its messages through the bridge, where `llegaron` queues those of the audit already
 * on view until `conLaManoQuieta` lets them through. Both depend on the order of messages, since
 * each one builds on the list the previous one left.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import { setTimeout as pausa } from 'node:timers/promises';
import { abrirPagina } from '../../../../escritorio/pagina_de_prueba.ts';

test('sólo se pinta lo que cambió, y lo que la persona usa no se mueve', async t => {
  const prueba = await abrirPagina({
    seDeja: true,
    cuerpo: '<section id="visor"><ul id="papeles-de-prueba"></ul><div id="otra"></div></section>',
    guion: `
      import { iniciarVisor, recibirCambios } from './cimientos/panel/renderer/visor.ts';
      import { ponerFilas } from './cimientos/piezas/renderer/filas_vivas.ts';
      import { con, nodo } from './cimientos/piezas/renderer/nodo.ts';
      import { montarLugar } from './cimientos/piezas/renderer/teclado/lugar.ts';
      window.$ = s => document.querySelector(s);
      montarLugar();
      window.vueltas = { papeles: 0, cabeza: 0 };
      iniciarVisor([
        { de: ['empresa'], pintar: () => void vueltas.cabeza++ },
        { de: ['avance'], pintar: ({ avance }) => {
            vueltas.papeles++;
            ponerFilas($('#papeles-de-prueba'), avance.papeles, {
              clave: p => p.nombre,
              fila: p => con(nodo('li', 'fila-lista'), nodo('b', 'nombre-papel', p.nombre),
                con(nodo('details'), nodo('summary', '', 'Cuáles · ' + p.n), 'algo'),
                nodo('button', '', 'Abrir')),
            });
          } },
      ]);
      window.llega = recibirCambios;
      window.papeles = (...ns) => ({ avance: { papeles: ns.map(([nombre, n]) => ({ nombre, n })) } });
      llega({ trabajo: '/a', empresa: 'A', ...papeles(['Caja', 1], ['Bancos', 9]) });`,
    varemo: { visor: () => null, alVisor: () => null },
  });
  t.after(prueba.cerrar);
  const { ver } = prueba;

  // Keeps the Caja node itself for a later identity check, and leaves the Bancos row in use: its
  // details open and the focus on its button.
  await ver(`(window.caja = $('li'), $('li:nth-child(2) details').open = true,
    $('li:nth-child(2) button').focus())`);
  // Caja comes with the same data but one place lower, while Bancos goes from 9 to 8, which also
  // changes its summary text.
  await ver(`llega({ trabajo: '/a', ...papeles(['Nuevo', 1], ['Caja', 1], ['Bancos', 8]) })`);
  // Two paints of the list, one per message. The second message has no `empresa`, so the header
  // painter stays at 1.
  assert.deepEqual(await ver('vueltas'), { papeles: 2, cabeza: 1 });
  assert.ok(await ver(`$('li:nth-child(2)') === caja`), 'el que no cambió es el mismo');
  assert.ok(await ver(`$('li:nth-child(3) details').open`), 'lo abierto sigue abierto');
  assert.ok(
    await ver(`document.activeElement === $('li:nth-child(3) button')`),
    'el foco sigue en su botón',
  );
});

test('se pica lo que se veía, aunque el panel cambie mientras se lleva el ratón o se oprime', async t => {
  const prueba = await abrirPagina({
    seDeja: true,
    // Como «Lo que corre ahora», que el panel pinta en su hoja.
    cuerpo: '<section id="visor"></section><div class="hoja-fondo"><ul></ul></div>',
    guion: `
      import { iniciarVisor, pintarLoQueLlego } from './cimientos/panel/renderer/visor.ts';
      window.pintarLoQueLlego = pintarLoQueLlego;
      import { ponerFilas } from './cimientos/piezas/renderer/filas_vivas.ts';
      import { boton, con, nodo } from './cimientos/piezas/renderer/nodo.ts';
      window.picados = [];
      varemo.alVisor = f => varemo.al('llega', f);
      iniciarVisor([{ de: ['avance'], pintar: ({ avance }) =>
        ponerFilas(document.querySelector('ul'), avance.papeles, {
          clave: p => p.nombre,
          fila: ({ nombre }) => con(nodo('li'), boton('', nombre, () => picados.push(nombre))),
        }) }]);`,
    varemo: { visor: () => null },
  });
  t.after(prueba.cerrar);
  const { ver, hasta, ventana } = prueba;
  // The first message paints straight away because no audit is on view yet; later ones carry the
  // same `trabajo` and therefore wait for the hand.
  const llega = (...papeles: { nombre: string; nota?: string }[]) =>
    ventana.decir('llega', { trabajo: '/a', avance: { papeles } });
  const dice = (texto: string) => hasta(`document.querySelector('ul').textContent === '${texto}'`);
  llega({ nombre: 'Caja' }, { nombre: 'Bancos' });
  await dice('CajaBancos');
  // A point 5 px inside the second row's button, measured once. What it hits later depends on
  // which paper is second by then: Bancos now, Caja after `Nuevo` is added on top.
  const [x, y] = await ver<[number, number]>(`(() => {
    const { left, top } = document.querySelector('li:nth-child(2) button').getBoundingClientRect();
    return [left + 5, top + 5];
  })()`);

  // En una compu lenta, la mano se quedaría quieta antes de picar.
  await ver('performance.now = () => 1000, 0');
  // With the clock stuck at 1000, this move sets `seMovio` to 1000 and the difference stays 0,
  // never above 250, so the queue can't drain by waiting.
  await ventana.mover(x, y);
  llega({ nombre: 'Nuevo' }, { nombre: 'Caja' }, { nombre: 'Bancos' });
  // The click sets `seMovio` to minus infinity, so the next 50 ms retry paints what was held.
  await ventana.clic(x, y);
  await dice('NuevoCajaBancos');
  // Quien mientras tanto cierra lo que tenía a medias ve también lo que apenas llegó.
  await ventana.mover(x + 1, y);
  llega({ nombre: 'Otro' }, { nombre: 'Caja' });
  // Drains the queue without asking about the hand, which still counts as moving here.
  await ver('pintarLoQueLlego()');
  await dice('OtroCaja');
  llega({ nombre: 'Nuevo' }, { nombre: 'Caja' }, { nombre: 'Bancos' });
  await ver('pintarLoQueLlego()');
  await ver('delete performance.now');

  // The button stays down for 300 ms and the message lands about 100 ms in. `pointerdown` put
  // `seMovio` 1000 ms ahead, so the paint waits for the click; replacing Caja's button mid-press
  // would lose it.
  const clic = ventana.clic(x, y, { sostiene: 300 });
  await pausa(100);
  llega({ nombre: 'Nuevo' }, { nombre: 'Caja', nota: 'Otra' }, { nombre: 'Bancos' });
  await clic;
  assert.deepEqual(await ver('picados'), ['Bancos', 'Caja']);
});
