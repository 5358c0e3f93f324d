"""La empresa en funcionamiento: lo que concluyó su papel se lee en todas las compus, y quien firma concluye en cualquiera."""

from pathlib import Path
from typing import Any

from equipo.decisiones.registro import DEL_EQUIPO
from equipo.en_comun.versiones import huella
from expediente.candado import candado
from expediente.dias import dia
from expediente.marcha import CONCLUYE, MARCHA, para_el_asistente
from expediente.tiempos import ahora

CONCLUSION = "marcha/conclusion"
DEL_SOCIO = "marcha/socio"
CAMPOS = {
    CONCLUSION: ("rubro", "papel", "corrida", "concluye", "fecha"),
    DEL_SOCIO: ("como", "vio", "nombre", "persona_id", "fecha"),
}


def leer(trabajo: Path, ejercicio: str) -> dict[str, tuple[Any, str]]:
    suyo = MARCHA.del_ano(trabajo, ejercicio)
    dichos = {CONCLUSION: suyo.get("conclusion"), DEL_SOCIO: suyo.get(MARCHA.campo)}
    return {lugar: (dicho, str(dicho.get("fecha") or "")) for lugar, dicho in dichos.items() if dicho}


def sano(lugar: str, valor: dict[str, Any]) -> bool:
    campos = CAMPOS.get(lugar, ())
    if not campos or not all(isinstance(valor.get(campo), str) for campo in campos) or not dia(valor["fecha"]):
        return False
    if lugar == CONCLUSION:
        return valor["concluye"] in CONCLUYE
    return valor["como"] == "asi" or (valor["como"] == "aparta" and isinstance(valor.get("razon"), str))


def poner(trabajo: Path, ejercicio: str, cambios: dict[str, tuple[Any, Any]]) -> set[str]:
    puestos = set()
    with candado(trabajo):
        if (dos := cambios.get(CONCLUSION)) and MARCHA.del_ano(trabajo, ejercicio).get("conclusion") == dos[0]:
            MARCHA.anotar(trabajo, ejercicio, conclusion=dos[1])
            puestos.add(CONCLUSION)
        if (dos := cambios.get(DEL_SOCIO)) and MARCHA.decidido_en_otra(trabajo, ejercicio, *dos):
            _decirle(trabajo, ejercicio, dos[1])
            puestos.add(DEL_SOCIO)
    return puestos


def _decirle(trabajo: Path, ejercicio: str, decidido: dict[str, Any]) -> None:
    """Si se apartó, el papel lo corrige el asistente de la compu que lo hizo."""
    if mensaje := para_el_asistente(trabajo, ejercicio, decidido):
        por_decir = {"mensaje": mensaje, "visible": f"{en_palabras(decidido)}."}
        suya = {
            "estado": "aplicada",
            "clase": "marcha",
            "quien": decidido["nombre"],
            "ejercicio": ejercicio,
            "fecha": ahora(),
        }
        with DEL_EQUIPO.cambiar(trabajo) as dato:
            dato["aplicadas"][huella(decidido)] = {**suya, "por_decir": por_decir}


def donde(_lugar: str, _valor: dict[str, Any]) -> str:
    return "La empresa en funcionamiento"


def en_palabras(valor: dict[str, Any]) -> str:
    if valor["como"] == "asi":
        return f"{valor['nombre']} concluyó como su papel"
    return f"{valor['nombre']} se apartó de lo que concluyó su papel: “{valor['razon']}”"
