"""De dos hojas, cuál columna de una es cuál de la otra, y por cuánto va cada una."""

import re
from collections import defaultdict
from collections.abc import Iterable
from functools import lru_cache
from itertools import chain, islice, permutations

from equipo.comparacion.cifras import MIL, en_miles, las_de, misma_cifra
from equipo.comparacion.emparejar import Pareja, es_total
from equipo.comparacion.en_blanco import columnas_de
from equipo.comparacion.papel import CIFRA, Renglon
from equipo.comparacion.valores import columna_de, raices
from expediente.nombres import plano

_LADOS = {
    **dict.fromkeys(("debe", "cargo", "cargos", "carga", "deudora"), "debe"),
    **dict.fromkeys(("haber", "abono", "abonos", "abona", "acreedora"), "haber"),
}
_CON_SU_SIGNO = re.compile(
    r"\b(?:ajust|reclasific|debe\b|haber\b|cargo|abono|utilidad|efecto|ganancia|resultado\b|sobrante|favor\b|flujo|diferencia|diferid)"
)
"""Ahí el signo es lo que se dice: si se cargó o se abonó, si ganó o perdió, si sobra o falta."""
_DE_RESTAR = re.compile(r"\b(?:variaci|var\b|diferencia|dif\b|aumento|incremento)")
_DE_TIEMPO = {"dias", "meses", "mas", "mayor", "hasta"}
MUCHOS = 50
"""Los renglones en que se prueba si una columna es la resta de otras dos."""

Columnas = dict[int, int]
Veces = dict[int, tuple[int, int]]


def lado(titulo: str) -> str:
    """“Debe” o “Haber”, lo diga como lo diga, también en “Ajustes Debe”; vacío, si es otra cosa."""
    return next((_LADOS[una] for una in plano(titulo).split() if una in _LADOS), "")


def salen_de_restar(renglones: Iterable[Renglon]) -> set[int]:
    """Las que en cada renglón son lo que va de una columna a otra de su izquierda: una variación, aunque se titule “Saldo”."""
    filas = [{c: float(una.valor) for c, una in las_de(r).items()} for r in islice(renglones, MUCHOS)]

    def es_la_resta(resta: int, una: int, otra: int) -> bool:
        suyas = [fila for fila in filas if fila.get(resta) and fila.get(otra)]
        return len(suyas) > 1 and all(misma_cifra(fila[resta], fila.get(una, 0) - fila[otra], 0) for fila in suyas)

    columnas = sorted({c for fila in filas for c in fila})
    return {
        suya for n, suya in enumerate(columnas) if any(es_la_resta(suya, *dos) for dos in permutations(columnas[:n], 2))
    }


def _dicen_que_restan(renglones: Iterable[Renglon]) -> set[int]:
    """La que se titula “Variación” lo es aunque alguien la haya sacado mal: eso es lo que se compara."""
    suyas = (celda for renglon in renglones for celda in las_de(renglon).values())
    return {una.columna for una in suyas if _DE_RESTAR.search(plano(una.titulo)) and "%" not in una.titulo}


def _del_mismo_titulo(pares: list[Pareja]) -> Columnas:
    """Manda sobre lo que traen: un ajuste al revés tiene en su “Debe” lo que el otro en su “Haber”."""
    titulos: list[dict[str, set[int]]] = []
    for suyos in zip(*pares, strict=True):
        de_cada_uno: dict[str, set[int]] = defaultdict(set)
        for celda in chain.from_iterable(r.celdas for r in suyos):
            if celda.clase == CIFRA and celda.titulo:
                titulo = plano(celda.titulo)
                de_cada_uno[_LADOS.get(titulo, titulo)].add(celda.columna)
        titulos.append(de_cada_uno)
    return {
        next(iter(unas)): next(iter(titulos[1][titulo]))
        for titulo, unas in titulos[0].items()
        if len(unas) == len(titulos[1].get(titulo, ())) == 1
    }


def _de_cuando(titulo: str) -> tuple[bool, str] | None:
    """De “0 a 30 días” y “1-30”, hasta cuándo va; de “Saldo 2026” y “31/12/2026”, su año. None, si dice algo más."""
    suyos = re.findall(r"20\d\d|\d+", plano(titulo))
    if not suyos or raices(titulo) - _DE_TIEMPO:
        return None
    return bool(re.search(r"\+|\bmas\b|\bmayor", plano(titulo))), next(
        (uno for uno in suyos if len(uno) == 4), suyos[-1]
    )


@lru_cache(4096)
def _se_titulan(uno: str, otro: str) -> float:
    """De 0 a 1, cuánto se parecen. “Dif.” es “Diferencia”."""
    if plano(uno) == plano(otro) != "" or (_de_cuando(uno) and _de_cuando(uno) == _de_cuando(otro)):
        return 1.0
    unas, otras = raices(uno), raices(otro)

    def es_la_misma(una: str, otra: str) -> bool:
        corta, larga = sorted((una, otra), key=len)
        return una == otra or (len(corta) > 2 and larga.startswith(corta))

    comunes = sum(any(es_la_misma(una, otra) for otra in otras) for una in unas)
    return comunes / (len(unas) + len(otras) - comunes) if comunes else 0.0


def cual_es_cual(pares: list[Pareja]) -> Columnas:
    """Por su título y por lo que traen igual. Un saldo y una variación no son el mismo, aunque los dos se titulen “Saldo”."""
    restas = [salen_de_restar(suyos) | _dicen_que_restan(suyos) for suyos in zip(*pares, strict=True)]
    de_otro_titulo = set[tuple[int, int]]()

    def son_otra_cosa(una: int, otra: int) -> bool:
        return (una in restas[0]) != (otra in restas[1]) or (una, otra) in de_otro_titulo

    votos: dict[tuple[int, int], float] = defaultdict(float)
    hay: dict[tuple[int, int], int] = defaultdict(int)
    titulos: dict[tuple[int, int], float] = {}
    de_cada_uno: tuple[set[int], set[int]] = (set(), set())
    for uno, otro in pares:
        en_las_dos = columnas_de(uno) & columnas_de(otro)
        for a in las_de(uno).values():
            for b in las_de(otro).values():
                cual = (a.columna, b.columna)
                suyas = {columna_de(a.titulo), columna_de(b.titulo)}
                if len(suyas) > 1 and suyas <= en_las_dos:
                    de_otro_titulo.add(cual)
                de_cada_uno[0].add(a.columna)
                de_cada_uno[1].add(b.columna)
                hay[cual] += bool(a.valor or b.valor)
                va, vb = float(a.valor), float(b.valor)
                votos[cual] += va != 0 and (misma_cifra(va, vb, 1) or en_miles(va, vb) or en_miles(vb, va))
                titulos[cual] = 0 if son_otra_cosa(*cual) else _se_titulan(a.titulo, b.titulo)
    valen = sorted(((votos[c] / max(hay[c], 1) + 0.7 * titulos[c], -abs(c[0] - c[1]), c) for c in hay), reverse=True)
    con = {una: otra for una, otra in _del_mismo_titulo(pares).items() if not son_otra_cosa(una, otra)}
    solas = all(len(suyas) == 1 for suyas in de_cada_uno)
    for valor, _, (a, b) in valen:
        libres = a not in con and b not in con.values() and (a, b) not in de_otro_titulo
        if libres and (valor >= 0.4 or solas):
            con[a] = b
    return con


def _las_dos(pares: list[Pareja], columnas: tuple[int, int]) -> list[tuple[float, float]]:
    suyas = [[{c: float(una.valor) for c, una in las_de(r).items()} for r in par] for par in pares]
    return [
        (una[columnas[0]], otra[columnas[1]]) for una, otra in suyas if una.get(columnas[0]) and otra.get(columnas[1])
    ]


def _van_en_miles(cifras_de: dict[int, list[tuple[float, float]]], uno_lo_dice: bool) -> Veces:
    """Uno puede ir en miles aunque no lo diga, si así cuadran varias."""
    grandes = [uno for suyas in cifras_de.values() for uno in suyas if max(map(abs, uno)) >= MIL]
    for veces, derecho in (((1, MIL), 1), ((MIL, 1), -1)):
        if sum(en_miles(*uno[::derecho]) for uno in grandes) > (0 if uno_lo_dice else max(1, len(grandes) / 2)):
            return {
                a: veces
                for a, suyas in cifras_de.items()
                if any(en_miles(*uno[::derecho]) for uno in suyas) and not any(u == o for u, o in suyas)
            }
    return {}


def _van_al_reves(cifras_de: dict[int, list[tuple[float, float]]]) -> Veces:
    """Lo que se debe, unos lo escriben en negativo."""
    return {
        a: (1, -1)
        for a, suyas in cifras_de.items()
        if len(suyas) > 2
        and sum(misma_cifra(una, -otra, 1) for una, otra in suyas) > len(suyas) / 2
        and not any(una == otra for una, otra in suyas)
    }


def por_cuanto(pares: list[Pareja], con: Columnas) -> Veces:
    """Cada columna, en cada papel."""
    cifras_de = {a: _las_dos(pares, (a, b)) for a, b in con.items()}
    con_signo = [
        {c.columna for r in suyos for c in r.celdas if _CON_SU_SIGNO.search(plano(f"{r.hoja} {c.titulo}"))}
        for suyos in zip(*pares, strict=True)
    ]
    sin_totales = [par for par in pares if not es_total(par[0])]
    saldos = {
        a: _las_dos(sin_totales, (a, b)) for a, b in con.items() if a not in con_signo[0] and b not in con_signo[1]
    }
    lo_dicen = [any(c.unidad.por == MIL for r in suyos for c in r.celdas) for suyos in zip(*pares, strict=True)]
    # Si los dos dicen ir en miles, 1,500 no son 1,500,000.
    en_miles_uno = {} if all(lo_dicen) else _van_en_miles(cifras_de, any(lo_dicen))
    return {**dict.fromkeys(con, (1, 1)), **_van_al_reves(saldos), **en_miles_uno}


def cerradas(renglones: list[Renglon]) -> set[tuple[str, int]]:
    """Las que alguien escribió en pesos, sin centavos, por su hoja."""
    todas: dict[tuple[str, int], bool] = {}
    for renglon in renglones:
        for columna, celda in las_de(renglon).items():
            cual = (renglon.hoja, columna)
            todas[cual] = todas.get(cual, True) and float(celda.valor).is_integer()
    return {cual for cual, cerrada in todas.items() if cerrada}
