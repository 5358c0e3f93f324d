/*
 * Drives the team sheet in a test page whose bridge answers are set by hand, so a slow cloud, a
 * failed reading and a later good one can be played in order. The reading for this computer
 * answers at once, while each full reading stays pending until the test calls `contestar`. The
 * steps share one page and depend on each other: the part opened near the start must still be open
 * after two more answers arrive.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';

test('con la nube lenta se ve la fila de esta compu, y sigue como estaba al llegar lo de las demás', async t => {
  // Each full reading replaces this with its own resolver, so it must be called after the reading
  // it is meant to answer has begun.
  let contestar = (_: object) => {};
  const fila = { tope: 'Corre hasta 2 papeles a la vez.', corriendo: ['“Caja”'], esperan: [] };
  const deAqui = { trabajo: null, noche: false, estaCompu: fila };
  const pagina = await abrirTodo(
    {
      capacidad: () => ({ error: 'Falta elegir tu plan.' }),
      tableroEquipo: ({ soloEsta }: { soloEsta?: boolean }) =>
        soloEsta ? deAqui : new Promise(listo => (contestar = listo)),
      nocheEquipo: () => Promise.reject(new Error('Sin lugar.')),
    },
    `import { alRevisarLaRed } from './despacho/cuenta/renderer/hoja.ts';
   import { abrirEquipoEn } from './equipo/reparto/renderer/hoja.ts';
   Object.assign(window, { alRevisarLaRed, abrirEquipoEn });`,
  );
  t.after(() => pagina.cerrar());
  await pagina.pica('#equipo-boton');
  const compu = '#equipo-cuerpo .parte-hoja';
  // The full reading is still pending here, so this text can only come from the local reading that
  // abrirEquipo starts after its two-second wait.
  await pagina.hasta(`$('${compu}')?.textContent.includes('“Caja”')`);
  await pagina.pica(`${compu} .parte-boton`);
  contestar({ ...deAqui, error: 'No se pudo leer el tablero.' });
  await pagina.hasta(`$('#equipo-cuerpo').textContent.includes('No se pudo leer el tablero')`);
  // En cuanto hay internet se lee otra vez.
  await pagina.ver('alRevisarLaRed(null)');
  // Lets the new reading start and leave its resolver in `contestar`; answering sooner would
  // resolve the previous promise, which is already settled.
  await pagina.asienta();
  contestar({ ...deAqui, sinNube: true, nota: 'Esta compu trabaja sola.' });
  await pagina.hasta(`$('#equipo-cuerpo').textContent.includes('trabaja sola')`);
  assert.equal(await pagina.ver(`seVe('${compu} .parte-cuerpo')`), true);
  await pagina.pica(`${compu} [role=switch]`);
  await pagina.hasta(`$('#globo-estado')?.textContent.includes('No se pudo guardar')`);
  // The switch began off, the click turned it on and the save was rejected, so it has to be off
  // again.
  assert.equal(await pagina.ver(`$('${compu} [role=switch]').checked`), false);

  // Quien va al reparto de una que trabaja en una sola compu lee por qué no lo hay.
  await pagina.ver(`void abrirEquipoEn('El reparto de esta auditoría')`);
  // The opening above is launched with `void` because it waits for the board; awaiting it would
  // hang, since the answer is only given below.
  await pagina.asienta();
  const estado = { activo: false, razon: 'sin_onedrive', texto: 'no está en OneDrive' };
  contestar({ ...deAqui, estado });
  const razon = '#equipo-cuerpo .aviso-hoja';
  await pagina.hasta(
    `$('${razon}') && seVe('${razon}') && $('${razon}').textContent.includes('en OneDrive')`,
  );
});
