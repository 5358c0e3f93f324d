"""Un renglón del inventario con existencia, y la parte en que va: la lista que se cuenta, o algo que no se toma."""

from decimal import Decimal
from typing import NamedTuple

from cimientos.formato.moneda import PESOS

CODIGO = "codigo"
DESCRIPCION = "descripcion"
UBICACION = "ubicacion"
UNIDAD = "unidad"
LOTE = "lote"
ALMACEN = "almacen"
EXISTENCIA = "existencia"
COSTO = "costo"
VALOR = "valor"
CLIENTE = "cliente"

LISTA = ""
TOTALES = "totales"
"""También lo que repite la lista de otro modo. Es lo único que no se dice."""
DUDOSOS = "dudosos"
"""Parecen un total, y sus cifras no lo dicen."""
OTRA_TABLA = "otra_tabla"
OTROS = "otros"
SIN_ALMACEN = "sin_almacen"
ESCONDIDOS = "escondidos"


class Titulo(NamedTuple):
    """Lo que va solo en su renglón, arriba de los suyos: una familia, o un almacén."""

    dicho: str
    es_almacen: bool
    """Lo dice: “Sucursal León”."""


class Renglon(NamedTuple):
    fila: int
    codigo: str
    descripcion: str
    ubicacion: str
    unidad: str
    existencia: Decimal
    costo: Decimal | None
    """De cada unidad."""
    valor: Decimal | None
    cliente: Decimal | None
    """Lo que contó el cliente."""
    lote: str = ""
    almacen: str = ""
    moneda: str = PESOS
    """La de su costo y su valor."""
    titulos: tuple[Titulo, ...] = ()
    """Los que van juntos arriba de él: primero su almacén, y luego su familia."""
    trae: frozenset[str] = frozenset()
    """Qué columnas suyas dicen algo: un total deja en blanco las que no suma."""
    parte: str = LISTA
