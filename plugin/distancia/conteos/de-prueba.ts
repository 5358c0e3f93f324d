// Una auditoría con el inventario de su cliente, como sale de su sistema.
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import type { CountState, CountView } from '../../../app/distancia/conteos/comun/registros.ts';
import { programa, python } from '../../de-prueba.ts';

/** Una celda combinada que se escribe «C3:D3» va en `juntas`; un código con ceros que es número, en `ceros`. */
const HACER = `
import json, sys
from openpyxl import Workbook
pedido = json.load(sys.stdin)
libro = Workbook()
libro.remove(libro.active)
for nombre, una in pedido["hojas"].items():
    hoja = libro.create_sheet(nombre)
    for fila in una["filas"]:
        hoja.append(fila)
        for celda in hoja[hoja.max_row]:
            if isinstance(celda.value, str):
                celda.data_type = "s"
    for rango in una.get("juntas", []):
        hoja.merge_cells(rango)
    for celda in una.get("ceros", []):
        hoja[celda].number_format = "00000"
    for fila in una.get("escondidos", []):
        hoja.row_dimensions[fila].hidden = True
libro.save(pedido["ruta"])
`;

/**
 * `juntas` and `ceros` take cell addresses and `escondidos` takes sheet row numbers, which start
 * at 1. With the titles as the first entry of `filas`, `filas[1]` lands on row 2. A `null` leaves
 * its cell empty.
 */
export interface HojaDelCliente {
  filas: (string | number | null)[][];
  juntas?: string[];
  ceros?: string[];
  escondidos?: number[];
}

/**
 * Each text cell is marked as text after it is added, so a value such as '=1+1' stays literal
 * instead of being saved as a formula. An exit code other than 0 becomes an exception, so no test
 * goes on with a workbook that was not written.
 */
export function hacerExcel(ruta: string, hojas: Record<string, HojaDelCliente>): void {
  const { codigo, salida } = python(['-c', HACER], { entrada: { ruta, hojas } });
  if (codigo !== 0) throw new Error(salida);
}

const TITULOS = ['Clave', 'Descripción', 'Ubicación', 'Unidad', 'Existencia', 'Conteo', 'Costo'];
/**
 * Row order here is not list order: `Tubería de acero`, the last row, turns out to be renglon 1 in
 * the receiving test. '00123' is text, so it keeps its zeros without `ceros`.
 */
export const ALMACEN: HojaDelCliente = {
  filas: [
    TITULOS,
    ['00123', 'Filtro industrial', 'Pasillo 3', 'pza', 1200, 1190, 420],
    ['BT-0310', 'Bomba de 3 HP', 'Patio 2', 'pza', 36, 36, 18400],
    ['TB-2208', 'Tubería de acero', 'Nave 1', 'm', 482.5, null, 0.1],
  ],
};

export function auditoria(mas: object = {}) {
  const casa = carpetaPasajera();
  const cwd = join(casa, 'trabajo');
  mkdirSync(join(cwd, '_control'), { recursive: true });
  const control = (nombre: string) => join(cwd, '_control', nombre);
  // `mas` is spread last, so `{ empresa: 'Uno' }` replaces the default name, and passing
  // `ejercicios` replaces the whole set of years instead of adding to it.
  writeFileSync(
    control('alta.json'),
    JSON.stringify({ empresa: 'Añil, S.A. de C.V.', ejercicios: { 2026: {} }, ...mas }),
  );
  const correr = (args: string[], opciones: object = {}) =>
    programa('toma.py', [...args, '--json'], { cwd, ...opciones });

  /** Arma la lista de un almacén y contesta su número. */
  function lista(
    hojas: Record<string, HojaDelCliente> = { Almacén: ALMACEN },
    [valor, azar, piso]: [number, number, number] = [3, 0, 0],
    vez = '',
  ): string {
    // The workbook sits outside `trabajo` under a fixed name, so a second call overwrites the
    // first. With the default of 3 by value, all three rows of `ALMACEN` make it into the list.
    const archivo = join(casa, 'Inventario.xlsx');
    hacerExcel(archivo, hojas);
    const cuantos = ['--valor', `${valor}`, '--azar', `${azar}`, '--piso', `${piso}`, '--vez', vez];
    const suyos = ['--titulo', 'Almacén general', '--fecha', '2026-12-31', '--quien', 'Ana Solís'];
    const { falla, dicho } = correr(['escoger', '--archivo', archivo, ...suyos, ...cuantos]);
    if (falla !== null) throw new Error(falla);
    return dicho.toma.id;
  }

  return {
    casa,
    cwd,
    control,
    correr,
    lista,
    estado: (): CountState => correr(['estado']).dicho,
    ver: (id: string): Required<CountView> => correr(['ver', '--toma', id]).dicho,
    leer: (nombre: string) => JSON.parse(readFileSync(control(nombre), 'utf8')),
    // Unlike `lista`, this does not throw when the program reports a failure: the caller gets the
    // whole result and has to look at `falla` itself.
    contar: (id: string, renglon: number, contado: string, ...mas: string[]) =>
      correr([
        'contar',
        '--toma',
        id,
        '--renglon',
        `${renglon}`,
        '--contado',
        contado,
        ...mas,
        '--quien',
        'Ana Solís',
      ]),
  };
}
