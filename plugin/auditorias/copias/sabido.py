"""Qué documentos ya conocía el asistente, en la carpeta de la auditoría: sigue ahí cuando ella vuelve de un respaldo sin sus copias."""

import json
from collections.abc import Container
from contextlib import suppress
from pathlib import Path
from unicodedata import normalize
from zlib import crc32

from auditorias.copias.arbol import Arbol
from auditorias.copias.marcha import Pedido
from expediente import Falla
from expediente.archivos import escribir_si_cambio, leer_json, quitar


def _sena(archivo: str, mide: int) -> int:
    """Sin su fecha: en otra compu, la nube la redondea."""
    return crc32(f"{normalize('NFC', archivo)}|{mide}".encode(errors="surrogateescape"))


def _senas(arbol: Arbol, menos: Container[str] = ()) -> set[int]:
    return {
        _sena(carpeta + nombre, como[0])
        for carpeta, archivos in arbol.carpetas.items()
        for nombre, como in archivos.items()
        if carpeta + nombre not in menos
    }


class Sabido:
    def __init__(self, trabajo: Path, rol: str, ejercicio: str) -> None:
        self._ruta = trabajo / "_control" / f"sabido_{ejercicio}_{rol}.json"
        self._de_antes: set[int] | None = None
        self._hasta = 0

    def _leer(self) -> set[int] | None:
        with suppress(Falla, OSError, TypeError):
            return set(leer_json(self._ruta))
        return None

    def recordar(self) -> None:
        """Antes de una copia que nunca ha acabado."""
        with suppress(OSError):
            self._hasta = self._ruta.stat().st_mtime_ns // 100
            self._de_antes = self._leer()

    def los_que_sabia(self, pedidos: list[Pedido]) -> list[Pedido]:
        sabidas = self._leer() or set()
        return [uno for uno in pedidos if _sena(uno.archivo, uno.bytes) in sabidas]

    def sin_saber(self, arbol: Arbol, pedidos: list[Pedido]) -> list[Pedido] | None:
        """Lo que llegó desde entonces; None si no se sabe, o si la carpeta no se parece a aquélla."""
        sabidas = self._de_antes
        if sabidas is None or (sabidas and sabidas.isdisjoint(_senas(arbol))):
            return None
        # El que se volvió a guardar después puede medir lo mismo.
        return [
            uno
            for uno in pedidos
            if uno.cambio or uno.fecha > self._hasta or _sena(uno.archivo, uno.bytes) not in sabidas
        ]

    def guardar(self, arbol: Arbol, sin_saber: set[str]) -> None:
        # De lo que hoy no está también: si la nube lo perdió, regresa.
        se_fueron = (self._leer() or set()) - _senas(arbol)
        with suppress(OSError):  # La copia está entera aunque esto no quepa.
            escribir_si_cambio(self._ruta, json.dumps(sorted(se_fueron | _senas(arbol, sin_saber))).encode())

    def olvidar(self) -> None:
        quitar(self._ruta)
