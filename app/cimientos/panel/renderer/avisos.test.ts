import assert from 'node:assert/strict';
import test from 'node:test';
import { abrirPagina } from '../../../../escritorio/pagina_de_prueba.ts';

test('un aviso que pasa a decir otra cosa sigue como lo dejó la persona; el que vuelve a salir, plegado', async t => {
  const { ver, cerrar } = await abrirPagina({
    cuerpo: '<section id="aviso" hidden></section>',
    guion: `
      import { armarAviso, mostrarAviso } from './cimientos/panel/renderer/avisos.ts';
      const aviso = document.querySelector('#aviso');
      Object.assign(window, {
        aviso,
        dice(que) {
          armarAviso('aviso', 'reloj', que, que);
          mostrarAviso('aviso');
          return [aviso.querySelector('.aviso-cabeza').ariaExpanded, aviso.querySelector('.aviso-cuerpo').hidden].join();
        },
      });`,
  });
  t.after(cerrar);
  assert.equal(await ver(`dice('Por hacer')`), 'false,true');
  await ver(`aviso.querySelector('.aviso-cabeza').click()`);
  assert.equal(await ver(`dice('Haciéndolo')`), 'true,false');
  await ver(`aviso.hidden = true`);
  assert.equal(await ver(`dice('Otro')`), 'false,true');
});
