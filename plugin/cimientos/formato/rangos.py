"""Los rangos de una hoja de cálculo."""

from openpyxl.utils import range_boundaries

# Lo más que mide una hoja de Excel.
_COLUMNAS, _RENGLONES = 16_384, 1_048_576


def orillas(rango: str) -> tuple[int, int, int, int]:
    """Su primera columna, su primer renglón, y los últimos. Una columna o un renglón completos llegan hasta donde la hoja."""
    c1, f1, c2, f2 = range_boundaries(rango)
    return c1 or 1, f1 or 1, c2 or _COLUMNAS, f2 or _RENGLONES
