"""Los saldos con que arranca cada ejercicio: quién auditó el año anterior y, si es la primera auditoría, lo que concluyó su papel.

    {"version": 1, "ejercicios": {"2026": {"anterior": {"audito": "otro", "nombre": "Auditores del Norte, S.C.", …},
                                           "conclusion": {"papel": "Saldos iniciales", "corrida": …, "concluye": "bien", …}}}}
"""

from pathlib import Path
from typing import Any

from expediente import Falla, avance
from expediente.campos import uno_de
from expediente.nombres import plano
from expediente.registro import Registro
from expediente.tiempos import ahora

AUDITO = ("otro", "nadie", "despacho")
CONCLUYE = ("bien", "sin_evidencia", "incorreccion", "politicas")


def _sano(dato: dict[str, Any]) -> bool:
    return isinstance(dato.get("ejercicios"), dict)


SALDOS = Registro("saldos_iniciales.json", {"version": 1, "ejercicios": {}}, _sano)


def del_ano(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    return SALDOS.leer(trabajo)["ejercicios"].get(ejercicio) or {}


def el_papel(papeles: list[dict[str, Any]]) -> dict[str, Any] | None:
    return next((uno for uno in papeles if "saldos iniciales" in plano(uno.get("nombre") or "")), None)


def _anotar(trabajo: Path, ejercicio: str, que: str, dicho: dict[str, Any]) -> dict[str, Any]:
    with SALDOS.cambiar(trabajo) as saldos:
        saldos["ejercicios"].setdefault(ejercicio, {})[que] = dicho
    return dicho


def anotar_anterior(trabajo: Path, ejercicio: str, audito: str, fuente: str, quien: str, nombre: str = "") -> dict[str, Any]:
    """`nombre` es el del otro despacho, si se sabe."""
    suyo = {"nombre": nombre} if nombre and audito == "otro" else {}
    return _anotar(trabajo, ejercicio, "anterior", {"audito": audito, **suyo, "fuente": fuente, "quien": quien, "cuando": ahora()})


def concluir(trabajo: Path, ejercicio: str, concluye: str) -> dict[str, Any]:
    """Lo que dice su papel ya terminado. De cada corrida es otra: al corregirlo se vuelve a anotar."""
    uno_de({"concluye": concluye}, "concluye", CONCLUYE)
    del_ejercicio = avance.leer(trabajo, ejercicio)
    avance.exigir_abierto(del_ejercicio)
    papel = el_papel(del_ejercicio["papeles"])
    if papel is None or papel.get("estado") not in ("listo", "revisado"):
        raise Falla("El papel de los saldos iniciales todavía no está terminado.")
    dicha = {"papel": papel["nombre"], "corrida": papel.get("corrida"), "concluye": concluye, "fecha": ahora()}
    return _anotar(trabajo, ejercicio, "conclusion", dicha)
