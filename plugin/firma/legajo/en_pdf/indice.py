"""Las páginas del índice: se dibujan aquí para saber dónde quedó cada renglón, que lleva a su archivo."""

from collections.abc import Iterable
from typing import NamedTuple
from unicodedata import normalize

ANCHO = 612
ALTO = 792
"""Carta, en puntos."""
MARGEN = 62
ARRIBA = 722
ABAJO = 64
_ANGOSTAS = set("iljtfrI.,:;'|()[]-/ ")
_ANCHAS = set("mwMWÑOQGCDHNUABERXKVYSP&%@")


class Renglon(NamedTuple):
    texto: str
    """A cuál archivo lleva; None es un título."""
    de: str | None = None
    tamano: float = 10
    nota: str = ""


class Liga(NamedTuple):
    pagina: int
    caja: tuple[float, float, float, float]
    de: str


def _ancho(texto: str, tamano: float) -> float:
    """Por arriba de lo que mide en Helvetica."""
    return tamano * sum(0.34 if letra in _ANGOSTAS else 0.84 if letra in _ANCHAS else 0.56 for letra in texto)


def _recortado(texto: str, tamano: float, cabe: float) -> str:
    if _ancho(texto, tamano) <= cabe:
        return texto
    while texto and _ancho(f"{texto}…", tamano) > cabe:
        texto = texto[:-1]
    return f"{texto.rstrip()}…"


def _escrito(x: float, y: float, texto: str, tamano: float, letra: str, gris: float = 0.12) -> bytes:
    # Un archivo que viene de una Mac trae cada acento aparte de su letra.
    dicho = normalize("NFC", texto).encode("cp1252", "replace")
    for signo in (b"\\", b"(", b")"):
        dicho = dicho.replace(signo, b"\\" + signo)
    return b"BT /%s %.1f Tf %.2f g %.1f %.1f Td (%s) Tj ET\n" % (letra.encode(), tamano, gris, x, y, dicho)


def _alto(renglon: Renglon) -> float:
    return renglon.tamano * (1.55 if renglon.de else 2.2)


def en_la_esquina(folio: str, caja: list[float], giro: int) -> bytes:
    """El número de una página, arriba a la derecha de como se ve: puede estar girada."""
    izquierda, abajo, derecha, arriba = caja
    largo = _ancho(folio, 8) + 18
    lugar = {
        90: (0, 1, -1, 0, izquierda + 18, arriba - largo),
        180: (-1, 0, 0, -1, izquierda + largo, abajo + 18),
        270: (0, -1, 1, 0, derecha - 18, abajo + largo),
    }.get(giro % 360, (1, 0, 0, 1, derecha - largo, arriba - 18))
    return b"BT /LetraDelFolio 8 Tf 0.4 g %s Tm (%s) Tj ET\n" % (
        " ".join(f"{n:.1f}" for n in lugar).encode(),
        folio.encode(),
    )


def paginas(renglones: Iterable[Renglon], folios: dict[str, int], pie: str) -> tuple[list[bytes], list[Liga]]:
    """Lo que se dibuja en cada una, y a dónde lleva cada renglón. `folios` es en qué página empieza cada archivo."""
    hojas: list[list[bytes]] = [[]]
    ligas: list[Liga] = []
    y = float(ARRIBA)
    for renglon in renglones:
        # Un título no se queda solo al final.
        if y - _alto(renglon) - (0 if renglon.de else 16) < ABAJO:
            hojas.append([])
            y = float(ARRIBA)
        y -= _alto(renglon)
        x = MARGEN + (12 if renglon.de else 0)
        folio = str(folios[renglon.de]) if renglon.de in folios else renglon.nota
        derecha = ANCHO - MARGEN - _ancho(folio, renglon.tamano)
        texto = _recortado(renglon.texto, renglon.tamano, derecha - x - 10)
        hojas[-1].append(_escrito(x, y, texto, renglon.tamano, "N" if renglon.de is None else "L"))
        if folio:
            hojas[-1].append(_escrito(derecha, y, folio, renglon.tamano, "L", 0.4))
        if renglon.de in folios:
            ligas.append(Liga(len(hojas) - 1, (x, y - 3, ANCHO - MARGEN, y + renglon.tamano), str(renglon.de)))
    for n, hoja in enumerate(hojas, 1):
        hoja.append(_escrito(MARGEN, 40, f"{pie} · Página {n}", 8.5, "L", 0.45))
    return [b"".join(hoja) for hoja in hojas], ligas
