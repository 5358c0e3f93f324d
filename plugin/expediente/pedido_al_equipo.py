"""Los mensajes que se le mandaron al equipo del despacho, por ejercicio.

    {"2026": {"mandado": {"fecha": …, "quien": …, "firma": …, "cosas": ["P4"]}, "historial": [lo mismo]}}
"""

from collections.abc import Iterable
from pathlib import Path
from typing import Any

from expediente.ajeno import A_LA_VISTA
from expediente.registro import Registro
from expediente.tiempos import ahora

MANDADOS = Registro(
    "pedir_al_equipo.json", {}, lambda dato: all(isinstance(uno, dict) for uno in dato.values()), ajeno=A_LA_VISTA
)


def leer(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    suyo = {"mandado": None, "historial": [], **MANDADOS.leer(trabajo).get(ejercicio, {})}
    # Los mensajes de antes dicen aparte cuáles pendientes llevaban.
    return {
        **suyo,
        "historial": [{**uno, "cosas": uno.get("pendientes") or uno.get("cosas") or []} for uno in suyo["historial"]],
    }


def anotar(trabajo: Path, ejercicio: str, quien: str, firma: str, cosas: Iterable[str]) -> None:
    """`firma` distingue lo que se pidió: con otra, el mensaje ya es otro."""
    mandado = {"fecha": ahora(), "quien": quien, "firma": firma, "cosas": list(cosas)}
    with MANDADOS.cambiar(trabajo) as dato:
        suyo = dato.setdefault(ejercicio, {})
        suyo["mandado"] = mandado
        suyo.setdefault("historial", []).append(mandado)
