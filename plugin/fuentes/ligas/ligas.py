"""A dónde lleva cada cifra de un papel: la copia de su fuente, en el OneDrive del despacho."""

import os
import re
import unicodedata
from collections.abc import Callable, Mapping
from io import BytesIO
from pathlib import Path
from typing import Any
from urllib.parse import quote, unquote

from cimientos.formato.fuentes import LARGO_DE_PISTA, OTRO_PAPEL, documentos
from cimientos.formato.ligas import hacia_adentro, hacia_afuera
from cimientos.nube import onedrive
from fuentes.ligas.cruces import CRUCE


# En qué parte de un documento está lo que se tomó de él, con la cifra que lo cita.
LugarEn = Callable[[str, str, float | None], str]


def _de_quien_es(url: str | None) -> str:
    """“https://x-my.sharepoint.com/personal/ana_x_mx”: el OneDrive de una persona se llama como su correo."""
    suyo = re.match(r"https?://[^/]+/personal/[^/]+(?=/)", url or "")
    return suyo[0].lower() if suyo else ""


def _como_en_la_nube(nombre: str) -> str:
    """Una Mac separa los acentos de su letra; OneDrive los guarda juntos."""
    return unicodedata.normalize("NFC", nombre)


class Direcciones:
    """La de cada archivo del legajo. Se pregunta una vez por carpeta, y sólo si hace falta."""

    def __init__(self, alta: Mapping[str, Any], casa: Path) -> None:
        self._alta, self._casa = alta, casa
        # La de prueba nunca sale de esta compu: sus ligas abren la copia que está junto al papel.
        self.de_aqui = bool(alta.get("prueba"))
        self.motivo: str | None = None
        self._onedrive: tuple[onedrive.OneDrive, str] | None = None
        self._carpetas: dict[str, dict[str, str]] = {}
        # El OneDrive en que está.
        self.de_quien = ""

    def sigue(self, url: str | None) -> bool:
        """Una que ya se sabía. Si a quien comparte la carpeta le cambiaron el correo, las de antes ya no abren nada."""
        return not self.de_quien or _de_quien_es(url) in ("", self.de_quien)

    def _preguntar(self, carpeta: str) -> dict[str, str]:
        if self.motivo:
            return {}
        try:
            self._onedrive = self._onedrive or onedrive.abrir_carpeta(self._alta, self._casa.parent)
            suyo, equipo = self._onedrive
            suyas = suyo.ligas(equipo, _como_en_la_nube(f"{self._casa.name}/{carpeta}"))
            self.de_quien = next(filter(None, map(_de_quien_es, suyas.values())), self.de_quien)
            return {_como_en_la_nube(nombre): url for nombre, url in suyas.items()}
        except onedrive.SinLigas as falla:
            self.motivo = str(falla)
        except onedrive.SinRed:
            self.motivo = "sin_red"
        except onedrive.TodaviaNo:
            pass
        return {}

    def saber_de_quien(self, carpeta: str) -> None:
        """Sin recordar lo que tiene: ahí se va a dejar más."""
        self._preguntar(carpeta)

    def web(self, relativa: str) -> str | None:
        carpeta, _, nombre = relativa.rpartition("/")
        if carpeta not in self._carpetas:
            self._carpetas[carpeta] = self._preguntar(carpeta)
        return self._carpetas[carpeta].get(_como_en_la_nube(nombre))

    def desde(self, papel: str, fuente: str) -> str | None:
        """Con la que se abre esa fuente desde el papel de esa carpeta."""
        return quote(os.path.relpath(fuente, papel)) if self.de_aqui else self.web(fuente)


def con_ligas(papel: Path, urls: dict[str, str], lugar_en: LugarEn | None = None) -> bytes:
    """
    El papel, con cada cifra hacia su documento y cada cruce hacia su papel. `urls` es de cada uno, con qué se abre;
    `lugar_en`, en qué parte de un documento está lo que se tomó de él.
    """

    def en_su_lugar(documento: str, pista: str, cifra: float | None = None) -> str | None:
        url = urls.get(documento or pista)
        parte = (
            lugar_en(documento, pista[len(documento) :].strip(", "), cifra) if url and documento and lugar_en else ""
        )
        return f"{url}#{parte}" if parte else url

    contenido = papel.read_bytes()
    if papel.suffix.lower() == ".docx":
        from cimientos.formato import citas_en_word

        return citas_en_word.hacia_afuera(contenido, en_su_lugar)
    citados = documentos(BytesIO(contenido))

    def url_de(lugar: str, pista: str, cifra: float | None) -> str | None:
        if lugar == OTRO_PAPEL:
            return en_su_lugar("", pista)
        documento, _ = citados.get(lugar, ("", ""))
        # Si alguien reacomodó esa hoja, ese renglón ya es de otro: sin liga, antes que a una fuente que no es.
        return (
            en_su_lugar(documento, pista, cifra) if documento and pista.startswith(documento[:LARGO_DE_PISTA]) else None
        )

    return hacia_afuera(contenido, url_de)


def sin_ligas(copia: Path, urls: dict[str, str]) -> bytes:
    """Lo que alguien corrigió en el legajo, otra vez como papel: cada cifra, hacia el renglón de su documento."""
    contenido = copia.read_bytes()
    if copia.suffix.lower() == ".docx":
        from cimientos.formato import citas_en_word

        abren = {unquote(url).partition("#")[0]: bool(CRUCE.fullmatch(de)) for de, url in urls.items()}
        return citas_en_word.hacia_adentro(contenido, lambda url: abren.get(unquote(url)))
    lugares = {unquote(url): (OTRO_PAPEL, cita) for cita, url in urls.items()}
    citados = documentos(BytesIO(contenido))
    lugares |= {unquote(urls[citado]): (lugar, citado) for lugar, (citado, _) in citados.items() if citado in urls}

    def lugar_de(url: str) -> tuple[str, str] | None:
        # Un documento se abre en la parte de la que salió la cifra.
        return lugares.get(unquote(url)) or lugares.get(unquote(url).partition("#")[0])

    return hacia_adentro(contenido, lugar_de)
