"""De dónde sale cada cifra: su documento y el lugar van con ella, desde que se dice hasta la liga que lo abre.

    {"documento": "BBVA 01.Ene.2026.txt", "lugar": "saldo final"}    lo que dice quien la escribe
    Bancos!B7 → Fuentes!A4                                            en el papel: el renglón de su documento
    Bancos!B7 → https://…                                             en el legajo: su copia

Excel mueve cada liga con su celda: una cifra conserva su fuente aunque alguien agregue renglones.
"""

from collections.abc import Iterator
from contextlib import closing, suppress
from io import BytesIO
from itertools import count
from pathlib import Path
from typing import Any, NamedTuple

from openpyxl import Workbook
from openpyxl.cell.cell import Cell
from openpyxl.worksheet.hyperlink import Hyperlink
from openpyxl.worksheet.worksheet import Worksheet

from cimientos.formato.abrir import abrir_libro
from cimientos.formato.celdas import celdas_de
from cimientos.formato.comprimido import NO_SE_LEE
from cimientos.formato.ligas import LARGO_DE_PISTA, LIGAS
from expediente import Falla
from expediente.nombres import plano, sin_invisibles

HOJA = "Fuentes"
# El renglón de su primer documento.
PRIMERO = 4
TITULOS = ("Documento", "Lo que se tomó")
# A donde lleva en el papel lo que cruza con otro; en el legajo abre ese otro, en su renglón.
OTRO_PAPEL = f"{HOJA}!A1"


class Fuente(NamedTuple):
    # Vacío, no salió de un archivo: una plática, un conteo, otro papel.
    documento: str
    lugar: str

    def __str__(self) -> str:
        return ", ".join(filter(None, self))


def leida(dicha: Any) -> Fuente | None:
    """None si no dice ninguna."""
    if isinstance(dicha, Fuente):
        return dicha
    if isinstance(dicha, str):
        dicha = {"lugar": dicha}
    if not isinstance(dicha or {}, dict):
        raise Falla("Cada fuente lleva su documento y el lugar.")
    fuente = Fuente(
        *(" ".join(sin_invisibles(str((dicha or {}).get(campo) or "")).split()) for campo in Fuente._fields)
    )
    return fuente if any(fuente) else None


class Citas:
    """Los documentos de un libro, en el orden de su última hoja."""

    def __init__(self, hoja: Worksheet | None = None) -> None:
        """`hoja` es la de un libro que ya las tiene."""
        self.lugares: dict[str, dict[str, None]] = {}
        dichos = hoja.iter_rows(min_row=PRIMERO, max_col=1, values_only=True) if hoja else ()
        self._filas = {plano(uno): (str(uno), fila) for fila, (uno,) in enumerate(dichos, PRIMERO) if uno}
        # Una corrección pudo dejar alguno vacío.
        ocupadas = {fila for _, fila in self._filas.values()}
        self._libres = (fila for fila in count(PRIMERO) if fila not in ocupadas)

    def fila(self, documento: str) -> int:
        return self._filas[plano(documento)][1]

    def citar(self, celda: Cell, fuente: Fuente | None) -> str | None:
        """Esa celda lleva a su documento. Contesta cuál es."""
        if not fuente or not fuente.documento or celda.value is None:
            return None
        # El mismo, escrito con otras mayúsculas, es un solo renglón.
        if plano(fuente.documento) not in self._filas:
            self._filas[plano(fuente.documento)] = fuente.documento, next(self._libres)
        documento, fila = self._filas[plano(fuente.documento)]
        lugares = self.lugares.setdefault(documento, {})
        if fuente.lugar:
            lugares[fuente.lugar] = None
        celda.hyperlink = Hyperlink(
            ref=celda.coordinate, location=en_la_hoja(fila), tooltip=str(fuente)[:LARGO_DE_PISTA]
        )
        return documento


def en_la_hoja(fila: int) -> str:
    return f"{HOJA}!A{fila}"


def documentos(de: Path | BytesIO) -> dict[str, tuple[str, str]]:
    """De cada renglón de esa hoja, `Fuentes!A4`: su documento y lo que se tomó de él."""
    with suppress(*NO_SE_LEE), closing(abrir_libro(de, read_only=True, data_only=True)) as libro:
        hay = HOJA in libro.sheetnames
        filas = libro[HOJA].iter_rows(min_row=PRIMERO, max_col=2, values_only=True) if hay else ()
        dichas = enumerate((tuple(str(v or "").strip() for v in (*fila, "", "")) for fila in filas), PRIMERO)
        return {en_la_hoja(fila): (dicho[0], dicho[1]) for fila, dicho in dichas if dicho[0]}
    return {}


def _con_liga(libro: Workbook, titulo: str) -> Iterator[Cell]:
    return (celda for celda in celdas_de(libro[titulo]) if celda.hyperlink and celda.hyperlink.location)


def juntar_ligas(libro: Workbook) -> None:
    """Las cifras seguidas de un renglón que llevan a lo mismo son una sola liga."""
    # Una hoja que sólo es una gráfica no tiene celdas.
    for titulo in (hoja.title for hoja in libro.worksheets):
        primera: Cell | None = None
        ultima, ligas = 0, 0
        for celda in _con_liga(libro, titulo):
            suya = celda.hyperlink
            sigue = primera is not None and primera.row == celda.row and ultima + 1 == celda.column
            if sigue and (suya.location, suya.tooltip) == (primera.hyperlink.location, primera.hyperlink.tooltip):  # type: ignore[union-attr]
                primera.hyperlink.ref = f"{primera.coordinate}:{celda.coordinate}"  # type: ignore[union-attr]
                celda.hyperlink = None
            else:
                primera, ligas = celda, ligas + 1
                if ligas > LIGAS:
                    celda.hyperlink = primera = None
            ultima = celda.column
