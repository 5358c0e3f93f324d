"""El número que Word le pone solo a una cláusula, a un título o a una nota: se lee, y no está en lo escrito."""

import re
from collections import defaultdict
from typing import Any, NamedTuple
from xml.etree.ElementTree import fromstring
from zipfile import ZipFile

from cimientos.formato.lectura.elementos import atributo, hijo_de, hijos_de, prendido, relaciones
from cimientos.formato.partes import la_principal

_ROMANOS = ((1000, "m"), (900, "cm"), (500, "d"), (400, "cd"), (100, "c"), (90, "xc"), (50, "l"), (40, "xl"))
_ROMANOS += ((10, "x"), (9, "ix"), (5, "v"), (4, "iv"), (1, "i"))
_ORDINALES = (
    "primero segundo tercero cuarto quinto sexto séptimo octavo noveno décimo undécimo duodécimo decimotercero decimocuarto"
    " decimoquinto decimosexto decimoséptimo decimoctavo decimonoveno vigésimo"
).split()


def _en_romanos(numero: int) -> str:
    dicho = ""
    for vale, letras in _ROMANOS:
        veces, numero = divmod(numero, vale)
        dicho += letras * veces
    return dicho


def _como(numero: int, formato: str) -> str:
    if formato in ("lowerLetter", "upperLetter"):
        # Después de la “z” siguen “aa”, “bb”.
        dicho = chr(97 + (numero - 1) % 26) * (1 + (numero - 1) // 26)
    elif formato in ("lowerRoman", "upperRoman"):
        dicho = _en_romanos(numero)
    elif formato == "ordinalText":
        dicho = _ORDINALES[numero - 1].capitalize() if 0 < numero <= len(_ORDINALES) else f"{numero}º"
    else:
        dicho = f"{numero:02}" if formato == "decimalZero" else f"{numero}{'º' if formato == 'ordinal' else ''}"
    return dicho.upper() if formato.startswith("upper") else dicho


class _Nivel(NamedTuple):
    formato: str
    texto: str
    """“%1.%2”: con el de arriba y el suyo."""
    desde: int
    en_cifras: bool
    """También los de arriba: “2.1” bajo “Segundo”."""


def _val(de: Any, cual: str, si_no: str = "") -> str:
    suyo = hijo_de(de, cual)
    return atributo(suyo, "val") if suyo is not None else si_no


def _entero(dicho: str, si_no: int = 0) -> int:
    return int(dicho) if dicho.isdecimal() else si_no


def _niveles(lista: Any) -> dict[int, _Nivel]:
    return {
        _entero(atributo(uno, "ilvl")): _Nivel(
            _val(uno, "numFmt", "decimal"), _val(uno, "lvlText"), _entero(_val(uno, "start"), 1), prendido(uno, "isLgl")
        )
        for uno in hijos_de(lista, "lvl")
    }


class Numerados:
    def __init__(self, partes: ZipFile) -> None:
        lleva = dict(relaciones(partes, la_principal(partes, "word/document.xml")).values())
        numeros, estilos = (
            fromstring(partes.read(lleva[cual])) if cual in lleva else None for cual in ("numbering", "styles")
        )
        de_cada_una = {atributo(una, "abstractNumId"): _niveles(una) for una in hijos_de(numeros, "abstractNum")}
        self._listas: dict[str, tuple[str, dict[int, _Nivel]]] = {}
        self._empiezan = defaultdict[str, dict[int, int]](dict)
        """Las que vuelven a contar, y desde cuál."""
        for una in hijos_de(numeros, "num"):
            cual, de = atributo(una, "numId"), _val(una, "abstractNumId")
            self._listas[cual] = de, dict(de_cada_una.get(de, {}))
            for otro in hijos_de(una, "lvlOverride"):
                nivel = _entero(atributo(otro, "ilvl"))
                self._listas[cual][1].update(_niveles(otro))
                if desde := _val(otro, "startOverride"):
                    self._empiezan[cual][nivel] = _entero(desde)
        self._estilos = {atributo(uno, "styleId"): uno for uno in hijos_de(estilos, "style")}
        self._van = defaultdict[str, dict[int, int]](dict)

    def de(self, parrafo: Any) -> str:
        """Como se lee: “5.”, “Quinto.-”, “3.2”. Vacío, si no lleva o es una viñeta. Se preguntan en su orden."""
        cual, nivel = self._cual(parrafo)
        lista, niveles = self._listas.get(cual, ("", {}))
        suyo = niveles.get(nivel)
        if suyo is None or suyo.formato in ("bullet", "none"):
            return ""
        van = self._van[lista]
        desde = self._empiezan[cual].pop(nivel, None)
        van[nivel] = desde if desde is not None else van.get(nivel, suyo.desde - 1) + 1
        for hondo in [n for n in van if n > nivel]:
            del van[hondo]

        def el_de(hallado: re.Match[str]) -> str:
            n = int(hallado[1]) - 1
            otro = niveles.get(n, suyo)
            return _como(van.get(n, otro.desde), "decimal" if suyo.en_cifras else otro.formato)

        return re.sub(r"%(\d)", el_de, suyo.texto).strip()

    def _cual(self, parrafo: Any) -> tuple[str, int]:
        """La lista y el nivel que dice él, o su estilo."""
        suyo, pasos = parrafo, 0
        while suyo is not None and pasos < 12:
            como = hijo_de(suyo, "pPr")
            propio = hijo_de(como, "numPr")
            if hijo_de(propio, "numId") is not None:
                return _val(propio, "numId"), _entero(_val(propio, "ilvl"))
            de = _val(como, "pStyle") if suyo is parrafo else _val(suyo, "basedOn")
            suyo, pasos = self._estilos.get(de), pasos + 1
        return "", 0
