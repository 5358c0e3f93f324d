"""Lo que el SAT dice de las facturas que citan los papeles, si ya se bajó lo suyo."""

from collections.abc import Iterable
from pathlib import Path
from typing import Any

from papeles.hechura.fuentes import la_copia


def _folio(ruta: Path) -> str:
    from fuentes.sat.comprobantes import del_xml
    from fuentes.sat.lectura import FACTURA

    try:
        suya = del_xml(ruta.read_bytes()) if ruta.stat().st_size <= FACTURA else None
    except OSError:
        suya = None
    return suya.uuid if suya else ""


def en_el_sat(trabajo: Path, ejercicio: str, facturas: Iterable[str]) -> dict[str, dict[str, Any]]:
    """De cada factura que está allá: de quién es y si sigue vigente. Hay que ver todas las del año."""
    from fuentes.sat.comparar import lo_bajado

    folios: dict[str, list[str]] = {}
    for una in facturas:
        if folio := _folio(la_copia(trabajo, ejercicio, una)):
            folios.setdefault(folio, []).append(una)
    dichas: dict[str, dict[str, Any]] = {}
    for lado, comprobante in lo_bajado(trabajo, ejercicio) if folios else ():
        for una in folios.pop(comprobante.uuid, ()):
            de = "tercero" if lado == "recibidos" else "empresa"
            dichas[una] = {"de": de, "vigente": comprobante.vigente}
        if not folios:
            break
    return dichas
