"""Una cantidad como se lee en todos lados: con comas, y redondeada como en Excel y en la página."""

from decimal import Decimal


def redondear(valor: float, decimales: int, como: str = "ROUND_HALF_UP") -> float:
    """Como Excel: el medio se aleja de cero, y 1.005 se trata como se ve."""
    escala = Decimal(1).scaleb(-decimales)
    return float(Decimal(f"{valor:.15g}").quantize(escala, como))


def con_comas(valor: float, decimales: int = 2) -> str:
    """«1,234.57» de 1234.565, y nunca «-0.00»."""
    # Con 15 cifras, a una más grande se le irían los centavos.
    redonda = redondear(valor, decimales) + 0 if abs(valor) < 1e13 else valor
    return f"{redonda:,.{decimales}f}"


def pesos(valor: float, decimales: int = 2) -> str:
    """«-$1,234.57»."""
    dicha = con_comas(valor, decimales)
    return f"-${dicha[1:]}" if dicha.startswith("-") else f"${dicha}"
