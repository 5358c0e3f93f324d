"""Los papeles que no pudieron terminar por algo de Varemo: la corrida misma lo dejó dicho en su `falla`."""

import os
import re
from collections.abc import Iterator
from contextlib import suppress
from pathlib import Path
from typing import Any
from zlib import crc32

from expediente import Falla
from expediente.archivos import leer
from papeles.hechura import corridas
from soporte.revisor.de_programa import frase, reconocer, sin_lo_de_otros
from soporte.revisor.hallar import sin_lo_ajeno

RENGLONES = 40
MODELO = re.compile(r"(?:claude-)?(?:opus|sonnet|haiku)(?:-?\d[\d.]*)*")
# De unas quejas enormes sólo importa el final.
FINAL = 100_000


def _ultimos(trabajo: str, corrida: str) -> list[str]:
    try:
        dicho = leer(corridas.errores(trabajo, corrida))[-FINAL:]
    except (Falla, OSError):
        return []
    return reconocer([uno for uno in dicho.decode("utf-8", "replace").splitlines() if uno.strip()][-RENGLONES:])


def _nombres(trabajo: str) -> list[str]:
    try:
        return os.listdir(Path(trabajo, "_control", "corridas"))
    except OSError:
        return []  # Su carpeta no está a la mano: la siguiente vuelta la lee.


def _cual(estado: dict[str, Any]) -> tuple[str, ...]:
    return tuple(str(estado.get(campo)) for campo in ("ejercicio", "rubro", "papel"))


def de_una(trabajo: str, desde: str) -> Iterator[dict[str, Any]]:
    todas = {}
    for corrida in sorted(_nombres(trabajo)):
        with suppress(Falla):  # Una dañada no detiene a las demás.
            todas[corrida] = corridas.leer(trabajo, corrida)
    ultima = {_cual(estado): corrida for corrida, estado in todas.items()}
    for corrida, estado in todas.items():
        falla = estado.get("falla")
        if estado.get("estado") != "error" or not isinstance(falla, dict) or str(estado.get("fin", "")) < desde:
            continue
        yield {
            # Dos auditorías pueden tener una corrida con el mismo nombre.
            "id": f"{corrida}-{crc32(trabajo.encode()):08x}",
            "papel": estado.get("papel"),
            "ejercicio": estado.get("ejercicio"),
            # Éste es el que sale: el otro lo escribió alguien, y puede decir con quién trata el cliente.
            "instructivo": sin_lo_ajeno(str(estado.get("papel") or "")),
            "rubro": sin_lo_de_otros(str(estado.get("rubro") or "")),
            "modelo": next(iter(MODELO.findall(str(falla.get("modelo")))), None),
            "codigo": falla.get("codigo"),
            "motivo": frase(str(falla.get("causa") or "")),
            "renglones": _ultimos(trabajo, corrida),
            # Ya estaba hecho y sólo se le iba a cambiar algo: no regresa a pendiente.
            "sigue": bool(estado.get("corrige") or estado.get("completa")),
            "otra_vez": ultima[_cual(estado)] != corrida,
            "trabajo": trabajo,
            "cuando": estado["fin"],
        }


def que_fallaron(trabajos: list[str], desde: str) -> list[dict[str, Any]]:
    """De la más vieja a la más nueva: si no caben todas en un día, las primeras no se quedan atrás."""
    todas = [una for trabajo in trabajos for una in de_una(trabajo, desde)]
    return sorted(todas, key=lambda una: una["cuando"])
