import assert from 'node:assert/strict';
import { test } from 'node:test';
import { masNueva } from './mas_nueva.ts';

const copia = (de: string, hora: string, en_comun: string | null, papeles = 14) => ({
  de,
  hora: `2026-12-30T${hora}Z`,
  resumen: { avance: { papeles }, ...(en_comun && { en_comun: `2026-12-30T${en_comun}Z` }) },
});
const laPrimera = (...copias: ReturnType<typeof copia>[]) => copias.toSorted(masNueva)[0]!.de;

test('lo que es de toda la auditoría lo dice la compu que ya juntó lo último, aunque otra mande su copia después', () => {
  // A Luis no le llega la carpeta del equipo: Ana ya decidió la materialidad, y las dos mandan la suya cada rato.
  assert.equal(laPrimera(copia('ana', '10:05', '10:00'), copia('luis', '10:04', '09:00')), 'ana');
  assert.equal(laPrimera(copia('ana', '10:05', '10:00'), copia('luis', '10:07', '09:00')), 'ana');
  // Ya juntas, la más nueva; y la que apenas se une todavía no trae nada que enseñar.
  assert.equal(laPrimera(copia('ana', '10:05', '10:00'), copia('luis', '10:07', '10:00')), 'luis');
  assert.equal(
    laPrimera(copia('ana', '10:05', '10:00'), copia('rosa', '10:09', '10:08', 0)),
    'ana',
  );
  // La versión de antes de Luis no lo dice, y Ana apagó su compu desde temprano: la de él sigue al día.
  assert.equal(laPrimera(copia('ana', '10:05', '10:00'), copia('luis', '18:00', null)), 'luis');
  assert.equal(laPrimera(copia('ana', '10:05', '10:00'), copia('luis', '08:00', null)), 'ana');
});
