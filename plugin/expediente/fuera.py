"""Un año que alguien quita de la lista de su compu, porque otro equipo lleva el mismo cliente. Ninguno de sus archivos se toca."""

import os
from pathlib import Path
from typing import Any

from expediente import alta


def quitar(trabajo: Path, ejercicio: str, trabaja: bool) -> dict[str, Any]:
    """Con papeles en la fila, o mientras su asistente `trabaja`, contesta que está ocupada. Si es el único, que se quite entera."""
    from fila.turnos import entradas

    with entradas.acomodar():
        casa = os.path.realpath(trabajo)
        en_fila = any(
            os.path.realpath(una["trabajo"]) == casa and una["ejercicio"] == ejercicio for una in entradas.todas()
        )
        if trabaja or en_fila:
            return {"ocupada": True}
        with alta.cambiar(trabajo) as suya:
            if [*suya["ejercicios"]] == [ejercicio]:
                return {"entera": True}
            if suyo := suya["ejercicios"].pop(ejercicio, None):
                suya.setdefault("fuera", {})[ejercicio] = suyo
    return {"entera": False}
