"""Los archivos de la carpeta del equipo que no se sabe si son del cliente o del despacho: mientras nadie lo decida, no
llegan a los papeles. Los halla `dudas/al_equipo/filtro.py`.

    {"ejercicios": {"2026": {"Balanzas/Cédula de la balanza.xlsx":
        {"desde": "2026-10-25", "motivo": "En duda", "es": "cliente", "quien": "Ana Solís", "fecha": "2026-11-03"}}}}
"""

from pathlib import Path
from typing import Any

from expediente import alta
from expediente.registro import Registro

FILTRO = Registro("filtro.json", {"ejercicios": {}}, lambda dato: isinstance(dato.get("ejercicios"), dict))


def leer(trabajo: Path, ejercicio: str) -> dict[str, dict[str, Any]]:
    return FILTRO.leer(trabajo)["ejercicios"].get(ejercicio) or {}


def no_llegan(trabajo: Path) -> list[str]:
    """Lo que nadie ha decidido y lo que resultó del despacho: quien hace un papel no los abre."""
    ejercicios = alta.leer(trabajo)["ejercicios"]
    return sorted(
        str(Path(espejo, "archivos", ruta))
        for ejercicio, suyos in FILTRO.leer(trabajo)["ejercicios"].items()
        if (espejo := (ejercicios.get(ejercicio, {}).get("espejos") or {}).get("equipo"))
        for ruta, uno in suyos.items()
        if uno.get("es") != "cliente"
    )
