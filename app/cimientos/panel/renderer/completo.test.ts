import assert from 'node:assert/strict';
import test from 'node:test';
import { PANEL } from '../../../../photo/ejemplo_panel.ts';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';

test('con una auditoría a medias, cada parte del panel encuentra dónde pintarse', async t => {
  const pagina = await abrirTodo(
    {},
    `import { mostrar } from './cimientos/marco/renderer/vistas.ts';
     import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     window.mostrar = mostrar;
     window.fallas = [];
     varemo.anotar = renglon => void fallas.push(renglon);
     window.llega = pintarVisor;`,
  );
  t.after(pagina.cerrar);
  await pagina.ver(`llega(${JSON.stringify(PANEL)})`);
  assert.deepEqual(await pagina.ver('fallas'), []);

  // La que se da de alta llega con el panel tapado: aun así se ve desde su principio.
  await pagina.ver(`mostrar('asistente'); $('#visor').scrollTo(0, 400)`);
  assert.notEqual(await pagina.ver(`$('#visor').scrollTop`), 0);
  const otra = JSON.stringify({ ...PANEL, trabajo: '/otra' });
  await pagina.ver(`mostrar('alta'); llega(${otra}); mostrar('asistente')`);
  assert.equal(await pagina.ver(`$('#visor').scrollTop`), 0);
});
