"""Cambia unas celdas de un libro ya hecho y deja lo demás como estaba, con sus fórmulas al día."""

import re
from pathlib import Path
from typing import Any

from openpyxl import Workbook, load_workbook
from openpyxl.cell.cell import Cell, MergedCell

from cimientos.formato.formulas import exigir_texto, revisada
from cimientos.formato.fuentes import HOJA, Citas, leida
from cimientos.formato.guardar import Valores, guardar
from cimientos.formato.libro import agregar_fuentes, poner_dato
from expediente import Falla


def _nombres(libro: Workbook) -> list[str]:
    """Los que alguien les puso a unas celdas; cada versión de la biblioteca los guarda a su modo."""
    suyos: Any = libro.defined_names
    return [uno.name for uno in suyos.definedName] if hasattr(suyos, "definedName") else list(suyos)


def poner(libro: Workbook, cambios: list[Any]) -> list[Cell]:
    """Cada cambio es `{celda: "Bancos!B5", valor | formula}`. La celda conserva su letra y su formato."""
    celdas, nombres = [], _nombres(libro)
    for cambio in cambios:
        partes = re.fullmatch(r"'?(.+?)'?!\$?([A-Za-z]{1,3})\$?(\d+)", str(cambio.get("celda", "")))
        if not partes or partes[1] not in libro.sheetnames:
            raise Falla(f"“{cambio.get('celda')}” no es una celda de este libro: dila como Bancos!B5.")
        celda = libro[partes[1]][f"{partes[2].upper()}{partes[3]}"]
        if isinstance(celda, MergedCell):
            raise Falla(f"{cambio['celda']} es parte de unas celdas combinadas: escribe en la primera.")
        formato, letra, lugar = celda.number_format, celda.font.copy(), celda.alignment.copy()
        if formula := cambio.get("formula"):
            celda.value, celda.quotePrefix = revisada(formula, libro.sheetnames, nombres), False
        else:
            exigir_texto(cambio.get("valor"))
            poner_dato(celda, cambio.get("valor"))
        celda.font, celda.alignment = letra, lugar
        if formato != "General":
            celda.number_format = formato
        celdas.append(celda)
    return celdas


def como_quedaron(celdas: list[Cell], valores: Valores) -> list[str]:
    return [
        f"{c.parent.title}!{c.coordinate}: {valores.get((c.parent.title, c.coordinate), c.value)}" for c in celdas
    ]


def cambiar(ruta: Path, cambios: list[Any]) -> list[str]:
    """Contesta cómo quedó cada una. La que no dice otra `fuente` conserva la suya."""
    libro = load_workbook(ruta)
    celdas = poner(libro, cambios)
    citas = Citas(libro[HOJA] if HOJA in libro.sheetnames else None)
    for celda, cambio in zip(celdas, cambios, strict=True):
        citas.citar(celda, leida(cambio.get("fuente")))
    agregar_fuentes(libro, citas)
    return como_quedaron(celdas, guardar(libro, ruta, original=ruta))
