"""Hay diarios que dicen el día, el número y el concepto de una póliza en un renglón aparte, arriba de sus movimientos.

Con sus palabras, “Póliza: Ingresos 1 Fecha: 05/01/2026”, o bajo sus propios títulos.
"""

import re
from datetime import date
from typing import Any

from expediente.nombres import plano

_ROTULO = re.compile(
    r"(?:^|(?<=\s))(fecha|concepto|descripci[oó]n|tipo|n[uú]mero|no|p[oó]liza|asiento)\s*[:.]\s*|^(p[oó]liza|asiento)\s+",
    re.IGNORECASE,
)
_UN_DIA = re.compile(r"\d{1,4}[/-](?:\d\d?|[^\W\d]{3,10})[/-]\d{2,4}\b")
SEPARAN = " ,;|-"
DICE = ("fecha", "tipo", "poliza", "numero", "concepto", "usuario", "capturada")


def _texto(celda: Any) -> str:
    if isinstance(celda, date):
        return celda.isoformat()[:10]
    return str(int(celda) if isinstance(celda, float) and celda.is_integer() else celda).strip()


def con_palabras(fila: tuple[Any, ...]) -> dict[str, str] | None:
    """Lo que dice de su póliza; None si no es uno de ésos."""
    dicho = " ".join(_texto(una) for una in fila if una is not None)
    if not (primero := _ROTULO.match(dicho)):
        return None
    dia = _UN_DIA.search(dicho)
    if dia and not re.search(r"fecha\W*$", dicho[: dia.start()], re.IGNORECASE):
        dicho = f"{dicho[: dia.start()]} Fecha: {dicho[dia.start() :]}"
    rotulos = [*_ROTULO.finditer(dicho)]
    terminan = [*(uno.start() for uno in rotulos[1:]), len(dicho)]
    dice = dict[str, str]()
    for uno, termina in zip(rotulos, terminan, strict=True):
        dice.setdefault(plano(uno[1] or uno[2]), dicho[uno.end() : termina].strip(SEPARAN))
    suya, fecha = dice.get("poliza", dice.get("asiento")), dice.get("fecha", "")
    # “Póliza de seguros” es el nombre de una cuenta.
    if suya is None or not ("fecha" in dice or primero[1]):
        return None
    sigue = ""
    if dia and (su_dia := _UN_DIA.match(fecha)):
        fecha, sigue = su_dia[0], fecha[su_dia.end() :].strip(SEPARAN)
    elif not fecha[:1].isdigit():
        fecha, sigue = "", fecha
    numero = dice.get("tipo"), suya.removeprefix("de "), dice.get("numero", dice.get("no"))
    return {
        "fecha": fecha,
        "poliza": " ".join(filter(None, numero)),
        "concepto": dice.get("concepto") or dice.get("descripcion") or sigue,
    }
