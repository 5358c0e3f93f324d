"""El último cuadre de los estados financieros de cada ejercicio, y su borrador: el año que sigue se compara con él.

{"version": 1, "ejercicios": {"2026": {"fecha": …, "archivos": {…}, "partes": {…}, "diferencias": […],
                                       "borrador": {"por": 1, "renglones": [[hoja, clase, título, 4100.0], …]}}}}
"""

from pathlib import Path
from typing import Any

from expediente.ajeno import DE_VAREMO
from expediente.de_la_aplicacion import DeLaAplicacion
from expediente.persona import hay_persona


_LLEVA = {
    "fecha": str,
    "unidad": str | None,
    "por": int | float,
    "archivos": dict,
    "fuera": list,
    "sin_leer": list,
    "partes": dict,
    "diferencias": list,
}


def _completo(uno: dict[str, Any]) -> bool:
    """El que no se puede ver tampoco ofrece cuadrar otra vez, y detendría la fecha para siempre."""
    lleva = all(isinstance(uno[campo], clase) for campo, clase in _LLEVA.items())
    return (
        lleva
        and uno["partes"].keys() >= {"sumas", "papeles"}
        and all(isinstance(una["tipo"], str) for una in uno["diferencias"])
    )


def _sano(dato: dict[str, Any]) -> bool:
    return all(map(_completo, dato["ejercicios"].values()))


CUADRE = DeLaAplicacion("cuadre_final.json", {"version": 1, "ejercicios": {}}, _sano, ajeno=DE_VAREMO)


def del_ejercicio(trabajo: Path, ejercicio: str) -> dict[str, Any] | None:
    """None si todavía no se cuadra."""
    return CUADRE.leer(trabajo)["ejercicios"].get(str(ejercicio))


def para_las_demas(trabajo: Path, ejercicio: str) -> dict[str, Any] | None:
    """Cuándo se cuadró en esta compu, y si el balance cuadró; None si no se halló en el borrador."""
    suyo = del_ejercicio(trabajo, ejercicio)
    if suyo is None:
        return None
    no_cuadro = any(una["tipo"] == "balance" for una in suyo["diferencias"])
    return {"fecha": suyo["fecha"], "balance": False if no_cuadro else suyo["partes"]["sumas"]["balance"]}


def guardar(trabajo: Path, ejercicio: str, dicho: dict[str, Any]) -> None:
    with CUADRE.cambiar(trabajo) as dato:
        if hay_persona():
            # Cuenta como lo dejó la aplicación desde la primera vez.
            dato.setdefault("sello", {"van": 0})
        dato["ejercicios"][str(ejercicio)] = dicho
