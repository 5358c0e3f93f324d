"""Las fechas de una auditoría en un archivo para el calendario de Outlook, de Google o de la Mac.

Cada fecha lleva siempre la misma seña: al agregarlo otra vez se pone al día, sin repetirse.
"""

import time
from collections.abc import Mapping
from datetime import date, timedelta
from hashlib import sha256
from typing import Any

from expediente.dias import dia

# Lo demás ya se firmó o sólo se dice en el panel.
VAN = ("visita_preliminar", "visita_final", "solicitudes", "informe", "asamblea", "dictamen", "legajo")


def _escapado(texto: str) -> str:
    for signo in ("\\", ";", ","):
        texto = texto.replace(signo, f"\\{signo}")
    return texto.replace("\r", "").replace("\n", "\\n")


def _doblado(renglon: str) -> str:
    """Ninguno pasa de 75 bytes; lo que sigue va en otro, después de un espacio."""
    partes, actual = [], b""
    for letra in renglon:
        bytes_suyos = letra.encode()
        if len(actual) + len(bytes_suyos) > 74:
            partes.append(actual)
            actual = b""
        actual += bytes_suyos
    return "\r\n ".join(una.decode() for una in [*partes, actual])


def _aviso(uno: dict[str, Any], titulo: str) -> list[str]:
    """Un día antes, como en el de la agenda: con la misma seña, la que llega sin él le quita el que tenía."""
    if uno["estado"] in ("hecho", "en_curso"):
        return []
    return ["BEGIN:VALARM", "ACTION:DISPLAY", f"DESCRIPTION:{titulo}", "TRIGGER:-P1D", "END:VALARM"]


def sena(alta: Mapping[str, Any], ejercicio: str, clave: str) -> str:
    """La de una fecha, en todos los calendarios donde sale. Ninguna otra auditoría tiene la misma."""
    de_quien = f"{alta.get('identidad') or alta.get('empresa')}|{ejercicio}"
    return f"{clave}-{sha256(de_quien.encode()).hexdigest()[:16]}"


def _evento(uid: str, fecha: date, titulo: str, *mas: str) -> list[str]:
    return [
        "BEGIN:VEVENT",
        f"UID:{uid}@varemo",
        f"DTSTAMP:{time.strftime('%Y%m%dT%H%M%SZ', time.gmtime())}",
        f"SEQUENCE:{int(time.time()) // 60}",
        f"DTSTART;VALUE=DATE:{fecha:%Y%m%d}",
        f"DTEND;VALUE=DATE:{fecha + timedelta(days=1):%Y%m%d}",
        f"SUMMARY:{titulo}",
        *mas,
        "TRANSP:TRANSPARENT",
        "END:VEVENT",
    ]


def armar(
    alta: dict[str, Any], ejercicio: str, hitos: list[dict[str, Any]], ya_sin_dia: dict[str, str]
) -> tuple[bytes, int]:
    """El archivo y cuántas fechas lleva. `ya_sin_dia`: lo que un calendario que lo tenga quita."""
    renglones = ["BEGIN:VCALENDAR", "VERSION:2.0", "PRODID:-//Varemo//Calendario//ES", "CALSCALE:GREGORIAN"]
    # Como en la agenda: es la misma fecha, y la empresa tiene otras de otros años.
    de_cual = _escapado(f"{alta['empresa']}, {ejercicio}")
    cuantas = 0
    for uno in hitos:
        fecha = dia(uno.get("fecha"))
        if uno["clave"] not in VAN or not fecha:
            continue
        cuantas += 1
        texto, titulo = str(uno.get("afuera") or uno["texto"]), f"{de_cual}: {_escapado(uno['titulo'])}"
        suya = sena(alta, ejercicio, uno["clave"])
        renglones += _evento(suya, fecha, titulo, f"DESCRIPTION:{_escapado(texto)}", *_aviso(uno, titulo))
    for clave, era in ya_sin_dia.items():
        if fecha := dia(era):
            # Algunos calendarios lo dejan, tachado.
            renglones += _evento(
                sena(alta, ejercicio, clave), fecha, f"{de_cual}: ya no es este día", "STATUS:CANCELLED"
            )
    return "\r\n".join([*map(_doblado, renglones), "END:VCALENDAR", ""]).encode(), cuantas
