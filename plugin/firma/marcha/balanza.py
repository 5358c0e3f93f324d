"""Las cuentas de detalle de una balanza, leídas de su libro. Suman cero, o de ella no se sabe nada.

    leer(ruta, {"hoja": "Balanza", "cuenta": "A", "saldo": "F"}, acreedoras=["2", "3", "4"])
    {"1101": 250000, "2101": -180000, …}      en centavos; lo que se debe, en negativo

`saldo` puede ser dos columnas, `["E", "F"]`: la deudora y la acreedora.
"""

import re
from collections.abc import Callable, Iterator
from pathlib import Path
from typing import Any

from expediente import Falla

Cuentas = dict[str, int]

NO_CUADRA = "sus cuentas de detalle no suman cero"
# Lo que se pierde al redondear cada cuenta.
CERCA = 100
_CUENTA = re.compile(r"\d[\d .\-]*")


class NoSeLee(Falla):
    """De la balanza no se sabe nada; la frase sigue dentro de otra."""


def _renglones(ruta: Path, forma: dict[str, Any]) -> Iterator[tuple[str, int]]:
    from zipfile import BadZipFile

    from openpyxl.utils import column_index_from_string
    from openpyxl.utils.exceptions import InvalidFileException

    from cimientos.formato.abrir import para_leer
    from fuentes.polizas.libro import centavos

    saldo = forma.get("saldo")
    try:
        letras = [forma.get("cuenta"), *([saldo] if isinstance(saldo, str) else saldo or [""])]
        columnas = [column_index_from_string(str(una)) - 1 for una in letras]
        libro = para_leer(ruta)
    except (BadZipFile, InvalidFileException, KeyError, OSError) as error:
        raise NoSeLee("no es un libro de Excel que se pueda abrir") from error
    except ValueError as error:
        raise Falla("Di en qué columna está la cuenta y en cuál su saldo: “A”, “F”.") from error
    try:
        hoja = forma.get("hoja")
        if hoja and hoja not in libro.sheetnames:
            raise Falla(f"Ese libro no tiene una hoja “{hoja}”.")
        for fila in (libro[hoja] if hoja else libro.worksheets[0]).iter_rows(values_only=True):
            cuenta, *saldos = (fila[una] if una < len(fila) else None for una in columnas)
            dicha = str(int(cuenta) if isinstance(cuenta, float) else cuenta or "").strip()
            if _CUENTA.fullmatch(dicha):
                yield re.sub(r"\D", "", dicha), centavos(saldos[0]) - sum(map(centavos, saldos[1:]))
    finally:
        libro.close()


def _sin_las_que_suman(cuentas: Cuentas, raiz: Callable[[str], str]) -> Cuentas:
    """Una balanza repite cada saldo en la cuenta que lo junta."""
    empiezan = {cuenta[:n] for cuenta in cuentas for n in range(1, len(cuenta))}
    return {
        cuenta: saldo
        for cuenta, saldo in cuentas.items()
        if raiz(cuenta) not in empiezan or not any(otra != cuenta and otra.startswith(raiz(cuenta)) for otra in cuentas)
    }


def leer(ruta: Path, forma: dict[str, Any], acreedoras: list[str]) -> Cuentas:
    """Cada sistema la escribe a su modo: la buena es la lectura que suma cero."""
    todas: Cuentas = {}
    for cuenta, saldo in _renglones(ruta, forma):
        todas[cuenta] = todas.get(cuenta, 0) + saldo
    if not any(todas.values()):
        raise NoSeLee("no trae saldos donde se dijo")
    for raiz in (lambda cuenta: cuenta.rstrip("0") or cuenta, lambda cuenta: cuenta):
        detalle = _sin_las_que_suman(todas, raiz)
        # Hay quien escribe todos los saldos sin signo.
        de_las_dos = {c: -saldo if c.startswith(tuple(acreedoras)) else saldo for c, saldo in detalle.items()}
        for cuentas in (detalle, de_las_dos):
            if any(cuentas.values()) and abs(sum(cuentas.values())) < CERCA:
                return cuentas
    raise NoSeLee(NO_CUADRA)
