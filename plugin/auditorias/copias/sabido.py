"""Qué documentos ya conocía el asistente, en la carpeta de la auditoría: sigue ahí cuando ella vuelve de un respaldo sin sus copias."""

import json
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


class Sabido:
    def __init__(self, trabajo: Path, rol: str, ejercicio: str) -> None:
        self._ruta = trabajo / "_control" / f"sabido_{ejercicio}_{rol}.json"

    def sin_saber(self, pedidos: list[Pedido]) -> list[Pedido]:
        """De una copia que se hace desde el principio, lo que llegó desde entonces; nada, si la carpeta no se parece a aquélla."""
        try:
            sabidas = set(leer_json(self._ruta) or ())
        except (Falla, TypeError):
            return []
        nuevos = [uno for uno in pedidos if _sena(uno.archivo, uno.bytes) not in sabidas]
        return nuevos if len(nuevos) < len(pedidos) else []

    def guardar(self, arbol: Arbol, por_revisar: set[str]) -> None:
        senas = {
            _sena(carpeta + nombre, como[0])
            for carpeta, archivos in arbol.carpetas.items()
            for nombre, como in archivos.items()
            if carpeta + nombre not in por_revisar
        }
        with suppress(OSError):  # La copia está entera aunque esto no quepa.
            escribir_si_cambio(self._ruta, json.dumps(sorted(senas)).encode())

    def olvidar(self) -> None:
        quitar(self._ruta)
