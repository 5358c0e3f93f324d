"""Todo lo que hay que corregirle a un papel, de una vez: cada intento lo escribe completo, y gasta del límite.

    fallas = Fallas()
    for renglon in renglones:
        with fallas.junta():
            revisar(renglon)
    fallas.exigir_que_no_haya()
"""

from collections.abc import Iterator
from contextlib import contextmanager

from expediente import Falla

LAS_QUE_SE_DICEN = 12


class Fallas:
    def __init__(self) -> None:
        self._dichas: dict[str, None] = {}

    @contextmanager
    def junta(self) -> Iterator[None]:
        try:
            yield
        except Falla as falla:
            self._dichas[str(falla)] = None

    def exigir_que_no_haya(self) -> None:
        dichas = [*self._dichas]
        if len(dichas) > LAS_QUE_SE_DICEN:
            dichas[LAS_QUE_SE_DICEN:] = [f"Y {len(dichas) - LAS_QUE_SE_DICEN} más."]
        if dichas:
            raise Falla("\n".join(dichas))
