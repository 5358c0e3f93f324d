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
        # Si una sabe de qué lado es, de ése son las dos: así la diferencia y su contrapartida no se suman.
        debe = any(uno.se_sabe and uno.importe < 0 for uno in (self, otro))
        return (-1 if debe else 1) * (abs(self.importe) - abs(otro.importe))


class Balanza(NamedTuple):
    ruta: Path
    cuentas: Mapping[str, Saldo]
    """Por su número, sin lo que lo separa."""
    nombres: Mapping[str, str]
    """Cada una como la escribe quien la hizo: «1102-01 Banco del Valle»."""
    complementaria: bool = False
    otras: tuple[Mapping[str, Saldo], ...] = ()
    """Lo que también podría decir: de una cuenta que se repite no se sabe si es su total o una parte, ni si dos hojas se suman."""
    hojas: Mapping[str, tuple[Mapping[str, Saldo], ...]] = {}
    """Si son varias, lo que podría decir cada una sola, por su título."""
    sin_entender: Mapping[str, str] = {}
    """De las cuentas que no están entre las suyas, lo que dice donde va su saldo, y no es una cifra."""
    escondidas: frozenset[str] = frozenset()
    """Las que tienen un renglón escondido o tachado: cuentan igual, y se dice."""


def numero(cuenta: str) -> str:
    """Con sus letras: 105-A01 no es 105-B01."""
    return re.sub(r"[\W_]", "", cuenta).upper()


def saldo(inicial: int, cargos: int, abonos: int, final: int) -> Saldo:
    """De qué lado es lo dicen sus movimientos: los cargos suben lo que se tiene, y los abonos lo que se debe."""
    mueve = cargos - abonos
    # Con unos centavos de movimiento las dos quedan cerca: es de la que da.
    debe, haber = abs(inicial + mueve - final), abs(inicial - mueve - final)
    if debe == haber or min(debe, haber) >= CERCA:
        return Saldo(final, False)
    return Saldo(final if debe < haber else -final, True)
