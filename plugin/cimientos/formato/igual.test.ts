// Guardar un archivo sin tocarlo no lo cambia; esconder, comentar o reescribir algo de él, sí.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { python } from '../../de-prueba.ts';

const correr = (guion: string) => {
  const { codigo, salida } = python(['-c', guion, carpetaPasajera()]);
  assert.equal(codigo, 0, salida);
  return JSON.parse(salida.trim().split('\n').at(-1)!);
};

// `otro` lo escribe por dentro como LibreOffice: sin comillas que no ocupa, con 15 cifras y una liga por celda.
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
    fuentes.append([5])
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
    "columna": {"toca": lambda l, h: pone(h.column_dimensions["B"], hidden=True)},
    "hoja": {"toca": lambda l, h: pone(l["Fuentes"], sheet_state="hidden")},
    "comentario": {"toca": lambda l, h: pone(h["A2"], comment=Comment("Ya llegó", "Ana"))},
    "pie": {"toca": lambda l, h: pone(h.oddFooter.left, text="Preparó: Luis")},
    "nombre": {"toca": lambda l, h: pone(next(iter(getattr(l.defined_names, "definedName", None) or l.defined_names.values())), value="0.08", attr_text="0.08")},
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

test('de un libro cuenta también lo que no está en sus celdas', () => {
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
    columna: ['escondido'],
    hoja: ['escondido'],
    comentario: ['comentarios'],
    pie: ['encabezados'],
    nombre: ['nombres'],
    condicional: ['condicionales'],
    liga: ['ligas'],
    otros_nombres: ['celdas'],
  });
});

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
}
con = documento("con.docx", con_campos("25 de diciembre de 2026", "4", "Materialidad"))
for cual, campos in {"otro_dia": ("1/2/2027", "12", "Materialidad"), "otra_cifra": ("290,000.00", "4", "Materialidad"), "otro_tema": ("1/2/2027", "4", "Riesgos")}.items():
    cambios[cual] = en_que_cambio(".docx", con, documento("hoy.docx", con_campos(*campos)))
print(json.dumps({cual: en_que_cambio(".docx", antes, documento("hoy.docx", **como)) if isinstance(como, dict) else como for cual, como in cambios.items()}))
`;

test('de un documento cuentan sus pies, sus notas, sus comentarios y lo que esconde', () => {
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
    otro_dia: [],
    otra_cifra: ['celdas'],
    otro_tema: ['celdas'],
  });
});

test('lo que cambió se dice como se lee en su hoja; una fórmula de matriz que sigue igual no cambió', () => {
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
  assert.deepEqual(cambios, [
    ['30/11/2026', '31/12/2026'],
    ['00104521', '104522'],
    ['2025', '2026'],
    ['-1,250,400.5', '0.3'],
    ['', '12,500,000'],
  ]);
});

test('lo que sólo se recorrió, o está en una hoja que hoy se llama de otro modo, no cambió; la fórmula que no lo siguió, sí', () => {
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

test('lo que alguien marca en una celda se nota ahí; el mismo color escrito por otro programa, no', () => {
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
    "pestaña": lambda h: setattr(h.sheet_properties, "tabColor", "FF0000"),
    "el color de su tema, con otras cifras": pone("B1", fill=PatternFill("solid", fgColor="DBE5F0")),
    "letra negra, dicha": pone("B2", font=Font(color="FF000000")),
    "la liga y la firma de su copia": lambda h: [pone("C1", font=Font(color="FF0563C1", underline="single"))(h), pone("D2", value="Ana", font=Font(bold=True))(h)],
}
print(json.dumps({que: mismas_marcas(".xlsx", entrega, libro(toca)) for que, toca in cambios.items()}))`);
  assert.deepEqual(dichos, {
    'otra celda del mismo amarillo': false,
    'la amarilla, sin su color': false,
    negrita: false,
    raya: false,
    'una vacía de color': false,
    pestaña: false,
    'el color de su tema, con otras cifras': true,
    'letra negra, dicha': true,
    'la liga y la firma de su copia': true,
  });
});
