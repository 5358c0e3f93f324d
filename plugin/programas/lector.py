"""Lo que entiende de un papel alguien que no lo hizo. Corre en la carpeta de la auditoría.

lector.py ver                                     lo leído y lo que espera su lectura
lector.py encargo --rubro R --papel P             lo que se le pasa tal cual a varemo:lector, y la versión que va a leer
lector.py anotar --desde -                        lo que contestó: {"rubro", "papel", "version", "entiende": true, "hizo",
    "salio", "concluyo"}; si no se entendió, "entiende": false y "falta": ["la conclusión: no dice …"]
lector.py pedir --rubro R --papel P               una persona quiere que lo lean

Todas aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from datetime import date

from comun import correr, donde, exigir, leer_desde, opciones, responder


def ver(args: list[str]) -> None:
    from firma.caso import Caso
    from firma.excelencia import lector
    from firma.excelencia.papeles import Revisados

    todos = Revisados(Caso(*donde(opciones(args, ["ejercicio"])), date.today()))
    responder(lector.ver(todos) or {"lecturas": [], "tocan": []})


def encargo(args: list[str]) -> None:
    from firma.excelencia import lector

    dadas = opciones(args, ["ejercicio", "rubro", "papel"])
    responder(lector.encargo(*donde(dadas), *exigir(dadas, "rubro", "papel")))


def anotar(args: list[str]) -> None:
    from firma.excelencia import lector

    dadas = opciones(args, ["ejercicio", "desde"])
    responder(lector.anotar(*donde(dadas), leer_desde(*exigir(dadas, "desde"))))


def pedir(args: list[str]) -> None:
    from firma.excelencia import lector

    dadas = opciones(args, ["ejercicio", "rubro", "papel", "quien"])
    lector.pedir(*donde(dadas), *exigir(dadas, "rubro", "papel", "quien"))
    responder({"ok": True})


if __name__ == "__main__":
    correr({"ver": ver, "encargo": encargo, "anotar": anotar, "pedir": pedir})
