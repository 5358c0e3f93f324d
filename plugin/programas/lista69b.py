"""Busca a los proveedores de la empresa en la lista pública del 69-B: lista69b.py cruzar --trabajo T [--bajar]"""

from pathlib import Path

from comun import correr, exigir, opciones, responder

from expediente import alta
from fuentes.sat.lista69b import cruzar as buscar


def cruzar(args: list[str]) -> None:
    dadas = opciones(args, ["trabajo"], ["bajar"])
    trabajo = Path(exigir(dadas, "trabajo")[0])
    responder(buscar(trabajo, alta.ejercicio_actual(trabajo), "bajar" in dadas))


if __name__ == "__main__":
    correr({"cruzar": cruzar})
