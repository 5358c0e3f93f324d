"""Lo que la gente marca en un papel sin cambiar lo que dice: celdas de color, negritas, rayas, letras rojas.

No cuenta para saber si un papel aprobado sigue igual, pero quien lo puso lo busca ahí. Cada programa escribe a su manera los
mismos colores: aquí son los que se ven.
"""

import re
from collections.abc import Iterator
from io import BytesIO
from itertools import groupby
from operator import itemgetter
from xml.etree.ElementTree import Element, fromstring, iterparse
from zipfile import ZipFile

from cimientos.formato.abrir import ENTERO, NO_SE_LEE, Comprimido, NoCabe
from cimientos.formato.lectura.colores import color_de, tema_de
from cimientos.formato.lectura.elementos import atributo, hijo_de, hijos_de, prendido, relaciones, sin_espacio, texto_de
from cimientos.formato.lectura.excel import con_lugares, hojas_de, una_por_una
from cimientos.formato.partes import la_principal
from expediente import Falla

NEGRO, BLANCO = "000000", "FFFFFF"
# El de una liga lo pone la copia del legajo, subrayado, en lugar del que tenía la celda.
DE_LIGA = "0563C1"
LIGA, VACIA = "liga", "vacía"
_LADOS = ("left", "right", "top", "bottom")
# De cada lugar, lo que tiene puesto: {"Bancos!B7": {"fondo FFFF00", "negrita"}}
Marcas = dict[str, frozenset[str]]
_SIN_NADA = frozenset({VACIA})
_COLOR = re.compile("[0-9A-F]{6}")


def marcas_de(tipo: str, contenido: bytes) -> Marcas:
    """De un archivo que no es de Excel ni de Word, ninguna."""
    leer = _LECTORES.get(tipo.lower())
    if leer is None:
        return {}
    try:
        with Comprimido(BytesIO(contenido), ENTERO) as partes:
            return dict(leer(partes))
    except NoCabe:
        raise
    except (*NO_SE_LEE, IndexError) as error:
        raise Falla("No se pudo abrir para ver sus marcas: está dañado o tiene contraseña.") from error


def _es_casi(una: str, otra: str) -> bool:
    """El mismo color, que cada programa redondea a su manera."""
    (cual, _, color), (de_la_otra, _, su_color) = una.rpartition(" "), otra.rpartition(" ")
    if cual != de_la_otra or not (_COLOR.fullmatch(color) and _COLOR.fullmatch(su_color)):
        return False
    return all(abs(int(color[n : n + 2], 16) - int(su_color[n : n + 2], 16)) <= 2 for n in (0, 2, 4))


def _son_las_mismas(una: frozenset[str], otra: frozenset[str]) -> bool:
    distintas = {
        marca for marca in una ^ otra if not any(_es_casi(marca, suya) for suya in una ^ otra if suya != marca)
    }
    if VACIA in una | otra:
        # Sin nada escrito no se ve su letra, y hay programas que le ponen la de su renglón. En la copia ahí puede ir una firma.
        return not any(marca.startswith(("fondo", "raya")) for marca in distintas)
    if LIGA in una | otra:
        return not any(marca != LIGA and not marca.startswith("letra") for marca in distintas)
    return not distintas


def mismas_marcas(tipo: str, una: bytes, otra: bytes) -> bool:
    """Celda por celda. Las ligas y las firmas que lleva la copia de un papel no son marcas de nadie."""
    if una == otra:
        return True
    suyas, otras = marcas_de(tipo, una), marcas_de(tipo, otra)
    nada = frozenset() if tipo.lower() == ".docx" else _SIN_NADA
    return all(_son_las_mismas(suyas.get(lugar, nada), otras.get(lugar, nada)) for lugar in suyas.keys() | otras.keys())


# Un libro


def _de_la_letra(letra: Element, tema: list[str]) -> Iterator[str]:
    color = color_de(hijo_de(letra, "color"), NEGRO, tema)
    if color == DE_LIGA:
        yield LIGA
    elif color != NEGRO:
        yield f"letra {color}"
    if prendido(letra, "u") and color != DE_LIGA:
        yield "letra subrayada"
    yield from (nombre for clave, nombre in (("b", "negrita"), ("i", "cursiva")) if prendido(letra, clave))


def _del_fondo(fondo: Element, tema: list[str]) -> Iterator[str]:
    trama = hijo_de(fondo, "patternFill")
    if trama is not None and trama.get("patternType") == "solid":
        color = color_de(hijo_de(trama, "fgColor"), BLANCO, tema)
        if color != BLANCO:
            yield f"fondo {color}"


def _de_cada_estilo(partes: ZipFile, suyos: str) -> list[frozenset[str]]:
    raiz, tema = fromstring(partes.read(suyos)), tema_de(partes)
    letras = [{*_de_la_letra(una, tema)} for una in hijo_de(raiz, "fonts") or ()]
    fondos = [{*_del_fondo(uno, tema)} for uno in hijo_de(raiz, "fills") or ()]
    rayas = [
        {
            f"raya {lado}"
            for lado in _LADOS
            if (suya := hijo_de(una, lado)) is not None and suya.get("style", "none") != "none"
        }
        for una in hijo_de(raiz, "borders") or ()
    ]
    return [
        frozenset(
            letras[int(uno.get("fontId", 0))] | fondos[int(uno.get("fillId", 0))] | rayas[int(uno.get("borderId", 0))]
        )
        for uno in hijo_de(raiz, "cellXfs") or ()
    ]


def _libro(partes: ZipFile) -> Iterator[tuple[str, frozenset[str]]]:
    por_tipo = dict(relaciones(partes, la_principal(partes, "xl/workbook.xml")).values())
    estilos, tema = _de_cada_estilo(partes, por_tipo["styles"]) if "styles" in por_tipo else [], tema_de(partes)
    vacias = [uno | _SIN_NADA for uno in estilos]
    for nombre, _, ruta in hojas_de(partes):
        numero = 0
        with partes.open(ruta) as abierta:
            for _, uno in iterparse(abierta):
                que = sin_espacio(uno.tag)
                if que == "mergeCell":
                    yield from ((f"{nombre}!{celda}", _SIN_NADA) for celda in una_por_una(uno.get("ref", "A1"))[1:])
                elif que == "tabColor":
                    yield nombre, frozenset({f"fondo de su pestaña {color_de(uno, '', tema)}"})
                elif que == "row":
                    numero = con_lugares(uno, numero)
                    for c in uno:
                        if (cual := int(c.get("s", 0))) < len(estilos):
                            vacia = not any(sin_espacio(dicho.tag) in ("v", "f", "is") for dicho in c)
                            yield f"{nombre}!{c.get('r', '')}", vacias[cual] if vacia else estilos[cual]
                    uno.clear()


# Un documento


def _de_la_corrida(r: Element) -> frozenset[str]:
    como = hijo_de(r, "rPr")
    dichas = {cual: hijo_de(como, cual) for cual in ("highlight", "color", "shd")}
    valores = {
        cual: atributo(uno, "fill" if cual == "shd" else "val").upper()
        for cual, uno in dichas.items()
        if uno is not None
    }
    con_color = {
        f"{cual} {valor}" for cual, valor in valores.items() if valor not in ("", "AUTO", "NONE", NEGRO, DE_LIGA)
    }
    return frozenset(con_color | {cual for cual in ("b", "i") if prendido(como, cual)})


def _documento(partes: ZipFile) -> Iterator[tuple[str, frozenset[str]]]:
    """De qué letra a cuál de cada párrafo: una frase la parte cada programa donde quiere."""
    raiz = fromstring(partes.read(la_principal(partes, "word/document.xml")))
    for n, parrafo in enumerate(uno for uno in raiz.iter() if sin_espacio(uno.tag) == "p"):
        corridas = [(_de_la_corrida(una), len(texto_de(una))) for una in parrafo.iter() if sin_espacio(una.tag) == "r"]
        van = 0
        for suyas, juntas in groupby((una for una in corridas if una[1]), key=itemgetter(0)):
            desde, van = van, van + sum(largo for _, largo in juntas)
            if suyas:
                yield f"párrafo {n}, letras {desde} a {van}", suyas


_LECTORES = {".xlsx": _libro, ".xlsm": _libro, ".docx": _documento}
