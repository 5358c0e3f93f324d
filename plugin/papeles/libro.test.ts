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
calculado = load_workbook(ruta, data_only=True).active
print(json.dumps([
    (c.coordinate, c.data_type, c.value, calculado[c.coordinate].value)
    for fila in load_workbook(ruta).active for c in fila if c.value is not None
]))
`;

const columnas = ['Cuenta', 'Libros', 'Banco', 'Diferencia'];

function escribir(hoja: object) {
  const entrada = { hojas: [{ nombre: 'Bancos: [2026]/1', columnas, ...hoja }] };
  const ruta = join(carpetaPasajera(), 'Bancos (AGENTE).xlsx');
  const { codigo, salida } = python(['-c', ESCRIBIR, ruta], { entrada });
  if (codigo !== 0) throw new Error(salida);
  return new Map<string, unknown[]>(
    JSON.parse(salida).map(([donde, tipo, valor, da]: string[]) => [
      donde,
      tipo === 'f' ? [tipo, valor, da] : [tipo, valor],
    ]),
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
    D5: ['f', '=B5-C5', 2],
    E5: ['s', '=1+1'],
    A6: ['s', '#REF! '],
    B6: ['n', -2.5],
    D6: ['f', '=B6', -2.5],
    B7: ['f', '=SUM(B5:B6)', 7.5],
  };
  for (const [donde, celda] of Object.entries(esperadas))
    assert.deepEqual(celdas.get(donde), celda, donde);
});

test('una cifra sin fuente, o de más, no se escribe', () => {
  assert.throws(() => escribir({ renglones: [{ celdas: ['Caja', 5] }] }), /de dónde salen/);
  const celdas = ['Caja', 1, 2, 3, 4];
  assert.throws(() => escribir({ renglones: [{ celdas, fuente: 'x' }] }), /más celdas/);
});

test('el libro ya trae lo que dan sus fórmulas; lo que aquí no se sabe calcular lo hace Excel', () => {
  const casos: [string, number | null][] = [
    ['=2+3*-2', -4],
    ['=(B{fila}-1)/2', 4.5],
    ['=ROUND(2.5,0)+ROUND(-1.005,2)', 1.99],
    ['=IF(B{fila}>=10,SUM($B$5:B{fila},1),0)', 41],
    ["='Bancos   2026  1'!B5*2", 20],
    ['=AVERAGE(A5:B5)', 10],
    ['=D{fila}', null],
    ['=1/0', null],
    ['=VLOOKUP(1,A1:B2,2)', null],
    ['=2^3', null],
  ];
  const celdas = escribir({
    renglones: casos.map(([formula]) => ({
      celdas: ['Caja', 10, null, { formula }],
      fuente: 'Balanza',
    })),
  });
  for (const [n, [formula, da]] of casos.entries())
    assert.equal(celdas.get(`D${5 + n}`)![2], da, formula);
});
