import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { CostEstimate } from '../../../cimientos/preguntas/comun/registros.ts';
import { loQueCuestan } from './cuesta.ts';

const de = (pct: number | null, aprox = false): CostEstimate => ({
  texto: 'Unos 20 min · unos 2 % de tu semana',
  medido: pct !== null,
  aprox,
  pct,
  cinco: null,
});

test('de varios papeles se dice lo que gastan juntos, y sólo si se sabe de todos', () => {
  const casos: [suyos: (CostEstimate | null)[], texto: string][] = [
    [[de(2)], 'Unos 20 min · unos 2 % de tu semana'],
    [[null], 'Sin medir'],
    [[de(2), de(1)], 'unos 3 % de tu semana, con su revisión'],
    [[de(2), de(1, true)], 'Aprox. 3 % de tu semana, con su revisión'],
    [[de(2), de(null)], 'Sin medir'],
    [[de(2), de(1), null], 'Lo que gasta, sin medir todavía'],
  ];
  for (const [suyos, texto] of casos) assert.equal(loQueCuestan(suyos).texto, texto);
});
