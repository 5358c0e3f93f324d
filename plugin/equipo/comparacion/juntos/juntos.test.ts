/*
 * Runs Python scripts from Node to check which pages the comparison of two papers yields, and that
 * a program stopped by its time limit leaves no child running. The first test sends its cases as
 * JSON on stdin; the script builds the documents, counts the red points of each painted page and
 * prints JSON that the test reads back.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { python } from '../../../de-prueba.ts';

/** De cada par de papeles, qué diferencias se ven en cada página y cuántos puntos quedaron en rojo. */
const GUION = `
import json, sys
from io import BytesIO
from docx import Document
from openpyxl import Workbook
from equipo.comparacion.juntos import armar as juntos, pagina
from equipo.comparacion.juntos.lienzo import _ROJO
from expediente import Falla

def papel(tipo, renglones):
    hecho = BytesIO()
    if tipo == ".docx":
        documento = Document()
        for renglon in renglones:
            documento.add_paragraph(renglon)
        documento.save(hecho)
    else:
        libro = Workbook()
        libro.active.title = "Bancos"
        for renglon in renglones:
            libro.active.append(renglon)
        libro.save(hecho)
    return hecho.getvalue()

rojos = []
en_rojo = pagina.en_rojo
def contar(*args, **mas):
    hecho = en_rojo(*args, **mas)
    rojos.append(hecho.puntos.count(bytes(_ROJO)))
    return hecho
pagina.en_rojo = contar

dichos = []
for tipo, varemo, equipo, diferencias in json.load(sys.stdin):
    entrada = {"comparacion": {"hojas": [], "diferencias": [{"n": n, **una} for n, una in enumerate(diferencias, 1)]}}
    rojos.clear()
    try:
        suyos = [papel(tipo, uno) if isinstance(uno, list) else uno.encode() for uno in (varemo, equipo)]
        hechas = juntos.armar(tipo, *suyos, entrada)
        dichos.append([[una.cosas for una in hechas.paginas], [rojo > 20 for rojo in rojos]])
    except Falla as falla:
        dichos.append(str(falla))
print(json.dumps(dichos))
`;

/**
 * Row 1 is the header, so the second balance is in row 3: in filas(10, 95) the 95 is B3.
 */
const filas = (...saldos: number[]) => [
  ['Banco', 'Saldo'],
  ...saldos.map((saldo, i) => [`Cuenta ${i + 1}`, saldo]),
];
const parrafos = (ultimo: string) => [
  ...Array.from({ length: 60 }, (_, i) => `Renglón ${i} del memorándum, que dice lo de siempre.`),
  ultimo,
];
/**
 * Balance i sits in row i + 2, so larga(150) puts its 7 in B152; -1 matches no index and leaves
 * 1000 throughout.
 */
const larga = (n: number) => filas(...Array.from({ length: 200 }, (_, i) => (i === n ? 7 : 1000)));

test('sólo salen las páginas que cambian, con cada diferencia en la suya', () => {
  const casos = [
    ['.xlsx', filas(10, 20), filas(10, 20), []],
    ['.xlsx', filas(10, 20), filas(10, 95), [{ hoja: 'Bancos', celda: 'B3' }]],
    // La firma no es una diferencia, y se ve.
    ['.xlsx', [...filas(10), ['Elaboró', 'DR']], [...filas(10), ['Elaboró', 'LM']], []],
    // Con dos renglones de más, lo que es lo mismo queda a la misma altura: no sale todo en rojo.
    [
      '.xlsx',
      larga(150),
      [['Añil'], [], ...larga(-1)],
      [{ hoja: 'Bancos', celda: { varemo: 'B152', equipo: 'B154' } }],
    ],
    [
      '.docx',
      parrafos('Se ajustan 500 pesos.'),
      parrafos('Se ajustan 900 pesos.'),
      [{ hoja: 'Documento', celda: 'Párrafo 61' }],
    ],
    ['.xlsx', filas(10), 'con contraseña', []],
  ];
  const { codigo, salida } = python(['-c', GUION], { entrada: casos });
  assert.equal(codigo, 0, salida);
  // Each result pairs the difference numbers per page with whether the page has over 20 red
  // points. The changed signature gives a page with red but no number.
  assert.deepEqual(JSON.parse(salida.trim().split('\n').at(-1)!), [
    [[], []],
    [[[1]], [true]],
    [[[]], [true]],
    [[[1]], [true]],
    [[[1]], [true]],
    'El del equipo no se pudo abrir: está dañado o tiene contraseña.',
  ]);
});

test('de un programa que no acaba no queda nada corriendo', () => {
  // The sh waits on a background sleep, so stopping sh alone would leave the sleep running.
  // Nothing is printed unless correr raises TimeoutError.
  const guion = `
import subprocess
from cimientos.formato.en_pdf import correr
try:
    correr(["sh", "-c", "sleep 987.125 & wait"], 0.5)
except TimeoutError:
    print(subprocess.run(["pgrep", "-f", "^sleep 987.125"]).returncode)`;
  // pgrep exits with 1 when no process matches; the ^ keeps it from matching the python process,
  // whose own command line contains the same text.
  assert.equal(python(['-c', guion]).salida.trim(), '1');
});
