"""Lo que sostiene a un papel. Corre en la carpeta de la auditoría.

legajo.py fuentes --corrida C    los documentos que cita, cada uno con su copia en esta compu
"""

from comun import Falla, correr, donde, exigir, opciones, responder

from papeles.fuentes import fuentes as las_fuentes


def fuentes(args: list[str]) -> None:
    dadas = opciones(args, ["ejercicio", "corrida"])
    trabajo, _ = donde(dadas)
    (corrida,) = exigir(dadas, "corrida")
    if "/" in corrida or corrida.startswith("."):
        raise Falla("Esa corrida no existe.")
    responder({"fuentes": las_fuentes(trabajo, corrida)})


if __name__ == "__main__":
    correr({"fuentes": fuentes})
