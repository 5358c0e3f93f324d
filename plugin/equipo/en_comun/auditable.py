"""Si la auditoría se puede hacer: lo que propuso un asistente se lee en todas las compus, y quien firma decide en cualquiera."""

from pathlib import Path
from typing import Any

from expediente.auditable import AUDITABLE, SALIDAS, ya_se_pregunta
from expediente.candado import candado
from expediente.dias import dia

PROPUESTA = "auditable/propuesta"
SE_PUEDE = "auditable/decision"
CAMPOS = ("salida", "razon", "nombre", "fecha")


def leer(trabajo: Path, ejercicio: str) -> dict[str, tuple[Any, str]]:
    suyo = AUDITABLE.del_ano(trabajo, ejercicio)
    dichos = {PROPUESTA: suyo.get("propuesta"), SE_PUEDE: suyo.get(AUDITABLE.campo)}
    return {lugar: (dicho, str(dicho.get("fecha") or "")) for lugar, dicho in dichos.items() if dicho}


def _es_propuesta(valor: dict[str, Any]) -> bool:
    senales = valor.get("senales")
    if not isinstance(senales, list) or not all(isinstance(una, dict) for una in senales):
        return False
    textos = [
        *map(valor.get, ("por_que", "recomienda", "fecha")),
        *(una.get(c) for una in senales for c in ("texto", "fuente")),
    ]
    return all(isinstance(uno, str) for uno in textos) and valor["recomienda"] in SALIDAS


def sano(lugar: str, valor: dict[str, Any]) -> bool:
    if lugar == PROPUESTA:
        return _es_propuesta(valor)
    dichos = all(isinstance(valor.get(campo), str) for campo in CAMPOS)
    salidas = dichos and valor["salida"] in SALIDAS and valor.get("recomendaba") in (None, *SALIDAS)
    return lugar == SE_PUEDE and salidas and bool(dia(valor["fecha"]))


def poner(trabajo: Path, ejercicio: str, cambios: dict[str, tuple[Any, Any]]) -> set[str]:
    puestos = set()
    with candado(trabajo):
        if (dos := cambios.get(PROPUESTA)) and AUDITABLE.del_ano(trabajo, ejercicio).get("propuesta") == dos[0]:
            AUDITABLE.anotar(trabajo, ejercicio, propuesta=dos[1])
            puestos.add(PROPUESTA)
    if (dos := cambios.get(SE_PUEDE)) and AUDITABLE.decidido_en_otra(trabajo, ejercicio, *dos):
        ya_se_pregunta(trabajo, ejercicio, dos[1])
        puestos.add(SE_PUEDE)
    return puestos


def donde(_lugar: str, _valor: dict[str, Any]) -> str:
    return "Si la auditoría se puede hacer"


def en_palabras(valor: dict[str, Any]) -> str:
    return f"{SALIDAS[valor['salida']].titulo.lower()}, decidió {valor['nombre']}"
