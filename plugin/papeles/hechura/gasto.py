"""Cuánto gasta un papel, para notar al que se atoró repitiendo lo mismo."""

import os
from typing import Any

from expediente import Falla
from papeles.hechura import corridas

# Lo que pesa cada cosa junto a leer algo nuevo.
PESA = {
    "input_tokens": 1.0,
    "cache_creation_input_tokens": 1.25,
    "cache_read_input_tokens": 0.1,
    "output_tokens": 5.0,
}
# Con menos veces no se sabe cuánto suele gastar.
VECES = 3


class Gasto:
    def __init__(self) -> None:
        self._por_mensaje: dict[Any, float] = {}

    def sumar(self, evento: dict[str, Any]) -> None:
        """Un mensaje llega en varios eventos, y cada uno trae lo que gastó completo."""
        mensaje = evento.get("message")
        if isinstance(mensaje, dict) and isinstance(uso := mensaje.get("usage"), dict):
            cual = mensaje.get("id") or len(self._por_mensaje)
            self._por_mensaje[cual] = sum((uso.get(de) or 0) * pesa for de, pesa in PESA.items())

    @property
    def total(self) -> int:
        return round(sum(self._por_mensaje.values()))


def demasiado(entrada: dict[str, Any]) -> float:
    """Más del doble de lo que suele gastar ese papel con ese esfuerzo; sin saberlo, no hay límite."""
    mismas = ("rubro", "papel", "esfuerzo_pedido")
    gastos = []
    for corrida in os.listdir(corridas.todas(entrada["trabajo"])):
        try:
            estado = corridas.leer(entrada["trabajo"], corrida)
        except Falla:
            continue
        igual = all(estado.get(campo) == entrada.get(campo) for campo in mismas)
        # Corregir gasta mucho menos que hacerlo completo.
        igual = igual and bool(estado.get("corrige")) == bool(entrada.get("corrige"))
        if igual and estado.get("estado") == "terminada" and estado.get("gasto"):
            gastos.append(estado["gasto"])
    return 2 * sorted(gastos)[len(gastos) // 2] if len(gastos) >= VECES else float("inf")
