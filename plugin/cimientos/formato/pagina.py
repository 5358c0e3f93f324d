"""Cómo se imprime una hoja: los títulos en cada página, todo a lo ancho de una y sin letra que no se lea."""

import math
import textwrap
from collections.abc import Collection

from openpyxl.utils import get_column_letter
from openpyxl.worksheet.header_footer import HeaderFooterItem
from openpyxl.worksheet.pagebreak import Break
from openpyxl.worksheet.worksheet import Worksheet

from expediente.nombres import sin_invisibles


# Lo que cabe a lo ancho de una hoja carta, en caracteres, con la letra a su tamaño.
DE_PIE = 96
ACOSTADA = 132
# A lo largo, en puntos.
ALTO_DE_PIE = 690
ALTO_ACOSTADA = 510
# Lo que se encoge una de pie antes de acostarse.
POCO_MAS = 1.1
# De ahí para abajo cuesta leerla impresa.
LO_MAS_CHICA = 0.75
# Por menos de esto no se abre otra página: todo va un poco más chico.
POR_POCO = 1.15
# Cada programa mide un poco distinto, a lo largo y a lo ancho.
HOLGURA = 0.05
# Sin la letra del papel se usa otra más ancha: todo se encoge más, y en cada página entran más renglones.
CON_OTRA_LETRA = (1.3, 1.35, 1.4)
# Con más cortes en una hoja, Excel dice que el libro está dañado.
CORTES = 800


# Excel corta un pie de más de 255 letras, con todo y sus códigos.
LARGO_DEL_PIE = 110


def pie_de(dicho: str) -> str:
    """Si no cabe, se acorta la empresa: de qué papel y de qué año es se lee siempre."""
    dicho = sin_invisibles(dicho)
    empresa, punto, lo_demas = dicho.partition(" · ")
    if len(dicho) > LARGO_DEL_PIE and punto:
        caben = max(20, LARGO_DEL_PIE - len(punto + lo_demas) - 1)
        dicho = f"{empresa[:caben].rstrip()}…{punto}{lo_demas}"
    return dicho[:LARGO_DEL_PIE].replace("&", "&&")


def _paginas(
    altos: list[float], titulos: float, caben: float, juntos: int = 0, pegados: Collection[int] = ()
) -> list[int]:
    """El primer renglón de cada página después de la primera."""
    llevan, primeros = 0.0, list[int]()
    for fila, alto in enumerate(altos, 1):
        con = altos[fila - 1 :] if fila == juntos else altos[fila - 1 : fila + (fila in pegados)]
        if llevan + sum(con) > caben:
            primeros.append(fila)
            llevan = titulos
        llevan += alto
    return primeros


def imprimir(hoja: Worksheet, titulos: int, pie: str, juntos: int = 0, pegados: Collection[int] = ()) -> None:
    """
    `titulos` es el renglón que se repite en cada página. Desde el renglón `juntos`, lo que falta va en la misma; uno de los
    `pegados` va con el que le sigue.
    """
    usadas = range(1, hoja.max_column + 1)
    ancho = sum(hoja.column_dimensions[get_column_letter(c)].width for c in usadas)
    hoja.print_title_rows = f"${titulos}:${titulos}"
    hoja.page_setup.paperSize = hoja.PAPERSIZE_LETTER
    acostada = ancho > DE_PIE * POCO_MAS
    hoja.page_setup.orientation = "landscape" if acostada else "portrait"
    altos: list[float] = [hoja.row_dimensions[fila].height or 15 for fila in range(1, hoja.max_row + 1)]
    a_lo_ancho = (ACOSTADA if acostada else DE_PIE) / ancho
    caben = (ALTO_ACOSTADA if acostada else ALTO_DE_PIE) / min(1, a_lo_ancho)
    hoja.page_setup.fitToHeight = int(caben * (1 - HOLGURA) < sum(altos) <= caben * POR_POCO)
    hoja.page_setup.fitToPage = True
    # Lo que no cabe en una página se corta donde caiga.
    juntos = juntos if juntos and sum(altos[juntos - 1 :]) < caben * (1 - HOLGURA) ** 2 else 0
    varias = caben * POR_POCO < sum(altos) < caben * CORTES
    medidas = [caben * uno for uno in (1 - HOLGURA, 1, 1 + HOLGURA, *CON_OTRA_LETRA)] if varias else []
    cortes = [_paginas(altos, altos[titulos - 1], uno) for uno in medidas]
    if any((juntos and suyos[-1] > juntos) or {fila - 1 for fila in suyos} & {*pegados} for suyos in cortes if suyos):
        # Excel no hace caso de un corte si él escoge el tamaño: aquí van el tamaño y todos los cortes.
        hoja.page_setup.fitToPage = False
        escala = max(10, math.floor(100 * min(1, a_lo_ancho * (1 - HOLGURA))))
        hoja.page_setup.scale = escala
        de_alto = (ALTO_ACOSTADA if acostada else ALTO_DE_PIE) * (1 - HOLGURA) * 100 / escala
        for fila in _paginas(altos, altos[titulos - 1], de_alto, juntos, pegados):
            hoja.row_breaks.append(Break(id=fila - 1))
    hoja.page_margins.left = hoja.page_margins.right = hoja.page_margins.top = 0.6
    hoja.page_margins.bottom = 0.75
    hoja.oddFooter = abajo = HeaderFooterItem()
    abajo.left.text = pie_de(pie)
    abajo.right.text = "Página &P de &N"
    abajo.left.size = abajo.right.size = 8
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
