"""Las horas del expediente: siempre UTC y en una sola forma, porque se comparan como texto."""

import re
import time
from typing import Any


def en_texto(segundos: float) -> str:
    """`2026-10-09T18:00:00.000Z`."""
    milesimas = int(segundos * 1000)
    entero = time.strftime("%Y-%m-%dT%H:%M:%S", time.gmtime(milesimas // 1000))
    return f"{entero}.{milesimas % 1000:03d}Z"


def ahora() -> str:
    return en_texto(time.time())


def solo_cifras(momento: object) -> str:
    """De `20261009-170000`, como se llama una corrida, y de `2026-10-09T17:00:00.000Z`: así se comparan."""
    return re.sub(r"\D", "", str(momento or ""))[:14]


def la_que_sigue(fecha: str, milesimas: int = 1) -> str:
    """La milésima que sigue de esa hora, u otra más adelante; de una que no se entiende, la más vieja."""
    from datetime import datetime  # Sólo aquí: las horas las usan todos los programas.

    try:
        return en_texto(datetime.fromisoformat(fecha.replace("Z", "+00:00")).timestamp() + milesimas / 1000 + 0.0005)
    except ValueError:
        return ""


def despues_de(fecha: str, milesimas: int = 1) -> str:
    """La hora de ahora; si el reloj va atrás de esa fecha, la milésima que le sigue, u otra más adelante."""
    return max(ahora(), la_que_sigue(fecha, milesimas))


UN_DIA = 24 * 60
"""En minutos."""


def minutos(inicio: Any, fin: Any) -> float | None:
    """Los que van de una hora a otra; None si alguna no se entiende."""
    from datetime import datetime

    try:
        desde, hasta = (datetime.fromisoformat(una.replace("Z", "+00:00")) for una in (inicio, fin))
    except (AttributeError, ValueError):
        return None
    return round((hasta - desde).total_seconds() / 60, 1)
