import assert from 'node:assert/strict';
import test from 'node:test';
import {
  conLetra,
  nombreCorto,
  porVerificar,
  razonPorVerificar,
  separar,
  sinParentesis,
} from './citas.ts';

test('el signo de párrafo se lee en letra', () => {
  const casos = [
    ['NIA 330 ¶18 y 20', 'NIA 330, párrafos 18 y 20'],
    ['NIA 330 ¶¶ A12-A14, 6.1', 'NIA 330, párrafos A12-A14, 6.1'],
    ['según ¶18, 3 días', 'según párrafo 18, 3 días'],
    ['NIA 530 ¶5, 25 partidas', 'NIA 530, párrafo 5, 25 partidas'],
    [
      'NIA 505 ¶7 y 12 cartas; ¶8, 1,200 pesos',
      'NIA 505, párrafo 7 y 12 cartas; párrafo 8, 1,200 pesos',
    ],
    ['NIA 450 ¶5, 6 y A2 piden', 'NIA 450, párrafos 5, 6 y A2 piden'],
    ['El párrafo ¶18 y los párrafos ¶¶20-22', 'El párrafo 18 y los párrafos 20-22'],
    ['¶4 de la norma\n  ¶5', 'Párrafo 4 de la norma\n  Párrafo 5'],
    ['(Revisada)¶16', '(Revisada), párrafo 16'],
    ['el ¶ anterior', 'el párrafo anterior'],
  ] as const;
  for (const [escrita, leida] of casos) assert.equal(conLetra(escrita), leida);
});

test('una norma revisada pierde su paréntesis', () => {
  const casos = [
    ['NIA 570 (Revisada)', 'NIA 570 Revisada'],
    ['las NIAs 315, 330 y 570 (Revised 2019)', 'las NIAs 315, 330 y 570 Revisada 2019'],
    [
      'La NIA 315 (Revisada 2019) con la 570 (Revisada) piden lo mismo que la NIA 540 (Revisada)',
      'La NIA 315 Revisada 2019 con la 570 Revisada piden lo mismo que la NIA 540 Revisada',
    ],
    ['La cédula 570 (Revisada)', 'La cédula 570 (Revisada)'],
  ] as const;
  for (const [escrita, leida] of casos) assert.equal(sinParentesis(escrita), leida);
});

test('se marca una vez cada cita que nadie podría comprobar', () => {
  const casos: [string, string, string[]][] = [
    ['Las NIA 500 y 505.', 'Las NIA 500 y 505 (por verificar).', ['NIA 500 y 505']],
    [
      'NIA 500, párrafo 6, y NIA 505, párrafo 7, aplican',
      'NIA 500, párrafo 6, y NIA 505, párrafo 7 (por verificar), aplican',
      ['NIA 500, párrafo 6, y NIA 505, párrafo 7'],
    ],
    [
      'La NIA 240, párrafo 33(a)(i), lo pide',
      'La NIA 240, párrafo 33(a)(i) (por verificar), lo pide',
      ['NIA 240, párrafo 33(a)(i)'],
    ],
    [
      'Las NIA 700 a 706; la NIA 505 a 120 clientes',
      'Las NIA 700 a 706 (por verificar); la NIA 505 (por verificar) a 120 clientes',
      ['NIA 700 a 706', 'NIA 505'],
    ],
    ['(NIA 505 ¶7)', '(NIA 505, párrafo 7, por verificar)', ['NIA 505, párrafo 7']],
    [
      'La **NIA 330** ¶18 y la NIA 505 (párrafos 7 y 8) lo piden',
      'La **NIA 330** párrafo 18 (por verificar) y la NIA 505 (párrafos 7 y 8, por verificar) lo piden',
      ['NIA 330 párrafo 18', 'NIA 505 (párrafos 7 y 8'],
    ],
    [
      'La NIA 530 ¶5 y ¶6 y la NIA 505, párrafo 7, y la carta',
      'La NIA 530, párrafo 5 y párrafo 6 (por verificar) y la NIA 505, párrafo 7 (por verificar), y la carta',
      ['NIA 530, párrafo 5 y párrafo 6', 'NIA 505, párrafo 7'],
    ],
    [
      'Se cuenta la caja (NIA 500: la inspección; NIA 501)',
      'Se cuenta la caja (NIA 500, por verificar: la inspección; NIA 501, por verificar)',
      ['NIA 500', 'NIA 501'],
    ],
    [
      'La NIA 450, inciso a, y la NIA 530, incisos a) y b), o sea lo que quedó',
      'La NIA 450, inciso a (por verificar), y la NIA 530, incisos a) y b) (por verificar), o sea lo que quedó',
      ['NIA 450, inciso a', 'NIA 530, incisos a) y b'],
    ],
    [
      'Según “Cuestionario NIA 240.xlsx” y `02/NIA 570 (Revisada).docx`',
      'Según “Cuestionario NIA 240.xlsx” y `02/NIA 570 (Revisada).docx`',
      [],
    ],
    [
      'Aplica la NIA 505, inciso a) completo',
      'Aplica la NIA 505, inciso a) (por verificar) completo',
      ['NIA 505, inciso a'],
    ],
    [
      'Por la NIA 240, párrafo 32 a); sigue',
      'Por la NIA 240, párrafo 32 a) (por verificar); sigue',
      ['NIA 240, párrafo 32 a'],
    ],
    [
      'Por la NIA 505, 250,000 pesos, y por la NIA 530, párrafo 5, 120 cartas',
      'Por la NIA 505 (por verificar), 250,000 pesos, y por la NIA 530, párrafo 5 (por verificar), 120 cartas',
      ['NIA 505', 'NIA 530, párrafo 5'],
    ],
    [
      'Las NIAs 500 y 505 nos piden evidencia',
      'Las NIAs 500 y 505 (por verificar) nos piden evidencia',
      ['NIAs 500 y 505'],
    ],
    ['NIA 505 (por verificar)', 'NIA 505 (por verificar)', ['NIA 505']],
    ['Por verificar: la NIA 505', 'Por verificar: la NIA 505', ['NIA 505']],
    [
      'La NIF C-3 y el artículo de la LISR, artículo 27, fracción III',
      'La NIF C-3 y el artículo de la LISR, artículo 27, fracción III',
      [],
    ],
    [
      'LISR, artículo 27, fracción III (por verificar)',
      'LISR, artículo 27, fracción III (por verificar)',
      ['LISR, artículo 27, fracción III'],
    ],
  ];
  for (const [escrito, texto, citas] of casos)
    assert.deepEqual(porVerificar(escrito, { nia: true }), { texto, citas });
  assert.equal(
    porVerificar('Las NIF C-3 y C-16', { nif: true }).texto,
    'Las NIF C-3 y C-16 (por verificar)',
  );
  assert.deepEqual(porVerificar('NIA 505 ¶7'), { texto: 'NIA 505, párrafo 7', citas: [] });
  assert.deepEqual(porVerificar(undefined), { texto: '', citas: [] });
});

test('cada cita tiene su nombre corto y sus normas', () => {
  assert.deepEqual(
    ['NIA 505, párrafo 7', 'NIF C-3', 'LISR, artículo 27', 'CFF', 'otra'].map(nombreCorto),
    ['la NIA 505', 'la NIF C-3', 'la LISR', 'el CFF', 'la norma'],
  );
  assert.deepEqual(separar('NIA 500, 505 y 530'), ['NIA 500', 'NIA 505', 'NIA 530']);
  assert.deepEqual(separar('NIA 315 Revisada 2019 y 505'), ['NIA 315 Revisada 2019', 'NIA 505']);
  assert.deepEqual(separar('NIAs 500 y 505'), ['NIA 500', 'NIA 505']);
  assert.deepEqual(separar('NIA 700 a 706'), ['NIA 700', 'NIA 706']);
  assert.deepEqual(separar('NIF C-3 y C-16, párrafo 4'), ['NIF C-3', 'NIF C-16']);
  assert.deepEqual(separar('NIF C-3, párrafo 4'), ['NIF C-3, párrafo 4']);
  assert.deepEqual(separar('NIA 230, párrafo 8; NIF C-1 y LISR, artículo 27'), [
    'NIA 230, párrafo 8',
    'NIF C-1',
    'LISR, artículo 27',
  ]);
  assert.equal(razonPorVerificar('falta el libro. . '), 'Por verificar: falta el libro.');
});
