/*
 * Checks the file name proposed to the person, by catching what crearGuardar hands to the save
 * dialog for audits with and without a readable registration.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { crearGuardar, enWord } from './guardar.ts';

test('lo que se guarda de una auditoría dice de qué empresa y año es: la misma carta de otro cliente no se llama igual', async () => {
  let propuesto = '';
  const guardar = crearGuardar({
    sistema: { casa: '/casa' },
    escritorio: {
      async elegirDondeGuardar({ nombre }: { nombre: string }) {
        propuesto = nombre;
        // Null counts as cancelled, so guardar returns before it needs enEsta, which these pieces
        // lack.
        return null;
      },
    },
    registro: {
      leerAlta: async (trabajo: string) =>
        trabajo === '/a' ? { empresa: 'Añil, S.A.', ejercicios: { 2026: {} } } : null,
    },
  } as unknown as Parameters<typeof crearGuardar>[0]);
  // Months count from zero: this is 5 March, written 5-3-2027.
  const dia = new Date(2027, 2, 5);
  // Company and year go before the date and extension, unless the name already holds the company.
  // Straight quotes are dropped, curly ones stay, and «S.A..pdf» loses one dot.
  const casos = [
    [
      '/a',
      enWord('Carta al abogado (L1)', dia),
      'Carta al abogado (L1) - Añil, S.A., 2026 (5-3-2027).docx',
    ],
    ['/a', 'Memo.docx', 'Memo - Añil, S.A., 2026.docx'],
    ['/a', 'Legajo 2026 de Añil, S.A..pdf', 'Legajo 2026 de Añil, S.A.pdf'],
    ['/b', 'Legajo de “Ñ” & "El Añil", S.A..pdf', 'Legajo de “Ñ” & El Añil, S.A.pdf'],
    // No se pudo leer de quién es.
    ['/b', enWord('El año cubierto', dia), 'El año cubierto (5-3-2027).docx'],
  ] as const;
  for (const [trabajo, nombre, queda] of casos) {
    await guardar({ trabajo }, { titulo: '', nombre, programa: '', args: () => [] });
    assert.equal(propuesto, queda);
  }
});
