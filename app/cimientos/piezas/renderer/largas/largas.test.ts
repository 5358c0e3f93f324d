import assert from 'node:assert/strict';
import { join } from 'node:path';
import { after, before, beforeEach, test } from 'node:test';
import { abrirPagina, type Prueba } from '../../../../../escritorio/pagina_de_prueba.ts';
import { armarEsqueleto } from '../../../../../herramientas/esqueleto.mjs';
import { RAIZ } from '../../../nucleo/principal/lugares.ts';

const esqueleto: string = armarEsqueleto(join(RAIZ, 'app/casa/renderer/esqueleto'));
const cuerpo = esqueleto.slice(esqueleto.indexOf('<body>') + 6, esqueleto.indexOf('</body>'));

const GUION = `
  import './cimientos/marco/renderer/cielo.ts';
  import { mostrar } from './cimientos/marco/renderer/vistas.ts';
  import { iniciarPiezas } from './cimientos/piezas/renderer/iniciar.ts';
  import { $, nodo } from './cimientos/piezas/renderer/nodo.ts';
  import { plegar } from './cimientos/piezas/renderer/pliegues/pliegues.ts';

  // Lo que el navegador avisa puede llegar después de que el panel se volvió a mover.
  const Vigia = IntersectionObserver;
  window.IntersectionObserver = class extends Vigia {
    constructor(avisar, como) {
      super(avisar, como);
      if (como?.root?.id === 'visor') window.avisarTarde = avisar;
    }
  };
  iniciarPiezas();
  mostrar('asistente');
  const llenar = (que, cuantos) => $(que).replaceChildren(
    ...Array.from({ length: cuantos }, (_, i) => nodo('p', 'renglon', 'Renglón ' + i)));
  for (const id of ['falta', 'revisar', 'cliente']) {
    $('#lista-' + id).hidden = false;
    llenar('#cuerpo-' + id, id === 'cliente' ? 3 : 80);
  }
  const cuadros = () => new Promise(listo =>
    requestAnimationFrame(() => requestAnimationFrame(() => setTimeout(listo, 50))));
  const caja = que => $(que).getBoundingClientRect();
  Object.assign(window, {
    $, llenar, cuadros, caja, mostrar,
    poner: async (abiertas, top = 0) => {
      for (const id of ['falta', 'revisar', 'cliente']) plegar($('#lista-' + id), abiertas.includes(id));
      $('#visor').scrollTo({ top, behavior: 'instant' });
      await cuadros();
    },
    desplazar: async top => { $('#visor').scrollTo({ top, behavior: 'instant' }); await cuadros(); },
    picar: async que => { $(que).click(); await cuadros(); },
    /** Cuánto hay de la orilla de arriba del panel a un elemento. */
    desde: que => Math.round(caja(que).top - caja('#visor').top),
    pegados: () => [...document.querySelectorAll('.pegado')].map(t => t.closest('.plegable').id),
    saltos: que => {
      const fila = $(que + ' .saltos');
      return fila.hidden ? null
        : [...fila.children].map(b => b.ariaDisabled === 'true' ? b.title : b.textContent);
    },
  });
`;

let prueba: Prueba;
before(async () => {
  prueba = await abrirPagina({
    seDeja: true,
    cuerpo,
    estilos: '@import "./casa/renderer/estilos/estilos.css";',
    guion: GUION,
  });
});
after(() => prueba.cerrar());
beforeEach(() => ver('poner([])'));
const ver = <T>(expresion: string) => prueba.ver<T>(expresion);

test('el panel se lee con las teclas también al llegar de otra vista', async () => {
  await ver(`poner(['falta'])`);
  await ver(`(async () => {
    mostrar('alta');
    $('#alta-empresa').focus();
    mostrar('asistente');
    await cuadros();
  })()`);
  assert.equal(await ver(`document.activeElement.matches('.vista')`), true);
  await prueba.pica('#cuerpo-falta .renglon');
  await prueba.ventana.tecla('PageDown');
  await prueba.hasta(`$('#visor').scrollTop > 100`);
});

test('una sección larga lleva sus saltos, y el que no movería nada dice por qué', async () => {
  await ver(`poner(['falta', 'cliente'])`);
  assert.deepEqual(await ver(`[saltos('#lista-falta'), saltos('#lista-cliente')]`), [
    ['Arriba', 'Abajo'],
    null,
  ]);
  const detalle = `(() => {
    const chip = $('#lista-falta .cuenta-detalle') ?? $('#lista-falta .plegable-boton')
      .appendChild(Object.assign(document.createElement('span'), { className: 'cuenta-detalle', textContent: '2 por contestar' }));
    return chip.checkVisibility();
  })()`;
  assert.equal(await ver(detalle), false, 'el detalle de su cuenta les deja el lugar');
  const aire = await ver<number>(`(() => {
    const nombre = $('#lista-falta .plegable-nombre');
    const suyo = nombre.textContent;
    nombre.textContent = 'Pendientes para el encargado '.repeat(9);
    const arriba = caja('#lista-falta .plegable-nombre').top - caja('#lista-falta .plegable-titulo').top;
    nombre.textContent = suyo;
    return arriba;
  })()`);
  assert.ok(aire > 10, `y su nombre, en varios renglones, no se encima en la orilla: ${aire}`);
  await ver(`poner(['cliente'])`);
  assert.equal(await ver(detalle), true);
  await ver(`$('#lista-falta .cuenta-detalle').remove(), poner(['falta', 'cliente'])`);
  await ver(`desplazar($('#visor').scrollTop + desde('#lista-falta') - 6)`);
  assert.deepEqual(await ver(`saltos('#lista-falta')`), ['Ya estás hasta arriba.', 'Abajo']);
  await ver(`picar('#lista-falta .salto')`);
  assert.equal(await ver(`$('#globo:popover-open')?.innerText`), 'Ya estás hasta arriba.');
});

test('si el nombre, su cuenta y los saltos no caben en un renglón, cede la cuenta mientras la sección está abierta', async () => {
  const dice = `(() => {
    const [cuenta, titulo] = ['.cuenta', '.plegable-titulo'].map(cual => $('#lista-falta ' + cual));
    return [cuenta.checkVisibility(), titulo.offsetHeight < 80];
  })()`;
  const suCuenta = (texto: string) => ver(`$('#lista-falta .cuenta').textContent = '${texto}'`);
  await suCuenta('2');
  await ver(`poner(['falta'])`);
  assert.deepEqual(await ver(dice), [true, true], 'caben los tres');
  await ver('poner([])');
  await suCuenta('En revisión, con 12 por contestar del cliente');
  await ver(`poner(['falta'])`);
  assert.deepEqual(await ver(dice), [false, true]);
  await ver('poner([])');
  assert.equal((await ver<boolean[]>(dice))[0], true, 'cerrada se lee');
  await suCuenta('');
});

test('el título se pega al pasar su sección, y cerrarla desde abajo deja la vista en él', async () => {
  await ver(`poner(['falta', 'revisar'], 900)`);
  assert.deepEqual(await ver(`[pegados(), !!$('#lista-falta .titulo-cielo .fondo')]`), [
    ['lista-falta'],
    true,
  ]);
  // De un salto a media sección siguiente, y de regreso: se suelta uno y se pega el otro.
  await ver(`desplazar($('#visor').scrollTop + desde('#lista-revisar') + 400)`);
  assert.deepEqual(await ver('pegados()'), ['lista-revisar']);
  await ver('desplazar(900)');
  assert.deepEqual(await ver('pegados()'), ['lista-falta']);
  await ver(`avisarTarde([{ target: $('#lista-falta .plegable-titulo'), isIntersecting: true,
    intersectionRatio: 0.5, boundingClientRect: { top: 700 }, rootBounds: caja('#visor') }])`);
  assert.deepEqual(await ver('pegados()'), ['lista-falta'], 'cuenta dónde está ahora');
  await ver(`picar('#lista-falta .plegable-boton')`);
  const [orilla, ...pegado] = await ver<unknown[]>(
    `[desde('#lista-falta'), pegados(), $('.titulo-cielo')]`,
  );
  // El panel se desplaza por pixeles enteros; el título puede quedar a media distancia de uno.
  assert.ok(Math.abs(Number(orilla) - 6) <= 1, `${orilla}`);
  assert.deepEqual(pegado, [[], null]);
});

test('lo que se trae a la vista queda debajo del título pegado', async () => {
  await ver(`poner(['falta'])`);
  await ver(`(async () => {
    $('#cuerpo-falta').children[50].id = 'buscado';
    $('#buscado').scrollIntoView({ behavior: 'instant' });
    await cuadros();
  })()`);
  const aire = await ver<number>(
    `caja('#buscado').top - caja('#lista-falta .plegable-titulo').bottom`,
  );
  assert.ok(aire >= 0 && aire < 30, `${aire}`);
});

test('al crecer o achicarse la aplicación se sigue viendo lo que se leía, en el panel y en una hoja', async () => {
  await ver(`poner(['falta'])`);
  await ver(`$('#cuenta').hidden = false`);
  for (const [zona, cuerpo] of [
    ['#visor', '#cuerpo-falta'],
    ['#cuenta-cuerpo', '#cuenta-cuerpo'],
  ]) {
    await ver(`(async () => {
      llenar('${cuerpo}', 80);
      for (const p of $('${cuerpo}').children) p.textContent = 'Lo que dice este renglón. '.repeat(12);
      await cuadros();
      window.leido = $('${cuerpo}').children[60];
      leido.scrollIntoView({ behavior: 'instant' });
      await cuadros();
    })()`);
    const lugar = `leido.getBoundingClientRect().top - caja('${zona}').top`;
    const antes = await ver<number>(lugar);
    for (const zoom of [1.3, 1]) {
      const ancho = await ver<number>('innerWidth');
      await prueba.ventana.ponerZoom(zoom);
      await prueba.hasta(`innerWidth !== ${ancho}`);
      await ver('cuadros()');
      const ahora = await ver<number>(lugar);
      assert.ok(Math.abs(ahora - antes) < 60, `${zona} a ${zoom}: de ${antes} a ${ahora}`);
    }
  }
  await ver(`$('#cuenta-cuerpo').scrollTop = 0, $('#cuenta').hidden = true`);
});

test('con un nombre de dos renglones la flecha queda en el primero', async () => {
  const alto = (que: string) => ver<number>(`caja('${que}').top + caja('${que}').height / 2`);
  await ver(`(async () => {
    $('#cuenta-cliente').textContent = '3';
    $('#lista-cliente .plegable-nombre').textContent = 'Para pedirle al cliente antes de la visita '.repeat(3);
    await cuadros();
  })()`);
  const flecha = await alto('#lista-cliente .flecha');
  const renglon = await ver<number>(`(() => {
    const r = document.createRange();
    r.selectNodeContents($('#lista-cliente .plegable-nombre'));
    const [uno] = r.getClientRects();
    return uno.top + uno.height / 2;
  })()`);
  assert.ok(Math.abs(flecha - renglon) <= 1, `${flecha} ${renglon}`);
});

test('una hoja larga también lleva saltos, mientras lo es', async () => {
  await ver(
    `(async () => { $('#cuenta').hidden = false; llenar('#cuenta-cuerpo', 80); await cuadros(); })()`,
  );
  assert.deepEqual(await ver(`saltos('#cuenta')`), ['Ya estás hasta arriba.', 'Abajo']);
  // Se lee también con las teclas, aunque el foco esté en la hoja y no en su texto.
  await prueba.ventana.tecla('PageDown');
  await prueba.hasta(`$('#cuenta-cuerpo').scrollTop > 100`);
  await ver(`(async () => { $('#cuenta-cuerpo').scrollTop = 1e6; await cuadros(); })()`);
  assert.deepEqual(await ver(`saltos('#cuenta')`), ['Arriba', 'Ya estás hasta abajo.']);
  await ver(`(async () => { llenar('#cuenta-cuerpo', 9); await cuadros(); })()`);
  assert.equal(await ver(`saltos('#cuenta')`), null);
  assert.deepEqual(prueba.errores, []);
});
