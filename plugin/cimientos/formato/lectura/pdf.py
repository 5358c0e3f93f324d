"""Lo que dice un PDF, página por página, con cada columna en su lugar a lo ancho.

Una llamada va pegada a su cifra, y sólo se distingue por lo que miden sus letras: “850²” no es 8502.
"""

import re
import shutil
import subprocess
from collections.abc import Iterator
from html import unescape
from itertools import pairwise, zip_longest
from pathlib import Path
from typing import NamedTuple

from cimientos.formato.lectura.word import ES_LLAMADA, en_alto
from expediente import Falla

_SEGUNDOS = 60
_PALABRA = re.compile(r'<word xMin="([\d.-]+)" yMin="([\d.-]+)" xMax="([\d.-]+)" yMax="([\d.-]+)">(.*?)</word>')


class _Palabra(NamedTuple):
    desde: float
    arriba: float
    hasta: float
    abajo: float
    dicho: str

    def va_pegada_a(self, otra: "_Palabra") -> bool:
        return abs(self.desde - otra.hasta) < 0.2 * (otra.abajo - otra.arriba) and otra.arriba < self.abajo

    def llama_de(self, otra: "_Palabra") -> bool:
        """Es la llamada de esa cifra: más chica y más arriba."""
        alto = otra.abajo - otra.arriba
        es_de_cifra = ES_LLAMADA.fullmatch(self.dicho) and re.search(r"\d\)?$", otra.dicho)
        return bool(es_de_cifra) and self.abajo - self.arriba < 0.9 * alto and self.abajo < otra.abajo - 0.1 * alto


class _Junta(NamedTuple):
    """Lo que en la página se lee de corrido, como “8502”."""

    lugar: tuple[int, float]
    dicho: str
    alza: float = 0
    """Cuánto sube su llamada."""


def _correr(ruta: Path, como: str, acaba: str) -> list[str]:
    programa = shutil.which("pdftotext")
    if programa is None:
        raise Falla("A esta compu le falta Poppler, con el que se leen los PDF: elige el Excel o el Word.")
    orden = [programa, "-q", como, "-enc", "UTF-8", "--", str(ruta), "-"]
    try:
        dicho = subprocess.run(orden, capture_output=True, timeout=_SEGUNDOS, check=True, stdin=subprocess.DEVNULL)
    except (subprocess.SubprocessError, OSError) as error:
        raise Falla(f"“{ruta.name}” no se pudo abrir: está dañado o tiene contraseña.") from error
    return dicho.stdout.decode("utf-8", "replace").split(acaba)


def de_corrido(ruta: Path) -> Iterator[str]:
    """Cada página como se escribió, sin sus columnas: también lo que en ella no se ve."""
    return (" ".join(pagina.split()) for pagina in _correr(ruta, "-raw", "\f"))


def _con_llamadas(pagina: str, medida: str) -> str:
    """`medida`: la misma página, palabra por palabra y con lo que ocupa cada una."""
    palabras = [
        _Palabra(float(desde), float(arriba), float(hasta), float(abajo), unescape(dicho))
        for desde, arriba, hasta, abajo, dicho in _PALABRA.findall(medida)
    ]
    pegadas = [(una, otra) for una, otra in pairwise(palabras) if otra.va_pegada_a(una)]
    for junta in dict.fromkeys(una.dicho + otra.dicho for una, otra in pegadas if otra.llama_de(una)):
        es_esa = re.compile(rf"(?<![\w.,]){re.escape(junta)}(?![\w%]|[.,]\d)")
        # En la misma página puede haber un 8502 que sí lo es: cada uno se conoce por su turno, de arriba abajo.
        suyas = [_Junta((round(una.abajo), una.desde), junta) for una in palabras if es_esa.search(una.dicho)]
        for una, otra in pegadas:
            if una.dicho + otra.dicho == junta:
                llama = otra.llama_de(una)
                dicho, alza = (una.dicho + en_alto(otra.dicho), una.abajo - otra.abajo) if llama else (junta, 0)
                suyas.append(_Junta((round(una.abajo), una.desde), dicho, alza))
        # Las que suben más ya se leen en el renglón de arriba, y no pegadas.
        suyas = sorted(suyas, key=lambda una: una.alza)[: len(es_esa.findall(pagina))]
        turnos = iter([una.dicho for una in sorted(suyas)])
        pagina = es_esa.sub(lambda una, turnos=turnos: next(turnos, una[0]), pagina)
    return pagina


def paginas_de(ruta: Path) -> list[str]:
    """Sus renglones, con sus columnas separadas por espacios."""
    vistas, medidas = _correr(ruta, "-layout", "\f"), _correr(ruta, "-bbox", "</page>")
    return [_con_llamadas(*una) for una in zip_longest(vistas, medidas, fillvalue="")]
