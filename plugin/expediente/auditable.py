"""Si la auditoría se puede hacer, cuando el dueño decide todo y casi no hay controles.

    {"version": 1, "ejercicios": {"2026": {
      "propuesta": {"senales": [{"texto": "El dueño decide todo.", "fuente": "la entrevista"}], "a_favor": …,
                    "recomienda": "sustantivo", "por_que": …, "antes": {"no_aceptar": su porqué}, "fecha": …},
      "decision": {"salida": "no_aceptar", "razon": …, "nombre": "Julián", "persona_id": "p1", "fecha": …,
                   "recomendaba": "sustantivo", "contra": true}}}}
"""

from pathlib import Path
from typing import Any, NamedTuple

from expediente import avance
from expediente.del_ano import DelAno
from expediente.del_socio import DelSocio
from expediente.nombres import plano
from expediente.pendientes import PENDIENTES
from expediente.tiempos import ahora

AUDITABLE = DelSocio("auditable.json", "decision", "auditable")
NO_ACEPTAR = "no_aceptar"
TITULO = "¿El informe lleva la salvedad que se previó al aceptar?"


class Salida(NamedTuple):
    titulo: str
    cita: str


SALIDAS = {
    "sustantivo": Salida("Se puede, con un enfoque sólo sustantivo", "NIA 330, párrafos 18 y A18"),
    "salvedad": Salida("Se acepta, con una salvedad prevista", "NIA 705 (Revisada), párrafo 7, inciso b"),
    NO_ACEPTAR: Salida("No se acepta el encargo", "NIA 210, párrafos 7 y 8"),
}

# Las áreas que no prueban ningún saldo: aceptar, planear y cerrar se puede siempre.
_GENERALES = ("general", "planeacion", "aceptacion")


def es_general(del_ano: DelAno, rubro: str) -> bool:
    """`del_ano`: su avance."""
    nombre = avance.nombre_del_rubro(del_ano, rubro)
    return any(plano(uno).startswith(_GENERALES) for uno in (rubro, nombre or ""))


def no_se_acepto(trabajo: Path, ejercicio: str) -> bool:
    """Sin encargo no hay nada que pedirle a nadie ni fecha que cumplir, mientras el socio no decida otra cosa."""
    return (AUDITABLE.del_ano(trabajo, ejercicio).get("decision") or {}).get("salida") == NO_ACEPTAR


def no_corre(trabajo: Path, ejercicio: str, rubro: str) -> bool:
    """Si el socio no aceptó el encargo, lo que prueba saldos no se hace."""
    return no_se_acepto(trabajo, ejercicio) and not es_general(avance.leer(trabajo, ejercicio), rubro)


def lo_que_acepto(decision: dict[str, Any]) -> str:
    return f"{decision['nombre']} aceptó el encargo con una salvedad prevista: {decision['razon']}"


def ya_se_pregunta(trabajo: Path, ejercicio: str, decision: dict[str, Any]) -> bool:
    """Si en esta compu ya se pregunta por la salvedad prevista, lo pone al día; si se decidió otra salida, ya no se pregunta."""
    cual = {"titulo": TITULO, "ejercicio": ejercicio, "estado": "abierta"}
    with PENDIENTES.cambiar(trabajo) as dato:
        ya = next(
            (uno for uno in dato["pendientes"] if all(uno.get(campo) == dicho for campo, dicho in cual.items())), None
        )
        if ya and decision["salida"] == "salvedad":
            ya["observado"] = lo_que_acepto(decision)
        elif ya:
            texto = f"Ya no hace falta: {decision['nombre']} decidió otra salida."
            ya.update(estado="resuelta", respuesta={"fecha": ahora(), "texto": texto, "quien": decision["nombre"]})
    return ya is not None
