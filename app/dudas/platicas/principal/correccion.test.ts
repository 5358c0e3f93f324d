/*
 * Checks who may talk over a correction and under which role. Each case pairs a correction and a
 * side with a person, and compares the `para` that correccionParaPlatica gives back; undefined
 * stands for a null result. The script, the register and the person are fixed here, while the
 * choice of signing partner and the decision rules are the real ones.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { WhoAmI } from '../../../cimientos/nube/comun/registros.ts';
import { socioQueFirma } from '../../../cimientos/nube/principal/quien.ts';
import type { Lado } from '../comun/aclaraciones.ts';
import { correccionParaPlatica } from './correccion.ts';

/** Firma Laura (p1); Pedro (p2) es el encargado y sólo decide lo que le toca. */
function platicar(correccion: object, lado: Lado, personaId: string, codigo = 0) {
  const dicha = { id: 'C7', ejercicio: '2025', que: 'Bajar la estimación', ...correccion };
  const alta = {
    ejercicios: { 2025: { socio_firma: { persona_id: 'p1' } } },
    despacho: { encargado: ['Pedro Gómez'] },
  };
  // The name differs from the office list in case and accent, so the case that expects «encargado»
  // needs a match that ignores both.
  const yo = (
    personaId === 'p1'
      ? { personaId, nombre: 'Laura', rol: 'socio' }
      : { personaId, nombre: 'PEDRO GOMEZ', rol: 'encargado' }
  ) as WhoAmI;
  const piezas = {
    programa: async () => ({ codigo, salida: JSON.stringify([dicha]) }),
    registro: { leerAlta: async () => alta },
    nube: { esperarYo: async () => yo, socioQueFirma },
  };
  return correccionParaPlatica(piezas, '/trabajo', 'C7', lado);
}

test('una corrección se platica con quien espera, y la decide sólo quien puede', async () => {
  // Waits for the partner but is resolved by the encargado, so p2 may decide it. The register
  // names a signer for 2025 alone; the same correction under 2024 gives null.
  const suya = { espera: 'socio', resuelve: { quien: 'encargado' } };
  const casos: [object, Lado, string, string | undefined][] = [
    [{ espera: 'persona' }, 'persona', 'p2', 'persona'],
    [{ espera: 'socio' }, 'persona', 'p2', 'persona'],
    [{ espera: 'prueba' }, 'persona', 'p2', undefined],
    [{ espera: null }, 'persona', 'p2', undefined],
    [{ espera: 'persona' }, 'socio', 'p1', undefined],
    [{ espera: 'prueba' }, 'socio', 'p1', 'socio'],
    [{ espera: 'socio' }, 'socio', 'p2', undefined],
    [suya, 'socio', 'p2', 'encargado'],
    [{ ...suya, ejercicio: '2024' }, 'socio', 'p2', undefined],
  ];
  for (const [c, lado, quien, para] of casos)
    assert.equal(
      (await platicar(c, lado, quien))?.para,
      para,
      `${JSON.stringify(c)} ${lado} ${quien}`,
    );
  // Que no se sepa no es que ya no espere.
  await assert.rejects(platicar(suya, 'persona', 'p2', 1));
});
