import assert from 'node:assert/strict';
import { test } from 'node:test';
import { haceTexto, limitesParaVer, limitesViejos, paraLaFila, registroDe } from './limites.ts';
import type { LimitsRecord, Sample } from './registros.ts';
import { conMuestra, ritmo } from './ritmo.ts';

const MINUTO = 60_000;
const HORA = 60 * MINUTO;
const AHORA = new Date(2026, 9, 4, 12).getTime();
const ventana = (pct: number, horas: number) => ({
  pct,
  renueva: 'Oct 7 at 6pm',
  hasta: AHORA + horas * HORA,
});
const limites = (cambios: Partial<LimitsRecord> = {}): LimitsRecord => ({
  semana: ventana(86, 72),
  cinco: ventana(40, 2),
  cuando: AHORA,
  historial: [],
  ...cambios,
});

test('una ventana que ya se renovó no se enseña y hace volver a preguntar', () => {
  const casos: [Partial<LimitsRecord>, (number | undefined)[], string | null, boolean][] = [
    [{}, [86, 40], null, false],
    [{ semana: ventana(86, 0) }, [undefined, 40], null, true],
    [{ semana: ventana(86, 0), cinco: ventana(40, -1), cuando: 0 }, [], null, true],
    [{ cinco: ventana(40, 0), cuando: AHORA - MINUTO }, [86], null, true],
    [{ cinco: ventana(40, -1) }, [86], null, false],
    [{ cinco: null }, [86], null, false],
    [{ cuando: AHORA - HORA + 20_000 }, [86, 40], null, false],
    [{ cuando: AHORA - HORA }, [86, 40], 'hace una hora', true],
    [{ cuando: AHORA + HORA }, [86, 40], null, true],
  ];
  for (const [cambios, [semana, cinco], hace, viejo] of casos) {
    const como = limites(cambios);
    const vista = limitesParaVer(como, AHORA)!;
    const que = JSON.stringify(cambios);
    assert.deepEqual([vista.semana?.pct, vista.cinco?.pct, vista.hace], [semana, cinco, hace], que);
    assert.deepEqual([vista.sinDato, vista.sinCinco], [!semana && !cinco, !como.cinco], que);
    assert.equal(limitesViejos(como, AHORA, HORA), viejo, que);
  }
  assert.deepEqual(
    [0, 59, 89, 91, 47 * 60, 48 * 60].map(minutos => haceTexto(minutos * MINUTO)),
    ['hace 1 min', 'hace 59 min', 'hace una hora', 'hace 2 horas', 'hace 47 horas', 'hace 2 días'],
  );
});

test('el registro guardado se toma sólo si tiene su forma; los programas lo leen en segundos', () => {
  const como = limites({ historial: [{ t: AHORA, pct: 40, hasta: null }] });
  assert.deepEqual(registroDe(JSON.parse(JSON.stringify(como))), como);
  const viejo = {
    semana: { pct: 5, renueva: 'Oct 7 at 6pm' },
    cuando: AHORA,
    historial: [null, 1],
  };
  assert.deepEqual(registroDe(viejo), {
    semana: { ...viejo.semana, hasta: new Date(2026, 9, 7, 18).getTime() },
    cinco: null,
    cuando: AHORA,
    historial: [],
  });
  for (const malo of [null, [], {}, { cuando: AHORA }, { semana: viejo.semana }])
    assert.equal(registroDe(malo), null);
  assert.deepEqual(paraLaFila(limites({ cinco: null }), AHORA), {
    semana: { pct: 86, renueva: AHORA / 1000 + 72 * 3600 },
    sinCinco: true,
    t: AHORA / 1000,
  });
});

test('las muestras son de una sola ventana y de las últimas cinco horas', () => {
  const hasta = AHORA + HORA;
  const previas = [
    { t: AHORA - 5 * HORA - 1, pct: 10, hasta },
    { t: AHORA - 30_000, pct: 40, hasta },
  ];
  const casos: [string, number, number | null, number[]][] = [
    ['igual y seguida', 40, hasta, [40]],
    ['cambió', 41, hasta + 10 * MINUTO, [40, 41]],
    ['bajó poco', 39.5, null, [40, 39.5]],
    ['bajó de más', 38.5, null, [38.5]],
    ['se renueva a otra hora', 41, hasta + 11 * MINUTO, [41]],
  ];
  for (const [que, pct, renueva, quedan] of casos) {
    const muestras = conMuestra(previas, { pct, hasta: renueva }, AHORA);
    assert.deepEqual(
      muestras.map(una => una.pct),
      quedan,
      que,
    );
  }
  let muchas: Sample[] = [];
  for (let i = 0; i < 250; i++) muchas = conMuestra(muchas, { pct: i / 10, hasta }, AHORA + i);
  assert.deepEqual([muchas.length, muchas.at(-1)?.pct], [200, 24.9]);
});

test('el ritmo dice si las cinco horas se llenan antes de renovarse', () => {
  const sube = [
    [50, 44],
    [25, 52],
    [0, 61],
  ];
  const casos: [number[][], number | null, string | null | undefined][] = [
    [
      sube,
      160,
      'A este ritmo, tus 5 horas llegan al 90 % hoy a la 1:25 p. m. y se llenan hoy a la 1:54 p. m.; se renuevan hoy a las 2:40 p. m.',
    ],
    [
      sube,
      null,
      'A este ritmo, tus 5 horas llegan al 90 % hoy a la 1:25 p. m. y se llenan hoy a la 1:54 p. m.',
    ],
    [
      sube,
      60,
      'A este ritmo, tus 5 horas no se llenan antes de renovarse: se renuevan hoy a la 1:00 p. m.',
    ],
    [sube.slice(2), 13 * 60, 'Tus 5 horas se renuevan mañana a la 1:00 a. m.'],
    [
      [
        [10, 44],
        [0, 61],
      ],
      null,
      null,
    ],
    [sube, 0, undefined],
    // Lo que ya pasó no se anuncia.
    [
      [
        [60, 72],
        [0, 92],
      ],
      160,
      'A este ritmo, tus 5 horas se llenan hoy a las 12:24 p. m.; se renuevan hoy a las 2:40 p. m.',
    ],
    [
      [
        [60, 72],
        [0, 100],
      ],
      160,
      'Tus 5 horas se renuevan hoy a las 2:40 p. m.',
    ],
  ];
  for (const [muestras, minutos, texto] of casos) {
    const hasta = minutos === null ? null : AHORA + minutos * MINUTO;
    const lista = muestras.map(([hace, pct]) => ({ t: AHORA - hace! * MINUTO, pct: pct!, hasta }));
    assert.equal(ritmo(lista, { pct: 61, hasta }, AHORA)?.texto, texto);
  }
});
