"""Los documentos del cierre como quedan hoy, con lo que dijeron todas las reglas."""

from datetime import date
from pathlib import Path
from typing import Any

from dudas.cliente.palabras import con_mayuscula
from expediente import Falla
from firma.caso import Caso
from firma.cierre.de_la_calidad import calidad
from firma.cierre.sabido import Sabido
from firma.visor import preguntar


def _documentos(caso: Caso) -> list[dict[str, Any]]:
    return preguntar(caso)["cierre"].lo_que_se_ve().get("documentos") or []


MATRIZ = "Matriz de riesgos"


def para_el_legajo(caso: Caso) -> list[dict[str, Any]]:
    """Con la matriz de riesgos y lo que se hizo por su calidad, que no son borradores de nadie: son la constancia."""
    documentos, sabido = _documentos(caso), Sabido(caso)
    # Lo que no se pudo leer saldría como si nadie lo hubiera hecho, y ya sellado no se corrige.
    if sin_leer := next((dicho for dicho in caso.dichos.values() if dicho.sin_revisar), None):
        raise Falla(f"{con_mayuscula(sin_leer.impide[0])}.")
    riesgos = (sabido.de("evidencia").get("riesgos") or {}).get("markdown")
    matriz = [{"titulo": MATRIZ, "markdown": riesgos}] if documentos and riesgos else []
    suya = calidad(sabido)
    return [*documentos, *matriz, *([suya] if suya else [])]


def escrito(trabajo: Path, ejercicio: str, clave: str) -> str:
    for uno in _documentos(Caso(trabajo, ejercicio, date.today())):
        if uno["clave"] == clave:
            return str(uno["markdown"])
    raise Falla("Todavía no hay papeles con que preparar los documentos del cierre.")
