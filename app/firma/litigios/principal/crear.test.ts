import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Trabajo } from '../../../cimientos/puente/comun/tabla.ts';
import type { CartaMandada } from '../comun/puente.ts';
import { crearLitigios } from './crear.ts';

test('la página escoge una carta, un día y un medio; lo demás no llega al programa', async () => {
  const corridos: (readonly string[])[] = [];
  const { litigiosEnWord, litigiosMandada } = crearLitigios({
    async enEsta(_, programa, args) {
      corridos.push([programa, ...args]);
      return { dicho: {} };
    },
    guardar: async () => ({ ok: true, ruta: '/a.docx' }),
  });
  const buena: CartaMandada = {
    trabajo: '/a' as Trabajo,
    ejercicio: '2026',
    quien: ' ',
    id: 'L1012',
    abogado: 'B'.repeat(300),
    fecha: '2027-01-20',
    medio: 'correo',
  };
  for (const mala of [{ id: 'L12b' }, { id: 'L1 ' }, { fecha: '2027-1-20' }, { medio: 'fax' }])
    assert.deepEqual(await litigiosMandada({ ...buena, ...mala } as CartaMandada), {
      error: 'No se encontró esa carta.',
    });
  assert.deepEqual(await litigiosEnWord({ ...buena, id: 'l1' }), {
    error: 'No se encontró esa carta.',
  });
  assert.equal(corridos.length, 0);
  await litigiosMandada(buena);
  const [dichos] = corridos;
  assert.equal(dichos![dichos!.indexOf('--quien') + 1], 'quien usa esta compu');
  assert.equal(dichos![dichos!.indexOf('--nombre') + 1]!.length, 160);
});
