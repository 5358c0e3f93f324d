"""Si las carpetas de un papel contestan. Su disco puede no hacerlo nunca, y la fila es de todas."""

import os
from collections.abc import Callable, Hashable
from typing import TypeVar

from fila.turnos.entradas import Entrada

T = TypeVar("T")

# Lo que se le espera a cada auditoría en un pase.
LIMITE = 3.0


def _leer(entrada: Entrada) -> None:
    for registro in ("alta.json", "avance.json", f"corridas/{entrada['id']}/estado.json"):
        try:
            with open(os.path.join(entrada["trabajo"], "_control", registro), "rb") as archivo:
                archivo.read(1)
        except OSError:
            pass


class Silencio:
    """Lo que se va viendo en un pase: a la que no contestó no se le vuelve a esperar."""

    def __init__(self) -> None:
        self._calladas: set[Hashable] = set()

    def preguntar(self, lugar: Hashable, leer: Callable[[], T]) -> T:
        """Lo que conteste `leer`, que toca ese lugar; si no contesta, `TimeoutError`."""
        # Casi ningún pase llega a ocuparlo.
        from threading import Thread

        dicho: list[T] = []
        if lugar not in self._calladas:
            # Lee otro hilo: al que no regrese se le deja, y se va con este proceso.
            hilo = Thread(target=lambda: dicho.append(leer()), daemon=True)
            hilo.start()
            hilo.join(LIMITE)
            if hilo.is_alive():
                self._calladas.add(lugar)
        if not dicho:
            raise TimeoutError(lugar)
        return dicho[0]

    def de(self, entrada: Entrada) -> bool:
        try:
            self.preguntar(entrada["trabajo"], lambda: _leer(entrada))
        except TimeoutError:
            return True
        return False
