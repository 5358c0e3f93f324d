"""Lo contado en un celular, como viaja por la nube: cifrado, una pieza cada cosa.

    {"toma": "t-3f09a6c1", "cuando": "2026-12-31T16:04:00.000Z", "foto": "…en base64…",
     "renglon": 7, "contado": "1190", "nota": ""}

En lugar de `renglon` trae `cosa` (lo que se vio en el almacén: `descripcion`, `codigo`, `ubicacion`, `unidad`, `contado`, `nota`)
o `caja` (`denominaciones`, `vales`, `comprobantes`, `nota`). Quién lo contó lo dice la nube, por la cuenta con que llegó.
"""

import json
import re
from base64 import b64decode, b64encode
from typing import Any

from cimientos.nube.acceso import Acceso
from cimientos.nube.pedir import pedir
from cimientos.nube.piezas import base_pieza, cifrar_pieza, descifrar_pieza

RUTA = "/v1/conteos"


def _encabezado(uno: dict[str, Any]) -> dict[str, Any]:
    """Con esto no sirve para otra auditoría, ni para otra compu, ni con otro número."""
    return {
        "t": "conteo",
        "e": int(uno["epoca"]),
        "a": str(uno["empresa"]),
        "c": str(uno["compu"]),
        "d": str(uno["id"]),
    }


def _base(acceso: Acceso, uno: dict[str, Any]) -> bytes:
    return base_pieza(acceso.llave, int(uno["epoca"]), "conteo")


def cifrar(acceso: Acceso, uno: dict[str, Any], dicho: dict[str, Any]) -> str:
    """Como lo manda un celular."""
    return b64encode(cifrar_pieza(_base(acceso, uno), _encabezado(uno), json.dumps(dicho).encode())).decode()


def abrir(acceso: Acceso, uno: dict[str, Any], pieza: Any) -> dict[str, Any] | None:
    """None si se alteró, o es de otra cosa."""
    try:
        dicho = json.loads(descifrar_pieza(_base(acceso, uno), b64decode(pieza), _encabezado(uno)).contenido)
        # Un número que no lo es dejaría sin leerse el registro donde se anote.
        json.dumps(dicho, allow_nan=False)
        return dicho if isinstance(dicho, dict) else None
    except (LookupError, RecursionError, TypeError, ValueError):
        return None


def por_recibir(acceso: Acceso) -> list[dict[str, Any]]:
    esperan = pedir(acceso, f"{RUTA}/por-recibir").get("conteos") or []
    # Con su número se llaman archivos de esta compu.
    return [uno for uno in esperan if isinstance(uno, dict) and re.fullmatch(r"[0-9a-f]{32}", str(uno.get("id")))]


def traer(acceso: Acceso, id: str) -> Any:
    return pedir(acceso, f"{RUTA}/traer", {"id": id}).get("pieza")


def llegaron(acceso: Acceso, ids: list[str]) -> None:
    """La nube los borra."""
    pedir(acceso, f"{RUTA}/llegaron", {"ids": ids})
