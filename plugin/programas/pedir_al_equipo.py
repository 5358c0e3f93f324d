"""El mensaje con lo que se le pide al equipo del despacho. Corre en la carpeta de trabajo de la auditoría.

pedir_al_equipo.py mensaje
pedir_al_equipo.py mandado --quien Q

Las dos aceptan --ejercicio; sin él, es el último.
"""

from datetime import date

from comun import Falla, correr, donde, exigir, opciones, responder


def mensaje(args: list[str]) -> None:
    from dudas.al_equipo import correo as equipo

    responder(equipo.mensaje(*donde(opciones(args, ["ejercicio"])), date.today()))


def mandado(args: list[str]) -> None:
    from dudas.al_equipo import correo as equipo
    from expediente import pedido_al_equipo

    dadas = opciones(args, ["ejercicio", "quien"])
    (quien,) = exigir(dadas, "quien")
    trabajo, ejercicio = donde(dadas)
    suyo = equipo.mensaje(trabajo, ejercicio, date.today())
    if not suyo["ids"]:
        raise Falla("Ya no hay nada que pedirle al equipo.")
    pedido_al_equipo.anotar(trabajo, ejercicio, quien, suyo["firma"], suyo["ids"])
    responder({"estado": "mandado"})


if __name__ == "__main__":
    correr({"mensaje": mensaje, "mandado": mandado})
