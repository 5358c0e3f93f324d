"""A dónde puede llevar un INDIRECT: a otra parte de su libro o, si ahí se arma una dirección, a un archivo de internet.

    =SUM(INDIRECT("'"&B1&"'!B2:B9"))    con «Enero» en B1, a esa hoja
    =INDIRECT(B1)                       con «[https://x/a.xls]H!A1» en B1, afuera: hay programas que lo traen
"""

import re
from collections.abc import Iterable, Iterator
from contextlib import suppress
from typing import Any, Literal, NamedTuple

from openpyxl import Workbook
from openpyxl.formula import Tokenizer
from openpyxl.formula.tokenizer import Token, TokenizerError
from openpyxl.utils import range_boundaries

from cimientos.formato import ajustes
from cimientos.formato.celdas import celdas_de
from cimientos.formato.formulas import formula_de, nombre_de_hoja
from cimientos.formato.fuentes import HOJA as FUENTES
from expediente import Falla

# Sin esto, lo que se arma es una hoja o una celda del mismo libro. Excel lee «_x005B_» como «[».
_LEJOS = re.compile(r"[\[\]/\\|#]|_x[\da-f]{4}_", re.IGNORECASE)
# Una dirección siempre lleva una de éstas.
_DE_FUERA = re.compile(r"[\[|#]|_x[\da-f]{4}_", re.IGNORECASE)
# Lo que dan es un número.
_CUENTAN = set(
    """
    ROW ROWS COLUMN COLUMNS COUNT COUNTA COUNTIF COUNTIFS SUM SUMIF SUMIFS SUMPRODUCT SUBTOTAL MAX MIN MATCH XMATCH LEN FIND SEARCH VALUE
    INT ROUND MOD ABS YEAR MONTH DAY DATE TODAY EDATE EOMONTH WEEKDAY
    """.split()
)
# Lo que dan sale de lo que reciben.
_PASAN = set(
    """
    IF IFERROR IFNA IFS SWITCH CHOOSE INDEX VLOOKUP HLOOKUP XLOOKUP LOOKUP TEXT TRIM SUBSTITUTE CONCATENATE CONCAT TEXTJOIN LEFT RIGHT MID
    UPPER LOWER PROPER ADDRESS
    """.split()
)
# Toman lo que digan otras celdas, además de las que nombran.
_LEEN_MAS = {"INDIRECT", "OFFSET", "GETPIVOTDATA"}
_UNA = r"\$?[A-Z]{1,3}\$?\d{1,7}"
_LUGAR = re.compile(rf"{_UNA}(?::{_UNA})?|\$?[A-Z]{{1,3}}:\$?[A-Z]{{1,3}}|\$?\d{{1,7}}:\$?\d{{1,7}}")
_POCAS = 1000
# De más celdas no sale el nombre de una hoja, y verlas en cada fórmula tardaría.
_CABEN = 2000

Corre = tuple[int, int] | None
"""Cuántas columnas y renglones se recorre una fórmula, que en una lista se usa en todas sus celdas; None si no se sabe."""
_AHI = (0, 0)


def corre_en(celdas: str) -> Corre:
    """La de una lista que está en `B2:B100` se recorre 98 renglones."""
    with suppress(ValueError):
        izquierda, arriba, derecha, abajo = (uno or 0 for uno in range_boundaries(celdas.replace("$", "")))
        return derecha - izquierda, abajo - arriba
    return None


class _Pieza(NamedTuple):
    """Algo de lo que sale un texto."""

    que: Literal["dicho", "funcion", "otras"]
    """`otras`: unas celdas que no se sabe cuáles son."""
    dice: str = ""
    celda: Any = None


def nombres_de(libro: Workbook) -> Iterator[tuple[str, str]]:
    """Los que alguien les puso a unas celdas o a una cuenta. Cada versión de la biblioteca los guarda a su modo."""
    suyos: Any = libro.defined_names
    todos = suyos.definedName if hasattr(suyos, "definedName") else [*suyos.values()]
    for hoja in libro.worksheets:
        todos = [*todos, *getattr(hoja, "defined_names", {}).values()]
    return ((str(uno.name), str(uno.value or "")) for uno in todos)


def _fichas(formula: str) -> list[Token]:
    with suppress(TokenizerError, IndexError):
        return Tokenizer(f"={formula.lstrip('=')}").items
    return []


def _abre(ficha: Token) -> str:
    """Qué función; vacío si ninguna."""
    es_una = (ficha.type, ficha.subtype) == ("FUNC", "OPEN")
    return re.sub(r"^(?:_XLFN\.|_XLWS\.)+", "", ficha.value[:-1].upper()) if es_una else ""


def _cierra(ficha: Token) -> bool:
    return (ficha.type, ficha.subtype) == ("FUNC", "CLOSE")


def _sus_indirect(fichas: list[Token]) -> Iterator[tuple[Token, list[Token]]]:
    """Cada uno con lo que lleva adentro."""
    for n, ficha in enumerate(fichas):
        if _abre(ficha) == "INDIRECT":
            abiertas, lleva = 1, list[Token]()
            for una in fichas[n + 1 :]:
                abiertas += bool(_abre(una)) - _cierra(una)
                if not abiertas:
                    break
                lleva.append(una)
            yield ficha, lleva


class Rastro:
    """De qué sale lo que arma cada INDIRECT de un libro, aunque pase por otras fórmulas."""

    def __init__(self, libro: Workbook) -> None:
        self._hojas = {hoja.title.casefold(): hoja for hoja in libro.worksheets}
        self._nombres: dict[str, list[str]] = {}
        for nombre, dice in nombres_de(libro):
            self._nombres.setdefault(nombre.casefold(), []).append(dice)
        self._de_varias: dict[str, list[tuple[tuple[Any, ...], Any]]] = {}

    def _llenan(self, hoja: Any) -> list[tuple[tuple[Any, ...], Any]]:
        """Lo que escribe en varias celdas sin que ellas digan su fórmula, y en cuáles; None si lo que pone no se sabe de dónde sale."""
        if hoja.title not in self._de_varias:
            suyas: list[tuple[tuple[Any, ...], Any]] = []
            suyas += ((range_boundaries(str(una.location.ref)), None) for una in getattr(hoja, "_pivots", ()))
            antes = getattr(hoja, "formula_attributes", {})
            for celda in celdas_de(hoja) if hoja._cells else ():
                if celda.data_type != "f":
                    continue
                donde = getattr(celda.value, "ref", None) or antes.get(celda.coordinate, {}).get("ref")
                de_datos = hasattr(celda.value, "r1") or celda.value == "="
                if donde or de_datos:
                    # Una tabla de datos no siempre dice cuáles llena.
                    suyas.append((range_boundaries(donde or "A1:XFD1048576"), None if de_datos else celda))
            self._de_varias[hoja.title] = suyas
        return self._de_varias[hoja.title]

    def _celdas(self, lugar: str, hoja: str, corre: Corre) -> list[Any] | None:
        """Las que dicen algo, o pueden llegar a decirlo; None si no se sabe cuáles son."""
        de, _, cual = lugar.upper().rpartition("!")
        suya = self._hojas.get((nombre_de_hoja(de) if de else hoja).casefold())
        if suya is None or not _LUGAR.fullmatch(cual):
            return None
        izquierda, arriba, derecha, abajo = (uno or 0 for uno in range_boundaries(cual.replace("$", "")))
        if not derecha or re.search(r"(?<![$A-Z])[A-Z]", cual):
            izquierda, derecha = (izquierda, derecha + corre[0]) if corre and derecha else (1, 16_384)
        if not abajo or re.search(r"(?<![$\d])\d", cual):
            arriba, abajo = (arriba, abajo + corre[1]) if corre and abajo else (1, 1_048_576)
        hay, caben = suya._cells, (derecha - izquierda + 1) * (abajo - arriba + 1)
        lugares = (
            ((f, c) for f in range(arriba, abajo + 1) for c in range(izquierda, derecha + 1))
            if caben < _POCAS
            else ((f, c) for f, c in [*hay] if arriba <= f <= abajo and izquierda <= c <= derecha)
        )
        halladas = [hay[uno] for uno in lugares if uno in hay and hay[uno].value not in (None, "")]
        if len(halladas) > _CABEN:
            return None
        for (x1, y1, x2, y2), llena in self._llenan(suya):
            # La que da más renglones que la vez pasada también llena los que hoy están en blanco.
            crece = len(halladas) < caben and x1 <= derecha and y1 <= abajo
            if crece or (x1 <= derecha and izquierda <= x2 and y1 <= abajo and arriba <= y2):
                if llena is None:
                    return None
                halladas.append(llena)
        return halladas

    def _piezas(self, fichas: list[Token], hoja: str, corre: Corre) -> Iterator[_Pieza]:
        faltan, vistas, nombres = [(fichas, hoja, corre)], set[int](), set[str]()
        while faltan:
            fichas, hoja, corre = faltan.pop()
            abiertas = list[bool]()
            if not fichas:
                yield _Pieza("otras")  # Ni se entiende.
            for ficha in fichas:
                cuenta = bool(abiertas) and abiertas[-1]
                if funcion := _abre(ficha):
                    abiertas.append(cuenta or funcion in _CUENTAN)
                    if not abiertas[-1] and funcion not in _PASAN:
                        yield _Pieza("otras" if funcion in _LEEN_MAS else "funcion")
                elif _cierra(ficha):
                    abiertas.pop()
                elif ficha.type != "OPERAND" or cuenta:
                    continue
                elif ficha.subtype != "RANGE":
                    yield _Pieza("dicho", ficha.value)
                elif (nombre := ficha.value.rpartition("!")[2].casefold()) in self._nombres:
                    faltan += ((_fichas(dice), hoja, None) for dice in self._nombres[nombre] if nombre not in nombres)
                    nombres.add(nombre)
                elif (celdas := self._celdas(ficha.value, hoja, corre)) is None:
                    yield _Pieza("otras")
                else:
                    for celda in (una for una in celdas if id(una) not in vistas):
                        vistas.add(id(celda))
                        es_cuenta = celda.data_type == "f"
                        yield _Pieza("dicho", "" if es_cuenta else str(celda.value), celda)
                        if es_cuenta:
                            faltan.append((_fichas(formula_de(celda)), celda.parent.title, _AHI))

    def sin_los_de_adentro(self, formula: str, hoja: str, corre: Corre = _AHI) -> str:
        """Los INDIRECT que sólo pueden llevar a otra parte del libro, como si fueran una función de texto."""
        fichas = _fichas(formula) if "INDIRECT(" in formula.upper() else []
        for indirect, lleva in [*_sus_indirect(fichas)]:
            piezas = self._piezas(lleva, hoja, corre)
            if all(una.que == "dicho" and not _LEJOS.search(una.dice) for una in piezas):
                indirect.value = "TRIM("
        return "".join(ficha.value for ficha in fichas) or formula

    def de_sus_indirect(self, formula: str, hoja: str, corre: Corre) -> Iterator[_Pieza]:
        for _, lleva in _sus_indirect(_fichas(formula)):
            yield from self._piezas(lleva, hoja, corre)


def _con_indirect(libro: Workbook) -> Iterator[tuple[str, str, Corre]]:
    """Cada fórmula que lleva uno, esté donde esté, y su hoja."""
    todas: list[tuple[Any, str, Corre]] = [(dice, "", None) for _, dice in nombres_de(libro)]
    for hoja in libro.worksheets:
        todas += ((formula_de(c), hoja.title, _AHI) for c in celdas_de(hoja) if c.data_type == "f")
        for una in hoja.data_validations.dataValidation:
            todas += ((dicha, hoja.title, corre_en(str(una.sqref))) for dicha in (una.formula1, una.formula2))
        for rango in hoja.conditional_formatting:
            todas += ((dicha, hoja.title, corre_en(str(rango.sqref))) for una in rango.rules for dicha in una.formula)
    return ((str(dicha), hoja, corre) for dicha, hoja, corre in todas if "INDIRECT(" in str(dicha).upper())


def exigir_que_siga_adentro(libro: Workbook, puestas: Iterable[Any]) -> None:
    """Un INDIRECT del despacho va a donde digan unas celdas: con lo que les pone una sesión no sale del libro."""
    hojas = (hoja for hoja in libro.worksheets if hoja.title in (FUENTES, ajustes.HOJA))
    puestas = [*puestas, *(celda for hoja in hojas for celda in celdas_de(hoja))]
    lejos = {id(una) for una in puestas if una.data_type == "f" or _LEJOS.search(str(una.value))}
    if not lejos or not (formulas := [*_con_indirect(libro)]):
        return
    rastro, de_fuera = Rastro(libro), next((c for c in puestas if _DE_FUERA.search(str(c.value))), None)
    for pieza in (una for dicha in formulas for una in rastro.de_sus_indirect(*dicha)):
        mala = pieza.celda if id(pieza.celda) in lejos else de_fuera if pieza.que == "otras" else None
        if mala is not None:
            raise Falla(
                f"{mala.parent.title}!{mala.coordinate} dice de qué hoja se toma una cifra: ponle sólo su nombre, sin fórmula."
            )
