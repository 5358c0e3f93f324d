"""Si una balanza va en pesos: así se le manda al SAT. La de una matriz de fuera puede ir en dólares, o en miles."""

import re
from pathlib import Path

from expediente import ficha
from expediente.nombres import palabras, plano

OTRA = re.compile(r"\b(?:usd|dolar(?:es)?|dollars?|dlls?|euros?|miles de|en miles)\b|\bus\$")
_PESOS = re.compile(r"(?<!miles de )\b(?:mxn|pesos|moneda nacional)\b")


def en_su_nombre(trabajo: Path) -> frozenset[str]:
    """“Euro Partes, S.A. de C.V.” no dice en qué moneda va."""
    return frozenset(una for nombre in ficha.nombres(trabajo) for una in palabras(nombre) if OTRA.fullmatch(una))


def en_pesos(de_su_nombre: frozenset[str], *dichos: str) -> bool:
    """Lo decide el primero que diga una sola moneda; si nadie la dice, va en pesos."""
    for dicho in dichos:
        uno = re.sub(r"[^\W_]+", lambda una: "" if una[0] in de_su_nombre else una[0], plano(dicho)).replace("_", " ")
        otra, pesos = bool(OTRA.search(uno)), bool(_PESOS.search(uno))
        if otra != pesos:
            return pesos
    return True
