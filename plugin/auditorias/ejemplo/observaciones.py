"""La carta de observaciones del año pasado del ejemplo, y lo que se ha visto de cada una este año."""

from pathlib import Path
from textwrap import wrap
from typing import NamedTuple

from auditorias.ejemplo.empresa import ADMINISTRADORA, CAJERA, NOMBRE
from auditorias.ejemplo.fechas import Fechas
from auditorias.ejemplo.pdf import pdf
from expediente import observaciones


class Observacion(NamedTuple):
    titulo: str
    area: str
    observado: str
    recomendado: str
    significativa: bool = False
    vista: tuple[str, str, str, int] | None = None
    """Cómo va, qué se vio, en qué papel y hace cuántos días."""


CARTA = (
    Observacion(
        "El fondo de caja lo cuida quien lo registra",
        "Tesorería",
        "La contadora guardaba el fondo fijo y también lo registraba.",
        "Que lo guarde alguien que no lleve la contabilidad.",
        vista=("corregida", f"Lo guarda {CAJERA}, que no lleva la contabilidad", "Arqueo de caja", 13),
    ),
    Observacion(
        "Las comisiones del banco se registran tarde",
        "Contabilidad",
        "Las comisiones bancarias de diciembre no estaban en los libros al cierre.",
        "Conciliar cada cuenta antes de cerrar el mes.",
        vista=("sigue", "La comisión del mes del corte tampoco está en los libros", "Conciliaciones bancarias", 4),
    ),
    Observacion(
        "La estimación de cobro dudoso es un porcentaje fijo",
        "Cobranza",
        "Se estimó el mismo porcentaje de todos los saldos, sin ver qué tan vencidos estaban.",
        "Estimar por cliente, con lo que lleva vencido y lo que ha pagado.",
        significativa=True,
    ),
)


def escrita(ano: int) -> bytes:
    """La que se le dio a la empresa al terminar esa auditoría."""
    renglones = [f"Para: {ADMINISTRADORA}, administradora única de {NOMBRE}", f"Auditoría de {ano}", ""]
    for n, una in enumerate(CARTA, 1):
        significativa = " (deficiencia significativa)" if una.significativa else ""
        renglones.append(f"{n}. {una.titulo}{significativa}. Área: {una.area}.")
        renglones += wrap(f"Observamos: {una.observado} Recomendamos: {una.recomendado}", 92)
        renglones.append("")
    return pdf("Carta de observaciones", [*renglones, "Documento de ejemplo."])


def dejar(trabajo: Path, fechas: Fechas) -> None:
    campos = ("titulo", "area", "observado", "recomendado", "significativa")
    ids = observaciones.anotar(
        trabajo, fechas.ejercicio, [{campo: getattr(una, campo) for campo in campos} for una in CARTA]
    )
    for id, una in zip(ids, CARTA, strict=True):
        if una.vista:
            estado, que, papel, hace = una.vista
            dicho = {"estado": estado, "que": que, "prueba": f"Papel {papel}"}
            observaciones.seguir(trabajo, fechas.ejercicio, id, dicho, fechas.hace(hace, 13))
