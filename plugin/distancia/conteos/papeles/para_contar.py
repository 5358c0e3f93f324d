"""La hoja que se lleva al almacén o a la caja: se llena con pluma y a ciegas, sin lo que dicen los libros."""

from collections.abc import Sequence
from pathlib import Path
from typing import Any, NamedTuple

from openpyxl import Workbook
from openpyxl.cell.cell import Cell, MergedCell
from openpyxl.styles import Alignment, Border, Font, PatternFill
from openpyxl.utils import get_column_letter
from openpyxl.worksheet.worksheet import Worksheet

from cimientos.formato.guardar import guardar
from cimientos.formato.libro import FONDO, LETRA, RAYA, TENUE, TINTA
from cimientos.formato.pagina import alto_de, imprimir, renglones_de
from distancia.conteos.anotar import VALORES
from distancia.conteos.cifras import con_comas
from distancia.conteos.papeles import comun
from expediente.ficha import razon_social
from expediente.nombres import sin_invisibles
from expediente.tomas import ARQUEO, Toma

# Para escribir a mano.
ALTO = 27
PAPELITOS = 6
CUADRO = Border(left=RAYA, right=RAYA, top=RAYA, bottom=RAYA)


class Columna(NamedTuple):
    titulo: str
    ancho: int
    al_centro: bool = False


DE_LISTA = (
    Columna("No.", 6, True),
    Columna("Código", 16),
    Columna("Qué es", 36),
    Columna("Dónde está", 22),
    Columna("Unidad", 9, True),
    Columna("Contado", 14),
    Columna("Notas", 26),
)
DE_CAJA = (Columna("Billetes y monedas", 52), Columna("Piezas", 18), Columna("Importe", 24))


def _poner_texto(celda: Cell | MergedCell, dicho: Any, **como: Any) -> None:
    """Siempre un texto, tal cual: lo que un cliente empezó con = no es una fórmula, ni su código una fecha."""
    celda.font = Font(**{"name": LETRA, "size": 10, "color": TINTA, **como})
    if dicho not in (None, "") and isinstance(celda, Cell):
        celda.value = sin_invisibles(str(dicho))
        celda.data_type = "s"
        celda.quotePrefix = str(dicho)[:1] in "=+-@"


class _Hoja:
    def __init__(self, hoja: Worksheet, columnas: Sequence[Columna], alto: float) -> None:
        self.hoja, self.columnas, self.alto, self.fila = hoja, columnas, alto, 0
        for n, columna in enumerate(columnas, 1):
            hoja.column_dimensions[get_column_letter(n)].width = columna.ancho

    def linea(self, dicho: str, alto: float = 17, **como: Any) -> None:
        self.fila += 1
        _poner_texto(self.hoja.cell(self.fila, 1), dicho, **como)
        self.hoja.cell(self.fila, 1).alignment = Alignment(vertical="center")
        self.hoja.row_dimensions[self.fila].height = alto

    def titulos(self, titulos: Sequence[str]) -> None:
        self.fila += 1
        for n, titulo in enumerate(titulos, 1):
            celda = self.hoja.cell(self.fila, n)
            _poner_texto(celda, titulo, bold=True)
            celda.fill, celda.border = PatternFill("solid", fgColor=FONDO), CUADRO
            celda.alignment = Alignment("center", "center", wrap_text=True)
        self.hoja.row_dimensions[self.fila].height = 20

    def renglon(self, dichos: Sequence[Any]) -> None:
        self.fila += 1
        altos = [1]
        for n, columna in enumerate(self.columnas, 1):
            celda, dicho = self.hoja.cell(self.fila, n), dichos[n - 1] if n <= len(dichos) else ""
            _poner_texto(celda, dicho)
            celda.border = CUADRO
            al_centro = columna.al_centro
            celda.alignment = Alignment(
                "center" if al_centro else "left", "center", wrap_text=True, indent=int(not al_centro)
            )
            altos.append(renglones_de(str(dicho), columna.ancho))
        self.hoja.row_dimensions[self.fila].height = max(self.alto, alto_de(max(altos)))

    def para_llenar(self, que: str, desde: int) -> None:
        """Lo que se pide y, desde esa columna, su raya."""
        self.linea(que, ALTO)
        self.hoja.cell(self.fila, 1).alignment = Alignment(vertical="bottom")
        for columna in range(desde, len(self.columnas) + 1):
            self.hoja.cell(self.fila, columna).border = Border(bottom=RAYA)


def _lista(hoja: _Hoja, toma: Toma) -> int:
    """Contesta desde qué renglón va todo en la misma página."""
    for uno in toma["renglones"]:
        hoja.renglon([uno["n"], uno["codigo"], uno["descripcion"], uno["ubicacion"], uno["unidad"]])
    hoja.linea("")
    juntos = hoja.fila
    if piso := toma["seleccion"]["piso"]:
        hoja.linea("Lo que escojas en el almacén, para buscarlo después en la lista del cliente", bold=True)
        for _ in range(piso):
            hoja.renglon([])
    for que in ("Última entrada antes de contar, con su folio", "Última salida antes de contar, con su folio"):
        hoja.para_llenar(que, 4)
    for que in ("Contó: nombre, firma y hora", "Por el almacén: nombre y firma"):
        hoja.para_llenar(que, 4)
    return juntos


def _caja(hoja: _Hoja) -> int:
    for valor in VALORES:
        hoja.renglon([f"${con_comas(valor)}"])
    hoja.renglon(["Suma de billetes y monedas"])
    for que in ("Vales", "Comprobantes"):
        hoja.titulos([f"{que}: concepto y quién firma", "Fecha", "Importe"])
        for _ in range(PAPELITOS):
            hoja.renglon([])
    hoja.renglon(["Total de la caja"])
    hoja.linea("El dinero y los papeles se contaron frente a quien cuida la caja, y se le regresaron completos.", ALTO)
    juntos = hoja.fila
    for que in ("Contó: nombre, firma y hora", "Cuida la caja: nombre y firma"):
        hoja.para_llenar(que, 2)
    return juntos


def escribir(ruta: Path, trabajo: Path, toma: Toma) -> None:
    libro, de_caja = Workbook(), toma["tipo"] == ARQUEO
    empresa = razon_social(trabajo)
    suya = libro.worksheets[0]
    suya.title = "Para contar"
    columnas = DE_CAJA if de_caja else DE_LISTA
    hoja = _Hoja(suya, columnas, 22 if de_caja else ALTO)
    hoja.linea(empresa, size=11, bold=True)
    hoja.linea(f"Hoja para contar: {toma['titulo']}", 22, size=15, bold=True)
    cuantos = "" if de_caja else f" · {comun.plural(len(toma['renglones']), 'renglón', 'renglones')}"
    hoja.linea(f"{comun.que_es(toma)} del {comun.del_dia(toma)} · Ejercicio {toma['ejercicio']}{cuantos}", color=TENUE)
    hoja.linea("")
    hoja.titulos([columna.titulo for columna in columnas])
    titulos = hoja.fila
    juntos = _caja(hoja) if de_caja else _lista(hoja, toma)
    suya.freeze_panes = f"A{titulos + 1}"
    imprimir(suya, titulos, f"{empresa} · Hoja para contar · {toma['titulo']}", juntos=juntos)
    if de_caja:
        # Los vales llevan otros títulos.
        suya.print_title_rows = None
    libro.properties.creator = "Varemo"
    guardar(libro, ruta)
