"""Cuándo dos textos dicen lo mismo, y cuál de uno es cuál del otro."""

import re
from collections import defaultdict
from collections.abc import Iterator
from difflib import SequenceMatcher
from heapq import nlargest

from equipo.comparacion.papel import Renglon
from equipo.comparacion.valores import parecido, raices
from expediente.nombres import plano

MISMAS = 0.93
OTRAS = 0.5
_CERCANOS = 12
_NIEGAN = re.compile(r"\b(?:no|ni|sin|nunca|tampoco|ningun[oa]?|nada|salvo|excepto)\b")


def lo_que_cambia(texto: str) -> list[str]:
    """Con casi las mismas palabras, un número, un “no” o una casilla marcada dicen otra cosa."""
    numeros = sorted(re.findall(r"\d+(?:\.\d+)?", texto.replace(",", "")))
    return numeros + ["no"] * len(_NIEGAN.findall(plano(texto))) + re.findall("[☒☑■]", texto)


def parecido_en_palabras(uno: str, otro: str) -> float:
    uno, otro = (plano(texto).strip(" .") for texto in (uno, otro))
    return (
        1.0 if uno == otro else max(SequenceMatcher(None, uno, otro).ratio() - 0.1, parecido(raices(uno), raices(otro)))
    )


def dicen_lo_mismo(uno: str, otro: str, cuanto: float | None = None) -> bool:
    """`cuanto` se parecen, si ya se sabe."""
    cuanto = parecido_en_palabras(uno, otro) if cuanto is None else cuanto
    return cuanto >= MISMAS and lo_que_cambia(uno) == lo_que_cambia(otro)


def posibles(unos: list[Renglon], otros: list[Renglon]) -> Iterator[tuple[float, int, int, int]]:
    """
    Cuánto se parece cada uno a los que más palabras suyas llevan, y qué tan lejos están. Letra por letra contra todos, un
    memorándum de 200 páginas no acabaría.
    """
    por_texto: dict[str, list[int]] = defaultdict(list)
    for j, otro in enumerate(otros):
        por_texto[plano(otro.titulo).strip(" .")].append(j)
    suyas = [raices(otro.titulo) for otro in otros]
    for i, uno in enumerate(unos):
        iguales = por_texto.get(plano(uno.titulo).strip(" ."))
        palabras = raices(uno.titulo)
        cerca = iguales or nlargest(
            _CERCANOS, range(len(otros)), key=lambda j: (parecido(palabras, suyas[j]), -abs(i - j))
        )
        for j in cerca:
            yield parecido_en_palabras(uno.titulo, otros[j].titulo), -abs(i - j), i, j
