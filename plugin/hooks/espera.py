"""Al acabar un paso, le da al asistente lo que la persona escribió mientras trabajaba.

Cada mensaje es un archivo de `pendientes`. Se toma moviéndolo a `leidos` antes de decirlo: si la
persona lo quita en ese instante, gana quien movió primero y nunca se dice algo que ella ya quitó.
"""

import json
import os
import sys
from pathlib import Path


def tomar(espera: Path) -> list[dict]:
    mensajes = []
    for archivo in sorted((espera / "pendientes").glob("*.json")):
        try:
            mensaje = json.loads(archivo.read_text(encoding="utf-8"))
            os.replace(archivo, espera / "leidos" / archivo.name)
        except (OSError, ValueError):
            continue
        mensajes.append(mensaje)
    return mensajes


def en_palabras(mensaje: dict) -> str:
    texto = str(mensaje.get("texto", ""))
    fotos = " (mandó fotos: ábrelas de donde dice su nota)" if mensaje.get("fotos") else ""
    return f"La persona escribió mientras trabajabas{fotos}:\n{texto}"


def main() -> None:
    carpeta = os.environ.get("VAREMO_ESPERA")
    try:
        entrada = json.load(sys.stdin)
    except ValueError:
        entrada = {}
    # Le habla al asistente de la conversación, no a los agentes que lanzó.
    if not carpeta or entrada.get("agent_id"):
        return
    mensajes = tomar(Path(carpeta))
    if not mensajes:
        return
    respuesta = {
        "hookEventName": entrada.get("hook_event_name", "PostToolBatch"),
        "additionalContext": "\n\n".join(map(en_palabras, mensajes)),
    }
    print(json.dumps({"hookSpecificOutput": respuesta}, ensure_ascii=False))


if __name__ == "__main__":
    main()
