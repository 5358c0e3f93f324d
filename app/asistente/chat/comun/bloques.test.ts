import assert from 'node:assert/strict';
import { test } from 'node:test';
import { bloquesDe, comoSeLee, type MarkdownBlock, type RenglonDeLista } from './bloques.ts';

const enUno = ({ numero, texto }: RenglonDeLista) => `${numero} ${texto}`;
/** Cada bloque en un renglón que se lee de un vistazo. */
const enCorto = (bloque: MarkdownBlock): string => {
  switch (bloque.tipo) {
    case 'renglon':
      return bloque.texto;
    case 'titulo':
      return `h${bloque.nivel} ${bloque.texto}`;
    case 'tabla':
      return bloque.filas.map(f => (f.cabeza ? '#' : '') + f.celdas.join('¦')).join(' / ');
    case 'cita':
    case 'codigo':
      return `${bloque.tipo} ${JSON.stringify(bloque.renglones)}`;
    case 'vacio':
    case 'regla':
      return bloque.tipo;
    default:
      return `${bloque.tipo} ${bloque.renglones
        .map(c => enUno(c) + c.adentro.map(a => ` (${a.tipo} ${a.renglones.map(enUno)})`).join(''))
        .join(',')}`;
  }
};

test('los bloques de un mensaje', () => {
  const casos: [string, string[]][] = [
    ['\n\nuno\n\n\n\ndos\n', ['uno', 'vacio', 'dos', 'vacio']],
    ['3. c\n4. d\n\n7) g', ['ol 3 c,4 d', 'vacio', 'ol 7 g']],
    ['1. a\n   - x\n   1. z\n      - y\n1. b', ['ol 1 a (ul 1 x,2 y) (ol 1 z),2 b']],
    ['  - suelta\n<!-- nota -->\n- otra\n1. n', ['ul 1 suelta,2 otra', 'ol 1 n']],
    ['- [x] la balanza\n- [ ] [x](y)', ['ul 1 ☑ la balanza,2 ☐ [x](y)']],
    ['* * *\n****\n-- -', ['regla', 'regla', 'regla']],
    ['## Dos ##\n####### siete\n#sin', ['h2 Dos ##', '####### siete', '#sin']],
    ['| A | B |\r\n|:--|--:|\r\n| a\\|b | |\r\n|---|---|', ['#A¦B / a|b¦']],
    ['|a|b|\n|-|-|', ['a¦b / -¦-']],
    ['|a|b|c|\n|:-:|-:|--|\n|1|2|3|', ['#a¦b¦c / 1¦2¦3']],
    ['al cierre de\n2025. La empresa', ['al cierre de', '2025. La empresa']],
    ['> uno\n>  dos\ntres', ['cita ["uno"," dos"]', 'tres']],
    ['````js\n  - no\n```\n````\nsigue', ['codigo ["  - no","```"]', 'sigue']],
    ['~~~\nsin cerrar\n', ['codigo ["sin cerrar",""]']],
    ['antes\n<!-- a\n b\n--> fuera\ndespués', ['antes', 'después']],
    ['<!-- a --> sigue <!-- b -->', ['<!-- a --> sigue <!-- b -->']],
    ['3. a\n   2) x\n   5) y\n7. b\n7. c', ['ol 3 a (ol 2 x,5 y),7 b,8 c']],
    ['queda\n<!-- sin fin\nsigue', ['queda', '<!-- sin fin', 'sigue']],
  ];
  for (const [texto, esperados] of casos)
    assert.deepEqual(bloquesDe(texto).map(enCorto), esperados, texto);
  assert.deepEqual(bloquesDe(undefined), []);
});

test('sólo la prosa del asistente se pone en palabras de hoy', () => {
  const como = [
    '## El diff «nuevo»',
    '- ¶18: la corrida en frío',
    '  2) el agente juez usa `diff = 10 % 3`',
    '> El diff «del cliente», 5 %',
    '| Puesto | Nota |',
    '|--|--|',
    '| «Portero» | el diff al 5 % |',
    '```',
    'el diff = «10 % 3»',
    '```',
  ];
  const visto = [
    '## La comparación celda por celda “nuevo”',
    '- párrafo 18: la prueba desde cero',
    '  2) el asistente revisor usa `diff = 10 % 3`',
    ...como.slice(3),
  ];
  assert.deepEqual(comoSeLee(como.join('\n')).split('\n'), visto);
  // De una tabla sólo cambian el número de una corrida, que no le dice nada a nadie, y cómo se cita una norma.
  const corrida = '| 20261009-093100 (9 de octubre, de 9:31 a 9:58) | el diff |';
  assert.equal(comoSeLee(corrida), '| 9 de octubre, de 9:31 a 9:58 | el diff |');
  const norma = '| Corte | NIA 330 (Revisada) ¶18 | ¶20 | el diff | “NIA 505 ¶7” |';
  const enLetra = '| Corte | NIA 330 Revisada, párrafo 18 | párrafo 20 | el diff | “NIA 505 ¶7” |';
  assert.equal(comoSeLee(norma), enLetra);
  assert.equal(comoSeLee(null), '');
});
