import assert from 'node:assert/strict';
import { test } from 'node:test';
import { paraCopiar, renglonesParaCopiar } from './copiar.ts';
import { conTituloSinRaya, tituloSinRaya } from './titulos.ts';

/** El HTML sin sus estilos: qué elementos lleva y con qué texto. */
const forma = (html: string) => html.replace(/ style="[^"]*"/g, '');

const MENSAJE = `## Bancos
Estado: **casi** listo
ve \`Bancos.xlsx\`


| Cuenta | Saldo |
|---|--:|
| A\\|B | 1,000<br>MXN |
---
3. Confirmar
   - con <b>Ana</b> & Co
4. Fecha: hoy

> dicho
\`\`\`
  si a < b
\`\`\``;

test('una respuesta se copia en texto para cualquier caja y con formato para Word y Excel', () => {
  const { texto, html } = paraCopiar(MENSAJE);
  assert.equal(
    texto,
    [
      'Bancos',
      'Estado: casi listo',
      've Bancos.xlsx',
      '',
      'Cuenta\tSaldo',
      'A|B\t1,000 MXN',
      '',
      '3. Confirmar',
      '   • con <b>Ana</b> & Co',
      '4. Fecha: hoy',
      '',
      'dicho',
      '  si a < b',
    ].join('\n'),
  );
  assert.equal(
    forma(html),
    '<div><p><b>Bancos</b></p><p><b>Estado:</b> <b>casi</b> listo<br>ve Bancos.xlsx</p>' +
      '<table><tr><th>Cuenta</th><th>Saldo</th></tr><tr><td>A|B</td><td>1,000<br>MXN</td></tr></table><hr>' +
      '<ol start="3"><li>Confirmar<ul><li>con &lt;b&gt;Ana&lt;/b&gt; &amp; Co</li></ul></li>' +
      '<li><b>Fecha:</b> hoy</li></ol><blockquote>dicho</blockquote><pre>  si a &lt; b</pre></div>',
  );
  assert.match(html, /<td style="font-family: Calibri[^"]*border: 1px solid #bfbfbf/);
  assert.match(html, /1,000<br style="mso-data-placement: same-cell">MXN/);
  assert.deepEqual(paraCopiar(' \n'), { texto: '', html: '' });
});

test('una lista se copia con los números que se escribieron', () => {
  const { texto, html } = paraCopiar('3. a\n7. b\n   2. x\n8. c');
  assert.equal(texto, '3. a\n7. b\n   2. x\n8. c');
  assert.equal(
    forma(html),
    '<div><ol start="3"><li>a</li><li value="7">b<ol start="2"><li>x</li></ol></li><li>c</li></ol></div>',
  );
});

test('una celda llega a Excel con lo que dice', () => {
  const comoSon = [
    '012180001234567897',
    '000123',
    '0012.50',
    '12E5',
    '2105-01',
    '5010-02-03',
    '10-01-01',
    '3/4',
    '=SUMA(A1)',
    '@x',
    '- sin fecha',
    '+52 55 1234 5678',
  ];
  const conCeros = ['601.10', '0.50', '1102.010'];
  const cifras = ['0', '601.84', '-1,234.50', '-$500', '+5 %', '123456789012345', 'BBVA'];
  const fechas = ['2025-12-31', '31-12-2025', '31/12/2025'];
  const { html } = paraCopiar(
    [...comoSon, ...conCeros, ...cifras, ...fechas].map(celda => `| ${celda} |`).join('\n'),
  );
  const conFormato = [
    ...html.matchAll(/<td sdnum="1033;0;([^"]*)" [^>]*; mso-number-format:'([^']*)'">([^<]*)</g),
  ].map(([, ...partes]) => partes.join(' '));
  assert.deepEqual(conFormato, [
    ...comoSon.map(celda => String.raw`@ \@ ${celda}`),
    String.raw`0.00 0\.00 601.10`,
    String.raw`0.00 0\.00 0.50`,
    String.raw`0.000 0\.000 1102.010`,
  ]);
});

test('una liga se copia como se escribió, y en una nota lleva a su dirección si es de la web', () => {
  const ligas = '[acta](a.md), [SAT](https://sat.mx/?a="1"&b) y [mal](javascript:alert(1))';
  assert.equal(paraCopiar(ligas).texto, ligas);
  const { texto, html } = paraCopiar(ligas, { ligas: true });
  assert.equal(texto, 'acta, SAT (https://sat.mx/?a="1"&b) y mal');
  assert.equal(
    forma(html),
    '<div><p>acta, <a href="https://sat.mx/?a=&quot;1&quot;&amp;b">SAT</a> y mal</p></div>',
  );
});

test('una tarjeta se copia con sus negritas', () => {
  const { texto, html } = renglonesParaCopiar([
    [{ texto: '¿A & B?', negrita: true }],
    [{ texto: 'Sí', negrita: false }],
  ]);
  assert.equal(texto, '¿A & B?\nSí');
  assert.equal(forma(html), '<div><p><b>¿A &amp; B?</b><br>Sí</p></div>');
  assert.equal(renglonesParaCopiar([]).html, '');
});

test('el título de una nota se lee sin rayas', () => {
  const casos: [string, string][] = [
    ['Corrida — Bancos – 2025 — final', 'Corrida: Bancos, 2025, final'],
    ['— Bancos —', 'Bancos'],
    ['Pre-cierre', 'Pre-cierre'],
  ];
  for (const [titulo, esperado] of casos) assert.equal(tituloSinRaya(titulo), esperado);
  assert.equal(conTituloSinRaya('a — b\n# C — D\n# E — F'), 'a — b\n# C: D\n# E — F');
});
