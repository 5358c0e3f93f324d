/*
 * Matches sentences that ask for something against papers on hold that each name an arrived file,
 * and checks which files come back. Five papers are shared by all the cases; `hallar` sends one
 * sentence at a time and keeps the file name and the number of papers behind it.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import type { Papel } from '../../../cimientos/panel/comun/avance.ts';
import { correoYaParece } from './parece.ts';

test('antes de pedir algo se dice si parece que ya llegó, sin confundirlo con lo que se le parece', () => {
  const espera = (nombre: string, nota: string, archivo: string): Papel => ({
    rubro: '500',
    nombre,
    estado: 'espera',
    nota,
    parece: { archivo, ruta: archivo, de: 'cliente', mas: 0, en_copia: true },
  });
  const papeles = [
    espera('Vehículos', 'Faltan las tarjetas de circulación.', 'Tarjeta camión.pdf'),
    espera('Confirmaciones', 'Falta la confirmación de la cuenta 7788.', 'Cuenta 7788.pdf'),
    espera('Nómina', 'Faltan todas las nóminas de la quincena 13.', 'Nómina quincena 13.xlsx'),
    espera('Pagos', 'Falta el comprobante de pago del ISR.', 'ISR.pdf'),
    espera(
      'Inversiones',
      'Falta el estado de cuenta de la inversión de Banco del Valle, cuenta 4521, de diciembre.',
      'Inversión.pdf',
    ),
  ];
  const hallar = (cosa: string) =>
    correoYaParece([cosa], papeles).map(una => [una.archivo, una.papeles.length]);
  // "camión" and "camioneta" are extra, yet it matches because what the paper lacks is wholly
  // contained in the request.
  assert.deepEqual(hallar('Las tarjetas de circulación del camión y de la camioneta'), [
    ['Tarjeta camión.pdf', 1],
  ]);
  // "cuenta" is shared, but 4521 is not 7788, and the investment paper that has 4521 lacks
  // "confirmación".
  assert.deepEqual(hallar('La confirmación de la cuenta 4521'), []);
  assert.deepEqual(hallar('Las nóminas de la quincena 13, firmadas'), [
    ['Nómina quincena 13.xlsx', 1],
  ]);
  assert.deepEqual(hallar('La nómina de la quincena 12'), []);
  assert.deepEqual(hallar('Los comprobantes de pago del ISR'), [['ISR.pdf', 1]]);
  assert.deepEqual(hallar('La balanza'), []);
  // Only the month differs, which is enough to block both directions of the comparison.
  assert.deepEqual(
    hallar('El estado de cuenta de la inversión de Banco del Valle, cuenta 4521, de noviembre'),
    [],
  );
});
