import assert from 'node:assert/strict';
import { test } from 'node:test';
import { paraDistinguirla } from './renglon.ts';

test('dos nombres largos que sólo cambian al final se distinguen en su renglón', () => {
  const banco = 'Fideicomiso Irrevocable de Administración número F/10';
  const norte = 'Distribuidora de Alimentos del Norte, ';
  const casos = {
    [`${banco}01, S.A.P.I. de C.V.`]: 'Fideicomiso… F/1001, S.A.P.I. de C.V.',
    [`${banco}02`]: 'Fideicomiso… número F/1002',
    [`${norte}S.A.`]: 'Distribuidora… del Norte, S.A.',
    [`${norte}S.C.`]: 'Distribuidora… del Norte, S.C.',
    // Aquí no se le quitaría nada.
    'Inmobiliaria Constructora Uno': 'Inmobiliaria Constructora Uno',
    'Inmobiliaria Constructora Dos': 'Inmobiliaria Constructora Dos',
    'Grupo Norte': 'Grupo Norte',
    'Grupo Norte Dos': 'Grupo Norte Dos',
  };
  const todas = Object.keys(casos);
  assert.deepEqual(
    todas.map(una => paraDistinguirla(una, todas)),
    Object.values(casos),
  );
  assert.equal(paraDistinguirla(banco, [banco]), banco);
});
