"""Lo que alguien anota en las propiedades de un archivo, como que ya es el final o qué le falta."""

import re
from collections.abc import Iterator
from xml.etree.ElementTree import fromstring
from zipfile import ZipFile

from cimientos.formato.lectura.elementos import sin_espacio
from cimientos.formato.marcas.ruido import PROPIEDADES

_SUYAS = "docProps/core.xml"


def _dichas(partes: ZipFile) -> Iterator[str]:
    for una in fromstring(partes.read(_SUYAS)) if _SUYAS in partes.namelist() else ():
        # Las comas entre sus palabras clave las cambia cada programa.
        dicho, que = " ".join(re.findall(r"\w+", una.text or "")), sin_espacio(una.tag)
        if dicho and que not in PROPIEDADES:
            yield f"{que}: {dicho}"


def leer(partes: ZipFile) -> frozenset[str]:
    return frozenset(_dichas(partes))
