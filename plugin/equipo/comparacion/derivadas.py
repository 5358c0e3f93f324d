"""Las cifras que cambian sólo porque cambió otra: se cuentan aparte."""

import re
from collections import defaultdict
from typing import Any

from openpyxl.utils import range_boundaries
from openpyxl.utils.cell import column_index_from_string, coordinate_from_string

from equipo.comparacion.papel import Celda
from expediente.nombres import plano

_REFERENCIA = re.compile(r"(?:'[^']+'!|[\w.]+!)?\$?[a-z]{1,3}\$?\d+(?::\$?[a-z]{1,3}\$?\d+)?")


def sale_de_otras(celda: Celda) -> bool:
    """Una fórmula que sólo junta otras celdas. Con una cifra tecleada adentro, ya dice algo suyo."""
    sin_celdas = _REFERENCIA.sub("", celda.formula)
    return bool(celda.formula) and sin_celdas != celda.formula and not re.search(r"\d{3}|\d\.\d", sin_celdas)


class Derivadas:
    def __init__(self) -> None:
        # De cada hoja de Varemo, las celdas que no son iguales: lo que sale de ellas también cambia.
        self._cambian: dict[str, set[tuple[int, int]]] = defaultdict(set)
        self._de_formula: list[tuple[dict[str, Any], Celda, Celda, str]] = []

    def cambia(self, hoja: str, lugar: str) -> None:
        if re.fullmatch(r"[A-Z]+\d+", lugar):
            letras, fila = coordinate_from_string(lugar)
            self._cambian[plano(hoja)].add((column_index_from_string(letras), fila))

    def puede_ser(self, distinta: dict[str, Any], una: Celda, otra: Celda, hoja: str) -> None:
        if una.formula and otra.formula:
            self._de_formula.append((distinta, una, otra, hoja))

    def decir(self) -> None:
        """Las que son: la misma fórmula en los dos."""
        for distinta, una, otra, hoja in self._de_formula:
            if _REFERENCIA.sub("R", una.formula) != _REFERENCIA.sub("R", otra.formula):
                continue
            if any(self._toca(referencia, hoja, una.lugar) for referencia in _REFERENCIA.findall(una.formula)):
                distinta["deriva"] = True

    def _toca(self, referencia: str, hoja: str, propia: str) -> bool:
        otra, _, rango = referencia.rpartition("!")
        try:
            c1, f1, c2, f2 = range_boundaries(rango.replace("$", "").upper())
        except ValueError:
            return False
        letras, fila = coordinate_from_string(propia)
        suya = (column_index_from_string(letras), fila)
        cambian = self._cambian[plano(otra.strip("'")) if otra else plano(hoja)]
        return any(c1 <= c <= c2 and f1 <= f <= f2 and (c, f) != suya for c, f in cambian)
