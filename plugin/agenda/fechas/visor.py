"""Las fechas de una auditoría y lo que se le pide al cliente, como las enseña el panel y como van en su copia."""

from collections.abc import Sequence
from datetime import date
from pathlib import Path
from typing import Any

from agenda.fechas.hitos import avisos, hitos, limite
from dudas.cliente.correo import correo
from dudas.cliente.lista import lista
from expediente import avance
from expediente.dias import dia
from expediente.legajo import abiertos, hechos


def _legajo(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    del_ano = avance.leer(trabajo, ejercicio)
    legajo, hasta = del_ano["legajo"], limite(del_ano)
    suyos = abiertos(legajo) if legajo.get("cerrado") else []
    return {
        "informe_fechado": (legajo.get("fechado") or {}).get("fecha"),
        "limite": hasta.isoformat() if hasta else None,
        "cerrado": cerrado.isoformat() if (cerrado := dia(legajo.get("cerrado"))) else None,
        "quien": legajo.get("cerro"),
        "cambio": next(iter(suyos), None),
        "otros_cambios": suyos[1:],
        "hechos": hechos(legajo),
    }


def ver(trabajo: Path, ejercicio: str, hoy: date, otras: Sequence[dict[str, Any]] = ()) -> dict[str, Any]:
    todos = hitos(trabajo, ejercicio, hoy, otras=otras)
    return {
        "ejercicio": ejercicio,
        "hoy": hoy.isoformat(),
        "calendario": todos,
        "avisos": avisos(todos),
        "solicitudes": lista(trabajo, ejercicio, hoy, otras),
        "correo": correo(trabajo, ejercicio, hoy, otras),
        "legajo": _legajo(trabajo, ejercicio),
    }
