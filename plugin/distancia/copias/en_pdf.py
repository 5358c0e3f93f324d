"""Un papel en PDF, y sus primeras páginas en imagen: así se lee en un celular sin abrir nada más. Los hace el LibreOffice de la
compu que lo tiene.
"""

import re
import shutil
from contextlib import suppress
from pathlib import Path
from typing import NamedTuple

from cimientos.formato.en_pdf import SinPrograma, carpeta_aparte, correr, para_verlo_entero, pasar_a_pdf
from expediente import Falla

SEGUNDOS = 120
PAGINAS = 20
"""Las que se leen en un celular; las demás van en el PDF."""
_PPP = 110
"""Con menos no se leen las cifras chicas; con más, tardan en bajar."""


class EnPdf(NamedTuple):
    pdf: bytes
    paginas: list[bytes]
    """En JPG; ninguna si a esta compu le falta con qué hacerlas."""
    total: int


def _paginas(pdf: Path, aparte: Path) -> list[bytes]:
    programa = shutil.which("pdftoppm")
    if programa is None:
        return []
    como = ["-q", "-jpeg", "-jpegopt", "quality=70", "-r", str(_PPP), "-l", str(PAGINAS)]
    # Sin ellas todavía va el PDF.
    with suppress(TimeoutError, OSError):
        correr([programa, *como, str(pdf), str(aparte / "pagina")], SEGUNDOS)
    return [una.read_bytes() for una in sorted(aparte.glob("pagina-*.jpg"))]


def en_pdf(papel: Path) -> EnPdf:
    with carpeta_aparte() as aparte:
        try:
            para_verlo_entero(papel, copia := aparte / papel.name)
            [hecho] = pasar_a_pdf([copia], aparte, SEGUNDOS)
            if hecho is None:
                raise Falla("La compu que lo tiene no lo pudo pasar a PDF.")
            pdf, paginas = hecho.read_bytes(), _paginas(hecho, aparte)
            hojas = len(re.findall(rb"/Type\s*/Page\b", pdf))
            return EnPdf(pdf, paginas, max(hojas, len(paginas)))
        except SinPrograma as error:
            raise Falla("La compu que lo tiene no lo puede pasar a PDF: le falta LibreOffice.") from error
        except OSError as error:
            raise Falla("La compu que lo tiene no lo pudo pasar a PDF.") from error
