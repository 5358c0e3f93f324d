"""Lo que esta compu recuerda de sus respaldos, junto a sus llaves: ahí no llega ninguna sesión del asistente.

    ~/.varemo/respaldos/compu.json                 cómo se llama su carpeta y cuál lugar eligió la persona
    ~/.varemo/respaldos/AUDITORÍA/estado.json      su último respaldo bueno, su última falla y su última prueba
    ~/.varemo/respaldos/AUDITORÍA/lista ….json     lo que llevaba ese respaldo, para ver qué cambió

Si se pierde, el siguiente respaldo lee todo otra vez, y lo que ya está guardado no se vuelve a guardar.
"""

import os
import re
import shutil
from collections.abc import Iterator
from contextlib import contextmanager, suppress
from hashlib import sha256
from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.archivos import en_json, escribir, leer_json
from expediente.candado import candado_en
from expediente.vedado import parejo

SIN_SABER_DONDE = "No se pudo saber dónde va el respaldo de esta compu. Varemo lo intenta otra vez solo."
PRUEBA = "simulacro-"
OCUPADO = "Ya se está respaldando: espera a que termine."


def casa() -> Path:
    return Path(os.environ.get("VAREMO_RESPALDOS") or Path.home() / ".varemo" / "respaldos")


def _leer(ruta: Path) -> dict[str, Any]:
    try:
        dicho = leer_json(ruta)
    except (Falla, OSError):
        dicho = None
    return dicho if isinstance(dicho, dict) else {}


def _de_la_compu() -> dict[str, Any]:
    """Falla si está y no se deja leer: escribirle encima olvidaría qué lugar eligió la persona."""
    try:
        dicho = leer_json(casa() / "compu.json")
    except Falla as falla:
        if isinstance(falla.__cause__, OSError):
            raise Falla(SIN_SABER_DONDE) from falla
        dicho = None
    return dicho if isinstance(dicho, dict) else {}


def elegido() -> str:
    dicho = _de_la_compu().get("destino")
    return dicho if isinstance(dicho, str) else ""


def elegir(carpeta: str) -> None:
    escribir(casa() / "compu.json", en_json({**_de_la_compu(), "destino": carpeta}))


def nombre_de_la_compu() -> str:
    """El de su carpeta: se reconoce, y dos compus que se llamen igual no se juntan."""
    dicho = _de_la_compu()
    if not isinstance(dicho.get("nombre"), str):
        import platform

        suyo = re.sub(r"[^\w-]+", " ", platform.node().split(".")[0]).strip()[:40] or "Compu"
        dicho["nombre"] = f"{suyo} {os.urandom(3).hex()}"
        escribir(casa() / "compu.json", en_json(dicho))
    return dicho["nombre"]


class Memoria:
    """La de una auditoría."""

    def __init__(self, trabajo: str) -> None:
        self.trabajo = trabajo
        self.carpeta = casa() / sha256(parejo(trabajo).encode()).hexdigest()[:16]
        self.dicho = _leer(self.carpeta / "estado.json")

    @contextmanager
    def cambiar(self) -> Iterator[dict[str, Any]]:
        """Con su candado: dos respaldos de la misma auditoría no se estorban."""
        with candado_en(self.carpeta / ".candado", limite=1, ocupada=OCUPADO):
            # Lo que dejó una prueba que se cortó es la auditoría entera, sin llave: con el candado, ya nadie la usa.
            for vieja in self.carpeta.glob(f"{PRUEBA}*"):
                shutil.rmtree(vieja, ignore_errors=True)
            self.dicho = _leer(self.carpeta / "estado.json")
            yield self.dicho

    def guardar(self) -> None:
        # El respaldo va a otro disco: con el de la compu lleno es cuando más falta hace.
        with suppress(OSError):
            escribir(self.carpeta / "estado.json", en_json({**self.dicho, "trabajo": self.trabajo}))

    def lista(self, nombre: object) -> dict[str, Any]:
        return _leer(self.carpeta / f"lista {nombre}.json") if isinstance(nombre, str) else {}

    def guardar_lista(self, nombre: str, dicho: bytes) -> None:
        # Si se pierde, se vuelve a saber.
        with suppress(OSError):
            escribir(self.carpeta / f"lista {nombre}.json", dicho, asentar=False)

    def olvidar_listas(self, menos: object) -> None:
        for una in self.carpeta.glob("lista *.json"):
            if una.name != f"lista {menos}.json":
                with suppress(OSError):
                    una.unlink()
