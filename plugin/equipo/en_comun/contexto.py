"""El giro de la empresa y cuántas personas trabajan en ella: se sabe en una compu, y vale en todas."""

from pathlib import Path
from typing import Any

from expediente import alta, giro
from expediente.giro import ESTRATOS, PREGUNTA

GIRO = "contexto/giro"
TAMANO = "contexto/tamano"
CAMPOS = {GIRO: ("codigo", "nombre", "fuente"), TAMANO: ("estrato", "quien", "fecha")}


def leer(trabajo: Path, ejercicio: str) -> dict[str, tuple[Any, str]]:
    dichos = {GIRO: giro.leer(trabajo), TAMANO: alta.leer(trabajo)["ejercicios"][ejercicio].get("tamano")}
    return {lugar: (dicho, str(dicho.get("fecha") or "")) for lugar, dicho in dichos.items() if dicho}


def sano(lugar: str, valor: dict[str, Any]) -> bool:
    dichos = lugar in CAMPOS and all(isinstance(valor.get(campo), str) for campo in CAMPOS[lugar])
    return dichos and (lugar == GIRO or valor["estrato"] in ESTRATOS)


def poner(trabajo: Path, ejercicio: str, cambios: dict[str, tuple[Any, Any]]) -> set[str]:
    """Contesta cuáles quedaron: el que alguien cambió mientras tanto no se toca."""
    puestos = set()
    with giro.CONTEXTO.cambiar(trabajo) as contexto, alta.cambiar(trabajo) as suya:
        for lugar, (antes, valor) in cambios.items():
            del_ano: Any = suya["ejercicios"][ejercicio]
            dice, campo = (contexto, "giro") if lugar == GIRO else (del_ano, "tamano")
            if (dice.get(campo) or None) == antes:
                dice[campo] = valor
                puestos.add(lugar)
    return puestos


def donde(lugar: str, _valor: dict[str, Any]) -> str:
    return "El giro de la empresa" if lugar == GIRO else "Cuántas personas trabajan en la empresa"


def en_palabras(valor: dict[str, Any]) -> str:
    return PREGUNTA[valor["estrato"]] if "estrato" in valor else f"{valor['codigo']} · {valor['nombre']}"
