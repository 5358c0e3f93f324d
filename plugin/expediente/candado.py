"""Un candado por auditoría: quien cambia un registro que otros también cambian, lo tiene mientras.

Lo lleva el sistema, no un archivo con un nombre: si matan a quien lo tiene, queda libre al instante.
"""

import errno
import fcntl
import os
import time
from collections.abc import Iterator
from contextlib import AbstractContextManager, contextmanager
from pathlib import Path
from zlib import crc32

from cimientos.temporal import de_la_persona
from expediente import Falla

LIMITE = 15.0
OCUPADA = "Otra parte de Varemo está anotando en esta auditoría: vuelve a intentarlo en un momento."
NO_ESTA = "No encuentro la carpeta de esta auditoría: si la moviste, búscala; si vive en otro disco, conéctalo."

# Lo que contesta un disco que no sabe de candados, como algunos de red y los de Windows vistos desde Linux.
NO_SABE = {errno.ENOTSUP, errno.EOPNOTSUPP, errno.ENOLCK, errno.ENOSYS, errno.EINVAL}


class Ocupado(Falla):
    """Otro lo tiene y no lo soltó a tiempo."""


# Quien ya lo tiene puede pedirlo otra vez dentro de lo mismo.
_mios: set[Path] = set()


def _abrir(ruta: Path, hasta: float, ocupada: str) -> int:
    while True:
        numero = os.open(ruta, os.O_RDWR | os.O_CREAT, 0o666)
        try:
            fcntl.flock(numero, fcntl.LOCK_EX | fcntl.LOCK_NB)
            # Si alguien borró el archivo, este candado ya no lo ve nadie más.
            if os.path.samestat(os.fstat(numero), os.stat(ruta)):
                return numero
        except (BlockingIOError, FileNotFoundError):
            pass
        except BaseException:
            os.close(numero)
            raise
        os.close(numero)
        if time.monotonic() > hasta:
            raise Ocupado(ocupada)
        time.sleep(0.005)


def _en_esta_compu(ruta: Path) -> Path:
    """Todos los que cambian una auditoría corren en la misma compu: ahí también sirve."""
    return de_la_persona() / f"candado-{crc32(os.fsencode(ruta)):08x}"


@contextmanager
def candado_en(ruta: Path, limite: float = LIMITE, ocupada: str = OCUPADA) -> Iterator[None]:
    """Espera su turno a lo más `limite` segundos; si no llega, falla con la frase `ocupada`."""
    if ruta in _mios:
        yield
        return
    ruta.parent.mkdir(parents=True, exist_ok=True)
    hasta = time.monotonic() + limite
    try:
        numero = _abrir(ruta, hasta, ocupada)
    except OSError as error:
        if error.errno not in NO_SABE:
            raise
        numero = _abrir(_en_esta_compu(ruta), hasta, ocupada)
    _mios.add(ruta)
    try:
        yield
    finally:
        _mios.discard(ruta)
        os.close(numero)


def candado(trabajo: Path, limite: float = LIMITE) -> AbstractContextManager[None]:
    """El de la auditoría. Si su carpeta ya no está, no se hace otra en su lugar: parecería una por preparar."""
    suya = Path(os.path.realpath(trabajo))
    if not suya.is_dir():
        raise Falla(NO_ESTA)
    return candado_en(suya / "_control" / ".candado", limite)
