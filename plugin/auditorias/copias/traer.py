"""Trae un archivo: tiene un nombre provisional hasta que está entero, y sólo entonces ocupa su lugar."""

import errno
import os
import stat
import time
from collections.abc import Callable
from threading import get_ident

from auditorias.copias.arbol import ficha
from expediente.archivos import SIN_LUGAR

PEDAZO = 8 << 20
# Uno grande se asienta en el disco cada tanto: si se corta, de lo asentado para atrás ya no se repite.
TRAMO = 64 << 20
INTENTOS = 4
# Uno que cambió hace menos que esto quizá todavía se está escribiendo.
RECIEN = 100_000_000
# Dos cambios en menos que esto pueden tener la misma fecha.
UN_TIC = 20_000_000

LEER = os.O_RDONLY | os.O_CLOEXEC | os.O_NOFOLLOW | os.O_NONBLOCK
SEGUIR = os.O_WRONLY | os.O_CREAT | os.O_CLOEXEC
ESCRIBIR = SEGUIR | os.O_TRUNC

# Lo que contesta un disco que no acepta ese nombre, o que no guarda archivos tan grandes.
NO_LO_ACEPTA = {errno.ENAMETOOLONG, errno.EINVAL, errno.EILSEQ, errno.EFBIG}


SIN_PASAR_POR_AQUI = hasattr(os, "copy_file_range")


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
    if SIN_PASAR_POR_AQUI:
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


def _nombre_fijo(origen: str, datos: os.stat_result) -> str:
    """El mismo para la misma versión de ese archivo."""
    from hashlib import sha1  # Tarda en abrir, y casi ninguna copia trae uno así.

    return sha1(os.fsencode(f"{origen}\n{ficha(datos)}")).hexdigest()


def _abrir(origen: str) -> tuple[int, os.stat_result]:
    # Si en su lugar pusieron una liga o algo que no es un archivo, no se sigue ni se espera.
    entrada = os.open(origen, LEER)
    datos = os.fstat(entrada)
    if not stat.S_ISREG(datos.st_mode):
        os.close(entrada)
        raise SigueCambiando()
    return entrada, datos


def _crear(provisional: str, como: int = ESCRIBIR) -> int:
    try:
        return os.open(provisional, como, 0o666)
    except OSError as error:
        raise al_disco(error) from error


def _nadie(_leidos: int) -> None:
    """De uno chico no se dice cuánto va."""


def _copiar(entrada: int, salida: int, bytes_: int, leidos: Callable[[int], None]) -> None:
    van = 0
    if bytes_ > TRAMO and (van := _donde_iba(salida)):
        os.lseek(entrada, van, os.SEEK_SET)
        os.lseek(salida, van, os.SEEK_SET)
    while van < bytes_:
        pasados = _pasar(entrada, salida, min(PEDAZO, bytes_ - van, TRAMO - van % TRAMO))
        if not pasados:
            raise SigueCambiando()
        van += pasados
        if van < bytes_:
            leidos(van)
            if van % TRAMO == 0:
                os.fsync(salida)


def _entero(entrada: int, datos: os.stat_result, salida: int, leidos: Callable[[int], None]) -> None:
    """Al acabar tiene la fecha del original, y sólo entonces."""
    _copiar(entrada, salida, datos.st_size, leidos)
    # A quien lo está escribiendo, la compu lo puede detener un rato a la mitad.
    edad = time.time_ns() - datos.st_mtime_ns
    if 0 <= edad < RECIEN:
        time.sleep((RECIEN - edad) / 1e9)
    despues = os.fstat(entrada)
    if despues.st_mtime_ns != datos.st_mtime_ns or despues.st_size != datos.st_size:
        raise SigueCambiando()
    # Lo que se acaba de escribir puede cambiar otra vez sin que se note en su fecha: con una
    # distinta, la siguiente copia lo vuelve a traer.
    fecha = datos.st_mtime_ns - (1000 if edad < UN_TIC else 0)
    os.utime(salida, ns=(fecha, fecha))


def escribir_en(provisional: str, origen: str, bytes_: int, fecha: int) -> None:
    """Uno chico, si sigue como se vio al recorrer. Si falla, lo que dejó ahí no está entero."""
    entrada = os.open(origen, LEER)
    try:
        salida = _crear(provisional)
        try:
            _copiar(entrada, salida, bytes_, _nadie)
            datos = os.fstat(entrada)
            cuando = datos.st_mtime_ns
            if datos.st_size != bytes_ or cuando // 100 != fecha or time.time_ns() - cuando < RECIEN:
                raise SigueCambiando()
            os.utime(salida, ns=(cuando, cuando))
        finally:
            os.close(salida)
    finally:
        os.close(entrada)


def _una_vez(origen: str, destino: str, llegando: str, leidos: Callable[[int], None]) -> None:
    entrada, datos = _abrir(origen)
    try:
        # El provisional de uno grande es siempre el mismo: así sigue donde iba.
        grande = datos.st_size > TRAMO
        provisional = f"{llegando}/{_nombre_fijo(origen, datos) if grande else get_ident()}"
        salida = _crear(provisional, SEGUIR if grande else ESCRIBIR)
        try:
            _entero(entrada, datos, salida, leidos)
        except SigueCambiando:
            os.unlink(provisional)
            raise
        finally:
            os.close(salida)
    finally:
        os.close(entrada)
    try:
        os.rename(provisional, destino)
    except OSError as error:
        os.unlink(provisional)
        raise al_disco(error) from error


def traer(origen: str, destino: str, llegando: str, leidos: Callable[[int], None]) -> None:
    """Si cambió mientras se copiaba, lo vuelve a traer."""
    for intento in range(INTENTOS):
        try:
            return _una_vez(origen, destino, llegando, leidos)
        except SigueCambiando:
            time.sleep(0.1 * 3**intento)
    raise SigueCambiando()
