"""Cantidades e importes exactos. Se guardan como texto («1190», «-10.5»): con decimales de máquina, un centavo se pierde."""

import re
from decimal import ROUND_HALF_UP, Decimal
from typing import Any

from cimientos.formato.cifra import cifra as cifra_escrita

CENTAVO = Decimal("0.01")
_CIFRA = re.compile(r"-?\d{1,15}(?:\.\d{1,9})?", re.ASCII)


def numero(texto: Any) -> Decimal:
    """De lo que aquí mismo se guardó."""
    return Decimal(str(texto or 0))


def cifra(texto: Any) -> Decimal | None:
    """De lo que mandó la aplicación o un celular; None si no es una cifra."""
    return Decimal(texto) if isinstance(texto, str) and _CIFRA.fullmatch(texto) else None


def cantidad(valor: Decimal) -> str:
    """Sin ceros de más, y nunca «-0» ni «1E+3»."""
    return f"{valor.normalize():f}" if valor else "0"


def pesos(valor: Decimal) -> str:
    """Al centavo; el medio se aleja de cero."""
    dicho = f"{valor.quantize(CENTAVO, ROUND_HALF_UP):f}"
    return dicho if dicho.strip("-0.") else "0.00"


def con_comas(texto: str) -> str:
    """Como se lee: «-4200.00» es “−$4,200.00”."""
    entera, punto, decimales = texto.lstrip("-").partition(".")
    return f"{'−' if texto.startswith('-') else ''}{int(entera):,}{punto}{decimales}"


def en_pesos(texto: str) -> str:
    dicho = con_comas(texto)
    return f"−${dicho[1:]}" if dicho.startswith("−") else f"${dicho}"


def de_celda(valor: Any, en_la_que_sea: bool = False) -> Decimal | None:
    """
    Lo que dice la celda de un cliente: un número de Excel, con las 15 cifras que él enseña, o un texto como “$ 1,200.50”,
    “(35)” o “12-”. None si no es una cifra: nada se adivina. `en_la_que_sea`: también la que dice ir en otra moneda.
    """
    if isinstance(valor, bool) or valor is None:
        return None
    if isinstance(valor, int | float):
        return Decimal(f"{valor:.15g}") if abs(valor) < 1e15 else None
    suya = cifra_escrita(str(valor))
    return suya.valor if suya and (suya.en_pesos() or (en_la_que_sea and not suya.por_ciento)) else None
