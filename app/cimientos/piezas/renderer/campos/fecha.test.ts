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
      <div class="hoja-fondo" id="toma" hidden><section class="hoja"><div class="leyes-cuerpo">
        <input type="date" id="dia" value="2027-01-31"><button id="guardar">Guardar</button></div></section></div></div>`,
    guion: `
      import * as Fecha from './cimientos/piezas/renderer/campos/fecha.ts';
      import * as Hojas from './cimientos/piezas/renderer/hojas/pila.ts';
      import { montarPreguntas, preguntaEn } from './cimientos/piezas/renderer/pregunta/pregunta.ts';
      const $ = s => document.querySelector(s);
      const cambios = [];
      const selector = Fecha.montar($('#dia'), {
        etiqueta: 'La fecha de la toma', max: '2027-03-15', alCambiar: v => cambios.push(v),
      });
      montarPreguntas();
      Hojas.montar();
      $('#toma').hidden = false;
      Object.assign(window, { $, Fecha, cambios, preguntaEn, selector });
    `,
  });
  pagina = prueba.ventana;
});
after(() => prueba.cerrar());

const foco = () =>
  pagina.evaluar<string>(
    'document.activeElement.dataset.fecha ?? (document.activeElement.ariaLabel || document.activeElement.textContent)',
  );
const teclas = async (...todas: string[]) => {
  for (const tecla of todas) await pagina.tecla(tecla);
};

test('el día se escoge con el teclado, sin salirse de los límites', async () => {
  await pagina.evaluar('selector.campo.focus()');
  assert.equal(await pagina.evaluar('selector.campo.textContent'), '31 de enero de 2027');
  await teclas('Enter');
  assert.equal(await foco(), '2027-01-31');
  await teclas('PageDown');
  assert.equal(await foco(), '2027-02-28');
  await teclas('ArrowDown', 'PageDown');
  assert.equal(await foco(), '2027-03-15');
  assert.deepEqual(
    await pagina.evaluar(
      '[$(".cal-titulo").textContent, $("[data-fecha=\'2027-03-16\']").disabled, $(".cal-dias [tabindex=\'0\']").ariaLabel]',
    ),
    ['Marzo de 2027', true, 'Lunes 15 de marzo de 2027'],
  );
  await teclas('Home', 'Enter');
  assert.deepEqual(await pagina.evaluar('[$("#dia").value, selector.mes.hidden, cambios]'), [
    '2027-03-15',
    true,
    ['2027-03-15'],
  ]);
  assert.equal(await foco(), 'La fecha de la toma');
});

test('al pasar de mes con la flecha, Tab llega a un día que se puede escoger', async () => {
  await pagina.evaluar(
    'selector.escoger("2027-02-28"), selector.abrir(true), $(".cal-paso:last-child").click()',
  );
  assert.deepEqual(
    await pagina.evaluar('(d => [d.dataset.fecha, d.disabled])($(".cal-dias [tabindex=\'0\']"))'),
    ['2027-03-15', false],
  );
});

test('con el mes abierto, el botón que va abajo se oprime a la primera', async () => {
  await pagina.evaluar(`$('#guardar').onclick = () => cambios.push('guardado');
    cambios.length = 0, selector.abrir(true)`);
  await prueba.pica('#guardar');
  assert.deepEqual(await pagina.evaluar('[cambios, selector.mes.hidden]'), [['guardado'], true]);
});

test('en una hoja baja, el mes se abre con su nombre a la vista; si no cabe, con su día', async () => {
  const seVe = (que: string, alto: number) =>
    pagina.evaluar(`(() => {
      const [cuerpo, antes] = [$('.leyes-cuerpo'), $('#dia').value];
      cuerpo.style = 'flex: none; height: ${alto}px';
      selector.caja.style.marginBlock = '300px';
      $('#dia').value = '2027-01-31';
      selector.abrir(true);
      const { left, right, top, bottom } = $('${que}').getBoundingClientRect();
      const seVe = [top + 4, bottom - 4].every(y =>
        $('${que}').contains(document.elementFromPoint((left + right) / 2, y)));
      selector.abrir(false);
      cuerpo.style = selector.caja.style = '';
      $('#dia').value = antes;
      return seVe;
    })()`);
  assert.equal(await seVe('.cal-titulo', 320), true);
  assert.equal(await seVe('.cal-dias [tabindex="0"]', 200), true);
});

test('Escape cierra primero la pregunta, luego el mes y al final la hoja', async () => {
  const estado = () =>
    pagina.evaluar('[!!$(".pregunta-quita"), !selector.mes.hidden, !$("#toma").hidden]');
  await pagina.evaluar('selector.abrir(true); $(".cal-pie .peligro").click()');
  assert.equal(await foco(), 'Cancelar');
  assert.deepEqual(await estado(), [true, true, true]);
  await teclas('Escape');
  assert.deepEqual(await estado(), [false, true, true]);
  // También tras un clic entre los días, que no escoge nada.
  await prueba.pica('.cal-semana');
  await teclas('Escape');
  assert.deepEqual(await estado(), [false, false, true]);
  await teclas('Escape');
  assert.deepEqual(await estado(), [false, false, false]);
});

test('borrar deja el campo sin fecha y lo avisa una vez', async () => {
  await pagina.evaluar(
    '$("#toma").hidden = false; cambios.length = 0; selector.abrir(true); $(".cal-pie .peligro").click(); $(".pregunta-quita .peligro").click()',
  );
  assert.deepEqual(
    await pagina.evaluar(
      '[$("#dia").value, selector.campo.textContent, selector.mes.hidden, cambios, $(".cal-pie").hidden]',
    ),
    ['', 'Escoge la fecha', true, [''], false],
  );
  await pagina.evaluar('selector.abrir(true)');
  assert.equal(await pagina.evaluar('$(".cal-pie .peligro").hidden'), true);
});

test('la fecha que se escoge en una pregunta se cierra y se borra sin cerrarla', async () => {
  await pagina.evaluar(`(() => {
    const fila = document.createElement('div');
    fila.className = 'fila-lista';
    $('.leyes-cuerpo').append(fila);
    const panel = preguntaEn(fila, { pregunta: '¿Ya la mandaste?', texto: '', boton: 'Anotarla' }, () => {});
    const dia = document.createElement('input');
    dia.value = '2027-01-31';
    panel.prepend(dia);
    Object.assign(window, { panel, suya: Fecha.montar(dia) });
    suya.abrir(true);
  })()`);
  const estado = () =>
    pagina.evaluar('[panel.isConnected, !suya.mes.hidden, suya.campo.textContent]');
  await teclas('Escape');
  assert.deepEqual(await estado(), [true, false, '31 de enero de 2027']);
  await pagina.evaluar('suya.abrir(true); suya.mes.querySelector(".cal-pie .peligro").click()');
  assert.equal(await foco(), 'Cancelar');
  await teclas('Escape');
  assert.deepEqual(await estado(), [true, true, '31 de enero de 2027']);
  await pagina.evaluar(
    'suya.mes.querySelector(".cal-pie .peligro").click(); suya.mes.querySelector(".hoja-acciones .peligro").click()',
  );
  assert.deepEqual(await estado(), [true, false, 'Escoge la fecha']);
});
