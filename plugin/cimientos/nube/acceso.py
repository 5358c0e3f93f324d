"""El acceso de esta compu a la nube de su despacho (`nube.json`). Sin él, se trabaja sin nube."""

import json
import os
from pathlib import Path
from typing import NamedTuple
from urllib.parse import urlsplit

PREFIJO = "varemo_"
EN_ESTA_COMPU = ("localhost", "127.0.0.1")


class Acceso(NamedTuple):
    url: str
    """Con lo que se presenta ante la nube."""
    codigo: str
    """La llave del despacho: nunca sale de sus compus."""
    llave: str
    compu: str | None
    persona: str
    antes: tuple[str, ...] = ()
    """Los números que tuvo esta compu antes de que la volvieran a invitar."""

    def __repr__(self) -> str:
        return "Acceso"  # Nada de lo suyo llega a un error.


def es_local(url: str) -> bool:
    return urlsplit(url).hostname in EN_ESTA_COMPU


def _segura(url: str) -> bool:
    """Sin cifrar sólo se habla con una nube que corra en esta misma compu."""
    return url.startswith("https://") or (url.startswith("http://") and es_local(url))


def archivo() -> Path:
    return Path(os.environ.get("VAREMO_NUBE") or Path.home() / ".varemo" / "nube.json")


def leer() -> Acceso | None:
    try:
        dicho = json.loads(archivo().read_text(encoding="utf-8"))
        url = str(dicho.get("url") or "").rstrip("/")
        licencia = str(dicho.get("licencia") or "")
        if not _segura(url) or not licencia.startswith(PREFIJO):
            return None
    except (OSError, ValueError, AttributeError):
        return None
    codigo, _, llave = licencia.partition(".")
    antes = dicho.get("antes")
    de_antes = tuple(una for una in antes if isinstance(una, str)) if isinstance(antes, list) else ()
    return Acceso(url, codigo, llave or codigo, dicho.get("compu") or None, str(dicho.get("persona") or ""), de_antes)
