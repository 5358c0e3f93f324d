"""Cambia unas celdas de un libro ya hecho y deja lo demás como estaba, con sus fórmulas al día."""

import re
from pathlib import Path
from typing import Any

from openpyxl import Workbook
from openpyxl.cell.cell import Cell, MergedCell
from openpyxl.utils import get_column_letter

from cimientos.formato import ajustes, otra_fuente
from cimientos.formato.abrir import abrir_libro
from cimientos.formato.celdas import celdas_de, hoja_de
from cimientos.formato.formulas import exigir_texto, formula_de, revisada
from cimientos.formato.fuentes import HOJA, Citas, leida
from cimientos.formato.guardar import Valores, antes_de_cambiar, guardar
from cimientos.formato.importes import como_numero, por_que_no_se_suma
from cimientos.formato.libro import Propuestos, agregar_fuentes, poner_dato, que_quepan
from cimientos.formato.pagina import alto_de, renglones_de
from cimientos.formato.preparo import es_suya
from cimientos.formato.salida.adentro import exigir_que_siga_adentro
from expediente import Falla

# De lo que cambió con una corrección.
LAS_QUE_SE_DICEN = 40


def _nombres(libro: Workbook) -> list[str]:
    """Los que alguien les puso a unas celdas; cada versión de la biblioteca los guarda a su modo."""
    suyos: Any = libro.defined_names
    return [uno.name for uno in suyos.definedName] if hasattr(suyos, "definedName") else list(suyos)


def _valor(celda: Cell, cambio: dict[str, Any]) -> Any:
    """Un importe entre comillas es un número: como texto, su total no lo suma."""
    exigir_texto(cambio.get("valor"))
    es_cuenta = celda.data_type == "f"
    # La que una plantilla deja vacía dice en su formato que ahí va un importe.
    es_importe = isinstance(celda.value, int | float) or "#,##0" in celda.number_format
    # Con null se vacía; sin valor, sólo cambia de dónde sale.
    se_vacia = cambio.get("valor", "") is None and not cambio.get("fuente")
    valor = "" if se_vacia else como_numero(cambio.get("valor"), es_cuenta or es_importe)
    if es_cuenta and isinstance(valor, int | float) and not leida(cambio.get("fuente")):
        raise Falla(
            f"{cambio['celda']} se calcula, con {celda.value}: corrige lo que toma o, si ahora sale de un documento, di su fuente."
        )
    if (es_cuenta or es_importe) and (por_que := por_que_no_se_suma(valor)):
        raise Falla(f"A {cambio['celda']} le pones “{valor}”, {por_que}.")
    return valor


def _que_se_lea(celda: Cell) -> None:
    """Un texto más largo que el de antes ocupa más renglones, y Excel no les da su alto a unas celdas combinadas."""
    hoja, fila = hoja_de(celda), celda.row
    alto = hoja.row_dimensions[fila].height
    if not alto or not isinstance(celda.value, str) or not celda.alignment.wrap_text:
        return
    suyas = next((una for una in hoja.merged_cells.ranges if celda.coordinate in una), None)
    columnas = range(suyas.min_col, suyas.max_col + 1) if suyas else [celda.column]
    cabe = sum(hoja.column_dimensions[get_column_letter(c)].width for c in columnas)
    hoja.row_dimensions[fila].height = max(alto, alto_de(renglones_de(celda.value, cabe, celda.font.size)))


def poner(libro: Workbook, cambios: list[Any]) -> list[Cell]:
    """Cada cambio es `{celda: "Bancos!B5", valor | formula}`. La celda conserva su letra y su formato."""
    celdas, nombres, hojas = [], _nombres(libro), {hoja.title.casefold(): hoja for hoja in libro.worksheets}
    for cambio in cambios:
        partes = re.fullmatch(r"'?(.+?)'?!\$?([A-Za-z]{1,3})\$?(\d+)", str(cambio.get("celda", "")))
        hoja = hojas.get(partes[1].casefold()) if partes else None
        if not partes or hoja is None:
            raise Falla(
                f"“{cambio.get('celda')}” no es una celda de este libro: dila como Bancos!B5. Sus hojas: {'; '.join(libro.sheetnames)}."
            )
        celda = hoja[f"{partes[2].upper()}{partes[3]}"]
        if isinstance(celda, MergedCell):
            raise Falla(f"{cambio['celda']} es parte de unas celdas combinadas: escribe en la primera.")
        if partes[1] == ajustes.HOJA:
            cambio = ajustes.con_sus_palabras(celda, cambio)
        formato, letra, lugar = celda.number_format, celda.font.copy(), celda.alignment.copy()
        if formula := cambio.get("formula"):
            celda.value, celda.quotePrefix = revisada(formula, libro.sheetnames, nombres), False
        else:
            poner_dato(celda, _valor(celda, cambio))
        celda.font, celda.alignment = letra, lugar
        if formato != "General":
            celda.number_format = formato
        celdas.append(celda)
    return celdas


def como_quedaron(celdas: list[Cell], valores: Valores) -> list[str]:
    def dice(c: Cell) -> Any:
        return valores.get((c.parent.title, c.coordinate), formula_de(c) if c.data_type == "f" else c.value)

    return [f"{c.parent.title}!{c.coordinate}: {dice(c)}" for c in celdas]


def cambiar(ruta: Path, cambios: list[Any], propuestos: Propuestos | None = None, preparo: str = "") -> list[str]:
    """
    Contesta cómo quedó cada una, y las cuentas que cambiaron con ellas. La que no dice otra `fuente` conserva la suya. `preparo`, con
    qué se firma hoy.
    """
    libro = abrir_libro(ruta)
    # Quizá se corrige justo la que da error; las de los renglones vacíos de una plantilla se quedan así.
    antes, ya_daban_error = antes_de_cambiar(libro)
    citaba, con_liga = [str(celda.value) for celda in otra_fuente.documentos(libro).values()], otra_fuente.con_liga(
        libro
    )
    for firma in (c for hoja in libro.worksheets for c in celdas_de(hoja) if preparo and es_suya(c.value)):
        firma.value = preparo
    celdas = poner(libro, cambios)
    if propuestos and any(celda.parent.title == ajustes.HOJA for celda in celdas):
        raise Falla(
            f"Con `ajustes` se hace otra vez toda la hoja “{ajustes.HOJA}”: di ahí lo que le cambia, y no en `celdas`."
        )
    fuentes = {
        celda: fuente for celda, cambio in zip(celdas, cambios, strict=True) if (fuente := leida(cambio.get("fuente")))
    }
    dichas = [otra_fuente.en_su_renglon(celda, fuente) for celda, fuente in fuentes.items()]
    for celda in celdas:
        otra_fuente.exigir_la_suya(celda)
    if fuentes:
        otra_fuente.quitar(libro, con_liga - otra_fuente.con_liga(libro), [*fuentes.values()])
    citas = Citas(libro[HOJA] if HOJA in libro.sheetnames else None)
    for celda, fuente in fuentes.items():
        citas.citar(celda, fuente)
    importes = propuestos.poner(libro, citas) if propuestos else []
    agregar_fuentes(libro, citas)
    exigir_que_siga_adentro(libro, celdas)
    for celda in (*celdas, *filter(None, dichas), *otra_fuente.en_la_primera_pagina(libro, citaba)):
        _que_se_lea(celda)
    puestos = {(c.parent.title, c.coordinate): c.value for c in (*celdas, *importes)}
    valores = guardar(
        libro,
        ruta,
        original=ruta,
        al_saberlo=lambda calculados: que_quepan(libro, puestos | calculados),
        ya_daban_error=ya_daban_error - puestos.keys(),
    )
    cambiaron = (lugar for lugar, valor in valores.items() if antes.get(lugar, valor) != valor and lugar not in puestos)
    otras = [libro[hoja][lugar] for hoja, lugar in cambiaron]
    con_ellas = ["Con eso cambió también:", *como_quedaron(otras[:LAS_QUE_SE_DICEN], valores)] if otras else []
    return [*como_quedaron([*celdas, *importes], valores), *con_ellas]
