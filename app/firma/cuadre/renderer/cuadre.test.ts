import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { verFirma } from '../../antes/comun/partes.ts';
import { ejemplo } from '../comun/ejemplo.ts';
import { paraVer } from '../comun/ver.ts';

let pagina: Prueba;
const pedidos: object[] = [];
let contesta: object = { error: '“Final.xlsx” está dañado.' };
before(async () => {
  pagina = await abrirTodo(
    {
      cuadrarEstados: (en: object) => {
        pedidos.push(en);
        return contesta;
      },
    },
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     Object.assign(window, { llega: pintarVisor });`,
  );
});
after(() => pagina.cerrar());
const ver = <T>(guion: string) => pagina.ver<T>(guion);

async function llega(trabajo: string, situacion: string, soloVer?: object, mas: object = {}) {
  const firma = {
    ...verFirma(null),
    cuadre: paraVer({ ...ejemplo(situacion), ...mas }, Boolean(soloVer)),
  };
  const base = { trabajo, empresa: trabajo, ejercicio: '2026', sinLeer: [], ...firma, soloVer };
  await ver(`llega(${JSON.stringify(base)})`);
  await pagina.asienta();
}
const mensaje = () => ver<string>(`$('#cuadre-mensaje').textContent`);
const cuadrar = async () => {
  await ver(`$('#cuadre-cuadrar').click()`);
  await pagina.asienta();
};

test('lo que contesta el cuadre se dice junto a su botón, y no pasa a otra auditoría', async () => {
  await llega('/a', 'con_diferencias');
  await ver(`$('#lista-firmar .plegable-boton').click()`);
  await pagina.asienta();
  assert.equal(await ver(`$('#cuadre-filas').children.length`), 5);
  assert.equal(await ver(`$('#ver-mas-cuadre').textContent`), 'Ver 4 más');

  await cuadrar();
  assert.equal(await mensaje(), '“Final.xlsx” está dañado.');
  assert.equal(await ver(`$('#cuadre-cuadrar').disabled`), false);
  assert.deepEqual(pedidos, [{ trabajo: '/a', ejercicio: '2026', quien: '' }]);
  await llega('/b', 'con_diferencias');
  assert.equal(await mensaje(), '');
  contesta = { cancelado: true };
  await cuadrar();
  assert.equal(await mensaje(), '');

  // El panel cambia por otra cosa: la lista todavía es la de antes.
  contesta = { ok: true, texto: '' };
  await cuadrar();
  await llega('/b', 'con_diferencias');
  assert.doesNotMatch(await mensaje(), /Listo/);
  await llega('/b', 'cuadra', undefined, { fecha: '2026-11-09T10:00:00' });
  assert.equal(await mensaje(), 'Listo: la lista ya está al día.');
});

test('quien regresa mientras se cuadra ve que sigue, y no lo pide otra vez', async () => {
  let acabar = (_dicho: object) => {};
  contesta = new Promise(listo => {
    acabar = listo;
  });
  const como = async () => [await ver(`$('#cuadre-cuadrar').disabled`), await mensaje()];
  await llega('/a', 'con_diferencias');
  await cuadrar();
  await llega('/b', 'con_diferencias');
  assert.deepEqual(await como(), [false, '']);
  await llega('/a', 'con_diferencias');
  assert.deepEqual(await como(), [true, 'Se está cuadrando el borrador que elegiste.']);
  acabar({ error: '“Final.xlsx” está dañado.' });
  await pagina.hasta(`!$('#cuadre-cuadrar').disabled`);
  assert.equal(await mensaje(), '“Final.xlsx” está dañado.');
});

test('en una copia sólo se ve: ni se elige un archivo ni se platica', async () => {
  await llega('/c', 'sin_cuadrar', { empresa: 'c', compu: 'Norte', compus: [] });
  await ver(`$('#lista-firmar .plegable-boton').click()`);
  await pagina.asienta();
  assert.match(await ver(`$('#cuadre-filas').textContent`), /Lo cuadra la compu que la lleva/);
  assert.equal(await ver(`$('#cuadre-filas button')`), null);
  assert.equal(await ver(`seVe('#cuadre-cuadrar')`), false);
});
