"""Una plantilla del despacho: lo que se llena son sus celdas sin proteger; lo demás se queda como está."""

import re
from itertools import chain, groupby
from pathlib import Path
from typing import Any

from openpyxl import load_workbook
from openpyxl.utils import get_column_letter

from expediente import Falla
from formato.cambiar import como_quedaron, poner
from formato.guardar import guardar
from formato.libro import FUENTES, documento_de, hoja_de_fuentes


def por_llenar(ruta: Path) -> list[str]:
    """Cada tramo con su título: `Arqueo!B12:B20, Piezas`. Una sin celdas abiertas no dice ninguno."""
    tramos = []
    for hoja in load_workbook(ruta).worksheets:
        for columna in hoja.iter_cols():
            for abierta, celdas in groupby(columna, key=lambda celda: not celda.protection.locked):
                suyas = list(celdas)
                if not abierta:
                    continue
                letra, de, a = get_column_letter(suyas[0].column), suyas[0].row, suyas[-1].row
                arriba = (hoja.cell(fila, suyas[0].column).value for fila in range(de - 1, 0, -1))
                al_lado = (hoja.cell(de, n).value for n in range(suyas[0].column - 1, 0, -1))
                rotulos = arriba if a > de else chain(al_lado, arriba)
                titulo = next((t for t in rotulos if isinstance(t, str)), "")
                lugar = f"{letra}{de}" if a == de else f"{letra}{de}:{letra}{a}"
                tramos.append(f"{hoja.title}!{lugar}" + (f", {titulo}" if titulo else ""))
    return tramos


def llenar(plantilla: Path, ruta: Path, celdas: list[Any]) -> tuple[list[str], list[str]]:
    """Cada una es `{celda, valor | formula, fuente}`. Contesta cómo quedó el libro y los documentos que cita."""
    fuentes, usadas = dict[str, list[str]](), dict[str, list[str]]()
    for una in celdas:
        valor, fuente = una.get("valor"), str(una.get("fuente") or "").strip()
        if not fuente and isinstance(valor, int | float) and not isinstance(valor, bool):
            raise Falla(f"A {una.get('celda')} le falta decir de dónde sale su cifra.")
        if dicho := documento_de(fuente):
            lugares = fuentes.setdefault(dicho[0], [])
            if dicho[1] and dicho[1] not in lugares:
                lugares.append(dicho[1])
            usadas.setdefault(dicho[0], []).append(re.sub(r"[$']", "", str(una.get("celda"))))
    libro = load_workbook(plantilla)
    if FUENTES in libro.sheetnames:
        del libro[FUENTES]
    puestas = poner(libro, celdas)
    cuentas = [c for hoja in libro.worksheets for fila in hoja.iter_rows() for c in fila if c.data_type == "f"]
    hoja_de_fuentes(libro, fuentes, usadas)
    return como_quedaron([*puestas, *(c for c in cuentas if c not in puestas)], guardar(libro, ruta)), list(fuentes)
