"""Los archivos de una auditoría, en piezas cerradas: lo que no cambió se queda en la suya."""

import os
from collections import Counter, deque
from collections.abc import Callable
from concurrent.futures import Future, ThreadPoolExecutor
from hashlib import sha256
from typing import Any, BinaryIO

from expediente import Falla
from soporte.respaldos.cerradura import DE_MAS, Cerradura
from soporte.respaldos.guardado import de_pieza
from soporte.respaldos.recorrido import Ficha, Lector, Recorrido, ficha
from soporte.respaldos.salida import Salida

PEDAZO = 4 * 2**20
"""Lo más que lleva una pieza."""
INTENTOS = 3
ASENTADO = 2 * 10**9
"""Lo que cambió hace menos puede cambiar otra vez sin que se note en su fecha."""
A_LA_VEZ = 2

Lista = dict[str, Any]
"""
`archivos` dice de cada uno su ficha y sus trozos; `trozos`, en qué pieza está cada uno, desde dónde y cuánto mide; y
`carpetas`, todas, aunque no tengan nada.
"""


def huella(dicho: bytes) -> str:
    return sha256(dicho).hexdigest()[:32]


class Empacador:
    def __init__(self, cerradura: Cerradura, vuelta: int, hay: dict[str, int], salida: Salida, antes: Lista) -> None:
        self._cerradura, self._vuelta, self._hay, self._salida = cerradura, str(vuelta), hay, salida
        self._antes: dict[str, list[Any]] = antes.get("archivos", {})
        self._guardados: dict[str, list[Any]] = {}
        self._de_antes = self._que_sirven(antes.get("trozos", {}))
        self.trozos: dict[str, list[Any]] = {}
        self.piezas: dict[str, int] = {}
        self._juntando: list[tuple[str, bytes]] = []
        self._pesan = 0
        self._cerrando: deque[Future[None]] = deque()
        self._hilos = ThreadPoolExecutor(A_LA_VEZ)

    def _que_sirven(self, trozos: dict[str, list[Any]]) -> dict[str, list[Any]]:
        """
        De los `_guardados`, que son los de piezas que siguen ahí, los de aquéllas de las que todavía se usa la mitad; lo demás se
        empaca otra vez, si se deja leer.
        """
        usados = {trozo for suyo in self._antes.values() for trozo in suyo[3]}
        ocupan: Counter[str] = Counter()
        for nombre in usados & trozos.keys():
            ocupan[trozos[nombre][0]] += trozos[nombre][2]
        mide = {pieza: self._hay.get(pieza, 0) - DE_MAS for pieza in ocupan}
        self._guardados = {
            nombre: donde for nombre, donde in trozos.items() if mide.get(donde[0], 0) >= ocupan[donde[0]] > 0
        }
        return {nombre: donde for nombre, donde in self._guardados.items() if ocupan[donde[0]] * 2 >= mide[donde[0]]}

    # --- Las piezas

    def _poner(self, nombre: str, partes: list[bytes]) -> None:
        relativa = de_pieza(nombre)
        self._salida.poner(relativa, self._cerradura.cerrar(relativa, partes))

    def _cerrar_pieza(self) -> None:
        if not self._juntando:
            return
        juntos, self._juntando = self._juntando, []
        nombre = self._cerradura.nombre("pieza", self._vuelta, *(una for una, _ in juntos))
        desde = 0
        for una, dicho in juntos:
            self.trozos[una] = [nombre, desde, len(dicho)]
            desde += len(dicho)
        self._pesan = 0
        self.piezas[nombre] = desde + DE_MAS
        if self._hay.get(nombre) == desde + DE_MAS:
            return
        while len(self._cerrando) > A_LA_VEZ:
            self._cerrando.popleft().result()
        self._cerrando.append(self._hilos.submit(self._poner, nombre, [dicho for _, dicho in juntos]))

    def trozo(self, dicho: bytes) -> str:
        nombre = huella(dicho)
        if nombre in self.trozos:
            return nombre
        if nombre in self._de_antes:
            self._reusar(nombre)
            return nombre
        if self._pesan + len(dicho) > PEDAZO:
            self._cerrar_pieza()
        self._juntando.append((nombre, dicho))
        self._pesan += len(dicho)
        # Hasta que se cierre su pieza no se sabe en cuál quedó.
        self.trozos[nombre] = []
        return nombre

    def _reusar(self, nombre: str) -> None:
        donde = self._guardados[nombre]
        self.trozos[nombre] = donde
        self.piezas[donde[0]] = self._hay[donde[0]]

    # --- Los archivos

    def _leer(self, archivo: BinaryIO, entero: Callable[[], None]) -> tuple[Ficha, list[str]]:
        """Si cambia mientras se lee, se lee otra vez: a medias podría no abrir."""
        intento = 1
        while True:
            antes = ficha(os.fstat(archivo.fileno()))
            trozos, queda = [], antes[0]
            # Se pide sólo lo que mide: apartar de más para cada archivo tardaría más que leerlo.
            while dicho := archivo.read(min(PEDAZO, queda)):
                trozos.append(self.trozo(dicho))
                queda -= len(dicho)
                entero()
            if ficha(os.fstat(archivo.fileno())) == antes:
                return antes, trozos
            if intento == INTENTOS:
                return (antes[0], antes[1], 0), trozos
            intento += 1
            archivo.seek(0)

    def archivo(
        self, lector: Lector, ruta: str, como: Ficha, reciente: int, va: Callable[[], None]
    ) -> list[Any] | None:
        """Su renglón en la lista; None si ya no está. Falla con OSError si no se deja leer."""
        suyo = self._antes.get(ruta)
        if suyo and tuple(suyo[:3]) == como and all(trozo in self._de_antes for trozo in suyo[3]):
            for trozo in suyo[3]:
                if trozo not in self.trozos:
                    self._reusar(trozo)
            return suyo
        try:
            with lector.abrir(ruta) as archivo:
                (medida, fecha, cambio), trozos = self._leer(archivo, va)
        except (FileNotFoundError, Falla):
            return None
        return [medida, fecha, cambio if cambio < reciente else 0, trozos]

    def empacar(
        self, trabajo: str, hallado: Recorrido, reciente: int, va: Callable[[], None]
    ) -> tuple[Lista, list[str]]:
        """Contesta también los que no se dejaron leer; de ellos queda lo que ya había guardado."""
        archivos, sin_leer = {}, list(hallado.ilegibles)
        with Lector(trabajo) as lector:
            for ruta, como in sorted(hallado.archivos.items()):
                try:
                    suyo = self.archivo(lector, ruta, como, reciente, va)
                except OSError:
                    sin_leer.append(ruta)
                    suyo = self._el_de_antes(ruta)
                if suyo:
                    archivos[ruta] = suyo
        for ruta in self._antes:
            if ruta not in archivos and any(ruta.startswith(dentro) for dentro in hallado.ilegibles):
                if suyo := self._el_de_antes(ruta):
                    archivos[ruta] = suyo
        self.terminar()
        return {"archivos": archivos, "trozos": self.trozos, "carpetas": sorted(hallado.carpetas)}, sin_leer

    def _el_de_antes(self, ruta: str) -> list[Any] | None:
        suyo = self._antes.get(ruta)
        if not suyo or any(trozo not in self._guardados for trozo in suyo[3]):
            return None
        for trozo in suyo[3]:
            if trozo not in self.trozos:
                self._reusar(trozo)
        return [*suyo[:2], 0, suyo[3]]

    def terminar(self) -> None:
        """Hasta que todas estén en el disco."""
        self._cerrar_pieza()
        while self._cerrando:
            self._cerrando.popleft().result()

    def soltar(self) -> None:
        self._hilos.shutdown(wait=True, cancel_futures=True)
