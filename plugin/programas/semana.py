"""Lo que pide esta semana cada auditoría de esta compu, por cada año que sigue abierto.

semana.py ver [--trabajo CARPETA]…    {"auditorias": [{"trabajo", "empresa", "bloque"}]}; la que no se pudo leer trae su `error`

Con --ejercicio, sólo lo de ese año.
"""

from collections.abc import Iterator
from functools import partial
from pathlib import Path
from typing import Any

from comun import auditorias_dichas, con_su_ano, correr, responder


def _sus_anos(dadas: dict[str, str], trabajo: Path) -> Iterator[dict[str, Any]]:
    from distancia.copias.de_aqui import resumen_de
    from expediente import alta

    suya = alta.leer(trabajo)
    dicha = {"empresa": suya.get("empresa") or trabajo.name}
    # La de prueba y la de ejemplo no son de nadie.
    if suya.get("prueba"):
        yield dicha
        return
    for ejercicio in alta.abiertos(trabajo):
        if dadas.get("ejercicio", ejercicio) == ejercicio:
            yield {**dicha, "bloque": resumen_de(trabajo, ejercicio)["semana"]}


def ver(args: list[str]) -> None:
    from distancia.copias.de_aqui import de_cada_una

    dadas, args = con_su_ano(args)
    responder({"auditorias": de_cada_una(auditorias_dichas(args), partial(_sus_anos, dadas))})


if __name__ == "__main__":
    correr({"ver": ver})
