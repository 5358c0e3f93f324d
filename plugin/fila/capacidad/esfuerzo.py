"""Con qué esfuerzo va un papel, según cómo le ha ido.

Lo normal tarda la tercera parte, pero sólo se ofrece solo cuando se ha medido contra lo de a fondo con el
modelo de hoy. Mientras nadie lo mida, todo va a fondo; normal, sólo si alguien lo pide.
"""

from collections.abc import Sequence
from typing import Any

from dudas.cliente.palabras import seguida
from expediente.calificacion import DE_FONDO
from fila.capacidad.historia import Corrida
from fila.capacidad.papeles import completa, esfuerzo_de

FIRME = 3


def _calificadas(corridas: Sequence[Corrida]) -> list[Corrida]:
    return [corrida for corrida in corridas if completa(corrida) and corrida.get("resultado")]


def estado_de(corridas: Sequence[Corrida]) -> dict[str, Any]:
    """Cómo va un papel, con su razón y cuántas lleva normal sin falla."""
    calificadas = _calificadas(corridas)
    if not calificadas:
        return {"estado": "nuevo", "razon": "todavía no tiene corridas calificadas", "seguidas": 0}
    normales = [corrida for corrida in calificadas if esfuerzo_de(corrida) == "medium"]
    seguidas = 0
    for corrida in reversed(normales):
        if corrida["resultado"] in DE_FONDO:
            break
        seguidas += 1
    if normales and not seguidas and calificadas[-1] is normales[-1]:
        razon = "su última corrida en medio falló: va en máximo, con juez, hasta que pase"
        return {"estado": "regresa_maximo", "razon": razon, "seguidas": 0}
    if not seguidas:
        razon = "todavía no pasa en medio" if normales else "nunca ha corrido en medio"
        return {"estado": "medio_a_prueba", "razon": razon, "seguidas": 0}
    cuantas = "1 corrida" if seguidas == 1 else f"{seguidas} corridas seguidas"
    estado = "firme" if seguidas >= FIRME else "medio"
    return {"estado": estado, "razon": f"{cuantas} en medio sin falla", "seguidas": seguidas}


def hoy(corridas: Sequence[Corrida], riesgo: str | None = None) -> dict[str, Any]:
    """
    Cómo va su siguiente corrida. Todo papel terminado pasa con el asistente revisor; el que prueba un `riesgo`
    significativo va a fondo siempre, le haya ido como le haya ido.
    """
    if riesgo:
        return {
            "esfuerzo": "max",
            "motivo_esfuerzo": "riesgo",
            "juez": True,
            "motivo": "riesgo",
            "riesgo": seguida(riesgo),
        }
    hechas = any(completa(corrida) for corrida in corridas)
    falla = estado_de(corridas)["estado"] == "regresa_maximo"
    motivo = "regresa" if falla else "modelo" if hechas else "primera"
    return {"esfuerzo": "max", "motivo_esfuerzo": motivo, "juez": True, "motivo": motivo}
