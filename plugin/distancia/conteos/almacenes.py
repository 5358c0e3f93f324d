"""Cómo se llama un almacén: el cliente, su sistema y el despacho no lo escriben igual."""

import re

from expediente.nombres import palabras

NOMBRA_UN_ALMACEN = re.compile(r"(almacen|alm|bodega|sucursal|suc|tienda|cedis)\b")


def cual_es(almacen: str) -> list[str]:
    """“León”, “Bodega de León” y “1 LEÓN”, con el número que le pone su sistema, pueden ser el mismo; y “Almacén Tienda”, la tienda."""
    todas = palabras(almacen)
    todas = todas[1:] if len(todas) > 1 and todas[0].isdigit() else todas
    return [una for una in todas if una not in ("de", "del") and not NOMBRA_UN_ALMACEN.fullmatch(una)] or todas[-1:]


def es_ese(dicho: str, cual: list[str]) -> bool:
    return bool(cual) and cual_es(dicho) == cual
