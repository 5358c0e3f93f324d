"""Si un archivo de la carpeta del equipo es del cliente o del despacho: se decide en una compu, y vale en todas.

Cada compu tiene su copia de esa carpeta: entre ellas, el archivo se reconoce por su lugar y por lo que pesa.
"""

import unicodedata
from pathlib import Path, PurePosixPath
from typing import Any

from expediente import filtro
from expediente.dias import dia

CAMPOS = ("es", "quien", "fecha")
SON = {"cliente": "es del cliente", "despacho": "es del despacho"}


def _lugares(suyos: dict[str, dict[str, Any]]) -> dict[str, dict[str, Any]]:
    """En una Mac las letras con acento se guardan de otro modo: es el mismo archivo."""
    return {f"filtro/{uno.get('pesa')}/{unicodedata.normalize('NFC', ruta)}": uno for ruta, uno in suyos.items()}


def _valor(uno: dict[str, Any] | None) -> dict[str, Any] | None:
    return {campo: uno.get(campo) for campo in CAMPOS} if uno and "es" in uno else None


def leer(trabajo: Path, ejercicio: str) -> dict[str, tuple[Any, str]]:
    suyos = _lugares(filtro.leer(trabajo, ejercicio))
    return {lugar: (valor, "") for lugar, uno in suyos.items() if (valor := _valor(uno))}


def sano(lugar: str, valor: dict[str, Any]) -> bool:
    return valor.get("es") in SON and isinstance(valor.get("quien"), str) and bool(dia(valor.get("fecha")))


def poner(trabajo: Path, ejercicio: str, cambios: dict[str, tuple[Any, Any]]) -> set[str]:
    """El que todavía no llega a la copia de esta compu se pone cuando llegue."""
    if not cambios.keys() & _lugares(filtro.leer(trabajo, ejercicio)).keys():
        return set()
    puestos = set()
    with filtro.FILTRO.cambiar(trabajo) as dato:
        for lugar, uno in _lugares(dato["ejercicios"].get(ejercicio) or {}).items():
            if lugar in cambios and _valor(uno) == cambios[lugar][0]:
                uno.update({campo: cambios[lugar][1][campo] for campo in CAMPOS})
                puestos.add(lugar)
    return puestos


def donde(lugar: str, _valor: dict[str, Any]) -> str:
    return f"“{PurePosixPath(lugar).name}”"


def en_palabras(valor: dict[str, Any]) -> str:
    return SON[valor["es"]]
