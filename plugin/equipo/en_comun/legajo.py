"""El informe fechado y el legajo cerrado: los decidió una persona en una compu, y valen en todas."""

from pathlib import Path
from typing import Any

from expediente import avance, legajo, sellos
from expediente.dias import dia, larga

DECIDE = {f"legajo/{decide}": decide for decide in legajo.DECIDE}
FECHAR = "legajo/fechar"
DONDE = {FECHAR: "El día en que se fechó el informe", "legajo/cerrar": "El día en que se cerró el legajo"}


def _valores(del_ano: dict[str, Any]) -> dict[str, Any]:
    dicho = del_ano.get("legajo") or {}
    suyos = {lugar: {campo: dicho[campo] for campo in legajo.DECIDE[d] if dicho.get(campo)} for lugar, d in DECIDE.items()}
    return {lugar: suyo for lugar, suyo in suyos.items() if suyo}


def _dia(valor: dict[str, Any]) -> Any:
    return dia((valor.get("fechado") or {}).get("fecha") or valor.get("cerrado"))


def leer(trabajo: Path, ejercicio: str) -> dict[str, tuple[Any, str]]:
    suyos = _valores(avance.leer(trabajo, ejercicio))
    return {lugar: (uno, _desde(uno)) for lugar, uno in suyos.items()}


def _desde(uno: dict[str, Any]) -> str:
    fechado = uno.get("fechado") or {}
    return str(uno.get("cerrado") or (fechado.get("corregido") or {}).get("fecha") or fechado.get("anotado") or "")


def sano(lugar: str, valor: dict[str, Any]) -> bool:
    campos = legajo.DECIDE.get(DECIDE.get(lugar, ""), ())
    return bool(campos) and valor.keys() <= set(campos) and isinstance(valor.get("fechado", {}), dict) and bool(_dia(valor))


def poner(trabajo: Path, ejercicio: str, cambios: dict[str, tuple[Any, Any]]) -> set[str]:
    with avance.cambiar(trabajo, ejercicio) as del_ano:
        aqui = _valores(del_ano)
        puestos = {lugar for lugar, (antes, _) in cambios.items() if aqui.get(lugar) == antes}
        for lugar in puestos:
            valor = cambios[lugar][1]
            quien = str((valor.get("fechado") or {}).get("quien") or valor.get("cerro") or "")
            # Allá lo decidió una persona; aquí cuenta con su sello.
            sellos.de_otra_compu(trabajo, DECIDE[lugar], quien, {"ejercicio": ejercicio, "legajo": valor})
            del_ano.setdefault("legajo", {}).update(valor)
    return puestos


def donde(lugar: str, _valor: dict[str, Any]) -> str:
    return DONDE[lugar]


def en_palabras(valor: dict[str, Any]) -> str:
    suyo = _dia(valor)
    return larga(suyo) if suyo else "nada"
