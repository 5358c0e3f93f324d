"""
La ficha técnica con que empieza el instructivo de un papel:

    - **Qué comprueba:** que el saldo de cada cuenta de banco existe y es de la empresa.
    - **Normas:** NIA 505; NIA 520; NIF C-1
"""

import re
from pathlib import Path
from typing import NamedTuple

from expediente import Falla
from expediente.ficha import lo_que_dice
from papeles import instructivos

_COMPRUEBA = re.compile(r"^\W*qué comprueba\W+(.+?)\s*$", re.IGNORECASE | re.MULTILINE)
_NORMAS = re.compile(r"^\W*normas\W+(.+?)\s*$", re.IGNORECASE | re.MULTILINE)
POR_VERIFICAR = "(por verificar)"
# De qué parte de la norma se habla, o la que sigue de esa parte, como en «párrafos 8 y A13» o «fracciones III y V»: no es otra.
_PARTE = re.compile(r"párrafo|artículo|fracci[oó]n|apartado|inciso|a?\d|(?:[ivx]+|\w)\)?$", re.IGNORECASE)


class Ficha(NamedTuple):
    comprueba: str
    normas: list[str]
    por_verificar: bool
    papel: str = ""


def leer(texto: str) -> Ficha | None:
    comprueba, normas = _COMPRUEBA.search(texto), _NORMAS.search(texto)
    if not comprueba:
        return None
    dichas = normas[1] if normas else ""
    nombres = [n.replace(POR_VERIFICAR, "").strip(" .*") for n in re.split(r"[;,]| y ", dichas)]
    return Ficha(comprueba[1].strip(" *."), [n for n in nombres if n and not _PARTE.match(n)], POR_VERIFICAR in dichas)


def de_varemo() -> dict[str, Ficha]:
    """Las que trae esta versión, por el nombre de su papel."""
    return _de(instructivos.de_varemo())


def todas(trabajo: Path) -> dict[str, Ficha]:
    """Las mismas, con lo que diga la auditoría."""
    return _de(instructivos.todos(trabajo))


def _de(archivos: dict[str, Path]) -> dict[str, Ficha]:
    fichas = {}
    for papel, archivo in archivos.items():
        try:
            ficha = leer(lo_que_dice(archivo))
        except (Falla, OSError):
            continue
        if ficha:
            fichas[papel] = ficha._replace(papel=archivo.stem)
    return fichas
