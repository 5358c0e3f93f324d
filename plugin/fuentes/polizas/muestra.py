"""Cuáles pólizas se revisan, como lo pide el despacho: por su importe, o además por sus señales de riesgo.

Con los filtros, la mitad de los lugares son de las de más puntaje; las del cierre se suman, porque la norma pide revisar las
del final del periodo (NIA 240, párrafo 33).
"""

from pathlib import Path
from typing import Any

from expediente import politicas
from fuentes.polizas.juntar import con_todo, del_ano
from fuentes.polizas.puntaje import Puntuada


def con_filtros(trabajo: Path) -> bool:
    """Prendidos mientras el despacho no los apague."""
    return politicas.leer(trabajo).get("filtros_polizas") is not False


def escoger(puntuadas: list[Puntuada], cuantas: int, filtros: bool) -> list[tuple[Puntuada, str]]:
    """Cada una una vez, con por qué entró."""
    por_importe = sorted(puntuadas, key=lambda una: -una.poliza.total)
    del_cierre = [una for una in puntuadas if filtros and una.del_cierre]
    con_senales = [una for una in puntuadas if filtros and una.puntaje and not una.del_cierre][: cuantas // 2]
    # Por cuál es y no por lo que dice: en cientos de miles, buscar a cada una entre las demás tarda minutos.
    ya = {*map(id, del_cierre), *map(id, con_senales)}
    de_mas_importe = [una for una in por_importe if id(una) not in ya]
    return [
        *((una, f"Es del cierre. {una.por_que}".strip()) for una in del_cierre),
        *((una, f"Por sus señales. {una.por_que}") for una in con_senales),
        *((una, "Por su importe.") for una in de_mas_importe[: cuantas - len(con_senales)]),
    ]


def muestra(trabajo: Path, ejercicio: str, cuantas: int, archivos: list[str]) -> dict[str, Any]:
    filtros = con_filtros(trabajo)
    _, puntuadas, suyos, falta = del_ano(trabajo, ejercicio, archivos)
    escogidas = escoger(puntuadas, cuantas, filtros)
    if filtros:
        # Las de puntaje alto van primero.
        escogidas.sort(key=lambda una: una[0].puntaje < suyos.alto)
    return {
        "poblacion": len(puntuadas),
        "con_filtros": filtros,
        "falta": falta,
        "escogidas": len(escogidas),
        "polizas": [{**con_todo(una), "entro": entro} for una, entro in escogidas],
    }
