"""Un papel en Excel con el formato del despacho.

    {"objetivo": "Comprobar que los saldos de bancos existen y son de la empresa",
     "procedimiento": ["Se comparó cada cuenta con su estado de cuenta", …],
     "hojas": [{
       "nombre": "Bancos",
       "columnas": ["Cuenta", "Según libros", "Según banco", "Diferencia"],
       "renglones": [{"celdas": ["Banco Uno 4521", 184250, 184250, {"formula": "=B{fila}-C{fila}"}],
                      "fuente": "Estado de cuenta diciembre.pdf, página 1"}],
       "total": true}],
     "conclusion": "Los saldos son correctos, salvo …"}

Sólo es fórmula lo que viene como `formula`: un texto de un cliente que empiece con = se queda en texto.
Una columna de piezas, días o facturas va además en `cuentan`: sus cifras se ven sin centavos.
En una fórmula, `{fila}` es su renglón; `{primera}` y `{ultima}`, los de su tabla; `{Bancos!B}`, la celda
del total de esa columna en otra hoja, y `{Bancos!B:Banco Uno 4521}`, la del renglón que empieza así.
"""

import math
import re
from datetime import date
from pathlib import Path
from typing import Any, NamedTuple

from openpyxl import Workbook
from openpyxl.cell.cell import ILLEGAL_CHARACTERS_RE, Cell
from openpyxl.styles import Alignment, Border, Font, PatternFill, Side
from openpyxl.utils import get_column_letter
from openpyxl.worksheet.worksheet import Worksheet

from cimientos.formato.formulas import revisada
from cimientos.formato.guardar import guardar
from expediente import Falla

LETRA, TINTA, TENUE, FONDO = "Calibri", "1F2937", "6B7280", "E5ECF4"
IMPORTE = '#,##0.00_);(#,##0.00);"–"??_)'
CUENTA = '#,##0_);(#,##0);"–"_)'
FECHA, PORCENTAJE = "dd/mm/yyyy", "0.0%"
RAYA, DOBLE = Side(style="thin", color="94A3B8"), Side(style="double", color="475569")
ANCHO_DE_TEXTO, ANCHO_DE_FUENTE = 42, 34
LARGO_DE_CELDA = 32_000
FUENTES = "Fuentes"
# A partir de aquí Excel le quita cifras a un número: una cuenta o un folio va como texto.
CIFRAS = 10**15


class Encabezado(NamedTuple):
    empresa: str
    papel: str
    rubro: str
    ejercicio: str
    preparo: str
    fecha: str


class _Tabla(NamedTuple):
    """Dónde quedó en su hoja, para que las demás la citen."""

    hoja: str
    titulos: int
    primera: int
    ultima: int
    total: int | None
    nombres: dict[str, int]


def _letra(**como: Any) -> Font:
    return Font(**{"name": LETRA, "size": 10, "color": TINTA, **como})


def _es_cifra(valor: Any) -> bool:
    return isinstance(valor, int | float) and not isinstance(valor, bool)


def poner_dato(celda: Cell, valor: Any) -> None:
    """Un dato, tal cual: nunca una fórmula."""
    celda.font = _letra()
    celda.alignment = Alignment(vertical="top", wrap_text=True)
    if _es_cifra(valor) and abs(valor) < CIFRAS:
        if not math.isfinite(valor):
            raise Falla("Hay una cifra que no es un número: revísala.")
        celda.value, celda.number_format = valor, IMPORTE
        celda.alignment = Alignment(vertical="top")
    elif isinstance(valor, bool):
        celda.value = "Sí" if valor else "No"
    elif valor is not None:
        texto = ILLEGAL_CHARACTERS_RE.sub(" ", str(valor))[:LARGO_DE_CELDA]
        if re.fullmatch(r"\d{4}-\d\d-\d\d", texto):
            try:
                celda.value, celda.number_format = date.fromisoformat(texto), FECHA
                celda.alignment = Alignment(vertical="top", horizontal="center")
                return
            except ValueError:
                pass
        celda.value = texto
        if celda.data_type != "s":
            celda.data_type, celda.quotePrefix = "s", True


def _nombre_de_hoja(pedido: Any, usados: set[str]) -> str:
    limpio = re.sub(r"[\[\]:*?/\\]", " ", str(pedido or "")).strip(" '")[:28] or "Hoja"
    nombre, n = limpio, 2
    while nombre.casefold() in usados:
        nombre, n = f"{limpio} {n}", n + 1
    usados.add(nombre.casefold())
    return nombre


def documento_de(fuente: str) -> tuple[str, str] | None:
    """El documento que cita y el lugar que se tomó de él; None si no cita ninguno."""
    partes = re.match(r"(.+?\.[A-Za-z]{3,4})\b[,;:]?\s*(.*)", fuente)
    return (partes[1], partes[2]) if partes else None


def hoja_de_fuentes(libro: Workbook, fuentes: dict[str, list[str]], celdas: dict[str, list[str]] | None = None) -> None:
    """
    La última: cada documento con lo que se tomó de él. `celdas`, las que salen de cada uno, va cuando no lo dice
    cada renglón.
    """
    if not fuentes:
        return
    hoja = libro.create_sheet(FUENTES)
    titulos = ["Documento", "Lo que se tomó", *(["Dónde se usó"] if celdas else [])]
    renglones = [
        [documento, "; ".join(lugares) or "Completo", *(["; ".join(celdas[documento])] if celdas else [])]
        for documento, lugares in fuentes.items()
    ]
    for letra, ancho in (("A", 52), ("B", 60), ("C", 34)):
        hoja.column_dimensions[letra].width = ancho
    poner_dato(hoja.cell(1, 1), FUENTES)
    hoja.cell(1, 1).font = _letra(size=15, bold=True)
    for fila, dichas in enumerate([titulos, *renglones], 3):
        for columna, valor in enumerate(dichas, 1):
            celda = hoja.cell(fila, columna)
            poner_dato(celda, valor)
            if fila == 3:
                celda.font, celda.fill = _letra(bold=True), PatternFill("solid", fgColor=FONDO)
    hoja.sheet_view.showGridLines = False
    hoja.page_setup.fitToHeight, hoja.sheet_properties.pageSetUpPr.fitToPage = 0, True


class _Libro:
    def __init__(self, encabezado: Encabezado, pedido: dict[str, Any]) -> None:
        self.encabezado, self.pedido = encabezado, pedido
        self.libro = Workbook()
        self.libro.remove(self.libro.active)
        self.fuentes: dict[str, list[str]] = {}
        self.tablas: dict[str, _Tabla] = {}

    # ---- Lo que rodea a la tabla ----

    def _arriba(self, hoja: Worksheet, ancho: int) -> int:
        e = self.encabezado
        renglones = (
            (e.empresa, _letra(size=11, bold=True)),
            (e.papel, _letra(size=15, bold=True)),
            (f"{e.rubro} · Ejercicio {e.ejercicio}", _letra(color=TENUE)),
        )
        firmas = (("Preparó", f"{e.preparo}, {e.fecha}"), ("Revisó", ""), ("Aprobó", ""))
        for fila, ((dicho, letra), (quien, nombre)) in enumerate(zip(renglones, firmas, strict=True), 1):
            poner_dato(hoja.cell(fila, 1), dicho)
            hoja.cell(fila, 1).font = letra
            hoja.cell(fila, 1).alignment = Alignment(vertical="center")
            etiqueta, firma = hoja.cell(fila, ancho - 1), hoja.cell(fila, ancho)
            etiqueta.value, etiqueta.font = quien, _letra(size=9, color=TENUE)
            etiqueta.alignment = Alignment(horizontal="right", vertical="center")
            poner_dato(firma, nombre or None)
            firma.border = Border(bottom=RAYA)
            firma.font = _letra(size=9)
            firma.alignment = Alignment("left", "center", indent=1)
        hoja.row_dimensions[2].height = 22
        return 5

    def _parrafo(self, hoja: Worksheet, fila: int, titulo: str, textos: list[str], ancho: int) -> int:
        poner_dato(hoja.cell(fila, 1), titulo)
        hoja.cell(fila, 1).font = _letra(bold=True)
        cabe = sum(hoja.column_dimensions[get_column_letter(c)].width for c in range(1, ancho + 1))
        for n, texto in enumerate(textos, 1):
            fila += 1
            dicho = f"{n}. {texto}" if len(textos) > 1 else texto
            poner_dato(hoja.cell(fila, 1), dicho)
            hoja.merge_cells(start_row=fila, start_column=1, end_row=fila, end_column=ancho)
            renglones = sum(math.ceil(max(1, len(r)) / (cabe * 1.05)) for r in dicho.split("\n"))
            hoja.row_dimensions[fila].height = 14 * renglones + 2
        return fila + 2

    # ---- La tabla ----

    def _ubicar(self, nombre: str, pedida: dict[str, Any], fila: int) -> _Tabla:
        renglones = pedida.get("renglones") or []
        primera = fila + 1
        ultima = primera + max(1, len(renglones)) - 1
        nombres = {str(r["celdas"][0]): primera + n for n, r in enumerate(renglones) if r["celdas"]}
        total = ultima + 1 if pedida.get("total") else None
        return _Tabla(nombre, fila, primera, ultima, total, nombres)

    def _formula(self, escrita: Any, tabla: _Tabla, fila: int) -> str:
        """Con sus lugares puestos. Los de otra hoja se saben porque todas ya tienen el suyo."""

        def lugar(hallado: re.Match[str]) -> str:
            dicho = hallado[1]
            if re.match(r'[-\d"]', dicho):
                return hallado[0]  # Una lista de valores, como {1,2}.
            propios = {"fila": fila, "primera": tabla.primera, "ultima": tabla.ultima}
            if dicho in propios:
                return str(propios[dicho])
            partes = re.fullmatch(r"(.+)!([A-Z]{1,2})(?::(.+))?", dicho)
            otra = self.tablas.get(partes[1].casefold()) if partes else None
            renglon = otra and (otra.nombres.get(partes[3]) if partes[3] else otra.total)  # type: ignore[index]
            if not otra or not renglon:
                raise Falla(f"Una fórmula cita {{{dicho}}} y no está: revisa su hoja y su renglón.")
            return f"'{otra.hoja.replace(chr(39), chr(39) * 2)}'!{partes[2]}{renglon}"  # type: ignore[index]

        con_lugares = re.sub(r"\{([^{}]+)\}", lugar, escrita) if isinstance(escrita, str) else escrita
        return revisada(con_lugares, self.libro.sheetnames)

    def _celda(self, celda: Cell, valor: Any, tabla: _Tabla) -> None:
        if isinstance(valor, dict):
            celda.value = self._formula(valor.get("formula"), tabla, celda.row)
            celda.number_format = PORCENTAJE if valor.get("tipo") == "porcentaje" else IMPORTE
            celda.font, celda.alignment = _letra(), Alignment(vertical="top")
        else:
            poner_dato(celda, valor)

    def _total(self, pedida: dict[str, Any]) -> list[Any]:
        """Con `true`, suma las columnas que llevan cifras."""
        if isinstance(pedida["total"], list):
            return pedida["total"]
        celdas: list[Any] = ["Total"]
        for n in range(1, len(pedida["columnas"])):
            columna = [r["celdas"][n] for r in pedida["renglones"] if len(r["celdas"]) > n]
            letra = get_column_letter(n + 1)
            suma = {"formula": f"=SUM({letra}{{primera}}:{letra}{{ultima}})"}
            de_cifras = any(_es_cifra(v) or isinstance(v, dict) for v in columna)
            celdas.append(suma if de_cifras else None)
        return celdas

    def _fuente(self, hoja: str, n: int, renglon: dict[str, Any]) -> str:
        fuente = str(renglon.get("fuente") or "").strip()
        if not fuente and any(map(_es_cifra, renglon["celdas"])):
            raise Falla(f"Al renglón {n} de “{hoja}” le falta decir de dónde salen sus cifras.")
        if documento := documento_de(fuente):
            lugares = self.fuentes.setdefault(documento[0], [])
            if documento[1] and documento[1] not in lugares:
                lugares.append(documento[1])
        return fuente

    def _tabla(self, hoja: Worksheet, tabla: _Tabla, pedida: dict[str, Any]) -> None:
        columnas = [*pedida["columnas"], "Fuente"]
        for n, titulo in enumerate(columnas, 1):
            celda = hoja.cell(tabla.titulos, n)
            poner_dato(celda, titulo)
            celda.font, celda.fill = _letra(bold=True), PatternFill("solid", fgColor=FONDO)
            celda.border = Border(top=RAYA, bottom=RAYA)
            celda.alignment = Alignment(horizontal="center", vertical="center", wrap_text=True)
        hoja.row_dimensions[tabla.titulos].height = 30
        for n, renglon in enumerate(pedida.get("renglones") or [], 1):
            fila = tabla.primera + n - 1
            if len(renglon["celdas"]) >= len(columnas):
                raise Falla(f"El renglón {n} de “{hoja.title}” tiene más celdas que columnas.")
            for columna, valor in enumerate(renglon["celdas"], 1):
                self._celda(hoja.cell(fila, columna), valor, tabla)
            fuente = hoja.cell(fila, len(columnas))
            poner_dato(fuente, self._fuente(hoja.title, n, renglon) or None)
            fuente.font = _letra(size=9, color=TENUE)
            fuente.alignment = Alignment("left", "top", wrap_text=True, indent=1)
            self._alto(hoja, fila, len(columnas))
        for columna in range(1, len(columnas) + 1):
            hoja.cell(tabla.ultima, columna).border = Border(bottom=RAYA)
        if tabla.total:
            for columna, valor in enumerate(self._total(pedida), 1):
                self._celda(hoja.cell(tabla.total, columna), valor, tabla)
        for columna, titulo in enumerate(columnas, 1):
            if titulo in (pedida.get("cuentan") or ()):
                for fila in range(tabla.primera, (tabla.total or tabla.ultima) + 1):
                    hoja.cell(fila, columna).number_format = CUENTA
        if tabla.total:
            for columna in range(1, len(columnas) + 1):
                celda = hoja.cell(tabla.total, columna)
                celda.font = _letra(bold=True)
                celda.border = Border(top=RAYA, bottom=DOBLE if celda.value is not None else None)

    def _alto(self, hoja: Worksheet, fila: int, ancho: int) -> None:
        """Excel no lo ajusta solo al abrir: el que ocupa su texto más largo."""
        renglones = 1
        for columna in range(1, ancho + 1):
            celda = hoja.cell(fila, columna)
            if isinstance(celda.value, str) and celda.data_type == "s":
                cabe = hoja.column_dimensions[celda.column_letter].width * (celda.font.size < 10 and 1.12 or 1)
                partes = celda.value.split("\n")
                renglones = max(renglones, sum(math.ceil(max(1, len(p)) / cabe) for p in partes))
        hoja.row_dimensions[fila].height = 13.5 * renglones + 2

    def _anchos(self, hoja: Worksheet, pedida: dict[str, Any]) -> None:
        for n, titulo in enumerate(pedida["columnas"]):
            columna = [r["celdas"][n] for r in pedida.get("renglones") or [] if len(r["celdas"]) > n]
            largo = max(
                (len(f"{v:,.2f}") + 3 if _es_cifra(v) else 16 if isinstance(v, dict) else len(str(v or "")) + 2)
                for v in [*columna, str(titulo)[:18]]
            )
            hoja.column_dimensions[get_column_letter(n + 1)].width = min(ANCHO_DE_TEXTO, max(13, largo))
        hoja.column_dimensions[get_column_letter(len(pedida["columnas"]) + 1)].width = ANCHO_DE_FUENTE
        # Que arriba quepan los nombres de la empresa y del papel antes de las firmas.
        suyas = [hoja.column_dimensions[get_column_letter(n)] for n in range(1, len(pedida["columnas"]))]
        titulo = max(len(self.encabezado.empresa) * 1.2, len(self.encabezado.papel) * 1.7)
        falta = titulo - sum(columna.width for columna in suyas)
        if suyas and falta > 0:
            suyas[0].width += falta

    # ---- El libro ----

    def _hoja(self, hoja: Worksheet, pedida: dict[str, Any], es_primera: bool) -> None:
        ancho = len(pedida["columnas"]) + 1
        self._anchos(hoja, pedida)
        fila = self._arriba(hoja, ancho)
        if es_primera:
            fila = self._parrafo(hoja, fila, "Objetivo", [self.pedido["objetivo"]], ancho)
            fila = self._parrafo(hoja, fila, "Lo que se hizo", self.pedido["procedimiento"], ancho)
        elif pedida.get("nota"):
            fila = self._parrafo(hoja, fila, "Nota", [str(pedida["nota"])], ancho)
        self.tablas[hoja.title.casefold()] = self._ubicar(hoja.title, pedida, fila)

    def _pie(self, hoja: Worksheet, pedida: dict[str, Any], es_primera: bool) -> None:
        tabla, ancho = self.tablas[hoja.title.casefold()], len(pedida["columnas"]) + 1
        fila = (tabla.total or tabla.ultima) + 2
        if es_primera:
            if pedida.get("nota"):
                fila = self._parrafo(hoja, fila, "Nota", [str(pedida["nota"])], ancho)
            self._parrafo(hoja, fila, "Conclusión", [self.pedido["conclusion"]], ancho)
        hoja.sheet_view.showGridLines = False
        if not es_primera:
            hoja.freeze_panes = hoja.cell(tabla.primera, 1)
            hoja.print_title_rows = f"{tabla.titulos}:{tabla.titulos}"
        hoja.page_setup.paperSize = hoja.PAPERSIZE_LETTER
        hoja.page_setup.orientation = "landscape" if ancho > 4 else "portrait"
        hoja.page_setup.fitToHeight, hoja.sheet_properties.pageSetUpPr.fitToPage = 0, True
        hoja.page_margins.left = hoja.page_margins.right = hoja.page_margins.top = 0.6
        hoja.oddFooter.left.text = re.sub("&", "&&", self.encabezado.papel)[:80]
        hoja.oddFooter.right.text = "Página &P de &N"

    def armar(self) -> None:
        usados: set[str] = {FUENTES.casefold()}
        hojas = []
        for pedida in self.pedido["hojas"]:
            hoja = self.libro.create_sheet(_nombre_de_hoja(pedida.get("nombre"), usados))
            self._hoja(hoja, pedida, not hojas)
            hojas.append((hoja, pedida))
        for n, (hoja, pedida) in enumerate(hojas):
            self._tabla(hoja, self.tablas[hoja.title.casefold()], pedida)
            self._pie(hoja, pedida, n == 0)
        hoja_de_fuentes(self.libro, self.fuentes)
        self.libro.properties.creator = "Varemo"
        self.libro.properties.title = self.encabezado.papel


def _revisar(pedido: Any) -> None:
    if not isinstance(pedido, dict):
        raise Falla("El papel va como un registro con su objetivo, sus hojas y su conclusión.")
    for campo, que in (("objetivo", str), ("procedimiento", list), ("conclusion", str), ("hojas", list)):
        if not isinstance(pedido.get(campo), que) or not pedido[campo]:
            raise Falla(f"Al papel le falta “{campo}”.")
    pedido["procedimiento"] = list(map(str, pedido["procedimiento"]))
    for n, hoja in enumerate(pedido["hojas"], 1):
        renglones = hoja.get("renglones") if isinstance(hoja, dict) else None
        columnas = hoja.get("columnas") if isinstance(hoja, dict) else None
        if not isinstance(renglones, list) or not isinstance(columnas, list) or len(columnas) < 2:
            raise Falla(f"La hoja {n} necesita sus columnas, dos por lo menos, y sus renglones.")
        if not all(isinstance(r, dict) and isinstance(r.get("celdas"), list) for r in renglones):
            raise Falla(f"Cada renglón de la hoja {n} lleva sus celdas y su fuente.")


def escribir(ruta: Path, encabezado: Encabezado, pedido: Any) -> dict[str, Any]:
    """Lo escribe y contesta lo calculado: los totales de cada hoja y los documentos que cita."""
    _revisar(pedido)
    libro = _Libro(encabezado, pedido)
    libro.armar()
    valores = guardar(libro.libro, ruta)
    totales = {}
    for tabla in libro.tablas.values():
        hoja = libro.libro[tabla.hoja]
        if tabla.total:
            totales[tabla.hoja] = {
                str(hoja.cell(tabla.titulos, c.column).value): valores.get((tabla.hoja, c.coordinate))
                for c in hoja[tabla.total]
                if _es_cifra(valores.get((tabla.hoja, c.coordinate)))
            }
    return {"totales": totales, "fuentes": list(libro.fuentes)}
