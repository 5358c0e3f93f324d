"""De qué época es la llave de las copias. La dice la nube, y cada cambio es la que sigue: así se deja fuera a un celular perdido.

Esta compu recuerda la más alta que ha visto. Si la nube dice una anterior, regresó a una copia suya de antes, o alguien quiere que
se cifre con la llave que ese celular tiene: no se usa, y se dice cómo seguir.
"""

import json
from contextlib import suppress
from hashlib import sha256
from pathlib import Path
from typing import Any

from cimientos.nube.acceso import Acceso
from expediente import Falla
from expediente.archivos import escribir, leer_si_sirve
from expediente.persona import archivo_de_llaves

DE_ANTES = (
    "La nube de tu despacho regresó a una llave de las copias que ya se había cambiado: así no sale nada. Quien administra la cuenta"
    " la cambia otra vez en “Tu cuenta”, con “Cambiar la llave de las copias”."
)


class LlaveDeAntes(Falla):
    por = "llave_de_antes"


def _archivo() -> Path:
    # Ninguna sesión del asistente llega ahí.
    return archivo_de_llaves().with_name("epocas.json")


def _leer() -> dict[str, int]:
    return {cual: una for cual, una in leer_si_sirve(_archivo(), {}).items() if isinstance(una, int)}


def _cual(acceso: Acceso) -> str:
    """En otro despacho se empieza de nuevo."""
    return sha256(f"epoca {acceso.llave}".encode()).hexdigest()[:32]


def sabida(acceso: Acceso) -> int:
    return _leer().get(_cual(acceso), 1)


def exigir(acceso: Acceso, dicha: Any) -> int:
    """La que dice la nube, si no es de antes."""
    epoca, antes = int(dicha), sabida(acceso)
    if epoca < antes:
        raise LlaveDeAntes(DE_ANTES)
    if epoca > antes:
        with suppress(OSError, Falla):
            escribir(_archivo(), json.dumps({**_leer(), _cual(acceso): epoca}).encode())
    return epoca
