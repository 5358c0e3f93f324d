"""Las fechas de la auditoría que dice una persona; las demás salen de las visitas y de lo que se pide.

    "fechas": {"informe": {"fecha": "2027-03-31", "quien": "Laura Campos", "anotada": …}}
"""

from pathlib import Path
from typing import Any

from expediente import Falla, avance
from expediente.dias import exigir_dia
from expediente.tiempos import ahora

CUALES = {
    "carta": "el día en que se firmó la carta de encargo",
    "independencia": "el día en que el equipo confirmó su independencia",
    "informe": "para cuándo se prometió el informe",
    "asamblea": "el día de la asamblea que aprueba los estados financieros",
    "dictamen": "para cuándo es el dictamen fiscal",
    "presentado": "el día en que se presentó el dictamen fiscal",
}
# Con ellas se fechó el informe: las demás siguen corriendo después de cerrar el legajo.
DEL_LEGAJO = ("carta", "independencia")


def _exigir_que_cambie(del_ano: dict[str, Any], cual: str) -> None:
    if cual in DEL_LEGAJO:
        avance.exigir_abierto(del_ano)


def anotar(
    trabajo: Path, ejercicio: str, cual: str, fecha: str, quien: str, de: list[str] | None = None
) -> dict[str, Any]:
    """`de`: de quiénes son las declaraciones de independencia; a quien llegue después le falta la suya."""
    if cual not in CUALES:
        raise Falla(f"Di cuál fecha es: {', '.join(CUALES)}.")
    anotada = {"fecha": exigir_dia(fecha).isoformat(), "quien": quien, "anotada": ahora(), **({"de": de} if de else {})}
    with avance.cambiar(trabajo, ejercicio) as del_ano:
        _exigir_que_cambie(del_ano, cual)
        del_ano.setdefault("fechas", {})[cual] = anotada
    return anotada


def quitar(trabajo: Path, ejercicio: str, cual: str) -> None:
    with avance.cambiar(trabajo, ejercicio) as del_ano:
        _exigir_que_cambie(del_ano, cual)
        if del_ano.get("fechas", {}).pop(cual, None) is None:
            raise Falla("Esa fecha no estaba anotada.")
