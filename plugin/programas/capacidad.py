"""Cuántos papeles puede hacer esta compu y si alcanza para las fechas de sus auditorías.

capacidad.py plan [--trabajo CARPETA]…     lo que su plan de Claude hace, y lo medido de sus papeles
capacidad.py ver [--trabajo CARPETA]…      cada auditoría, con lo que le falta y para cuándo
capacidad.py informar [--trabajo CARPETA]… le dice a la nube del despacho cuántos papeles hace a la semana
                      [--ausente=CARPETA]… de éstas, que no se encuentran, lo último que se supo
"""

from datetime import date

from comun import con_auditorias, correr, responder, varias


def plan(args: list[str]) -> None:
    from fila.capacidad import capacidad
    from fila.capacidad.equipo import sola

    responder(capacidad.plan(varias(args, "trabajo"), sola))


def ver(args: list[str]) -> None:
    from fila.capacidad import capacidad

    from fila.capacidad.equipo import leer

    responder(capacidad.ver(varias(args, "trabajo"), date.today(), leer()))


def informar(args: list[str]) -> None:
    from fila.capacidad.equipo import informar

    trabajos, resto = con_auditorias(args)
    informar(trabajos, varias(resto, "ausente"))
    responder({"ok": True})


if __name__ == "__main__":
    correr({"plan": plan, "ver": ver, "informar": informar})
