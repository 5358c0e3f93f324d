"""El libro de Excel de un papel, con el formato de la casa.

    {"objetivo": "Comprobar que…", "conclusion": "Los saldos…",
     "hojas": [{"nombre": "Conciliación",
       "columnas": ["Cuenta", "Según libros", "Según banco", "Diferencia"],
       "renglones": [{"celdas": ["Banco Uno 4521", 184250, 184250, {"formula": "=B{fila}-C{fila}"}],
                      "fuente": "Estado de cuenta de diciembre, página 1"}],
       "total": ["Total", {"formula": "=SUM(B{primera}:B{ultima})"}, …]}]}

Sólo es fórmula lo que viene como `formula`; un texto que empiece con = se queda como texto. En una
fórmula, `{fila}` es su renglón, y `{primera}` y `{ultima}`, los de la tabla.
"""

import math
import re
from pathlib import Path
from typing import Any

from openpyxl import Workbook
from openpyxl.cell.cell import ILLEGAL_CHARACTERS_RE, Cell
from openpyxl.styles import Alignment, Border, Font, PatternFill, Side
from openpyxl.utils import get_column_letter
from openpyxl.worksheet.worksheet import Worksheet

from expediente import Falla
from papeles.calculo import Calculo, NoSeSabe, guardar

TINTA, TENUE, FONDO = "1F2937", "6B7280", "E8EEF7"
ORILLA = Side(style="thin", color="9CA3AF")
IMPORTE = "#,##0.00;[Red]-#,##0.00;-"
MAS_ANCHA = 60


def _letra(**como: Any) -> Font:
    return Font(**{"name": "Calibri", "size": 11, "color": TINTA, **como})


def _poner(celda: Cell, valor: Any, lugares: dict[str, int]) -> None:
    if isinstance(valor, dict):
        formula = str(valor.get("formula", ""))
        if not formula.startswith("="):
            raise Falla("Cada fórmula empieza con =.")
        celda.value = re.sub(r"\{(fila|primera|ultima)\}", lambda m: str(lugares[m[1]]), formula)
        celda.number_format = IMPORTE
    elif isinstance(valor, bool) or valor is None:
        celda.value = {True: "Sí", False: "No"}.get(valor)  # type: ignore[arg-type]
    elif isinstance(valor, (int, float)):
        if not math.isfinite(valor):
            raise Falla("Hay una cifra que no es un número: revísala.")
        celda.value, celda.number_format = valor, IMPORTE
    else:
        celda.value = ILLEGAL_CHARACTERS_RE.sub(" ", str(valor))
        if celda.data_type != "s":
            # Viene de un cliente o de un estado de cuenta: aunque parezca fórmula, no se calcula.
            celda.data_type, celda.quotePrefix = "s", True
        celda.alignment = Alignment(vertical="top", wrap_text=len(str(valor)) > MAS_ANCHA)


def _es_cifra(valor: Any) -> bool:
    return isinstance(valor, (int, float)) and not isinstance(valor, bool)


def _renglon(hoja: Worksheet, fila: int, celdas: list[Any], lugares: dict[str, int]) -> None:
    for columna, valor in enumerate(celdas, 1):
        _poner(hoja.cell(fila, columna), valor, {**lugares, "fila": fila})


def _texto(hoja: Worksheet, fila: int, titulo: str, texto: str, ancho: int) -> int:
    """Un párrafo a todo lo ancho de la tabla. Contesta el siguiente renglón libre."""
    hoja.cell(fila, 1, titulo).font = _letra(bold=True)
    _poner(hoja.cell(fila + 1, 1), texto, {})
    hoja.merge_cells(start_row=fila + 1, start_column=1, end_row=fila + 1, end_column=ancho)
    hoja.cell(fila + 1, 1).alignment = Alignment(wrap_text=True, vertical="top")
    hoja.row_dimensions[fila + 1].height = 15 * max(1, math.ceil(len(texto) / (16 * ancho)))
    return fila + 3


def _tabla(hoja: Worksheet, fila: int, pedida: dict[str, Any]) -> int:
    columnas, renglones = [*pedida["columnas"], "Fuente"], pedida.get("renglones", [])
    for n, titulo in enumerate(columnas, 1):
        celda = hoja.cell(fila, n)
        _poner(celda, str(titulo), {})
        celda.font, celda.fill = _letra(bold=True), PatternFill("solid", fgColor=FONDO)
        celda.border = Border(bottom=ORILLA)
        celda.alignment = Alignment(horizontal="center", vertical="center", wrap_text=True)
    primera, ultima = fila + 1, fila + max(1, len(renglones))
    lugares = {"primera": primera, "ultima": ultima}
    for n, renglon in enumerate(renglones):
        celdas, fuente = renglon["celdas"], str(renglon.get("fuente") or "").strip()
        if len(celdas) >= len(columnas):
            raise Falla(f"El renglón {n + 1} de “{hoja.title}” tiene más celdas que columnas.")
        if not fuente and any(map(_es_cifra, celdas)):
            raise Falla(f"Al renglón {n + 1} de “{hoja.title}” le falta decir de dónde salen sus cifras.")
        _renglon(hoja, primera + n, celdas, lugares)
        celda = hoja.cell(primera + n, len(columnas))
        _poner(celda, fuente, {})
        celda.font = _letra(color=TENUE, italic=True)
        celda.alignment = Alignment(indent=1, vertical="top", wrap_text=True)
    if total := pedida.get("total"):
        _renglon(hoja, ultima + 1, total, lugares)
        for n in range(1, len(columnas) + 1):
            celda = hoja.cell(ultima + 1, n)
            celda.font, celda.border = _letra(bold=True), Border(top=ORILLA)
        ultima += 1
    for n in range(1, len(columnas) + 1):
        letra = get_column_letter(n)
        largos = [len(str(hoja.cell(f, n).value or "")) for f in range(fila, ultima + 1)]
        hoja.column_dimensions[letra].width = min(MAS_ANCHA, max(14, *largos) + 2)
    hoja.freeze_panes = hoja.cell(primera, 1)
    hoja.print_title_rows = f"{fila}:{fila}"
    return ultima + 2


def _nombre_de_hoja(libro: Workbook, pedido: str) -> str:
    limpio = re.sub(r"[\[\]:*?/\\]", " ", pedido).strip(" '")[:28] or "Hoja"
    usados = {hoja.title.casefold() for hoja in libro.worksheets}
    nombre, n = limpio, 2
    while nombre.casefold() in usados:
        nombre, n = f"{limpio} {n}", n + 1
    return nombre


def escribir(ruta: Path, encabezado: list[str], pedido: dict[str, Any]) -> list[str]:
    """
    `encabezado` son los renglones de arriba: la empresa, el papel, quién y cuándo. Contesta los totales,
    ya calculados, en palabras.
    """
    libro = Workbook()
    libro.remove(libro.active)
    totales: list[tuple[str, int, list[Any]]] = []
    for n, pedida in enumerate(pedido["hojas"]):
        hoja = libro.create_sheet(_nombre_de_hoja(libro, str(pedida.get("nombre", ""))))
        ancho = len(pedida["columnas"]) + 1
        for fila, dato in enumerate(encabezado, 1):
            _poner(hoja.cell(fila, 1), dato, {})
            hoja.cell(fila, 1).font = _letra(bold=fila <= 2, size=14 if fila == 2 else 11)
            hoja.cell(fila, 1).alignment = Alignment(wrap_text=False)
        fila = len(encabezado) + 2
        if n == 0 and pedido.get("objetivo"):
            fila = _texto(hoja, fila, "Objetivo", str(pedido["objetivo"]), ancho)
        fila = _tabla(hoja, fila, pedida)
        if pedida.get("total"):
            totales.append((hoja.title, fila - 2, pedida["columnas"]))
        if n == 0 and pedido.get("conclusion"):
            _texto(hoja, fila, "Conclusión", str(pedido["conclusion"]), ancho)
        hoja.sheet_view.showGridLines = False
        hoja.page_setup.orientation, hoja.page_setup.fitToHeight = "landscape", 0
        hoja.sheet_properties.pageSetUpPr.fitToPage = True
    if not libro.worksheets:
        raise Falla("El papel necesita por lo menos una hoja.")
    libro.calculation.fullCalcOnLoad = True
    calculo = guardar(libro, ruta)
    return [_en_palabras(calculo, *total) for total in totales]


def _en_palabras(calculo: Calculo, hoja: str, fila: int, columnas: list[Any]) -> str:
    cifras = []
    for n, titulo in enumerate(columnas, 1):
        try:
            valor = calculo.celda(hoja, f"{get_column_letter(n)}{fila}")
        except NoSeSabe:
            valor = "se calcula al abrirlo"
        if _es_cifra(valor):
            valor = f"{valor:,.2f}"
        if valor is not None:
            cifras.append(f"{titulo}: {valor}")
    return f"{hoja}. {'; '.join(cifras)}"
