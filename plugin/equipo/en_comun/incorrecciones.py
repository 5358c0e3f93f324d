"""Lo que quien firma concluye de lo que la empresa no corrige: lo escribe en una compu, y vale en todas."""

from pathlib import Path
from typing import Any

from expediente.dias import dia
from expediente.incorrecciones import INCORRECCIONES

SIN_CORREGIR = "incorrecciones/socio"
CAMPOS = ("conclusion", "vio", "nombre", "persona_id", "fecha")


def leer(trabajo: Path, ejercicio: str) -> dict[str, tuple[Any, str]]:
    suya = INCORRECCIONES.del_ano(trabajo, ejercicio).get(INCORRECCIONES.campo)
    return {SIN_CORREGIR: (suya, str(suya.get("fecha") or ""))} if suya else {}


def sano(lugar: str, valor: dict[str, Any]) -> bool:
    return (
        lugar == SIN_CORREGIR
        and all(isinstance(valor.get(campo), str) for campo in CAMPOS)
        and bool(dia(valor["fecha"]))
    )


def poner(trabajo: Path, ejercicio: str, cambios: dict[str, tuple[Any, Any]]) -> set[str]:
    return {lugar for lugar, dos in cambios.items() if INCORRECCIONES.decidido_en_otra(trabajo, ejercicio, *dos)}


def donde(_lugar: str, _valor: dict[str, Any]) -> str:
    return "Las incorrecciones sin corregir"


def en_palabras(valor: dict[str, Any]) -> str:
    return f"{valor['nombre']} concluyó: “{valor['conclusion']}”"
