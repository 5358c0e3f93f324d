"""Las pólizas de un libro del cliente en Excel: su diario, o sus auxiliares por cuenta.

Cada sistema contable le pone otros títulos y otro orden. Un diario dice la cuenta en cada renglón; unos auxiliares, una sola
vez, arriba de sus movimientos.
"""

import re
from collections.abc import Iterator
from datetime import date, datetime
from pathlib import Path
from typing import Any
from zipfile import BadZipFile

from cimientos.formato.abrir import para_leer
from expediente import Falla
from expediente.dias import MESES, meses_en
from expediente.nombres import plano
from fuentes.polizas import Movimiento, Poliza

TITULOS = {
    "fecha": ("fecha", "fecha de la poliza", "fecha poliza"),
    "tipo": ("tipo", "tipo de poliza", "tipo poliza"),
    "poliza": ("poliza", "numero", "no", "num", "no. poliza", "no. de poliza", "num poliza", "numero de poliza", "folio"),
    "cuenta": ("cuenta", "no. cuenta", "no. de cuenta", "numero de cuenta", "codigo", "cuenta contable"),
    "nombre": ("nombre", "nombre de la cuenta", "descripcion de la cuenta", "nombre cuenta"),
    "concepto": ("concepto", "descripcion", "concepto del movimiento", "detalle"),
    "cargo": ("cargo", "cargos", "debe", "debito"),
    "abono": ("abono", "abonos", "haber", "credito"),
    "usuario": ("usuario", "capturo", "elaboro", "registro", "usuario que registro"),
    "capturada": ("capturada", "fecha de captura", "fecha de registro", "fecha y hora de captura"),
}
HACEN_FALTA = {"fecha", "poliza", "cargo", "abono"}
ANTES = 40
"""En cuántos renglones tienen que salir los títulos."""
_CUENTA = re.compile(r"\d[\d.-]{2,}")
_CON_LETRAS = re.compile(rf"(?<=\d[/-])(?:{'|'.join(mes[:3] for mes in MESES)})(?=[/-]\d)", re.IGNORECASE)

Lugares = dict[str, int]


def _titulos(fila: tuple[Any, ...]) -> Lugares:
    dichos = [plano(celda or "").rstrip(".:") for celda in fila]
    return {campo: next(n for n, uno in enumerate(dichos) if uno in nombres) for campo, nombres in TITULOS.items() if {*nombres} & {*dichos}}


def _momento(valor: Any) -> datetime | None:
    if isinstance(valor, datetime):
        return valor
    if isinstance(valor, date):
        return datetime(valor.year, valor.month, valor.day)
    # Hay sistemas que escriben el mes con letras: “07/Mar/2026”.
    texto = _CON_LETRAS.sub(lambda mes: meses_en(mes[0].lower())[0], str(valor or "").strip())
    for forma in ("%d/%m/%Y", "%d/%m/%Y %H:%M", "%d/%m/%Y %H:%M:%S", "%d-%m-%Y", "%d/%m/%y"):
        try:
            return datetime.strptime(texto, forma)
        except ValueError:
            continue
    try:
        return datetime.fromisoformat(texto)
    except ValueError:
        return None


def centavos(valor: Any) -> int:
    """También de una cifra que un sistema exportó como texto: “$1,234.50” o “(1,234.50)”."""
    if isinstance(valor, str):
        limpio = re.sub(r"[^\d.]", "", valor)
        menos = bool(re.search("[-−(]", valor))
        valor = (-1 if menos else 1) * float(limpio) if re.fullmatch(r"\d*\.?\d+|\d+\.", limpio) else 0
    return round(valor * 100) if isinstance(valor, int | float) else 0


class _Diario:
    """Junta los renglones de cada póliza, aunque vengan repartidos entre las cuentas que mueve."""

    def __init__(self) -> None:
        self._juntas: dict[tuple[str, date], dict[str, Any]] = {}

    def renglon(self, fila: tuple[Any, ...], en: Lugares, cuenta: tuple[str, str]) -> None:
        def dice(campo: str) -> str:
            return " ".join(str(fila[en[campo]] or "").split()) if campo in en and en[campo] < len(fila) else ""

        fecha = _momento(fila[en["fecha"]])
        importe = centavos(fila[en["cargo"]]) - centavos(fila[en["abono"]])
        numero = " ".join(filter(None, (dice("tipo"), dice("poliza"))))
        if fecha is None or not numero or not importe:
            return
        suya = self._juntas.setdefault(
            (numero, fecha.date()), {"conceptos": {}, "movimientos": [], "usuario": "", "capturada": None}
        )
        suya["conceptos"][dice("concepto")] = None
        codigo, nombre = (dice("cuenta"), dice("nombre")) if "cuenta" in en else cuenta
        suya["movimientos"].append(Movimiento(codigo, nombre, importe))
        suya["usuario"] = suya["usuario"] or dice("usuario")
        if "capturada" in en:
            suya["capturada"] = suya["capturada"] or _momento(fila[en["capturada"]])

    def polizas(self) -> Iterator[Poliza]:
        for (numero, fecha), suya in self._juntas.items():
            concepto = " ".join(filter(None, suya["conceptos"]))
            yield Poliza(numero, fecha, concepto, tuple(suya["movimientos"]), suya["usuario"], suya["capturada"])


def _la_cuenta(fila: tuple[Any, ...]) -> tuple[str, str] | None:
    """La que encabeza sus movimientos: su código y su nombre."""
    dichos = [str(celda).strip() for celda in fila if celda not in (None, "")]
    return (dichos[0], dichos[1]) if len(dichos) > 1 and _CUENTA.fullmatch(dichos[0]) else None


def leer(ruta: Path) -> Iterator[Poliza]:
    try:
        libro = para_leer(ruta)
    except (BadZipFile, KeyError, OSError, ValueError) as error:
        raise Falla(f"“{ruta.name}” no se pudo leer.") from error
    diario, hallado = _Diario(), False
    try:
        for hoja in libro.worksheets:
            en: Lugares = {}
            cuenta = "", ""
            for n, corta in enumerate(hoja.iter_rows(values_only=True)):
                # Hay sistemas que no guardan las celdas vacías del final: un cargo no trae la de su abono.
                fila = (*corta, *(None for _ in range(len(corta), max(en.values(), default=-1) + 1)))
                if not en:
                    suyos = _titulos(fila)
                    en = suyos if suyos.keys() >= HACEN_FALTA else {}
                    if n > ANTES:
                        break
                elif _momento(fila[en["fecha"]]):
                    diario.renglon(fila, en, cuenta)
                elif "cuenta" not in en:
                    cuenta = _la_cuenta(fila) or cuenta
            hallado = hallado or bool(en)
    finally:
        libro.close()
    if not hallado:
        raise Falla(f"“{ruta.name}” no trae pólizas: busco su fecha, su número, sus cargos y sus abonos.")
    yield from diario.polizas()
