"""Donde se pone lo nuevo de un respaldo, sin llenar el disco."""

import errno
import os
from collections.abc import Callable
from contextlib import suppress
from pathlib import Path

from expediente.archivos import escribir

LIBRE = 200 * 2**20
"""Lo que siempre se le deja al disco: lleno, la persona no podría ni guardar su Excel."""


def exigir_lugar(carpeta: Path, mide: int) -> None:
    """Falla con OSError si no cabe y sobra lo de la persona."""
    disco = os.statvfs(carpeta)
    if disco.f_bavail * disco.f_frsize - mide < min(LIBRE, disco.f_blocks * disco.f_frsize // 20):
        raise OSError(errno.ENOSPC, os.strerror(errno.ENOSPC))


class NoSeGuardo(Exception):
    """El lugar del respaldo no lo dejó. No es lo mismo que no poder leer la auditoría."""

    def __init__(self, codigo: int | None) -> None:
        super().__init__(codigo)
        self.codigo = errno.errorcode.get(codigo or 0, "ERROR")


class Salida:
    def __init__(self, carpeta: Path, va: Callable[[], None]) -> None:
        self.carpeta, self._va = carpeta, va
        self.puestas: list[str] = []

    def poner(self, relativa: str, dicho: bytes | bytearray) -> None:
        try:
            self.carpeta.mkdir(parents=True, exist_ok=True)
            exigir_lugar(self.carpeta, len(dicho))
            escribir(self.carpeta / relativa, dicho)
        except OSError as error:
            raise NoSeGuardo(error.errno) from error
        self.puestas.append(relativa)
        self._va()

    def quitar_lo_puesto(self, de: str = "") -> None:
        for relativa in self.puestas:
            with suppress(OSError):
                if not relativa.startswith(de):
                    continue
                (self.carpeta / relativa).unlink()
