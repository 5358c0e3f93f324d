/*
 * Checks how the adjustments proposed in working papers become uncorrected misstatements, how they
 * are measured against materiality, and when they stop the report from being dated. Adjustments go
 * from a workbook sheet into the index of the file, from there to `incorrecciones` and
 * `antes_de_firmar` in the panel, and end in the conclusion of the partner who signs. Some tests
 * call the Python rules directly and others run the programs over temporary folders. In the
 * latter, the steps share what is on disk, so whether the file was put together before or after a
 * change is part of what is being tested.
 */
import assert from 'node:assert/strict';
import { cpSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { after, before, test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { abrirNube } from '../../../suplentes/nube/servidor.ts';
import { programa, programaAparte, python } from '../../de-prueba.ts';
import { type Compu, compusDe, ENTREGAR } from '../../equipo/de-prueba.ts';
import {
  auditoriaPorFirmar,
  conAjustes,
  conMaterialidad,
  conNube,
  type Dicho,
} from '../de-prueba.ts';

let nube: Awaited<ReturnType<typeof conNube>>;
// One cloud serves the tests that use `nube`; it is opened here because opening it is
// asynchronous. Tests that need computers of their own open a separate one.
before(async () => {
  nube = await conNube();
});
after(() => nube.cerrar());

const NO = 'No lo aceptó';
/**
 * Builds a row in the order the sheet expects. The amount is the absolute value of the effect on
 * profit: −350,000 gives 350,000 and −350,000. A negative effect means the correction would lower
 * profit, so today it is overstated. Rows where the two figures differ, as with tax, are written
 * by hand.
 */
const ajuste = (que: string, utilidad: number, cliente = NO) => [
  que,
  '5101',
  '1201',
  Math.abs(utilidad),
  utilidad,
  cliente,
];

/** El papel entregado, con un ajuste de ese importe, como lo guarda quien hace los papeles. */
const conUnAjuste = (importe: string) => `
from pathlib import Path
from openpyxl import Workbook
from cimientos.formato.ajustes import COLUMNAS, HOJA
from cimientos.formato.guardar import guardar
libro = Workbook()
for fila in (COLUMNAS, ["Falta un gasto", "7101", "1102", ${importe}, "=-D2", "No lo aceptó"]):
    libro.active.append([*fila])
libro.active.title = HOJA
guardar(libro, Path("entregas/Bancos (AGENTE).xlsx"))`;

test('lo que la empresa no corrige se suma por lado contra la materialidad; si la pasa, el socio concluye antes de fechar', async () => {
  const papeles = [
    { nombre: 'Inventarios', estado: 'listo', corrida: 'i1' },
    { nombre: 'Ventas', estado: 'por_corregir', corrida: 'v1' },
  ];
  const { calendario, cwd, dejar, leer } = auditoriaPorFirmar(papeles);
  // Only `global` and `quien` change between calls, which lets the test tell a different
  // materiality from the same one accepted by somebody else.
  const materialidad = (global: number, quien = 'Ana') =>
    dejar('pendientes', {
      version: 1,
      pendientes: [],
      materialidades: { 2026: { global, ejecucion: 280_000, quien } },
    });
  // Runs the calendar again on each call. `incorrecciones` is spread first, so its own `impide` is
  // replaced by the joined list of everything that stops the date; the assertions on `impide` look
  // at that whole list.
  const hoy = () => {
    const { antes_de_firmar: antes, cierre, incorrecciones } = calendario();
    const carta = cierre.documentos.find((uno: Dicho) => uno.clave === 'manifestaciones').markdown;
    return { ...incorrecciones, carta, impide: antes.impide.join(), mas: antes.mas.join() };
  };
  // The two go in opposite directions and would net to 30,000, which is why they show whether the
  // sides are kept apart.
  const inventarios = [ajuste('Merma', -350_000), ajuste('Corte', 380_000)];
  // The third one was accepted by the client, so it must stay out: its nine million would exceed
  // the materiality on its own.
  conAjustes(cwd, 'Inventarios (100)', 'i1', [
    ...inventarios,
    ajuste('Ya va', 9e6, 'Sí, lo aceptó'),
  ]);
  // An adjustment of zero changes nothing and is not counted; the sentence below speaks of two,
  // not three.
  conAjustes(cwd, 'Ventas (100)', 'v1', [ajuste('Ya coincide', 0)]);
  assert.equal(
    hoy().situacion,
    'sin_materialidad',
    'de lo que no se ha medido no se dice que no pasa',
  );
  // The sides are neither netted (30,000) nor added together (730,000). Each is compared
  // separately, and 350,000 and 380,000 are both under 400,000, so they are reported without
  // stopping the date.
  materialidad(400_000);
  // Casi se compensan, y ninguno pasa solo. El ajuste que la bajaría dice que hoy está inflada.
  assert.match(
    hoy().mas,
    /quedan 2 incorrecciones sin corregir: la utilidad tiene \$350,000\.00 de más y \$380,000\.00 de menos; la materialidad es de \$400,000\.00/,
  );
  assert.doesNotMatch(hoy().impide, /incorrecciones/);

  // Con lo de un papel sin terminar, lo que la infla sí la pasa. Su importe lleva también el IVA.
  const conIva = ['Devoluciones', '5101', '1201', 69_600, -60_000, 'Falta platicarlo'];
  // The overstated side becomes 350,000 + 60,000 = 410,000, above 400,000. What adds up is the
  // effect on profit, not the 69,600 of the adjustment, and it counts even though the paper is
  // unfinished and the client has not answered.
  conAjustes(cwd, 'Ventas (100)', 'v1', [conIva]);
  // Kept so that its fingerprint can be handed back as `--vio`: a conclusion is tied to the
  // figures the partner actually saw.
  const pasan = hoy();
  assert.match(
    pasan.lista.at(-1).texto,
    /^\$60,000\.00 de más en la utilidad, de un ajuste de \$69,600\.00;/,
  );
  assert.match(pasan.impide, /\(1 de un papel sin terminar\).*falta lo que concluye/);
  assert.match(pasan.carta, /\[si la dirección cree que no son materiales/);
  // Returns the refusal, or null when it was accepted. The reason goes joined with `=` because the
  // default one begins with a hyphen, and as a separate argument it could be taken for an option.
  const concluir = async (compu: string, vio: string, razon = '-No cambian la opinión') =>
    (
      await nube.decidir(cwd, compu, 'incorrecciones.py', [
        'concluir',
        `--razon=${razon}`,
        `--vio=${vio}`,
      ])
    ).falla;
  const SOCIO = 'nube-socio.json';
  const ENCARGADA = 'nube-encargada.json';
  // The fingerprint is the right one here, so the refusal can come only from who is asking. The
  // next two use the partner and fail for a single reason as well: a fingerprint that does not
  // match, and a text that concludes nothing.
  assert.match((await concluir(ENCARGADA, pasan.huella))!, /sólo el socio que firma/);
  assert.match((await concluir(SOCIO, '9f'))!, /ya es otra cosa/);
  assert.match((await concluir(SOCIO, pasan.huella, 'nada'))!, /Escribe lo que concluyes/);
  // También si lo leyó en la copia de una versión de antes.
  assert.equal(await concluir(SOCIO, pasan.huellas_de_antes[0]), null);
  assert.doesNotMatch(hoy().impide, /incorrecciones/);
  // Concluding again with the current fingerprint is accepted too, and the date stays free.
  assert.equal(await concluir(SOCIO, pasan.huella), null);
  assert.doesNotMatch(hoy().impide, /incorrecciones/);
  assert.equal(hoy().socio_conclusion.conclusion, '-No cambian la opinión');
  // En otra compu los papeles pueden ir en otro orden, y vale igual lo que concluyó.
  const registro = leer('avance');
  // After this, position 0 is "Ventas", the paper that was still to be corrected; the change of
  // state just below depends on that.
  registro.ejercicios[2026].papeles.reverse();
  dejar('avance', registro);
  assert.equal(hoy().socio_conclusion?.conclusion, '-No cambian la opinión');
  // Al papel se le corrigió otra cosa, y propone lo mismo.
  registro.ejercicios[2026].papeles[0].estado = 'listo';
  dejar('avance', registro);
  assert.equal(hoy().socio_conclusion?.conclusion, '-No cambian la opinión');
  // La misma materialidad, aceptada otra vez, no es otra.
  materialidad(400_000, 'Luis');
  // Who accepted the materiality is not part of what the conclusion is tied to; the amount is, as
  // the next step shows.
  assert.equal(hoy().socio_conclusion?.conclusion, '-No cambian la opinión');
  // With another amount the earlier conclusion no longer holds, and since 410,000 exceeds 350,000
  // the partner has to conclude again.
  materialidad(350_000);
  assert.match(hoy().impide, /falta lo que concluye/);
});

test('si la materialidad sólo la pasa un ajuste por lo que no cambia la utilidad, se dice de cuánto es', () => {
  // The first adjustment moves 500,000 between accounts but changes profit by just 5,000. The same
  // pair is cut three ways: that one alone, both, and only the second.
  const guion = `
import json
from firma.incorrecciones.leidas import Ajuste
from firma.incorrecciones.regla import en_una_frase
unos = [Ajuste("Reclasificar", 500_000, -5_000, "falta"), Ajuste("Merma", 90_000, -90_000, "falta")]
print(json.dumps([en_una_frase(suyos, {"global": 100_000}) for suyos in (unos[:1], unos, unos[1:])]))`;
  // By side none reaches 100,000: 5,000, then 5,000 + 90,000 = 95,000, then 90,000. In the first
  // two the 500,000 adjustment exceeds it by its own size, so the sentence must name that amount
  // or the reader would not see what passes. In the third there is nothing to add.
  const [sola, juntas, ninguna] = JSON.parse(python(['-c', guion]).salida);
  assert.match(sola, /\$5,000\.00 de más, de un ajuste de \$500,000\.00; la materialidad/);
  assert.match(juntas, /\$95,000\.00 de más, y el ajuste más grande es de \$500,000\.00; la/);
  assert.match(ninguna, /\$90,000\.00 de más; la materialidad/);
});

test('lo que el cliente aceptó sólo en parte son dos, y el índice del legajo cuenta todos contra la materialidad', () => {
  // Six answers to the same adjustment of 300,000. The one with amounts is split in two, while the
  // year in "dice que es de 2027" must not be taken for an accepted amount. The refused one is
  // written with a negative amount to check that it is read as positive. The last two do not say
  // how much was accepted, so they keep the client's words.
  const guion = `
import json, sys
from pathlib import Path
from openpyxl import Workbook, load_workbook
from cimientos.formato.ajustes import COLUMNAS, HOJA, anotar_que_son_suyos, leidos
from fuentes.ligas.en_excel import Renglon, escribir
papel = Workbook()
papel.active.title = HOJA
contestan = ("Sí", "Aceptó $200,000 de $300,000", "No lo aceptó: dice que es de 2027", "Lo rechazó", "Lo aceptó, pero no todo", "No lo aceptó todo")
for fila in (COLUMNAS, *(["Estimación", "6109", "1106", -300_000 if uno == "Lo rechazó" else 300_000, -300_000, uno] for uno in contestan)):
    papel.active.append([*fila])
suyos = tuple(leidos(papel))
ruta = Path(sys.argv[1], "i.xlsx")
escribir(ruta, "", "", "Añil", "2026", [Renglon("Clientes", "510-3", "Estimación", ajustes=suyos)], {"global": 500_000})
hoja = load_workbook(ruta, data_only=True)[HOJA]
print(json.dumps([[uno["dice"][3:] for uno in suyos], [[f[3], f[6], f[7]] for f in hoja.iter_rows(min_row=16, max_row=18, values_only=True)]]))`;
  const { salida } = python(['-c', guion, carpetaPasajera()]);
  // Seven rows come out of six answers. In the index they add up by answer: accepted 300,000 +
  // 200,000 = 500,000; refused 100,000 + 300,000 + 300,000 = 700,000; and the two unclear ones,
  // 600,000, count as still to be discussed.
  assert.deepEqual(JSON.parse(salida), [
    [
      [300_000, -300_000, 'Lo aceptó'],
      [200_000, -200_000, 'Lo aceptó'],
      [100_000, -100_000, NO],
      [300_000, -300_000, NO],
      [300_000, -300_000, NO],
      [300_000, -300_000, 'Lo aceptó, pero no todo'],
      [300_000, -300_000, 'No lo aceptó todo'],
    ],
    [
      ['Lo aceptó', 500_000, -500_000],
      [NO, 700_000, -700_000],
      ['Falta platicarlo', 600_000, -600_000],
    ],
  ]);
});

test('el índice del legajo mide lo que sigue sin corregir como se mide antes de firmar: junto, y por lado', () => {
  // The same rows go through two paths: the index sheet, read back from the workbook, and `sumas`,
  // used before signing. If one of them changed its rule, the two sets of figures would stop
  // matching.
  const guion = `
import json, sys
from pathlib import Path
from openpyxl import load_workbook
from firma.incorrecciones.leidas import _ajuste
from firma.incorrecciones.regla import sumas
from fuentes.ligas.en_excel import Renglon, escribir
dichos = [["Uno", "5101", "1201", cuanto, utilidad, cliente] for cuanto, utilidad, cliente in (
    (60_000, -60_000, "No lo aceptó"), (390_000, -390_000, "Falta platicarlo"), (116_000, 100_000, "Lo aceptó, pero no todo"),
    (46_400, None, "Falta platicarlo"), (900_000, -900_000, "Lo aceptó"))]
ruta = Path(sys.argv[1], "i.xlsx")
escribir(ruta, "", "", "Añil", "2026", [Renglon("Bancos", "500-1", "Bancos", ajustes=tuple({"dice": uno} for uno in dichos))], {"global": 400_000})
indice = {fila[3]: [fila[6], fila[8]] for fila in load_workbook(ruta, data_only=True)["Ajustes propuestos"].iter_rows(values_only=True)}
antes_de_firmar = sumas([_ajuste(uno, {}) for uno in dichos if uno[5] != "Lo aceptó"])
print(json.dumps([[*antes_de_firmar.values()], [indice[f"Sin corregir, {lado} la utilidad"] for lado in ("de más en", "de menos en", "sin cambiar")]]))`;
  const { salida } = python(['-c', guion, carpetaPasajera()]);
  // Overstated: 60,000 + 390,000 = 450,000, or 1.125 times the 400,000. Understated: 100,000, the
  // effect on profit and not the 116,000 with tax, or 0.25. The one without an effect on profit
  // uses its own amount, 46,400, or 0.116. The accepted 900,000 is in none of them.
  assert.deepEqual(JSON.parse(salida), [
    [450_000, 100_000, 46_400],
    [
      [450_000, 1.125],
      [100_000, 0.25],
      [46_400, 0.116],
    ],
  ]);
});

test('los ajustes cuentan, una vez cada uno, aunque alguien haya acomodado su hoja en Excel', () => {
  // Each case pairs an edit to the sheet with the profit effects that must still be read. Clearing
  // a row loses only that row; moved columns, a renamed sheet and a total written differently lose
  // nothing. "Baja" gives the sign to 800, hence −800, and a row without accounts is not an
  // adjustment. A "Papel" column makes the sheet yield nothing, unless it was first marked as the
  // paper's own.
  const casos: [como: string, utilidad: number[]][] = [
    ['for c in hoja[2]: c.value = None', [-200, -400]],
    ['hoja.insert_rows(3); hoja["A3"] = "De ventas"; hoja.insert_rows(3)', [-100, -200, -400]],
    ['hoja.insert_cols(4); hoja.insert_cols(1); hoja["F1"] = "IMPORTE MXN"', [-100, -200, -400]],
    ['hoja.title = "500-3"; hoja["A1"] = "Concepto"', [-100, -200, -400]],
    ['hoja.merge_cells("A2:A3"); hoja["A5"] = "TOTAL"; hoja["E2"] = "(100)"', [-100, -200, -400]],
    ['hoja.append(["Otro", "6", "2", 800, "Baja"])', [-100, -200, -400, -800]],
    ['hoja.append(["Materialidad", None, None, 5000])', [-100, -200, -400]],
    ['hoja["G1"] = "Papel"', []],
    // Varemo la escribió con los del papel, y esa columna se la pusieron después.
    ['suyos(hoja); hoja.insert_cols(1); hoja["A1"] = "Papel"', [-100, -200, -400]],
  ];
  // `exec` applies the edit to a fresh sheet with three adjustments and their total. The total
  // row, −700, must not appear in any result, or the same amounts would count twice.
  const guion = `
import json, sys
from openpyxl import Workbook
from cimientos.formato.ajustes import COLUMNAS, HOJA, anotar_que_son_suyos, leidos
def con(como):
    hoja = Workbook().active
    hoja.title = HOJA
    for fila in (COLUMNAS, *(["Gasto", "6", "2", n, -n, "No"] for n in (100, 200, 400)), ["Total", None, None, 700, -700]):
        hoja.append([*fila])
    exec(como, {"hoja": hoja, "suyos": anotar_que_son_suyos})
    return [como, [uno["dice"][4] for uno in leidos(hoja.parent)]]
print(json.dumps([con(como) for como, _ in json.load(sys.stdin)]))`;
  // The script returns each edit next to what it read, in the same shape as the input, so the
  // table of cases is also the expected result.
  assert.deepEqual(JSON.parse(python(['-c', guion], { entrada: casos }).salida), casos);
});

test('lo que no deja fechar se ve en el panel, aunque el legajo todavía no haya leído los ajustes', () => {
  const base = carpetaPasajera();
  const { trabajo } = programa('auditoria_ejemplo.py', ['crear', '--base', base, '--json']).dicho;
  // The time is fixed so that the dates used below do not depend on the day the test runs.
  const correr = (...args: string[]) =>
    programa('calendario.py', args, { cwd: trabajo, hora: '2027-03-29T18:00:00.000Z' });
  const panel = () => correr('visor', '--hoy=2027-03-29').dicho;
  assert.match(panel().antes_de_firmar.mas.join(), /todavía no se leen los ajustes/);
  // The attempt to date the report is what reads the adjustments here: it is refused, and
  // afterwards the panel knows them although the file was not put together in between.
  const { falla } = correr('fechado', '--fecha=2027-03-28', '--quien=Ana');
  assert.match(falla!, /quedan 3 incorrecciones sin corregir/);
  const { antes_de_firmar: antes, incorrecciones } = panel();
  assert.equal(incorrecciones.situacion, 'pasan');
  // The panel and the list of impediments must give the same reason, word for word.
  assert.ok(antes.impide.includes(incorrecciones.impide));
  assert.doesNotMatch(antes.mas.join(), /todavía no se leen los ajustes/);
});

test('de un papel que no se pudo leer no se supone que no propone ajustes: mientras, no se fecha', async () => {
  const casa = carpetaPasajera();
  const suya = await abrirNube(join(casa, 'nube'));
  const { trabajo, opciones } = compusDe(casa)('a', 'nube-encargada.json');
  // Stops the test if the program fails, so an empty answer is not mistaken for having nothing
  // pending.
  const correr = async (nombre: string, accion: string) => {
    const { dicho, falla } = await programaAparte(nombre, [accion], opciones);
    assert.equal(falla, null);
    return dicho;
  };
  const enPython = (guion: string) => python(['-c', guion], { cwd: trabajo }).salida;
  assert.equal(python(['-c', ENTREGAR, trabajo]).salida, '');
  // It has to be the same path that `conUnAjuste` saves to, since the test overwrites and finally
  // deletes that delivered file.
  const entrega = join(trabajo, 'entregas/Bancos (AGENTE).xlsx');
  const proponer = (importe: string) => enPython(conUnAjuste(importe));
  /** Lo que lo detiene al querer fecharlo, y cuántos documentos del cierre siguen llegando al legajo. */
  const alFechar = () =>
    enPython(`
from datetime import date
from pathlib import Path
from firma.caso import Caso
from firma.cierre.escritos import para_el_legajo
from firma.visor import impide
print(*impide(Path("."), "2026", date(2027, 3, 29)), sep="\\n")
print(len(para_el_legajo(Caso(Path("."), "2026", date(2027, 3, 29), abre=True))), "documentos")`);
  // True while the panel warns that a paper's adjustments are still unread. It only looks; it does
  // not put the file together, so the calls around it decide what has been read.
  const porLeer = async () =>
    /todavía no se leen los ajustes que propone un papel/.test(
      (await correr('calendario.py', 'visor')).antes_de_firmar.mas.join(),
    );

  // Plain text under a workbook's name, so it cannot be opened as one. Putting the file together
  // must still finish, leaving this paper marked as unread.
  writeFileSync(entrega, 'con contraseña');
  await correr('legajo.py', 'armar');
  assert.equal(await porLeer(), true);
  // Being unable to read a paper stops the date but not the rest: between five and nine closing
  // documents still reach the file.
  assert.match(alFechar(), /“Bancos” no se pudo abrir.*\n[5-9] documentos/s);
  assert.equal(await porLeer(), true);
  // Lo que una versión de antes anotó como que no proponía nada.
  assert.equal(
    enPython(`
from pathlib import Path
from fuentes.ligas import indice
suyas = indice.leer(Path("."), "2026")
como_antes = {r: {**una, "dice": {"conclusion": "", "ajustes": []}} if "dice" in una else una for r, una in suyas.items()}
indice.guardar(Path("."), "2026", {r: indice.sellada(r, una) for r, una in como_antes.items() if una["tipo"] == "papel"})`),
    '',
  );
  // The index now claims, with a valid seal, that the paper proposes nothing. Putting the file
  // together has to open the paper again instead of keeping that answer, or the warning would
  // disappear.
  await correr('legajo.py', 'armar');
  assert.equal(await porLeer(), true);

  // Un importe que sólo calcula Excel no es cero.
  assert.equal(proponer('"=VLOOKUP(1,A1:B9,2)"'), '');
  // The adjustment is there but its amount is unknown, so it stops the date under its own message,
  // different from the one for a paper that cannot be opened.
  assert.match(alFechar(), /“Bancos” trae un ajuste sin su importe/);
  await correr('legajo.py', 'armar');
  assert.equal(await porLeer(), true);
  // Here the effect on profit is still the formula `=-D2`, and yet the panel reports 350,000: one
  // that only negates the amount beside it can be worked out without Excel.
  assert.equal(proponer('350000'), '');
  assert.doesNotMatch(alFechar(), /“Bancos” (?:no se|ya no|trae)/);
  assert.match(
    (await correr('calendario.py', 'visor')).incorrecciones.texto,
    /\$350,000\.00 de más/,
  );
  // Alguien lo corrigió después de que el legajo lo leyó: lo que vale es lo de hoy.
  await correr('legajo.py', 'armar');
  proponer('900000');
  // Called for its effect and not for what it returns: checking whether the report can be dated
  // reads the paper again, and that is why the panel then shows 900,000 instead of the 350,000 in
  // the index.
  alFechar();
  assert.match(
    (await correr('calendario.py', 'visor')).incorrecciones.texto,
    /\$900,000\.00 de más/,
  );

  // También en su copia del legajo.
  await correr('legajo.py', 'armar');
  // The unpacking demands exactly one copy, so a missing or repeated one fails here. The delivered
  // paper still says 900,000; the 700,000 written in the copy is what must count.
  enPython(`
from pathlib import Path
from openpyxl import load_workbook
(copia,) = Path("../../OneDrive - Peña/Añil").rglob("Bancos.xlsx")
libro = load_workbook(copia)
libro.active["D2"] = 700000
libro.save(copia)`);
  alFechar();
  assert.match(
    (await correr('calendario.py', 'visor')).incorrecciones.lista[0].texto,
    /\$700,000\.00/,
  );

  // With the delivered paper gone and the index emptied, nothing is left that tells what it
  // proposed, and that must stop the date instead of passing for a paper without adjustments.
  rmSync(entrega);
  writeFileSync(join(trabajo, '_control/legajo.json'), '{}');
  assert.match(alFechar(), /“Bancos” ya no está donde se entregó/);
  await suya.cerrar();
});

test('los ajustes de un papel de otra compu cuentan con su copia o sin ella, y lo que concluye de ellos quien firma vale en todas', async () => {
  const casa = carpetaPasajera();
  const suya = await abrirNube(join(casa, 'nube'));
  const compu = compusDe(casa);
  const [socio, ana] = [compu('a', 'nube-socio.json'), compu('a', 'nube-encargada.json')];
  const correr = async (una: Compu, nombre: string, ...args: string[]) => {
    const { dicho, falla } = await programaAparte(nombre, args, una.opciones);
    assert.equal(falla, null);
    return dicho;
  };
  const visor = (una: Compu) => correr(una, 'calendario.py', 'visor');
  // Plays the shared folder travelling from one computer to the other. The order matters: the
  // first has to finish publishing before the copy, and the second can bring things in only after
  // it.
  const llevar = async (de: Compu, a: Compu) => {
    await correr(de, 'en_equipo.py', 'publicar', '--json');
    await de.vuelta();
    cpSync(de.equipo, a.equipo, { recursive: true });
    await correr(a, 'en_equipo.py', 'traer', '--json', '--espera', '20');
    await a.vuelta();
  };
  // Puts the file together on the partner's computer before looking, so true means that the
  // adjustments could not be obtained even after trying.
  const porLeer = async () => {
    await correr(socio, 'legajo.py', 'armar');
    const { mas } = (await visor(socio)).antes_de_firmar;
    return /todavía no se leen los ajustes que propone un papel/.test(mas.join());
  };
  // The paper is delivered on one computer only; whatever the partner's knows about it has to
  // arrive through `llevar`.
  assert.equal(python(['-c', ENTREGAR, ana.trabajo]).salida, '');
  assert.equal(python(['-c', conUnAjuste('350000')], { cwd: ana.trabajo }).salida, '');
  const materialidad = { global: 300_000, ejecucion: 200_000, trivial: 9000, quien: 'Ana Solís' };
  const pendientes = { version: 1, pendientes: [], materialidades: { 2026: materialidad } };
  ana.escribir('pendientes.json', pendientes);
  for (const una of [ana, socio]) await correr(una, 'sellos.py', 'recibir');
  await correr(ana, 'alta.py', 'socio', '--persona=p1', '--quien=Ana');
  await correr(ana, 'legajo.py', 'armar');
  await llevar(ana, socio);
  assert.equal(await porLeer(), false);

  const { incorrecciones } = await visor(socio);
  assert.match(incorrecciones.impide, /falta lo que concluye de ella/);
  // The fingerprint comes from what the partner's panel showed: 350,000 overstated against a
  // materiality of 300,000.
  const concluye = ['--razon=No cambia la opinión.', `--vio=${incorrecciones.huella}`];
  await correr(socio, 'incorrecciones.py', 'concluir', ...concluye);
  await llevar(socio, ana);
  // The conclusion was written on the other computer. After travelling back, it lifts the
  // impediment here without being repeated.
  const alla = (await visor(ana)).incorrecciones;
  assert.deepEqual(
    [alla.impide, alla.socio_conclusion?.conclusion],
    [null, 'No cambia la opinión.'],
  );

  const copias = join(socio.equipo, 'Legajo 2026 (Varemo)');
  // The recursive listing gives paths relative to `copias`, so they are joined again before
  // deleting. Only the partner's side loses the copy.
  for (const una of readdirSync(copias, { recursive: true }) as string[])
    if (una.endsWith('Bancos.xlsx')) rmSync(join(copias, una));
  assert.equal(await porLeer(), false);
  // The same fingerprint without the copy means the same adjustments were found by another route;
  // if it changed, the conclusion already given would lapse.
  assert.equal((await visor(socio)).incorrecciones.huella, incorrecciones.huella);

  // Mientras allá se corrige, el índice los dice igual: quien no los sabía lo escribía sin ellos, y se lo cambiaban sin fin.
  const porCorregir = ['--rubro=500', '--nombre=Bancos', '--estado=por_corregir'];
  await correr(ana, 'avance.py', 'papel', ...porCorregir);
  await correr(ana, 'legajo.py', 'armar');
  await llevar(ana, socio);
  const indice = join(copias, 'Índice del legajo.xlsx');
  // Saved before the partner's computer puts the file together, then compared byte by byte: with
  // the same data, neither computer should rewrite the other's index.
  const deAna = readFileSync(indice);
  await correr(socio, 'legajo.py', 'armar');
  assert.deepEqual(readFileSync(indice), deAna);
  await suya.cerrar();
});

test('lo que propuso un papel sigue contando mientras se corrige', async t => {
  const casa = carpetaPasajera();
  const suya = await abrirNube(join(casa, 'nube'));
  // Registered as a clean-up so that the cloud is closed even when an assertion fails halfway.
  t.after(() => suya.cerrar());
  const { trabajo, opciones } = compusDe(casa)('a', 'nube-encargada.json');
  const enPython = (guion: string) => python(['-c', guion], { cwd: trabajo }).salida;
  assert.equal(python(['-c', ENTREGAR, trabajo]).salida, '');
  assert.equal(enPython(conUnAjuste('350000')), '');
  conMaterialidad(trabajo, 300_000);
  // Has to come before the correction starts: this is when the proposed 350,000, above the 300,000
  // of materiality, gets into the index.
  await programaAparte('legajo.py', ['armar'], opciones);
  // Leaves the paper as if its correction were under way. The new run notes which one it corrects,
  // and it must take `papel["corrida"]` before `poner_estado` replaces it, or it would point to
  // itself.
  assert.equal(
    enPython(`
from pathlib import Path
from expediente import avance
from papeles.hechura import corridas
with avance.cambiar(Path("."), "2026") as del_ano:
    papel = del_ano["papeles"][0]
    corridas.anotar(".", "20261010-090000", estado="corriendo", corrige={"de": papel["corrida"], "que": ["Otro título"]})
    avance.poner_estado(papel, "elaborando", corrida="20261010-090000")`),
    '',
  );
  // One pattern for the panel and for the attempt to date: it asks that the amount be attributed
  // to an unfinished paper and that it exceed the materiality.
  const detiene = /\(de un papel sin terminar\).*\$350,000\.00 de más.*La pasa/;
  assert.equal((await programaAparte('legajo.py', ['armar'], opciones)).falla, null);
  const { antes_de_firmar: antes } = (await programaAparte('calendario.py', ['visor'], opciones))
    .dicho;
  assert.match(antes.impide.join(), detiene);
  const alFechar = `
from datetime import date
from pathlib import Path
from firma.visor import impide
print(impide(Path("."), "2026", date(2027, 3, 29)))`;
  assert.match(enPython(alFechar), detiene);

  // Tampoco se pierde si se manda hacer desde el principio, ni si eso después sale de la fila.
  for (const pedido of ['formar', 'quitar_papel']) {
    // The two rounds are chained: the first queues the paper to be made again from scratch, and
    // the second takes out of the queue what the first put in. The queue is directed to a folder
    // of this test.
    const guion = `
import os
from pathlib import Path
from fila.turnos import lanzar
os.environ["VAREMO_FILA"] = str(Path("../fila").resolve())
lanzar.${pedido}(Path.cwd(), "Bancos")`;
    assert.equal(enPython(guion), '');
    await programaAparte('legajo.py', ['armar'], opciones);
    const { dicho } = await programaAparte('calendario.py', ['visor'], opciones);
    // After both rounds the file is put together again and the 350,000 must still stop the date,
    // although no finished paper backs it at that moment.
    assert.match(dicho.antes_de_firmar.impide.join(), detiene);
    assert.match(enPython(alFechar), detiene);
  }
});
