"""Que una cifra se lea: en una columna angosta, Excel enseña ### en su lugar, y sólo se ensancha ésa."""

import re
from typing import Any

from openpyxl.cell.cell import Cell
from openpyxl.utils import get_column_letter
from openpyxl.worksheet.dimensions import ColumnDimension
from openpyxl.worksheet.worksheet import Worksheet

from cimientos.formato.celdas import hoja_de

# Lo que ocupa cada letra, en puntos de pantalla, con la letra de siempre a su tamaño; una cifra, CADA_UNA.
CADA_UNA, TAMANO = 7, 11
_ANGOSTAS = {**dict.fromkeys(",.' ", 3), **dict.fromkeys("-()–", 4), "%": 10}
_ORILLAS = 5
# Lo que mide la columna a la que nadie le ha puesto ancho.
DE_SIEMPRE = 9.14
_PEDAZO = re.compile(r'"([^"]*)"|\\(.)|_(.)|\*.|\[\$([^\]-]*)[^\]]*\]|\[[^\]]*\]|([^0#?.,%"\\_*\[]+)')
_DIGITOS = re.compile(r"([0#?,]*[0#?])(?:\.([0#?]*))?(,*)")


def como_se_ve(valor: float, formato: str) -> str:
    """La cifra con su formato; lo que no cambia lo que ocupa no importa."""
    secciones = formato.split(";")
    de_negativo = valor < 0 and len(secciones) > 1
    suya = secciones[1] if de_negativo else secciones[0]
    letras = "".join("".join(uno) for uno in _PEDAZO.findall(suya))
    cifras = _PEDAZO.sub("", suya)
    hallada = _DIGITOS.search(cifras)
    if not hallada:
        return f"{valor:.12g}" if "general" in formato.casefold() else letras
    # “#,##0,” enseña miles, y “0%”, cien veces más.
    vista = abs(valor) * (100 if "%" in cifras else 1) / 1000 ** len(hallada[3])
    menos = "-" if valor < 0 and not de_negativo else ""
    con_comas = "," if "," in hallada[1] else ""
    return f"{menos}{letras}{vista:{con_comas}.{len(hallada[2] or '')}f}{'%' * ('%' in cifras)}"


def lo_que_ocupa(dicho: str, tamano: float = TAMANO, negrita: bool = False) -> float:
    """En lo que mide una columna."""
    puntos = sum(_ANGOSTAS.get(letra, CADA_UNA) for letra in dicho) * (1.05 if negrita else 1)
    return (puntos * tamano / TAMANO + _ORILLAS) / CADA_UNA


def _la_suya(hoja: Worksheet, numero: int) -> ColumnDimension | None:
    return next((una for una in hoja.column_dimensions.values() if (una.min or 0) <= numero <= (una.max or 0)), None)


def ancho_de(hoja: Worksheet, numero: int) -> float:
    suya = _la_suya(hoja, numero) or hoja.column_dimensions.get(get_column_letter(numero))
    return float(suya.width if suya else hoja.sheet_format.defaultColWidth or DE_SIEMPRE)


def _sola(hoja: Worksheet, numero: int) -> ColumnDimension:
    """La de esa columna. Una plantilla dice de una vez cómo son varias seguidas: las demás se quedan igual."""
    junta, letra = _la_suya(hoja, numero), get_column_letter(numero)
    if junta and junta.min != junta.max:
        desde, hasta = int(junta.min or numero), int(junta.max or numero)
        como = {campo: getattr(junta, campo) for campo in ("width", "hidden", "outlineLevel", "collapsed", "bestFit")}
        estilo = junta._style
        del hoja.column_dimensions[get_column_letter(desde)]
        for de, a in ((desde, numero - 1), (numero, numero), (numero + 1, hasta)):
            if de <= a:
                una = ColumnDimension(hoja, index=get_column_letter(de), min=de, max=a, **como)
                una._style = estilo
                hoja.column_dimensions[get_column_letter(de)] = una
    return hoja.column_dimensions[letra]


def ensanchar_si_no_cabe(celda: Cell, valor: Any) -> None:
    """Una celda unida tiene el ancho de todas las suyas; la que encoge su letra, o está escondida, así se queda."""
    hoja = hoja_de(celda)
    if isinstance(valor, bool) or not isinstance(valor, int | float) or celda.is_date or celda.alignment.shrink_to_fit:
        return
    unida = next((una for una in hoja.merged_cells.ranges if celda.coordinate in una), None)
    hasta = unida.max_col if unida else celda.column
    hay = sum(ancho_de(hoja, numero) for numero in range(celda.column, hasta + 1))
    suya = _la_suya(hoja, celda.column)
    ocupa = lo_que_ocupa(como_se_ve(valor, celda.number_format), float(celda.font.sz or TAMANO), bool(celda.font.b))
    if (falta := ocupa - hay) > 0 and not (suya and suya.hidden):
        ancho = ancho_de(hoja, celda.column)
        _sola(hoja, celda.column).width = round(ancho + falta + 0.3, 2)
