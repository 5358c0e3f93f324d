"""Cómo se llama un almacén: el cliente, su sistema y el despacho no lo escriben igual."""

import re
from collections.abc import Sequence

from expediente.nombres import palabras, plano

NOMBRA_UN_ALMACEN = re.compile(r"(\d+\W+)?(almacen|alm|bodega|sucursal|suc|tienda|cedis)\b")


def cual_es(almacen: str) -> list[str]:
    """
    “León”, “Bodega de León”, y “1 LEÓN” o “ALMACEN 01 - León”, con el número que le pone su sistema, pueden ser el mismo; y “Almacén
    Tienda”, la tienda.
    """
    todas = palabras(almacen)
    n = 1 + bool(todas and NOMBRA_UN_ALMACEN.fullmatch(todas[0]))
    todas = todas[n:] if len(todas) > n and todas[n - 1].isdigit() else todas
    return [una for una in todas if una not in ("de", "del") and not NOMBRA_UN_ALMACEN.fullmatch(una)] or todas[-1:]


def es_ese(dicho: str, cual: list[str]) -> bool:
    """También “León (01)”."""
    suyas = cual_es(dicho)
    return bool(cual) and cual in (suyas, [una for una in suyas if not una.isdigit()])


def letrero(dichos: Sequence[object]) -> str:
    """El que dice un renglón: “Almacén: Matriz”, y en sus celdas “Almacén | Matriz” o “Almacén: | 1 | Matriz”."""
    que, dos_puntos, suyo = str(dichos[0]).partition(":")
    if suyo.strip():
        return suyo.strip() if NOMBRA_UN_ALMACEN.match(plano(que)) else ""
    suyos = [*map(str, dichos[1:])]
    con_su_numero = len(suyos) > 1 and suyos[0].isdigit() and re.match(r"\D", suyos[1])
    hasta = 2 if con_su_numero else 1
    va_solo = dos_puntos or len(suyos) == hasta
    return " ".join(suyos[:hasta]) if va_solo and NOMBRA_UN_ALMACEN.fullmatch(plano(que)) else ""
