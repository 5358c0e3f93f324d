"""Dos borradores de las notas, párrafo por párrafo dentro de cada nota."""

import re
from collections.abc import Iterator
from difflib import SequenceMatcher
from pathlib import Path
from typing import Any, NamedTuple
from zipfile import ZipFile

from expediente import Falla
from expediente.nombres import plano
from firma.cuadre.nombres import es_el_mismo
from firma.cuadre.notas import Nota, por_nota, sin_pagina
from firma.cuadre.tablas import Fila, Tabla, leer

_PARECIDOS = 0.5
_ANTES = "Antes de las notas"
_DE_TABLA = " · "
_NUMERO = r"-?\$?\s?\d(?:[\d,]*\d)?(?:\.\d+)?(?:\s?%)?"
# Entre paréntesis es negativa; en “(2025: $10,000)”, no.
_CIFRA = re.compile(rf"\({_NUMERO}\)|{_NUMERO}")
_PIE = re.compile(r"(?:.*\bp[aá]g(?:ina|\.)? ?)?\d{1,3}(?: de \d+)?", re.IGNORECASE)
_CON_NUMERO = re.compile(r"\b(\d{1,2})\W+(.+)")
_ACABA = re.compile(r"[.:;!?][”\"')]*$")


class _Escrita(NamedTuple):
    nota: Nota
    parrafos: list[str]


def _parrafos(filas: list[Fila], de_pdf: bool) -> Iterator[str]:
    """En un PDF, un párrafo son varios renglones: sigue mientras no acabe su frase. Uno de una tabla va solo."""
    junto = ""
    for fila in filas:
        de_tabla = len(fila) > 1 and any(pieza.cifra is not None for pieza in fila)
        dicho = (_DE_TABLA if de_tabla else " ").join(pieza.texto for pieza in fila).strip()
        if de_pdf and _PIE.fullmatch(dicho):
            continue
        if junto and de_tabla:
            yield junto
            junto = ""
        junto = f"{junto} {dicho}".strip()
        if de_tabla or not de_pdf or _ACABA.search(dicho):
            yield junto
            junto = ""
    if junto:
        yield junto


def _antes_de(notas: list[tuple[Nota, list[Fila]]], todo: list[Fila]) -> list[Fila]:
    """El informe y los estados, si van en el mismo archivo; del índice no, que sólo cambia de página."""
    titulos = {(nota.numero, sin_pagina(nota.titulo)) for nota, _ in notas}

    def del_indice(fila: Fila) -> bool:
        dicho = _CON_NUMERO.search(sin_pagina(" ".join(pieza.texto for pieza in fila)))
        return dicho is not None and (dicho[1], dicho[2]) in titulos

    antes = todo[: len(todo) - sum(len(filas) + 1 for _, filas in notas)]
    return [fila for fila in antes if not del_indice(fila)]


def _leer(ruta: Path) -> list[_Escrita]:
    leido, de_pdf = leer(ruta), ruta.suffix.lower() == ".pdf"
    if leido.corrido:
        # Si crece una nota, el encabezado cae a la mitad de otro párrafo: parecería que cambió.
        leido = leido._replace(tablas=[Tabla("Documento", leido.corrido)])
    notas, todo = list(por_nota(leido)), [fila for tabla in leido.tablas for fila in tabla.filas]
    partes = [(Nota("", _ANTES), _antes_de(notas, todo)), *notas] if notas else [(Nota("", ""), todo)]
    hechas = [_Escrita(nota, list(_parrafos(filas, de_pdf))) for nota, filas in partes]
    if not any(una.parrafos for una in hechas):
        raise Falla(f"“{ruta.name}” no trae texto que comparar.")
    return hechas


def _la_misma(nota: Nota, entre: list[_Escrita]) -> _Escrita | None:
    """Si entró una nueva, las que siguen cambian de número: cuenta cómo se llaman."""
    igual = next((una for una in entre if plano(una.nota.titulo) == plano(nota.titulo)), None)
    return igual or next((una for una in entre if es_el_mismo(una.nota.titulo, nota.titulo)), None)


def _cita(nota: Nota) -> str:
    return nota.como_se_cita if nota.numero else nota.titulo


def _cifras(antes: str, ahora: str) -> list[dict[str, str]]:
    """Las que cambiaron, cada una con la que tomó su lugar."""
    una, otra = ([suya.strip() for suya in _CIFRA.findall(texto)] for texto in (antes, ahora))
    if len(una) == len(otra):
        return [{"antes": x, "ahora": y} for x, y in zip(una, otra, strict=True) if x != y]
    cambios = []
    for como, a, b, c, d in SequenceMatcher(None, una, otra, autojunk=False).get_opcodes():
        if como == "replace" and b - a == d - c:
            cambios += [{"antes": x, "ahora": y} for x, y in zip(una[a:b], otra[c:d], strict=True)]
    return cambios


def _palabras(texto: str) -> list[str]:
    return plano(texto).split()


def _cambios(nota: str, antes: list[str], ahora: list[str], dicho: dict[str, list[dict[str, Any]]]) -> None:
    # Un blanco de más no es un cambio.
    viejos, nuevos = ([" ".join(uno.split()) for uno in parrafos] for parrafos in (antes, ahora))
    for como, a, b, c, d in SequenceMatcher(None, viejos, nuevos, autojunk=False).get_opcodes():
        if como == "equal":
            continue
        quedan = viejos[a:b]
        for texto in nuevos[c:d]:
            parecidos = [(SequenceMatcher(None, _palabras(uno), _palabras(texto)).ratio(), uno) for uno in quedan]
            cuanto, suyo = max(parecidos, default=(0.0, ""), key=lambda par: par[0])
            if cuanto < _PARECIDOS:
                dicho["entran"].append({"nota": nota, "texto": texto})
                continue
            quedan.remove(suyo)
            dicho["cambian"].append({"nota": nota, "antes": suyo, "ahora": texto, "cifras": _cifras(suyo, texto)})
        dicho["salen"] += [{"nota": nota, "texto": uno} for uno in quedan]


def _imagenes(ruta: Path) -> set[int]:
    with ZipFile(ruta) as partes:
        return {una.CRC for una in partes.infolist() if una.filename.startswith("word/media/")}


def comparar(antes: Path, ahora: Path) -> dict[str, Any]:
    quedan, nuevas = _leer(antes), _leer(ahora)
    sin_leer = []
    if antes.suffix.lower() != ahora.suffix.lower():
        # Lo que se lee de un PDF va sin el signo de pesos: contra un Word, todo habría cambiado.
        for una in (*quedan, *nuevas):
            una.parrafos[:] = [re.sub(r"\$\s*", "", parrafo) for parrafo in una.parrafos]
            # Y los títulos de sus primeras páginas, juntos: de ahí cuentan las cifras.
            if una.nota.titulo == _ANTES:
                una.parrafos[:] = [parrafo for parrafo in una.parrafos if _DE_TABLA in parrafo]
    # Una tabla pegada de Excel es una imagen: no se lee, pero se sabe si es otra.
    elif ahora.suffix.lower() == ".docx" and _imagenes(antes) != _imagenes(ahora):
        sin_leer.append(f"las imágenes y las tablas pegadas de “{ahora.name}”, que no son las de antes")
    dicho: dict[str, list[dict[str, Any]]] = {"cambian": [], "entran": [], "salen": []}
    for nota, parrafos in nuevas:
        suya = _la_misma(nota, quedan)
        if suya:
            quedan.remove(suya)
        _cambios(_cita(nota), suya.parrafos if suya else [], parrafos, dicho)
    for nota, parrafos in quedan:
        _cambios(_cita(nota), parrafos, [], dicho)
    return {"tipo": "notas", **dicho, "sin_leer": sin_leer}
