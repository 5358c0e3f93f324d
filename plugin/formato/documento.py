"""Un documento de Word con el formato del despacho, a partir de Markdown sencillo.

Títulos con #, listas con - o 1., tablas con |, **negritas** y *cursivas*. Lo demás es texto tal cual.
"""

import re
from collections.abc import Iterator
from io import BytesIO
from itertools import groupby
from pathlib import Path
from typing import Any

from docx import Document
from docx.enum.table import WD_TABLE_ALIGNMENT
from docx.enum.text import WD_ALIGN_PARAGRAPH
from docx.oxml import OxmlElement
from docx.oxml.ns import qn
from docx.shared import Cm, Pt, RGBColor
from docx.text.paragraph import Paragraph

from expediente.archivos import escribir as escribir_entero

LETRA, TINTA, TENUE, FONDO = "Calibri", RGBColor(31, 41, 55), RGBColor(107, 114, 128), "E5ECF4"
TITULOS = {1: 17, 2: 13, 3: 11.5}
ES_CIFRA = re.compile(r"[-(]?\$?\s?-?[\d,]+(\.\d+)?\)?\s?%?|[–-]")
# El XML de Word no admite estos caracteres.
PROHIBIDOS = re.compile(r"[\x00-\x08\x0b\x0c\x0e-\x1f\ufffe\uffff]")


def _renglones(markdown: str) -> Iterator[tuple[str, str]]:
    """Cada renglón con lo que es: `titulo2`, `lista`, `numero`, `tabla`, `raya`, `texto` o `nada`."""
    limpio = re.sub(r"<!--.*?-->", "", PROHIBIDOS.sub("", markdown), flags=re.DOTALL)
    for renglon in limpio.splitlines():
        dicho = renglon.strip()
        if titulo := re.match(r"(#{1,6})\s+(.*)", dicho):
            yield f"titulo{min(3, len(titulo[1]))}", titulo[2]
        elif re.fullmatch(r"(-{3,}|\*{3,}|_{3,})", dicho):
            yield "raya", ""
        elif vineta := re.match(r"[-*•]\s+(.*)", dicho):
            yield "lista", vineta[1]
        elif numero := re.match(r"(\d+[.)]\s+.*)", dicho):
            yield "numero", numero[1]
        elif dicho.startswith("|"):
            yield "tabla", dicho
        else:
            yield ("texto", dicho) if dicho else ("nada", "")


def _poner(parrafo: Paragraph, texto: str) -> None:
    """Con sus negritas y cursivas; las ligas quedan en su texto."""
    texto = re.sub(r"\[([^\]]+)\]\([^)]*\)", r"\1", texto)
    for parte in re.split(r"(\*\*.+?\*\*|(?<!\w)\*[^*\s][^*]*\*(?!\w)|`[^`]+`)", texto):
        if parte.startswith("**") and len(parte) > 4:
            parrafo.add_run(parte[2:-2]).bold = True
        elif parte.startswith("*") and len(parte) > 2:
            parrafo.add_run(parte[1:-1]).italic = True
        elif parte:
            parrafo.add_run(parte.strip("`") if parte.startswith("`") else parte)


def _tabla(documento: Any, renglones: list[str]) -> None:
    filas = [[c.strip() for c in re.split(r"(?<!\\)\|", r.strip().strip("|"))] for r in renglones]
    filas = [f for f in filas if not all(re.fullmatch(r":?-+:?", c) for c in f)]
    if not filas:
        return
    ancho = max(map(len, filas))
    tabla = documento.add_table(rows=0, cols=ancho)
    tabla.style, tabla.alignment = "Table Grid", WD_TABLE_ALIGNMENT.CENTER
    for n, fila in enumerate(filas):
        celdas = tabla.add_row().cells
        for celda, dicho in zip(celdas, fila, strict=False):
            parrafo = celda.paragraphs[0]
            parrafo.paragraph_format.space_before = parrafo.paragraph_format.space_after = Pt(3)
            _poner(parrafo, f"**{dicho.strip('*')}**" if n == 0 and dicho else dicho.replace("\\|", "|"))
            if n and ES_CIFRA.fullmatch(dicho.strip("*")):
                parrafo.alignment = WD_ALIGN_PARAGRAPH.RIGHT
        if n == 0:
            for celda in celdas:
                sombra = OxmlElement("w:shd")
                sombra.set(qn("w:val"), "clear")
                sombra.set(qn("w:fill"), FONDO)
                celda._tc.get_or_add_tcPr().append(sombra)
    # Si pasa de una página, repite sus títulos.
    repite = OxmlElement("w:tblHeader")
    tabla.rows[0]._tr.get_or_add_trPr().append(repite)
    documento.add_paragraph().paragraph_format.space_after = Pt(2)


def _numero_de_pagina(parrafo: Paragraph) -> None:
    for que in ("begin", None, "end"):
        corrida = parrafo.add_run()
        if que:
            marca = OxmlElement("w:fldChar")
            marca.set(qn("w:fldCharType"), que)
        else:
            marca = OxmlElement("w:instrText")
            marca.text = "PAGE"
        corrida._r.append(marca)


def _en_blanco(encabezado: str, pie: str) -> Any:
    documento = Document()
    normal = documento.styles["Normal"]
    normal.font.name, normal.font.size, normal.font.color.rgb = LETRA, Pt(11), TINTA
    normal.element.rPr.rFonts.set(qn("w:eastAsia"), LETRA)
    normal.paragraph_format.space_after = Pt(8)
    for nivel, tamano in TITULOS.items():
        estilo = documento.styles[f"Heading {nivel}"]
        estilo.font.name, estilo.font.size, estilo.font.color.rgb = LETRA, Pt(tamano), TINTA
        for tema in ("asciiTheme", "hAnsiTheme", "eastAsiaTheme", "cstheme"):
            estilo.element.rPr.rFonts.attrib.pop(qn(f"w:{tema}"), None)
        estilo.paragraph_format.space_before, estilo.paragraph_format.space_after = Pt(14), Pt(4)
    (seccion,) = documento.sections
    seccion.page_width, seccion.page_height = Cm(21.59), Cm(27.94)
    seccion.left_margin = seccion.right_margin = Cm(2.5)
    seccion.top_margin = seccion.bottom_margin = Cm(2.3)
    arriba, abajo = seccion.header.paragraphs[0], seccion.footer.paragraphs[0]
    arriba.add_run(PROHIBIDOS.sub("", encabezado))
    abajo.add_run(f"{PROHIBIDOS.sub('', pie)}   ·   Página ")
    _numero_de_pagina(abajo)
    for corrida in (*arriba.runs, *abajo.runs):
        corrida.font.size, corrida.font.color.rgb = Pt(9), TENUE
    return documento


def escribir(ruta: Path, markdown: str, encabezado: str = "", pie: str = "Varemo") -> None:
    documento = _en_blanco(encabezado, pie)
    for que, grupo in groupby(_renglones(markdown), key=lambda r: r[0]):
        dichos = [dicho for _, dicho in grupo]
        if que == "tabla":
            _tabla(documento, dichos)
        elif que == "texto":
            # Renglones seguidos son un mismo párrafo, como en Markdown.
            _poner(documento.add_paragraph(), " ".join(dichos))
        elif que in ("lista", "numero"):
            for dicho in dichos:
                parrafo = documento.add_paragraph(style="List Bullet" if que == "lista" else None)
                parrafo.paragraph_format.space_after = Pt(3)
                if que == "numero":
                    parrafo.paragraph_format.left_indent = Cm(0.8)
                    parrafo.paragraph_format.first_line_indent = Cm(-0.8)
                _poner(parrafo, dicho)
        elif que.startswith("titulo"):
            for dicho in dichos:
                _poner(documento.add_heading(level=int(que[-1])), dicho.replace("**", ""))
    documento.core_properties.author = "Varemo"
    documento.core_properties.comments = ""
    hecho = BytesIO()
    documento.save(hecho)
    escribir_entero(ruta, hecho.getvalue())
