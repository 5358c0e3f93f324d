"""Los saldos con que arranca cada ejercicio: por ahora, quién auditó el año anterior."""

from pathlib import Path
from typing import Any

from expediente.registro import Registro
from expediente.tiempos import ahora

AUDITO = ("otro", "nadie", "despacho")


def _sano(dato: dict[str, Any]) -> bool:
    return isinstance(dato.get("ejercicios"), dict)


SALDOS = Registro("saldos_iniciales.json", {"version": 1, "ejercicios": {}}, _sano)


def anotar_anterior(trabajo: Path, ejercicio: str, audito: str, fuente: str, quien: str) -> dict[str, str]:
    dicho = {"audito": audito, "fuente": fuente, "quien": quien, "cuando": ahora()}
    with SALDOS.cambiar(trabajo) as saldos:
        saldos["ejercicios"].setdefault(ejercicio, {})["anterior"] = dicho
    return dicho
