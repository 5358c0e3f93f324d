"""Revisa lo que sale de esta compu hacia quien hace Varemo, para que no lleve datos de clientes.

comentarios.py diagnostico --desde - --json [--trabajo …]…    quita los nombres de esas auditorías
"""

from collections.abc import Iterator
from pathlib import Path
from typing import Any

from comun import Falla, correr, leer_desde, opciones, responder

from expediente.archivos import leer_json

QUITADO = "(quitado)"


def separar_trabajos(args: list[str]) -> tuple[list[str], list[str]]:
    """`--trabajo` puede venir varias veces: sus carpetas aparte de lo demás."""
    trabajos, resto, quedan = [], [], iter(args)
    for arg in quedan:
        if arg == "--trabajo":
            trabajos.append(next(quedan, ""))
        else:
            resto.append(arg)
    return trabajos, resto


def nombres(trabajos: list[str]) -> Iterator[str]:
    for trabajo in trabajos:
        alta = leer_json(Path(trabajo, "_control", "alta.json"))
        if isinstance(alta, dict):
            yield from (str(alta[c]) for c in ("empresa", "identidad") if alta.get(c))


def sin_nombres(dato: Any, quitar: list[str]) -> tuple[Any, int]:
    """El dato sin esos nombres, y cuántos textos cambiaron."""
    if isinstance(dato, str):
        limpio = dato
        for nombre in quitar:
            limpio = limpio.replace(nombre, QUITADO)
        return limpio, int(limpio != dato)
    if isinstance(dato, list):
        partes = [sin_nombres(uno, quitar) for uno in dato]
        return [limpio for limpio, _ in partes], sum(n for _, n in partes)
    if isinstance(dato, dict):
        claves = {clave: sin_nombres(uno, quitar) for clave, uno in dato.items()}
        return {c: limpio for c, (limpio, _) in claves.items()}, sum(n for _, n in claves.values())
    return dato, 0


def diagnostico(args: list[str]) -> None:
    trabajos, resto = separar_trabajos(args)
    dadas = opciones(resto, ("desde",))
    if "desde" not in dadas:
        raise Falla("Falta --desde: el diagnóstico que se va a revisar.")
    # El nombre más largo primero: uno puede venir dentro de otro.
    quitar = sorted(set(nombres(trabajos)), key=len, reverse=True)
    revisado, quitados = sin_nombres(leer_desde(dadas["desde"]), quitar)
    responder({"ok": True, "diagnostico": revisado, "quitados": quitados})


if __name__ == "__main__":
    correr({"diagnostico": diagnostico})
