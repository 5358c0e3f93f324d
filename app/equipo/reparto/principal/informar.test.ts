import assert from 'node:assert/strict';
import { test } from 'node:test';
import { crearInformar, type PiezasDelAviso } from './informar.ts';

test('un aviso a la vez; lo que puede hacer la compu se dice cuando cambia, y otra vez si no llegó', async () => {
  const corridos: string[] = [];
  const aqui = { codigo: 0, firma: 'una', fila: false, hora: 0, nube: true };
  const vuelta = crearInformar({
    async programa(nombre: string, args: readonly string[]) {
      corridos.push(`${nombre} ${args[0]}`);
      return { codigo: nombre === 'capacidad.py' ? aqui.codigo : 0, salida: '' };
    },
    escritorio: { segundosSinUso: async () => 10 },
    hayNube: async () => aqui.nube,
    trabajos: async () => ['/a'],
    noche: async () => true,
    hayFila: async () => aqui.fila,
    version: '0.6.0',
    versionDeClaude: () => null,
    firmaDeCapacidad: () => aqui.firma,
    alContestar: async () => {},
    ahora: () => aqui.hora,
  } as unknown as PiezasDelAviso);
  const corre = async () => {
    corridos.length = 0;
    await Promise.all([vuelta(), vuelta()]);
    return corridos.join(', ');
  };
  aqui.codigo = 1;
  assert.equal(await corre(), 'equipo.py informar, capacidad.py informar');
  aqui.codigo = 0;
  assert.equal(await corre(), 'equipo.py informar, capacidad.py informar');
  aqui.fila = true;
  assert.equal(await corre(), 'equipo.py informar, equipo.py latido');
  aqui.hora = 7 * 3_600_000;
  assert.match(await corre(), /capacidad\.py/);
  aqui.nube = false;
  assert.equal(await corre(), '');
});
