"""Las balanzas de cada mes: la que la empresa dio y la que le mandó al SAT, comparadas cuenta por cuenta."""

import re
from collections.abc import Mapping
from pathlib import Path
from typing import NamedTuple

CERCA = 100
"""Lo que se pierde al redondear una cuenta, en centavos."""


class Saldo(NamedTuple):
    importe: int
    """En centavos; lo que se debe, en negativo."""
    se_sabe: bool
    """Sin movimientos no hay cómo saber de qué lado es: cada sistema pone los signos a su modo."""

    def menos(self, otro: "Saldo") -> int:
        if self.se_sabe and otro.se_sabe:
            return self.importe - otro.importe
        return abs(self.importe) - abs(otro.importe)


class Balanza(NamedTuple):
    ruta: Path
    cuentas: Mapping[str, Saldo]
    """Por su número, sin lo que lo separa."""
    nombres: Mapping[str, str]
    """Cada una como la escribe quien la hizo: «1102-01 Banco del Valle»."""
    complementaria: bool = False


def numero(cuenta: str) -> str:
    return re.sub(r"\D", "", cuenta)


def saldo(inicial: int, cargos: int, abonos: int, final: int) -> Saldo:
    """De qué lado es lo dicen sus movimientos: los cargos suben lo que se tiene, y los abonos lo que se debe."""
    mueve = cargos - abonos
    # Con unos centavos de movimiento las dos quedan cerca: es de la que da.
    debe, haber = abs(inicial + mueve - final), abs(inicial - mueve - final)
    if debe == haber or min(debe, haber) >= CERCA:
        return Saldo(final, False)
    return Saldo(final if debe < haber else -final, True)
