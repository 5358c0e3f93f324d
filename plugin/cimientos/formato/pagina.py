"""Cómo se imprime una hoja: los títulos en cada página, todo a lo ancho de una y sin letra que no se lea."""

import math
import textwrap

from openpyxl.worksheet.worksheet import Worksheet

# Lo que cabe a lo ancho de una hoja carta, en caracteres, con la letra a su tamaño.
DE_PIE, ACOSTADA = 96, 132
# De ahí para abajo cuesta leerla impresa.
LO_MAS_CHICA = 0.75


def imprimir(hoja: Worksheet, titulos: int, pie: str) -> None:
    """`titulos` es el renglón que se repite en cada página."""
    usadas = range(1, hoja.max_column + 1)
    ancho = sum(hoja.column_dimensions[hoja.cell(1, c).column_letter].width for c in usadas)
    hoja.print_title_rows = f"${titulos}:${titulos}"
    hoja.page_setup.paperSize = hoja.PAPERSIZE_LETTER
    hoja.page_setup.orientation = "landscape" if ancho > DE_PIE * 1.1 else "portrait"
    hoja.page_setup.fitToHeight, hoja.sheet_properties.pageSetUpPr.fitToPage = 0, True
    hoja.page_margins.left = hoja.page_margins.right = hoja.page_margins.top = 0.6
    hoja.page_margins.bottom = 0.75
    # Excel corta un pie de más de 255 letras, con todo y sus códigos.
    hoja.oddFooter.left.text = pie.replace("&", "&&")[:120]
    hoja.oddFooter.right.text = "Página &P de &N"
    hoja.oddFooter.left.size = hoja.oddFooter.right.size = 8
    hoja.sheet_view.showGridLines = False


def repartir(anchos: list[float], flexibles: list[bool], minimo: float = 16) -> list[float]:
    """Para que impresa se lea, las columnas de texto ceden lo que sobra, siempre la más ancha."""
    anchos = [*anchos]
    while sum(anchos) > ACOSTADA / LO_MAS_CHICA:
        suyas = [n for n, flexible in enumerate(flexibles) if flexible and anchos[n] > minimo]
        if not suyas:
            break
        anchos[max(suyas, key=anchos.__getitem__)] -= 1
    return anchos


def renglones_de(texto: str, ancho: float, puntos: float = 10) -> int:
    """Los que ocupa en una celda de ese ancho. Excel no ajusta el alto solo al abrir."""
    caben = max(1, math.floor(ancho * 1.22 * 10 / puntos))
    return sum(max(1, len(textwrap.wrap(parte, caben))) for parte in texto.split("\n"))


def alto_de(renglones: int, puntos: float = 10) -> float:
    return 1.35 * puntos * renglones + 3
