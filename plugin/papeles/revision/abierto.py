"""Si alguien tiene un archivo abierto en Excel, en Word o en LibreOffice."""

import time
from pathlib import Path

UN_DIA = 24 * 3600


def abierto(ruta: Path) -> bool:
    """Alguien lo tiene abierto: guardarlo ahora le haría perder lo suyo, o perder lo nuestro."""
    # Word le quita una o dos letras al nombre.
    marcas = (*(f"~${ruta.name[letras:]}" for letras in range(3)), f".~lock.{ruta.name}#")
    for marca in map(ruta.with_name, marcas):
        try:
            # Una que quedó de una compu que se apagó no lo cierra para siempre.
            if time.time() - marca.stat().st_mtime < UN_DIA:
                return True
        except OSError:
            pass
    try:
        with open(ruta, "r+b"):
            return False
    except PermissionError:
        return True
