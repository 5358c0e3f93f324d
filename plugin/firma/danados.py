"""Lo que detiene la fecha y ningún sello repone: uno dañado se lee como estaba antes, o vacío."""

from collections.abc import Iterator
from pathlib import Path

from dudas.cliente.palabras import enumerar
from expediente.auditable import AUDITABLE
from expediente.avance import AVANCE
from expediente.correcciones import CORRECCIONES
from expediente.cuadre_final import CUADRE
from expediente.marcha import MARCHA, SENALES
from expediente.pendientes import PENDIENTES
from expediente.preguntas import PREGUNTAS
from expediente.riesgos import RIESGOS
from expediente.saldos import SALDOS
from expediente.solicitudes import SOLICITUDES
from firma.caso import Caso, en_su_compu

_SIN_SELLO = {
    "los papeles": AVANCE,
    "los pendientes": PENDIENTES,
    "lo que se le pide al cliente": SOLICITUDES,
    "las preguntas": PREGUNTAS,
    "las correcciones": CORRECCIONES,
    "los riesgos": RIESGOS,
    "los saldos iniciales": SALDOS,
    "las señales de sus cifras": SENALES,
    "la empresa en funcionamiento": MARCHA,
    "si la auditoría se puede hacer": AUDITABLE,
    "el cuadre final": CUADRE,
}


def de_aqui(trabajo: Path, ejercicio: str) -> list[str]:
    """Los que se dañaron en esta compu, como se le dicen a la persona."""
    return [que for que, registro in _SIN_SELLO.items() if registro.se_dano(trabajo, ejercicio)]


def dichos(caso: Caso) -> Iterator[str]:
    """Se pregunta antes de fechar el informe, y se dice otra vez antes de cerrar el legajo: pudo ser después."""
    alla = ((f", {en_su_compu(otra)},", [str(uno) for uno in otra.get("danados") or []]) for otra in caso.las_demas)
    for donde, cuales in (("", de_aqui(caso.trabajo, caso.ejercicio)), *alla):
        if cuales:
            yield f"Se dañó{donde} lo anotado sobre {enumerar(cuales)}: revisa que ahí no falte lo más reciente."
