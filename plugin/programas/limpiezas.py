"""Lo que una versión nueva corrige, una vez, de lo que dejaron las de antes.

limpiezas.py correr --trabajo T --version V    {hechas: [{id, texto, cambio, al_asistente}], fallaron: [id]}
"""

from pathlib import Path

from comun import correr, exigir, opciones, responder

from expediente import alta
from soporte import limpiezas


def _correr(args: list[str]) -> None:
    trabajo, version = exigir(opciones(args, ["trabajo", "version"]), "trabajo", "version")
    responder(limpiezas.correr(alta.auditoria_de(Path(trabajo)), version))


if __name__ == "__main__":
    correr({"correr": _correr})
