"""Con qué se reconoce un papel en todas las compus."""

import unicodedata
from collections.abc import Mapping
from hashlib import sha256
from typing import Any


def llave_de_papel(rubro: object, nombre: object) -> str:
    """La misma en la página (`llavePapel`)."""
    letras = unicodedata.normalize("NFKD", str(nombre))
    return f"{rubro}|{''.join(c for c in letras if not '̀' <= c <= 'ͯ').lower().strip()}"


def id_de_papel(papel: Mapping[str, Any]) -> str:
    return f"K{sha256(llave_de_papel(papel.get('rubro'), papel.get('nombre')).encode()).hexdigest()[:11].upper()}"


def es_de_otra(papel: Mapping[str, Any]) -> bool:
    """Vino en el alcance y lo hace otra compu: aquí sólo está para no repetirlo."""
    return bool(papel.get("de_otra"))
