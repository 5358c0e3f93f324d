"""Lo que sólo decide el socio que firma la auditoría, o el que revisa su calidad."""

from pathlib import Path
from typing import Any

from expediente import Falla, calidad
from expediente.derechos import SIN_DESPACHO, puede
from expediente.firma import SIN_SOCIO, TITULAR_SIN_NOMBRE, la_de, quien_trabaja_solo
from expediente.persona import en_otra_compu
from expediente.sellos import momento

SOLO_EL = "Lo decide sólo el socio que firma esta auditoría, desde su cuenta."
SIN_REVISOR = "Esta auditoría no lleva revisión de calidad."
SOLO_EL_REVISOR = "Lo hace sólo quien revisa la calidad de esta auditoría, desde su cuenta."


def _comprobado(trabajo: Path, derecho: str, porque: str, persona: object, si_no: str) -> dict[str, Any]:
    from cimientos.nube.quien import quien_soy

    de_lejos = en_otra_compu()
    yo = de_lejos or quien_soy()
    if not puede(derecho, yo, [porque] if str(yo.get("id")) == str(persona) else []):
        raise Falla(si_no)
    suyo = {"nombre": yo["nombre"] or TITULAR_SIN_NOMBRE, "persona_id": yo["id"], "fecha": momento(trabajo)["fecha"]}
    return {**suyo, **({"a_distancia": True} if de_lejos else {})}


def firmado_por_el(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    """Quién es y cuándo lo decide, comprobado con su cuenta; falla si no le toca. Pregunta a la nube: va antes del candado."""
    quien = la_de(trabajo, ejercicio).get("persona_id")
    if not quien:
        raise Falla(SIN_SOCIO)
    if quien == SIN_DESPACHO and (nombre := quien_trabaja_solo(trabajo, ejercicio)):
        return {"nombre": nombre, "persona_id": SIN_DESPACHO, "fecha": momento(trabajo)["fecha"]}
    return _comprobado(trabajo, "firmar", "firma", quien, SOLO_EL)


def revisado_por_el(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    """Lo mismo, del socio que revisa su calidad; lo de quien la revisa de fuera lo anota quien firma por su cuenta."""
    revisor = (calidad.del_ano(trabajo, ejercicio).get("decision") or {}).get("revisor")
    if not revisor:
        raise Falla(SIN_REVISOR)
    if revisor["persona_id"] == calidad.DE_FUERA and (anoto := quien_trabaja_solo(trabajo, ejercicio)):
        return {**revisor, "anoto": anoto, "fecha": momento(trabajo)["fecha"]}
    return _comprobado(trabajo, "revisar_la_calidad", "revision", revisor["persona_id"], SOLO_EL_REVISOR)
