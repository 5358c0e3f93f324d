"""El resumen de cada auditoría de esta compu, el mismo que va en su copia. De él salen su semana y su agenda.

Armarlo cuesta: se guarda junto a la llave, donde ninguna sesión llega, y vale mientras nada cambie en la auditoría.
"""

import json
import os
import sys
from collections.abc import Callable, Iterable
from contextlib import suppress
from datetime import date
from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.archivos import escribir, leer_json
from expediente.persona import archivo_de_llaves, llaves
from expediente.sellos import junto_a_la_llave

Dicho = dict[str, Any]

# Cambian a cada rato y no dicen nada de lo que espera.
_NO_CUENTAN = ("chat", "en_espera", "citado", "bitacora")
_MANIFIESTO = Path(__file__).parents[2] / ".claude-plugin" / "plugin.json"


def _como_esta(trabajo: Path) -> list[Any]:
    """Cambia con el día, con la versión de Varemo y con cualquier registro de la auditoría."""
    with os.scandir(trabajo / "_control") as entradas:
        registros = sorted(
            [una.name, una.stat().st_ctime_ns]
            for una in entradas
            if not una.name.startswith(_NO_CUENTAN) and not una.name.endswith(".tmp")
        )
    de_fuera = (os.stat(una).st_ctime_ns for una in (_MANIFIESTO, archivo_de_llaves()))
    return [date.today().isoformat(), *de_fuera, *registros]


def _armar(trabajo: Path, ejercicio: str) -> Dicho:
    # Tarda en cargar, y casi siempre ya se sabe.
    from distancia.copias.contenido import solo_el_resumen

    return solo_el_resumen(trabajo, ejercicio)


def resumen_de(trabajo: Path, ejercicio: str) -> Dicho:
    # Quien no alcanza la llave no sabe qué cuenta: ni lee lo guardado ni deja lo suyo.
    if not llaves():
        return _armar(trabajo, ejercicio)
    como_esta, guardado = _como_esta(trabajo), junto_a_la_llave(trabajo, f" resumen {ejercicio}.json")
    with suppress(Falla):
        sabido = leer_json(guardado)
        if isinstance(sabido, dict) and sabido.get("como_esta") == como_esta:
            return sabido["resumen"]
    resumen = _armar(trabajo, ejercicio)
    with suppress(Falla, OSError):
        dicho = json.dumps({"como_esta": como_esta, "resumen": resumen}, ensure_ascii=False)
        escribir(guardado, dicho.encode(), asentar=False)
    return resumen


def de_cada_una(carpetas: Iterable[str], lo_suyo: Callable[[Path], Iterable[Dicho]]) -> list[Dicho]:
    """Una dañada, o cuyo disco no contesta, no deja a las demás sin lo suyo: se dice su `error`."""
    dichas: list[Dicho] = []
    for carpeta in carpetas:
        try:
            dichas += [{"trabajo": carpeta, **una} for una in lo_suyo(Path(carpeta))]
        except Exception as error:
            if not isinstance(error, Falla):
                import traceback

                traceback.print_exc(file=sys.stderr)
            dichas.append({"trabajo": carpeta, "error": str(error) or "No se pudo leer."})
    return dichas
