import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { paraVer } from '../../../agenda/fechas/comun/ver.ts';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { ejemplo } from '../comun/ejemplo.ts';
import { verCarta } from '../comun/ver.ts';

let pagina: Prueba;
before(async () => {
  pagina = await abrirTodo(
    { cartaEnWord: () => ({ error: 'No se pudo guardar ahí.' }) },
    `import { recibirCambios } from './cimientos/panel/renderer/visor.ts';
     window.llega = recibirCambios;`,
  );
});
after(() => pagina.cerrar());
const ver = <T>(guion: string) => pagina.ver<T>(guion);

async function llega(observaciones: object | null, legajo = {}) {
  const carta = verCarta({ observaciones });
  const base = {
    trabajo: '/a',
    empresa: 'A',
    ejercicio: '2026',
    sinLeer: [],
    carta,
    fechas: paraVer({ calendario: [], legajo }),
  };
  await ver(`llega(${JSON.stringify(base)})`);
  await pagina.asienta();
}
const cuenta = () =>
  ver<string[]>(`[$('#cuenta-carta').textContent, $('#cuenta-carta').className]`);
const botones = () =>
  ver<string[]>(
    `[...$('#carta-filas').children].map(f => [...f.querySelectorAll('button')].map(b => b.textContent).join('/'))`,
  );

test('cada observación con cómo va; sólo la que falta se pide revisar', async () => {
  await llega(ejemplo());
  await ver(`$('#lista-carta .plegable-boton').click()`);
  await pagina.asienta();
  assert.deepEqual(await cuenta(), ['1/3', 'cuenta warn']);
  assert.deepEqual(await botones(), ['Platicarlo', 'Platicarlo', 'Revisarla/Platicarlo']);

  // Con el legajo cerrado no se dice que falta con qué revisarla.
  const espera = () =>
    ver<boolean>(`/todavía no hay evidencia/.test($('#carta-filas').textContent)`);
  assert.equal(await espera(), true);
  await llega(ejemplo(), { cerrado: '2027-05-20' });
  assert.equal(await espera(), false);

  await ver(`$('#carta-word').click()`);
  await pagina.asienta();
  assert.equal(await ver(`$('#carta-mensaje').textContent`), 'No se pudo guardar ahí.');

  const [primera] = ejemplo().observaciones;
  const iguales = (n: number, estado: string) =>
    Array.from({ length: n }, (_, i) => ({ ...primera, id: `O${i}`, estado }));
  await llega({ observaciones: iguales(7, 'corregida') });
  assert.deepEqual(await cuenta(), ['7/7', 'cuenta ok']);
  assert.equal((await botones()).length, 5);
  assert.equal(await ver(`$('#ver-mas-carta').textContent`), 'Ver 2 más');

  await llega({ observaciones: iguales(1, 'en_pausa') });
  assert.equal(
    await ver(`$('#carta-filas .chip').outerHTML`),
    '<span class="chip">en_pausa</span>',
  );
  await llega(null);
  assert.equal(await ver(`$('#lista-carta').hidden`), true);
});
