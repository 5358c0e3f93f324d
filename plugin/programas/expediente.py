"""El expediente de la herramienta, con el que un despacho la aprueba antes de usarla. No abre ninguna auditoría para cambiarla.

expediente.py ver --trabajo CARPETA --vista COPIA --aprobacion ARCHIVO    cuantas auditorías y copias haya
                  --ausente=CARPETA                                       la que no se encuentra o no contesta
expediente.py word --docx RUTA …                                          completo, en Word
"""

import json
from datetime import date
from pathlib import Path
from typing import TYPE_CHECKING, Any

from comun import correr, exigir, opciones, responder

if TYPE_CHECKING:
    from calidad.herramienta.reunir import Reunido

VARIAS = ("trabajo", "vista", "ausente")


def _de_donde(args: list[str]) -> tuple["Reunido", dict[str, Any], list[str]]:
    from calidad.herramienta.reunir import reunir

    carpetas: dict[str, list[Path]] = {una: [] for una in VARIAS}
    dicho: dict[str, Any] = {}
    quedan, demas = iter(args), []
    for arg in quedan:
        clave, igual, valor = arg.removeprefix("--").partition("=")
        if clave in carpetas:
            carpetas[clave].append(Path(valor if igual else next(quedan, "")))
        elif clave == "aprobacion":
            try:
                leido = json.loads(Path(next(quedan, "")).read_text(encoding="utf-8"))
            except (OSError, ValueError):
                leido = {}
            dicho = leido if isinstance(leido, dict) else {}
        else:
            demas.append(arg)
    return reunir(*carpetas.values()), dicho, demas


def ver(args: list[str]) -> None:
    from calidad import herramienta

    hecho, dicho, demas = _de_donde(args)
    opciones(demas, [])
    responder(herramienta.ver(hecho, dicho))


def word(args: list[str]) -> None:
    from calidad.herramienta import en_word
    from cimientos.formato.documento import escribir
    from soporte.revisor.de_programa import nombres_propios

    hecho, dicho, demas = _de_donde(args)
    (docx,) = exigir(opciones(demas, ["docx"]), "docx")
    aprobaciones = [una for una in dicho.get("aprobaciones") or [] if isinstance(una, dict)]
    escribir(Path(docx), en_word.armar(hecho, aprobaciones, date.today(), nombres_propios), "El expediente de Varemo")
    responder({"ok": True})


if __name__ == "__main__":
    correr({"ver": ver, "word": word})
