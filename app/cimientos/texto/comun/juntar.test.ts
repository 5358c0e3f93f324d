import assert from 'node:assert/strict';
import { test } from 'node:test';
import { juntar } from './juntar.ts';

test('las cosas se juntan como se dicen', () => {
  const casos: [string[], string][] = [
    [[], ''],
    [['Ana'], 'Ana'],
    [['Ana', 'Luis', 'Irene'], 'Ana, Luis e Irene'],
    [['ISR', '“Íntegro”'], 'ISR e “Íntegro”'],
    [['padre', 'hijo'], 'padre e hijo'],
    [['plata', 'hierro'], 'plata y hierro'],
  ];
  for (const [cosas, dicho] of casos) assert.equal(juntar(cosas), dicho);
});
