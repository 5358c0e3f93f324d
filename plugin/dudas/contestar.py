"""Lo que pasa al contestar un pendiente, desde esta compu o desde otra: se anota, y lo que se puede se hace de una vez."""

from pathlib import Path
from typing import Any

from dudas.correcciones import de_un_pendiente
from expediente import Falla, apartados, avance, pendientes
from expediente.firma import decide_como_socio, sin_despacho
from expediente.persona import en_otra_compu

DEL_SOCIO = "Lo decide el socio que firma, desde su cuenta."


def contestar(trabajo: Path, ejercicio: str, id: str, dicha: dict[str, Any]) -> dict[str, Any]:
    avance.exigir_abierto(avance.leer(trabajo, ejercicio))
    if dicha.get("eleccion") == "asi":
        _exigir_al_socio(trabajo, ejercicio, id)
    respuesta = pendientes.contestar(trabajo, ejercicio, id, dicha)
    de_un_pendiente.al_contestar(trabajo, ejercicio, respuesta)
    if respuesta["eleccion"] == "asi" and respuesta.get("decide") is not False:
        apartados.aceptar(trabajo, respuesta)
        return _usar_plantillas(trabajo, respuesta)
    return respuesta


def _exigir_al_socio(trabajo: Path, ejercicio: str, id: str) -> None:
    """
    Lo que decide el socio que firma llega de su cuenta. La de quien está en esta compu ya la revisó la aplicación; sin una,
    decide sólo lo de quien trabaja por su cuenta.
    """
    suyos = (p for p in pendientes.PENDIENTES.todas(trabajo) if p.get("id") == id)
    if next(suyos, {}).get("resuelve") != "socio":
        return
    cuenta = en_otra_compu()
    if cuenta is None:
        sin_despacho(trabajo, ejercicio)
        return
    if not decide_como_socio(trabajo, ejercicio, cuenta):
        raise Falla(DEL_SOCIO)


def _usar_plantillas(trabajo: Path, respuesta: dict[str, Any]) -> dict[str, Any]:
    """Una plantilla corregida se pone de una vez; si no se puede, su respuesta espera a la rutina."""
    if not pendientes.PENDIENTES.la(pendientes.PENDIENTES.leer(trabajo), respuesta["id"]).get("plantillas"):
        return respuesta
    from fuentes.plantillas import puestas

    try:
        puestas.usar_corregidas(trabajo, respuesta["id"], respuesta["quien"])
    except (Falla, OSError):
        return respuesta
    return {**respuesta, "aplicada": True}
