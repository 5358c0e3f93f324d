"""Las columnas que lleva la tabla de un renglón, y en cuáles no dice nada: eso también se compara."""

from collections.abc import Iterable
from itertools import chain

from equipo.comparacion.marcas import contesta
from equipo.comparacion.papel import TEXTO, Celda, Papel, Renglon
from equipo.comparacion.titulos import es_comentario
from equipo.comparacion.valores import columna_de
from expediente.nombres import plano


def columnas_de(renglon: Renglon) -> frozenset[str]:
    return renglon.vacias | {columna_de(c.titulo) for c in (*renglon.celdas, *renglon.dice) if c.titulo}


def columnas_del(papel: Papel) -> frozenset[str]:
    return frozenset(chain.from_iterable({columnas_de(r) for r in papel.renglones}))


def sin_usar(renglones: Iterable[Renglon]) -> frozenset[str]:
    """Las que ninguno llena."""
    vacias, llenas = set[str](), set[str]()
    for uno in renglones:
        vacias |= uno.vacias
        llenas |= columnas_de(uno) - uno.vacias
    return frozenset(vacias - llenas)


def la_deja(renglon: Renglon, celda: Celda) -> bool:
    """Si lleva la columna de esa celda del otro, y ahí no dice nada."""
    if columna_de(celda.titulo) not in renglon.vacias:
        return False
    # Lo que alguien comenta junto a un renglón es aparte, y el nombre puede ir en otra.
    ya = not contesta(celda) and plano(celda.valor) in plano(renglon.titulo)
    return celda.clase != TEXTO or not (ya or es_comentario(celda.titulo))
