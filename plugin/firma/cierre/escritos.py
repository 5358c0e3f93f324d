"""Los documentos del cierre como quedan hoy, con lo que dijeron todas las reglas."""

from datetime import date
from pathlib import Path
from typing import Any

from expediente import Falla
from firma.caso import Caso
from firma.cierre.de_la_calidad import calidad
from firma.cierre.sabido import Sabido
from firma.visor import preguntar


def _documentos(caso: Caso) -> list[dict[str, Any]]:
    return (preguntar(caso)["cierre"].datos or {}).get("documentos") or []


def para_el_legajo(caso: Caso) -> list[dict[str, Any]]:
    """Con lo que se hizo por su calidad, que no es un borrador de nadie: es la constancia."""
    documentos = _documentos(caso)
    suya = calidad(Sabido(caso))
    return [*documentos, suya] if suya else documentos


def escrito(trabajo: Path, ejercicio: str, clave: str) -> str:
    for uno in _documentos(Caso(trabajo, ejercicio, date.today())):
        if uno["clave"] == clave:
            return str(uno["markdown"])
    raise Falla("Todavía no hay papeles con que preparar los documentos del cierre.")
