"""Las plantillas predeterminadas, como las baja la aplicación de la nube del despacho.

    PLANTILLAS_PREDETERMINADAS.tsv    instructivo, papel, empresa y ruta de cada una

La lista llega al final: lo que nombra ya está completo.
"""

import csv
import os
from pathlib import Path
from typing import NamedTuple

from expediente import Falla
from expediente.nombres import plano

LISTA = "PLANTILLAS_PREDETERMINADAS.tsv"


class Plantilla(NamedTuple):
    instructivo: str
    papel: str
    ruta: str

    def es_de(self, rubro: str, papel: str) -> bool:
        """El instructivo empieza con la clave de su rubro: `500 EFECTIVO - ARQUEO`."""
        return plano(self.papel) == plano(papel) and plano(self.instructivo).split(" ")[0] == plano(rubro)


def casa() -> Path | None:
    """None si a esta compu no le ha llegado ninguna."""
    dicha = os.environ.get("VAREMO_PLANTILLAS")
    return Path(dicha) if dicha and Path(dicha, LISTA).is_file() else None


def dentro(carpeta: Path, ruta: str) -> Path | None:
    """Ese archivo, si la ruta que viene de fuera no sale de la carpeta, ni para volver a entrar."""
    if not ruta or ruta.startswith("/") or ".." in ruta.split("/"):
        return None
    suya = Path(os.path.realpath(carpeta / ruta))
    return suya if suya.is_relative_to(os.path.realpath(carpeta)) else None


def lista(carpeta: Path) -> list[Plantilla]:
    """Las que tiene el despacho, aunque a esta compu le falte su archivo, como el que apartó un antivirus."""
    try:
        texto = (carpeta / LISTA).read_text(encoding="utf-8-sig")
    except (OSError, UnicodeDecodeError) as error:
        raise Falla("No se pudo leer la lista de las plantillas predeterminadas.") from error
    renglones = csv.DictReader(texto.splitlines(), delimiter="\t", quoting=csv.QUOTE_NONE)
    dichas = [Plantilla(*((uno.get(campo) or "").strip() for campo in Plantilla._fields)) for uno in renglones]
    # Una lista no es una plantilla: en la auditoría se pondría en el lugar de su índice.
    return [una for una in dichas if una.papel and not una.ruta.lower().endswith(".tsv")]


def leer(carpeta: Path) -> list[Plantilla]:
    return [una for una in lista(carpeta) if (suya := dentro(carpeta, una.ruta)) and suya.is_file()]
