import assert from 'node:assert/strict';
import test from 'node:test';
import { PANEL } from '../../../../photo/ejemplo_panel.ts';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';

test('con una auditoría a medias, cada parte del panel encuentra dónde pintarse', async t => {
  const pagina = await abrirTodo(
    {},
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     window.fallas = [];
     varemo.anotar = renglon => void fallas.push(renglon);
     window.llega = pintarVisor;`,
  );
  t.after(pagina.cerrar);
  await pagina.ver(`llega(${JSON.stringify(PANEL)})`);
  assert.deepEqual(await pagina.ver('fallas'), []);
});
