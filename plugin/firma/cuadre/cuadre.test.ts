/*
 * Exercises the final tie-out, which compares a draft of the financial statements with its own
 * sums, its notes, the working papers and the prior year. One example audit and a set of good and
 * bad drafts are created once, and the tests share them through `trabajo`, `ejercicio` and the
 * folder `aparte`. A tie-out run with `--guardar` changes what `ver` returns afterwards, and some
 * tests use files written by earlier ones, so the order of the tests matters. Inline Python
 * scripts reach the internals, replace functions where another computer or another date is needed,
 * and print JSON that is compared here.
 */
import assert from 'node:assert/strict';
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { before, test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { ultimoJson } from '../../../app/cimientos/programas/principal/respuesta.ts';
import type { CuadreFinal } from '../../../app/firma/cuadre/comun/registro.ts';
import { programa, python } from '../../de-prueba.ts';
import { auditoriaPorFirmar, libro } from '../de-prueba.ts';

const aparte = carpetaPasajera();
/**
 * Filled in by `before`. The helpers read it when they are called, so they cannot be used while
 * the module is still loading.
 */
let trabajo = '';
let ejercicio = 0;
const en = (nombre: string) => join(aparte, nombre);

/** El borrador como debió quedar, y cómo lo guardan otros despachos. */
const ARCHIVOS = `
import sys
from datetime import date
from pathlib import Path
from openpyxl import Workbook
from auditorias.ejemplo.borrador import Estados
from auditorias.ejemplo.fechas import Fechas
from auditorias.ejemplo.libros import Libros

aparte = Path(sys.argv[1])
libros = Libros(Fechas(date.today()))
for nombre, errores in (("bueno", False), ("malo", True)):
    estados = Estados(libros, con_errores=errores)
    (aparte / f"{nombre}.xlsx").write_bytes(estados.borrador())
    (aparte / f"{nombre}.docx").write_bytes(estados.notas())
(aparte / "dictaminados.pdf").write_bytes(estados.dictaminados())
print(libros.fechas.ano)
`;

/**
 * Runs a tie-out and returns its answer. Callers that want `ver` to see the result add `--guardar`
 * themselves.
 */
const cuadrar = (...args: string[]) =>
  programa('cuadre_final.py', ['cuadrar', '--json', ...args], { cwd: trabajo });
const ver = (): CuadreFinal =>
  programa('cuadre_final.py', ['ver', '--json'], { cwd: trabajo }).dicho;

before(() => {
  // The audit is created inside `aparte`, and the script that follows leaves `bueno` and `malo`
  // drafts next to it. The example is dated from today, so the year is printed by Python and read
  // back instead of being written into the tests.
  trabajo = programa('auditoria_ejemplo.py', ['crear', '--base', en('base'), '--json']).dicho
    .trabajo;
  ejercicio = Number(python(['-c', ARCHIVOS, aparte]).salida);
});

test('halla lo que está mal en el borrador del ejemplo, cada cosa con lo que dice del otro lado', () => {
  // No tie-out has been run by the tests yet: this reads the one the example audit is created
  // with. A test that saved its own before this one would change the result.
  const { diferencias = [], situacion, impide, archivos, fuera, partes, sin_leer } = ver();
  assert.equal(situacion, 'con_diferencias');
  // Reduces a difference to its type, its line and where the other figure comes from. A line that
  // has no reference shows `nuevo` when it did not exist the year before.
  const cortas = diferencias.map(una => [
    una.tipo,
    una.linea,
    una.ref ?? (una.nuevo ? 'nuevo' : ''),
  ]);
  assert.deepEqual(cortas, [
    ['balance', 'El balance', ''],
    ['suma', 'Utilidad antes de impuestos a la utilidad', ''],
    ['papel', 'Cuentas por cobrar a clientes, neto', '510 · Sumaria de clientes'],
    ['nota', 'Inventarios', 'Nota 5. Inventarios'],
    ['anterior', 'Proveedores', ''],
    ['anterior', 'Cuotas del IMSS por pagar', ''],
    ['anterior', 'Préstamo bancario a corto plazo', 'nuevo'],
    ['anterior', 'Préstamo bancario a largo plazo', 'nuevo'],
    ['sin_papel', 'ISR diferido', ''],
  ]);
  // Fixes the sign: the difference is the draft's amount minus the other side's figure, so a
  // positive one means the draft says more. Entries with no difference to measure, such as a line
  // without a paper, are filtered out.
  for (const { importe, cifra, diferencia } of diferencias.filter(una => una.diferencia))
    assert.ok(Math.abs(importe! - cifra! - diferencia!) < 0.01);
  assert.match(
    impide!,
    /^el balance del borrador final no cuadra: .*NIA 330, párrafo 20, inciso a\)$/,
  );
  assert.deepEqual([fuera, sin_leer], [['Flujos de efectivo'], []]);
  assert.match(archivos!.anterior!, /^Estados financieros dictaminados \d+\.pdf$/);
  assert.deepEqual(
    partes!.papeles!.a_mano!.map(una => una.linea),
    ['Gastos de operación'],
  );

  const { antes_de_firmar } = programa('calendario.py', ['visor', '--json'], {
    cwd: trabajo,
  }).dicho;
  assert.ok(antes_de_firmar.impide.includes(impide));
  // The nine differences above are split without repeating any: the balance, five that do not tie
  // (a sum, a paper, a note and two prior-year figures), one line without a paper, and the two new
  // lines.
  assert.match(
    antes_de_firmar.mas.join(),
    /además del balance, 5 cifras no cuadran, 1 renglón no tiene papel y 2/,
  );
  // Marks the case as already dated by setting the attribute on the class, so the instance created
  // next sees it. The wording then has to change from what to do before signing to what was left
  // unresolved.
  const yaFechado = `
import sys
from datetime import date
from pathlib import Path
from firma.caso import Caso
from firma.cuadre import visto
Caso.fechado = True
print(*visto.ver(Caso(Path(sys.argv[1]), sys.argv[2], date.today())).mas)`;
  const { salida } = python(['-c', yaFechado, trabajo, String(ejercicio)]);
  assert.match(salida, /5 cifras no cuadran.*siguen sin resolverse, con el informe ya fechado \(/);
  assert.doesNotMatch(salida, /antes de firmar/);
});

test('corregido, cuadra; el año que sigue se compara con él, y lo que falta no cuenta como que cuadra', () => {
  // The corrected draft is saved along with its notes and the prior year's audited statements.
  // Later tests start from this saved result until one of them replaces it.
  const bueno = ['--estados', en('bueno.xlsx')];
  const todo = [...bueno, '--notas', en('bueno.docx'), '--anterior', en('dictaminados.pdf')];
  const { texto } = cuadrar(...todo, '--guardar').dicho;
  assert.match(texto, /^Cuadra lo que se revisó: el balance, \d+ totales.* a mano 1 renglón\.$/);
  assert.deepEqual([ver().situacion, ver().diferencias, ver().impide], ['cuadra', [], null]);

  // Lo aprobado después pudo cambiar una cifra.
  const antesDeAprobar = `import sys
from pathlib import Path
from expediente import cuadre_final
suyo = cuadre_final.del_ejercicio(Path(sys.argv[1]), sys.argv[2])
cuadre_final.guardar(Path(sys.argv[1]), sys.argv[2], {**suyo, "fecha": "2020-01-01T00:00:00.000Z"})`;
  // Moves the saved date back to 2020, so the approvals in the example now come after the tie-out.
  // The count in `despues` must notice them, and the memorandum must mention them.
  python(['-c', antesDeAprobar, trabajo, String(ejercicio)]);
  assert.ok(ver().despues! > 5);
  const { markdown } = programa('cierre.py', ['memorandum', '--json'], { cwd: trabajo }).dicho;
  assert.match(
    markdown,
    /Cuadra lo que se revisó: .* Después se aprobaron \d+ papeles: sus cifras/,
  );
  // Cuadrado otra vez ya no se pide, aunque el reloj de la compu vaya atrás del de la nube.
  const conElRelojAtras = `import sys, time
from pathlib import Path
from expediente import cuadre_final
from firma.cuadre.cuadrar import Archivos, cuadrar
de_verdad = time.time
time.time = lambda: de_verdad() - 400 * 86400
trabajo, ano = Path(sys.argv[1]), sys.argv[2]
hoy = cuadrar(trabajo, ano, Archivos(Path(sys.argv[3])))
cuadre_final.guardar(trabajo, ano, {**cuadre_final.del_ejercicio(trabajo, ano), "fecha": hoy["fecha"]})`;
  // Sets the clock back 400 days before tying out again. The new date must still land after the
  // approvals, or the warning would persist however many times the work was redone. Just that date
  // is copied into the saved record; the rest of it stays as it was.
  python(['-c', conElRelojAtras, trabajo, String(ejercicio), en('bueno.xlsx')]);
  assert.equal(ver().despues, 0);

  // Un borrador sin su estado de resultados no es el borrador completo.
  const sinHoja = `import sys
from openpyxl import load_workbook
libro = load_workbook(sys.argv[1])
del libro["Resultados"]
libro.save(sys.argv[2])`;
  // Removes the results sheet. What remains may balance perfectly, but the outcome must be
  // `sin_revisar` rather than `cuadra`.
  python(['-c', sinHoja, en('bueno.xlsx'), en('balance.xlsx')]);
  const sinResultados = cuadrar('--estados', en('balance.xlsx')).dicho;
  assert.equal(sinResultados.situacion, 'sin_revisar');

  // Sin papeles, ninguna cifra cuadra por falta de con qué compararla.
  const vacia = carpetaPasajera();
  mkdirSync(join(vacia, '_control'));
  const alta = { empresa: 'Añil', ejercicios: { [ejercicio]: {} } };
  // An audit with nothing but its registration, so there is no paper to compare against.
  writeFileSync(join(vacia, '_control', 'alta.json'), JSON.stringify(alta));
  const solo = python([
    '-c',
    `import sys
from pathlib import Path
from firma.cuadre.cuadrar import Archivos, cuadrar
from firma.cuadre.visto import situacion_de
import json
dicho = cuadrar(Path(sys.argv[1]), sys.argv[2], Archivos(Path(sys.argv[3])))
print(json.dumps([situacion_de(dicho), sorted({una["tipo"] for una in dicho["diferencias"]}), [*dicho["partes"]]]))`,
    vacia,
    String(ejercicio),
    en('bueno.xlsx'),
  ]);
  // The differences are of one type, lines without a paper, and that is enough for
  // `con_diferencias`. The parts list holds sums and papers but no notes or prior year, because
  // neither was supplied.
  assert.deepEqual(ultimoJson(solo.salida), [
    'con_diferencias',
    ['sin_papel'],
    ['sumas', 'papeles'],
  ]);

  // El año que sigue, sin lo dictaminado: se compara con el que se cuadró aquí.
  const sigue = python([
    '-c',
    `import json, sys
from pathlib import Path
from openpyxl import load_workbook
from firma.cuadre import visto
from firma.cuadre.cuadrar import Archivos, cuadrar
ano = int(sys.argv[2])
libro = load_workbook(sys.argv[3])
for hoja in libro:
    for fila in hoja.iter_rows(min_row=5):
        este, antes = fila[2], fila[3]
        este.value, antes.value = (ano + 1, ano) if este.value == ano else (este.value, este.value)
    hoja.cell(2, 1).value = hoja.title
libro["Situación financiera"]["D10"].value += 700
libro.save(sys.argv[3] + ".otro.xlsx")
def contra_el_anterior():
    dicho = cuadrar(Path(sys.argv[1]), str(ano + 1), Archivos(Path(sys.argv[3] + ".otro.xlsx")))
    no_son = [[una["linea"], una["diferencia"]] for una in dicho["diferencias"] if una["tipo"] == "anterior"]
    return [*no_son, dicho["partes"].get("anterior", {}).get("archivo")]
aqui = contra_el_anterior()
visto.las_demas = lambda *_: [{"persona": "Ana Solís", "cuadre": {"fecha": "2099", "texto": "Cuadra."}}]
print(json.dumps([aqui, contra_el_anterior()]))`,
    trabajo,
    String(ejercicio),
    en('bueno.xlsx'),
  ]);
  assert.deepEqual(
    ultimoJson(sigue.salida),
    [[['Inventarios', 700], 'bueno.xlsx'], [null]],
    'con el de antes no, si después otra compu cuadró el que se firmó',
  );
});

test('el papel que hizo otra compu del equipo también soporta su renglón, con su copia del legajo', () => {
  // Simulates papers made on another computer. Section 510 papers are copied out with their
  // workbook, and the local entries are then left waiting and without a run. `avance.leer` returns
  // the same object each time, so those edits reach the tie-out. The copies are taken before the
  // local entries change, or they would lose their own run. A second teammate offers the same
  // papers unapproved and without a copy, to check that the approved ones win.
  const guion = `
import json, sys
from pathlib import Path
from expediente import avance
from firma.cuadre import papeles
from firma.cuadre.cuadrar import Archivos, cuadrar
from fuentes.ligas import indice
from papeles.hechura import entregas
trabajo, ano, casa = Path(sys.argv[1]), sys.argv[2], Path(sys.argv[3])
def cuadrado(*otras):
    papeles.las_demas = lambda *_: [*otras]
    dicho = cuadrar(trabajo, ano, Archivos(casa / "bueno.xlsx"))
    return [dicho["partes"]["papeles"]["revisados"], [una["linea"] for una in dicho["diferencias"]], dicho["sin_leer"]]
aqui, suyo = cuadrado(), avance.leer(trabajo, ano)
hechos = []
for papel in suyo["papeles"]:
    if papel["rubro"] == "510" and (libro := entregas.papel_de(trabajo, papel.get("corrida"))):
        (casa / libro.name).write_bytes(libro.read_bytes())
        hechos.append({**papel, "estado": "revisado", "copia": {"lugar": libro.name}})
        papel.update(estado="espera", corrida=None, de_otra="otra")
avance.leer, indice.casa = lambda *_: suyo, lambda *_: casa
sin_copia = cuadrado({"papeles": [{**uno, "copia": None} for uno in hechos]})
# Otra más también los hizo: vale el que se aprobó.
sin_aprobar = {"papeles": [{**uno, "estado": "listo", "copia": None} for uno in hechos]}
print(json.dumps([aqui, cuadrado({"papeles": hechos}, sin_aprobar), sin_copia]))`;
  // Each result is the number of lines reviewed, the lines that differ, and what could not be
  // read.
  const [aqui, alla, sinCopia] = ultimoJson(
    python(['-c', guion, trabajo, String(ejercicio), aparte]).salida,
  ) as unknown as [number, string[], string[]][];
  // With the teammate's copy available the result has to be identical to the one obtained when the
  // papers were local.
  assert.deepEqual(alla, aqui);
  assert.match(sinCopia![2].join(), /que lleva otra compu, no está en el legajo/);
  // El que no se pudo leer está: su renglón se coteja a mano, y no es que no tenga papel.
  assert.deepEqual(sinCopia![1], aqui![1]);
});

test('la planeación trae todos los saldos y no soporta ninguno: el que nadie ha probado sale sin papel', () => {
  // `avance.leer` hands back one shared object, so changing a section or a paper here alters what
  // the next tie-out sees. Section 600 is first renamed and must still support its lines. Its
  // papers are then set back to pending without a run, and suppliers must appear as unsupported
  // although the planning lists that balance too.
  const guion = `
import json, sys
from pathlib import Path
from expediente import avance
from firma.cuadre.cuadrar import Archivos, cuadrar
trabajo, ano = Path(sys.argv[1]), sys.argv[2]
suyo = avance.leer(trabajo, ano)
avance.leer = lambda *_: suyo
def sin_papel():
    dicho = cuadrar(trabajo, ano, Archivos(Path(sys.argv[3])))
    return [una["linea"] for una in dicho["diferencias"] if una["tipo"] == "sin_papel"]
# Hay despachos que guardan el capital y los pasivos entre lo general.
next(uno for uno in suyo["rubros"] if uno["clave"] == "600")["nombre"] = "Generales"
en_generales = sin_papel()
for papel in suyo["papeles"]:
    if papel["rubro"] == "600":
        papel.update(estado="pendiente", corrida=None)
print(json.dumps([en_generales, sin_papel()]))`;
  const { salida } = python(['-c', guion, trabajo, String(ejercicio), en('bueno.xlsx')]);
  const [enGenerales, sinHacer] = ultimoJson(salida) as unknown as string[][];
  assert.deepEqual(enGenerales, []);
  assert.ok(sinHacer!.includes('Proveedores'));
});

test('el borrador que se quedó sin un ajuste no cuadra con su sumaria, aunque esa cifra esté en un papel', () => {
  // Takes the paper figures once and makes `_cifras` return that same list, so the edits made in
  // place with `cifras[:]` and `+=` are seen by the comparison. Each `cotejado` call builds
  // statements with just the lines under test. The inventory summary is lowered by 9,000 to
  // represent an adjustment the draft did not pick up, and an expense summary is added whose
  // detail of 700,000 and 50,000 adds up to 750,000.
  const guion = `
import json, sys
from pathlib import Path
from firma.cuadre import papeles
from firma.cuadre.estados import Estados, Renglon
from expediente import avance
trabajo, ano = Path(sys.argv[1]), int(sys.argv[2])
cifras = [*papeles._cifras(trabajo, str(ano), avance.leer(trabajo, str(ano)), [])]
papeles._cifras = lambda *_: cifras
def de(cual):
    return next(una for una in cifras if una.de_sumaria and una.de[0] == cual)
def cotejado(*renglones):
    suyos = [Renglon("Balance", "situacion", 0, titulo, "", (), {ano: cifra}) for titulo, cifra in renglones]
    dicho = papeles.cotejar(trabajo, ano, Estados(suyos, None, 1, [], [], []), set())
    return [[una["diferencia"], una["ref"]] for una in dicho.diferencias]
bruto, inventarios = de("Clientes").importes[0], de("Inventarios").importes[0]
estimacion = de("Estimación para cuentas de cobro dudoso").importes[0]
cifras[:] = [una._replace(importes=(inventarios - 9000,)) if una.de_sumaria and una.rubro == "520" else una for una in cifras]
cifras += [
    papeles.Cifra("810 · Sumaria de gastos", "810", (cual,), (cifra,), True, cual == "Sumaria de gastos")
    for cual, cifra in (("Gastos generales", 700_000), ("Depreciación", 50_000), ("Sumaria de gastos", 750_000))
]
print(json.dumps([-estimacion, [
    cotejado(("Cuentas por cobrar a clientes, neto", bruto)),
    cotejado(("Clientes", bruto), ("Depreciación acumulada", de("Depreciación acumulada").importes[0])),
    cotejado(("Clientes", bruto), ("Menos: cuentas incobrables", estimacion)),
    cotejado(("Clientes", bruto + estimacion)),
    cotejado(("Gastos generales", 700_000)),
    cotejado(("Inventarios", inventarios)),
]]))`;
  const [estimacion, dichos] = ultimoJson(
    python(['-c', guion, trabajo, String(ejercicio)]).salida,
  ) as unknown as [number, unknown];
  // The gross receivable is shown where the net belongs, so the excess is exactly the allowance.
  // It is expected twice: once for a line titled “neto”, and once when the draft's other line is
  // accumulated depreciation, which says nothing about the allowance.
  const sinRestarla = [[estimacion, '510 · Sumaria de clientes']];
  // The four cases after those two show the allowance on its own line, the net amount directly, an
  // expense that matches its own detail, and inventories. That last one must differ by 9,000 even
  // if another paper holds the draft's figure, because the summary is what counts.
  assert.deepEqual(dichos, [
    sinRestarla,
    sinRestarla,
    [],
    [],
    [],
    [[9000, '520 · Sumaria de inventarios']],
  ]);
});

test('lo que no es de su sumaria no cuadra, por lejos que quede; agrupado de otra manera, no es un error', () => {
  type Renglones = Record<string, number>;
  // Net fixed assets are 100,000 + 900,000 − 330,000 = 670,000. A line titled “neto” that says
  // 1,000,000 is therefore 330,000 too high, while the same amount is right when depreciation has
  // its own line.
  const fijo = { Mobiliario: 100_000, 'Equipo de transporte': 900_000, Depreciación: -330_000 };
  // Sales carry the credit sign of the ledger and the draft writes them positive. Net sales are
  // 950,000, so 1,000,000 under “Ventas netas” is off by the 50,000 of returns.
  const ventas = { Ventas: -1_000_000, Devoluciones: 50_000, Sueldos: 600_000 };
  // Operating expenses add up to 600,000 + 50,000 + 100,000 = 750,000. They may be shown whole, or
  // as 700,000 with depreciation apart.
  const gastos = { Ventas: -1_000_000, Sueldos: 600_000, Depreciación: 50_000, Renta: 100_000 };
  // The 870,000 of accounts payable is suppliers plus creditors, a valid grouping. Suppliers at
  // 80,000 instead of 800,000 must be reported as −720,000 however far off it is. Accumulated
  // results of 560,000 are the ledger's 500,000 plus the year's profit of 60,000, which the script
  // adds as its own line.
  const pasivo = { Proveedores: -800_000, Acreedores: -70_000, 'Resultados acumulados': -500_000 };
  // La sumaria, el borrador y sus diferencias.
  const casos: [string, Renglones, Renglones, number[], number?][] = [
    ['activo fijo', fijo, { 'Mobiliario y equipo, neto': 1_000_000 }, [330_000]],
    ['activo fijo', fijo, { 'Mobiliario y equipo': 1_000_000, Depreciación: 330_000 }, []],
    ['ingresos y gastos', ventas, { 'Ventas netas': 1_000_000 }, [50_000]],
    ['ingresos y gastos', ventas, { 'Ventas netas': 950_000 }, []],
    ['ingresos y gastos', ventas, { Ventas: 1_000_000, Devoluciones: -50_000 }, []],
    // El detalle que se llama como él es sólo de lo que se probó.
    ['ingresos y gastos', gastos, { 'Gastos de operación': 750_000 }, []],
    ['ingresos y gastos', gastos, { 'Gastos de operación': 700_000, Depreciación: 50_000 }, []],
    ['ingresos y gastos', gastos, { 'Gastos de operación': 800_000 }, [799_993]],
    // Si es de todo, al renglón le falta la renta.
    ['ingresos y gastos', gastos, { 'Gastos de operación': 650_000 }, [-100_000], 750_000],
    [
      'ingresos y gastos',
      gastos,
      { 'Gastos de operación': 700_000, Depreciación: 50_000 },
      [],
      750_000,
    ],
    [
      'ingresos y gastos',
      { ...gastos, Amortización: 30_000 },
      { 'Gastos de operación': 700_000, Depreciación: 50_000, Amortización: 30_000 },
      [],
      780_000,
    ],
    // La del balance es otra.
    [
      'ingresos y gastos',
      gastos,
      { 'Gastos de operación': 750_000, 'balance/Depreciación': -330_000 },
      [-280_000],
    ],
    ['pasivo y capital', pasivo, { Proveedores: 80_000 }, [-720_000]],
    ['pasivo y capital', pasivo, { 'Cuentas por pagar': 870_000 }, []],
    ['pasivo y capital', pasivo, { Proveedores: 300_000, 'Proveedores del exterior': 500_000 }, []],
    ['pasivo y capital', pasivo, { 'Resultados acumulados': 560_000 }, []],
  ];
  // Builds the summary from the accounts plus a total line, and gives each draft line a detail
  // figure of the same name worth 7 unless the case says otherwise. That 7 explains the 799,993:
  // no grouping of the accounts gives 800,000, so the comparison falls on the detail. A title may
  // carry its statement before a slash, as in “balance/Depreciación”; without one, `rpartition`
  // leaves that part empty and the line goes to `situacion`. That balance-sheet depreciation of
  // 330,000 is measured against the 50,000 and gives −280,000.
  const guion = `
import json, sys
from pathlib import Path
from firma.cuadre import papeles
from firma.cuadre.estados import Estados, Renglon
def cotejado(area, cuentas, renglones, _, detalle=7):
    def cifra(papel, de, importe, es_total=False):
        return papeles.Cifra(papel, "1", (de,), (importe,), papel == "Sumaria", es_total)
    papeles._cifras = lambda *_: [
        *(cifra("Sumaria", *una) for una in cuentas.items()), cifra("Sumaria", area, sum(cuentas.values()), True),
        *(cifra("Detalle", de, detalle) for de in renglones),
    ]
    de_cual = ((titulo.rpartition("/"), una) for titulo, una in renglones.items())
    suyos = [Renglon("B", clase or "situacion", 0, titulo, "", (), {2026: una}) for (clase, _, titulo), una in de_cual]
    estados = Estados([Renglon("R", "resultados", 0, "Utilidad neta", "", (), {2026: 60_000}), *suyos], None, 1, [], [], [])
    return [una["diferencia"] for una in papeles.cotejar(Path(sys.argv[1]), 2026, estados, {0}).diferencias]
print(json.dumps([cotejado(*caso) for caso in json.loads(sys.argv[2])]))`;
  assert.deepEqual(
    ultimoJson(python(['-c', guion, carpetaPasajera(), JSON.stringify(casos)]).salida),
    casos.map(caso => caso[3]),
  );
});

test('no cuadra una nota que no suma, ni el borrador al que le falta una nota o un año en un estado', () => {
  // Each change starts again from the good workbook and notes, so the three cases do not mix. The
  // first alters one cell of a note table, the second makes a balance line cite note 16, and the
  // third deletes the prior-year column from the results.
  const guion = `
import json, sys
from pathlib import Path
from docx import Document
from openpyxl import load_workbook
from firma.cuadre.cuadrar import Archivos, cuadrar
from firma.cuadre.visto import situacion_de
aparte = Path(sys.argv[3])
def dice(cambiar):
    libro, notas = load_workbook(aparte / "bueno.xlsx"), Document(aparte / "bueno.docx")
    cambiar(libro, notas)
    libro.save(aparte / "otro.xlsx"), notas.save(aparte / "otro.docx")
    dicho = cuadrar(Path(sys.argv[1]), sys.argv[2], Archivos(aparte / "otro.xlsx", aparte / "otro.docx"))
    return [situacion_de(dicho), *([una["hoja"], una["diferencia"]] for una in dicho["diferencias"]), *dicho["sin_leer"]]
print(json.dumps([
    dice(lambda _, notas: setattr(notas.tables[0].cell(1, 1), "text", "52,000.00")),
    dice(lambda libro, _: libro["Situación financiera"].cell(10, 2, 16)),
    dice(lambda libro, _: libro["Resultados"].delete_cols(4)),
]))`;
  // A note that does not add up is a difference with an amount. A cited note that is not there, or
  // a year without its column, leaves nothing to compare, so those two give `sin_revisar` and an
  // explanation instead of a number.
  assert.deepEqual(ultimoJson(python(['-c', guion, trabajo, String(ejercicio), aparte]).salida), [
    ['con_diferencias', ['Nota 3. Efectivo y equivalentes de efectivo', -27_000]],
    ['sin_revisar', 'el borrador cita la nota 16, que las notas no traen'],
    [
      'sin_revisar',
      `en el borrador, el estado de resultados no trae la columna de ${ejercicio - 1}: falta revisarla`,
    ],
  ]);
});

test('el balance que no cuadró detiene la fecha, también si fue en otra compu, hasta que cuadre en cualquiera', () => {
  // Takes this computer's own result in the form sent to the others, changes some fields and
  // presents it as a teammate's. Each `ver` call returns four counts: what blocks the signature,
  // mentions of the teammate's balance, mentions of the teammate's tie-out, and mentions of
  // figures that do not tie. The list is evaluated in order, so the final `cuadrar` runs while the
  // teammate's date is still 2099, and its own date must come out later than that.
  const alla = `
import json, sys
from datetime import date
from pathlib import Path
from equipo.entre_compus import papeles
from firma.caso import Caso
from firma.cuadre import visto
from firma.cuadre.cuadrar import Archivos, cuadrar
trabajo, ano = Path(sys.argv[1]), sys.argv[2]
suyo = visto.para_las_demas(trabajo, ano)
def ver(**cambios):
    papeles.las_demas = lambda *_: [{"persona": "Ana Solís", "cuadre": {**suyo, **cambios}}]
    dicho = visto.ver(Caso(trabajo, ano, date.today()))
    # Lo demás de ése también es lo último que se sabe.
    dicen = ("en la compu de Ana Solís, el balance", "del cuadre final, en la compu de Ana Solís: ", "no cuadran")
    return [len(dicho.impide), *(sum(dice in una for una in dicho.mas) for dice in dicen)]
print(json.dumps([suyo["balance"], ver(), ver(balance=not suyo["balance"], fecha="2099"), ver(balance=not suyo["balance"], fecha="2019"),
    ver(balance=None, fecha="2099-01-01T00:00:00.000Z"), cuadrar(trabajo, ano, Archivos(Path(sys.argv[3])))["fecha"] > "2099"]))`;
  const dicen = () =>
    ultimoJson(python(['-c', alla, trabajo, String(ejercicio), en('bueno.xlsx')]).salida);
  // El que se cuadra otra vez vale aunque el reloj de allá vaya adelante.
  assert.deepEqual(dicen(), [true, [0, 0, 0, 0], [1, 0, 0, 0], [0, 0, 0, 0], [0, 0, 1, 0], true]);
  cuadrar('--estados', en('malo.xlsx'), '--guardar');
  // The bad draft is now the local one. A newer balanced result elsewhere lifts the block and is
  // mentioned, an older one does not, and one with no verdict on the balance leaves the local
  // block standing.
  assert.deepEqual(dicen(), [false, [1, 0, 0, 1], [0, 1, 1, 0], [1, 0, 0, 1], [1, 0, 1, 0], true]);
});

/**
 * Builds workbooks out of dictionaries of sheets and rows, each imitating a way of laying out
 * statements, and prints what the reader and the sums make of them. `dice` rebuilds the workbook
 * from scratch, overwrites the cells given as “sheet!cell”, and returns the balance verdict, the
 * differences as type, line, column and amount, and what could not be decided. The verdict is
 * true, false, or null when there is nothing to judge it by. The keys of the final dictionary are
 * the names the test below reads.
 */
const OTROS = `
import json, sys
from pathlib import Path
from openpyxl import Workbook
from firma.cuadre.estados import estados_de
from firma.cuadre.sumas import sumar

def libro(hojas):
    hecho = Workbook()
    hecho.remove(hecho.active)
    for nombre, filas in hojas.items():
        hoja = hecho.create_sheet(nombre)
        for fila in filas:
            hoja.append(fila)
        hoja.merge_cells("A1:I1")
    return hecho

N = None
A_DOS_LADOS = {"BG": [
    ["Balances generales consolidados (miles de pesos)"], [],
    ["Activo", "Nota", 2026, 2025, N, "Pasivo", "Nota", 2026, 2025],
    ["Circulante:", N, N, N, N, "A corto plazo:"],
    ["Efectivo", 4, "$ 1,200", "$ 1,100", N, "Préstamos bancarios", 9, "$ 2,000", 1500],
    ["Clientes (Nota 5)", N, 5800, 5300, N, "Proveedores", N, 3600, 3450],
    ["Estimación de cobro dudoso", N, "(500)", "(500)", N, N, N, 5600, 4950],
    ["Inventarios", 6, 6500, 5900, N, "Beneficios a los empleados", 10, 700, 650],
    ["Total circulante", N, 13000, 11800, N, "Total del pasivo", N, 6300, 5600],
    ["Propiedades, planta y equipo, neto", "7,8", 8000, 8200, N, "Capital contable:"],
    [N, N, N, N, N, "Capital social", 11, 13000, 13000],
    [N, N, N, N, N, "Utilidad del ejercicio", N, 1700, "1,400"],
    [N, N, N, N, N, "Total capital contable", N, 14700, 14400],
    ["Suma el activo", N, 21000, 20000, N, "Suma el pasivo y el capital contable", N, 21000, 20000],
], "ER": [
    ["Estados de resultado integral de 2026 y 2025"], [N, "2026", "%", "2025", "%"],
    ["Ventas", 50000, "100%", 48000, "100%"], ["Costo de ventas", 35000, "70%", 34000, "71%"],
    ["Utilidad bruta", 15000, "30%", 14000, "29%"],
    ["Gastos de venta", 6000, "12%", 5800, "12%"], ["Gastos de administración", 5500, "11%", 5200, "11%"],
    ["Total de gastos", 11500, "23%", 11000, "23%"], ["Utilidad de operación", 3500, "7%", 3000, "6%"],
    ["Gastos financieros", "(800)", "2%", "(800)", "2%"], ["Impuestos a la utilidad", 1000, "2%", 800, "2%"],
    ["Utilidad neta", 1700, "3%", 1400, "3%"],
]}
# Como lo saca un sistema de contabilidad: sin años, y con lo del mes junto a lo del año.
DE_UN_SISTEMA = {"Hoja1": [
    ["Posición Financiera, Balance General al 31/Dic/2026"],
    ["A C T I V O", N, N, "P A S I V O"],
    ["BANCOS", N, 1200000.5, "PROVEEDORES", N, 500000],
    ["CLIENTES", N, 800000, "SUMA DEL PASIVO", N, 500000],
    [N, N, N, "CAPITAL SOCIAL", N, 1500000.5],
    ["SUMA DEL ACTIVO", N, 2000000.5, "SUMA DEL PASIVO Y CAPITAL", N, 2000000.5],
], "Hoja2": [
    ["Estado de Resultados del 01/Dic/2026 al 31/Dic/2026"], [N, "Periodo", "%", "Acumulado", "%"],
    ["Total Ingresos", 10, 100, 900000, 100], ["COSTO DE VENTAS", 7, 70, 600000, 67], ["Total Egresos", 7, 70, 600000, 67],
    ["Utilidad (o Pérdida)", 3, 30, 300100, 33],
]}
# Con pérdida, y con totales que no dicen de qué.
CON_PERDIDA = {"BG": [
    ["Balances generales"], [N, 2026, 2025], ["Activo"],
    ["Efectivo", 120100, 310200], ["Clientes", 200300, 250100], ["Total", 320400, 560300],
    ["Pasivo y capital"], ["Proveedores", 90200, 120100], ["Capital social", 430200, 430200],
    ["(Pérdida) utilidad del ejercicio", -200000, 10000], ["Total", 320400, 560300],
], "ER": [
    ["Estados de resultados"], [N, 2026, 2025],
    ["Ventas", 1000000, 1200000], ["Costo de ventas", 700000, 800000], ["Utilidad bruta", 300000, 400000],
    ["Gastos de operación", 320000, 310000], ["Pérdida en cambios, neta", 180000, 80000],
    ["(Pérdida) utilidad neta", -200000, 10000],
]}
# De una empresa de servicios, en miles y con el número de sus cuentas: lo que entra nombra cosas que restan, y el costo
# financiero va sin su signo.
DE_SERVICIOS = {"ER": [
    ["Estados de resultados"], ["Cuenta", "Concepto", 2026, 2025],
    [4101, "Honorarios", 9000, 9000], [4102, "Ingresos por comisiones", 1000, 0], [6101, "Gastos generales", 8000, 9100],
    [N, "Utilidad (pérdida) de operación", 2000, -100],
    [7101, "Gastos por intereses", 300, 300], [7201, "Intereses a favor", 20, 20],
    [N, "Resultado integral de financiamiento", 280, 280], [N, "Utilidad (pérdida) neta", 1720, -380],
]}
# Cada giro llama a sus costos a su manera; “(=)” y “(-)” van antes del nombre, y la parte de una asociada entra.
DE_OTRO_GIRO = {"ER": [
    ["Estados de resultados"], [N, 2026, 2025],
    ["Obra", 9000000, 8000000], ["Materiales", 4000000, 3500000], ["(-) Mano de obra", 2000000, 1800000],
    ["(=) Utilidad bruta", 3000000, 2700000], ["Sueldos", 700000, 650000], ["Combustibles", 150000, 90000],
    ["Participación en asociadas", 50000, 40000], ["(=) Utilidad neta", 2200000, 2000000],
]}
# Lo que entra, con sus gastos restados o no, también da 3,500,000.
DE_UNA_ESCUELA = {"ER": [
    ["Estado de resultados"], [N, 2026], ["Colegiaturas", 5000000], ["Inscripciones", 1000000], ["Becas", -500000],
    ["Ingresos netos", 5500000], ["Sueldos", 3000000], ["Materiales", 200000], ["Servicios", 300000],
    ["Gastos totales", 3500000], ["Remanente del ejercicio", 2000000],
]}
# En miles, con subtotales que no dicen que lo son; uno, redondeado.
EN_MILES = {"BG": [
    ["Balances generales (miles de pesos)"], [N, 2026, 2025],
    ["Bancos", 1250, 980], ["Clientes", 3400, 3100], ["Estimación para cuentas incobrables", -50, -40],
    ["Clientes, neto", 3350, 3060], ["Total activo circulante", 4600, 4040],
    ["Edificios", 5500, 5400], ["Depreciación acumulada", -1400, -1100], ["Inmuebles, neto", 4101, 4300],
    ["Total activo", 8701, 8340], ["Proveedores", 2701, 2640], ["Total pasivo", 2701, 2640],
    ["Capital social", 6000, 5700], ["Total capital contable", 6000, 5700],
]}
# Lo que resta en un balance, escrito sin su signo.
SIN_SIGNO = {"BG": [
    ["Balance general"], [N, 2026],
    ["Total activo", 900000], ["Préstamo bancario", 500000], ["Menos: porción circulante", 100000], ["Deuda a largo plazo", 400000],
    ["Total pasivo", 400000], ["Capital social", 530000], ["Pérdida del ejercicio", 30000], ["Total capital", 500000],
    ["Total pasivo y capital", 900000],
]}
# Sin el total de todo su capital: sólo el de cada parte.
EN_PARTES = {"BG": [
    ["Balance general"], [N, 2026], ["Bancos", 900000], ["Total activo", 900000], ["Proveedores", 200000], ["Total pasivo", 200000],
    ["Capital social", 500000], ["Total capital contribuido", 500000], ["Resultados", 200000], ["Total capital ganado", 200000],
]}
# En dos hojas, y con una utilidad que sólo se dice de paso.
EN_HOJAS = {"Activo": [["Balance general"], [N, 2026], ["Bancos", 900000], ["Total activo", 900000]], "Pasivo y capital": [
    ["Balance general"], [N, 2026], ["Proveedores", 200000], ["Total pasivo", 200000], ["Capital social", 700000],
    ["Total pasivo y capital", 900000],
], "ER": [
    ["Estado de resultados"], [N, 2026], ["Ventas", 900300], ["Gastos", 500100], ["Utilidad de operación", 400200],
    ["EBITDA", 450200], ["Intereses", 100100], ["Pérdida de operaciones discontinuadas", 50000], ["Utilidad neta", 250100],
]}
# Una columna de parciales: el último de cada grupo lleva junto su subtotal.
CON_PARCIALES = {"ER": [
    ["Estado de resultados de 2026"], ["Ventas", N, 1500000], ["Costo de ventas", N, 600000], ["Utilidad bruta", N, 900000],
    ["Gastos de venta", 150000], ["Gastos de administración", 50000, 200000], ["Utilidad de operación", N, 700000],
    ["Gastos financieros", 60000], ["Productos financieros", 10000, 50000], ["Utilidad neta", N, 650000],
]}
# Lo mismo en dos años y en miles, con cifras que parecen años y con lo que un año no hubo.
CON_PARCIALES_DE_DOS = {"ER": [
    ["Estados de resultados (miles de pesos)"], [N, "Parcial", 2026, "Parcial", 2025],
    ["Ventas", N, 2010, N, 1995], ["Costo de ventas", N, 900, N, 800], ["Utilidad bruta", N, 1110, N, 1195],
    ["Gastos de venta", 150, N, 120], ["Gastos de administración", 50, 200, N, 120], ["Utilidad de operación", N, 910, N, 1075],
    ["Gastos financieros", N, 60, N, 75], ["Pérdida en cambios", N, 10], ["Costo financiero", N, 70, N, 75],
    ["Utilidad neta", N, 840, N, 1000],
]}
# Sólo este año lleva parciales, y el costo sale de los inventarios.
CON_PARCIALES_DE_UNO = {"ER": [
    ["Estados de resultados"], [N, N, 2026, 2025], ["Ventas", N, 1000000, 900000],
    ["Inventario inicial", 100000], ["Compras", 500000], ["Inventario final", 150000, 450000, 390000],
    ["Utilidad bruta", N, 550000, 510000],
]}
# Con cifras redondas una es la resta de otras sin ser su total, y un activo a medio depreciar vale lo mismo que ella.
REDONDAS = {"BG": [
    ["Balance general"], [N, 2026], ["Total circulante", 1195120], ["Equipo de cómputo", 90000], ["Depreciación acumulada", -45000],
    ["Total no circulante", 45000], ["Total del activo", 1240120],
], "ER": [
    ["Estado de resultados"], [N, 2026], ["Ingresos", 8000000], ["Sueldos", 4000000], ["Honorarios", 500000],
    ["Arrendamiento", 600000], ["Depreciación", 100000], ["Total de gastos", 5200000], ["Utilidad de operación", 2800000],
]}
# Lo que queda paga impuestos, y es también de su patrimonio.
DE_UNA_FUNDACION = {"BG": [
    ["Balance general"], [N, 2026], ["Total activo", 900000], ["Proveedores", 200000], ["Total pasivo", 200000], ["Patrimonio", 560000],
    ["Excedente del ejercicio", 140100], ["Total patrimonio", 700100], ["Total pasivo y patrimonio", 900000],
], "EA": [
    ["Estado de actividades"], [N, 2026], ["Donativos", 900300], ["Gastos de programas", 700100],
    ["Excedente de ingresos sobre gastos", 200200], ["Impuesto sobre la renta", 60200], ["Excedente neto", 140000],
]}
# Redondas, y con otro renglón después del subtotal que no dice que lo es; el costo financiero va sin su signo.
REDONDAS_DE_MAS = {"BG": [
    ["Balance general"], [N, 2026], ["Total activo circulante", 600000], ["Terreno", 500000], ["Edificio", 400000],
    ["Depreciación acumulada", -100000], ["Inmuebles, neto", 800000], ["Intangibles", 5000], ["Total activo no circulante", 805000],
    ["Total activo", 1405000],
], "ER": [
    ["Estado de resultados"], [N, 2026], ["Ventas", 4900023], ["Costo de ventas", 4200056], ["Utilidad de operación", 699967],
    ["Gastos financieros", 70011], ["Productos financieros", 10011], ["Costo financiero neto", 60000], ["Utilidad neta", 639967],
]}
DE_UNA_ASOCIACION = {"EA": [
    ["Estados de actividades"], [N, 2026], ["Donativos", 900000], ["Gastos de programas", 600000],
    ["Gastos de administración", 100000], ["Gastos totales", 700500], ["Cambio neto en el patrimonio contable", 201000],
]}
ruta = Path(sys.argv[1], "otros.xlsx")

def dice(cambios, de=A_DOS_LADOS):
    hecho = libro(de)
    for lugar, valor in cambios.items():
        hoja, _, celda = lugar.partition("!")
        hecho[hoja][celda].value = valor
    hecho.save(ruta)
    estados = estados_de(ruta, 2026)
    suma = sumar(estados, 2026)
    return [suma.balance, [[d["tipo"], d["linea"], d["columna"], d["diferencia"]] for d in suma.diferencias], suma.sin_saber], estados

bien, estados = dice({})
print(json.dumps({
    "bien": bien, "de_un_sistema": dice({}, DE_UN_SISTEMA)[0],
    "con_perdida": [dice(una, CON_PERDIDA)[0] for una in ({}, {"ER!B8": -210000}, {"BG!B6": 320500}, {"ER!B6": 390000})],
    "al_reves": [[d[1] for d in dice(una, CON_PERDIDA)[0][1]] for una in (
        {"ER!B8": 200000}, {"BG!B10": 200000}, {"BG!A10": "Utilidad del ejercicio", "BG!B10": 200000, "BG!B9": 30200},
        {"BG!A5": "Clientes, neto", "BG!B5": -200300, "BG!A6": "Total activo"}, {"ER!A8": "Pérdida neta", "ER!B8": 200000},
    )],
    "de_servicios": [dice(una, DE_SERVICIOS)[0] for una in ({}, {"ER!C10": 1680})],
    "de_otro_giro": [dice(una, DE_OTRO_GIRO)[0][1:] for una in ({}, {"ER!B10": 2300000})],
    "de_una_escuela": dice({}, DE_UNA_ESCUELA)[0][1:], "de_una_fundacion": dice({}, DE_UNA_FUNDACION)[0],
    "en_miles": [dice(una, EN_MILES)[0] for una in ({}, {"BG!B7": 4900})],
    "en_hojas": [dice(una, EN_HOJAS)[0] for una in ({}, {"Activo!B3": 900100, "Activo!B4": 900100})],
    "en_partes": [dice(una, EN_PARTES)[0][:1] for una in ({}, {"BG!B4": 910000})],
    "sin_signo": dice({}, SIN_SIGNO)[0], "de_una_asociacion": dice({}, DE_UNA_ASOCIACION)[0][1],
    "con_parciales": [dice(una, CON_PARCIALES)[0] for una in ({}, {"ER!C6": 210000})],
    "de_dos": [dice(una, CON_PARCIALES_DE_DOS)[0][1:] for una in ({}, {"ER!C7": 210}, {"ER!E7": 130}, {"ER!E12": 1010})],
    "de_uno": dice({}, CON_PARCIALES_DE_UNO)[0], "redondas": [dice({}, de)[0] for de in (REDONDAS, REDONDAS_DE_MAS)],
    "unidad": estados.unidad, "por": estados.por, "sin_leer": estados.sin_leer,
    "notas": {r.titulo: r.notas for r in estados.renglones if r.notas},
    "mal": [dice(una)[0][:2] for una in (
        {"BG!C14": 21500}, {"BG!D9": 11900}, {"BG!H12": 1750}, {"ER!B9": 3600}, {"BG!A14": "Otra cosa"},
        # Redondear a miles no disculpa dos totales escritos.
        {"BG!C14": 21001},
    )],
}))
`;

test('lee el estado como lo acomode cada despacho, y de un total que no es la suma dice cuánto', () => {
  const { salida } = python(['-c', OTROS, aparte]);
  // biome-ignore lint/suspicious/noExplicitAny: lo que imprime el guion de arriba
  const dicho = ultimoJson(salida) as any;
  const { bien, mal, notas, unidad, por, de_un_sistema, con_perdida, de_servicios, en_miles } =
    dicho;
  // Both sides share one sheet, and the liabilities hold an untitled subtotal: 2,000 + 3,600 =
  // 5,600, plus 700 makes 6,300. Adding that 5,600 as one more account would break the total.
  assert.deepEqual(bien, [true, [], []]);
  // The accumulated column is the one that counts: 900,000 − 600,000 = 300,000 against the 300,100
  // written. The month's column, 10 − 7 = 3, adds up and would hide the difference.
  const utilidad = ['suma', 'Utilidad (o Pérdida)', 'importe', 100];
  assert.deepEqual(de_un_sistema, [true, [utilidad], []]);
  // The untouched loss is 300,000 − 320,000 − 180,000 = −200,000. Writing −210,000 breaks two
  // things with opposite signs: the results are 10,000 too low, and the equity line is 10,000
  // above them. With expenses of 390,000 the loss should be −270,000, so the −200,000 written is
  // 70,000 too high.
  assert.deepEqual(con_perdida, [
    [true, [], []],
    [
      true,
      [
        ['suma', '(Pérdida) utilidad neta', 'importe', -10000],
        ['suma', '(Pérdida) utilidad del ejercicio', 'importe', 10000],
      ],
      [],
    ],
    // Un “Total” a secas puede ser el de una parte: de él no se dice que el balance no cuadra.
    [null, [['suma', 'Total', 'importe', 100]], []],
    // Es mucho para lo que quedó, y poco para lo que se resta.
    [true, [['suma', '(Pérdida) utilidad neta', 'importe', 70000]], []],
  ]);
  // Una pérdida sin su signo se lee como utilidad, salvo que su título diga que sólo es pérdida.
  const enElCapital = '(Pérdida) utilidad del ejercicio';
  // One entry per sign change made in the script, with just the titles reported. The last is empty
  // because the line is called “Pérdida neta” there, so a positive 200,000 can be read as a loss.
  assert.deepEqual(dicho.al_reves, [
    ['(Pérdida) utilidad neta', enElCapital],
    [enElCapital],
    ['Utilidad del ejercicio'],
    ['Total activo'],
    [],
  ]);
  // The current portion subtracts because of “Menos”: 500,000 − 100,000 = 400,000, which the next
  // line repeats as long-term debt. The loss subtracts because of its title: 530,000 − 30,000 =
  // 500,000.
  assert.deepEqual(dicho.sin_signo, [true, [], []]);
  // Equity has no overall total, so the balance is tested with its parts: 200,000 + 500,000 +
  // 200,000 = 900,000. Raising the assets to 910,000 must make it fail.
  assert.deepEqual(dicho.en_partes, [[true], [false]]);
  // Bank and total assets are both raised by 100, so the assets sheet still adds up by itself. The
  // difference appears only when it is compared with the other sheet.
  assert.deepEqual(dicho.en_hojas, [
    [true, [], []],
    [false, [['balance', 'El balance', 'importe', 100]], []],
  ]);
  // Expenses add up to 700,000, so the 700,500 written is 500 too high. The change in equity is
  // then measured from the written subtotal, 900,000 − 700,500 = 199,500, which gives 1,500;
  // starting from the recomputed 700,000 would give 1,000 and count the first error again.
  assert.deepEqual(dicho.de_una_asociacion, [
    ['suma', 'Gastos totales', 'importe', 500],
    ['suma', 'Cambio neto en el patrimonio contable', 'importe', 1500],
  ]);
  // The two overall totals agree at 900,000, so the balance holds, yet 200,000 + 700,100 is
  // 900,100 and the closing total falls 100 short. The surplus in equity, 140,100, is compared
  // with the one after tax, 200,200 − 60,200 = 140,000.
  assert.deepEqual(dicho.de_una_fundacion, [
    true,
    [
      ['suma', 'Total pasivo y patrimonio', 'importe', -100],
      ['suma', 'Excedente del ejercicio', 'importe', 100],
    ],
    [],
  ]);
  // Such a subtotal has no title of its own because it sits beside the last item of its group, so
  // the message has to name it after that item.
  const deGastos = 'El subtotal de “Gastos de administración”';
  const subtotal = ['suma', deGastos, 'importe', 10000];
  // 150,000 + 50,000 = 200,000 goes in the outer column. Changing it to 210,000 is reported once,
  // there, and the operating profit that follows is not reported as well. The verdict on the
  // balance is null because the workbook has no balance sheet.
  assert.deepEqual(dicho.con_parciales, [
    [null, [], []],
    [null, [subtotal], []],
  ]);
  // Each year has its own partial column. In the prior year just the selling expenses have a
  // partial, so the 130 written against 120 is named after them even though it sits in the
  // administration row. The sales of 2010 and 1995 must be read as amounts and not as years.
  assert.deepEqual(dicho.de_dos, [
    [[], []],
    [[['suma', deGastos, 'importe', 10]], []],
    [[['suma', 'El subtotal de “Gastos de venta”', 'anterior', 10]], []],
    [[['suma', 'Utilidad neta', 'anterior', 10]], []],
  ]);
  // Three layouts where nothing is wrong and nothing may be reported. In the first, the cost comes
  // out of 100,000 + 500,000 − 150,000 = 450,000, with the closing inventory subtracting. None of
  // the three has both sides of a balance, hence the null.
  assert.deepEqual([dicho.de_uno, ...dicho.redondas], Array(3).fill([null, [], []]));
  // The account number takes the first column, so 2026 is column C. Financing cost is 300 − 20 =
  // 280 and subtracts although it is written positive: 2,000 − 280 = 1,720, and the 1,680 written
  // is 40 short.
  assert.deepEqual(de_servicios, [
    [null, [], []],
    [null, [['suma', 'Utilidad (pérdida) neta', 'importe', -40]], []],
  ]);
  // The share in associates adds while wages and fuel subtract: 3,000,000 − 700,000 − 150,000 +
  // 50,000 = 2,200,000. Writing 2,300,000 leaves 100,000 unexplained.
  assert.deepEqual(dicho.de_otro_giro, [
    [[], []],
    [[['suma', '(=) Utilidad neta', 'importe', 100000]], []],
  ]);
  // Scholarships are negative already, so income is 5,000,000 + 1,000,000 − 500,000 = 5,500,000;
  // less 3,500,000 of expenses, it leaves the 2,000,000 stated.
  assert.deepEqual(dicho.de_una_escuela, [[], []]);
  // Net property is 5,500 − 1,400 = 4,100 but is written 4,101, and one unit of rounding is
  // accepted when figures are in thousands. An error of 300 in current assets, 4,900 against 1,250
  // + 3,350, is still reported.
  assert.deepEqual(en_miles, [
    [true, [], []],
    [true, [['suma', 'Total activo circulante', 'importe', 300]], []],
  ]);
  assert.deepEqual([unidad, por, dicho.sin_leer], ['miles de pesos', 1000, []]);
  // A note cited inside the title is taken out of it, so “Clientes (Nota 5)” becomes “Clientes”
  // with note 5, and “7,8” in the notes column is two notes rather than a number.
  assert.deepEqual(
    [notas.Clientes, notas['Propiedades, planta y equipo, neto']],
    [['5'], ['7', '8']],
  );
  // One entry per change, in the script's order. Total assets at 21,500 fails twice, against the
  // other side and against its own sum. A profit of 1,750 leaves the equity total 50 short and
  // differs from the results by 50. Operating profit at 3,600 is blamed alone, not the net profit
  // that follows from it. Without a recognisable total the verdict is null. At 21,001 the sum
  // tolerates the unit, but the two totals may not differ by it.
  assert.deepEqual(mal, [
    [
      false,
      [
        ['balance', 'El balance', 'importe', 500],
        ['suma', 'Suma el activo', 'importe', 500],
      ],
    ],
    [true, [['suma', 'Total circulante', 'anterior', 100]]],
    [
      true,
      [
        ['suma', 'Total capital contable', 'importe', -50],
        ['suma', 'Utilidad del ejercicio', 'importe', 50],
      ],
    ],
    [true, [['suma', 'Utilidad de operación', 'importe', 100]]],
    [null, []],
    [false, [['balance', 'El balance', 'importe', 1]]],
  ]);
});

test('lo que no se puede leer se dice, con su archivo, y nada queda anotado', () => {
  // Two files with a valid extension and unusable content, and a workbook that opens well but is
  // in English: each has to fail with its own explanation.
  writeFileSync(en('roto.xlsx'), 'no es un Excel');
  writeFileSync(en('vacio.pdf'), '%PDF-1.4');
  libro(aparte, 'ingles.xlsx', [
    ['Balance Sheet', 2026],
    ['Total assets', 100],
  ]);
  // Kept to prove that a failed run with `--guardar` leaves the saved tie-out untouched.
  const antes = ver();
  // Each refusal names the file or says what is wrong with it. The last case depends on the
  // next-year workbook that an earlier test left in `aparte`.
  const casos: [string[], RegExp][] = [
    [['--estados', en('ingles.xlsx')], /están en inglés/],
    [['--estados', en('dictaminados.pdf')], /va en Excel/],
    [['--estados', en('roto.xlsx')], /“roto\.xlsx” no se pudo abrir/],
    [['--estados', en('no_esta.xlsx')], /No está “no_esta\.xlsx”/],
    [['--estados', '/mnt/q/Añil/borrador.xlsx'], /^Varemo no alcanza “borrador\.xlsx”/],
    [['--estados', en('bueno.xlsx.otro.xlsx')], /es de \d+: elige el borrador de/],
  ];
  for (const [args, frase] of casos) assert.match(cuadrar(...args, '--guardar').falla!, frase);
  assert.deepEqual(ver(), antes);

  // El mismo borrador no es lo dictaminado: coincidiría siempre.
  const mismo = ['--anterior', en('bueno.xlsx'), '--guardar'];
  // The draft itself can be read, so this run does save. The unreadable notes and the false prior
  // year are left out of the parts and explained in `sin_leer`, rather than stopping everything.
  cuadrar('--estados', en('bueno.xlsx'), '--notas', en('vacio.pdf'), ...mismo);
  const { sin_leer = [], archivos, partes } = ver();
  assert.match(sin_leer.join(), /“vacio\.pdf”.*“bueno\.xlsx” no es de/);
  assert.deepEqual(
    [archivos!.notas, partes!.notas, partes!.anterior],
    [undefined, undefined, undefined],
  );
});

/**
 * Writes four note titles in eight heading styles. After each title come lines that resemble a
 * heading: a sentence with numbers, an inner list that starts with “1.”, a term in days and a
 * vehicle amount. A style passes if the titles found are exactly the four, in order. What gets
 * printed are the styles that fail.
 */
const ENCABEZADAS = `
import json
from firma.cuadre.notas import _empiezan
from firma.cuadre.tablas import Pieza

titulos = ["Actividades de la empresa", "Bases de preparación", "Efectivo", "Clientes"]
adentro = ["Vende 3 productos desde 2001.", "1. Una lista adentro", "30 días de crédito.", "Vehículos 1,250,300"]

def hallo(forma):
    dichos = []
    for n, titulo in enumerate(titulos):
        como = {"n": n + 1, "r": ("I", "II", "III", "IV")[n], "l": ("uno", "dos", "tres", "cuatro")[n]}
        dichos += [forma.format(titulo, **como), *adentro]
    return [titulo for _, _, titulo in _empiezan([[Pieza(0, 9, dicho)] for dicho in dichos])] == titulos

formas = ["Nota {n}. {0}", "{n}. {0}", "{n} {0}", "({n}) {0}", "{r}. {0}", "Nota {l}. {0}", "NOTA {r} – {0}", "{0}"]
print(json.dumps([forma for forma in formas if not hallo(forma)]))
`;

/**
 * Compares a single bank line, 4,250,000 for 2025 and 3,900,000 for 2024, with a note made of
 * sentences or of a table, and prints the columns that do not tie. The table has no total row:
 * 2025 adds up to 4,250,000, but 2024 gives 3,800,000 + 110,000 = 3,910,000, so that year must
 * come out as different.
 */
const EN_SU_TEXTO = `
import json
from firma.cuadre.contra_notas import contra_notas
from firma.cuadre.estados import Estados, Renglon
from firma.cuadre.notas import Nota, Notas, _llenar
from firma.cuadre.tablas import Pieza, de_un_renglon

SIN_TOTAL = ["            2025        2024", "Norte    4,000,000   3,800,000", "Valle      250,000     110,000"]

def dice(*textos, tabla=()):
    nota = Nota("3", "Bancos")
    _llenar(nota, [*([Pieza(0, 9, texto)] for texto in textos), *map(de_un_renglon, tabla)])
    bancos = Renglon("Balance", "balance", 0, "Bancos", "", ("3",), {2025: 4250000.0, 2024: 3900000.0})
    estados = Estados([bancos], None, 1, [], [], [])
    return [una["columna"] for una in contra_notas(estados, Notas([nota], 1), set(), 2025).diferencias]

print(json.dumps([dice(tabla=SIN_TOTAL), dice("Saldos de 2025", "Bancos suma 4,250,000")] + [dice(texto) for texto in (
    "Bancos suma 4,250,000 en 2025",
    "Bancos suma $4'250,000.00 en 2025",
    "Bancos suma $4,250,000 al 31 de diciembre de 2025 y $3,900,000 en 2024.",
    "Bancos suma 3,900,000 en 2025 y 4,250,000 en 2024.",
    "La cuenta de 4,250,000 abierta en 2019.",
)]))
`;

test('un renglón que cita muchas notas no detiene el cuadre', () => {
  // Fourteen notes with eight candidate amounts each give 8^14 combinations, over four trillion,
  // so trying them one by one would not end. The timer kills the process after three seconds of
  // its own processor time, which turns a slow search into a failed assertion. The amount is built
  // from the largest candidate of each note, so a match exists and the result is `None`.
  const guion = `
import signal
from firma.cuadre.contra_notas import _comparar
from firma.cuadre.estados import Renglon
from firma.cuadre.notas import Nota
signal.setitimer(signal.ITIMER_VIRTUAL, 3)
notas = [Nota(str(n), "", [(10.0 ** k + n, "Total", 2026) for k in range(8)]) for n in range(14)]
renglon = Renglon("Balance", "activo", 0, "Otros", "", tuple(map(str, range(14))), {2026: sum(10.0 ** 7 + n for n in range(14))})
print(_comparar(renglon, 2026, "importe", notas, 1, 1))`;
  assert.equal(python(['-c', guion]).salida.trim(), 'None');
});

test('una cifra que la nota dice en su texto vale para el año que ahí dice', () => {
  // The results follow the order in which the script prints them. In the sixth, the sentence gives
  // each amount to the wrong year, so both columns differ even though both numbers appear in the
  // text.
  assert.deepEqual(ultimoJson(python(['-c', EN_SU_TEXTO]).salida), [
    // Sin su total, vale lo que suma.
    ['anterior'],
    // De un año que no nombra, no dice nada.
    [],
    [],
    [],
    [],
    ['importe', 'anterior'],
    ['anterior'],
  ]);
});

test('cuando nadie dice que sus cifras van en miles, una que coincide por casualidad no lo esconde', () => {
  // In the first call the 5,000 coincides at face value, but five figures match at a thousand
  // times their size, so the scale is 0.001. In the second only the coincidence matches and the
  // scale stays 1. In the third a single match by a thousand is too little evidence to change it.
  const guion = `from firma.cuadre.medidas import escala
miles = [15000, 9000, 5000, 2200, 1250]
print(escala(miles, [5000, *(1000 * una for una in miles)], 1), escala(miles, [5000, 777], 1))
print(escala(miles, [2200000, 777], 1))`;
  assert.equal(python(['-c', guion]).salida.trim(), '0.001 1\n1');
});

test('un estado va en dólares si lo dice su encabezado, no porque tenga una cuenta en dólares', () => {
  // The first two lines are headings that state the unit, the second with its factor of 1000. The
  // third names dollars inside an account that has an amount, so no unit may be taken from it.
  const guion = `from firma.cuadre.estados import unidad_de
from firma.cuadre.tablas import Leido, Tabla, de_un_renglon
for uno in ("(Cifras expresadas en dólares)", "Expresado en miles de dólares", "Bancos en dólares   1,200"):
    print(unidad_de(Leido([Tabla("Balance", [de_un_renglon(uno)])], [])))`;
  assert.deepEqual(python(['-c', guion]).salida.trim().split('\n'), [
    "('dólares', 1)",
    "('miles de dólares', 1000)",
    '(None, 1)',
  ]);
});

test('las notas en Word van en miles si lo dice el encabezado de sus páginas', () => {
  // The unit is written in the page header and nowhere in the body, so reading the paragraphs
  // alone would leave the factor at 1.
  const guion = `import sys
from pathlib import Path
from cimientos.formato import documento
from firma.cuadre.notas import notas_de
ruta = Path(sys.argv[1])
documento.escribir(ruta, "## Nota 1. Bancos\\n\\nSuman 1,250.", encabezado="Cifras en miles de pesos")
print(notas_de(ruta).por)`;
  assert.equal(python(['-c', guion, en('en_miles.docx')]).salida.trim(), '1000');
});

test('una diferencia en dólares no se mide contra la materialidad, que va en pesos, y se dice', () => {
  // Ties out the bad draft again on each call, so the unit forced in the previous call does not
  // carry over. It then rewrites the unit in the saved record and returns whether some difference
  // is marked as weighing and whether the reading warns about dollars.
  const enSuUnidad = (unidad: string) => {
    cuadrar('--estados', en('malo.xlsx'), '--guardar');
    const guion = `import sys
from pathlib import Path
from expediente import cuadre_final
cual = Path(sys.argv[1]), sys.argv[2]
cuadre_final.guardar(*cual, {**cuadre_final.del_ejercicio(*cual), "unidad": sys.argv[3], "por": 1000})`;
    python(['-c', guion, trabajo, String(ejercicio), unidad]);
    const { diferencias = [], sin_leer = [] } = ver();
    return [diferencias.some(una => una.pesa), /van en dólares/.test(sin_leer.join())];
  };
  assert.deepEqual(enSuUnidad('miles de pesos'), [true, false]);
  // The differences are the same in both calls. In dollars none may be marked as weighing, and the
  // warning takes its place.
  assert.deepEqual(enSuUnidad('miles de dólares'), [false, true]);
});

/** Cada página acomoda sus columnas a su modo, y la que sigue ya no dice los años. */
const DICTAMINADO = `
import json
from firma.cuadre.estados import estados_en
from firma.cuadre.tablas import Leido, Tabla, de_un_renglon
paginas = """Estados de situación financiera
                        Nota             2025             2024
Bancos                  4             980,000          979,000
Cuentas por             5           3,100,000        3,099,000
cobrar, neto
Proveedores       8    1,900,000     1,899,000
Reserva legal          150,000       149,000"""
filas = [de_un_renglon(uno) for uno in paginas.split("\\n")]
estados = estados_en(Leido([Tabla("Documento", filas)], []), False, 2025)
print(json.dumps([[r.titulo, r.notas, [*r.cifras.values()]] for r in estados.renglones]))`;

test('un dictaminado en PDF se lee también en su segunda página, y con los títulos que siguen abajo', () => {
  // “Cuentas por” has its figures in the first line and its title ends in the next, so the two are
  // joined. Suppliers and the legal reserve sit at other positions with no year heading, yet keep
  // the same order of years. The 8 is read as a note, and the reserve, which cites none, gets an
  // empty list.
  assert.deepEqual(ultimoJson(python(['-c', DICTAMINADO]).salida), [
    ['Bancos', ['4'], [980_000, 979_000]],
    ['Cuentas por cobrar, neto', ['5'], [3_100_000, 3_099_000]],
    ['Proveedores', ['8'], [1_900_000, 1_899_000]],
    ['Reserva legal', [], [150_000, 149_000]],
  ]);
});

test('las notas se distinguen como las encabece cada despacho; sin número, lo demás se cuadra y se dice', () => {
  // The titles without any number are the one style that is not recognised; the other seven are.
  assert.deepEqual(ultimoJson(python(['-c', ENCABEZADAS]).salida), ['{0}']);
  const sin = `
from docx import Document
import sys
documento = Document()
for dicho in ("Actividades", "La empresa vende.", "Inventarios", "Suman 4,250,000"):
    documento.add_paragraph(dicho)
documento.save(sys.argv[1])`;
  python(['-c', sin, en('sin_numero.docx')]);
  // Notes that cannot be told apart do not stop the tie-out: the rest is saved and the reason goes
  // to `sin_leer`.
  cuadrar('--estados', en('bueno.xlsx'), '--notas', en('sin_numero.docx'), '--guardar');
  assert.match(ver().sin_leer!.join(), /“sin_numero.docx” no se distingue dónde empieza cada nota/);
  // Se dieron: no se dice que faltaron.
  assert.equal(ver().archivos!.notas_sin_leer, 'sin_numero.docx');

  // Con las del año pasado por error, lo de este año quedaría sin revisar y se leería que cuadra.
  const deAntes = `
from docx import Document
import sys
documento = Document(sys.argv[1])
for tabla in documento.tables:
    for celda in tabla.rows[0].cells:
        if celda.text.isdigit():
            celda.text = str(int(celda.text) - 1)
documento.save(sys.argv[2])`;
  python(['-c', deAntes, en('bueno.docx'), en('de_antes.docx')]);
  cuadrar('--estados', en('bueno.xlsx'), '--notas', en('de_antes.docx'), '--guardar');
  assert.match(ver().sin_leer!.join(), /“de_antes.docx” no es de \d+: sus notas/);
  // The wrong-year notes count as not compared, so no part for notes may appear in the result.
  assert.equal(ver().partes!.notas, undefined);
});

test('lo que se llama parecido no siempre es lo mismo', () => {
  // Pairs that must be taken as the same line in spite of different words. Python returns the
  // pairs it accepts, in order, and they must be exactly these: losing one here or accepting one
  // from the next list breaks the same assertion.
  const iguales = [
    ['Cuentas por cobrar a clientes, neto', 'Clientes'],
    ['Otras cuentas por cobrar, neto', 'Sumaria de otras cuentas por cobrar'],
    ['ISR diferido', 'Impuesto a la utilidad diferido'],
    ['ISR', 'Impuestos a la utilidad'],
    ['Cuentas y documentos por cobrar', 'Clientes'],
    ['Costos', 'Costo de ventas'],
    ['Costo de los servicios', 'Costo de ventas'],
    ['Costo integral de financiamiento', 'Intereses y comisiones'],
    ['Ingresos procedentes de contratos con clientes', 'Ventas netas'],
    ['Muebles y equipo, neto', 'Activo fijo'],
    ['Documentos por pagar a bancos', 'Préstamos bancarios'],
  ];
  // Pairs that share words but are different things. “Otras” and “Otros” set a line apart from the
  // main one, two taxes are not interchangeable, and an expense does not match a summary that
  // mixes income and expenses.
  const distintas = [
    ['Otras cuentas por cobrar', 'Sumaria de clientes'],
    ['Otros ingresos', 'Ventas netas'],
    ['Otros ingresos (gastos), neto', 'Gastos de venta'],
    ['IVA por pagar', 'ISR por pagar'],
    ['ISR', 'Sumaria de impuestos'],
    ['Gastos de venta', 'Sumaria de ingresos y gastos'],
  ];
  // Also checks the looser question of which area a line belongs to: selling expenses go with
  // operating expenses, not with income, despite the word “venta”.
  const guion = `import json, sys
from firma.cuadre.nombres import es_el_mismo, son_de_lo_mismo
print(json.dumps([[par for par in json.loads(sys.argv[1]) if es_el_mismo(*par)],
    [area for area in ("Ingresos", "Gastos de operación") if son_de_lo_mismo("Gastos de venta", area)]]))`;
  const { salida } = python(['-c', guion, JSON.stringify([...iguales, ...distintas])]);
  assert.deepEqual(ultimoJson(salida), [iguales, ['Gastos de operación']]);
});

test('un registro al que se le dañó algo por dentro no detiene la fecha para siempre: se puede cuadrar otra vez', () => {
  const { calendario, dejar } = auditoriaPorFirmar();
  // Leaves null where a list is expected, in the tie-out and in the risks. The tie-out must then
  // read as not done, which can be solved by doing it again, and the word “dañado” must not appear
  // among what blocks the signature.
  dejar('cuadre_final', { ejercicios: { 2026: { fecha: '2027-02-18', diferencias: null } } });
  dejar('riesgos', { ejercicios: { 2026: { riesgos: null } } });
  const { antes_de_firmar, cuadre_final } = calendario();
  assert.equal(cuadre_final.situacion, 'sin_cuadrar');
  assert.doesNotMatch(antes_de_firmar.impide.join(), /dañado/);
});

test('de unas notas de Word se leen las columnas hechas con tabuladores, y la llamada a una nota no es de la cifra, tampoco en PDF', () => {
  // Writes the same problem in Word, PDF and Excel. In Word the note mark is a superscript run
  // right after the amount, so joining the plain text would read 4,250,0001. In the PDF, the text
  // between tildes is replaced by drawing operators that shrink and raise it, then restore the
  // size and the baseline. The workbook states its unit in the printed page header and not in a
  // cell.
  const guion = `
import json, re, sys
from pathlib import Path
from docx import Document
from firma.cuadre.notas import notas_de
documento, ruta = Document(), Path(sys.argv[1], "Notas.docx")
documento.sections[0].header.paragraphs[0].text = "Cifras en miles de pesos"
for renglon in ("Nota 1. Inventarios", "\\t2026\\t2025", "Materia prima\\t$\\t640\\t$\\t1,520", "Nota 2. Préstamos"):
    documento.add_paragraph(renglon)
con_llamada = documento.add_paragraph("Se deben $4,250,000")
con_llamada.add_run("1").font.superscript = True
documento.save(ruta)
notas = notas_de(ruta)
from auditorias.ejemplo.pdf import pdf
# La llamada va más chica y más arriba; en el mismo renglón, 8502 sí lo es.
renglones = ("Nota 1. Seguros", f"{'':30}2026{'':6}2025", f"{'Pagados':30}850~2~{'':6}8502", "Nota 2. Terrenos", "Son $4,250,000~(1)~, por pagar")
en_alto = rb") Tj /L 5 Tf 3 Ts (\\1) Tj /L 8.5 Tf 0 Ts ("
dicho = re.sub(rb"~(.+?)~", en_alto, pdf("Notas", renglones))
ruta.with_suffix(".pdf").write_bytes(dicho)
en_pdf = [nota.cifras for nota in notas_de(ruta.with_suffix(".pdf")).todas]
from openpyxl import Workbook
from firma.cuadre.estados import unidad_de
from firma.cuadre.tablas import leer
libro = Workbook()
libro.active.append(["Bancos", 5])
libro.active.oddHeader.center.text = "Miles de pesos"
libro.save(ruta.with_suffix(".xlsx"))
unidad, _ = unidad_de(leer(ruta.with_suffix(".xlsx")))
print(json.dumps([unidad, en_pdf, notas.por, *(nota.cifras for nota in notas.todas)]))`;
  const { salida } = python(['-c', guion, carpetaPasajera()]);
  const [unidad, enPdf, por, inventarios, prestamos] = JSON.parse(salida);
  assert.equal(unidad, 'miles de pesos');
  // The peso sign has a tab position of its own and must not shift the amounts away from their
  // years.
  assert.deepEqual(inventarios, [
    [640, 'Materia prima', 2026],
    [1520, 'Materia prima', 2025],
  ]);
  assert.deepEqual([por, prestamos[0][0]], [1000, 4_250_000]);
  const [[pagados, deAntes], [terrenos]] = enPdf;
  // 850 followed by a raised 2 stays 850, while the 8502 written at normal size in the same row
  // stays whole, so position and size decide and not the digits.
  assert.deepEqual([pagados[0], deAntes[0], terrenos[0]], [850, 8502, 4_250_000]);
});
