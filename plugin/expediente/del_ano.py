"""La forma de lo que el avance dice de un ejercicio. Cómo se lee y se cambia está en `avance.py`."""

from typing import Any, Literal, NotRequired

from cimientos.forma import Forma
from expediente.legajo import Legajo
from expediente.papel import Papel


class Preparacion(Forma, closed=True):
    estado: Literal["pendiente", "en_curso", "lista"]
    desde: NotRequired[str]
    inicio: NotRequired[str]
    tardo_min: NotRequired[int]
    nota: NotRequired[str]
    pausa: NotRequired[dict[str, Any]]


class Visitas(Forma, closed=True):
    """Como las cuenta `visitas.py`."""

    recomendada: NotRequired[dict[str, Any]]
    decidida: NotRequired[dict[str, Any]]
    abierta: NotRequired[Literal["preliminar", "final"]]
    abierta_desde: NotRequired[str]
    abrio: NotRequired[str]


class DelAno(Forma, closed=True):
    preparacion: Preparacion
    rubros: list[dict[str, Any]]
    papeles: list[Papel]
    legajo: Legajo
    visitas: Visitas
    fuera: dict[str, dict[str, Any]]
    """Los papeles que sacó el socio que firma."""
    fechas: dict[str, dict[str, Any]]
    fechas_que_eran: NotRequired[dict[str, Any]]
    fechas_quitadas: NotRequired[dict[str, str]]
    se_queda: NotRequired[dict[str, dict[str, Any]]]
    """De los papeles que hicieron varias compus, con cuál se queda el equipo."""
