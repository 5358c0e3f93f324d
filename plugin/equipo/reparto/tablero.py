"""La gente del despacho, cómo están sus compus y qué papeles hacen."""

from typing import Any

from cimientos.nube import cifrado
from cimientos.nube.acceso import Acceso
from cimientos.nube.pedir import pedir
from equipo.reparto.avisar import lo_gastado_aqui
from equipo.reparto.nombres import abrir
from expediente.tiempos import ahora, minutos

_DE_LA_COMPU = (
    "persona_id",
    "en_linea",
    "en_uso",
    "noche",
    "semana",
    "cinco",
    "en_fila",
    "ultimo",
    "mia",
    "version",
    "claude_code",
    "puede",
    "respaldo",
)
# Cada cuántos minutos vuelve a empezar cada límite de Claude.
_DURA = {"semana": 7 * 24 * 60, "cinco": 5 * 60}


def _como_va(una: dict[str, Any]) -> dict[str, Any]:
    """De una compu que lleva apagada más que eso, lo que gastó ya no cuenta: su límite empezó otra vez."""
    hace = minutos(una.get("ultimo"), ahora()) or 0
    dicha = {campo: None if hace > _DURA.get(campo, hace) else una.get(campo) for campo in _DE_LA_COMPU}
    # Lo de ésta es lo de ahora, como ya se lee en la aplicación: la nube sólo sabe lo de su último aviso.
    return {**dicha, **lo_gastado_aqui()} if una.get("mia") else dicha


def _nombrar(acceso: Acceso, compus: list[dict[str, Any]]) -> dict[str, str]:
    """Dos compus de una persona que se llaman igual se distinguen por su número."""
    dichos: dict[tuple[str, str], int] = {}
    nombres = {}
    for una in compus:
        nombre = cifrado.descifrar(acceso.llave, una.get("nombre")) or "Una compu"
        cuantas = dichos[una["persona_id"], nombre] = dichos.get((una["persona_id"], nombre), 0) + 1
        nombres[una["compu"]] = f"{nombre} ({cuantas})" if cuantas > 1 else nombre
    return nombres


def ver(acceso: Acceso) -> dict[str, Any]:
    dicho = pedir(acceso, "/v1/tablero")
    nombres = _nombrar(acceso, dicho["compus"])
    apartados = []
    for uno in dicho["apartados"]:
        suyo = abrir(acceso, uno.get("papel")) or {}
        apartados.append(
            {
                **{campo: uno.get(campo) for campo in ("persona_id", "persona", "estado", "desde")},
                "compu_nombre": nombres.get(uno["compu"]),
                **{campo: suyo.get(campo) for campo in ("papel", "empresa")},
            }
        )
    return {
        "activo": True,
        "yo": dicho["yo"],
        "personas": dicho["personas"],
        "compus": [{"compu_nombre": nombres[una["compu"]], **_como_va(una)} for una in dicho["compus"]],
        "apartados": apartados,
    }
