"""Un importe que llegó como texto («$1,242,000.00») es un número: si no, se queda sin fuente, sin total y sin restarse.

    como_numeros(["Cuenta", "En libros"], [{"celdas": ["1102", "1242000"]}, {"celdas": ["1103", 500]}])
    # la cuenta se queda como texto; lo de “En libros” son 1242000 y 500
"""

import re
from typing import Any

from openpyxl.utils import get_column_letter

from expediente.nombres import plano

# «$1,242,000.00», «(1,200.50)», «-3,500», «3,500.00-»: así no se escribe una clave.
_SE_VE = re.compile(r"\(?-?\s*(?:\$\s*-?\s*[\d,]+|\d{1,3}(?:,\d{3})+)(?:\.\d+)?\s*[-)]?")
_SOLO = re.compile(r"\(?-?(?:0|[1-9]\d*)(?:\.\d+)?\)?")
_CLAVES = re.compile(
    r"(?:sub)?cuentas?\b(?! por )|folios?\b|claves?\b|codigos?\b|polizas?\b|facturas?\b|cheques?\b|series?\b|contratos?\b|pedimentos?\b"
    r"|referencias?\b|ref\b|rfc\b|uuid\b|nss\b|curp\b|clabe\b|telefonos?\b|ejercicio\b|ano\b|mes\b(?! anterior| actual)|num(?:ero)?\b|no\.?(?: de\b|$)"
)
_BUSCA = re.compile(r"\b(?:SUMIFS?|COUNTIFS?|AVERAGEIFS?|[XVH]?LOOKUP|X?MATCH)\((?:[^()]|\([^()]*\))*\)", re.IGNORECASE)
Renglon = dict[str, Any]


def _valor(celda: Any) -> Any:
    return celda.get("valor") if isinstance(celda, dict) else celda


def _numero(dicho: str) -> float | int:
    limpio = re.sub(r"[^\d.]", "", dicho)
    cuanto = float(limpio) if "." in limpio else int(limpio)
    return -cuanto if re.match(r"\(|\s*\$?\s*-|.*-$", dicho) else cuanto


def _escrito(dicho: str) -> str:
    """Con el menos del teclado, aunque traiga el de una fórmula."""
    return dicho.strip().replace("−", "-")


def es_clave(titulo: Any) -> bool:
    """Un año o un folio: aunque sea un número, no es una cifra."""
    return bool(_CLAVES.match(plano(str(titulo or ""))))


def como_numero(dicho: Any, es_importe: bool = False) -> Any:
    """El de una celda suelta; `es_importe`, donde ya había una cifra."""
    suyo = _escrito(dicho) if isinstance(dicho, str) else ""
    return _numero(suyo) if _SE_VE.fullmatch(suyo) or (es_importe and _SOLO.fullmatch(suyo)) else dicho


def _tomadas(titulos: list[Any], formulas: str) -> set[int]:
    """Las columnas que toma una fórmula de su hoja."""
    return {n for n in range(len(titulos)) if re.search(rf"(?<![A-Z!]){get_column_letter(n + 1)}(?=\{{|\d)", formulas)}


def _con_numeros(renglones: list[Renglon]) -> set[int]:
    return {
        n
        for r in renglones
        for n, celda in enumerate(r["celdas"])
        if isinstance(_valor(celda), int | float) and not isinstance(_valor(celda), bool)
    }


def como_numeros(titulos: list[Any], renglones: list[Renglon]) -> list[Renglon]:
    claves = {n for n, titulo in enumerate(titulos) if es_clave(titulo)}
    celdas = (celda for r in renglones for celda in r["celdas"] if isinstance(celda, dict))
    formulas = " ".join(str(celda["formula"]) for celda in celdas if celda.get("formula"))
    # Por una clave se busca, como en SUMIF(…, A5, …): es un importe sólo si se suma.
    tomadas = _tomadas(titulos, formulas) - (claves - _tomadas(titulos, _BUSCA.sub("", formulas)))
    importes = tomadas | (_con_numeros(renglones) - claves)

    def leida(n: int, celda: Any) -> Any:
        dicho = _valor(celda)
        if not isinstance(dicho, str):
            return celda
        suyo = _escrito(dicho)
        # Un folio no lleva centavos.
        se_ve = _SE_VE.fullmatch(suyo) and (n not in claves or n in tomadas or "$" in suyo or "." in suyo)
        if not (se_ve or (n in importes and _SOLO.fullmatch(suyo))):
            return celda
        return {**celda, "valor": _numero(suyo)} if isinstance(celda, dict) else _numero(suyo)

    return [{**r, "celdas": [leida(n, celda) for n, celda in enumerate(r["celdas"])]} for r in renglones]
