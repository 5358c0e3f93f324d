"""Al terminar una auditoría: qué salió bien, qué no y qué se cambia, y tres preguntas para el cliente. No detiene nada, y
Varemo no le manda nada a nadie: el mensaje lo copia y lo manda una persona."""

from pathlib import Path
from typing import Any

from expediente import Falla, alta, lecciones
from expediente.persona import la_persona
from expediente.tiempos import ahora

PREGUNTAS = {
    "trato": "¿Cómo los trató el equipo de auditoría?",
    "tiempos": "¿Cumplimos con los tiempos que acordamos?",
    "utilidad": "¿Qué tan útil les fue nuestra carta de observaciones?",
}
_SOLO_UNA_PERSONA = "Eso lo anota una persona, desde la aplicación."


def _mensaje(empresa: str, ejercicio: str) -> str:
    preguntas = "\n".join(f"{n}. {una}" for n, una in enumerate(PREGUNTAS.values(), 1))
    return "\n\n".join(
        [
            f"**Asunto:** ¿Cómo les fue con la auditoría de {ejercicio}?",
            "Buen día:",
            f"Ya terminamos la auditoría de {ejercicio} de {empresa or 'su empresa'} y queremos mejorar la que sigue. ¿Nos "
            "contestan estas tres preguntas, del 1 (mal) al 5 (muy bien)?",
            preguntas,
            "Si quieren contarnos algo más, también nos sirve. Muchas gracias.",
        ]
    )


def ver(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    anos = lecciones.de_cada_ano(trabajo)

    def de(ano: str) -> dict[str, Any]:
        return {"ejercicio": ano, **{cual: anos.get(ano, {}).get(cual) for cual in ("lecciones", "opinion")}}

    # El último que dejó algo: un año se pudo saltar.
    antes = max(
        (ano for ano, suyo in anos.items() if ano < ejercicio and (suyo.get("lecciones") or suyo.get("opinion"))),
        default="",
    )
    return {
        **de(ejercicio),
        "anterior": de(antes) if antes else None,
        "copiada": anos.get(ejercicio, {}).get("copiada"),
        "preguntas": PREGUNTAS,
        "mensaje": _mensaje(alta.leer(trabajo).get("empresa") or "", ejercicio),
    }


def anotar(trabajo: Path, ejercicio: str, dichas: dict[str, str], quien: str) -> None:
    quien = la_persona(_SOLO_UNA_PERSONA).nombre(quien)
    dichas = {cual: dichas.get(cual, "").strip() for cual in ("bien", "mal", "cambiar")}
    if not quien or not all(dichas.values()):
        raise Falla("Escribe las tres y tu nombre.")
    lecciones.guardar(trabajo, ejercicio, lecciones={**dichas, "quien": quien, "fecha": ahora()})


def copio(trabajo: Path, ejercicio: str, quien: str) -> None:
    """Las preguntas para el cliente: lo que sigue es mandarlas."""
    quien = la_persona(_SOLO_UNA_PERSONA).nombre(quien) or "alguien del equipo"
    lecciones.guardar(trabajo, ejercicio, copiada={"quien": quien, "fecha": ahora()})


def contesto(trabajo: Path, ejercicio: str, dichas: dict[str, str], quien: str) -> None:
    """Lo que contestó el cliente, como lo anota quien lo recibió."""
    quien = la_persona(_SOLO_UNA_PERSONA).nombre(quien)
    if not quien or any(dichas.get(cual) not in ("1", "2", "3", "4", "5") for cual in PREGUNTAS):
        raise Falla("Escoge las tres respuestas, del 1 al 5, y escribe tu nombre.")
    opinion = {cual: int(dichas[cual]) for cual in PREGUNTAS}
    suyo = {"comentario": dichas.get("comentario", "").strip(), "quien": quien, "fecha": ahora()}
    lecciones.guardar(trabajo, ejercicio, opinion={**opinion, **suyo})
