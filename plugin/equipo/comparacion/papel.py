"""Lo que dice un papel: sus renglones, lo que trae cada uno y lo escrito fuera de las tablas."""

from collections.abc import Iterator
from dataclasses import dataclass, field
from typing import NamedTuple

from cimientos.formato.moneda import Unidad
from expediente.nombres import plano

CIFRA = "cifra"
FECHA = "fecha"
MARCA = "marca"
TEXTO = "texto"
CONCLUSION = "conclusion"
NOTA = "nota"
OBSERVACION = "observacion"
SIN_TITULO = "Total sin título"


class Celda(NamedTuple):
    lugar: str
    columna: int
    titulo: str
    clase: str
    valor: float | str
    formula: str = ""
    lado: str = ""
    """D o H, si la cifra dice que es deudora o acreedora."""
    unidad: Unidad = Unidad("")
    """En qué va: su moneda, si algo la dice, y si son miles."""
    formato: str = ""
    """Hasta que se sabe su unidad."""


class Renglon(NamedTuple):
    hoja: str
    lugar: str
    titulo: str
    celdas: tuple[Celda, ...]
    apartado: str = ""
    # Lo que dice su título además de su nombre, por columna: si contestó, de cuándo a cuándo.
    dice: tuple[Celda, ...] = ()
    # La de su nombre, si su título dice que es el de alguien o la cuenta de un ajuste.
    quien: tuple[Celda, ...] = ()
    # Las columnas de su tabla en que no dice nada (`columna_de`).
    vacias: frozenset[str] = frozenset()


@dataclass
class Papel:
    archivo: str = ""
    renglones: list[Renglon] = field(default_factory=list)
    # Lo escrito fuera de las tablas: la conclusión, las notas y las observaciones.
    dichos: list[Renglon] = field(default_factory=list)
    leyenda: dict[str, str] = field(default_factory=dict)
    hojas: list[str] = field(default_factory=list)
    # Lo de arriba de cada hoja: la empresa, el nombre del papel y quién lo hizo.
    cabeza: set[str] = field(default_factory=set)
    # A qué día van sus cifras, y dónde lo dice arriba de ellas.
    cortes: dict[str, Renglon] = field(default_factory=dict)
    firma: int = 0
    reviso: str = ""
    # Lo que no se pudo leer, celda por celda, y lo demás en una frase.
    sin_leer: list[str] = field(default_factory=list)
    cortadas: list[str] = field(default_factory=list)
    imagenes: int = 0


def por_partes(dicho: object) -> set[str]:
    """De “Ref. 500-2 · Ejercicio 2026”, cada cosa."""
    return {plano(parte) for parte in str(dicho).split(" · ")}


def todo_lo_dicho(papel: Papel) -> Iterator[str]:
    """Sus hojas y títulos: con eso se reconoce un papel."""
    yield from papel.hojas
    for uno in papel.renglones:
        yield uno.titulo
        yield from (c.titulo for c in uno.celdas)
