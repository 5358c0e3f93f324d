"""La empresa se puede llamar como un mes: “Distribuidora Mayo”, “Productos del Mar”, “Julio César Pérez”."""

import re

from expediente.dias import meses_en
from expediente.nombres import DE_SOCIEDAD, palabras, plano

_UNEN = {*"de del el la los las y".split()}


def _como_va(palabra: str) -> str:
    """“sa” también se escribe “S.A.”."""
    return r"\W{0,2}".join(palabra) if palabra in DE_SOCIEDAD else palabra


class SuNombre:
    """Lo que dicen sus archivos y sus hojas, sin el mes que es de su nombre."""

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
        # “mayo 2026”, “31 de mayo” y “enero-mayo” sí son el mes.
        antes_de, despues_de = (
            r"(?<!\d )(?<!\d de )(?<!\w[/-])(?<!\w - )(?<! [ay] )",
            r"(?!\W(?:del? )?20\d\d)(?! ?-| [ay] )",
        )
        self._suelto = re.compile(rf"{antes_de}\b(?:{cuales})\b{despues_de}") if meses else None

    def fuera_de(self, dicho: str) -> str:
        return self._entero.sub(" ", dicho) if self._entero else dicho

    def puede_ser_en(self, dicho: str) -> str:
        """Lo demás que dice, por si “Balanza Mayo” es la de esa empresa."""
        return self._suelto.sub(" ", dicho) if self._suelto else dicho

    def fuera_del_archivo(self, nombre: str) -> str:
        """“Balanza enero Mayo” es la de enero; “Balanza Mayo”, la de mayo."""
        if not self._suelto:
            return nombre
        dicho = self.fuera_de(plano(nombre).replace("_", " "))
        sin_el = self.puede_ser_en(dicho)
        return sin_el if meses_en(sin_el) else dicho
