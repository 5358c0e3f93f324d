import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { FirmAuditRow } from '../../../cimientos/nucleo/comun/alta.ts';
import { filasDelDespacho } from './despacho.ts';

const fila = (nombre: string, ejercicio: string, mas: Partial<FirmAuditRow> = {}) => ({
  nombre,
  identidad: nombre,
  ejercicio,
  personas: [],
  mia: false,
  trabajo: null,
  ...mas,
});
const mia = (nombre: string, ejercicio: string, identidad = nombre) =>
  fila(nombre, ejercicio, { mia: true, trabajo: `/v/${nombre}`, identidad });

test('cada empresa y año sale una vez, con el nombre de esta compu, y sólo la más nueva ofrece seguir', () => {
  const anunciadas = [
    fila('Nube del Sur', '2026', { personas: ['Ana'] }),
    fila('ÁÑIL  sa', '2025', { mia: true, trabajo: 'C:\\otra' }),
    fila('Beta', '2025'),
  ];
  const propias = [mia('Añil nueva', '2025', 'Anil SA'), mia('Nube del sur', '2025')];
  const ver = (anio: number) =>
    filasDelDespacho(anunciadas, propias, anio).map(una =>
      [una.nombre, una.ejercicio, una.trabajo, una.seguir].join('|'),
    );
  assert.deepEqual(ver(2026), [
    'Añil nueva|2025|/v/Añil nueva|2026',
    'Beta|2025||2026',
    'Nube del Sur|2026||',
    'Nube del sur|2025|/v/Nube del sur|',
  ]);
  assert.equal(ver(2027)[2], 'Nube del Sur|2026||2027');
  assert.equal(anunciadas[1]!.trabajo, 'C:\\otra', 'lo que llegó de la nube no se toca');
});

test('dos carpetas de esta compu con el mismo nombre y año son dos filas: ninguna tapa a la otra', () => {
  const dos = [mia('Añil', '2025'), { ...mia('Añil', '2025'), trabajo: '/w/Añil' }];
  const filas = filasDelDespacho([fila('Añil', '2025')], dos, 2025);
  assert.deepEqual(filas.map(una => una.trabajo).sort(), ['/v/Añil', '/w/Añil']);
});
