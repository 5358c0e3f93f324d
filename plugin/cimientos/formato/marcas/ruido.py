"""
Lo que los programas cambian solos al guardar. Es la única lista: lo que no está aquí lo marcó alguien, aunque a nadie se le
hubiera ocurrido.

Cada renglón dice su porqué y a cuáles se refiere, con los nombres que llevan dentro del archivo.
"""

import re


def _ruido(por_que: dict[str, str]) -> frozenset[str]:
    return frozenset(" ".join(por_que.values()).split())


# ---- Excel. De la hoja se mira sólo lo que dice `libro.py`. Lo demás, por su porqué:
# - anchos, altos, márgenes, cuadrícula, aumento y paneles los acomoda cada programa. El renglón en que ya no cabe su letra sí
#   cuenta, y de eso sabe `igual.py`;
# - un filtro que no esconde nada, y si una celda se deja escribir, no se ven;
# - a una gráfica, LibreOffice le pone su color a cada barra.

LETRA_DE_EXCEL = _ruido(
    {
        "de qué letra es ya lo dice su nombre": "family charset scheme",
        "sólo las usaba una Mac antigua": "extend condense",
    }
)

# Hacia dónde va lo que dice una celda, aunque no lo diga: sus palabras, sus cifras y lo que va girado.
VAN_SOLAS = {"palabras": ("left",), "cifras": ("right",), "giradas": ("left", "right")}
# La copia del legajo pone así un texto que abre su fuente, en lugar de como estaba.
DE_LIGA = {"color": "0563C1", "u": "1"}
LETRA_DE_COMENTARIO = _ruido(
    {"las negritas de quien lo firma y la letra de cada programa, que LibreOffice cambia": "b name sz"}
)
# Su caja va así si nadie la pinta; la última, en LibreOffice.
COLOR_DE_COMENTARIO = ("", "#ffffe1", "infobackground", "#ffffc0")

# ---- Word

LETRA_DE_WORD = _ruido(
    {
        "el idioma y la ortografía": "lang noProof",
        "las letras de otros alfabetos": "bCs iCs szCs cs",
        "cómo se juntan dos letras": "kern ligatures numForm numSpacing stylisticSets cntxtAlts snapToGrid",
        "su estilo, que ya se tomó en cuenta": "rStyle",
        "cómo era antes de un cambio que se sigue": "rPrChange ins del moveFrom moveTo",
        "no se ve": "webHidden specVanish oMath",
    }
)
PARRAFO_DE_WORD = _ruido(
    {
        "por dónde se parten las páginas y las palabras": "keepNext keepLines widowControl suppressAutoHyphens wordWrap",
        "cómo se acomodan otros alfabetos": "autoSpaceDE autoSpaceDN adjustRightInd overflowPunct kinsoku topLinePunct"
        " snapToGrid textAlignment",
        "su estilo, que ya se tomó en cuenta": "pStyle cnfStyle",
        "cómo era antes de un cambio que se sigue": "pPrChange",
        "la letra de la marca que lo cierra, y lo demás que no se ve": "rPr sectPr outlineLvl divId suppressLineNumbers"
        " mirrorIndents suppressOverlap",
    }
)
TABLA_DE_WORD = _ruido(
    {
        "lo que miden, que cada programa vuelve a calcular": "tblW tblLayout tcW trHeight wBefore wAfter gridBefore gridAfter noWrap",
        "por dónde se parten las páginas": "cantSplit",
        "su estilo, que ya se tomó en cuenta": "tblStyle tblLook tblStyleRowBandSize tblStyleColBandSize cnfStyle",
        "cómo era antes de un cambio que se sigue": "tblPrChange trPrChange tcPrChange ins del cellIns cellDel cellMerge",
        "no se ve": "hideMark divId",
    }
)
# Lo que da un campo: la página en que quedó, o el día.
CAMBIA_SOLO = re.compile(
    r"\s*(?:PAGE|NUMPAGES|SECTIONPAGES|PAGEREF|DATE|TIME|SAVEDATE|PRINTDATE|CREATEDATE)\b", re.IGNORECASE
)

# Tampoco se mira:
# - un marcador: no se ve, y Word pone los suyos al copiar algo;
# - el recuadro de un control de contenido: sólo se ve al pasar por él, y LibreOffice le quita el color o el título;
# - la letra de un comentario: LibreOffice la deja toda igual.

# ---- Los dos

PROPIEDADES = _ruido(
    {
        "quién lo guardó y cuándo": "creator lastModifiedBy created modified lastPrinted revision version identifier language",
        "Word lo llena solo con el primer renglón": "title",
    }
)
# Hay programas que escriben también lo que va como siempre: es lo mismo que no decirlo.
APAGADO = frozenset({"", "0", "false", "none", "off", "nil"})
COMO_SIEMPRE = {
    # De una celda de Excel.
    "horizontal": "general",
    "vertical": "bottom",
    # De una hoja de Excel.
    "orientation": "portrait",
    # De Word.
    "color": "000000",
    "jc": "left",
    "w": "100",
    "vertAlign": "baseline",
    "vAlign": "top",
    "textDirection": "lrTb",
    "spacing line": "240",
    "spacing lineRule": "auto",
    "tblpPr horzAnchor": "text",
    "tblInd": "108",
    "tblCellMar left": "108",
    "tblCellMar right": "108",
}
# Cada programa redondea a su manera un color, en 2 de 255, y un tamaño, en un centésimo.
UN_COLOR, UN_TAMANO, LO_MENOS = 2, 0.01, 0.3
