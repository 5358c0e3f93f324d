import assert from 'node:assert/strict';
import test from 'node:test';
import { PANEL } from '../../../../photo/ejemplo_panel.ts';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';
import { paraVer, type Texto } from '../../marco/comun/letra.ts';

test('con una auditoría a medias, cada parte del panel encuentra dónde pintarse', async t => {
  const pagina = await abrirTodo(
    {},
    `import { mostrar } from './cimientos/marco/renderer/vistas.ts';
     import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     window.mostrar = mostrar;
     window.fallas = [];
     varemo.anotar = renglon => void fallas.push(renglon);
     window.llega = pintarVisor;`,
  );
  t.after(pagina.cerrar);
  await pagina.ver(`llega(${JSON.stringify(PANEL)})`);
  assert.deepEqual(await pagina.ver('fallas'), []);

  // La que se da de alta llega con el panel tapado: aun así se ve desde su principio.
  await pagina.ver(`mostrar('asistente'); $('#visor').scrollTo(0, 400)`);
  assert.notEqual(await pagina.ver(`$('#visor').scrollTop`), 0);
  const otra = JSON.stringify({ ...PANEL, trabajo: '/otra' });
  await pagina.ver(`mostrar('alta'); llega(${otra}); mostrar('asistente')`);
  assert.equal(await pagina.ver(`$('#visor').scrollTop`), 0);
});

/** Lo mismo con otras palabras y otros importes. */
const antesDecia = (valor: unknown): unknown => {
  if (typeof valor === 'string')
    return (valor.split(' ').length > 3 ? `${valor} Antes.` : valor).replace(
      /\d{1,3}(?:,\d{3})+/g,
      '9,999,999',
    );
  if (Array.isArray(valor)) return valor.map(antesDecia);
  if (typeof valor !== 'object' || valor === null) return valor;
  return Object.fromEntries(
    Object.entries(valor).map(([campo, suyo]) => [campo, antesDecia(suyo)]),
  );
};

test('lo que se lee en el panel es lo de hoy, aunque ya estuviera pintado con otra cosa', async t => {
  const recomendada = { texto: '$2,000,000 la global', base: 'El 2 % de las ventas', cuando: null };
  const hoy = { ...PANEL, pendientes: { ...PANEL.pendientes, recomendada } };
  const leidos: string[] = [];
  for (const panel of [[hoy], [antesDecia(hoy), hoy]]) {
    const pagina = await abrirTodo(
      {},
      `import { pintarVisor } from './cimientos/panel/renderer/visor.ts'; window.llega = pintarVisor;`,
    );
    t.after(pagina.cerrar);
    for (const uno of panel) {
      await pagina.ver(`llega(${JSON.stringify(uno)})`);
      await pagina.asienta();
    }
    leidos.push(await pagina.ver(`$('#visor').textContent`));
  }
  assert.match(leidos[0]!, /\$2,000,000 la global/);
  assert.equal(leidos[1], leidos[0]);
});

test('al cambiar el tamaño de la letra, los párrafos del panel se cortan como caben con ella', async t => {
  const pagina = await abrirTodo(
    { ponerTexto: (texto: Texto) => paraVer('grande', texto) },
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     pintarVisor(${JSON.stringify(PANEL)});`,
  );
  t.after(pagina.cerrar);
  // Apenas cabe en sus cuatro renglones.
  await pagina.ver(`(() => {
    $('#lista-revisar .plegable-boton').click();
    const largo = document.createElement('p');
    Object.assign(largo, { id: 'largo', className: 'renglon-largo' });
    $('#lista-revisar .plegable-cuerpo').append(largo);
    const cuatro = 4.5 * Number.parseFloat(getComputedStyle(largo).lineHeight);
    for (let i = 0; i < 200 && largo.offsetHeight < cuatro; i++) largo.textContent += 'palabra ';
    largo.textContent = largo.textContent.slice(0, -8);
  })()`);
  await pagina.hasta(`$('#letra-texto button')`);
  for (const [letra, seCorta] of [
    ['mas', true],
    ['normal', false],
  ] as const) {
    await pagina.ver(`$('#letra-texto [data-valor="${letra}"]').click()`);
    await pagina.hasta(`$('#letra-texto [data-valor="${letra}"]').ariaChecked === 'true'`);
    assert.equal(await pagina.ver(`$('#largo').matches('.cortado')`), seCorta);
  }
});
