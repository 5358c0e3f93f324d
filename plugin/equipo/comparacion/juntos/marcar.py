"""Lo distinto, con fondo de color en una copia pasajera de cada papel: el mismo color en los dos.

Así se ve dónde está en cada uno, y el color dice en qué lugar de la página cayó.
"""

from collections.abc import Iterator, Mapping
from io import BytesIO
from typing import Any, NamedTuple
from xml.etree import ElementTree
from xml.etree.ElementTree import Element, SubElement
from zipfile import ZipFile

from openpyxl.utils import get_column_letter
from openpyxl.utils.cell import column_index_from_string, coordinate_from_string

from cimientos.formato.abrir import abrir_word
from cimientos.formato.comprimido import NO_SE_LEE
from cimientos.formato.lectura.word import renglones_de
from cimientos.formato.leer import dichos_de_word
from cimientos.formato.partes import hojas, reescribir
from cimientos.formato.rangos import orillas
from expediente import Falla

Color = tuple[int, int, int]
_CLAROS: tuple[Color, ...] = (
    (255, 232, 140),
    (186, 232, 196),
    (188, 216, 255),
    (255, 206, 186),
    (222, 204, 250),
    (176, 234, 234),
)
# En una página de PDF no cabe más, en puntos: de una hoja más larga se dejan tantos renglones.
_CABE = 13_000
_SE_DEJAN = 700
_CABEZA = 8
_LIBRO = "{http://schemas.openxmlformats.org/spreadsheetml/2006/main}"


class Lugar(NamedTuple):
    hoja: str
    # Una celda, o “Párrafo 12”.
    donde: str


def color(numero: int) -> Color:
    """El de esa marca, que no se repite: a simple vista vuelven a empezar, y por dentro cada uno es otro."""
    rojo, verde, azul = _CLAROS[numero % len(_CLAROS)]
    return rojo, verde, azul - numero // len(_CLAROS)


def _en_hexa(numero: int) -> str:
    return "".join(f"{parte:02X}" for parte in color(numero))


def marcar(tipo: str, contenido: bytes, marcas: Mapping[int, Lugar]) -> tuple[bytes, list[str]]:
    """También cuáles hojas no caben enteras."""
    return (_en_word(contenido, marcas), []) if tipo == ".docx" else _en_excel(contenido, marcas)


class _Formas:
    """Los estilos del libro, con los de cada marca."""

    def __init__(self, libro: ZipFile) -> None:
        self.raiz = ElementTree.fromstring(libro.read("xl/styles.xml"))
        self._fondos, self._formas = (self.raiz.find(f"{_LIBRO}{cual}") for cual in ("fills", "cellXfs"))

    def con_fondo(self, forma: int, numero: int) -> int:
        """La misma forma, con el color de esa marca."""
        if self._fondos is None or self._formas is None:
            raise ValueError("sin estilos")
        fondo = SubElement(SubElement(self._fondos, f"{_LIBRO}fill"), f"{_LIBRO}patternFill", patternType="solid")
        SubElement(fondo, f"{_LIBRO}fgColor", rgb=f"FF{_en_hexa(numero)}")
        nueva = ElementTree.fromstring(ElementTree.tostring(self._formas[forma]))
        nueva.set("fillId", str(len(self._fondos) - 1))
        nueva.set("applyFill", "1")
        self._formas.append(nueva)
        for lista in (self._fondos, self._formas):
            lista.set("count", str(len(lista)))
        return len(self._formas) - 1


def _en_su_orden(lista: Element, etiqueta: str, lugar: str, orden: Any) -> Element:
    """La fila o la celda de ese lugar; si está vacía la hoja no la trae, y se pone donde va."""
    antes = 0
    for uno in lista:
        suyo = uno.get("r") or ""
        if suyo == lugar:
            return uno
        antes += orden(suyo) < orden(lugar)
    nuevo = Element(f"{_LIBRO}{etiqueta}", r=lugar)
    lista.insert(antes, nuevo)
    return nuevo


def _columna(celda: str) -> int:
    return column_index_from_string(coordinate_from_string(celda)[0])


def _unidas(raiz: Element) -> list[tuple[int, int, int, int]]:
    return [orillas(unida.get("ref") or "A1") for unida in raiz.iter(f"{_LIBRO}mergeCell")]


def _primera(raiz: Element, celda: str) -> str:
    """De unas celdas combinadas sólo se ve la primera."""
    columna, fila = _columna(celda), coordinate_from_string(celda)[1]
    for c1, f1, c2, f2 in _unidas(raiz):
        if c1 <= columna <= c2 and f1 <= fila <= f2:
            return f"{get_column_letter(c1)}{f1}"
    return celda


def _que_quepan(raiz: Element, datos: Element) -> None:
    """LibreOffice corta la página donde empiezan las últimas celdas combinadas: un espacio después de ellas la alarga."""
    unidas = _unidas(raiz)
    if not unidas:
        return
    ultima, columna = max(una[3] for una in unidas) + 1, min(max(una[2] for una in unidas), 60)
    if any(int(fila.get("r") or 0) >= ultima for fila in datos):
        return
    celda = f"{get_column_letter(columna)}{ultima}"
    suya = _en_su_orden(_en_su_orden(datos, "row", str(ultima), int), "c", celda, _columna)
    suya.set("t", "inlineStr")
    SubElement(SubElement(suya, f"{_LIBRO}is"), f"{_LIBRO}t").text = "\u00a0"


def _acortar(datos: Element, marcadas: set[int]) -> bool:
    """De una hoja muy larga, sus primeros renglones y los que están junto a lo marcado."""
    if sum(float(fila.get("ht") or 15) for fila in datos) < _CABE:
        return False
    cerca = min(_SE_DEJAN // (2 * len(marcadas) + 1), 30) if marcadas else 0
    primeros = _CABEZA if marcadas else _SE_DEJAN
    siguen = {fila + n for fila in marcadas for n in range(-cerca, cerca + 1)}
    for fila in datos:
        numero = int(fila.get("r") or 0)
        if numero > primeros and numero not in siguen:
            fila.set("hidden", "1")
    return True


def _en_excel(contenido: bytes, marcas: Mapping[int, Lugar]) -> tuple[bytes, list[str]]:
    largas: list[str] = []

    def nuevas(libro: ZipFile) -> dict[str, bytes]:
        formas, partes = _Formas(libro), {}
        for nombre, parte in hojas(libro).items():
            suyas = {numero: lugar.donde for numero, lugar in marcas.items() if lugar.hoja == nombre}
            raiz = ElementTree.fromstring(libro.read(parte))
            datos = raiz.find(f"{_LIBRO}sheetData")
            if datos is None:
                continue
            for numero, dicha in suyas.items():
                celda = _primera(raiz, dicha)
                fila = _en_su_orden(datos, "row", str(coordinate_from_string(celda)[1]), int)
                suya = _en_su_orden(fila, "c", celda, _columna)
                suya.set("s", str(formas.con_fondo(int(suya.get("s") or 0), numero)))
            _que_quepan(raiz, datos)
            if _acortar(datos, {coordinate_from_string(dicha)[1] for dicha in suyas.values()}):
                largas.append(nombre)
            partes[parte] = ElementTree.tostring(raiz)
        return {**partes, "xl/styles.xml": ElementTree.tostring(formas.raiz)}

    return reescribir(contenido, nuevas), largas


def _renglones(documento: Any) -> Iterator[Any]:
    """Como se cuentan al leerlo: un párrafo con saltos son varios."""
    for dicho in dichos_de_word(renglones_de(documento.element.body, documento.styles.element)):
        yield from [dicho.elemento] * (dicho.texto.count("\n") + 1)


def _en_word(contenido: bytes, marcas: Mapping[int, Lugar]) -> bytes:
    from docx.oxml import OxmlElement
    from docx.oxml.ns import qn

    try:
        documento = abrir_word(BytesIO(contenido))
    except NO_SE_LEE as error:
        raise Falla("Ese documento no se pudo leer.") from error
    partes = dict(enumerate(_renglones(documento), 1))
    for numero, (_, donde) in marcas.items():
        parte = partes.get(int(donde.rpartition(" ")[2]))
        for parrafo in parte.iter(qn("w:p")) if parte is not None else ():
            propiedades = parrafo.get_or_add_pPr()
            for viejo in propiedades.findall(qn("w:shd")):
                propiedades.remove(viejo)
            fondo = OxmlElement("w:shd")
            for cual, valor in (("val", "clear"), ("color", "auto"), ("fill", _en_hexa(numero))):
                fondo.set(qn(f"w:{cual}"), valor)
            propiedades.append(fondo)
    hecho = BytesIO()
    documento.save(hecho)
    return hecho.getvalue()
