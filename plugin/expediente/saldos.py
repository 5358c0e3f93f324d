"""Los saldos con que arranca cada ejercicio: quién auditó el año anterior y, si es la primera auditoría, lo que concluyó su papel.

    {"version": 1, "ejercicios": {"2026": {"anterior": {"audito": "otro", "nombre": "Auditores del Norte, S.C.", …},
                                           "conclusion": {"papel": "Saldos iniciales", "corrida": …, "concluye": "bien", …}}}}
"""

from pathlib import Path
from typing import Any

from expediente.ajeno import DE_UN_PAPEL
from expediente.campos import uno_de
from expediente.de_un_papel import del_terminado
from expediente.registro import Registro
from expediente.tiempos import ahora

SE_LLAMA = "saldos iniciales"
AUDITO = ("otro", "nadie", "despacho", "nueva")
"""Nueva: la empresa empezó este año, y no hay uno anterior."""
CONCLUYE = ("bien", "sin_evidencia", "incorreccion", "politicas")


def _sano(dato: dict[str, Any]) -> bool:
    return isinstance(dato.get("ejercicios"), dict)


SALDOS = Registro("saldos_iniciales.json", {"version": 1, "ejercicios": {}}, _sano, ajeno=DE_UN_PAPEL)


def del_ano(trabajo: Path, ejercicio: str) -> dict[str, Any]:
    return SALDOS.leer(trabajo)["ejercicios"].get(ejercicio) or {}


def es_nueva(trabajo: Path, ejercicio: str) -> bool:
    return (del_ano(trabajo, ejercicio).get("anterior") or {}).get("audito") == "nueva"


def _anotar(trabajo: Path, ejercicio: str, que: str, dicho: dict[str, Any]) -> dict[str, Any]:
    with SALDOS.cambiar(trabajo) as saldos:
        saldos["ejercicios"].setdefault(ejercicio, {})[que] = dicho
    return dicho


def anotar_anterior(
    trabajo: Path, ejercicio: str, audito: str, fuente: str, quien: str, nombre: str = ""
) -> dict[str, Any]:
    """`nombre` es el del otro despacho, si se sabe."""
    suyo = {"nombre": nombre} if nombre and audito == "otro" else {}
    return _anotar(
        trabajo, ejercicio, "anterior", {"audito": audito, **suyo, "fuente": fuente, "quien": quien, "cuando": ahora()}
    )


def concluir(trabajo: Path, ejercicio: str, concluye: str) -> dict[str, Any]:
    """Lo que dice su papel ya terminado."""
    uno_de({"concluye": concluye}, "concluye", CONCLUYE)
    dicha = {"concluye": concluye, **del_terminado(trabajo, ejercicio, SE_LLAMA)}
    return _anotar(trabajo, ejercicio, "conclusion", dicha)
