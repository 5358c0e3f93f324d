// La misma tabla en dólares, y una sola cosa lo dice: la oyen todos los que leen cifras, o aquí dice quién no, a propósito.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { python } from '../../de-prueba.ts';

const GUION = `
import json, sys
from pathlib import Path
from openpyxl import Workbook
from distancia.conteos.inventario import leer as inventario
from expediente import Falla
from firma.cuadre.estados import unidad_de
from firma.cuadre.tablas import leer as estados
from firma.marcha.balanza import leer as marcha
from fuentes.balanzas.de_la_empresa.cuales import Hallada
from fuentes.balanzas.de_la_empresa.leer import _hojas
from fuentes.polizas.libro import leer as polizas

casa, SUYO = Path(sys.argv[1]), frozenset({"euro"})
def balanza(ruta):
    halladas = [Hallada(ruta, "03", titulo, hoja, SUYO) for titulo, hoja in _hojas(ruta)]
    return any(una.hoja.cuentas and una.en_pesos() for una in halladas)

CUENTAS = [["1101", "Caja", 500], ["2101", "Proveedores", -200], ["3101", "Capital", -300]]
# De cada lector, su tabla, en cuáles columnas van sus cifras, y si las toma por pesos.
LECTORES = {
    "balanza": (["Cuenta", "Nombre", "Saldo final"], CUENTAS, balanza),
    "marcha": (["Cuenta", "Nombre", "Saldo"], CUENTAS, lambda ruta: marcha(ruta, {"cuenta": "A", "saldo": "C"}, [], SUYO)[1] == "MXN"),
    "pólizas": (["Fecha", "Póliza", "Cargo", "Abono"], [["01/02/2026", "1", 500, None], ["01/02/2026", "1", None, 500]],
                lambda ruta: any(una.movimientos for una in polizas(ruta, [], SUYO))),
    "conteo": (["Clave", "Existencia", "Costo"], [["A1", 2, 500], ["A2", 3, 900]],
               lambda ruta: any(uno.moneda == "MXN" for uno in inventario(ruta, "", SUYO).renglones)),
    "cuadre": (["", "Nota", "2026"], [["Efectivo", "", 500], ["Total del activo", "", 500]], lambda ruta: unidad_de(estados(ruta), SUYO)[0] is None),
}
dichos = {}
for caso, como in json.load(sys.stdin).items():
    dichos[caso] = []
    for quien, (titulos, filas, en_pesos) in LECTORES.items():
        son_cifras = [any(isinstance(f[n], int) and titulos[n] != "Existencia" for f in filas) for n in range(len(titulos))]
        junto = lambda fila, cifra, mas: [f"{uno}{cifra}" if es and uno is not None else uno for uno, es in zip(fila, son_cifras)] + mas
        libro = Workbook()
        hoja = libro.active
        hoja.title = como.get("hoja", "Hoja1")
        for arriba in como.get("arriba", []):
            hoja.append(arriba)
        if "grupo" in como:
            hoja.append([como["grupo"] if es and not any(son_cifras[:n]) else None for n, es in enumerate(son_cifras)])
        hoja.append(junto(titulos, como.get("titulo", ""), [*como.get("otro", {})]))
        for fila in filas:
            hoja.append((junto(fila, como["celda"], []) if "celda" in como else fila) + [*como.get("otro", {}).values()])
            for celda in hoja[hoja.max_row] if "formato" in como else ():
                celda.number_format = como["formato"]
        ruta = casa / f"{como.get('archivo', 'Marzo')}.xlsx"
        libro.save(ruta)
        try:
            dichos[caso] += [quien] * bool(en_pesos(ruta))
        except Falla:
            pass
print(json.dumps(dichos))
`;

const TODOS = ['balanza', 'marcha', 'pólizas', 'conteo', 'cuadre'];
/** En libros, la “Moneda” de un renglón es la de su operación: el importe va en pesos. En un estado no hay esa columna. */
const EN_LIBROS = ['balanza', 'marcha', 'pólizas', 'cuadre'];
/** Qué la dice, y quién toma sus cifras por pesos. */
const CASOS: Record<string, [como: object, enPesos: string[]]> = {
  'nada la dice': [{}, TODOS],
  'la celda': [{ celda: ' USD' }, []],
  'su formato': [{ formato: '[$USD] #,##0.00' }, []],
  'un formato que sólo deja el ancho de un €': [{ formato: '#,##0.00\\ _€' }, TODOS],
  'un “$” solo': [{ formato: '[$$-409]#,##0.00', celda: '' }, TODOS],
  'un “$”, y tras la cifra “dlls”': [{ formato: '[$$-409]#,##0.00" Dlls"' }, []],
  'el título de su columna': [{ titulo: ' (dólares)' }, []],
  'el título de su grupo': [{ grupo: 'USD' }, []],
  'la “Moneda” de su renglón': [{ otro: { Moneda: 'Dólar americano' } }, EN_LIBROS],
  'la “Moneda” de su renglón, con su número': [{ otro: { Moneda: 2 } }, EN_LIBROS],
  'lo de arriba': [{ arriba: [['Importes en dólares'], []] }, []],
  '“Moneda:”, con otras cosas junto': [{ arriba: [['Moneda:', 'USD', 'Hoja:', '1']] }, []],
  'lo de arriba, tras su tipo de cambio': [{ arriba: [['T.C.: 18.50', 'Moneda: USD']] }, []],
  'el nombre de la hoja': [{ hoja: 'Marzo USD' }, []],
  'el nombre del archivo': [{ archivo: 'Marzo_dlls' }, []],
  // Lo más cercano decide.
  'arriba dólares, y su título pesos': [{ arriba: [['En USD']], titulo: ' M.N.' }, TODOS],
  'el archivo lo dice por otra columna': [{ archivo: 'USD', otro: { 'Saldo USD': 7 } }, TODOS],
  // No dicen en qué va nada.
  'la 1, que es la del país': [{ otro: { Moneda: 1 } }, TODOS],
  'a cómo está, en su propia celda': [{ arriba: [['Tipo de cambio:', 'USD', '18.50']] }, TODOS],
  'a cómo está el dólar': [{ arriba: [['Tipo de cambio del dólar: 18.50']] }, TODOS],
  'el nombre de la empresa': [
    { arriba: [['Dólares del Norte, S.A. de C.V.']], archivo: 'Euro Partes' },
    TODOS,
  ],
};

test('una cifra va en la moneda que diga lo más cercano a ella, y si nada la dice, en pesos', () => {
  const casos = Object.fromEntries(Object.entries(CASOS).map(([caso, [como]]) => [caso, como]));
  const { codigo, salida } = python(['-c', GUION, carpetaPasajera()], { entrada: casos });
  assert.equal(codigo, 0, salida);
  const enPesos = Object.fromEntries(
    Object.entries(CASOS).map(([caso, [, quien]]) => [caso, quien]),
  );
  assert.deepEqual(JSON.parse(salida.trim().split('\n').at(-1)!), enPesos);
});
