import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { factor, paraVer, type Tamano, type Texto } from '../comun/letra.ts';

let pagina: Prueba;
let lleno = false;
before(async () => {
  let texto: Texto = 'normal';
  pagina = await abrirTodo({
    ponerTexto(valor: Texto) {
      if (lleno) throw new Error('ENOSPC');
      texto = valor;
      return paraVer('grande', texto);
    },
    async ponerLetra(valor: Tamano) {
      await pagina.ventana.ponerZoom(factor(valor));
      return paraVer(valor, texto);
    },
  });
  await pagina.hasta(`$('#letra-texto button')`);
});
after(() => pagina.cerrar());
const ver = <T>(expresion: string) => pagina.ver<T>(expresion);
async function ancho(px: number) {
  await pagina.ventana.ponerTamano({ ancho: px, alto: 700 });
  await pagina.hasta(`innerWidth === ${px}`);
}

test('el esqueleto no repite ids ni nombra los que no tiene, y cada icono existe', async () => {
  const sobran = await ver(`(() => {
    const ids = [...document.querySelectorAll('[id]')].map(e => e.id);
    const nombrados = [...document.querySelectorAll('[aria-controls], [aria-labelledby]')]
      .flatMap(e => [e.getAttribute('aria-controls'), e.getAttribute('aria-labelledby')])
      .filter(id => id && !ids.includes(id));
    const sinIcono = [...document.querySelectorAll('[data-icono]:not(.icono), .plegable-boton')]
      .filter(e => !e.querySelector('.icono')).map(e => e.textContent.trim());
    return [ids.filter((id, i) => ids.indexOf(id) !== i), nombrados, sinIcono];
  })()`);
  assert.deepEqual(sobran, [[], [], []]);
});

test('se ve una sola vista, y la barra lateral sólo se mueve donde existe', async () => {
  const vistas = () =>
    ver(`[...document.querySelectorAll('.vista')].filter(v => v.checkVisibility()).map(v => v.id)`);
  assert.deepEqual(await vistas(), ['vista-asistente']);
  await ver(`mostrar('guia')`);
  assert.deepEqual(await vistas(), ['vista-guia']);
  await pagina.ventana.tecla('s', { ctrl: true, meta: true });
  await ver(`mostrar('asistente')`);
  assert.equal(await ver(`seVe('#lateral')`), true);
  await pagina.ventana.tecla('s', { ctrl: true, meta: true, shift: true });
  assert.equal(await ver(`seVe('#lateral')`), true);
  await ver(`$('#buscar-boton').focus()`);
  await pagina.ventana.tecla('s', { ctrl: true, meta: true });
  assert.deepEqual(
    await ver(`[seVe('#lateral'), document.activeElement.title, localStorage['varemo-lateral']]`),
    [false, 'Mostrar la barra lateral (⌃⌘S)', '0'],
  );
  await ver(`mostrarLateral(true)`);
});

test('en una ventana angosta la barra lateral toma el lugar del asistente y se lo devuelve', async () => {
  const lados = () => ver(`['#lateral', '#visor', '#chat'].map(seVe)`);
  await ancho(901);
  assert.deepEqual(await lados(), [true, true, true]);
  await ancho(900);
  assert.deepEqual(await lados(), [false, true, true]);
  await ver(`$('#ver-lateral').click()`);
  assert.deepEqual(await lados(), [true, true, false]);
  assert.equal(await ver(`localStorage['varemo-lateral']`), '1');
  await ver(`$('#ver-lateral').click()`);
  // Con el atajo, quien estaba en el asistente vuelve a donde iba.
  await ver(`$('#ocultar-asistente').focus()`);
  for (const donde of ['ver-lateral', 'ocultar-asistente']) {
    await pagina.ventana.tecla('s', { ctrl: true, meta: true });
    assert.equal(await ver(`document.activeElement.id`), donde);
  }
  // Junto al chat agrandado sí cabe, y su botón lo sabe.
  const tras = () => ver(`[seVe('#lateral'), $('#ver-lateral').ariaExpanded]`);
  await ver(`$('#agrandar-chat').click()`);
  assert.deepEqual(await tras(), [true, 'true']);
  await ver(`$('#agrandar-chat').click()`);
  assert.deepEqual(await tras(), [false, 'false']);
  await ver(`$('#ver-lateral').click()`);
  await ancho(1280);
  assert.deepEqual(await lados(), [true, true, true]);
  // Oculta en la ancha, no vuelve sola a quitar al asistente en la angosta.
  await ver(`$('#ver-lateral').click()`);
  await ancho(900);
  assert.deepEqual(await lados(), [false, true, true]);
  await ancho(1280);
  await ver(`$('#ver-lateral').click()`);
  assert.deepEqual(await lados(), [true, true, true]);
});

test('en Apariencia se escoge el cielo y la letra, y la página cambia al momento', async () => {
  const escoger = (riel: string, valor: string) =>
    ver(`$('#${riel} [data-valor="${valor}"]').click()`);
  await ver(`$('#apariencia-boton').click()`);
  await escoger('cielo-fase', 'atardecer');
  await escoger('cielo-clima', 'nublado');
  assert.deepEqual(
    await ver(
      `[$('#apariencia-estado').textContent, $('#app').classList.contains('dark'), cieloPiezas.fase]`,
    ),
    ['Atardecer · nublado', true, 'atardecer'],
  );
  await escoger('cielo-fase', 'dia');
  assert.equal(await ver(`$('#app').classList.contains('dark')`), false);
  const medidas = `[estilo('#apariencia .nota', 'fontSize'), estilo('#saludo', 'fontSize'), estilo('#ver-lateral', 'height')]`;
  assert.deepEqual(await ver(medidas), ['14px', '16.5px', '32px']);
  await escoger('letra-texto', 'mas');
  await pagina.hasta(`$('#letra-texto [data-valor="mas"]').ariaChecked === 'true'`);
  assert.deepEqual(await ver(medidas), ['16.8px', '19.8px', '32px']);
  lleno = true;
  await escoger('letra-texto', 'normal');
  await pagina.hasta(`/^No se pudo guardar/.test($('#globo:popover-open')?.innerText.trim())`);
  lleno = false;
  await ver(`$('#apariencia-cerrar').click()`);
});

test('al crecer toda la aplicación, el tamaño que se escogió sigue a la vista', async () => {
  await pagina.ventana.ponerTamano({ ancho: 1100, alto: 560 });
  await pagina.hasta('innerHeight === 560');
  await pagina.pica('#apariencia-boton');
  const mas = '#letra-tamano [data-valor="mas"]';
  const dosCuadros = `new Promise(listo => requestAnimationFrame(() => requestAnimationFrame(listo)))`;
  // En una ventana baja hubo que bajar hasta él.
  await ver(`$('${mas}').scrollIntoView({ block: 'end', behavior: 'instant' }), ${dosCuadros}`);
  await pagina.pica(mas);
  await pagina.hasta(`innerWidth < 1000 && $('${mas}').ariaChecked === 'true'`);
  await ver(dosCuadros);
  await pagina.hasta(`(({ left, top, height }) =>
    $('${mas}').contains(document.elementFromPoint(left + 9, top + height / 2)))($('${mas}').getBoundingClientRect())`);
  await pagina.ventana.ponerZoom(1);
  await pagina.ventana.tecla('Escape');
});

test('un botón apagado que contesta se ve igual que uno apagado, y lo escondido no se ve', async () => {
  const look = `['opacity', 'cursor', 'filter', 'scale'].map(que => estilo('#revisar-nuevo', que))`;
  await ver(`$('#revisar-nuevo').hidden = false, $('#revisar-nuevo').ariaDisabled = 'true'`);
  const contesta = await ver(look);
  await ver(`$('#revisar-nuevo').ariaDisabled = null, $('#revisar-nuevo').disabled = true`);
  assert.deepEqual(contesta, await ver(look));
  assert.deepEqual(contesta, ['0.45', 'default', 'none', 'none']);
  await ver(`$('#revisar-nuevo').hidden = true`);
  assert.equal(await ver(`seVe('#revisar-nuevo')`), false);
  assert.deepEqual(pagina.errores, []);
});

test('con lo que recuerda de la página dañado, abre como la primera vez', async () => {
  const guardados = ['cielo', 'lateral', 'llegadas-abiertas', 'mejoras-vistas', 'borradores'];
  await ver(`for (const uno of ${JSON.stringify(guardados)}) localStorage['varemo-' + uno] = '{'`);
  await pagina.ventana.recargar();
  await pagina.hasta(`globalThis.seVe?.('#vista-asistente')`);
  await ver('localStorage.clear()');
});
