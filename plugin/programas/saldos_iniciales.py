"""Los saldos con que arranca el año de la auditoría en que se está.

saldos_iniciales.py anterior --audito otro|nadie|despacho --fuente … --quien … [--ejercicio …]
"""

from comun import correr, donde, exigir, opciones, responder

from expediente import saldos
from expediente.campos import uno_de


def anterior(args: list[str]) -> None:
    dadas = opciones(args, ["audito", "fuente", "quien", "ejercicio"])
    trabajo, ejercicio = donde(dadas)
    audito = uno_de(dadas, "audito", saldos.AUDITO)
    responder(saldos.anotar_anterior(trabajo, ejercicio, audito, *exigir(dadas, "fuente", "quien")))


if __name__ == "__main__":
    correr({"anterior": anterior})
