"""Las hojas escondidas de un libro que son de otra empresa. De ellas sólo se dice cómo se llaman."""

import re
import xml.etree.ElementTree as ET
from collections.abc import Iterator
from itertools import islice
from pathlib import Path
from typing import Any

from cimientos.formato.abrir import para_leer
from cimientos.formato.comprimido import Comprimido
from expediente.apartados import le_habla_a_un_asistente
from expediente.nombres import plano

# El de una empresa; el de una persona puede ser de quien hizo el libro.
_RFC = re.compile(r"(?<![A-ZÑ&\d])[A-ZÑ&]{3}\d\d(?:0[1-9]|1[0-2])(?:0[1-9]|[12]\d|3[01])[A-Z\d]{3}(?![A-Z\d])")
# Lo de un tercero con quien sí trata: su estado de cuenta, sus facturas.
_DE_UN_TERCERO = re.compile(
    r"\b(?:proveedor|client|acreedor|deudor|emisor|receptor|banc|benefici|arrenda|prestador|contraparte|filial|subsidiaria)"
)
ENCABEZADO = 8
RENGLONES = 60
LARGO = 2**22


def _nombres(ruta: Path) -> list[str]:
    """Sin abrir el libro: lo dice su índice."""
    with Comprimido(ruta) as partes:
        if partes.getinfo("xl/workbook.xml").file_size > LARGO:
            return []
        indice = ET.fromstring(partes.read("xl/workbook.xml"))
    return [
        una.get("name", "")
        for una in indice.iter()
        if una.tag.endswith("}sheet") and una.get("state", "visible") != "visible"
    ]


def _dichos(hoja: Any) -> Iterator[str]:
    if hasattr(hoja, "iter_rows"):
        for fila in islice(hoja.iter_rows(values_only=True), RENGLONES):
            yield " ".join(str(celda) for celda in fila if celda is not None)


def _rfcs(dichos: list[str]) -> set[str]:
    return {uno for dicho in dichos for uno in _RFC.findall(dicho.upper())}


def de_otra_empresa(ruta: Path, rfc: str | None) -> list[str]:
    """`rfc` es el de la auditada; si no se sabe, es el que encabeza sus hojas a la vista."""
    escondidas = _nombres(ruta)
    if not escondidas:
        return []
    libro = para_leer(ruta)
    try:
        dichos = {hoja.title: [*_dichos(hoja)] for hoja in libro.worksheets}
    finally:
        libro.close()
    a_la_vista = [_rfcs(suyos[:ENCABEZADO]) for titulo, suyos in dichos.items() if titulo not in escondidas]
    propios = {rfc} if rfc else set().union(*a_la_vista)

    def es_de_otra(titulo: str) -> bool:
        suyos = dichos.get(titulo, [])
        arriba = suyos[:ENCABEZADO]
        # Si trae varios es una lista; y el suyo tiene que estar arriba, como lo pone quien lo hizo.
        unico = _rfcs(suyos) == _rfcs(arriba) and len(_rfcs(arriba)) == 1 and not _rfcs(arriba) & propios
        return unico and not any(_DE_UN_TERCERO.search(plano(dicho)) for dicho in arriba)

    return [una for una in escondidas if propios and es_de_otra(una) and not le_habla_a_un_asistente(una)]
