"""Lo que el papel de las estimaciones contables halló en todas juntas (NIA 540).

    {"version": 1, "ejercicios": {"2026": {"papel": "Estimaciones contables", "corrida": …, "estimaciones": [
        {"nombre": "Cuentas incobrables", "utilidad": 60000, "revela_mal": true, "indicios": 2}]}}}

`utilidad` es cuánto sube la utilidad por la incorrección; en negativo, cuánto la baja.
"""

from pathlib import Path
from typing import Any

from expediente import Falla
from expediente.ajeno import DE_UN_PAPEL
from expediente.campos import textos, uno_de
from expediente.de_un_papel import del_terminado
from expediente.del_socio import por_ejercicio
from expediente.registro import Registro

SE_LLAMA = "estimaciones contables"
ESTIMACIONES = Registro("estimaciones.json", {"version": 1, "ejercicios": {}}, por_ejercicio, ajeno=DE_UN_PAPEL)


def del_ano(trabajo: Path, ejercicio: str) -> dict[str, Any] | None:
    return ESTIMACIONES.leer(trabajo)["ejercicios"].get(ejercicio)


def _una(dada: Any) -> dict[str, Any]:
    dicha: dict[str, Any] = textos(dada, ("nombre",))
    utilidad, indicios = dada.get("utilidad", 0), dada.get("indicios", 0)
    if isinstance(utilidad, bool) or not isinstance(utilidad, int | float):
        raise Falla("“utilidad” va en pesos, con número: cuánto la sube o, en negativo, cuánto la baja.")
    if isinstance(indicios, bool) or not isinstance(indicios, int) or indicios < 0:
        raise Falla("“indicios” es cuántos hay.")
    return {
        **dicha,
        "utilidad": utilidad,
        "revela_mal": uno_de(dada, "revela_mal", (True, False), False),
        "indicios": indicios,
    }


def anotar(trabajo: Path, ejercicio: str, dadas: Any) -> dict[str, Any]:
    """Todas, también las que quedaron bien."""
    if not isinstance(dadas, list):
        raise Falla("Las estimaciones van en una lista.")
    dicho = {"estimaciones": [_una(una) for una in dadas], **del_terminado(trabajo, ejercicio, SE_LLAMA)}
    with ESTIMACIONES.cambiar(trabajo) as dato:
        dato["ejercicios"][ejercicio] = dicho
    return dicho
