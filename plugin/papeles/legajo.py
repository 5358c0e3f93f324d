"""
La copia de un papel en el legajo del equipo. Quien arma el legajo deja su índice:

    _control/legajo.json    {"2026": {"500 EFECTIVO/Bancos.xlsx": {"tipo": "papel", "de": "Bancos (500)"}}}
"""

import os
from pathlib import Path
from typing import Any

from expediente import alta
from expediente.archivos import leer_json
from papeles import corridas


def donde(trabajo: Path, corrida: str) -> dict[str, Any]:
    """`ruta`, o `motivo` si no hay ninguna; `sin_equipo` es que la auditoría no tiene dónde."""
    estado = corridas.leer(trabajo, corrida)
    ejercicio = str(estado.get("ejercicio") or "")
    carpetas = alta.leer(trabajo)["ejercicios"].get(ejercicio, {}).get("carpetas") or {}
    equipo = carpetas.get("equipo")
    if not equipo:
        return {"motivo": "sin_equipo"}
    casa = os.path.realpath(os.path.join(equipo, f"Legajo {ejercicio} (Varemo)"))
    indice = leer_json(Path(trabajo, "_control", "legajo.json")) or {}
    suyo = f"{estado.get('papel')} ({estado.get('rubro')})"
    copias = [
        ruta
        for relativa, una in (indice.get(ejercicio) or {}).items()
        if una.get("tipo") == "papel" and una.get("de") == suyo
        for ruta in [os.path.realpath(os.path.join(casa, relativa))]
        if ruta.startswith(casa + os.sep) and os.path.isfile(ruta)
    ]
    return {"ruta": max(copias, key=os.path.getmtime)} if copias else {"motivo": "falta"}
