"""Si una persona todavía revisa la calidad de una auditoría: hasta que se fecha no decide por su equipo."""

from datetime import date
from pathlib import Path
from typing import Any

from expediente import calidad


def la_revisa(trabajo: Path, ejercicio: str, cuenta: dict[str, Any] | None) -> bool:
    """Quien después la firma o trabaja en ella ya no la revisa, y decide como los demás."""
    if not cuenta or calidad.revisor(trabajo, ejercicio) != cuenta.get("id"):
        return False
    # Se carga sólo cuando hace falta.
    from firma.visor import lo_que_dice

    hoy = lo_que_dice(trabajo, ejercicio, date.today(), "calidad").datos
    return hoy is None or (hoy["decision"] is not None and (hoy["abierta"] or not hoy["fechado"]))
