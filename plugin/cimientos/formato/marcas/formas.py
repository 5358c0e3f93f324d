"""Cómo se ve cada forma, imagen o flecha. Aquí sí es una lista: al guardarlas, cada programa les cambia decenas de cosas."""

from collections.abc import Iterator
from xml.etree.ElementTree import Element

from cimientos.formato.lectura.elementos import hijo_de, sin_espacio
from cimientos.formato.marcas.aspecto import NEGRO, Aspecto, sin_respaldo, valor_de

_FORMAS = frozenset({"sp", "cxnSp", "pic", "wsp", "contentPart", "object", "pict"})
_COLORES = frozenset({"srgbClr", "schemeClr", "sysClr", "prstClr"})
_DEL_TEMA = {c: n for n, c in enumerate("LT1 DK1 LT2 DK2 ACCENT1 ACCENT2 ACCENT3 ACCENT4 ACCENT5 ACCENT6".split())}
_DEL_TEMA |= {"BG1": 0, "TX1": 1, "BG2": 2, "TX2": 3}
_PUNTAS = ("headEnd", "tailEnd")
# Lo que se le hace a los colores de una imagen.
_DE_UNA_IMAGEN = frozenset({"duotone", "grayscl", "biLevel", "lum", "clrChange", "alphaModFix"})
_MISMA_FIGURA = {"line": "straightConnector1"}
# En cada punto, los que ocupa la línea de un dibujo.
_UN_PUNTO = 12_700
_UN_GRADO = 60_000


def _color(uno: Element, tema: list[str]) -> str:
    dicho = (uno.get("lastClr") or uno.get("val", "")).upper()
    lugar = _DEL_TEMA.get(dicho, len(tema))
    return tema[lugar].upper() if lugar < len(tema) else dicho


def _pintura(uno: Element | None, tema: list[str]) -> str:
    """Con qué está pintada una forma, su línea o su letra, si lo dice."""
    for como in uno if uno is not None else ():
        que = sin_espacio(como.tag)
        if que == "noFill":
            return "nada"
        if que.endswith("Fill"):
            return " ".join([que, *(_color(c, tema) for c in como.iter() if sin_espacio(c.tag) in _COLORES)])
    return ""


def _dice(una: Element, tema: list[str]) -> Iterator[str]:
    como = hijo_de(una, "spPr")
    if (fondo := _pintura(como, tema)) not in ("", "nada"):
        yield f"relleno {fondo}"
    if (linea := hijo_de(como, "ln")) is not None and (pintada := _pintura(linea, tema)) != "nada":
        yield f"línea {pintada}"
        yield f"grosor {float(linea.get('w', _UN_PUNTO)) / _UN_PUNTO:g}"
    for uno in una.iter():
        que = sin_espacio(uno.tag)
        if que == "prstGeom":
            yield f"figura {_MISMA_FIGURA.get(suya := uno.get('prst', ''), suya)}"
        elif que == "xfrm":
            yield from (f"girada {girada:g}" for girada in [float(uno.get("rot", 0)) / _UN_GRADO] if girada)
            yield from (f"volteada {cual}" for cual in ("flipH", "flipV") if valor_de(uno.get(cual, "")))
        elif que == "prstDash" and uno.get("val") != "solid":
            yield f"raya {uno.get('val')}"
        elif que in _PUNTAS and uno.get("type", "none") != "none":
            yield f"{que} {uno.get('type')}"
        elif que == "srcRect" and (corte := [cual for cual in "ltrb" if valor_de(uno.get(cual, ""))]):
            yield f"recortada {corte}"
        elif que in _DE_UNA_IMAGEN:
            yield f"imagen con {que}"
        elif que == "effectLst":
            yield from (f"con {sin_espacio(suyo.tag)}" for suyo in uno)
        elif que == "textpath":
            yield f"dice {uno.get('string')}"
        elif que == "rPr":
            yield from (f"letra {cual} {valor}" for cual in "biu" if (valor := valor_de(uno.get(cual, ""))))
            if (tachada := uno.get("strike", "noStrike")) != "noStrike":
                yield f"letra {tachada}"
            if (pintada := _pintura(uno, tema)) not in ("", f"solidFill {NEGRO}"):
                yield f"letra {pintada}"


def formas(raiz: Element, tema: list[str]) -> list[Aspecto]:
    return [frozenset(_dice(una, tema)) for una in sin_respaldo(raiz) if sin_espacio(una.tag) in _FORMAS]
