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
# «NIA 500 y 505» son dos.
_DE_LAS_MISMAS = re.compile(r"NIA \d{3}\b|NIF [A-E]-\d")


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
    nombres: list[str] = []
    for dicha in re.split(r"[;,]| y ", dichas):
        nombre = dicha.replace(POR_VERIFICAR, "").strip(" .*")
        completo = f"{nombres[-1][:4]}{nombre}" if nombres else ""
        if _DE_LAS_MISMAS.match(completo):
            nombres.append(completo)
        elif nombre and not _PARTE.match(nombre):
            nombres.append(nombre)
    return Ficha(comprueba[1].strip(" *."), nombres, POR_VERIFICAR in dichas)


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
