"""Un importe que llegó como texto («$1,242,000.00») es un número: si no, se queda sin fuente, sin total y sin restarse.

    como_numeros(["Cuenta", "En libros"], [{"celdas": ["1102", "1242000"]}, {"celdas": ["1103", 500]}])
    # la cuenta se queda como texto; lo de “En libros” son 1242000 y 500
"""

import re
from typing import Any

from cimientos.formato.cifra import cifra, parece
from cimientos.formato.moneda import PESOS
from expediente.nombres import plano

# Con los miles separados o en pesos: así no se escribe una clave.
_SE_VE = re.compile(r"\$|\d[,'’´`]\d{3}(?!\d)")
# Sin nada de eso sólo es un importe donde va uno, y aun ahí “00123” es una clave.
_CON_CEROS = re.compile(r"\W*0\d")
_DE_IMPORTES = re.compile(
    r"(?:19|20)\d\d$|.*\b(?:importes?|montos?|saldos?|cargos?|abonos?|debe|haber|valor|(?:sub)?total(?:es)?|costos?|precios?"
    r"|diferencias?|pesos|iva|isr|efecto)\b"
)
_UNA = "(?:(?:sub)?cuenta|folio|clave|codigo|poliza|factura|cheque|serie|contrato|pedimento|referencia|telefono)"
_CUANDO = r"(?:ejercicio|ano|mes)\b(?! anterior| actual)"
_CLAVES = re.compile(
    rf"{_UNA}s?\b(?! por )|{_CUANDO}|(?:ref|rfc|uuid|nss|curp|clabe|num(?:ero)?)\b|no\.?(?: de\b|$)|#$"
)
# “Cheques” o “Facturas” pueden ser importes, y “No. de acciones”, cuántas son.
_CUAL = re.compile(rf"(?:(?:no|num|numero)\.? (?:de )?)?{_UNA}\b(?! por )|(?:no|num|numero)\.?$|#$")
_EN_UNA_FORMULA = r"(?<![A-Z!])@(?=\$?[{\d])"
_EN_UNA_CUENTA = (
    r"(?:[-+*/]|\b(?:SUM|ABS|ROUND|AVERAGE|MAX|MIN)\()\s*\$?@(?=\$?[{\d])|(?<![A-Z!])@\$?(?:\{[^{}]+\}|\d+)\s*[-+*/]"
)
Renglon = dict[str, Any]


def _valor(celda: Any) -> Any:
    return celda.get("valor") if isinstance(celda, dict) else celda


def _importe(dicho: Any, donde_va_uno: bool) -> int | float | None:
    """El que dice un texto; un guion se queda como está, y lo que va en dólares también."""
    suya = cifra(dicho) if isinstance(dicho, str) and re.search(r"\d", dicho) else None
    if not suya or not suya.es_importe():
        return None
    return suya.en_numero() if _SE_VE.search(dicho) or (donde_va_uno and not _CON_CEROS.match(dicho)) else None


def es_clave(titulo: Any) -> bool:
    """De un año o de un folio: aunque sea un número, no es una cifra."""
    return bool(re.match(_CUANDO, plano(titulo)) or _CUAL.match(plano(titulo)))


def como_numero(dicho: Any, es_importe: bool = False) -> Any:
    """El de una celda suelta; `es_importe`, donde ya había una cifra."""
    suyo = _importe(dicho, es_importe)
    return dicho if suyo is None else suyo


def _tomadas(titulos: list[Any], formulas: str, como: str) -> set[int]:
    """Las columnas que toma una fórmula de su hoja; `como`, con su letra en lugar de @."""
    from openpyxl.utils import (
        get_column_letter,
    )  # sólo aquí: la pide lo que el panel lee a cada rato, y tarda en cargarse

    return {n for n in range(len(titulos)) if re.search(como.replace("@", get_column_letter(n + 1)), formulas)}


def _formulas(renglones: list[Renglon]) -> str:
    return " ".join(
        str(c["formula"]) for r in renglones for c in r["celdas"] if isinstance(c, dict) and c.get("formula")
    )


def _de_claves(titulos: list[Any], renglones: list[Renglon]) -> set[int]:
    """Lo dice su título, y con ellas no se hace ninguna cuenta: por una clave sólo se busca o se compara."""
    return {n for n, titulo in enumerate(titulos) if _CLAVES.match(plano(titulo or ""))} - _tomadas(
        titulos, _formulas(renglones), _EN_UNA_CUENTA
    )


def claves_en_numero(titulos: list[Any], renglones: list[Renglon]) -> set[int]:
    """Años, folios o cuentas que no llegaron como texto: se leen sin comas, y su suma no es nada."""
    claves = _de_claves(titulos, renglones)

    def son(n: int, titulo: Any) -> bool:
        dichos = [v for r in renglones for v in r["celdas"][n : n + 1] if not isinstance(v, str | None)]
        if re.match(_CUANDO, plano(titulo)):
            return all(v in range(1, 13) or v in range(1900, 2100) for v in dichos)
        return n in claves and es_clave(titulo) and all(isinstance(v, int) for v in dichos)

    return {n for n, titulo in enumerate(titulos) if son(n, titulo)}


def _con_numeros(renglones: list[Renglon]) -> set[int]:
    return {
        n
        for r in renglones
        for n, celda in enumerate(r["celdas"])
        if isinstance(_valor(celda), int | float) and not isinstance(_valor(celda), bool)
    }


def _todos_en_texto(titulos: list[Any], renglones: list[Renglon]) -> set[int]:
    """Las columnas que por su título son de importes, y todos vienen entre comillas."""
    dichas = {n: [_valor(c) for r in renglones for c in r["celdas"][n : n + 1]] for n in range(len(titulos))}
    return {
        n
        for n, titulo in enumerate(titulos)
        if _DE_IMPORTES.match(plano(titulo or ""))
        and all(v in (None, "") or _importe(v, donde_va_uno=True) is not None for v in dichas[n])
    }


def como_numeros(titulos: list[Any], renglones: list[Renglon]) -> list[Renglon]:
    claves = _de_claves(titulos, renglones)
    tomadas = _tomadas(titulos, _formulas(renglones), _EN_UNA_FORMULA)
    importes = (tomadas | _con_numeros(renglones) | _todos_en_texto(titulos, renglones)) - claves

    def leida(n: int, celda: Any) -> Any:
        dicho = _valor(celda)
        # Un folio no lleva centavos.
        if not isinstance(dicho, str) or (n in claves and "$" not in dicho and "." not in dicho):
            return celda
        suyo = _importe(dicho, n in importes)
        if suyo is None:
            return celda
        return {**celda, "valor": suyo} if isinstance(celda, dict) else suyo

    return [{**r, "celdas": [leida(n, celda) for n, celda in enumerate(r["celdas"])]} for r in renglones]


def por_que_no_se_suma(dicho: Any, con_total: bool = True) -> str:
    """De lo que parece un importe, o lleva algo más, como “500.00 CR”: un total lo dejaría fuera sin decirlo. Vacío si no lo es."""
    suyo = cifra(dicho) if isinstance(dicho, str) else None
    if suyo and suyo.moneda not in ("", PESOS):
        return "que un total no suma: pon ahí su número, en la moneda de los demás" if con_total else ""
    no_es = bool(suyo.lado or suyo.llamada) if suyo else isinstance(dicho, str) and parece(dicho)
    return "que no es un número: escríbelo con cifras" if no_es else ""


def sin_entender(titulos: list[Any], renglones: list[Renglon], total: Any = None) -> dict[int, tuple[str, str]]:
    """
    De cada columna de importes, el primero que su total no sumaría, y por qué. `total`: verdadero, si se suman todas, o lo que va en
    cada una.
    """
    numeros, hallados = _con_numeros(renglones), dict[int, tuple[str, str]]()
    con_formula = {n for n, celda in enumerate(total) if isinstance(celda, dict)} if isinstance(total, list) else None
    sumadas = con_formula if con_formula is not None else numeros if total else set[int]()
    suyas = (numeros | sumadas) - _de_claves(titulos, renglones)
    for renglon in renglones:
        for n, celda in enumerate(renglon["celdas"]):
            if n in suyas and (por_que := por_que_no_se_suma(_valor(celda), n in sumadas)):
                hallados.setdefault(n, (_valor(celda), por_que))
    return hallados
