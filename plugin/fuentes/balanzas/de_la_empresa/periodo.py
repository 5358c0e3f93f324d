"""De qué año y mes es una balanza: lo dicen su hoja, su archivo, lo de arriba de la hoja o su carpeta."""

import re
from pathlib import Path

from expediente import ficha
from expediente.dias import meses_en
from expediente.nombres import plano
from expediente.su_nombre import SuNombre

ANO = re.compile(r"(?<!\d)20\d\d")
_SE_IMPRIMIO = re.compile(
    r"\b(?:fecha(?: y hora)?(?: de (?:impresion|emision|elaboracion))?|(?:impres|emitid|generad)[oa](?: el)?) ?:? ?"
    r"\d\d?(?:[/-]| de )\w+\.?(?:[/-]| del? )20\d\d"
)
# “Balanza 032026”.
_MES_Y_ANO = re.compile(r"(?<!\d)(0[1-9]|1[0-2])(20\d\d)(?!\d)")


def sus_carpetas(ruta: Path) -> str:
    """“2026/03 Marzo” lo dicen entre las dos."""
    partes = ruta.parent.parts
    return " ".join(partes[len(partes) - partes[::-1].index("archivos") :])


class Periodo:
    def __init__(self, trabajo: Path, ejercicio: str) -> None:
        self._ejercicio = ejercicio
        self._su_nombre = SuNombre(*ficha.nombres(trabajo))

    def el_mes(self, *dichos: str) -> str | None:
        """El último que diga el primero que lo diga, si es de ese año: «del 1 de enero al 31 de marzo de 2026» es marzo."""
        suyos = [self._su_nombre.fuera_de(_MES_Y_ANO.sub(r"\1-\2", plano(uno).replace("_", " "))) for uno in dichos]
        anos = next((hallados for uno in suyos if (hallados := ANO.findall(uno))), None)
        if not anos or anos[-1] != self._ejercicio:
            return None
        for uno in (*map(self._su_nombre.puede_ser_en, suyos), *suyos):
            if meses := meses_en(uno):
                return meses[-1]
        return None

    def lo_de_arriba(self, arriba: list[str]) -> str:
        """Sin el día en que se imprimió, salvo que no diga otro: la de diciembre se saca en enero."""
        dicho = self._su_nombre.fuera_de(plano(" ".join(arriba)))
        sin_el_dia = _SE_IMPRIMIO.sub(" ", dicho)
        if not (meses := meses_en(sin_el_dia)):
            return dicho
        if ANO.search(sin_el_dia) or not (impresa := _SE_IMPRIMIO.search(dicho)):
            return sin_el_dia
        # Si sólo dice su mes, es el último que hubo antes de imprimirla. La pudieron sacar años después: eso lo dice su carpeta.
        ano = int(impresa[0][-4:]) - any(mes < meses[-1] for mes in meses_en(impresa[0]))
        return f"{sin_el_dia} de {ano}" if ano <= int(self._ejercicio) else sin_el_dia
