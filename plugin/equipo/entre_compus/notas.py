"""La nota que cada compu deja de una auditoría: de qué empresa es, quién la lleva y qué se decidió.

    Varemo (para el equipo)/2026/0a1b2c3d4e5f/9f8e7d6c5b4a/auditoria.json

Ahí el 9f8e… es de la auditoría: una compu puede llevar dos, de empresas distintas, con la misma carpeta del equipo.
"""

import json
import re
from collections.abc import Collection, Iterator
from contextlib import suppress
from pathlib import Path
from typing import Any, NamedTuple

from cimientos.nube.acceso import Acceso
from cimientos.nube.cifrado import huella, plano

COMPARTIDA = "Varemo (para el equipo)"
NOTA = "auditoria.json"
# Lo que ahí se decidió, junto a su nota.
EN_COMUN = "en_comun.json"
COMPU = re.compile(r"[0-9a-f]{12}")


class Nota(NamedTuple):
    carpeta: Path
    dicho: dict[str, Any]

    def es_de(self, identidad: str) -> bool:
        return plano(self.dicho["identidad"]) == plano(identidad)


def carpeta_de(equipo: Path, ejercicio: str, compu: str, auditoria: str) -> Path:
    """`auditoria`, la huella con que la conoce la nube."""
    return equipo / COMPARTIDA / ejercicio / compu / auditoria[:12]


def guardado_de(trabajo: Path, ejercicio: str, compu: str) -> Path:
    """El último estado que llegó entero de esa compu, o el que dejó ésta."""
    return Path(trabajo, "_control", "de_otras", f"{ejercicio}-{compu}.json")


def esta_compu(acceso: Acceso) -> str:
    """Con lo que empieza la huella con que la conoce la nube."""
    return _corta(acceso, acceso.compu or "")


def sus_nombres(acceso: Acceso) -> list[str]:
    """El de hoy y los que tuvo antes de que la volvieran a invitar."""
    return [esta_compu(acceso), *(_corta(acceso, una) for una in acceso.antes)]


def _corta(acceso: Acceso, compu: str) -> str:
    return huella(acceso.llave, "compu", compu)[:12]


def nombre_de_la_compu() -> str:
    import socket

    sin_red = re.sub(r"\.(?:local|lan|home)$", "", socket.gethostname(), flags=re.IGNORECASE)
    return re.sub(r"[-_]+", " ", sin_red).strip()[:60].strip() or "Una compu"


def _leer(auditoria: Path) -> dict[str, Any] | None:
    """None si todavía no llega completa: cada archivo llega cuando puede."""
    try:
        dicho = json.loads((auditoria / NOTA).read_bytes()) if (auditoria / EN_COMUN).exists() else None
    except (OSError, ValueError):
        return None
    sana = isinstance(dicho, dict) and all(
        isinstance(dicho.get(campo), str) and dicho[campo] for campo in ("empresa", "identidad", "ejercicio")
    )
    return dicho if sana else None


def compus(equipo: Path, ejercicio: str) -> list[str]:
    """Las que dejaron algo ese año, de esta auditoría o de otra. Ninguna si la carpeta no contesta: vale lo último que llegó de cada una."""
    with suppress(OSError):
        return [compu.name for compu in _adentro(equipo / COMPARTIDA / ejercicio)]
    return []


def _adentro(carpeta: Path) -> list[Path]:
    """Las carpetas de una compu o de una auditoría: las dos se llaman con doce letras de su huella."""
    try:
        return sorted(una for una in carpeta.iterdir() if COMPU.fullmatch(una.name) and una.is_dir())
    except (FileNotFoundError, NotADirectoryError):
        return []


def _de_todas(equipo: Path, ejercicio: str | None) -> Iterator[Path]:
    """La de cada compu, en cada ejercicio."""
    casa = equipo / COMPARTIDA
    try:
        anos = [ejercicio] if ejercicio else sorted(ano.name for ano in casa.iterdir())
    except FileNotFoundError:
        return
    for ano in anos:
        yield from _adentro(casa / ano)


def leer(equipo: Path, ejercicio: str | None = None, menos: Collection[str] = ()) -> tuple[list[Nota], bool]:
    """
    Las de las otras compus, y si alguna todavía viene en camino. Las copias en conflicto no se leen. Falla si la carpeta no
    contesta: no es que nadie la lleve.
    """
    notas, en_camino = [], False
    for compu in _de_todas(equipo, ejercicio):
        if compu.name in menos:
            continue
        suyas = [*map(_leer, _adentro(compu))]
        notas += [Nota(compu, dicho) for dicho in suyas if dicho and dicho["ejercicio"] == compu.parent.name]
        en_camino = en_camino or not suyas or None in suyas
    return notas, en_camino
