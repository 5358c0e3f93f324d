"""Cómo se imprime una hoja: los títulos en cada página, todo a lo ancho de una y sin letra que no se lea."""

import math
import textwrap

from openpyxl.worksheet.worksheet import Worksheet

# Lo que cabe a lo ancho de una hoja carta, en caracteres, con la letra a su tamaño.
DE_PIE, ACOSTADA = 96, 132
# A lo largo, en puntos.
ALTO_DE_PIE, ALTO_ACOSTADA = 690, 510
# Lo que se encoge una de pie antes de acostarse.
POCO_MAS = 1.1
# De ahí para abajo cuesta leerla impresa.
LO_MAS_CHICA = 0.75
# Por menos de esto no se abre otra página: todo va un poco más chico.
POR_POCO = 1.15


def imprimir(hoja: Worksheet, titulos: int, pie: str) -> None:
    """`titulos` es el renglón que se repite en cada página."""
    usadas = range(1, hoja.max_column + 1)
    ancho = sum(hoja.column_dimensions[hoja.cell(1, c).column_letter].width for c in usadas)
    hoja.print_title_rows = f"${titulos}:${titulos}"
    hoja.page_setup.paperSize = hoja.PAPERSIZE_LETTER
    acostada = ancho > DE_PIE * POCO_MAS
    hoja.page_setup.orientation = "landscape" if acostada else "portrait"
    largo = sum(hoja.row_dimensions[fila].height or 15 for fila in range(1, hoja.max_row + 1))
    caben = (ALTO_ACOSTADA if acostada else ALTO_DE_PIE) * max(1, ancho / (ACOSTADA if acostada else DE_PIE))
    hoja.page_setup.fitToHeight = int(caben < largo <= caben * POR_POCO)
    hoja.sheet_properties.pageSetUpPr.fitToPage = True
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


def ensanchar(anchos: list[float], piden: dict[int, float]) -> list[float]:
    """Si sobra lugar a lo ancho, lo toman las columnas que lo piden: menos renglones y menos páginas."""
    anchos = [*anchos]
    # La que cabe de pie se queda de pie: ahí entran más renglones.
    hasta = DE_PIE * POCO_MAS if sum(anchos) <= DE_PIE * POCO_MAS else ACOSTADA / 0.85
    for n, pide in piden.items():
        anchos[n] += max(0, min(pide - anchos[n], hasta - sum(anchos)))
    return anchos


def en_un_renglon(texto: str, ancho: float, puntos: float = 10) -> bool:
    """Sin duda cabe: hay programas que cortan una liga que no."""
    return "\n" not in texto and len(texto) * puntos <= (ancho - 2) * 10.5


def renglones_de(texto: str, ancho: float, puntos: float = 10) -> int:
    """Los que ocupa en una celda de ese ancho. Excel no ajusta el alto solo al abrir."""
    caben = max(1, math.floor(ancho * 1.22 * 10 / puntos))
    return sum(max(1, len(textwrap.wrap(parte, caben))) for parte in texto.split("\n"))


def alto_de(renglones: int, puntos: float = 10) -> float:
    return 1.35 * puntos * renglones + 3
