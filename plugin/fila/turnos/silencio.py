"""Si la auditoría de un papel contesta. Su disco puede no hacerlo nunca, y la fila es de todas."""

import os

from fila.turnos.entradas import Entrada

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
        self._calladas: set[str] = set()

    def de(self, entrada: Entrada) -> bool:
        # Casi ningún pase llega a ocuparlo.
        from threading import Thread

        trabajo = entrada["trabajo"]
        if trabajo not in self._calladas:
            # Lee otro hilo: al que no regrese se le deja, y se va con este proceso.
            hilo = Thread(target=_leer, args=(entrada,), daemon=True)
            hilo.start()
            hilo.join(LIMITE)
            if hilo.is_alive():
                self._calladas.add(trabajo)
        return trabajo in self._calladas
