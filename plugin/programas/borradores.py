"""Qué cambió de un borrador de los estados financieros al que sigue. Corre en la carpeta de la auditoría.

borradores.py comparar ANTES NUEVO [--guardar]     dos Excel, para las cifras; dos Word o PDF, para las notas. Sólo los lee; con
    --guardar queda en “Lo que cambió entre borradores”
borradores.py ver                                  la última comparación de cada clase

Las dos aceptan --ejercicio; sin él, es el único que sigue abierto.
"""

from pathlib import Path

from comun import correr, donde, opciones, responder

from expediente import Falla


def comparar(args: list[str]) -> None:
    from expediente import avance, borradores
    from firma.contexto.borradores import comparar

    if len(args) < 2:
        raise Falla("Di cuál es el borrador de antes y cuál el nuevo.")
    dadas = opciones(args[2:], ["ejercicio"], ["guardar"])
    trabajo, ejercicio = donde(dadas)
    if "guardar" in dadas:
        avance.exigir_abierto(avance.leer(trabajo, ejercicio))
        if Path(args[0]).resolve() == Path(args[1]).resolve():
            # En lugar de lo que cambió se leería que nada.
            raise Falla("Ése es el mismo borrador: di cuál es el de antes y cuál el nuevo.")
    dicho = comparar(Path(args[0]), Path(args[1]), ejercicio)
    if "guardar" in dadas:
        borradores.guardar(trabajo, ejercicio, dicho)
    responder({campo: valor for campo, valor in dicho.items() if campo != "borrador"})


def ver(args: list[str]) -> None:
    from expediente import borradores

    suyas = borradores.del_ejercicio(*donde(opciones(args, ["ejercicio"])))
    responder([{c: v for c, v in suyas[una].items() if c != "borrador"} for una in borradores.CLASES if una in suyas])


if __name__ == "__main__":
    correr({"comparar": comparar, "ver": ver})
