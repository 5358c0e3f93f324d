import assert from 'node:assert/strict';
import { test } from 'node:test';
import { NoContesta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { crearAvisoAlEquipo } from './aviso.ts';

test('si la carpeta no contesta, no se ofrece una carta que no dice de cuál auditoría es', async () => {
  const pedir = (exigirAlta: () => Promise<object>, codigo = 0) =>
    crearAvisoAlEquipo({
      conocida: () => true,
      programa: async () => ({ codigo, salida: codigo ? '' : '{"texto": "Ya se trabaja…"}' }),
      registro: { leerAlta: async () => null, exigirAlta },
    } as never).avisoAlEquipo('Ana', carpetaPasajera());
  await assert.rejects(async () => pedir(() => Promise.reject(new NoContesta())), NoContesta);
  // Ni se da por mandada porque el programa no contestó: la página la vuelve a pedir.
  await assert.rejects(async () => pedir(async () => ({ empresa: 'Añil' }), 1), /no se supo/);
  assert.deepEqual(await pedir(async () => ({ empresa: 'Añil' })), { texto: 'Ya se trabaja…' });
});
