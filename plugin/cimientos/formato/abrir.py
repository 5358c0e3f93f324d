"""Un libro de Excel que sólo se lee, renglón por renglón: por grande que sea, no se carga entero."""

import zlib
from pathlib import Path
from typing import Any
from zipfile import BadZipFile

# Lo que sale al leer uno dañado, con contraseña o que otro programa no suelta: al abrirlo, o ya a la mitad.
NO_SE_LEE = (BadZipFile, EOFError, KeyError, OSError, RuntimeError, SyntaxError, ValueError, zlib.error)


def para_leer(ruta: Path, formulas: bool = False) -> Any:
    """Con lo que da cada fórmula, salvo que se pidan `formulas`."""
    from openpyxl import load_workbook

    libro: Any = load_workbook(ruta, read_only=True, data_only=not formulas)
    # Hay sistemas que dicen que cada hoja mide una celda, o lo que medía su plantilla vacía, y se leería sólo eso.
    libro.dicen_medir = {
        hoja.title: hoja.max_row for hoja in libro.worksheets if 1 not in (hoja.max_row, hoja.max_column)
    }
    for hoja in libro.worksheets:
        hoja.reset_dimensions()
    return libro
