"""De qué año y mes es una balanza: lo dicen su hoja, su archivo, lo de arriba de la hoja o su carpeta."""

import re
from pathlib import Path

from expediente import alta
from expediente.dias import meses_en
from expediente.nombres import DE_SOCIEDAD, palabras, plano

ANO = re.compile(r"(?<!\d)20\d\d")
_SE_IMPRIMIO = re.compile(
    r"\b(?:fecha(?: y hora)?(?: de (?:impresion|emision|elaboracion))?|(?:impres|emitid|generad)[oa](?: el)?) ?:? ?"
    r"\d\d?(?:[/-]| de )\w+\.?(?:[/-]| del? )20\d\d"
)
# “Balanza 032026”.
_MES_Y_ANO = re.compile(r"(?<!\d)(0[1-9]|1[0-2])(20\d\d)(?!\d)")
_UNEN = {*"de del el la los las y".split()}


def _como_va(palabra: str) -> str:
    """“sa” también se escribe “S.A.”."""
    return r"\W{0,2}".join(palabra) if palabra in DE_SOCIEDAD else palabra


class _SuNombre:
    """La empresa se puede llamar como un mes: “Distribuidora Mayo”, “Productos del Mar”, “Julio César Pérez”."""

    def __init__(self, *nombres: str) -> None:
        meses, juntas = set[str](), list[str]()
        for nombre in map(palabras, nombres):
            for n in (n for n, palabra in enumerate(nombre) if meses_en(palabra)):
                meses.add(nombre[n])
                antes = next((a for a in range(n - 1, -1, -1) if nombre[a] not in _UNEN), n)
                despues = next((d for d in range(n + 1, len(nombre)) if nombre[d] not in _UNEN), n)
                partes = (nombre[antes : n + 1], nombre[n : despues + 1])
                juntas += [r"\W+".join(map(_como_va, parte)) for parte in partes if len(parte) > 1]
        cuales = "|".join(meses)
        self._entero = re.compile(rf"\b(?:{'|'.join(juntas)})\b") if juntas else None
        # “mayo 2026” y “31 de mayo” sí son el mes.
        self._suelto = re.compile(rf"(?<!\d )(?<!\d de )(?<!\d[/-])\b(?:{cuales})\b(?!\W(?:del? )?20\d\d)") if meses else None

    def fuera_de(self, dicho: str) -> str:
        return self._entero.sub(" ", dicho) if self._entero else dicho

    def puede_ser_en(self, dicho: str) -> str:
        """Lo demás que dice, por si “Balanza Mayo” es la de esa empresa."""
        return self._suelto.sub(" ", dicho) if self._suelto else dicho


class Periodo:
    def __init__(self, trabajo: Path, ejercicio: str) -> None:
        self._ejercicio = ejercicio
        self._su_nombre = _SuNombre(*alta.nombres(alta.leer(trabajo)))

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
