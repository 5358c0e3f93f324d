"""Qué cambió entre dos versiones de un libro, celda por celda."""

from collections.abc import Iterator
from pathlib import Path
from typing import Any

from openpyxl import load_workbook
from openpyxl.cell.cell import Cell

from expediente import Falla


def _celdas(ruta: Path) -> dict[str, tuple[bool, Any]]:
    """Por `Hoja!B5`: si es fórmula, y lo que dice."""
    try:
        libro = load_workbook(ruta)
    except Exception as error:
        raise Falla(f"“{ruta.name}” no se pudo abrir: está dañado o tiene contraseña.") from error
    celdas: Iterator[Cell] = (c for hoja in libro.worksheets for fila in hoja.iter_rows() for c in fila)
    return {
        f"{c.parent.title}!{c.coordinate}": (c.data_type == "f", c.value)
        for c in celdas
        if c.value not in (None, "")
    }


def _es_cifra(valor: Any) -> bool:
    return isinstance(valor, int | float) and not isinstance(valor, bool)


def _clase(antes: tuple[bool, Any] | None, ahora: tuple[bool, Any] | None) -> str:
    if antes is None or ahora is None:
        return "nueva" if antes is None else "borrada"
    if ahora[0]:
        return "formula" if antes[0] else "formula_nueva"
    if antes[0]:
        return "sobre_formula"
    return "cifra" if _es_cifra(antes[1]) and _es_cifra(ahora[1]) else "texto"


def comparar(antes: Path, ahora: Path) -> list[dict[str, str]]:
    """`{celda, clase, antes, ahora}`, en el orden de sus hojas."""
    viejas, nuevas = _celdas(antes), _celdas(ahora)
    return [
        {
            "celda": celda,
            "clase": _clase(viejas.get(celda), nuevas.get(celda)),
            "antes": str(viejas[celda][1]) if celda in viejas else "",
            "ahora": str(nuevas[celda][1]) if celda in nuevas else "",
        }
        for celda in dict.fromkeys([*viejas, *nuevas])
        if viejas.get(celda) != nuevas.get(celda)
    ]
