"""
El índice del legajo, para entrar a él sin conocerlo: cada papel con su referencia, quién responde por él y su conclusión; y
los ajustes que proponen entre todos, contra la materialidad.
"""

import re
from contextlib import suppress
from hashlib import sha256
from pathlib import Path
from string import ascii_uppercase as LETRAS
from typing import Any, NamedTuple
from unicodedata import normalize

from openpyxl import Workbook
from openpyxl.cell.cell import Cell
from openpyxl.styles import Alignment, Border, Font, PatternFill
from openpyxl.worksheet.worksheet import Worksheet

from cimientos.formato import ajustes
from cimientos.formato.celdas import celda_de
from cimientos.formato.comprimido import NO_SE_LEE, Comprimido
from cimientos.formato.guardar import guardar
from cimientos.formato.libro import DOBLE, FONDO, IMPORTE, LETRA, PORCENTAJE, RAYA, TENUE, TINTA, con_liga, poner_dato
from cimientos.formato.pagina import alto_de, imprimir, renglones_de
from expediente.nombres import plano

VAREMO = "Varemo"
ARCHIVO = "Índice del legajo.xlsx"
# Con su número, el que se deja junto a uno que ya se selló.
_SUYO = re.compile(r"Índice del legajo( \((?!1\))\d+\))?\.xlsx")
COLUMNAS = {"Ref.": 7, "Papel": 35, "Cómo va": 17, "Preparó": 29, "Revisó": 26, "Aprobó": 26, "Conclusión": 26}
DE_AJUSTES = {
    "Ref.": 7,
    "Papel": 26,
    "Cómo va": 12,
    ajustes.COLUMNAS[0]: 36,
    "Cargo a": 21,
    "Abono a": 21,
    "Importe": 15,
    "Cambia la utilidad": 15,
    "El cliente": 17,
}
MATERIALIDADES = {
    "global": "Materialidad global",
    "ejecucion": "Materialidad de ejecución",
    "trivial": "Materialidad trivial",
}


def de_cual(identidad: str) -> str:
    """Con qué se reconoce el de una auditoría: dos pueden tener la misma carpeta del equipo."""
    return sha256(plano(identidad).encode()).hexdigest()[:12]


def sin_tocar(ruta: Path, de: str = "") -> bool:
    """Es de esa auditoría y está como lo dejó una compu: cualquier programa con que alguien lo guarde dice otra cosa ahí."""
    try:
        with Comprimido(ruta) as partes:
            dicho = partes.read("docProps/core.xml").decode()
    except NO_SE_LEE:
        return False
    return f"lastModifiedBy>{VAREMO}<" in dicho and f"{de and f'>{de}'}</dc:identifier>" in dicho


def su_version(ruta: Path) -> str:
    """La de lo que dice, como la dejó quien lo escribió. Vacía en los de antes."""
    with suppress(*NO_SE_LEE), Comprimido(ruta) as partes:
        if suya := re.search(r"version>(\w+)<", partes.read("docProps/core.xml").decode()):
            return suya[1]
    return ""


def se_llama_asi(ruta: Path) -> bool:
    """También con los acentos como los escribe una Mac."""
    return normalize("NFC", ruta.name).startswith(Path(ARCHIVO).stem)


def sobra(ruta: Path) -> bool:
    """La segunda versión que deja OneDrive cuando dos compus lo escriben a la vez. Lo que dice está en el bueno."""
    return se_llama_asi(ruta) and not _SUYO.fullmatch(normalize("NFC", ruta.name)) and sin_tocar(ruta)


class Renglon(NamedTuple):
    """Un papel del alcance, o un archivo del legajo que no es de ninguno."""

    area: str
    referencia: str
    nombre: str
    # En qué va.
    va: str = ""
    preparo: str = ""
    reviso: str = ""
    aprobo: str = ""
    # Con qué se abre, en qué hoja y renglón concluye, y los ajustes que propone.
    url: str | None = None
    conclusion: str = ""
    ajustes: tuple[dict[str, Any], ...] = ()


def _poner(celda: Cell, valor: Any, **como: Any) -> None:
    poner_dato(celda, valor)
    celda.font = Font(**{"name": LETRA, "size": 10, "color": TINTA, **como})


def _titulos(hoja: Worksheet, fila: int, columnas: dict[str, int]) -> None:
    for n, (titulo, ancho) in enumerate(columnas.items(), 1):
        celda = celda_de(hoja, fila, n)
        _poner(celda, titulo, bold=True)
        celda.fill, celda.border = PatternFill("solid", fgColor=FONDO), Border(top=RAYA, bottom=RAYA)
        celda.alignment = Alignment("center", "center", wrap_text=True)
        hoja.column_dimensions[celda.column_letter].width = ancho
    hoja.row_dimensions[fila].height = 20


def _arriba(hoja: Worksheet, empresa: str, titulo: str, nota: str) -> None:
    for fila, (dicho, como) in enumerate(
        ((empresa, {"size": 11, "bold": True}), (titulo, {"size": 15, "bold": True}), (nota, {"color": TENUE})), 1
    ):
        _poner(celda_de(hoja, fila, 1), dicho, **como)
        hoja.cell(fila, 1).alignment = Alignment(vertical="center")
    hoja.row_dimensions[2].height = 22


def _hoja_del_indice(hoja: Worksheet, empresa: str, ejercicio: str, renglones: list[Renglon]) -> None:
    # Sin el OneDrive del despacho ninguno lleva liga.
    se_abren = " · Cada papel se abre desde su nombre" if any(uno.url for uno in renglones) else ""
    _arriba(hoja, empresa, "Índice del legajo", f"Ejercicio {ejercicio}{se_abren}")
    _titulos(hoja, 5, COLUMNAS)
    fila, area, areas = 5, None, set[int]()
    for uno in renglones:
        fila += 1
        if uno.area != area:
            area = uno.area
            _poner(celda_de(hoja, fila, 1), area, bold=True)
            hoja.cell(fila, 1).alignment = Alignment(vertical="bottom")
            hoja.row_dimensions[fila].height = 24
            areas.add(fila)
            fila += 1
        en = uno.conclusion.replace("'", "").partition("!")
        lugar = f"{en[0]}, renglón {en[2].lstrip(LETRAS)}" if en[2] else ""
        dichos = (uno.referencia, uno.nombre, uno.va, uno.preparo, uno.reviso, uno.aprobo, lugar)
        es_archivo, altos = not any(dichos[2:]), []
        for n, (dicho, ancho) in enumerate(zip(dichos, COLUMNAS.values(), strict=True), 1):
            celda, puntos = celda_de(hoja, fila, n), 9 if 4 <= n <= 6 else 10
            _poner(celda, dicho or None, size=puntos)
            celda.border = Border(bottom=RAYA)
            # Lo que abre algo va siempre en un renglón.
            en_uno = es_archivo or (uno.url and n in (2, len(COLUMNAS)))
            altos.append(1 if en_uno else renglones_de(dicho, ancho, puntos))
        con_liga(celda_de(hoja, fila, 2), uno.url)
        if es_archivo:
            # La ruta de un archivo cabe sobre lo que sigue, que está vacío: así todas llevan la misma letra.
            hoja.cell(fila, 2).alignment = Alignment(vertical="center")
        con_liga(celda_de(hoja, fila, 7), uno.url, uno.conclusion)
        hoja.row_dimensions[fila].height = alto_de(max(altos))
    hoja.freeze_panes = "A6"
    imprimir(hoja, 5, f"{empresa} · Índice del legajo · {ejercicio}", pegados=areas)


def _formula(celda: Cell, formula: str, formato: str = IMPORTE) -> None:
    celda.value, celda.number_format = formula, formato
    celda.font = Font(name=LETRA, size=10, color=TINTA)


def _sin_corregir(desde: int, hasta: int) -> dict[str, str]:
    """Lo que no aceptó y lo que falta platicar, juntos y por lado: así se miden también antes de firmar (`firma/incorrecciones/regla.py`)."""
    importe, utilidad, cliente = (f"{columna}${desde}:{columna}${hasta}" for columna in "GHI")
    abiertos = f'{cliente},"<>{ajustes.CLIENTE["acepta"]}"'
    baja, sube = f'{utilidad},"<0"', f'{utilidad},">0"'
    con_efecto = f"SUMIFS({importe},{abiertos},{baja})-SUMIFS({importe},{abiertos},{sube})"
    return {
        "Sin corregir, de más en la utilidad": f"=-SUMIFS({utilidad},{abiertos},{baja})",
        "Sin corregir, de menos en la utilidad": f"=SUMIFS({utilidad},{abiertos},{sube})",
        "Sin corregir, sin cambiar la utilidad": f"=ROUND(SUMIFS({importe},{abiertos})-{con_efecto},2)",
    }


def _contra_la_materialidad(hoja: Worksheet, desde: int, hasta: int, decidida: dict[str, Any]) -> None:
    """Lo que aceptó el cliente y lo que no, y cuánto pesa lo que sigue sin corregir."""
    fila = hasta + 3
    _poner(celda_de(hoja, fila, 4), "Contra la materialidad", bold=True)
    primera = fila + 1
    for fila, (dijo, dicho) in enumerate(ajustes.CLIENTE.items(), primera):
        _poner(celda_de(hoja, fila, 4), dicho)
        for columna in "GH":
            rango = f"$I${desde}:$I${hasta},D{fila},{columna}${desde}:{columna}${hasta}"
            # Lo que no dice que sí ni que no, con las palabras que sea, falta platicarlo: ninguno se queda fuera.
            demas = f"ROUND({columna}{hasta + 1}-SUM({columna}{primera}:{columna}{fila - 1}),2)"
            _formula(hoja[f"{columna}{fila}"], f"={demas}" if dijo == "falta" else f"=SUMIF({rango})")
    pesan = _sin_corregir(desde, hasta)
    la_global = fila + len(pesan) + 2
    for fila, (titulo, cuanto) in enumerate(pesan.items(), fila + 1):
        _poner(celda_de(hoja, fila, 4), titulo)
        _formula(hoja[f"G{fila}"], cuanto)
        if decidida.get("global"):
            _formula(hoja[f"I{fila}"], f"=G{fila}/G${la_global}", f'{PORCENTAJE}" de la global"')
    for fila, (cual, titulo) in enumerate(MATERIALIDADES.items(), la_global):
        _poner(celda_de(hoja, fila, 4), titulo)
        _poner(celda_de(hoja, fila, 7), decidida.get(cual) or "Falta decidirla")


def _hoja_de_ajustes(
    hoja: Worksheet, empresa: str, ejercicio: str, renglones: list[Renglon], decidida: dict[str, Any]
) -> None:
    _arriba(hoja, empresa, ajustes.HOJA, f"Ejercicio {ejercicio} · Cuentan también los de un papel sin terminar")
    _titulos(hoja, 5, DE_AJUSTES)
    todos = [(uno, ajuste) for uno in renglones for ajuste in uno.ajustes]
    for fila, (uno, ajuste) in enumerate(todos, 6):
        dichos = [uno.referencia, uno.nombre, uno.va, *ajuste["dice"]]
        for n, dicho in enumerate(dichos, 1):
            _poner(celda_de(hoja, fila, n), dicho)
            hoja.cell(fila, n).border = Border(bottom=RAYA)
            if n > 3 and isinstance(dicho, str):
                hoja.cell(fila, n).alignment = Alignment("left", "center", wrap_text=True, indent=1)
        suya = ajuste.get("hoja", ajustes.HOJA).replace("'", "''")
        con_liga(celda_de(hoja, fila, 2), uno.url, f"'{suya}'!A{ajuste.get('fila')}")
        altos = (renglones_de(str(v or ""), ancho - 2) for v, ancho in zip(dichos, DE_AJUSTES.values(), strict=True))
        hoja.row_dimensions[fila].height = alto_de(max(altos))
    total = 6 + len(todos)
    _poner(celda_de(hoja, total, 1), "Total", bold=True)
    for letra in "GH":
        _formula(hoja[f"{letra}{total}"], f"=SUM({letra}6:{letra}{total - 1})")
        hoja[f"{letra}{total}"].font = Font(name=LETRA, size=10, color=TINTA, bold=True)
        hoja[f"{letra}{total}"].border = Border(top=RAYA, bottom=DOBLE)
    _contra_la_materialidad(hoja, 6, total - 1, decidida)
    hoja.freeze_panes = "A6"
    imprimir(hoja, 5, f"{empresa} · {ajustes.HOJA} · {ejercicio}", juntos=max(6, total - 3))


def escribir(
    ruta: Path,
    de: str,
    version: str,
    empresa: str,
    ejercicio: str,
    renglones: list[Renglon],
    materialidad: dict[str, Any],
) -> None:
    libro = Workbook()
    hoja = libro.worksheets[0]
    hoja.title = "Índice"
    _hoja_del_indice(hoja, empresa, ejercicio, renglones)
    if any(uno.ajustes for uno in renglones):
        _hoja_de_ajustes(libro.create_sheet(ajustes.HOJA), empresa, ejercicio, renglones, materialidad)
    libro.properties.creator = libro.properties.lastModifiedBy = VAREMO
    libro.properties.identifier, libro.properties.version = de, version
    guardar(libro, ruta)
