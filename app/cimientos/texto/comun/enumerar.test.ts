import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cualquieraDe, enumerar } from './enumerar.ts';

test('las cosas se juntan como se dicen', () => {
  const casos: [string[], string][] = [
    [[], ''],
    [['Ana'], 'Ana'],
    [['Ana', 'Luis', 'Irene'], 'Ana, Luis e Irene'],
    [['ISR', '“Íntegro”'], 'ISR e “Íntegro”'],
    [['padre', 'hijo'], 'padre e hijo'],
    [['plata', 'hierro'], 'plata y hierro'],
  ];
  for (const [cosas, dicho] of casos) assert.equal(enumerar(cosas), dicho);
  assert.deepEqual([['Ana'], ['Ana', 'Luis', 'Óscar'], ['Óscar', 'Ana']].map(cualquieraDe), [
    'Ana',
    'Ana, Luis u Óscar',
    'Óscar o Ana',
  ]);
});
