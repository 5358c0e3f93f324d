"""Por dónde va una copia, en los renglones que lee la aplicación."""

import time
from threading import Lock
from typing import NamedTuple

# La pantalla no alcanza a mostrar más.
CADA = 0.1


class Pedido(NamedTuple):
    archivo: str
    bytes: int
    # Ya lo había, pero era otra versión.
    cambio: bool
    de_la_nube: bool


class Marcha:
    """Lo que llevan quienes copian. Lo ya copiado de un archivo a medias también cuenta."""

    def __init__(self, total: int, bytes_: int, pedidos: list[Pedido]) -> None:
        self.total, self.bytes = total, bytes_
        self.hechos = total - len(pedidos)
        self.llevan = bytes_ - sum(pedido.bytes for pedido in pedidos)
        self._candado = Lock()
        # Los que se están copiando: cuánto pesan, cuánto llevan, si los baja la nube.
        self._van: dict[str, list[int]] = {}
        self._dicho: tuple[int, str | None, int] = (-1, None, 0)
        self.movido = time.monotonic()
        if de_la_nube := [pedido.bytes for pedido in pedidos if pedido.de_la_nube]:
            print(f"en la nube: {len(de_la_nube)} archivos, {sum(de_la_nube)} bytes", flush=True)

    def empieza(self, archivo: str, pesa: int, de_la_nube: bool) -> None:
        self._van[archivo] = [pesa, 0, de_la_nube]

    def lleva(self, archivo: str, leidos: int) -> None:
        self._van[archivo][1] = leidos
        self.movido = time.monotonic()

    def acaba(self, archivo: str, copiado: bool) -> None:
        with self._candado:
            pesa = self._van.pop(archivo)[0]
            if copiado:
                self.hechos += 1
                self.llevan += pesa
        self.movido = time.monotonic()

    def decir(self) -> None:
        """Nombra al que lleva más tiempo: es el que la persona está esperando."""
        renglones = []
        with self._candado:
            archivo, (pesa, leidos, de_la_nube) = next(iter(self._van.items()), (None, (0, 0, 0)))
            hechos, llevan = self.hechos, self.llevan
        antes, nombrado, van = self._dicho
        if hechos != antes:
            renglones.append(f"avance: {hechos} de {self.total} archivos, {llevan} de {self.bytes} bytes")
        if archivo is not None and (hechos != antes or archivo != nombrado):
            # El nombre es de la persona: va en un solo renglón, sea como sea.
            nombre = " ".join(archivo.splitlines())
            renglones.append(
                f"de la nube: {pesa} bytes: {nombre}" if de_la_nube else f"copiando {hechos + 1}: {nombre}"
            )
            van = 0
        if leidos != van:
            renglones.append(f"leyendo: {leidos} de {pesa} bytes")
        self._dicho = (hechos, archivo, leidos)
        if renglones:
            print("\n".join(renglones), flush=True)
