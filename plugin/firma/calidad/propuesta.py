"""Si conviene que otro socio revise la calidad de la auditoría, con lo que ella ya sabe (NIGC 1, párrafo 34, inciso f)."""

from collections.abc import Iterator
from typing import Any

from dudas.cliente.palabras import enumerar
from expediente.marcha import MARCHA
from expediente import observaciones, saldos
from firma.calidad.revision import Razon, Va
from firma.caso import Caso, Dicho
from firma.observaciones import de_todas

SIGUEN = ("parcial", "sigue")
MUCHOS_RIESGOS = 3
PRIMER_ANO = {
    "otro": "es el primer año que la audita el despacho, y antes la auditaba otro",
    "nadie": "es el primer año que se audita",
    "nueva": "es el primer año que se audita",
}


def datos_de(caso: Caso, parte: str) -> dict[str, Any]:
    """Lo que dijo otra de las reglas de la firma."""
    return (caso.dichos.get(parte) or Dicho()).datos or {}


def significativos(caso: Caso) -> list[dict[str, Any]]:
    todos = (datos_de(caso, "evidencia").get("riesgos") or {}).get("riesgos") or []
    return [uno for uno in todos if uno["significativo"]]


def _de_la_marcha(caso: Caso) -> Iterator[Razon]:
    marcha = datos_de(caso, "marcha")
    if marcha.get("situacion") != "concluida":
        if marcha.get("senales"):
            yield Razon("marcha", "hay señales de que la empresa podría no seguir operando")
        return
    concluye = MARCHA.del_ano(caso.trabajo, caso.ejercicio)["conclusion"]["concluye"]
    if concluye == "con_hechos":
        yield Razon("marcha", "hay hechos que ponen en duda que la empresa siga operando")
    elif concluye != "sin_duda":
        yield Razon("marcha_duda", "hay una duda importante sobre la empresa en funcionamiento")


def razones(caso: Caso, familiaridad: dict[str, Any]) -> list[Razon]:
    def todas() -> Iterator[Razon]:
        anterior = saldos.del_ano(caso.trabajo, caso.ejercicio).get("anterior") or {}
        if dicho := PRIMER_ANO.get(str(anterior.get("audito"))):
            yield Razon("primer_ano", dicho)
        yield from _de_la_marcha(caso)
        if (datos_de(caso, "auditable").get("decision") or {}).get("salida") == "salvedad":
            yield Razon("salvedad", "el encargo se aceptó con una salvedad prevista")
        if n := sum(bool(una.get("significativa")) and observaciones.estado(una) in SIGUEN for una in de_todas(caso)):
            siguen = "una observación importante" if n == 1 else f"{n} observaciones importantes"
            yield Razon("observaciones", f"{siguen} del año pasado {'sigue' if n == 1 else 'siguen'} sin corregirse")
        propios = [uno for uno in significativos(caso) if uno["origen"] != "norma"]
        if len(propios) >= MUCHOS_RIESGOS:
            yield Razon("riesgos", f"tiene {len(propios)} riesgos significativos, además de los de toda auditoría")
        if familiaridad["aviso"] and familiaridad["salida"] != "no_hace_falta":
            yield Razon("familiaridad", f"{familiaridad['socio']} lleva {familiaridad['anos']} años firmándola")

    return list(todas())


def ver(suyas: list[Razon], va: Va) -> dict[str, Any]:
    """Lo que se propone. Si ya se decidió que no, con lo que se sabía entonces."""
    sabidas = {una.clave: una.texto for una in suyas}
    if va.decision and va.decision["lleva"] == "no":
        sabidas = va.decision["sabia"]
    if sabidas:
        texto = f"Varemo propone una revisión de calidad: {enumerar([*sabidas.values()])}."
    elif va.otra_vez:
        texto = "Se decide otra vez."
    else:
        texto = "Varemo no propone una revisión de calidad: con lo que sabe hoy de esta auditoría, nada la pide."
    return {
        "lleva": bool(sabidas or va.otra_vez),
        "texto": f"{va.otra_vez} {texto}" if va.otra_vez else texto,
        "razones": [{"clave": clave, "texto": texto} for clave, texto in sabidas.items()],
    }
