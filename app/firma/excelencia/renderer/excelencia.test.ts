import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { verFirma } from '../../antes/comun/partes.ts';
import { ejemplo } from '../comun/ejemplo.ts';

let pagina: Prueba;
const enWord: object[] = [];
before(async () => {
  pagina = await abrirTodo(
    {
      supuestosEnWord: (d: object) => {
        enWord.push(d);
        return { ok: true, ruta: '/a.docx' };
      },
      copiaEnWord: (d: object) => {
        enWord.push(d);
        return { error: 'No encontré qué guardar.' };
      },
    },
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     Object.assign(window, { llega: pintarVisor });`,
  );
});
after(() => pagina.cerrar());

async function llega(excelencia: object, demas: object = {}) {
  const base = { trabajo: '/a', empresa: 'A', ejercicio: '2026', sinLeer: [] };
  await pagina.ver(`llega(${JSON.stringify({ ...base, ...verFirma({ excelencia }), ...demas })})`);
  await pagina.ver(
    `document.querySelector('#lista-firmar .plegable-boton[aria-expanded="false"]')?.click()`,
  );
  await pagina.asienta();
}
const botones = (cual: string) =>
  pagina.ver<string[]>(`[...$('#${cual}-filas').children].map(f =>
    [...f.querySelectorAll('.bloque-botones button')].map(b => b.textContent).join('/'))`);
const mensaje = () => pagina.ver<string>(`$('#supuestos-mensaje').textContent`);

test('sólo lo que espera trae con qué pedirlo, y no si lo lleva otra compu', async () => {
  const suya = ejemplo();
  Object.assign(suya.lector.tocan[1]!, { de_otra: { persona: 'Eva' } });
  await llega(suya);
  assert.deepEqual(await botones('lector'), [
    'Platicarlo',
    'Platicarlo',
    'Que lo lea/Platicarlo',
    'Platicarlo',
  ]);
  assert.equal((await botones('abogado')).at(-1), 'Buscar en contra/Platicarlo');
  const buscar = 'Buscar con qué confirmarlo/Platicarlo';
  assert.deepEqual(await botones('supuestos'), [buscar, buscar, buscar, 'Platicarlo']);
  await pagina.ver(`$('#supuestos-word').click()`);
  await pagina.asienta();
  assert.deepEqual(
    [enWord.pop(), await mensaje()],
    [{ trabajo: '/a', ejercicio: '2026' }, 'Guardado en Word.'],
  );
  await llega({ supuestos: suya.supuestos });
  assert.deepEqual(
    await pagina.ver(`['lector', 'abogado', 'supuestos'].map(c => $('#firmar-' + c).hidden)`),
    [true, true, false],
  );
});

test('en la copia de una auditoría sólo se lee, y la lista se lleva a Word como se ve', async () => {
  const copia = { soloVer: { empresa: 'A', compu: 'Norte', compus: [] } };
  await llega(ejemplo(), copia);
  for (const cual of ['lector', 'abogado', 'supuestos'])
    assert.equal((await botones(cual)).join(''), '');
  assert.doesNotMatch(await pagina.ver(`$('#lector-nota').textContent`), /semana/);
  await pagina.ver(`$('#supuestos-word').click()`);
  await pagina.asienta();
  const { texto, nombre } = enWord.pop() as { texto: string; nombre: string };
  assert.match(texto, /^# Lo que se supuso sin evidencia/);
  assert.equal(nombre, 'Lo que se supuso sin evidencia');
  assert.equal(await mensaje(), 'No encontré qué guardar.');
});
