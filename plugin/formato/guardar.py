"""Guarda un libro con lo que vale cada fórmula: así se ven sus cifras en cualquier visor."""

import re
from io import BytesIO
from pathlib import Path
from typing import Any
from xml.sax.saxutils import escape
from zipfile import ZIP_DEFLATED, ZipFile

from openpyxl import Workbook

from expediente.archivos import escribir

CON_FORMULA = re.compile(rb'<c r="([A-Z]+\d+)"([^>]*)><f>(.*?)</f><v\s*(?:/>|></v>)</c>', re.DOTALL)


def _con_valor(valores: dict[str, Any]) -> Any:
    def poner(celda: re.Match[bytes]) -> bytes:
        valor = valores.get(celda[1].decode())
        if valor is None:
            return celda[0]
        atributos = re.sub(rb'\s+t="[^"]*"', b"", celda[2])
        if isinstance(valor, bool):
            tipo, dicho = b' t="b"', str(int(valor))
        elif isinstance(valor, str):
            tipo, dicho = b' t="str"', escape(valor)
        else:
            tipo, dicho = b"", repr(valor)
        abre = b'<c r="' + celda[1] + b'"' + atributos + tipo + b">"
        return abre + b"<f>" + celda[3] + b"</f><v>" + dicho.encode() + b"</v></c>"

    return poner


def guardar(libro: Workbook, ruta: Path, valores: dict[tuple[str, str], Any]) -> None:
    """`valores` van por hoja y celda. Queda entero o no queda."""
    hecho, listo = BytesIO(), BytesIO()
    libro.save(hecho)
    with ZipFile(hecho) as de, ZipFile(listo, "w", ZIP_DEFLATED) as a:
        for parte in de.infolist():
            dicho = de.read(parte)
            if hoja := re.fullmatch(r"xl/worksheets/sheet(\d+)\.xml", parte.filename):
                titulo = libro.worksheets[int(hoja[1]) - 1].title
                suyos = {lugar: v for (de_hoja, lugar), v in valores.items() if de_hoja == titulo}
                dicho = CON_FORMULA.sub(_con_valor(suyos), dicho)
            a.writestr(parte, dicho)
    escribir(ruta, listo.getvalue())
