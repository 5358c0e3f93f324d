"""Las ligas de un libro: quien las pica ve antes a dónde van. «Abrir la balanza» puede llevarse una cifra en su dirección."""

import re
from collections.abc import Iterator
from pathlib import Path
from typing import Any
from urllib.parse import unquote
from zipfile import ZipFile

from cimientos.formato.abrir import abrir_libro
from cimientos.formato.salida.de_office import ligas_afuera
from cimientos.formato.salida.faltas import Falta
from cimientos.formato.salida.formulas import a_donde_llevan

_A_INTERNET = re.compile(r"\s*https?:", re.IGNORECASE)
_SOLA = re.compile(r'=\s*HYPERLINK\(\s*"([^"]*)"\s*(?:,\s*"([^"]*)"\s*)?\)\s*', re.IGNORECASE)
_COMO = "que su celda diga la dirección completa, o deja sólo el texto"


def _pareja(direccion: str) -> str:
    return re.sub(r"^\s*https?://(?:www\.)?|[/\s]+$", "", unquote(direccion), flags=re.IGNORECASE).casefold()


def _la_dice(texto: Any, direccion: str) -> bool:
    return _pareja(direccion) == _pareja(str(texto or ""))


def _oculta(valor: Any, liga: str | None) -> str:
    """A dónde lleva sin decirlo; vacío si lo dice."""
    formula = valor if isinstance(valor, str) and valor.startswith("=") else ""
    if liga and _A_INTERNET.match(liga) and (formula or not _la_dice(valor, liga)):
        return liga
    sola = _SOLA.fullmatch(formula)
    if sola and _la_dice(sola[1] if sola[2] is None else sola[2], sola[1]):
        return ""
    return next((una for una in a_donde_llevan(formula) if una and _A_INTERNET.match(una)), "")


def sin_su_direccion(libro: Path) -> Iterator[Falta]:
    with ZipFile(libro) as partes:
        afuera = [(parte, una) for parte, una in ligas_afuera(partes) if _A_INTERNET.match(una)]
        formulas = any(b"HYPERLINK" in partes.read(una).upper() for una in partes.namelist() if "/worksheets/" in una)
    # A una figura no se le lee a dónde va.
    yield from (
        Falta(f"la liga de una figura a “{una}”", "quítasela") for parte, una in afuera if "/worksheets/" not in parte
    )
    if not afuera and not formulas:
        return
    for hoja in abrir_libro(libro).worksheets:
        for celda in (una for renglon in hoja.iter_rows() for una in renglon):
            liga: Any = celda.hyperlink
            if suya := _oculta(celda.value, liga and liga.target):
                yield Falta(f"la liga de {hoja.title}!{celda.coordinate} a “{suya[:200]}”", _COMO)
