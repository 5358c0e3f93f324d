"""Si un papel dice lo mismo que los papeles de los que tomó una cifra. Corre en la carpeta de la auditoría.

cuadre.py revisar --papel P [--rubro R] [--pendientes]    lo que no cuadra: {diferencias: [{renglon, de, aqui,
    alla}]}; con --pendientes queda anotado, y sólo contesta si algo cambió desde la última vez
"""

from comun import correr, donde, exigir, opciones, responder

from papeles.revision import cuadre


def revisar(args: list[str]) -> None:
    dadas = opciones(args, ["ejercicio", "papel", "rubro"], ["pendientes"])
    trabajo, ejercicio = donde(dadas)
    (papel,) = exigir(dadas, "papel")
    responder(cuadre.revisar(trabajo, ejercicio, papel, dadas.get("rubro"), "pendientes" in dadas))


if __name__ == "__main__":
    correr({"revisar": revisar})
