"""Las calculadoras toman los porcentajes del despacho: los de su hoja «Parámetros del despacho».

Cada renglón dice de qué es (`Global`, `Ejecución`, `Trivial` o `Umbral`), sobre qué, y desde y hasta cuánto.
"""

from io import BytesIO
from pathlib import Path
from typing import Any
from zipfile import ZIP_DEFLATED, ZipFile

from cimientos.formato.abrir import abrir_libro
from cimientos.formato.comprimido import NO_SE_LEE, Comprimido
from expediente import politicas
from expediente.dias import dia, larga
from expediente.nombres import plano

HOJA = "Parámetros del despacho"
CON_HORA = "docProps/core.xml"
SIN_HORA = (1980, 1, 1, 0, 0, 0)


def _los_del_despacho(trabajo: Path) -> dict[str, Any] | None:
    dichas = politicas.leer(trabajo)
    suyos = dichas.get("parametros")
    return dichas if isinstance(suyos, dict) and suyos else None


def _rangos(parametros: dict[str, Any]) -> dict[tuple[str, str], Any]:
    rangos = {
        (de, plano(sobre)): rango
        for de in ("global", "ejecucion")
        for sobre, rango in (parametros.get(de) or {}).items()
    }
    rangos["umbral", ""] = [parametros.get("umbral_baja"), None]
    return rangos


def _llenar(hoja: Any, reglas: dict[str, Any]) -> None:
    """Lo que el despacho deja vacío se queda vacío: lo llena el equipo en esa auditoría."""
    parametros = reglas["parametros"]
    rangos, sobre_que = _rangos(parametros), parametros.get("trivial_sobre")
    quien, cuando = reglas.get("parametros_quien"), dia(reglas.get("parametros_desde"))
    nota = f"Los puso {quien or 'el despacho'}{f' el {larga(cuando)}' if cuando else ''}"
    renglones = [*hoja.iter_rows(min_row=2, max_col=6)]
    del_trivial = [uno for uno in renglones if plano(uno[0].value or "") == "trivial"]
    if len(del_trivial) == 1 and sobre_que:
        del_trivial[0][1].value = sobre_que
    if del_trivial:
        rangos["trivial", plano(sobre_que or del_trivial[0][1].value or "")] = parametros.get("trivial")
    for de, sobre, desde, hasta, _, de_quien in renglones:
        que = plano(de.value or "")
        if que not in ("global", "ejecucion", "trivial", "umbral"):
            continue
        rango = rangos.get((que, plano(sobre.value or "")))
        orillas = rango if isinstance(rango, list) and len(rango) == 2 else [None, None]
        desde.value, hasta.value = (None if n is None else round(n / 100, 6) for n in orillas)
        de_quien.value = nota if any(n is not None for n in orillas) else None


def con_parametros(trabajo: Path, contenido: bytes) -> bytes:
    """El mismo libro si no es una calculadora o el despacho no ha puesto los suyos."""
    try:
        with Comprimido(BytesIO(contenido)) as libro:
            if HOJA.encode() not in libro.read("xl/workbook.xml"):
                return contenido
    except NO_SE_LEE:
        return contenido
    reglas = _los_del_despacho(trabajo)
    if reglas is None:
        return contenido
    libro = abrir_libro(BytesIO(contenido))
    if HOJA not in libro.sheetnames:
        return contenido  # Sólo la menciona, o es una copia con otro nombre.
    _llenar(libro[HOJA], reglas)
    return _igual_si_dice_lo_mismo(libro, contenido)


def _igual_si_dice_lo_mismo(libro: Any, original: bytes) -> bytes:
    """Sin la hora en que se guardó: por sus bytes se sabe si después lo cambió alguien."""
    from cimientos.formato import dibujos

    hecho, listo = BytesIO(), BytesIO()
    dibujos.quitar(libro)
    libro.save(hecho)
    hecho = BytesIO(dibujos.devolver(hecho.getvalue(), BytesIO(original)))
    with ZipFile(hecho) as de, ZipFile(BytesIO(original)) as antes, ZipFile(listo, "w") as a:
        for parte in de.infolist():
            con_hora = parte.filename == CON_HORA and CON_HORA in antes.namelist()
            parte.date_time = SIN_HORA
            a.writestr(parte, antes.read(CON_HORA) if con_hora else de.read(parte), ZIP_DEFLATED)
    return listo.getvalue()
