"""La empresa de prueba: un papel chiquito que dice si Varemo funciona en esta compu.

prueba.py crear --base CARPETA --json   la da de alta ahí, con su papel por hacer
prueba.py lanzar --json                 pone su papel en la fila; corre en su carpeta
prueba.py ver --json                    en qué va, y cuántos minutos tardó
"""

from pathlib import Path

from comun import correr, exigir, opciones, responder

from auditorias.ejemplo import prueba


def crear(args: list[str]) -> None:
    (base,) = exigir(opciones(args, ["base"]), "base")
    responder({"ok": True, "trabajo": str(prueba.crear(Path(base).absolute()))})


def lanzar(args: list[str]) -> None:
    opciones(args, [])
    responder(prueba.lanzar(Path.cwd()))


def ver(args: list[str]) -> None:
    opciones(args, [])
    responder(prueba.ver(Path.cwd()))


if __name__ == "__main__":
    correr({"crear": crear, "lanzar": lanzar, "ver": ver})
