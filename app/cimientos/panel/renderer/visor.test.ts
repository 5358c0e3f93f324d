import assert from 'node:assert/strict';
import test from 'node:test';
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

  await ver(`(window.caja = $('li'), $('li:nth-child(2) details').open = true,
    $('li:nth-child(2) button').focus())`);
  await ver(`llega({ trabajo: '/a', ...papeles(['Nuevo', 1], ['Caja', 1], ['Bancos', 8]) })`);
  assert.deepEqual(await ver('vueltas'), { papeles: 2, cabeza: 1 });
  assert.ok(await ver(`$('li:nth-child(2)') === caja`), 'el que no cambió es el mismo');
  assert.ok(await ver(`$('li:nth-child(3) details').open`), 'lo abierto sigue abierto');
  assert.ok(
    await ver(`document.activeElement === $('li:nth-child(3) button')`),
    'el foco sigue en su botón',
  );
});
