import assert from 'node:assert/strict';
import { test } from 'node:test';
import { abrirPagina } from '../../../../escritorio/pagina_de_prueba.ts';

test('con la ventana minimizada o tapada también se sabe cómo va la pila', async t => {
  const dichas: { nivel: number }[] = [];
  const pagina = await abrirPagina({
    seDeja: true,
    varemo: { alEnergia: () => null, pila: (pila: { nivel: number }) => dichas.push(pila) },
    guion: `
      import { iniciarEnergia } from './fila/turnos/renderer/energia.ts';
      const latidos = [];
      window.setInterval = f => latidos.push(f);
      window.pasaUnMinuto = () => latidos.forEach(f => f());
      // Así se queda, pase lo que pase con la pila, la de una página que no se ve.
      navigator.getBattery = async () =>
        Object.assign(new EventTarget(), { level: 0.123, charging: true });
      Object.defineProperty(document, 'visibilityState', { value: 'hidden' });
      iniciarEnergia();`,
  });
  t.after(() => pagina.cerrar());
  await pagina.asienta();
  await pagina.ver('pasaUnMinuto()');
  await pagina.asienta();
  assert.deepEqual(
    dichas.map(({ nivel }) => nivel === 0.123),
    [true, false],
  );
  assert.equal(await pagina.ver(`document.querySelectorAll('iframe').length`), 0);
});
