"""Lo que sabe quien firma antes de fechar y no lo detiene: lo que se aprobó muy aprisa, y lo que se confirmó por medio de la
empresa."""

from expediente.confirmaciones import CONFIRMACIONES
from firma.caso import Caso, Dicho
from papeles.revision import tiempo

POR_LA_EMPRESA = "por_la_empresa"


def _por_la_empresa(caso: Caso) -> list[str]:
    n = sum(
        una.get("ejercicio") == caso.ejercicio and una.get("estado") == POR_LA_EMPRESA
        for una in CONFIRMACIONES.leer(caso.trabajo)["confirmaciones"]
    )
    llego, cual = ("1 confirmación llegó", "la") if n == 1 else (f"{n} confirmaciones llegaron", "las")
    return [f"{llego} por medio de la empresa, no directo: se comprueba quién {cual} mandó (NIA 505, párrafo 10)"] if n else []


def _aprisa(caso: Caso) -> list[str]:
    n = tiempo.aprisa(caso.trabajo, caso.ejercicio)
    papeles = "1 papel se aprobó" if n == 1 else f"{n} papeles se aprobaron"
    return [f"{papeles} en mucho menos tiempo de lo normal (sin decir cuáles ni quién)"] if n else []


def ver(caso: Caso) -> Dicho:
    return Dicho(mas=[*_por_la_empresa(caso), *_aprisa(caso)])
