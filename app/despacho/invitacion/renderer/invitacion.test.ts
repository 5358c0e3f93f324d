/*
 * Drives the invitation form in a real page against a fake bridge and checks what the person
 * reads, what gets stored and what is sent. The fakes answer from shared variables that each test
 * sets before pressing Enter: `dice` is the next reply, `cuenta` the account shown, `pegadas` the
 * log of what was sent. Both tests use one page and run in order, so the second starts from what
 * the first leaves behind.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import type { Cuenta } from '../../cuenta/comun/vista.ts';
import type { Entrada } from '../comun/puente.ts';

let cuenta: Cuenta = { sinNube: true, resumen: 'Sin despacho conectado' };
/**
 * While this is null, connecting throws, which stands for a dropped connection.
 */
let dice: Entrada | null = null;
let vecesLaGuia = 0;
const pegadas: string[] = [];
let pagina: Prueba;
before(async () => {
  pagina = await abrirTodo({
    cuenta: () => cuenta,
    guia() {
      vecesLaGuia++;
      return null;
    },
    conectarDespacho(pegado: string, conTodo?: boolean) {
      pegadas.push(pegado);
      // Accepting the other office's clients turns the pending question into a success, so the
      // name Eva Luna can appear only if the page sent `conTodo`.
      if (conTodo) dice = { ok: true, despacho: 'Norte y Asociados', nombre: 'Eva Luna' };
      if (!dice) throw new Error('se cortó');
      // An error or a question leaves the account as it was; a success changes what the next
      // `cuenta()` returns.
      if ('ok' in dice) cuenta = { resumen: 'Norte y Asociados' };
      return dice;
    },
  });
});
after(() => pagina.cerrar());
/**
 * Wrapped in arrows because `pagina` is still undefined when this line runs; `before` fills it
 * later.
 */
const { ver, hasta, pica } = {
  ver: <T>(expresion: string) => pagina.ver<T>(expresion),
  hasta: (expresion: string) => pagina.hasta(expresion),
  pica: (selector: string) => pagina.pica(selector),
};

/**
 * `:has` picks the sheet part that holds the form, so another part's message can't match. The
 * selector is pasted inside single-quoted strings below, so it can't contain a single quote.
 */
const MENSAJE = '#cuenta-cuerpo .parte-hoja:has(.personas-forma) .mensaje-campo';

test('en una compu sin despacho, el panel vacío lleva a donde se pega la invitación, y quien entra firma con su nombre', async () => {
  // Another name is stored first, so finding Ana Solís at the end proves that joining replaced it.
  await ver(`localStorage.setItem('varemo-quien', 'Luis Mora')`);
  await hasta(`seVe('#vacio-cuenta')`);
  await pica('#vacio-cuenta');
  await hasta(`$('#cuenta-cuerpo .personas-forma')?.checkVisibility()`);
  await ver(`$('#cuenta-cuerpo .personas-forma .campo').focus()`);
  dice = { ok: true, despacho: 'Norte y Asociados', nombre: 'Ana Solís' };
  await pagina.ventana.escribir('inv_algo.llave');
  await pagina.ventana.tecla('Enter');
  await hasta(`/^Listo, Ana/.test($('${MENSAJE}').textContent)`);
  await pagina.ventana.tecla('Escape');
  // The next test needs its first attempt to fail and its count of sent invitations to start at
  // zero.
  dice = null;
  pegadas.length = 0;
  assert.equal(await ver(`localStorage.getItem('varemo-quien')`), 'Ana Solís');
});

test('quien perdió el acceso pega su invitación nueva y todo vuelve, sin cerrar la hoja', async () => {
  await ver(`localStorage.setItem('varemo-quien', 'Luis Mora')`);
  // Replaces the connected account left by the previous test; the click below opens the sheet with
  // this one.
  cuenta = { resumen: 'Sin acceso', sinAcceso: true, error: 'Se quitó tu acceso el 3 de marzo.' };
  await pica('#cuenta-boton');
  await hasta(`seVe('#aviso-sin-acceso') && $('#cuenta-cuerpo h3')`);
  // Es lo primero de la hoja, y cerrada ya dice qué falta.
  assert.match(await ver(`$('.parte-boton').textContent`), /despacho.*Falta tu invitación/);
  await pagina.ventana.tecla('Escape');
  await pica('#aviso-sin-acceso .boton-acento');
  await hasta(`document.activeElement.ariaLabel === 'Tu invitación'`);

  await pagina.ventana.escribir('inv_algo.llave');
  await pagina.ventana.tecla('Enter');
  // First attempt: `dice` is null, the call throws, and the page shows advice about the internet
  // instead of the raw error.
  await hasta(`/revisa tu internet/.test($('${MENSAJE}').textContent)`);
  dice = { error: 'Esa invitación ya se usó.' };
  // Enter alone sends again, which works because the failed text stayed in the field.
  await pagina.ventana.tecla('Enter');
  await hasta(`$('${MENSAJE}').textContent === 'Esa invitación ya se usó.'`);
  assert.equal(await ver(`$('${MENSAJE}').className`), 'mensaje-campo es-error');
  // La que se pega después toma el lugar de la que no sirvió.
  await ver(`(() => {
    const clipboardData = new DataTransfer();
    clipboardData.setData('text', 'Hola: inv_${'n'.repeat(24)}.llave');
    $('#cuenta-cuerpo .personas-forma .campo').dispatchEvent(new ClipboardEvent('paste', { clipboardData, bubbles: true }));
  })()`);
  await pagina.ventana.escribir('inv_algo.llave');
  // La compu trae clientes de otro despacho: entra con ellos sólo si lo dice.
  dice = { despacho: 'Norte y Asociados', deOtro: ['Añil', 'Índigo'] };
  // Taken just before the attempt that ends in success, so the later comparison shows the guide
  // was requested again after it.
  const antes = vecesLaGuia;
  await pagina.ventana.tecla('Enter');
  await hasta(`/siguen “Añil” e “Índigo”/.test($('#cuenta-cuerpo .pregunta-quita')?.textContent)`);
  // Lo que se contesta vale para esa invitación, y no para otra que se pegue encima.
  await ver(`$('#cuenta-cuerpo .personas-forma .campo').dispatchEvent(new Event('input'))`);
  await hasta(`!$('#cuenta-cuerpo .pregunta-quita')`);
  // Fourth send, with the same text: the question must come back, because the edit dropped the
  // earlier one.
  await ver(`$('#cuenta-cuerpo .personas-forma').requestSubmit()`);
  await hasta(`$('#cuenta-cuerpo .pregunta-quita')`);
  // The last button accepts and makes the fifth send, this time with `conTodo`.
  await ver(`$('#cuenta-cuerpo .pregunta-quita .hoja-acciones > :last-child').click()`);
  await hasta(`!seVe('#aviso-sin-acceso')`);
  // Los pasos que le tocan en el despacho son otros.
  await pagina.asienta();
  assert.ok(vecesLaGuia > antes);
  assert.match(
    await ver(`$('${MENSAJE}').textContent`),
    /^Listo, Eva Luna: tu compu ya es del despacho Norte y Asociados\./,
  );
  assert.equal(await ver(`localStorage.getItem('varemo-quien')`), 'Eva Luna');
  // Lo pegado se queda para corregirlo hasta que sirve.
  assert.deepEqual(pegadas, Array(5).fill('inv_algo.llave'));
  // After success the field is empty, the notice is gone, the part no longer says an invitation is
  // missing, and the account button shows the office.
  assert.deepEqual(
    await ver(`[$('#cuenta-cuerpo .personas-forma .campo').value, $('#cuenta-cuerpo > .aviso-hoja'),
      $('.parte-resumen').textContent, $('#cuenta-estado').textContent]`),
    ['', null, '', 'Norte y Asociados'],
  );
  assert.deepEqual(pagina.errores, []);
});
