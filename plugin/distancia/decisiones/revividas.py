"""Una decisión que ya no esperaba y la nube vuelve a dar: regresó a una copia suya de antes, y quien la decidió pudo retirarla.

Esta compu recuerda hasta cuándo supo cuáles la esperaban. Una que llegó antes y no era de ésas se retiró, o venció: no se aplica.

    {"9f…": {"hasta": "2026-10-09T18:00:00.000Z", "esperan": ["4f…"]}}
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
from expediente.tiempos import la_que_sigue

YA_NO_ESPERABA = (
    "La nube de tu despacho regresó a una copia de antes y volvió a mandarla: pudiste haberla retirado. Si sigue en pie, decídela"
    " otra vez."
)
# Lo que pueden diferir los relojes de la nube, en milésimas.
MARGEN = 60_000


def _archivo() -> Path:
    # Ninguna sesión del asistente llega ahí.
    return archivo_de_llaves().with_name("esperaban.json")


def _leer() -> dict[str, Any]:
    return leer_si_sirve(_archivo(), {})


def _cual(acceso: Acceso) -> str:
    return sha256(f"esperaban {acceso.llave} {acceso.compu}".encode()).hexdigest()[:32]


def anotar(acceso: Acceso, ahora: Any, esperan: list[str]) -> None:
    """`ahora` es la hora de la nube; una que todavía no la dice no cambia nada."""
    if isinstance(ahora, str):
        with suppress(OSError, Falla):
            escribir(_archivo(), json.dumps({**_leer(), _cual(acceso): {"hasta": ahora, "esperan": esperan}}).encode())


def cuales(acceso: Acceso, ahora: Any, esperan: list[dict[str, Any]]) -> set[str]:
    """De las que hoy da la nube, las que ya no esperaban. Va antes de anotar éstas."""
    suyo = _leer().get(_cual(acceso)) or {}
    hasta, conocidas = str(suyo.get("hasta") or ""), suyo.get("esperan") or []
    if not isinstance(ahora, str) or ahora < hasta:
        # Su reloj iba adelantado: lo que se anotó entonces no dice nada de hoy.
        return set()
    llegaron = {str(una["id"]): str(una.get("llego") or "") for una in esperan}
    return {
        id for id, llego in llegaron.items() if llego and id not in conocidas and la_que_sigue(llego, MARGEN) < hasta
    }
