"""Lo que cada quien contestó en el modo tutor. Sólo crece, por renglones:

    {"id": "T3", "fecha": …, "ejercicio": "2026", "rubro": "500", "papel": …, "instructivo": "500 EFECTIVO - ARQUEO",
     "tipo": "norma", "resultado": "acerto", "quien": "Ana", "persona": "p0a1b2c3d"}
    {"mandadas": ["T3"]}
"""

from collections.abc import Iterable
from pathlib import Path
from typing import Any

from expediente import alta
from expediente.archivos import agregar, renglones
from expediente.candado import candado
from expediente.nombres import plano
from expediente.numeros import nuevos
from expediente.tiempos import ahora

# Lo que llega a la nube del despacho: nada del cliente.
A_LA_NUBE = ("id", "fecha", "instructivo", "tipo", "resultado")


def _ruta(trabajo: Path) -> Path:
    return Path(trabajo, "_control", "tutor.jsonl")


def _contestadas(trabajo: Path) -> list[dict[str, Any]]:
    return [r for r in renglones(_ruta(trabajo)) if isinstance(r.get("id"), str)]


def la_de(
    trabajo: Path, ejercicio: str, rubro: str, papel: str, quien: str, persona: str | None
) -> dict[str, Any] | None:
    """Lo que esa persona ya contestó de ese papel: el de otro año es otro. Antes no se anotaba de cuál era."""

    def es_suya(una: dict[str, Any]) -> bool:
        if persona or una.get("persona"):
            return una.get("persona") == persona
        return plano(una.get("quien", "")) == plano(quien)

    cual = plano(rubro), plano(papel)
    del_ano = (u for u in _contestadas(trabajo) if u.get("ejercicio", ejercicio) == ejercicio)
    suyas = (u for u in del_ano if (plano(u["rubro"]), plano(u["papel"])) == cual)
    return next(filter(es_suya, suyas), None)


def anotar(trabajo: Path, dicha: dict[str, Any]) -> dict[str, Any]:
    """Una vez por persona y papel: la segunda es la que ya estaba."""
    with candado(trabajo):
        de_cual = dicha["ejercicio"], dicha["rubro"], dicha["papel"]
        ya = la_de(trabajo, *de_cual, dicha["quien"], dicha.get("persona"))
        if ya:
            return ya
        (id,) = nuevos(trabajo, "T", (una["id"] for una in _contestadas(trabajo)))
        renglon = {"id": id, "fecha": ahora(), **{c: v for c, v in dicha.items() if v is not None}}
        agregar(_ruta(trabajo), renglon)
        return renglon


def por_mandar(trabajo: Path, persona: str) -> list[dict[str, Any]]:
    # Practicar con papeles inventados no es capacitación, y la de ejemplo no sale de su compu.
    if alta.leer(trabajo).get("prueba"):
        return []
    mandadas = {id for r in renglones(_ruta(trabajo)) for id in r.get("mandadas", [])}
    return [
        {campo: una.get(campo) for campo in A_LA_NUBE}
        for una in _contestadas(trabajo)
        if una.get("persona") == persona and una["id"] not in mandadas
    ]


def mandadas(trabajo: Path, ids: Iterable[str]) -> None:
    with candado(trabajo):
        agregar(_ruta(trabajo), {"mandadas": list(ids)})
