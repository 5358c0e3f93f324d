"""Lo que sabe quien firma antes de fechar y no lo detiene: lo que se aprobó muy aprisa, y lo que se confirmó por medio de la
empresa."""

from expediente.confirmaciones import por_la_empresa
from firma.caso import Caso, Dicho, en_su_compu
from papeles.revision import tiempo


def _por_la_empresa(n: int, fechado: bool, donde: str = "") -> list[str]:
    llego, cual = ("1 confirmación llegó", "la") if n == 1 else (f"{n} confirmaciones llegaron", "las")
    comprobar = "el informe se fechó sin comprobar" if fechado else "se comprueba"
    return [f"{donde}{llego} por medio de la empresa, no directo: {comprobar} quién {cual} mandó (NIA 505, párrafo 10)"] if n else []


def _aprisa(caso: Caso) -> list[str]:
    n = tiempo.aprisa(caso.trabajo, caso.ejercicio)
    papeles = "1 papel se aprobó" if n == 1 else f"{n} papeles se aprobaron"
    return [f"{papeles} en mucho menos tiempo de lo normal (sin decir cuáles ni quién)"] if n else []


def ver(caso: Caso) -> Dicho:
    cuantas = [(por_la_empresa(caso.trabajo, caso.ejercicio), "")]
    cuantas += [(otra.get("por_la_empresa") or 0, f"{en_su_compu(otra)}, ") for otra in caso.las_demas]
    llegaron = (una for n, donde in cuantas for una in _por_la_empresa(n, caso.fechado, donde))
    return Dicho(mas=[*llegaron, *_aprisa(caso)])
