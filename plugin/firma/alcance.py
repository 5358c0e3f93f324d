"""Los papeles que eran del alcance y ya no están sin que nadie lo decidiera: mientras, ni se fecha ni se cierra."""

from pathlib import Path

from dudas.cliente.palabras import enumerar
from expediente import Falla, alcance, avance
from firma.caso import Caso, Dicho

SE_NOMBRAN = 3
SALE = "lo saca sólo el socio que firma, con su razón (NIA 300, párrafo 12)"


def _dichos(faltan: list[alcance.Registro]) -> str:
    return enumerar([f"“{uno['nombre']}”" for uno in faltan], SE_NOMBRAN)


def ver(caso: Caso) -> Dicho:
    faltan = alcance.faltan(caso.trabajo, caso.ejercicio, caso.papeles)
    if not faltan:
        return Dicho()
    if len(faltan) == 1:
        return Dicho(
            impide=[f"{_dichos(faltan)} ya no está en el alcance y nadie decidió sacarlo: regresa al alcance, o {SALE}"]
        )
    return Dicho(
        impide=[
            f"{len(faltan)} papeles ya no están en el alcance y nadie decidió sacarlos ({_dichos(faltan)}): regresan al alcance, o"
            f" cada uno {SALE}"
        ]
    )


def exigir_completo(trabajo: Path, ejercicio: str) -> None:
    if faltan := alcance.faltan(trabajo, ejercicio, avance.leer(trabajo, ejercicio)["papeles"]):
        estan = "no está" if len(faltan) == 1 else "no están"
        raise Falla(
            f"El legajo todavía no se cierra: {_dichos(faltan)} ya {estan} en el alcance, y nadie decidió sacarlo."
        )
