"""Lo que la gente aclaró de los papeles que esperan información, como lo anotó el asistente de su plática. Corre en la carpeta de trabajo.

aclaraciones.py ver                     lo que falta tomar en cuenta: de qué papel y ejercicio, qué se aclaró y cuándo (t)
aclaraciones.py tomadas --hasta FECHA   ya se tomaron las dichas hasta esa (el t de la última)

Con --ejercicio, sólo las de ese año.
"""

from comun import correr, exigir, la_auditoria, opciones, responder

from expediente import alta, platicas


def ver(args: list[str]) -> None:
    opciones(args, [])
    trabajo = la_auditoria()
    campos = ("t", "ejercicio", "papel", "rubro", "texto", "archivo")
    dichas = platicas.aclaraciones(trabajo, alta.el_pedido(trabajo))
    responder([{campo: una.get(campo) for campo in campos} for una in dichas])


def tomadas(args: list[str]) -> None:
    dadas = opciones(args, ["hasta"])
    trabajo = la_auditoria()
    (hasta,) = exigir(dadas, "hasta")
    platicas.tomar(trabajo, hasta, alta.el_pedido(trabajo))
    responder({"ok": True})


if __name__ == "__main__":
    correr({"ver": ver, "tomadas": tomadas})
