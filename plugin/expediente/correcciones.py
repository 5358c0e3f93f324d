"""Lo que una persona pidió y chocó con la evidencia o con una norma, y en qué va.

    {"id": "C4", "ejercicio": "2026", "origen": "papel", "estado": "aviso", "clase": "choca", "que": …,
     "de": "Ana", "aviso": {"tipo": "cifra", "texto": …, "fuente": …}, "papel": …, "rubro": "500"}
"""

from pathlib import Path

from expediente.lista import Lista
from expediente.tiempos import ahora

CORRECCIONES = Lista("correcciones.json", "correcciones", "C")


def retirar(trabajo: Path, id: str, quien: str) -> None:
    """Quien la pidió se queda con lo que dice la evidencia: no se aplica."""
    with CORRECCIONES.cambiar(trabajo) as dato:
        correccion = CORRECCIONES.la(dato, id)
        correccion.update(estado="retirada", retirada={"quien": quien, "fecha": ahora()})
