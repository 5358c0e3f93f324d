"""Pone al día las plantillas predeterminadas de una auditoría.

plantillas_predeterminadas.py CARPETA                                       las nuevas y las corregidas que nadie tocó
plantillas_predeterminadas.py CARPETA --usar-corregidas P12 --quien NOMBRE  las que ofreció ese pendiente
"""

from pathlib import Path

from comun import Falla, correr_sola, exigir, opciones, responder

from expediente import alta
from fuentes.plantillas import puestas


def poner(args: list[str]) -> None:
    carpeta, *resto = args or ["."]
    if carpeta.startswith("--"):
        raise Falla("Di primero en qué carpeta.")
    dadas, trabajo = opciones(resto, ["usar-corregidas", "quien"]), alta.auditoria_de(Path.cwd() / carpeta)
    if "usar-corregidas" in dadas:
        id, quien = exigir(dadas, "usar-corregidas", "quien")
        puestas.usar_corregidas(trabajo, id, quien)
        responder({"cerrado": True})
    else:
        responder(puestas.poner_al_dia(trabajo))


if __name__ == "__main__":
    import sys

    correr_sola(poner, sys.argv[1:])
