"""Un libro de Excel que sólo se lee, renglón por renglón: por grande que sea, no se carga entero."""

import zlib
from pathlib import Path
from typing import Any
from zipfile import BadZipFile

# Lo que sale al leer uno dañado, con contraseña o que otro programa no suelta: al abrirlo, o ya a la mitad.
NO_SE_LEE = (BadZipFile, EOFError, KeyError, OSError, RuntimeError, SyntaxError, ValueError, zlib.error)

# Lo más que suele pesar cada celda de una hoja, y lo que pesa lo que no son celdas.
POR_CELDA, LO_DEMAS = 300, 8_000


def para_leer(ruta: Path, formulas: bool = False) -> Any:
    """Con lo que da cada fórmula, salvo que se pidan `formulas`."""
    from openpyxl import load_workbook

    libro = load_workbook(ruta, read_only=True, data_only=not formulas)
    for hoja in libro.worksheets:
        # Hay sistemas que dicen que cada hoja mide una celda, o lo que medía su plantilla vacía, y se leería sólo eso.
        caben = POR_CELDA * (hoja.max_row or 0) * (hoja.max_column or 0)
        pesa = libro._archive.getinfo(hoja._worksheet_path).file_size
        if 1 in (hoja.max_row, hoja.max_column) or pesa > LO_DEMAS + caben:
            hoja.reset_dimensions()
    return libro
