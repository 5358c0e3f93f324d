"""Si alguien tiene un archivo abierto en Excel, en Word o en LibreOffice."""

import os
import time
from pathlib import Path

UN_DIA = 24 * 3600


def _la_dejo(marca: Path, ruta: Path) -> bool:
    """
    La marca de LibreOffice es de esta compu, y su programa ya no vive: mientras vivía tenía el archivo abierto, y eso lo
    sabe el sistema. Donde no se puede saber, contesta que no.
    """
    # El de Windows que abre un archivo no se ve desde el Linux de adentro.
    if not hasattr(os, "uname") or "microsoft" in os.uname().release.lower():
        return False
    try:
        import fcntl
        import socket

        if f",{socket.gethostname()}," not in marca.read_text("utf-8", "replace"):
            return False
        with open(ruta, "r+b") as archivo:
            # Sólo se da si nadie más lo tiene abierto.
            fcntl.fcntl(archivo, fcntl.F_SETLEASE, fcntl.F_WRLCK)
            fcntl.fcntl(archivo, fcntl.F_SETLEASE, fcntl.F_UNLCK)
    except (ImportError, AttributeError, OSError):
        return False
    return True


def abierto(ruta: Path) -> bool:
    """Alguien lo tiene abierto: guardarlo ahora le haría perder lo suyo, o perder lo nuestro."""
    # Word le quita una o dos letras al nombre.
    de_libreoffice = ruta.with_name(f".~lock.{ruta.name}#")
    for marca in (*(ruta.with_name(f"~${ruta.name[letras:]}") for letras in range(3)), de_libreoffice):
        try:
            # Una que quedó de una compu que se apagó no lo cierra para siempre.
            if time.time() - marca.stat().st_mtime < UN_DIA and not (marca == de_libreoffice and _la_dejo(marca, ruta)):
                return True
        except OSError:
            pass
    try:
        with open(ruta, "r+b"):
            return False
    except FileNotFoundError:
        raise
    except OSError:
        # También el que está en la nube y hoy no baja: nadie lo puede cambiar.
        return True
