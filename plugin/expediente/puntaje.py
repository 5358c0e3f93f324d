"""Lo que señalan las pólizas del año: cuántas hay, cuántas tienen puntaje alto y dónde se juntan.

    {"version": 1, "ejercicios": {"2026": {"fecha": …, "de": ["Libro diario 2026.xlsx"], "poblacion": 1240, "altas": 9,
                                           "umbral": 40, "pesos": null, "indicios": [{"clave": "4101|corte", …}]}}}

Se vuelve a hacer entero cada vez que se leen. Lo que se iría con otro libro lo pregunta quien los lee.
"""

from pathlib import Path
from typing import Any

from expediente.ajeno import DE_VAREMO
from expediente.registro import Registro


def _sano(dato: dict[str, Any]) -> bool:
    anos = dato.get("ejercicios")
    return isinstance(anos, dict) and all(
        isinstance(uno, dict) and isinstance(uno.get("indicios"), list) for uno in anos.values()
    )


PUNTAJE = Registro("puntaje_polizas.json", {"version": 1, "ejercicios": {}}, _sano, ajeno=DE_VAREMO)


def leer(trabajo: Path, ejercicio: str) -> dict[str, Any] | None:
    return PUNTAJE.leer(trabajo)["ejercicios"].get(ejercicio)


def guardar(trabajo: Path, ejercicio: str, hecho: dict[str, Any]) -> None:
    with PUNTAJE.cambiar(trabajo) as dato:
        dato["ejercicios"][ejercicio] = hecho
