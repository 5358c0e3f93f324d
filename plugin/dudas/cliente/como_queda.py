"""El correo de la semana con lo que alguien acaba de anotar: el panel tarda en volver a leerlo, y mientras se copiaría el de antes."""

from datetime import date
from pathlib import Path
from typing import Any

from dudas.cliente.correo import correo
from equipo.entre_compus.papeles import las_demas
from expediente import Falla


def como_queda(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    """Lo anotado ya quedó: si no se puede armar, eso no es que haya fallado."""
    try:
        return {"correo": correo(trabajo, ejercicio, date.today(), las_demas(trabajo, ejercicio))}
    except (Falla, OSError):
        return {}
