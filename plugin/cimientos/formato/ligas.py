"""Pone ligas en las celdas de un libro sin tocar nada más: sus fotos, sus gráficas y sus cuentas siguen ahí."""

import posixpath
import re
import zlib
from io import BytesIO
from typing import NamedTuple
from xml.etree import ElementTree
from xml.sax.saxutils import quoteattr
from zipfile import ZIP_DEFLATED, BadZipFile, ZipFile, ZipInfo

from expediente import Falla

_LIBRO = "{http://schemas.openxmlformats.org/spreadsheetml/2006/main}"
_OFICINA = "http://schemas.openxmlformats.org/officeDocument/2006/relationships"
_RELACIONES = "http://schemas.openxmlformats.org/package/2006/relationships"
# Lo que en una hoja va después de sus ligas.
_DESPUES = re.compile(
    r"<(?:printOptions|pageMargins|pageSetup|headerFooter|rowBreaks|colBreaks|customProperties|cellWatches"
    r"|ignoredErrors|smartTags|drawing|legacyDrawing|legacyDrawingHF|picture|oleObjects|controls|webPublishItems"
    r"|tableParts)\b"
)


class Liga(NamedTuple):
    hoja: str
    celda: str
    url: str
    pista: str
    # Se ve como liga; sin esto, la cifra conserva su letra.
    azul: bool


def _hojas(libro: ZipFile) -> dict[str, str]:
    """De cada hoja, su parte del archivo."""
    relaciones = ElementTree.fromstring(libro.read("xl/_rels/workbook.xml.rels"))
    partes = {uno.get("Id"): posixpath.join("/xl", str(uno.get("Target"))).lstrip("/") for uno in relaciones}
    hojas = ElementTree.fromstring(libro.read("xl/workbook.xml")).iter(f"{_LIBRO}sheet")
    return {str(hoja.get("name")): partes[hoja.get(f"{{{_OFICINA}}}id")] for hoja in hojas}


class _Estilos:
    """El mismo estilo de una celda, con letra de liga."""

    def __init__(self, dicho: str) -> None:
        self._dicho, self._azules = dicho, dict[int, int]()
        self._letras = self._lista("fonts", "font")
        self._celdas = self._lista("cellXfs", "xf")

    def _lista(self, cual: str, uno: str) -> list[str]:
        dentro = re.search(rf"<{cual}\b[^>]*>(.*?)</{cual}>", self._dicho, re.DOTALL)
        return re.findall(rf"<{uno}\b[^>]*/>|<{uno}\b.*?</{uno}>", dentro[1], re.DOTALL) if dentro else []

    def azul(self, estilo: int) -> int:
        if estilo not in self._azules and estilo < len(self._celdas):
            celda = self._celdas[estilo]
            letra = self._letras[int((re.search(r'fontId="(\d+)"', celda) or [0, "0"])[1])]
            dentro = re.sub(r"^<font\b[^>]*>|</font>$|<color\b[^>]*/>|<u\b[^>]*/>", "", letra)
            self._letras.append(f'<font>{dentro}<color rgb="FF0563C1"/><u/></font>')
            celda = re.sub(r'fontId="\d+"', f'fontId="{len(self._letras) - 1}"', celda)
            self._celdas.append(celda)
            self._azules[estilo] = len(self._celdas) - 1
        return self._azules.get(estilo, estilo)

    def texto(self) -> str:
        dicho = self._dicho
        for cual, lista in (("fonts", self._letras), ("cellXfs", self._celdas)):
            nueva = f'<{cual} count="{len(lista)}">{"".join(lista)}</{cual}>'
            dicho = re.sub(rf"<{cual}\b[^>]*>.*?</{cual}>", lambda _, n=nueva: n, dicho, count=1, flags=re.DOTALL)
        return dicho


def _en_la_hoja(hoja: str, ligas: list[tuple[str, Liga]], estilos: _Estilos) -> str:
    for _, liga in ligas:
        if liga.azul:
            celda = re.search(rf'<c r="{liga.celda}"[^>]*?>', hoja)
            estilo = celda and re.search(r' s="(\d+)"', celda[0])
            if celda and estilo:
                nueva = celda[0].replace(estilo[0], f' s="{estilos.azul(int(estilo[1]))}"')
                hoja = hoja[: celda.start()] + nueva + hoja[celda.end() :]
    dichas = "".join(
        f'<hyperlink xmlns:r="{_OFICINA}" ref="{liga.celda}" r:id="{id}" tooltip={quoteattr(liga.pista[:250])}/>'
        for id, liga in ligas
    )
    if "</hyperlinks>" in hoja:
        # Una celda no puede llevar a dos lados.
        for _, liga in ligas:
            hoja = re.sub(rf'<hyperlink\b[^>]*\bref="{liga.celda}"[^>]*/>', "", hoja)
        return hoja.replace("</hyperlinks>", f"{dichas}</hyperlinks>", 1)
    datos = hoja.index("</sheetData>") if "</sheetData>" in hoja else hoja.index("<sheetData/>")
    despues = _DESPUES.search(hoja, datos)
    lugar = despues.start() if despues else hoja.rindex("</worksheet>")
    return f"{hoja[:lugar]}<hyperlinks>{dichas}</hyperlinks>{hoja[lugar:]}"


def _en_sus_relaciones(antes: str | None, ligas: list[tuple[str, Liga]]) -> str:
    # Un libro que ya las llevaba: sus números no se repiten.
    for id, _ in ligas:
        antes = antes and re.sub(rf'<Relationship\b[^>]*\bId="{id}"[^>]*/>', "", antes)
    dichas = "".join(
        f'<Relationship Id="{id}" Type="{_OFICINA}/hyperlink" Target={quoteattr(liga.url)} TargetMode="External"/>'
        for id, liga in ligas
    )
    if antes and "</Relationships>" in antes:
        return antes.replace("</Relationships>", f"{dichas}</Relationships>", 1)
    return (
        '<?xml version="1.0" encoding="UTF-8" standalone="yes"?>\n'
        f'<Relationships xmlns="{_RELACIONES}">{dichas}</Relationships>'
    )


def poner(contenido: bytes, ligas: list[Liga]) -> bytes:
    if not ligas:
        return contenido
    listo = BytesIO()
    try:
        with ZipFile(BytesIO(contenido)) as libro, ZipFile(listo, "w") as nuevo:
            partes, estilos = dict[str, str](), _Estilos(libro.read("xl/styles.xml").decode())
            for titulo, parte in _hojas(libro).items():
                hoja = libro.read(parte).decode()
                suyas = [(f"varemo{n}", liga) for n, liga in enumerate(ligas) if liga.hoja == titulo]
                if not suyas:
                    continue
                carpeta, nombre = posixpath.split(parte)
                relaciones = f"{carpeta}/_rels/{nombre}.rels"
                antes = libro.read(relaciones).decode() if relaciones in libro.namelist() else None
                partes[parte] = _en_la_hoja(hoja, suyas, estilos)
                partes[relaciones] = _en_sus_relaciones(antes, suyas)
            partes["xl/styles.xml"] = estilos.texto()
            for una in libro.infolist():
                nuevo.writestr(una, partes.pop(una.filename, None) or libro.read(una))
            for nombre, dicho in partes.items():
                # Sin su hora, dos veces lo mismo da los mismos bytes: así se sabe si alguien lo cambió.
                nuevo.writestr(ZipInfo(nombre, (1980, 1, 1, 0, 0, 0)), dicho, ZIP_DEFLATED)
    except (BadZipFile, KeyError, ValueError, RuntimeError, zlib.error, ElementTree.ParseError) as error:
        raise Falla("Ese libro no se pudo leer.") from error
    return listo.getvalue()
