import assert from 'node:assert/strict';
import test from 'node:test';
import { abrirPagina } from '../../../../escritorio/pagina_de_prueba.ts';

test('quien lee su nombre en una frase se reconoce, y no en el de otra persona', async t => {
  const pagina = await abrirPagina({
    guion: `
      import { conmigo } from './cimientos/panel/renderer/en_esta.ts';
      localStorage.setItem('varemo-quien', 'Carlos Pérez');
      window.conmigo = conmigo;`,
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
});
