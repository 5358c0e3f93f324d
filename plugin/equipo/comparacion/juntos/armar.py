"""Arma una imagen de cada página que cambia: el de Varemo, el del equipo y, en rojo, lo distinto."""

import subprocess
import time
from collections.abc import Iterator
from itertools import chain
from pathlib import Path
from typing import Any, NamedTuple
from xml.etree.ElementTree import ParseError
from zipfile import BadZipFile

from cimientos.formato.comprimido import Comprimido
from cimientos.formato.en_pdf import SinPrograma, carpeta_aparte, pasar_a_pdf
from cimientos.formato.fuentes import HOJA as FUENTES
from cimientos.formato.partes import hojas
from equipo.comparacion.juntos.impreso import Impreso
from equipo.comparacion.juntos.marcar import Lugar, marcar
from equipo.comparacion.juntos.pagina import Armada, Comparadas
from equipo.comparacion.juntos.vistas import Marcas, Papeles, Vista, de_dos_hojas, de_una_hoja, por_pagina
from expediente import Falla
from expediente.contra_equipo import cosas_de
from expediente.nombres import plano

LADOS = ("varemo", "equipo")
TITULOS = ("Varemo", "El equipo")
DE = {"varemo": "El de Varemo", "equipo": "El del equipo"}
_NO_ABRE = "{} no se pudo abrir: está dañado o tiene contraseña."
# Las que se arman a lo más; de las demás se dice que faltan.
PAGINAS = 60
# La aplicación espera 3 minutos.
_EN_PDF = 110
_EN_TOTAL = 150


class Armadas(NamedTuple):
    paginas: list[Armada]
    # Lo que no se alcanza a ver.
    nota: str


def _lugares(entrada: dict[str, Any]) -> dict[tuple[Lugar | None, Lugar | None], list[int]]:
    """Dónde está cada cosa en los dos, y cuáles son: dos pueden estar en la misma celda."""
    dichos: dict[tuple[Lugar | None, Lugar | None], list[int]] = {}
    for una in cosas_de(entrada):
        celda, suya = una.get("celda") or {}, una.get("hoja", "")
        celdas = dict.fromkeys(LADOS, celda) if isinstance(celda, str) else celda
        en = {"varemo": suya, "equipo": una.get("hoja_equipo", suya)}
        uno, otro = (Lugar(en[lado], celdas[lado]) if celdas.get(lado) else None for lado in LADOS)
        dichos.setdefault((uno, otro), []).append(una["n"])
    return dichos


def _hojas(libro: Path) -> list[str]:
    with Comprimido(libro) as partes:
        return list(hojas(partes))


def _por_hoja(unas: list[str], otras: list[str], entrada: dict[str, Any]) -> Iterator[tuple[int | None, int | None]]:
    """Cuál hoja del equipo va con cada una de Varemo: la que dice lo mismo o, si no, la que se llama igual."""
    con = {una: otra for una, otra in entrada["comparacion"].get("hojas", []) if una in unas and otra in otras}
    libres = {plano(otra): otra for otra in otras if otra not in con.values()}
    con |= {una: libres.pop(plano(una)) for una in unas if una not in con and plano(una) in libres}
    for n, una in enumerate(unas):
        # Sus fuentes sólo las trae el de Varemo, y no son lo que dice el papel.
        if una in con:
            yield n, otras.index(con[una])
        elif plano(una) != plano(FUENTES):
            yield n, None
    yield from ((None, n) for n, otra in enumerate(otras) if otra not in con.values())


def _vistas(papeles: Papeles, pares: list[tuple[int | None, int | None]] | None, marcas: Marcas) -> Iterator[Vista]:
    if pares is None:
        yield from por_pagina(papeles, marcas)
        return
    for uno, otro in pares:
        if uno is not None and otro is not None:
            yield from de_dos_hojas(papeles, uno, otro, marcas)
        elif uno is not None:
            yield from de_una_hoja(papeles[0], 0, uno)
        elif otro is not None:
            yield from de_una_hoja(papeles[1], 1, otro)


def _imprimir(aparte: Path, tipo: str, contenidos: dict[str, bytes], lugares: Any) -> tuple[Papeles, list[str]]:
    papeles, largas = [], []
    for n, (lado, contenido) in enumerate(contenidos.items()):
        papeles.append(aparte / f"{lado}{tipo}")
        try:
            suyos = {numero: dos[n] for numero, dos in enumerate(lugares) if dos[n]}
            marcado, suyas = marcar(tipo, contenido, suyos)
            papeles[-1].write_bytes(marcado)
            largas += suyas
        except Falla as falla:
            raise Falla(_NO_ABRE.format(DE[lado])) from falla
    uno, otro = pasar_a_pdf(papeles, aparte, _EN_PDF, por_hoja=tipo == ".xlsx")
    if uno is None or otro is None:
        raise Falla(_NO_ABRE.format(DE["varemo" if uno is None else "equipo"]))
    return (Impreso(uno), Impreso(otro)), list(dict.fromkeys(largas))


def _armar(aparte: Path, tipo: str, contenidos: dict[str, bytes], entrada: dict[str, Any]) -> Armadas:
    empezo, lugares = time.monotonic(), _lugares(entrada)
    papeles, largas = _imprimir(aparte, tipo, contenidos, lugares)
    nota = ""
    if largas:
        cuales = ", ".join(f"“{una}”" for una in largas)
        nota = f"No cabe entera {cuales}: se ve cómo empieza y lo que está junto a cada diferencia."
    nombres = [_hojas(aparte / f"{lado}{tipo}") for lado in LADOS] if tipo == ".xlsx" else None
    # Uno muy viejo no sabe poner cada hoja en una página: se ven en su orden.
    if nombres and any(len(suyos) != len(papel.paginas) for suyos, papel in zip(nombres, papeles, strict=True)):
        nombres = None
    pares = list(_por_hoja(nombres[0], nombres[1], entrada)) if nombres else None

    def titulo(lado: int, pagina: int | None) -> str:
        if pagina is None:
            return f"{TITULOS[lado]} · no la tiene"
        return f"{TITULOS[lado]} · {nombres[lado][pagina] if nombres else f'página {pagina + 1}'}"

    mas = any(entrada["comparacion"].get(cual) for cual in ("mas", "derivan_de_mas", "solos_de_mas"))
    juntas = Comparadas(papeles, aparte, list(lugares.values()), por_celda=tipo == ".xlsx", todas=mas)
    hechas: list[Armada] = []
    for vista in chain(_vistas(papeles, pares, juntas.marcas), juntas.sueltas()):
        tarde = time.monotonic() - empezo > _EN_TOTAL
        if tarde and not hechas:
            raise TimeoutError("páginas")
        if tarde or len(hechas) == PAGINAS:
            nota = f"Son las primeras {len(hechas)} páginas que cambian: las demás, abriendo los dos. {nota}".strip()
            break
        if una := juntas.pagina(vista, [titulo(lado, pagina) for lado, pagina in enumerate(vista.paginas)]):
            hechas.append(una)
    return Armadas(hechas, nota)


def armar(tipo: str, varemo: bytes, equipo: bytes, entrada: dict[str, Any]) -> Armadas:
    """Sin páginas, los dos se ven igual."""
    try:
        with carpeta_aparte() as aparte:
            return _armar(aparte, tipo, {"varemo": varemo, "equipo": equipo}, entrada)
    except SinPrograma as falta:
        raise Falla(f"A esta compu le falta {falta}: con él se arman las páginas.") from falta
    except TimeoutError as error:
        raise Falla("LibreOffice tardó demasiado con estos papeles: ábrelos y compáralos aparte.") from error
    except (subprocess.SubprocessError, BadZipFile, ParseError, ValueError, KeyError, IndexError) as error:
        raise Falla("No se pudieron armar las páginas.") from error
