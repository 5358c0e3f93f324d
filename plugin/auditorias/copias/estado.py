"""Cómo va una copia, para quien sólo la lee: mientras no esté entera, que algo no esté en ella no es que falte."""

from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.archivos import leer_json


def como_va(copia: Path) -> dict[str, Any]:
    """`en_curso`, cuándo `termino` la última que acabó bien y el `error` de la última; vacío si no se sabe."""
    try:
        return (leer_json(copia / "_control" / "estado.json") or {}).get("copia") or {}
    except (Falla, AttributeError):
        return {}
