"""Cuando el dueño decide todo y casi no hay controles, el socio que firma decide si habrá evidencia suficiente."""

from typing import Any

from dudas.cliente.palabras import con_punto
from expediente.auditable import AUDITABLE, NO_ACEPTAR, SALIDAS, es_general
from expediente.leido import huella
from firma.caso import Caso, Dicho

POR_DECIDIR = (
    "falta que el socio que firma decida si la auditoría se puede hacer: el dueño decide todo y casi no hay controles"
    " (NIA 330, párrafo A18)"
)


def _frase(dicho: str) -> str:
    return f"{dicho[:1].upper()}{dicho[1:]}."


def lo_que_vio(propuesta: dict[str, Any] | None) -> str:
    return huella(propuesta)


def _como_se_lee(propuesta: dict[str, Any] | None) -> dict[str, Any] | None:
    """Con lo que se recomendaba antes: el socio todavía no decide, y también lo lee."""
    if not propuesta or "antes" not in propuesta:
        return propuesta
    antes = (
        f"Antes se recomendaba “{SALIDAS[una].titulo}”: {con_punto(dicho)}" for una, dicho in propuesta["antes"].items()
    )
    dicha = {campo: dicho for campo, dicho in propuesta.items() if campo != "antes"}
    return {**dicha, "por_que": " ".join([con_punto(propuesta["por_que"]), *antes])}


def _generales(caso: Caso) -> list[str]:
    """Las áreas que siguen aunque no se acepte."""
    areas = {str(uno["clave"]) for uno in caso.avance["rubros"]} | {str(uno["rubro"]) for uno in caso.papeles_de_todas}
    return sorted(area for area in areas if es_general(caso.avance, area))


def ver(caso: Caso) -> Dicho:
    suyo = AUDITABLE.del_ano(caso.trabajo, caso.ejercicio)
    propuesta, decision = suyo.get("propuesta"), suyo.get("decision")
    if not propuesta and not decision:
        return Dicho()
    datos: dict[str, Any] = {
        "situacion": "decidida" if decision else "por_decidir",
        "propuesta": _como_se_lee(propuesta),
        "decision": decision,
        "salidas": [{"clave": clave, **salida._asdict()} for clave, salida in SALIDAS.items()],
        "firma": caso.la_firma or None,
        "frena_pruebas": False,
        "huella": lo_que_vio(propuesta),
    }
    if not decision:
        return Dicho({**datos, "texto": _frase(POR_DECIDIR), "impide": POR_DECIDIR}, impide=[POR_DECIDIR])
    salida = SALIDAS[decision["salida"]]
    texto = f"{decision.get('nombre') or 'El socio que firma'} decidió: {salida.titulo.lower()} ({salida.cita})."
    if decision["salida"] == NO_ACEPTAR:
        impide = f"el socio que firma no aceptó el encargo: no hay informe que fechar ({salida.cita})"
        frena = {"frena_pruebas": True, "generales": _generales(caso)}
        return Dicho({**datos, "texto": texto, "impide": impide, **frena}, impide=[impide])
    prevista = f"el encargo se aceptó con una salvedad prevista: el informe la lleva, si no se consiguió la evidencia ({salida.cita})"
    return Dicho({**datos, "texto": texto, "impide": None}, mas=[prevista] if decision["salida"] == "salvedad" else [])
