"""La forma de un papel en el avance: en qué va, y con qué firma se aprobó. Cómo se lee y se cambia está en `avance.py`."""

from typing import Any, Literal, NotRequired, get_args

from cimientos.forma import Forma

Estado = Literal[
    "pendiente",
    "espera",
    "por_instruir",
    "en_fila",
    "elaborando",
    "por_calificar",
    "calificando",
    "por_corregir",
    "listo",
    "revisado",
]
ESTADOS: tuple[Estado, ...] = get_args(Estado)


class Firma(Forma, closed=True):
    """Con que alguien aprobó un papel, o puso la primera de dos. Es también su renglón en `aprobaciones.jsonl`."""

    fecha: str
    fecha_de: str
    rubro: str
    papel: str
    corrida: str | None
    quien: str
    pendientes: NotRequired[list[str]]
    nota: NotRequired[str]
    corrigio: NotRequired[bool]
    """Lo corrigió quien lo aprueba."""
    a_distancia: NotRequired[bool]
    """Lo vio en otra compu."""
    huella: NotRequired[str]
    """El SHA-256 del archivo que se aprobó."""


class Papel(Forma, closed=True):
    rubro: str
    nombre: str
    estado: Estado
    desde: NotRequired[str]
    corrida: NotRequired[str]
    nota: NotRequired[str]
    nota_por: NotRequired[str]
    """Nombra la nota, si alguien hace algo distinto con ella."""
    procedimientos: NotRequired[list[str]]
    ya_no_se_planean: NotRequired[list[str]]
    """Los que se quitaron del plan: los dice su nota de revisión."""
    pide: NotRequired[str]
    riesgo: NotRequired[str]
    n: NotRequired[int]
    """Con cuál se cita: `500-3`. Sólo lo lleva el que no es el de su orden."""
    cierra: NotRequired[str]
    """Lo que espera."""
    llego: NotRequired[dict[str, str]]
    no_es: NotRequired[list[dict[str, str]]]
    parece: NotRequired[dict[str, Any]]
    pregunta: NotRequired[str]
    detenido: NotRequired[Any]
    de_otra: NotRequired[str]
    """La compu que lo lleva."""
    hecho_aqui: NotRequired[dict[str, Any]]
    esperaba_aqui: NotRequired[dict[str, Any]]
    corregir: NotRequired[list[dict[str, Any]]]
    corregir_desde: NotRequired[str]
    ya_corregido: NotRequired[dict[str, Any]]
    corregido: NotRequired[dict[str, Any]]
    quitadas: NotRequired[list[dict[str, str]]]
    primera_firma: NotRequired[Firma]
    aprobacion: NotRequired[Firma]
    pedido_distancia: NotRequired[Any]
    mirado: NotRequired[str]
