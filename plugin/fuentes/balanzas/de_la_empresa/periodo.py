"""De qué año y mes es una balanza: lo dicen su hoja, su archivo, lo de arriba de la hoja o su carpeta."""

import re

from expediente.dias import meses_en
from expediente.nombres import plano

ANO = re.compile(r"(?<!\d)20\d\d")
_SE_IMPRIMIO = re.compile(
    r"\b(?:fecha(?: y hora)?(?: de (?:impresion|emision|elaboracion))?|(?:impres|emitid|generad)[oa](?: el)?) ?:? ?"
    r"\d\d?(?:[/-]| de )\w+\.?(?:[/-]| del? )20\d\d"
)


def el_mes(ejercicio: str, *dichos: str) -> str | None:
    """El último que diga el primero que lo diga, si es de ese año: «del 1 de enero al 31 de marzo de 2026» es marzo."""
    suyos = [plano(uno).replace("_", " ") for uno in dichos]
    anos = next((hallados for uno in suyos if (hallados := ANO.findall(uno))), None)
    if not anos or anos[-1] != ejercicio:
        return None
    for uno in suyos:
        if meses := meses_en(uno):
            return meses[-1]
    return None


def lo_de_arriba(ejercicio: str, arriba: list[str]) -> str:
    """Sin el día en que se imprimió, salvo que no diga otro: la de diciembre se saca en enero."""
    dicho = plano(" ".join(arriba))
    sin_el_dia = _SE_IMPRIMIO.sub(" ", dicho)
    if not (meses := meses_en(sin_el_dia)):
        return dicho
    if ANO.search(sin_el_dia) or not (impresa := _SE_IMPRIMIO.search(dicho)):
        return sin_el_dia
    # Si sólo dice su mes, es el último que hubo antes de imprimirla. La pudieron sacar años después: eso lo dice su carpeta.
    ano = int(impresa[0][-4:]) - any(mes < meses[-1] for mes in meses_en(impresa[0]))
    return f"{sin_el_dia} de {ano}" if ano <= int(ejercicio) else sin_el_dia
