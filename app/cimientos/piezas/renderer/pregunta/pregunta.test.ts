import assert from 'node:assert/strict';
import { after, before, beforeEach, test } from 'node:test';
import { abrirPagina, type Prueba } from '../../../../../escritorio/pagina_de_prueba.ts';

// Una lista de papeles que se repinta, con un botón en cada renglón, y uno suelto arriba.
const GUION = `
  import { apagar, montarApagados } from './cimientos/piezas/renderer/botones/apagar.ts';
  import { botonesJuntos } from './cimientos/piezas/renderer/comunes.ts';
  import { montarGlobo, refrescarGlobo } from './cimientos/piezas/renderer/botones/globo.ts';
  import { $, nodo } from './cimientos/piezas/renderer/nodo.ts';
  import * as P from './cimientos/piezas/renderer/pregunta/pregunta.ts';
  import { montarLugar } from './cimientos/piezas/renderer/teclado/lugar.ts';
  import { ponerVecinos } from './cimientos/piezas/renderer/vecinos.ts';

  montarApagados();
  montarLugar();
  montarGlobo();
  P.montarPreguntas();
  window.escapes = 0;
  document.addEventListener('keydown', t => { if (t.key === 'Escape') escapes++; }, true);

  const boton = (texto, clave, accion) =>
    P.conPregunta(nodo('button', 'boton-acento', texto), clave, () => ({
      q: P.preguntaDe('hacerPapel', { nombre: texto }),
      alSi: () => window.accion(accion),
    }));
  window.vuelta = 0;
  window.pintar = (nombres = ['Bancos', 'Clientes']) => {
    vuelta++;
    $('#lista').replaceChildren(...nombres.map(nombre => {
      const fila = nodo('div', 'fila-lista');
      fila.id = nombre;
      const otro = boton('Otro', 'otro:' + nombre, 'otro');
      fila.append(botonesJuntos('uno', boton(nombre, nombre, nombre + vuelta)), botonesJuntos('dos', otro));
      return fila;
    }));
  };
  $('#arriba').append(boton('Suelto', 'suelto', 'suelto'));
  const panel = () => $('.pregunta-quita');
  Object.assign(window, { $, P, apagar, refrescarGlobo, ponerVecinos, panel });
`;

let pagina: Prueba;
before(async () => {
  pagina = await abrirPagina({
    seDeja: true,
    guion: GUION,
    estilos: `
      @import './casa/renderer/estilos/globo.css';
      @import './casa/renderer/estilos/pregunta.css';
      * { box-sizing: border-box; }
      [hidden] { display: none !important; }
      #zona { height: 420px; overflow: auto; }
      .fila-lista { padding: 10px; }
      .plegable-titulo { position: sticky; top: 0; height: 60px; margin: 0; }`,
    cuerpo: `<div id="arriba"></div>
      <div id="zona"><section class="plegable glass"><h2 class="plegable-titulo">Papeles</h2>
        <div id="lista"></div><div style="height: 900px"></div></section></div>
      <div class="globo" id="globo" popover role="dialog"><p id="globo-titulo"></p><p id="globo-que"></p>
        <div id="globo-renglones"></div><p id="globo-estado"></p><p id="globo-nota"></p>
        <div id="globo-botones"></div></div>`,
  });
});
after(() => pagina.cerrar());

const ver = <T>(expresion: string) => pagina.ver<T>(expresion);
const foco = () => ver<string>('document.activeElement.textContent');
const picar = (selector: string, veces = 1) => pagina.pica(selector, { veces });
beforeEach(() =>
  ver(`
    panel()?.cerrarPregunta?.();
    $('#globo').hidePopover();
    $('#zona').scrollTop = 0;
    hecho = []; escapes = 0; vuelta = 0;
    accion = que => { hecho.push(que); };
    pintar();`),
);

test('la pregunta sobrevive al repintado y corre la acción de hoy', async () => {
  await picar('#Bancos .uno button');
  assert.equal(await foco(), 'Cancelar');
  assert.equal(await ver('$("#Bancos .uno").hidden'), true);
  await ver('window.era = panel(); pintar()');
  assert.deepEqual(
    await ver('[era === $("#Bancos > .pregunta-quita"), $("#Bancos .uno").hidden]'),
    [true, true],
  );
  assert.equal(await foco(), 'Cancelar');
  await pagina.ventana.tecla('Tab');
  await pagina.ventana.tecla('Enter');
  assert.deepEqual(await ver('[hecho, !panel(), $("#Bancos .uno").hidden]'), [
    ['Bancos2'],
    true,
    false,
  ]);

  // Si su botón ya no se pinta, la pregunta se va con él y no regresa.
  await picar('#Bancos .uno button');
  await ver('pintar(["Clientes"])');
  await picar('#Clientes .uno button');
  await ver('pintar(["Clientes"])');
  await ver('pintar()');
  assert.deepEqual(
    await ver('[!!$("#Bancos .pregunta-quita"), !!$("#Clientes .pregunta-quita")]'),
    [false, true],
  );
  // Tampoco si nada más preguntaba.
  await ver('pintar([])');
  await pagina.asienta();
  await ver('pintar()');
  assert.equal(await ver('!!panel()'), false);
});

test('con el mismo botón en dos secciones, la pregunta sigue en la que se abrió', async () => {
  const pintarEnLasDos = () =>
    ver(`(() => {
      pintar(['Bancos']);
      const otra = $('#Bancos');
      otra.id = 'repetida';
      pintar(['Bancos']);
      $('#antes').replaceChildren(otra);
    })()`);
  await ver(`$('#arriba').insertAdjacentHTML('beforebegin', '<section id="antes"></section>')`);
  await pintarEnLasDos();
  await picar('#Bancos .uno button');
  await pintarEnLasDos();
  assert.equal(await ver('panel().parentElement.id'), 'Bancos');
  // Lo que falla después se dice también ahí.
  await ver('accion = () => new Promise((_, mal) => { fallar = mal })');
  await picar('.pregunta-quita .boton-acento');
  await picar('.pregunta-quita .boton-texto');
  await pintarEnLasDos();
  await ver('fallar()');
  await pagina.hasta('$("#globo").matches(":popover-open")');
  const enCual = '$("[popovertarget]").closest(".fila-lista").id';
  assert.equal(await ver(enCual), 'Bancos');
  await ver(`$('#antes').remove()`);
});

test('si la acción falla, la pregunta dice por qué y se puede repetir', async () => {
  const mensaje = () =>
    ver('[$(".mensaje-campo").textContent, panel().querySelector(".boton-acento").disabled]');
  await picar('#Bancos .uno button');
  await ver('accion = () => { throw P.noSePudo("La nube no contesta.") }');
  await picar('.pregunta-quita .boton-acento');
  assert.deepEqual(await mensaje(), ['La nube no contesta.', false]);
  await ver('accion = async () => false');
  await picar('.pregunta-quita .boton-acento');
  assert.deepEqual(await mensaje(), ['No se pudo; intenta otra vez.', false]);

  // Lo que tarda se nota; cancelar sigue sirviendo y lo que conteste después ya no se enseña.
  await ver('accion = () => new Promise(listo => { terminar = listo })');
  await picar('.pregunta-quita .boton-acento');
  assert.equal(await ver('panel().querySelector("[aria-busy]")'), null);
  await pagina.asienta(320);
  assert.equal(await ver('panel().querySelector("[aria-busy]").disabled'), true);
  await pagina.ventana.tecla('Escape');
  await ver('terminar()');
  assert.deepEqual(await ver('[!panel(), $("#Bancos .uno").hidden]'), [true, false]);
});

test('lo que ya va en camino no se cambia; si no se pudo, se sigue escribiendo', async () => {
  await ver(`
    $('#Bancos').innerHTML = '<form><input id="billetes"><button type="button" id="vale">Otro vale</button></form>';
    accion = () => new Promise(listo => { terminar = listo });
    P.preguntaEn($('#Bancos form'), P.preguntaDe('hacerPapel', { nombre: 'Caja' }), () => accion());`);
  const escribir = async (texto: string) => {
    await picar('#billetes');
    await pagina.ventana.escribir(texto);
    return ver('[$("#billetes").value, $("#vale").inert]');
  };
  assert.deepEqual(await escribir('1'), ['1', false]);
  await picar('.pregunta-quita .boton-acento');
  assert.deepEqual(await escribir('2'), ['1', true]);
  await ver('terminar(false)');
  assert.deepEqual(await escribir('2'), ['12', false]);
});

test('una pregunta abierta dice siempre lo que haría hoy, y no pasa a otra auditoría', async () => {
  const armar = (cuantos: number, texto = 'Gasta.') =>
    ver(`(() => {
      const boton = P.conPregunta(document.createElement('button'), 'calificar', () => ({
        q: { pregunta: '¿Calificar los ${cuantos}?', texto: '${texto}', boton: 'Calificar ${cuantos}' },
        alSi: () => accion(${cuantos}),
      }));
      boton.textContent = 'Calificar';
      $('#Bancos').replaceChildren(boton);
    })()`);
  const dice = () =>
    ver(
      'panel() && [panel().querySelector(".pregunta-quita-titulo").textContent, panel().querySelector(".boton-acento").textContent]',
    );
  await armar(3);
  await picar('#Bancos button');
  await armar(5);
  assert.deepEqual(await dice(), ['¿Calificar los 5?', 'Calificar 5']);
  assert.equal(await foco(), 'Cancelar');
  // Lo largo también se lee en párrafos cortos.
  await ver(`panel().style.lineHeight = '20px'`);
  await armar(6, 'Cada uno se lee entero. '.repeat(60).trim());
  await pagina.hasta('panel().querySelectorAll(".parrafo-pregunta").length > 1');
  // Lo que ya empezó no se cancela, aunque mientras cambie lo que dice.
  await ver('accion = () => new Promise(() => {})');
  await picar('.pregunta-quita .boton-acento');
  await armar(4);
  assert.equal(await ver('panel().querySelector(".boton-texto").textContent'), 'Cerrar');
  await ver('P.cerrarPreguntas()');
  await armar(2);
  assert.equal(await dice(), null);
});

test('lo que falla con la pregunta ya cerrada se dice en su botón', async () => {
  await picar('#Bancos .uno button');
  await ver('accion = () => new Promise((_, mal) => { fallar = mal })');
  await picar('.pregunta-quita .boton-acento');
  assert.equal(await ver('panel().querySelector(".boton-texto").textContent'), 'Cerrar');
  await picar('.pregunta-quita .boton-texto');
  // También si mientras lo pintaron otra vez, pero no en el de otra auditoría.
  await ver('pintar(); fallar(P.noSePudo("La nube no contesta."))');
  await pagina.hasta('$("#globo").matches(":popover-open")');
  assert.equal(await ver('$("#globo-estado").textContent'), 'La nube no contesta.');
  await ver('$("#globo").hidePopover()');
  await picar('#Bancos .uno button');
  await picar('.pregunta-quita .boton-acento');
  await ver('P.cerrarPreguntas(); pintar(); fallar(P.noSePudo("La nube no contesta."))');
  await pagina.asienta();
  assert.equal(await ver('$("#globo").matches(":popover-open")'), false);
});

test('por qué no se pudo se dice en otra parte si su renglón se va enseguida', async () => {
  await ver(`window.dichas = [];
    ponerVecinos({ paraDecirDespues: () => frase => dichas.push(frase) });
    accion = () => { throw P.noSePudo('Cierra su Excel e intenta otra vez.') };`);
  await picar('#Bancos .uno button');
  await picar('.pregunta-quita .boton-acento');
  await ver('pintar()');
  await pagina.asienta();
  assert.deepEqual(await ver('[$(".mensaje-campo").textContent, ...dichas]'), [
    'Cierra su Excel e intenta otra vez.',
  ]);
  await ver('pintar(["Clientes"])');
  await pagina.hasta('dichas.length > 0');
  // La que se cortó a medias sí quedó, y por eso se fue.
  await ver('accion = () => false');
  await picar('#Clientes .uno button');
  await picar('.pregunta-quita .boton-acento');
  await pagina.hasta(`$('.mensaje-campo').textContent.startsWith('No se pudo')`);
  await ver('pintar(["Bancos"])');
  await pagina.asienta();
  assert.deepEqual(await ver('dichas'), [
    '“¿Hacer “Bancos”?” no quedó. Cierra su Excel e intenta otra vez.',
  ]);
});

test('Escape cancela sólo la pregunta y regresa el foco, también después de repintar', async () => {
  await picar('#Bancos .uno button');
  await ver('pintar()');
  await pagina.ventana.tecla('Escape');
  assert.deepEqual(await ver('[!panel(), escapes, hecho]'), [true, 0, []]);
  assert.equal(await foco(), 'Bancos');
  await pagina.ventana.tecla('Escape');
  assert.equal(await ver('escapes'), 1);
});

test('una pregunta a la vez en cada renglón', async () => {
  await picar('#Bancos .uno button');
  await picar('#Bancos .dos button');
  assert.deepEqual(
    await ver(
      '[document.querySelectorAll(".pregunta-quita").length, $("#Bancos .uno").hidden, $("#Bancos .dos").hidden]',
    ),
    [1, false, true],
  );
});

test('la pregunta queda a la vista bajo el título pegado, y al cancelar la página regresa', async () => {
  await ver('pintar(["A", "B", "C", "D", "E", "F"]); $("#zona").scrollTop = 120');
  await picar('#D .uno button');
  const [arriba, abajo, titulo, fondo] = await ver<number[]>(
    `(() => { const p = panel().getBoundingClientRect(); return [p.top, p.bottom,
      $('.plegable-titulo').getBoundingClientRect().bottom, $('#zona').getBoundingClientRect().bottom]; })()`,
  );
  assert.ok(arriba! >= titulo! && abajo! <= fondo!, `${[arriba, abajo, titulo, fondo]}`);
  await picar('.pregunta-quita .boton-texto');
  assert.equal(await ver('$("#zona").scrollTop'), 120);

  // Con la caja su sección se hizo larga: su título creció, y vuelve a medir lo de antes poco después de cancelar.
  const mideSuTitulo = (alto: number) => ver(`$('.plegable-titulo').style.height = '${alto}px'`);
  await picar('#C .uno button');
  for (const alto of [99, 100]) {
    await mideSuTitulo(alto);
    await pagina.asienta();
  }
  await pagina.ventana.tecla('Escape');
  await pagina.asienta();
  await mideSuTitulo(60);
  await pagina.asienta();
  assert.equal(await ver('$("#zona").scrollTop'), 120);
});

test('lo que sigue después de contestar con el teclado queda a la vista', async () => {
  const quedan = ['A', 'B', 'C', 'D', 'E', 'F', 'G', 'H', 'I'];
  // Con lo que se contestó llegan otros arriba: lo que sigue queda más abajo que el que se picó.
  await ver(`pintar(${JSON.stringify([...quedan, 'J', 'K'])});
    accion = () => {
      pintar(${JSON.stringify(['1', '2', '3', ...quedan])});
      $('#I .uno button').focus({ preventScroll: true });
    };
    $('#J .uno button').focus(); $('#J').scrollIntoView({ block: 'end' })`);
  for (const tecla of [' ', 'Tab', 'Enter']) await pagina.ventana.tecla(tecla);
  await pagina.asienta();
  const [sigue, seSale] = await ver<[string, number]>(`[document.activeElement.textContent,
    document.activeElement.getBoundingClientRect().bottom - $('#zona').getBoundingClientRect().bottom]`);
  assert.ok(sigue === 'I' && seSale <= 0, `${[sigue, seSale]}`);
});

test('si la respuesta pide algo más que escribir, su caja se queda a la vista', async () => {
  await ver(`pintar(["A", "B", "C", "D", "E", "F", "G", "H"]); $('#zona').scrollTop = 0;
    accion = () => {
      const caja = $('#E').appendChild(document.createElement('input'));
      caja.style.marginTop = '300px';
      caja.focus();
    }`);
  await picar('#E .uno button');
  await picar('.pregunta-quita .boton-acento');
  const seSale = `document.activeElement.getBoundingClientRect().bottom - $('#zona').getBoundingClientRect().bottom`;
  assert.equal(await ver('document.activeElement.tagName'), 'INPUT');
  assert.ok((await ver<number>(seSale)) <= 0);
});

test('la que no cabe en la ventana se lee desde el principio, con sus botones a la vista', async () => {
  await ver(`pintar(['A', ${JSON.stringify('De nombre muy largo. '.repeat(120))}])`);
  await picar('.fila-lista:last-child .uno button');
  const [seccion, titulo, actuar, zona] = await ver<DOMRect[]>(
    `['.plegable-titulo', '.pregunta-quita-titulo', '.pregunta-quita .boton-acento', '#zona']
      .map(cual => $(cual).getBoundingClientRect().toJSON())`,
  );
  assert.ok(titulo!.top >= seccion!.bottom && titulo!.top < seccion!.bottom + 40);
  assert.ok(actuar!.bottom <= zona!.bottom);
  // Y por qué no se pudo.
  await ver('accion = async () => { throw P.noSePudo("La nube no contesta.") }');
  await picar('.pregunta-quita .boton-acento');
  const falla = await ver<DOMRect>('$(".mensaje-campo").getBoundingClientRect().toJSON()');
  assert.ok(falla.height > 0 && falla.bottom <= zona!.bottom, `${falla.bottom}`);
  // También en el chat, que no tiene secciones.
  await ver('P.cerrarPreguntas(); $(".plegable").className = ""; $("h2").hidden = true');
  await picar('.fila-lista:last-child .uno button');
  const arriba = await ver<number>(
    '$(".pregunta-quita-titulo").getBoundingClientRect().top - $("#zona").getBoundingClientRect().top',
  );
  await ver('$("section").className = "plegable glass"; $("h2").hidden = false');
  assert.ok(arriba >= 0 && arriba < 40, `${arriba}`);
});

test('un botón sin renglón pregunta en su globo', async () => {
  const abierto = () => ver('$("#globo").matches(":popover-open")');
  await picar('#arriba button');
  assert.deepEqual([await abierto(), await foco()], [true, 'Cancelar']);
  await picar('#arriba button');
  assert.equal(await abierto(), false);
  await picar('#arriba button');
  assert.equal(await ver('P.siDeLaPregunta()'), true);
  assert.deepEqual([await abierto(), await ver('hecho')], [false, ['suelto']]);

  await picar('#arriba button');
  await ver(
    'accion = async () => { throw P.noSePudo("La nube no contesta.") }; P.siDeLaPregunta()',
  );
  assert.equal(await ver('$("#globo-estado").textContent'), 'La nube no contesta.');
  await ver('$("#globo").hidePopover()');

  // Quien sigue de largo con Tab no lo deja sobre lo que sigue.
  await picar('#arriba button');
  for (let vez = 0; vez < 4 && (await abierto()); vez++) await pagina.ventana.tecla('Tab');
  assert.deepEqual([await abierto(), await foco()], [false, 'Bancos']);

  // Si se apaga mientras pregunta, el globo se cierra y el siguiente clic dice por qué.
  await picar('#arriba button');
  await ver('apagar($("#arriba button"), { estado: "Espera al asistente." })');
  assert.equal(await abierto(), false);
  await pagina.asienta();
  await picar('#arriba button', 2);
  assert.equal(await ver('$("#globo-estado").textContent'), 'Espera al asistente.');
  assert.equal(await abierto(), true);
  await ver('apagar($("#arriba button"))');
  assert.equal(await abierto(), false);
  // También el que manda una forma se cierra con el segundo clic.
  await ver(
    `$('#zona').insertAdjacentHTML('beforebegin', '<form><button id="manda">Mandar</button></form>')`,
  );
  await ver(`apagar($('#manda'), { estado: 'Falta el nombre.' })`);
  for (const queda of [true, false, true]) {
    await picar('#manda');
    assert.equal(await abierto(), queda);
    // La página dice que se cerró un instante después: nadie pica tan aprisa.
    await pagina.asienta();
  }
  await ver(`$('#manda').parentElement.remove()`);

  // Un botón que ya no se ve se lleva su globo, también el de una vista que se cierra por su clase.
  for (const seVa of ['$("#Bancos").remove()', '$("#zona").style.display = "none"']) {
    await ver('apagar($("#lista button"), { estado: "Espera al asistente." })');
    await picar('#lista button');
    assert.equal(await abierto(), true);
    await ver(seVa);
    await pagina.hasta('!$("#globo").matches(":popover-open")');
  }
  await ver('$("#zona").style.display = ""');
});

test('un globo que no cabe junto a su botón no se sale de la ventana', async () => {
  const [arriba, abajo] = await ver<number[]>(`(() => {
    $('#arriba').style.marginTop = '400px';
    P.preguntaGlobo($('#arriba button'), { pregunta: '¿Ya?', texto: 'Una frase. '.repeat(300), boton: 'Ya' });
    const { top, bottom } = $('#globo').getBoundingClientRect();
    $('#arriba').style.marginTop = '';
    return [top, innerHeight - bottom];
  })()`);
  assert.ok(arriba! >= 0 && abajo! >= 0, `${[arriba, abajo]}`);
});

test('el avance de lo que espera cambia sin mover el foco del globo', async () => {
  await ver(
    `apagar($('#Bancos .uno button'), { estado: 'Va en 1', vivo: true, botones: [['Ahora no'], ['Al terminar', true]] })`,
  );
  await picar('#Bancos .uno button');
  assert.equal(await foco(), 'Al terminar');
  assert.deepEqual(
    await ver(`(() => { const antes = document.activeElement;
      apagar($('#Bancos .uno button'), { ...$('#Bancos .uno button').globo, estado: 'Va en 2' });
      refrescarGlobo();
      return [antes === document.activeElement, $('#globo-estado').textContent, hecho]; })()`),
    [true, 'Va en 2', []],
  );
  // Otro botón apagado se lleva el globo, y es el único que lo ancla.
  await ver(`apagar($('#Clientes .uno button'), { estado: 'Otra razón' })`);
  await ver(`$('#Clientes .uno button').click()`);
  assert.deepEqual(
    await ver(
      '[$("#globo-estado").textContent, [...document.querySelectorAll("[popovertarget]")].map(b => b.textContent)]',
    ),
    ['Otra razón', ['Clientes']],
  );
});

test('lo que llega arriba de un botón no se lleva su globo; si la persona lo desplaza, se va con él', async () => {
  const seVe = `(() => { const [uno, zona] = [$('#Bancos .uno button'), $('#zona')].map(e => e.getBoundingClientRect());
    return uno.top < zona.bottom && uno.bottom > zona.top; })()`;
  for (const movio of [
    `document.dispatchEvent(new WheelEvent('wheel'))`,
    `$('#zona').dispatchEvent(new PointerEvent('pointerdown', { bubbles: true }))`,
    `$('#arriba button').focus()`,
  ]) {
    await ver(`pintar(); apagar($('#Bancos .uno button'), { estado: 'Espera' })`);
    await picar('#Bancos .uno button');
    await pagina.asienta();
    await ver(
      `$('#lista').insertAdjacentHTML('beforebegin', '<div id="nuevo" style="height: 700px"></div>')`,
    );
    await pagina.hasta(seVe);
    await ver(`${movio}; $('#zona').scrollTop = 0`);
    await pagina.asienta();
    assert.equal(await ver(seVe), false, movio);
    await ver(`$('#nuevo').remove(); $('#globo').hidePopover()`);
  }
});

test('ir contra la aplicación pide una razón, que no se pierde si se cancela', async () => {
  const abrir = () =>
    ver(`P.preguntaPorque($('#Bancos'), 'la-1', 'retirar', razon => yaHay && hecho.push(razon),
      { reemplaza: $('#Bancos .uno') })`);
  await abrir();
  await pagina.ventana.escribir('Ya  se ');
  await pagina.ventana.tecla('Escape');
  assert.equal(await ver('!panel()'), true);
  await abrir();
  await picar('.pregunta-quita .peligro');
  assert.deepEqual(await ver('[$(".mensaje-campo").textContent.slice(0, 15), hecho]'), [
    'Escribe por qué',
    [],
  ]);
  await pagina.ventana.escribir('decidió otra cosa ');
  // Si no se pudo, la razón sigue escrita.
  await ver('yaHay = false');
  await picar('.pregunta-quita .peligro');
  assert.deepEqual(
    await ver('[$(".mensaje-campo").textContent, $(".porque-campo").value.length > 20]'),
    ['No se pudo; intenta otra vez.', true],
  );
  await ver('yaHay = true');
  await picar('.pregunta-quita .peligro');
  assert.deepEqual(await ver('[hecho, !panel(), $("#Bancos .uno").hidden]'), [
    ['Ya se decidió otra cosa'],
    true,
    false,
  ]);
  await abrir();
  assert.equal(await ver('$(".porque-campo").value'), '');
});
