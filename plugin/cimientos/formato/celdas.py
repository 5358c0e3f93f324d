"""Las celdas en que se puede escribir. De unas combinadas es la primera; las demás no dicen nada ni se dejan cambiar."""

from collections.abc import Iterator

from openpyxl.cell.cell import Cell
from openpyxl.worksheet.worksheet import Worksheet

from expediente import Falla


def celda_de(hoja: Worksheet, fila: int, columna: int) -> Cell:
    celda = hoja.cell(fila, columna)
    if not isinstance(celda, Cell):
        raise Falla(f"{hoja.title}!{celda.coordinate} es parte de unas celdas combinadas: sepáralas.")
    return celda


def celdas_de(hoja: Worksheet, fila: int | None = None) -> Iterator[Cell]:
    """
    Las de ese renglón o, si no se dice cuál, todas las que trae. Recorrer la hoja inventa las que faltan hasta la última, y por una que
    alguien tocó en el renglón 1,048,576 son millones.
    """
    hay = hoja._cells
    suyas = hoja[fila] if fila else [hay[lugar] for lugar in sorted(hay)]
    return (celda for celda in suyas if isinstance(celda, Cell))


def ultimo_renglon(hoja: Worksheet) -> int:
    """El último que dice algo."""
    return max((una.row for una in celdas_de(hoja) if una.value is not None), default=0)


def hoja_de(celda: Cell) -> Worksheet:
    """La suya, en un libro que se cambia: en uno que sólo se lee no hay celdas de éstas."""
    assert isinstance(celda.parent, Worksheet)
    return celda.parent
