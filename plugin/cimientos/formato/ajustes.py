"""Los ajustes que propone un papel, en su propia hoja: de ahí los junta el legajo.

    {"que": "La comisión de septiembre no está registrada", "cargo": "7101 Gastos financieros",
     "abono": "1102-01 Banco Uno", "importe": 580, "utilidad": "baja", "cliente": "acepta",
     "fuente": {"documento": "Estado de cuenta.pdf", "lugar": "día 30"}}

`importe` puede ser una fórmula hacia el renglón en que se halló la diferencia: cuenta de cuánto es, no su signo. Sin `cliente`, falta platicarlo con él.

Del que el cliente aceptó sólo una parte, su celda dice cuánto («Aceptó $200,000.00»), y se lee como dos: esa parte, y la que no.
"""

import re
from collections.abc import Iterator
from typing import Any

from cimientos.formato.importes import como_numero
from expediente import Falla
from expediente.nombres import plano

HOJA = "Ajustes propuestos"
COLUMNAS = ("Qué se propone", "Cargo a", "Abono a", "Importe", "Cambia la utilidad", "El cliente")
UTILIDAD = {"sube": "=ABS(D{fila})", "baja": "=-ABS(D{fila})", "igual": None}
CLIENTE = {"acepta": "Lo aceptó", "no_acepta": "No lo aceptó", "falta": "Falta platicarlo"}
_UNA_PARTE = "Aceptó $200,000.00, si fue sólo una parte"
_ACEPTA = "(lo )?(acepto|acepta|aceptaron|aceptado)"
_EN_PARTE = re.compile(
    rf"(si,? )?{_ACEPTA}( en parte| parcialmente| solo| por|[:,])* (?P<cuanto>\$? ?\d[\d,]*(\.\d+)?)( de \$[\d,.]+)?"
)
_SE_DICE = {"acepta": f"si|(si,? )?{_ACEPTA}", "no_acepta": f"no|(no,? )?no {_ACEPTA}", "falta": "falta( .+)?"}


def _sin_signo(importe: Any) -> Any:
    """La diferencia de donde sale puede ir en contra; lo que se corrige lo dicen su cargo y su abono."""
    if not isinstance(importe, dict):
        valor = como_numero(importe, es_importe=True)
        return abs(valor) if isinstance(valor, int | float) else valor
    if isinstance(formula := importe.get("formula"), str):
        return {**importe, "formula": re.sub(r"^=?(.+)$", r"=ABS(\1)", formula, flags=re.DOTALL)}
    return {**importe, "valor": _sin_signo(importe.get("valor"))}


def _celdas(ajuste: Any) -> list[Any]:
    if not isinstance(ajuste, dict) or not all(ajuste.get(campo) for campo in ("que", "cargo", "abono", "importe")):
        raise Falla("Cada ajuste dice qué se propone, a qué cuenta va el cargo, a cuál el abono y su importe.")
    utilidad, cliente = ajuste.get("utilidad"), _como_se_dice(ajuste.get("cliente"))
    if utilidad not in UTILIDAD or cliente is None:
        raise Falla(f"En un ajuste, “utilidad” es sube, baja o igual, y “cliente” es acepta, no_acepta, falta o {_UNA_PARTE}.")
    cambia = UTILIDAD[utilidad] and {"formula": UTILIDAD[utilidad]}
    return [ajuste["que"], ajuste["cargo"], ajuste["abono"], _sin_signo(ajuste["importe"]), cambia, cliente]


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
            yield from ({"fila": fila, "dice": uno} for uno in _por_respuesta(dichos))
        en_la_tabla = en_la_tabla or tuple(dichos) == COLUMNAS


def _lo_que_acepto(cliente: object) -> float | None:
    """Cuánto, si sólo fue una parte."""
    hallado = _EN_PARTE.fullmatch(plano(cliente or "").rstrip("."))
    return float(re.sub(r"[$, ]", "", hallado["cuanto"])) if hallado else None


def _como_se_dice(cliente: object) -> str | None:
    """En su celda; None si no dice ninguna de las respuestas."""
    if acepto := _lo_que_acepto(cliente):
        return f"Aceptó ${acepto:,.2f}"
    return CLIENTE.get(lo_que_dijo(cliente) or "")


def _por_respuesta(dichos: list[Any]) -> list[list[Any]]:
    """Con las palabras de siempre, aunque esa celda diga «Sí»: por ellas se suman."""
    *que, importe, utilidad, cliente = dichos
    acepto = _lo_que_acepto(cliente)
    if acepto is None or not isinstance(importe, int | float):
        return [[*que, importe, utilidad, CLIENTE.get(lo_que_dijo(cliente) or "", cliente)]]
    if acepto >= abs(importe):
        return [[*que, importe, utilidad, CLIENTE["acepta"]]]
    partes = {"acepta": acepto, "no_acepta": round(abs(importe) - acepto, 2)}
    de_la_utilidad = utilidad / abs(importe) if isinstance(utilidad, int | float) else 0
    return [[*que, cuanto, round(cuanto * de_la_utilidad, 2) or None, CLIENTE[dijo]] for dijo, cuanto in partes.items() if cuanto]


def lo_que_dijo(cliente: object) -> str | None:
    """`acepta`, `no_acepta` o `falta`, como lo escriba quien corrige esa celda; None si no es ninguna."""
    dicho = plano(cliente or "falta").replace("_", " ").rstrip(".")
    return next((clave for clave, forma in _SE_DICE.items() if re.fullmatch(forma, dicho)), None)


def con_sus_palabras(celda: Any, cambio: dict[str, Any]) -> dict[str, Any]:
    """De esa hoja se leen los ajustes: lo que se corrija en ella queda como al proponerlos."""
    if tuple(una.value for una in celda.parent[celda.row][: len(COLUMNAS)]) == COLUMNAS:
        raise Falla(f"{cambio['celda']} es un título de los ajustes: corrige su renglón, que va abajo.")
    suyas = [uno["fila"] for uno in leidos(celda.parent.parent)]
    columna = COLUMNAS[celda.column - 1] if celda.row in suyas and celda.column <= len(COLUMNAS) else None
    if cambio.get("formula") or columna not in COLUMNAS[-2:]:
        return cambio
    if columna == "El cliente":
        if (dijo := _como_se_dice(cambio.get("valor"))) is None:
            palabras = f"{', '.join(CLIENTE.values())} o {_UNA_PARTE}"
            raise Falla(f"De lo que dijo el cliente, {cambio['celda']} dice {palabras}; lo demás va en la nota.")
        return {**cambio, "valor": dijo}
    formula = UTILIDAD.get(cambio.get("valor") or "igual")
    return {**cambio, "formula": formula.format(fila=celda.row)} if formula else cambio
