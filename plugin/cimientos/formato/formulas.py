"""Si Excel entiende una fórmula, y cómo se guarda en el archivo.

En el archivo las funciones van en inglés y separadas con comas, sea cual sea el idioma de quien lo abre. Lo que
no se entendería sale como `#NAME?` o hace que Excel repare el libro: se dice aquí, con lo que hay que cambiar.
"""

import re
from collections.abc import Collection, Iterator
from typing import Any, NamedTuple, NoReturn

from openpyxl.cell.cell import Cell
from openpyxl.utils import FORMULAE

from expediente import Falla
from expediente.nombres import plano

_HOJA = r"(?:'(?:[^']|'')+'|[^\W\d][\w.]*)!"
_CELDA = r"\$?[A-Za-z]{1,3}\$?\d+"
# El nombre de una hoja también lleva comillas: en `'de 3"'!A1` no empieza ningún texto.
# Y en `T['#Folio]`, la columna «#Folio» de una tabla, tampoco empieza ninguna hoja.
_DE_TABLA = r"(?:'.|[^'\[\]])*"
_TEXTO_U_HOJA = rf"""("(?:[^"]|"")*"|'(?:[^']|'')*'|\[{_DE_TABLA}(?:\[{_DE_TABLA}\]{_DE_TABLA})*\])"""
FICHAS = re.compile(
    rf"""\s*(?:
    (?P<texto>"(?:[^"]|"")*")
    |(?P<lugar>(?:{_HOJA})?(?:{_CELDA}(?::{_CELDA})?|\$?[A-Za-z]{{1,3}}:\$?[A-Za-z]{{1,3}}|\$?\d+:\$?\d+))(?![\w(.])
    |(?P<numero>\d+\.?\d*(?:[eE][+-]?\d+)?|\.\d+)
    |(?P<error>\#(?:N/A|DIV/0!|VALUE!|REF!|NAME\?|NUM!|NULL!))
    |(?P<arreglo>\{{[^{{}}]*\}})
    |(?P<nombre>(?:{_HOJA})?[^\W\d][\w.]*)
    |(?P<signo><=|>=|<>|[-+*/^&=<>(),;%])
    )""",
    re.VERBOSE,
)
_OPERACIONES = {"=", "<>", "<", ">", "<=", ">=", "&", "+", "-", "*", "/", "^"}
# La lista de la biblioteca trae unas pegadas: «STDEV STDEVA».
DE_SIEMPRE = {una for dichas in FORMULAE for una in dichas.split()}
PREGUNTAN = {"RTD", "CALL", "INFO", "INDIRECT", *(una for una in DE_SIEMPRE if una.startswith("CUBE"))}
"""
De ésas, las que le preguntan a otro programa o a una base de datos, o van a donde digan unas celdas: hay programas que con INDIRECT traen
un libro de internet.
"""
_SALE = re.compile(rf"[\[|]|\b(WEBSERVICE|HYPERLINK|IMAGE|FILTERXML|{'|'.join(PREGUNTAN)})\s*\(", re.IGNORECASE)

# Una lista de valores, como {1,2}: ahí no van celdas.
_VALOR = r'\s*(?:[-+]?[\d.]+(?:E[-+]?\d+)?|"(?:[^"]|"")*"|TRUE|FALSE)\s*'
VALORES = re.compile(rf"\{{{_VALOR}(?:[,;]{_VALOR})*\}}", re.IGNORECASE)

# Las que salieron después: en el archivo llevan delante `_xlfn.`.
_NUEVAS = {
    "IFS",
    "SWITCH",
    "IFNA",
    "XOR",
    "MAXIFS",
    "MINIFS",
    "CONCAT",
    "TEXTJOIN",
    "XLOOKUP",
    "XMATCH",
    "DAYS",
    "ISOWEEKNUM",
    "NUMBERVALUE",
    "ISFORMULA",
    "FORMULATEXT",
    "AGGREGATE",
    "CEILING.MATH",
    "FLOOR.MATH",
    "STDEV.S",
    "STDEV.P",
    "VAR.S",
    "VAR.P",
    "MODE.SNGL",
    "RANK.EQ",
    "RANK.AVG",
    "PDURATION",
    "RRI",
    "PERCENTILE.INC",
    "PERCENTILE.EXC",
    "QUARTILE.INC",
    "QUARTILE.EXC",
    "PERCENTRANK.INC",
    "PERCENTRANK.EXC",
    "NORM.DIST",
    "NORM.INV",
    "NORM.S.DIST",
    "NORM.S.INV",
    "BINOM.DIST",
    "POISSON.DIST",
    "CONFIDENCE.NORM",
}
_DE_VARIAS_CELDAS = {"FILTER", "UNIQUE", "SORT", "SORTBY", "SEQUENCE", "RANDARRAY", "LET", "LAMBDA"}
_FUNCIONES = DE_SIEMPRE | _NUEVAS
# Cuántos datos pide cada una: con otros, Excel repara el libro y la quita.
_DATOS = {
    **dict.fromkeys(("ABS", "INT", "NOT", "YEAR", "MONTH", "DAY", "LEN", "TRIM", "VALUE", "ISBLANK"), (1, 1)),
    **dict.fromkeys(("ROUND", "ROUNDUP", "ROUNDDOWN", "MOD", "IFERROR", "COUNTIF", "EOMONTH", "TEXT"), (2, 2)),
    **dict.fromkeys(("IF", "SUMIF", "AVERAGEIF", "MATCH"), (2, 3)),
    **dict.fromkeys(("SUM", "AVERAGE", "MAX", "MIN", "COUNT", "COUNTA", "AND", "OR", "SUMPRODUCT"), (1, 255)),
    "VLOOKUP": (3, 4),
    "INDEX": (2, 4),
    "DATE": (3, 3),
    "SUMIFS": (3, 255),
    "COUNTIFS": (2, 254),
}
EN_INGLES = {
    dicha: ingles
    for dicha, _, ingles in (
        par.partition(":")
        for par in """
    suma:SUM si:IF y:AND o:OR no:NOT promedio:AVERAGE contar:COUNT contara:COUNTA contar.si:COUNTIF
    contar.si.conjunto:COUNTIFS contar.blanco:COUNTBLANK sumar.si:SUMIF sumar.si.conjunto:SUMIFS si.error:IFERROR
    si.nd:IFNA si.conjunto:IFS redondear:ROUND redondear.mas:ROUNDUP redondear.menos:ROUNDDOWN truncar:TRUNC
    entero:INT residuo:MOD buscarv:VLOOKUP buscarh:HLOOKUP buscarx:XLOOKUP buscar:LOOKUP indice:INDEX
    coincidir:MATCH sumaproducto:SUMPRODUCT subtotales:SUBTOTAL producto:PRODUCT potencia:POWER raiz:SQRT
    promedio.si:AVERAGEIF mediana:MEDIAN max.si.conjunto:MAXIFS min.si.conjunto:MINIFS fecha:DATE ano:YEAR
    mes:MONTH dia:DAY dias:DAYS hoy:TODAY fin.mes:EOMONTH fecha.mes:EDATE sifecha:DATEDIF texto:TEXT valor:VALUE
    concatenar:CONCATENATE izquierda:LEFT derecha:RIGHT extrae:MID largo:LEN espacios:TRIM esblanco:ISBLANK
    esnumero:ISNUMBER eserror:ISERROR elegir:CHOOSE fila:ROW columna:COLUMN pago:PMT tasa:RATE vna:NPV tir:IRR
    k.esimo.mayor:LARGE k.esimo.menor:SMALL desref:OFFSET verdadero:TRUE falso:FALSE
    """.split()
    )
}


class Ficha(NamedTuple):
    tipo: str
    dicho: str


def fichas(formula: str) -> list[Ficha]:
    """Sin su `=`. Un `ValueError` dice dónde deja de entenderse."""
    dichas, desde, formula = [], 0, formula.rstrip()
    while desde < len(formula):
        hallada = FICHAS.match(formula, desde)
        if not hallada:
            raise ValueError(formula[desde:].strip())
        dichas.append(Ficha(hallada.lastgroup or "", hallada[hallada.lastgroup or 0]))
        desde = hallada.end()
    return [*dichas, Ficha("fin", "")]


class _Revision:
    def __init__(self, escrita: str, hojas: Collection[str], nombres: Collection[str]) -> None:
        self._escrita, self._hojas, self._nombres = escrita, hojas, nombres
        try:
            self._fichas = fichas(escrita[1:])
        except ValueError as error:
            self._no(f"Excel no entiende “{error}”")

    def _no(self, que: str) -> NoReturn:
        raise Falla(f"{que}. La fórmula es {self._escrita}")

    def _sigue(self, *dichos: str) -> bool:
        return self._fichas[0].tipo == "signo" and self._fichas[0].dicho in dichos

    def _tomar(self) -> Ficha:
        return self._fichas.pop(0)

    def todo(self) -> None:
        self._expresion()
        tipo, dicho = self._fichas[0]
        if dicho == ")" and tipo == "signo":
            self._no("Le sobra un paréntesis")
        if dicho == "," and tipo == "signo":
            self._no("Le sobra una coma: los números van sin comas y con punto decimal, como 1500.5")
        if tipo != "fin":
            self._no(f"Le falta una operación antes de “{dicho}”")

    def _expresion(self) -> None:
        self._operando()
        while self._sigue(*_OPERACIONES):
            self._tomar()
            self._operando()
        if self._sigue(";"):
            self._no("Los datos de una función se separan con coma, no con punto y coma")

    def _operando(self) -> None:
        while self._sigue("+", "-"):
            self._tomar()
        tipo, dicho = self._tomar()
        if tipo == "lugar":
            self._hoja_de(dicho)
        elif tipo == "nombre":
            self._nombre(dicho)
        elif tipo == "signo" and dicho == "(":
            self._expresion()
            while self._sigue(",") and self._fichas[1].tipo == "lugar":
                self._tomar()
                self._expresion()
            self._cerrar()
        elif tipo == "arreglo" and not VALORES.fullmatch(dicho):
            self._no(f"Excel no entiende {dicho}: en un libro ya hecho se dice la celda, como B14 o Bancos!B14")
        elif tipo in ("signo", "fin"):
            self._no("Le falta algo al final" if tipo == "fin" else f"Le falta algo antes de “{dicho}”")
        while self._sigue("%"):
            self._tomar()

    def _cerrar(self) -> None:
        if not self._sigue(")"):
            siguiente = self._fichas[0]
            falta = "Le falta cerrar un paréntesis"
            self._no(falta if siguiente.tipo == "fin" else f"{falta} o una operación antes de “{siguiente.dicho}”")
        self._tomar()

    def _hoja_de(self, lugar: str) -> None:
        hoja = lugar.rpartition("!")[0].strip("'").replace("''", "'")
        # Con dos puntos es de la primera a la última de varias hojas.
        for una in hoja.split(":") if hoja else ():
            if una.casefold() not in {h.casefold() for h in self._hojas}:
                self._no(f"No hay una hoja “{una}” en este libro")

    def _nombre(self, dicho: str) -> None:
        nombre = dicho.upper()
        if not self._sigue("("):
            if nombre not in ("TRUE", "FALSE") and nombre not in {n.upper() for n in self._nombres}:
                ingles = EN_INGLES.get(plano(dicho))
                self._no(
                    f"Escribe {ingles} en lugar de {dicho}"
                    if ingles
                    else f"Excel no sabe qué es {dicho}; un texto va entre comillas"
                )
            return
        self._tomar()
        datos = 0
        while not self._sigue(")"):
            datos += 1
            # Uno vacío se vale: IF(B5>0,,1).
            if not self._sigue(","):
                self._expresion()
            if self._sigue(","):
                self._tomar()
                datos += self._sigue(")")
            elif not self._sigue(")"):
                self._cerrar()
        self._cerrar()
        self._funcion(nombre, dicho, datos)

    def _funcion(self, nombre: str, dicho: str, datos: int) -> None:
        nombre = nombre.removeprefix("_XLFN.")
        if nombre in _DE_VARIAS_CELDAS:
            self._no(f"{nombre} llena varias celdas a la vez, y en un papel cada celda lleva su cuenta")
        if nombre not in _FUNCIONES:
            ingles = EN_INGLES.get(plano(dicho))
            self._no(f"Escribe {ingles} en lugar de {dicho}" if ingles else f"Excel no tiene una función {dicho}")
        menos, mas = _DATOS.get(nombre, (0, 255))
        if not menos <= datos <= mas:
            pide = str(menos) if menos == mas else f"{menos} o más" if mas > 9 else f"de {menos} a {mas}"
            self._no(f"{nombre} lleva {pide} datos, y aquí tiene {datos}")


# Lo que está entre llaves se cambia por su lugar al escribir un papel.
DE_SU_TABLA = re.compile(r"\{(fila|primera|ultima)\s*([-+]\s*\d+)?\}")
_POR_PONER = re.compile(rf"{DE_SU_TABLA.pattern}|\{{[^{{}}!]+![A-Z]{{1,2}}(?::[^{{}}]*)?\}}")
_LUGAR_FIJO = re.compile(rf"(?<![\w!.$])({_HOJA})?\$?([A-Za-z]{{1,3}})\$?(\d+)(?::{_CELDA})?(?![\w(.:])")


_FILA = r"\$?[A-Za-z]{1,3}\$?(?:\{[^{}]+\}|\d+)"
DE_OTRA_HOJA = re.compile(rf"({_HOJA}){_FILA}(?::{_FILA})?")


def sin_textos(formula: str, con_su_lugar: bool = False) -> str:
    """`con_su_lugar`: en cada uno queda dicho dónde empieza."""

    def uno(dicho: re.Match[str]) -> str:
        if not dicho[0].startswith('"'):
            return dicho[0]
        return f'"{dicho.start()}"' if con_su_lugar else '""'

    return re.sub(_TEXTO_U_HOJA, uno, formula)


def sin_sus_hojas(formula: str, hojas: Collection[str]) -> str:
    """Una hoja se puede llamar «Bancos | MXN»: ahí no se le pide nada a otro programa."""
    for hoja in hojas:
        if "|" in hoja:
            formula = formula.replace(f"""'{hoja.replace("'", "''")}'!""", "")
    return formula


def formula_de(celda: Cell) -> str:
    """Como está escrita. La de una matriz o una tabla de datos llega en un objeto, cada vez otro."""
    dicha: Any = celda.value
    return dicha if isinstance(dicha, str) else getattr(dicha, "text", None) or f"=TABLA({dicha.r1},{dicha.r2})"


def nombre_de_hoja(escrita: str) -> str:
    """De `'Mi hoja'!`, Mi hoja."""
    return escrita.removesuffix("!").strip("'").replace("''", "'")


def exigir_texto(valor: object) -> None:
    """Una fórmula dada como valor se quedaría escrita en su celda, sin calcularse."""
    if not isinstance(valor, str) or not re.match(r"=\s*[^\s=]", valor):
        return
    sin_llaves = _POR_PONER.sub("1", valor)
    try:
        tipos = {una.tipo for una in fichas(sin_llaves[1:])}
        es_cuenta = sin_llaves != valor or "lugar" in tipos or tipos <= {"numero", "signo", "fin"}
    except ValueError:
        return
    if es_cuenta:
        raise Falla(f"“{valor}” es una fórmula: va en “formula”, no como valor.")


def lugares_fijos(escrita: str) -> Iterator[tuple[str, str, int, int]]:
    """Las celdas que una fórmula nombra con su número: su hoja, si la dice, su columna, y del primer renglón al último."""
    for hallado in _LUGAR_FIJO.finditer(re.sub(r"\{[^{}]*\}", "{}", sin_textos(escrita))):
        yield nombre_de_hoja(hallado[1] or ""), hallado[2].upper(), int(hallado[3]), int(
            re.findall(r"\d+", hallado[0])[-1]
        )


def revisada(escrita: object, hojas: Collection[str], nombres: Collection[str] = ()) -> str:
    """
    Como se guarda. `nombres` son los que el libro les puso a sus celdas. Sólo cuentas dentro del libro: con lo que sale a
    otro archivo o a internet, Excel avisa al abrir.
    """
    if not isinstance(escrita, str) or not escrita.strip(" ="):
        raise Falla("Falta decir la fórmula, como =B14-C14.")
    # Muchas veces llega sin su signo.
    escrita = f"={escrita.strip().removeprefix('=')}"
    if _SALE.search(sin_sus_hojas(sin_textos(escrita), hojas)):
        if re.search(r"\bINDIRECT\s*\(", sin_textos(escrita), re.IGNORECASE):
            raise Falla(f"En lugar de INDIRECT nombra la celda, como =Bancos!B14: {escrita}")
        raise Falla(f"Esta fórmula sale del libro y en un papel no va: {escrita}")
    _Revision(escrita, hojas, nombres).todo()
    partes = re.split(_TEXTO_U_HOJA, escrita)
    partes[::2] = [re.sub(r"(?<![\w.])([A-Za-z][\w.]*)(?=\()", _con_su_marca, parte) for parte in partes[::2]]
    return "".join(partes)


def _con_su_marca(funcion: re.Match[str]) -> str:
    return f"_xlfn.{funcion[0].upper()}" if funcion[0].upper() in _NUEVAS else funcion[0]
