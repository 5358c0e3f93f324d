"""Cómo va una copia, para quien sólo la lee: mientras no esté entera, que algo no esté en ella no es que falte."""

from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.archivos import leer_si_sirve

SIN_SABER = "No se pudo saber si ya terminó de copiarse la carpeta del cliente o la del equipo: vuelve a intentarlo en un momento."


def como_va(copia: Path) -> dict[str, Any]:
    """`en_curso`, cuándo `termino` la última que acabó bien y el `error` de la última; vacío si no se sabe."""
    try:
        suya = leer_si_sirve(copia / "_control" / "estado.json", {}).get("copia")
    except Falla as falla:
        # Cambia a cada rato mientras se copia: si ahora no se deja leer, no se sabe que ya esté entera.
        raise Falla(SIN_SABER) from falla
    return suya if isinstance(suya, dict) else {}
