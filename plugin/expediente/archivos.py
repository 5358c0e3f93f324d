"""Escribir sin perder nada, aunque a quien escribe lo maten a la mitad."""

import errno
import json
import os
import stat
import time
from collections.abc import Callable, Iterator
from contextlib import contextmanager, suppress
from contextvars import ContextVar
from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.tiempos import ahora

UNA_HORA = 3600
SIN_LUGAR = (errno.ENOSPC, errno.EDQUOT)
"""Lo que contesta un disco lleno."""
SIN_PERMISO = "No hay permiso para leer lo que ya estaba anotado, o su disco no responde."
CONTROL = "_control"
_ESPERAR = ContextVar("esperar", default=True)
ENSAYO = "VAREMO_ENSAYO"
"""Con él, un programa revisa lo que se le pide como siempre, y no escribe nada."""


def _nadie(_: Path) -> None:
    pass


# A quién se le dice qué se va a leer y qué se acaba de escribir.
al_leer: Callable[[Path], None] = _nadie
al_escribir: Callable[[Path], None] = _nadie


@contextmanager
def sin_esperar_al_disco() -> Iterator[None]:
    """Para lo que se vuelve a armar entero si algo lo corta: asentar cada archivo tarda más que escribirlo."""
    antes = _ESPERAR.set(False)
    try:
        yield
    finally:
        _ESPERAR.reset(antes)


_CARPETA = getattr(os, "O_DIRECTORY", 0)
_NO_LIGA = getattr(os, "O_NOFOLLOW", 0)
_SIN_ESPERAR = getattr(os, "O_NONBLOCK", 0)


@contextmanager
def sin_ligas(casa: Path, relativa: str | Path, crear: bool = False) -> Iterator[int]:
    """
    Esa carpeta de `casa`, si no se llega a ella por una liga. Es su número: aunque alguien cambie después la ruta, lo que
    se haga con él es en ésta.
    """
    partes = Path(relativa).parts
    # Un registro puede traer aquí lo que su asistente quiso: nada sube a la carpeta de otro cliente.
    if ".." in partes or Path(relativa).is_absolute():
        raise Falla("Esa ruta sale de su carpeta: de ahí no se toma ni se deja nada.", por="fuera")
    numero = os.open(casa, os.O_RDONLY | _CARPETA)
    try:
        for parte in partes:
            if crear:
                with suppress(FileExistsError):
                    os.mkdir(parte, dir_fd=numero)
            try:
                sigue = os.open(parte, os.O_RDONLY | _CARPETA | _NO_LIGA, dir_fd=numero)
            except OSError as error:
                if error.errno in (errno.ELOOP, errno.ENOTDIR):
                    frase = f"“{parte}” lleva a otro lugar: de ahí no se toma ni se deja nada."
                    raise Falla(frase, por="fuera") from error
                raise
            os.close(numero)
            numero = sigue
        yield numero
    finally:
        os.close(numero)


@contextmanager
def _su_carpeta(ruta: Path, crear: bool = False, casa: Path | None = None) -> Iterator[int]:
    """
    La carpeta de ese archivo. El asistente escribe en la de su auditoría, y los programas de la aplicación alcanzan lo que
    él no: desde su `casa`, o desde `_control`, ninguna liga lleva a otro lugar.
    """
    partes = ruta.parent.parts
    casa = casa or (Path(*partes[: partes.index(CONTROL)]) if CONTROL in partes else ruta.parent)
    if crear:
        casa.mkdir(parents=True, exist_ok=True)
    if not ruta.is_relative_to(casa):
        raise Falla(f"“{ruta.name}” está en otro lugar: de ahí no se toma ni se deja nada.", por="fuera")
    with sin_ligas(casa, ruta.parent.relative_to(casa), crear) as numero:
        yield numero


def leer(ruta: Path, casa: Path | None = None, ultimos: int | None = None) -> bytes:
    """
    Lo que dice un archivo de la auditoría, o sólo sus `ultimos` bytes; por una liga no se lee nada, y a un tubo no se le
    espera.
    """
    al_leer(ruta)
    with _su_carpeta(ruta, casa=casa) as carpeta:
        try:
            numero = os.open(ruta.name, os.O_RDONLY | _NO_LIGA | _SIN_ESPERAR, dir_fd=carpeta)
        except OSError as error:
            if error.errno == errno.ELOOP:
                raise Falla(f"{ruta.name} es una liga a otro lugar: aquí no se lee.") from error
            raise
    with open(numero, "rb") as archivo:
        if stat.S_ISFIFO(os.fstat(numero).st_mode):
            raise Falla(f"{ruta.name} no es un archivo: aquí no se lee.")
        if ultimos is not None:
            archivo.seek(max(0, os.fstat(numero).st_size - ultimos))
        return archivo.read()


def como_esta(ruta: Path) -> tuple[int, ...] | None:
    """Cómo está un archivo, sin leerlo: si alguien lo cambia es otro. Una liga o un tubo en su lugar es como si no estuviera."""
    with suppress(OSError):
        datos = ruta.lstat()
        if stat.S_ISREG(datos.st_mode):
            return datos.st_ino, datos.st_size, datos.st_mtime_ns, datos.st_ctime_ns
    return None


def _asentar(carpeta: int) -> None:
    """Que el cambio de nombre también sobreviva a un apagón."""
    with suppress(OSError):  # Algunos discos de red no saben; el archivo ya quedó completo.
        os.fsync(carpeta)


def _quitar_sobras(carpeta: int, nombre: str) -> None:
    """Lo que dejó a medias un programa que murió. Uno reciente puede ser de alguien que sigue vivo."""
    with os.scandir(carpeta) as entradas:
        sobras = [uno.name for uno in entradas if uno.name.startswith(f"{nombre}.") and uno.name.endswith(".tmp")]
    for sobra in sobras:
        with suppress(OSError):
            if time.time() - os.stat(sobra, dir_fd=carpeta).st_mtime > UNA_HORA:
                os.unlink(sobra, dir_fd=carpeta)


def escribir(ruta: Path, contenido: bytes | bytearray, asentar: bool = True) -> None:
    """
    Lo escribe entero con otro nombre y hasta entonces lo pone en su lugar: nunca se ve a medias. Sin
    `asentar` no espera al disco: es para lo que se puede volver a saber.
    """
    if ENSAYO in os.environ:
        return
    asentar = asentar and _ESPERAR.get()
    provisional = f"{ruta.name}.{os.getpid()}-{time.monotonic_ns()}.tmp"
    with _su_carpeta(ruta, crear=True) as carpeta:
        _quitar_sobras(carpeta, ruta.name)
        numero = os.open(provisional, os.O_WRONLY | os.O_CREAT | os.O_EXCL, 0o666, dir_fd=carpeta)
        try:
            with open(numero, "wb") as archivo:
                archivo.write(contenido)
                archivo.flush()
                if asentar:
                    os.fsync(archivo.fileno())
            os.replace(provisional, ruta.name, src_dir_fd=carpeta, dst_dir_fd=carpeta)
        except BaseException:
            with suppress(FileNotFoundError):
                os.unlink(provisional, dir_fd=carpeta)
            raise
        if asentar:
            _asentar(carpeta)
    al_escribir(ruta)


def ruta_aparte(trabajo: Path, nombre: str) -> Path:
    """Dónde se aparta lo que no vale de un registro: nada se borra."""
    return Path(trabajo, CONTROL, "dañados", f"{ahora().replace(':', '')} {nombre.replace('/', ' ')}")


def quitar(ruta: Path) -> None:
    with suppress(FileNotFoundError), _su_carpeta(ruta) as carpeta:
        os.unlink(ruta.name, dir_fd=carpeta)


def con_otro_nombre(ruta: Path, otra: Path) -> None:
    """El mismo archivo, que desde ahora también está en `otra`: no se copia nada, y nunca falta en su lugar."""
    provisional = f"{otra.name}.tmp"
    with _su_carpeta(ruta) as de, _su_carpeta(otra, crear=True) as a:
        with suppress(FileNotFoundError):
            os.unlink(provisional, dir_fd=a)
        os.link(ruta.name, provisional, src_dir_fd=de, dst_dir_fd=a, follow_symlinks=False)
        os.replace(provisional, otra.name, src_dir_fd=a, dst_dir_fd=a)


def es_archivo(carpeta: int, nombre: str) -> bool:
    try:
        return stat.S_ISREG(os.stat(nombre, dir_fd=carpeta, follow_symlinks=False).st_mode)
    except FileNotFoundError:
        return False


def copiar_entre(
    de: int, a: int, nombre: str, queda: str | None = None, revisar: Callable[[str], None] | None = None
) -> None:
    """Entero o no está; con su fecha. De una liga no se copia nada. `revisar` lo ve ya copiado, antes de que tome su nombre."""
    from shutil import copyfileobj

    queda = queda or nombre
    provisional = f"{queda}.{os.getpid()}-{time.monotonic_ns()}.tmp"
    nuevo = os.O_WRONLY | os.O_CREAT | os.O_EXCL
    try:
        with (
            os.fdopen(os.open(nombre, os.O_RDONLY | _NO_LIGA, dir_fd=de), "rb") as origen,
            os.fdopen(os.open(provisional, nuevo, 0o666, dir_fd=a), "wb") as copia,
        ):
            copyfileobj(origen, copia)
            datos = os.fstat(origen.fileno())
        os.utime(provisional, ns=(datos.st_atime_ns, datos.st_mtime_ns), dir_fd=a)
        if revisar:
            revisar(provisional)
        os.replace(provisional, queda, src_dir_fd=a, dst_dir_fd=a)
    except BaseException:
        # Si no cupo, lo copiado a medias no le quita su lugar al siguiente intento.
        with suppress(FileNotFoundError):
            os.unlink(provisional, dir_fd=a)
        raise


def escribir_si_cambio(ruta: Path, contenido: bytes) -> None:
    """Para lo que alguien más sincroniza: escrito otra vez igual, viajaría otra vez a todos."""
    try:
        if leer(ruta) == contenido:
            return
    except OSError:
        pass
    escribir(ruta, contenido)


def en_json(dato: Any, indent: int | None = 1) -> bytes:
    """La aplicación no lee un registro con «Infinity» o «NaN»: el que los traiga no se escribe."""
    try:
        return json.dumps(dato, ensure_ascii=False, indent=indent, allow_nan=False).encode()
    except UnicodeEncodeError:
        # El nombre de un archivo que viene de otro sistema, o un emoji cortado a la mitad: en clave, y se lee igual.
        return json.dumps(dato, indent=indent, allow_nan=False).encode()


def escribir_json(ruta: Path, dato: Any) -> None:
    escribir(ruta, en_json(dato))


def leer_json(ruta: Path) -> Any:
    """El contenido del archivo, o None si no existe. Uno dañado es una falla: no se da por vacío."""
    try:
        return json.loads(leer(ruta))
    except FileNotFoundError:
        return None
    except (OSError, ValueError) as error:
        raise Falla(f"No se pudo leer {ruta.name}: está dañado o no hay permiso.") from error


def leer_si_sirve(ruta: Path, vacio: Any = None) -> Any:
    """
    Como `leer_json`, para lo que se puede volver a saber: uno dañado, o de otra clase que `vacio`, es como si no estuviera, y se
    contesta `vacio`. El que sólo no se deja leer ahora sigue siendo una falla, porque lo que alguien escribiera encima lo borraría.
    """
    try:
        dicho = leer_json(ruta)
    except Falla as falla:
        if not isinstance(falla.__cause__, ValueError):
            raise
        return vacio
    return dicho if vacio is None or isinstance(dicho, type(vacio)) else vacio


def agregar_renglones(ruta: Path, dichos: list[str] | list[bytes]) -> None:
    """De un solo paso. Si el último que había quedó a medias, no se les pega."""
    if not dichos or ENSAYO in os.environ:
        return
    renglones = b"".join((dicho if isinstance(dicho, bytes) else dicho.encode()) + b"\n" for dicho in dichos)
    # Por una liga escribiría fuera de la auditoría.
    with _su_carpeta(ruta, crear=True) as carpeta:
        numero = os.open(ruta.name, os.O_RDWR | os.O_APPEND | os.O_CREAT | _NO_LIGA, 0o666, dir_fd=carpeta)
    try:
        largo = os.fstat(numero).st_size
        if largo and os.pread(numero, 1, largo - 1) != b"\n":
            renglones = b"\n" + renglones
        if os.write(numero, renglones) != len(renglones):
            raise Falla("No cupo en el disco: libera espacio y vuelve a intentarlo.")
        if _ESPERAR.get():
            os.fsync(numero)
    finally:
        os.close(numero)
    al_escribir(ruta)


def agregar(ruta: Path, *datos: dict[str, Any]) -> None:
    agregar_renglones(ruta, [en_json(dato, indent=None) for dato in datos])


def renglones(ruta: Path) -> Iterator[dict[str, Any]]:
    """Los renglones que se entienden, en su orden. Uno a medias se salta."""
    try:
        texto = leer(ruta)
    except FileNotFoundError:
        return
    except OSError as error:
        raise Falla(SIN_PERMISO) from error
    for renglon in texto.split(b"\n"):
        try:
            dato = json.loads(renglon)
        except ValueError:
            continue
        if isinstance(dato, dict):
            yield dato
