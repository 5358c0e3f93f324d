"""Qué documentos de las copias cita cada papel entregado, como ya se leyó: quien no abre ningún papel también lo sabe.

    {"2026": {"papeles": {"20261009-170000": {"cita": {"Estado.pdf": ["cliente/Bancos/Estado.pdf"]}, …}}, …}}

Lo escribe `firma/evidencia/citado.py`, que los abre.
"""

from contextlib import suppress
from pathlib import Path

from expediente import Falla
from expediente.archivos import leer_json


def ruta(trabajo: Path) -> Path:
    return Path(trabajo, "_control", "citado.json")


def lugares(trabajo: Path, ejercicio: str) -> set[str]:
    """En las copias, como `cliente/Bancos/Estado.pdf`."""
    with suppress(Falla, AttributeError, KeyError, TypeError):
        papeles = leer_json(ruta(trabajo))[ejercicio]["papeles"].values()
        return {str(lugar) for papel in papeles for suyos in papel["cita"].values() for lugar in suyos}
    return set()


def donde_estaba(trabajo: Path, ejercicio: str, corrida: str) -> dict[str, list[str]]:
    """Cada documento que cita ese papel, cuando se leyó."""
    with suppress(Falla, AttributeError, KeyError, TypeError):
        suyos = leer_json(ruta(trabajo))[ejercicio]["papeles"][corrida]["cita"]
        return {str(documento): [*map(str, lugares)] for documento, lugares in suyos.items()}
    return {}
