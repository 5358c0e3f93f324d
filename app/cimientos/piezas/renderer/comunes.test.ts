import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirPagina, type Prueba } from '../../../../escritorio/pagina_de_prueba.ts';

const pedidos: string[] = [];
const copiados: string[] = [];
let prueba: Prueba;
before(async () => {
  prueba = await abrirPagina({
    seDeja: true,
    estilos: '@import "./casa/renderer/estilos/estilos.css";',
    cuerpo: `<div class="app" id="app">
      <header class="barra" id="barra"><div class="barra-derecha" id="barra-derecha">
        <button class="pastilla"><span id="red"></span></button><button class="pastilla">Otra pastilla</button>
      </div></header>
      <main id="aqui"></main><textarea id="nota"></textarea><p id="mensaje" class="es-error"></p></div>`,
    varemo: {
      ayuda: () => ({
        correo: 'ana@despacho.invalid',
        aviso: { texto: 'Tus datos…', version: '1', fecha: 'hoy' },
      }),
      abrirAyuda: (que: string) => pedidos.push(que) > 0,
      escribirPortapapeles: ({ texto }: { texto: string }) => copiados.push(texto) < 2,
    },
    guion: `
      import * as Borradores from './cimientos/piezas/renderer/hojas/borradores.ts';
      import { avisoCorto, cargarAyuda, correoSoporte } from './cimientos/piezas/renderer/hojas/ayuda.ts';
      import { ponerTexto } from './cimientos/piezas/renderer/comunes.ts';
      import { botonCopiar } from './cimientos/piezas/renderer/botones/copiar.ts';
      import { campoNumero } from './cimientos/piezas/renderer/campos/numero.ts';
      import { pintarOpciones } from './cimientos/piezas/renderer/campos/opciones.ts';
      import { pastillas, ponerPastilla, vigilarBarra } from './cimientos/piezas/renderer/senales/pastillas.ts';
      const $ = s => document.querySelector(s);
      vigilarBarra();
      Object.assign(window, {
        $, Borradores, avisoCorto, botonCopiar, campoNumero, cargarAyuda, correoSoporte, pastillas, pintarOpciones,
        ponerPastilla, ponerTexto,
        cuadros: () => new Promise(listo => requestAnimationFrame(() => requestAnimationFrame(listo))),
        cambios: f => {
          const vigia = new MutationObserver(() => {});
          vigia.observe(document.body, { subtree: true, childList: true, characterData: true, attributes: true });
          f();
          return vigia.takeRecords().length;
        },
      });
    `,
  });
});
after(() => prueba.cerrar());
const ver = <T>(expresion: string) => prueba.ver<T>(expresion);

test('escribir lo mismo no toca la página, ni aunque las reglas ya lo hayan cambiado', async () => {
  assert.deepEqual(
    await ver(`(() => {
      $('#aqui').textContent = 'La nota “A” se guardó';
      return [cambios(() => ponerTexto($('#aqui'), 'La nota «A» se guardó')),
        cambios(() => ponerTexto($('#aqui'), 'Otra')) > 0];
    })()`),
    [0, true],
  );
});

test('lo que sobra de una pastilla se calla cuando la barra no alcanza', async () => {
  const como = () => ver(`[$('#red').innerText, $('#red').parentElement.title]`);
  const escribir = `ponerPastilla($('#red'), 'Sin internet', ' · sigue solo al volver')`;
  await ver(escribir);
  assert.equal(await ver(`cambios(() => ${escribir})`), 0);
  assert.deepEqual(await como(), ['Sin internet · sigue solo al volver', '']);
  await ver(`(async () => { $('#barra').style.width = '360px'; await cuadros(); })()`);
  assert.deepEqual(await como(), ['Sin internet', 'Sin internet · sigue solo al volver']);
  await ver(`(async () => { $('#barra').style.width = ''; await cuadros(); })()`);
  assert.deepEqual(await como(), ['Sin internet · sigue solo al volver', '']);
  assert.deepEqual(
    await ver(
      `[32, 33].map(n => pastillas([null, { texto: 'a'.repeat(n), tono: 'ok' }]).className)`,
    ),
    ['pastillas', 'pastillas larga'],
  );
});

test('un campo de números sólo toma cifras y no se sale de sus límites con los pasos', async () => {
  await ver(`$('#aqui').replaceChildren(campoNumero({ min: 1, max: 3, etiqueta: 'Cuántas' }),
    campoNumero({ entero: false }));
    window.valores = () => [...document.querySelectorAll('#aqui input')].map(c => c.value);
    $('#aqui input').focus()`);
  await prueba.ventana.tecla('ArrowDown');
  assert.deepEqual(await ver('valores()'), ['1', '']);
  await ver(`$('#aqui .stepper button:last-child').click(); $('#aqui .stepper button:last-child').click();
    $('#aqui .stepper button:last-child').click()`);
  assert.deepEqual(await ver('valores()'), ['3', '']);
  // Una letra entre dos cifras desaparece y el cursor se queda donde iba.
  await ver(`$('#aqui input').value = '1250'; $('#aqui input').setSelectionRange(2, 2)`);
  await prueba.ventana.escribir('x,');
  await prueba.ventana.escribir('9');
  await ver(`$('#aqui input:not(.stepper *)').closest('.numero').nextSibling.campo.focus()`);
  await prueba.ventana.escribir('$1,250.5x');
  assert.deepEqual(await ver('valores()'), ['12950', '$1,250.5']);
  // Medias horas en un campo de enteros son 7, nunca 75.
  await ver(`$('#aqui input').value = '', $('#aqui input').focus()`);
  await prueba.ventana.escribir('7.5');
  await ver(`$('#aqui input').blur()`);
  assert.deepEqual(await ver('valores()'), ['7', '$1,250.5']);
});

test('con las flechas se escoge; donde escoger pregunta o se guarda, sólo se recorre', async () => {
  const tras = async (pregunta: boolean) => {
    await ver(`(() => {
      const riel = document.createElement('div');
      if (${pregunta}) riel.dataset.recorre = '';
      window.escogidas = [];
      const opciones = ['a', 'b', 'c'].map(valor => ({ valor, texto: valor }));
      pintarOpciones(riel, opciones, 'a', valor => escogidas.push(valor));
      $('#aqui').replaceChildren(riel);
      riel.firstChild.focus();
    })()`);
    await prueba.ventana.tecla('ArrowRight');
    await prueba.ventana.tecla('ArrowRight');
    return ver('[document.activeElement.textContent, escogidas.join()]');
  };
  assert.deepEqual(
    [await tras(false), await tras(true)],
    [
      ['c', 'b,c'],
      ['c', ''],
    ],
  );
});

test('copiar dice si pudo y regresa a su nombre', async () => {
  const dichos = await ver(`(async () => {
    let van = 0;
    const boton = botonCopiar(() => 'texto ' + van++);
    const dichos = [boton.textContent];
    for (const picar of [() => boton.click(), () => boton.click(), () => {}]) {
      picar();
      while (boton.textContent === dichos.at(-1)) await cuadros();
      dichos.push(boton.textContent);
    }
    return dichos;
  })()`);
  assert.deepEqual(dichos, ['Copiar', 'Copiado', 'No se pudo copiar', 'Copiar']);
  assert.deepEqual(copiados, ['texto 0', 'texto 1']);
});

test('la ayuda enseña el correo y el aviso, y sólo pide abrir por nombre', async () => {
  await ver(`(async () => {
    await cargarAyuda();
    $('#aqui').replaceChildren(correoSoporte('¿Algo no funciona?'), avisoCorto());
    for (const boton of document.querySelectorAll('#aqui .boton-texto')) boton.click();
    await cuadros();
  })()`);
  assert.deepEqual(
    await ver(`[$('.correo-texto').textContent, $('.aviso-privacidad p').textContent]`),
    ['ana@despacho.invalid', 'Tus datos…'],
  );
  assert.deepEqual(pedidos, ['correo', 'aviso']);
});

test('lo escrito y no mandado regresa al abrir, cada texto en lo suyo', async () => {
  const abrir = (papel: string) => `window.papel = '${papel}'; borrador.traer($('#mensaje'))`;
  await ver(`window.papel = 'A1'; window.borrador = Borradores.conBorrador($('#nota'), () => papel);
    $('#nota').focus()`);
  await prueba.ventana.escribir('Falta la firma');
  await ver(abrir('A2'));
  assert.deepEqual(await ver(`[$('#nota').value, $('#mensaje').textContent]`), ['', '']);
  await ver(abrir('A1'));
  assert.deepEqual(
    await ver(`[$('#nota').value, $('#mensaje').textContent, $('#mensaje').className]`),
    ['Falta la firma', 'Aquí sigue lo que escribiste y no mandaste.', ''],
  );
  await ver(`borrador.quitar(); ${abrir('A1')}`);
  assert.deepEqual(await ver(`[$('#nota').value, $('#mensaje').textContent]`), ['', '']);
});
