"""Niega lo que esta sesión tiene vedado, se llegue por donde se llegue.

Las reglas de lectura comparan la ruta como viene escrita y sólo saben lo que había al abrir; aquí se
compara el lugar al que lleva, con la lista de este momento.
"""

import json
import os
import re
import signal
import sys
from pathlib import Path

sys.path.insert(0, str(Path(__file__).resolve().parent.parent))

from expediente.vedado import SU_COPIA, Vedado, en_su_lugar  # noqa: E402

ESCRIBEN = ("Write", "Edit", "NotebookEdit")
COMANDOS = ("Bash", "PowerShell", "Monitor")
DONDE = {
    "leer": f" {SU_COPIA}",
    "escribir": " A mano van tus notas y, si haces un papel, lo que dejes en su mesa en .md; si no, también los instructivos. Otro archivo"
    " se hace en tus borradores, y de ahí sale con `a_la_mesa` o `guardar_archivo`; lo demás se anota con `anotar`.",
}
# Una carpeta que no contesta no deja pasar nada: sin respuesta, se niega.
LIMITE = 20


def acomodar(entrada: dict) -> dict | None:
    """Lo que se le pidió a la herramienta, con las rutas de su auditoría completas; None si ya venía así."""
    datos, herramienta = entrada.get("tool_input") or {}, entrada.get("tool_name")
    if herramienta in COMANDOS:
        return None
    campo = "path" if herramienta in ("Grep", "Glob") else "notebook_path" if "notebook_path" in datos else "file_path"
    dicha = str(datos.get(campo) or "")
    # Sin carpeta, busca en la auditoría: en los borradores no hay nada.
    suya = en_su_lugar(dicha or ".", herramienta in ESCRIBEN)
    if campo == "path" and dicha in ("", ".", "./"):
        suya = os.environ.get("VAREMO_TRABAJO") if os.environ.get("VAREMO_BORRADORES") else ""
    return {**datos, campo: suya} if suya and suya != dicha else None


def niega(entrada: dict) -> bool:
    datos = entrada.get("tool_input") or {}
    herramienta = entrada.get("tool_name")
    desde = entrada.get("cwd") or os.getcwd()
    # Lo que Claude Code aparta de esta misma sesión por ser muy largo.
    apartado = str(entrada.get("transcript_path") or "").removesuffix(".jsonl")
    vedado = Vedado((apartado,) if apartado else ())
    if herramienta in COMANDOS:
        return bool(datos.get("dangerouslyDisableSandbox")) or vedado.niega_comandos()
    carpeta = str(datos.get("path") or "")
    if herramienta == "Grep":
        return vedado.niega_buscar(carpeta, desde)
    if herramienta == "Glob":
        # Su patrón también puede salirse: busca desde la última carpeta que nombra completa.
        partes = re.split(r"([*?\[{])", os.path.join(carpeta, str(datos.get("pattern", ""))), maxsplit=1)
        comodines = "".join(partes[1:])
        return bool(re.search(r"\.\.|[{,]\s*[/~]", comodines)) or vedado.niega_buscar(os.path.dirname(partes[0]), desde)
    ruta = str(datos.get("file_path") or datos.get("notebook_path") or "")
    return (vedado.niega_escribir if herramienta in ESCRIBEN else vedado.niega)(ruta, desde)


def _esta_apartado(entrada: dict) -> str:
    """Por qué no se abre un documento que espera a que alguien lo revise, o que alguien dijo que no se usa; vacío si se abre."""
    registro = Path(os.environ.get("VAREMO_TRABAJO", ""), "_control", "sospechosos.json")
    # Casi ninguna auditoría tiene, y cargar lo demás tarda.
    if entrada.get("tool_name") not in ("Read", "Grep", *COMANDOS) or not registro.exists():
        return ""
    from expediente import Falla
    from expediente.apartados import APARTADOS, exigir_que_se_use

    trabajo, datos = registro.parent.parent, entrada.get("tool_input") or {}
    comando = str(datos.get("command") or "").replace("\\", "")
    ruta = datos.get("file_path") or datos.get("path") or ""
    try:
        # Con su carpeta: hay uno que se llama igual cada mes.
        nombra = [
            uno["archivo"]
            for uno in APARTADOS.todas(trabajo)
            if all(re.search(rf"(?<!\w){re.escape(parte)}", comando) for parte in Path(uno["archivo"]).parts[-2:])
        ]
        for ruta in (*nombra, ruta):
            exigir_que_se_use(trabajo, Path(entrada.get("cwd") or os.getcwd(), os.path.expanduser(str(ruta))))
    except Falla as falla:
        # Un comando puede abrir varios.
        return f"“{'/'.join(Path(ruta).parts[-2:])}”: {falla}"
    return ""


def main() -> None:
    if hasattr(signal, "alarm"):
        signal.alarm(LIMITE)
    try:
        entrada = json.load(sys.stdin)
        acomodada = acomodar(entrada)
        if acomodada:
            entrada["tool_input"] = acomodada
        negada = niega(entrada)
        apartado = "" if negada else _esta_apartado(entrada)
    except (OSError, ValueError, AttributeError, LookupError, TypeError):
        # Si no se entiende qué quiere, o no se sabe qué tiene vedado, no se le deja.
        entrada, acomodada, negada, apartado = {}, None, True, ""
    if negada or apartado:
        que = {**dict.fromkeys(COMANDOS, "correr"), **dict.fromkeys(ESCRIBEN, "escribir")}
        hace = que.get(str(entrada.get("tool_name")), "leer")
        respuesta = {
            "hookEventName": "PreToolUse",
            "permissionDecision": "deny",
            "permissionDecisionReason": apartado or f"Eso no se puede {hace} desde esta sesión.{DONDE.get(hace, '')}",
        }
        print(json.dumps({"hookSpecificOutput": respuesta}, ensure_ascii=False))
    elif acomodada:
        respuesta = {"hookEventName": "PreToolUse", "permissionDecision": "allow", "updatedInput": acomodada}
        print(json.dumps({"hookSpecificOutput": respuesta}, ensure_ascii=False))


if __name__ == "__main__":
    main()
