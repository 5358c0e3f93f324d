"""
El índice, el programa y los documentos del cierre los escribe Varemo en cualquier compu, y una a la que todavía no le llega que el
legajo se cerró les escribe encima, o también lo cierra. La que lo cerró guarda cómo se sellaron, en `_control`, y los vuelve a dejar
así.
"""

import re
from contextlib import suppress
from hashlib import sha256
from io import BytesIO
from pathlib import Path
from zipfile import ZipFile

from cimientos.formato.abrir import NO_SE_LEE
from expediente import Falla
from expediente.archivos import CONTROL, escribir, leer
from papeles.revision.abierto import abierto


def _donde(trabajo: Path, ejercicio: str) -> Path:
    return Path(trabajo, CONTROL, f"Sellado {ejercicio}.zip")


def solo_de_varemo(relativa: str, ruta: Path) -> bool:
    """Lo que alguien completó o corrigió es suyo."""
    from firma.cierre.al_legajo import sin_completar
    from fuentes.ligas.en_excel import sin_tocar

    return sin_completar(ruta) or ("/" not in relativa and sin_tocar(ruta))


def _lo_guardo_alguien(ruta: Path) -> bool:
    """Su programa dice ahí quién: sin escribirle nada pudo cambiarle la letra, o ponerle su firma digital."""
    with ZipFile(ruta) as partes:
        firmado = any(una.startswith("_xmlsignatures/") for una in partes.namelist())
        return firmado or bool(re.search(r"lastModifiedBy>(?!Varemo<)[^<]", partes.read("docProps/core.xml").decode()))


def guardar(trabajo: Path, ejercicio: str, suyos: dict[str, Path]) -> None:
    junto = BytesIO()
    with ZipFile(junto, "w") as todos:
        for relativa, ruta in suyos.items():
            todos.writestr(relativa, ruta.read_bytes())
    escribir(_donde(trabajo, ejercicio), junto.getvalue())


def reponer(trabajo: Path, ejercicio: str, relativa: str, ruta: Path, sellada: str | None) -> bool:
    """Contesta si lo que ahí cambió no lo cambió nadie. Mientras alguien lo tiene abierto, se queda así. `sellada`, su huella."""
    with suppress(Falla, *NO_SE_LEE), ZipFile(BytesIO(leer(_donde(trabajo, ejercicio)))) as todos:
        como_se_sello = todos.read(relativa)
        if sha256(como_se_sello).hexdigest() == sellada and solo_de_varemo(relativa, ruta) and not _lo_guardo_alguien(ruta):
            # Si no cabe en el disco, o no se deja escribir, tampoco lo cambió nadie.
            with suppress(Falla, OSError):
                if not abierto(ruta):
                    escribir(ruta, como_se_sello)
            return True
    return False
