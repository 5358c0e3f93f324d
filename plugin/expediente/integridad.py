"""Lo que se vio en las copias de las carpetas. Cada archivo se abre una vez, mientras no cambie.

    {"ejercicios": {"2026": {"con": [1, …], "falta_carta": true,
                             "archivos": {"cliente": {"Bancos/Enero.pdf": [9300, 1760000000, {"contrasena": true}]}}}}}
"""

from pathlib import Path
from typing import Any

from expediente.ajeno import DE_VAREMO
from expediente.registro import Registro

VISTO = Registro(
    "integridad.json", {"ejercicios": {}}, lambda dato: isinstance(dato.get("ejercicios"), dict), ajeno=DE_VAREMO
)


def leer(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    return {"archivos": {}, **(VISTO.leer(trabajo)["ejercicios"].get(ejercicio) or {})}


def anotar(trabajo: Path, ejercicio: str, visto: dict[str, Any]) -> None:
    with VISTO.cambiar(trabajo) as dato:
        dato["ejercicios"][ejercicio] = visto
