"""Quién puede decidir qué, según `derechos.json`: cada renglón es una decisión, y dice a quién le toca.

La aplicación lee la misma tabla (`app/cimientos/sellos/comun/derechos.ts`).
"""

import json
from functools import cache
from pathlib import Path
from typing import Any

from cimientos import PLUGIN


@cache
def _tabla() -> dict[str, dict[str, str]]:
    return json.loads(Path(PLUGIN, "derechos.json").read_text(encoding="utf-8"))


def _lo_que_es(cuenta: dict[str, Any] | None, firma: dict[str, Any] | None) -> list[str]:
    if cuenta is None:
        return ["sin_nube"]
    rol = cuenta.get("rol")
    suyo = rol or ("titular" if cuenta.get("titular") or cuenta.get("administra") else "auxiliar")
    es_quien_firma = rol == "socio" and firma and str(firma.get("persona_id")) == str(cuenta.get("id"))
    return [suyo, *(["socio_que_firma"] if es_quien_firma else [])]


def derecho_de(decision: str, cuenta: dict[str, Any] | None, firma: dict[str, Any] | None = None) -> str | None:
    """None si no le toca; sin `cuenta`, en esta compu no hay despacho. `firma` es el socio que firma ese año."""
    suyos = [_tabla()[decision][uno] for uno in _lo_que_es(cuenta, firma) if uno in _tabla()[decision]]
    return "si" if "si" in suyos else next(iter(suyos), None)
