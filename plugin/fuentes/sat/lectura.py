"""Leer lo que llega de fuera: un XML que no trae nada de otro lado, y un archivo comprimido que no estalla."""

import io
import xml.etree.ElementTree as ET
import zipfile
import zlib
from collections.abc import Iterator
from contextlib import contextmanager
from pathlib import Path
from typing import IO

from cimientos.formato.comprimido import Comprimido, NoCabe
from expediente import Falla

# Un paquete del SAT trae a lo más un millón de renglones en un solo archivo.
ARCHIVOS = 50
ABIERTO = 700 * 2**20
FACTURA = 20 * 2**20
# Las facturas de todo el año de una empresa grande, en un solo archivo: se leen de una en una.
DEL_ANO = 16 * 2**30
_DANADO = (NoCabe, zipfile.BadZipFile, zlib.error, NotImplementedError, RuntimeError, EOFError)


class SinAbrir(Exception):
    """De un archivo comprimido no se sabe todo lo que trae."""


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
    except _DANADO as error:
        raise Falla("Un paquete del SAT llegó dañado: vuelve a intentarlo.") from error


def renglones_de(dicho: bytes) -> Iterator[str]:
    """Los de sus textos. De cada uno no se abre más de lo que dijo medir."""
    with _abierto(dicho, ".txt") as (paquete, textos):
        for uno in textos:
            with io.TextIOWrapper(paquete.open(uno), encoding="utf-8-sig", errors="replace") as texto:
                yield from texto


def comprimidos(ruta: Path | IO[bytes], niveles: int = 2) -> Iterator[bytes | None]:
    """
    Los XML de un archivo del cliente: así los entrega el SAT, y muchos los dejan como llegaron o juntan los de cada mes en otro.
    None, el que no se pudo leer. Si no se pudo abrir, él o uno de adentro, falla al final.
    """
    entero = True
    try:
        with Comprimido(ruta, DEL_ANO) as paquete:
            suyos = [uno for uno in paquete.infolist() if uno.filename.lower().endswith((".xml", ".zip"))]
            if niveles < 0 or sum(uno.file_size for uno in suyos) > DEL_ANO:
                raise SinAbrir
            for uno in suyos:
                es_otro = uno.filename.lower().endswith(".zip")
                if es_otro and uno.file_size > ABIERTO:  # Se abre completo en la memoria.
                    entero = False
                    continue
                if uno.filename.startswith("__MACOSX/"):
                    continue
                try:
                    if es_otro:
                        yield from comprimidos(io.BytesIO(paquete.read(uno)), niveles - 1)
                    else:
                        yield paquete.read(uno) if uno.file_size <= FACTURA else None
                except (SinAbrir, *_DANADO):  # O con contraseña.
                    if es_otro:
                        entero = False
                    else:
                        yield None
    except (OSError, *_DANADO):
        entero = False
    if not entero:
        raise SinAbrir


def facturas_de(dicho: bytes) -> Iterator[bytes]:
    with _abierto(dicho, ".xml") as (paquete, facturas):
        for una in facturas:
            if una.file_size <= FACTURA:
                yield paquete.read(una)
