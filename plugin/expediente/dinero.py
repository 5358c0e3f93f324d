"""Una cantidad como se lee en todos lados: con comas, y el medio centavo se aleja de cero, como en Excel y en la página."""

from decimal import ROUND_HALF_UP, Decimal


def con_comas(valor: float, decimales: int = 2) -> str:
    """«1,234.57» de 1234.565."""
    if not abs(valor) < 1e15:
        return f"{valor:,.{decimales}f}"
    # Con las 15 cifras que enseña Excel: en la máquina, 1234.565 es un poco menos.
    redonda = Decimal(f"{valor:.15g}").quantize(Decimal(1).scaleb(-decimales), ROUND_HALF_UP)
    return f"{redonda + 0:,}"


def pesos(valor: float, decimales: int = 2) -> str:
    """«-$1,234.57»."""
    dicha = con_comas(valor, decimales)
    return f"-${dicha[1:]}" if dicha.startswith("-") else f"${dicha}"
