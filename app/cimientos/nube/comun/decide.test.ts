import assert from 'node:assert/strict';
import { test } from 'node:test';
import { decideEsta, esEncargado, puedeDecidir } from './decide.ts';
import type { WhoAmI } from './registros.ts';

const FIRMA = { persona_id: 'p1', nombre: 'Julián Ortega' };
const yo = (personaId: string, rol: WhoAmI['rol'], mas: Partial<WhoAmI> = {}): WhoAmI => ({
  personaId,
  rol,
  nombre: 'ANA SOLIS',
  porOmision: false,
  sinNube: false,
  titular: false,
  ...mas,
});

test('decide el socio que firma; lo de todos los días, también el encargado; sin cuenta, nadie', () => {
  const diaria = { resuelve: { quien: 'encargado' } };
  const casos: [WhoAmI | null, typeof FIRMA | null, string, boolean, boolean][] = [
    // quién, quién firma, su caso, si decide una que pesa y si decide una diaria
    [null, FIRMA, 'sin_cuenta', false, false],
    [yo('titular', 'socio', { sinNube: true }), FIRMA, 'sin_nube', false, false],
    [yo('p2', 'encargado'), null, 'sin_firma', false, false],
    [yo('p2', 'encargado'), FIRMA, 'otro', false, true],
    [yo('p2', 'encargado', { nombre: 'Otra' }), FIRMA, 'otro', false, false],
    [yo('p3', 'socio'), FIRMA, 'otro', false, false],
    [yo('p1', 'encargado'), FIRMA, 'sin_papel', false, true],
    [yo('p1', 'socio'), FIRMA, 'puede', true, true],
  ];
  for (const [quien, firma, caso, pesada, deDiario] of casos) {
    const derecho = puedeDecidir(quien, firma);
    const lleva = esEncargado(quien, ['Ana Solís']);
    assert.deepEqual(
      [derecho.caso, decideEsta(derecho, lleva, {}), decideEsta(derecho, lleva, diaria)],
      [caso, pesada, deDiario],
    );
  }
  assert.match(puedeDecidir(yo('p3', 'socio'), FIRMA).nota, /\(Julián Ortega\), desde su cuenta/);
  // Si el alta no dice quién la lleva, cuenta cualquier encargado.
  assert.equal(esEncargado(yo('p2', 'encargado', { nombre: 'Otra' }), [' ']), true);
});
