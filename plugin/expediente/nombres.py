"""Cuándo dos nombres son el mismo: sin acentos, mayúsculas ni blancos de más."""

import unicodedata


def plano(nombre: object) -> str:
    letras = unicodedata.normalize("NFKD", str(nombre))
    return " ".join("".join(c for c in letras if not unicodedata.combining(c)).casefold().split())
