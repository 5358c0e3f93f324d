"""Cómo va el respaldo de esta compu, para las demás."""

from typing import Any

from soporte.respaldos.corrida import estados
from soporte.respaldos.hacer import no_sirvio

PEOR = ("falta", "nunca", "atrasado", "al_dia")


def de_la_compu(trabajos: list[str]) -> dict[str, Any] | None:
    suyas = [una for una in estados(trabajos) if una["estado"] != "prueba"]
    if not suyas:
        return None
    fechas = [(una.get("ultimo") or {}).get("fecha", "") for una in suyas]
    # El que se perdió o no pasó su prueba no respalda a nadie.
    como_van = ("falta" if no_sirvio(una) else una["estado"] for una in suyas)
    return {"estado": min(como_van, key=PEOR.index), "ultimo": min(fechas) or None}
