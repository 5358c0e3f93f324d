"""Al corregirse, una cifra sale de otro lado: lo dice también lo que se lee e imprime, y el documento que ya nadie cita se va."""

from collections.abc import Iterable
from itertools import count, takewhile
from pathlib import Path

from openpyxl import Workbook
from openpyxl.cell.cell import Cell
from openpyxl.utils import get_column_letter
from openpyxl.utils.cell import coordinate_to_tuple

from cimientos.formato.abrir import abrir_libro
from cimientos.formato.celdas import celda_de, celdas_de, hoja_de
from cimientos.formato.fuentes import HOJA, OTRO_PAPEL, PRIMERO, Fuente, en_la_hoja
from cimientos.formato.importes import es_clave
from cimientos.formato.libro import FUENTE, con_sus_columnas, los_de_arriba, poner_dato
from expediente import Falla
from expediente.nombres import plano


def _titulos(celda: Cell) -> list[str]:
    """Los de su tabla, si la última columna dice la fuente de cada renglón."""
    hoja = hoja_de(celda)
    for fila in range(celda.row - 1, 0, -1):
        llenas = [una for una in celdas_de(hoja, fila) if una.value is not None]
        if not llenas:
            break
        if llenas[-1].value == FUENTE and celda.column < llenas[-1].column:
            return [str(una.value) for una in hoja[fila][: llenas[-1].column]]
    return []


def _escribir(celda: Cell, texto: str) -> None:
    letra, lugar = celda.font.copy(), celda.alignment.copy()
    poner_dato(celda, texto)
    celda.font, celda.alignment = letra, lugar


def exigir_la_suya(celda: Cell) -> None:
    """De una cifra que no dice la suya: vale la de su renglón, si tiene."""
    titulos = _titulos(celda) if isinstance(celda.value, int | float) and not celda.hyperlink else []
    if titulos and not es_clave(titulos[celda.column - 1]) and not hoja_de(celda).cell(celda.row, len(titulos)).value:
        raise Falla(f"A {celda.parent.title}!{celda.coordinate} le falta decir de dónde sale su cifra.")


def en_su_renglon(celda: Cell, fuente: Fuente) -> Cell | None:
    """Le quita su liga a lo de antes. Contesta la celda que dice la fuente de su renglón, ya al día."""
    celda.hyperlink = None
    if not (titulos := _titulos(celda)):
        return None
    hoja = hoja_de(celda)
    dicha = celda_de(hoja, celda.row, len(titulos))
    suyas = [una for una in celdas_de(hoja, celda.row) if una.column < dicha.column]
    cifras = [
        una.column for una in suyas if isinstance(una.value, int | float) or (una.data_type == "f" and una.hyperlink)
    ]
    lineas, de_cada_una = str(dicha.value or "").splitlines(), dict[int, str]()
    for linea in lineas:
        cuales, _, suya = linea.partition(": ")
        columnas = [n for n, titulo in enumerate(titulos, 1) if f", {titulo}, " in f", {cuales}, "]
        de_cada_una |= dict.fromkeys(columnas, suya) if len(lineas) > 1 else dict.fromkeys(cifras, linea)
    de_cada_una[celda.column] = str(fuente)
    # En un renglón sin cifras, su documento lo abre un texto.
    for una in (*suyas, dicha):
        if una.column not in de_cada_una and una.hyperlink and una.hyperlink.location != OTRO_PAPEL:
            una.hyperlink = None
    _escribir(dicha, con_sus_columnas(titulos, dict(sorted(de_cada_una.items()))))
    return dicha


def documentos(libro: Workbook) -> dict[str, Cell]:
    """La celda de cada uno en la última hoja, por cómo lleva a ella una liga."""
    suyas = celdas_de(libro[HOJA]) if HOJA in libro.sheetnames else ()
    return {en_la_hoja(una.row): una for una in suyas if una.row >= PRIMERO and una.column == 1 and una.value}


def con_liga(libro: Workbook) -> set[str]:
    hojas = (hoja for hoja in libro.worksheets if hoja.title != HOJA)
    ligas = (celda.hyperlink for hoja in hojas for celda in celdas_de(hoja))
    return {liga.location for liga in ligas if liga and liga.location}


def quitar(libro: Workbook, sin_liga: set[str], siguen: list[Fuente]) -> None:
    """Los demás se quedan en su renglón, que es a donde llevan sus cifras."""
    for lugar, celda in documentos(libro).items():
        if lugar in sin_liga and plano(celda.value) not in (plano(una.documento) for una in siguen):
            for una in celdas_de(hoja_de(celda), celda.row):
                una.hyperlink = una.value = None


def _su_lista(libro: Workbook, dichos: list[str]) -> list[Cell]:
    """Sus renglones en la primera página, que dicen esos documentos."""
    columna = {una.row: una for una in celdas_de(libro.worksheets[0]) if una.column == 1 and una.value is not None}
    empiezan = (fila + 1 for fila, una in columna.items() if una.value == HOJA and fila + 1 in columna)
    desde = next((fila for fila in empiezan if columna[fila].value in dichos), None)
    return [] if desde is None else [columna[fila] for fila in takewhile(columna.__contains__, count(desde))]


def en_la_primera_pagina(libro: Workbook, antes: list[str]) -> list[Cell]:
    """En los renglones que ya tenía su lista, que contesta."""
    hoy = [str(celda.value) for celda in documentos(libro).values()]
    suyas = [] if hoy == antes else _su_lista(libro, antes)
    dichos = los_de_arriba(hoy)
    for n, celda in enumerate(suyas):
        _escribir(celda, "; ".join(dichos[n:] if celda is suyas[-1] else dichos[n : n + 1]))
    return suyas


def la_dicen(ruta: Path, celdas: Iterable[str]) -> dict[str, list[str]]:
    """De esas celdas, las que sólo dicen de dónde sale algo, y de cuáles de su renglón; vacío si es la lista de todo el papel."""
    libro, dichas = abrir_libro(ruta), dict[str, list[str]]()
    lista = _su_lista(libro, [str(una.value) for una in documentos(libro).values()])
    arriba = {f"{una.parent.title}!{una.coordinate}" for una in lista}
    for una in celdas:
        titulo, _, lugar = una.rpartition("!")
        if titulo == HOJA or una in arriba:
            dichas[una] = []
        elif titulo in libro.sheetnames:
            fila, columna = coordinate_to_tuple(lugar)
            antes = next((otra for otra in celdas_de(libro[titulo], fila) if otra.column < columna), None)
            if antes and len(_titulos(antes)) == columna:
                dichas[una] = [f"{titulo}!{get_column_letter(n)}{fila}" for n in range(1, columna)]
    return dichas
