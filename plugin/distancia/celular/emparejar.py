"""El código con que un celular entra al despacho de su dueño.

Lleva una invitación, que sirve una sola vez, y un secreto que sólo ven esta compu y ese celular: van después del «#» de
la dirección, que nunca sale del aparato que la abre. La nube guarda las llaves cifradas con ese secreto, y de la
invitación sólo su huella.
"""

import json
import secrets
from base64 import b64encode
from hashlib import sha256
from typing import Any

from cimientos.nube import piezas
from cimientos.nube.acceso import Acceso
from cimientos.nube.pedir import exigir_acceso, pedir
from distancia.celular.qr import matriz
from distancia.copias.epoca import exigir, sabida
from expediente import Falla

_AL_AZAR = 16
"""Bytes de la invitación y del secreto: nadie los adivina, y el código se lee bien de lejos."""
USOS = ("vista", "decision", "conteo")
"""Para qué le sirven las copias a un celular. De estas llaves no sale la del despacho, ni las de otra época."""


def llaves(llave: str, epoca: int) -> dict[str, str]:
    return {uso: piezas.base_pieza(llave, epoca, uso).hex() for uso in USOS}


def _guardadas(acceso: Acceso, epoca: int, secreto: str) -> str:
    contenido = json.dumps(llaves(acceso.llave, epoca)).encode()
    base = piezas.base_pieza(secreto, epoca, "celular")
    return b64encode(piezas.cifrar_pieza(base, {"t": "llaves", "e": epoca}, contenido)).decode()


def emparejar() -> dict[str, Any]:
    acceso = exigir_acceso()
    invitacion, secreto = secrets.token_urlsafe(_AL_AZAR), secrets.token_urlsafe(_AL_AZAR)
    epoca = sabida(acceso)
    # La llave pudo cambiar desde la última vez: la nube dice de cuál época es la de hoy.
    for _ in range(3):
        dicho = pedir(
            acceso,
            "/v1/celulares/invitar",
            {
                "invitacion": sha256(invitacion.encode()).hexdigest(),
                "epoca": epoca,
                "llaves": _guardadas(acceso, epoca, secreto),
            },
        )
        if dicho.get("ok") is True:
            liga = f"{acceso.url}/celular#{invitacion}.{secreto}"
            return {"qr": matriz(liga), "vence": dicho["vence"], "liga": liga}
        epoca = exigir(acceso, dicho["epoca"])
    raise Falla("La llave de las copias está cambiando: pide el código otra vez.")


def ejemplo() -> dict[str, Any]:
    """Uno de mentira, del tamaño de los de verdad: no abre nada."""
    return {"qr": matriz("https://celular.ejemplo.invalid/#esto-es-solo-un-ejemplo", desde=7)}
