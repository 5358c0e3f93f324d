"""Cómo trabaja cada papel de la auditoría y lo que llevan. Corre en su carpeta de trabajo.

tablero.py ver [--otras CARPETA]…      --otras: las demás auditorías de esta compu
"""

from comun import correr, donde, responder, varias


def ver(args: list[str]) -> None:
    from equipo.entre_compus.papeles import las_demas
    from fila.tablero import tablero

    trabajo, ejercicio = donde({})
    responder(tablero.ver(trabajo, varias(args, "otras"), las_demas(trabajo, ejercicio)))


if __name__ == "__main__":
    correr({"ver": ver})
