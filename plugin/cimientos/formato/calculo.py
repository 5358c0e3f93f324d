"""Calcula las fórmulas de un libro, para que abra con sus cifras aunque quien lo abra no calcule.

Sabe las operaciones y las funciones que usa un papel. Lo que no sabe lo dice con `NoSeSabe`: esa celda
la calcula Excel.
"""

import re
from collections.abc import Callable
from datetime import date, datetime, timedelta
from math import ceil, floor, prod
from typing import Any

from cimientos.formato.formulas import fichas
from expediente.dinero import redondear

FUERZA = {"=": 1, "<>": 1, "<": 1, ">": 1, "<=": 1, ">=": 1, "&": 2, "+": 3, "-": 3, "*": 4, "/": 4, "^": 6}
# Una hoja con algo en su último renglón: leerla toda llenaría la memoria.
MUCHOS = 200_000


class Rango(list[Any]):
    """Sus celdas, renglón por renglón."""

    ancho = 1


# Como la exportan los sistemas, y Excel la cuenta igual: “$1,250.00”, “(80.00)”, “16%”.
_CIFRA_EN_TEXTO = re.compile(
    r"\s*(?P<abre>\()?(?P<menos>[-+])?\s*\$?\s*(?P<cifra>(?:\d[\d,]*\.?\d*|\.\d+)(?:[eE][-+]?\d+)?)\s*(?P<por_ciento>%)?"
    r"(?P<cierra>\))?\s*"
)


class NoSeSabe(Exception):
    pass


class ErrorDeCelda(Exception):
    """`#DIV/0!` y los demás: es lo que Excel enseñaría."""

    donde: tuple[str, str] | None = None
    """La celda en que empezó: las que la toman también lo dan."""


def _cifra(texto: str) -> float | None:
    dicha = _CIFRA_EN_TEXTO.fullmatch(texto)
    if not dicha or bool(dicha["abre"]) != bool(dicha["cierra"]):
        return None
    cifra = float(dicha["cifra"].replace(",", "")) / (100 if dicha["por_ciento"] else 1)
    return -cifra if dicha["abre"] or dicha["menos"] == "-" else cifra


def _numero(valor: Any) -> float:
    if isinstance(valor, list):
        raise NoSeSabe
    if valor is None:
        return 0
    if isinstance(valor, bool | int | float):
        return valor
    if isinstance(valor, date):
        return _dias(valor)
    if (cifra := _cifra(str(valor))) is not None:
        return cifra
    # Una fecha escrita como texto también es un número para Excel.
    if re.search(r"\d\s*[/:-]\s*\d", str(valor)):
        raise NoSeSabe
    raise ErrorDeCelda("#VALUE!")


def _dia(valor: Any) -> date:
    return date(1899, 12, 30) + timedelta(days=int(_numero(valor)))


def _dias(fecha: date) -> float:
    """Para Excel una fecha es un número: los días desde el que empieza a contar."""
    hora = (fecha.hour * 60 + fecha.minute) / 1440 if isinstance(fecha, datetime) else 0
    return date(fecha.year, fecha.month, fecha.day).toordinal() - date(1899, 12, 30).toordinal() + hora


def _fecha(ano: Any, mes: Any, dia: Any) -> float:
    """Un mes 13 es el primero del año que sigue, y un día 0, el último del mes anterior."""
    meses = int(_numero(ano)) * 12 + int(_numero(mes)) - 1
    return _dias(date(meses // 12, meses % 12 + 1, 1)) + int(_numero(dia)) - 1


def _texto(valor: Any) -> str:
    """Como lo junta Excel a otro texto: un día es su número, y VERDADERO va en el idioma de aquí."""
    if isinstance(valor, list):
        raise NoSeSabe
    if isinstance(valor, bool):
        return "VERDADERO" if valor else "FALSO"
    valor = _dias(valor) if isinstance(valor, date) else valor
    return f"{valor:.15g}" if isinstance(valor, float) else str("" if valor is None else valor)


def _numeros(valores: list[Any]) -> list[float]:
    """En un rango, los textos y lo vacío no cuentan."""
    sueltos = []
    for valor in valores:
        if isinstance(valor, list):
            sueltos += [_numero(v) for v in valor if isinstance(v, int | float | date) and not isinstance(v, bool)]
        else:
            sueltos.append(_numero(valor))
    return sueltos


def _cumplir(criterio: Any) -> Callable[[Any], bool]:
    """Una cuenta escrita como texto cumple con su número, y “1102*” son todas las que empiezan así."""
    signo, contra = "", criterio or 0
    if isinstance(criterio, str):
        signo, contra = re.fullmatch(r"(<=|>=|<>|=|<|>|)(.*)", criterio, re.DOTALL).groups()  # type: ignore[union-attr]
        if not contra:
            return {"": lambda v: v in (None, ""), "=": lambda v: v is None, "<>": lambda v: v is not None}.get(
                signo, lambda _: False
            )
        cifra = _cifra(contra)
        contra = contra if cifra is None else cifra
    es_texto = isinstance(contra, str)
    if es_texto and re.fullmatch(r"\d{1,2}/\d{1,2}/\d{2,4}|(?:19|20)\d\d-\d\d-\d\d", contra):
        raise NoSeSabe  # “<=31/12/2026” es un día, según el idioma de quien lo abre.
    if signo not in ("", "=", "<>"):
        return lambda v: v is not None and isinstance(v, str) == es_texto and _comparar(signo, v, contra)
    si = signo != "<>"
    if es_texto:
        patron = re.compile(_patron(contra), re.DOTALL | re.IGNORECASE)
        return lambda v: (isinstance(v, str) and bool(patron.fullmatch(v))) == si

    def es_esa(valor: Any) -> bool:
        suya = _cifra(valor) if isinstance(valor, str) else valor
        return suya is not None and _comparar("=", suya, contra)

    return lambda v: es_esa(v) == si


def _patron(dicho: str) -> str:
    """* es lo que sea, ? es una letra, y ~ los deja como están."""
    partes = re.findall(r"~[*?~]|.", dicho, re.DOTALL)
    return "".join({"*": ".*", "?": "."}.get(una) or re.escape(una[-1]) for una in partes)


def _como_se_ve(numero: float) -> float:
    """Excel compara quince cifras: lo que se pierde al sumar centavos no es una diferencia."""
    return float(f"{numero:.15g}")


def _comparar(signo: str, a: Any, b: Any) -> bool:
    if isinstance(a, str) != isinstance(b, str):
        # Para Excel cualquier texto es mayor que cualquier número; lo vacío vale como el otro.
        a, b = ("" if a is None else a, b) if isinstance(b, str) else (a, "" if b is None else b)
        if isinstance(a, str) != isinstance(b, str):
            a, b = int(isinstance(a, str)), int(isinstance(b, str))
    if isinstance(a, str):
        a, b = a.casefold(), b.casefold()
    else:
        a, b = _como_se_ve(_numero(a)), _como_se_ve(_numero(b))
    return {"=": a == b, "<>": a != b, "<": a < b, ">": a > b, "<=": a <= b, ">=": a >= b}[signo]


def _rango(dicho: Any) -> Rango:
    return dicho if isinstance(dicho, Rango) else Rango([dicho])


def _sumar_si(rango: Any, criterio: Any, suma: Any = None) -> float:
    suma, cumple = rango if suma is None else suma, _cumplir(criterio)
    if len(_rango(suma)) < len(_rango(rango)):
        raise NoSeSabe  # Excel lo alarga.
    return sum(_numeros([[s for r, s in zip(_rango(rango), _rango(suma), strict=False) if cumple(r)]]))


def _cumplen(*rangos: Any) -> list[int]:
    """Los lugares que cumplen con cada criterio, de dos en dos: rango, criterio, rango, criterio…"""
    pares = [(rango, _cumplir(criterio)) for rango, criterio in zip(rangos[::2], rangos[1::2], strict=True)]
    if not all(isinstance(rango, list) and len(rango) == len(pares[0][0]) for rango, _ in pares):
        raise NoSeSabe
    return [n for n in range(len(pares[0][0])) if all(cumple(rango[n]) for rango, cumple in pares)]


def _buscar(que: Any, donde: Rango, toma: Rango, si_no: Any = None, *modos: Any) -> Any:
    if modos or len(donde) != len(toma):
        raise NoSeSabe
    lugar = next((n for n, uno in enumerate(donde) if uno is not None and _comparar("=", uno, que)), None)
    if lugar is None and si_no is None:
        raise ErrorDeCelda("#N/A")
    return si_no if lugar is None else toma[lugar]


def _lugar_de(que: Any, donde: Any, modo: Any = 1) -> int:
    """Sólo el que es igual: el más cercano depende de que la lista esté en orden."""
    if _numero(modo) or (isinstance(que, str) and re.search(r"[*?~]", que)):
        raise NoSeSabe
    hallado = next((n for n, uno in enumerate(_rango(donde), 1) if uno is not None and _comparar("=", uno, que)), None)
    if hallado is None:
        raise ErrorDeCelda("#N/A")
    return hallado


def _tomar_de(rango: Any, fila: Any, columna: Any = None) -> Any:
    suyo, n, m = _rango(rango), int(_numero(fila)), int(_numero(columna)) if columna is not None else 1
    if columna is None and suyo.ancho == len(suyo):
        n, m = 1, n  # De un solo renglón, el número es el de su columna.
    if n < 1 or m < 1:
        raise NoSeSabe
    if m > suyo.ancho or n * suyo.ancho > len(suyo):
        raise ErrorDeCelda("#REF!")
    valor = suyo[(n - 1) * suyo.ancho + m - 1]
    return 0 if valor is None else valor


def _buscar_en_tabla(que: Any, tabla: Any, columna: Any, cercano: Any = True) -> Any:
    primera = Rango(_rango(tabla)[:: _rango(tabla).ancho])
    return _tomar_de(tabla, _lugar_de(que, primera, cercano), columna)


def _sumar_productos(*rangos: Any) -> float:
    if len({len(_rango(uno)) for uno in rangos}) != 1:
        raise NoSeSabe
    juntos = zip(*map(_rango, rangos), strict=True)
    return sum(
        prod(v if isinstance(v, int | float) and not isinstance(v, bool) else 0 for v in suyos) for suyos in juntos
    )


def _potencia(base: float, exponente: float) -> float:
    if not base and exponente < 0:
        raise ErrorDeCelda("#DIV/0!")
    try:
        valor = float(base) ** exponente
    except OverflowError as error:
        raise ErrorDeCelda("#NUM!") from error
    if isinstance(valor, complex):
        # La de una pérdida que pasó a utilidad: sólo la raíz impar de un número negativo puede ser otro.
        raise NoSeSabe if round(1 / exponente) % 2 else ErrorDeCelda("#NUM!")
    return valor


def _residuo(valor: Any, entre: Any) -> float:
    if not _numero(entre):
        raise ErrorDeCelda("#DIV/0!")
    return _numero(valor) % _numero(entre)


def _fin_de_mes(desde: Any, meses: Any) -> float:
    suya = _dia(desde)
    return _fecha(suya.year, suya.month + int(_numero(meses)) + 1, 0)


def _en_meses(desde: Any, meses: Any) -> float:
    """El 31 de enero, en un mes, es el último de febrero."""
    suya = _dia(desde)
    return min(_fecha(suya.year, suya.month + int(_numero(meses)), suya.day), _fin_de_mes(desde, meses))


def _cuanto_paso(desde: Any, hasta: Any, en: Any) -> int:
    """En días o en meses y años completos."""
    de, a = _dia(desde), _dia(hasta)
    if de > a:
        raise ErrorDeCelda("#NUM!")
    meses = (a.year - de.year) * 12 + a.month - de.month - (a.day < de.day)
    return {"d": (a - de).days, "m": meses, "y": meses // 12}[_texto(en).lower()]


def _promedio(*valores: Any) -> float:
    numeros = _numeros(list(valores))
    if not numeros:
        raise ErrorDeCelda("#DIV/0!")
    return sum(numeros) / len(numeros)


FUNCIONES: dict[str, Callable[..., Any]] = {
    "SUM": lambda *v: sum(_numeros(list(v))),
    "AVERAGE": _promedio,
    "MAX": lambda *v: max(_numeros(list(v)), default=0),
    "MIN": lambda *v: min(_numeros(list(v)), default=0),
    "COUNT": lambda *v: len(_numeros(list(v))),
    "COUNTA": lambda *v: sum(1 for r in v for u in (r if isinstance(r, list) else [r]) if u is not None),
    "COUNTIF": lambda rango, criterio: sum(map(_cumplir(criterio), _rango(rango))),
    "SUMIF": _sumar_si,
    "SUMIFS": lambda suma, *v: sum(_numeros([[suma[n] for n in _cumplen(*v)]])),
    "COUNTIFS": lambda *v: len(_cumplen(*v)),
    "XLOOKUP": _buscar,
    "DATE": _fecha,
    "VALUE": _numero,
    "ABS": lambda v: abs(_numero(v)),
    "ROUND": lambda v, d=0: redondear(_numero(v), int(_numero(d))),
    "AND": lambda *v: all(map(_numero, v)),
    "OR": lambda *v: any(map(_numero, v)),
    "NOT": lambda v: not _numero(v),
    "VLOOKUP": _buscar_en_tabla,
    "MATCH": _lugar_de,
    "INDEX": _tomar_de,
    "SUMPRODUCT": _sumar_productos,
    "INT": lambda v: floor(_numero(v)),
    "MOD": _residuo,
    "ROUNDUP": lambda v, d: redondear(_numero(v), int(_numero(d)), ceil),
    "ROUNDDOWN": lambda v, d: redondear(_numero(v), int(_numero(d)), floor),
    "TRUNC": lambda v, d=0: redondear(_numero(v), int(_numero(d)), floor),
    "YEAR": lambda v: _dia(v).year,
    "MONTH": lambda v: _dia(v).month,
    "DAY": lambda v: _dia(v).day,
    "EOMONTH": _fin_de_mes,
    "EDATE": _en_meses,
    "DATEDIF": _cuanto_paso,
    "ISBLANK": lambda v: v is None,
    "LEFT": lambda v, n=1: _texto(v)[: int(_numero(n))],
    "LEN": lambda v: len(_texto(v)),
    "TRIM": lambda v: re.sub(" +", " ", _texto(v)).strip(" "),
}

# Toman una celda como un rango: la vacía no es un cero.
_JUNTAN = ("SUM", "AVERAGE", "MAX", "MIN", "COUNT")


class Calculo:
    """`valor("Hoja", "C5")` sobre las celdas de un libro: lo que no es fórmula vale lo que dice."""

    def __init__(self, celda: Callable[[str, str], Any], hasta: Callable[[str], int]) -> None:
        """
        `celda` da lo escrito: un valor o el texto de una fórmula con `=`, envuelto en `Formula`. `hasta`, el último renglón de una
        hoja: ahí acaban sus columnas.
        """
        self._celda, self.hasta = celda, hasta
        self._hechas: dict[tuple[str, str], Any] = {}
        self.rangos: dict[tuple[str, str], Rango] = {}
        """Los ya leídos: cada renglón de una sumaria busca en toda la balanza."""

    def valor(self, hoja: str, lugar: str) -> Any:
        llave = (hoja.casefold(), lugar)
        if llave in self._hechas:
            hecha = self._hechas[llave]
            if isinstance(hecha, Exception):
                raise hecha
            return hecha
        escrito = self._celda(hoja, lugar)
        if not isinstance(escrito, Formula):
            return escrito
        # Mientras se calcula: si regresa a sí misma, no tiene valor.
        self._hechas[llave] = ErrorDeCelda("#REF!, porque se toma a sí misma")
        try:
            hecha = _Lectura(self, hoja, escrito[1:]).todo()
            # La que sólo toma una celda vacía da cero, y ese cero cuenta en un promedio.
            self._hechas[llave] = 0 if hecha is None else hecha
        except (NoSeSabe, ErrorDeCelda) as error:
            self._hechas[llave] = error
            if isinstance(error, ErrorDeCelda):
                error.donde = error.donde or (hoja, lugar)
            raise
        except RecursionError:
            del self._hechas[llave]
            raise
        return self._hechas[llave]


class Formula(str):
    """Un texto que sí es fórmula."""


class _Lectura:
    def __init__(self, calculo: Calculo, hoja: str, formula: str) -> None:
        self._calculo, self._hoja = calculo, hoja
        try:
            self._fichas: list[tuple[str, str]] = [*fichas(formula)]
        except ValueError as error:
            raise NoSeSabe from error

    def todo(self) -> Any:
        valor = self._expresion(0, al_final=True)
        if not self._acabo() or isinstance(valor, list):
            raise NoSeSabe
        return valor

    def _acabo(self) -> bool:
        return self._fichas[0][0] == "fin"

    def _tomar(self, esperado: str | None = None) -> tuple[str, str]:
        ficha = self._fichas.pop(0)
        if esperado is not None and ficha[1] != esperado:
            raise NoSeSabe
        return ficha

    def _expresion(self, minima: int, al_final: bool = False) -> Any:
        izquierda = self._termino()
        while (signo := self._fichas[0][1]) in FUERZA and self._fichas[0][0] == "signo":
            fuerza = FUERZA[signo]
            if fuerza < minima:
                break
            self._tomar()
            antes, derecha = izquierda, self._expresion(fuerza + 1)
            izquierda = self._operar(signo, antes, derecha)
            # Si la última operación es restar dos cifras que se ven iguales, para Excel da cero.
            if al_final and signo in "+-" and self._acabo() and izquierda:
                x, y = _numero(antes), _numero(derecha)
                izquierda = 0 if _como_se_ve(x) == _como_se_ve(y if signo == "-" else -y) else izquierda
        return izquierda

    def _operar(self, signo: str, a: Any, b: Any) -> Any:
        if FUERZA[signo] == 1:
            return _comparar(signo, a, b)
        if signo == "&":
            return _texto(a) + _texto(b)
        x, y = _numero(a), _numero(b)
        if signo == "/" and y == 0:
            raise ErrorDeCelda("#DIV/0!")
        if signo == "^":
            return _potencia(x, y)
        return {"+": x + y, "-": x - y, "*": x * y, "/": x / y if y else 0}[signo]

    def _termino(self) -> Any:
        tipo, dicho = self._tomar()
        if dicho in ("-", "+") and tipo == "signo":
            # El signo de un número va antes que la potencia, como en Excel.
            valor = _numero(self._expresion(FUERZA["^"] + 1))
            valor = -valor if dicho == "-" else valor
        elif dicho == "(" and tipo == "signo":
            valor = self._expresion(0)
            self._tomar(")")
        elif tipo == "numero":
            valor = float(dicho) if re.search(r"[.eE]", dicho) else int(dicho)
        elif tipo == "texto":
            valor = dicho[1:-1].replace('""', '"')
        elif tipo == "lugar":
            valor = self._leer(dicho)
        elif tipo == "nombre":
            valor = self._llamar(dicho.upper())
        else:
            raise NoSeSabe
        while self._fichas[0] == ("signo", "%"):
            self._tomar()
            valor = _numero(valor) / 100
        return valor

    def _leer(self, lugar: str) -> Any:
        hoja, _, celdas = lugar.rpartition("!")
        hoja = hoja.strip("'").replace("''", "'") or self._hoja
        celdas = celdas.replace("$", "").upper()
        if ":" not in celdas:
            return self._calculo.valor(hoja, celdas)
        from openpyxl.utils import get_column_letter, range_boundaries

        c1, f1, c2, f2 = range_boundaries(celdas)
        if not c1 or not c2:
            raise NoSeSabe  # Un renglón completo.
        f1, f2 = f1 or 1, f2 or self._calculo.hasta(hoja)
        if f2 - f1 > MUCHOS:
            raise NoSeSabe
        rangos, cual = self._calculo.rangos, (hoja.casefold(), celdas)
        if cual not in rangos:
            lugares = (f"{get_column_letter(c)}{f}" for f in range(f1, f2 + 1) for c in range(c1, c2 + 1))
            rangos[cual] = Rango(self._calculo.valor(hoja, lugar) for lugar in lugares)
            rangos[cual].ancho = c2 - c1 + 1
        return rangos[cual]

    def _llamar(self, nombre: str) -> Any:
        # Las más nuevas se guardan con esa marca.
        nombre = nombre.removeprefix("_XLFN.")
        if nombre in ("TRUE", "FALSE") and self._fichas[0][1] != "(":
            return nombre == "TRUE"
        self._tomar("(")
        if nombre in ("IF", "IFERROR"):
            return self._segun(nombre)
        if nombre == "INDIRECT":
            return self._a_donde_diga()
        if nombre not in FUNCIONES:
            raise NoSeSabe  # También puede esperar un error, como ISNA.
        valores = []
        while self._fichas[0][1] != ")":
            es_celda = self._fichas[0][0] == "lugar" and self._fichas[1][1] in (",", ")")
            valor = self._expresion(0)
            valores.append(_rango(valor) if es_celda and nombre in _JUNTAN else valor)
            if self._fichas[0][1] != ")":
                self._tomar(",")
        self._tomar(")")
        try:
            return FUNCIONES[nombre](*valores)
        except (ArithmeticError, KeyError, TypeError, ValueError) as error:
            raise NoSeSabe from error

    def _a_donde_diga(self) -> Any:
        """El total que toma la hoja que diga una celda."""
        lugar = _texto(self._expresion(0))
        self._tomar(")")
        try:
            tipos = [una.tipo for una in fichas(lugar)]
        except ValueError as error:
            raise NoSeSabe from error
        if tipos != ["lugar", "fin"]:
            raise NoSeSabe  # Un nombre que el libro les puso a unas celdas.
        return self._leer(lugar)

    def _segun(self, nombre: str) -> Any:
        """Cada parte se calcula aparte: un error en la que no toca no cuenta."""
        partes: list[Any] = []
        while True:
            partes.append(self._parte())
            if self._tomar()[1] == ")":
                break
        if nombre == "IFERROR":
            elegida = partes[1] if isinstance(partes[0], ErrorDeCelda) else partes[0]
        elif isinstance(partes[0], Exception):
            elegida = partes[0]
        else:
            elegida = partes[1] if _numero(partes[0]) else partes[2] if len(partes) > 2 else False
        if isinstance(elegida, Exception):
            raise elegida
        return elegida

    def _parte(self) -> Any:
        """Lo que vale hasta la siguiente coma de este nivel, o su error."""
        hondo, largo = 0, 0
        for tipo, dicho in self._fichas:
            if tipo == "fin":
                raise NoSeSabe
            if hondo == 0 and tipo == "signo" and dicho in ",)":
                break
            hondo += {"(": 1, ")": -1}.get(dicho, 0) if tipo == "signo" else 0
            largo += 1
        suya, resto = self._fichas[:largo], self._fichas[largo:]
        self._fichas = [*suya, ("fin", "")]
        try:
            return self._expresion(0)
        except ErrorDeCelda as error:
            return error
        finally:
            self._fichas = resto
