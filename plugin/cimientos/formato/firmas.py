"""Quién revisó y quién aprobó un papel, en la copia del legajo. El entregado no cambia: está sellado como se aprobó.

    firmar(contenido, {"Revisó": "Laura Campos (LC), 08/12/2026", "Aprobó": …})

Van junto a su título, o debajo, en cada hoja que lo tenga, también en una plantilla del despacho.
"""

import re
from collections.abc import Iterator
from io import BytesIO
from string import ascii_uppercase as LETRAS
from typing import TYPE_CHECKING
from xml.sax.saxutils import escape
from zipfile import ZipFile

from openpyxl import Workbook
from openpyxl.cell.cell import Cell, MergedCell
from openpyxl.worksheet.worksheet import Worksheet

from cimientos.formato.abrir import abrir_word
from cimientos.formato.celdas import celdas_de
from cimientos.formato.comprimido import NO_SE_LEE, Comprimido
from cimientos.formato.partes import hojas, la_principal, reescribir
from cimientos.formato.por_renglones import de_una_vez
from expediente import Falla
from expediente.nombres import plano

if TYPE_CHECKING:
    from docx.document import Document
    from docx.table import _Cell

Firmas = dict[str, str]
TITULOS = ("reviso", "aprobo")
_FIRMA = re.compile(r"\D+, \d\d/\d\d/\d{4}")


def _es_de_word(contenido: bytes) -> bool:
    try:
        with Comprimido(BytesIO(contenido)) as partes:
            return la_principal(partes, "").startswith("word/")
    except NO_SE_LEE as error:
        raise Falla("Ese papel no se pudo leer.") from error


def _titulo_de(dicho: str) -> str:
    return plano(dicho).rstrip(": ")


def _titulo(celda: Cell | MergedCell) -> str:
    return _titulo_de(celda.value) if isinstance(celda.value, str) else ""


def _al_lado(hoja: Worksheet, titulo: Cell) -> Cell | MergedCell:
    """La siguiente, pasando las combinadas con el título."""
    juntas = (c.max_col for c in hoja.merged_cells.ranges if titulo.coordinate in c)
    return hoja.cell(titulo.row, max([titulo.column, *juntas]) + 1)


def _debajo(hoja: Worksheet, titulo: Cell) -> Cell | MergedCell:
    juntas = (c.max_row for c in hoja.merged_cells.ranges if titulo.coordinate in c)
    return hoja.cell(max([titulo.row, *juntas]) + 1, titulo.column)


def _firmables(libro: Workbook) -> Iterator[tuple[Worksheet, Cell, Cell | MergedCell]]:
    """Por hoja, cada título y la celda de su firma."""
    for hoja in libro.worksheets:
        suyos = [celda for celda in celdas_de(hoja) if _titulo(celda) in TITULOS]
        # Uno junto al otro, como encabezados, se firman debajo.
        seguidos = any(_titulo(_al_lado(hoja, celda)) in TITULOS for celda in suyos)
        for celda in suyos:
            yield hoja, celda, (_debajo if seguidos else _al_lado)(hoja, celda)


def _libro(contenido: bytes) -> Workbook:
    try:
        return de_una_vez(BytesIO(contenido))
    except Exception as error:
        raise Falla("Ese libro no se pudo leer.") from error


def _lugares(contenido: bytes, firmas: Firmas, habia: bool) -> dict[str, dict[str, str]]:
    """Por hoja, en qué celda va cada firma: las vacías o, con `habia`, las que ya la tienen."""
    titulos = {plano(titulo): firma for titulo, firma in firmas.items()}
    lugares: dict[str, dict[str, str]] = {}
    for hoja, celda, suya in _firmables(_libro(contenido)):
        firma = titulos.get(_titulo(celda))
        if firma and suya.value == (firma if habia else None):
            lugares.setdefault(hoja.title, {})[suya.coordinate] = firma
    return lugares


def _poner(hoja: str, celda: str, texto: str | None) -> str:
    """La celda conserva su forma; una que la hoja no trae porque está vacía va después de las de antes."""
    hallada = re.search(rf'<c r="{celda}"([^>]*?)(?:/>|>.*?</c>)', hoja, re.DOTALL)
    forma = re.sub(r'\s+t="[^"]*"', "", hallada[1]) if hallada else ""
    dicho = f' t="inlineStr"><is><t>{escape(texto)}</t></is></c>' if texto else "/>"
    if hallada:
        desde, hasta = hallada.span()
    else:
        desde = hasta = _despues_de_las_de_antes(hoja, celda)
    if not desde:
        hoja, desde = _con_su_fila(hoja, int(celda.lstrip(LETRAS)))
        hasta = desde
    return f'{hoja[:desde]}<c r="{celda}"{forma}{dicho}{hoja[hasta:]}'


def _con_su_fila(hoja: str, fila: int) -> tuple[str, int]:
    """La hoja con ese renglón, que no trae si está vacío, y dónde empiezan sus celdas."""
    abre, lugar = f'<row r="{fila}">', hoja.index("</sheetData>")
    for una in re.finditer(r'<row\b([^>]*?\br="(\d+)"[^>]*?)(/?)>', hoja):
        if int(una[2]) == fila and not una[3]:
            return hoja, una.end()
        if int(una[2]) == fila:
            abre = f"<row{una[1]}>"
            return f"{hoja[: una.start()]}{abre}</row>{hoja[una.end() :]}", una.start() + len(abre)
        if int(una[2]) > fila:
            lugar = una.start()
            break
    return f"{hoja[:lugar]}{abre}</row>{hoja[lugar:]}", lugar + len(abre)


def _despues_de_las_de_antes(hoja: str, celda: str) -> int:
    letras, fila = re.fullmatch(r"([A-Z]+)(\d+)", celda).groups()  # type: ignore[union-attr]
    suyas = re.finditer(rf'<c r="([A-Z]+){fila}"[^>]*?(?:/>|>.*?</c>)', hoja, re.DOTALL)
    return max((una.end() for una in suyas if (len(una[1]), una[1]) < (len(letras), letras)), default=0)


def _documento(contenido: bytes) -> "Document":
    try:
        return abrir_word(BytesIO(contenido))
    except Exception as error:
        raise Falla("Ese documento no se pudo leer.") from error


def _al_final(documento: "Document") -> Iterator[tuple["_Cell", "_Cell"]]:
    """Son lo último, en una tabla de dos renglones: otra que diga “Revisó” no es su lugar."""
    ultima = documento.tables[-1].rows if documento.tables else []
    return zip(ultima[0].cells, ultima[1].cells, strict=False) if len(ultima) == 2 else iter(())


def _en_word(contenido: bytes, firmas: Firmas, quitar: bool) -> bytes:
    documento = _documento(contenido)
    titulos, cambio = {plano(titulo): firma for titulo, firma in firmas.items()}, False
    for titulo, lugar in _al_final(documento):
        firma = titulos.get(plano(titulo.text))
        if firma and lugar.text == (firma if quitar else ""):
            lugar.paragraphs[0].text, cambio = "" if quitar else firma, True
    hecho = BytesIO()
    documento.save(hecho)
    return hecho.getvalue() if cambio else contenido


def _cambiar(contenido: bytes, firmas: Firmas, quitar: bool) -> bytes:
    if firmas and _es_de_word(contenido):
        return _en_word(contenido, firmas, quitar)
    lugares = _lugares(contenido, firmas, quitar) if firmas else {}
    if not lugares:
        return contenido

    def nuevas(libro: ZipFile) -> dict[str, str]:
        partes = {}
        for titulo, parte in hojas(libro).items():
            hoja = libro.read(parte).decode()
            for celda, firma in lugares.get(titulo, {}).items():
                hoja = _poner(hoja, celda, None if quitar else firma)
            partes[parte] = hoja
        return partes

    return reescribir(contenido, nuevas)


def firmar(contenido: bytes, firmas: Firmas) -> bytes:
    return _cambiar(contenido, firmas, quitar=False)


def sin_firmar(contenido: bytes, firmas: Firmas) -> bytes:
    """Lo que alguien corrigió en el legajo vuelve a ser el papel, y ése todavía no lo revisa nadie."""
    return _cambiar(contenido, firmas, quitar=True)


def _lo_que_va(contenido: bytes) -> Iterator[tuple[str, str, str]]:
    """De cada lugar de una firma, en qué hoja está, su título y lo que dice; de un documento no hay hojas."""
    if _es_de_word(contenido):
        yield from (("", titulo.text, lugar.text) for titulo, lugar in _al_final(_documento(contenido)))
    else:
        for hoja, celda, suya in _firmables(_libro(contenido)):
            yield hoja.title, str(celda.value), str(suya.value or "")


def las_que_tiene(contenido: bytes) -> Firmas:
    """Las que se le pusieron a una copia, se sepa o no quién la aprobó."""
    dichas = ((_titulo_de(titulo), firma) for _, titulo, firma in _lo_que_va(contenido))
    return {titulo: firma for titulo, firma in dichas if titulo in TITULOS and _FIRMA.fullmatch(firma)}


def tecleadas(contenido: bytes, como_se_entrego: bytes, firmas: Firmas) -> list[tuple[str, str]]:
    """Lo que alguien escribió junto a esos títulos, donde no decía nada: un nombre ahí no es una firma."""
    titulos = {plano(titulo) for titulo in firmas}
    vacios = {(hoja, _titulo_de(titulo)) for hoja, titulo, dice in _lo_que_va(como_se_entrego) if not dice}
    return [
        (titulo, dice)
        for hoja, titulo, dice in _lo_que_va(contenido)
        if dice and _titulo_de(titulo) in titulos and (hoja, _titulo_de(titulo)) in vacios
    ]
