"""Los archivos de la carpeta del equipo que no se sabe si son del cliente o del despacho: mientras nadie lo decida, no
llegan a los papeles. Los halla `dudas/al_equipo/filtro.py`.

    {"ejercicios": {"2026": {"Balanzas/Cédula de la balanza.xlsx":
        {"desde": "2026-10-25", "motivo": "En duda", "pesa": 18200, "cambio": 1792900000000000000,
         "es": "cliente", "quien": "Ana Solís", "fecha": "2026-11-03"}}}}

Con lo que pesa y cuándo cambió se reconoce, aunque se llame de otro modo. De lo decidido no se olvida nada.
"""

from collections.abc import Iterator
from pathlib import Path
from typing import Any

from expediente import alta
from expediente.registro import Registro


def _sano(dato: dict[str, Any]) -> bool:
    anos = dato.get("ejercicios")
    return isinstance(anos, dict) and all(
        isinstance(suyos, dict) and all(isinstance(uno, dict) for uno in suyos.values()) for suyos in anos.values()
    )


FILTRO = Registro(
    "filtro.json", {"ejercicios": {}}, _sano, ajeno="Lo que detuvo el filtro lo decide alguien en su tarjeta."
)


def leer(trabajo: Path, ejercicio: str) -> dict[str, dict[str, Any]]:
    return FILTRO.leer(trabajo)["ejercicios"].get(ejercicio) or {}


def _lo_dicho(trabajo: Path) -> Iterator[tuple[str, dict[str, Any]]]:
    """De cada archivo de todos los años, dónde va en su copia."""
    suya = alta.leer(trabajo)
    for ejercicio, suyos in FILTRO.leer(trabajo)["ejercicios"].items():
        if espejo := alta.de_ese_ano(suya, ejercicio)["espejos"].get("equipo"):
            yield from ((str(Path(espejo, "archivos", ruta)), uno) for ruta, uno in suyos.items())


def no_llegan(trabajo: Path) -> list[str]:
    """Lo que nadie ha decidido y lo que resultó del despacho: quien hace un papel no los abre."""
    return sorted(lugar for lugar, uno in _lo_dicho(trabajo) if uno.get("es") != "cliente" and Path(lugar).exists())


def del_cliente(trabajo: Path) -> set[str]:
    """Lo que alguien dijo que es del cliente, aunque se llame como un papel del equipo."""
    return {lugar for lugar, uno in _lo_dicho(trabajo) if uno.get("es") == "cliente"}
