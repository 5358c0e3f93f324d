"""Lo que se supo después de fechar el informe: un pendiente que sólo decide el socio que firma (NIA 560)."""

from datetime import date
from pathlib import Path
from typing import Any, NamedTuple

from dudas.cliente.palabras import enumerar, sin_punto
from expediente import Falla, avance, pendientes
from expediente.dias import dia
from expediente.pendientes import PENDIENTES
from expediente.un_pendiente import DESPUES_DEL_INFORME

DECIDE = "NIA 560, párrafos 10 a 13"


class Despues(NamedTuple):
    texto: str
    desde: date | None
    decidido: bool


def anotar(trabajo: Path, ejercicio: str, que: str, fuente: str) -> str:
    """Contesta el número de su pendiente."""
    if not avance.leer(trabajo, ejercicio)["legajo"].get("fechado"):
        raise Falla("El informe todavía no se fecha: es un hecho posterior al cierre, y va en su papel.")
    return pendientes.nuevo(
        trabajo,
        ejercicio,
        {
            "titulo": "Se supo algo después de fechar el informe: ¿qué se hace?",
            "tema": DESPUES_DEL_INFORME,
            "observado": f"{sin_punto(que)}. Fuente: {sin_punto(fuente)}.",
            "pregunta": "¿Cambian los estados financieros? ¿Qué informe sale y con qué fecha?",
            "recomendacion": "Platicarlo con la dirección y preguntarle cómo lo va a tratar. Si los estados cambian, revisar el cambio y"
            " dar otro informe, con otra fecha o con la doble fecha; si no los cambia y debería, modificar la opinión.",
            "a_quien": "el socio que firma",
            "resuelve": "socio",
            "prioritario": True,
            "fundamento": {
                "cita": "NIA 560, párrafos 10 a 17",
                "por_que": "Lo que habría cambiado el informe, de haberse sabido, se resuelve antes de que alguien confíe en él.",
            },
        },
    )


def cada_uno(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    """
    Lo que se supo, con lo que decidió el socio que firma; None, si falta. Cuenta lo que contestó una persona, aunque el asistente
    todavía no lo aplique.
    """
    suyos = [
        p
        for p in PENDIENTES.todas(trabajo)
        if p.get("tema") == DESPUES_DEL_INFORME and str(p.get("ejercicio")) == ejercicio
    ]
    dichas = pendientes.contestado(trabajo) if suyos else []
    decidido = {
        una["id"]: {campo: una.get(campo) for campo in ("texto", "quien", "fecha")}
        for una in dichas
        if una.get("decide") is not False
    }
    return [
        {
            "id": uno["id"],
            "fecha": uno.get("fecha"),
            "que": uno["observado"],
            "decidio": decidido[uno["id"]] if pendientes.ya_lo_decidieron(uno, dichas) else None,
        }
        for uno in suyos
    ]


def como_va(trabajo: Path, ejercicio: str) -> Despues | None:
    """None si no se supo nada."""
    if not (suyos := cada_uno(trabajo, ejercicio)):
        return None
    if faltan := [uno for uno in suyos if not uno["decidio"]]:
        ids = enumerar([uno["id"] for uno in faltan])
        texto = (
            f"Se supo algo después de fechar el informe ({ids}). Falta platicarlo con la dirección y preguntarle cómo lo va a tratar"
            " (NIA 560, párrafo 10, incisos a y c), y que el socio que firma decida si cambian los estados financieros y qué informe"
            f" sale ({DECIDE})."
        )
        return Despues(texto, dia(faltan[0]["fecha"]), decidido=False)
    dichos = " ".join(f"{uno['id']}: {sin_punto(uno['decidio']['texto'])}." for uno in suyos)
    return Despues(f"Ya lo decidió el socio que firma. {dichos}", dia(suyos[0]["fecha"]), decidido=True)
