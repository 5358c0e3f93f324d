"""La tarjeta con que una persona se entera de que lo que pidió choca con algo."""

from pathlib import Path
from typing import Any

from expediente.correcciones import CORRECCIONES, Correccion, quien_decide
from expediente.persona import quien_pidio
from expediente.preguntas import PREGUNTAS, SE_ESPERA
from expediente.tiempos import ahora

_QUEDO = {
    "con_fundamento": "Traje un fundamento, que el asistente abrió: entra.",
    "espera_socio": "Insisto sin un fundamento que se pueda comprobar: mientras nadie lo autorice, no se aplica.",
    "retirada": "Me quedo con lo que dice la {con_que}: la retiro.",
    "cambiada": "Pido otra cosa.",
}


def tarjetas_al_dia(trabajo: Path) -> None:
    """Cada corrección que espera a la persona tiene su tarjeta, y ninguna otra sigue preguntando."""
    with PREGUNTAS.cambiar(trabajo) as dato:
        tarjetas = {una["correccion"]: una for una in dato["preguntas"] if una.get("correccion")}
        for una in CORRECCIONES.todas(trabajo):
            espera, tarjeta = una.get("estado") == "aviso", tarjetas.get(una["id"])
            if espera and tarjeta is None:
                PREGUNTAS.numerar(trabajo, dato, _nueva(una))
            elif espera and tarjeta:
                tarjeta.update(_de_quien_es(una), aviso=_nueva(una)["aviso"])
            elif not espera and tarjeta and tarjeta.get("estado") in SE_ESPERA:
                tarjeta.update(estado="contestada", respuesta=_respuesta(una))


def _con_que_choca(correccion: Correccion) -> str:
    return "norma" if (correccion.get("aviso") or {}).get("tipo") == "norma" else "evidencia"


def _respuesta(correccion: Correccion) -> dict[str, Any]:
    campos = ("retirada", "cambiada", "fundamento", "insiste")
    hecho = next((hecho for campo in campos if (hecho := correccion.get(campo))), dict[str, Any]())
    return {
        "quien": hecho.get("quien") or quien_pidio(correccion.get("de")),
        "t": ahora(),
        "eleccion": "platicado",
        "visible": _QUEDO.get(correccion["estado"], "Ya se decidió.").format(con_que=_con_que_choca(correccion)),
    }


def _de_quien_es(correccion: Correccion) -> dict[str, Any]:
    """Quién la pidió, que no siempre es quien lee la tarjeta, y quién decide lo que se insista: si `saca` un papel, siempre."""
    # La que anota el asistente salió de su chat: es de quien la lee ahí.
    pidio = {"de": de} if (de := quien_pidio(correccion.get("de"))) else {}
    return {**pidio, "decide": quien_decide(correccion), **({"saca": True} if correccion.get("saca") else {})}


def _nueva(correccion: Correccion) -> dict[str, Any]:
    aviso = correccion.get("aviso") or {}
    con_que = {"norma": "una norma", "evidencia": "la evidencia"}[_con_que_choca(correccion)]
    return {
        "t": ahora(),
        "tipo": "aviso",
        "estado": "abierta",
        **({"ejercicio": str(correccion["ejercicio"])} if correccion.get("ejercicio") else {}),
        "titulo": f"Lo que pediste choca con {con_que}",
        "que": correccion.get("que"),
        "correccion": correccion["id"],
        **_de_quien_es(correccion),
        "aviso": {campo: aviso[campo] for campo in ("tipo", "texto", "fuente", "cita") if campo in aviso},
    }
