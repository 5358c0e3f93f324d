"""Cambia unas celdas de un libro ya hecho y deja lo demás como estaba, con sus fórmulas al día."""

import re
from pathlib import Path
from typing import Any

from openpyxl import load_workbook

from expediente import Falla
from formato.guardar import guardar
from formato.libro import poner_dato, revisar_formula


def cambiar(ruta: Path, cambios: list[Any]) -> list[str]:
    """Cada cambio es `{celda: "Bancos!B5", valor | formula}`. Contesta cómo quedó cada una."""
    libro = load_workbook(ruta)
    celdas = []
    for cambio in cambios:
        partes = re.fullmatch(r"'?(.+?)'?!\$?([A-Za-z]{1,3})\$?(\d+)", str(cambio.get("celda", "")))
        if not partes or partes[1] not in libro.sheetnames:
            raise Falla(f"“{cambio.get('celda')}” no es una celda de este libro: dila como Bancos!B5.")
        celda = libro[partes[1]][f"{partes[2].upper()}{partes[3]}"]
        formato, letra, lugar = celda.number_format, celda.font.copy(), celda.alignment.copy()
        if formula := cambio.get("formula"):
            revisar_formula(formula)
            celda.value, celda.quotePrefix = formula, False
        else:
            poner_dato(celda, cambio.get("valor"))
        celda.font, celda.alignment = letra, lugar
        if formato != "General":
            celda.number_format = formato
        celdas.append(celda)
    valores = guardar(libro, ruta)
    return [
        f"{c.parent.title}!{c.coordinate}: {valores.get((c.parent.title, c.coordinate), c.value)}"
        for c in celdas
    ]
