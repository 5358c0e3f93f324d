"""Todo lo que un documento trae escrito, se vea o no: también lo blanco, lo escondido y lo que va en una nota."""

import re
from collections.abc import Iterator
from html import unescape
from pathlib import Path
from zipfile import is_zipfile

from cimientos.formato.comprimido import Comprimido
from cimientos.formato.lectura.pdf import de_corrido
from cimientos.formato.leer import texto_de

# Con lo que acaba un párrafo, una celda o un comentario. Entre sus pedazos, una frase sigue.
_ACABA = re.compile(r"</(?:\w+:)?(?:p|si|is|v|comment|definedName)\s*>")


def lo_escrito(ruta: Path) -> Iterator[str]:
    """De una imagen, nada. El que no se deja abrir falla."""
    if ruta.suffix.lower() == ".pdf":
        yield from de_corrido(ruta)
    elif is_zipfile(ruta):
        with Comprimido(ruta) as partes:
            for una in partes.namelist():
                if una.lower().endswith((".xml", ".xhtml", ".html")):
                    dicho = _ACABA.sub("\n", partes.read(una).decode("utf-8", "replace"))
                    yield unescape(re.sub(r"<[^<>]*>", "", dicho))
    else:
        yield texto_de(ruta)
