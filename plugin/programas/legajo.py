"""Lo que sostiene a un papel. Corre en la carpeta de la auditoría.

legajo.py fuentes --corrida C    los documentos que cita, cada uno con su copia en esta compu
legajo.py donde --corrida C      la ruta de su copia en el legajo del equipo, o el motivo de que no la haya
"""

from pathlib import Path

from comun import Falla, correr, donde, exigir, opciones, responder

from papeles import legajo
from papeles.fuentes import fuentes as las_fuentes


def _de_cual(args: list[str]) -> tuple[Path, str]:
    dadas = opciones(args, ["ejercicio", "corrida"])
    trabajo, _ = donde(dadas)
    (corrida,) = exigir(dadas, "corrida")
    if "/" in corrida or corrida.startswith("."):
        raise Falla("Esa corrida no existe.")
    return trabajo, corrida


def fuentes(args: list[str]) -> None:
    responder({"fuentes": las_fuentes(*_de_cual(args))})


def su_copia(args: list[str]) -> None:
    responder(legajo.donde(*_de_cual(args)))


if __name__ == "__main__":
    correr({"fuentes": fuentes, "donde": su_copia})
