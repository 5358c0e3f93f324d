"""Por dónde va una copia, en los renglones que lee la aplicación."""

from collections.abc import Sequence
from typing import NamedTuple, Protocol


class Pedido(NamedTuple):
    archivo: str
    bytes: int
    # La del original cuando se vio, como en su ficha.
    fecha: int
    # Ya lo había, pero era otra versión.
    cambio: bool
    de_la_nube: bool


class QuienCopia(Protocol):
    """Lo que lleva uno de los que copian."""

    hechos: int
    bytes: int
    # El que trae ahora, y cuánto le ha leído.
    pedido: Pedido | None
    leidos: int


class Marcha:
    def __init__(self, total: int, bytes_: int, pedidos: Sequence[Pedido]) -> None:
        self._total, self._bytes = total, bytes_
        self._habia = total - len(pedidos)
        self._llevaba = bytes_ - sum([pedido.bytes for pedido in pedidos])
        self._dicho: tuple[int, Pedido | None, int] = (-1, None, 0)
        if de_la_nube := [pedido.bytes for pedido in pedidos if pedido.de_la_nube]:
            print(f"en la nube: {len(de_la_nube)} archivos, {sum(de_la_nube)} bytes", flush=True)

    def decir(self, copian: Sequence[QuienCopia]) -> bool:
        """De los que se están trayendo nombra al más grande. Contesta si algo se movió."""
        hechos = self._habia + sum([uno.hechos for uno in copian])
        llevan = self._llevaba + sum([uno.bytes for uno in copian])
        van = [(uno.pedido, uno.leidos) for uno in copian if uno.pedido]
        pedido, leidos = max(van, key=lambda uno: uno[0].bytes, default=(None, 0))
        antes, nombrado, leia = self._dicho
        renglones = []
        if hechos != antes:
            renglones.append(f"avance: {hechos} de {self._total} archivos, {llevan} de {self._bytes} bytes")
        if pedido and (hechos != antes or pedido is not nombrado):
            # El nombre es de la persona: va en un solo renglón, sea como sea.
            nombre = " ".join(pedido.archivo.splitlines())
            como = f"de la nube: {pedido.bytes} bytes" if pedido.de_la_nube else f"copiando {hechos + 1}"
            renglones.append(f"{como}: {nombre}")
            leia = 0
        if pedido and leidos != leia:
            renglones.append(f"leyendo: {leidos} de {pedido.bytes} bytes")
        self._dicho = (hechos, pedido, leidos)
        if renglones:
            print("\n".join(renglones), flush=True)
        return bool(renglones)
