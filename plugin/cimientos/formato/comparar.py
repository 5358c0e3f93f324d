"""Qué cambió entre dos versiones de un papel: celda por celda o, si es de Word, párrafo por párrafo."""

from collections.abc import Iterator
from datetime import datetime
from difflib import SequenceMatcher
from io import BytesIO
from itertools import zip_longest
from pathlib import Path
from typing import Any

from openpyxl import load_workbook
from openpyxl.cell.cell import Cell

from cimientos.formato.formulas import formula_de
from cimientos.formato.igual import formula_pareja
from expediente import Falla
from expediente.archivos import leer


def _celdas(ruta: Path) -> dict[str, tuple[bool, Any]]:
    """Por `Hoja!B5`: si es fórmula, y lo que dice."""
    try:
        libro = load_workbook(BytesIO(leer(ruta)))
    except Exception as error:
        raise Falla(f"“{ruta.name}” no se pudo abrir: está dañado o tiene contraseña.") from error
    celdas: Iterator[Cell] = (c for hoja in libro.worksheets for fila in hoja.iter_rows() for c in fila)
    return {
        f"{c.parent.title}!{c.coordinate}": (True, formula_de(c)) if c.data_type == "f" else (False, c.value)
        for c in celdas
        if c.value not in (None, "")
    }


def _es_cifra(valor: Any) -> bool:
    return isinstance(valor, int | float) and not isinstance(valor, bool)


def _como_se_lee(celda: tuple[bool, Any] | None) -> str:
    """Con sus comas, y el día como se escribe aquí; con cuatro dígitos puede ser un año, y no las lleva."""
    valor = celda[1] if celda else ""
    if isinstance(valor, datetime):
        return f"{valor:%d/%m/%Y %H:%M}".removesuffix(" 00:00")
    if isinstance(valor, bool):
        return "VERDADERO" if valor else "FALSO"
    if not _es_cifra(valor):
        return str(valor)
    entero, punto, decimales = f"{valor:.15g}".partition(".")
    largo = entero.removeprefix("-")
    return f"{int(entero):,}{punto}{decimales}" if largo.isdigit() and len(largo) > 4 else f"{entero}{punto}{decimales}"


def _pareja(celda: tuple[bool, Any] | None) -> Any:
    """Como la dice cualquier programa que la guarde: una fórmula se escribe de varias formas."""
    if celda and celda[0]:
        return formula_pareja(str(celda[1]))
    return float(f"{celda[1]:.12g}") if celda and isinstance(celda[1], float) else celda and celda[1]


def _clase(antes: tuple[bool, Any] | None, ahora: tuple[bool, Any] | None) -> str:
    if antes is None or ahora is None:
        return "nueva" if antes is None else "borrada"
    if ahora[0]:
        return "formula" if antes[0] else "formula_nueva"
    if antes[0]:
        return "sobre_formula"
    return "cifra" if _es_cifra(antes[1]) and _es_cifra(ahora[1]) else "texto"


def _parrafos(antes: Path, ahora: Path) -> list[dict[str, str]]:
    from cimientos.formato.leer import leer as en_texto

    viejos, nuevos = (en_texto(ruta).split("\n") for ruta in (antes, ahora))
    cambios = []
    for que, a1, a2, b1, b2 in SequenceMatcher(None, viejos, nuevos, autojunk=False).get_opcodes():
        if que == "equal":
            continue
        for n, (viejo, nuevo) in enumerate(zip_longest(viejos[a1:a2], nuevos[b1:b2]), b1 + 1):
            clase = "nueva" if viejo is None else "borrada" if nuevo is None else "texto"
            lugar = f"Párrafo {n if nuevo is not None else n - b1 + a1}"
            cambios.append({"celda": lugar, "clase": clase, "antes": viejo or "", "ahora": nuevo or ""})
    return cambios


def comparar(antes: Path, ahora: Path) -> list[dict[str, str]]:
    """`{celda, clase, antes, ahora}`, en el orden de sus hojas."""
    if ahora.suffix.lower() == ".docx":
        return _parrafos(antes, ahora)
    viejas, nuevas = _celdas(antes), _celdas(ahora)
    return [
        {
            "celda": celda,
            "clase": _clase(viejas.get(celda), nuevas.get(celda)),
            "antes": _como_se_lee(viejas.get(celda)),
            "ahora": _como_se_lee(nuevas.get(celda)),
        }
        for celda in dict.fromkeys([*viejas, *nuevas])
        if _pareja(viejas.get(celda)) != _pareja(nuevas.get(celda))
    ]
