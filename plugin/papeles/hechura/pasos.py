"""En qué va quien hace un papel, en pocas palabras: el paso de su plan o lo que acaba de decir.

Su plan llega de una en una (TaskCreate y TaskUpdate) o entero (TodoWrite), según su versión.
"""

import re
from typing import Any


def _registro(dato: Any) -> dict[str, Any]:
    return dato if isinstance(dato, dict) else {}


class Pasos:
    def __init__(self) -> None:
        # Las que ya pidió crear, por su llamada; su número llega con la respuesta.
        self._creando: dict[str, str] = {}
        self._tareas: dict[str, str] = {}

    def ver(self, evento: dict[str, Any]) -> str:
        """Vacío si el evento no dice en qué va."""
        contenido = _registro(evento.get("message")).get("content")
        bloques = [_registro(uno) for uno in contenido] if isinstance(contenido, list) else []
        if evento.get("type") == "user":
            tarea = _registro(_registro(evento.get("tool_use_result")).get("task"))
            for bloque in bloques:
                texto = self._creando.pop(str(bloque.get("tool_use_id")), None)
                if texto and tarea.get("id"):
                    self._tareas[str(tarea["id"])] = texto
            return ""
        for bloque in bloques:
            if dicho := self._de_su_plan(bloque) or _frase(bloque):
                return dicho
        return ""

    def _de_su_plan(self, bloque: dict[str, Any]) -> str:
        nombre, datos = bloque.get("name"), _registro(bloque.get("input"))
        activo = datos.get("activeForm")
        if nombre == "TaskCreate":
            self._creando[str(bloque.get("id"))] = str(activo or datos.get("subject") or "")
        elif nombre == "TaskUpdate" and datos.get("status") == "in_progress":
            return str(activo or self._tareas.get(str(datos.get("taskId"))) or "")
        elif nombre == "TodoWrite":
            lista = datos.get("todos")
            for tarea in map(_registro, lista if isinstance(lista, list) else []):
                if tarea.get("status") == "in_progress":
                    return str(tarea.get("activeForm") or tarea.get("content") or "")
        return ""


def _frase(bloque: dict[str, Any]) -> str:
    if bloque.get("type") != "text":
        return ""
    frase = re.split(r"(?<=[.:])\s|\n", str(bloque.get("text", "")).strip())[0]
    return frase.strip("*#: ") if 3 < len(frase) <= 120 else ""
