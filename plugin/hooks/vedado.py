"""Niega leer o escribir en lo que esta sesión tiene vedado, se llegue por donde se llegue.

Las reglas de lectura comparan la ruta como viene escrita; aquí se compara el lugar al que lleva, sin
ligas, sin puntos y sin distinguir mayúsculas.
"""

import json
import os
import re
import sys
import unicodedata
from collections.abc import Iterator


def parejo(ruta: str) -> str:
    """La ruta como la compara un disco que no distingue mayúsculas ni formas de acento."""
    return unicodedata.normalize("NFC", ruta).casefold()


def lugares(ruta: str, desde: str) -> Iterator[str]:
    """La ruta completa como se escribió y el lugar al que llevan sus ligas."""
    completa = os.path.join(desde, os.path.expanduser(ruta))
    yield parejo(os.path.normpath(completa))
    yield parejo(os.path.realpath(completa))


def patron(entrada: str) -> re.Pattern[str]:
    """`*` es cualquier nombre y `**` cualquier camino; lo de adentro también queda vedado."""
    partes = re.split(r"(\*+)", parejo(os.path.expanduser(entrada)))
    cuerpo = "".join(
        (".*" if len(p) > 1 else "[^/]*") if p.startswith("*") else re.escape(p) for p in partes
    )
    return re.compile(cuerpo + "(/.*)?", re.DOTALL)


def esta_vedada(ruta: str, vedado: list[str], desde: str) -> bool:
    for lugar in lugares(ruta, desde):
        for entrada in vedado:
            if "*" in entrada:
                if patron(entrada).fullmatch(lugar):
                    return True
            elif any(
                lugar == casa or lugar.startswith(casa.rstrip("/") + "/")
                for casa in lugares(entrada, desde)
            ):
                return True
    return False


def main() -> None:
    try:
        vedado = [v for v in json.loads(os.environ.get("VAREMO_VEDADO", "[]")) if isinstance(v, str)]
        entrada = json.load(sys.stdin)
        datos = entrada.get("tool_input") or {}
        desde = entrada.get("cwd") or os.getcwd()
        # Sin ruta, Glob y Grep buscan donde está parada la sesión; su patrón también puede salirse.
        rutas = [datos.get("file_path"), datos.get("path")]
        if entrada.get("tool_name") == "Glob":
            base = os.path.join(datos.get("path") or "", str(datos.get("pattern", "")))
            rutas.append(base.split("*")[0])
        negada = any(esta_vedada(r, vedado, desde) for r in rutas if isinstance(r, str) and r)
    except (ValueError, AttributeError, TypeError):
        # Si no se entiende qué quiere leer, no se le deja.
        negada = True
    if negada:
        respuesta = {
            "hookEventName": "PreToolUse",
            "permissionDecision": "deny",
            "permissionDecisionReason": "Eso no se puede leer desde esta sesión.",
        }
        print(json.dumps({"hookSpecificOutput": respuesta}, ensure_ascii=False))


if __name__ == "__main__":
    main()
