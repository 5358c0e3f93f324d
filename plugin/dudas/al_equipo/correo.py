"""El mensaje para el equipo del despacho: lo que sólo él puede subir o contestar."""

from datetime import date
from pathlib import Path
from typing import Any

from dudas.cliente import puntos
from dudas.cliente.palabras import por_vez, seguida, sin_punto
from dudas.cliente.puntos import Punto
from expediente import alta, pedido_al_equipo
from expediente.dias import corta


def mandados(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    return pedido_al_equipo.leer(trabajo, ejercicio)["historial"]


def _cosa(punto: Punto, hoy: date) -> str:
    frases = [f"{sin_punto(punto.pide)}. ({punto.id})"]
    if punto.area:
        frases.append(f"Evidencia: {sin_punto(punto.area)}.")
    if punto.veces and punto.primera:
        primera = f"; la primera, el {corta(punto.primera)}" if punto.veces == 1 else ""
        frases.append(f"Se lo pedimos {por_vez(punto.veces + 1)}{primera}.")
    if punto.para:
        por = f" ({sin_punto(punto.por)})" if punto.por else ""
        frases.append(f"{'Era para' if punto.vencido(hoy) else 'Es para'} el {corta(punto.para)}{por}.")
    if punto.dijeron:
        frases.append(f"Nos dijeron: “{sin_punto(punto.dijeron)}”.")
    renglon = " ".join(frases)
    return f"{renglon}\n  - Por qué: {seguida(sin_punto(punto.porque))}." if punto.porque else renglon


def mensaje(trabajo: Path, ejercicio: str, hoy: date) -> dict[str, Any]:
    antes = pedido_al_equipo.leer(trabajo, ejercicio)
    suyos = puntos.del_equipo(trabajo, ejercicio, antes["historial"], hoy)
    if not suyos:
        return {"cosas": [], "texto": "", "mandado": None, "ids": [], "firma": ""}
    firma = "|".join(f"{uno.id}:{uno.pide}" for uno in suyos)
    mandado = antes["mandado"]
    empresa = alta.leer(trabajo).get("empresa", "")
    texto = [
        "Hola, equipo:",
        f"Para seguir con la auditoría de {ejercicio} de {empresa} necesitamos su ayuda:",
        "\n".join(f"- {_cosa(uno, hoy)}" for uno in suyos),
        "Trabajen en una copia: los reportes del sistema y los archivos del cliente no se abren para corregirlos.",
        "Súbanlo a la carpeta del equipo, o contesten este mensaje. ¡Gracias!",
    ]
    vigente = mandado if mandado and mandado["firma"] == firma else None
    return {
        "cosas": [{"tipo": "pendientes", "titulo": uno.pide, "detalle": []} for uno in suyos],
        "texto": "\n\n".join(texto),
        "mandado": vigente and {"fecha": vigente["fecha"], "quien": vigente["quien"]},
        "ids": [uno.id for uno in suyos],
        "firma": firma,
    }
