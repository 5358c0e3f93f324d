"""Una plantilla del despacho: lo que se llena son sus celdas sin proteger; lo demás se queda como está."""

from itertools import groupby
from math import ceil
from pathlib import Path
from typing import Any

from openpyxl import Workbook

from cimientos.formato import ajustes
from cimientos.formato.abrir import abrir_libro
from cimientos.formato.afuera import Quitado, abrir
from cimientos.formato.cambiar import como_quedaron, poner
from cimientos.formato.celdas import celdas_de
from cimientos.formato.fallas import Fallas
from cimientos.formato.fuentes import HOJA, PRIMERO, TITULOS, Citas, leida
from cimientos.formato.guardar import Lugar, Valores, antes_de_cambiar, guardar
from cimientos.formato.importes import es_clave
from cimientos.formato.libro import IMPORTE, Propuestos, hoja_de_fuentes, que_quepan
from cimientos.formato.salida.adentro import exigir_que_siga_adentro
from expediente import Falla

# Una plantilla larga trae miles de cuentas: quien la llena no las puede leer todas.
LAS_QUE_SE_DICEN = 200


def _rotulo(celda: Any) -> str:
    return celda.value if isinstance(celda.value, str) and celda.data_type == "s" else ""


def _a_su_izquierda(celda: Any) -> str:
    rotulos = (_rotulo(celda.parent.cell(celda.row, n)) for n in range(celda.column - 1, 0, -1))
    return next(filter(None, rotulos), "")


def _titulo(celda: Any) -> str:
    """El de su renglón o, en la primera columna de una tabla, el que tiene encima."""
    encima = (_rotulo(celda.parent.cell(n, celda.column)) for n in range(celda.row - 1, 0, -1))
    return _a_su_izquierda(celda) or next(filter(None, encima), "")


def _tramo(hoja: Any, celdas: list[Any]) -> list[str]:
    """El de una tabla lleva el título que tiene encima; sin él, cada celda lleva el que tiene a la izquierda."""
    de, a = celdas[0], celdas[-1]
    if de.row > 1 and (titulo := _rotulo(hoja.cell(de.row - 1, de.column))):
        lugar = de.coordinate if de is a else f"{de.coordinate}:{a.coordinate}"
        return [f"{hoja.title}!{lugar}, {titulo}"]
    return [f"{hoja.title}!{celda.coordinate}, {_a_su_izquierda(celda) or 'sin título'}" for celda in celdas]


def por_llenar(ruta: Path) -> list[str]:
    """Cada tramo con su título: `Arqueo!B12:B20, Piezas`. Una sin celdas abiertas no dice ninguno."""
    tramos = []
    for hoja in abrir_libro(ruta, keep_links=False).worksheets:
        abiertas = sorted((c for c in celdas_de(hoja) if not c.protection.locked), key=lambda c: (c.column, c.row))
        # Las que van una bajo otra.
        seguidas = groupby(enumerate(abiertas), key=lambda una: (una[1].column, una[1].row - una[0]))
        tramos += [uno for _, celdas in seguidas for uno in _tramo(hoja, [c for _, c in celdas])]
    return tramos


def _suyas(libro: Workbook) -> set[tuple[str, str]]:
    """Sus títulos y sus cuentas. La hoja que no deja ninguna celda abierta se llena donde haga falta."""
    hojas = ([*celdas_de(hoja)] for hoja in libro.worksheets)
    con_abiertas = (hoja for hoja in hojas if not all(celda.protection.locked for celda in hoja))
    return {
        (c.parent.title, c.coordinate)
        for hoja in con_abiertas
        for c in hoja
        if c.protection.locked and c.value is not None
    }


def _dar_altos(puestas: list[Any]) -> None:
    """Excel no los ajusta solo al abrir. El renglón que ya trae su alto se queda con él."""
    altos: dict[tuple[Any, int], int] = {}
    for celda in puestas:
        hoja, fila = celda.parent, celda.row
        if isinstance(celda.value, str) and celda.alignment.wrap_text and not hoja.row_dimensions[fila].height:
            cabe = hoja.column_dimensions[celda.column_letter].width
            renglones = sum(ceil(max(1, len(parte)) / cabe) for parte in celda.value.split("\n"))
            altos[hoja, fila] = max(renglones, altos.get((hoja, fila), 1))
    for (hoja, fila), renglones in altos.items():
        hoja.row_dimensions[fila].height = 13.5 * renglones + 2


def _guardar(
    libro: Workbook, ruta: Path, plantilla: Path, quitado: Quitado, ya_daban_error: set[Lugar], puestas: Valores
) -> Valores:
    try:
        return guardar(
            libro,
            ruta,
            original=plantilla,
            ya_daban_error=ya_daban_error,
            al_saberlo=lambda calculados: que_quepan(libro, puestas | calculados),
        )
    except Falla as falla:
        # Quizá le falta lo que se quitó.
        raise Falla(" ".join([str(falla), *quitado.en_palabras()])) from falla


def llenar(
    plantilla: Path, ruta: Path, celdas: list[Any], propuestos: Propuestos | None = None
) -> tuple[list[str], list[str]]:
    """Cada una es `{celda, valor | formula, fuente}`. Contesta cómo quedó el libro y los documentos que cita."""
    fuentes = [leida(una.get("fuente")) for una in celdas]
    libro, quitado = abrir(plantilla)
    if HOJA in libro.sheetnames:
        # Una que salió de un papel trae las de aquél.
        if libro[HOJA].cell(PRIMERO - 1, 1).value != TITULOS[0]:
            raise Falla(
                f"La plantilla tiene su propia hoja “{HOJA}”, donde van las del papel: escríbelo con escribir_papel."
            )
        del libro[HOJA]
    suyas, (_, ya_daban_error) = _suyas(libro), antes_de_cambiar(libro)
    puestas, fallas = poner(libro, celdas), Fallas()
    for una, celda, fuente in zip(celdas, puestas, fuentes, strict=True):
        with fallas.junta():
            if (celda.parent.title, celda.coordinate) in suyas:
                raise Falla(
                    f"{una['celda']} es de la plantilla y no se llena: si no cabe todo, escribe el papel con escribir_papel."
                )
            if not isinstance(celda.value, int | float):
                continue
            if es_clave(_titulo(celda)):
                if celda.number_format == IMPORTE:
                    celda.number_format = "0"  # 2026 no es 2,026.00.
            elif not fuente:
                raise Falla(f"A {una['celda']} le falta decir de dónde sale su cifra.")
    fallas.exigir_que_no_haya()
    _dar_altos(puestas)
    todas = [c for hoja in libro.worksheets for c in celdas_de(hoja) if c.data_type == "f"]
    cuentas = todas[:LAS_QUE_SE_DICEN]
    citas, usadas = Citas(), dict[str, list[str]]()
    for celda, fuente in zip(puestas, fuentes, strict=True):
        if documento := citas.citar(celda, fuente):
            usadas.setdefault(documento, []).append(f"{celda.parent.title}!{celda.coordinate}")
    if propuestos:
        puestas += propuestos.poner(libro, citas)
        usadas = {documento: [ajustes.HOJA] for documento in citas.lugares} | usadas
    hoja_de_fuentes(libro, citas, usadas)
    exigir_que_siga_adentro(libro, puestas)
    ya_daban_error -= {(c.parent.title, c.coordinate) for c in puestas}
    lo_puesto = {(c.parent.title, c.coordinate): c.value for c in puestas}
    valores = _guardar(libro, ruta, plantilla, quitado, ya_daban_error, lo_puesto)
    quedaron = como_quedaron([*puestas, *(c for c in cuentas if c not in puestas)], valores)
    siguen = sorted(f"{hoja}!{lugar}" for hoja, lugar in ya_daban_error - valores.keys())
    if len(todas) > len(cuentas):
        quedaron.append(f"Y {len(todas) - len(cuentas):,} cuentas más{'' if siguen else ': ninguna da error'}.")
    if siguen:
        cuales = "; ".join(siguen[:LAS_QUE_SE_DICEN])
        quedaron.append(f"Dan error, como en la plantilla vacía; revisa que no les falte nada: {cuales}.")
    return [*quedaron, *quitado.en_palabras()], list(citas.lugares)
