"""Un archivo para las demás compus. En la carpeta del equipo escribe cualquiera: vale el que firmó una del despacho.

El primer renglón es la firma de todo lo que sigue, que es un JSON.
"""

import hmac
import json
from hashlib import sha256
from pathlib import Path
from typing import Any

from expediente.archivos import escribir as escribir_entero

TOPE = 16 * 2**20


def _firma(llave: str, dicho: bytes) -> bytes:
    suya = hmac.new(llave.encode(), b"varemo equipo firmar", sha256).digest()
    return hmac.new(suya, dicho, sha256).hexdigest().encode()


def en_texto(llave: str, dato: Any) -> bytes:
    dicho = json.dumps(dato, ensure_ascii=False, separators=(",", ":")).encode()
    return _firma(llave, dicho) + b"\n" + dicho


def escribir(ruta: Path, llave: str, dato: Any) -> None:
    escribir_entero(ruta, en_texto(llave, dato))


def abrir(contenido: bytes, llave: str) -> dict[str, Any] | None:
    """None si no lo firmó una compu del despacho, o todavía no llega entero."""
    firma, _, dicho = contenido.partition(b"\n")
    if not hmac.compare_digest(firma, _firma(llave, dicho)):
        return None
    dato = json.loads(dicho)
    return dato if isinstance(dato, dict) else None


def _contenido(ruta: Path) -> bytes:
    """Vacío si no lo dejó Varemo: una liga, o uno descomunal."""
    return b"" if ruta.is_symlink() or ruta.stat().st_size > TOPE else ruta.read_bytes()


def leer(ruta: Path, llave: str) -> dict[str, Any] | None:
    try:
        return abrir(_contenido(ruta), llave)
    except OSError:
        return None


def no_se_deja(ruta: Path) -> bool:
    """Está, y hoy no se puede leer: la nube todavía no lo baja, u otro programa no lo suelta."""
    try:
        _contenido(ruta)
    except FileNotFoundError:
        return False
    except OSError:
        return True
    return False
