"""De qué empresa es una carpeta, por las facturas que tiene: carpeta_de.py --carpeta … --json"""

import sys
from pathlib import Path

from comun import correr, exigir, opciones, responder

from cimientos.carpetas.facturas import de_quien


def de(args: list[str]) -> None:
    [carpeta] = exigir(opciones(args, ["carpeta"]), "carpeta")
    responder(de_quien(Path(carpeta)))


if __name__ == "__main__":
    sys.argv.insert(1, "de")
    correr({"de": de})
