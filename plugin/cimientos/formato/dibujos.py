"""Lo dibujado en un libro que alguien más hizo: su logotipo, sus cuadros de texto, sus gráficas, sus comentarios y la foto de
su encabezado.

La biblioteca que escribe libros sólo conoce algunas de esas cosas, y pierde las demás: aquí pasan enteras, como estaban.
Lo que en ellas llama afuera no pasa. Con ellas va lo demás que perdería de cada hoja (`de_la_hoja.py`).
"""

import posixpath
import re
from collections.abc import Collection
from io import BytesIO
from pathlib import Path
from xml.sax.saxutils import quoteattr
from zipfile import ZipFile

from openpyxl import Workbook

from cimientos.formato.partes import OFICINA, atributos, hojas, reescribir

# En la hoja, cada clase va antes que cualquiera de éstas: con otro orden, Excel dice que el libro está dañado.
_DESPUES = ("picture", "oleObjects", "controls", "webPublishItems", "tableParts", "extLst")
CLASES = {
    "drawing": ("legacyDrawing", "legacyDrawingHF", *_DESPUES),
    "legacyDrawing": ("legacyDrawingHF", *_DESPUES),
    "legacyDrawingHF": _DESPUES,
    "picture": _DESPUES[1:],
}
_LIBRO = "xl/workbook.xml"
# Lo que dice un comentario y lo que le contestaron: la hoja no los nombra.
_COMENTARIOS = ("/comments", "/threadedComment")
# Una casilla, un archivo pegado y su dibujo. Un control que es un programa no pasa.
_DE_UN_OBJETO = ("/ctrlProp", "/oleObject", "/package", "/image")
# Una foto puesta en una celda: la guarda el libro, y la celda, que para otros programas es un error, sólo dice cuál.
_SU_FOTO = re.compile(r'<c r="([A-Z]+\d+)"[^>]*?( vm="\d+")')
_UN_ERROR = re.compile(r'(<c r="([A-Z]+\d+)"[^>]*)(><v>#VALUE!</v>)')
_DE_LAS_FOTOS = re.compile(r"/(?:sheetMetadata|richValueRel|rdRichValue\w*)$")
_RELACION = re.compile(r"<(?:\w+:)?Relationship\b[^>]*>")
# Un botón o un filtro cuelga de su hoja, que se escribe de nuevo sin él.
_DE_LA_HOJA = re.compile(
    r"<mc:AlternateContent\b(?:(?!</mc:AlternateContent>).)*?(?:compatExt|[sS]licer)\b.*?</mc:AlternateContent>",
    re.DOTALL,
)
_MACRO = re.compile(r'\bmacro="[^"]+"')
# Junto a los comentarios también están los botones.
_BOTON = re.compile(r'<v:shape\b(?:(?!</v:shape>).)*?ObjectType="(?!Note")(?:(?!</v:shape>).)*</v:shape>', re.DOTALL)
# Lo que una gráfica toma de otro libro: `[1]Ventas!B2`.
_DE_OTRO_LIBRO = re.compile(
    r"<((?:\w+:)?)(num|str)Ref><\1f>[^<]*\[[^<]*</\1f><\1\2Cache>((?:(?!</\1\2Ref>).)*)</\1\2Cache>.*?</\1\2Ref>",
    re.DOTALL,
)
_SU_NOMBRE = re.compile(r"<((?:\w+:)?)tx><\1strLit>.*?(<\1v>[^<]*</\1v>).*?</\1strLit></\1tx>", re.DOTALL)


def _de(parte: str) -> str:
    """Donde están las relaciones de una parte."""
    carpeta, nombre = posixpath.split(parte)
    return f"{carpeta}/_rels/{nombre}.rels"


def _relaciones(libro: ZipFile, parte: str) -> dict[str, dict[str, str]]:
    if _de(parte) not in libro.namelist():
        return {}
    dichas = map(atributos, _RELACION.findall(libro.read(_de(parte)).decode()))
    return {una["Id"]: una for una in dichas}


def _alla(parte: str, destino: str) -> str:
    return posixpath.normpath(posixpath.join("/", posixpath.dirname(parte), destino)).lstrip("/")


def _sin_salidas(dicho: str, salen: list[str], figuras: Collection[str]) -> str:
    """
    Sin lo que se abre de otro lado: la liga de una figura, una foto que se baja. Una gráfica con datos de otro libro se
    queda con los últimos. `figuras`: las que siguen colgando de su hoja.
    """

    def si_sigue(una: re.Match[str]) -> str:
        return una[0] if any(numero in figuras for numero in re.findall(r'"_x0000_s(\d+)"', una[0])) else ""

    dicho = _MACRO.sub('macro=""', _BOTON.sub(si_sigue, _DE_LA_HOJA.sub(si_sigue, dicho)))
    dicho = _SU_NOMBRE.sub(r"<\1tx>\2</\1tx>", _DE_OTRO_LIBRO.sub(r"<\1\2Lit>\3</\1\2Lit>", dicho))
    for id in map(re.escape, salen):
        dicho = re.sub(
            rf'<(\w+:(?:hlink\w+|externalData))\b[^>]*"{id}"[^>]*(?:/>|>.*?</\1>)', "", dicho, flags=re.DOTALL
        )
        dicho = re.sub(rf'\s\w+:link="{id}"', "", dicho)
    return dicho


def _juntar(libro: ZipFile, parte: str, partes: dict[str, str | bytes], figuras: Collection[str] = ()) -> None:
    """Esa parte y todo lo que usa."""
    if parte in partes or parte not in libro.namelist():
        return
    suyas, dicho = _relaciones(libro, parte), libro.read(parte)
    salen = [id for id, una in suyas.items() if una.get("TargetMode") == "External"]
    # En latin-1 cualquier byte va y vuelve igual: hay partes viejas que no dicen en qué letra están.
    es_texto = parte.endswith((".xml", ".vml"))
    partes[parte] = _sin_salidas(dicho.decode("latin-1"), salen, figuras).encode("latin-1") if es_texto else dicho
    if suyas:
        relaciones = libro.read(_de(parte)).decode()
        partes[_de(parte)] = _RELACION.sub(lambda una: "" if atributos(una[0])["Id"] in salen else una[0], relaciones)
    for id, una in suyas.items():
        if id not in salen:
            _juntar(libro, _alla(parte, una["Target"]), partes)


def _tipos(antes: str, ahora: str, partes: dict[str, str | bytes]) -> str:
    """De qué es cada parte que se agrega."""
    de_parte, de_punto = (
        {atributos(una)[cual]: una for una in re.findall(rf"<{que}\b[^>]*/>", antes)}
        for que, cual in (("Override", "PartName"), ("Default", "Extension"))
    )
    faltan = dict[str, None]()
    for parte in partes:
        dicho = de_parte.get(f"/{parte}") or de_punto.get(parte.rpartition(".")[2])
        cual = dicho and next(v for n, v in atributos(dicho).items() if n != "ContentType")
        if dicho and f'"{cual}"' not in ahora:
            faltan[dicho] = None
    # Los de una terminación van antes.
    dichos = sorted(faltan, key=lambda uno: uno.startswith("<Override"))
    return re.sub(r"(<Types\b[^>]*>)", lambda abre: abre[0] + "".join(dichos), ahora, count=1)


def _poner(hoja: str, clase: str, id: str) -> str:
    dicho = f'<{clase} xmlns:r="{OFICINA}" r:id="{id}"/>'
    return re.sub(
        rf"<(?:{'|'.join(CLASES[clase])})\b|</(?:work|chart)sheet>", lambda sigue: dicho + sigue[0], hoja, count=1
    )


def quitar(libro: Workbook) -> None:
    """Los que la biblioteca sí conoce: con `devolver`, pasan como estaban."""
    for hoja in libro.worksheets:
        # La biblioteca los guarda aparte, y no dice cómo se quitan.
        vars(hoja).update(_charts=[], _images=[])
        for celda in hoja._cells.values():
            if celda.comment:
                celda.comment = None


def devolver(contenido: bytes, original: Path | BytesIO) -> bytes:
    """El libro, con lo que había dibujado en cada hoja de su original."""
    from cimientos.formato.de_la_hoja import Cola, con_sus_tramos, textos

    def nuevas(libro: ZipFile) -> dict[str, str | bytes]:
        partes, cambian, figuras = dict[str, str | bytes](), dict[str, str | bytes](), set[str]()

        def traer(de_cual: str, a_cual: str, una: dict[str, str], clase: str = "") -> str:
            """Lo que esa parte usaba, ligado a la de hoy; contesta cómo se llama ahí."""
            suya, id = _alla(de_cual, una["Target"]), f"varemo-{clase or una['Type'].rpartition('/')[2]}"
            _juntar(de, suya, partes, figuras)
            las_de_hoy = libro.read(_de(a_cual)).decode() if _de(a_cual) in libro.namelist() else ""
            las_de_hoy = str(cambian.get(_de(a_cual)) or las_de_hoy) or (
                '<Relationships xmlns="http://schemas.openxmlformats.org/package/2006/relationships"></Relationships>'
            )
            nueva = f'<Relationship Id="{id}" Type={quoteattr(una["Type"])} Target={quoteattr(f"/{suya}")}/>'
            cambian[_de(a_cual)] = (
                las_de_hoy
                if nueva in las_de_hoy
                else las_de_hoy.replace("</Relationships>", f"{nueva}</Relationships>")
            )
            return id

        def pasa(de_cual: str, una: dict[str, str] | None) -> bool:
            if not una or una.get("TargetMode") == "External" or not una["Type"].endswith(_DE_UN_OBJETO):
                return False
            suya = _alla(de_cual, una["Target"])
            return suya in de.namelist() and not (una["Type"].endswith("/ctrlProp") and b"[" in de.read(suya))

        def de_una_hoja(era: str, parte: str) -> None:
            vieja, relaciones = de.read(era).decode(), _relaciones(de, era)
            hoja = libro.read(parte).decode()
            if "chartsheets/" in parte:
                # La que sólo es una gráfica ya trae la que le hizo la biblioteca.
                hoja = re.sub(r"<drawing\b[^>]*/>", "", hoja)
                cambian[_de(parte)] = _RELACION.sub("", libro.read(_de(parte)).decode())
            cola = Cola(vieja, lambda id: pasa(era, relaciones.get(id)))
            figuras.update(cola.figuras)
            comentarios = [una for una in relaciones.values() if una["Type"].endswith(_COMENTARIOS)]
            for clase in CLASES:
                hallada = re.search(rf'<{clase}\b[^>]*?:id="([^"]+)"', vieja)
                if hallada and hallada[1] in relaciones and (clase != "legacyDrawing" or comentarios or cola.figuras):
                    hoja = _poner(hoja, clase, traer(era, parte, relaciones[hallada[1]], clase))
            for una in comentarios:
                traer(era, parte, una)
            hoja = cola.poner(hoja, lambda id: traer(era, parte, relaciones[id], f"objeto{[*relaciones].index(id)}"))
            hoja = con_sus_tramos(hoja, de_hoy, vieja, de_antes)
            fotos = dict(_SU_FOTO.findall(vieja)) if pasan_las_fotos else {}
            cambian[parte] = _UN_ERROR.sub(lambda celda: f"{celda[1]}{fotos.get(celda[2], '')}{celda[3]}", hoja)

        with ZipFile(original) as de:
            antes, de_antes, de_hoy, del_libro = hojas(de), textos(de), textos(libro), _relaciones(de, _LIBRO).values()
            de_las_fotos = [una for una in del_libro if _DE_LAS_FOTOS.search(una["Type"])]
            # La que se baja de internet llama afuera.
            pasan_las_fotos = not any(una["Type"].endswith("WebImage") for una in de_las_fotos)
            for nombre, parte in hojas(libro).items():
                if nombre in antes:
                    de_una_hoja(antes[nombre], parte)
            if any(" vm=" in str(hoja) for hoja in cambian.values()):
                for una in de_las_fotos:
                    traer(_LIBRO, _LIBRO, una)
            if not partes:
                return cambian
            # Quién escribió cada comentario es de todo el libro.
            for una in del_libro:
                if una["Type"].endswith("/person"):
                    traer(_LIBRO, _LIBRO, una)
            tipos = "[Content_Types].xml"
            cambian[tipos] = _tipos(de.read(tipos).decode(), libro.read(tipos).decode(), partes)
        return {**partes, **cambian}

    return reescribir(contenido, nuevas)
