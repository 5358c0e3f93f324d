"""Un documento que alguien abrió, por su carpeta y su ruta en ella: sólo vale si ahí está.

    {"carpeta": "cliente", "ruta": "Ventas/Notas de crédito enero.xlsx", "lugar": "hoja Enero, renglones 4 a 6"}
"""

import os
from pathlib import Path
from typing import Any

from cimientos.recorrer import recorrer_entera
from expediente import Falla, alta
from expediente.campos import textos, uno_de
from expediente.nombres import plano

CARPETAS = ("cliente", "equipo", "legajo", "trabajo")


def casa_de(trabajo: Path, ejercicio: str, carpeta: str) -> Path | None:
    """Dónde está la copia de esa carpeta en esta compu."""
    if carpeta == "trabajo":
        return trabajo
    espejo = alta.leer(trabajo)["ejercicios"][ejercicio]["espejos"].get(carpeta)
    return Path(espejo, "archivos") if espejo else None


def _por_su_nombre(casa: Path, dicha: str) -> str | None:
    """Su ruta dentro de esa carpeta, si hay uno solo que se llame así; `dicha` también puede traer la suya, o venir completa."""
    termina = plano(f"/{dicha.strip('/')}")
    nombre = termina.rpartition("/")[2]
    hallados = [
        os.path.relpath(ruta, casa)
        for carpeta, _, archivos in recorrer_entera(casa)
        for archivo in archivos
        if plano(archivo) == nombre
        and plano(ruta := os.path.join(carpeta, archivo)).endswith(termina)
        and f"{os.sep}_control{os.sep}" not in ruta
    ]
    return hallados[0].replace(os.sep, "/") if len(hallados) == 1 else None


def el_abierto(trabajo: Path, ejercicio: str, dado: Any) -> dict[str, str]:
    dicha = textos(dado, ("carpeta", "ruta"), ("lugar",))
    casa = casa_de(trabajo, ejercicio, uno_de(dicha, "carpeta", CARPETAS))
    if casa and not (casa / dicha["ruta"]).exists():
        dicha["ruta"] = _por_su_nombre(casa, dicha["ruta"]) or dicha["ruta"]
    ruta = os.path.realpath(casa / dicha["ruta"]) if casa else ""
    if not casa or not Path(ruta).is_relative_to(os.path.realpath(casa)) or not os.path.isfile(ruta):
        raise Falla(f"No está “{dicha['ruta']}” en esa carpeta: di la ruta del documento que abriste.")
    if os.path.isabs(dicha["ruta"]):
        dicha["ruta"] = os.path.relpath(ruta, os.path.realpath(casa)).replace(os.sep, "/")
    return dicha
