/*
 * Checks the four texts of a scheduled request together: its line in the panel, the mark under its
 * bubble, the note for the assistant and the visible message. Each request is built by
 * programadoDe and paraElPanel from raw fields, so the wording is tested on the same shape the
 * registry produces. Rows cover requests tied to an hour, to another paper, and sent from a
 * teammate's computer.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { detalleProgramado, marcaProgramado, mensajeProgramado } from './palabras.ts';
import { paraElPanel, programadoDe } from './registro.ts';

/**
 * Noon on 9 October 2026 in local time, so the hours expected below do not change with the
 * machine's time zone.
 */
const T = new Date(2026, 9, 9, 12).getTime();
/**
 * cuando is in seconds, while T and the other clocks are in milliseconds.
 */
const A_LAS_DOS = T / 1000 + 2 * 3600;
const MANANA = T + 24 * 3_600_000;
/**
 * estado is that of the paper the request depends on, and t is the moment at which the panel view
 * is made.
 */
const pedido = (leido: object, estado: 'corre' | 'termino' | 'detuvo' | null = null, t = T) =>
  paraElPanel(
    programadoDe({ id: 'p', trabajo: '/a', que: 'Hacer caja', pedido: 'Haz.', ...leido })!,
    estado,
    t,
  );

test('cada pedido programado dice cuándo sale, de quién es y qué recibe el asistente', () => {
  const tras = { tras: 'c', tras_papel: 'Bancos' };
  const deHora = { cuando: A_LAS_DOS, motivo: 'se renueva tu límite' };
  const equipo = {
    cuando: 1,
    de: 'distancia',
    desde: 'equipo',
    quien: 'Ana',
    motivo: 'lo aprobó ya',
  };
  const YA = 'Lo pide Varemo solo, de lo que programaste: si ya lo hiciste, no lo repitas.';
  // The texts come in the order detail, mark, note, visible. sale is the moment of sending and
  // defaults to T; the row sent at MANANA is 22 hours late, so it says the hour has passed.
  const casos: [ReturnType<typeof pedido>, ya: boolean, string[], sale?: number][] = [
    [
      pedido(deHora),
      true,
      [
        'Hoy a las 2:00 p. m. · se renueva tu límite · lo dejó el asistente',
        'Lo pediste antes de su hora',
        `La persona pidió hacerlo ya, antes de la hora que dejaste (2:00 p. m.). ${YA}`,
        'Hacer caja.',
      ],
    ],
    [
      pedido(deHora, null, T + 3 * 3_600_000),
      false,
      [
        'Ya es la hora: se le pide al asistente en cuanto pueda · se renueva tu límite · lo dejó el asistente',
        'Lo pidió Varemo solo, a la hora que dejó el asistente',
        `Es la hora que dejaste programada (2:00 p. m.): se renueva tu límite. ${YA}`,
        'Hacer caja, a la hora que dejó el asistente (2:00 p. m.).',
      ],
    ],
    // La compu estaba apagada a esa hora.
    [
      pedido({ cuando: A_LAS_DOS }, null, MANANA),
      false,
      [
        'Ya es la hora: se le pide al asistente en cuanto pueda · lo dejó el asistente',
        'Lo pidió Varemo solo, después de la hora que dejó el asistente',
        `Ya pasó la hora que dejaste programada (el 9 de octubre a las 2:00 p. m.). ${YA}`,
        'Hacer caja, después de la hora que dejó el asistente (el 9 de octubre a las 2:00 p. m.).',
      ],
      MANANA,
    ],
    [
      pedido(tras, 'termino'),
      false,
      [
        'Ya terminó “Bancos”: se le pide al asistente en cuanto pueda · lo dejó el asistente',
        'Lo pidió Varemo solo, al terminar “Bancos”',
        `Ya terminó “Bancos”, de lo que dependía. ${YA}`,
        'Hacer caja, al terminar “Bancos”.',
      ],
    ],
    [
      pedido(tras, 'detuvo'),
      true,
      [
        '“Bancos” se detuvo y no terminó: ya no se pide solo · lo dejó el asistente',
        'Lo pediste aunque su papel no terminó',
        `“Bancos”, de lo que dependía, no terminó, y la persona pidió hacerlo ya. ${YA}`,
        'Hacer caja.',
      ],
    ],
    [
      pedido(equipo),
      false,
      [
        'Ya es la hora: se le pide al asistente en cuanto pueda · lo aprobó ya · lo aprobó Ana',
        'Lo aprobó Ana, desde su compu',
        'Lo aprobó Ana, de tu equipo en esta auditoría, desde su compu; lo pide Varemo solo: si ya lo hiciste, no lo repitas.',
        'Hacer caja, desde su compu.',
      ],
    ],
  ];
  for (const [uno, ya, dice, sale = T] of casos) {
    const { texto, visible } = mensajeProgramado(uno, ya, sale)!;
    // Strips the request and the brackets around the note. If that frame changed, nothing would be
    // replaced and the comparison would fail.
    const nota = texto.replace(/^Haz\.\n\n\[(.*)\]$/s, '$1');
    assert.deepEqual(
      [detalleProgramado(uno, T), marcaProgramado(uno, ya, sale), nota, visible],
      dice,
    );
  }
  assert.equal(mensajeProgramado(pedido({ cuando: 1, pedido: '' })), null);
});
