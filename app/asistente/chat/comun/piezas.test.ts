import assert from 'node:assert/strict';
import { test } from 'node:test';
import { bloquesDe } from './bloques.ts';
import { textoParaCopiar } from './copiar.ts';
import { type InlinePiece, piezas } from './piezas.ts';

const SIGNOS = { codigo: '`', negrita: 'b', cursiva: 'i', tachado: 's', liga: 'a', texto: '' };
const enCorto = (todas: readonly InlinePiece[]): string =>
  todas
    .map(pieza => {
      if (pieza.tipo === 'salto') return '⏎';
      const adentro = 'piezas' in pieza ? enCorto(pieza.piezas) : pieza.texto;
      if (pieza.tipo === 'texto') return adentro;
      return `${SIGNOS[pieza.tipo]}{${adentro}${'destino' in pieza ? `|${pieza.destino}` : ''}}`;
    })
    .join('');

test('las marcas de un renglón', () => {
  const casos: [string, string][] = [
    ['**la `cédula` ~~vieja~~** y *otra cosa*', 'b{la `{cédula} s{vieja}} y i{otra cosa}'],
    ['*con **negrita** dentro*, *a **b', 'i{con b{negrita} dentro}, *a **b'],
    ['2*3*4, Saldo * tipo * cambio, ñ*a*ñ', '2*3*4, Saldo * tipo * cambio, ñ*a*ñ'],
    ['***así*** **a *b* c**, **d *e*** y **2*3**', 'b{i{así}} b{a i{b} c}, b{d i{e}} y b{2*3}'],
    ['\\*no es* \\*cursiva\\* y **IVA\\***; C:\\datos', '*no es* *cursiva* y b{IVA*}; C:\\datos'],
    ['de ****1234 a ****5678, **la ******90**', 'de ****1234 a ****5678, b{la ******90}'],
    ['debe **\\$1,500** y \\$20; a\\_b', 'debe b{$1,500} y $20; a\\_b'],
    ['**sin cerrar y `tampoco, _nada_', '**sin cerrar y `tampoco, _nada_'],
    ['a<br>b<BR />c<!-- nota -->d <b>e</b> <!-- abierto', 'a⏎b⏎cd <b>e</b> <!-- abierto'],
    ['[texto](https://a.mx)', '[texto](https://a.mx)'],
  ];
  for (const [renglon, esperado] of casos) assert.equal(enCorto(piezas(renglon)), esperado);
});

test('las ligas se leen sólo si se piden', () => {
  const casos: [string, string][] = [
    [
      've [la nota](<mis papeles/a b.md>) y **[x](y)**',
      've a{la nota|mis papeles/a b.md} y b{a{x|y}}',
    ],
    ['[a] (b) [](c) [d]() [e](f g) [h](i', '[a] (b) [](c) [d]() [e](f g) [h](i'],
    ['[1] y [dos](2)', '[1] y a{dos|2}'],
    ['([caja](Caja%20(AGENTE).xlsx)), [x](a(b', '(a{caja|Caja%20(AGENTE).xlsx}), [x](a(b'],
  ];
  for (const [renglon, esperado] of casos)
    assert.equal(enCorto(piezas(renglon, { ligas: true })), esperado);
});

test('un mensaje enorme y mal cerrado se lee sin trabarse', () => {
  const LARGO = 200_000;
  const malos = [
    '[',
    '<!--',
    '[a](b',
    '[a](<b',
    '[a](b(c)',
    '**a',
    '**a*b ',
    '*a* ',
    '\\*',
    '`',
    '~~a',
    '*a',
    '|',
    '<br ',
    'a ',
    '\n- a',
    '\n<!--',
  ];
  for (const malo of malos) {
    const texto = malo.repeat(LARGO / malo.length);
    const antes = process.cpuUsage();
    piezas(texto, { ligas: true });
    bloquesDe(texto);
    textoParaCopiar(texto);
    const ms = process.cpuUsage(antes).user / 1000;
    assert.ok(ms < 5000, `${JSON.stringify(malo)}: ${ms} ms`);
  }
});
