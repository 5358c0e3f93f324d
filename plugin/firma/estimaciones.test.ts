/*
 * Follows the accounting estimates from the moment they are noted to the phrase read by whoever
 * signs. The first test moves one engagement through its stages in order: paper not approved,
 * approved with nothing noted, misstatements noted, and nothing left to tell. The second carries
 * an estimate noted in one engagement into the texts built from another.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { auditoriaPorFirmar, conLoDeOtra } from './de-prueba.ts';

const PAPEL = { nombre: 'Estimaciones contables', estado: 'listo', corrida: 'c1' };

test('quien firma sabe lo que las estimaciones dejan ver juntas, ya aprobado su papel', () => {
  const { aprobado, calendario, correr, dejar } = auditoriaPorFirmar([PAPEL]);
  dejar('pendientes', {
    version: 1,
    pendientes: [],
    materialidades_recomendadas: {},
    materialidades: { 2026: { global: 400_000, ejecucion: 100_000, trivial: 5_000 } },
  });
  const sabe = () =>
    calendario()
      .antes_de_firmar.mas.filter((una: string) => /stimaciones/.test(una))
      .join();
  // Gives back the failure text, or null when the program accepted the list.
  const anotar = (...todas: object[]) =>
    correr('estimaciones.py', ['anotar', '--desde', '-'], todas).falla;
  const [incobrables, deterioro] = [{ nombre: 'Incobrables' }, { nombre: 'Deterioro' }];

  assert.match(sabe(), /^las estimaciones .* “Estimaciones contables”, no lo ha aprobado una pers/);
  assert.match(anotar({ ...incobrables, utilidad: 'mucho' })!, /con número/);
  aprobado(PAPEL);
  // The rejected entry left nothing behind: the phrase still says that nothing is noted.
  assert.match(sabe(), /todavía no se anota/);
  const dos = [
    { ...incobrables, utilidad: 200_000, revela_mal: true, indicios: 4 },
    { ...deterioro, utilidad: -50_000, indicios: 2 },
  ];
  assert.equal(anotar(...dos), null);
  // Opposite signs are not netted to 150,000. The 200,000 passes the 100,000 limit and the 50,000
  // does not; the signs of bias add up, 4 + 2 = 6.
  assert.equal(
    sabe(),
    'de las estimaciones contables, 2 tienen incorrecciones: una sube la utilidad $200,000, más que la materialidad de ejecución, y otra la baja $50,000; 1 no revela bien su incertidumbre; y hay 6 indicios de posible sesgo de la dirección: lo que implica y si es material lo decide el socio (NIA 540 (Revisada), párrafos 32 y 35, y NIA 450)',
  );
  // Sumadas dan 99,999.99999999999.
  const justas = [39_776.49, 52_499.22, 7_724.29].map(utilidad => ({ nombre: 'Una', utilidad }));
  // None of the three reaches 100,000 alone, so the limit is compared with their sum. Sharing a
  // name does not merge them, and the earlier 200,000 is gone because a new list replaces the old
  // one.
  assert.equal(anotar(...justas), null);
  assert.match(sabe(), /utilidad \$100,000, más que la materialidad de ejecución/);
  assert.equal(anotar(incobrables, deterioro), null);
  assert.equal(sabe(), '');
});

test('y también si su papel lo hizo otra compu', () => {
  const alla = auditoriaPorFirmar();
  const aqui = auditoriaPorFirmar([{ nombre: PAPEL.nombre, estado: 'pendiente' }]);
  alla.aprobado(PAPEL);
  const una = { nombre: 'Incobrables', utilidad: 200_000 };
  alla.correr('estimaciones.py', ['anotar', '--desde', '-'], [una]);
  // Python source spliced into the next expression; next raises if no point has that key, so a
  // missing point cannot pass unnoticed.
  const punto =
    'next(u for u in dichos["calidad"].datos["puntos"] if u["clave"] == "estimaciones")';
  const que = `{**documento, "revisor": ${punto}["texto"]}`;
  const { gobierno, socio, revisor } = conLoDeOtra(aqui.cwd, alla.cwd, que);
  for (const lee of [socio, revisor])
    assert.match(lee, /1 tiene una incorrección que sube la utilidad \$200,000/);
  assert.match(gobierno, /“Incobrables”, la utilidad tiene \$200,000\.00 de más/);
});
