"""Las copias de un despacho inventado, sin la nube: se arman, se cifran y se abren como las de verdad.

Dos compus llevan «Empresa Prueba» y una de ellas, apagada, también «Servicios Modelo».
"""

import os
import time
from collections.abc import Iterator
from contextlib import contextmanager, suppress
from pathlib import Path
from tempfile import TemporaryDirectory
from typing import Any, NamedTuple

from cimientos.nube.cual import Cual
from distancia.copias import inventadas
from distancia.copias.bajar import MANIFIESTO, bajar_una, la_de, para_la_lista
from distancia.copias.contenido import armar
from distancia.copias.lugar import abierto
from distancia.copias.paquete import Archivo, Copia, cerrar, empacar
from distancia.copias.publicar import encabezado
from expediente import Falla, alta
from expediente.tiempos import en_texto

LLAVE = "la llave de un despacho inventado"
APP = "0.1.0"


class DeQuien(NamedTuple):
    compu: str
    persona: str
    nombre: str
    prendida: bool


class Llevada(NamedTuple):
    """`hace`, cuántos minutos tiene su copia."""

    huella: str
    nombre: str
    de: DeQuien
    hace: int


ANA = DeQuien("2" * 32, "Ana Solís", "Compu de Ana", True)
JULIAN = DeQuien("1" * 32, "Julián Ortega", "Laptop de Julián", False)
SERVICIOS = "c" * 32
PRUEBA = "d" * 32
MUESTRA = "e" * 32
LLEVADAS = (
    Llevada(PRUEBA, "Empresa Prueba", ANA, 4),
    Llevada(PRUEBA, "Empresa Prueba", JULIAN, 200),
    Llevada(SERVICIOS, "Servicios Modelo", JULIAN, 95),
)


@contextmanager
def _sin_comprobar_sellos() -> Iterator[None]:
    """Lo que aprobó gente inventada no lo selló nadie: vale como está escrito, como para quien no alcanza la llave."""
    antes = os.environ.get("VAREMO_SELLOS")
    os.environ["VAREMO_SELLOS"] = os.devnull
    try:
        yield
    finally:
        del os.environ["VAREMO_SELLOS"]
        if antes is not None:
            os.environ["VAREMO_SELLOS"] = antes


def _de_la_abierta(trabajo: Path, nombre: str, huella: str) -> tuple[str, list[Archivo]]:
    """La auditoría abierta, con el nombre inventado."""
    suya = alta.leer(trabajo).get("empresa") or trabajo.name
    ejercicio = alta.ejercicio_actual(trabajo)
    archivos = armar(trabajo, LLAVE, Cual(huella, ejercicio))
    return ejercicio, [
        uno._replace(ruta=uno.ruta.replace(suya, nombre), dicho=uno.dicho.replace(suya.encode(), nombre.encode()))
        for uno in archivos
    ]


def _armar(casa: Path, una: Llevada, trabajo: Path | None, ejercicio: str) -> tuple[str, list[Archivo]]:
    if trabajo and una.de is ANA:
        with suppress(Falla, OSError, LookupError):
            return _de_la_abierta(trabajo, una.nombre, una.huella)
    inventadas.dejar(casa, una.nombre, ejercicio, segunda=una.huella == PRUEBA and una.de is JULIAN)
    with _sin_comprobar_sellos():
        return ejercicio, armar(casa, LLAVE, Cual(una.huella, ejercicio))


def dejar(salida: Path, trabajo: Path | None) -> dict[str, Any]:
    ahora, ejercicio, vistas = time.time(), inventadas.EJERCICIO, []
    with abierto(salida) as lugar, TemporaryDirectory() as aparte:
        for numero, llevada in enumerate(LLEVADAS):
            huella, nombre, de, hace = llevada
            casa = Path(aparte, str(numero), nombre)
            # La misma auditoría es del mismo año en las dos compus.
            suyo = ejercicio if huella == PRUEBA else inventadas.EJERCICIO
            suyo, archivos = _armar(casa, llevada, trabajo, suyo)
            ejercicio = suyo if huella == PRUEBA else ejercicio
            copia, version = Copia(huella, suyo, de.compu), int(ahora) + numero
            paquete = empacar(LLAVE, 1, copia, archivos)
            dicho = encabezado(nombre, de.persona, de.nombre, paquete)
            piezas = {**paquete.piezas, MANIFIESTO: lambda c=copia, v=version, d=dicho: cerrar(LLAVE, 1, c, v, d)}
            una = {
                **copia._asdict(),
                "epoca": 1,
                "version": version,
                "app": APP,
                "version_app": APP,
                "hora": en_texto(ahora - hace * 60),
                "visto": en_texto(ahora - (1 if de.prendida else hace) * 60),
                "persona": de.persona,
                "en_linea": de.prendida,
                "porque": "firma",
                "cerrado": False,
                "sin_socio": False,
            }
            bajar_una(LLAVE, lugar, una, lambda _, __, nombres, p=piezas: {uno: p[uno]() for uno in nombres})
            vistas.append(para_la_lista(lugar, una, LLAVE))
        sin_copia = {"empresa": MUESTRA, "ejercicio": inventadas.EJERCICIO, "nombre": "Comercial Muestra"}
        de_antes = {"persona": ANA.persona, "compu_nombre": ANA.nombre, "version_app": "0.0.3"}
        for otra in set(lugar.todas()) - {la_de(una) for una in vistas}:
            lugar.borrar(otra)
        lista = {"copia": True, "todas": True, "vistas": vistas, "sin_copia": [{**sin_copia, **de_antes}]}
        lugar.sabido["lista"] = lista
        return {**lista, "borradas": []}
