"""Leer lo que llega de fuera: un XML que no trae nada de otro lado, y un archivo comprimido que no estalla."""

import io
import xml.etree.ElementTree as ET
import zipfile
import zlib
from collections.abc import Iterator
from contextlib import contextmanager
from pathlib import Path

from expediente import Falla

# Un paquete del SAT trae a lo más un millón de renglones en un solo archivo.
ARCHIVOS, ABIERTO = 50, 700 * 2**20
FACTURA = 20 * 2**20


class _SinTipo(ET.TreeBuilder):
    """Las entidades, las de fuera y las que se multiplican, sólo se declaran en el tipo de documento."""

    def doctype(self, *_: object) -> None:
        raise ValueError("trae tipo de documento")


def leer_xml(dicho: bytes) -> ET.Element | None:
    """Su raíz, o None si no es un XML que se pueda leer sin riesgo."""
    try:
        return ET.fromstring(dicho, ET.XMLParser(target=_SinTipo()))
    except (ET.ParseError, ValueError, LookupError):
        return None


def llamado(elemento: ET.Element, nombre: str) -> ET.Element | None:
    """El primero con ese nombre, sea cual sea su espacio de nombres."""
    return next((uno for uno in elemento.iter() if uno.tag.rpartition("}")[2] == nombre), None)


@contextmanager
def _abierto(dicho: bytes, termina: str) -> Iterator[tuple[zipfile.ZipFile, list[zipfile.ZipInfo]]]:
    """Sus archivos que terminan así. Sus nombres no se usan para nada más."""
    try:
        with zipfile.ZipFile(io.BytesIO(dicho)) as paquete:
            dentro = paquete.infolist()
            if len(dentro) > ARCHIVOS or sum(uno.file_size for uno in dentro) > ABIERTO:
                raise Falla("El SAT mandó un paquete mucho más grande de lo que entrega: no se abrió.")
            yield paquete, [uno for uno in dentro if uno.filename.lower().endswith(termina)]
    except (zipfile.BadZipFile, zlib.error, NotImplementedError, RuntimeError, EOFError) as error:
        raise Falla("Un paquete del SAT llegó dañado: vuelve a intentarlo.") from error


def renglones_de(dicho: bytes) -> Iterator[str]:
    """Los de sus textos. De cada uno no se abre más de lo que dijo medir."""
    with _abierto(dicho, ".txt") as (paquete, textos):
        for uno in textos:
            with io.TextIOWrapper(paquete.open(uno), encoding="utf-8-sig", errors="replace") as texto:
                yield from texto


def comprimidos(ruta: Path) -> Iterator[bytes | None]:
    """Los XML de un archivo del cliente: así los entrega el SAT, y muchos los dejan como llegaron. None, el que no se pudo leer."""
    try:
        with zipfile.ZipFile(ruta) as paquete:
            suyos = [uno for uno in paquete.infolist() if uno.filename.lower().endswith(".xml")]
            if sum(uno.file_size for uno in suyos) > ABIERTO:
                yield None
                return
            for uno in suyos:
                try:
                    yield paquete.read(uno) if uno.file_size <= FACTURA else None
                except (zipfile.BadZipFile, zlib.error, NotImplementedError, RuntimeError, EOFError):
                    yield None  # Con contraseña, o dañado.
    except (OSError, zipfile.BadZipFile):
        return


def facturas_de(dicho: bytes) -> Iterator[bytes]:
    with _abierto(dicho, ".xml") as (paquete, facturas):
        for una in facturas:
            if una.file_size <= FACTURA:
                yield paquete.read(una)
