"""De un papel a otro: la cifra de una sumaria abre el renglón que la comprueba, y de regreso."""

import re
from collections.abc import Callable, Iterator
from contextlib import closing, suppress
from pathlib import Path
from typing import Any, NamedTuple

from cimientos.formato.abrir import abrir_libro
from cimientos.formato.comprimido import NO_SE_LEE
from cimientos.formato.fuentes import LARGO_DE_PISTA
from expediente.nombres import plano
from fuentes.ligas.indice import visto

CRUCE = re.compile(r"(?:Papel|Va a) (?P<papel>.+?), renglón (?P<renglon>.+)")


class Copia(NamedTuple):
    """Un papel del legajo: de quién es, dónde va su copia y de dónde sale."""

    rubro: str
    nombre: str
    relativa: str
    entrega: Path


def _textos(libro: Path) -> Iterator[tuple[str, int, list[str]]]:
    """De cada renglón, su hoja, su número y lo que dice."""
    if libro.suffix.lower() not in (".xlsx", ".xlsm"):
        return

    with suppress(*NO_SE_LEE), closing(abrir_libro(libro, read_only=True, data_only=True)) as abierto:
        for hoja in abierto.worksheets:
            for fila, valores in enumerate(hoja.iter_rows(values_only=True), 1):
                if dichos := [valor for valor in valores if isinstance(valor, str)]:
                    yield hoja.title, fila, dichos


def _citas(libro: Path) -> list[str]:
    if libro.suffix.lower() == ".docx":
        from cimientos.formato.citas_en_word import citado

        return citado(libro)[0]
    primeros = (texto.split("\n")[0] for _, _, dichos in _textos(libro) for texto in dichos[1:])
    return [*dict.fromkeys(uno[:LARGO_DE_PISTA] for uno in primeros if CRUCE.fullmatch(uno))]


class Cruces:
    def __init__(self, abre: Callable[[str, str], str | None], copias: list[Copia]) -> None:
        """`abre` dice con qué se abre una copia desde una carpeta, si ya se sabe."""
        self._abre, self._copias = abre, copias
        self._renglones: dict[Path, dict[str, str]] = {}

    def _copia(self, nombre: str, rubro: str) -> Copia | None:
        """La que se llama así; si hay varias, la de ese rubro."""
        suyas = [una for una in self._copias if plano(una.nombre) == plano(nombre)]
        return next((una for una in suyas if una.rubro == rubro), next(iter(suyas), None))

    def _en_su_renglon(self, copia: Copia, renglon: str) -> str:
        if copia.entrega not in self._renglones:
            suyos = self._renglones[copia.entrega] = {}
            for hoja, fila, dichos in _textos(copia.entrega):
                # El título de un papel puede llamarse como uno de sus renglones.
                if dichos[1:2] == ["Revisó"]:
                    continue
                suyos.setdefault(plano(dichos[0]), f"#'{hoja.replace(chr(39), chr(39) * 2)}'!A{fila}")
        return self._renglones[copia.entrega].get(plano(renglon), "")

    def de(self, suya: Copia, antes: dict[str, Any] | None) -> dict[str, Any]:
        """
        De cada cruce, `{a, url}`: el papel como está y con qué se abre. `antes` es lo que se sabía de esta misma versión:
        lo que no cambió no se vuelve a leer ni a preguntar.
        """
        dichos = {}
        for cita in _citas(suya.entrega) if antes is None else antes:
            partes = CRUCE.fullmatch(cita)
            copia = self._copia(partes["papel"], suya.rubro) if partes else None
            a = [copia.relativa, visto(copia.entrega)] if copia else None
            sabida = (antes or {}).get(cita)
            if sabida and sabida["a"] == a and (sabida["url"] or not a):
                dichos[cita] = sabida
                continue
            url = self._abre(suya.relativa.rpartition("/")[0], copia.relativa) if copia else None
            dichos[cita] = {"a": a, "url": url and url + self._en_su_renglon(copia, partes["renglon"])}  # type: ignore
        return dichos
