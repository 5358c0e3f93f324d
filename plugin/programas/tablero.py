"""Cómo trabaja cada papel de la auditoría y lo que llevan. Corre en su carpeta de trabajo.

tablero.py ver [--otras CARPETA]…      --otras: las demás auditorías de esta compu
"""

from pathlib import Path

from comun import correr, responder, varias


def ver(args: list[str]) -> None:
    from expediente import alta
    from fila.tablero import tablero

    responder(tablero.ver(alta.auditoria_de(Path.cwd()), varias(args, "otras")))


if __name__ == "__main__":
    correr({"ver": ver})
