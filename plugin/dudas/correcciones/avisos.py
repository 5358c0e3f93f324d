"""Cuántas veces tuvo razón cada tipo de aviso del asistente: el que suena de más deja de leerse."""

from typing import Any

from expediente.correcciones import TIPOS, Correccion

MINIMO_DESENLACES = 5
UMBRAL_FALSOS = 0.5


def por_tipo(correcciones: list[Correccion]) -> list[dict[str, Any]]:
    """De todos los ejercicios."""
    return [
        _de_un_tipo(tipo, regla, [una for una in correcciones if (una.get("aviso") or {}).get("tipo") == tipo])
        for tipo, regla in TIPOS.items()
    ]


def _de_un_tipo(tipo: str, regla: str, suyas: list[Correccion]) -> dict[str, Any]:
    sostenidas = [una for una in suyas if any(una.get(c) for c in ("fundamento", "insiste", "sostenida"))]
    desenlaces = [dicho for una in suyas if (dicho := una.get("desenlace"))]
    falsos = sum(uno.get("razon_de") == "persona" for uno in desenlaces)
    return {
        "tipo": tipo,
        "regla": regla,
        "avisos": len(suyas),
        "sostenidos": len(sostenidas),
        "con_desenlace": len(desenlaces),
        "falsos": falsos,
        "suena_de_mas": len(desenlaces) >= MINIMO_DESENLACES and falsos / len(desenlaces) >= UMBRAL_FALSOS,
    }
