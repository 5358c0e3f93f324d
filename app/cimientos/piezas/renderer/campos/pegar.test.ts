import assert from 'node:assert/strict';
import test from 'node:test';
import { abrirTodo } from '../../../../casa/renderer/de-prueba.ts';

test('quien pega más de lo que cabe sabe que el final se quedó fuera', async t => {
  const pagina = await abrirTodo();
  t.after(pagina.cerrar);
  await pagina.ver(`(() => {
    const [otra, caja] = ['x'.repeat(30), 'ya dice '].map(value =>
      Object.assign(document.createElement('textarea'),
        { value, maxLength: 50, className: 'campo', placeholder: 'Tu nota' }));
    document.body.prepend(otra, caja);
    window.caja = caja;
    otra.select();
  })()`);
  const { tecla } = pagina.ventana;
  await tecla('c', { ctrl: true });
  const pegar = async () => {
    await pagina.ver(`caja.focus(), caja.setSelectionRange(99, 99)`);
    await tecla('v', { ctrl: true });
    await pagina.asienta();
    return pagina.ver(`[caja.value.length, $('#globo:popover-open #globo-estado')?.textContent]`);
  };
  assert.deepEqual(await pegar(), [38, null]);
  assert.deepEqual(await pegar(), [
    50,
    'Aquí caben 50 letras: el final de lo que pegaste se quedó fuera.',
  ]);
  const junto = `$('#globo').getBoundingClientRect().top - caja.getBoundingClientRect().bottom`;
  assert.equal(Math.round(await pagina.ver<number>(junto)), 10, 'se lee junto a su caja');
});
