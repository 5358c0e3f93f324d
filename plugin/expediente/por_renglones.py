"""Un registro que sólo crece, por renglones. Junto a los de antes va su copia: lo que se le pierda regresa de ella."""

import json
from collections.abc import Iterator
from contextlib import nullcontext
from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.archivos import CONTROL, SIN_PERMISO, agregar_renglones, en_json, escribir, leer, ruta_aparte
from expediente.candado import candado


def _leer(ruta: Path) -> bytes:
    try:
        return leer(ruta)
    except FileNotFoundError:
        return b""
    except OSError as error:
        raise Falla(SIN_PERMISO) from error


def _copia(ruta: Path) -> Path:
    return ruta.parent / "anteriores" / ruta.name


def _entendidos(dicho: bytes) -> Iterator[tuple[bytes, dict[str, Any]]]:
    for renglon in dicho.split(b"\n"):
        try:
            dato = json.loads(renglon)
        except ValueError:
            continue
        if isinstance(dato, dict):
            yield renglon, dato


def _completo(dicho: bytes, copia: bytes) -> bytes:
    """Como sólo crece, siempre empieza con lo que su copia dice. Si no, se dañó: es lo de ella, y lo que se le agregó después."""
    if dicho.startswith(copia):
        return dicho
    ya = {renglon for renglon, _ in _entendidos(copia)}
    return copia + b"".join(renglon + b"\n" for renglon, _ in _entendidos(dicho) if renglon not in ya)


def todos(ruta: Path) -> list[dict[str, Any]]:
    """Los que se entienden, en su orden, aunque el archivo se haya dañado."""
    return [dato for _, dato in _entendidos(_completo(_leer(ruta), _leer(_copia(ruta))))]


def _con_candado(ruta: Path) -> Any:
    return candado(ruta.parent.parent) if ruta.parent.name == CONTROL else nullcontext()


def reponer(ruta: Path) -> None:
    """El que se dañó se aparta, y en su lugar queda completo; del que está bien, queda su copia."""
    with _con_candado(ruta):
        dicho, copia = _leer(ruta), _leer(_copia(ruta))
        if (completo := _completo(dicho, copia)) != dicho:
            escribir(ruta_aparte(ruta.parent.parent, ruta.name), dicho)
            escribir(ruta, completo)
        if completo != copia:
            escribir(_copia(ruta), completo)


def agregar(ruta: Path, *datos: dict[str, Any]) -> None:
    with _con_candado(ruta):
        reponer(ruta)
        agregar_renglones(ruta, [en_json(dato, indent=None) for dato in datos])
        reponer(ruta)
