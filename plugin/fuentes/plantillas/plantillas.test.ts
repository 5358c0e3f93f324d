/*
 * Runs the Python side of the predetermined templates on temporary folders and checks what it
 * leaves there. The first two tests build a work folder and a small library with the helpers,
 * change the library or the copies between runs, and look at what arrives, what is asked and which
 * template a paper gets. The third follows one paper from template to corrected workbook inside a
 * single Python script. The last three work on workbooks alone: they make one, fill it, and
 * compare the printed lines with what should survive. Within a test the steps build on each other
 * and cannot be reordered.
 */
import assert from 'node:assert/strict';
import { cpSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { RAIZ } from '../../../app/cimientos/nucleo/principal/lugares.ts';
import { programa, python } from '../../de-prueba.ts';

/**
 * Several tests write under this one folder, so each picks its own names for its work folder and
 * library; reusing one would mix their files.
 */
const casa = carpetaPasajera();
const LISTA = 'PLANTILLAS_PREDETERMINADAS.tsv';
const CARPETA = '_PLANTILLAS PREDETERMINADAS';
const NOMBRES = {
  BANCOS: 'Conciliación de bancos',
  ARQUEO: 'Arqueo de caja',
  FONDOS: 'Fondo fijo de caja',
};

/**
 * Gives the least a work folder needs here: a _control folder and an alta.json with 2026 open. A
 * test that needs other years calls escribir on alta.json again, which replaces the whole file.
 */
function auditoria(nombre: string) {
  const trabajo = join(casa, nombre);
  mkdirSync(join(trabajo, '_control'), { recursive: true });
  const escribir = (que: string, dice: object) =>
    writeFileSync(join(trabajo, '_control', que), JSON.stringify(dice));
  escribir('alta.json', { empresa: nombre, ejercicios: { 2026: { carpetas: {}, espejos: {} } } });
  return { trabajo, escribir };
}

/**
 * Writes one file per paper plus the tab-separated list that names them. The contents are only "PK
 * uno" or the like, enough to tell versions apart but not real workbooks, so these files can be
 * copied and compared but not opened. Calling it again with the same name rewrites the list and
 * the given papers and leaves other files in place; ademas adds raw rows to the list, with no file
 * written for them.
 */
function biblioteca(nombre: string, suyas: Partial<typeof NOMBRES>, dice: string, ademas = '') {
  const de = join(casa, nombre);
  mkdirSync(join(de, '500 EFECTIVO'), { recursive: true });
  const renglones = Object.entries(suyas).map(([clave, papel]) => {
    writeFileSync(join(de, `500 EFECTIVO/${papel}.xlsx`), `PK ${dice}`);
    return `500 EFECTIVO - ${clave}\t${papel}\tVaremo\t500 EFECTIVO/${papel}.xlsx\n`;
  });
  const lista = `instructivo\tpapel\tempresa\truta\n${renglones.join('')}${ademas}`;
  writeFileSync(join(de, LISTA), lista);
  return de;
}

test('lo nuevo y lo corregido llega; lo que cambió una persona se le pregunta y nunca se pierde', () => {
  const { trabajo, escribir } = auditoria('Comercial Azul');
  // Con dos años abiertos se pregunta una vez.
  escribir('alta.json', { empresa: 'Comercial Azul', ejercicios: { 2025: {}, 2026: {} } });
  const { FONDOS, ...primeras } = NOMBRES;
  // Besides two good papers, the list carries rows that must not enter. One leaves the library and
  // comes back to a file that does exist, so existing is not enough for a route to be accepted;
  // another offers the list itself as a template. The first run must count 2 new ones, not more.
  const VAREMO_PLANTILLAS = biblioteca(
    ...(['b', primeras, 'uno'] as const),
    ['../b/../../fuera.xlsx', `../b/500 EFECTIVO/${NOMBRES.ARQUEO}.xlsx`, LISTA]
      .map(mala => `X\tMala\tY\t${mala}\n`)
      .join(''),
  );
  writeFileSync(join(casa, 'fuera.xlsx'), 'PK ajena');
  const poner = (...mas: string[]) => {
    const { falla, dicho } = programa('plantillas_predeterminadas.py', ['.', ...mas, '--json'], {
      cwd: trabajo,
      entorno: { VAREMO_PLANTILLAS },
    });
    assert.equal(falla, null);
    return dicho;
  };
  const leer = (que: string) => JSON.parse(readFileSync(join(trabajo, '_control', que), 'utf8'));
  const dice = (papel: string) =>
    readFileSync(join(trabajo, CARPETA, `500 EFECTIVO/${papel}.xlsx`), 'utf8');

  // The first delivery brings everything at once and announces nothing: textos stays empty, and
  // the messages start with later changes.
  const primera = poner();
  assert.deepEqual([primera.nuevas.length, primera.textos], [2, []]);
  writeFileSync(join(trabajo, CARPETA, `500 EFECTIVO/${NOMBRES.ARQUEO}.xlsx`), 'PK la mía');

  // All the files now say "dos" and FONDOS joins the list. BANCOS was untouched in the work
  // folder, so it is replaced; ARQUEO was edited by hand just before, so its copy stays and the
  // correction becomes question P1.
  biblioteca('b', { ...primeras, FONDOS }, 'dos');
  const otra = poner();
  assert.deepEqual([otra.nuevas, otra.corregidas], [[NOMBRES.FONDOS], [NOMBRES.BANCOS]]);
  assert.deepEqual([otra.suyas, otra.pendiente], [[NOMBRES.ARQUEO], 'P1']);
  // The 2 in the message is one new plus one corrected. ARQUEO is left out of that sum and gets
  // its own sentence, since nothing has changed in the folder for it yet.
  assert.deepEqual(otra.textos, [
    'Llegaron 2 plantillas predeterminadas de Varemo: 1 nueva (“Fondo fijo de caja”) y 1 corregida (“Conciliación de bancos”). Los papeles ya hechos no cambian.',
    'Otra corregida espera tu respuesta en “Lo que espera de ti”.',
  ]);
  assert.deepEqual([dice(NOMBRES.BANCOS), dice(NOMBRES.ARQUEO)], ['PK dos', 'PK la mía']);
  // La misma corrección no se pregunta dos veces.
  assert.deepEqual(poner().suyas, []);

  // The answer sends back the recommendation as it was stored in the pending item, along with the
  // choice and who made it. Choosing "asi" takes the library's version, so ARQUEO goes from "PK la
  // mía" to "PK dos", and the replaced copy must be found under the folder that de_antes names.
  const { recomendacion } = leer('pendientes.json').pendientes[0];
  const { dicho } = programa('pendientes.py', ['contestar', '--id=P1', '--desde=-'], {
    cwd: trabajo,
    entorno: { VAREMO_PLANTILLAS, VAREMO_EN: `${trabajo}//2026` },
    entrada: { eleccion: 'asi', quien: 'Ana', recomendacion },
  });
  assert.equal(dicho.respuesta.aplicada, true);
  assert.equal(dice(NOMBRES.ARQUEO), 'PK dos');
  const { estado, respuesta } = leer('pendientes.json').pendientes[0];
  assert.equal(estado, 'resuelta');
  // Quien la quiera de regreso sabe dónde quedó.
  const guardada = join(trabajo, respuesta.de_antes, `500 EFECTIVO/${NOMBRES.ARQUEO}.xlsx`);
  assert.equal(readFileSync(guardada, 'utf8'), 'PK la mía');

  // Con todo cerrado, lo que llegue ya no cambia nada ni pregunta nada.
  writeFileSync(
    join(trabajo, CARPETA, `500 EFECTIVO/${NOMBRES.ARQUEO}.xlsx`),
    'PK otra vez la mía',
  );
  // The library moves to "tres" before both years are closed, but no run happens in between;
  // otherwise BANCOS would already have been updated. After closing, it has to stay at "PK dos".
  biblioteca('b', { ...primeras, FONDOS }, 'tres');
  const legajo = { cerrado: { fecha: '2026-12-01', quien: 'Ana' } };
  escribir('avance.json', { version: 1, ejercicios: { 2025: { legajo }, 2026: { legajo } } });
  const cerrada = poner();
  assert.deepEqual([cerrada.suyas, dice(NOMBRES.BANCOS)], [[], 'PK dos']);
  // Con un año abierto se pregunta en ése, aunque se vea el otro.
  escribir('avance.json', { version: 1, ejercicios: { 2026: { legajo } } });
  // Leaving 2025 out of avance.json is enough for it to count as open. The hand-edited ARQUEO now
  // differs from "tres", so a second question appears, and it is filed under 2025 although the
  // command names 2026.
  assert.equal(poner('--ejercicio=2026').pendiente, 'P2');
  assert.equal(leer('pendientes.json').pendientes.at(-1).ejercicio, '2025');
});

test('un papel sale con la plantilla que el despacho tiene hoy, y con ninguna si la quitó; la que arregló una persona se queda', () => {
  const { trabajo } = auditoria('Comercial Rojo');
  const { ARQUEO, BANCOS, FONDOS } = NOMBRES;
  const entorno = { VAREMO_PLANTILLAS: biblioteca('c', NOMBRES, 'uno') };
  const poner = () => programa('plantillas_predeterminadas.py', ['.'], { cwd: trabajo, entorno });
  poner();
  writeFileSync(join(trabajo, CARPETA, `500 EFECTIVO/${BANCOS}.xlsx`), 'PK la mía');
  // The same instructivo and paper now point to another file: ARQUEO.xlsx in place of 500
  // EFECTIVO/Arqueo de caja.xlsx. This tells apart following the current list from guessing the
  // file by the paper's name.
  const nuevas = Object.entries({ ARQUEO, BANCOS }).map(([clave, papel]) => {
    writeFileSync(join(casa, `c/${clave}.xlsx`), 'PK dos');
    return `500 EFECTIVO - ${clave}\t${papel}\tVaremo\t${clave}.xlsx\n`;
  });
  // With no papers of its own, this call only rewrites the list. FONDOS disappears from it while
  // its old file stays in the library, so a leftover file must not count as a template still in
  // use.
  biblioteca('c', {}, '', nuevas.join(''));
  poner();
  // Que a esta compu le falte su archivo no es que el despacho la quitara.
  rmSync(join(casa, 'c/ARQUEO.xlsx'));
  // Asks for the three papers in turn. ARQUEO must follow its new route even with the library's
  // file deleted, BANCOS must give the copy a person edited, under its old name, and FONDOS must
  // give None because the list no longer has it. The "suya and" guard lets that None be printed
  // rather than fail on .name.
  const codigo = `
from pathlib import Path
from fuentes.plantillas.puestas import para
salen = [para(Path.cwd(), "500", papel) for papel in ("${ARQUEO}", "${BANCOS}", "${FONDOS}")]
print(*(suya and suya.name for suya in salen), sep="|")`;
  const { salida } = python(['-c', codigo], { cwd: trabajo, entorno });
  assert.equal(salida.trim(), `ARQUEO.xlsx|${BANCOS}.xlsx|None`);
});

test('un papel sale con la plantilla del despacho, con sus fuentes y los porcentajes de sus reglas', () => {
  const { trabajo, escribir } = auditoria('Comercial Verde');
  const VAREMO_PLANTILLAS = join(casa, 'despacho');
  cpSync(join(RAIZ, 'suplentes/nube/plantillas'), VAREMO_PLANTILLAS, { recursive: true });
  const trivial_sobre = 'la de ejecución';
  // These are percentages, while the calculator's cells hold fractions: Ventas 0.7 and 1.5 must
  // show up there as 0.007 and 0.015, and trivial 3 and 4 as 0.03 and 0.04.
  const parametros = { global: { Ventas: [0.7, 1.5] }, trivial: [3, 4], trivial_sobre };
  escribir('politicas.json', {
    parametros,
    parametros_quien: 'Rosa',
    parametros_desde: '2026-05-02',
  });
  // Quien recomienda la materialidad los ve, tenga o no su calculadora.
  const vistos = programa('pendientes.py', ['parametros'], { cwd: trabajo }).dicho;
  assert.deepEqual(vistos.del_despacho, parametros);
  // The script registers the run and sets its table before filling, as the later calls look for
  // the template there. Filling refuses "500" without a source even though it is text, and refuses
  // D19 because it holds a template total; the year in B3 needs no source. With B9 at 500 and C9
  // at 3, D19 gives 1500. Correcting C9 to 4 makes it 2000, and the adjustment tied to D19 must
  // follow, shown as -2000 because it lowers profit. Backslashes are doubled since the template
  // literal consumes one.
  const codigo = `
from io import BytesIO
from pathlib import Path
from openpyxl import Workbook, load_workbook
from expediente import Falla, avance
from papeles.hechura import corridas, encargo, entregas, escribir
from fuentes.plantillas import puestas
from fuentes.plantillas.parametros import con_parametros
trabajo = Path.cwd()
with avance.cambiar(trabajo, "2026") as del_ano:
    avance.agregar_rubro(del_ano, "500", "Efectivo")
    avance.agregar_papel(del_ano, "500", "Arqueo de caja")
entrada = {"id": "c1", "trabajo": str(trabajo), "ejercicio": "2026", "rubro": "500", "papel": "Arqueo de caja"}
corridas.anotar(trabajo, "c1", ejercicio="2026", rubro="500", papel="Arqueo de caja")
encargo.poner_la_mesa(entrada)
assert entregas.terminados(trabajo, "c1") == []
# Alguien abrió su índice en Excel, y lo guardó; a las demás compus les llegó sin su último byte.
indice = trabajo / puestas.CARPETA / puestas.INDICE
indice.write_bytes(indice.read_text("utf-8").encode("utf-16")[:-1])
assert puestas.para(trabajo, "500", "Arqueo de caja").name == "Arqueo de caja.xlsx"
pedido = encargo.escribir(entrada)
for tramo in ("B9:B18, De cuánto", "B2, Empresa", "D20, Saldo según libros", "A24, Conclusión"):
    assert f"\\n- Arqueo!{tramo}\\n" in pedido, pedido
nota = [{"titulo": "Qué se hizo", "texto": "Se contó"}]
try:
    escribir.llenar_plantilla(trabajo, [{"celda": "Arqueo!D20", "valor": "500"}], nota)
    raise SystemExit("pasó una cifra sin fuente")
except Falla:
    pass
de = {"documento": "Arqueo.pdf", "lugar": "página 1"}
try:
    escribir.llenar_plantilla(trabajo, [{"celda": "Arqueo!D19", "valor": 500, "fuente": de}], nota)
    raise SystemExit("se llevó un total de la plantilla")
except Falla:
    pass
escribir.llenar_plantilla(trabajo, [{"celda": "Arqueo!B3", "valor": 2026},
    {"celda": "Arqueo!B9", "valor": 500, "fuente": de}, {"celda": "Arqueo!C9", "valor": 3, "fuente": de}], nota)
nombre = "Arqueo de caja (AGENTE).xlsx"
assert nombre in entregas.terminados(trabajo, "c1")
libro = load_workbook(entregas.mesa(trabajo, "c1") / nombre, data_only=True)
assert libro["Arqueo"]["D19"].value == 1500
assert libro["Arqueo"]["B3"].number_format in ("0", "General"), libro["Arqueo"]["B3"].number_format
assert [c.value for c in libro["Fuentes"][4]] == ["Arqueo.pdf", "página 1", "Arqueo!B9; Arqueo!C9"]
# Lo que propone se junta como lo de cualquier papel, también si se agrega al corregirlo.
from fuentes.ligas import lo_dicho
hecho = entregas.mesa(trabajo, "c1") / nombre
propone = lambda: [(uno["dice"][0], *uno["dice"][3:]) for uno in lo_dicho.leer(hecho)["ajustes"]]
falta = {"que": "Faltante", "cargo": "Gastos", "abono": "Caja", "importe": {"formula": "=Arqueo!D19"}, "utilidad": "baja"}
vale = {**falta, "que": "Vale", "importe": 80, "cliente": "no_acepta", "fuente": {"documento": "Vale.pdf", "lugar": "total"}}
contado = [{"celda": "Arqueo!B9", "valor": 500, "fuente": de}, {"celda": "Arqueo!C9", "valor": 3, "fuente": de}]
escribir.llenar_plantilla(trabajo, contado, nota, [vale])
assert propone() == [("Vale", 80, -80, "No lo aceptó")], propone()
corridas.anotar(trabajo, "c1", preparado=None)
escribir.corregir_papel(trabajo, [], [falta, vale])
assert corridas.leer(trabajo, "c1").get("preparado"), "corregirlo también es prepararlo"
escribir.corregir_papel(trabajo, [{"celda": "Arqueo!C9", "valor": 4}], [])
assert propone() == [("Faltante", 2000, -2000, "Falta platicarlo"), ("Vale", 80, -80, "No lo aceptó")], propone()
libro = load_workbook(hecho)
assert libro.sheetnames == ["Arqueo", "Ajustes propuestos", "Fuentes"]
assert libro["Ajustes propuestos"]["D7"].hyperlink.location == "Fuentes!A5" and libro["Fuentes"]["A5"].value == "Vale.pdf"
try:
    suya = {"nombre": "Ajustes propuestos", "columnas": ["Cuenta", "Debe"], "renglones": [{"celdas": ["Gastos", 80], "fuente": de}]}
    escribir.escribir_papel(trabajo, {"objetivo": "O", "procedimiento": ["P"], "conclusion": "C", "hojas": [suya], "revision": nota})
    raise SystemExit("quedó un ajuste donde nadie lo lee")
except Falla as falla:
    assert "Así no se leen" in str(falla), falla
# La que resume los de otros papeles, o los del año pasado, no cuenta como de éste.
from cimientos.formato.ajustes import COLUMNAS, exigir_que_se_lea
for nombre, otra, pasa in (("Resumen", "Ref.", False), ("Ajustes propuestos", "Papel de origen", False), ("Resumen", "Papel", True)):
    try:
        exigir_que_se_lea({"nombre": nombre, "columnas": [*COLUMNAS, otra]})
        assert pasa, f"{nombre} contaría dos veces"
    except Falla as falla:
        assert not pasa and "contaría" in str(falla), falla
try:
    exigir_que_se_lea({"nombre": "Ajustes propuestos", "columnas": COLUMNAS})
    raise SystemExit("con la de “ajustes” habría dos, y una no contaría")
except Falla as falla:
    assert "Así no se leen" in str(falla), falla
# El formato que el despacho dio en Word no se llena por celdas, y tampoco se entrega en lugar del papel.
from cimientos.formato import documento
documento.escribir(trabajo / puestas.CARPETA / "Carta.docx", "# Nuestra carta", "")
carta = {**entrada, "id": "c2", "papel": "Carta"}
corridas.anotar(trabajo, "c2", ejercicio="2026", rubro="500", papel="Carta")
encargo.poner_la_mesa(carta)
assert "“Plantilla.docx”" in encargo.escribir(carta) and "llenar_plantilla" not in encargo.escribir(carta)
entregas.darle_su_nombre(trabajo, "c2", "Carta")
assert [uno.name for uno in entregas.mesa(trabajo, "c2").iterdir()] == ["Plantilla.docx"]
calculadora = load_workbook(trabajo / puestas.CARPETA / "100 PLANEACIÓN/Materialidad.xlsx")["Parámetros del despacho"]
de = lambda renglon: [celda.value for celda in calculadora[renglon]][1:]
assert de(2) == ["Ventas", 0.007, 0.015, None, "Los puso Rosa el 2 de mayo de 2026"], de(2)
assert de(13)[:3] == ["la de ejecución", 0.03, 0.04], de(13)
# Lo que el despacho dejó vacío lo llena el equipo.
assert de(3) == ["Ingresos totales", None, None, None, None], de(3)
assert puestas.poner_al_dia(trabajo)["corregidas"] == []
# A la que ya llenó no se le quedan, sin decirlo, los porcentajes de antes.
suya, reglas = trabajo / puestas.CARPETA / "100 PLANEACIÓN/Materialidad.xlsx", trabajo / "_control/politicas.json"
libro = load_workbook(suya)
libro["Parámetros del despacho"]["C3"] = 0.01
libro.save(suya)
assert puestas.poner_al_dia(trabajo)["suyas"] == []
reglas.write_text(reglas.read_text().replace("0.7", "0.5"))
assert puestas.poner_al_dia(trabajo)["suyas"] == ["Materialidad"]
reglas.write_text(reglas.read_text().replace("0.5", "0.6"))
assert puestas.poner_al_dia(trabajo)["suyas"] == []  # Ya se pregunta en un pendiente.
# Una que sólo se le parece se queda como llegó.
otro, hecho = Workbook(), BytesIO()
otro.active.title = "Parámetros del despacho (2)"
otro.save(hecho)
assert con_parametros(trabajo, hecho.getvalue()) == hecho.getvalue()
`;
  // VAREMO_CORRIDA names the run, because the filling and correcting calls receive only the work
  // folder. The end of the script covers the calculator: once a person has put 0.01 in it, nothing
  // is asked while the rules stay the same; changing 0.7 to 0.5 raises the question, and moving on
  // to 0.6 adds no second one while the first is pending.
  const { codigo: como, salida } = python(['-c', codigo], {
    cwd: trabajo,
    entorno: { VAREMO_PLANTILLAS, VAREMO_CORRIDA: 'c1' },
  });
  // The exit code alone gives the verdict: a failed assert and a SystemExit with a message both
  // end Python with a code other than 0.
  assert.equal(como, 0, salida);
});

test('de una plantilla del despacho sale lo que llama afuera, y se dice; lo demás se llena igual', () => {
  // Three files are used in turn: one made with openpyxl, a copy patched inside its zip, and the
  // filled result. The patch adds what openpyxl would not write: last computed values, a link to
  // another workbook and a DDE link. B1 hides a WEBSERVICE call between sheet names that contain
  // quotes and a column name with an escaped sign, so a reader that loses track of the quotes
  // would miss it. B7 is the opposite case, with that word only inside a text.
  const codigo = `
import json, re, sys
from pathlib import Path
from zipfile import ZipFile
from openpyxl import Workbook, load_workbook
from openpyxl.worksheet.datavalidation import DataValidation
from cimientos.formato.plantilla import llenar, por_llenar
cruda, suya, hecha = (Path(sys.argv[1], f"{n}.xlsx") for n in range(3))
libro = Workbook()
hoja = libro.active
hoja.title = "Caja"
for celda, dice in {
    "A1": "Tipo de cambio", "B1": """='De 3"'!A1&T['#A]&"'"&_xlfn.WEBSERVICE("https://x/?"&B5)&'De 3"'!A1""", "B2": "=[2]!'A0'", "B3": "=[1]Hoja!B7+1",
    "B4": '=HYPERLINK("https://x","Ver")', "B6": "=B5*2", "B7": '=IF(B5>0,"WEBSERVICE(",1)',
    "B8": "='De | 3'!C8/D8",  # Un renglón que no se llena.
}.items():
    hoja[celda] = dice
libro.create_sheet("De | 3")
hoja["A1"].hyperlink = "https://despacho.mx"
hoja["A1"].value = "Tipo de cambio"
hoja["B5"].number_format = "#,##0.00"
lista = DataValidation(type="list", formula1="[1]Hoja!$A$1:$A$9")
lista.add("B5")
hoja.add_data_validation(lista)
libro.save(cruda)
# Como los guarda Excel: con lo último que decían, y la liga a otro libro y la de otro programa aparte.
ultimo = {"B3": "<v>185</v>", "B4": "<v>Ver</v>", "B1": "<v>17.5</v>", "B2": "<v>3</v>"}
S = "http://schemas.openxmlformats.org"
externa = lambda dice: f'<externalLink xmlns="{S}/spreadsheetml/2006/main" xmlns:r="{S}/officeDocument/2006/relationships">{dice}</externalLink>'
with ZipFile(cruda) as de, ZipFile(suya, "w") as a:
    for parte in de.namelist():
        dicho = de.read(parte).decode()
        if parte.endswith("sheet1.xml"):
            for celda, valor in ultimo.items():
                dicho = re.sub(rf'(<c r="{celda}"[^>]*><f>.*?</f>)<v\\s*(?:/>|></v>)', lambda m: m[1] + valor, dicho)
            dicho = dicho.replace('<c r="B4"', '<c r="B4" t="str"')
            # Lo que da varias celdas, como una liga a otro programa, lo guarda como matriz.
            dicho = dicho.replace("<f>[2]!", '<f t="array" ref="B2">[2]!')
        if parte == "xl/workbook.xml":
            dicho = dicho.replace("<definedNames", '<externalReferences><externalReference xmlns:r="%s/officeDocument/2006/relationships" r:id="x1"/><externalReference xmlns:r="%s/officeDocument/2006/relationships" r:id="x2"/></externalReferences><definedNames' % (S, S))
        if parte == "xl/_rels/workbook.xml.rels":
            dicho = dicho.replace("</Relationships>", "".join(f'<Relationship Id="x{n}" Type="{S}/officeDocument/2006/relationships/externalLink" Target="externalLinks/externalLink{n}.xml"/>' for n in (1, 2)) + "</Relationships>")
        a.writestr(parte, dicho)
    a.writestr("xl/externalLinks/externalLink1.xml", externa('<externalBook r:id="r1"/>'))
    a.writestr("xl/externalLinks/externalLink2.xml", externa('<ddeLink ddeService="cmd" ddeTopic="/c calc"/>'))
por_llenar(suya)
dicho, _ = llenar(suya, hecha, [{"celda": "Caja!B5", "valor": "50", "fuente": {"lugar": "Conteo"}}])
hoja = load_workbook(hecha)["Caja"]
adentro = [n for n in ZipFile(hecha).namelist() if "external" in n]
print(json.dumps([[c.value for c in hoja["B"]], dicho[-2:], adentro, hoja["A1"].hyperlink is None, len(hoja.data_validations.dataValidation)]))`;
  const { salida } = python(['-c', codigo, carpetaPasajera()]);
  // B1 and B2 asked something outside, so they end empty even though the file remembered 17.5 and
  // 3; keeping those would pass off an old answer as current. B3 and B4 keep their last value, 185
  // and "Ver", without the formula, and A1 loses only its link. B5 must be the number 50, not the
  // text given, as the comparison is strict. B6, B7 and B8 stay as live formulas. No external part
  // is left in the zip, and the list that read another workbook is gone.
  assert.deepEqual(JSON.parse(salida.trim().split('\n').at(-1)!), [
    [null, null, 185, 'Ver', 50, '=B5*2', '=IF(B5>0,"WEBSERVICE(",1)', "='De | 3'!C8/D8"],
    [
      'Se quitó lo que preguntaba afuera; quedó vacío, llénalo con su fuente: Caja!B1; Caja!B2.',
      'Lo que llevaba a otro lado se quedó con lo último que decía; revisa que siga siendo cierto: Caja!B3; Caja!B4; Caja!A1.',
    ],
    [],
    true,
    0,
  ]);
});

test('el total que toma la hoja que diga una celda sigue vivo; al llenarlo o corregirlo, nada lo lleva afuera', () => {
  // B1 decides which sheet the totals read: directly in B5, and through PROPER in B2 for B3. Each
  // way of writing, filling the template and then changing the filled file, tries four values for
  // it. The text put in A9 has brackets and slashes and must still be accepted, since column A is
  // only counted by COUNTA and never names a sheet.
  const codigo = `
import json, sys
from pathlib import Path
from openpyxl import Workbook, load_workbook
from cimientos.formato.cambiar import cambiar
from cimientos.formato.plantilla import llenar
from expediente import Falla
suya, hecha = (Path(sys.argv[1], f"{n}.xlsx") for n in range(2))
libro = Workbook()
libro.active.title = "Caja"
total = """=SUM(INDIRECT("'"&B2&"'!B1:B"&COUNTA(A:A)))"""
for celda, dice in {"A1": "Mes", "B1": "Enero", "B2": "=PROPER(B1)", "A3": "Total", "B3": total, "B4": '=HYPERLINK("#Enero!A1","Ver")', "B5": '=SUM(INDIRECT(B1&"!B1:B2"))*2'}.items():
    libro.active[celda] = dice
libro.create_sheet("Enero"), libro.create_sheet("Febrero").append([None, 250])
libro.save(suya)
dichos = []
def intenta(hacer, **pone):
    try:
        hacer([{"celda": "Caja!B1", **pone}, {"celda": "Caja!A9", "valor": "Saldo al 31/12/2026 [en pesos]"}])
        dichos.append([load_workbook(hecha)["Caja"][celda].value for celda in ("B1", "B3", "B4")] + [load_workbook(hecha, data_only=True)["Caja"]["B5"].value])
    except Falla as falla:
        dichos.append(str(falla))
for hacer in (lambda celdas: llenar(suya, hecha, celdas), lambda celdas: cambiar(hecha, celdas)):
    intenta(hacer, valor="febrero")
    intenta(hacer, valor="[https://x/a.xls]H")
    intenta(hacer, formula='="H"&A1')
    intenta(hacer, valor="marzo")
print(json.dumps(dichos))`;
  const { salida } = python(['-c', codigo, carpetaPasajera()]);
  // With "febrero" in B1, B5 adds the 250 in that sheet and doubles it, which gives 500; the
  // lower-case name still finds Febrero. The INDIRECT total and the link that stays within the
  // workbook must come back as formulas, not as their values.
  const vivo = [
    'febrero',
    `=SUM(INDIRECT("'"&B2&"'!B1:B"&COUNTA(A:A)))`,
    '=HYPERLINK("#Enero!A1","Ver")',
    500,
  ];
  const no = 'Caja!B1 dice de qué hoja se toma una cifra: ponle sólo su nombre, sin fórmula.';
  const dichos = JSON.parse(salida.trim().split('\n').at(-1)!);
  // There is no sheet for "marzo", so that attempt has to end in an error text. It is taken from
  // the result itself and checked by pattern; assert.match would also fail if a list of cells came
  // back instead. The final comparison then demands the same text from the second way of writing.
  const sinHoja = dichos[3];
  assert.match(sinHoja, /B5 en “Caja”.* da #REF!/);
  assert.deepEqual(dichos, [vivo, no, no, sinHoja, vivo, no, no, sinHoja]);
});

test('una plantilla llena conserva el logotipo, los cuadros de texto, las gráficas y los comentarios, sin lo que llaman afuera', () => {
  // Setting sys.modules["PIL"] to None makes importing it fail, so pictures must survive without
  // that library. The patched copy mixes pairs, one thing to keep and one that leads outside:
  // objects 2001 and 2002, a list from Listas and another from [1]Abrir, an embedded logo that
  // also has an outside link. The sheet name has an ampersand and accents, so it must be escaped
  // properly in the XML. The file is filled and then changed, and the checks read the outcome of
  // both steps.
  const codigo = `
import re, sys, warnings
warnings.simplefilter("ignore")
sys.modules["PIL"] = None  # Una compu recién preparada no lo tiene.
from pathlib import Path
from zipfile import ZipFile
from openpyxl import Workbook, load_workbook
from openpyxl.chart import BarChart, Reference
from openpyxl.comments import Comment
from cimientos.formato.cambiar import cambiar
from cimientos.formato.plantilla import llenar
cruda, suya, hecha = (Path(sys.argv[1], f"{n}.xlsx") for n in range(3))
libro = Workbook()
hoja = libro.active
hoja.title = "Peña & Cía"
for n in range(400):
    hoja.append([n, f"=A{n + 1}*2"])
grafica = BarChart()
grafica.add_data(Reference(hoja, min_col=1, min_row=1, max_row=4))
hoja.add_chart(grafica, "D9")
hoja["A2"].comment = Comment("¿De qué conteo?", "tc={7}", 300, 400)
hoja["C1"] = hoja["C2"] = hoja["C3"] = "ü Cotejado"
aparte = BarChart()
aparte.add_data(Reference(hoja, min_col=1, min_row=1, max_row=4))
libro.create_chartsheet("Gráfica").add_chart(aparte)
libro.save(cruda)
# Lo que la biblioteca no conoce: una casilla, un PDF pegado, una lista de otra hoja; y junto, lo que llama afuera.
lista = lambda de: f'<x14:dataValidation type="list"><x14:formula1><xm:f>{de}</xm:f></x14:formula1><xm:sqref>D1</xm:sqref></x14:dataValidation>'
objeto = lambda cual, n, mas: f'<{cual} xmlns:r="{R}" shapeId="{n}" r:id="{cual}" {mas}/>'
cola = lambda: (
    "<oleObjects>" + objeto("oleObject", 2001, "") + objeto("oleObject", 2002, 'link="[1]!Abrir"') + "</oleObjects>"
    + "<controls>" + objeto("control", 2003, "") + "</controls>"
    + '<extLst><ext uri="u" xmlns:x14="x14" xmlns:xm="xm"><x14:dataValidations count="2">' + lista("Listas!A1:A2") + lista("[1]Abrir!A1") + "</x14:dataValidations></ext></extLst>"
)
figuras = "".join(f'<v:shape xmlns:v="v" xmlns:x="x" id="_x0000_s{n}"><x:ClientData ObjectType="Checkbox"/></v:shape>' for n in (2001, 2002, 2003))
rica = '<c r="{}" t="inlineStr"><is><r><rPr><rFont val="Wingdings"/></rPr><t>ü</t></r><r><t xml:space="preserve"> Cotejado</t></r></is></c>'
M = "http://schemas.microsoft.com/office/2017/10/relationships"
hilo = {"xl/threadedComments/threadedComment1.xml": "Del de diciembre", "xl/persons/person.xml": "Ana"}
D = "http://schemas.openxmlformats.org/drawingml/2006"
R = "http://schemas.openxmlformats.org/officeDocument/2006/relationships"
ancla = lambda dice: f'<x:absoluteAnchor xmlns:x="{D}/spreadsheetDrawing" xmlns:a="{D}/main" xmlns:r="{R}"><x:pos x="0" y="0"/><x:ext cx="9" cy="9"/>{dice}<x:clientData/></x:absoluteAnchor>'
cuadro = '<x:sp macro="[0]!Abrir"><x:nvSpPr><x:cNvPr id="8" name="Sello"><a:hlinkClick r:id="sale"/></x:cNvPr><x:cNvSpPr/></x:nvSpPr><x:spPr/><x:txBody><a:bodyPr/><a:p><a:r><a:t>Confidencial</a:t></a:r></a:p></x:txBody></x:sp>'
foto = '<x:pic><x:nvPicPr><x:cNvPr id="9" name="Logo"/><x:cNvPicPr/></x:nvPicPr><x:blipFill><a:blip r:embed="logo" r:link="sale"/></x:blipFill><x:spPr/></x:pic>'
with ZipFile(cruda) as de, ZipFile(suya, "w") as a:
    for parte in de.namelist():
        dicho = de.read(parte).decode()
        if parte.endswith("worksheets/sheet1.xml"):
            dicho = re.sub(r'<c r="(C[12])".*?</c>', lambda c: rica.format(c[1]), dicho).replace("</worksheet>", cola() + "</worksheet>")
        if parte.endswith("worksheets/_rels/sheet1.xml.rels"):
            suyas = "".join(f'<Relationship Id="{id}" Type="{R}/{tipo}" Target="/xl/{id}.png"/>' for id, tipo in (("oleObject", "oleObject"), ("control", "ctrlProp")))
            dicho = dicho.replace("</Relationships>", suyas + "</Relationships>")
        if parte.endswith(".vml"):
            dicho = dicho.replace("</xml>", figuras + "</xml>")
        if parte.endswith("drawing1.xml"):
            dicho = re.sub(r"</[^<]*wsDr>", lambda fin: ancla(cuadro) + ancla(foto) + fin[0], dicho)
        if parte.endswith("drawing1.xml.rels"):
            suyas = f'<Relationship Id="logo" Type="{R}/image" Target="../media/logo.png"/><Relationship Id="sale" Type="{R}/hyperlink" Target="https://x" TargetMode="External"/>'
            dicho = dicho.replace("</Relationships>", suyas + "</Relationships>")
        # Lo que le contestaron a un comentario, y quién, Excel lo guarda aparte.
        for de_cual, clase, suya_es in (("sheet1", "threadedComment", [*hilo][0]), ("workbook", "person", [*hilo][1])):
            if parte.endswith(f"{de_cual}.xml.rels") and "chartsheets" not in parte:
                dicho = dicho.replace("</Relationships>", f'<Relationship Id="m" Type="{M}/{clase}" Target="/{suya_es}"/></Relationships>')
        if parte == "[Content_Types].xml":
            nuevos = "".join(f'<Override PartName="/{una}" ContentType="x"/>' for una in hilo)
            dicho = re.sub("<Types[^>]*>", lambda abre: abre[0] + '<Default Extension="png" ContentType="image/png"/>' + nuevos, dicho)
        a.writestr(parte, dicho)
    for parte, dicho in hilo.items():
        a.writestr(parte, dicho)
    for id in ("oleObject", "control"):
        a.writestr(f"xl/{id}.png", id)
    a.writestr("xl/media/logo.png", b"\\x89PNG")
dicho, _ = llenar(suya, hecha, [{"celda": "Peña & Cía!A1", "valor": 50, "fuente": {"lugar": "Conteo"}}])
cambiar(hecha, [{"celda": "Peña & Cía!A1", "valor": 60}, {"celda": "Peña & Cía!C2", "valor": "Falta"}])
with ZipFile(hecha) as final:
    suya = final.read("xl/worksheets/sheet1.xml").decode()
    vml = "".join(final.read(n).decode() for n in final.namelist() if n.endswith(".vml"))
    print(*re.findall(r'<c r="(\\w+)"[^>]*><is><r><rPr><rFont val="Wingdings"', suya), load_workbook(hecha).active["C2"].value, *re.findall("<xm:f>(.*?)<", suya))
    print(*re.findall(r'shapeId="(\\d+)"', suya), *re.findall(r"_s(200\\d)", vml), final.read("xl/oleObject.png").decode(), len(load_workbook(hecha)["Gráfica"]._charts))
    dibujo = final.read("xl/drawings/drawing1.xml").decode()
    todo = "".join(final.read(n).decode("latin-1") for n in final.namelist() if "drawings" in n)
    print("Confidencial" in dibujo, "Logo" in dibujo, final.read("xl/media/logo.png") == b"\\x89PNG", 'Extension="png"' in final.read("[Content_Types].xml").decode())
    print("https://x" in todo, "sale" in todo, "Abrir" in todo)
    ligas = final.read("xl/_rels/workbook.xml.rels").decode() + final.read("xl/worksheets/_rels/sheet1.xml.rels").decode()
    print(*(final.read(n).decode() == d and ligas.count(n) for n, d in hilo.items()), "width:400px" in todo, load_workbook(hecha).active["A2"].comment.text)
print(len(load_workbook(hecha)["Peña & Cía"]._charts), len(dicho) < 250, dicho[-1])`;
  const { salida } = python(['-c', codigo, carpetaPasajera()]);
  // C1 keeps its Wingdings run, while C2 was overwritten with "Falta". Object 2002 is missing from
  // both the sheet and its VML drawing; leaving it in one alone would make them disagree. The
  // three False values say that no address, relationship or macro name remains in the drawings.
  // Each 1 in the fifth line means a threaded comment part came through unchanged and is linked
  // exactly once. Of the 400 formulas, the last message sums up 200, which keeps the report under
  // 250 entries.
  assert.deepEqual(salida.trim().split('\n').slice(-6), [
    'C1 Falta Listas!A1:A2',
    '2001 2003 2001 2003 oleObject 1',
    'True True True True',
    'False False False',
    '1 1 True ¿De qué conteo?',
    '1 True Y 200 cuentas más: ninguna da error.',
  ]);
});
