"""Las partes de un libro ya hecho: se cambian unas y lo demás queda igual, con sus fotos y sus cuentas."""

import posixpath
import re
from collections.abc import Callable, Mapping
from hashlib import sha256
from html import unescape
from io import BytesIO
from xml.etree import ElementTree
from zipfile import ZIP_DEFLATED, ZipFile, ZipInfo

from cimientos.formato.comprimido import ENTERO, NO_SE_LEE, Comprimido
from cimientos.formato.lectura.elementos import atributo, todos
from expediente import Falla

OFICINA = "http://schemas.openxmlformats.org/officeDocument/2006/relationships"
# Lo que SharePoint le agrega a un archivo de Office al recibirlo: qué es en su biblioteca, no lo que dice.
_PROPIEDADES = ("docProps/", "customXml/", "docMetadata/")
_TIPOS = "[Content_Types].xml"
_NO_LO_ABREN = re.compile(r"/(?:customXml|(?:custom|core|extended)-properties|classificationlabels)$")


def la_principal(libro: ZipFile, casi_siempre: str) -> str:
    """La parte por la que lo abren Excel y Word: cada programa le pone el nombre que quiere."""
    if "_rels/.rels" in libro.namelist():
        for una in ElementTree.fromstring(libro.read("_rels/.rels")):
            if posixpath.basename(una.get("Type", "")) == "officeDocument":
                return posixpath.normpath("/" + una.get("Target", "")).lstrip("/")
    return casi_siempre


def hojas(libro: ZipFile) -> dict[str, str]:
    """De cada hoja, su parte del archivo. De una macro que alguien borró puede quedar su hoja en la lista."""
    relaciones = ElementTree.fromstring(libro.read("xl/_rels/workbook.xml.rels"))
    partes = {uno.get("Id"): posixpath.join("/xl", str(uno.get("Target"))).lstrip("/") for uno in relaciones}
    suyas = todos(ElementTree.fromstring(libro.read("xl/workbook.xml")), "sheet")
    return {str(hoja.get("name")): partes[cual] for hoja in suyas if (cual := atributo(hoja, "id")) in partes}


def atributos(dicho: str) -> dict[str, str]:
    """Los de una etiqueta, como está escrita."""
    return {nombre: unescape(valor) for nombre, valor in re.findall(r'([\w:]+)="([^"]*)"', dicho)}


def reescribir(contenido: bytes, nuevas: Callable[[ZipFile], Mapping[str, str | bytes]]) -> bytes:
    """`nuevas` contesta las partes que cambian."""
    listo = BytesIO()
    try:
        with Comprimido(BytesIO(contenido), ENTERO) as libro, ZipFile(listo, "w") as nuevo:
            partes = dict(nuevas(libro))
            for una in libro.infolist():
                nuevo.writestr(una, partes.pop(una.filename, None) or libro.read(una))
            for nombre, dicho in partes.items():
                # Sin su hora, dos veces lo mismo da los mismos bytes: así se sabe si alguien lo cambió.
                nuevo.writestr(ZipInfo(nombre, (1980, 1, 1, 0, 0, 0)), dicho, ZIP_DEFLATED)
    except NO_SE_LEE as error:
        raise Falla("Ese libro no se pudo leer.") from error
    return listo.getvalue()


def _sin_propiedades(nombre: str, dicho: bytes) -> bytes:
    """De lo que junta las partes, sólo lo que lleva a lo que se lee."""
    if nombre != _TIPOS and not nombre.endswith(".rels"):
        return dicho
    suyas = [sorted(una.attrib.items()) for una in ElementTree.fromstring(dicho) if not _es_de_propiedades(una)]
    return repr(sorted(suyas)).encode()


def _es_de_propiedades(una: ElementTree.Element) -> bool:
    parte = una.get("PartName")
    sin_parte = una.tag.endswith("}Default")
    return (
        sin_parte or bool(_NO_LO_ABREN.search(una.get("Type", ""))) or str(parte).lstrip("/").startswith(_PROPIEDADES)
    )


def por_dentro(contenido: bytes) -> str:
    """
    La huella de lo que trae un libro o un documento, sin las propiedades que le pone SharePoint; con ellas, si de ahí sale algo
    de lo que se lee. Vacía si no se deja abrir.
    """
    suma, propiedades, salen = sha256(), sha256(), False
    try:
        with Comprimido(BytesIO(contenido)) as libro:
            nombres = sorted(libro.namelist())
            if len({*nombres}) < len(nombres):
                return ""
            for nombre in nombres:
                dicho = _sin_propiedades(nombre, libro.read(nombre))
                salen = salen or b"dataBinding" in dicho
                cual = propiedades if nombre.startswith(_PROPIEDADES) else suma
                cual.update(f"{nombre} {sha256(dicho).hexdigest()}\n".encode())
    except NO_SE_LEE:
        return ""
    return sha256(f"{suma.hexdigest()} {salen and propiedades.hexdigest()}".encode()).hexdigest()
