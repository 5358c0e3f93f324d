"""Los papeles que esperan lo que conteste una persona: al contestar la última pregunta, pueden seguir.

Cada pregunta dice cuál detiene: `"detiene": {"ejercicio": "2026", "rubro": "500", "papel": …}`.
"""

from pathlib import Path
from typing import Any

from expediente import alta, avance
from expediente.de_quien_es import SIN_CONFIRMAR
from expediente.nombres import plano


def cual(trabajo: Path, rubro: str, nombre: str) -> dict[str, str]:
    """El papel del alcance; falla si no está."""
    ejercicio = alta.ejercicio_actual(trabajo)
    papel = avance.el_papel(avance.leer(trabajo, ejercicio), rubro, nombre)
    return {"ejercicio": ejercicio, "rubro": str(papel["rubro"]), "papel": papel["nombre"]}


def detener(trabajo: Path, id: str, pregunta: dict[str, Any]) -> None:
    """Sólo al que todavía no se hace: lo que ya corre o ya se entregó sigue su camino."""
    de = pregunta["detiene"]
    with avance.cambiar(trabajo, de["ejercicio"]) as del_ano:
        papel = avance.buscar(del_ano, de["rubro"], de["papel"])
        if papel and papel.get("estado") == "pendiente":
            nota = f"Falta la decisión sobre “{pregunta['titulo']}” ({id})."
            avance.poner_estado(papel, "espera", nota=nota, pregunta=id)


def soltar(trabajo: Path, preguntas: list[dict[str, Any]], contestada: dict[str, Any]) -> str:
    """Ya se contestó o ya no hace falta. Contesta qué sigue, si su papel ya no espera a otra."""
    de = contestada.get("detiene")
    abiertas = [p for p in preguntas if p is not contestada and p.get("estado") == "abierta"]
    if not de or any(p.get("detiene") == de for p in abiertas):
        return ""
    # Con su legajo cerrado, se queda como se cerró. Si ahora no se deja leer, falla y se contesta otra vez: nadie más lo suelta.
    if not avance.sigue_abierto(avance.leer(trabajo, de["ejercicio"])):
        return ""
    with avance.cambiar(trabajo, de["ejercicio"]) as del_ano:
        papel = avance.buscar(del_ano, de["rubro"], de["papel"])
        # El que además espera un documento lo sigue esperando.
        if papel and papel.get("estado") == "espera" and papel.get("pregunta"):
            avance.poner_estado(papel, "pendiente")
        if papel is None or papel.get("estado") != "pendiente":
            return ""
    # Se pudo contestar mientras se veía otro año.
    de_cual = f", del ejercicio {de['ejercicio']}," if len(alta.abiertos(trabajo)) > 1 else ""
    # Lo contestado sólo lo recibe quien lo hace en esta compu, aunque en el reparto le toque a alguien más.
    return f"El papel “{de['papel']}” del rubro {de['rubro']}{de_cual} ya no espera ninguna respuesta: hazlo, con `a_mano`."


def _en_que_quedo(pregunta: dict[str, Any]) -> str:
    respuesta, retirada = pregunta.get("respuesta"), pregunta.get("retirada") or {}
    if respuesta:
        # “Así, como lo recomiendas” no dice qué.
        recomendado = pregunta.get("recomendacion")
        if recomendado and respuesta.get("eleccion") == "otra":
            # Puede ser lo que prefiere o una duda que todavía no se le contesta.
            return f"{respuesta['quien']} no escogió lo recomendado, y dijo: “{respuesta['visible']}”"
        dicho = recomendado if respuesta.get("eleccion") == "asi" else None
        return f"{respuesta['quien']}: {dicho or respuesta['visible']}"
    if not retirada.get("le_sirve_al_papel"):
        return ""
    return f"La retiró su asistente, que dice: “{retirada['razon']}”; {SIN_CONFIRMAR}"


def _de_todos(pregunta: dict[str, Any], ejercicio: str) -> bool:
    """Lo que con su respuesta se anotó ya lo dicen los registros."""
    de_ese_ano = str(pregunta.get("ejercicio") or ejercicio) == ejercicio
    return pregunta.get("tipo") in ("eleccion", "si_no") and "anota" not in pregunta and de_ese_ano


def lo_contestado(preguntas: list[dict[str, Any]], ejercicio: str, rubro: str, nombre: str) -> list[str]:
    """
    Para quien hace el papel, que no ve el chat: lo de ese papel y lo que se preguntó sin decir de cuál. Lo del año pasado era de
    ese año. De la que se preguntó otra vez, porque la persona cambió de opinión, vale la última.
    """
    suyo = {"ejercicio": ejercicio, "rubro": rubro, "papel": nombre}
    dichas = {
        (plano(p.get("titulo")), plano(p.get("pregunta"))): f"{p.get('pregunta') or p.get('titulo')} {_en_que_quedo(p)}"
        for p in preguntas
        if (p["detiene"] == suyo if "detiene" in p else _de_todos(p, ejercicio)) and _en_que_quedo(p)
    }
    return [*dichas.values()]
