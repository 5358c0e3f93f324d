"""Cómo se juntan las frases de una carta."""

import re
from collections.abc import Iterable, Sequence
from typing import Any

from expediente.dias import MESES, meses, meses_en
from expediente.nombres import plano

# Las de los miles no separan nada.
_CON_COMAS = re.compile(r",(?!\d{3})")

VECES = ("primera", "segunda", "tercera", "cuarta", "quinta", "sexta")


def sin_punto(frase: str) -> str:
    """En un renglón: lo que se escribió en varios partiría la lista en que va."""
    return " ".join(frase.split()).rstrip(".").rstrip()


def recortada(frase: str, letras: int) -> str:
    """Lo que alcanza para saber cuál es."""
    return frase if len(frase) <= letras else f"{frase[:letras].rstrip()}…"


def con_punto(frase: str) -> str:
    """Para que ahí acabe; una pregunta ya acaba."""
    dicha = sin_punto(frase)
    return dicha if dicha.endswith("?") else f"{dicha}."


def en_medio(frase: str) -> str:
    """Para que algo siga: sin el punto con que acaba, salvo el de «S.A. de C.V.»."""
    dicha = sin_punto(frase)
    return f"{dicha}." if re.search(r"\b[A-Z]\. ?[A-Z]$", dicha) else dicha


def seguida(frase: str) -> str:
    """Para que siga dentro de otra frase, como en la página: «La balanza» es «la balanza»; «RFC», «P3» y «Julián Ortega» se quedan."""
    primera, _, sigue = frase.partition(" ")
    es_nombre = primera[1:].islower() and primera.isalpha() and sigue[:1].isupper() and sigue[1:2].islower()
    return frase if es_nombre or frase[1:2].isupper() or frase[1:2].isdigit() else frase[:1].lower() + frase[1:]


def con_mayuscula(frase: str) -> str:
    return frase[:1].upper() + frase[1:]


def enumerar(cosas: Sequence[str], hasta: int | None = None) -> str:
    """«una, otra y otra». De las que pasan de `hasta` sólo se dice cuántas son."""
    if hasta is not None and len(cosas) > hasta:
        cosas = [*cosas[:hasta], f"{len(cosas) - hasta} más"]
    if len(cosas) < 2:
        return "".join(cosas)
    con_i = cosas[-1].lstrip("“").lower()
    e = con_i.startswith(("i", "í", "hí")) or (con_i.startswith("hi") and con_i[2:3] not in "aeiou")
    # Lo que ya trae comas se separa con punto y coma; entre dos basta la que cierra la primera.
    con_comas = any(map(_CON_COMAS.search, cosas))
    cierra = "" if not con_comas else ";" if len(cosas) > 2 else "," if _CON_COMAS.search(cosas[0]) else ""
    return f"{('; ' if con_comas else ', ').join(cosas[:-1])}{cierra} {'e' if e else 'y'} {cosas[-1]}"


def meses_seguidos(cuales: Iterable[int]) -> str:
    """«marzo y abril», «enero a mayo y agosto»."""
    seguidos: list[list[int]] = []
    for mes in sorted(cuales):
        if seguidos and seguidos[-1][-1] == mes - 1:
            seguidos[-1].append(mes)
        else:
            seguidos.append([mes])
    dichos: list[str] = []
    for unos in seguidos:
        nombres = [MESES[mes - 1] for mes in unos]
        dichos += [f"{nombres[0]} a {nombres[-1]}"] if len(nombres) > 2 else nombres
    return enumerar(dichos)


def lo_que_se_pide(una: dict[str, Any]) -> str:
    """Con sus meses, si sus palabras no los dicen ya."""
    pide, desde, hasta = una["pide"], una.get("desde"), una.get("hasta")
    ya_los_dice = meses_en(plano(pide))
    return f"{en_medio(pide)}, de {meses(desde, hasta)}" if desde and hasta and not ya_los_dice else en_medio(pide)


def lo_que_llego(una: dict[str, Any]) -> str:
    """De una recibida: si fue sólo una parte, esa parte."""
    return una["llego"].get("que") or lo_que_se_pide(una)


def por_vez(veces: int) -> str:
    return f"por {VECES[veces - 1]} vez" if veces <= len(VECES) else f"{veces} veces"
