"""A una plantilla que dio una persona se le quita lo que no puede salir: lo demás se queda como estaba.

Se van las partes que no pueden ir, y de las demás, lo que las usaba. Si un libro todavía trae una fórmula que sale, se abre como al
llenarlo (`afuera.py`), que le deja lo último que decía.
"""

import re
from collections.abc import Iterator
from io import BytesIO
from pathlib import Path
from tempfile import TemporaryDirectory
from typing import Any
from zipfile import ZIP_DEFLATED, ZipFile

import lxml.etree as etree

from cimientos.formato.de_la_hoja import quitar_con_lo_que_deja_vacio
from cimientos.formato.salida.de_office import (
    CARPETAS,
    EN_XML,
    FORMULAS,
    MACROS,
    PEGADOS,
    PIDEN,
    Libro,
    corre_de,
    del_libro,
    es,
    es_de_las_quietas,
    lleva_a,
    lo_que_trae,
    que_lleva,
    suya,
    tipo_de,
)
from cimientos.formato.salida.formulas import campo_sale

_CONTENIDO = "[Content_Types].xml"
# Lo que se ve como una sola cosa: sin su foto o sin su objeto se va entero.
_ENTEROS = {"drawing", "pict", "object", "twoCellAnchor", "oneCellAnchor", "absoluteAnchor", "shape"}
# Con la última que tenía, también se va la lista.
_LISTAS = {"oleObjects", "controls", "externalReferences", "hyperlinks", "Choice", "AlternateContent"}
_REGLAS = ("{*}dataValidation", "{*}cfRule", "{*}sparklineGroup")
_CON_ALGO = re.compile(
    rf"<(?:\w+:)?(?:fldChar|fldSimple|dataValidation|cfRule|sparklineGroup|tableColumn|{'|'.join(PIDEN)})\b".encode()
)


def _leer(dicho: bytes) -> Any:
    return etree.fromstring(dicho, etree.XMLParser(resolve_entities=False, no_network=True, huge_tree=True))


def _escribir(raiz: Any) -> bytes:
    return etree.tostring(raiz, xml_declaration=True, encoding="UTF-8", standalone=True)


def _quitar(uno: Any) -> None:
    de = uno.getparent()
    if de is None:
        return
    de.remove(uno)
    if es(de) in _LISTAS and not len(de):
        _quitar(de)


def _soltar(uno: Any) -> None:
    """Se queda lo que decía, ya sin liga."""
    de = uno.getparent()
    for hijo in list(uno):
        uno.addprevious(hijo)
    de.remove(uno)


def _sin_lo_que_usaba(raiz: Any, se_fueron: set[str]) -> None:
    for uno in [una for una in raiz.iter() if isinstance(una.tag, str)]:
        usadas = [nombre for nombre, valor in uno.items() if "}" in nombre and valor in se_fueron]
        if not usadas:
            continue
        if es(uno) == "svgBlip":
            # Un icono va también como foto: ésa se queda.
            _quitar(uno.getparent())
        elif es(uno) == "hyperlink" and len(uno):
            _soltar(uno)
        elif any("}" in nombre and nombre not in usadas and nombre.endswith("}embed") for nombre, _ in uno.items()):
            # La foto también está adentro.
            for nombre in usadas:
                del uno.attrib[nombre]
        else:
            _quitar(next((una for una in (uno, *uno.iterancestors()) if es(una) in _ENTEROS), uno))


def _sin_campos(raiz: Any) -> None:
    """De un campo que pide algo se queda lo último que decía."""
    for uno in list(raiz.iter("{*}fldSimple")):
        if any(nombre.endswith("}instr") and campo_sale(valor) for nombre, valor in uno.items()):
            _soltar(uno)
    abiertos: list[tuple[list[Any], list[Any]]] = []
    for uno in list(raiz.iter("{*}fldChar", "{*}instrText")):
        como = next((valor for nombre, valor in uno.items() if nombre.endswith("fldCharType")), "")
        if como == "begin":
            abiertos.append(([], []))
        if not abiertos:
            continue
        marcas, dicho = abiertos[-1]
        (marcas if como else dicho).append(uno)
        if como == "end":
            abiertos.pop()
            if campo_sale("".join(una.text or "" for una in dicho)):
                for una in (*marcas, *dicho):
                    _quitar(una)


def _sin_lo_que_pide(raiz: Any) -> None:
    for uno in [una for una in raiz.iter() if isinstance(una.tag, str) and es(una) in PIDEN]:
        _quitar(uno)
    if es(raiz) == "table" and raiz.get("tableType") == "queryTable":
        # Sin su consulta es una tabla como las demás.
        for una in raiz.iter():
            for nombre in {"tableType", "queryTableFieldId"}.intersection(una.keys()):
                del una.attrib[nombre]


def _sin_reglas(raiz: Any, parte: str, libro: Libro) -> Iterator[str]:
    """Las listas y los colores que salen del libro. Contesta en qué celdas estaban."""
    for regla in list(raiz.iter(*_REGLAS)):
        dichas = [una for una in regla.iter() if isinstance(una.tag, str) and es(una) in FORMULAS and una.text]
        if any(libro.sale(dicha.text, parte, corre_de(dicha)) for dicha in dichas):
            de = regla.getparent()
            yield regla.get("sqref") or de.get("sqref") or next((una.text for una in de.iter("{*}sqref")), "")
            quitar_con_lo_que_deja_vacio(regla)
    # La de toda una columna sólo se usa en los renglones que se le agreguen.
    for una in list(raiz.iter("{*}calculatedColumnFormula", "{*}totalsRowFormula")):
        if libro.sale(una.text or "", parte, corre_de(una)):
            una.getparent().remove(una)


def _se_queda(parte: str) -> bool:
    return parte.split("/")[0] in CARPETAS and (tipo_de(parte) in EN_XML | PEGADOS or es_de_las_quietas(parte))


def _sin_partes(contenido: bytes, sin_regla: list[str]) -> bytes:
    """En `sin_regla` deja las celdas que ya no llevan su lista o su color."""
    listo = BytesIO()
    with ZipFile(BytesIO(contenido)) as de, ZipFile(listo, "w", ZIP_DEFLATED) as a:
        quedan = [una for una in de.namelist() if _se_queda(una)]
        se_van, libro = {*de.namelist()} - {*quedan}, del_libro(de, lambda: contenido)
        relaciones = {una: _leer(de.read(una)) for una in quedan if tipo_de(una) == "rels"}
        se_fueron = dict[str, set[str]]()
        for parte, raiz in relaciones.items():
            for una in [una for una in raiz if que_lleva(una) or lleva_a(parte, una) in se_van]:
                se_fueron.setdefault(suya(parte), set()).add(una.get("Id", ""))
                raiz.remove(una)
        for parte in quedan:
            dicho = de.read(parte)
            if parte in relaciones:
                dicho = _escribir(relaciones[parte])
            elif tipo_de(parte) in PEGADOS:
                dicho = _sin_partes(dicho, sin_regla)
            elif parte == _CONTENIDO:
                raiz = _leer(dicho)
                for una in [una for una in raiz if una.get("PartName", "/").lstrip("/") not in ("", *quedan)]:
                    raiz.remove(una)
                dicho = re.sub(
                    rb"application/vnd\.ms-(excel\.sheet|word\.document)\.macroEnabled(?:\.12)?\.main\+xml",
                    lambda cual: b"application/vnd.openxmlformats-officedocument."
                    + (b"spreadsheetml.sheet" if cual[1].startswith(b"excel") else b"wordprocessingml.document")
                    + b".main+xml",
                    _escribir(raiz),
                )
            elif parte in se_fueron or _CON_ALGO.search(dicho):
                raiz = _leer(dicho)
                _sin_lo_que_usaba(raiz, se_fueron.get(parte, set()))
                _sin_lo_que_pide(raiz)
                _sin_campos(raiz)
                sin_regla += (f"{libro.titulos.get(parte, '')}!{una}" for una in _sin_reglas(raiz, parte, libro))
                dicho = _escribir(raiz)
            a.writestr(parte, dicho)
    return listo.getvalue()


def quitar(archivo: Path, tipo: str) -> list[str]:
    """Lo cambia ahí mismo. Contesta lo que hay que decirle a quien la trajo."""
    traia = [falta.que for falta in lo_que_trae(archivo)]
    sin_regla = list[str]()
    como_llego = _sin_partes(archivo.read_bytes(), sin_regla)
    archivo.write_bytes(como_llego)
    dicho = ["Se le quitaron sus macros."] if MACROS in traia else []
    if sin_regla:
        dicho.append(f"Se quitó la lista o el color que va a donde digan otras celdas: {'; '.join(sin_regla)}.")
    if tipo == ".xlsx" and any(lo_que_trae(archivo)):
        dicho += _sin_sus_formulas(archivo, como_llego)
    # De las partes por dentro no hay qué decirle a una persona; de las fórmulas ya se dijo.
    otras = dict.fromkeys(una for una in traia if una != MACROS and not una.startswith(("“", "la fórmula")))
    if otras or not dicho:
        dicho.append(f"Se le quitó lo que al abrirse se traía de otro lado{': ' if otras else ''}{'; '.join(otras)}.")
    return dicho


def _sin_sus_formulas(archivo: Path, como_llego: bytes) -> list[str]:
    from cimientos.formato.afuera import abrir
    from cimientos.formato.guardar import antes_de_cambiar, guardar

    with TemporaryDirectory() as aparte:
        suya, hecha = Path(aparte, "1.xlsx"), Path(aparte, "2.xlsx")
        suya.write_bytes(como_llego)
        libro, quitado = abrir(suya, de_una_sesion=True)
        guardar(libro, hecha, original=suya, ya_daban_error=antes_de_cambiar(libro)[1])
        archivo.write_bytes(hecha.read_bytes())
    return quitado.en_palabras()
