import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { abrirTodo, type Prueba } from '../../../casa/renderer/de-prueba.ts';
import { hoyIso } from '../../../cimientos/texto/comun/fecha.ts';
import { verFirma } from '../../antes/comun/partes.ts';
import { ejemploCierre } from '../../cierre/comun/ejemplo.ts';
import { ejemplo } from '../comun/ejemplo.ts';

let pagina: Prueba;
const mandadas: object[] = [];
before(async () => {
  pagina = await abrirTodo(
    {
      litigiosMandada: (dicha: object) =>
        mandadas.push(dicha) === 1
          ? { error: 'Esa carta ya es de otro.' }
          : { texto: 'Anotada: sí.' },
    },
    `import { pintarVisor } from './cimientos/panel/renderer/visor.ts';
     window.llega = pintarVisor;
     window.dice = s => [...document.querySelectorAll(s)].filter(e => e.checkVisibility()).map(e => e.textContent);`,
  );
});
after(() => pagina.cerrar());
const ver = <T>(guion: string) => pagina.ver<T>(guion);
const dice = (selector: string) => ver<string[]>(`dice('${selector}')`);

async function llega(litigios: object, mas: object = { cierre: ejemploCierre() }) {
  const base = { trabajo: '/a', empresa: 'A', ejercicio: '2026', sinLeer: [], corridas: [] };
  await ver(`llega(${JSON.stringify({ ...base, ...verFirma({ litigios, ...mas }) })})`);
  await ver(`{ const b = $('#lista-firmar .plegable-boton');
    if (b.ariaExpanded !== 'true') b.click(); } null`);
  await pagina.asienta();
}

test('cada carta dice cómo va, y se anota el día en que se mandó', async () => {
  await llega(ejemplo(), {});
  assert.equal(await ver(`$('#lista-firmar').hidden`), true);
  const suya = ejemplo();
  const enviada = {
    estado: 'enviada',
    toca: 'sin_respuesta',
    primero: 'Otra.',
    historia: 'Se mandó.',
  };
  Object.assign(suya.cartas[0]!, enviada);
  await llega(suya);
  assert.deepEqual(await dice('#abogados-filas .chip'), [
    'Sin respuesta',
    'Por comprobar',
    'Por mandar',
  ]);
  assert.deepEqual(await dice('[data-carta=L1] .textos > p'), [
    'Lo que toca: Otra.',
    'Abogado de fuera · 1 asunto',
    'Se mandó.',
  ]);
  assert.deepEqual(await dice('[data-carta=L1] button'), ['En Word', 'Platicarlo']);
  assert.deepEqual(await dice('[data-carta=L3] button'), ['Ya la mandé', 'En Word', 'Platicarlo']);

  await ver(`$('[data-carta=L3] .boton-vidrio:not(.platicar-tarjeta)').click()`);
  await pagina.asienta();
  await ver(`$('.carta-mandada-medio[aria-checked=true]').click()`);
  assert.deepEqual(await dice('.carta-mandada-medio[aria-checked=true]'), ['Correo']);
  const anotarla = async () => {
    await ver(`$('[data-carta=L3] .pregunta-quita .boton-acento').click()`);
    await pagina.asienta();
  };
  await ver(`$('.carta-mandada-medio:last-child').click()`);
  await anotarla();
  assert.match((await dice('[data-carta=L3] .pregunta-quita')).join(), /Esa carta ya es de otro/);
  await anotarla();
  assert.deepEqual(mandadas[1], {
    trabajo: '/a',
    quien: '',
    ejercicio: '2026',
    id: 'L3',
    abogado: 'Marcela Supuesta Ríos',
    fecha: hoyIso(),
    medio: 'otro',
  });
  assert.deepEqual(await dice('[data-carta=L3] .abogado-mensaje'), ['Anotada: sí.']);
  // No se ofrece otra vez mientras llega cómo quedó.
  assert.deepEqual(await dice('[data-carta=L3] button'), ['En Word', 'Platicarlo']);
});
