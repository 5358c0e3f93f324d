"""A dónde lleva cada cifra de un papel: la copia de su fuente, en el OneDrive del despacho."""

import os
import re
import zlib
from pathlib import Path
from typing import Any
from urllib.parse import quote
from zipfile import BadZipFile

from cimientos.formato.ligas import Liga
from cimientos.nube import onedrive
from expediente import Falla
from expediente.nombres import plano

# Lo que dice un renglón de las fuentes lo pudo escribir cualquiera: con otra cosa, Excel no abriría el papel.
_CELDAS = re.compile(r"[A-Z]{1,3}[1-9]\d{0,6}(?::[A-Z]{1,3}[1-9]\d{0,6})?")


class Direcciones:
    """La de cada archivo del legajo. Se pregunta una vez por carpeta, y sólo si hace falta."""

    def __init__(self, alta: dict[str, Any], casa: Path) -> None:
        self._alta, self._casa = alta, casa
        # La de prueba nunca sale de esta compu: sus ligas abren la copia que está junto al papel.
        self.de_aqui = bool(alta.get("prueba"))
        self.motivo: str | None = None
        self._onedrive: tuple[onedrive.OneDrive, str] | None = None
        self._carpetas: dict[str, dict[str, str]] = {}

    def _preguntar(self, carpeta: str) -> dict[str, str]:
        if self.motivo:
            return {}
        try:
            self._onedrive = self._onedrive or onedrive.abrir_carpeta(self._alta, self._casa.parent)
            suyo, equipo = self._onedrive
            return suyo.ligas(equipo, f"{self._casa.name}/{carpeta}")
        except onedrive.SinLigas as falla:
            self.motivo = str(falla)
        except onedrive.SinRed:
            self.motivo = "sin_red"
        except onedrive.TodaviaNo:
            pass
        return {}

    def web(self, relativa: str) -> str | None:
        carpeta, _, nombre = relativa.rpartition("/")
        if carpeta not in self._carpetas:
            self._carpetas[carpeta] = self._preguntar(carpeta)
        return self._carpetas[carpeta].get(nombre)

    def desde(self, papel: str, fuente: str) -> str | None:
        """Con la que se abre esa fuente desde el papel de esa carpeta."""
        return quote(os.path.relpath(fuente, papel)) if self.de_aqui else self.web(fuente)


def del_libro(ruta: Path, urls: dict[str, str]) -> list[Liga]:
    """`urls` es de cada documento que cita. Las cifras de un renglón llevan a la fuente que dice."""
    from openpyxl import load_workbook

    from cimientos.formato.libro import FUENTES, documento_de

    try:
        libro = load_workbook(ruta)
    except (BadZipFile, KeyError, OSError, ValueError, RuntimeError, zlib.error) as error:
        raise Falla("Ese libro no se pudo leer.") from error
    por_nombre = {plano(documento): url for documento, url in urls.items()}
    ligas: dict[tuple[str, str], Liga] = {}

    def poner(hoja: str, celda: str, url: str, fuente: str, azul: bool = False) -> None:
        ligas.setdefault((hoja, celda), Liga(hoja, celda, url, f"Abre {fuente}", azul))

    for hoja in libro.worksheets:
        for fila in hoja.iter_rows():
            for celda in fila:
                dicho = documento_de(celda.value) if isinstance(celda.value, str) else None
                url = dicho and por_nombre.get(plano(dicho[0]))
                if not dicho or not url:
                    continue
                poner(hoja.title, celda.coordinate, url, celda.value, azul=True)
                if hoja.title == FUENTES:
                    for una in str(fila[2].value or "").split("; ") if len(fila) > 2 else []:
                        suya, _, lugar = una.rpartition("!")
                        if _CELDAS.fullmatch(lugar):
                            poner(suya, lugar, url, dicho[0])
                    continue
                for cifra in fila:
                    if cifra.data_type in ("n", "f") and cifra.value is not None:
                        poner(hoja.title, cifra.coordinate, url, celda.value)
    return list(ligas.values())
