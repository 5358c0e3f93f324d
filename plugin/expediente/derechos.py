"""Quién puede ver, decidir y firmar qué, según `derechos.json`: cada renglón es una decisión, y dice a quién le toca.

La aplicación y la nube leen la misma tabla (`app/cimientos/nube/comun/derechos.ts`).
"""

import json
from collections.abc import Collection, Mapping
from functools import cache
from pathlib import Path
from typing import Any

from cimientos import PLUGIN


@cache
def _tabla() -> dict[str, dict[str, str | list[str]]]:
    return json.loads(Path(PLUGIN, "derechos.json").read_text(encoding="utf-8"))


def _lo_que_es(cuenta: dict[str, Any] | None) -> list[str]:
    if cuenta is None:
        return ["sin_nube"]
    titular, rol = cuenta.get("titular"), cuenta.get("rol")
    suyo = [
        *(["titular"] if titular else []),
        *(["administra"] if titular or cuenta.get("administra") else []),
        *([rol] if rol else []),
    ]
    return suyo or ["auxiliar"]


def puede(decision: str, cuenta: dict[str, Any] | None, suya: Collection[str] = ()) -> bool:
    """Sin `cuenta`, en esta compu no hay despacho. `suya` es por qué es suya la auditoría de la que se trata."""
    renglon = _tabla()[decision]
    derechos = [renglon[uno] for uno in _lo_que_es(cuenta) if uno in renglon]
    return any(derecho == "si" or not set(derecho).isdisjoint(suya) for derecho in derechos)


SIN_DESPACHO = "p00000000"
"""El número de quien trabaja por su cuenta: ningún despacho lo da, así que si entra a uno se vuelve a decir quién la firma."""


def si_la_firma(cuenta: dict[str, Any] | None, firma: Mapping[str, Any] | None) -> list[str]:
    """Si es el socio que firma ese año, la auditoría es suya por eso."""
    yo = cuenta.get("id") if cuenta else SIN_DESPACHO
    return ["firma"] if firma and str(firma.get("persona_id")) == str(yo) else []
