"""Si la auditoría se puede hacer: lo decide quien firma en una compu, y vale en todas."""

from pathlib import Path
from typing import Any

from expediente.auditable import AUDITABLE, SALIDAS, ya_se_pregunta
from expediente.dias import dia

SE_PUEDE = "auditable/decision"
CAMPOS = ("salida", "razon", "nombre", "fecha")


def leer(trabajo: Path, ejercicio: str) -> dict[str, tuple[Any, str]]:
    decision = AUDITABLE.del_ano(trabajo, ejercicio).get("decision")
    return {SE_PUEDE: (decision, str(decision.get("fecha") or ""))} if decision else {}


def sano(lugar: str, valor: dict[str, Any]) -> bool:
    dichos = all(isinstance(valor.get(campo), str) for campo in CAMPOS)
    salidas = dichos and valor["salida"] in SALIDAS and valor.get("recomendaba") in (None, *SALIDAS)
    return lugar == SE_PUEDE and salidas and bool(dia(valor["fecha"]))


def poner(trabajo: Path, ejercicio: str, cambios: dict[str, tuple[Any, Any]]) -> set[str]:
    puestos = {lugar for lugar, dos in cambios.items() if AUDITABLE.decidido_en_otra(trabajo, ejercicio, *dos)}
    for lugar in puestos:
        ya_se_pregunta(trabajo, ejercicio, cambios[lugar][1])
    return puestos


def donde(_lugar: str, _valor: dict[str, Any]) -> str:
    return "Si la auditoría se puede hacer"


def en_palabras(valor: dict[str, Any]) -> str:
    return f"{SALIDAS[valor['salida']].titulo.lower()}, decidió {valor['nombre']}"
