"""
Lo que este programa leyó o buscó en los registros de las auditorías, también lo que no estaba. La aplicación lo corre otra
vez cuando algo de eso cambia: nadie lleva esa lista a mano.
"""

import json
import os
import sys
from pathlib import Path
from typing import Any

CONTROL = f"{os.sep}_control{os.sep}"
# Junto a las copias, lo que se bajó del SAT.
BAJADA = f"{os.sep}sat{os.sep}bajada.json"
# Qué auditorías lleva esta compu.
LISTA = f"{os.sep}vedado.json"
# Cambian mientras se hace o se revisa cada papel; lo que de ahí importa también lo dice el avance. Lo anterior de un registro
# cambia sólo con él.
A_CADA_RATO = (f"{CONTROL}corridas{os.sep}", f"{CONTROL}tiempo.json", f"{CONTROL}anteriores{os.sep}")
# Quien revisa cada rato pregunta por todo lo que leyó, no sólo por los registros.
TODO = os.environ.get("VAREMO_LO_LEIDO") == "todo"
_vistos: dict[str, list[float] | None] = {}
_faltan: set[str] = set()


def _como_esta(ruta: str) -> list[float] | None:
    try:
        datos = os.stat(ruta)
    except OSError:
        return None
    return [datos.st_mtime_ns / 1e6, datos.st_size]


def leyo(ruta: str | Path, siempre: bool = False) -> None:
    """Antes de leerlo: si alguien lo cambia mientras, se nota. Con `siempre`, aunque no sea un registro."""
    suya = os.path.abspath(ruta)
    es_registro = CONTROL in suya and not any(una in suya for una in A_CADA_RATO)
    if suya not in _vistos and (TODO or siempre or es_registro or suya.endswith((BAJADA, LISTA))):
        _vistos[suya] = _como_esta(suya)


def escribio(ruta: str | Path) -> None:
    """Lo que cambia él mismo no es razón para correrlo otra vez."""
    if (suya := os.path.abspath(ruta)) in _vistos:
        _vistos[suya] = _como_esta(suya)


def falto(ruta: str | Path) -> None:
    """Lo que cabe en una vez no fue todo: que corra otra vez y siga."""
    _faltan.add(os.path.abspath(ruta))


def empezar() -> None:
    from expediente import archivos

    archivos.al_leer, archivos.al_escribir = leyo, escribio

    def abre(evento: str, datos: tuple[Any, ...]) -> None:
        # Los registros se abren desde su carpeta, sin ruta: ésos los dice quien los lee.
        if evento in ("open", "os.listdir", "os.scandir") and isinstance(datos[0], str) and CONTROL in datos[0]:
            leyo(datos[0])

    sys.addaudithook(abre)


def decir() -> None:
    """Un renglón antes de la respuesta."""
    casa = f"{os.getcwd()}{os.sep}"
    todos = _vistos | dict.fromkeys(_faltan, [0, 0])
    print(json.dumps({"leyo": [[ruta.removeprefix(casa), como] for ruta, como in todos.items()]}))
