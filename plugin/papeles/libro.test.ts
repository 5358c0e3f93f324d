import assert from 'node:assert/strict';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/principal/nucleo/archivos.ts';
import { python } from '../de-prueba.ts';

const ESCRIBIR = `
import json, sys
from pathlib import Path
from openpyxl import load_workbook
from expediente import Falla
from papeles.libro import escribir

ruta = Path(sys.argv[1])
try:
    escribir(ruta, ["=Añil", "Bancos"], json.load(sys.stdin))
except Falla as falla:
    sys.exit(str(falla))
celdas = [(c.coordinate, c.data_type, c.value) for hoja in load_workbook(ruta) for f in hoja for c in f]
print(json.dumps([c for c in celdas if c[2] is not None]))
`;

const columnas = ['Cuenta', 'Libros', 'Banco', 'Diferencia'];

function escribir(hoja: object) {
  const entrada = { hojas: [{ nombre: 'Bancos: [2026]/1', columnas, ...hoja }] };
  const ruta = join(carpetaPasajera(), 'Bancos (AGENTE).xlsx');
  const { codigo, salida } = python(['-c', ESCRIBIR, ruta], { entrada });
  if (codigo !== 0) throw new Error(salida);
  return new Map<string, [string, unknown]>(
    JSON.parse(salida).map(([donde, tipo, valor]: string[]) => [donde, [tipo, valor]]),
  );
}

test('sólo calcula lo que se pidió calcular: lo que venga de fuera se queda como texto', () => {
  const celdas = escribir({
    renglones: [
      {
        celdas: ['=HYPERLINK("http://x")', 10, 8, { formula: '=B{fila}-C{fila}' }],
        fuente: '=1+1',
      },
      { celdas: ['#REF!\u0007', -2.5, null, { formula: '=B{fila}' }], fuente: 'Balanza' },
    ],
    total: ['Total', { formula: '=SUM(B{primera}:B{ultima})' }],
  });
  const esperadas = {
    A1: ['s', '=Añil'],
    A5: ['s', '=HYPERLINK("http://x")'],
    D5: ['f', '=B5-C5'],
    E5: ['s', '=1+1'],
    A6: ['s', '#REF! '],
    B6: ['n', -2.5],
    D6: ['f', '=B6'],
    B7: ['f', '=SUM(B5:B6)'],
  };
  for (const [donde, celda] of Object.entries(esperadas))
    assert.deepEqual(celdas.get(donde), celda, donde);
});

test('una cifra sin fuente, o de más, no se escribe', () => {
  assert.throws(() => escribir({ renglones: [{ celdas: ['Caja', 5] }] }), /de dónde salen/);
  const celdas = ['Caja', 1, 2, 3, 4];
  assert.throws(() => escribir({ renglones: [{ celdas, fuente: 'x' }] }), /más celdas/);
});
