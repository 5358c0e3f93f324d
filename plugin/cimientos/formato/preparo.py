"""Quién preparó un papel, con el día en que quedó. Corregirlo también es prepararlo: se firma otra vez."""

import re
from collections.abc import Mapping

from cimientos.formato.libro import con_iniciales

QUIEN = "Asistente de Varemo"
_SUYA = re.compile(rf"({re.escape(con_iniciales(QUIEN))}), \d\d/\d\d/\d{{4}}")


def firma(dia: str) -> str:
    return f"{con_iniciales(QUIEN)}, {dia}"


def es_suya(dicho: object) -> bool:
    """La que puso Varemo: lo que ahí escribió alguien más se queda."""
    return isinstance(dicho, str) and bool(_SUYA.fullmatch(dicho))


def solo_su_dia(cambio: Mapping[str, str]) -> bool:
    """Entre dos versiones de un papel, que se firmó otro día no es un cambio de nadie."""
    antes, ahora = cambio["antes"], cambio["ahora"]
    return bool(_SUYA.search(antes)) and _SUYA.sub(r"\1", antes) == _SUYA.sub(r"\1", ahora)
