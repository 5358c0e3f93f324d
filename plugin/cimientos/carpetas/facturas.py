"""De qué empresa son las facturas (CFDI) de una carpeta. Sólo lee, y nunca más de lo que se dice aquí."""

import html
import os
import re
import time
from collections import Counter
from collections.abc import Iterator
from pathlib import Path
from typing import Any

FACTURAS = 400
ARCHIVOS = 20_000
SEGUNDOS = 6.0
PRINCIPIO = 64 * 1024
MINIMO = 5
"""Con menos facturas no se sabe de quién es una carpeta."""
CASI_TODAS = 0.6

PERSONA = re.compile(r"<(?:\w+:)?(?:Emisor|Receptor)\b([^>]*)>")
RFC = re.compile(r"""\brfc\s*=\s*["']([^"']+)""", re.IGNORECASE)
NOMBRE = re.compile(r"""\bnombre\s*=\s*(["'])(.*?)\1""", re.IGNORECASE)
# El público en general y los extranjeros: no son de nadie.
GENERICOS = {"XAXX010101000", "XEXX010101000"}


def _xml(carpeta: Path) -> Iterator[Path]:
    hasta = time.monotonic() + SEGUNDOS
    vistos = 0
    for casa, _, nombres in os.walk(carpeta):
        for nombre in nombres:
            vistos += 1
            if vistos > ARCHIVOS or time.monotonic() > hasta:
                return
            if nombre.lower().endswith(".xml"):
                yield Path(casa, nombre)


def _personas(ruta: Path) -> dict[str, str]:
    """El nombre de quien la dio y de quien la recibió, por su RFC; nada si no es una factura."""
    try:
        datos = ruta.stat()
        # Una que sigue en la nube no se baja sólo para esto.
        if datos.st_size > 0 and getattr(datos, "st_blocks", 1) == 0:
            return {}
        with open(ruta, "rb") as archivo:
            texto = archivo.read(PRINCIPIO).decode("utf-8", "replace")
    except OSError:
        return {}
    personas = {}
    for atributos in PERSONA.findall(texto):
        rfc, nombre = RFC.search(atributos), NOMBRE.search(atributos)
        if rfc:
            personas[html.unescape(rfc[1]).strip().upper()] = html.unescape(nombre[2]).strip() if nombre else ""
    return personas


def de_quien(carpeta: Path) -> dict[str, Any]:
    """La empresa que sale en casi todas. Si otra sale igual de seguido, no se sabe cuál de las dos es."""
    veces: Counter[str] = Counter()
    nombres: dict[str, str] = {}
    total = 0
    for ruta in _xml(carpeta):
        personas = _personas(ruta)
        if not personas:
            continue
        total += 1
        veces.update(rfc for rfc in personas if rfc not in GENERICOS)
        nombres |= {rfc: nombre for rfc, nombre in personas.items() if nombre}
        if total == FACTURAS:
            break
    (rfc, de), (_, otra) = [*veces.most_common(2), ("", 0), ("", 0)][:2]
    sabe = total >= MINIMO and de >= CASI_TODAS * total and otra < CASI_TODAS * total
    return {"sabe": sabe, "total": total, "nombre": nombres.get(rfc, ""), "rfc": rfc or None, "de": de}
