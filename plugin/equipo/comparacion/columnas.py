"""De dos hojas, cuál columna de una es cuál de la otra, y por cuánto va cada una."""

from collections import defaultdict
from itertools import chain

from equipo.comparacion.cifras import MIL, en_miles, las_de, misma_cifra
from equipo.comparacion.emparejar import Pareja
from equipo.comparacion.papel import CIFRA, Renglon
from equipo.comparacion.valores import parecido, raices
from expediente.nombres import plano

_LO_MISMO = {"cargo": "debe", "cargos": "debe", "abono": "haber", "abonos": "haber"}

Columnas = dict[int, int]
Veces = dict[int, tuple[int, int]]


def _del_mismo_titulo(pares: list[Pareja]) -> Columnas:
    """Manda sobre lo que traen: un ajuste al revés tiene en su “Debe” lo que el otro en su “Haber”."""
    titulos: list[dict[str, set[int]]] = []
    for suyos in zip(*pares, strict=True):
        de_cada_uno: dict[str, set[int]] = defaultdict(set)
        for celda in chain.from_iterable(r.celdas for r in suyos):
            if celda.clase == CIFRA and celda.titulo:
                titulo = plano(celda.titulo)
                de_cada_uno[_LO_MISMO.get(titulo, titulo)].add(celda.columna)
        titulos.append(de_cada_uno)
    return {
        next(iter(unas)): next(iter(titulos[1][titulo]))
        for titulo, unas in titulos[0].items()
        if len(unas) == len(titulos[1].get(titulo, ())) == 1
    }


def cual_es_cual(pares: list[Pareja]) -> Columnas:
    """Por su título y por lo que traen igual."""
    votos: dict[tuple[int, int], float] = defaultdict(float)
    hay: dict[tuple[int, int], int] = defaultdict(int)
    titulos: dict[tuple[int, int], float] = {}
    de_cada_uno: tuple[set[int], set[int]] = (set(), set())
    for uno, otro in pares:
        for a in las_de(uno).values():
            for b in las_de(otro).values():
                cual = (a.columna, b.columna)
                de_cada_uno[0].add(a.columna)
                de_cada_uno[1].add(b.columna)
                hay[cual] += bool(a.valor or b.valor)
                va, vb = float(a.valor), float(b.valor)
                votos[cual] += va != 0 and (misma_cifra(va, vb, 1) or en_miles(va, vb) or en_miles(vb, va))
                iguales = plano(a.titulo) == plano(b.titulo) != ""
                titulos[cual] = 1.0 if iguales else parecido(raices(a.titulo), raices(b.titulo))
    valen = sorted(((votos[c] / max(hay[c], 1) + 0.7 * titulos[c], -abs(c[0] - c[1]), c) for c in hay), reverse=True)
    con = _del_mismo_titulo(pares)
    solas = all(len(suyas) == 1 for suyas in de_cada_uno)
    for valor, _, (a, b) in valen:
        if a not in con and b not in con.values() and (valor >= 0.4 or solas):
            con[a] = b
    return con


def _las_dos(pares: list[Pareja], columnas: tuple[int, int]) -> list[tuple[float, float]]:
    suyas = [[{c: float(una.valor) for c, una in las_de(r).items()} for r in par] for par in pares]
    return [(una[columnas[0]], otra[columnas[1]]) for una, otra in suyas if una.get(columnas[0]) and otra.get(columnas[1])]


def por_cuanto(pares: list[Pareja], con: Columnas) -> Veces:
    """Cada columna, en cada papel: uno puede ir en miles, aunque no lo diga."""
    cifras_de = {a: _las_dos(pares, (a, b)) for a, b in con.items()}
    grandes = [uno for suyas in cifras_de.values() for uno in suyas if max(map(abs, uno)) >= MIL]
    for veces, derecho in (((1, MIL), 1), ((MIL, 1), -1)):
        if sum(en_miles(*uno[::derecho]) for uno in grandes) > max(1, len(grandes) / 2):
            return {
                a: veces if any(en_miles(*uno[::derecho]) for uno in suyas) and not any(u == o for u, o in suyas) else (1, 1)
                for a, suyas in cifras_de.items()
            }
    return dict.fromkeys(con, (1, 1))


def cerradas(renglones: list[Renglon]) -> set[tuple[str, int]]:
    """Las que alguien escribió en pesos, sin centavos, por su hoja."""
    todas: dict[tuple[str, int], bool] = {}
    for renglon in renglones:
        for columna, celda in las_de(renglon).items():
            cual = (renglon.hoja, columna)
            todas[cual] = todas.get(cual, True) and float(celda.valor).is_integer()
    return {cual for cual, cerrada in todas.items() if cerrada}
