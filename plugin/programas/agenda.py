"""Las fechas de cada auditoría de esta compu, por cada año que sigue abierto o se cerró antes de su límite.

agenda.py ver [--trabajo CARPETA]…    {"prendida", "auditorias": [{"trabajo", "empresa", "ejercicio", "bloque", "resumen"}]};
                                      la que no se pudo leer trae su `error`

Con --ejercicio, sólo las de ese año.
"""

from collections.abc import Iterator
from datetime import date
from functools import partial
from pathlib import Path
from typing import Any

from comun import auditorias_dichas, con_su_ano, correr, responder

# Con lo que la agenda dice en qué va cada una.
_DEL_RESUMEN = ("avance", "te_espera", "socio", "semana")


def _sus_anos(dadas: dict[str, str], trabajo: Path) -> Iterator[dict[str, Any]]:
    from agenda.fechas.hitos import limite
    from distancia.copias.de_aqui import resumen_de
    from expediente import alta, avance

    cerrados = avance.cerrados(trabajo)
    for ejercicio in (uno for uno in alta.anos(trabajo) if dadas.get("ejercicio", uno) == uno):
        # De los que ya se cerraron no se arma su resumen, que es lo que tarda: sólo si su límite sigue en el calendario de alguien.
        if ejercicio in cerrados and (limite(avance.leer(trabajo, ejercicio)) or date.min) < date.today():
            continue
        resumen = resumen_de(trabajo, ejercicio)
        yield {
            "empresa": resumen["empresa"],
            "ejercicio": ejercicio,
            "bloque": resumen["agenda"],
            "resumen": {campo: resumen[campo] for campo in _DEL_RESUMEN},
        }


def ver(args: list[str]) -> None:
    from cimientos.candados import agenda_prendida
    from distancia.copias.de_aqui import de_cada_una

    dadas, args = con_su_ano(args)
    if agenda_prendida():
        responder({"prendida": True, "auditorias": de_cada_una(auditorias_dichas(args), partial(_sus_anos, dadas))})
    else:
        responder({"prendida": False, "auditorias": []})


if __name__ == "__main__":
    correr({"ver": ver})
