/*
 * Drives the click counter with a hand-made clock, so that its time limits are checked to the
 * millisecond without waiting. Each case is a list of timed steps that alPicar plays against a
 * fresh counter, returning the controls it asked about. The fake timer holds one pending callback,
 * which is enough because the counter keeps at most one. The last test covers the wording of the
 * report instead: the button must survive the cut in length.
 */
import assert from 'node:assert/strict';
import test from 'node:test';
import { LARGO_DE_PANTALLA } from '../../comun/reporte.ts';
import { crear, ESPERA, VENTANA } from './contador.ts';
import { pantalla } from './textos.ts';

type Paso = [ms: number, que: string];

/** Corre los pasos en su momento y contesta por quién se preguntó; «algo» es un cambio en la página. */
function alPicar(...pasos: Paso[]): string[] {
  let ahora = 0;
  let campos = '';
  let armado = false;
  let reloj: { cuando: number; f: () => void } | null = null;
  const preguntas: string[] = [];
  const contador = crear<string>({
    preguntar: control => preguntas.push(control),
    firma: () => campos,
    alArmar() {
      armado = true;
    },
    alDesarmar() {
      armado = false;
    },
    ahora: () => ahora,
    programar(f, ms) {
      reloj = { cuando: ahora + ms, f };
      return reloj;
    },
    cancelar() {
      reloj = null;
    },
  });
  // Moves the clock to t, first firing the timer if it is due by then. The callback sees its own
  // due time as now, and the slot is emptied before it runs.
  const hasta = (t: number) => {
    if (reloj && reloj.cuando <= t) {
      const { cuando, f } = reloj;
      [ahora, reloj] = [cuando, null];
      f();
    }
    ahora = t;
  };
  for (const [ms, que] of pasos) {
    hasta(ms);
    if (que === 'algo') contador.cambio();
    else if (que === 'campo') campos += 'x';
    else contador.clic(que);
  }
  // Gives the last step its full wait: three clicks ending at 1000 leave the timer due at 2200,
  // which is exactly where this stops.
  hasta(ahora + ESPERA);
  // A series of two clicks has no timer and stays open, so there the check is skipped.
  if (contador.de === null) assert.equal(armado, false, 'sin serie no se vigila nada');
  return preguntas;
}

test('sólo tres clics en lo mismo, sin que nada cambie, dicen que no funcionó', () => {
  const tres: Paso[] = [
    [0, 'a'],
    [500, 'a'],
    [1000, 'a'],
  ];
  // In the last case the third click, at 5500, sets the timer for 6700, but the click at 6200 is
  // past the 6000 window: it cancels that timer and starts again at one.
  const casos: [porque: string, pasos: Paso[], preguntas: string[]][] = [
    ['tres', tres, ['a']],
    ['más de tres se preguntan una vez', [...tres, [1100, 'a'], [1200, 'a']], ['a']],
    ['dos', tres.slice(1), []],
    [
      'dos y otro en otro lado',
      [
        [0, 'a'],
        [100, 'a'],
        [200, 'b'],
        [300, 'a'],
      ],
      [],
    ],
    [
      'respondió entre uno y otro',
      [
        [0, 'a'],
        [100, 'a'],
        [150, 'algo'],
        [200, 'a'],
      ],
      [],
    ],
    ['respondió tarde', [...tres, [1000 + ESPERA - 1, 'algo']], []],
    ['cambió un campo, y no la página', [...tres, [1001, 'campo']], []],
    [
      'justo a tiempo',
      [
        [0, 'a'],
        [3000, 'a'],
        [VENTANA, 'a'],
      ],
      ['a'],
    ],
    [
      'despacio',
      [
        [0, 'a'],
        [3000, 'a'],
        [VENTANA + 1, 'a'],
      ],
      [],
    ],
    [
      'sigue picando y ya es otra serie',
      [
        [0, 'a'],
        [1000, 'a'],
        [5500, 'a'],
        [6200, 'a'],
      ],
      [],
    ],
  ];
  for (const [porque, pasos, preguntas] of casos)
    assert.deepEqual(alPicar(...pasos), preguntas, porque);
});

test('con todo abierto en el panel, el reporte todavía dice qué botón fue', () => {
  // The repeated part alone is 450 characters, so the list of sections has to be shortened for the
  // ending to fit.
  const abiertas = `Panel de la auditoría › secciones abiertas: ${'lista-revisar, '.repeat(30)}`;
  const dicho = pantalla(abiertas, { nombre: null, id: 'ver-todo', dentro: 'visor' });
  assert.match(dicho.slice(0, LARGO_DE_PANTALLA), / › botón ver-todo › dentro de visor$/);
});
