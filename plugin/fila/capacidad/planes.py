"""Cuánto trae cada plan de Claude, y lo que un papel se lleva de él mientras no se ha medido."""

from typing import Any, NamedTuple


class Plan(NamedTuple):
    id: str
    nombre: str
    # Cuántas veces lo de Pro a la semana.
    veces: float


PLANES = (
    Plan("pro", "Pro", 1),
    Plan("team_estandar", "Team estándar", 1.25),
    Plan("max_5x", "Max", 5),
    Plan("team_premium", "Team premium", 6.25),
    Plan("max_20x", "Ultra", 10),
)
FAMILIAS = {
    "pro": ("pro",),
    "max": ("max_5x", "max_20x"),
    "team": ("team_estandar", "team_premium"),
    "ultra": ("max_20x",),
}
# Con menos, la semana se va en unos cuantos papeles: ahí sólo se revisa y se pregunta.
HACE_PAPELES = 5
# Puntos de la semana por papel, medidos en una cuenta de 10 veces Pro.
DE_REFERENCIA = {"max": 1.0, "high": 1.0, "medium": 0.5}
VECES_DE_REFERENCIA = 10
MINUTOS = {"max": 25.0, "high": 25.0, "medium": 8.0}


def plan_de(compu: dict[str, Any]) -> tuple[Plan | None, bool]:
    """El de esta compu, y si nadie escogió su tamaño. None: no se sabe, o no tiene límite de plan."""
    if compu.get("metodo") == "api_key":
        return None, False
    por_id = {plan.id: plan for plan in PLANES}
    suyos = FAMILIAS.get(str(compu.get("plan_detectado") or "").lower())
    elegido = por_id.get(str(compu.get("plan_elegido")))
    if elegido and (suyos is None or elegido.id in suyos):
        return elegido, False
    return (por_id[suyos[0]], len(suyos) > 1) if suyos else (None, False)


def gasta(esfuerzo: str, plan: Plan | None) -> float:
    """Lo que se lleva un papel de la semana en ese plan, si no se ha medido."""
    veces = plan.veces if plan else VECES_DE_REFERENCIA
    return DE_REFERENCIA.get(esfuerzo, 1.0) * VECES_DE_REFERENCIA / veces
