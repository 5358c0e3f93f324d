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
    "fecha": ("fecha", "fecha de la poliza", "fecha poliza", "date", "posting date", "transaction date"),
    "tipo": ("tipo", "tipo de poliza", "tipo poliza", "type", "journal"),
    "poliza": (
        *("poliza", "numero", "no", "num", "no. poliza", "no. de poliza", "num poliza", "numero de poliza", "folio"),
        *("entry", "entry no", "entry number", "journal entry", "journal no", "document no", "document number", "je number"),
    ),
    "cuenta": (
        *("cuenta", "no. cuenta", "no. de cuenta", "numero de cuenta", "codigo", "cuenta contable"),
        *("account", "account no", "account number", "gl account"),
    ),
    "nombre": ("nombre", "nombre de la cuenta", "descripcion de la cuenta", "nombre cuenta", "account name", "account description"),
    "concepto": ("concepto", "descripcion", "concepto del movimiento", "detalle", "description", "memo", "text"),
    "cargo": ("cargo", "cargos", "debe", "debito", "debit", "debits"),
    "abono": ("abono", "abonos", "haber", "credito", "credit", "credits"),
    "usuario": ("usuario", "capturo", "elaboro", "registro", "usuario que registro", "user", "user name", "created by", "entered by"),
    "capturada": ("capturada", "fecha de captura", "fecha de registro", "fecha y hora de captura", "entry date", "created on"),
}
"""También como los dice el sistema de una matriz de fuera."""
HACEN_FALTA = {"fecha", "poliza", "cargo", "abono"}
ANTES = 40
"""En cuántos renglones tienen que salir los títulos."""
_CUENTA = re.compile(r"\d[\d.-]{2,}")
_EN_UNA_CELDA = re.compile(rf"(?:cuenta:?\s+)?({_CUENTA.pattern})\s+(?:-\s+)?([^\W\d].*)", re.IGNORECASE)
_CON_LETRAS = re.compile(rf"(?<=\d[/-])(?:{'|'.join(mes[:3] for mes in MESES)}|jan|apr|aug|dec)(?=[/-]\d)", re.IGNORECASE)

Lugares = dict[str, int]


def _titulos(fila: tuple[Any, ...]) -> Lugares:
    dichos = [plano(celda or "").rstrip(".:") for celda in fila]
    return {campo: next(n for n, uno in enumerate(dichos) if uno in nombres) for campo, nombres in TITULOS.items() if {*nombres} & {*dichos}}


def _momento(valor: Any, mes_primero: bool = False) -> datetime | None:
    if isinstance(valor, datetime):
        return valor
    if isinstance(valor, date):
        return datetime(valor.year, valor.month, valor.day)
    # Hay sistemas que escriben el mes con letras: “07/Mar/2026”.
    texto = _CON_LETRAS.sub(lambda mes: meses_en(mes[0].lower())[0], str(valor or "").strip())
    if not texto:
        return None
    for forma in ("%d/%m/%Y", "%d/%m/%Y %H:%M", "%d/%m/%Y %H:%M:%S", "%d-%m-%Y", "%d/%m/%y"):
        try:
            return datetime.strptime(texto, forma.replace("%d/%m", "%m/%d") if mes_primero else forma)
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

    def __init__(self, mes_primero: bool) -> None:
        self._mes_primero = mes_primero
        self.al_reves = False
        """Trae una fecha que sólo se entiende del otro modo."""
        self._juntas: dict[tuple[str, date], dict[str, Any]] = {}

    def momento(self, valor: Any) -> datetime | None:
        dicho = _momento(valor, self._mes_primero)
        self.al_reves = self.al_reves or (dicho is None and _momento(valor, not self._mes_primero) is not None)
        return dicho

    def renglon(self, fila: tuple[Any, ...], en: Lugares, cuenta: tuple[str, str]) -> None:
        def dice(campo: str) -> str:
            return " ".join(str(fila[en[campo]] or "").split()) if campo in en and en[campo] < len(fila) else ""

        fecha = self.momento(fila[en["fecha"]])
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
            suya["capturada"] = suya["capturada"] or self.momento(fila[en["capturada"]])

    def polizas(self) -> Iterator[Poliza]:
        for (numero, fecha), suya in self._juntas.items():
            concepto = " ".join(filter(None, suya["conceptos"]))
            yield Poliza(numero, fecha, concepto, tuple(suya["movimientos"]), suya["usuario"], suya["capturada"])


def _la_cuenta(fila: tuple[Any, ...]) -> tuple[str, str] | None:
    """La que encabeza sus movimientos: su código y su nombre. Hay sistemas que los dicen juntos: “Cuenta: 4101-001 Ventas”."""
    dichos = [str(celda).strip() for celda in fila if celda not in (None, "")]
    if dichos and plano(dichos[0]).rstrip(":") in TITULOS["cuenta"]:
        del dichos[0]
    if len(dichos) > 1 and _CUENTA.fullmatch(dichos[0]):
        return dichos[0], dichos[1]
    juntos = _EN_UNA_CELDA.fullmatch(dichos[0]) if dichos else None
    # “31-12-2026 Página 2” no es una cuenta.
    return (juntos[1], juntos[2]) if juntos and _momento(juntos[1]) is None else None


def _con_lo_de_arriba(fila: tuple[Any, ...], arriba: tuple[Any, ...], en: Lugares) -> tuple[Any, ...] | None:
    """Hay diarios que dicen la fecha y el número de una póliza sólo en su primer renglón; None si ése no es de ninguna."""
    suyos = [en[campo] for campo in ("fecha", "tipo", "poliza") if campo in en]
    if not arriba or not _CUENTA.fullmatch(str(fila[en["cuenta"]] or "").strip()):
        return None
    if fila[en["fecha"]] not in (None, "") or any(fila[n] not in (None, "", arriba[n]) for n in suyos):
        return None
    return tuple(arriba[n] if n in suyos else celda for n, celda in enumerate(fila))


def leer(ruta: Path) -> Iterator[Poliza]:
    diario = _leer(ruta, mes_primero=False)
    if diario.al_reves:
        # “12/25/2026”: lo sacó un sistema de Estados Unidos, y “01/02/2026” es de enero.
        otro = _leer(ruta, mes_primero=True)
        diario = diario if otro.al_reves else otro
    yield from diario.polizas()


def _leer(ruta: Path, mes_primero: bool) -> _Diario:
    try:
        libro = para_leer(ruta)
    except (BadZipFile, KeyError, OSError, ValueError) as error:
        raise Falla(f"“{ruta.name}” no se pudo leer.") from error
    diario, hallado = _Diario(mes_primero), False
    try:
        for hoja in libro.worksheets:
            en: Lugares = {}
            cuenta = "", ""
            arriba: tuple[Any, ...] = ()
            for n, corta in enumerate(hoja.iter_rows(values_only=True)):
                # Hay sistemas que no guardan las celdas vacías del final: un cargo no trae la de su abono.
                fila = (*corta, *(None for _ in range(len(corta), max(en.values(), default=-1) + 1)))
                if not en:
                    suyos = _titulos(fila)
                    en = suyos if suyos.keys() >= HACEN_FALTA else {}
                    if n > ANTES:
                        break
                elif diario.momento(fila[en["fecha"]]):
                    arriba = fila
                    diario.renglon(fila, en, cuenta)
                elif "cuenta" not in en:
                    cuenta = _la_cuenta(fila) or cuenta
                elif seguida := _con_lo_de_arriba(fila, arriba, en):
                    diario.renglon(seguida, en, cuenta)
            hallado = hallado or bool(en)
    finally:
        libro.close()
    if not hallado:
        raise Falla(f"“{ruta.name}” no trae pólizas: busco su fecha, su número, sus cargos y sus abonos.")
    return diario
