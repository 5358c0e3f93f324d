"""Las carpetas de una copia que ya se compararon archivo por archivo: si nada cambió, no se repite."""

import json
import os
import time
from pathlib import Path
from zlib import crc32

from auditorias.copias.arbol import Ficha, nombres
from expediente import Falla
from expediente.archivos import escribir, leer_json

# Lo recién copiado puede perderse si se va la luz; después de un rato ya está en el disco.
ASENTADO = 120 * 10**9


def _huella(archivos: dict[str, Ficha]) -> int:
    return crc32(repr(archivos).encode(errors="surrogateescape"))


class Visto:
    """
    De cada carpeta, la fecha de su copia y la huella de lo que había en la original. Quien quita,
    agrega o vuelve a guardar algo en una carpeta le cambia la fecha.
    """

    def __init__(self, ruta: Path, archivos: str) -> None:
        self._ruta, self._archivos = ruta, archivos
        try:
            antes = leer_json(ruta)
        except Falla:
            antes = None
        self._antes: dict[str, list] = antes if isinstance(antes, dict) else {}
        self._ahora: dict[str, list] = {}
        self._fechas: dict[str, int] = {}
        # Sólo de las que cambiaron, o de las que alguien preguntó.
        self._nombres: dict[str, set[str]] = {}
        self._recorrer()

    def _listar(self, carpeta: str) -> list[str]:
        self._nombres[carpeta], carpetas = nombres(os.path.join(self._archivos, carpeta))
        return [f"{carpeta}{nombre}/" for nombre in carpetas]

    def _recorrer(self) -> None:
        hijas: dict[str, list[str]] = {}
        for carpeta in self._antes:
            if carpeta:
                hijas.setdefault(carpeta[: carpeta.rfind("/", 0, -1) + 1], []).append(carpeta)
        pendientes = [""]
        while pendientes:
            carpeta = pendientes.pop()
            try:
                fecha = os.stat(os.path.join(self._archivos, carpeta)).st_mtime_ns
                igual = self._antes.get(carpeta, [None])[0] == fecha
                pendientes += hijas.get(carpeta, []) if igual else self._listar(carpeta)
            except FileNotFoundError:
                continue
            self._fechas[carpeta] = fecha

    def carpetas(self) -> set[str]:
        """Las que tiene la copia."""
        return set(self._fechas)

    def copiados(self, carpeta: str) -> set[str]:
        if carpeta in self._fechas and carpeta not in self._nombres:
            self._listar(carpeta)
        return self._nombres.get(carpeta, set())

    def sigue_igual(self, carpeta: str, archivos: dict[str, Ficha]) -> bool:
        # También las que faltan por ver: por ellas se sabe qué carpetas tiene la copia.
        self._ahora[carpeta] = [0, ""]
        antes = self._antes.get(carpeta)
        if not antes or antes != [self._fechas.get(carpeta), _huella(archivos)]:
            return False
        self._ahora[carpeta] = antes
        return True

    def apuntar(self, carpeta: str, archivos: dict[str, Ficha]) -> None:
        fecha = self._fechas.get(carpeta, 0)
        if fecha and time.time_ns() - fecha > ASENTADO:
            self._ahora[carpeta] = [fecha, _huella(archivos)]

    def guardar(self) -> None:
        # Las que ya no están en la original se siguen conociendo mientras estén en la copia.
        todas = {carpeta: [0, ""] for carpeta in self._fechas} | self._ahora
        if todas != self._antes:
            escribir(self._ruta, json.dumps(todas).encode())
