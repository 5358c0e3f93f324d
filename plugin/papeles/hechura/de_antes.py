"""Qué entregó una corrida de antes, que no lo anotaba: lo que nombra su reporte o, si no nombra nada, lo que se llama como su
plantilla."""

import os
import re
import unicodedata
from collections.abc import Iterable, Iterator
from pathlib import Path
from typing import Any

from expediente.archivos import leer

NIVELES = 6
_DEL_ASISTENTE = r"""[^/`"“”«»|\n]*?\(AGENTE\)\.(?:xlsx|xlsm|xls|docx|doc|md)"""


def _parejo(nombre: str) -> str:
    return unicodedata.normalize("NFC", nombre).lower().strip()


def _archivos(carpeta: Path, niveles: int = NIVELES) -> Iterator[Path]:
    try:
        suyos = sorted(os.scandir(carpeta), key=lambda uno: uno.name)
    except OSError:
        return
    for uno in suyos:
        if uno.name.startswith((".", "~$")):
            continue
        if uno.is_file(follow_symlinks=False):
            yield Path(uno.path)
        elif niveles and uno.is_dir(follow_symlinks=False):
            yield from _archivos(Path(uno.path), niveles - 1)


def _los_que_nombra(dicho: str, archivos: Iterable[Path]) -> list[Path]:
    """El renglón del reporte puede llevar el nombre al final de una frase, o entre asteriscos: es el más largo que quepa."""
    texto = " ".join(_parejo(dicho).split())
    # Preparar una búsqueda por cada archivo tarda: son los de todos los años.
    caben = [uno for uno in archivos if texto.endswith(_parejo(uno.name))]
    caben = [uno for uno in caben if re.search(rf"(?<!\w){re.escape(_parejo(uno.name))}$", texto)]
    largo = max((len(_parejo(uno.name)) for uno in caben), default=0)
    return [uno for uno in caben if len(_parejo(uno.name)) == largo]


def lo_que_entrego(trabajo: Path, corrida: Path, estado: dict[str, Any]) -> list[str]:
    """Su papel, relativo a la auditoría; vacío si no se sabe."""
    try:
        reporte = unicodedata.normalize("NFC", leer(corrida / "reporte.md").decode("utf-8", "replace"))
    except OSError:
        reporte = ""
    plantilla = Path(str(estado.get("plantilla") or "").replace("\\", "/")).stem
    if not reporte and not plantilla:
        return []
    archivos = [*_archivos(trabajo / "entregas")]
    hallados = [
        uno for dicho in re.findall(_DEL_ASISTENTE, reporte, re.IGNORECASE) for uno in _los_que_nombra(dicho, archivos)
    ]

    def de_la_plantilla(uno: Path) -> bool:
        return bool(plantilla) and _parejo(uno.stem) == _parejo(f"{plantilla} (AGENTE)")

    hallados = hallados or [*filter(de_la_plantilla, archivos)]
    # El reporte puede nombrar otros papeles, y dos rubros pueden tener uno que se llame igual.
    rubro, ejercicio = str(estado.get("rubro") or ""), str(estado.get("ejercicio") or "")
    for es in (
        lambda uno: bool(rubro) and rubro in (parte.split(" ")[0] for parte in uno.parts),
        de_la_plantilla,
        lambda uno: ejercicio in uno.parts,
    ):
        hallados = [*filter(es, hallados)] or hallados
    return [max(hallados, key=lambda uno: uno.stat().st_mtime).relative_to(trabajo).as_posix()] if hallados else []
