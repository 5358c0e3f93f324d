import assert from 'node:assert/strict';
import { test } from 'node:test';
import { paraVer, resumenSinLista } from './equipo.ts';

test('cada quien se ve con su nombre y su parte', () => {
  const vista = paraVer({
    anio: '2026',
    personas: [
      { nombre: 'EL TITULAR ', id: 'titular', estado: 'cubierta', yo: true },
      { nombre: 'el titular', estado: 'otro' },
      { nombre: 'Ana', yo: true, estado: 'sin_confirmar' },
      { id: 'p9', estado: 'cubierta' },
    ],
  })!;
  assert.deepEqual(
    vista.personas.map(({ visto, chip, tono }) => [visto, chip, tono]),
    [
      ['Tú', 'Cubierta', 'listo'],
      ['Quien administra la licencia', 'otro', ''],
      ['Ana (tú)', 'Por confirmar', 'espera'],
    ],
  );
  assert.equal(vista.meToca, true);
  const conAmenaza = (confirmo: string | null) =>
    paraVer({ personas: [{ nombre: 'Ana', yo: true, estado: 'amenaza', confirmo }] })!.meToca;
  assert.deepEqual([conAmenaza(null), conAmenaza('2026-02-03')], [true, false]);
  assert.equal(paraVer({ personas: 'nadie' }), null);
});

test('junto a la lista no se repiten los nombres; otro texto se queda entero', () => {
  const hay = 'Hay una amenaza con esta empresa sin decidir';
  const paraRosa = (deciden: string) =>
    resumenSinLista(
      `Faltan 2 de 3: Ana Q. Solís y Rosa. Cada quien la suya. ${hay}: Eva. ${deciden}. Mientras, no.`,
      'Rosa',
    );
  for (const [deciden, seLee] of [
    ['La puede decidir Rosa', 'La puede decidir Rosa (tú)'],
    ['La pueden decidir Ana Rosa, Rosa e Inés', 'La pueden decidir Ana Rosa, Rosa (tú) e Inés'],
  ] as const)
    assert.equal(
      paraRosa(deciden),
      `Faltan 2 de 3. Cada quien la suya. ${hay}. ${seLee}. Mientras, no.`,
    );
  const otro = 'Falta anotar que todo el equipo la confirmó: pídela.';
  assert.equal(resumenSinLista(otro), otro);
});
