// Una cifra vale lo mismo en todos los lugares que leen documentos; el que a propósito no la toma está dicho aquí.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { python } from '../../de-prueba.ts';

const GUION = `
import json, sys
from cimientos.formato.cifra import parece
from cimientos.formato.importes import como_numero
from distancia.conteos.cifras import de_celda
from equipo.comparacion.valores import cifra_de
from expediente.campos import en_numero
from fuentes.polizas.libro import importe
numero = lambda dicho: dicho if isinstance(dicho, int | float) else None
en_pesos = lambda dicho: None if dicho is None else dicho / 100
lugares = {
    "equipo": cifra_de,
    "papel": lambda x: numero(como_numero(x, True)),
    "registro": lambda x: numero(en_numero(x)),
    "conteo": lambda x: None if (v := de_celda(x)) is None else float(v),
    "pólizas": lambda x: en_pesos(importe(x)),
}
casos = json.load(sys.stdin)
print(json.dumps([{**{cual: lee(x) for cual, lee in lugares.items()}, "parece": parece(x)} for x in casos]))
`;

const LUGARES = ['equipo', 'papel', 'registro', 'conteo', 'pólizas'] as const;
type Lugar = (typeof LUGARES)[number];
/** Lo que vale, o lo que vale sólo para algunos. */
type Caso = [escrita: string, vale: number | null, menos?: Partial<Record<Lugar, number | null>>];

/** En un papel o un registro, al volverla un número se perdería lo que lleva además. */
const COMO_VIENE = { papel: null, registro: null };
const NO_SON_PESOS = { ...COMO_VIENE, conteo: null, pólizas: null };
const CASOS: Caso[] = [
  ['$1,234.50', 1234.5],
  ["$ 5'000,000.00", 5_000_000],
  ['5´000,000.00', 5_000_000],
  ['1 234 567.89', 1_234_567.89],
  ['1.234.567,89', 1_234_567.89],
  ...[
    '(1,234.50)',
    '$(1,234.50)',
    '1,234.50-',
    '−1,234.50',
    '–1,234.50',
    '‑1,234.50',
    '- 1,234.50',
  ].map((una): Caso => [una, -1234.5]),
  ['1,234.50- MXN', -1234.5],
  ['MXN 1,234.50', 1234.5],
  ['USD 1,234.50', 1234.5, NO_SON_PESOS],
  ['$1,234.50 dlls', 1234.5, NO_SON_PESOS],
  ['1,234.50 CR', 1234.5, COMO_VIENE],
  ['1,234.50*', 1234.5, COMO_VIENE],
  ['(4,250) (1)', -4250, COMO_VIENE],
  ['4,250 1/', 4250, COMO_VIENE],
  // La calculadora de Windows y las páginas les ponen letras que no se ven.
  ['\u{202D}1,234.50\u{202C}', 1234.5],
  ['1,\u{200B}234.50', 1234.5],
  // Sin centavos, y no en negativo.
  ['$1,250.-', 1250],
  ['$1,250,000.00 pesos M.N.', 1_250_000],
  ['1,250.00 M/N', 1250],
  ['4,250,000¹', 4_250_000, COMO_VIENE],
  ['850⁽²⁾', 850, COMO_VIENE],
  ['16%', 0.16, NO_SON_PESOS],
  // Un guion solo es un cero; en un papel es lo que alguien quiso escribir.
  ['–', 0, COMO_VIENE],
  ['$ -', 0, COMO_VIENE],
  // Donde sólo hay cargos y abonos no puede ser otra cosa.
  ['950,00', null, { pólizas: 950 }],
  // Entre puros importes, pueden ser doce mil quinientos.
  ['12.500', 12.5, { pólizas: null }],
  ...[
    [
      '2026 2025',
      '30 d',
      '1102 (1)',
      '4 1/2',
      '8.5 h',
      '1.1 Caja',
      'Nota 3.1',
      '12.5 kg',
      '31.12.2026',
      '105.010.000',
      'N/A',
    ],
    ['1,23,456.00', '6, 704,203.04', '1,234.5 mil', '4.2 millones', '1.5E+06', '1,234.50)'],
  ]
    .flat()
    .map((una): Caso => [una, null]),
];
/** Son importes para quien los ve: donde va uno, se dice que no se entendió. */
const PARECEN = [
  '950,00',
  '1,23,456.00',
  '6, 704,203.04',
  '1,234.5 mil',
  '4.2 millones',
  '1.5E+06',
  '1,234.50)',
];

test('una cifra vale lo mismo en todos los lugares que la leen, y la que no se entiende nunca es otra', () => {
  const { codigo, salida } = python(['-c', GUION], { entrada: CASOS.map(([una]) => una) });
  assert.equal(codigo, 0, salida);
  const halladas: (Record<Lugar, number | null> & { parece: boolean })[] = JSON.parse(salida);
  for (const [n, [escrita, vale, menos]] of CASOS.entries()) {
    const esperado = { ...Object.fromEntries(LUGARES.map(uno => [uno, vale])), ...menos };
    assert.deepEqual(halladas[n], { ...esperado, parece: PARECEN.includes(escrita) }, escrita);
  }
});
