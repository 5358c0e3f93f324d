import assert from 'node:assert/strict';
import { test } from 'node:test';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';
import { vistaTablero } from '../comun/vista.ts';

test('el glosario que llega después también subraya lo que ya se ve de cada papel', async t => {
  const p = await abrirTodo(
    {},
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     import { ponerGlosario } from './cimientos/glosario/renderer/glosario.ts';
     Object.assign(window, { pintarVisor, ponerGlosario });`,
  );
  t.after(() => p.cerrar());
  const papeles = [{ rubro: '500', papel: 'Caja', estado: 'nuevo', razon: 'Va a fondo.' }];
  const tablero = vistaTablero({ papeles } as never, null, null);
  await p.ver(`pintarVisor(${JSON.stringify({ trabajo: '/a', sinLeer: [], tablero })})`);
  await p.ver(`ponerGlosario([{ termino: 'A fondo', que_es: 'Con todo.', formas: ['a fondo'] }])`);
  const donde = ['#trabaja-explica', '#trabaja-lista'].map(caja => `${caja} .termino`);
  for (const uno of donde) assert.equal(await p.ver(`$('${uno}')?.textContent`), 'a fondo');
});
