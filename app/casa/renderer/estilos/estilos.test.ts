import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, auditoria, type Prueba } from '../de-prueba.ts';

const LARGO = 'x'.repeat(10_000);
const EMPRESA = auditoria(LARGO, '2026');

const GUION = `
  import { nodo } from './cimientos/piezas/renderer/nodo.ts';
  import { parteHoja, resumenDeParte } from './cimientos/piezas/renderer/hojas/partes.ts';
  import { pastillas, ponerPastilla } from './cimientos/piezas/renderer/senales/pastillas.ts';
  import { apagar } from './cimientos/piezas/renderer/botones/apagar.ts';
  import { abrirGlobo } from './cimientos/piezas/renderer/botones/globo.ts';
  Object.assign(window, { nodo, parteHoja, resumenDeParte, pastillas, ponerPastilla, apagar, abrirGlobo });
  window.seSalen = () => [...document.querySelectorAll('#capa *')]
    .filter(e => e.checkVisibility() && e.getBoundingClientRect().right > innerWidth + 1)
    .map(e => e.id || e.className);`;

let pagina: Prueba;
before(async () => {
  pagina = await abrirTodo(
    {
      auditorias: () => ({ actual: EMPRESA.trabajo, auditorias: [EMPRESA] }),
      cuenta: () => ({ sinNube: true, resumen: LARGO }),
    },
    GUION,
  );
  await pagina.hasta(`$('#visor-titulo').textContent.length === ${LARGO.length}`);
});
after(() => pagina.cerrar());

test('una palabra de diez mil letras no se sale de su caja ni mueve lo que tiene al lado', async () => {
  await pagina.ver(`(() => {
    const parte = parteHoja('${LARGO}', 'celular', nodo('p', 'nota', '${LARGO}'),
      nodo('button', 'boton-vidrio', '${LARGO}'), pastillas([{ texto: '${LARGO}' }]));
    resumenDeParte(parte, [{ texto: '${LARGO}' }]);
    parte.parteBoton.click();
    $('#respaldo-titulo').textContent = '${LARGO}';
    $('#respaldo-cuerpo').append(parte);
    $('#respaldo').hidden = false;
  })()`);
  assert.deepEqual(await pagina.ver(`seSalen()`), []);
  assert.equal(await pagina.ver(`$('#respaldo-cuerpo').clientHeight > 300`), true);
  await pagina.ver(`$('#respaldo').hidden = true, $('#ver-programa').hidden = false`);
  await pagina.ver(`apagar($('#ver-programa'), { titulo: '${LARGO}', botones: [['${LARGO}']] }),
    abrirGlobo($('#ver-programa'))`);
  assert.deepEqual(await pagina.ver(`seSalen()`), []);
  await pagina.ventana.tecla('Escape');
});

test('lo que se agrega al final de una lista larga no hace revisar el estilo de todo lo de arriba', async () => {
  // Si no dicen de qué clase, se le preguntan a cada caja de la página: cuántas le siguen, o qué tiene antes. Con mil mensajes,
  // cada uno que llega los revisa todos.
  const deTodos = await pagina.ver(`(() => {
    const selectores = regla => [regla.selectorText ?? '', ...[...(regla.cssRules ?? [])].flatMap(selectores)];
    return [...document.styleSheets].flatMap(hoja => [...hoja.cssRules].flatMap(selectores))
      .filter(uno => /(?:^|[\\s>+~,])[a-z]*:(?:[^.\\s>+~,]*:)?nth-last-|[+~] div(?![-\\w.#[])/.test(uno)); })()`);
  assert.deepEqual(deTodos, []);
});

test('las pastillas de arriba se aprietan y no empujan al tablero', async () => {
  const marcas = `['apretada', 'muy-apretada'].map(c => $('#barra').classList.contains(c))`;
  await pagina.ver(`document.querySelectorAll('.barra-avisos > .pastilla').forEach(p => p.hidden = false),
    ponerPastilla($('#aviso-red-texto'), 'Sin internet', ' · sigue solo al volver')`);
  assert.deepEqual(await pagina.ver(marcas), [true, true]);
  assert.deepEqual(await pagina.ver(`seSalen()`), []);
  const cabe = `$('#barra-derecha').offsetHeight <= $('#barra').offsetHeight`;
  assert.equal(await pagina.ver(cabe), true);
  // En la ventana más chica, con todo más grande, tampoco se salen por arriba.
  await pagina.ventana.ponerTamano({ ancho: 770, alto: 500 });
  await pagina.hasta(`innerWidth === 770 && $('#barra').classList.contains('en-columnas')`);
  assert.equal(await pagina.ver(cabe), true);
  await pagina.ventana.ponerTamano({ ancho: 1280, alto: 840 });
  await pagina.hasta(`innerWidth === 1280`);
  await pagina.ver(
    `document.querySelectorAll('.barra-avisos > .pastilla').forEach(p => p.hidden = true)`,
  );
  await pagina.hasta(`${marcas}.join() === 'false,false'`);
});

test('una hoja abierta mientras su vista entra cubre toda la ventana', async () => {
  await pagina.ver(`mostrar('guia'), $('#apariencia').hidden = false, mostrar('asistente')`);
  const { top, height } = await pagina.ver<DOMRect>(
    `$('#apariencia').getBoundingClientRect().toJSON()`,
  );
  assert.deepEqual([top, height], [0, 840]);
  await pagina.ver(`$('#apariencia').hidden = true`);
});

test('un texto en línea también se corta a cuatro renglones', async () => {
  await pagina.ver(`(() => {
    const texto = nodo('span', 'renglon-largo cortado', 'Una frase. '.repeat(200));
    $('#visor-vacio').append(texto);
    $('#visor-vacio').hidden = false;
  })()`);
  const [alto, renglon] = await pagina.ver<[number, number]>(
    `[$('.renglon-largo').offsetHeight, parseFloat(estilo('.renglon-largo', 'lineHeight'))]`,
  );
  assert.equal(Math.round(alto / renglon), 4);
});

test('en un panel angosto, el detalle de una parte no saca su flecha de la fila', async () => {
  const [ocupa, cabe] = await pagina.ver<[number, number]>(`(() => {
    const parte = nodo('button', 'sub-boton');
    parte.append(nodo('span', '', 'Lo que llevó cada papel'), nodo('span', 'cuenta', 37),
      nodo('span', 'cuenta-detalle gris', '31.6 h del asistente'), nodo('span', 'flecha'));
    parte.style.width = '230px';
    $('#visor-vacio').append(parte);
    $('#visor-vacio').hidden = false;
    return [parte.scrollWidth, parte.clientWidth];
  })()`);
  assert.equal(ocupa, cabe);
});

test('el ratón no enciende un botón apagado', async () => {
  await pagina.ver(`($('#visor').classList.remove('sin-auditoria'),
    $('#revisar-nuevo').hidden = false, $('#revisar-nuevo').disabled = true)`);
  const [x, y] = await pagina.ver<[number, number]>(`(() => {
    const { left, top } = $('#revisar-nuevo').getBoundingClientRect();
    return [left + 20, top + 10];
  })()`);
  await pagina.ventana.mover(x, y);
  assert.equal(await pagina.ver(`$('#revisar-nuevo').matches(':hover')`), true);
  assert.equal(await pagina.ver(`estilo('#revisar-nuevo', 'filter')`), 'none');
});

test('con menos movimiento late lo que trabaja, y nada más', async () => {
  const animan = await pagina.ver(`(() => {
    for (const hoja of document.styleSheets)
      for (const regla of hoja.cssRules)
        if (/reduced-motion/.test(regla.media?.mediaText)) regla.media.mediaText = 'all';
    const caja = nodo('div');
    caja.innerHTML = '<div class="estado-chat"><i class="punto-vivo"></i></div>' +
      '<div class="estado-chat" data-tono="ok"><i class="punto-vivo"></i></div>' +
      '<div class="ahora-fila viva"><i class="ahora-punto"></i></div>' +
      '<div class="ahora-fila"><i class="ahora-punto"></i></div>' +
      '<div class="linux" data-momento="corriendo"><i class="linux-arco" data-marca="actual"></i><i class="linux-vuelta"></i></div>';
    $('#capa').append(caja);
    const dicen = [...caja.querySelectorAll('i')].map(e => e.checkVisibility() && getComputedStyle(e).animationName);
    caja.remove();
    return dicen;
  })()`);
  assert.deepEqual(animan, ['latido', 'none', 'latido', 'none', 'latido', false]);
});
