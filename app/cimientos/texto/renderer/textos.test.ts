import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirPagina, type Prueba } from '../../../../escritorio/pagina_de_prueba.ts';

let pagina: Prueba;
before(async () => {
  pagina = await abrirPagina({
    seDeja: true,
    guion: `
      import { preparar } from './cimientos/glosario/comun/glosario.ts';
      import { subrayar } from './cimientos/glosario/renderer/glosario.ts';
      import { conEtiquetas, nodo } from './cimientos/piezas/renderer/nodo.ts';
      import { iniciarTextos } from './cimientos/texto/renderer/iniciar.ts';
      const cortes = [];
      iniciarTextos(hoja => {
        cortes.push(hoja.id);
        // Un corte de verdad vuelve a escribir sus párrafos.
        for (const p of hoja.querySelectorAll('p')) p.textContent = p.textContent;
      });
      const caja = document.querySelector('#caja');
      const espera = ms => new Promise(listo => setTimeout(listo, ms));
      const cuadros = () => new Promise(listo =>
        requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(listo))));
      /** Pinta y contesta cómo quedó. */
      const pintar = async html => {
        caja.innerHTML = html;
        await espera(0);
        return caja.innerHTML.replaceAll(' class="etiqueta-renglon"', '');
      };
      const glosario = preparar([{ termino: 'Corrida', que_es: 'Una vez', formas: ['corrida'] }]);
      Object.assign(window, { caja, conEtiquetas, cortes, glosario, subrayar, cuadros, espera, nodo, pintar });
    `,
    estilos: '.chat-grande { display: none }',
    cuerpo: `<p id="fijo" title="Abre «Ajustes»">Dice «hola»</p><div id="caja"></div>
      <div id="tablero"></div>
      <div class="hoja-fondo" id="hoja" hidden><p>Nota: <span>larga</span></p></div>`,
  });
  // Lo que ya traía la página se mira después de su primer cuadro.
  await pagina.ventana.evaluar(
    'new Promise(listo => requestAnimationFrame(() => setTimeout(() => setTimeout(listo))))',
  );
});
after(() => pagina.cerrar());

const evaluar = <T>(expresion: string) => pagina.ver<T>(expresion);
const pintar = (html: string) => evaluar<string>(`pintar(${JSON.stringify(html)})`);

test('lo que está, lo que llega y lo que cambia pasa por las reglas', async () => {
  assert.equal(
    await evaluar('document.querySelector("#fijo").outerHTML'),
    '<p id="fijo" title="Abre “Ajustes”">Dice “hola”</p>',
  );
  const casos = [
    ['<p>NIA 330 ¶18</p>', '<p>NIA 330, párrafo 18</p>'],
    ['<code class="codigo">«2025».xlsx</code>', '<code class="codigo">«2025».xlsx</code>'],
    [
      '<p title="el diff">El diff al 5 %</p>',
      '<p title="la comparación celda por celda">La comparación celda por celda al 5&nbsp;%</p>',
    ],
  ] as const;
  for (const [html, visto] of casos) assert.equal(await pintar(html), visto);
  // También si una de sus palabras se subraya en cuanto se pinta.
  const subrayado = `(caja.innerHTML = '<p>Otra corrida y la corrida en frío</p>', subrayar(caja, glosario), caja.textContent)`;
  assert.equal(await evaluar(subrayado), 'Otra corrida y la prueba desde cero');
  // Lo que no dice la aplicación se queda como lo escribió quien lo dijo.
  const ajenos = [
    '<div class="tuya" title="el diff">el diff «ya»</div>',
    '<p>Falta <span class="tal-cual" title="«El Diff», 5 %">«El Diff», 5 %</span></p>',
    '<table><tbody><tr><td>el diff «2025», 5 %</td></tr></tbody></table>',
    '<blockquote>el diff «2025»</blockquote><pre>x = «10 % 3»</pre>',
  ];
  for (const html of ajenos) assert.equal(await pintar(html), html);
  assert.equal(
    await evaluar(`(async () => {
      const p = caja.appendChild(nodo('p', '', 'antes'));
      await espera(0);
      p.firstChild.data = 'ahora «sí»';
      p.title = '5 %';
      await espera(0);
      return p.outerHTML;
    })()`),
    '<p title="5&nbsp;%">ahora “sí”</p>',
  );
});

test('lo que la persona escribe en una caja no se toca', async () => {
  const visto = await evaluar(`(async () => {
    await pintar('<textarea placeholder="«Nota»">«a»</textarea><input value="«b»"><div contenteditable>«c»: 5 %</div>');
    const [texto, linea, libre] = caja.children;
    texto.value += ' «el diff»';
    libre.firstChild.data += ' «d»';
    await espera(0);
    return [texto.value, texto.placeholder, linea.value, libre.textContent];
  })()`);
  assert.deepEqual(visto, ['«a» «el diff»', '“Nota”', '«b»', '«c»: 5 % «d»']);
});

test('la etiqueta que abre un párrafo queda en negritas', async () => {
  const si = [
    ['<p>Tu papel: encargado</p>', '<p><strong>Tu papel:</strong> encargado</p>'],
    [
      '<p><span>Tu papel:</span> <i>socio</i></p>',
      '<p><span><strong>Tu papel:</strong></span> <i>socio</i></p>',
    ],
    ['<ul><li>Listo:</li></ul>', '<ul><li><strong>Listo:</strong></li></ul>'],
    [
      '<p>Quién la lleva:</p><div class="segmento"></div>',
      '<p><strong>Quién la lleva:</strong></p><div class="segmento"></div>',
    ],
  ] as const;
  for (const [html, visto] of si) assert.equal(await pintar(html), visto);
  const no = [
    '<p>Para destrabar la revisión:</p>',
    '<p><i>Hoy</i> Nota: va</p>',
    '<p style="font-weight: 700">Nota: va</p>',
    '<h3>Nota: va</h3><button>Nota: va</button><p class="chip">Nota: va</p>',
    '<div class="burbuja"><p>Nota: va</p></div>',
    '<p><span class="celda-valor tal-cual"><s>Nota: va</s> → otra</span></p>',
  ];
  for (const html of no) assert.equal(await pintar(html), html);
});

test('una etiqueta escondida espera a que se vea', async () => {
  const visto = await evaluar(`(async () => {
    await pintar('<div hidden><p>Nota: va</p></div><details><summary>x</summary><p>Nota: va</p></details>');
    const cuantas = () => caja.querySelectorAll('strong').length;
    const antes = cuantas();
    caja.firstChild.hidden = false;
    await cuadros();
    const conUna = cuantas();
    caja.lastChild.open = true;
    await cuadros();
    const conDos = cuantas();
    // El chat agrandado toma el lugar del panel.
    const panel = document.querySelector('#tablero');
    panel.className = 'chat-grande';
    panel.append(nodo('p', '', 'Nota: va'));
    await cuadros();
    panel.className = '';
    await cuadros();
    return [antes, conUna, conDos, panel.querySelectorAll('strong').length];
  })()`);
  assert.deepEqual(visto, [0, 1, 2, 1]);
});

test('una hoja se corta una vez por ráfaga y el corte no llama a otro', async () => {
  const hoja = `document.querySelector('#hoja')`;
  await evaluar(`${hoja}.append(nodo('p', '', 'todavía no se ve'))`);
  await pagina.asienta(200);
  assert.equal(await evaluar('cortes.length'), 0);
  await evaluar(`(async () => {
    ${hoja}.hidden = false;
    for (let i = 0; i < 5; i++) {
      ${hoja}.append(nodo('p', '', 'Avance: ' + i + ' %'));
      await null;
    }
  })()`);
  await pagina.asienta(500);
  assert.deepEqual(
    await evaluar(`[cortes.length, ${hoja}.querySelectorAll('strong').length]`),
    [1, 6],
  );
});

test('las reglas no se llaman unas a otras sin fin', async () => {
  const cambios = await evaluar(`(async () => {
    let cambios = 0;
    await pintar('<p>Nota: el agente juez dice «5 % el 2026-11-01»</p>');
    new MutationObserver(lista => { cambios += lista.length; }).observe(document, {
      subtree: true, childList: true, characterData: true, attributes: true,
    });
    await espera(200);
    return cambios;
  })()`);
  assert.equal(cambios, 0);
});

test('el constructor pone en negritas la etiqueta de los textos de una tarjeta', async () => {
  const [nota, otra, partes] = await evaluar<string[]>(`(() => {
    const p = nodo('p');
    conEtiquetas(p, 'Falta: la balanza. En curso: <b>los mapas</b>.');
    return [nodo('p', 'chica nota-papel', 'Fuente: SAT'), nodo('p', 'otra', 'Fuente: SAT'), p]
      .map(e => e.innerHTML.replaceAll(' class="etiqueta-renglon"', ''));
  })()`);
  assert.equal(nota, '<strong>Fuente:</strong> SAT');
  assert.equal(otra, 'Fuente: SAT');
  assert.equal(
    partes,
    '<span class="renglon-nota"><strong>Falta:</strong> la balanza.</span> ' +
      '<span class="renglon-nota"><strong>En curso:</strong> &lt;b&gt;los mapas&lt;/b&gt;.</span>',
  );
});
