"""La carpeta de una persona en `/tmp`, donde en Linux y en una Mac escribe cualquiera. Ahí se encuentran sus programas.

La aplicación la halla igual: `app/cimientos/nucleo/principal/propia.ts`.
"""

import os
import stat
from contextlib import suppress
from pathlib import Path

from expediente import Falla

CUANTAS = 50


def _es_suya(ruta: Path) -> bool:
    """Ni de otra cuenta ni una liga; y nadie más la abre."""
    try:
        datos = ruta.lstat()
    except FileNotFoundError:
        return False
    if not stat.S_ISDIR(datos.st_mode) or datos.st_uid != os.getuid():
        return False
    if datos.st_mode & 0o077:
        ruta.chmod(0o700)
    return True


def de_la_persona(casa: Path = Path("/tmp")) -> Path:
    """Si otra cuenta de la compu se quedó con su nombre, es la que sigue: todos sus programas llegan a la misma."""
    suyo = casa / f"varemo-{os.getuid()}"
    posibles = [suyo, *(Path(f"{suyo}-{n}") for n in range(1, CUANTAS))]
    for una in posibles:
        if _es_suya(una):
            return una
    for una in posibles:
        with suppress(FileExistsError):
            una.mkdir(mode=0o700)
        if _es_suya(una):
            return una
    raise Falla("Otra cuenta de esta compu no deja hacer la carpeta temporal de Varemo.")
