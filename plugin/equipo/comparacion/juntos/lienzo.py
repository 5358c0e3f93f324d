"""Imágenes de páginas: recortarlas, hallar en ellas un color, ver en qué son distintas y escribirlas.

Cada canal se trata como un solo número enorme, así que una página de un millón de puntos se compara en milésimas.
"""

import struct
import zlib
from typing import NamedTuple

# De aquí para abajo un punto es tinta; los fondos claros no.
_TINTA = bytes(1 if valor < 150 else 0 for valor in range(256))
_PALIDO = bytes(170 + valor * 85 // 255 for valor in range(256))
_ROJO = (206, 32, 41)
_ROSA = (240, 150, 150)


class Lienzo(NamedTuple):
    ancho: int
    alto: int
    puntos: bytes


class Cuadro(NamedTuple):
    """Un lugar de la imagen: desde su esquina de arriba hasta la de abajo."""

    x: int
    y: int
    x2: int
    y2: int


def de_ppm(dicho: bytes) -> Lienzo:
    """Lo que escribe `pdftoppm`: tres renglones de texto y los puntos."""
    tipo, medidas, _, puntos = dicho.split(b"\n", 3)
    ancho, alto = map(int, medidas.split())
    if tipo != b"P6" or len(puntos) != ancho * alto * 3:
        raise ValueError("no es una imagen completa")
    return Lienzo(ancho, alto, puntos)


def liso(ancho: int, alto: int, tono: int = 255) -> Lienzo:
    return Lienzo(ancho, alto, bytes((tono,)) * (ancho * alto * 3))


def del_tamano(lienzo: Lienzo, ancho: int, alto: int, arriba: int = 0) -> Lienzo:
    """En un papel blanco de esas medidas, con ese margen arriba."""
    if (lienzo.ancho, lienzo.alto, arriba) == (ancho, alto, 0):
        return lienzo
    largo, sobra = lienzo.ancho * 3, b"\xff" * max(ancho - lienzo.ancho, 0) * 3
    renglones = (
        lienzo.puntos[desde : desde + min(largo, ancho * 3)] + sobra
        for desde in range(0, largo * min(lienzo.alto, alto - arriba), largo or 1)
    )
    dicho = b"\xff" * (arriba * ancho * 3) + b"".join(renglones)
    return Lienzo(ancho, alto, dicho.ljust(ancho * alto * 3, b"\xff"))


def hallar(lienzo: Lienzo, color: tuple[int, int, int]) -> Cuadro | None:
    """Lo que abarca ese color exacto."""
    busca, (ancho, _, puntos) = bytes(color), lienzo
    primero = puntos.find(busca)
    while primero % 3 and primero > 0:
        primero = puntos.find(busca, primero + 1)
    if primero < 0:
        return None
    ultimo = puntos.rfind(busca)
    while ultimo % 3:
        ultimo = puntos.rfind(busca, 0, ultimo + 2)
    (y, x), (y2, x2) = divmod(primero // 3, ancho), divmod(ultimo // 3, ancho)
    return Cuadro(min(x, x2), y, max(x, x2) + 1, y2 + 1)


def _numero(dicho: bytes | bytearray) -> int:
    return int.from_bytes(dicho, "big")


def _mas_gruesa(tinta: int, ancho: int) -> int:
    """Un punto más de cada lado: la misma letra, apenas movida, sigue siendo la misma."""
    tinta |= tinta << 8 | tinta >> 8
    return tinta | tinta << 8 * ancho | tinta >> 8 * ancho


def _alrededor(tinta: int, ancho: int) -> int:
    """Una letra cambia entera, no sólo el trazo que no tenía la otra."""
    for _ in range(5):
        tinta = _mas_gruesa(tinta, ancho)
    return tinta


def _en(cuadros: list[Cuadro], ancho: int, alto: int) -> int:
    dicho = bytearray(ancho * alto)
    for x, y, x2, y2 in cuadros:
        for fila in range(max(y, 0), min(y2, alto)):
            dicho[fila * ancho + x : fila * ancho + x2] = b"\1" * (min(x2, ancho) - x)
    return _numero(dicho)


class Distinto(NamedTuple):
    """La tinta que sólo está en uno y en el otro, y qué parte de toda la que hay es."""

    uno: int
    otro: int
    puntos: int
    parte: float


def distinto(uno: Lienzo, otro: Lienzo, orilla: int = 0) -> Distinto:
    """De dos imágenes de las mismas medidas. En la `orilla` de arriba y de abajo hay renglones cortados: no se miran."""
    ancho, largo = uno.ancho, uno.ancho * uno.alto
    a, b = (_numero(lienzo.puntos[1::3].translate(_TINTA)) for lienzo in (uno, otro))
    adentro = (1 << 8 * ancho * max(uno.alto - 2 * orilla, 0)) - 1 << 8 * ancho * orilla
    solo_a, solo_b = a & ~_mas_gruesa(b, ancho) & adentro, b & ~_mas_gruesa(a, ancho) & adentro
    cuantos = (solo_a | solo_b).to_bytes(largo, "big").count(1)
    return Distinto(solo_a, solo_b, cuantos, cuantos / max(((a | b) & adentro).bit_count(), 1))


def en_rojo(otro: Lienzo, dicho: Distinto, cuadros: list[Cuadro], *, solo_ahi: bool) -> Lienzo:
    """
    El segundo, pálido, con lo distinto en rojo y lo que sólo traía el primero más claro. Lo que está en los `cuadros` es
    distinto entero; `solo_ahi`, porque cada quien lo acomodó a su manera y lo demás no dice nada.
    """
    ancho, alto, puntos = otro
    largo, ahi = ancho * alto, _en(cuadros, ancho, alto)
    cambia = 0 if solo_ahi else _alrededor(dicho.uno | dicho.otro, ancho)
    rojo = _numero(puntos[1::3].translate(_TINTA)) & (ahi | cambia)
    # Lo que tenía el primero, donde el segundo no dice nada.
    rosa = 0 if solo_ahi else dicho.uno & ~ahi & ~_alrededor(rojo, ancho)
    base, hecho = _numero(puntos[1::3].translate(_PALIDO)), bytearray(largo * 3)
    for canal in range(3):
        valor = base
        for donde, color in ((rosa, _ROSA), (rojo, _ROJO)):
            valor = valor & ~(donde * 255) | donde * color[canal]
        hecho[canal::3] = valor.to_bytes(largo, "big")
    return Lienzo(ancho, alto, bytes(hecho))


def en_fila(lienzos: list[Lienzo]) -> Lienzo:
    """Uno junto al otro; son del mismo alto."""
    anchos, alto = [uno.ancho * 3 for uno in lienzos], lienzos[0].alto
    puntos = b"".join(
        uno.puntos[fila * ancho : (fila + 1) * ancho]
        for fila in range(alto)
        for uno, ancho in zip(lienzos, anchos, strict=True)
    )
    return Lienzo(sum(anchos) // 3, alto, puntos)


def en_png(lienzo: Lienzo) -> bytes:
    ancho, alto, puntos = lienzo
    largo = ancho * 3
    filas = b"".join(b"\0" + puntos[desde : desde + largo] for desde in range(0, largo * alto, largo))

    def parte(tipo: bytes, dicho: bytes) -> bytes:
        return struct.pack(">I", len(dicho)) + tipo + dicho + struct.pack(">I", zlib.crc32(tipo + dicho))

    medidas = struct.pack(">IIBBBBB", ancho, alto, 8, 2, 0, 0, 0)
    return (
        b"\x89PNG\r\n\x1a\n" + parte(b"IHDR", medidas) + parte(b"IDAT", zlib.compress(filas, 6)) + parte(b"IEND", b"")
    )
