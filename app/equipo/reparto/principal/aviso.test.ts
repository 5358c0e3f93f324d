import assert from 'node:assert/strict';
import { test } from 'node:test';
import { NoContesta } from '../../../cimientos/carpetas/principal/puerta.ts';
import { carpetaPasajera } from '../../../cimientos/nucleo/principal/archivos.ts';
import { crearAvisoAlEquipo } from './aviso.ts';

test('si la carpeta no contesta, no se ofrece una carta que no dice de cuál auditoría es', async () => {
  const { avisoAlEquipo } = crearAvisoAlEquipo({
    conocida: () => true,
    programa: async () => ({ codigo: 0, salida: '{"texto": "La auditoría ya se trabaja…"}' }),
    registro: { leerAlta: async () => null, exigirAlta: () => Promise.reject(new NoContesta()) },
  } as never);
  await assert.rejects(async () => avisoAlEquipo('Ana', carpetaPasajera()), NoContesta);
});
