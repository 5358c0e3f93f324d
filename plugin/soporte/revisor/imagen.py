"""Lee lo que dice una imagen, con el lector de la compu."""

import os
import subprocess
from concurrent.futures import ThreadPoolExecutor
from pathlib import Path

from expediente import Falla

PACIENCIA = 60
SIN_LECTOR = "No se pudo leer la imagen para revisarla: a esta compu le falta el lector de imágenes. Quítala y manda el comentario sin ella."
NO_SE_LEYO = "No se pudo leer la imagen para revisarla. Quítala, o recórtala a lo que quieres enseñar."


def _leer(ruta: Path, como: str, idioma: str = "spa") -> str:
    orden = ["tesseract", str(ruta), "-", "-l", idioma, "--psm", como]
    # Con varios hilos a la vez se estorba solo y tarda minutos.
    entorno = {**os.environ, "OMP_THREAD_LIMIT": "1"}
    try:
        corrida = subprocess.run(orden, stdin=subprocess.DEVNULL, capture_output=True, env=entorno, timeout=PACIENCIA)
    except FileNotFoundError:
        raise Falla(SIN_LECTOR) from None
    except (OSError, subprocess.TimeoutExpired):
        raise Falla(NO_SE_LEYO) from None
    # Unas compus lo tienen sin el español; para hallar nombres basta con las letras.
    if corrida.returncode != 0 and idioma == "spa" and b"language" in corrida.stderr:
        return _leer(ruta, como, "eng")
    if corrida.returncode != 0:
        raise Falla(NO_SE_LEYO)
    return corrida.stdout.decode(errors="replace")


def leer(ruta: Path) -> str:
    """Por párrafos y también por letreros sueltos: lo que de una manera no se entiende, de la otra sí. Si no se puede
    leer, falla: nunca se da por vacía."""
    with ThreadPoolExecutor() as los_dos:
        return "\n\n".join(los_dos.map(lambda como: _leer(ruta, como), ("3", "11")))
