/*
 * Drives the account sheet in a real page, with the sample answers in place of the cloud's. The
 * tests share that page and `foto`: they alter `foto` to decide what the next reading or save
 * answers, click buttons by their text and wait for the screen to say so. Their order matters:
 * choosing one person's audits expects three with p1, the two set at the start plus Sur, which the
 * first test gives. The last two empty the lists, so they have to stay behind the others.
 */
import assert from 'node:assert/strict';
import { after, test } from 'node:test';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';
import { foto as deGente, ejemplo as gente } from '../../gente/principal/ejemplo.ts';
import { ejemplo, foto } from '../principal/ejemplo.ts';

const [norte, sur] = ['1'.repeat(32), '2'.repeat(32)] as [string, string];
const sinNombre = '9'.repeat(32);
foto.auditorias = [
  { huella: norte, nombre: 'Norte' },
  { huella: sur, nombre: 'Sur' },
];
foto.encargados = { [norte]: 'p1', [sinNombre]: 'p1' };

/**
 * `cuenta` looks at it at each call, so the last test can change it without opening another page.
 */
let administra = true;
const pagina = await abrirTodo(
  {
    cuenta: () => ({ resumen: 'Despacho', administra, papelCorto: 'Socio' }),
    personas: gente.personas,
    encargados: ejemplo.encargados,
    guardarEncargados: ejemplo.guardarEncargados,
  },
  `import { renglonLleva } from './despacho/encargados/renderer/persona.ts';
   import { varemo } from './cimientos/puente/renderer/puente.ts';
   window.enElRenglon = async () => {
     const fila = document.createElement('div');
     fila.id = 'la-persona';
     document.querySelector('#cuenta-cuerpo').prepend(fila);
     const alGuardar = dice => { fila.dataset.dice = dice; };
     fila.append(renglonLleva({ id: 'p1', nombre: 'Ana' }, await varemo.encargados(), { fila, alGuardar }));
   };
   window.picar = (donde, texto) =>
     [...document.querySelectorAll(donde + ' button')].find(b => b.textContent === texto).click();`,
);
after(pagina.cerrar);

/**
 * Page code kept as text and evaluated anew at each use, so it finds the current row even after a
 * repaint.
 */
const abierta = `[...document.querySelectorAll('.parte-hoja')].find(p => p.textContent.includes('Quién lleva'))`;
const renglon = (n: number) => `${abierta}.querySelectorAll('.fila-lista')[${n}]`;
const marcado = (n: number) => `${renglon(n)}.querySelector('[aria-checked=true]').textContent`;

test('se escoge quién la lleva preguntando antes; si no se pudo, sigue quien estaba', async () => {
  await pagina.pica('#cuenta-boton');
  await pagina.hasta(`${abierta} && !${abierta}.hidden`);
  await pagina.ver(`${abierta}.querySelector('.parte-boton').click()`);
  assert.equal(await pagina.ver(marcado(1)), 'Nadie');
  foto.falla = 'No se pudo guardar quién la lleva: no hay conexión con la nube';
  // The id is put by hand on this very node. A repaint that builds a new row leaves it behind, and
  // the later wait for `!$('#la-del-sur')` relies on that.
  await pagina.ver(`${renglon(1)}.id = 'la-del-sur'`);
  await pagina.ver(`picar('#la-del-sur', 'Ana Solís')`);
  await pagina.ver(`picar('#la-del-sur', 'Guardar')`);
  await pagina.hasta(`$('#la-del-sur .es-error')?.textContent.includes('no hay conexión')`);
  // The rail had marked Ana on confirming, and the failure has to bring it back.
  assert.equal(await pagina.ver(marcado(1)), 'Nadie');
  foto.falla = null;
  // The question stays open after the failure, so Guardar tries again without having to choose
  // anew.
  await pagina.ver(`picar('#la-del-sur', 'Guardar')`);
  await pagina.hasta(`${abierta}.textContent.includes('Listo: Sur la lleva Ana Solís.')`);
  await pagina.hasta(`${marcado(1)} === 'Ana Solís' && !$('#la-del-sur')`);
  assert.equal(foto.encargados[sur], 'p1');
});

test('en cuanto alguien tiene el papel de encargado, se le puede dar una auditoría', async () => {
  const abrir = `document.querySelector('.personas-parte .parte-boton').click()`;
  await pagina.hasta(`document.querySelectorAll('.personas-lista .persona-fila').length > 1`);
  foto.personas = [...foto.personas, { id: 'p9', nombre: 'Quien acaba de entrar' }];
  deGente.caso = 'sin-socio';
  await pagina.ver(abrir);
  await pagina.hasta(`${abierta}.textContent.includes('Quien acaba de entrar')`);
  // Lo que se dijo al guardar la última vez ya puede no ser verdad.
  assert.equal(await pagina.ver(`${abierta}.textContent.includes('Listo:')`), false);
});

test('al escoger las de una persona no pierde las que aquí nadie conoce por su nombre', async () => {
  await pagina.ver('enElRenglon()');
  await pagina.ver(`picar('#la-persona', 'Elegir cuáles')`);
  // The first switch is Norte, and this turns it off. Sur stays on and `sinNombre`, which has no
  // switch, is added by the form: that makes two.
  await pagina.ver(`$('#la-persona input').click()`);
  await pagina.ver(`picar('#la-persona', 'Guardar')`);
  assert.equal(
    await pagina.ver(`$('#la-persona .pregunta-quita-titulo').textContent`),
    '¿Ana lleva esas 2 auditorías?',
  );
  // The form's button says the same, so the longer selector makes sure of the one in the question.
  await pagina.ver(`picar('#la-persona .pregunta-quita', 'Guardar')`);
  await pagina.hasta(`$('#la-persona').dataset.dice === 'Listo: Ana lleva 2 auditorías.'`);
  assert.match(await pagina.ver(`$('#la-persona .detalle').textContent`), /2 auditorías/);
  assert.deepEqual(Object.keys(foto.encargados).sort(), [sur, sinNombre].sort());
  assert.deepEqual(pagina.errores, []);
});

test('no se le dice que elija cuáles a quien no tiene con qué', async () => {
  // p1 is still in `foto.personas`, so the row does get drawn, with zero audits and nothing to
  // choose from.
  Object.assign(foto, { auditorias: [], encargados: {} });
  await pagina.ver('enElRenglon()');
  assert.equal(
    await pagina.ver(`$('#la-persona').innerText`),
    'Todavía no lleva ninguna auditoría como encargado.',
  );
});

test('a un socio que no da los papeles no se le manda a una parte que no le sale', async () => {
  administra = false;
  // With nobody to choose, vista brings a note; for someone who doesn't administer the account,
  // another sentence takes its place.
  foto.personas = [];
  await pagina.ver(`$('#cuenta-cerrar').click()`);
  await pagina.pica('#cuenta-boton');
  await pagina.hasta(`${abierta}?.textContent.includes('pídele a quien administra la cuenta')`);
  assert.equal(
    await pagina.ver(`${abierta}.textContent.includes('primero dale a alguien')`),
    false,
  );
});
