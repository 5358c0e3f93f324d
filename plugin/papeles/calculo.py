"""Lo que dan las fórmulas de un libro, sin abrir Excel: las cuentas que usa un papel y nada más.

Sirve para decirle sus totales a quien lo escribe y para que el archivo ya los traiga: quien lo vea sin
una hoja de cálculo, en un celular o en otro programa, también ve las cifras.
"""

import operator
import re
from collections.abc import Callable
from pathlib import Path
from typing import Any

from openpyxl import Workbook

PIEZAS = re.compile(
    r"""\s*(?:"(?P<texto>[^"]*)"
    |(?:(?:'(?P<entre>[^']+)'|(?P<hoja>\w+))!)?\$?(?P<de>[A-Z]{1,3}\$?\d+)(?::\$?(?P<a>[A-Z]{1,3}\$?\d+))?(?![\w(.])
    |(?P<numero>\d+(?:\.\d+)?)
    |(?P<funcion>[A-Z]+)(?=\()
    |(?P<signo><>|<=|>=|[-+*/^(),<>=]))""",
    re.X,
)
COMPARAN: dict[str, Callable[[Any, Any], bool]] = {
    "=": operator.eq,
    "<>": operator.ne,
    "<": operator.lt,
    ">": operator.gt,
    "<=": operator.le,
    ">=": operator.ge,
}
CUENTAS = {"+": operator.add, "-": operator.sub, "*": operator.mul, "/": operator.truediv}
PRIMERO = ({"+", "-"}, {"*", "/"})


class NoSeSabe(Exception):
    """Usa algo que aquí no se calcula: lo hará Excel al abrir."""


def _numeros(valores: list[Any]) -> list[float]:
    """Como suma Excel: en un grupo de celdas, lo que no es cifra no cuenta."""
    planos = [v for uno in valores for v in (uno if isinstance(uno, list) else [uno])]
    return [v for v in planos if isinstance(v, (int, float))]


FUNCIONES: dict[str, Callable[[list[Any]], Any]] = {
    "SUM": lambda v: sum(_numeros(v)),
    "MIN": lambda v: min(_numeros(v), default=0),
    "MAX": lambda v: max(_numeros(v), default=0),
    "COUNT": lambda v: len(_numeros(v)),
    "AVERAGE": lambda v: sum(_numeros(v)) / len(_numeros(v)),
    "ABS": lambda v: abs(v[0]),
    # Excel redondea el medio hacia afuera; Python, al par.
    "ROUND": lambda v: (1 if v[0] >= 0 else -1) * int(abs(v[0]) * 10 ** v[1] + 0.5 + 1e-9) / 10 ** v[1],
    "IF": lambda v: v[1] if v[0] else v[2],
}


class Calculo:
    def __init__(self, libro: Workbook) -> None:
        self._libro = libro
        self._dichas: dict[tuple[str, str], Any] = {}

    def celda(self, hoja: str, donde: str) -> Any:
        """Su valor, calculado si es fórmula. Falla con NoSeSabe si no se puede."""
        cual = (hoja, donde)
        if cual not in self._dichas:
            celda = self._libro[hoja][donde]
            # Mientras se calcula no vale nada: una fórmula que se usa a sí misma no da vueltas.
            self._dichas[cual] = NoSeSabe
            self._dichas[cual] = (
                self._formula(hoja, celda.value[1:]) if celda.data_type == "f" else celda.value
            )
        if self._dichas[cual] is NoSeSabe:
            raise NoSeSabe
        return self._dichas[cual]

    def _formula(self, hoja: str, texto: str) -> Any:
        try:
            return _Lectura(self, hoja, texto).todo()
        except (NoSeSabe, ArithmeticError, LookupError, TypeError, ValueError):
            return NoSeSabe


class _Lectura:
    def __init__(self, calculo: Calculo, hoja: str, texto: str) -> None:
        self._calculo, self._hoja = calculo, hoja
        self._piezas: list[re.Match[str]] = []
        lugar = 0
        while texto[lugar:].strip():
            pieza = PIEZAS.match(texto, lugar)
            if pieza is None:
                raise NoSeSabe
            self._piezas.append(pieza)
            lugar = pieza.end()

    def _signo(self, *cuales: str) -> str | None:
        if self._piezas and self._piezas[0]["signo"] in cuales:
            return self._piezas.pop(0)["signo"]
        return None

    def todo(self) -> Any:
        valor = self._comparacion()
        if self._piezas:
            raise NoSeSabe
        return valor or 0 if not isinstance(valor, str) else valor

    def _comparacion(self) -> Any:
        valor = self._cuenta()
        signo = self._signo(*COMPARAN)
        return COMPARAN[signo](valor or 0, self._cuenta() or 0) if signo else valor

    def _cuenta(self, nivel: int = 0) -> Any:
        if nivel == len(PRIMERO):
            return self._uno()
        valor = self._cuenta(nivel + 1)
        while signo := self._signo(*PRIMERO[nivel]):
            valor = CUENTAS[signo](valor or 0, self._cuenta(nivel + 1) or 0)
        return valor

    def _uno(self) -> Any:
        if self._signo("-"):
            return -(self._uno() or 0)
        if self._signo("("):
            valor = self._comparacion()
            if not self._signo(")"):
                raise NoSeSabe
            return valor
        pieza = self._piezas.pop(0)
        if pieza["numero"]:
            return float(pieza["numero"])
        if pieza["texto"] is not None:
            return pieza["texto"]
        if pieza["funcion"]:
            self._signo("(")
            dados = [self._comparacion()]
            while self._signo(","):
                dados.append(self._comparacion())
            if not self._signo(")"):
                raise NoSeSabe
            return FUNCIONES[pieza["funcion"]](dados)
        if pieza["de"]:
            return self._lugar(pieza)
        raise NoSeSabe

    def _lugar(self, pieza: re.Match[str]) -> Any:
        hoja = pieza["entre"] or pieza["hoja"] or self._hoja
        de, a = pieza["de"].replace("$", ""), (pieza["a"] or "").replace("$", "")
        if not a:
            return self._calculo.celda(hoja, de)
        celdas = self._calculo._libro[hoja][f"{de}:{a}"]
        return [self._calculo.celda(hoja, celda.coordinate) for fila in celdas for celda in fila]


def guardar(libro: Workbook, ruta: Path) -> Calculo:
    """Guarda el libro con lo que dan sus fórmulas, además de las fórmulas."""
    from io import BytesIO
    from zipfile import ZIP_DEFLATED, ZipFile

    calculo = Calculo(libro)
    sin_valores = BytesIO()
    libro.save(sin_valores)
    with ZipFile(sin_valores) as antes, ZipFile(ruta, "w", ZIP_DEFLATED) as despues:
        for parte in antes.namelist():
            dato = antes.read(parte)
            if hallada := re.fullmatch(r"xl/worksheets/sheet(\d+)\.xml", parte):
                hoja = libro.worksheets[int(hallada[1]) - 1].title
                dato = _con_valores(dato.decode(), hoja, calculo).encode()
            despues.writestr(parte, dato)
    return calculo


def _con_valores(xml: str, hoja: str, calculo: Calculo) -> str:
    def poner(celda: re.Match[str]) -> str:
        try:
            valor = calculo.celda(hoja, celda["donde"])
        except NoSeSabe:
            return celda[0]
        return f"{celda['antes']}<v>{float(valor)!r}</v>" if _es_cifra(valor) else celda[0]

    con_formula = r'(?P<antes><c r="(?P<donde>[A-Z]+\d+)"[^>]*><f>[^<]*</f>)(?:<v ?/>|<v></v>)'
    return re.sub(con_formula, poner, xml)


def _es_cifra(valor: Any) -> bool:
    return isinstance(valor, (int, float)) and not isinstance(valor, bool)
