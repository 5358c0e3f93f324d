"""La forma de un papel de una empresa, con datos inventados: lo único de ella que se ofrece a otros despachos.

Se escribe de nuevo, celda por celda. De los textos del papel pasan sólo sus títulos, en negritas, si se dicen con las
palabras de la guía de Varemo, que no es de ninguna empresa, y las de la contabilidad de cualquiera; ninguna cifra pasa, ni la
que alguien tecleó en una fórmula. Tampoco sus colores, sus tamaños de letra ni sus anchos exactos: en ellos cabe una cifra escrita.
"""

import re
from functools import cache
from io import BytesIO
from pathlib import Path
from typing import Any

from openpyxl import Workbook, load_workbook
from openpyxl.cell.cell import Cell
from openpyxl.styles import Font, PatternFill
from openpyxl.utils import get_column_letter

from cimientos import PLUGIN
from cimientos.formato.abrir import abrir_libro
from cimientos.formato.comprimido import NO_SE_LEE
from cimientos.formato.libro import FONDO, FUENTES
from expediente import Falla
from expediente.campos import a_la_vista
from expediente.nombres import palabras, sin_sociedad

GUIA = PLUGIN / "asistente" / "reglas" / "SISTEMA.md"
# Con las que se llaman los papeles y sus columnas, y la guía no tiene por qué decir.
DE_CONTABILIDAD = """
    activo activos altas analitica antiguedad anual bajas bancaria bancarias bancario bancarios capital cliente clientes cobranza
    cobro compra compras concepto conciliacion conciliaciones conocimiento contable contables costo costos deduccion deducciones
    depreciacion dudoso entradas existencia existencias factura facturas fisica folio folios gasto gastos importe importes impuesto
    impuestos ingreso ingresos intereses inventario inventarios isr iva lento mercancia mercancias movimiento movimientos nomina
    pago pagos pasivo pasivos piezas prestamo prestamos producto productos promedio proveedor proveedores provision provisional
    provisionales provisiones resultados salidas sueldos unitario utilidad valuacion variacion variaciones vencido vencidos venta
    ventas
"""
# Más que esto en una sola hoja son datos, no forma.
RENGLONES = 200
COLUMNAS = 40
PALABRAS = 6
ANCHOS = (8, 12, 18, 30, 50)
_LUGAR = r"\$?[A-Z]{1,2}\$?\d{1,4}"
_FUNCIONES = r"SUM|SUMIF|IF|ABS|ROUND|MAX|MIN|AVERAGE|COUNT|COUNTA|AND|OR"
_CUENTA = re.compile(rf"=(?:{_LUGAR}|(?:{_FUNCIONES})(?=\()|(?:0|1|2|12|100)(?![\d.])|[-+*/(),:<>= ])+")


@cache
def _de_cualquiera() -> frozenset[str]:
    # En uno de sus ejemplos, la guía nombra a Ana.
    return frozenset(palabras(f"{GUIA.read_text(encoding='utf-8')} {DE_CONTABILIDAD}")) - {"ana"}


def _nombra(dichas: list[str], empresa: str) -> bool:
    """«La Fuente, S.A.» se llama con palabras de todos los días: «Saldos de La Fuente» también la nombra."""
    corta = sin_sociedad(empresa)
    return set(dichas) <= {*palabras(empresa)} or bool(corta) and f" {corta} " in f" {' '.join(dichas)} "


def se_puede_decir(texto: str, empresas: tuple[str, ...] = ()) -> bool:
    """Un título, sin cifras ni más palabras que ésas: un nombre propio o lo que se concluyó no pasan."""
    dichas = palabras(texto)
    # Entre signos seguidos también cabe un recado.
    if not 0 < len(dichas) <= PALABRAS or re.search(r"\d|[^\w\s]{3}", a_la_vista(texto)):
        return False
    return set(dichas) <= _de_cualquiera() and not any(_nombra(dichas, una) for una in empresas)


def _solo_de_ahi(formula: str, renglones: int) -> bool:
    """En el renglón de una celda que no existe cabe una cifra."""
    return all(int(fila) <= renglones for fila in re.findall(r"[A-Z]\$?(\d+)", formula))


def _valor(celda: Cell, empresas: tuple[str, ...], renglones: int) -> Any:
    """Lo que va en su lugar."""
    valor = celda.value
    if celda.data_type == "f":
        suma = isinstance(valor, str) and _CUENTA.fullmatch(valor) and _solo_de_ahi(valor, renglones)
        return valor if suma else 0
    if celda.data_type == "n":
        return 100 * (celda.row % 9 + 1) + celda.column
    if isinstance(valor, str):
        return a_la_vista(valor) if celda.font.bold and se_puede_decir(valor, empresas) else "De ejemplo"
    return None


def _escribir(de: Any, en: Any, empresas: tuple[str, ...]) -> None:
    for fila in de.iter_rows(max_row=min(de.max_row, RENGLONES), max_col=min(de.max_column, COLUMNAS)):
        for celda in fila:
            if celda.value is None:
                continue
            nueva = en.cell(celda.row, celda.column)
            nueva.value = _valor(celda, empresas, de.max_row)
            nueva.font = Font(name="Calibri", size=11, bold=celda.font.bold)
            if celda.font.bold and celda.fill.fill_type == "solid":
                nueva.fill = PatternFill("solid", fgColor=FONDO)
    for n in range(1, min(de.max_column, COLUMNAS) + 1):
        letra = get_column_letter(n)
        suyo = de.column_dimensions[letra].width
        en.column_dimensions[letra].width = min(ANCHOS, key=lambda ancho: abs(ancho - suyo))


def _revisar(contenido: bytes, empresas: tuple[str, ...]) -> None:
    """El libro ya hecho, leído otra vez: si algo suyo no debía pasar, no sale de la compu."""
    for hoja in load_workbook(BytesIO(contenido)).worksheets:
        for celda in (celda for fila in hoja.iter_rows() for celda in fila if celda.value is not None):
            valor = celda.value
            sano = (
                (celda.data_type == "f" and _CUENTA.fullmatch(str(valor)))
                or (celda.data_type == "n" and valor in (0, 100 * (celda.row % 9 + 1) + celda.column))
                or (
                    isinstance(valor, str)
                    and (valor == "De ejemplo" or (celda.font.bold and se_puede_decir(valor, empresas)))
                )
            )
            if not sano:
                raise Falla("El ejemplo de esa plantilla traía algo de la empresa: no se ofrece.")


def hacer(papel: Path, empresas: tuple[str, ...]) -> bytes:
    """`empresas`: cómo se llama y cómo se llamaba la del papel."""
    try:
        libro = abrir_libro(papel)
    except NO_SE_LEE as error:
        raise Falla("Ese libro no se pudo leer.") from error
    nuevo = Workbook()
    nuevo.remove(nuevo.worksheets[0])
    for n, hoja in enumerate((h for h in libro.worksheets if h.title != FUENTES), 1):
        titulo = a_la_vista(hoja.title) if se_puede_decir(hoja.title, empresas) else f"Hoja {n}"
        _escribir(hoja, nuevo.create_sheet(titulo), empresas)
    if not nuevo.worksheets:
        raise Falla("Ese libro no tiene hojas.")
    nuevo.properties.creator = "Varemo"
    hecho = BytesIO()
    nuevo.save(hecho)
    _revisar(hecho.getvalue(), empresas)
    return hecho.getvalue()


def forma(contenido: bytes) -> str:
    """Lo que dice, sin la hora en que se guardó: dos papeles con la misma forma dan lo mismo."""
    hojas = load_workbook(BytesIO(contenido)).worksheets
    return repr([(h.title, [(c.coordinate, c.value) for f in h.iter_rows() for c in f if c.value]) for h in hojas])
