"""Un importe que llegó como texto («$1,242,000.00») es un número: si no, se queda sin fuente, sin total y sin restarse.

    como_numeros(["Cuenta", "En libros"], [{"celdas": ["1102", "1242000"]}, {"celdas": ["1103", 500]}])
    # la cuenta se queda como texto; lo de “En libros” son 1242000 y 500
"""

import re
from typing import Any

from expediente.nombres import plano

# «$1,242,000.00», «(1,200.50)», «$ (1,200.50)», «-3,500», «3,500.00-», «$500 MXN»: así no se escribe una clave.
_SE_VE = re.compile(
    r"\(?-?\s*(?:\$\s*[-(]?\s*\d[\d,]*|\d{1,3}(?:,\d{3})+)(?:\.\d+)?\s*[-)]?(?:\s*(?:MXN|M\.\s?N\.|pesos))?",
    re.IGNORECASE,
)
_SOLO = re.compile(r"\(?-?(?:0|[1-9]\d*)(?:\.\d+)?\)?")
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


def _numero(dicho: str) -> float | int:
    limpio = re.sub(r"[^\d.]|\.(?!\d)", "", dicho)
    cuanto = float(limpio) if "." in limpio else int(limpio)
    return -cuanto if re.match(r"\s*\$?\s*[-(]|.*-$", dicho) else cuanto


def _escrito(dicho: str) -> str:
    """Con el menos del teclado, aunque traiga el de una fórmula."""
    return dicho.strip().replace("−", "-")


def es_clave(titulo: Any) -> bool:
    """De un año o de un folio: aunque sea un número, no es una cifra."""
    return bool(re.match(_CUANDO, plano(titulo)) or _CUAL.match(plano(titulo)))


def como_numero(dicho: Any, es_importe: bool = False) -> Any:
    """El de una celda suelta; `es_importe`, donde ya había una cifra."""
    suyo = _escrito(dicho) if isinstance(dicho, str) else ""
    return _numero(suyo) if _SE_VE.fullmatch(suyo) or (es_importe and _SOLO.fullmatch(suyo)) else dicho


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


def como_numeros(titulos: list[Any], renglones: list[Renglon]) -> list[Renglon]:
    claves = _de_claves(titulos, renglones)
    importes = (_tomadas(titulos, _formulas(renglones), _EN_UNA_FORMULA) | _con_numeros(renglones)) - claves

    def leida(n: int, celda: Any) -> Any:
        dicho = _valor(celda)
        if not isinstance(dicho, str):
            return celda
        suyo = _escrito(dicho)
        # Un folio no lleva centavos.
        se_ve = _SE_VE.fullmatch(suyo) and (n not in claves or "$" in suyo or "." in suyo)
        if not (se_ve or (n in importes and _SOLO.fullmatch(suyo))):
            return celda
        return {**celda, "valor": _numero(suyo)} if isinstance(celda, dict) else _numero(suyo)

    return [{**r, "celdas": [leida(n, celda) for n, celda in enumerate(r["celdas"])]} for r in renglones]
