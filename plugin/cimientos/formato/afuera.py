"""Un papel no sale de sí mismo: de una plantilla se quita lo que llama afuera, y se dice.

Lo que sólo enseña algo de otro libro se queda con lo último que decía, sin su liga. Lo que pregunta al abrirse
(`WEBSERVICE`, DDE) se queda vacío: quien llena el papel pone la cifra, con su fuente.
"""

import re
from collections.abc import Collection, Iterator
from pathlib import Path
from typing import Any, NamedTuple

from openpyxl import Workbook
from openpyxl.cell.cell import Cell

from cimientos.formato.abrir import abrir_libro
from cimientos.formato.celdas import celdas_de, hoja_de
from cimientos.formato.comprimido import Comprimido
from cimientos.formato.formulas import formula_de, sin_sus_hojas, sin_textos
from cimientos.formato.salida.adentro import Rastro, nombres_de
from cimientos.formato.salida.formulas import lleva_fuera, sale

# `[1]Hoja!`, y no `Tabla1[Importe]`, que es del mismo libro. El número dice cuál de sus ligas.
_OTRO_LIBRO = re.compile(r"\[([^\[\]]+)\][^\[\]'!(),]*'?!")
_PREGUNTA = re.compile(r"\||\b(?:WEBSERVICE|IMAGE|RTD|CALL|REGISTER\.ID|SQL\.REQUEST)\s*\(", re.IGNORECASE)
_DE_PROGRAMA = re.compile(rb"<(?:\w+:)?(?:ddeLink|oleLink)\b")


class Quitado(NamedTuple):
    # Lo que preguntaba afuera, ya vacío.
    vacias: list[str]
    # Lo que se quedó con lo último que decía.
    fijas: list[str]

    def en_palabras(self) -> list[str]:
        dichas = (
            (self.vacias, "Se quitó lo que preguntaba afuera; quedó vacío, llénalo con su fuente"),
            (self.fijas, "Lo que llevaba a otro lado se quedó con lo último que decía; revisa que siga siendo cierto"),
        )
        return [f"{que}: {'; '.join(cuales)}." for cuales, que in dichas if cuales]


def _de_otro_programa(ruta: Path) -> set[str]:
    """De las ligas del libro, las que le piden algo a otro programa."""
    with Comprimido(ruta) as libro:
        partes = {una: re.fullmatch(r"xl/externalLinks/externalLink(\d+)\.xml", una) for una in libro.namelist()}
        return {suya[1] for una, suya in partes.items() if suya and _DE_PROGRAMA.search(libro.read(una))}


def _sin_nombre(libro: Workbook, nombre: str) -> None:
    suyos: Any = libro.defined_names
    if hasattr(suyos, "definedName"):
        suyos.definedName = [uno for uno in suyos.definedName if uno.name != nombre]
    else:
        del suyos[nombre]


def _usa(formula: Any, nombres: Collection[str]) -> bool:
    return any(re.search(rf"(?<![\w.]){re.escape(uno)}(?![\w.(])", str(formula or "")) for uno in nombres)


def _sin_reglas(hoja: Any, nombres: Collection[str]) -> None:
    """Las listas y los colores que se calculan con otro libro, o con un nombre que ya no está: Excel diría que éste está dañado."""

    def queda(*formulas: Any) -> bool:
        return not any(_OTRO_LIBRO.search(str(una or "")) or _usa(una, nombres) for una in formulas)

    dichas = hoja.data_validations
    dichas.dataValidation = [una for una in dichas.dataValidation if queda(una.formula1, una.formula2)]
    for rango in hoja.conditional_formatting:
        rango.rules[:] = [r for r in rango.rules if queda(*r.formula)]


def _formulas(libro: Workbook) -> Iterator[tuple[Cell, str]]:
    for hoja in libro.worksheets:
        yield from ((celda, sin_textos(formula_de(celda))) for celda in celdas_de(hoja) if celda.data_type == "f")


def abrir(ruta: Path, de_una_sesion: bool = False) -> tuple[Workbook, Quitado]:
    """
    La plantilla, sin nada que salga de ella. Un `INDIRECT` se queda si la puso el despacho: sus hojas se llaman así unas a otras.
    """
    libro, quitado = abrir_libro(ruta, keep_links=False), Quitado([], [])
    de_programa, hojas = _de_otro_programa(ruta), libro.sheetnames

    def pregunta(formula: str) -> bool:
        return bool(_PREGUNTA.search(sin_sus_hojas(formula, hojas))) or any(
            n in de_programa for n in _OTRO_LIBRO.findall(formula)
        )

    propias = [nombre for nombre, dice in nombres_de(libro) if "LAMBDA(" in dice]
    afuera = {
        nombre: pregunta(dice)
        for nombre, dice in nombres_de(libro)
        if pregunta(dice) or _OTRO_LIBRO.search(dice) or (de_una_sesion and sale(dice, hojas, propias))
    }
    for nombre in afuera:
        _sin_nombre(libro, nombre)
    rastro = Rastro(libro) if de_una_sesion else None
    tambien = () if de_una_sesion else ("INDIRECT",)
    guardado: Workbook | None = None
    for celda, formula in _formulas(libro):
        entera = formula_de(celda)
        suya = rastro.sin_los_de_adentro(entera, hoja_de(celda).title) if rastro else entera
        suyos = [afuera[uno] for uno in afuera if _usa(formula, [uno])]
        # Una liga no llega al papel; en la plantilla se queda la que sólo se pica.
        lleva = not de_una_sesion and lleva_fuera(entera)
        # Lo demás que no trae el mismo libro, como una función que nadie conoce, se queda con lo que daba.
        if not (suyos or lleva or pregunta(formula) or sale(suya, hojas, propias, tambien)):
            continue
        guardado = guardado or abrir_libro(ruta, data_only=True, keep_links=False)
        ultimo = None if any(suyos) or pregunta(formula) else guardado[celda.parent.title][celda.coordinate].value
        if isinstance(ultimo, str) and ultimo.startswith("#"):
            ultimo = None
        lugar = f"{celda.parent.title}!{celda.coordinate}"
        (quitado.vacias if ultimo is None else quitado.fijas).append(lugar)
        celda.value = ultimo
        if isinstance(ultimo, str):
            celda.data_type = "s"
    for hoja in libro.worksheets:
        _sin_reglas(hoja, afuera)
        for celda in (c for c in celdas_de(hoja) if not de_una_sesion and c.hyperlink and c.hyperlink.target):
            celda.hyperlink = None
            quitado.fijas.append(f"{hoja.title}!{celda.coordinate}")
    return libro, quitado
