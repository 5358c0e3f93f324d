"""Lo que la aplicación guarda de cada auditoría donde ninguna sesión llega: junto a la llave, por el lugar en que está.

A ese lugar puede llegar otra, como cuando un disco toma la letra de otro. Cuál hay lo dice su alta; lo de la que estaba se aparta,
y espera a que regrese.
"""

import hmac
import json
import os
from contextlib import suppress
from hashlib import sha256
from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.archivos import CONTROL, como_esta, en_json, escribir, leer
from expediente.candado import candado_en
from expediente.persona import archivo_de_llaves, llaves

ALTA = "alta.json"
_lugares: set[str] = set()
"""Donde este programa ya vio cuál auditoría hay."""


def junto_a_la_llave(trabajo: Path, fin: str) -> Path:
    lugar = os.path.realpath(trabajo)
    if lugar not in _lugares:
        _lugares.add(lugar)
        with suppress(OSError, Falla, ValueError):
            _ver_cual_hay(trabajo)
    cual = sha256(os.fsencode(lugar)).hexdigest()
    return archivo_de_llaves().parent / "sellos" / f"{cual[:32]}{fin}"


def _ver_cual_hay(trabajo: Path) -> None:
    if not llaves():
        return
    escrita, guardada = leer(Path(trabajo, CONTROL, ALTA)), junto_a_la_llave(trabajo, f" {ALTA}").read_bytes()
    if escrita != guardada:
        hoy, antes = json.loads(escrita), json.loads(guardada)
        if es_un_alta(hoy) and es_un_alta(antes):
            cambiar_si_es_otra(trabajo, ALTA, antes, hoy)


def es_un_alta(dato: Any) -> bool:
    """Si tiene su forma."""
    ejercicios = dato.get("ejercicios", {}) if isinstance(dato, dict) else None
    suyos = ("carpetas", "espejos", "socio_firma")
    return isinstance(ejercicios, dict) and all(
        isinstance(uno, dict) and all(isinstance(uno.get(campo) or {}, dict) for campo in suyos)
        for uno in ejercicios.values()
    )


def firma_de(llave: bytes, nombre: str, van: int, dato: dict[str, Any]) -> str:
    """La de un registro que sólo cambia la aplicación."""
    dicho = {campo: valor for campo, valor in dato.items() if campo != "sello"}
    return hmac.new(llave, json.dumps([nombre, van, dicho], sort_keys=True).encode(), "sha256").hexdigest()


def van_en(dato: Any) -> int:
    """Cuántas veces dice que ha cambiado."""
    sello = dato.get("sello") if isinstance(dato, dict) else None
    van = sello.get("van") if isinstance(sello, dict) else None
    return van if isinstance(van, int) else 0


def lo_dejo_la_aplicacion(nombre: str, dato: Any) -> bool:
    van = van_en(dato)
    return van > 0 and any(
        hmac.compare_digest(firma_de(una, nombre, van, dato), str(dato["sello"].get("de"))) for una in llaves() or []
    )


def cambiar_si_es_otra(trabajo: Path, nombre: str, antes: dict[str, Any], hoy: Any) -> bool:
    """Si en ese lugar hay otra auditoría, por lo que la aplicación guardó de ese registro y lo que hoy dice. Aparta lo de la de antes."""
    # El nombre permanente no cambia. La que se selló en otra compu no trae ninguno de los sellos de la de aquí; a la que sí los
    # trae, alguien le escribió.
    if len({uno.get("identidad") for uno in (hoy, antes) if uno} - {None, ""}) < 2:
        return False
    if not lo_dejo_la_aplicacion(nombre, hoy) and _trae_los_de_aqui(trabajo):
        return False
    guardado = junto_a_la_llave(trabajo, f" {nombre}")
    # Al abrirla corren varios programas: lo hace sólo el primero.
    with candado_en(guardado.with_name(".candado")):
        if _leido(guardado) == antes:
            _apartar(trabajo, antes["identidad"], hoy["identidad"])
            # Sin su alta, al regresar la otra no se sabría que lo demás es de ésta.
            if not guardado.exists():
                escribir(guardado, en_json(hoy))
    return True


def _leido(ruta: Path) -> Any:
    with suppress(OSError, ValueError):
        return json.loads(ruta.read_bytes())
    return None


def _trae_los_de_aqui(trabajo: Path) -> bool:
    """La auditoría que hoy está en esa ruta tiene alguno de los sellos que esta compu le guarda."""
    guardados, escritos = (
        lo_que_dice(una).splitlines() for una in (sellos_guardados(trabajo), sellos_escritos(trabajo))
    )
    return not {*guardados}.isdisjoint(escritos)


def _apartar(trabajo: Path, antes: str, hoy: str) -> None:
    suyo = junto_a_la_llave(trabajo, "")
    aparte, suyos = (f"{sha256(una.encode()).hexdigest()[:16]} {suyo.name}" for una in (antes, hoy))
    # Su alta, al final: mientras siga ahí, lo que algo corte se acaba la próxima vez.
    for uno in sorted(suyo.parent.glob(f"{suyo.name}*"), reverse=True):
        uno.replace(uno.with_name(aparte + uno.name.removeprefix(suyo.name)))
    for uno in suyo.parent.glob(f"{suyos}*"):
        uno.replace(uno.with_name(suyo.name + uno.name.removeprefix(suyos)))


def sellos_escritos(trabajo: Path) -> Path:
    return Path(trabajo, CONTROL, "sellos.jsonl")


def sellos_guardados(trabajo: Path) -> Path:
    return junto_a_la_llave(trabajo, ".jsonl")


def lo_que_dice(ruta: Path, desde: int = 0) -> bytes:
    if not como_esta(ruta):
        return b""
    with ruta.open("rb") as archivo:
        archivo.seek(desde)
        return archivo.read()
