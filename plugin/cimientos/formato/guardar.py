"""Guarda un libro con lo que vale cada fórmula: así se ven sus cifras en cualquier visor."""

import re
from collections.abc import Callable, Collection
from contextlib import suppress
from io import BytesIO
from itertools import chain
from pathlib import Path
from typing import Any
from xml.sax.saxutils import escape
from zipfile import ZIP_DEFLATED, ZipFile

from openpyxl import Workbook
from openpyxl.worksheet.worksheet import Worksheet

from cimientos.formato import dibujos
from cimientos.formato.calculo import Calculo, ErrorDeCelda, Formula, NoSeSabe
from cimientos.formato.celdas import celdas_de
from cimientos.formato.fallas import Fallas
from cimientos.formato.formulas import fichas
from cimientos.formato.fuentes import juntar_ligas
from expediente import Falla
from expediente.archivos import escribir

CON_FORMULA = re.compile(rb'<c r="([A-Z]+\d+)"([^>]*)><f>(.*?)</f><v\s*(?:/>|></v>)</c>', re.DOTALL)


def _con_valor(valores: dict[str, Any]) -> Any:
    def poner(celda: re.Match[bytes]) -> bytes:
        valor = valores.get(celda[1].decode())
        if valor is None:
            return celda[0]
        atributos = re.sub(rb'\s+t="[^"]*"', b"", celda[2])
        if isinstance(valor, bool):
            tipo, dicho = b' t="b"', str(int(valor))
        elif isinstance(valor, str):
            tipo, dicho = b' t="str"', escape(valor)
        else:
            tipo, dicho = b"", repr(valor)
        abre = b'<c r="' + celda[1] + b'"' + atributos + tipo + b">"
        return abre + b"<f>" + celda[3] + b"</f><v>" + dicho.encode() + b"</v></c>"

    return poner


Lugar = tuple[str, str]
Valores = dict[Lugar, Any]


def _que_es_texto(calculo: Calculo, hoja: str, formula: str) -> str:
    """De un #VALUE!, la celda que no trae un número: casi siempre está mal ella, no la fórmula."""
    for tipo, dicho in fichas(formula[1:]):
        de, _, lugar = dicho.rpartition("!")
        if tipo == "lugar" and ":" not in lugar:
            with suppress(ErrorDeCelda, NoSeSabe):
                valor = calculo.valor(de.strip("'").replace("''", "'") or hoja, lugar.replace("$", "").upper())
                if isinstance(valor, str):
                    return f" {dicho} no es un número: “{valor[:80]}”."
    return ""


def antes_de_cambiar(libro: Workbook) -> tuple[Valores, set[Lugar]]:
    """Y las que ya daban error: en una plantilla, “Variación %” divide entre cero hasta que se llena su renglón."""
    ya_daban_error = set[Lugar]()
    return calcular(libro, lambda lugar: ya_daban_error.add(lugar) is None)[0], ya_daban_error


def calcular(libro: Workbook, puede_dar_error: Callable[[Lugar], bool] = lambda _: False) -> tuple[Valores, bool]:
    """Por hoja y celda, lo que vale cada fórmula; y si se supieron todas. Una que da error, y no podía, es una falla."""
    hojas = {hoja.title.casefold(): hoja for hoja in libro.worksheets}

    def suya(hoja: str) -> Worksheet:
        if hoja.casefold() not in hojas:
            raise ErrorDeCelda("#REF!")
        return hojas[hoja.casefold()]

    def escrito(hoja: str, lugar: str) -> Any:
        celda = suya(hoja)[lugar]
        return Formula(celda.value) if celda.data_type == "f" else celda.value

    calculo, valores, todas = Calculo(escrito, lambda hoja: suya(hoja).max_row), {}, True
    # La lista se hace antes: mirar una celda vacía la agrega a su hoja.
    formulas = [c for hoja in libro.worksheets for c in celdas_de(hoja) if c.data_type == "f"]
    muy_hondas, fallas = [], Fallas()
    for celda in chain(formulas, muy_hondas):
        lugar = (celda.parent.title, celda.coordinate)
        try:
            valores[lugar] = calculo.valor(*lugar)
        except RecursionError:
            # El saldo de un crédito a treinta años toma el del mes anterior, y ése, el de antes: con los primeros ya hechos, sí sale.
            if len(muy_hondas) < 2 * len(formulas):
                muy_hondas.append(celda)
            else:
                todas = False
        except ErrorDeCelda as error:
            if puede_dar_error(lugar):
                todas = False
                continue
            if error.donde and not puede_dar_error(error.donde):
                lugar = error.donde
            formula = suya(lugar[0])[lugar[1]].value
            por = _que_es_texto(calculo, lugar[0], formula) if str(error) == "#VALUE!" else ""
            with fallas.junta():
                raise Falla(
                    f"La fórmula de {lugar[1]} en “{lugar[0]}” ({formula}) da {error}: corrígela.{por}"
                ) from error
        except NoSeSabe:
            todas = False
    fallas.exigir_que_no_haya()
    return valores, todas


def guardar(
    libro: Workbook,
    ruta: Path,
    original: Path | None = None,
    al_saberlo: Callable[[Valores], None] = lambda _: None,
    ya_daban_error: Collection[Lugar] = (),
) -> Valores:
    """
    Calculado y entero, o no queda. Contesta lo que vale cada fórmula. `original` es el libro de otro de donde salió
    éste: su logotipo, sus gráficas y sus cuadros de texto se quedan como estaban. `al_saberlo`: lo que depende de esos valores.
    """
    valores, todas = calcular(libro, ya_daban_error.__contains__)
    al_saberlo(valores)
    # Lo que aquí no se sabe calcular, que Excel lo haga al abrir.
    libro.calculation.fullCalcOnLoad = not todas
    juntar_ligas(libro)
    hecho, listo = BytesIO(), BytesIO()
    if original:
        dibujos.quitar(libro)
    libro.save(hecho)
    with ZipFile(hecho) as de, ZipFile(listo, "w", ZIP_DEFLATED) as a:
        for parte in de.infolist():
            dicho = de.read(parte)
            if hoja := re.fullmatch(r"xl/worksheets/sheet(\d+)\.xml", parte.filename):
                titulo = libro.worksheets[int(hoja[1]) - 1].title
                suyos = {lugar: v for (de_hoja, lugar), v in valores.items() if de_hoja == titulo}
                dicho = CON_FORMULA.sub(_con_valor(suyos), dicho)
            a.writestr(parte, dicho)
    escribir(ruta, dibujos.devolver(listo.getvalue(), original) if original else listo.getvalue())
    return valores
