"""Lo que trae una hoja y la biblioteca que escribe libros no conoce: la letra de cada tramo de una celda, las listas y los
colores que miran otra hoja, los rangos que deja editar, sus casillas y los archivos que lleva pegados.

Pasa como estaba, porque quien escribe aquí nunca recorre una celda. Lo que llama afuera no pasa.
"""

import re
from collections.abc import Callable
from html import unescape
from typing import Any
from zipfile import ZipFile

import lxml.etree as etree

from cimientos.formato.partes import OFICINA

_DICE = re.compile(
    r'<c r="([A-Z]+\d+)"([^>]*?) t="(s|inlineStr)"([^>]*)>(?:<v>(\d+)</v>|<is>(.*?)</is>)</c>', re.DOTALL
)
_CON_TRAMOS = re.compile(r"<r>")
_OTRO_LIBRO = re.compile(r"\[\d+\]")
# De lo que Excel agrega al final de una hoja; sus filtros son de todo el libro, y no pasan.
_AL_FINAL = ("dataValidations", "conditionalFormattings", "sparklineGroups")


def textos(libro: ZipFile) -> list[str]:
    """Los que comparten sus celdas, como están escritos."""
    parte = "xl/sharedStrings.xml"
    return (
        re.findall(r"<si\s*/>|<si>(.*?)</si>", libro.read(parte).decode(), re.DOTALL)
        if parte in libro.namelist()
        else []
    )


def _se_lee(texto: str) -> str:
    return unescape("".join(re.findall(r"<t(?:\s[^>]*)?>([^<]*)</t>", texto))).replace("\r\n", "\n")


def con_sus_tramos(hoja: str, suyos: list[str], vieja: str, de_antes: list[str]) -> str:
    """Una marca de auditoría es una letra de otra tipografía junto a su texto. La celda que dice otra cosa ya no los lleva."""

    def dice(celda: re.Match[str], compartidos: list[str]) -> str:
        return "".join(compartidos[int(celda[5]) : int(celda[5]) + 1]) if celda[5] else celda[6]

    tenian = {celda[1]: dicho for celda in _DICE.finditer(vieja) if _CON_TRAMOS.search(dicho := dice(celda, de_antes))}

    def poner(celda: re.Match[str]) -> str:
        if celda[1] not in tenian or _se_lee(tenian[celda[1]]) != _se_lee(dice(celda, suyos)):
            return celda[0]
        return f'<c r="{celda[1]}"{celda[2]}{celda[4]} t="inlineStr"><is>{tenian[celda[1]]}</is></c>'

    return _DICE.sub(poner, hoja) if tenian else hoja


def _es(uno: Any) -> str:
    return str(uno.tag).rpartition("}")[2]


def quitar_con_lo_que_deja_vacio(uno: Any) -> None:
    """Con lo que deja vacío: una lista sin nada, para Excel, es un libro dañado."""
    de = uno.getparent()
    de.remove(uno)
    if de.get("count"):
        de.set("count", str(len(de)))
    if de.getparent() is not None and all(_es(otro) == "sqref" for otro in de):
        quitar_con_lo_que_deja_vacio(de)


class Cola:
    """Lo que una hoja dice después de sus celdas. `pasa` contesta si puede ir lo que lleva esa relación."""

    def __init__(self, vieja: str, pasa: Callable[[str], bool]) -> None:
        abre, celdas = re.search(r"<worksheet\b[^>]*>", vieja), re.search(r"</sheetData>|<sheetData\s*/>", vieja)
        dicha = abre[0] + vieja[celdas.end() :] if abre and celdas else "<worksheet/>"
        self._raiz = etree.fromstring(dicha, etree.XMLParser(resolve_entities=False, remove_comments=True))
        objetos = [uno for de in self._raiz.iter("{*}oleObjects", "{*}controls") for uno in de]
        for uno in objetos:
            if any(self._llama_afuera(suyo, pasa) for suyo in uno.iter()):
                quitar_con_lo_que_deja_vacio(uno)
        for uno in self._raiz.findall("{*}extLst/{*}ext"):
            if not len(uno) or _es(uno[0]) not in _AL_FINAL:
                quitar_con_lo_que_deja_vacio(uno)
        for uno in [
            una
            for de in self._raiz.findall("{*}extLst")
            for una in de.iter("{*}dataValidation", "{*}cfRule", "{*}sparklineGroup")
        ]:
            # La regla sin su turno sólo completa a una de las de siempre, que se escribe sin nombrarla.
            if _OTRO_LIBRO.search("".join(uno.itertext())) or (_es(uno) == "cfRule" and not uno.get("priority")):
                quitar_con_lo_que_deja_vacio(uno)
        self.figuras = {str(uno.get("shapeId")) for uno in self._raiz.iter("{*}oleObject", "{*}control")}
        """Cómo se llaman en su dibujo las que se quedan."""

    @staticmethod
    def _llama_afuera(uno: Any, pasa: Callable[[str], bool]) -> bool:
        id = uno.get(f"{{{OFICINA}}}id")
        return bool(uno.get("link") or uno.get("macro") or (id and not pasa(id)))

    def _dicho(self, que: str, traer: Callable[[str], str]) -> str:
        # Las casillas van envueltas, para los programas que no las conocen.
        suyos = [uno for uno in self._raiz if que in (_es(uno), *(_es(otro) for otro in uno.findall("{*}Choice/*")))]
        for uno in (otro for suyo in suyos for otro in suyo.iter()):
            for nombre, valor in uno.items():
                if nombre == f"{{{OFICINA}}}id":
                    uno.set(nombre, traer(valor))
                elif nombre.endswith("}uid"):  # Sólo va en una hoja que avisa que lo lleva.
                    del uno.attrib[nombre]
        return "".join(etree.tostring(uno, encoding="unicode", with_tail=False) for uno in suyos)

    def poner(self, hoja: str, traer: Callable[[str], str]) -> str:
        """Cada cosa en su lugar: con otro orden, Excel dice que el libro está dañado. `traer` contesta cómo se llama hoy una relación."""
        for cuales, donde in (
            (("protectedRanges",), r"(?:</sheetData>|<sheetData\s*/>)(?:<sheetProtection\b[^>]*/>)?()"),
            (("oleObjects", "controls"), r"()(?:<tableParts\b|</worksheet>)"),
            (("extLst",), r"()</worksheet>"),
        ):
            if (dicho := "".join(self._dicho(uno, traer) for uno in cuales)) and (lugar := re.search(donde, hoja)):
                hoja = hoja[: lugar.start(1)] + dicho + hoja[lugar.start(1) :]
        return hoja
