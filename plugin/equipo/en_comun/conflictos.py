"""Las copias en conflicto: una segunda versión que OneDrive, u otro servicio, deja junto al archivo bueno.

    «estado (1).json», «estado-MacBook de Ana.json», «estado (Conflicto de Ana 2026-10-09).json», «0a1b2c3d4e5f (1)»

Nunca se leen, se mueven ni se borran: sólo se dice que están.
"""

import os
import re
from pathlib import Path
from typing import Any, NamedTuple

from equipo.entre_compus.notas import COMPARTIDA, COMPU

SUYOS = ("auditoria.json", "en_comun.json", "estado.json")
DE_MAS = re.compile(r" ?\([^()]{1,80}\)|[-_ ][^/]{1,80}")


class Copia(NamedTuple):
    nombre: str
    buena: str
    """En la carpeta del equipo."""
    carpeta: str
    """De qué compu es lo que trae."""
    compu: str
    sin_buena: bool

    @property
    def ruta(self) -> str:
        return f"{self.carpeta}/{self.nombre}"


def _copia_de(nombre: str, buenos: tuple[str, ...]) -> str | None:
    for bueno in buenos:
        base, punto, tipo = bueno.partition(".")
        if nombre.startswith(base) and nombre.endswith(punto + tipo):
            if DE_MAS.fullmatch(nombre[len(base) : len(nombre) - len(punto + tipo)]):
                return bueno
    return None


def _nombres(carpeta: Path) -> list[str]:
    try:
        return sorted(os.listdir(carpeta))
    except OSError:
        return []


def _de_carpeta(nombre: str) -> str | None:
    buena, de_mas = nombre[:12], nombre[12:]
    return buena if COMPU.fullmatch(buena) and DE_MAS.fullmatch(de_mas) else None


def hallar(equipo: Path, ejercicio: str, auditoria: str) -> list[Copia]:
    ano, suya = f"{COMPARTIDA}/{ejercicio}", auditoria[:12]
    del_ano = _nombres(equipo / ano)
    copias = []
    for nombre in del_ano:
        if COMPU.fullmatch(nombre):
            de_la_compu, adentro = _nombres(equipo / ano / nombre), f"{ano}/{nombre}/{suya}"
            hay = _nombres(equipo / adentro) if suya in de_la_compu else []
            copias += [
                *(
                    Copia(uno, suya, f"{ano}/{nombre}", nombre, not hay)
                    for uno in de_la_compu
                    if _de_carpeta(uno) == suya
                ),
                *(
                    Copia(uno, buena, adentro, nombre, buena not in hay)
                    for uno in hay
                    if (buena := _copia_de(uno, SUYOS))
                ),
            ]
        elif de := _de_carpeta(nombre):
            copias.append(Copia(nombre, de, ano, de, de not in del_ano))
    return copias


def por_decir(
    copias: list[Copia], ya: list[str], compu: str, quienes: dict[str, Any], cuando: str
) -> list[dict[str, Any]]:
    return [
        {
            "cuando": cuando,
            "de": quienes.get(copia.compu) or {"compu": copia.compu},
            "que": "conflicto",
            "mia": copia.compu == compu,
            "copia": copia.nombre,
            "carpeta": copia.carpeta,
            "buena": copia.buena,
            "sin_buena": copia.sin_buena,
        }
        for copia in copias
        if copia.ruta not in ya
    ]
