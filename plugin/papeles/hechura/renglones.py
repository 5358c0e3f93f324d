"""Lo que dice un papel, renglón por renglón, con lo que cita cada uno."""

import re
from collections.abc import Callable, Iterator
from contextlib import closing, suppress
from functools import lru_cache
from pathlib import Path
from typing import Any, NamedTuple

from expediente.nombres import plano
from papeles.hechura import corridas, entregas

# Si las cifras de un renglón salen de varios lados, cada fuente dice antes de cuál es: “Saldo: Papel Sumaria…”.
_DE_SU_COLUMNA = re.compile(r"^([^:]+): (?=papel |materialidad |conteo de )", re.IGNORECASE)


class Cifra(NamedTuple):
    columna: str
    valor: float


class Cita(NamedTuple):
    dicha: str
    columnas: str
    """De cuáles es; vacío, de todo su renglón."""


Renglon = tuple[str, list[Cifra], list[Cita]]


def _cita(linea: str) -> Cita:
    suya = _DE_SU_COLUMNA.match(linea)
    return Cita(linea[suya.end() :], plano(suya[1])) if suya else Cita(linea, "")


def si_se_lee(libro: Path, *, sin_cifras: bool = False) -> list[Renglon] | None:
    """
    De cada renglón con cifras, o también de los que sólo dicen algo: cómo se llama, sus cifras y lo que dice después. None si no se
    deja leer entero.
    """
    from cimientos.formato.comprimido import NO_SE_LEE

    with suppress(*NO_SE_LEE):
        return [uno for uno in _leidos(libro) if uno[1] or sin_cifras]
    return None


def renglones(libro: Path) -> list[Renglon]:
    return si_se_lee(libro) or []


def _leidos(libro: Path) -> Iterator[Renglon]:
    from cimientos.formato.abrir import abrir_libro
    from cimientos.formato.importes import como_numero

    with closing(abrir_libro(libro, read_only=True, data_only=True)) as abierto:
        for hoja in abierto.worksheets:
            titulos: dict[int, str] = {}
            for escrita in hoja.iter_rows(values_only=True):
                # En una plantilla o en lo que pegó alguien, un importe puede venir como texto.
                fila = [*map(como_numero, escrita)]
                textos = [v.strip() for v in fila if isinstance(v, str) and v.strip()]
                cifras = [
                    Cifra(titulos.get(n, ""), v)
                    for n, v in enumerate(fila)
                    if isinstance(v, int | float) and not isinstance(v, bool)
                ]
                if "Fuente" in textos and not cifras:
                    titulos = {n: plano(v or "") for n, v in enumerate(fila)}
                elif textos:
                    yield textos[0], cifras, [_cita(linea) for texto in textos[1:] for linea in texto.split("\n")]


@lru_cache(maxsize=32)
def _con_lo_que_cita(papel: Path, _cambio: int) -> list[tuple[Any, list[str]]]:
    """Se pregunta por cada cosa que cita, y abrirlo tarda."""
    if papel.suffix == ".docx":
        from cimientos.formato.citas_en_word import parrafos

        return [*parrafos(papel)]
    return [
        ((titulo, cifras), [cita.dicha for cita in citas])
        for titulo, cifras, citas in si_se_lee(papel, sin_cifras=True) or []
    ]


def _donde_lo_cita(papel: Path, lo_cita: Callable[[str], object]) -> list[Any]:
    todo = _con_lo_que_cita(papel, papel.stat().st_mtime_ns) if papel.is_file() else []
    return [(dicho, suyas) for dicho, citas in todo if (suyas := [*filter(lo_cita, citas)])]


def cuando_lo_tomo(trabajo: Path, corrida: str, papel: Path, lo_cita: Callable[[str], object], cual: str) -> str:
    """El `inicio` o el `fin` de la corrida que tomó lo que dice de ahí: corregirle otra cosa al papel lo deja como estaba."""
    hoy, cuando = None, ""
    for _, suya in corridas.hacia_atras(trabajo, corrida):
        cuando = str(suya.get(cual) or cuando)
        if not (de := (suya.get("corrige") or {}).get("de")):
            break
        hoy = hoy or _donde_lo_cita(papel, lo_cita)
        if not hoy or _donde_lo_cita(entregas.como_se_entrego(trabajo, de, papel.name), lo_cita) != hoy:
            break
    return cuando
