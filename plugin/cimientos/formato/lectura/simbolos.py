"""Las marcas que se escriben con una letra de símbolos, como las ve quien abre el documento."""

import re
from xml.etree.ElementTree import Element

from cimientos.formato.lectura.elementos import atributo

# Word las guarda aparte, y LibreOffice, como letras de este tramo.
SIMBOLOS = {
    **dict.fromkeys((0xF0FC, 0xF0FE, 0xF050, 0xF052), "✓"),
    **dict.fromkeys((0xF0FB, 0xF0FD, 0xF04F), "✗"),
    **dict.fromkeys((0xF06F, 0xF0A8, 0xF0A3, 0xF071, 0xF072), "☐"),
    **dict.fromkeys((0xF078, 0xF054), "☒"),
    **dict.fromkeys((0xF0B7, 0xF0A7), "•"),
}
_EN_SU_LETRA = {**SIMBOLOS, **{cual - 0xF000: visto for cual, visto in SIMBOLOS.items()}}


def insertado(simbolo: Element) -> str:
    """El que Word guarda aparte, como la letra que LibreOffice escribe en su lugar."""
    cual = re.fullmatch(r"[0-9A-Fa-f]{0,2}([0-9A-Fa-f]{2})", atributo(simbolo, "char"))
    return chr(0xF000 | int(cual[1], 16)) if cual else "•"


def es_de_simbolos(letra: str) -> bool:
    return letra.casefold().startswith("wingdings")


def en_su_letra(escrito: str) -> str:
    """Excel guarda la tecla: “ü” es una ✓."""
    return escrito.translate(_EN_SU_LETRA)
