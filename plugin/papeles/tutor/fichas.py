"""
La ficha técnica con que empieza el instructivo de un papel:

    - **Qué comprueba:** que el saldo de cada cuenta de banco existe y es de la empresa.
    - **Normas:** NIA 505; NIA 520; NIF C-1
"""

import re
from pathlib import Path
from typing import NamedTuple

from papeles import instructivos

_COMPRUEBA = re.compile(r"^\W*qué comprueba\W+(.+?)\s*$", re.IGNORECASE | re.MULTILINE)
_NORMAS = re.compile(r"^\W*normas\W+(.+?)\s*$", re.IGNORECASE | re.MULTILINE)
POR_VERIFICAR = "(por verificar)"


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
    return Ficha(comprueba[1].strip(" *."), [n for n in nombres if n], POR_VERIFICAR in dichas)


def todas(trabajo: Path) -> dict[str, Ficha]:
    """Por el nombre de su papel."""
    fichas = {}
    for papel, archivo in instructivos.todos(trabajo).items():
        try:
            ficha = leer(archivo.read_text(encoding="utf-8"))
        except (OSError, UnicodeDecodeError):
            continue
        if ficha:
            fichas[papel] = ficha._replace(papel=archivo.stem)
    return fichas
