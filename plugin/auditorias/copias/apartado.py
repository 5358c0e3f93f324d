"""Lo que se aparta de las copias sin borrarlo: un papel puede citarlo, y entonces dice que ya no está en su lugar.

    cliente/_control/retirados/2026-12-24T161500.000Z/Bancos/Estado de cuenta.pdf
"""

import os
from collections.abc import Iterable, Iterator
from contextlib import suppress
from pathlib import Path

from expediente.dias import dia, larga
from expediente.tiempos import ahora


def esta_vez() -> str:
    """Cómo se llama lo que se aparta ahora."""
    return ahora().replace(":", "")


def apartar(de: str | Path, retirados: str | Path, cuales: Iterable[str], vez: str | None = None) -> None:
    """De esa carpeta, esos archivos o carpetas enteras."""
    aparte = os.path.join(retirados, vez or esta_vez())
    for cual in cuales:
        lugar = os.path.join(aparte, cual)
        os.makedirs(os.path.dirname(lugar), exist_ok=True)
        os.replace(os.path.join(de, cual), lugar)


def conservar(de: str | Path, retirados: str | Path, cuales: Iterable[str], vez: str) -> None:
    """Cómo está hoy cada archivo, que otra versión va a reemplazar."""
    for cual in cuales:
        lugar, suyo = os.path.join(retirados, vez, cual), os.path.join(de, cual)
        # En un disco lleno tampoco llega la otra: sigue donde está.
        with suppress(OSError):
            os.makedirs(os.path.dirname(lugar), exist_ok=True)
            try:
                os.link(suyo, lugar)
            except OSError:
                # Donde el disco no sabe darle dos nombres, se copia. El panel lee este módulo a cada rato, y esto tarda en cargarse.
                import shutil

                shutil.copy2(suyo, lugar)


def apartados(retirados: str | Path) -> Iterator[tuple[str, str]]:
    """Cada archivo y cuándo se apartó («el 24 de diciembre de 2026»), primero lo último."""
    try:
        veces = sorted(os.listdir(retirados), reverse=True)
    except OSError:
        return
    for vez in veces:
        suyo = dia(vez)
        cuando = f"el {larga(suyo)}" if suyo else "hace tiempo"
        for carpeta, carpetas, archivos in os.walk(os.path.join(retirados, vez)):
            carpetas.sort()
            for archivo in sorted(archivos):
                yield os.path.join(carpeta, archivo), cuando
