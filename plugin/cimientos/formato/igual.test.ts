// Guardar un archivo sin tocarlo no lo cambia; esconder, comentar o reescribir algo de él, sí.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { python } from '../../de-prueba.ts';

/**
 * Runs a Python script and hands back whatever JSON it printed, so the comparison under test stays
 * in Python and the expected answers stay here. The scripts are template literals: JavaScript
 * reads their escapes first, so `\\n` here is `\n` in Python, and a dollar sign directly before an
 * opening brace would be taken as an interpolation.
 */
const correr = (guion: string) => {
  // With `-c`, Python puts "-c" in `sys.argv[0]`, so the folder arrives as `sys.argv[1]`. The
  // scripts that save to disk build their paths from it; those that work in BytesIO ignore it.
  const { codigo, salida } = python(['-c', guion, carpetaPasajera()]);
  // Checked before parsing, so a script that raises fails here with its output as the message,
  // instead of further down as a JSON syntax error.
  assert.equal(codigo, 0, salida);
  // Only the last line is parsed, so earlier prints do no harm, but a script must end with its
  // JSON on a single line. Without `trim`, the newline that `print` adds would leave an empty last
  // piece and `JSON.parse` would throw. The `!` only satisfies the type checker, since `split` on
  // a newline gives at least one element.
  return JSON.parse(salida.trim().split('\n').at(-1)!);
};

// `otro` lo escribe por dentro como LibreOffice: sin comillas que no ocupa, con FALSE(), con 15 cifras y una liga por celda.
const LIBRO = `
import json, re, sys
from pathlib import Path
from zipfile import ZipFile
from openpyxl import Workbook
from openpyxl.chart import BarChart
from openpyxl.comments import Comment
from openpyxl.formatting.rule import CellIsRule
from openpyxl.styles import Font
from openpyxl.worksheet.hyperlink import Hyperlink
from openpyxl.workbook.defined_name import DefinedName
from cimientos.formato.igual import en_que_cambio
casa = Path(sys.argv[1])

def libro(nombre, toca=None, otro=False, vale=b"0.333333333333333314829616256247"):
    libro = Workbook()
    hoja, fuentes = libro.active, libro.create_sheet("Fuentes")
    hoja.title = "Año 2026"
    hoja.append(["Bancos", 1 / 3, "='Fuentes'!A1 + 1" if not otro else "=Fuentes!A1+1"])
    hoja.append(["Caja", 100, "=SUM(B1:B2)"])
    fuentes.append([5, True if not otro else "=TRUE()", "#N/A" if not otro else "=#N/A", f"=VLOOKUP(5,A1:B1,2,{'FALSE' if not otro else 'FALSE()'})*{'.30' if not otro else '0.3'}"])
    fuentes.append(["Uno_x000D_\\nDos" if not otro else "Uno\\nDos", "=[0]!tasa" if not otro else "=tasa"])
    fuentes["A1"].number_format = "GENERAL" if not otro else "General"
    hoja["B2"].number_format = '#,##0_);(#,##0);"–"_)' if not otro else '#,##0_);\\\\(#,##0\\\\);\\\\–_)'
    for celda in ["A1:B1"] if not otro else ["A1", "B1"]:
        primera = hoja[celda.partition(":")[0]]
        primera.hyperlink = Hyperlink(ref=celda, location="'Fuentes'!A1" if not otro else "Fuentes!A1")
        primera.hyperlink.ref = celda
    hoja["A2"].comment = Comment("Falta la factura", "Ana" if not otro else " ")
    hoja.oddFooter.left.text = "Preparó: Ana"
    hoja.row_dimensions[9].hidden = True
    hoja.conditional_formatting.add("B1:B2", CellIsRule(operator="lessThan", formula=["5"], font=Font(color="FF0000")))
    tasa = DefinedName("tasa", attr_text="0.16")
    suyos = libro.defined_names
    suyos.add(tasa) if hasattr(suyos, "add") else suyos.append(tasa)
    if toca:
        toca(libro, hoja)
    libro.save(casa / "de paso.xlsx")
    with ZipFile(casa / "de paso.xlsx") as de, ZipFile(casa / nombre, "w") as a:
        for parte in de.namelist():
            dicho = de.read(parte)
            if parte == "xl/worksheets/sheet1.xml":
                dicho = re.sub(rb"</f><v ?/>|</f><v></v>", b"</f><v>" + vale + b"</v>", dicho)
            a.writestr(parte, dicho)
    return (casa / nombre).read_bytes()

def pone(cosa, **campos):
    for campo, valor in campos.items():
        setattr(cosa, campo, valor)

antes = libro("antes.xlsx")
cambios = {
    "nada": {"otro": True, "vale": b"0.333333333333333"},
    "cifra": {"toca": lambda l, h: pone(h["B2"], value=101)},
    "valor": {"vale": b"900"},
    "formato": {"toca": lambda l, h: pone(h["B2"], number_format='"900"')},
    "letra": {"toca": lambda l, h: pone(h["B2"], font=Font(color="FFFFFF"))},
    "casi_blanca": {"toca": lambda l, h: pone(h["B2"], font=Font(color="F4F4F4"))},
    "diminuta": {"toca": lambda l, h: pone(h["B2"], font=Font(size=1))},
    "con_raya": {"toca": lambda l, h: pone(h["B2"], font=Font(strike=True))},
    "tapada": {"toca": lambda l, h: h.add_chart(BarChart(), "A1")},
    "renglon": {"toca": lambda l, h: pone(h.row_dimensions[2], hidden=True)},
    "renglon_bajo": {"toca": lambda l, h: pone(h.row_dimensions[2], height=7)},
    "renglon_menos_alto": {"toca": lambda l, h: pone(h.row_dimensions[2], height=10)},
    "todos_bajos": {"toca": lambda l, h: pone(h.sheet_format, defaultRowHeight=5)},
    "columna": {"toca": lambda l, h: pone(h.column_dimensions["B"], hidden=True)},
    "hoja": {"toca": lambda l, h: pone(l["Fuentes"], sheet_state="hidden")},
    "comentario": {"toca": lambda l, h: pone(h["A2"], comment=Comment("Ya llegó", "Ana"))},
    "pie": {"toca": lambda l, h: pone(h.oddFooter.left, text="Preparó: Luis")},
    "pie_en_negritas": {"toca": lambda l, h: pone(h.oddFooter.left, text="&B&12Preparó: Ana")},
    "pie_blanco": {"toca": lambda l, h: pone(h.oddFooter.left, text="&KFFFFFFPreparó: Ana")},
    "nombre": {"toca": lambda l, h: pone(next(iter(getattr(l.defined_names, "definedName", None) or l.defined_names.values())), value="0.08", attr_text="0.08")},
    "se_imprime": {"toca": lambda l, h: pone(h, print_area="A1:A2", print_title_rows="1:2")},
    "condicional": {"toca": lambda l, h: h.conditional_formatting.add("B1", CellIsRule(operator="equal", formula=["1"], font=Font(color="FFFFFF")))},
    "liga": {"toca": lambda l, h: pone(h["A1"].hyperlink, location="Fuentes!A2")},
}
dichos = {cual: en_que_cambio(".xlsx", antes, libro("hoy.xlsx", **como)) for cual, como in cambios.items()}

# Hay programas que le ponen otro nombre a cada parte.
libro("hoy.xlsx", lambda l, h: pone(h["B2"], value=101))
with ZipFile(casa / "hoy.xlsx") as de, ZipFile(casa / "otras.xlsx", "w") as a:
    for parte in de.namelist():
        a.writestr(parte.replace("workbook.", "libro.").replace("styles.", "estilos."),
            de.read(parte).replace(b"workbook.xml", b"libro.xml").replace(b"styles.xml", b"estilos.xml"))
dichos["otros_nombres"] = en_que_cambio(".xlsx", antes, (casa / "otras.xlsx").read_bytes())
print(json.dumps(dichos))
`;

// Each case rebuilds the same workbook with one thing altered and compares it with `antes`.
// openpyxl saves formulas without a result, so `libro` fills the empty `<v>` of the first sheet
// with `vale`: that is what lets a result change while its formula stays put. What `antes` already
// carries, such as its hidden row 9, is in the later copies too and must not be reported.
test('de un libro cuenta también lo que no está en sus celdas', () => {
  // Keys and lists must match exactly, so a new case in `cambios` needs its line here. `cifra`
  // turns 100 into 101 and gives only `celdas`, because the stored result of the SUM is still
  // `vale`; `valor` does the reverse with 900. A row 7 points high counts as hidden and one of 10
  // does not. In footers, `&B&12` is ignored while the white of `&KFFFFFF` counts. Print areas are
  // kept as defined names, yet they don't show up under `nombres`.
  assert.deepEqual(correr(LIBRO), {
    nada: [],
    cifra: ['celdas'],
    valor: ['valores'],
    formato: ['formatos'],
    letra: ['escondido'],
    casi_blanca: ['escondido'],
    diminuta: ['escondido'],
    con_raya: ['escondido'],
    tapada: ['dibujos'],
    renglon: ['escondido'],
    renglon_bajo: ['escondido'],
    renglon_menos_alto: [],
    todos_bajos: ['escondido'],
    columna: ['escondido'],
    hoja: ['escondido'],
    comentario: ['comentarios'],
    pie: ['encabezados'],
    pie_en_negritas: [],
    pie_blanco: ['encabezados'],
    nombre: ['nombres'],
    se_imprime: [],
    condicional: ['condicionales'],
    liga: ['ligas'],
    otros_nombres: ['celdas'],
  });
});

/**
 * Writes the docx parts by hand, so a case can contain exactly the markup it tests. Many cases
 * edit `texto` with `replace`, looking for `<w:rPr></w:rPr><w:t>y` or a bare `<w:p>`: if `corrida`
 * stopped writing its empty `rPr`, or `parrafo` gained attributes, those replacements would find
 * nothing and the case would compare two equal documents. `cambios` mixes dicts, which are
 * arguments still to be run against `antes`, with lists already compared against another base; the
 * `isinstance` in the last line tells them apart.
 */
const DOCUMENTO = `
import json, sys
from pathlib import Path
from zipfile import ZipFile
from cimientos.formato.igual import en_que_cambio
W = 'xmlns:w="w" xmlns:r="r"'
TIPO = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/"
corrida = lambda texto, como="": f"<w:r><w:rPr>{como}</w:rPr><w:t>{texto}</w:t></w:r>"
campo = lambda que, da: "".join(f"<w:r>{x}</w:r>" for x in ('<w:fldChar w:fldCharType="begin"/>', f"<w:instrText>{que}</w:instrText>", '<w:fldChar w:fldCharType="separate"/>', f"<w:t>{da}</w:t>", '<w:fldChar w:fldCharType="end"/>'))
parrafo = lambda *dentro: f"<w:p>{''.join(dentro)}</w:p>"

def documento(nombre, cuerpo, pie="Confidencial", nota="Según el contrato", comentario="Revisar", hojas="3"):
    partes = {"footer": parrafo(corrida(pie), campo("NUMPAGES", hojas)), "footnotes": parrafo(corrida(nota)), "comments": parrafo(corrida(comentario))}
    with ZipFile(Path(sys.argv[1], nombre), "w") as a:
        a.writestr("word/document.xml", f"<w:document {W}>{cuerpo}</w:document>")
        ligas = "".join(f'<Relationship Id="{p}" Type="{TIPO}{p}" Target="{p}.xml"/>' for p in partes)
        a.writestr("word/_rels/document.xml.rels", f"<Relationships>{ligas}</Relationships>")
        for parte, dicho in partes.items():
            a.writestr(f"word/{parte}.xml", f"<w:x {W}>{dicho}</w:x>")
    return Path(sys.argv[1], nombre).read_bytes()

texto = parrafo(corrida("Existe "), corrida("y es suyo"))
# Lo que da un campo de fecha, de página o de índice, y otra cosa escrita ahí.
con_campos = lambda dia, hoja, tema: texto + parrafo(campo("DATE", dia)) + parrafo(campo(" TOC ", tema + campo("PAGEREF", hoja)))
antes = documento("antes.docx", texto)
hoja_de = lambda margen: f'<w:sectPr><w:pgSz w:w="12240" w:h="15840"/><w:pgMar w:left="{margen}" w:right="{margen}" w:top="1440" w:bottom="1440"/></w:sectPr>'
cambios = {
    "nada": {"cuerpo": parrafo() + parrafo(corrida("Existe y es suyo", "<w:b/>")), "hojas": "4"},
    "texto": {"cuerpo": parrafo(corrida("No existe"))},
    "tachado": {"cuerpo": texto.replace("<w:t>y es suyo</w:t>", "<w:delText>y es suyo</w:delText>")},
    "oculto": {"cuerpo": texto + parrafo(corrida("salvo 900", "<w:vanish/>"))},
    "pie": {"cuerpo": texto, "pie": "Borrador"},
    "nota": {"cuerpo": texto, "nota": "Según la gerencia"},
    "comentario": {"cuerpo": texto, "comentario": "Listo"},
    "blanca": {"cuerpo": texto.replace("<w:rPr></w:rPr><w:t>y", '<w:rPr><w:color w:val="FEFEFE"/></w:rPr><w:t>y')},
    "con_raya": {"cuerpo": texto.replace("<w:rPr></w:rPr><w:t>y", "<w:rPr><w:strike/></w:rPr><w:t>y")},
    "marcada": {"cuerpo": texto.replace("<w:rPr></w:rPr><w:t>y", '<w:rPr><w:highlight w:val="black"/></w:rPr><w:t>y')},
    "amarilla": {"cuerpo": texto.replace("<w:rPr></w:rPr><w:t>y", '<w:rPr><w:highlight w:val="yellow"/></w:rPr><w:t>y')},
    "diminuta": {"cuerpo": texto + parrafo(corrida("salvo 900", '<w:sz w:val="2"/>'))},
    "tapada": {"cuerpo": texto + parrafo("<w:r><w:pict/></w:r>")},
    "en_un_campo": {"cuerpo": texto, "hojas": "2,900,000"},
    # Sigue ahí, y en la hoja ya no se lee.
    "subida": {"cuerpo": texto.replace("<w:rPr></w:rPr><w:t>y", '<w:rPr><w:position w:val="3000"/></w:rPr><w:t>y')},
    "angosta": {"cuerpo": texto.replace("<w:rPr></w:rPr><w:t>y", '<w:rPr><w:w w:val="1"/></w:rPr><w:t>y')},
    "afuera": {"cuerpo": texto.replace("<w:p>", '<w:p><w:pPr><w:framePr w:x="20000" w:y="1"/></w:pPr>')},
    "con_sangria": {"cuerpo": texto.replace("<w:p>", '<w:p><w:pPr><w:ind w:left="720" w:hanging="360"/></w:pPr>')},
    "cortada": {"cuerpo": texto.replace("<w:p>", '<w:p><w:pPr><w:spacing w:line="100" w:lineRule="exact"/></w:pPr>')},
    "junta": {"cuerpo": texto.replace("<w:p>", '<w:p><w:pPr><w:spacing w:line="180" w:lineRule="exact"/></w:pPr>')},
    "sin_lugar": {"cuerpo": texto + hoja_de(6000)},
    "con_mas_margen": {"cuerpo": texto + hoja_de(3000)},
    "tras_una_trama": {"cuerpo": texto.replace("<w:p>", '<w:p><w:pPr><w:shd w:val="pct75" w:color="auto" w:fill="auto"/></w:pPr>')},
    # Sin color propio, Word la pone blanca.
    "sobre_un_fondo_oscuro": {"cuerpo": texto.replace("<w:p>", '<w:p><w:pPr><w:shd w:val="clear" w:fill="1F2937"/></w:pPr>')},
}
fila = lambda *celdas: f"<w:tr>{''.join(f'<w:tc>{parrafo(corrida(c)) if c else parrafo()}</w:tc>' for c in celdas)}</w:tr>"
con_x = lambda *celdas: parrafo(corrida("Preguntas")) + f"<w:tbl>{fila('Pregunta', 'Sí', 'No')}{fila('¿Cuadra?', *celdas)}</w:tbl>"
tabulada = lambda antes: parrafo(corrida("Inventarios"), "<w:r><w:tab/></w:r>" * antes, corrida("640"))
simbolo = lambda cual: parrafo(f'<w:r><w:sym w:font="Wingdings" w:char="{cual}"/></w:r>')
de_alto = lambda cual: f'<w:tbl><w:tr><w:trPr><w:trHeight w:hRule="exact" w:val="{cual}"/></w:trPr><w:tc>{texto}</w:tc></w:tr></w:tbl>'
de_a_dos = {
    "renglon_bajo": (de_alto(400), de_alto(100)),
    "renglon_menos_alto": (de_alto(400), de_alto(200)),
    "la_x": (con_x("x", ""), con_x("", "x")),
    "otro_tabulador": (tabulada(1), tabulada(2)),
    "el_simbolo": (simbolo("F0FC"), simbolo("F0FB")),
    # LibreOffice lo guarda como letra.
    "el_mismo_simbolo": (simbolo("F0FC"), parrafo(corrida("\uf0fc"))),
    "llamada": (parrafo(corrida("8502")), parrafo(corrida("850"), corrida("2", '<w:vertAlign w:val="superscript"/>'))),
}
for cual, (uno, otro) in de_a_dos.items():
    cambios[cual] = en_que_cambio(".docx", documento("uno.docx", uno), documento("hoy.docx", otro))
con = documento("con.docx", con_campos("25 de diciembre de 2026", "4", "Materialidad"))
for cual, campos in {"otro_dia": ("1/2/2027", "12", "Materialidad"), "otra_cifra": ("290,000.00", "4", "Materialidad"), "otro_tema": ("1/2/2027", "4", "Riesgos")}.items():
    cambios[cual] = en_que_cambio(".docx", con, documento("hoy.docx", con_campos(*campos)))
print(json.dumps({cual: en_que_cambio(".docx", antes, documento("hoy.docx", **como)) if isinstance(como, dict) else como for cual, como in cambios.items()}))
`;

// Hiding text that was already there gives both `celdas` and `escondido`, since it leaves what can
// be read and joins what can't; adding text that is hidden from the start gives only `escondido`.
// Several cases come in pairs around a limit, one that hides and one that merely looks different:
// exact line spacing of 100 against 180 twentieths of a point, row heights of 100 against 200,
// black highlighting against yellow.
test('de un documento cuentan sus pies, sus notas, sus comentarios y lo que esconde', () => {
  // `nada` joins two runs into one, makes it bold, adds an empty paragraph and moves the page
  // count from 3 to 4, and none of that counts. `sin_lugar` leaves 12240 - 2 × 6000 = 240
  // twentieths of a point for text, where `con_mas_margen` leaves 6240. A field is excused only
  // while it shows its own kind of result: a DATE may become 1/2/2027, but 290,000.00 in its place
  // is `celdas`, and 2,900,000 as a page count is `encabezados`. `la_x` keeps the same words and
  // only moves the x to the next column.
  assert.deepEqual(correr(DOCUMENTO), {
    nada: [],
    texto: ['celdas'],
    tachado: ['celdas', 'escondido'],
    oculto: ['escondido'],
    pie: ['encabezados'],
    nota: ['notas'],
    comentario: ['comentarios'],
    blanca: ['celdas', 'escondido'],
    con_raya: ['celdas', 'escondido'],
    marcada: ['celdas', 'escondido'],
    amarilla: [],
    diminuta: ['escondido'],
    tapada: ['dibujos'],
    en_un_campo: ['encabezados'],
    subida: ['celdas', 'escondido'],
    angosta: ['celdas', 'escondido'],
    afuera: ['celdas', 'escondido'],
    con_sangria: [],
    cortada: ['celdas', 'escondido'],
    junta: [],
    sin_lugar: ['escondido'],
    con_mas_margen: [],
    tras_una_trama: ['celdas', 'escondido'],
    sobre_un_fondo_oscuro: [],
    renglon_bajo: ['celdas', 'escondido'],
    renglon_menos_alto: [],
    la_x: ['celdas'],
    otro_tabulador: ['celdas'],
    el_simbolo: ['celdas'],
    el_mismo_simbolo: [],
    llamada: ['celdas'],
    otro_dia: [],
    otra_cifra: ['celdas'],
    otro_tema: ['celdas'],
  });
});

// A2 reaches TODAY() only through A1, by way of a quoted sheet name with an accent, a space and
// parentheses, so the dependency has to be followed through that spelling. A3 adds two constants
// and has no such excuse for a new result.
test('de la fecha de hoy sólo sale lo que la toma: el total de siempre que da otra cosa sí cambió', () => {
  // The results are put in by hand because openpyxl doesn't calculate. For each cell, `partition`
  // cuts at its opening tag and the replacement, limited to one, fills the first empty `<v>` after
  // it; the three spellings cover the ways an empty element can be written. The closing quote in
  // the search keeps A1 from matching A10. `**dan` overrides the usual results, so a case names
  // only the ones that differ.
  const dichos = correr(`
import json, sys
from io import BytesIO
from zipfile import ZipFile
from openpyxl import Workbook
from cimientos.formato.igual import en_que_cambio

def libro(**dan):
    libro, hecho, listo = Workbook(), BytesIO(), BytesIO()
    hoja = libro.active
    hoja.title = "Año (MN)"
    for celda, dice in {"A1": "=TODAY()", "A2": "='Año (MN)'!A1-5", "A3": "=SUM(B1:B2)", "B1": 5, "B2": 7}.items():
        hoja[celda] = dice
    libro.save(hecho)
    with ZipFile(hecho) as de, ZipFile(listo, "w") as a:
        for parte in de.namelist():
            dicho = de.read(parte).decode()
            if parte == "xl/worksheets/sheet1.xml":
                for celda, vale in {"A1": 46000, "A2": 45995, "A3": 12, **dan}.items():
                    antes, _, sigue = dicho.partition(f'<c r="{celda}"')
                    dicho = f'{antes}<c r="{celda}"' + sigue.replace("<v />", f"<v>{vale}</v>", 1).replace("<v></v>", f"<v>{vale}</v>", 1).replace("<v/>", f"<v>{vale}</v>", 1)
            a.writestr(parte, dicho)
    return listo.getvalue()

print(json.dumps([en_que_cambio(".xlsx", libro(), libro(**dan)) for dan in ({"A1": 46001, "A2": 45996}, {"A3": 900})]))`);
  // In the first pair the day goes from 46000 to 46001 and A2, five days earlier, from 45995 to
  // 45996: nothing to report. In the second, A3 goes from 12 to 900 while B1 and B2 are still 5
  // and 7, so it is a changed value.
  assert.deepEqual(dichos, [[], ['valores']]);
});

// `comparar` takes paths rather than bytes and returns one entry per change, with its `antes` and
// `ahora` already written as text for a reader.
test('lo que cambió se dice como se lee en su hoja; una fórmula de matriz que sigue igual no cambió', () => {
  // The formula goes in A1 and the values follow from A2 down. To make it an array formula, the
  // saved file is rewritten with another `<f>` tag. `partes` must be complete before the same path
  // is opened with "w", which empties it. The `None` in the old book leaves A6 blank, to be filled
  // in the new one.
  const cambios = correr(`
import json, sys
from datetime import date
from pathlib import Path
from zipfile import ZipFile
from openpyxl import Workbook
from cimientos.formato.comparar import comparar

def libro(nombre, *valores):
    libro, ruta = Workbook(), Path(sys.argv[1], nombre)
    for valor in ("=SUM(B1:B2)", *valores):
        libro.active.append([valor])
    libro.save(ruta)
    partes = {n: ZipFile(ruta).read(n).replace(b"<f>", b'<f t="array" ref="A1">') for n in ZipFile(ruta).namelist()}
    with ZipFile(ruta, "w") as a:
        for parte, dicho in partes.items():
            a.writestr(parte, dicho)
    return ruta

antes = libro("1.xlsx", date(2026, 11, 30), "00104521", 2025, -1250400.5, None)
ahora = libro("2.xlsx", date(2026, 12, 31), "104522", 2026, 0.1 + 0.2, 12500000)
print(json.dumps([[c["antes"], c["ahora"]] for c in comparar(antes, ahora)]))`);
  // Five entries for six rows: the array formula in A1 is the same on both sides and stays out.
  // Dates read day first, text keeps its leading zeros, and 2025 goes without a comma while
  // 12,500,000 has them. 0.1 + 0.2 is 0.30000000000000004 in floating point and must read as 0.3.
  // An empty cell is an empty string.
  assert.deepEqual(cambios, [
    ['30/11/2026', '31/12/2026'],
    ['00104521', '104522'],
    ['2025', '2026'],
    ['-1,250,400.5', '0.3'],
    ['', '12,500,000'],
  ]);
});

// Rows have to be paired before their cells are compared. If they were matched by position,
// inserting Cheque in row 2 would make everything beneath it look changed, along with the formulas
// that point there.
test('lo que sólo se recorrió, o está en una hoja que hoy se llama de otro modo, no cambió; la fórmula que no lo siguió, sí', () => {
  // `al_total` is passed separately from the items so that a case can move the total and leave the
  // formula in Sumaria pointing at the old place. `con_columna` inserts an empty column, which
  // shifts the amounts from B to C and rewrites the formulas to match. Each change is flattened
  // into one string from its non-empty fields, so the order of those fields is part of what is
  // being checked.
  const cambios = correr(`
import json, sys
from pathlib import Path
from openpyxl import Workbook
from cimientos.formato.comparar import comparar

def libro(nombre, partidas, al_total, con_columna=False, hoja_es="Mi caja"):
    libro, ruta = Workbook(), Path(sys.argv[1], nombre)
    hoja, (mas, c) = libro.active, ([None], "C") if con_columna else ([], "B")
    hoja.title = hoja_es
    for n, (que, cuanto) in enumerate(partidas, 1):
        hoja.append([que, *mas, cuanto, f"={c}{n}*0.16"])
    hoja.append(["Total", *mas, f"=SUM({c}1:{c}{len(partidas)})"])
    hoja.append(["Sin diferencias"])
    libro.create_sheet("Sumaria").append([f"='{hoja_es}'!{al_total}", f"=COUNT('{hoja_es}'!{c}$1:{c}$60)"])
    libro.save(ruta)
    return ruta

uno, dos, tres, otro = ("Vales", 10), ("Monedas", 20), ("Billetes", 30), ("Cheque", 5)
antes = libro("antes.xlsx", [uno, dos, tres], "B4")
print(json.dumps([
    [" ".join(filter(None, c.values())) for c in comparar(antes, libro("ahora.xlsx", *como))]
    for como in (
        ([uno, otro, ("Monedas", 21), tres], "B5"),
        ([uno, tres], "B4"),
        ([uno, dos, ("Billetes", 31)], "C4", True),
        ([uno, ("Monedas", 30), ("Billetes", 20)], "B4"),
        ([uno, otro, dos, tres], "B5", False, "B-1 Caja"),
    )
]))`);
  // In the second case Monedas is gone and the total moves up to row 3, but Sumaria still says B4.
  // The old formula, also B4, is shown as B3, where it would point had it followed the move; that
  // difference is the change. Removed rows carry their old address and new ones their present
  // address. In the fourth case the amounts 20 and 30 trade places, and as the labels stay put
  // these are two changed figures, not two moved rows. A renamed sheet is reported once, not again
  // in the formulas that mention it.
  assert.deepEqual(cambios, [
    [
      'Mi caja!A2 nueva Cheque renglón nuevo',
      'Mi caja!B2 nueva 5 renglón nuevo',
      'Mi caja!C2 nueva =B2*0.16 renglón nuevo',
      'Mi caja!B3 cifra 20 21',
    ],
    [
      'Mi caja!A2 borrada Monedas renglón quitado',
      'Mi caja!B2 borrada 20 renglón quitado',
      'Mi caja!C2 borrada =B2*0.16 renglón quitado',
      "Sumaria!A1 formula ='Mi caja'!B3 ='Mi caja'!B4",
    ],
    ['Mi caja!C3 cifra 30 31'],
    ['Mi caja!B2 cifra 20 30', 'Mi caja!B3 cifra 30 20'],
    [
      'El nombre de una hoja texto Mi caja B-1 Caja',
      'B-1 Caja!A2 nueva Cheque renglón nuevo',
      'B-1 Caja!B2 nueva 5 renglón nuevo',
      'B-1 Caja!C2 nueva =B2*0.16 renglón nuevo',
    ],
  ]);
});

// `mismas_marcas` answers yes or no for the whole book, so a case that makes two changes at once
// passes only if both are acceptable.
test('lo que alguien marca en una celda se nota ahí; el mismo color escrito por otro programa, no', () => {
  // Here `pone` returns a function that waits for the sheet, so it can serve directly as `toca`;
  // where two are combined, each has to be called with `(h)` or it would do nothing. The sheet is
  // built anew for each case, and the changes don't pile up. B1 is filled with a theme colour and
  // a tint, to be compared later with a plain RGB colour.
  const dichos = correr(`
import json, sys
from io import BytesIO
from openpyxl import Workbook
from openpyxl.styles import Border, Color, Font, PatternFill, Side
from cimientos.formato.marcas import mismas_marcas

AMARILLO = PatternFill("solid", fgColor="FFFF00")
def libro(toca=lambda h: None):
    libro, hecho = Workbook(), BytesIO()
    hoja = libro.active
    hoja.append(["Bancos", 5, "Balanza"])
    hoja.append(["Caja", 7])
    hoja["A6"] = "Las cuentas son de la empresa."
    hoja.merge_cells("A6:C6")
    hoja["A1"].fill, hoja["B1"].fill = AMARILLO, PatternFill("solid", fgColor=Color(theme=4, tint=0.7999816888943144))
    toca(hoja)
    libro.save(hecho)
    return hecho.getvalue()

def pone(celda, **como):
    return lambda h: [setattr(h[celda], que, valor) for que, valor in como.items()]

entrega = libro()
cambios = {
    "otra celda del mismo amarillo": pone("A2", fill=AMARILLO),
    "la amarilla, sin su color": pone("A1", fill=PatternFill()),
    "negrita": pone("B2", font=Font(bold=True)),
    "raya": pone("B2", border=Border(bottom=Side("thin"))),
    "una vacía de color": pone("D9", fill=AMARILLO),
    "la conclusión, en celdas unidas": pone("A6", fill=AMARILLO),
    "pestaña": lambda h: setattr(h.sheet_properties, "tabColor", "FF0000"),
    "el color de su tema, con otras cifras": pone("B1", fill=PatternFill("solid", fgColor="DBE5F0")),
    "letra negra, dicha": pone("B2", font=Font(color="FF000000")),
    "la liga y la firma de su copia": lambda h: [pone("C1", hyperlink="https://x.mx/a", font=Font(color="FF0563C1", underline="single"))(h), pone("D2", value="Ana", font=Font(bold=True))(h)],
    "azul y subrayada, sin abrir nada": pone("C1", font=Font(color="FF0563C1", underline="single")),
    "la liga, en rojo": pone("C1", hyperlink="https://x.mx/a", font=Font(color="FFFF0000", underline="single")),
}
print(json.dumps({que: mismas_marcas(".xlsx", entrega, libro(toca)) for que, toca in cambios.items()}))`);
  // Only three cases are true. Theme colour 4 with a tint near 0.8 and DBE5F0 count as the same
  // fill, and black written out equals the default letter. Blue and underlined is accepted in C1
  // when the cell really has a link, but not without one, nor when the link is red. Bold in D2
  // comes with a name in a cell that was empty, while bold on the existing 7 in B2 is a mark.
  assert.deepEqual(dichos, {
    'otra celda del mismo amarillo': false,
    'la amarilla, sin su color': false,
    negrita: false,
    raya: false,
    'una vacía de color': false,
    'la conclusión, en celdas unidas': false,
    pestaña: false,
    'el color de su tema, con otras cifras': true,
    'letra negra, dicha': true,
    'la liga y la firma de su copia': true,
    'azul y subrayada, sin abrir nada': false,
    'la liga, en rojo': false,
  });
});

// A fingerprint is useful only if the same document keeps giving the same one, so this compares
// against a fixed value instead of computing two and comparing them with each other.
test('los documentos del cierre que nadie tocó siguen diciendo lo que su huella, la haya puesto la versión que sea', () => {
  // The document gathers things whose reading could shift: a tab and a line break within a run,
  // white letters on dark cells, a superscript 2 right after 850, text marked as hidden, and a
  // footer with a page field. It is zipped in memory from fixed strings, so the content given to
  // `huella` is the same on each run.
  const huella = correr(`
import json, sys
from io import BytesIO
from zipfile import ZipFile
from cimientos.formato.llano import huella
W = 'xmlns:w="w" xmlns:r="r"'
R = "http://schemas.openxmlformats.org/officeDocument/2006/relationships/"
letra = lambda texto, como="": f"<w:r><w:rPr>{como}</w:rPr>{texto}</w:r>"
BLANCA, ARRIBA = '<w:color w:val="FFFFFF"/>', '<w:vertAlign w:val="superscript"/>'
celda = lambda texto: f'<w:tc><w:tcPr><w:shd w:fill="1F2937"/></w:tcPr><w:p>{letra(f"<w:t>{texto}</w:t>", BLANCA)}</w:p></w:tc>'
cuerpo = "".join((
    f"<w:p>{letra('<w:t>Carta</w:t><w:tab/><w:t>de 2026</w:t><w:br/><w:t>5</w:t>')}</w:p>",
    f"<w:tbl><w:tr>{celda('Firma')}{celda('Fecha')}</w:tr></w:tbl>",
    f"<w:p>{letra('<w:t>850</w:t>')}{letra('<w:t>2</w:t>', ARRIBA)}{letra('<w:t>no va</w:t>', '<w:vanish/>')}</w:p>",
))
pie = f'<w:p>{letra("<w:t>Página </w:t>")}<w:fldSimple w:instr=" PAGE ">{letra("<w:t>3</w:t>")}</w:fldSimple></w:p>'
hecho = BytesIO()
with ZipFile(hecho, "w") as a:
    a.writestr("word/document.xml", f"<w:document {W}><w:body>{cuerpo}</w:body></w:document>")
    a.writestr("word/_rels/document.xml.rels", f'<Relationships><Relationship Id="a" Type="{R}footer" Target="footer1.xml"/></Relationships>')
    a.writestr("word/footer1.xml", f"<w:ftr {W}>{pie}</w:ftr>")
print(json.dumps(huella(hecho.getvalue())))`);
  // If this fails after a change in how documents are read, fingerprints already stored for
  // documents with such content may stop matching too. Pasting in the new value would turn the
  // test green without bringing those back into agreement.
  assert.equal(huella, '27ad6b8191ef');
});
