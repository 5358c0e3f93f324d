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


def tiene_vedado_adentro(carpeta: str, vedado: list[str], desde: str) -> bool:
    """Buscar desde más arriba también leería lo vedado."""
    casas = [casa for v in vedado if "*" not in v for casa in lugares(v, desde)]
    return any(
        casa.startswith(lugar.rstrip("/") + "/") for lugar in lugares(carpeta, desde) for casa in casas
    )


def main() -> None:
    try:
        vedado = [v for v in json.loads(os.environ.get("VAREMO_VEDADO", "[]")) if isinstance(v, str)]
        entrada = json.load(sys.stdin)
        datos = entrada.get("tool_input") or {}
        desde = entrada.get("cwd") or os.getcwd()
        carpeta = str(datos.get("path") or "")
        rutas = [str(datos["file_path"])] if datos.get("file_path") else []
        if entrada.get("tool_name") == "Grep":
            rutas.append(carpeta)
        elif entrada.get("tool_name") == "Glob":
            # Su patrón también puede salirse: busca desde la última carpeta que nombra completa.
            fija = re.split(r"[*?\[{]", os.path.join(carpeta, str(datos.get("pattern", ""))))[0]
            rutas.append(os.path.dirname(fija))
        negada = any(esta_vedada(ruta, vedado, desde) for ruta in rutas) or (
            entrada.get("tool_name") in ("Grep", "Glob")
            and tiene_vedado_adentro(rutas[-1], vedado, desde)
        )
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
