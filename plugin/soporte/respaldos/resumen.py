"""Cómo va el respaldo de esta compu, para las demás."""

from typing import Any

from soporte.respaldos.corrida import estados

PEOR = ("falta", "nunca", "atrasado", "al_dia")


def de_la_compu(trabajos: list[str]) -> dict[str, Any] | None:
    suyas = [una for una in estados(trabajos) if una["estado"] != "prueba"]
    if not suyas:
        return None
    fechas = [(una.get("ultimo") or {}).get("fecha", "") for una in suyas]
    return {"estado": min((una["estado"] for una in suyas), key=PEOR.index), "ultimo": min(fechas) or None}
