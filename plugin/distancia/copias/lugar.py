"""La carpeta de esta compu donde están las copias que se bajaron, cada una en la suya y descifrada.

    vistas/4f…-2026-9a…/VISTA.json        su encabezado; lo demás, con sus rutas de siempre
    vistas/papeles/                       los papeles que se pidieron desde ellas
    vistas/.bajadas.json                  la última lista, y la versión más nueva que se ha visto de cada una

Una copia se arma aparte y toma su lugar hasta que está entera. Ninguna sesión del asistente llega aquí.
"""

import json
import os
import shutil
import stat
from collections.abc import Iterator
from contextlib import contextmanager, suppress
from pathlib import Path
from typing import Any

from distancia.copias.paquete import Copia
from expediente.archivos import escribir, leer_si_sirve
from expediente.candado import candado_en

OCUPADA = "Las copias se están bajando: vuelve a intentarlo en un momento."
ENCABEZADO = "VISTA.json"
PAPELES = "papeles"
_LISTA = ".bajadas.json"
_APARTE = ".armando"


def carpeta_de_copias() -> Path:
    return Path(os.environ.get("VAREMO_VISTAS") or Path.home() / ".varemo" / "vistas")


def clave_de(copia: Copia) -> str:
    return "-".join(copia)


def _json(ruta: Path) -> Any:
    try:
        return json.loads(ruta.read_bytes())
    except (OSError, ValueError):
        return None


class Lugar:
    """Las copias de una carpeta, mientras nadie más las cambia."""

    def __init__(self, casa: Path) -> None:
        self.casa = casa
        # La que un momento no se deja leer no está vacía: al guardarla se olvidaría qué papeles son de cuál copia.
        self.sabido: dict[str, Any] = {"lista": {}, "versiones": {}, "papeles": {}, **leer_si_sirve(casa / _LISTA, {})}

    def guardar(self) -> None:
        escribir(self.casa / _LISTA, json.dumps(self.sabido, ensure_ascii=False).encode(), asentar=False)

    def carpeta(self, copia: Copia) -> Path:
        return self.casa / clave_de(copia)

    def todas(self) -> list[Copia]:
        """También las que dejó a medias algo que se cortó: se ven por su nombre."""
        hay = self.casa.iterdir() if self.casa.is_dir() else ()
        nombres = [uno.name.split("-") for uno in hay if uno.is_dir() and not uno.name.startswith(".")]
        return [Copia(*partes) for partes in nombres if len(partes) == 3]

    def encabezado(self, copia: Copia) -> dict[str, Any] | None:
        dicho = _json(self.carpeta(copia) / ENCABEZADO)
        return dicho if isinstance(dicho, dict) else None

    def leer(self, copia: Copia, ruta: str) -> Any:
        return _json(self.carpeta(copia) / ruta)

    def aparte(self, nombre: str) -> Path:
        """Donde se arma lo que todavía no se ve: lo que se quede ahí se borra a la siguiente."""
        return self.casa / _APARTE / nombre

    def poner(self, copia: Copia, archivos: dict[str, bytes]) -> None:
        """La de antes sigue en su lugar hasta que ésta está entera."""
        nueva, vieja, suya = self.aparte("nueva"), self.aparte(clave_de(copia)), self.carpeta(copia)
        shutil.rmtree(nueva, ignore_errors=True)
        try:
            for ruta, dicho in archivos.items():
                lugar = nueva / ruta
                if not lugar.resolve().is_relative_to(nueva.resolve()):
                    raise ValueError("una ruta se sale de su copia")
                lugar.parent.mkdir(mode=0o700, parents=True, exist_ok=True)
                lugar.write_bytes(dicho)
        except OSError:
            # No cupo: el lugar que ocupó lo necesita lo demás.
            shutil.rmtree(nueva, ignore_errors=True)
            raise
        if suya.exists():
            os.replace(suya, vieja)
        os.replace(nueva, suya)
        shutil.rmtree(vieja, ignore_errors=True)

    def limpiar(self) -> None:
        """Lo que dejó algo que se cortó: la copia que se quedó sin la nueva vuelve a su lugar."""
        if self.aparte("").is_dir():
            for vieja in self.aparte("").iterdir():
                if vieja.name != "nueva" and not (self.casa / vieja.name).exists():
                    os.replace(vieja, self.casa / vieja.name)
            shutil.rmtree(self.aparte(""), ignore_errors=True)
        papeles = self.sabido["papeles"]
        # Los papeles los borra la aplicación al cerrarse.
        self.sabido["papeles"] = {
            nombre: de for nombre, de in papeles.items() if (self.casa / PAPELES / nombre).exists()
        }

    def borrar(self, copia: Copia) -> None:
        """Con los papeles que se pidieron de ella; los que alguien guardó ahí son suyos."""
        if self.carpeta(copia).exists():
            # Primero deja de verse: si algo sigue abierto, lo demás se va a la siguiente.
            aparte = self.aparte("nueva")
            shutil.rmtree(aparte, ignore_errors=True)
            aparte.parent.mkdir(mode=0o700, exist_ok=True)
            os.replace(self.carpeta(copia), aparte)
            shutil.rmtree(aparte, ignore_errors=True)
        for nombre, de in list(self.sabido["papeles"].items()):
            # Uno que pidió una versión de antes no dice su año.
            if Copia(de["empresa"], de.get("ejercicio", copia.ejercicio), de["compu"]) == copia:
                papel = self.casa / PAPELES / nombre
                with suppress(OSError):
                    if not papel.lstat().st_mode & (stat.S_IWUSR | stat.S_IWGRP | stat.S_IWOTH):
                        papel.unlink()
                del self.sabido["papeles"][nombre]


@contextmanager
def abierto(casa: Path | None = None, limite: float = 60) -> Iterator[Lugar]:
    casa = casa or carpeta_de_copias()
    casa.mkdir(mode=0o700, parents=True, exist_ok=True)
    with candado_en(casa / ".candado", limite, OCUPADA):
        lugar = Lugar(casa)
        lugar.limpiar()
        yield lugar
        # Con el disco lleno se ve lo que ya estaba; lo que no se anotó se vuelve a saber en la siguiente vuelta.
        with suppress(OSError):
            lugar.guardar()
