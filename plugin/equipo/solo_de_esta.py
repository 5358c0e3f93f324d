"""Lo que deja la gente para la rutina del día está en los registros de una compu: el asistente de otra no lo ve."""

from pathlib import Path

from dudas.correcciones.concluir import por_aplicar
from equipo.entre_compus.papeles import por_completar_aqui
from expediente import correcciones, mejoras, pendientes, platicas, preguntas


def _contestado(trabajo: Path, ejercicio: str) -> bool:
    """Lo que alguien insistió no se aplica mientras espere a quien lo decide."""
    insistidas = correcciones.insistidas(trabajo)
    return any(
        insistidas.get(una["id"]) not in correcciones.DE_QUIEN_DECIDE
        for una in pendientes.respuestas(trabajo, ejercicio)
    )


def algo_espera(trabajo: Path, ejercicio: str) -> bool:
    return bool(
        _contestado(trabajo, ejercicio)
        or por_aplicar(trabajo, ejercicio)
        or platicas.aclaraciones(trabajo, ejercicio)
        or mejoras.por_hacer(trabajo, ejercicio)
        or any(preguntas.por_hacer(trabajo).values())
        or por_completar_aqui(trabajo, ejercicio)
    )
