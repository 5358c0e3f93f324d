"""Lo que la nube del despacho sabe de la independencia de su gente, como estaba la última vez que se le preguntó.

    {"anio": "2026", "hoy": "2026-10-09", "traido": …, "de": "nube del despacho",
     "personas": [{"id": "p2", "nombre": "Ana Solís", "confirmo": "2026-02-03T16:00:00Z"}],
     "abiertas": [{"persona": "p3", "nombre": "Luis Mora", "cuantas": 1, "clases": ["familiaridad"]}],
     "deciden": ["Rosa Peña"], "puede_decidir": false, "yo": "p2", "lleva": {"id": "p2", "nombre": "Ana Solís"},
     "se_fueron": [{"id": "p5", "nombre": "Eva Luna", "confirmo": "2025-02-03T16:00:00Z"}], "se_llamaban": {"Ana": "p2"},
     "equipos": {"2026": ["Luis Mora"]}, "dirige": "p4", "socios": ["p1", "titular"], "fechadas": {"2025": {…}}}

En `equipos`, quiénes llevan cada año en otras compus; en `dirige`, su encargado; en `se_fueron`, lo último que confirmó quien ya no está en el despacho,
o quien todavía no confirma la de este año; en `se_llamaban`, los nombres que ya se corrigieron; en `socios`, quiénes pueden firmar hoy, o null si no se sabe; en
`fechadas`, cómo estaba la de los años cuyo informe ya se fechó. Sin nube no hay registro.
"""

from collections.abc import Callable
from pathlib import Path
from typing import Any

from expediente.ajeno import DE_VAREMO
from expediente.de_la_aplicacion import DeLaAplicacion
from expediente.nombres import plano
from expediente.persona import hay_persona

SIEMPRE_CAMBIAN = ("traido", "hoy", "sello")


def _sano(dato: dict[str, Any]) -> bool:
    listas = (dato.get(cual, []) for cual in ("personas", "abiertas"))
    return all(isinstance(una, list) and all(isinstance(uno, dict) for uno in una) for una in listas)


INDEPENDENCIA = DeLaAplicacion("independencia_anual.json", {}, _sano, ajeno=DE_VAREMO)


def del_ano(dato: dict[str, Any], ejercicio: str) -> dict[str, Any]:
    """La de un año ya fechado, como estaba entonces: lo que se confirme después es de los que siguen."""
    if suya := (dato.get("fechadas") or {}).get(ejercicio):
        return dict(suya)
    suya = {campo: valor for campo, valor in dato.items() if campo not in ("sello", "equipos", "fechadas")}
    return {**suya, "equipo": (dato.get("equipos") or {}).get(ejercicio, dato.get("equipo") or [])}


def leer(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    return del_ano(INDEPENDENCIA.leer(trabajo), ejercicio)


def sus_nombres(foto: dict[str, Any], nombre: str) -> list[str]:
    """Ése, y los demás que ha tenido esa persona: lo que hizo dice el de entonces."""
    todos = [
        *((una.get("nombre"), una.get("id")) for una in foto.get("personas") or []),
        *(foto.get("se_llamaban") or {}).items(),
    ]
    # Si hoy otra persona se llama así, es ella.
    quien = next((id for uno, id in todos if uno and plano(uno) == plano(nombre)), None)
    return list(dict.fromkeys([nombre, *(uno for uno, id in todos if uno and id == quien)]))


def se_llamaba(trabajo: Path, id: str, nombre: str) -> bool:
    """Si es de esa persona un nombre que ya se le corrigió. Si hoy otra se llama así, es de ella."""
    foto = INDEPENDENCIA.leer(trabajo)
    hoy = {plano(una["nombre"]): una.get("id") for una in foto.get("personas") or [] if una.get("nombre")}
    de_antes = {plano(uno): suya for uno, suya in (foto.get("se_llamaban") or {}).items()}
    return hoy.get(plano(nombre), de_antes.get(plano(nombre))) == id


def es_la_misma(trabajo: Path, una: str, otra: str) -> bool:
    """También si entre tanto le corrigieron el nombre en su despacho."""
    return plano(otra) in map(plano, sus_nombres(INDEPENDENCIA.leer(trabajo), una))


def _lo_que_dice(dato: dict[str, Any]) -> dict[str, Any]:
    return {campo: valor for campo, valor in dato.items() if campo not in SIEMPRE_CAMBIAN}


def guardar(trabajo: Path, nueva: Callable[[dict[str, Any]], dict[str, Any]]) -> bool:
    """`nueva` la arma con la que había. Contesta si cambió: con la misma no se vuelve a escribir."""
    with INDEPENDENCIA.cambiar(trabajo) as dato:
        suya = nueva(dato)
        if _lo_que_dice(suya) == _lo_que_dice(dato):
            return False
        sello = dato.get("sello") or ({"van": 0} if hay_persona() else None)
        dato.clear()
        dato.update(suya, **({"sello": sello} if sello else {}))
    return True
