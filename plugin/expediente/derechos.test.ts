import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import {
  type Decision,
  type PorQue,
  puede,
  type Quien,
} from '../../app/cimientos/nube/comun/derechos.ts';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../app/cimientos/nucleo/principal/lugares.ts';
import { python, pythonAparte } from '../de-prueba.ts';
import tabla from '../derechos.json';

const nadie: Quien = { rol: null, titular: false };
const GENTE: Record<string, Quien | null> = {
  'sin despacho': null,
  titular: { ...nadie, titular: true },
  socia: { ...nadie, rol: 'socio' },
  encargado: { ...nadie, rol: 'encargado' },
  'auxiliar que administra': { ...nadie, administra: true },
  auxiliar: nadie,
};
const RAZONES: PorQue[][] = [[], ['sola'], ['lleva'], ['firma'], ['equipo', 'sin_socio']];

test('la aplicación y el plugin leen lo mismo en la tabla', async () => {
  const casos = (Object.keys(tabla) as Decision[]).flatMap(decision =>
    Object.values(GENTE).flatMap(yo => RAZONES.map(suya => ({ decision, yo, suya }))),
  );
  const guion = `
import json, sys
sys.path.insert(0, ${JSON.stringify(join(RAIZ, 'plugin'))})
from expediente.derechos import puede
print(json.dumps([puede(c["decision"], c["yo"], c["suya"]) for c in json.load(sys.stdin)]))`;
  const { salida } = await pythonAparte(['-c', guion], { entrada: casos });
  const aqui = casos.map(({ decision, yo, suya }) =>
    puede(decision, yo ?? { ...nadie, titular: true, sinNube: true }, suya),
  );
  assert.deepEqual(JSON.parse(salida), aqui);

  // Lo que nunca debe pasar, aunque cambie la tabla.
  const solos = (decision: Decision, suya: PorQue[] = []) =>
    Object.entries(GENTE).flatMap(([quien, yo]) => (yo && puede(decision, yo, suya) ? quien : []));
  assert.deepEqual(solos('firmar', ['firma']), ['socia']);
  assert.deepEqual(solos('firmar', ['equipo']), []);
  assert.ok(!solos('aprobar').includes('auxiliar'));
  assert.ok(!solos('llevar_a_la_gente').includes('auxiliar'));
});

test('en la compu de un despacho no decide nadie sin su cuenta, escriba el nombre que escriba', () => {
  const casa = carpetaPasajera();
  mkdirSync(join(casa, '_control'));
  const guion = `
import sys
from pathlib import Path
from expediente import sellos
sellos.sellar(Path("."), "aprobar", "Julián Ortega", {})
print(len(sellos.buenos(Path("."))))`;
  writeFileSync(join(casa, 'sellar.py'), guion);
  const sellar = (mas: object) =>
    python([join(casa, 'sellar.py')], { cwd: casa, ...mas })
      .salida.trim()
      .split('\n')
      .at(-1);
  assert.match(sellar({ conCuenta: true })!, /hace falta tu cuenta del despacho/);
  assert.equal(sellar({ conCuenta: true, cuenta: { id: 'p1', nombre: 'Ana' } }), '1');
  assert.equal(sellar({}), '2');
});
