"""Lo que el SAT tiene de la empresa: bajarlo con su e.firma, compararlo con lo del cliente y buscar a sus
proveedores en la lista del 69-B. Se queda en esta compu, junto a la copia de la carpeta del cliente.
"""

from pathlib import Path


def lugar(trabajo: Path, ejercicio: str) -> Path:
    return Path(f"{trabajo} (espejos)", ejercicio, "sat")


def registro(trabajo: Path, ejercicio: str) -> Path:
    """En qué va. No está si nunca se le ha pedido nada al SAT."""
    return lugar(trabajo, ejercicio) / "bajada.json"


def retirados(trabajo: Path, ejercicio: str) -> Path:
    """Lo que se bajó y resultó de otra empresa."""
    return lugar(trabajo, ejercicio) / "retirados"
