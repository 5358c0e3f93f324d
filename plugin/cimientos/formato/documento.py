"""Un documento de Word con el formato del despacho, a partir de Markdown sencillo.

Títulos con #, listas con - o 1. (también una dentro de otra), tablas con |, citas con >, código entre
```, **negritas**, *cursivas* o _cursivas_, y ~~tachado~~. Lo demás es texto tal cual. En un papel del legajo, además, lo que sale de otro
papel o de un documento lo abre (`citas_en_word.py`).
"""

import re
from collections.abc import Iterator, Mapping
from datetime import UTC, datetime
from io import BytesIO
from itertools import groupby, zip_longest
from math import floor
from pathlib import Path
from typing import Any

from docx import Document
from docx.enum.section import WD_ORIENT
from docx.enum.table import WD_TABLE_ALIGNMENT
from docx.enum.text import WD_ALIGN_PARAGRAPH
from docx.oxml import OxmlElement
from docx.oxml.ns import qn
from docx.shared import Cm, Pt, RGBColor
from docx.table import _Cell
from docx.text.paragraph import Paragraph
from docx.text.run import Run

from cimientos.formato import citas_en_word as citas
from cimientos.formato.comillas import sencillas_adentro
from expediente.archivos import escribir as escribir_entero
from expediente.campos import sin_comentarios
from expediente.nombres import sin_invisibles

LETRA = "Calibri"
TINTA = RGBColor(31, 41, 55)
TENUE = RGBColor(107, 114, 128)
FONDO = "E5ECF4"
TITULOS = {1: 17, 2: 13, 3: 11.5}
# La letra de siempre; con la que una tabla prefiere la página acostada, y la más chica ahí.
PUNTOS = 11
SE_ACUESTA = 7
LO_MAS_CHICA = 6
# Lo que mide un renglón, y cuántas letras le caben.
ANCHO = Cm(16.59)
LETRAS = 84
# En una tabla de muchas cifras, lo que se le deja a una palabra.
PALABRA = 14
# Una tabla de tantos renglones va entera en su página: un total no se queda solo en la que sigue.
JUNTAS = 12
# Un renglón con celdas de hasta tantas letras pasa entero a la otra página; uno más largo dejaría un hueco.
ENTERO = 300
ES_CIFRA = re.compile(r"[-−+(]?\$?\s?-?[\d,]+(\.\d+)?\)?\s?%?|[–-]")
# En una carta es donde se firma, y no una raya que separa.
PARA_FIRMAR = re.compile(r"_{8,}")
# Lo que en Markdown quiere decir algo, guardado en letras que nadie usa mientras se arma el documento.
_SIGNOS = {ord(signo): chr(0xF0000 + ord(signo)) for signo in "\\`*_~#>|<[]()-+.0123456789"}
_DE_REGRESO = {ord(guardado): chr(signo) for signo, guardado in _SIGNOS.items()}
_SIN_GUARDAR = re.compile(f"[^{''.join(_SIGNOS.values())}]+")


def tal_cual(texto: object) -> str:
    """Lo que escribió alguien más, en un renglón: sus asteriscos no son negritas, ni su código una cifra."""
    return " ".join(sin_invisibles(str(texto or "")).split()).translate(_SIGNOS)


def como_se_lee(texto: str) -> str:
    """Con los signos de siempre, para quien no lo va a abrir en Word."""
    return texto.translate(_DE_REGRESO)


def _renglones(markdown: str) -> Iterator[tuple[str, str]]:
    """Cada renglón con lo que es: `titulo2`, `lista`, `numero`, `tabla`, `cita`, `codigo`, `texto`…

    Una lista dentro de otra lleva un blanco al final: `lista `.
    """
    limpio = sin_comentarios(_SIN_GUARDAR.sub(lambda uno: sin_invisibles(uno[0]), markdown))
    # Así escribe muchas veces una raya para firmar.
    limpio = limpio.replace("&nbsp;", " ").replace("\\_", "_")
    cerca = ""
    # La orilla es lo que entran las cosas de la lista: adentro de una va lo que entra más.
    en_lista, orilla = False, 0
    for renglon in limpio.splitlines():
        dicho = renglon.strip()
        if cerca:
            if dicho.startswith(cerca):
                cerca = ""
            else:
                yield "codigo", renglon
            continue
        sangria = len(parejo := renglon.expandtabs(4)) - len(parejo.lstrip())
        # Un renglón en blanco no la cierra.
        en_lista = en_lista and renglon[:1] in " \t"
        adentro = " " if en_lista and sangria > orilla else ""
        if abre := re.match(r"`{3,}|~{3,}", dicho):
            cerca = abre[0]
        elif titulo := re.match(r"(#{1,6})\s+(.*)", dicho):
            yield f"titulo{min(3, len(titulo[1]))}", titulo[2]
        elif PARA_FIRMAR.fullmatch(dicho):
            yield "texto", f"<br><br>{dicho}"
        elif re.fullmatch(r"(-{3,}|\*{3,}|_{3,})", dicho):
            yield "raya", ""
        elif vineta := re.match(r"[-*•]\s+(.*)", dicho):
            en_lista, orilla = True, orilla if adentro else sangria
            yield f"lista{adentro}", vineta[1]
        elif numero := re.match(r"(\d+[.)]\s+.*)", dicho):
            en_lista, orilla = True, orilla if adentro else sangria
            yield f"numero{adentro}", re.sub(r"\s+", "\t", numero[1], count=1)
        elif dicho.startswith("|"):
            yield "tabla", dicho
        elif dicho.startswith(">"):
            yield "cita", dicho[1:].strip()
        else:
            yield ("texto", dicho) if dicho else ("nada", "")


# Unas negritas pueden acabar en otro renglón.
MARCAS = re.compile(
    r"(\*\*\*.+?\*\*\*|\*\*(?:.+?|[^*\s][^*]*[^*\s])\*\*|~~[^~\n]+~~|(?<!\w)\*[^*\s][^*\n]*\*(?!\w)|`[^`\n]+`"
    # Con una letra a cada lado es el nombre de un archivo, y varias seguidas, la raya donde se firma.
    r"|(?<!\w)_(?![\s_])[^_\n]*(?<!\s)_(?!\w))"
)


# Como en el chat: «\*» es un asterisco, y «\$», pesos; los que tapan una cuenta, «****4521», se quedan.
ESCAPADO = re.compile(r"\\([*$])|(?<!\*)\*{4,}(?=\d)")

# Una liga cualquiera; la de una cita, que abre un papel o una fuente, no.
LIGA = re.compile(r"\[([^\]]+)\]\((?!<?(?:papel|fuente):)(?:<[^>]*>|(?:[^()]|\([^()]*\))*)\)")


def _corridas(parrafo: Paragraph, texto: str, **forma: Any) -> None:
    """El texto con esa forma, y lo que cita."""
    desde = 0
    for hallada in [*citas.CITA.finditer(texto), None]:
        antes = texto[desde : hallada.start() if hallada else None]
        partes = [parrafo.add_run(antes)] if antes else []
        if hallada:
            partes.append(citas.poner(parrafo, citas.leida(hallada)))
            desde = hallada.end()
        for corrida in partes:
            for cual, valor in forma.items():
                setattr(corrida.font, cual, valor)


def _poner(parrafo: Paragraph, texto: str) -> None:
    """Con sus negritas, cursivas y saltos; las ligas quedan en su texto."""
    texto = LIGA.sub(r"\1", ESCAPADO.sub(lambda hallado: tal_cual(hallado[1] or hallado[0]), sencillas_adentro(texto)))
    texto = re.sub(r"\s*<br\s*/?>\s*", "\n", texto, flags=re.IGNORECASE)
    for n, parte in enumerate(MARCAS.split(texto)):
        # Las que traen marca van una sí y una no: en las demás, un asterisco es eso, como el de una nota al pie.
        if n % 2 == 0:
            _corridas(parrafo, parte)
        elif parte.startswith("***"):
            _corridas(parrafo, parte[3:-3].replace("`", ""), bold=True, italic=True)
        elif parte.startswith("**"):
            _corridas(parrafo, parte[2:-2].replace("`", ""), bold=True)
        elif parte.startswith("~~"):
            parrafo.add_run(parte[2:-2]).font.strike = True
        elif parte.startswith(("*", "_")):
            _corridas(parrafo, parte[1:-1], italic=True)
        else:
            _corridas(parrafo, parte.strip("`"))


def _seguidos(renglones: list[str]) -> str:
    """Un párrafo: lo que sigue una frase va con ella; lo demás, como un dato o una firma, en su renglón, igual que en el chat."""
    return "".join(f"{' ' if uno[0].islower() else '<br>'}{uno}" if n else uno for n, uno in enumerate(renglones))


def _cosa_de_lista(documento: Any, que: str, dicho: str) -> None:
    con_vineta, adentro = que.startswith("lista"), que.endswith(" ")
    estilo = ("List Bullet 2" if adentro else "List Bullet") if con_vineta else None
    parrafo = documento.add_paragraph(style=estilo)
    parrafo.paragraph_format.space_after = Pt(3)
    if not con_vineta:
        parrafo.paragraph_format.left_indent = Cm(1.6 if adentro else 0.8)
        parrafo.paragraph_format.first_line_indent = Cm(-0.8)
    # Una lista de lo que ya está y lo que falta.
    _poner(parrafo, re.sub(r"^\[([ xX])\] ", lambda hay: "☐ " if hay[1] == " " else "☑ ", dicho))


def _cita(documento: Any, renglones: list[str]) -> None:
    parrafo = documento.add_paragraph()
    parrafo.paragraph_format.left_indent = Cm(0.8)
    _poner(parrafo, _seguidos([*filter(None, renglones)]))
    for corrida in parrafo.runs:
        corrida.font.color.rgb = TENUE


def _codigo(documento: Any, renglones: list[str]) -> None:
    corrida = documento.add_paragraph().add_run("\n".join(renglones))
    corrida.font.name, corrida.font.size = "Consolas", Pt(9.5)


def _pide(dichos: list[str], hasta: int) -> int:
    """Para que una palabra no se parta, mientras quepa en tantas letras; ni una cifra, que se leería como otra."""
    palabras = [una for dicho in dichos for una in dicho.split()]
    return max([6, *(len(una) + 3 if ES_CIFRA.fullmatch(una) else min(len(una) + 4, hasta) for una in palabras)])


def _columnas(filas: list[list[str]]) -> list[list[str]]:
    """Como se leen."""
    return [
        [citas.CITA.sub(r"\1", dicho).replace("*", "") for dicho in columna]
        for columna in zip_longest(*filas, fillvalue="")
    ]


def _puntos(filas: list[list[str]], letras: int = LETRAS) -> float:
    """La letra con que cabe una tabla de muchas cifras."""
    piden = sum(_pide(dichos, PALABRA) for dichos in _columnas(filas))
    return min(PUNTOS, floor(2 * PUNTOS * letras / piden) / 2)


def _a_lo_ancho(documento: Any, filas: list[list[str]]) -> float:
    """Cuántas veces lo de siempre. Por una tabla que ni en letra chica cabe, el documento se acuesta."""
    (seccion,) = documento.sections
    if seccion.orientation == WD_ORIENT.PORTRAIT and _puntos(filas) < SE_ACUESTA:
        seccion.orientation = WD_ORIENT.LANDSCAPE
        seccion.page_width, seccion.page_height = seccion.page_height, seccion.page_width
    return (seccion.page_width - seccion.left_margin - seccion.right_margin) / ANCHO


def _anchos(filas: list[list[str]], ancho: int, letras: int = LETRAS) -> list[int]:
    """Cuánto le toca a cada columna de mil: lo que se lee largo, más. La que se llena a mano, lo de siempre."""
    parejo = letras // ancho
    minimos, largos = [], []
    for dichos in _columnas(filas):
        entero = max(map(len, dichos)) if any(dichos[1:]) else parejo
        # Ni la más larga deja sin lugar a las demás, ni una palabra se parte, tampoco con una letra más ancha.
        minimos.append(_pide(dichos, parejo))
        largos.append(max(min(entero, 2 * parejo), minimos[-1]))
    if max(largos) <= parejo or sum(minimos) > letras:
        return [1000 // ancho] * ancho
    # Si no caben, cede la que todavía puede sin partir una palabra.
    anchos: list[float] = []
    for parte in range(100, 0, -1):
        anchos = [max(minimo, largo * parte / 100) for minimo, largo in zip(minimos, largos, strict=True)]
        if sum(anchos) <= letras:
            break
    return [int(1000 * uno / sum(anchos)) for uno in anchos]


def _tabla(documento: Any, renglones: list[str]) -> None:
    filas = [[c.strip() for c in re.split(r"(?<!\\)\|", r.strip().strip("|"))] for r in renglones]
    filas = [f for f in filas if not all(re.fullmatch(r":?-+:?", c) for c in f)]
    # La que sólo acomoda, como las firmas una junto a otra, no lleva títulos.
    con_titulos = len(filas) < 2 or any(filas[0])
    filas = filas if con_titulos else filas[1:]
    if not filas:
        return
    ancho = max(map(len, filas))
    tabla = documento.add_table(rows=0, cols=ancho)
    tabla.alignment = WD_TABLE_ALIGNMENT.CENTER
    if con_titulos or not any(map(PARA_FIRMAR.fullmatch, sum(filas, []))):
        tabla.style = "Table Grid"
    veces = _a_lo_ancho(documento, filas)
    letras = int(LETRAS * veces)
    puntos = max(LO_MAS_CHICA, _puntos(filas, letras))
    # Antes que sus renglones: cada uno nace con ellos.
    for columna, parte in zip(tabla.columns, _anchos(filas, ancho, int(letras * PUNTOS / puntos)), strict=True):
        columna.width = int(ANCHO * veces * parte / 1000)
    for n, fila in enumerate(filas):
        # Por su renglón: pedirlas por número recorre la tabla entera cada vez, y una larga no acabaría.
        renglon = tabla.add_row()._tr
        if max(map(len, fila)) <= ENTERO:
            renglon.get_or_add_trPr().append(OxmlElement("w:cantSplit"))
        celdas = [_Cell(celda, tabla) for celda in renglon.tc_lst]
        for celda, dicho in zip(celdas, fila, strict=False):
            parrafo = celda.paragraphs[0]
            parrafo.paragraph_format.space_before = parrafo.paragraph_format.space_after = Pt(3)
            visible = f"<br><br>{dicho}" if PARA_FIRMAR.fullmatch(dicho) else dicho.replace("\\|", "|")
            _poner(parrafo, f"**{visible}**" if n == 0 and con_titulos and dicho and "**" not in dicho else visible)
            if (n or not con_titulos) and ES_CIFRA.fullmatch(citas.CITA.sub(r"\1", dicho).strip("*")):
                parrafo.alignment = WD_ALIGN_PARAGRAPH.RIGHT
        if n == 0 and con_titulos:
            for celda in celdas:
                sombra = OxmlElement("w:shd")
                sombra.set(qn("w:val"), "clear")
                sombra.set(qn("w:fill"), FONDO)
                celda._tc.get_or_add_tcPr().append(sombra)
    if len(filas) <= JUNTAS:
        for celda in (celda for fila in tabla.rows[:-1] for celda in fila._tr.tc_lst):
            _Cell(celda, tabla).paragraphs[0].paragraph_format.keep_with_next = True
    if puntos < PUNTOS:
        for corrida in tabla._tbl.iter(qn("w:r")):
            Run(corrida, tabla).font.size = Pt(puntos)
    if con_titulos:
        # Si pasa de una página, los repite.
        tabla.rows[0]._tr.get_or_add_trPr().append(OxmlElement("w:tblHeader"))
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
    documento: Any = Document()
    normal = documento.styles["Normal"]
    normal.font.name, normal.font.size, normal.font.color.rgb = LETRA, Pt(PUNTOS), TINTA
    normal.element.rPr.rFonts.set(qn("w:eastAsia"), LETRA)
    normal.paragraph_format.space_after = Pt(8)
    # En la plantilla dice inglés, y Word subraya como falta cada palabra.
    documento.styles.element.find(f".//{qn('w:lang')}").set(qn("w:val"), "es-MX")
    # La de 2013 en adelante: con la de antes, Word lo abre en “Modo de compatibilidad”.
    documento.settings.element.find(f".//{qn('w:compatSetting')}").set(qn("w:val"), "15")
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
    arriba.add_run(sin_invisibles(encabezado))
    abajo.add_run(f"{sin_invisibles(pie)}   ·   Página " if pie else "Página ")
    _numero_de_pagina(abajo)
    for corrida in (*arriba.runs, *abajo.runs):
        corrida.font.size, corrida.font.color.rgb = Pt(9), TENUE
    return documento


def _firmas(documento: Any, preparo: str) -> None:
    """Quien revisa y quien aprueba se ponen cuando pasa, en la copia del legajo (`firmas.py`)."""
    documento.add_paragraph()
    _tabla(documento, ["| Preparó | Revisó | Aprobó |", f"| {preparo.replace('|', ' ')} | | |"])


def _cerrar_la_ultima(documento: Any) -> None:
    """Una firma va con lo que firma, y la última página nunca sale en blanco."""
    partes = [parte for parte in documento.element.body if parte.tag in (qn("w:p"), qn("w:tbl"))]
    if len(partes) > 1 and partes[-2].tag == qn("w:tbl"):
        # Word pide un párrafo después de una tabla, y ahí escribe quien anota algo al final: no se va solo a otra página.
        Paragraph(partes.pop(), documento).paragraph_format.space_after = Pt(0)
        for celda in documento.tables[-1].rows[-1]._tr.tc_lst:
            _Cell(celda, documento).paragraphs[-1].paragraph_format.keep_with_next = True
    for parte in partes[-3:-1]:
        if parte.tag == qn("w:p"):
            Paragraph(parte, documento).paragraph_format.keep_with_next = True
    if partes and partes[-1].tag == qn("w:p"):
        Paragraph(partes[-1], documento).paragraph_format.keep_together = True


def escribir(
    ruta: Path,
    markdown: str,
    encabezado: str = "",
    pie: str = "",
    preparo: str = "",
    referencias: Mapping[str, str] | None = None,
) -> None:
    """Con `preparo`, es del legajo: abre lo que cita y termina con el lugar de sus firmas."""
    documento, fuentes = _en_blanco(encabezado, pie), citas.tabla(markdown, referencias or {}) if preparo else []
    if not preparo:
        markdown = citas.CITA.sub(r"\1", markdown)
    for que, grupo in groupby(_renglones(markdown), key=lambda r: r[0]):
        dichos = [dicho for _, dicho in grupo]
        if que == "tabla":
            _tabla(documento, dichos)
        elif que == "texto":
            _poner(documento.add_paragraph(), _seguidos(dichos))
        elif que.startswith(("lista", "numero")):
            for dicho in dichos:
                _cosa_de_lista(documento, que, dicho)
        elif que == "cita":
            _cita(documento, dichos)
        elif que == "codigo":
            _codigo(documento, dichos)
        elif que.startswith("titulo"):
            for dicho in dichos:
                _poner(documento.add_heading(level=int(que[-1])), dicho.replace("**", ""))
    if fuentes:
        titulo = documento.add_heading(citas.TITULO, level=2)
        citas.marcar(titulo)
        _tabla(documento, fuentes)
    if preparo:
        _firmas(documento, preparo)
    _cerrar_la_ultima(documento)
    for parte in documento.element.body.iter(qn("w:t")):
        parte.text = como_se_lee(parte.text or "")
    suyas = documento.core_properties
    suyas.author, suyas.comments = "Varemo", ""
    # La plantilla es de 2013: un papel de este año no dice que se hizo entonces.
    suyas.created = suyas.modified = datetime.now(UTC)
    hecho = BytesIO()
    documento.save(hecho)
    escribir_entero(ruta, hecho.getvalue())
