"""
Lo que alguien insistió al contestar un pendiente: espera a quien lo decide, y sólo mientras siga en pie. Lo que trajo y Varemo no
pudo buscar en su documento entra, y si pesa lo lee el socio.
"""

from collections.abc import Mapping
from contextlib import suppress
from pathlib import Path
from typing import Any

from dudas.correcciones import anotar
from expediente import Falla, avance, pendientes, sellos
from expediente.correcciones import CORRECCIONES, DE_LA_PERSONA, ESPERA_PRUEBA, Correccion, dicho, quedar
from expediente.persona import como_lo_sello
from expediente.tiempos import ahora

_SIGUEN = (*DE_LA_PERSONA, ESPERA_PRUEBA, "con_fundamento")


def _se_anota(respuesta: dict[str, Any]) -> bool:
    return bool(respuesta.get("insiste") or (respuesta.get("fundamento") or {}).get("imagen"))


def _que(respuesta: dict[str, Any]) -> str:
    return f"{respuesta['id']}: {respuesta['texto']}"


def _conversacion(respuesta: dict[str, Any]) -> str:
    return str(respuesta.get("platica") or respuesta["fecha"])


def _anotar(trabajo: Path, ejercicio: str, respuesta: dict[str, Any]) -> dict[str, Any]:
    pendiente = pendientes.PENDIENTES.la(pendientes.PENDIENTES.leer(trabajo), respuesta["id"])
    suyo = {campo: pendiente.get(campo) for campo in ("papel", "rubro", "monto")}
    con_que = "razon" if respuesta.get("insiste") else "fundamento"
    dicha = {
        **{campo: valor for campo, valor in suyo.items() if valor is not None},
        "origen": "pendiente",
        "que": _que(respuesta),
        "quien": respuesta["quien"],
        con_que: respuesta[con_que],
        "conversacion": _conversacion(respuesta),
        "por_que": respuesta["aviso"],
        "tipo": respuesta.get("aviso_tipo") or "criterio",
        "fuente": respuesta.get("aviso_fuente") or f"El pendiente {respuesta['id']}",
        # Lo que sólo decide el socio, como qué sigue ante un posible fraude, no es de todos los días aunque sea poco dinero.
        "de_juicio": pendiente.get("resuelve") == "socio",
    }
    return anotar.nueva(trabajo, ejercicio, dicha)


def _mueve(respuesta: dict[str, Any]) -> bool:
    """Lo que aporta quien no lo decide no quita lo de nadie."""
    return respuesta.get("decide") is not False or respuesta.get("insiste") is True


def _la_quita(respuesta: dict[str, Any], una: Mapping[str, Any]) -> bool:
    """Quien no lo decide sólo cambia lo que él mismo dijo."""
    dijo = una.get("insiste") or una.get("fundamento") or {}
    return respuesta.get("decide") is not False or dijo.get("quien") == respuesta["quien"]


def _las_de(trabajo: Path, ejercicio: str, respuesta: dict[str, Any]) -> list[Correccion]:
    """Todo lo que se ha insistido al contestar ese pendiente."""
    return [
        una
        for una in CORRECCIONES.todas(trabajo)
        if una.get("origen") == "pendiente"
        and str(una.get("que")).startswith(f"{respuesta['id']}: ")
        and str(una.get("ejercicio")) == ejercicio
    ]


def al_contestar(trabajo: Path, ejercicio: str, respuesta: dict[str, Any]) -> None:
    """Lo insistido entra a lo que decide el socio; lo que se dijo antes de esta respuesta ya no espera."""
    if not _mueve(respuesta):
        return
    vale = _anotar(trabajo, ejercicio, respuesta)["id"] if _se_anota(respuesta) else None
    estado = "retirada" if respuesta["eleccion"] == "asi" else "cambiada"
    queda = {"quien": respuesta["quien"], "texto": respuesta["texto"], "fecha": ahora()}
    for una in _las_de(trabajo, ejercicio, respuesta):
        if una.get("estado") in _SIGUEN and una["id"] != vale and _la_quita(respuesta, una):
            try:
                quedar(trabajo, una["id"], _SIGUEN, {"estado": estado, estado: queda})
            except Falla:
                # Quien la decide acaba de hacerlo: queda como la decidió.
                continue


def _es_de(una: Mapping[str, Any], respuesta: dict[str, Any]) -> bool:
    suya = {"conversacion": _conversacion(respuesta), "que": dicho({"que": _que(respuesta)}, "que")}
    return suya.items() <= una.items()


def al_no_autorizar(trabajo: Path, una: Mapping[str, Any]) -> None:
    """
    Su pendiente se pregunta otra vez desde ahora, y no hasta la siguiente rutina. El que además trae información, o dice a quién se le
    dice un indicio, lo lee antes el asistente.
    """
    if una.get("origen") != "pendiente":
        return
    de_indicios = {uno["id"] for uno in pendientes.PENDIENTES.todas(trabajo) if uno.get("indicio_de")}
    for respuesta in pendientes.respuestas(trabajo, str(una["ejercicio"])):
        por_leer = respuesta.get("informacion") or respuesta["id"] in de_indicios
        if respuesta.get("insiste") and not por_leer and _es_de(una, respuesta):
            with suppress(Falla):  # Se resolvió mientras tanto.
                pendientes.atender(trabajo, respuesta["id"], respuesta["fecha"], None)


def _quedo_a_medias(trabajo: Path, ejercicio: str, respuesta: dict[str, Any]) -> bool:
    suyas = _las_de(trabajo, ejercicio, respuesta)
    if _se_anota(respuesta):
        return not any(_es_de(una, respuesta) for una in suyas)
    return any(una.get("estado") in _SIGUEN and str(una.get("fecha")) < respuesta["fecha"] for una in suyas)


def completar(trabajo: Path) -> None:
    """
    Una respuesta que se selló y, antes de llegar a quien decide lo que insiste (o de quitarle lo que ya no se insiste), algo la
    cortó: se acaba, con el nombre de quien contestó.
    """
    ultimas = {sello["que"]["id"]: sello for sello in sellos.de(trabajo, "contestar") or () if _mueve(sello["que"])}
    for pendiente in pendientes.PENDIENTES.todas(trabajo) if ultimas else ():
        sello, ejercicio = ultimas.get(pendiente["id"]), str(pendiente.get("ejercicio"))
        if sello and pendiente.get("estado") == "abierta" and _quedo_a_medias(trabajo, ejercicio, sello["que"]):
            # De un legajo cerrado ya nadie decide nada; y lo que no se puede ahora no detiene lo demás.
            with suppress(Falla), como_lo_sello(sello):
                avance.exigir_abierto(avance.leer(trabajo, ejercicio))
                al_contestar(trabajo, ejercicio, sello["que"])
