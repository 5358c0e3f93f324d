"""Cuándo dos nombres son el mismo: sin acentos, mayúsculas ni blancos de más."""

import re
import unicodedata
from functools import lru_cache


def plano(nombre: object) -> str:
    return _plano(str(nombre))


@lru_cache(4096)
def _plano(nombre: str) -> str:
    letras = unicodedata.normalize("NFKD", nombre)
    return " ".join("".join(c for c in letras if not unicodedata.combining(c)).casefold().split())


def palabras(nombre: object) -> list[str]:
    """Sus palabras; las iniciales sueltas son una sola: «S. A. de C. V.» da sa, de, cv.

    La aplicación compara los nombres con estas mismas palabras (`app/cimientos/nucleo/comun/nombres.ts`).
    """
    letras = unicodedata.normalize("NFKD", str(nombre)).encode("ascii", "ignore").decode().lower()
    juntas: list[str] = []
    sigue_letra = False
    for palabra in re.findall(r"[a-z0-9]+", letras):
        letra = len(palabra) == 1 and palabra.isalpha()
        if letra and sigue_letra:
            juntas[-1] += palabra
        else:
            juntas.append(palabra)
        sigue_letra = letra
    return juntas


DE_SOCIEDAD = {*"s sa sapi sab sas sc ac de cv rl srl spr sofom enr er".split()}


def misma_empresa(una: object, otra: object) -> bool:
    """“Norte” y “Norte SA de CV” son “Norte, S.A. de C.V.”; con otro tipo de sociedad, es otra."""
    corta, larga = sorted((palabras(una), palabras(otra)), key=len)
    return bool(corta) and larga[: len(corta)] == corta and {*larga[len(corta) :]} <= DE_SOCIEDAD
