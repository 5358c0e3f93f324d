"""Una hoja corta no ocupa sola una página: se imprime debajo de la que va antes, si cabe entera."""

from collections.abc import Iterator
from typing import Any, NamedTuple

# Más abajo sólo va el pie, en puntos.
PIE = 54
ENTRE_HOJAS = 30

Matriz = tuple[float, ...]
_IGUAL: Matriz = (1, 0, 0, 1, 0, 0)
_PINTAN = (b"f", b"F", b"f*", b"B", b"B*", b"b", b"b*", b"S", b"s")


class Franja(NamedTuple):
    abajo: float
    arriba: float


def _por(a: Matriz, b: Matriz) -> Matriz:
    return (
        a[0] * b[0] + a[1] * b[2],
        a[0] * b[1] + a[1] * b[3],
        a[2] * b[0] + a[3] * b[2],
        a[2] * b[1] + a[3] * b[3],
        a[4] * b[0] + a[5] * b[2] + b[4],
        a[4] * b[1] + a[5] * b[3] + b[5],
    )


def _alturas(pagina: Any) -> Iterator[float]:
    """De cada cosa que se ve en la página, dónde empieza y dónde acaba."""
    from pypdf.generic import ContentStream

    matriz, renglon, guardadas, trazo, letra = _IGUAL, _IGUAL, list[Matriz](), list[float](), 0.0

    def alto(x: float, y: float) -> float:
        return x * matriz[1] + y * matriz[3] + matriz[5]

    for dados, que in ContentStream(pagina.get_contents(), pagina.pdf).operations:
        if que == b"q":
            guardadas.append(matriz)
        elif que == b"Q":
            matriz = guardadas.pop() if guardadas else _IGUAL
        elif que == b"cm":
            matriz = _por(tuple(map(float, dados)), matriz)
        elif que in (b"m", b"l"):
            trazo.append(alto(*map(float, dados)))
        elif que == b"re":
            x, y, ancho, largo = map(float, dados)
            trazo += (alto(x, y), alto(x + ancho, y + largo))
        elif que in _PINTAN:
            yield from trazo
            trazo = []
        elif que == b"n":
            trazo = []
        elif que == b"Do":
            yield from (alto(0, 0), alto(1, 1))
        elif que == b"BT":
            renglon = _IGUAL
        elif que == b"Tf":
            letra = float(dados[1])
        elif que == b"Tm":
            renglon = tuple(map(float, dados))
        elif que in (b"Td", b"TD"):
            renglon = _por((1, 0, 0, 1, *map(float, dados)), renglon)
        elif que in (b"Tj", b"TJ"):
            yield from (alto(renglon[4], renglon[5] - letra / 4), alto(renglon[4], renglon[5] + letra))


def ocupa(pagina: Any) -> Franja | None:
    """Lo que se ve en ella, sin su pie."""
    suyas = [una for una in _alturas(pagina) if una > PIE]
    return Franja(min(suyas), max(suyas)) if suyas else None


def de_una_pagina(lector: Any) -> set[int]:
    """Las páginas donde va entera una hoja del libro: cada hoja tiene su marcador."""
    empiezan = {lector.get_destination_page_number(una) for una in lector.outline if not isinstance(una, list)}
    todas = len(lector.pages)
    return {una for una in empiezan if una + 1 in empiezan or una + 1 == todas}


def cabe_debajo(queda: Franja | None, suya: Franja | None, anterior: Any, pagina: Any) -> float | None:
    """Cuánto se sube o se baja para quedar debajo de lo que ya tiene la anterior."""
    if queda is None or suya is None or pagina.mediabox.width > anterior.mediabox.width:
        return None
    mueve = queda.abajo - ENTRE_HOJAS - suya.arriba
    return mueve if suya.abajo + mueve > PIE else None


def poner_debajo(anterior: Any, pagina: Any, mueve: float) -> None:
    """`anterior` ya está en el tomo. Las ligas de la otra se van con ella, y su pie no."""
    from pypdf import Transformation
    from pypdf.generic import RectangleObject

    pagina.cropbox = RectangleObject((0, PIE, float(pagina.mediabox.right), float(pagina.mediabox.top)))
    anterior.merge_transformed_page(pagina, Transformation().translate(0, mueve))
