"""Qué se respalda de una carpeta de trabajo, y cómo se lee sin seguir ninguna liga."""

import marshal
import os
import stat
from collections.abc import Callable, Iterator
from contextlib import ExitStack, contextmanager
from hashlib import sha256
from pathlib import Path
from typing import Any, BinaryIO, NamedTuple

from cimientos.de_nadie import es_de_nadie
from expediente.archivos import sin_ligas

TEMPORALES = (".tmp", ".parcial", ".pyc", ".candado")
PLANTILLAS = "_PLANTILLAS PREDETERMINADAS"
"""Las que nadie tocó se vuelven a poner solas."""

Ficha = tuple[int, int, int]
"""Su medida, su fecha y cuándo cambió algo suyo, que nadie le puede poner."""


class Carpeta(NamedTuple):
    dentro: str
    carpetas: list[str]
    archivos: dict[str, Ficha]
    legible: bool


class Recorrido(NamedTuple):
    """Las carpetas se nombran desde la raíz, sin diagonal al final; la raíz no va."""

    carpetas: list[str]
    archivos: dict[str, Ficha]
    # Carpetas que no se dejaron leer: de ellas no se sabe qué hay.
    ilegibles: list[str]
    retrato: str


def ficha(datos: os.stat_result) -> Ficha:
    return datos.st_size, datos.st_mtime_ns, datos.st_ctime_ns


def _una(trabajo: str, dentro: str) -> Carpeta:
    """Falla con OSError sólo por la raíz. Una que se fue mientras tanto queda vacía."""
    una = Carpeta(dentro, [], {}, True)
    try:
        with os.scandir(os.path.join(trabajo, dentro)) as entradas:
            for entrada in entradas:
                nombre = entrada.name
                if entrada.is_file(follow_symlinks=False):
                    if nombre.endswith(TEMPORALES) or es_de_nadie(nombre):
                        continue
                    try:
                        datos = entrada.stat(follow_symlinks=False)
                    except FileNotFoundError:
                        continue  # Uno que se fue mientras tanto no se lleva a los que le siguen.
                    una.archivos[nombre] = (datos.st_size, datos.st_mtime_ns, datos.st_ctime_ns)
                elif entrada.is_dir(follow_symlinks=False) and nombre != "__pycache__":
                    una.carpetas.append(nombre)
    except OSError as error:
        if not dentro:
            raise
        return una._replace(legible=isinstance(error, FileNotFoundError))
    return una


def _todas(trabajo: str, va: Callable[[], None]) -> Iterator[Carpeta]:
    pendientes = [""]
    while pendientes:
        va()
        una = _una(trabajo, pendientes.pop())
        pendientes += [f"{una.dentro}{nombre}/" for nombre in una.carpetas]
        yield una


def _retratar(retrato: Any, una: Carpeta) -> None:
    retrato.update(marshal.dumps(tuple(una), 2))


def retratar(trabajo: str, va: Callable[[], None]) -> str:
    """Si algo cambió, es otro. No guarda nada de lo que ve: en miles de archivos, eso es lo que tarda."""
    retrato = sha256()
    for una in _todas(trabajo, va):
        _retratar(retrato, una)
    return retrato.hexdigest()


def recorrer(trabajo: str, va: Callable[[], None]) -> Recorrido:
    retrato = sha256()
    carpetas: list[str] = []
    archivos: dict[str, Ficha] = {}
    ilegibles: list[str] = []
    for una in _todas(trabajo, va):
        _retratar(retrato, una)
        carpetas += [una.dentro + nombre for nombre in una.carpetas]
        archivos |= {una.dentro + nombre: suya for nombre, suya in una.archivos.items()}
        if not una.legible:
            ilegibles.append(una.dentro)
    if PLANTILLAS in carpetas:
        from fuentes.plantillas.puestas import sin_tocar

        for ruta in sin_tocar(Path(trabajo)):
            archivos.pop(f"{PLANTILLAS}/{ruta}", None)
    return Recorrido(carpetas, archivos, ilegibles, retrato.hexdigest())


class Lector:
    """Abre archivos de la auditoría. Los de la misma carpeta, de corrido, casi no cuestan."""

    def __init__(self, trabajo: str) -> None:
        self._trabajo, self._abierta = Path(os.path.realpath(trabajo)), ExitStack()
        self._dentro: str | None = None
        self._numero = -1

    def __enter__(self) -> "Lector":
        return self

    def __exit__(self, *_: object) -> None:
        self._abierta.close()

    @contextmanager
    def abrir(self, ruta: str) -> Iterator[BinaryIO]:
        dentro, _, nombre = ruta.rpartition("/")
        if dentro != self._dentro:
            self._abierta.close()
            self._dentro = None
            self._numero = self._abierta.enter_context(sin_ligas(self._trabajo, dentro))
            self._dentro = dentro
        numero = os.open(nombre, os.O_RDONLY | os.O_NOFOLLOW | os.O_NONBLOCK, dir_fd=self._numero)
        with open(numero, "rb", buffering=0) as archivo:
            if not stat.S_ISREG(os.fstat(numero).st_mode):
                raise FileNotFoundError(ruta)
            yield archivo
