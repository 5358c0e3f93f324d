"""Lo que el asistente anota de un papel ya terminado. De cada corrida es otro: al corregirlo se vuelve a anotar."""

from collections.abc import Iterable, Mapping
from pathlib import Path
from typing import Any, TypeVar

from expediente import Falla, avance
from expediente.nombres import plano
from expediente.tiempos import ahora

Uno = TypeVar("Uno", bound=Mapping[str, Any])


def el_papel(papeles: Iterable[Uno], *se_llama: str) -> Uno | None:
    """El que se llama justo así va antes que el de un área que lo nombra, como “Saldos iniciales de inventarios”."""
    nombres = [(plano(uno.get("nombre") or ""), uno) for uno in papeles]
    parecidos = (uno for nombre, uno in nombres if any(como in nombre for como in se_llama))
    return next((uno for nombre, uno in nombres if nombre in se_llama), None) or next(parecidos, None)


def exigir_terminado(papel: Uno | None, se_llama: str) -> Uno:
    if papel is None:
        raise Falla(
            f"En el alcance no está el papel “{se_llama.capitalize()}”: agrégalo, y anota lo que concluyó cuando esté hecho."
        )
    if papel.get("estado") not in ("listo", "revisado"):
        raise Falla(f"“{papel['nombre']}” todavía no está terminado: esto se anota cuando ya pasó su revisión.")
    return papel


def del_terminado(trabajo: Path, ejercicio: str, se_llama: str) -> dict[str, Any]:
    """De cuál es lo que se va a anotar."""
    del_ano = avance.leer(trabajo, ejercicio)
    avance.exigir_abierto(del_ano)
    papel = exigir_terminado(el_papel(del_ano["papeles"], se_llama), se_llama)
    return {"papel": papel["nombre"], "corrida": papel.get("corrida"), "fecha": ahora()}
