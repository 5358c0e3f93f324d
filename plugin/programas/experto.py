"""Los expertos que contrata el despacho. Corre en la carpeta de la auditoría.

experto.py agregar --desde -    su papel entra al alcance, ligado al que usa su trabajo:
    {"campo": "actuario", "usa": {"rubro": "2400", "nombre": "Cálculos actuariales"}, "razon": por qué hace falta}
    Pedido para otro papel, lo usan los dos; con "solo": true, ya nada más ése.
experto.py ver                  cada uno, con el papel que lo usa y si su trabajo ya es evidencia

Aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from datetime import date

from comun import correr, donde, exigir, leer_desde, opciones, responder


def agregar(args: list[str]) -> None:
    from equipo.entre_compus.papeles import las_demas
    from expediente import experto

    dadas = opciones(args, ["ejercicio", "desde"])
    de_cual = donde(dadas)
    responder({"ok": True, **experto.agregar(*de_cual, leer_desde(*exigir(dadas, "desde")), las_demas(*de_cual))})


def ver(args: list[str]) -> None:
    from firma import experto
    from firma.caso import Caso

    responder(experto.ver(Caso(*donde(opciones(args, ["ejercicio"])), date.today())).datos or {"papeles": []})


if __name__ == "__main__":
    correr({"agregar": agregar, "ver": ver})
