import assert from 'node:assert/strict';
import { test } from 'node:test';
import { bloquesDe, type MarkdownBlock } from './bloques.ts';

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
      return `${bloque.tipo}${bloque.inicio} ${bloque.renglones
        .map(c => c.texto + c.adentro.map(a => ` (${a.tipo} ${a.renglones})`).join(''))
        .join(', ')}`;
  }
};

test('los bloques de un mensaje', () => {
  const casos: [string, string[]][] = [
    ['\n\nuno\n\n\n\ndos\n', ['uno', 'vacio', 'dos', 'vacio']],
    ['3. c\n4. d\n\n7) g', ['ol3 c, d', 'vacio', 'ol7 g']],
    ['1. a\n   - x\n   1. z\n      - y\n1. b', ['ol1 a (ul x,y) (ol z), b']],
    ['  - suelta\n<!-- nota -->\n- otra\n1. n', ['ul1 suelta, otra', 'ol1 n']],
    ['* * *\n****\n-- -', ['regla', 'regla', 'regla']],
    ['## Dos ##\n####### siete\n#sin', ['h2 Dos ##', '####### siete', '#sin']],
    ['| A | B |\r\n|:--|--:|\r\n| a\\|b | |\r\n|---|---|', ['#A¦B / a|b¦']],
    ['|a|b|\n|-|-|', ['a¦b / -¦-']],
    ['> uno\n>  dos\ntres', ['cita ["uno"," dos"]', 'tres']],
    ['````js\n  - no\n```\n````\nsigue', ['codigo ["  - no","```"]', 'sigue']],
    ['~~~\nsin cerrar\n', ['codigo ["sin cerrar",""]']],
    ['antes\n<!-- a\n b\n--> fuera\ndespués', ['antes', 'después']],
    ['<!-- a --> sigue <!-- b -->', ['<!-- a --> sigue <!-- b -->']],
    ['queda\n<!-- sin fin\nno sale', ['queda']],
  ];
  for (const [texto, esperados] of casos)
    assert.deepEqual(bloquesDe(texto).map(enCorto), esperados, texto);
  assert.deepEqual(bloquesDe(undefined), []);
});
