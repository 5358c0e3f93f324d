/*
 * Checks, from Node, what the Python programs say about a company's line of business: which
 * indicators stand out against the typical ones, how many people it employs, what other audits of
 * the same line teach, and how the typical table is built from census files. State travels through
 * the audit folder: `auditoria` lays down JSON under `_control`, `anotar` adds a line of business
 * or figures through Python, and `ver` reads back the comparison. Because that state accumulates,
 * the steps inside a test depend on their order. Where internals are needed, inline Python runs
 * them, sometimes after replacing a function, and prints the result.
 */
import assert from 'node:assert/strict';
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { ultimoJson } from '../../../app/cimientos/programas/principal/respuesta.ts';
import { programa, programaAparte, python } from '../../de-prueba.ts';

/**
 * Writes `alta.json` for the 2026 exercise and then one file per key of `mas`, so a `contexto` key
 * becomes `contexto.json`. The extras come after `alta.json`, so a key called `alta` would replace
 * it. The returned path serves as working directory for the programs, which is how they find this
 * audit.
 */
function auditoria(empresa: string, mas: Record<string, object> = {}, ejemplo = false) {
  const cwd = carpetaPasajera();
  // Not recursive, so it throws if `_control` already exists: the folder has to arrive without
  // one.
  mkdirSync(join(cwd, '_control'));
  const dejar = (nombre: string, dicho: object) =>
    writeFileSync(join(cwd, '_control', nombre), JSON.stringify(dicho));
  dejar('alta.json', { empresa, ejemplo, ejercicios: { 2026: {} } });
  for (const [nombre, dicho] of Object.entries(mas)) dejar(`${nombre}.json`, dicho);
  return cwd;
}
/**
 * Success prints nothing, so an empty string means the note was accepted; a `Falla` is caught and
 * printed, which turns a refusal into text beginning with “Falla:”. The note travels as a program
 * argument instead of being pasted into the Python source, so its quotes need no escaping there.
 */
const anotar = (cwd: string, dicho: object) =>
  python(
    [
      '-c',
      'import json, sys\nfrom pathlib import Path\nfrom expediente import Falla, giro\ntry: giro.anotar(Path.cwd(), "2026", json.loads(sys.argv[1]))\nexcept Falla as falla: print("Falla:", falla)',
      JSON.stringify(dicho),
    ],
    { cwd },
  ).salida.trim();
const ver = (cwd: string) => programa('sector.py', ['ver'], { cwd }).dicho;
const GIRO = { codigo: '4353', nombre: 'Maquinaria', fuente: 'La constancia' };
/**
 * Turns a compact `{ name: [this year, last year] }` into the list that gets noted. With no prior
 * figure, `anterior` is `undefined` and `JSON.stringify` drops the key, so Python sees it absent
 * rather than null. Six months is the default, which forces the yearly conversion tested below.
 */
const cifras = (dichas: Record<string, [este: number, anterior?: number]>, meses = 6) => ({
  archivo: 'Balanza.xlsx',
  meses,
  cifras: Object.entries(dichas).map(([cual, [este, anterior]]) => ({ cual, este, anterior })),
});

test('cada indicador se compara con lo típico del giro y, al saberse su tamaño, con las que son como ella', () => {
  const cwd = auditoria('De ejemplo', {}, true);
  assert.equal(ver(cwd).sector.estado, 'sin_giro');
  assert.equal(anotar(cwd, GIRO), '');
  assert.equal(ver(cwd).sector.estado, 'sin_cifras');
  // Gross margin is (1000 − 700) / 1000 = 0.3. For inventory days the half-year cost of 700
  // becomes 1400, and 280 / 1400 × 365 = 73. Averaging both inventories (240) would give about
  // 62.6, so the closing balance is the one used.
  const dichas = { ingresos: [1000, 1800], costo: [700, 1300], inventarios: [280, 200] } as const;
  assert.equal(anotar(cwd, cifras(dichas as never)), '');

  const { sector } = ver(cwd);
  const por = (clave: string) =>
    sector.indicadores.find((uno: { clave: string }) => uno.clave === clave);
  assert.deepEqual([por('margen_bruto').empresa, por('margen_bruto').estado], [0.3, 'arriba']);
  // De medio año: el costo se lleva a un año completo para compararlo con un saldo.
  assert.deepEqual([por('dias_inventario').empresa, por('dias_inventario').estado], [73, 'dentro']);
  // An indicator whose figure was not supplied stays in the list and names what it lacks, instead
  // of disappearing.
  assert.match(por('nomina_ingresos').lectura, /^Falta la cifra de la empresa.*: la nómina/);
  // The margin is the one indicator outside its range. Once the size is answered the yardstick
  // changes, the same 0.3 falls inside, and the count drops to 0 further down.
  assert.deepEqual([sector.fuera, sector.tamano.estrato], [1, '']);

  const tamano = (...args: string[]) => programa('sector.py', ['tamano', ...args], { cwd });
  assert.match(tamano('--estrato', '7').falla!, /^Elige uno/);
  assert.equal(tamano('--estrato', '2', '--quien', 'Ana').falla, null);
  const despues = ver(cwd).sector;
  assert.deepEqual([despues.fuera, despues.tamano.de], [0, 'lo contestó Ana']);
  assert.equal(despues.indicadores[0].contra, 'tamano');
  // A second answer replaces the first: stratum 1 reads back as up to 10 people although 2 was
  // recorded just before.
  tamano('--estrato', '1', '--quien', 'Ana');
  assert.equal(ver(cwd).sector.tamano.palabras, 'de hasta 10 personas');

  // Las del borrador valen más; la que ahí no está dice de dónde sale.
  const renglones = [
    ['resultados', 'Ventas netas', 1000, 900],
    ['resultados', 'Costo de ventas', 700, 600],
  ];
  // The draft covers 12 months and brings sales and cost but no inventory. The inventory figure
  // therefore still comes from the trial balance noted earlier, and its indicator is the single
  // one that carries a `nota` explaining the source.
  const borrador = { ahora: 'Borrador.xlsx', borrador: { meses: 12, renglones } };
  const suyos = JSON.stringify({ version: 1, ejercicios: { 2026: { cifras: borrador } } });
  writeFileSync(join(cwd, '_control', 'borradores.json'), suyos);
  const { cifras_de, indicadores } = ver(cwd).sector;
  assert.equal(cifras_de, 'Borrador.xlsx');
  assert.deepEqual(indicadores.map((uno: { nota?: string }) => uno.nota).filter(Boolean), [
    'La cifra de la empresa, de “Balanza.xlsx”. Con lo de 6 meses, llevado a un año completo.',
  ]);

  // Four refusals: an empty note, a code that is not numeric, a figure under an unknown name
  // (`ventas`, where `ingresos` is the accepted one), and a period of zero months.
  for (const malo of [{}, { ...GIRO, codigo: 'abarrotes' }, cifras({ ventas: [1] }), cifras({}, 0)])
    assert.match(anotar(cwd, malo), /^Falla/);
});

test('de un giro del que sólo se sabe lo del país no se dice que faltan las cifras de la empresa', () => {
  const cwd = auditoria('Rara', { contexto: { version: 1, giro: GIRO, ejercicios: {} } });
  // Income and cost are both given, so the margin can be computed and a complaint about absent
  // company figures would be false.
  anotar(cwd, cifras({ ingresos: [1000], costo: [700] }));
  // Replaces the table with one whose typical margin has nothing in its first two places, the
  // range, and 0.2 in the third, the national figure. The replacement has to happen before
  // `sector.ver` runs, since that call looks the function up in its module.
  const guion = `
from datetime import date
from pathlib import Path
from firma.caso import Caso
from firma.contexto import sector
sector.tabla = lambda _: {"fuente": "", "de": "del INEGI", "giros": {"4353": {"nombre": "", "tipico": {"": {"margen_bruto": [None, None, 0.2]}}}}}
print(sector.ver(Caso(Path("."), "2026", date.today()))["texto"])`;
  assert.match(
    python(['-c', guion], { cwd }).salida,
    /: de este giro sólo se sabe lo de todo el país/,
  );
});

test('cuántas personas hay sale de los meses completos de su nómina', () => {
  const trabajo = join(carpetaPasajera(), 'Empresa');
  // The payroll data sits in a sibling folder named after the audit plus “ (espejos)”, not inside
  // the audit itself.
  const sat = join(`${trabajo} (espejos)`, '2026', 'sat');
  for (const una of [join(trabajo, '_control'), join(sat, 'datos')])
    mkdirSync(una, { recursive: true });
  writeFileSync(join(trabajo, '_control', 'alta.json'), '{"ejercicios": {"2026": {}}}');
  // El 3 de marzo sólo se le ha pagado a quien se fue.
  const recibos = Object.entries({ '01': 10, '02': 12, '03': 1 }).flatMap(([mes, cuantas]) =>
    Array.from({ length: cuantas }, (_, n) => {
      // The person is identified by `n`, so PERSONA0 appears in all three months, while the
      // receipt id includes the month and stays unique.
      const suyo = ['EMPRESA', '', `PERSONA${n}`, '', `2026-${mes}-02 10:00:00`, ''];
      return JSON.stringify([`${mes}-${n}`, ...suyo, 900, true, 'N']);
    }),
  );
  writeFileSync(join(sat, 'datos', 'uno.jsonl'), recibos.join('\n'));
  const partes = [{ lado: 'emitidos', desde: '2026-01-01', archivos: ['uno.jsonl'] }];
  // The download ends on March 3, which leaves March incomplete. The answer is (10 + 12) / 2 = 11;
  // counting March's single receipt would lower it to 23 / 3, under 8.
  const bajada = { rfc: 'EMPRESA', hasta: '2026-03-03', partes };
  writeFileSync(join(sat, 'bajada.json'), JSON.stringify(bajada));
  assert.equal(programa('sector.py', ['tamano'], { cwd: trabajo }).dicho.personas, 11);
});

test('la utilidad de operación sale aunque el estado no la diga, y una pérdida lo es sin su signo', () => {
  // Adds lines to a base of 1000 in sales and 600 in cost and returns the operating profit Python
  // derives. If it printed `None`, `Number` would give `NaN` and the comparison would fail.
  const deOperacion = (...renglones: [string, number][]) =>
    Number(
      python([
        '-c',
        `import json, sys
from firma.contexto.cifras import _de_los_estados
from firma.cuadre.estados import RESULTADOS
print(_de_los_estados([(RESULTADOS, *uno) for uno in json.loads(sys.argv[1])])["utilidad_operacion"])`,
        JSON.stringify([['Ventas netas', 1000], ['Costo de ventas', 600], ...renglones]),
      ]).salida,
    );
  const gastos: [string, number][] = [
    ['Gastos de venta', 200],
    ['Gastos de administración', 100],
  ];
  // 1000 − 600 − 200 − 100 = 100. The next two cases add totals that repeat those same expenses
  // (300, or 900 with the cost), and the result must not move; subtracting the 300 again would
  // give −200.
  assert.equal(deOperacion(...gastos), 100);
  assert.equal(deOperacion(...gastos, ['Total de gastos de operación', 300]), 100);
  assert.equal(deOperacion(...gastos, ['Total de costos y gastos', 900]), 100);
  // The stated profit agrees with the detail here: 1000 − 600 − 300 − 30 = 70.
  assert.equal(deOperacion(...gastos, ['Depreciación', 30], ['Utilidad en operación', 70]), 70);
  // The loss is written as a positive 50, and its title makes it negative: 1000 − 600 − 450 = −50.
  assert.equal(deOperacion(['Gastos generales', 450], ['Pérdida de operación', 50]), -50);
});

test('lo que el estado dice en varios renglones se compara junto, y neto si así lo trae', () => {
  // Income is 600 + 200 + 100 − 50 = 850, leaving out the 5 of financial income. Of the two
  // machinery lines the net one, 300, wins over the gross 500; adding them would count the same
  // asset twice.
  const estados = {
    resultados: {
      'Ventas nacionales': 600,
      'Ventas de exportación': 200,
      'Ventas a partes relacionadas': 100,
      'Descuentos sobre ventas': 50,
      'Total costos directos': 500,
      'Total de gastos': 100,
      'Ingresos financieros': 5,
    },
    situacion: { 'Maquinaria y equipo': 500, 'Maquinaria y equipo, neto': 300, Inventarios: 80 },
  };
  const renglones = Object.entries(estados).flatMap(([clase, suyos]) =>
    Object.entries(suyos).map(uno => [clase, ...uno]),
  );
  const guion = `import json, sys
from firma.contexto.cifras import _de_los_estados
print(json.dumps(_de_los_estados(json.loads(sys.argv[1]))))`;
  // De su costo no se supo cuánto es: sin él no hay utilidad.
  assert.deepEqual(ultimoJson(python(['-c', guion, JSON.stringify(renglones)]).salida), {
    ingresos: 850,
    inventarios: 80,
    activo_fijo: 300,
  });
  // Cuenta por cuenta, como sale del sistema contable; con un subtotal que no dice serlo, da lo mismo.
  const porCuenta = [
    ['resultados', 'Ventas', 1000],
    ['resultados', 'Devoluciones y descuentos', 90],
    ['resultados', 'Descuentos sobre compras', 7],
    ['situacion', 'Terrenos', 410],
    ['situacion', 'Edificios', 520],
    ['situacion', 'Equipo de transporte', 330],
    ['situacion', 'Depreciación acumulada', -290],
    ['situacion', 'Arrendamiento de maquinaria por pagar', 75],
  ];
  // Income is 1000 − 90 = 910; the discount on purchases does not touch it. Fixed assets are 410 +
  // 520 + 330 − 290 = 970, without the 75 of lease payable. The added “Activo fijo” line equals
  // either the net 970 or the gross 1260, and in both cases it must be recognised as a subtotal
  // and not added.
  for (const subtotal of [
    [],
    [['situacion', 'Activo fijo', 970]],
    [['situacion', 'Activo fijo', 1260]],
  ]) {
    const { salida } = python(['-c', guion, JSON.stringify([...porCuenta, ...subtotal])]);
    assert.deepEqual(ultimoJson(salida), { ingresos: 910, activo_fijo: 970 });
  }
});

test('de las demás auditorías del giro sólo sale el área y la clase de cada hallazgo, y desde dos empresas', () => {
  // Builds an audit with one open finding. A section other than 520 gets a name that would give
  // its owner away, so the assertions below can look for leaks.
  const con = (empresa: string, codigo: string, observado: string, rubro = '520') =>
    auditoria(empresa, {
      contexto: { version: 1, giro: { ...GIRO, codigo }, ejercicios: {} },
      avance: {
        version: 1,
        ejercicios: {
          2026: {
            rubros: [{ clave: rubro, nombre: rubro === '520' ? 'Inventarios' : 'Obra Secreta' }],
            papeles: [],
          },
        },
      },
      pendientes: {
        version: 1,
        pendientes: [{ id: 'P1', ejercicio: '2026', estado: 'abierta', rubro, observado }],
      },
    });
  const cwd = con('Mía', '431110', 'Mercancía obsoleta');
  const una = con('Secreta Uno', '431121', 'Faltaron 3 cajas en el conteo de Secreta Uno');
  const aprender = (...otras: string[]) =>
    programa(
      'sector.py',
      ['aprendido', '--guardar', ...otras.flatMap(otra => ['--trabajo', otra])],
      { cwd },
    ).dicho;
  const deOtroAno = con('SECRETA UNO', '431121', 'Inventario lento');
  // Counts as too few: the two “Secreta Uno” audits differ in capitals but are one company, the
  // audit of the same “Mía” does not count as another, and the unreachable folder adds nothing.
  assert.equal(aprender(una, deOtroAno, con('Mía', '431110', 'lento'), '/no/esta').estado, 'pocas');

  const dicho = aprender(
    una,
    con('Secreta Dos', '431130', 'Inventario de lento movimiento'),
    con('Secreta Tres', '431130', 'Una demanda de su obra', '901'),
  );
  // 431110, 431121 and 431130 share their first four digits, so the common level is the branch
  // 4311. The three companies are the others; the asking one is not included.
  assert.deepEqual([dicho.empresas, dicho.nivel, dicho.codigo], [3, 'rama', '4311']);
  assert.deepEqual(dicho.hallazgos, [
    {
      tipo: 'Inventario lento, obsoleto o con diferencias',
      rubro: '520',
      rubro_nombre: 'Inventarios',
      empresas: 2,
      veces: 2,
    },
    // El nombre de un rubro que sólo tiene una diría de quién es.
    {
      tipo: 'Juicios y contingencias',
      rubro: 'sin rubro',
      rubro_nombre: '',
      empresas: 1,
      veces: 1,
    },
  ]);
  // The saved file must hold neither a company name nor words from a finding, because it mixes
  // what several clients said.
  const guardado = readFileSync(join(cwd, '_control/aprendido_del_giro.json'), 'utf8');
  assert.doesNotMatch(guardado, /secreta|cajas/i);
  const enElPanel = () => programa('calendario.py', ['visor'], { cwd }).dicho.contexto.aprendido;
  // La que hoy no se alcanza no deja de contar.
  aprender(una, '/no/esta');
  // The last run could reach just one other company, yet the saved result with three stays in
  // place.
  assert.equal(enElPanel().empresas, 3);
  // El asistente corrige el giro, y lo de ése todavía no se junta.
  assert.equal(anotar(cwd, GIRO), '');
  assert.equal(enElPanel(), undefined);
});

test('cada hallazgo es de la clase que dice, aunque nombre otra cosa de paso', () => {
  // Pairs of text and expected class. Python ignores the second half, classifies the text and
  // returns the pair rebuilt, so the whole list can be compared at once; `null` stands for a
  // finding with no class.
  const casos = [
    ['Al corte de septiembre, tres clientes dejaron de contestar', 'Cobro dudoso mal estimado'],
    ['Dos remisiones sin su corte correcto', 'Ventas o compras en otro periodo'],
    ['Revelar en las notas: Inventarios', 'Revelaciones que faltan en las notas'],
    ['El depósito en garantía no tiene contrato', null],
    ['El equipo de ventas cobró dos veces', null],
  ];
  const guion = `import json, sys
from firma.contexto.aprendido import clase_de
print(json.dumps([[uno, clase_de(uno)] for uno, _ in json.loads(sys.argv[1])]))`;
  assert.deepEqual(ultimoJson(python(['-c', guion, JSON.stringify(casos)]).salida), casos);
});

/**
 * Writes one census zip per name given. For code 4311 it holds a state row, a municipal row with
 * cost 1 that would push the margin to 0.99 if it were counted, and a size row whose cost is 10
 * lower and whose assets are blank. States outside `con` get zero businesses, so their margin of
 * 0.5 must weigh nothing.
 */
const CENSO = `
import csv, io, sys, zipfile
VARIABLES = "UE M000A K000A K010A K020A K030A J000A P000B P000C Q000A Q000B".split()
def dejar(cual, negocios, costo):
    filas = [["E03", "E04", "ID_ESTRATO", "CODIGO", *VARIABLES]]
    def fila(municipio, estrato, codigo, costo, activos=50):
        filas.append(["01", municipio, estrato, codigo, negocios, 100, costo + 5, costo, 0, 0, 10, 20, 0, activos, 1])
    fila("", "", "4311", costo)
    fila("001", "", "4311", 1)
    fila("", "9", "4311", costo - 10, "")
    def texto(filas):
        salida = io.StringIO(); csv.writer(salida).writerows(filas); return salida.getvalue()
    with zipfile.ZipFile(f"conjunto_de_datos_ce_{cual}_2024_csv.zip", "w") as paquete:
        paquete.writestr(f"conjunto_de_datos/tr_ce_{cual}_2024.csv", texto(filas))
        paquete.writestr("catalogos/tc_codigo_actividad.csv", texto([["CODIGO", "DESC_CODIGO"], ["4311", "Abarrotes"]]))
        paquete.writestr("catalogos/tc_estrato_ce2024.csv", texto([["ID_ESTRATO", "DESC_ESTRATO"], ["9", "11 a 50 personas"]]))
con = {"ags": (10, 60), "bc": (10, 70), "jal": (60, 80), "nl": (10, 85), "zac": (10, 90), "nac": (100, 78)}
for cual in sys.argv[1:]:
    dejar(cual, *con.get(cual, (0, 50)))
`;

test('lo típico es de dónde a dónde va la mitad de los negocios, contados por su estado', async () => {
  const [cwd, delInegi] = [carpetaPasajera(), carpetaPasajera()];
  const inegi = createServer(({ url }, respuesta) => {
    const ruta = join(delInegi, url!);
    respuesta.writeHead(existsSync(ruta) ? 200 : 404);
    respuesta.end(existsSync(ruta) && readFileSync(ruta));
  });
  await new Promise<void>(listo => inegi.listen(0, '127.0.0.1', listo));
  const sitio = `http://127.0.0.1:${(inegi.address() as AddressInfo).port}/`;
  // Awaited because the HTTP server lives in this same process: a call that blocked the event loop
  // would leave the program waiting for an answer that could not be sent.
  const tabla = () =>
    programaAparte('sector.py', ['tabla', '--de', cwd, '--salida', join(cwd, 'tabla.json')], {
      cwd,
      entorno: { VAREMO_SITIO_INEGI: sitio },
    });
  // Run before the zips exist, so the server answers 404 and the failure must name the file that
  // was not found.
  assert.match((await tabla()).falla!, /^El INEGI ya no tiene “conjunto_de_datos_ce_nac/);
  const estados =
    'ags bc bcs camp coah col chis chih cdmx dgo gto gro hgo jal mex mich mor nay nl oax pue qro qroo slp sin son tab tamps tlax ver yuc zac';
  assert.equal(python(['-c', CENSO, 'nac', ...estados.split(' ')], { cwd: delInegi }).salida, '');
  assert.deepEqual((await tabla()).dicho, { giros: 1 });
  inegi.close();
  const { tipico, nombre } = JSON.parse(readFileSync(join(cwd, 'tabla.json'), 'utf8')).giros[4311];
  assert.equal(nombre, 'Abarrotes');
  // State margins, with their businesses, are 0.10 (10), 0.15 (10), 0.20 (60), 0.30 (10) and 0.40
  // (10). Businesses 25 and 75 of the 100 both fall in the 0.20 group, so the range is 0.2 to 0.2;
  // the third value is the national 1 − 0.78 = 0.22.
  assert.deepEqual(tipico[''].margen_bruto, [0.2, 0.2, 0.22]);
  // The size row costs 10 less, which adds 0.1 to each margin. The census labels that stratum 9,
  // but its description, 11 to 50 people, places it under key 2.
  assert.deepEqual(tipico['2'].margen_bruto, [0.3, 0.3, 0.32]);
  // Lo que el INEGI reserva no se adivina.
  assert.equal(tipico['2'].rotacion_activo_fijo, undefined);
});
