"""Lo que dice el libro del papel: cada revelación que piden las NIF, contra el borrador de las notas."""

from itertools import pairwise
from pathlib import Path
from typing import NamedTuple

from cimientos.formato.abrir import abrir_libro
from expediente import Falla
from expediente.nombres import plano

NIF = "NIF y párrafo"
TEMA = "De qué"
PIDE = "Lo que pide"
ESTADO = "Cómo está"
FALTA = "Lo que falta"
LEIDA = "Leída en"
COLUMNAS = (NIF, TEMA, PIDE, ESTADO, FALTA, LEIDA)
ESTADOS = {"Revelada": "revelada", "Falta": "falta", "No alcanza": "no_alcanza", "No aplica": "no_aplica"}
PREPARO = "Quién preparó las notas"
PREPARARON = {"La empresa": "empresa", "El despacho": "despacho"}


class Leido(NamedTuple):
    preparo: str
    revelaciones: list[dict[str, str]]


def _hojas(libro: Path) -> list[list[list[str]]]:
    try:
        abierto = abrir_libro(libro, read_only=True, data_only=True)
        try:
            return [
                [["" if v is None else str(v).strip() for v in fila] for fila in hoja.iter_rows(values_only=True)]
                for hoja in abierto.worksheets
            ]
        finally:
            abierto.close()
    except Exception as error:
        raise Falla(f"“{libro.name}” no se pudo abrir como libro de Excel.") from error


def _cual(dicho: str, valores: dict[str, str], que: str) -> str:
    for valor, clave in valores.items():
        if plano(valor) == plano(dicho):
            return clave
    raise Falla(f"{que} dice “{dicho}”, y va uno de estos: {', '.join(valores)}.")


def _tabla(filas: list[list[str]]) -> list[dict[str, str]]:
    """Los renglones bajo sus títulos. Después de uno vacío siguen los que digan cómo está algo: lo demás es otra cosa."""
    for n, fila in enumerate(filas):
        titulos = [plano(uno) for uno in fila]
        if all(plano(uno) in titulos for uno in COLUMNAS):
            lugares = {uno: titulos.index(plano(uno)) for uno in COLUMNAS}
            break
    else:
        return []
    suyos, seguido = [], True
    # Hay programas que no guardan las celdas vacías del final.
    for fila in ([*corta, *[""] * len(titulos)] for corta in filas[n + 1 :]):
        if not any(fila[lugar] for lugar in lugares.values()):
            seguido = False
        elif seguido or plano(fila[lugares[ESTADO]]) in map(plano, ESTADOS):
            suyos.append({uno: fila[lugar] for uno, lugar in lugares.items()})
    return suyos


def _una(dicha: dict[str, str]) -> dict[str, str]:
    if not dicha[NIF]:
        raise Falla(f"En el papel, “{dicha[TEMA] or dicha[PIDE]}” no dice qué NIF lo pide.")
    estado = _cual(dicha[ESTADO], ESTADOS, f"En el papel, {dicha[NIF]}")
    if estado in ("falta", "no_alcanza") and not dicha[FALTA]:
        raise Falla(f"En el papel, {dicha[NIF]} no dice qué falta.")
    return {
        "nif": dicha[NIF].partition(",")[0],
        "cita": dicha[NIF],
        "tema": dicha[TEMA],
        "estado": estado,
        "pide": dicha[PIDE],
        "falta": dicha[FALTA],
        "leida": dicha[LEIDA],
    }


def leer(libro: Path) -> Leido:
    hojas = _hojas(libro)
    revelaciones = [_una(dicha) for filas in hojas for dicha in _tabla(filas)]
    if not revelaciones:
        raise Falla(f"“{libro.name}” no trae la tabla de revelaciones, con sus columnas: {', '.join(COLUMNAS)}.")
    for fila, abajo in (dos for filas in hojas for dos in pairwise([*filas, []])):
        if len(fila) > 1 and plano(fila[0]) == plano(PREPARO):
            # Puede ser el título de su columna: entonces se dice abajo.
            dicho = next((uno for uno in abajo[:1] if plano(uno) in map(plano, PREPARARON)), fila[1])
            return Leido(_cual(dicho, PREPARARON, f"En el papel, “{PREPARO}”"), revelaciones)
    raise Falla(f"El papel no dice “{PREPARO}”: de eso depende si lo que falta va a la carta de observaciones.")
