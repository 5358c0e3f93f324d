"""Lo que la persona ve en Windows y estos programas no. Ahí corren dentro de Linux, que no tiene ni los servidores de la red
ni los discos que Windows toma de ellos.
"""

import os
import re

# Así llega de Windows la ruta de un servidor.
DE_SERVIDOR = "\\\\"


def se_alcanza(ruta: str) -> bool:
    disco = re.match(r"/mnt/[a-z](?=/|$)", ruta)
    return not ruta.startswith(DE_SERVIDOR) and (disco is None or os.path.isdir(disco[0]))


def sin_alcance(archivo: str) -> str | None:
    """Lo que se dice del archivo que no está porque no se alcanza; None si no es por eso."""
    if se_alcanza(archivo):
        return None
    nombre = re.split(r"[\\/]", archivo)[-1]
    return (
        f"Varemo no alcanza “{nombre}”, porque está en un servidor de la red o en un disco que no es de esta compu: "
        "cópialo a esta compu y elige la copia."
    )
