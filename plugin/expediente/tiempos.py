"""Las horas del expediente: siempre UTC y en una sola forma, porque se comparan como texto."""

import time


def en_texto(segundos: float) -> str:
    """`2026-10-09T18:00:00.000Z`."""
    milesimas = int(segundos * 1000)
    entero = time.strftime("%Y-%m-%dT%H:%M:%S", time.gmtime(milesimas // 1000))
    return f"{entero}.{milesimas % 1000:03d}Z"


def ahora() -> str:
    return en_texto(time.time())
