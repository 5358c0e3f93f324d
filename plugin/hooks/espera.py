"""Al acabar un paso, le da al asistente lo que la persona escribió mientras trabajaba.

Cada mensaje es un archivo de `pendientes`. Se toma moviéndolo a `leidos` antes de decirlo: si la
persona lo quita en ese instante, gana quien movió primero y nunca se dice algo que ella ya quitó.

De un gancho sólo llegan textos, y cortos. Un mensaje con fotos o que no cabe se queda, con los que
lo siguen: la aplicación los manda enteros, y en su orden, en cuanto acabe el turno. El que pidió
esperar hasta entonces se queda solo.
"""

import json
import os
import sys
from pathlib import Path

from compactar import recordatorio

# Claude Code recibe hasta 10,000 letras; de lo que pase de ahí sólo enseña el principio.
TOPE = 9_800


def decir(texto: str, evento: str) -> str:
    salida = {"hookEventName": evento, "additionalContext": texto}
    return json.dumps({"hookSpecificOutput": salida}, ensure_ascii=False)


def respuesta(mensajes: list[dict], evento: str) -> str:
    textos = [f"La persona escribió mientras trabajabas:\n{mensaje.get('texto', '')}" for mensaje in mensajes]
    return decir("\n\n".join(textos), evento)


def tomar(espera: Path, evento: str) -> list[dict]:
    mensajes: list[dict] = []
    for archivo in sorted((espera / "pendientes").glob("*.json")):
        try:
            mensaje = json.loads(archivo.read_text(encoding="utf-8"))
            if mensaje.get("alFinal"):
                continue
            if mensaje.get("fotos") or len(respuesta([*mensajes, mensaje], evento)) > TOPE:
                break
            os.replace(archivo, espera / "leidos" / archivo.name)
        except (OSError, ValueError):
            continue
        mensajes.append(mensaje)
    return mensajes


def main() -> None:
    carpeta = os.environ.get("VAREMO_ESPERA")
    try:
        entrada = json.load(sys.stdin)
    except ValueError:
        entrada = {}
    # Le habla al asistente de la conversación, no a los agentes que lanzó.
    if entrada.get("agent_id"):
        return
    evento = entrada.get("hook_event_name", "PostToolBatch")
    mensajes = tomar(Path(carpeta), evento) if carpeta else []
    if mensajes:
        print(respuesta(mensajes, evento))
    elif aviso := recordatorio():
        print(decir(aviso, evento))


if __name__ == "__main__":
    main()
