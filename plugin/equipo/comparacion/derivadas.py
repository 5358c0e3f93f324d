"""Las cifras que cambian sólo porque cambió otra: se cuentan aparte."""

import re
from collections import defaultdict
from typing import Any, NamedTuple

from openpyxl.utils.cell import column_index_from_string, coordinate_from_string

from cimientos.formato.rangos import orillas
from equipo.comparacion.emparejar import es_total
from equipo.comparacion.papel import Celda, Renglon
from expediente.nombres import plano

_REFERENCIA = re.compile(r"(?:'[^']+'!|[\w.]+!)?\$?[a-z]{1,3}\$?\d+(?::\$?[a-z]{1,3}\$?\d+)?")


def sale_de_otras(celda: Celda) -> bool:
    """Una fórmula que sólo junta otras celdas. Con una cifra tecleada adentro, ya dice algo suyo."""
    sin_celdas = _REFERENCIA.sub("", celda.formula)
    return bool(celda.formula) and sin_celdas != celda.formula and not re.search(r"\d{3}|\d\.\d", sin_celdas)


class _Cifra(NamedTuple):
    """Una que no es igual en los dos."""

    distinta: dict[str, Any]
    una: Celda
    otra: Celda
    renglon: Renglon

    def cuanto(self) -> float:
        return float(self.distinta.get("diferencia", 0))


class Derivadas:
    def __init__(self) -> None:
        # De cada hoja de Varemo, las celdas que no son iguales: lo que sale de ellas también cambia.
        self._cambian: dict[str, set[tuple[int, int]]] = defaultdict(set)
        self._cifras: list[_Cifra] = []

    def cambia(self, hoja: str, lugar: str) -> None:
        if re.fullmatch(r"[A-Z]+\d+", lugar):
            letras, fila = coordinate_from_string(lugar)
            self._cambian[plano(hoja)].add((column_index_from_string(letras), fila))

    def puede_ser(self, distinta: dict[str, Any], una: Celda, otra: Celda, renglon: Renglon) -> None:
        self._cifras.append(_Cifra(distinta, una, otra, renglon))

    def decir(self) -> None:
        for cifra in self._cifras:
            if self._es_la_misma_formula(cifra) or self._es_su_total(cifra):
                cifra.distinta["deriva"] = True

    def _es_la_misma_formula(self, cifra: _Cifra) -> bool:
        una, otra = cifra.una.formula, cifra.otra.formula
        hoja, lugar = cifra.renglon.hoja, cifra.una.lugar
        return (
            bool(una and otra)
            and _REFERENCIA.sub("R", una) == _REFERENCIA.sub("R", otra)
            and any(self._toca(referencia, hoja, lugar) for referencia in _REFERENCIA.findall(una))
        )

    def _es_su_total(self, cifra: _Cifra) -> bool:
        """Cada quien suma a su manera: cambia lo mismo que los renglones de su columna."""
        if not es_total(cifra.renglon):
            return False
        de_su_columna = [
            otra.cuanto()
            for otra in self._cifras
            if (otra.renglon.hoja, otra.una.columna) == (cifra.renglon.hoja, cifra.una.columna)
            and not es_total(otra.renglon)
        ]
        return any(abs(cifra.cuanto() - cambio) < 1 for cambio in (*de_su_columna, sum(de_su_columna)) if cambio)

    def _toca(self, referencia: str, hoja: str, propia: str) -> bool:
        otra, _, rango = referencia.rpartition("!")
        try:
            c1, f1, c2, f2 = orillas(rango.replace("$", "").upper())
        except ValueError:
            return False
        letras, fila = coordinate_from_string(propia)
        suya = (column_index_from_string(letras), fila)
        cambian = self._cambian[plano(otra.strip("'")) if otra else plano(hoja)]
        return any(c1 <= c <= c2 and f1 <= f <= f2 and (c, f) != suya for c, f in cambian)
