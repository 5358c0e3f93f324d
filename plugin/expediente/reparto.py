"""A quién le toca cada papel, como lo aprobó quien lleva la auditoría. Es la copia de lo que sabe la nube del despacho.

    {"2026": {"fecha": …, "papeles": [{"rubro": "500", "papel": "Arqueo de caja", "persona_id": "p1",
                                       "persona": "Ana Solís", "siglas": "AS", "mio": true}]}}

`mio`: le toca a quien usa esta compu.
"""

from collections.abc import Mapping, Sequence
from pathlib import Path
from typing import Any

from expediente.ajeno import DE_VAREMO
from expediente.nombres import plano
from expediente.registro import Registro

REPARTO = Registro(
    "reparto.json", {}, lambda dato: all(isinstance(uno, dict) for uno in dato.values()), ajeno=DE_VAREMO
)


def llave(rubro: object, papel: object) -> str:
    return f"{plano(rubro)}|{plano(papel)}"


def leer(trabajo: Path, ejercicio: str) -> list[dict[str, Any]] | None:
    """None si todavía nadie lo aprueba, o aquí no se ha sabido."""
    suyo = REPARTO.leer(trabajo).get(ejercicio)
    return suyo["papeles"] if suyo else None


def guardar(trabajo: Path, ejercicio: str, fecha: str, papeles: list[dict[str, Any]] | None) -> None:
    """Con None, la nube no tiene ninguno: el que hubiera es de otro despacho."""
    suyo = None if papeles is None else {"fecha": fecha, "papeles": papeles}
    if REPARTO.leer(trabajo).get(ejercicio) == suyo:
        return
    with REPARTO.cambiar(trabajo) as dato:
        if suyo:
            dato[ejercicio] = suyo
        else:
            dato.pop(ejercicio, None)


def siglas(trabajo: Path, ejercicio: str) -> dict[str, str]:
    """Las de quien hace cada papel; vacías si ya no es de nadie."""
    return {llave(uno["rubro"], uno["papel"]): uno.get("siglas") or "" for uno in leer(trabajo, ejercicio) or []}


def de_los_demas(trabajo: Path, ejercicio: str, papeles: Sequence[Mapping[str, Any]]) -> dict[str, str]:
    """
    De esos papeles, los que le toca hacer a alguien más que a quien usa esta compu, con su nombre. El que ya espera algo en ésta, o
    alguien le pidió a ésta desde lejos, aquí se hace.
    """
    suyos = leer(trabajo, ejercicio) or []
    de_quien = {
        llave(uno["rubro"], uno["papel"]): uno["persona"] for uno in suyos if uno.get("persona") and not uno.get("mio")
    }
    por_hacer = (uno for uno in papeles if uno.get("estado") == "pendiente" and not uno.get("pedido_distancia"))
    return {cual: de_quien[cual] for uno in por_hacer if (cual := llave(uno["rubro"], uno["nombre"])) in de_quien}
