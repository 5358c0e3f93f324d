// Libros que sólo difieren de uno sano en una rareza de las que escriben otros programas: todos los que leen hallan lo mismo, y quien
// los cambia no les quita nada de lo que se ve.
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carpetaPasajera } from '../../../app/cimientos/nucleo/principal/archivos.ts';
import { python } from '../../de-prueba.ts';

const GUION = `
import json, re, sys, warnings
from io import BytesIO
from pathlib import Path
from zipfile import BadZipFile, ZipFile
from openpyxl import Workbook
from openpyxl.comments import Comment
from openpyxl.styles import Font, PatternFill, Protection
from openpyxl.worksheet.datavalidation import DataValidation
from cimientos.formato.abrir import abrir_libro
from cimientos.formato.comparar import comparar
from cimientos.formato.firmas import firmar
from cimientos.formato.leer import leer as asistente
from cimientos.formato.plantilla import por_llenar
from distancia.conteos.inventario import leer as conteo
from equipo.comparacion.leer import leer as del_equipo
from expediente import Falla
from firma.cuadre.tablas import leer as cuadre
from firma.marcha.balanza import leer as marcha
from fuentes.balanzas.de_la_empresa.leer import _hojas as balanza
from fuentes.ligas.lugares import Lugares
from fuentes.polizas.libro import leer as polizas
from papeles.hechura.entregado import _hojas as entregado
from papeles.mejoras.mejorado import _arriba as mejorado

warnings.simplefilter("ignore")
def cambiar(ruta):
    """Lo que le queda después de guardarlo: sus cifras, lo tachado y sus colores."""
    libro, hecho = abrir_libro(ruta), BytesIO()
    libro.save(hecho)
    celdas = [c for fila in abrir_libro(hecho).worksheets[0].iter_rows(min_row=3) for c in fila]
    return [(c.value, c.font.strike, c.font.color and c.font.color.rgb[-6:], c.fill.fgColor.rgb) for c in celdas]

def firmada(contenido):
    with ZipFile(BytesIO(contenido)) as partes:
        return any(b"Laura Campos" in partes.read(una) for una in partes.namelist())

CUENTAS = ["Cuenta", "Nombre", "Saldo final"], ["1102", "Bancos", 420000], ["2101", "Proveedores", -420000]
LECTORES = {
    "asistente": (CUENTAS, lambda ruta: asistente(ruta).partition("##")[2].partition("Lo que la gente")[0].strip()),
    "equipo": (CUENTAS, lambda ruta: del_equipo(ruta).renglones),
    "cuadre": (CUENTAS, lambda ruta: cuadre(ruta).tablas),
    "balanza": (CUENTAS, lambda ruta: [hoja.cuentas for _, hoja in balanza(ruta)]),
    "marcha": (CUENTAS, lambda ruta: marcha(ruta, {"cuenta": "A", "saldo": "C"}, [])),
    "ligas": (CUENTAS, lambda ruta: Lugares().de(ruta, "cuenta 1102", 420000)),
    "pólizas": ((["Fecha", "Póliza", "Cargo", "Abono"], ["01/02/2026", "1", 420000, None], ["01/02/2026", "1", None, 420000]), lambda ruta: [*polizas(ruta)]),
    "conteo": ((["Clave", "Existencia", "Costo"], ["A1", 2, 420000], ["A2", 3, 900]), lambda ruta: [(uno.codigo, float(uno.costo)) for uno in conteo(ruta).renglones]),
    "comparar": (CUENTAS, lambda ruta: comparar(ruta.with_name("Antes.xlsx"), ruta)),
    "entregado": (CUENTAS, entregado),
    "mejorado": (CUENTAS, mejorado),
    "plantilla": (CUENTAS, por_llenar),
    "firmar": (CUENTAS, lambda ruta: firmada(firmar(ruta.read_bytes(), {"Revisó": "Laura Campos (LC), 08/12/2026"}))),
    "cambiar": (CUENTAS, cambiar),
}

def sano(filas):
    libro, hecho = Workbook(), BytesIO()
    hoja = libro.active
    hoja["A1"], hoja["B1"] = "Marzo de 2026", "Revisó"
    for fila in filas:
        hoja.append(fila)
    hoja["A1"].font, hoja["A1"].fill = Font(strike=True, family=2, color="FF0000"), PatternFill("solid", fgColor="FFFF00")
    hoja["B4"].font, hoja["B4"].comment = Font(strike=True, family=2, color="0000FF"), Comment("Revisar", "Ana")
    hoja["C4"].protection = Protection(locked=False)
    hoja.merge_cells("A9:B9")
    lista = DataValidation(type="list", formula1='"a,b"')
    lista.add("A20")
    hoja.add_data_validation(lista)
    libro.create_sheet("Otra")
    libro.save(hecho)
    return hecho.getvalue()

def raro(dicho, cambios):
    hecho = BytesIO()
    with ZipFile(BytesIO(dicho)) as de, ZipFile(hecho, "w") as a:
        for nombre in de.namelist():
            parte = de.read(nombre).decode()
            for en, como, por in cambios:
                if en == "nombres":
                    nombre = nombre.replace(como, por)
                elif re.search(en, nombre):
                    parte, veces = re.subn(como, por, parte, count=0 if en == "." else 1)
                    assert veces or en == ".", (nombre, como)
            if parte:
                a.writestr(nombre, parte)
    return hecho.getvalue()

dichos, casa = {}, Path(sys.argv[1])
for caso, cambios in json.load(sys.stdin).items():
    dichos[caso] = {}
    for quien, (filas, lee) in LECTORES.items():
        bueno, leidos = sano(filas), []
        (casa / "Antes.xlsx").write_bytes(bueno)
        for dicho in (bueno, raro(bueno, cambios) if cambios else bueno[: len(bueno) // 2]):
            ruta = casa / "Marzo.xlsx"
            ruta.write_bytes(dicho)
            try:
                leidos.append(repr(lee(ruta)))
            except (Falla, BadZipFile, ValueError) as falla:
                leidos.append(type(falla).__name__)
            except Exception as error:
                leidos.append(f"¡{type(error).__name__}!")
        if leidos[0] != leidos[1]:
            dichos[caso][quien] = leidos[1][:300]
print(json.dumps(dichos))
`;

/** En cuál de sus partes, qué dice y qué diría. */
type Cambio = [en: string, como: string, por: string];
const [ESTILOS, LIBRO, HOJA] = ['styles.xml', '/workbook.xml$', 'sheet1.xml$'];
const PIDE_GUARDARLO = { cambiar: 'HayQueGuardarlo', plantilla: 'HayQueGuardarlo' };
const NO_SE_LEE = 'Falla';
const CASOS: Record<string, [cambios: Cambio[], distinto?: Record<string, string>]> = {
  'un relleno vacío': [[[ESTILOS, '<fill><patternFill ?/></fill>', '<fill/>']]],
  'un estilo sin nombre': [[[ESTILOS, '(<cellStyle )name="[^"]*"', '\\1']]],
  'un estilo que lleva a otro que no está': [[[ESTILOS, '(<cellStyle [^>]*xfId=")0', '\\g<1>7']]],
  // La letra es de las tachadas, y así se queda.
  'una letra de una familia que no hay': [[[ESTILOS, 'family val="2"', 'family val="34"']]],
  'un color como en una página': [[[ESTILOS, 'rgb="000000FF"', 'rgb="#0000FF"']]],
  'un formato sin código': [
    [[ESTILOS, '<numFmts[^>]*>', '<numFmts count="1"><numFmt numFmtId="190"/></numFmts><x/>']],
  ],
  'una celda con un estilo que no está': [[[HOJA, '<c r="A3"', '<c s="99" r="A3"']]],
  'un margen con coma': [[[HOJA, '(<pageMargins [^>]*left=")[^"]*', '\\g<1>0,7']]],
  'unas celdas unidas que ya no están': [
    [[HOJA, 'mergeCell ref="[^"]*"', 'mergeCell ref="#REF!"']],
  ],
  'los comentarios, perdidos': [[['comment1.xml$', '(?s).*', '']]],
  'la hoja de una macro borrada': [
    [
      [
        LIBRO,
        '</sheets>',
        '<sheet name="M" sheetId="9" state="hidden" r:id="rId99" xmlns:r="http://schemas.openxmlformats.org/officeDocument/2006/relationships"/></sheets>',
      ],
    ],
  ],
  'el día en que se hizo, a su modo': [
    [['core.xml$', '(<dcterms:created[^>]*>)[^<]*', '\\g<1>05/03/2026']],
  ],
  'sus partes con mayúsculas': [[['nombres', 'sharedStrings', 'SharedStrings']]],
  'sus partes separadas como en Windows': [[['nombres', '/', '\\']]],
  'un libro estricto': [
    [
      [
        '.',
        'http://schemas.openxmlformats.org/spreadsheetml/2006/',
        'http://purl.oclc.org/ooxml/spreadsheetml/',
      ],
      [
        '.',
        'http://schemas.openxmlformats.org/officeDocument/2006/',
        'http://purl.oclc.org/ooxml/officeDocument/',
      ],
    ],
  ],
  'una hoja que dice medir una celda': [[[HOJA, 'dimension ref="[^"]*"', 'dimension ref="A1"']]],
  // Al cambiarlo se perdería: se pide abrirlo en Excel y guardarlo otra vez.
  'un subrayado que no hay': [[[ESTILOS, '<strike', '<u val="wavy"/><strike']], PIDE_GUARDARLO],
  'una lista que no hay': [[[HOJA, 'type="list"', 'type="lista"']], PIDE_GUARDARLO],
  'una cifra con sus comas': [[[HOJA, '<v>420000</v>', '<v>420,000.00</v>']], PIDE_GUARDARLO],
  // De uno cortado se dice que no se lee, y sus ligas lo abren desde el principio.
  'cortado a la mitad': [
    [],
    {
      ...Object.fromEntries(
        [
          'asistente',
          'equipo',
          'cuadre',
          'firmar',
          'pólizas',
          'conteo',
          'comparar',
          'entregado',
          'mejorado',
        ].map(uno => [uno, NO_SE_LEE]),
      ),
      marcha: 'NoSeLee',
      ligas: "''",
      // De éstos, cada quien nombra el suyo.
      balanza: 'BadZipFile',
      cambiar: 'BadZipFile',
      plantilla: 'BadZipFile',
    },
  ],
};

test('un libro que abre un programa de hojas de cálculo se lee igual que uno sano, y al cambiarlo no pierde nada de lo que se ve', () => {
  const entrada = Object.fromEntries(Object.entries(CASOS).map(([caso, [como]]) => [caso, como]));
  const { codigo, salida } = python(['-c', GUION, carpetaPasajera()], { entrada });
  assert.equal(codigo, 0, salida);
  const distintos = Object.fromEntries(
    Object.entries(CASOS).map(([caso, [, suyo]]) => [caso, suyo ?? {}]),
  );
  assert.deepEqual(JSON.parse(salida.trim().split('\n').at(-1)!), distintos);
});

const DE_WORD = `
import base64, json, re, sys
from io import BytesIO
from pathlib import Path
from zipfile import ZipFile
from docx import Document
from firma.cuadre.tablas import leer

documento, hecho = Document(), BytesIO()
documento.add_paragraph("Nota 1. Bancos")
documento.add_picture(BytesIO(base64.b64decode("iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAIAAACQd1PeAAAADElEQVR4nGP4z8AAAAMBAQDJ/pLvAAAAAElFTkSuQmCC")))
documento.save(hecho)
dichos = {}
for caso, (en, como, por) in {"sano": ("$", "", ""), **json.load(sys.stdin)}.items():
    ruta = Path(sys.argv[1], "Notas.docx")
    with ZipFile(hecho) as de, ZipFile(ruta, "w") as a:
        for nombre in de.namelist():
            dicho = de.read(nombre)
            if re.search(en, nombre) and como:
                dicho = re.sub(como.encode(), por.encode(), dicho)
            if dicho:
                a.writestr(nombre, dicho)
    dichos[caso] = [pieza.texto for fila in leer(ruta).tablas[0].filas for pieza in fila]
print(json.dumps(dichos))
`;

test('un documento de Word que dice llevar algo que ya no está también se lee', () => {
  const casos: Record<string, Cambio> = {
    'la imagen, perdida': ['media/', '(?s).+', ''],
    'una liga a un título, como si fuera una parte': [
      'document.xml.rels$',
      '</Relationships>',
      '<Relationship Id="rId99" Type="http://schemas.openxmlformats.org/officeDocument/2006/relationships/hyperlink" Target="#_Toc1"/></Relationships>',
    ],
    'un documento estricto': [
      '[.](xml|rels)$',
      'http://schemas.openxmlformats.org/(wordprocessingml|officeDocument|drawingml)/2006/',
      'http://purl.oclc.org/ooxml/\\1/',
    ],
  };
  const { codigo, salida } = python(['-c', DE_WORD, carpetaPasajera()], { entrada: casos });
  assert.equal(codigo, 0, salida);
  const { sano, ...raros } = JSON.parse(salida);
  assert.deepEqual(sano, ['Nota 1. Bancos']);
  for (const [caso, dice] of Object.entries(raros)) assert.deepEqual(dice, sano, caso);
});
