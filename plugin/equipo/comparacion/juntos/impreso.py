"""Un papel ya en PDF: sus páginas, dónde cayó en ellas cada marca y cómo se ven."""

import re
import shutil
import subprocess
import zlib
from collections.abc import Iterator
from hashlib import sha256
from pathlib import Path
from typing import NamedTuple
from unicodedata import normalize

from cimientos.formato.en_pdf import SinPrograma
from equipo.comparacion.juntos.lienzo import Lienzo, de_ppm, hallar, liso
from equipo.comparacion.juntos.marcar import color

PULGADA = 72
# Para hallar las marcas basta verlo de lejos; para poner dos a la misma altura, no.
_DE_LEJOS = 36
_DE_CERCA = 288
_SEGUNDOS = 30
_PAGINA = re.compile(rb"/Type\s*/Page\b(?!s).*?/MediaBox\s*\[([\d.\s-]+)\](?:\s*/UserUnit\s+([\d.]+))?", re.DOTALL)
_JUNTOS = re.compile(rb"/ObjStm\b.*?stream\r?\n(.*?)endstream", re.DOTALL)


class Pagina(NamedTuple):
    ancho: float
    alto: float
    # Una hoja muy larga no cabe en un PDF: va reducida tantas veces.
    veces: float


class Marca(NamedTuple):
    pagina: int
    alto: float


def _paginas(pdf: bytes) -> list[Pagina]:
    dicho = pdf
    for junto in _JUNTOS.finditer(pdf):
        dicho += zlib.decompressobj().decompress(junto[1])
    hechas = []
    for una in _PAGINA.finditer(dicho):
        x, y, x2, y2 = map(float, una[1].split())
        veces = float(una[2] or 1)
        hechas.append(Pagina((x2 - x) * veces, (y2 - y) * veces, veces))
    return hechas


class Impreso:
    def __init__(self, pdf: Path) -> None:
        self._pdf = pdf
        programa = shutil.which("pdftoppm")
        if programa is None:
            raise SinPrograma("Poppler")
        self._programa = programa
        self.paginas = _paginas(pdf.read_bytes())
        # De cada página, cómo se ve de lejos: con la misma, dos son iguales.
        self.huellas: list[bytes] = []

    def ver(self, pagina: int, ppp: float, desde: float = 0, alto: float | None = None) -> Lienzo:
        """Un pedazo de esa página, con tantos puntos por pulgada."""
        suya = self.paginas[pagina]
        alto = suya.alto - desde if alto is None else min(alto, suya.alto - desde)
        ancho, arriba, largo = (round(medida * ppp / PULGADA) for medida in (suya.ancho, desde, alto))
        if ancho < 1 or largo < 1:
            return liso(1, 1)
        cual, corte = str(pagina + 1), ["-x", "0", "-y", str(arriba), "-W", str(ancho), "-H", str(largo)]
        orden = [self._programa, "-q", "-f", cual, "-l", cual, "-r", f"{ppp * suya.veces:.4f}", *corte, str(self._pdf)]
        dicho = subprocess.run(orden, capture_output=True, timeout=_SEGUNDOS, check=True)
        return de_ppm(dicho.stdout)

    def _de_lejos(self) -> Iterator[Lienzo]:
        if any(una.veces != 1 or min(una.ancho, una.alto) < PULGADA for una in self.paginas):
            yield from (self.ver(pagina, _DE_LEJOS) for pagina in range(len(self.paginas)))
            return
        # De una vez: un documento puede traer cientos.
        raiz = self._pdf.with_suffix(".lejos")
        raiz.mkdir()
        orden = [self._programa, "-q", "-r", str(_DE_LEJOS), str(self._pdf), str(raiz / "p")]
        subprocess.run(orden, timeout=_SEGUNDOS, check=True)
        yield from (de_ppm(una.read_bytes()) for una in sorted(raiz.iterdir()))

    def marcas(self, cuantas: int) -> dict[int, Marca]:
        """Dónde empieza cada una."""
        halladas: dict[int, Marca] = {}
        for pagina, visto in enumerate(self._de_lejos()):
            self.huellas.append(sha256(visto.puntos).digest())
            for numero in range(cuantas):
                if numero not in halladas and (cuadro := hallar(visto, color(numero))):
                    halladas[numero] = Marca(pagina, cuadro.y * PULGADA / _DE_LEJOS)
        return halladas

    def altura(self, numero: int, marca: Marca) -> float:
        """La exacta de una marca ya hallada."""
        desde = max(marca.alto - 6, 0)
        cuadro = hallar(self.ver(marca.pagina, _DE_CERCA, desde, 24), color(numero))
        return desde + cuadro.y * PULGADA / _DE_CERCA if cuadro else marca.alto


def rotulo(aparte: Path, texto: str, ancho: int, alto: int) -> Lienzo:
    dicho = _en_pdf(texto, ancho // 9)
    dibujo = b"0.94 g 0 0 %d %d re f 0.2 g BT /F 15 Tf 14 %d Td (%s) Tj ET" % (ancho, alto, alto // 3, dicho)
    letra = b"<</Type/Font/Subtype/Type1/BaseFont/Helvetica-Bold/Encoding/WinAnsiEncoding>>"
    pagina = b"<</Type/Page/Parent 2 0 R/Resources<</Font<</F 4 0 R>>>>/MediaBox[0 0 %d %d]/Contents 5 0 R>>"
    partes = [
        b"<</Type/Catalog/Pages 2 0 R>>",
        b"<</Type/Pages/Kids[3 0 R]/Count 1>>",
        pagina % (ancho, alto),
        letra,
        b"<</Length %d>>stream\n%s\nendstream" % (len(dibujo), dibujo),
    ]
    pdf, lugares = b"%PDF-1.4\n", []
    for n, parte in enumerate(partes, 1):
        lugares.append(b"%010d 00000 n \n" % len(pdf))
        pdf += b"%d 0 obj%s\nendobj\n" % (n, parte)
    cuantas, tabla = len(partes) + 1, len(pdf)
    pdf += b"xref\n0 %d\n0000000000 65535 f \n%s" % (cuantas, b"".join(lugares))
    pdf += b"trailer<</Size %d/Root 1 0 R>>\nstartxref\n%d\n%%%%EOF" % (cuantas, tabla)
    lugar = aparte / "rotulo.pdf"
    lugar.write_bytes(pdf)
    return Impreso(lugar).ver(0, PULGADA)


def _en_pdf(texto: str, largo: int) -> bytes:
    texto = normalize("NFC", texto)  # Como lo escribe una Mac, cada acento saldría «?».
    corto = texto if len(texto) <= largo else f"{texto[: max(largo - 1, 1)]}…"
    return re.sub(rb"([()\\])", rb"\\\1", corto.encode("cp1252", "replace"))
