import assert from 'node:assert/strict';
import { test } from 'node:test';
import { abrirTodo } from '../../../casa/renderer/de-prueba.ts';
import { verFirma } from '../../antes/comun/partes.ts';
import { ejemplo } from '../comun/ejemplo.ts';

test('cada experto dice quién lo usa, y lo que lee el socio no se repite en la lista', async t => {
  const pagina = await abrirTodo(
    {},
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     window.llega = pintarVisor;
     window.dice = s => [...document.querySelectorAll(s)].map(e => e.textContent);`,
  );
  t.after(() => pagina.cerrar());
  const experto = ejemplo();
  const mas = ['falta otra cosa', ...experto.papeles.map(({ socio }) => socio)];
  const firma = verFirma({ experto, antes_de_firmar: { impide: [], mas } });
  const base = { trabajo: '/a', empresa: 'A', ejercicio: '2026', sinLeer: [], corridas: [] };
  await pagina.ver(`llega(${JSON.stringify({ ...base, ...firma })})`);
  await pagina.ver(`$('#lista-firmar .plegable-boton').click()`);
  await pagina.asienta();
  const dice = (selector: string) => pagina.ver<string[]>(`dice('${selector}')`);
  assert.deepEqual(await dice('#firmar-experto .nota-papel'), [
    'Lo usa: “Cálculos actuariales” (2400).',
    'Lo usa: “Revaluación contra avalúo” (1800).',
  ]);
  assert.deepEqual(await dice('#firmar-experto .chip'), ['Sin aprobar', 'Aprobado']);
  assert.deepEqual(await dice('#firmar-experto .detalle-trabaja strong'), []);
  assert.deepEqual(await dice('#firmar-mas .renglon-largo'), ['Falta otra cosa.']);
});
