import assert from 'node:assert/strict';
import test from 'node:test';
import { abrirPagina } from '../../../../escritorio/pagina_de_prueba.ts';

test('cómo salió un clic se dice donde se picó, y no pasa a la auditoría de otro cliente', async t => {
  const prueba = await abrirPagina({
    cuerpo: '<section id="visor"><p id="dice"></p><div id="filas"></div></section>',
    guion: `
      import { decirAqui, iniciarAqui } from './cimientos/panel/renderer/aqui.ts';
      import { iniciarVisor, recibirCambios } from './cimientos/panel/renderer/visor.ts';
      import { ponerFilas } from './cimientos/piezas/renderer/filas_vivas.ts';
      import { con, nodo } from './cimientos/piezas/renderer/nodo.ts';
      import { ponerVecinos } from './cimientos/piezas/renderer/vecinos.ts';
      const renglon = document.querySelector('#dice');
      const enElChat = [];
      ponerVecinos({ paraDecirDespues: () => frase => enElChat.push(frase) });
      iniciarVisor([]);
      iniciarAqui();
      Object.assign(window, {
        ve: trabajo => recibirCambios({ trabajo }),
        pica: (donde = renglon) => { window.decir = decirAqui(donde); },
        filas: (...datos) => ponerFilas(document.querySelector('#filas'), datos, {
          clave: ([clave]) => clave,
          fila: dato => con(nodo('div'), nodo('p', '', dato), nodo('p', 'mensaje-campo')),
        }),
        dicen: () => [[...document.querySelectorAll('.mensaje-campo')].map(e => e.textContent), enElChat.splice(0)],
        dicho: () => [renglon.textContent, enElChat.splice(0)],
      });`,
    varemo: { visor: () => null, alVisor: () => null },
  });
  t.after(prueba.cerrar);
  const { ver } = prueba;
  for (const otra of ['/a//2026', '/b']) {
    await ver(`ve('/a//2025'); pica()`);
    assert.deepEqual(await ver(`decir('No se armó.', { falla: true }); dicho()`), [
      'No se armó.',
      [],
    ]);
    assert.deepEqual(await ver(`ve('${otra}'); dicho()`), ['', []]);
    assert.deepEqual(await ver(`decir('Guardado en Word.'); dicho()`), ['', []]);
    assert.deepEqual(await ver(`decir('No se armó.', { falla: true }); dicho()`), [
      '',
      ['No se armó.'],
    ]);
  }
  // Mientras, su renglón se hizo otra vez: se dice en el de hoy y, si ya no hay, en el chat.
  const falla = `decir('No se armó.', { falla: true }); dicen()`;
  await ver(
    `filas('a1', 'b1'); pica(document.querySelector('#filas > :last-child .mensaje-campo'))`,
  );
  await ver(`filas('a1', 'b2'); filas('b3', 'a1')`);
  assert.deepEqual(await ver(falla), [['No se armó.', ''], []]);
  await ver(`filas('a1')`);
  assert.deepEqual(await ver(falla), [[''], ['No se armó.']]);

  // Con su botón al pie de lo que se ve, se lee lo que dijo; si la persona ya se movió, ahí se queda.
  await ver(`{
    const [visor, renglon] = document.querySelectorAll('#visor, #dice');
    visor.style = 'height: 200px; overflow: auto';
    renglon.before(Object.assign(document.createElement('div'), { style: 'height: 600px' }));
    renglon.after(Object.assign(document.createElement('div'), { style: 'height: 600px' }));
    window.alPie = mueve => {
      visor.scrollTop = 400;
      pica();
      visor.scrollTop -= mueve;
      decir('Listo.');
      return visor.scrollTop;
    };
  }`);
  assert.equal(await ver(`alPie(0) > 400`), true);
  assert.equal(await ver(`alPie(10)`), 390);
});
