"""Lo que alguien insistió al contestar un pendiente: espera a quien lo decide, y sólo mientras siga en pie."""

from pathlib import Path
from typing import Any

from dudas.correcciones import anotar
from expediente import Falla, pendientes
from expediente.correcciones import CORRECCIONES, DE_LA_PERSONA, ESPERA_PRUEBA, quedar
from expediente.tiempos import ahora

_SIGUEN = (*DE_LA_PERSONA, ESPERA_PRUEBA)


def _que(respuesta: dict[str, Any]) -> str:
    return f"{respuesta['id']}: {respuesta['texto']}"


def _insistir(trabajo: Path, ejercicio: str, respuesta: dict[str, Any]) -> dict[str, Any]:
    pendiente = pendientes.PENDIENTES.la(pendientes.PENDIENTES.leer(trabajo), respuesta["id"])
    suyo = {campo: pendiente.get(campo) for campo in ("papel", "rubro", "monto")}
    insistida = {
        **{campo: valor for campo, valor in suyo.items() if valor is not None},
        "origen": "pendiente",
        "que": _que(respuesta),
        "quien": respuesta["quien"],
        "razon": respuesta["razon"],
        "conversacion": respuesta.get("platica") or respuesta["fecha"],
        "por_que": respuesta["aviso"],
        "tipo": respuesta.get("aviso_tipo") or "criterio",
        "fuente": respuesta.get("aviso_fuente") or f"El pendiente {respuesta['id']}",
    }
    return anotar.nueva(trabajo, ejercicio, insistida)


def al_contestar(trabajo: Path, ejercicio: str, respuesta: dict[str, Any]) -> None:
    """Lo insistido entra a lo que decide el socio; lo que se insistía antes de esta respuesta ya no espera."""
    # Lo que aporta quien no lo decide no quita lo de nadie.
    if respuesta.get("decide") is False and not respuesta.get("insiste"):
        return
    vale = _insistir(trabajo, ejercicio, respuesta)["id"] if respuesta.get("insiste") else None
    estado = "retirada" if respuesta["eleccion"] == "asi" else "cambiada"
    queda = {"quien": respuesta["quien"], "texto": respuesta["texto"], "fecha": ahora()}
    for una in CORRECCIONES.todas(trabajo):
        if (
            una.get("origen") == "pendiente"
            and str(una.get("que")).startswith(f"{respuesta['id']}: ")
            and str(una.get("ejercicio")) == ejercicio
            and una.get("estado") in _SIGUEN
            and una["id"] != vale
        ):
            try:
                quedar(trabajo, una["id"], _SIGUEN, {"estado": estado, estado: queda})
            except Falla:
                # Quien la decide acaba de hacerlo: queda como la decidió.
                continue
