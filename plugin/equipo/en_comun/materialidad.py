"""La materialidad del ejercicio: la que recomendó el asistente y la que decidió una persona."""

from pathlib import Path
from typing import Any

from equipo.en_comun.legajo import FECHAR
from equipo.en_comun.nombres import DECIDIDA
from equipo.en_comun.registro import EN_COMUN, del_ano, vale
from expediente import materialidad, pendientes, sellos
from expediente.dinero import pesos

DONDE = {DECIDIDA: "materialidades", "materialidad/recomendada": "materialidades_recomendadas"}
CIFRAS = {"global": "la global", "ejecucion": "la de ejecución", "trivial": "la trivial"}


def _valores(dato: dict[str, Any], ejercicio: str) -> dict[str, Any]:
    return {lugar: suya for lugar, campo in DONDE.items() if (suya := dato.get(campo, {}).get(ejercicio))}


def leer(trabajo: Path, ejercicio: str) -> dict[str, tuple[Any, str]]:
    """Lo que dice cada una, y desde cuándo."""
    suyas = _valores(pendientes.PENDIENTES.leer(trabajo), ejercicio)
    return {lugar: (suya, str(suya.get("desde") or suya.get("fecha") or "")) for lugar, suya in suyas.items()}


def sano(lugar: str, valor: dict[str, Any]) -> bool:
    cifras = [una for campo in CIFRAS if isinstance(una := valor.get(campo), int | float) and una > 0]
    return lugar in DONDE and len(cifras) == len(CIFRAS) and cifras == sorted(cifras, reverse=True)


def con_la_que_se_fecho(fechar: dict[str, Any]) -> dict[str, Any] | None:
    """`fechar`: lo que se sabe del informe fechado. Antes no lo decía."""
    con = (fechar.get("fechado") or {}).get("materialidad")
    return con if isinstance(con, dict) and sano(DECIDIDA, con) else None


def poner(trabajo: Path, ejercicio: str, cambios: dict[str, tuple[Any, Any]]) -> set[str]:
    """Contesta cuáles quedaron: la que alguien cambió mientras tanto no se toca."""
    con = materialidad.con_la_que_se_trabaja(trabajo, ejercicio)
    with pendientes.PENDIENTES.cambiar(trabajo) as dato:
        aqui = _valores(dato, ejercicio)
        puestos = {lugar for lugar, (antes, _) in cambios.items() if aqui.get(lugar) == antes}
        for lugar in puestos:
            valor = cambios[lugar][1]
            if lugar == DECIDIDA:
                # Allá la decidió una persona; aquí cuenta con su sello.
                que = materialidad.lo_que_se_sella(ejercicio, valor)
                sellos.de_otra_compu(trabajo, materialidad.CLASE, str(valor.get("quien") or ""), que)
            dato.setdefault(DONDE[lugar], {})[ejercicio] = valor
        if DECIDIDA in puestos:
            pendientes.medir(dato, ejercicio)
    if puestos:
        # Con la que se aceptó sin saber que el informe ya estaba fechado no se hizo ninguno de sus papeles.
        fechado = vale(del_ano(EN_COMUN.como_esta(trabajo), ejercicio)["lugares"], FECHAR).get("fechado") or {}
        tarde = str((con or {}).get("desde") or "") > str(fechado.get("anotado") or "~")
        # Los papeles que hizo esta compu sólo los ve ella.
        materialidad.si_cambio(trabajo, ejercicio, None if tarde else con)
        # La tarjeta para decidirla está en el chat de cada compu.
        materialidad.poner_al_dia(trabajo, ejercicio)
    return puestos


def donde(_lugar: str, _valor: dict[str, Any]) -> str:
    return "La materialidad"


def en_palabras(valor: dict[str, Any]) -> str:
    return (
        ", ".join(f"{nombre}, {pesos(valor[campo], 0)}" for campo, nombre in CIFRAS.items() if campo in valor) or "nada"
    )
