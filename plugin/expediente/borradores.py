"""La última comparación entre dos borradores de los estados financieros, de sus cifras y de sus notas.

{"version": 1, "ejercicios": {"2026": {"cifras": {"fecha": …, "antes": "Borrador 1.xlsx", "ahora": "Borrador 2.xlsx",
    "comparativo": […], "cambian": […], "entran": […], "salen": […], "sin_leer": […], "borrador": {…}}, "notas": {…}}}}

`borrador` es lo que dice el nuevo, en pesos: con eso se compara a la empresa con su giro.
"""

from pathlib import Path
from typing import Any

from expediente.ajeno import DE_VAREMO
from expediente.registro import Registro
from expediente.tiempos import ahora

CLASES = ("cifras", "notas")


def _sano(dato: dict[str, Any]) -> bool:
    anos = dato.get("ejercicios")
    return isinstance(anos, dict) and all(
        isinstance(suyas, dict) and all(isinstance(una, dict) for una in suyas.values()) for suyas in anos.values()
    )


BORRADORES = Registro("borradores.json", {"version": 1, "ejercicios": {}}, _sano, ajeno=DE_VAREMO)


def del_ejercicio(trabajo: Path, ejercicio: str) -> dict[str, dict[str, Any]]:
    """Una de cada clase, si la hay."""
    return BORRADORES.leer(trabajo)["ejercicios"].get(ejercicio, {})


def guardar(trabajo: Path, ejercicio: str, dicho: dict[str, Any], fecha: str | None = None) -> None:
    with BORRADORES.cambiar(trabajo) as dato:
        dato["ejercicios"].setdefault(ejercicio, {})[dicho["tipo"]] = {**dicho, "fecha": fecha or ahora()}
