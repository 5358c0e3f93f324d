"""Lo que un archivo no puede llevar, dicho de una vez: quien lo hizo lo corrige todo en un solo intento."""

from collections.abc import Iterable
from typing import NamedTuple

_LAS_QUE_SE_DICEN = 8
# Uno hecho para eso trae miles.
_CABEN = 200


class Falta(NamedTuple):
    que: str
    como: str = ""
    """Vacío: se le quita."""


def en_palabras(faltas: Iterable[Falta]) -> str:
    """Las que se arreglan igual van juntas. Vacío si no hay ninguna."""
    juntas = dict[str, dict[str, None]]()
    for falta in faltas:
        juntas.setdefault(falta.como, {})[falta.que] = None
        if sum(map(len, juntas.values())) == _CABEN:
            break
    dichas = []
    for como, cuales in juntas.items():
        mas = len(cuales) - _LAS_QUE_SE_DICEN
        unas = [*[*cuales][:_LAS_QUE_SE_DICEN], *([f"y {mas} más"] if mas > 0 else [])]
        dichas.append(f"{'; '.join(unas)}: {como}" if como else f"quítale {'; '.join(unas)}")
    return dichas[0] if len(dichas) == 1 else "".join(f"\n- {una}" for una in dichas)
