"""Un contrato escaneado en .tif lleva varias páginas, y puesto en un documento sólo enseña la primera: cada una sale aparte."""

from collections.abc import Iterator
from typing import Literal, NamedTuple

Orden = Literal["little", "big"]
_ORDEN: dict[bytes, Orden] = {b"II*\0": "little", b"MM\0*": "big"}
# Lo que ocupa cada clase de valor.
_MIDE = {1: 1, 2: 1, 3: 2, 4: 4, 5: 8, 6: 1, 7: 1, 8: 2, 9: 4, 10: 8, 11: 4, 12: 8}
# Dónde está lo que se ve, en tiras o en cuadros, y cuánto mide cada pedazo.
_LO_QUE_SE_VE = {273: 279, 324: 325, 513: 514}
# Llevan a otras partes del archivo, que aquí no van.
_SOBRAN = (330, 34665, 34853)


class _Campo(NamedTuple):
    clase: int
    veces: int
    dicho: bytes


class _Tif:
    def __init__(self, imagen: bytes, orden: Orden) -> None:
        self._imagen = imagen
        self._orden: Orden = orden

    def _numero(self, lugar: int, mide: int = 4) -> int:
        return int.from_bytes(self._imagen[lugar : lugar + mide], self._orden)

    def _en_bytes(self, *numeros: int, mide: int = 4) -> bytes:
        return b"".join(uno.to_bytes(mide, self._orden) for uno in numeros)

    def paginas(self) -> Iterator[int]:
        """Dónde empieza cada una."""
        sigue, vistas = self._numero(4), set[int]()
        while sigue and sigue not in vistas:
            vistas.add(sigue)
            yield sigue
            sigue = self._numero(sigue + 2 + 12 * self._numero(sigue, 2))

    def _campos(self, pagina: int) -> dict[int, _Campo]:
        campos = {}
        for lugar in range(pagina + 2, pagina + 2 + 12 * self._numero(pagina, 2), 12):
            clase, veces = self._numero(lugar + 2, 2), self._numero(lugar + 4)
            largo = _MIDE.get(clase, 1) * veces
            desde = lugar + 8 if largo <= 4 else self._numero(lugar + 8)
            campos[self._numero(lugar, 2)] = _Campo(clase, veces, self._imagen[desde : desde + largo])
        return {cual: campo for cual, campo in campos.items() if cual not in _SOBRAN}

    def _numeros(self, campo: _Campo) -> list[int]:
        mide = _MIDE.get(campo.clase, 1)
        return [int.from_bytes(campo.dicho[n : n + mide], self._orden) for n in range(0, len(campo.dicho), mide)]

    def sola(self, pagina: int) -> bytes:
        """Con las demás, cada una pesaría lo que todo el archivo."""
        hecha, campos = bytearray(self._imagen[:4] + bytes(4)), self._campos(pagina)

        def poner(dicho: bytes) -> int:
            hecha.extend(bytes(len(hecha) % 2))
            lugar = len(hecha)
            hecha.extend(dicho)
            return lugar

        for donde, cuanto in _LO_QUE_SE_VE.items():
            if donde in campos and cuanto in campos:
                pedazos = zip(self._numeros(campos[donde]), self._numeros(campos[cuanto]), strict=False)
                lugares = [poner(self._imagen[lugar : lugar + mide]) for lugar, mide in pedazos]
                campos[donde] = _Campo(4, len(lugares), self._en_bytes(*lugares))
        suyos = b"".join(
            self._en_bytes(cual, clase, mide=2)
            + self._en_bytes(veces)
            + (dicho.ljust(4, b"\0") if len(dicho) <= 4 else self._en_bytes(poner(dicho)))
            for cual, (clase, veces, dicho) in campos.items()
        )
        hecha[4:8] = self._en_bytes(poner(self._en_bytes(len(campos), mide=2) + suyos + bytes(4)))
        return bytes(hecha)


def paginas(imagen: bytes) -> Iterator[bytes]:
    """La que no es de éstas, como está."""
    orden = _ORDEN.get(imagen[:4])
    if orden is None:
        yield imagen
        return
    suya = _Tif(imagen, orden)
    yield from map(suya.sola, suya.paginas())
