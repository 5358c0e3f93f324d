"""El número con que se cita un papel en todas las compus: el que ya se empezó lo lleva escrito, y no se mueve.

    "papel/500/confirmaciones de bancos": {"vale": {…}, "nacio": […], "fija": [3, cuándo, de qué compu]}

Los que todavía no se empiezan toman los que quedan, en el orden en que nacieron. Si dos compus le dieron el mismo a dos papeles
sin saberlo, se queda con él el primero.
"""

from collections.abc import Collection, Mapping
from typing import Any

from equipo.en_comun import lugares
from expediente import avance
from expediente.del_ano import DelAno
from expediente.papel import Papel
from expediente.tiempos import ahora

FIJA = "fija"
Sabidos = dict[str, dict[str, Any]]


def _sana(fija: Any) -> bool:
    return isinstance(fija, list) and [type(uno) for uno in fija] == [int, str, str]


def unir(sabido: dict[str, Any], de_otra: dict[str, Any]) -> None:
    if dichas := [una[FIJA] for una in (sabido, de_otra) if _sana(una.get(FIJA))]:
        sabido[FIJA] = min(dichas, key=lambda una: una[1:])


def fijar(sabidos: Sabidos, del_ano: Mapping[str, Any], lleva: Collection[str], compu: str) -> None:
    """De los que esta compu ya empezó."""
    for (rubro, nombre), dicha in avance.referencias(del_ano).items():
        sabido = sabidos.get(lugares.del_papel({"rubro": rubro, "nombre": nombre}))
        if sabido and FIJA not in sabido and lugares.del_papel({"rubro": rubro, "nombre": nombre}) in lleva:
            sabido[FIJA] = [int(dicha.rpartition("-")[2]), ahora(), compu]


def _numeros(papeles: list[Papel], sabidos: Sabidos) -> dict[str, int]:
    """El de cada papel que ya tiene uno."""
    fijas = {lugar: sabidos[lugar][FIJA] for p in papeles if FIJA in sabidos.get(lugar := lugares.del_papel(p), {})}
    usados: dict[str, set[int]] = {}
    numeros = {}
    for lugar, (n, *_) in sorted(fijas.items(), key=lambda una: (una[1][1:], una[0])):
        suyos = usados.setdefault(lugar.split("/")[1], set())
        numeros[lugar] = n if n not in suyos else max(max(suyos), *(f[0] for f in fijas.values())) + 1
        suyos.add(numeros[lugar])
    return numeros


def acomodar(del_ano: DelAno, sabidos: Sabidos) -> bool:
    """Las áreas y los papeles, en el mismo orden y con los mismos números que en las demás compus. Contesta si algo cambió."""
    antes = [*del_ano["rubros"]], [dict(papel) for papel in del_ano["papeles"]]

    def nacio(lugar: str) -> list[Any]:
        return sabidos.get(lugar, {}).get("nacio") or [ahora(), "", 0]

    del_ano["rubros"] = sorted(del_ano["rubros"], key=lambda uno: nacio(lugares.del_rubro(uno)))
    papeles = sorted(del_ano["papeles"], key=lambda uno: nacio(lugares.del_papel(uno)))
    numeros = _numeros(papeles, sabidos)
    for papel in papeles:
        if n := numeros.get(lugares.del_papel(papel)):
            papel["n"] = n
    # Los de un área, por su número, en los lugares que ya ocupan.
    dichas = avance.referencias({**del_ano, "papeles": papeles})

    def numero(papel: Papel) -> int:
        return int(dichas[str(papel.get("rubro", "")), str(papel.get("nombre", ""))].rpartition("-")[2])

    de_cada_area: dict[str, list[Papel]] = {}
    for papel in sorted(papeles, key=numero):
        de_cada_area.setdefault(str(papel.get("rubro", "")), []).append(papel)
    del_ano["papeles"] = [de_cada_area[str(papel.get("rubro", ""))].pop(0) for papel in papeles]
    return (del_ano["rubros"], del_ano["papeles"]) != antes
