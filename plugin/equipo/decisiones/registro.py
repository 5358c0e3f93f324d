"""Lo que esta compu les contestó a las demás de una auditoría, y en qué quedó lo que le contestaron a ella.

    {"version": 1,
     "mandadas": {"4f…": {"rid": "4f…", "para": "0a1b2c3d4e5f", "clase": "papel", "id": "K1A2…", "eleccion": "aprobar", …}},
     "aplicadas": {"9c…": {"estado": "aplicada", "fecha": …, "clase": "pendiente", "id": "P3", "quien": "Ana"}},
     "pasadas": {"Q4": {"a": {"compu": …, "persona": …}, "por": "Luis", "fecha": …}}}

Lo que se manda y lo que se pasa a nombre de alguien cuenta si esa persona lo selló: el asistente también escribe aquí.
"""

from collections.abc import Iterable, Iterator
from pathlib import Path
from typing import Any

from cimientos.nube import acceso
from equipo.decisiones.decision import huella
from equipo.entre_compus.notas import sus_nombres
from expediente import sellos
from expediente.ajeno import DE_VAREMO
from expediente.registro import Registro

PARTES = ("mandadas", "aplicadas", "pasadas")


def _sano(dato: dict[str, Any]) -> bool:
    return all(isinstance(dato.get(parte, {}), dict) for parte in PARTES)


def _cuentan(trabajo: Path, dato: dict[str, Any]) -> Iterator[tuple[dict[str, Any], dict[str, Any]]]:
    if mandadas := dato.get("mandadas"):
        suyas = sellos.el_de_cada(trabajo, "mandar", lambda que: que["huella"])
        if suyas is not None:
            yield mandadas, {rid: una for rid, una in mandadas.items() if huella(una) in suyas}
    if pasadas := dato.get("pasadas"):
        suyas = sellos.el_de_cada(trabajo, "pasar", lambda que: que["id"])
        if suyas is not None:
            a = {id: sello["que"]["a"] for id, sello in suyas.items()}
            yield pasadas, {id: una for id, una in pasadas.items() if a.get(id) == una["a"]["compu"]}


def por_decir(trabajo: Path) -> list[dict[str, Any]]:
    """Lo aplicado que su asistente todavía no sabe, de hoy o desde antes."""
    aplicadas = DEL_EQUIPO.leer(trabajo)["aplicadas"].items()
    return [
        {
            "rid": rid,
            "quien": una["quien"],
            "dice": una["por_decir"],
            **({"ejercicio": una["ejercicio"]} if "ejercicio" in una else {}),
        }
        for rid, una in aplicadas
        if una.get("por_decir")
    ]


def _sin_aplicar(trabajo: Path, ejercicio: str, otras: Iterable[dict[str, Any]]) -> Iterator[dict[str, Any]]:
    aqui = DEL_EQUIPO.leer(trabajo)
    hechas = {*aqui["aplicadas"], *(rid for otra in otras for rid in otra.get("hechas") or {})}
    dichas = ((una, otra) for otra in otras for una in otra.get("respuestas") or [])
    # La de quien perdió su acceso antes de que la nube supiera de ella ya no se aplica en ninguna.
    de_otras = (una for una, otra in dichas if una.get("en_la_nube") or not otra.get("sin_acceso"))
    for una in (*aqui["mandadas"].values(), *de_otras):
        falta = una.get("rid") not in hechas and not una.get("negada")
        if falta and una.get("ejercicio") == ejercicio:
            yield una


def en_camino(
    trabajo: Path, ejercicio: str, otras: Iterable[dict[str, Any]]
) -> Iterator[tuple[dict[str, Any], dict[str, Any]]]:
    """Lo que alguien decidió desde otra compu, y todavía no aplica la que le toca. Con ella, una de `otras` que sigue entrando."""
    estan = {str(otra.get("compu")): otra for otra in otras if not otra.get("sin_acceso")}
    for una in _sin_aplicar(trabajo, ejercicio, otras):
        if una.get("para") in estan:
            yield una, estan[una["para"]]


def _aprobados(suyas: Iterable[dict[str, Any]]) -> dict[str, dict[str, Any]]:
    return {str(una["id"]): una for una in suyas if (una.get("clase"), una.get("eleccion")) == ("papel", "aprobar")}


def aprobados_en_camino(trabajo: Path, ejercicio: str, otras: Iterable[dict[str, Any]]) -> dict[str, dict[str, Any]]:
    """Lo que se decidió de cada papel que alguien aprobó desde otra compu, y todavía no le llega a la que lo hizo."""
    return _aprobados(una for una, _ in en_camino(trabajo, ejercicio, otras))


def aprobados_por_aplicar(trabajo: Path, ejercicio: str, otras: Iterable[dict[str, Any]]) -> dict[str, dict[str, Any]]:
    """Lo mismo, de los papeles de esta compu: ya llegó, y lo aplica en su siguiente vuelta."""
    suyo = acceso.leer()
    mias = sus_nombres(suyo) if suyo else []
    return _aprobados(
        una for una in _sin_aplicar(trabajo, ejercicio, otras) if una.get("para") in mias and una.get("en_la_nube")
    )


DEL_EQUIPO = Registro(
    "del_equipo.json", {"version": 1, **{parte: {} for parte in PARTES}}, _sano, _cuentan, ajeno=DE_VAREMO
)
