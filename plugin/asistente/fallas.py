"""Lo que Claude Code dice cuando algo sale mal, y lo que quiere decir para un papel.

La tabla es la misma que lee la aplicación: `fallas.json`. Primero valen sus campos; al final, sus palabras.
"""

import json
import re
from pathlib import Path
from typing import Any

_TABLA = json.loads(Path(__file__).with_name("fallas.json").read_text(encoding="utf-8"))
FALLAS: dict[str, dict[str, str]] = _TABLA["fallas"]


def que_fallo(error: Any = None, codigo: Any = None, fin: Any = None, texto: str = "") -> str | None:
    """La primera regla que cumpla en todo; lo nuevo se intenta otra vez. None si no es una falla."""
    dicho = {"error": error, "codigo": codigo, "fin": fin}
    for regla in _TABLA["reglas"]:
        if all(valor in regla[campo] for campo, valor in dicho.items() if campo in regla) and (
            "dice" not in regla or re.search(regla["dice"], texto, re.I)
        ):
            return regla["es"]
    return "ocupado" if error or re.match(r"\s*API Error", texto, re.I) else None


def _texto(evento: dict[str, Any]) -> str:
    mensaje = evento.get("message")
    bloques = mensaje.get("content") if isinstance(mensaje, dict) else None
    dichos = [uno.get("text") for uno in bloques if isinstance(uno, dict)] if isinstance(bloques, list) else []
    return " ".join(
        uno for uno in [*dichos, evento.get("result"), *(evento.get("errors") or [])] if isinstance(uno, str)
    )


def de_claude_code(evento: dict[str, Any]) -> bool:
    """Lo escribió el programa, no el asistente."""
    mensaje = evento.get("message")
    return evento.get("type") == "assistant" and (
        (isinstance(mensaje, dict) and mensaje.get("model") == "<synthetic>")
        or evento.get("is_api_error_message") is True
    )


def de(evento: dict[str, Any]) -> str | None:
    """Qué falla cuenta un evento, o None."""
    return que_fallo(evento.get("error"), evento.get("api_error_status"), evento.get("terminal_reason"), _texto(evento))


def se_corto(evento: dict[str, Any]) -> bool:
    """El turno se cortó porque alguien lo pidió."""
    return str(evento.get("terminal_reason") or "").startswith("aborted_")


def con_candados(evento: dict[str, Any]) -> bool:
    """El gancho de inicio del plugin ya corrió. Siempre se anuncia antes del primer turno: si no, tampoco corren los demás."""
    dichos = [uno for uno in map(evento.get, ("output", "stdout")) if isinstance(uno, str)]
    return (
        evento.get("subtype") == "hook_response"
        and str(evento.get("hook_event") or evento.get("hook_name")).startswith("SessionStart")
        and (not dichos or any("<varemo>" in uno for uno in dichos))
    )
