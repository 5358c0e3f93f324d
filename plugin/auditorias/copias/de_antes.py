"""
Lo que se copió de una carpeta que ya se cambió por otra: se queda aparte, y sólo se borra si una persona dice que era de otro
cliente.

    cliente/_control/de_antes/2026-12-24T161500.000Z.json   {"carpeta": "/…/Norte", "archivos": 56}
"""

import os
import re
from hashlib import sha256
from pathlib import Path
from typing import Any

from cimientos.recorrer import recorrer_entera
from expediente import Falla
from expediente.archivos import escribir_json, leer_json
from expediente.dias import dia, larga
from expediente.nombres import plano
from expediente.persona import la_persona
from expediente.tiempos import ahora

SE_QUEDA = "se_queda"
SE_BORRO = "se_borro"
_VEZ = re.compile(r"\d{4}-\d\d-\d\dT\d{6}\.\d{3}Z")


def _huella(nombre: str) -> str:
    """De lo borrado no queda ni cómo se llamaba: quien lo cita lo reconoce por ella."""
    return sha256(plano(nombre).encode()).hexdigest()[:16]


def _veces(lugar: Path) -> list[str]:
    """Cada vez que se cambió de carpeta, o que se apartó algo."""
    try:
        return sorted(vez for uno in os.listdir(lugar) if _VEZ.fullmatch(vez := uno.removesuffix(".json")))
    except FileNotFoundError:
        return []


def anotar(control: Path, vez: str, carpeta: str, archivos: int) -> None:
    if archivos:
        escribir_json(control / "de_antes" / f"{vez}.json", {"carpeta": carpeta, "archivos": archivos})


def _borrar(control: Path, desde: str, hasta: str) -> list[str]:
    """También lo que se había apartado de esa misma carpeta mientras fue la de la auditoría."""
    from shutil import rmtree

    retirados = control / "retirados"
    huellas = []
    for vez in _veces(retirados):
        if desde < vez <= hasta:
            for _, _, archivos in recorrer_entera(retirados / vez):
                huellas += map(_huella, archivos)
            rmtree(retirados / vez)
    return huellas


def decidir(control: Path, era_de_otro: bool) -> dict[str, Any]:
    """Lo dice una persona de todo lo que sigue sin decirse."""
    la_persona("Si esas copias eran de otro cliente lo dice una persona, desde la aplicación.")
    antes = ""
    for vez in _veces(control / "de_antes"):
        registro = control / "de_antes" / f"{vez}.json"
        una = leer_json(registro)
        if isinstance(una, dict) and "quedo" not in una:
            try:
                huellas = _borrar(control, antes, vez) if era_de_otro else []
            except OSError as error:
                raise Falla("No se pudo borrar todo: cierra sus archivos e intenta otra vez.") from error
            quedo = {"quedo": SE_BORRO, "cuando": ahora(), "eran": huellas} if era_de_otro else {"quedo": SE_QUEDA}
            escribir_json(registro, quedo)
        antes = vez
    return {"ok": True}


def borrado(control: Path, documento: str) -> str | None:
    """Cuándo se borró («el 24 de diciembre de 2026») algo que se llamaba así, por ser de otro cliente."""
    suya = _huella(re.split(r"[/\\]", documento)[-1])
    for vez in reversed(_veces(control / "de_antes")):
        try:
            una = leer_json(control / "de_antes" / f"{vez}.json")
        except Falla:
            continue
        if isinstance(una, dict) and suya in (una.get("eran") or []):
            cuando = dia(una.get("cuando"))
            return f"el {larga(cuando)}" if cuando else "hace tiempo"
    return None
