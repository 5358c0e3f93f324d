// Abrir un papel del legajo y guardarlo sin tocarlo no es marcarlo, lo guarde el programa que sea.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { programa, python } from '../../de-prueba.ts';

/** Guarda otra vez todo el legajo. LibreOffice lo hace él; lo que hacen Excel y Word, como se sabe, diciendo también lo que va como siempre. */
const GUARDA = `
import re, shutil, subprocess, sys
from pathlib import Path
from tempfile import mkdtemp
from xml.etree.ElementTree import Element, SubElement, fromstring, register_namespace, tostring
from zipfile import ZipFile

S = "{http://schemas.openxmlformats.org/spreadsheetml/2006/main}"
W = "{http://schemas.openxmlformats.org/wordprocessingml/2006/main}"
R = "http://schemas.openxmlformats.org/officeDocument/2006/relationships"
for cual, de in {"": S[1:-1], "w": W[1:-1], "r": R}.items():
    register_namespace(cual, de)

def dice(uno, **como_siempre):
    """Lo que no decía, dicho."""
    uno.attrib.update({cual: uno.get(cual, valor) for cual, valor in como_siempre.items()})

def pone(a, de, como_siempre):
    for que, valor in como_siempre.items():
        if a.find(de + que) is None:
            SubElement(a, de + que, {f"{de if de == W else ''}val": valor})

def estilos_de_excel(raiz):
    for letra in raiz.find(f"{S}fonts"):
        pone(letra, S, {"b": "0", "i": "0", "strike": "0", "outline": "0", "shadow": "0", "vertAlign": "baseline", "family": "2", "charset": "1"})
        color = letra.find(f"{S}color")
        if color is None or color.get("rgb") == "FF000000":
            letra[:] = [uno for uno in letra if uno is not color] + [Element(f"{S}color", {"theme": "1"})]
    for lado in (lado for raya in raiz.find(f"{S}borders") for lado in raya):
        if lado.get("style") and lado.find(f"{S}color") is None:
            SubElement(lado, f"{S}color", {"auto": "1"})
    for uno in raiz.find(f"{S}cellXfs"):
        lugar = uno.find(f"{S}alignment")
        lugar = SubElement(uno, f"{S}alignment") if lugar is None else lugar
        dice(lugar, horizontal="general", vertical="bottom", textRotation="0", wrapText="0", indent="0", shrinkToFit="0", readingOrder="0")
    raiz.find(f"{S}cellXfs").insert(1, Element(f"{S}xf", {"numFmtId": "0", "fontId": "0", "fillId": "0", "borderId": "0"}))

def hoja_de_excel(raiz, textos):
    def otro_estilo(uno, campo="s"):
        cual = int(uno.get(campo, "0"))
        uno.set(campo, str(cual + (cual > 0)))
    for renglon in raiz.iter(f"{S}row"):
        dice(renglon, ht="15", hidden="0", outlineLevel="0", collapsed="0")
        for c in (renglon, *renglon):
            otro_estilo(c)
            if (suyo := c.find(f"{S}is")) is not None:
                c.remove(suyo)
                suyo.tag = f"{S}si"
                textos.append(suyo)
                c.set("t", "s")
                SubElement(c, f"{S}v").text = str(len(textos) - 1)
    for una in raiz.iter(f"{S}col"):
        otro_estilo(una, "style")
        una.set("width", str(float(una.get("width", 9)) + 0.7109375))
    for una in raiz.iter(f"{S}mergeCells"):
        una[:] = una[::-1]
    for una in raiz.iter(f"{S}dataValidation"):
        dice(una, errorStyle="stop", operator="between", showDropDown="0")
    for una in raiz.iter(f"{S}sheetView"):
        dice(una, zoomScale="90", showGridLines="1", view="normal", rightToLeft="0")
    for una in raiz.iter(f"{S}pageSetup"):
        dice(una, paperSize="9", orientation="portrait", horizontalDpi="1200")

def como_excel(partes):
    textos = fromstring(partes.get("xl/sharedStrings.xml", f"<sst xmlns='{S[1:-1]}'/>"))
    for nombre in [uno for uno in partes if re.fullmatch(r"xl/(worksheets/sheet\\d+|styles)\\.xml", uno)]:
        raiz = fromstring(partes[nombre])
        estilos_de_excel(raiz) if "styles" in nombre else hoja_de_excel(raiz, textos)
        partes[nombre] = tostring(raiz)
    if "xl/sharedStrings.xml" not in partes:
        for parte, suyo in {
            "[Content_Types].xml": '<Override PartName="/xl/sharedStrings.xml" ContentType="application/vnd.openxmlformats-officedocument.spreadsheetml.sharedStrings+xml"/>',
            "xl/_rels/workbook.xml.rels": f'<Relationship Id="rId77" Type="{R}/sharedStrings" Target="sharedStrings.xml"/>',
        }.items():
            partes[parte] = re.sub(rb"(?=</\\w+>\\s*$)", suyo.encode(), partes[parte])
    partes["xl/sharedStrings.xml"] = tostring(textos)

def parte_las_frases(p):
    """Donde revisó la ortografía."""
    for n, r in reversed([*enumerate(p)]):
        textos = r.findall(f"{W}t") if r.tag == f"{W}r" else []
        if len(textos) == 1 and len(textos[0].text or "") > 4:
            otra = fromstring(tostring(r))
            for una, dicho in ((textos[0], textos[0].text[:3]), (otra.find(f"{W}t"), textos[0].text[3:])):
                una.text = dicho
                una.set("{http://www.w3.org/XML/1998/namespace}space", "preserve")
            p[n + 1 : n + 1] = [Element(f"{W}proofErr", {f"{W}type": "spellStart"}), otra]

def con(uno, que):
    if (suyo := uno.find(W + que)) is None:
        uno.insert(0, suyo := Element(W + que))
    return suyo

def como_word(partes):
    for nombre in [uno for uno in partes if re.fullmatch(r"word/(document|styles|header\\d|footer\\d)\\.xml", uno)]:
        # Un Word en español les cambia el nombre a los estilos.
        raiz = fromstring(re.sub(rb'"Heading(\\d)"', rb'"Ttulo\\1"', partes[nombre]))
        for p in raiz.iter(f"{W}p"):
            parte_las_frases(p)
            pone(con(p, "pPr"), W, {"bidi": "0", "pageBreakBefore": "0", "textAlignment": "auto", "textDirection": "lrTb"})
        for r in raiz.iter(f"{W}r"):
            pone(con(r, "rPr"), W, {"dstrike": "0", "outline": "0", "em": "none", "w": "100", "position": "0", "spacing": "0", "highlight": "none", "lang": "es-MX", "noProof": "1", "bCs": "1", "szCs": "40"})
        for celda in raiz.iter(f"{W}tcPr"):
            pone(celda, W, {"vAlign": "top", "textDirection": "lrTb", "noWrap": "0"})
        for hoja in raiz.iter(f"{W}sectPr"):
            pone(hoja, W, {"vAlign": "top"})
        partes[nombre] = tostring(raiz)

def con_office(rutas):
    for ruta in rutas:
        with ZipFile(ruta) as libro:
            partes = {una: libro.read(una) for una in libro.namelist()}
        (como_word if ruta.suffix == ".docx" else como_excel)(partes)
        with ZipFile(ruta, "w") as libro:
            for una, dicho in partes.items():
                libro.writestr(una, dicho)

def con_libreoffice(rutas):
    casa = Path(mkdtemp(dir=sys.argv[3]))
    # Con un número: en dos áreas hay papeles que se llaman igual.
    copias = {shutil.copy(ruta, casa / f"{n}{ruta.suffix}"): ruta for n, ruta in enumerate(rutas)}
    for tipo, como in {".xlsx": "xlsx:Calc MS Excel 2007 XML", ".docx": "docx:MS Word 2007 XML"}.items():
        suyas = [str(una) for una in copias if una.suffix == tipo]
        subprocess.run(["soffice", f"-env:UserInstallation={(casa / 'perfil').as_uri()}", "--headless", "--convert-to", como, "--outdir", str(casa / "hoy"), *suyas], capture_output=True, check=True)
    for copia, ruta in copias.items():
        shutil.copyfile(casa / "hoy" / copia.name, ruta)

rutas = [ruta for ruta in Path(sys.argv[2]).rglob("*/*") if ruta.suffix in (".xlsx", ".docx")]
{"libreoffice": con_libreoffice, "office": con_office}[sys.argv[1]](rutas)
print(len(rutas))`;

/** Subraya lo primero que dice un Word, y tacha media palabra de un Excel. */
const MARCA = `
import sys
from zipfile import ZipFile
TITULO = "<is><t>Arqueo de caja</t></is>"
for ruta, parte, antes, hoy in (
    (sys.argv[1], "word/document.xml", "<w:r>", "<w:r><w:rPr><w:u w:val='single'/></w:rPr>"),
    (sys.argv[2], "xl/worksheets/sheet1.xml", TITULO, "<is><r><t>Arq</t></r><r><rPr><strike/></rPr><t>ueo de caja</t></r></is>"),
):
    with ZipFile(ruta) as libro:
        partes = {una: libro.read(una) for una in libro.namelist()}
    assert antes.encode() in partes[parte]
    partes[parte] = partes[parte].replace(antes.encode(), hoy.encode(), 1)
    with ZipFile(ruta, "w") as libro:
        for una, dicho in partes.items():
            libro.writestr(una, dicho)`;

// Runs on one example audit from start to end: build the legajo, save every paper in its folders
// again without touching it, once per kind of program, and ask after each round that nothing be
// reported; then change the formatting of one word in two approved papers and ask that exactly
// those two be. The last part keeps the first honest, since a comparison that noticed nothing
// would pass the rounds and fail there.
test('guardar otra vez todo el legajo no aparta ninguna copia ni le dice nada a nadie; marcarle una palabra, sí', () => {
  // Also handed to GUARDA as its third argument: LibreOffice's profile, the numbered copies and
  // the converted files go in a new folder under it, outside the legajo that the script walks.
  const casa = carpetaPasajera();
  const { trabajo } = programa('auditoria_ejemplo.py', ['crear', '--base', casa, '--json']).dicho;
  // Builds the legajo again and returns in one flat list whatever it reports, so that “nothing
  // happened” is simply an empty array.
  const armar = () => {
    // The command gets no path: the audit it works on is the one in its working directory.
    const { juntos, repuestos, otras, sin_reescribir } = programa(
      'legajo.py',
      ['armar', '--json'],
      {
        cwd: trabajo,
      },
    ).dicho;
    // The order of these four lists is the order the last assertion sees. flat() keeps undefined,
    // so if the program stopped returning one of them the result would be [undefined] and not [],
    // and the rounds would fail instead of passing unnoticed.
    return [juntos, repuestos, otras, sin_reescribir].flat();
  };
  // Year and name are written out by hand and must match what the example audit creates. With
  // another path the script would find no papers, and the round would fail rather than pass with
  // nothing rewritten.
  const legajo = `${trabajo} (originales)/equipo/Legajo 2026 (Varemo)`;
  // Leaves the legajo settled before anyone saves over it. What this first run reports is not
  // looked at; from here on, a run with no real change must report nothing.
  armar();
  // These names are the keys of the dictionary at the end of GUARDA; another one ends the script
  // with a KeyError. The first needs soffice on the machine, while the second rewrites the XML
  // parts itself and needs no office program.
  for (const programaDe of ['libreoffice', 'office']) {
    // With -c, sys.argv[0] is “-c” itself, so these three arrive as argv[1] to argv[3]. GUARDA
    // lives in a template literal: its regular expressions carry doubled backslashes so that
    // Python receives single ones.
    const { codigo, salida } = python(['-c', GUARDA, programaDe, legajo, casa]);
    // Goes before the count: a conversion that fails raises through check=True, and the script
    // ends with a nonzero code without having printed its number.
    assert.equal(codigo, 0, salida);
    assert.ok(Number(salida) > 80, salida);
    // Inside the loop, so that each program answers for its own round; its name is the message if
    // something was reported.
    assert.deepEqual(armar(), [], programaDe);
  }
  // Word first and Excel second: the extensions, MARCA's arguments and the expected names below
  // all follow this order.
  const aprobados = [
    '100 PLANEACIÓN/Memorándum de planeación',
    '500 EFECTIVO EN CAJA Y BANCOS/Arqueo de caja',
  ];
  // MARCA looks for word/document.xml in the first and xl/worksheets/sheet1.xml in the second;
  // swapped, neither part would be there.
  const rutas = [`${legajo}/${aprobados[0]}.docx`, `${legajo}/${aprobados[1]}.xlsx`];
  // The words stay the same and just their look changes: an underlined first run, and “Arq” plus a
  // struck “ueo de caja”. MARCA looks for the title as an inline string, which the office round
  // moved to sharedStrings.xml, so it relies on the last run having left that sheet with inline
  // text again.
  assert.equal(python(['-c', MARCA, ...rutas]).salida, '');
  // Compares the whole list, so a third paper reported by mistake fails too. Which of the four
  // lists each one came from is not checked, just its file name: the paper's own, with the notice
  // before the extension.
  assert.deepEqual(
    armar().map(({ archivo }) => archivo),
    [
      'Memorándum de planeación (cambiado después de aprobarse).docx',
      'Arqueo de caja (cambiado después de aprobarse).xlsx',
    ],
  );
});
