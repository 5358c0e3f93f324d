import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirPagina, type Prueba } from '../../../../../escritorio/pagina_de_prueba.ts';

let prueba: Prueba;
let pagina: Prueba['ventana'];
before(async () => {
  prueba = await abrirPagina({
    seDeja: true,
    estilos: '@import "./casa/renderer/estilos/estilos.css";',
    cuerpo: `<div class="app" id="app">
      <p id="nota">Guardando…</p>
      <p id="partida">Leyendo <b>12 papeles…</b></p>
      <button id="boton">Copiando…</button>
      <p class="pastilla" data-espera-cuenta><span id="con-cuenta">Copiando la carpeta…</span></p>
      <p><span class="punto-vivo"></span><span id="con-punto">Armando el legajo…</span></p>
      <p class="burbuja" id="burbuja">Pensando…</p>
      <p class="tal-cual" id="de-alguien">Esperando que el cliente mande sus estados de cuenta…</p>
      <p id="otra">Cuando acabe…</p>
      <div id="cerrada" hidden><p id="de-la-cerrada">Listando el legajo…</p></div>
      </div>`,
    guion: `
      import * as EsperaViva from './cimientos/piezas/renderer/senales/esperas.ts';
      // El reloj de la prueba: corre cuando ella dice.
      let ahora = 1e12;
      const latidos = [];
      Date.now = () => ahora;
      window.setInterval = f => latidos.push(f);
      const pasar = s => { ahora += s * 1000; for (const f of latidos) f(); };
      const marcas = id => {
        const { espera, esperaLleva } = document.getElementById(id).dataset;
        return [espera, esperaLleva].filter(Boolean).join(' ');
      };
      EsperaViva.empezar();
      Object.assign(window, { pasar, marcas, EsperaViva });
    `,
  });
  pagina = prueba.ventana;
  // Lo que ya traía la página se mira después de su primer cuadro.
  await pagina.evaluar(
    'new Promise(listo => requestAnimationFrame(() => setTimeout(() => setTimeout(listo))))',
  );
});
after(() => prueba.cerrar());

const marcas = (...ids: string[]) => pagina.evaluar(`${JSON.stringify(ids)}.map(marcas)`);

test('cada espera lleva su círculo y, desde los 5 segundos, su cuenta si le cabe', async () => {
  const todas = [
    'nota',
    'partida',
    'boton',
    'con-cuenta',
    'con-punto',
    'burbuja',
    'de-alguien',
    'otra',
  ];
  assert.deepEqual(await marcas(...todas), ['antes', 'antes', 'antes', 'antes', '', '', '', '']);
  await pagina.evaluar('pasar(12)');
  const lleva = 'antes lleva 12 s';
  assert.deepEqual(await marcas(...todas), [lleva, lleva, 'antes', lleva, '', '', '', '']);
  assert.deepEqual(await pagina.evaluar('[EsperaViva.quietos(), EsperaViva.dobles()]'), [[], []]);
});

test('lo que no se ve no se toca, y cuenta desde que se ve', async () => {
  const cambios = await pagina.evaluar(`(async () => {
    const vigia = new MutationObserver(() => {});
    vigia.observe(document.querySelector('#cerrada'), { subtree: true, attributes: true });
    pasar(60);
    return vigia.takeRecords().length;
  })()`);
  assert.equal(cambios, 0);
  await pagina.evaluar('document.querySelector("#cerrada").hidden = false; pasar(5)');
  assert.deepEqual(await marcas('de-la-cerrada'), ['antes lleva 5 s']);
});

test('otro texto vuelve a contar, y el que ya no espera se queda sin nada', async () => {
  await pagina.evaluar('document.querySelector("#nota").firstChild.data = "Mandando…"');
  assert.deepEqual(await marcas('nota'), ['antes']);
  await pagina.evaluar('pasar(6)');
  assert.deepEqual(await marcas('nota'), ['antes lleva 6 s']);
  await pagina.evaluar('document.querySelector("#nota").textContent = "Guardado"');
  assert.deepEqual(await marcas('nota'), ['']);
});
