"""Una cantidad como se lee en todos lados: con comas, y redondeada como en Excel y en la página."""

from collections.abc import Callable
from math import copysign, floor


def _el_medio_sube(valor: float) -> int:
    return floor(valor + 0.5)


def redondear(valor: float, decimales: int, como: Callable[[float], int] = _el_medio_sube) -> float:
    """Como Excel: el medio se aleja de cero, y 1.005 se trata como se ve."""
    # Sin `decimal`: el panel lo usa a cada rato, y tarda en cargarse.
    entero = como(float(f"{abs(valor) * 10.0**decimales:.15g}"))
    return copysign(entero / 10**decimales if decimales > 0 else entero * 10**-decimales, valor)


def con_comas(valor: float, decimales: int = 2) -> str:
    """«1,234.57» de 1234.565, y nunca «-0.00»."""
    # Con 15 cifras, a una más grande se le irían los centavos.
    redonda = redondear(valor, decimales) + 0 if abs(valor) < 1e13 else valor
    return f"{redonda:,.{decimales}f}"


def pesos(valor: float, decimales: int = 2) -> str:
    """«-$1,234.57»."""
    dicha = con_comas(valor, decimales)
    return f"-${dicha[1:]}" if dicha.startswith("-") else f"${dicha}"
