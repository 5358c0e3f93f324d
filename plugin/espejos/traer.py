"""Trae un archivo: tiene un nombre provisional hasta que está entero, y sólo entonces ocupa su lugar."""

import errno
import os
import time
from collections.abc import Callable
from hashlib import sha1

from espejos.arbol import Ficha, es_archivo, ficha

PEDAZO = 8 << 20
# Uno grande se asienta en el disco cada tanto: si se corta, de lo asentado para atrás ya no se repite.
TRAMO = 64 << 20
INTENTOS = 4

SIN_LUGAR = {errno.ENOSPC, errno.EDQUOT}
# Lo que contesta un disco que no acepta ese nombre, o que no guarda archivos tan grandes.
NO_LO_ACEPTA = {errno.ENAMETOOLONG, errno.EINVAL, errno.EILSEQ, errno.EFBIG}


class NoCabe(Exception):
    """El disco de las copias se llenó."""


class NoSeAcepta(Exception):
    """El disco de las copias no guarda un archivo así."""


class SigueCambiando(Exception):
    """Alguien lo está escribiendo: lo copiado no sería ninguna de sus versiones."""


def al_disco(error: OSError) -> Exception:
    if error.errno in SIN_LUGAR:
        return NoCabe()
    return NoSeAcepta() if error.errno in NO_LO_ACEPTA else error


def _leer_y_escribir(entrada: int, salida: int, cuanto: int) -> int:
    pedazo = os.read(entrada, min(cuanto, 1 << 20))
    resto = memoryview(pedazo)
    try:
        while resto:
            resto = resto[os.write(salida, resto) :]
    except OSError as error:
        raise al_disco(error) from error
    return len(pedazo)


def _pasar(entrada: int, salida: int, cuanto: int) -> int:
    """Sin que los datos pasen por aquí, donde el sistema sabe hacerlo."""
    if hasattr(os, "copy_file_range"):
        try:
            if pasados := os.copy_file_range(entrada, salida, cuanto):
                return pasados
        except OSError as error:
            if error.errno in SIN_LUGAR:
                raise NoCabe() from error
    return _leer_y_escribir(entrada, salida, cuanto)


def _donde_iba(salida: int) -> int:
    """Hasta el último tramo que con seguridad llegó al disco, aunque se haya ido la luz."""
    return max(0, os.fstat(salida).st_size - 1) // TRAMO * TRAMO


def _copiar(entrada: int, provisional: str, bytes_: int, leidos: Callable[[int], None]) -> int:
    try:
        salida = os.open(provisional, os.O_WRONLY | os.O_CREAT | os.O_CLOEXEC, 0o666)
    except OSError as error:
        raise al_disco(error) from error
    van = 0
    if bytes_ > TRAMO and (van := _donde_iba(salida)):
        os.lseek(entrada, van, os.SEEK_SET)
        os.lseek(salida, van, os.SEEK_SET)
    try:
        while van < bytes_:
            pasados = _pasar(entrada, salida, min(PEDAZO, bytes_ - van, TRAMO - van % TRAMO))
            if not pasados:
                raise SigueCambiando()
            van += pasados
            leidos(van)
            if van % TRAMO == 0:
                os.fsync(salida)
    except BaseException:
        os.close(salida)
        raise
    return salida


def _una_vez(origen: str, destino: str, llegando: str, leidos: Callable[[int], None]) -> Ficha:
    # Si en su lugar pusieron una liga o algo que no es un archivo, no se sigue ni se espera.
    entrada = os.open(origen, os.O_RDONLY | os.O_CLOEXEC | os.O_NOFOLLOW | os.O_NONBLOCK)
    try:
        datos = os.fstat(entrada)
        if not es_archivo(datos):
            raise SigueCambiando()
        antes = ficha(datos)
        # Otra versión del mismo archivo no sigue con lo que quedó de ésta.
        provisional = os.path.join(
            llegando, sha1(os.fsencode(f"{destino}\n{antes}")).hexdigest()
        )
        salida = _copiar(entrada, provisional, antes[0], leidos)
        try:
            if ficha(os.fstat(entrada)) != antes:
                os.unlink(provisional)
                raise SigueCambiando()
            # Lo que se acaba de escribir puede cambiar otra vez sin que se note en su fecha: con una
            # distinta, la siguiente copia lo vuelve a traer.
            recien = time.time_ns() - datos.st_mtime_ns < 20_000_000
            fecha = datos.st_mtime_ns - (1000 if recien else 0)
            os.utime(salida, ns=(fecha, fecha))
        finally:
            os.close(salida)
    finally:
        os.close(entrada)
    try:
        os.replace(provisional, destino)
    except OSError as error:
        os.unlink(provisional)
        raise al_disco(error) from error
    return antes


def traer(origen: str, destino: str, llegando: str, leidos: Callable[[int], None]) -> Ficha:
    """Contesta cómo era lo que copió. Si cambió mientras tanto, lo vuelve a traer."""
    for intento in range(INTENTOS):
        try:
            return _una_vez(origen, destino, llegando, leidos)
        except SigueCambiando:
            time.sleep(0.1 * 3**intento)
    raise SigueCambiando()
