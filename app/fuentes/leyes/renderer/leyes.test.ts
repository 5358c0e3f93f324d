/*
 * Runs the real page against a fake bridge and checks what a person would see and what gets sent.
 * Each test passes its own replies to abrirTodo and then drives the page by evaluating strings in
 * it with ver, or waits for a condition with hasta. The first follows the citations as the missing
 * books change, from the mark and its button to the copied text and the age of an uploaded norm.
 * The second holds back the replies of the save calls to prove that late ones do not undo newer
 * clicks. The steps build on each other, so their order matters.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';
import type { LawsState } from '../comun/registros.ts';
import { estadoDeLeyes } from './de-prueba.ts';

test('cada cita sin su libro dice que está por verificar y lleva a su norma; al subirlo, se quita', async t => {
  // Collects the citations the page asks to open, to compare them with what the button should have
  // sent.
  const vistas: string[] = [];
  const pagina = await abrirTodo(
    {
      leyes: () => estadoDeLeyes(),
      verNorma(cita: string) {
        vistas.push(cita);
        return { ok: true, nombre: 'NIA 330', texto: 'Se abrió.' };
      },
    },
    `import { conCitas, remarcarCitas, sinBotones } from './fuentes/leyes/renderer/citas.ts';
     import { ponerSoloVer } from './cimientos/panel/renderer/copia.ts';
     import { pintarLeyes } from './fuentes/leyes/renderer/hoja.ts';
     import { leyes } from './fuentes/leyes/renderer/actuales.ts';
     import { avanzarVivos } from './cimientos/piezas/renderer/senales/vivo.ts';
     window.pasaUnMinuto = avanzarVivos;
     window.sabe = () => leyes.actuales !== null;
     window.poner = texto => document.body.prepend(conCitas(Object.assign(document.createElement('p'), { id: 'cita' }), texto));
     window.botones = () => textos('#cita button');
     window.deOtraCompu = librosQueFaltan => (ponerSoloVer(librosQueFaltan && { librosQueFaltan }), remarcarCitas());
     window.copia = () => sinBotones($('#cita'));
     window.subio = que => pintarLeyes({ ...leyes.actuales, ...que });`,
  );
  t.after(pagina.cerrar);
  const { ver, hasta } = pagina;
  // The marks depend on which books are missing, and subio spreads the current state, so the first
  // reply must have arrived.
  await hasta('sabe()');

  await ver(
    `poner('NIA 505, párrafo 7: controla las solicitudes. NIA 330, párrafo 18 (por verificar). LISR, art. 27.')`,
  );
  // NIA 505 gains the mark, NIA 330 already had it and does not get a second one, and the article
  // of the LISR stays as written. That makes two buttons.
  const marcado =
    'NIA 505, párrafo 7 (por verificar): controla las solicitudes.NIA 330, párrafo 18 (por verificar).LISR, art. 27.';
  assert.equal(await ver('copia()'), marcado);
  assert.deepEqual(await ver('botones()'), ['Ver la norma', 'Ver la norma']);
  await ver(`document.querySelectorAll('#cita button')[1].click()`);
  await hasta(`/NIA 330: Se abrió/.test($('#cita').textContent)`);
  // The citation travels without its «(por verificar)».
  assert.deepEqual(vistas, ['NIA 330, párrafo 18']);

  // En un párrafo cortado con «Ver más» se lee después de él: dentro no se vería.
  await ver(`$('#cita').className = 'cortado'`);
  await ver(`document.querySelector('#cita button').click()`);
  await hasta(`/Se abrió/.test($('#cita + .nota-norma')?.textContent)`);
  // Y ya abierto sigue siendo uno solo.
  await ver(`$('#cita').className = ''`);
  await ver(`document.querySelector('#cita button').click()`);
  await hasta(`$('#cita > .nota-norma')`);
  // Opening it again moves the note back inside the paragraph and does not leave a second one
  // after it.
  assert.equal(await ver(`document.querySelectorAll('.nota-norma').length`), 1);

  // En la copia cuentan los libros de la compu que la lleva: ahí se comprobaron.
  await ver('deOtraCompu({ nia: false, nif: false })');
  // With neither book missing in the other computer, the mark on NIA 505 goes away. The one on NIA
  // 330 stays because it came in the text itself.
  assert.deepEqual(await ver('botones()'), ['Ver la norma']);
  await ver('deOtraCompu(null)');
  assert.equal(await ver('copia()'), marcado);

  // Null means the NIA book is no longer missing, and painting the state is enough to mark the
  // citations again.
  await ver('subio({ sinNia: null })');
  assert.deepEqual(await ver('botones()'), ['Ver la norma'], 'queda la que marcó el asistente');

  await ver(`$('#cita').remove(); poner('La **NIA 500** ¶6 lo pide: /home/ana/Clientes/Acta.pdf')`);
  await pagina.asienta();
  // The copy drops the bold signs, spells out the paragraph sign and shortens the path. The NIA
  // has no mark because its book was just set as present.
  assert.equal(await ver('copia()'), 'La NIA 500 párrafo 6 lo pide: Linux › Clientes › Acta.pdf');

  await ver(`$('#cita').remove(); poner('Como piden la NIA 500 y 505, y la NIF C-3, párrafo 42.')`);
  await ver(`subio({ sinNia: 'Falta' })`);
  // With several norms in one paragraph each button names its own, and the bare 505 is read as a
  // NIA from the one before it.
  assert.deepEqual(await ver('botones()'), ['Ver la NIA 500', 'Ver la NIA 505', 'Ver la NIF C-3']);

  const libro = `{ id: 'a', nombre: 'NIA.pdf', tipo: 'nia', subido: new Date(inicio).toISOString() }`;
  await ver(`window.inicio = Date.now(); subio({ mias: [${libro}] })`);
  // The clock is moved three days ahead, at 86,400,000 ms a day, and the same state is painted
  // again, as when the sheet is reopened.
  await ver(`Date.now = () => inicio + 3 * 86_400_000; subio({})`);
  assert.match(await ver<string>(`$('#mias-lista').textContent`), /subida hace 3\sdías/);
  // Here nothing is repainted: just the live texts advance, and the row must go from 3 to 5 days.
  await ver(`Date.now = () => inicio + 5 * 86_400_000; pasaUnMinuto()`);
  assert.match(await ver<string>(`$('#mias-lista').textContent`), /subida hace 5\sdías/);
});

test('lo escogido vale desde el clic, y la jurisprudencia se pregunta antes', async t => {
  let guardado = estadoDeLeyes({ estados: [] });
  const pedidos: Partial<LawsState>[] = [];
  // Each save leaves its release function here, so the test decides when every reply arrives.
  const soltar: (() => void)[] = [];
  const pagina = await abrirTodo({
    leyes: () => guardado,
    async guardarLeyes(cambio: Partial<LawsState>) {
      pedidos.push(cambio);
      guardado = { ...guardado, ...cambio };
      // Taken before the wait, so each reply carries the state as of its own request even if later
      // ones have changed it.
      const dicho = guardado;
      // En Windows, Linux puede tardar en despertar.
      await new Promise<void>(listo => soltar.push(listo));
      return dicho;
    },
  });
  t.after(pagina.cerrar);
  const { ver, hasta } = pagina;
  await hasta(`/Leyes al día/.test($('#leyes-boton').textContent)`);
  await ver(`$('#leyes-boton').click()`);
  await hasta(`seVe('#leyes-estados [data-estado="sonora"]')`);
  assert.equal(await ver(`$('[data-estado="jalisco"]').ariaDisabled`), 'true');

  await ver(`$('#leyes-estados [data-estado="sonora"]').click()`);
  await ver(`$('#leyes-estados [data-estado="colima"]').click()`);
  // Releases just the first save, whose reply knows sonora and not colima. If it were painted as
  // is, the next click would send sonora and puebla and lose colima.
  soltar.shift()!();
  await pagina.asienta();
  await ver(`$('#leyes-estados [data-estado="puebla"]').click()`);
  for (const listo of soltar.splice(0)) listo();
  assert.deepEqual(pedidos.at(-1), { estados: ['sonora', 'colima', 'puebla'] });

  await pagina.asienta(800);
  await ver(`$('#leyes-eleccion [data-valor="completo"]').click()`);
  await hasta(`seVe('#leyes .pregunta-quita')`);
  // The three saves are those of sonora, colima and puebla: asking about the case law has sent
  // nothing.
  assert.equal(pedidos.length, 3);

  // La que ya se ve escogida, sin que nadie lo haya hecho, también se guarda con su clic.
  await ver(
    `[...document.querySelectorAll('#leyes button')].find(b => b.textContent === 'Cancelar').click()`,
  );
  await ver(`pintarLeyes(${JSON.stringify({ ...guardado, eleccion: null })})`);
  await ver(`$('#leyes-eleccion [data-valor="fiscal"]').click()`);
  assert.deepEqual(pedidos.at(-1), { eleccion: 'fiscal' });
});
