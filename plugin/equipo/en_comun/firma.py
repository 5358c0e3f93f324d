"""Quién firma la auditoría: lo pone una persona en una compu, y vale en todas."""

from collections.abc import Mapping
from pathlib import Path
from typing import Any

from expediente import alta, firma, sellos
from expediente.derechos import SIN_DESPACHO
from expediente.dias import dia

SOCIO = "firma/socio"
CAMPOS = ("persona_id", "nombre", "puso", "desde")


def _valores(del_ano: alta.Ejercicio) -> dict[str, Any]:
    suya = del_ano.get("socio_firma") or {}
    return {SOCIO: suya} if sano(SOCIO, suya) else {}


def leer(trabajo: Path, ejercicio: str) -> dict[str, tuple[Any, str]]:
    suyas = _valores(alta.leer(trabajo)["ejercicios"][ejercicio])
    return {lugar: (una, una["desde"]) for lugar, una in suyas.items()}


def sano(lugar: str, valor: Mapping[str, Any]) -> bool:
    """Quien la firmaba antes de entrar al despacho no es nadie para los demás."""
    dichos = (
        lugar == SOCIO
        and all(isinstance(valor.get(campo), str) for campo in CAMPOS)
        and valor["persona_id"] != SIN_DESPACHO
    )
    antes = valor.get("firmaron", [])
    de_antes = isinstance(antes, list) and all(
        isinstance(una, dict) and isinstance(una.get("persona_id"), str) and isinstance(una.get("desde", ""), str)
        for una in antes
    )
    return dichos and de_antes and bool(firma.PERSONA.fullmatch(valor["persona_id"]) and dia(valor["desde"]))


def poner(trabajo: Path, ejercicio: str, cambios: dict[str, tuple[Any, Any]]) -> set[str]:
    with alta.cambiar(trabajo) as dato:
        del_ano = dato["ejercicios"][ejercicio]
        aqui = _valores(del_ano)
        puestos = {lugar for lugar, (antes, _) in cambios.items() if aqui.get(lugar) == antes}
        for lugar in puestos:
            suya = cambios[lugar][1]
            # Allá lo puso una persona; aquí cuenta con su sello.
            sellos.de_otra_compu(
                trabajo, firma.CLASE, suya["puso"], {"ejercicio": ejercicio, "socio": firma.socio_de(suya)}
            )
            firma.queda(trabajo, ejercicio, del_ano, suya)
    return puestos


def donde(_lugar: str, _valor: dict[str, Any]) -> str:
    return "El socio que firma"


def en_palabras(valor: dict[str, Any]) -> str:
    return valor["nombre"] or firma.TITULAR_SIN_NOMBRE
