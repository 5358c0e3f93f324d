"""Los ajustes que propone un papel, en su propia hoja: de ahí los junta el legajo.

    {"que": "La comisión de septiembre no está registrada", "cargo": "7101 Gastos financieros",
     "abono": "1102-01 Banco Uno", "importe": 580, "utilidad": "baja", "cliente": "acepta",
     "fuente": {"documento": "Estado de cuenta.pdf", "lugar": "día 30"}}

`importe` puede ser una fórmula hacia el renglón en que se halló la diferencia: cuenta de cuánto es, no su signo. Sin `cliente`, falta platicarlo con él.
"""

import re
from collections.abc import Iterator
from typing import Any

from expediente import Falla

HOJA = "Ajustes propuestos"
COLUMNAS = ("Qué se propone", "Cargo a", "Abono a", "Importe", "Cambia la utilidad", "El cliente")
UTILIDAD = {"sube": "=ABS(D{fila})", "baja": "=-ABS(D{fila})", "igual": None}
CLIENTE = {"acepta": "Lo aceptó", "no_acepta": "No lo aceptó", "falta": "Falta platicarlo"}


def _sin_signo(importe: Any) -> Any:
    """La diferencia de donde sale puede ir en contra; lo que se corrige lo dicen su cargo y su abono."""
    if isinstance(importe, str):
        return re.sub(r"[()-]", "", importe)
    if not isinstance(importe, dict):
        return abs(importe) if isinstance(importe, int | float) else importe
    if isinstance(formula := importe.get("formula"), str):
        return {**importe, "formula": re.sub(r"^=(.+)$", r"=ABS(\1)", formula, flags=re.DOTALL)}
    return {**importe, "valor": _sin_signo(importe.get("valor"))}


def _celdas(ajuste: Any) -> list[Any]:
    if not isinstance(ajuste, dict) or not all(ajuste.get(campo) for campo in ("que", "cargo", "abono", "importe")):
        raise Falla("Cada ajuste dice qué se propone, a qué cuenta va el cargo, a cuál el abono y su importe.")
    utilidad, cliente = ajuste.get("utilidad"), ajuste.get("cliente") or "falta"
    if utilidad not in UTILIDAD or cliente not in CLIENTE:
        raise Falla("En un ajuste, “utilidad” es sube, baja o igual, y “cliente” es acepta, no_acepta o falta.")
    cambia = UTILIDAD[utilidad] and {"formula": UTILIDAD[utilidad]}
    return [ajuste["que"], ajuste["cargo"], ajuste["abono"], _sin_signo(ajuste["importe"]), cambia, CLIENTE[cliente]]


def hoja(ajustes: Any) -> dict[str, Any]:
    """Como las demás hojas de un papel."""
    if not isinstance(ajustes, list):
        raise Falla("Los ajustes van en una lista.")
    sumas = [{"formula": f"=SUM({letra}{{primera}}:{letra}{{ultima}})"} for letra in "DE"]
    return {
        "nombre": HOJA,
        "columnas": list(COLUMNAS),
        "renglones": [{"celdas": _celdas(uno), "fuente": uno.get("fuente")} for uno in ajustes],
        "total": ["Total", None, None, *sumas, None],
    }


def leidos(libro: Any) -> Iterator[dict[str, Any]]:
    """De un libro ya hecho, cada ajuste con su renglón, como quedó aunque alguien lo haya corregido."""
    if HOJA not in libro.sheetnames:
        return
    en_la_tabla = False
    for fila, valores in enumerate(libro[HOJA].iter_rows(values_only=True), 1):
        dichos = [*valores, *[None] * len(COLUMNAS)][: len(COLUMNAS)]
        if en_la_tabla and (not dichos[0] or dichos[0] == "Total"):
            return
        if en_la_tabla:
            yield {"fila": fila, "dice": dichos}
        en_la_tabla = en_la_tabla or tuple(dichos) == COLUMNAS
