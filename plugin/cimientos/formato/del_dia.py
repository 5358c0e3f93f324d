"""Las fórmulas de un libro que otro día dan otra cosa: las que piden la fecha de hoy o un número al azar, y las que salen de ellas."""

import re
from collections import defaultdict
from collections.abc import Iterator
from typing import Any

_DEL_DIA = re.compile(r"\b(?:today|now|rand|randbetween|randarray)\(")
# De éstas no se sabe qué celdas toman: cualquiera puede ser una del día.
_SIN_SABER = re.compile(r"\[|\b(?:indirect|offset)\(")
_ENTRE_COMILLAS = re.compile(r'"(?:[^"]|"")*"')
_LARGO = 16_384 * 2
_TODAS = 1_048_576

# Su hoja, y de qué columna y renglón a cuáles.
_Rango = tuple[str, int, int, int, int]


def _columna(letras: str) -> int:
    numero = 0
    for letra in letras:
        numero = 26 * numero + ord(letra) - 96
    return numero


def _hoja(nombre: str) -> str:
    return "".join(nombre.split()).casefold()


class _Toman:
    """Qué celdas toma cada fórmula, como las escribe `formula_pareja`."""

    def __init__(self, hojas: set[str], nombres: dict[str, str]) -> None:
        cuales = "|".join(sorted(map(re.escape, hojas), key=len, reverse=True))
        self._nombres = nombres
        self._nombre = re.compile(rf"(?<![\w.!])({'|'.join(map(re.escape, nombres))})(?![\w.(!])") if nombres else None
        self._lugar = re.compile(
            rf"(?:({cuales})!)?(?<![a-z0-9_.])\$?(?:([a-z]{{1,3}})\$?(\d+)(?::\$?([a-z]{{1,3}})\$?(\d+))?(?![\w(.!])"
            r"|([a-z]{1,3}):\$?([a-z]{1,3})(?![\w(.!])|(\d+):\$?(\d+)(?![\w.]))"
        )

    def entera(self, formula: str, vueltas: int = 4) -> str:
        """Con lo que dice cada nombre que usa."""
        sin_textos = _ENTRE_COMILLAS.sub('""', formula)
        if not self._nombre or not vueltas or not self._nombre.search(sin_textos):
            return sin_textos
        return self.entera(
            self._nombre.sub(lambda uno: f"({self._nombres[uno[1]].lstrip('=')})", sin_textos), vueltas - 1
        )

    def rangos(self, formula: str, en: str) -> Iterator[_Rango]:
        for hoja, c1, f1, c2, f2, de, a, desde, hasta in self._lugar.findall(formula):
            if c1:
                columnas, filas = sorted((_columna(c1), _columna(c2 or c1))), sorted((int(f1), int(f2 or f1)))
            elif de:
                columnas, filas = sorted((_columna(de), _columna(a))), [1, _TODAS]
            else:
                columnas, filas = [1, _LARGO], sorted((int(desde), int(hasta)))
            yield hoja or en, columnas[0], filas[0], columnas[1], filas[1]


def las_del_dia(dicho: dict[str, dict[str, Any]]) -> set[str]:
    """Por su celda: “Bancos!B7”. `dicho`, lo que dice el libro (`igual.lo_que_dice`)."""
    formulas = {cual: una for cual, una in dicho["celdas"].items() if isinstance(una, str) and una.startswith("=")}
    nombres = {cual.partition(" ")[0].casefold(): str(una) for cual, una in dicho["nombres"].items()}
    if not any(_DEL_DIA.search(una) for una in (*formulas.values(), *nombres.values())):
        return set()
    toman = _Toman({_hoja(cual.rpartition("!")[0]) for cual in dicho["celdas"]}, nombres)
    halladas, nuevas, quedan = set[str](), set[str](), dict[str, list[_Rango]]()
    for cual, una in formulas.items():
        entera = toman.entera(una)
        if _DEL_DIA.search(entera) or _SIN_SABER.search(entera):
            nuevas.add(cual)
        else:
            quedan[cual] = [*toman.rangos(entera, _hoja(cual.rpartition("!")[0]))]
    while nuevas:
        halladas |= nuevas
        lugares = defaultdict[str, set[tuple[int, int]]](set)
        for cual in nuevas:
            hoja, _, lugar = cual.rpartition("!")
            letras = lugar.rstrip("0123456789")
            lugares[_hoja(hoja)].add((_columna(letras.lower()), int(lugar[len(letras) :])))
        nuevas = {cual for cual, rangos in quedan.items() if any(_toca(uno, lugares) for uno in rangos)}
        for cual in nuevas:
            del quedan[cual]
    return halladas


def _toca(rango: _Rango, lugares: dict[str, set[tuple[int, int]]]) -> bool:
    hoja, c1, f1, c2, f2 = rango
    suyos = lugares.get(hoja)
    if not suyos:
        return False
    if (c1, f1) == (c2, f2):
        return (c1, f1) in suyos
    return any(c1 <= c <= c2 and f1 <= f <= f2 for c, f in suyos)
