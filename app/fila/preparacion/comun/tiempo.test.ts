import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Preparacion } from '../../../cimientos/panel/comun/avance.ts';
import { duracion, estimado, linea, pausa } from './tiempo.ts';

const SEGUNDO = 1000;
const HORA = 3600 * SEGUNDO;

test('una duración se dice en dos medidas, sin ceros', () => {
  const casos: [number, string][] = [
    [29 * SEGUNDO, 'menos de un minuto'],
    [30 * SEGUNDO, '1 min'],
    [HORA - 20 * SEGUNDO, '1 h'],
    [4.5 * HORA, '4 h 30 min'],
    [25.5 * HORA, '1 día 1 h'],
    [48 * HORA, '2 días'],
  ];
  for (const [ms, dice] of casos) assert.equal(duracion(ms), dice);
});

test('la preparación dice desde cuándo va, y si se pausó cuándo sigue', () => {
  const ahora = new Date(2025, 9, 29, 19, 23).getTime();
  const en = (dia: number, hora: number, minuto: number) =>
    new Date(2025, 9, dia, hora, minuto).toISOString();
  const casos: [Preparacion, string | null][] = [
    [{ estado: 'en_curso', inicio: en(29, 14, 53) }, 'Lleva 4 h 30 min · desde las 2:53 p. m.'],
    [{ estado: 'en_curso', desde: en(28, 1, 31) }, 'Lleva 1 día 17 h · desde ayer a la 1:31 a. m.'],
    [{ estado: 'en_curso', inicio: 'ayer' }, null],
    [{ estado: 'lista', tardo_min: 360 }, 'Tardó 6 h'],
    [{ estado: 'pendiente' }, null],
  ];
  for (const [preparacion, dice] of casos) assert.equal(linea(preparacion, ahora), dice);

  const porLimite = (sigue: string) =>
    pausa({ estado: 'en_curso', pausa: { por: 'limite', sigue: Date.parse(sigue) / 1000 } }, ahora);
  assert.equal(
    porLimite(en(30, 9, 0))!.texto,
    'Sigue sola mañana a las 9:00 a. m., cuando se renueve.',
  );
  assert.equal(
    porLimite(en(29, 9, 0))!.texto,
    'Sigue sola en cuanto se renueve, con Varemo abierto.',
  );
  assert.equal(pausa({ estado: 'lista', pausa: { por: 'persona' } }, ahora), null);
});

test('sólo se compara con legajos parecidos', () => {
  const medidas = [
    { tardo_min: 270, legajo_mb: 100 },
    { tardo_min: 360, legajo_mb: 150 },
    { tardo_min: 600, legajo_mb: 500 },
  ];
  const casos: [number | null, string | null][] = [
    [120, 'Con legajos parecidos, en esta compu tardó de 4 h 30 min a 6 h.'],
    [null, 'En esta compu tardó de 4 h 30 min a 10 h.'],
    [400, null],
  ];
  for (const [mb, dice] of casos) assert.equal(estimado(medidas, mb), dice);
});
