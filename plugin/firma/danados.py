"""Lo que detiene la fecha y ningún sello repone: uno dañado se lee como estaba antes, o vacío."""

from pathlib import Path

from expediente.auditable import AUDITABLE
from expediente.avance import AVANCE
from expediente.correcciones import CORRECCIONES
from expediente.cuadre_final import CUADRE
from expediente.marcha import MARCHA, SENALES
from expediente.pendientes import PENDIENTES
from expediente.riesgos import RIESGOS
from expediente.saldos import SALDOS

_SIN_SELLO = {
    "los papeles": AVANCE,
    "los pendientes": PENDIENTES,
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
