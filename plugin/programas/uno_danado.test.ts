// Entre los archivos de un cliente o del equipo siempre hay alguno que no abre: los demás salen, y de él se dice.
import assert from 'node:assert/strict';
import { copyFileSync, mkdirSync, readFileSync, statSync, truncateSync, utimesSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../app/cimientos/nucleo/principal/archivos.ts';
import { programa, python } from '../de-prueba.ts';

/**
 * Both archives are closed before anything is written back, because the copy is built in memory
 * and the source file is overwritten only at the end. Only the first plain fill in an entry ending
 * in styles.xml is emptied; the other entries pass through unchanged. It prints nothing, so empty
 * output later shows that it ran.
 */
const RELLENO_VACIO = `
import re, sys
from io import BytesIO
from pathlib import Path
from zipfile import ZipFile
ruta, hecho = Path(sys.argv[1]), BytesIO()
with ZipFile(ruta) as de, ZipFile(hecho, "w") as a:
    for una in de.namelist():
        dicho = de.read(una)
        a.writestr(una, re.sub(b"<fill><patternFill ?/></fill>", b"<fill/>", dicho, count=1) if una.endswith("styles.xml") else dicho)
ruta.write_bytes(hecho.getvalue())`;

/** De las ligas del legajo que llevan a ese documento, cuántas abren su renglón y cuántas su principio. */
const LIGAS = `
import json, sys
from pathlib import Path
from urllib.parse import unquote
from openpyxl import load_workbook
dichas = {uno: [0, 0] for uno in sys.argv[2:]}
for libro in Path(sys.argv[1]).glob("*/*.xlsx"):
    for celda in (c for hoja in load_workbook(libro) for fila in hoja.iter_rows() for c in fila if c.hyperlink):
        if (a := Path(unquote(celda.hyperlink.target or "")).name) in dichas:
            dichas[a][not celda.hyperlink.location] += 1
print(json.dumps([*dichas.values()]))`;

test('con un archivo dañado entre los buenos, el legajo se arma y los papeles se comparan con los del equipo', () => {
  const creada = programa('auditoria_ejemplo.py', ['crear', '--base', carpetaPasajera(), '--json']);
  const { trabajo } = creada.dicho;
  // Reads the file from disk on every call, so a later call sees what a program has written since.
  const control = (nombre: string) =>
    JSON.parse(readFileSync(join(trabajo, '_control', nombre), 'utf8')).ejercicios;
  type Ano = Record<'carpetas' | 'espejos', Record<'cliente' | 'equipo', string>>;
  const [[ejercicio, { carpetas, espejos }]] = Object.entries(control('alta.json')) as [
    [string, Ano],
  ];
  const correr = (nombre: string, ...args: string[]) => programa(nombre, args, { cwd: trabajo });
  // Size and times are taken before the cut, since truncating changes both. Half of the bytes
  // remain, rounded down, and the old times are put back, so the date does not give away the
  // damage.
  const cortar = (archivo: string) => {
    const { atime, mtime, size } = statSync(archivo);
    truncateSync(archivo, Math.floor(size / 2));
    utimesSync(archivo, atime, mtime);
  };

  // Del cliente, una balanza con una rareza que escriben otros programas, y un auxiliar cortado.
  const suyos = [`Balanza septiembre ${ejercicio}.xlsx`, `Auxiliar de bancos ${ejercicio}.xlsx`];
  const [balanza, auxiliar] = suyos.map(uno => join(espejos.cliente, 'archivos/Contabilidad', uno));
  assert.equal(python(['-c', RELLENO_VACIO, balanza!]).salida, '');
  cortar(auxiliar!);
  const { estado, sin_leer } = correr('legajo.py', 'armar', '--json').dicho;
  // The cut file neither leaves the folder out of date nor shows up in sin_leer.
  assert.deepEqual([estado, sin_leer], ['al_dia', []]);
  const legajo = join(carpetas.equipo, `Legajo ${ejercicio} (Varemo)`);
  // Each pair is [links with a location, links without], because `not location` serves as index 0
  // or 1. The pairs keep the order of suyos, so the workbook that opens comes first.
  const [deBalanza, deAuxiliar] = JSON.parse(python(['-c', LIGAS, legajo, ...suyos]).salida);
  assert.ok(deBalanza[0] > 0 && deAuxiliar[1] > 0, `${deBalanza} ${deAuxiliar}`);
  assert.equal(deAuxiliar[0], 0, 'de uno que no abre no se sabe en qué renglón está nada');

  // Del equipo, el mismo papel y uno cortado.
  const papeles = ['Arqueo de caja', 'Conciliaciones bancarias'];
  const deVaremo = join(trabajo, 'entregas/500 EFECTIVO EN CAJA Y BANCOS', ejercicio);
  const delEquipo = join(espejos.equipo, 'archivos/500 Efectivo');
  // Not recursive on purpose or otherwise, it throws if the folder already exists, so the copies
  // land in an empty one.
  mkdirSync(delEquipo);
  for (const uno of papeles)
    copyFileSync(join(deVaremo, `${uno} (AGENTE).xlsx`), join(delEquipo, `${uno}.xlsx`));
  // Only the second copy is cut; the first stays identical to its source, which gives one "igual"
  // and one "no_se_pudo" below.
  cortar(join(delEquipo, `${papeles[1]}.xlsx`));
  correr('contra_equipo.py', 'comparar');
  for (const uno of papeles)
    correr('contra_equipo.py', 'terminado', '--rubro', '500', '--papel', uno, '--quien', 'Ana');
  // The comparison runs again once both papers are marked finished. One unreadable workbook must
  // not make the whole command fail, and the control file is read only after this run.
  assert.equal(correr('contra_equipo.py', 'comparar').falla, null);
  const comparados = control('contra_equipo.json')[ejercicio].papeles;
  // A paper with no file or no comparison gives undefined here, so the assertion shows the
  // difference instead of throwing midway.
  const comoSalio = papeles.map(cual => {
    const suyo = comparados.find((uno: { papel: string }) => uno.papel === cual);
    return [suyo.equipo?.archivo, suyo.comparacion?.estado];
  });
  assert.deepEqual(comoSalio, [
    ['Arqueo de caja.xlsx', 'igual'],
    ['Conciliaciones bancarias.xlsx', 'no_se_pudo'],
  ]);
});
