"""Recorrer una carpeta, para quien da por ido lo que ahí no halla."""

import os
from collections.abc import Iterator
from pathlib import Path

from cimientos.de_nadie import es_de_nadie
from expediente import Falla


def recorrer_entera(carpeta: str | Path) -> Iterator[tuple[str, list[str], list[str]]]:
    """
    Como `os.walk`, que se salta la que no se deja leer, igual que `glob`: aquí falla, porque no es que esté vacía. La que no está, o se
    va mientras tanto, no lleva nada; y en las del sistema no hay nada de nadie.
    """
    # En la caja de sus comandos al asistente se le cierran algunas a propósito, y desde ahí no cambia nada.
    en_su_caja = "VAREMO_BORRADORES" in os.environ

    def falla(error: OSError) -> None:
        nombre = os.path.basename(error.filename)
        se_fue = isinstance(error, (FileNotFoundError, NotADirectoryError))
        if not (se_fue or en_su_caja or es_de_nadie(nombre)):
            raise Falla(f"La carpeta “{nombre}” no se dejó leer: revisa su permiso y vuelve a intentarlo.") from error

    return os.walk(carpeta, onerror=falla)
