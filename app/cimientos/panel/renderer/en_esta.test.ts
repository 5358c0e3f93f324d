import assert from 'node:assert/strict';
import test from 'node:test';
import { abrirPagina } from '../../../../escritorio/pagina_de_prueba.ts';

test('quien lee su nombre en una frase se reconoce, y no en el de otra persona', async t => {
  const pagina = await abrirPagina({
    guion: `
      import { conmigo, soyYo } from './cimientos/panel/renderer/en_esta.ts';
      import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
      localStorage.setItem('varemo-quien', 'Carlos Pérez');
      Object.assign(window, { conmigo, soyYo, pintarVisor });`,
    varemo: {},
  });
  t.after(pagina.cerrar);
  for (const [frase, dice] of [
    ['La lleva Carlos Pérez.', 'La lleva Carlos Pérez (tú).'],
    ['Lo aprueba Ana, Carlos Pérez', 'Lo aprueba Ana, Carlos Pérez (tú)'],
    ['Lo aprueba Juan Carlos Pérez.', 'Lo aprueba Juan Carlos Pérez.'],
    ['Lo aprueba Carlos Pérez Mora.', 'Lo aprueba Carlos Pérez Mora.'],
  ])
    assert.equal(await pagina.ver(`conmigo(${JSON.stringify(frase)})`), dice);
  // Lo que decidió queda con el nombre de su cuenta, que le corrigieron después.
  assert.equal(await pagina.ver(`soyYo('Carla Pérez')`), false);
  await pagina.ver(`document.body.insertAdjacentHTML('beforeend', '<div id="visor"></div>');
    pintarVisor({ trabajo: 'x', correcciones: { yo: { nombre: 'Carla Pérez' } } })`);
  assert.deepEqual(await pagina.ver(`['carla perez', 'Carlos Pérez', 'Ana'].map(soyYo)`), [
    true,
    true,
    false,
  ]);
  assert.equal(await pagina.ver(`conmigo('La lleva Carla Pérez.')`), 'La lleva Carla Pérez (tú).');
  await pagina.ver(
    `pintarVisor({ trabajo: 'x', correcciones: { yo: { nombre: 'Carlos Pérez Mora' } } })`,
  );
  assert.match(await pagina.ver(`conmigo('La lleva Carlos Pérez Mora.')`), /Mora \(tú\)\.$/);
});
