import assert from 'node:assert/strict';
import { test } from 'node:test';
import { leerUso } from '../../../asistente/sesiones/comun/uso.ts';
import { limitesDelEvento } from './lectura.ts';
import { fechaRenueva, mismaRenovacion, renuevaEnEspanol, textoRenueva } from './renovacion.ts';

const AHORA = new Date(2026, 9, 4, 12).getTime();
const EL_SIETE = new Date(2026, 9, 7, 18).getTime();
const evento = (unifiedWindows: unknown) => ({
  type: 'rate_limit_event',
  rate_limit_info: { unifiedWindows },
});

test('el límite se lee del evento y del texto; sin la semana no dice nada', () => {
  const semana = { pct: 81.5, renueva: 'Oct 7 at 6pm', hasta: EL_SIETE };
  const seven_day = { utilization: 0.8149, resetsAt: EL_SIETE / 1000 };
  const cinco = { pct: 7, renueva: null, hasta: null };
  const texto = (...renglones: string[]) => ({ type: 'uso_texto', texto: renglones.join('\n') });
  const casos: [Parameters<typeof limitesDelEvento>[0], ReturnType<typeof limitesDelEvento>][] = [
    [evento({ seven_day, five_hour: { utilization: 0.07 } }), { semana, cinco }],
    [evento({ seven_day, five_hour: { utilization: null } }), { semana, cinco: null }],
    [evento({ five_hour: { utilization: 0.07 } }), null],
    [{ type: 'rate_limit_event' }, null],
    [
      texto(
        'Current session: 7% used',
        'CURRENT WEEK (all models): 81.5 % used · resets Oct 7 at 6pm (America/Mexico_City)',
        'Current week (Opus): 99% used',
      ),
      { semana, cinco },
    ],
    [texto('Current session: 7% used · resets Oct 4 at 2pm'), null],
    ...(
      [
        ['2:40pm (UTC)', 'Oct 4 at 2:40pm', new Date(2026, 9, 4, 14, 40)],
        ['1am', 'Oct 5 at 1am', new Date(2026, 9, 5, 1)],
        ['11:30am', 'Oct 4 at 11:30am', new Date(2026, 9, 4, 11, 30)],
        ['Oct 4, 2pm (UTC)', 'Oct 4, 2pm', new Date(2026, 9, 4, 14)],
        ['14:00', '14:00', null],
      ] as const
    ).map(([dice, renueva, hasta]): (typeof casos)[number] => [
      texto(
        `Current session: 7% used · resets ${dice}`,
        'Current week (all models): 81.5% used · resets Oct 7 at 6pm',
      ),
      { semana, cinco: { pct: 7, renueva, hasta: hasta?.getTime() ?? null } },
    ]),
  ];
  for (const [ev, leido] of casos)
    assert.deepEqual(limitesDelEvento(ev, AHORA), leido, JSON.stringify(ev));
  // Pasada la medianoche, la que apenas acabó es de ayer.
  const alFilo = texto('Current week (all models): 90% used · resets 11:59pm');
  assert.equal(
    limitesDelEvento(alFilo, new Date(2027, 0, 1, 0, 10).getTime())?.semana.hasta,
    new Date(2026, 11, 31, 23, 59).getTime(),
  );
  // Algunas cuentas dicen una sola ventana: de la otra sigue valiendo lo que se sabía.
  const antes = { semana, cinco };
  const solas: [object, ReturnType<typeof limitesDelEvento>][] = [
    [
      { rateLimitType: 'five_hour', utilization: 0.5 },
      { semana, cinco: { ...cinco, pct: 50 } },
    ],
    [
      { rateLimitType: 'five_hour', status: 'rejected' },
      { semana, cinco: { ...cinco, pct: 100 } },
    ],
    [
      { rateLimitType: 'seven_day', status: 'rejected', resetsAt: EL_SIETE / 1000 },
      { semana: { ...semana, pct: 100 }, cinco },
    ],
    [{ rateLimitType: 'seven_day_opus', status: 'rejected' }, null],
    [{ status: 'allowed' }, null],
  ];
  const soloSemana = texto('Current week (all models): 81.5% used · resets Oct 7 at 6pm');
  assert.deepEqual(limitesDelEvento(soloSemana, AHORA, antes), { semana, cinco });
  const unaSola = { rateLimitType: 'seven_day', utilization: 0.5 };
  for (const ev of [soloSemana, { type: 'rate_limit_event', rate_limit_info: unaSola }]) {
    const nunca = limitesDelEvento(ev, AHORA);
    assert.ok(nunca?.cinco, 'recién conectada, no se sabe si el plan la trae');
    assert.equal(limitesDelEvento(evento({ seven_day }), AHORA, nunca)?.cinco, null);
  }
  // La cuenta que se verifica en Ultra deja de traer la de cinco horas: la que tenía acaba y ya no hay otra.
  const enCinco = (hasta: number) => ({ semana, cinco: { ...cinco, hasta } });
  for (const [hasta, trae] of [
    [AHORA + 1, true],
    [AHORA, false],
  ] as const) {
    const leido = limitesDelEvento(evento({ seven_day }), AHORA, enCinco(hasta));
    assert.equal(leido?.cinco !== null, trae);
    assert.ok(limitesDelEvento(soloSemana, AHORA, enCinco(hasta))?.cinco);
  }
  for (const [info, leido] of solas) {
    const ev = { type: 'rate_limit_event', rate_limit_info: info };
    assert.deepEqual(limitesDelEvento(ev, AHORA, antes), leido, JSON.stringify(info));
  }
  assert.deepEqual(
    leerUso('Current week (all models): 86% used · resets Oct 7 at 6pm (UTC)\nOtro'),
    {
      pct: 86,
      renueva: 'Oct 7 at 6pm (UTC)',
    },
  );
});

test('cuándo se renueva se entiende y se dice en español', () => {
  const casos: [string, Date, Date | null, string][] = [
    ['Oct 7 at 6pm', new Date(AHORA), new Date(EL_SIETE), 'el 7 de octubre a las 6 p. m.'],
    [
      'october 21 at 12:39AM',
      new Date(AHORA),
      new Date(2026, 9, 21, 0, 39),
      'el 21 de octubre a las 12:39 a. m.',
    ],
    [
      'Jan 3 at 1pm',
      new Date(2026, 11, 28),
      new Date(2027, 0, 3, 13),
      'el 3 de enero a la 1 p. m.',
    ],
    [
      'Dec 31 at 11pm',
      new Date(2027, 0, 1, 0, 5),
      new Date(2026, 11, 31, 23),
      'el 31 de diciembre a las 11 p. m.',
    ],
    [
      'Jan 3, 2027, 9:05am',
      new Date(2026, 11, 28),
      new Date(2027, 0, 3, 9, 5),
      'el 3 de enero a las 9:05 a. m.',
    ],
    ['Mar 1', new Date(2026, 2, 10), new Date(2026, 2, 1), 'el 1 de marzo'],
    ['5:59pm', new Date(AHORA), null, '5:59pm'],
  ];
  for (const [texto, ahora, momento, dicho] of casos) {
    assert.equal(fechaRenueva(texto, ahora.getTime()), momento?.getTime() ?? null, texto);
    assert.equal(renuevaEnEspanol(texto), dicho);
  }
  assert.deepEqual([new Date(2026, 9, 14, 0), new Date(2026, 9, 21, 17, 9)].map(textoRenueva), [
    'Oct 14 at 12am',
    'Oct 21 at 5:09pm',
  ]);
  assert.equal(mismaRenovacion('Oct 7 at 5:59pm', 'Oct 7 at 6pm', AHORA), true);
  assert.equal(mismaRenovacion('Oct 7 at 5:49pm', 'Oct 7 at 6pm', AHORA), false);
  assert.equal(mismaRenovacion('pronto', 'luego', AHORA), false);
});
