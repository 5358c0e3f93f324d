/*
 * Checks in a single page how lists, rows and paragraphs are cut, opened and closed again. The
 * expectations run in Node, while the code being tested runs inside the page: the script in GUION
 * hangs helpers on window, and the tests reach them through expressions sent as text. As the page
 * is shared, open keys and scroll position would pass from one test to the next, so a hook closes
 * everything and repaints an empty list before each one. Cuts are decided by measuring, which is
 * why the page comes with fixed widths and line heights.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { abrirPagina, type Prueba } from '../../../../../escritorio/pagina_de_prueba.ts';

/**
 * The button's aria-controls and the body's id have to agree. Tests rely on the ids made here:
 * 'falta' gives #cuerpo-falta, the body that pintar fills.
 */
const seccion = (id: string) => `
  <section class="plegable" id="${id}">
    <h2 class="plegable-titulo"><button class="plegable-boton" aria-controls="cuerpo-${id}">${id}</button></h2>
    <div class="plegable-cuerpo" id="cuerpo-${id}"></div>
  </section>`;

// Cada letra mide lo mismo y cada renglón 20 px: se sabe cuántos renglones ocupa un texto.
const ESTILOS = `
  [hidden] { display: none !important; }
  body { margin: 0; font: 16px/20px monospace; }
  p { margin: 0; }
  #visor { width: 420px; height: 300px; overflow: auto; }
  .cortado { display: -webkit-box; -webkit-box-orient: vertical; -webkit-line-clamp: 4; overflow: hidden; }
  .renglon-largo { display: block; }
  dt, dd:not(.cortado) { display: inline; }`;

/**
 * pintar builds new elements each time, so what is still open after it comes from saved keys such
 * as fila:f0, not from the old nodes. texto(9) is 395 characters, well past the 60 under which a
 * paragraph counts as short without being measured. Without listaPlegada among the vecinos,
 * plegarLista would return null and no enumeration would leave its paragraph.
 */
const GUION = `
  import { $, nodo } from './cimientos/piezas/renderer/nodo.ts';
  import * as F from './cimientos/piezas/renderer/pliegues/pliegues.ts';
  import { llevarA } from './cimientos/piezas/renderer/teclado/llevar.ts';
  import { ponerVecinos } from './cimientos/piezas/renderer/vecinos.ts';
  ponerVecinos({ listaPlegada: () => nodo('div', 'lista-larga') });
  F.montarPliegues();
  const oracion = n => 'Oración número ' + n + ' que ocupa casi un renglón.';
  window.texto = (n, nombre = '') => [...Array(n).keys()].map(oracion).join(' ') + nombre;
  window.pintar = (n, parrafo = '') => {
    const lista = nodo('div');
    lista.id = 'lista';
    lista.append(...[...Array(n).keys()].map(i =>
      F.filaPlegable('f' + i, 'Fila ' + i, null, [nodo('p', '', parrafo && parrafo + i)])));
    $('#cuerpo-falta').replaceChildren(lista);
    F.verMas(lista, 'falta');
    F.cortarAbiertas();
  };
  window.seVen = que => [...document.querySelectorAll(que)].filter(e => e.checkVisibility()).length;
  Object.assign(window, { $, F, llevarA, nodo });
`;

let pagina: Prueba;
before(async () => {
  // The 900 px filler makes the 300 px viewer scroll, so tests can tell whether the view stays in
  // place.
  const cuerpo = `<div id="visor">${seccion('falta')}${seccion('otra')}<div style="height: 900px"></div></div>`;
  pagina = await abrirPagina({ cuerpo, estilos: ESTILOS, guion: GUION });
});
after(() => pagina.cerrar());

const ver = <T>(expresion: string) => pagina.ver<T>(expresion);
const picar = (selector: string) => pagina.pica(selector);
// cerrarTodo also closes the sections, so the first one has to be opened again; otherwise seVen
// would count 0 for whatever a test paints in it.
beforeEach(async () => {
  await ver('F.cerrarTodo(); $("#visor").style.width = ""; $("#visor").scrollTop = 0; pintar(0)');
  await picar('#falta .plegable-boton');
});

test('una lista enseña los primeros, y lo abierto sobrevive al repintado hasta cambiar de auditoría', async () => {
  const casos = await ver(`[[5, 5], [6, 5], [4, 3]].map(([n, cuantos]) => {
    pintar(n);
    F.verMas($('#lista'), 'falta', cuantos);
    return [seVen('.fila-lista'), $('#ver-mas-falta')?.textContent];
  })`);
  // With 5 rows and a limit of 5 nothing is left over and there is no button; its undefined text
  // arrives as null. With 4 rows and a limit of 3, one row is hidden and the button offers it.
  assert.deepEqual(casos, [
    [5, null],
    [5, 'Ver 1 más'],
    [3, 'Ver 1 más'],
  ]);

  await ver('pintar(9)');
  await ver('$("#ver-mas-falta").click(); $(".fila-cabeza").click(); pintar(9)');
  const estado = '[seVen(".fila-lista"), seVen(".fila-cuerpo"), $("#ver-mas-falta").textContent]';
  // The rows are new, yet the keys falta and fila:f0 were still saved: nine rows show and one body
  // is open.
  assert.deepEqual(await ver(estado), [9, 1, 'Ver menos']);
  await ver('F.cerrarTodo()');
  assert.equal(await ver('seVen(".plegable-cuerpo")'), 0);
  await ver('$("#falta .plegable-boton").click(); pintar(9)');
  // Once the keys are gone the same paint starts closed: five rows, and 9 − 5 = 4 behind the
  // button.
  assert.deepEqual(await ver(estado), [5, 0, 'Ver 4 más']);
});

test('con el teclado, «Ver más» y lo que lleva a otra parte dejan el foco en algo que se ve', async () => {
  const seVe = `(({ top, bottom }, zona) => top >= zona.top && bottom <= zona.bottom)(
    document.activeElement.getBoundingClientRect(), $('#visor').getBoundingClientRect())`;
  // Aligning the button with the bottom edge leaves the rows that come out near or below the edge,
  // so focusing without scrolling would not be enough.
  await ver(
    `pintar(30); $('#ver-mas-falta').focus(); $('#ver-mas-falta').scrollIntoView({ block: 'end' })`,
  );
  // A click made with the keyboard has detail 0, and that is how botonVerMas knows to move the
  // focus to the first new row.
  await pagina.ventana.tecla('Enter');
  // Rows count from 0, so 'Fila 5' is the sixth, the first that was hidden.
  assert.deepEqual(await ver(`[document.activeElement.textContent, ${seVe}]`), ['Fila 5', true]);
  // El primer botón de una parte larga puede quedar muy abajo: entonces, en ella.
  const parte = (alto: number) => `$('#cuerpo-falta').innerHTML =
    '<section id="parte"><p style="height: ${alto}px"></p><button>Abrir</button></section>';
    llevarA($('#parte'))`;
  for (const [alto, queda] of [
    [50, 'Abrir'],
    [900, 'parte'],
  ] as const) {
    await ver(parte(alto));
    assert.equal(
      await ver('document.activeElement.id || document.activeElement.textContent'),
      queda,
    );
  }
});

test('el renglón donde se escribe sigue entre los mismos, aunque la lista cambie de orden', async () => {
  // Se escribe en el 3.
  const casos = [
    ['otros le ganan el lugar, y ya no cabría', [1, 2, 4, 5, 3], [7, 8, 1, 2, 4, 5, 3], '781243'],
    ['él pasa a otra parte de la lista', [1, 2, 3, 4, 5], [1, 2, 4, 5, 3], '12345'],
    ['los de arriba se van', [1, 2, 3, 4, 5], [3, 4, 5], '345'],
    ['el de arriba pasa al final', [1, 3, 4, 5], [3, 4, 5, 1], '3451'],
    ['el de abajo pasa al principio', [1, 2, 3, 4], [4, 1, 2, 3], '4123'],
  ] as const;
  for (const [caso, antes, ahora, quedan] of casos) {
    // In the first case the limit of five lets in 7, 8, 1, 2 and 4; row 3 comes seventh but stays
    // because it is being written in, and 5 is left out: 781243. The new order is painted twice
    // because a repeated paint must not move anything.
    const visto = await ver(`(() => {
      const lista = nodo('div');
      $('#cuerpo-falta').replaceChildren(lista);
      const fila = n => F.filaPlegable('f' + n, n, null, [nodo('textarea')]);
      const poner = cuales => F.ponerLista(lista, cuales, { clave: String, fila }, 'otra');
      poner(${JSON.stringify(antes)});
      lista.children[${antes.indexOf(3 as never)}].querySelector('textarea').dataset.escribe = '';
      poner(${JSON.stringify(ahora)});
      poner(${JSON.stringify(ahora)});
      return [...lista.children].map(fila => fila.querySelector('.fila-cabeza').textContent.trim()).join('');
    })()`);
    assert.equal(visto, quedan, caso);
  }
});

test('lo que se lee dentro de un renglón sigue abierto aunque su renglón cambie', async () => {
  const abiertos = await ver<boolean[]>(`(() => {
    const lista = nodo('div');
    $('#cuerpo-falta').replaceChildren(lista);
    const fila = ({ de, n }) => {
      const suya = nodo('div', 'fila-lista');
      suya.append(nodo('b', 'nombre-papel', de), F.comoFunciona(['Uno'], 'Cuáles · ' + n));
      return suya;
    };
    const poner = (...datos) => F.ponerLista(lista, datos, { clave: ({ de }) => de, fila }, 'otra');
    poner({ de: 'Caja', n: 1 }, { de: 'Bancos', n: 2 });
    lista.lastElementChild.querySelector('details').open = true;
    poner({ de: 'Nuevo', n: 1 }, { de: 'Caja', n: 2 }, { de: 'Bancos', n: 3 });
    return [...lista.querySelectorAll('details')].map(({ open }) => open);
  })()`);
  // Bancos moved from second to third and its number went from 2 to 3, but llaveDe turns digits
  // into #, so its key is still «cuerpo-falta|Bancos|Cuáles · #|1».
  assert.deepEqual(abiertos, [false, false, true]);
});

test('un párrafo largo se corta, se abre por partes y se cierra con su texto completo', async () => {
  await ver('pintar(1, texto(9)); $(".fila-cabeza").click()');
  // Heights are divided by the 20 px line height, so the second value is a number of lines.
  const parrafos = () =>
    ver<[string, number][]>(
      '[...document.querySelectorAll(".fila-cuerpo > p")].map(p => [p.textContent, p.offsetHeight / 20])',
    );
  const [[completo, renglones] = ['', 0]] = await parrafos();
  assert.equal(renglones, 4);

  const donde = '$(".fila-cuerpo > button").getBoundingClientRect().top';
  const antes = await ver(donde);
  await picar('.ver-mas-parrafo');
  const abiertos = await parrafos();
  // Each piece has at most RENGLONES_MAX lines and begins with a sentence, which shows that the
  // cuts fall where sentences end.
  assert.ok(abiertos.length > 1 && abiertos.every(([t, n]) => n <= 5 && /^Oración/.test(t)));
  assert.equal(abiertos.map(([t]) => t).join(' '), completo);

  await ver('$(".ver-menos-parrafo").scrollIntoView()');
  await picar('.ver-menos-parrafo');
  assert.deepEqual(await parrafos(), [[completo, 4]]);
  // Closing removes the pieces above the button; regresarA has to bring it back to the height
  // where it was picked.
  assert.equal(await ver(donde), antes);

  // En otra auditoría empieza cortado, aunque nadie lo haya vuelto a pintar.
  await picar('.ver-mas-parrafo');
  await ver('F.cerrarTodo(); $("#falta .plegable-boton").click(); $(".fila-cabeza").click()');
  assert.deepEqual(await parrafos(), [[completo, 4]]);
});

test('un párrafo abierto sigue abierto aunque la página haya puesto su fecha en palabras', async () => {
  await ver(`pintar(1, 'Al 31 de diciembre de 2025 no cuadra. ' + texto(9))`);
  await ver('$(".fila-cabeza").click(); $(".ver-mas-parrafo").click()');
  // claveDe passes the text through ver before taking its first 120 characters, so the date in
  // figures and the date in words must lead to the same key.
  await ver(`pintar(1, 'Al 2025-12-31 no cuadra. ' + texto(9))`);
  assert.equal(await ver('seVen(".ver-menos-parrafo")'), 1);
});

test('el corte sigue al ancho del panel', async () => {
  await ver('pintar(1, texto(4)); $(".fila-cabeza").click()');
  const trasCambiar = async (ancho: string) => {
    await ver(`$('#visor').style.width = '${ancho}'`);
    // The cut is not redone at the moment the width changes, so the test waits before counting.
    await pagina.asienta(350);
    return ver(`[seVen('.cortado'), seVen('.ver-mas-parrafo')]`);
  };
  assert.equal(await ver('seVen(".cortado")'), 1);
  assert.deepEqual(await trasCambiar('900px'), [0, 0]);
  assert.deepEqual(await trasCambiar('300px'), [1, 1]);
  // Lo que llegó mientras no se veía.
  await ver(`$('#visor').hidden = true`);
  await pagina.asienta(50);
  // A hidden paragraph measures 0 and would seem to fit, so its cut can be decided only once the
  // viewer shows again.
  await ver('pintar(1, texto(7))');
  await ver(`$('#visor').hidden = false`);
  await pagina.asienta(50);
  assert.deepEqual(await ver(`[seVen('.cortado'), seVen('.ver-mas-parrafo')]`), [1, 1]);
});

test('«Abrir todo» abre hasta lo que apareció, y «Cerrar todo» lo deshace', async () => {
  // In order: the button's label, visible rows, open bodies and open paragraphs.
  const estado = `[$('.abrir-todo')?.textContent, seVen('.fila-lista'), seVen('.fila-cuerpo'), seVen('.ver-menos-parrafo')]`;
  await ver('pintar(1, texto(9))');
  assert.deepEqual(await ver(estado), [null, 1, 0, 0]);
  await ver('pintar(7, texto(9))');
  assert.deepEqual(await ver(estado), ['Abrir todo', 5, 0, 0]);
  await picar('.abrir-todo');
  assert.deepEqual(await ver(estado), ['Cerrar todo', 7, 7, 7]);
  await ver('pintar(7, texto(9))');
  assert.deepEqual(await ver(estado), ['Cerrar todo', 7, 7, 7]);
  await picar('.abrir-todo');
  assert.deepEqual(await ver(estado), ['Abrir todo', 5, 0, 0]);
});

test('«Abrir todo» abre también las listas de los renglones que salieron', async () => {
  // verMas runs here before the ul has a parent, so its button waits for a microtask and lands
  // after the list once the row holds it.
  await ver(`(() => {
    const fila = n => {
      const suya = nodo('ul');
      suya.append(...[...Array(8)].map(() => nodo('li')));
      F.verMas(suya, 'suya' + n);
      const entera = nodo('div', 'fila-lista');
      entera.append(suya);
      return entera;
    };
    const lista = nodo('div');
    $('#cuerpo-falta').replaceChildren(lista);
    F.ponerLista(lista, [1, 2, 3, 4, 5, 6, 7], { clave: String, fila }, 'otra');
    lista.firstElementChild.append(nodo('p', 'nota-papel', texto(9)));
  })()`);
  await ver('F.cortarAbiertas()');
  await picar('.abrir-todo');
  // Seven rows of eight items make 56. Rows 6 and 7 do not exist until the outer list opens, and
  // their own lists are born closed.
  assert.deepEqual(await ver(`[$('.abrir-todo').textContent, seVen('li')]`), ['Cerrar todo', 56]);
});

test('«Abrir todo» abre también los renglones que salieron', async () => {
  await ver(`(() => {
    const fila = n => F.filaPlegable('suya' + n, n, null, [nodo('p', '', n + texto(9))]);
    const lista = nodo('div');
    $('#cuerpo-falta').replaceChildren(lista);
    F.ponerLista(lista, [1, 2, 3, 4, 5, 6, 7, 8], { clave: String, fila }, 'otra', 6);
  })()`);
  await ver('F.cortarAbiertas()');
  await picar('.abrir-todo');
  const estado = `[$('.abrir-todo').textContent, seVen('.fila-cuerpo'), seVen('.ver-menos-parrafo')]`;
  assert.deepEqual(await ver(estado), ['Cerrar todo', 8, 8]);
});

test('una lista muy larga sale completa por tandas, y entre una y otra la página contesta', async () => {
  await ver(`(() => {
    const fila = n => F.filaPlegable('suya' + n, n, null, [nodo('p', '', texto(9))]);
    const lista = nodo('div', 'larga');
    $('#cuerpo-falta').replaceChildren(lista);
    const todos = [...Array(1006).keys()];
    window.ponerLarga = (datos = todos) => F.ponerLista(lista, datos, { clave: String, fila }, 'larga', 6);
    ponerLarga();
    // Cuántos había cada vez que la página pudo contestar.
    window.iban = [];
    new MutationObserver(() => iban.push(lista.children.length)).observe(lista, { childList: true });
  })()`);
  assert.equal(await ver(`$('#ver-mas-larga').textContent`), 'Ver 1,000 más');
  const cuantos = `$('.larga').children.length`;
  await picar('#ver-mas-larga');
  // Lo que llega mientras salen no los saca todos de golpe, y «Ver menos» los detiene.
  await ver(`ponerLarga([...Array(1007).keys()])`);
  await pagina.hasta(`${cuantos} === 1007`);
  const iban = await ver<number[]>('iban');
  // The first jump is measured from the 6 rows already there. Batches of 25 give 31, 56, 81 and so
  // on, while painting everything at once would be a jump of about 1,000.
  const tandas = iban.map((van, i) => van - (iban[i - 1] ?? 6));
  assert.ok(Math.max(...tandas) < 100, `salieron ${Math.max(...tandas)} de una vez`);
  // Con el ratón, el segundo de dos clics seguidos no cuenta.
  for (const _ of ['menos', 'más', 'menos']) await ver(`$('#ver-mas-larga').click()`);
  // Gives a batch still pending the chance to run: it must find no entry in saliendo and stop,
  // leaving the first 6.
  await pagina.asienta(100);
  assert.equal(await ver(cuantos), 6);

  // Quien busca uno de sus renglones los halla todos; «Abrir todo» abre también los que llegan después.
  assert.equal(await ver(`($('#ver-mas-larga').click(), ${cuantos})`), 1007);
  // With 90 rows the list goes through 31, 56 and 81 before it is complete, so later batches
  // arrive after the click and have to be opened as they come.
  await ver(`$('#ver-mas-larga').click(); ponerLarga([...Array(90).keys()]); F.cortarAbiertas()`);
  await picar('.abrir-todo');
  await pagina.hasta(`seVen('.fila-cuerpo') === 90 && seVen('.ver-menos-parrafo') === 90`);
});

test('lo que sigue a una lista plegada también se corta si es largo', async () => {
  await ver(`pintar(1, 'Faltan: luz, agua, renta, seguro, gas, agua y acta. ' + texto(9))`);
  await ver('$(".fila-cabeza").click()');
  // The text after the list is a new span; it is measured because cortarEn goes on with whatever
  // plegarLista returns.
  assert.equal(await ver('$(".lista-larga + .nota-papel").matches(".cortado")'), true);

  // El que trae un botón no lo pierde por plegar su lista, ni la etiqueta con que empieza se vuelve su título.
  const dicen = await ver(`(() => {
    const notas = ['Faltan: ', 'Recomiendo: Pedir: '].map(empieza =>
      nodo('p', 'nota-papel', empieza + 'luz, agua, renta, seguro, gas, agua y acta.'));
    notas[0].append(nodo('button', '', 'Ver'));
    const fila = nodo('div', 'fila-lista');
    fila.append(...notas);
    $('#cuerpo-falta').replaceChildren(fila);
    F.cortarAbiertas();
    return [seVen('.nota-papel > button'), notas[1].textContent, notas[1].firstChild.textContent];
  })()`);
  // The first note keeps its button because plegarLista leaves such paragraphs alone. In the
  // second, the list belongs to «Pedir», and the label is put back in front of it.
  assert.deepEqual(dicen, [1, 'Recomiendo: Pedir:', 'Recomiendo:']);
});

test('un texto fijo que cambia sólo se lleva sus propios pedazos', async () => {
  const dichos = await ver(`(() => {
    const [uno, dos] = ['A ', 'B '].map(n => {
      const p = nodo('p', 'renglon-largo');
      F.ponerTextoCortable(p, n + texto(9));
      return p;
    });
    $('#cuerpo-falta').replaceChildren(uno, dos);
    F.cortarAbiertas();
    document.querySelectorAll('.ver-mas-parrafo').forEach(b => b.click());
    F.ponerTextoCortable(uno, 'Corto.');
    F.ponerTextoCortable(uno, 'Corto.');
    F.cortarAbiertas();
    return [...document.querySelectorAll('.renglon-largo')].map(p => p.textContent).join(' ') === 'Corto. B ' + texto(9);
  })()`);
  // The pieces copy their paragraph's class, so the selector gathers them too: a leftover piece of
  // the first text, or a missing one of the second, would break the equality.
  assert.equal(dichos, true);
});

test('lo que va en el renglón de su etiqueta se corta sólo si «Ver más» enseña algo', async () => {
  // At about five words a line, 20 words fill four lines on their own but spill into a fifth after
  // the label; a cut would start them on a new line, where they fit, so it would hide nothing.
  // Thirty words need six lines either way. Three passes show that the decision does not flip back
  // and forth.
  const cortados = await ver(`[20, 30].map(palabras => {
    const dd = nodo('dd', '', 'palabra '.repeat(palabras));
    dd.style.cssText = 'margin: 0';
    const dt = nodo('dt', '', 'Para que entre: ');
    const detalle = nodo('dl', 'pregunta-detalle');
    detalle.append(dt, dd);
    const fila = nodo('div', 'fila-lista');
    fila.append(detalle);
    $('#cuerpo-falta').replaceChildren(fila);
    return [1, 2, 3].map(() => {
      F.cortarAbiertas();
      return dd.matches('.cortado');
    });
  })`);
  assert.deepEqual(cortados, [
    [false, false, false],
    [true, true, true],
  ]);
});
