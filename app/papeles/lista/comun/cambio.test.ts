import assert from 'node:assert/strict';
import { test } from 'node:test';
import { celdaEnPalabras } from './cambio.ts';

test('una celda que cambió dice sus cifras con comas; un año, un folio y una fórmula, como están', () => {
  const casos = [
    ['cifra', '18500', '-1250400.5', '18,500', '-1,250,400.5'],
    ['cifra', '2025', '2026', '2025', '2026'],
    ['sobre_formula', '=SUM(D12000:D19000)', '1250400', '=SUM(D12000:D19000)', '1,250,400'],
    ['texto', '00104521', '104522', '00104521', '104522'],
  ];
  for (const [clase, antes, ahora, ...dicho] of casos) {
    const celda = celdaEnPalabras({ celda: 'Bancos!D14', clase, antes, ahora });
    assert.deepEqual([celda.antes, celda.ahora], dicho);
  }
});
