"""Una página de los dos papeles: el de Varemo, el del equipo y, en rojo, lo distinto."""

from collections.abc import Iterator
from pathlib import Path
from typing import NamedTuple

from equipo.comparacion.juntos.impreso import PULGADA, Impreso, Marca, rotulo
from equipo.comparacion.juntos.lienzo import (
    Distinto,
    Lienzo,
    del_tamano,
    distinto,
    en_fila,
    en_png,
    en_rojo,
    hallar,
    liso,
)
from equipo.comparacion.juntos.marcar import color
from equipo.comparacion.juntos.vistas import Marcas, Papeles, Vista, alrededor

_PPP = 110
_ANCHO = 1800
_MARGEN = 14
_ROTULO = 40
_ANGOSTO = 380
# Dos letras apenas distintas de forma no son un cambio. Con más que esto en otro lado, cada quien lo acomodó a su manera.
_NADA = 4
_OTRO_ACOMODO = 0.08
# En una hoja chica, unas cuantas cifras ya son mucha.
_POCOS = 1500
_CASI_TODO = 0.5


class Armada(NamedTuple):
    imagen: bytes
    # Las diferencias que se ven en ella, por su número.
    cosas: list[int]


def _ver(papel: Impreso, pagina: int | None, desde: float, alto: float, ppp: float) -> Lienzo:
    if pagina is None or desde >= papel.paginas[pagina].alto or desde + alto <= 0:
        return liso(1, 1)
    visto = papel.ver(pagina, ppp, max(desde, 0), alto + min(desde, 0))
    arriba = round(max(-desde, 0) * ppp / PULGADA)
    return del_tamano(visto, visto.ancho, visto.alto + arriba, arriba) if arriba else visto


class Comparadas:
    """Las de dos papeles. `cuales`: de cada marca, las diferencias que están ahí."""

    def __init__(
        self, papeles: Papeles, aparte: Path, cuales: list[list[int]], *, por_celda: bool, todas: bool
    ) -> None:
        self._papeles, self._aparte, self._cuales, self._por_celda = papeles, aparte, cuales, por_celda
        self.marcas: Marcas = (papeles[0].marcas(len(cuales)), papeles[1].marcas(len(cuales)))
        # Hay diferencias sin su lugar: pueden estar en cualquier página.
        self._todas = todas or not any(self.marcas)
        self._miradas: list[Vista] = []

    def _ppp(self, vista: Vista) -> float:
        anchos = [
            papel.paginas[pagina].ancho
            for papel, pagina in zip(self._papeles, vista.paginas, strict=True)
            if pagina is not None
        ]
        return min(_PPP, _ANCHO * PULGADA / max(*anchos, 1))

    def _mirar(self, vista: Vista) -> tuple[Distinto, Vista, list[int], Lienzo, Lienzo]:
        ppp = self._ppp(vista)
        vistos = [
            _ver(papel, pagina, desde, vista.alto, ppp)
            for papel, pagina, desde in zip(self._papeles, vista.paginas, vista.desde, strict=True)
        ]
        ancho, alto = max(uno.ancho for uno in vistos), max(uno.alto for uno in vistos)
        uno, otro = (del_tamano(visto, ancho, alto) for visto in vistos)
        return (
            distinto(uno, otro, round(vista.orilla * ppp / PULGADA)),
            vista,
            [visto.ancho for visto in vistos],
            uno,
            otro,
        )

    def _son_la_misma(self, vista: Vista) -> bool:
        uno, otro = vista.paginas
        if uno is None or otro is None or vista.desde != (0, 0) or vista.orilla:
            return False
        hay_marcas = any(
            marca.pagina == pagina
            for suyas, pagina in zip(self.marcas, vista.paginas, strict=True)
            for marca in suyas.values()
        )
        return not hay_marcas and self._papeles[0].huellas[uno] == self._papeles[1].huellas[otro]

    def pagina(self, posible: Vista, textos: list[str]) -> Armada | None:
        """None si ahí no cambia nada."""
        if self._son_la_misma(posible):
            self._miradas.append(posible)
            return None
        miradas = map(self._mirar, posible.posibles())
        dicho, vista, anchos, uno, otro = min(miradas, key=lambda mirada: mirada[0].puntos)
        self._miradas.append(vista)
        # Lo que está en los dos sale donde lo trae el de Varemo: ahí queda junto lo del equipo.
        numeros = [n for n in range(len(self._cuales)) if vista.trae(int(n not in self.marcas[0]), self._marca(n))]
        acomodo = dicho.parte > (_CASI_TODO if dicho.puntos < _POCOS else _OTRO_ACOMODO)
        if not numeros and (not self._todas if acomodo else dicho.puntos <= _NADA):
            return None
        suyo = uno if vista.paginas[1] is None else otro
        # De una celda cambió todo lo que dice; de un párrafo, nomás unas palabras.
        enteros = numeros if acomodo or self._por_celda else []
        cuadros = [cuadro for n in enteros if (cuadro := hallar(suyo, color(n)))]
        rojo = en_rojo(suyo, dicho, cuadros, solo_ahi=acomodo)
        # Cada uno con su ancho: el más angosto no lleva un hueco.
        anchos = [max(ancho, _ANGOSTO) for ancho in anchos]
        anchos.append(anchos[suyo is otro] if acomodo else max(anchos))
        tres = [del_tamano(cual, ancho, uno.alto) for cual, ancho in zip((uno, otro, rojo), anchos, strict=True)]
        return Armada(
            en_png(self._con_rotulos(tres, [*textos, "Lo distinto, en rojo"])),
            sorted(cosa for n in numeros for cosa in self._cuales[n]),
        )

    def _marca(self, numero: int) -> Marca | None:
        return self.marcas[0].get(numero) or self.marcas[1].get(numero)

    def sueltas(self) -> Iterator[Vista]:
        for numero, marca in sorted(self.marcas[1].items(), key=lambda una: una[1]):
            if numero not in self.marcas[0] and not any(vista.trae(1, marca) for vista in self._miradas):
                yield alrededor(marca, self._miradas)

    def _con_rotulos(self, lienzos: list[Lienzo], textos: list[str]) -> Lienzo:
        partes = []
        for lienzo, texto in zip(lienzos, textos, strict=True):
            ancho, alto = lienzo.ancho + 2 * _MARGEN, lienzo.alto + 2 * _MARGEN
            margen = liso(_MARGEN, lienzo.alto)
            cuerpo = del_tamano(en_fila([margen, lienzo, margen]), ancho, alto, _MARGEN)
            arriba = rotulo(self._aparte, texto, ancho, _ROTULO)
            partes += [Lienzo(ancho, alto + _ROTULO, arriba.puntos + cuerpo.puntos), liso(2, alto + _ROTULO, 205)]
        return en_fila(partes[:-1])
