"""Qué versión de algo vale cuando varias compus lo cambiaron, lleguen en el orden que lleguen y las veces que lleguen.

    {"valor": …, "cuando": "2026-10-09T18:00:00.000Z", "de": "0a1b2c3d4e5f", "vio": {"5f4e3d2c1b0a": "2026-10-09T17:20:00.000Z"}}

`vio` es lo que conocía quien la hizo, la última de cada compu: dos que no se conocían se hicieron a la vez. La que sigue de
otra siempre dice una hora después, aunque el reloj de su compu esté atrasado: por eso todas escogen la misma.
"""

import json
import re
import time
from hashlib import sha256
from typing import Any, TypeGuard

from equipo.entre_compus.notas import COMPU
from expediente.tiempos import ahora, en_texto, la_que_sigue

Version = dict[str, Any]
DIEZ_ANOS = 10 * 365 * 24 * 60 * 60
HORA = re.compile(r"\d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z")


def huella(valor: Any) -> str:
    return sha256(json.dumps(valor, ensure_ascii=False, sort_keys=True).encode()).hexdigest()[:32]


def nueva(valor: Any, compu: str, antes: Version | None, cuando: str | None) -> Version:
    """La que hizo esta compu a partir de `antes`. `cuando`, si se sabe; nunca de mañana."""
    cuando = min(cuando, ahora()) if cuando and HORA.fullmatch(cuando) else ahora()
    if antes is None:
        return {"valor": valor, "cuando": cuando, "de": compu, "vio": {}}
    vio = {**antes["vio"], antes["de"]: antes["cuando"]}
    return {"valor": valor, "cuando": max(cuando, la_que_sigue(antes["cuando"])), "de": compu, "vio": vio}


def sana(dicha: Any) -> TypeGuard[Version]:
    """De una hora que nunca llegará no podría seguir otra: nadie volvería a cambiarla."""
    return (
        isinstance(dicha, dict)
        and "valor" in dicha
        and bool(HORA.fullmatch(str(dicha.get("cuando"))))
        and dicha["cuando"] < en_texto(time.time() + DIEZ_ANOS)
        and bool(COMPU.fullmatch(str(dicha.get("de"))))
        and isinstance(dicha.get("vio"), dict)
        and all(isinstance(una, str) for una in dicha["vio"].values())
    )


def cual(una: Version) -> tuple[str, str]:
    """Lo que la distingue, y con lo que se comparan."""
    return una["cuando"], una["de"]


def la_que_vale(una: Version, otra: Version) -> Version:
    return max(una, otra, key=cual)


def se_perdio(mia: Version, otra: Version) -> bool:
    """Si con `otra` deja de valer algo que ésta decidió sin que allá lo supieran."""
    conocia = otra["vio"].get(mia["de"], "") >= mia["cuando"]
    return cual(otra) > cual(mia) and not conocia and huella(otra["valor"]) != huella(mia["valor"])
