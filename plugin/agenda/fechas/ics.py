"""Las fechas de una auditoría en un archivo para el calendario de Outlook, de Google o de la Mac.

Cada fecha lleva siempre la misma seña: al agregarlo otra vez se pone al día, sin repetirse.
"""

import time
from datetime import timedelta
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


def sena(alta: dict[str, Any], ejercicio: str, clave: str) -> str:
    """La de una fecha, en todos los calendarios donde sale. Ninguna otra auditoría tiene la misma."""
    de_quien = f"{alta.get('identidad') or alta.get('empresa')}|{ejercicio}"
    return f"{clave}-{sha256(de_quien.encode()).hexdigest()[:16]}"


def armar(alta: dict[str, Any], ejercicio: str, hitos: list[dict[str, Any]]) -> tuple[bytes, int]:
    """El archivo y cuántas fechas lleva."""
    sello = time.strftime("%Y%m%dT%H%M%SZ", time.gmtime())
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
        renglones += [
            "BEGIN:VEVENT",
            f"UID:{sena(alta, ejercicio, uno['clave'])}@varemo",
            f"DTSTAMP:{sello}",
            f"SEQUENCE:{int(time.time()) // 60}",
            f"DTSTART;VALUE=DATE:{fecha:%Y%m%d}",
            f"DTEND;VALUE=DATE:{fecha + timedelta(days=1):%Y%m%d}",
            f"SUMMARY:{titulo}",
            f"DESCRIPTION:{_escapado(texto)}",
            "TRANSP:TRANSPARENT",
            *_aviso(uno, titulo),
            "END:VEVENT",
        ]
    return "\r\n".join([*map(_doblado, renglones), "END:VCALENDAR", ""]).encode(), cuantas
