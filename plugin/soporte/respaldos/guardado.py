"""Lo que ya está guardado de una auditoría en su lugar, y lo que ya no hace falta."""

import json
import os
import re
import time
import zlib
from collections.abc import Iterable
from pathlib import Path
from typing import Any

from soporte.respaldos.cerradura import Cerradura, NoAbre

DIAS = 14
MESES = 6
PIEZA = re.compile(r"[0-9a-f]{32}\.vrm")
INSTANTANEA = re.compile(r"\d{8}-\d{6}\.vrm")

Dicho = dict[str, Any]
"""Lo que dice una instantánea: de quién es, de cuándo y las piezas que usa, cada una con su medida."""


def de_pieza(nombre: str) -> str:
    return f"piezas/{nombre[:2]}/{nombre}.vrm"


def de_instantanea(nombre: str) -> str:
    return f"instantaneas/{nombre}.vrm"


def _en(carpeta: Path) -> list[os.DirEntry[str]]:
    try:
        with os.scandir(carpeta) as entradas:
            return list(entradas)
    except (FileNotFoundError, NotADirectoryError):
        return []


def piezas(carpeta: Path) -> dict[str, int]:
    """Las que hay, con su medida."""
    return {
        una.name[:-4]: una.stat().st_size
        for grupo in _en(carpeta / "piezas")
        for una in _en(Path(grupo.path))
        if PIEZA.fullmatch(una.name)
    }


def instantaneas(carpeta: Path) -> list[str]:
    """De la más vieja a la más nueva."""
    return sorted(una.name[:-4] for una in _en(carpeta / "instantaneas") if INSTANTANEA.fullmatch(una.name))


def cerrar(cerradura: Cerradura, nombre: str, dicho: Any) -> bytearray:
    return cerradura.cerrar(nombre, [zlib.compress(json.dumps(dicho).encode(), 1)])


def abrir(cerradura: Cerradura, carpeta: Path, nombre: str) -> Dicho:
    """Una instantánea. Falla con `NoAbre` o con OSError."""
    relativa = de_instantanea(nombre)
    try:
        dicho = json.loads(zlib.decompress(cerradura.abrir(relativa, (carpeta / relativa).read_bytes())))
    except (ValueError, zlib.error) as error:
        raise NoAbre(relativa) from error
    if not isinstance(dicho, dict) or not isinstance(dicho.get("piezas"), dict):
        raise NoAbre(relativa)
    return dicho


def faltan(usa: dict[str, int], hay: dict[str, int]) -> list[str]:
    """Las que no están enteras."""
    return [nombre for nombre, medida in usa.items() if hay.get(nombre) != medida]


def se_quedan(nombres: Iterable[str]) -> set[str]:
    """
    Las de los últimos días con respaldo y la última de cada mes. Se cuentan los días que lo tienen, no los del reloj: ni unas
    vacaciones ni una fecha mal puesta borran nada.
    """
    en_orden = sorted(nombres)
    dias = sorted({nombre[:8] for nombre in en_orden})[-DIAS:]
    ultimas = {nombre[:6]: nombre for nombre in en_orden}
    return {nombre for nombre in en_orden if nombre[:8] in dias} | {ultimas[mes] for mes in sorted(ultimas)[-MESES:]}


def por_borrar(cerradura: Cerradura, carpeta: Path, hay: dict[str, int], nueva: str, usa: Iterable[str]) -> list[str]:
    """Lo que sobra cuando ya esté la nueva. Primero las instantáneas: ninguna se queda sin sus piezas."""
    antes = instantaneas(carpeta)
    quedan = se_quedan([*antes, nueva]) | {nueva}
    viejas = [nombre for nombre in antes if nombre not in quedan]
    if not viejas:
        return []
    usadas = set(usa)
    try:
        for nombre in quedan - {nueva}:
            usadas |= abrir(cerradura, carpeta, nombre)["piezas"].keys()
    except (NoAbre, OSError):
        # De una que no se deja leer no se sabe qué usa: entonces no se borra nada suyo.
        return [de_instantanea(nombre) for nombre in viejas]
    return [*map(de_instantanea, viejas), *(de_pieza(nombre) for nombre in hay if nombre not in usadas)]


def sobras(carpeta: Path) -> list[str]:
    """Lo que dejó a medias un respaldo que se cortó. Uno de hoy puede ser de alguien que sigue vivo."""
    casas = [carpeta / "instantaneas", *(Path(grupo.path) for grupo in _en(carpeta / "piezas"))]
    hace_un_dia = time.time() - 86_400
    return [
        str(Path(una.path).relative_to(carpeta).as_posix())
        for casa in casas
        for una in _en(casa)
        if una.name.endswith((".tmp", ".parcial")) and una.stat().st_mtime < hace_un_dia
    ]


def borrar(carpeta: Path, sobran: Iterable[str]) -> None:
    """Lo que no se deje se vuelve a pedir en el siguiente."""
    detenida = False
    for relativa in sobran:
        if detenida and relativa.startswith("piezas/"):
            return
        try:
            (carpeta / relativa).unlink(missing_ok=True)
        except OSError:
            detenida = detenida or relativa.startswith("instantaneas/")
