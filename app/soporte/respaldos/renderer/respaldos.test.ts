// La hoja «Respaldo» en la página de verdad.
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { ejemplo } from '../comun/ejemplo.ts';
import type { BackupView } from '../comun/registros.ts';
import { vista } from '../comun/vista.ts';

let pagina: Prueba;
let dicha: BackupView;
let soltar: (vista: BackupView | null) => void = () => {};
const pedidas: string[] = [];
const espera = (cual: string) => () => {
  pedidas.push(cual);
  return new Promise(listo => {
    soltar = listo;
  });
};
const GUION = `import { llegoElRespaldo } from './soporte/respaldos/renderer/hoja.ts';
  Object.assign(window, { llegoElRespaldo });`;
before(async () => {
  const contesta = {
    respaldo: () => dicha,
    respaldarAhora: espera('ahora'),
    probarRespaldo: espera('probar'),
    elegirRespaldo: espera('elegir'),
    dondeRespaldo: () => pedidas.push('donde') && '/Users/laura/OneDrive/Varemo (respaldos)/x',
  };
  pagina = await abrirTodo(contesta, GUION);
});
after(() => pagina.cerrar());

const BOTONES = `textos('.respaldo-acciones button')`;
const MENSAJE = `$('.respaldo-estado .mensaje-campo')?.textContent`;
const clic = (selector: string) => pagina.ver(`$('${selector}').click()`);
const llega = (suya: BackupView) => pagina.ver(`llegoElRespaldo(${JSON.stringify(suya)})`);
async function abrir(con: BackupView) {
  dicha = con;
  await clic('#respaldo-cerrar');
  await clic('#respaldo-boton');
  await pagina.hasta(`$('.respaldo-estado h3')?.textContent === ${JSON.stringify(con.titulo)}`);
}

test('si no se sabe cómo va, no se dice que falta la primera auditoría', async () => {
  await clic('#respaldo-boton');
  await pagina.hasta(`$('#respaldo-cuerpo').textContent.includes('No se pudo revisar')`);
  assert.equal(await pagina.ver(`$('#respaldo-estado').textContent`), 'El de esta compu');
});

test('pregunta, dice en qué va y no deja hacer dos cosas a la vez', async () => {
  await abrir(vista(ejemplo()));
  assert.deepEqual(await pagina.ver(BOTONES), ['Probar el respaldo', 'Respaldar ahora']);
  assert.equal(await pagina.ver(`$('#respaldo-boton').dataset.tono ?? ''`), '');
  await clic('.respaldo-acciones .boton-acento');
  assert.equal(await pagina.ver(`seVe('.respaldo-acciones')`), false);
  assert.deepEqual(pedidas, []);
  // Lo que llega solo no cierra la pregunta.
  await llega(vista(ejemplo('atrasado')));
  await pagina.hasta(`$('#respaldo-boton').dataset.tono === 'amarillo'`);
  assert.equal(await pagina.ver(`seVe('.respaldo-estado .pregunta-quita')`), true);
  await clic('.respaldo-estado .pregunta-quita .boton-acento');
  await pagina.hasta(`${BOTONES}.includes('Respaldando…')`);
  // Que ya acabó lo dice su respuesta: mientras, no se lee junto a “Respaldando…”.
  await llega(vista(ejemplo('sin_onedrive')));
  await pagina.hasta(`$('#respaldo-boton').dataset.tono === 'rojo'`);
  assert.equal(
    await pagina.ver(`$('.respaldo-estado h3').textContent`),
    'Tus auditorías están respaldadas',
  );
  assert.equal(
    await pagina.ver(
      `[...document.querySelectorAll('.respaldo-acciones button')].every(b => b.disabled)`,
    ),
    true,
  );
  soltar(vista(ejemplo()));
  await pagina.hasta(`${MENSAJE} === 'Listo: ya quedó el respaldo de hoy.'`);
  // Al acabar también se avisa solo, a veces después de contestar.
  await llega(vista(ejemplo()));
  assert.equal(await pagina.ver(MENSAJE), 'Listo: ya quedó el respaldo de hoy.');
  assert.deepEqual(pedidas, ['ahora']);

  // En qué acabó el de antes no se lee mientras va otro, ni que no se pudo cuando ya se pudo.
  await clic('.respaldo-acciones .boton-acento');
  await clic('.respaldo-estado .pregunta-quita .boton-acento');
  await pagina.hasta(`${BOTONES}.includes('Respaldando…')`);
  assert.doesNotMatch(await pagina.ver(`$('.respaldo-estado').textContent`), /Listo/);
  soltar({ ...vista(ejemplo('sin_escribir')), error: 'No se pudo respaldar ahora.' });
  await pagina.hasta(`${MENSAJE} === 'No se pudo respaldar ahora.'`);
  await llega(vista(ejemplo()));
  assert.equal(await pagina.ver(MENSAJE), undefined);
});

test('sin dónde guardarlo sólo se puede elegir; lo que falla se dice y todo sigue ahí', async () => {
  await abrir(vista(ejemplo('sin_onedrive')));
  assert.deepEqual(await pagina.ver(BOTONES), ['Elegir dónde…']);
  await clic('.respaldo-acciones button');
  const frase = 'Esa carpeta está dentro de una auditoría: elige otra.';
  soltar({ ...dicha, error: frase });
  await pagina.hasta(`${MENSAJE} === '${frase}'`);
  await clic('.respaldo-acciones button');
  assert.equal(await pagina.ver(MENSAJE), undefined);
  soltar(null);
  await pagina.hasta(`${MENSAJE} === 'No se pudo; intenta otra vez.'`);
  assert.deepEqual(await pagina.ver(BOTONES), ['Elegir dónde…']);
  // Ya elegida, la hoja dice que respalda y no que falta elegir.
  await clic('.respaldo-acciones button');
  await llega({ ...vista(ejemplo(), { prefs: { destino: '/usb' } }), respaldando: true });
  assert.deepEqual(await pagina.ver(BOTONES), [
    'Probar el respaldo',
    'Elegir otro lugar',
    'Respaldando…',
  ]);
  soltar(dicha);
  await pagina.hasta(`${BOTONES}.join() === 'Elegir dónde…'`);
});

test('muchas auditorías empiezan en cinco, y la ruta sólo se pide una vez y si se quiere ver', async () => {
  const [una] = ejemplo();
  await abrir(vista(Array(7).fill(una)));
  assert.equal(
    await pagina.ver(
      `textos('.respaldo-fila').filter((_, i) => document.querySelectorAll('.respaldo-fila')[i].checkVisibility()).length`,
    ),
    5,
  );
  assert.equal(await pagina.ver(`$('#ver-mas-respaldo').textContent`), 'Ver 2 más');
  const antes = pedidas.length;
  assert.doesNotMatch(await pagina.ver(`$('#respaldo').textContent`), /Users/);
  for (const _ of [1, 2, 3]) await clic('.respaldo-donde summary');
  await pagina.hasta(`$('.respaldo-donde').textContent.includes('/Users/laura')`);
  await clic('#respaldo-cuerpo > .como-funciona summary');
  // Lo que llega solo no cierra lo que se está leyendo.
  await llega(vista(Array(6).fill(una)));
  assert.equal(await pagina.ver(`$('#ver-mas-respaldo').textContent`), 'Ver 1 más');
  const abiertos = `[...document.querySelectorAll('#respaldo details')].map(({ open }) => open)`;
  assert.deepEqual(await pagina.ver(abiertos), [true, true]);
  assert.deepEqual(pedidas.slice(antes), ['donde']);
  await abrir(vista(ejemplo()));
  assert.deepEqual(await pagina.ver(abiertos), [false, false]);
});
