"""Cómo se ve algo, en frases que se pueden comparar: “shd FFFF00”, “sz 14”."""

import re
from collections.abc import Iterable, Iterator, Sequence
from typing import TypeVar
from xml.etree.ElementTree import Element

from cimientos.formato.lectura.elementos import sin_espacio
from cimientos.formato.marcas.ruido import APAGADO, COMO_SIEMPRE, LO_MENOS, UN_COLOR, UN_TAMANO

T = TypeVar("T")
NEGRO, BLANCO = "000000", "FFFFFF"
# De cada cosa que se dice, cómo; vacío, si se apaga lo que diría su estilo.
Dicho = dict[str, str]
Aspecto = frozenset[str]
NADA: Aspecto = frozenset()
# Cuántas letras seguidas se ven igual, y cómo.
Tramos = tuple[tuple[int, Aspecto], ...]
_COLOR = re.compile("[0-9A-F]{6}")
_CIFRA = re.compile(r"-?\d+(?:\.\d+)?")
_PRENDIDO = frozenset({"true", "on"})


def valor_de(dicho: str) -> str:
    """“12.0” es “12”; “true”, “1”; y lo apagado, nada. “008000” es un verde."""
    if dicho in APAGADO:
        return ""
    if _CIFRA.fullmatch(dicho) and not (dicho.startswith("0") and _COLOR.fullmatch(dicho)):
        return f"{float(dicho):g}" if float(dicho) else ""
    return "1" if dicho in _PRENDIDO else dicho


def se_ve(dicho: Dicho) -> Dicho:
    """Sin lo que va como siempre."""
    return {que: valor for que, valor in dicho.items() if valor and COMO_SIEMPRE.get(que) != valor}


def aspecto_de(dicho: Dicho) -> Aspecto:
    return frozenset(f"{que} {valor}" for que, valor in se_ve(dicho).items())


def _es_casi(una: str, otra: str) -> bool:
    (cual, _, valor), (de_la_otra, _, su_valor) = una.rpartition(" "), otra.rpartition(" ")
    if cual != de_la_otra:
        return False
    if _COLOR.fullmatch(valor) and _COLOR.fullmatch(su_valor):
        return all(abs(int(valor[n : n + 2], 16) - int(su_valor[n : n + 2], 16)) <= UN_COLOR for n in (0, 2, 4))
    if _CIFRA.fullmatch(valor) and _CIFRA.fullmatch(su_valor):
        return abs(float(valor) - float(su_valor)) <= max(LO_MENOS, abs(float(valor)) * UN_TAMANO)
    return False


def diferencias(una: Aspecto, otra: Aspecto) -> list[str]:
    """Lo que sólo dice una de las dos."""
    if una == otra:
        return []
    sueltas = una ^ otra
    return sorted(marca for marca in sueltas if not any(_es_casi(marca, suya) for suya in sueltas if suya != marca))


def dos_listas(que: str, unas: list[Aspecto], otras: list[Aspecto]) -> Iterator[str]:
    if len(unas) != len(otras):
        yield f"otras tantas: {que}"
    for una, otra in zip(unas, otras, strict=False):
        yield from (f"{que}: {marca}" for marca in diferencias(una, otra))


def seguidas(letras: Iterable[tuple[int, Aspecto]]) -> Tramos:
    """Una frase la parte cada programa donde quiere."""
    hechas: list[tuple[int, Aspecto]] = []
    for largo, como in letras:
        if hechas and hechas[-1][1] == como:
            hechas[-1] = hechas[-1][0] + largo, como
        elif largo:
            hechas.append((largo, como))
    return tuple(hechas)


def letra_por_letra(unas: Sequence[tuple[int, T]], otras: Sequence[tuple[int, T]]) -> Iterator[tuple[T, T]]:
    """Cómo se ven las mismas letras en las dos."""
    n = m = van = van_las_otras = 0
    while n < len(unas) and m < len(otras):
        yield unas[n][1], otras[m][1]
        acaba, acaba_la_otra = van + unas[n][0], van_las_otras + otras[m][0]
        if acaba <= acaba_la_otra:
            n, van = n + 1, acaba
        if acaba_la_otra <= acaba:
            m, van_las_otras = m + 1, acaba_la_otra


def sin_respaldo(uno: Element) -> Iterator[Element]:
    """Todo lo que lleva adentro, menos lo que Office repite para programas de antes."""
    for hijo in uno:
        if isinstance(hijo.tag, str) and sin_espacio(hijo.tag) != "Fallback":
            yield hijo
            yield from sin_respaldo(hijo)
