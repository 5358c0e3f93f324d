import assert from 'node:assert/strict';
import { test } from 'node:test';
import { cualquieraDe, enumerar, enumerarCompus } from './enumerar.ts';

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

test('las compus de una misma persona se dicen juntas', () => {
  const [ana, luis] = ['la compu de Ana', 'la compu de Luis'];
  const casos: [string[], string][] = [
    [[ana], 'la compu de Ana'],
    [['esta compu', ana, luis], 'esta compu, la de Ana y la de Luis'],
    [[ana, luis, ana], 'las 2 compus de Ana y la de Luis'],
    [[luis, ana, ana], 'la compu de Luis y las 2 de Ana'],
    [['otra compu del despacho', 'otra compu del despacho'], 'otras 2 compus del despacho'],
    [['iMac', 'iMac'], '2 compus “iMac”'],
    [['tu otra compu', 'tu otra compu', ana], 'tus otras 2 compus y la de Ana'],
  ];
  for (const [compus, dicho] of casos) assert.equal(enumerarCompus(compus), dicho);
  assert.equal(enumerarCompus([luis, ana, ana], cualquieraDe), 'la compu de Luis o las 2 de Ana');
});
