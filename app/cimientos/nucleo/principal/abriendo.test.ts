import assert from 'node:assert/strict';
import { test } from 'node:test';
import { abrir } from './abriendo.ts';
import { EscritorioDePrueba } from './de-prueba.ts';

test('en una pantalla chica la ventana cabe entera; en una grande se queda como nació', async () => {
  const casos = [
    [
      { x: 0, y: 40, ancho: 1366, alto: 728 },
      { x: 0, y: 40, ancho: 1280, alto: 728 },
    ],
    [
      { x: 0, y: 0, ancho: 1280, alto: 1024 },
      { x: 0, y: 0, ancho: 1280, alto: 840 },
    ],
    [
      { x: 0, y: 0, ancho: 1920, alto: 1040 },
      { x: 10, y: 10, ancho: 1280, alto: 840 },
    ],
  ] as const;
  for (const [area, lugar] of casos) {
    const prueba = new EscritorioDePrueba();
    Object.assign(prueba, { area, lugar: { x: 10, y: 10, ancho: 1280, alto: 840 } });
    const { area: medida } = await abrir({
      escritorio: prueba.escritorio,
      zoom: 1,
      alCerrar: () => {},
    });
    await medida;
    const { x, y, ancho, alto } = prueba.lugar;
    assert.deepEqual({ x, y, ancho, alto }, lugar);
  }
});
