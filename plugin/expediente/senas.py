"""Con qué sabe la nube que una compu de verdad lleva esta auditoría, y no sólo lo dice.

    {"ejercicios": {"2026": {"mia": "5f4e3d…", "de_otras": ["9a8b7c…"]}}}

Cada compu deja la suya en la carpeta del equipo, que sólo abre quien la lleva, y anuncia la auditoría con las que ahí halló.
"""

import os
from collections.abc import Iterable
from contextlib import suppress
from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.ajeno import DE_VAREMO
from expediente.registro import Registro

LARGO = 16


def _es_sena(dicha: object) -> bool:
    return isinstance(dicha, str) and len(dicha) == 2 * LARGO and set(dicha) <= set("0123456789abcdef")


def _sano(dato: dict[str, Any]) -> bool:
    return all(
        all(map(_es_sena, [*([uno["mia"]] if "mia" in uno else []), *uno.get("de_otras", [])]))
        for uno in dato["ejercicios"].values()
    )


SENAS = Registro("senas.json", {"ejercicios": {}}, _sano, ajeno=DE_VAREMO)


def _del_ano(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    return SENAS.leer(trabajo)["ejercicios"].get(ejercicio, {})


def mia(trabajo: Path, ejercicio: str) -> str | None:
    """La que nació con esta carpeta de trabajo: va con ella si se la llevan a otra compu. None si no se pudo guardar."""
    with suppress(Falla, OSError):
        if not _del_ano(trabajo, ejercicio).get("mia"):
            with SENAS.cambiar(trabajo) as dato:
                dato["ejercicios"].setdefault(ejercicio, {}).setdefault("mia", os.urandom(LARGO).hex())
        return _del_ano(trabajo, ejercicio)["mia"]
    return None


def todas(trabajo: Path, ejercicio: str) -> list[str]:
    if suya := mia(trabajo, ejercicio):
        return [suya, *_del_ano(trabajo, ejercicio).get("de_otras", [])]
    return []


def conocer(trabajo: Path, ejercicio: str, dichas: Iterable[object]) -> bool:
    """Las que dejaron las demás. Contesta si alguna es nueva: mientras la nube no la reciba, no las sabe juntas."""
    nuevas = {una for una in dichas if isinstance(una, str) and _es_sena(una)} - {*todas(trabajo, ejercicio)}
    if nuevas:
        with SENAS.cambiar(trabajo) as dato:
            suyo = dato["ejercicios"].setdefault(ejercicio, {})
            suyo["de_otras"] = sorted({*suyo.get("de_otras", []), *nuevas})
    return bool(nuevas)
