import assert from 'node:assert/strict';
import test from 'node:test';
import { abrirPagina } from '../../../../../escritorio/pagina_de_prueba.ts';

test('un campo lleno dice qué es, también el que ya traía algo; el que tiene su nombre a la vista, no', async t => {
  const prueba = await abrirPagina({
    seDeja: true,
    estilos: '@import "./casa/renderer/estilos/estilos.css";',
    cuerpo: '<div class="app"><div id="aqui" style="padding: 60px"></div></div>',
    guion: `
      import { vigilar } from './cimientos/texto/renderer/vigilar.ts';
      vigilar(document.body);
      window.dicen = () => [...document.querySelectorAll('.rotulo-de-campo')]
        .filter(uno => uno.checkVisibility()).map(uno => uno.textContent);
      window.aqui = document.querySelector('#aqui');`,
  });
  t.after(prueba.cerrar);
  await prueba.ver(`aqui.innerHTML = \`<input class="campo" placeholder="Quién lo revisó" value="Jorge Medina">
    <input class="campo" placeholder="De dónde sale (tu carta: la de hoy)"><input class="campo" placeholder="Por ejemplo, 1,190" value="5">
    <p>Lo que hace</p><input class="campo" placeholder="Lo que hace (si no se cubre)" value="Lo ven dos">
    <label for="b">Empresa</label><input id="b" class="campo" placeholder="Su nombre" value="Norte">\``);
  await prueba.asienta();
  assert.deepEqual(await prueba.ver('dicen()'), ['Quién lo revisó']);
  await prueba.ver(`aqui.children[2].value = 'Del banco', aqui.children[0].value = ''`);
  assert.deepEqual(await prueba.ver('dicen()'), ['De dónde sale']);
  const encima =
    await prueba.ver<number>(`(() => { const [campo, rotulo] = ['input:nth-of-type(2)', 'input:nth-of-type(2) + span']
    .map(cual => aqui.querySelector(cual).getBoundingClientRect()); return campo.top - rotulo.top; })()`);
  assert.ok(encima > 4 && encima < 16, `queda sobre su orilla (${encima})`);
});
