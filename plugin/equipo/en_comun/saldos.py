"""Quién auditó el año anterior: se dice en una compu, y vale en todas."""

from pathlib import Path
from typing import Any

from expediente.dias import dia
from expediente.saldos import AUDITO, SALDOS, del_ano

ANTERIOR = "saldos/anterior"
CAMPOS = ("fuente", "quien", "cuando")
QUIEN = {"nadie": "nadie", "despacho": "este despacho", "nueva": "nadie: la empresa empezó ese año"}


def leer(trabajo: Path, ejercicio: str) -> dict[str, tuple[Any, str]]:
    dicho = del_ano(trabajo, ejercicio).get("anterior")
    return {ANTERIOR: (dicho, str(dicho.get("cuando") or ""))} if dicho else {}


def sano(lugar: str, valor: dict[str, Any]) -> bool:
    dichos = all(isinstance(valor.get(campo), str) for campo in CAMPOS) and isinstance(valor.get("nombre", ""), str)
    return lugar == ANTERIOR and valor.get("audito") in AUDITO and dichos and bool(dia(valor["cuando"]))


def poner(trabajo: Path, ejercicio: str, cambios: dict[str, tuple[Any, Any]]) -> set[str]:
    with SALDOS.cambiar(trabajo) as dato:
        suyo = dato["ejercicios"].setdefault(ejercicio, {})
        puestos = {lugar for lugar, (antes, _) in cambios.items() if suyo.get("anterior") == antes}
        for lugar in puestos:
            suyo["anterior"] = cambios[lugar][1]
    return puestos


def donde(_lugar: str, _valor: dict[str, Any]) -> str:
    return "Quién auditó el año anterior"


def en_palabras(valor: dict[str, Any]) -> str:
    return QUIEN.get(valor["audito"]) or valor.get("nombre") or "otro despacho"
