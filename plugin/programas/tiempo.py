"""Lo que se tarda en revisar los papeles. Corre en la carpeta de la auditoría.

tiempo.py sumar --desde -    {"20261009-170000": 30}: los segundos que cada papel por revisar estuvo abierto
"""

from comun import Falla, correr, donde, exigir, leer_desde, opciones, responder

from papeles.revision import tiempo as revision


def sumar(args: list[str]) -> None:
    dadas = opciones(args, ["ejercicio", "desde"])
    trabajo, ejercicio = donde(dadas)
    segundos = leer_desde(*exigir(dadas, "desde"))
    if not isinstance(segundos, dict) or not all(isinstance(s, int | float) for s in segundos.values()):
        raise Falla("Los segundos van por corrida, con número.")
    revision.sumar(trabajo, ejercicio, segundos)
    responder({"ok": True})


if __name__ == "__main__":
    correr({"sumar": sumar})
