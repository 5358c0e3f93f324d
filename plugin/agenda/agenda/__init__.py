"""Las fechas de una auditoría, para juntarlas con las de todas las demás."""

from collections.abc import Mapping
from datetime import date
from typing import Any

from agenda.fechas.hitos import LA_UNICA, para_la_carta, se_quedaron_sin_dia
from agenda.fechas.ics import sena

Dicho = dict[str, Any]

_CUALES = ("visitas", "visita_preliminar", "visita_final", "carta", "informe", "asamblea", "dictamen", "legajo")
_ESTADOS = ("estimado", "lejana", "proxima", "vencida", "falta", "sin_fecha")


def _se_espera(hito: Dicho) -> bool:
    """La visita final que alguien abrió antes de su día ya empezó: ni se anuncia ni le falta su fecha."""
    if hito["estado"] == "en_curso":
        return "era" not in hito and "fecha" in hito and hito["fecha"] <= date.today().isoformat()
    return hito["estado"] != "hecho"


def bloque(dada: Mapping[str, Any], ejercicio: str, calendario: list[Dicho], del_ano: Dicho) -> Dicho:
    """`dada` es su alta, y `calendario` sus fechas como las enseña el panel. Lo que ya se hizo no se espera."""
    por_clave = {uno["clave"]: uno for uno in calendario if uno["clave"] in _CUALES}

    def una(clave: str, hito: Dicho) -> Dicho:
        fecha = para_la_carta(calendario) if clave == "carta" else hito.get("fecha")
        estado = hito["estado"] if hito["estado"] in _ESTADOS else "proxima"
        # La agenda le pone nombre a cada una, y a la de una sola visita le diría la final.
        suyo = {"t": LA_UNICA} if hito["titulo"] == LA_UNICA else {}
        return {"c": clave, "f": fecha, "e": estado, "u": sena(dada, ejercicio, clave), **suyo}

    fechas = [una(clave, hito) for clave, hito in por_clave.items() if _se_espera(hito)]
    # Quien ya la tenía en su calendario la quita de ahí: si no, le seguiría avisando.
    eran = del_ano.get("fechas_que_eran") or {}
    ya_no = {
        clave: hito.get("era") or eran.get(clave) or hito.get("fecha")
        for clave, hito in por_clave.items()
        if not _se_espera(hito)
    }
    if "carta" in ya_no:
        # El día en que se firmó es otro.
        ya_no["carta"] = para_la_carta(calendario)
    ya_no |= se_quedaron_sin_dia(del_ano, calendario)
    # La que alguien abrió otro día está ocurriendo: no se quita, se pone en el suyo, como en el calendario de su auditoría.
    empezo = {
        clave: hito["fecha"] for clave, hito in por_clave.items() if hito["estado"] == "en_curso" and "fecha" in hito
    }
    hechas = [
        {"c": clave, "f": era, "u": sena(dada, ejercicio, clave), **({"d": empezo[clave]} if clave in empezo else {})}
        for clave, era in ya_no.items()
    ]
    return {
        "ejercicio": ejercicio,
        "fechas": fechas,
        "hechas": hechas,
        "cerrado": bool((del_ano.get("legajo") or {}).get("cerrado")),
    }
