/*
 * Pins down how `separar` rewords the rows the app adds: `resumen` holds every row in plain words,
 * and `tecnico` repeats the original of those whose wording changed. The first test sends four
 * rows through together. The second covers values that stay as they are, the default empty list,
 * and singular or plural and time wordings one row at a time.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import type { Fila } from './registros.ts';
import { PANTALLA, SISTEMA, separar, ULTIMO } from './reporte.ts';

test('lo que agrega la aplicación se lee en palabras, y lo que cambió queda como sale', () => {
  const filas: Fila[] = [
    [
      PANTALLA,
      'Panel de la auditoría › hoja cuenta y nota › secciones abiertas: revisar, notas › con el asistente a la vista',
    ],
    ['Qué hacía la app', 'el asistente estaba libre (hoy)'],
    [SISTEMA, 'macOS 15.2 (arm64) · Chrome 130 · 16 GB'],
    [ULTIMO, '9:05:10 abrió la auditoría\n  sigue\n\n13:02:59 falló'],
  ];
  // Blank lines are dropped before counting, so the last row gives 3 steps though two of its lines
  // start with a time. `Qué hacía la app` has no converter and stays out of `tecnico`.
  assert.deepEqual(separar(filas), {
    resumen: [
      [
        PANTALLA,
        'Panel de la auditoría › con una hoja abierta › 2 secciones abiertas › con el asistente a la vista',
      ],
      ['Qué hacía la app', 'el asistente estaba libre (hoy)'],
      [SISTEMA, 'macOS 15.2 · 16 GB'],
      [ULTIMO, '3 pasos de la app, de las 9:05 a. m. a la 1:02 p. m.'],
    ],
    tecnico: [
      `${PANTALLA}: ${filas[0]![1]}`,
      `${SISTEMA}: ${filas[2]![1]}`,
      `${ULTIMO}:\n${filas[3]![1]}`,
    ].join('\n\n'),
  });
});

test('lo que ya se entiende queda igual y no se repite', () => {
  const filas: Fila[] = [
    [PANTALLA, 'Preparando tu compu'],
    [SISTEMA, 'Windows 11 · 8 GB'],
    [ULTIMO, 'nada todavía'],
  ];
  assert.deepEqual(separar(filas), { resumen: filas, tecnico: '' });
  assert.deepEqual(separar(), { resumen: [], tecnico: '' });
  const deUno = (rotulo: string, valor: string) => separar([[rotulo, valor]]).resumen[0]![1];
  assert.equal(
    deUno(PANTALLA, 'Bienvenida › secciones abiertas: x'),
    'Bienvenida › una sección abierta',
  );
  assert.equal(deUno(SISTEMA, 'Windows 10.0.26100 (x64) · Edge 141 · 16 GB'), 'Windows 11 · 16 GB');
  assert.equal(deUno(ULTIMO, '0:05:01 abrió'), '1 paso de la app, a las 12:05 a. m.');
  // Both lines carry 12:30, so start and end match and one time is said instead of a range.
  assert.equal(deUno(ULTIMO, '12:30 a\n12:30 b'), '2 pasos de la app, a las 12:30 p. m.');
});
