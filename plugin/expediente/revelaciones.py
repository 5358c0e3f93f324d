"""Lo que dejó el papel de las revelaciones de cada ejercicio, ya aprobado: qué le falta al borrador de las notas.

    {"version": 1, "ejercicios": {"2026": {
      "huella": "9f…", "fecha": …, "quien": "Laura Campos", "preparo": "empresa",
      "cuantas": {"revelada": 15, "falta": 2, "no_alcanza": 1, "no_aplica": 4},
      "faltan": [{"nif": "NIF D-4", "cita": "NIF D-4, párrafo 61", "tema": …, "estado": "falta", "pide": …, "falta": …,
                  "carta": true, "pendiente": "P13", "verificada": false}]}}}

`huella` es la de la versión que se aprobó: si se aprueba otra, se anota de nuevo.
"""

from collections.abc import Mapping, Sequence
from pathlib import Path
from typing import Any, TypeGuard

from expediente.ajeno import DE_VAREMO
from expediente.registro import Registro


def es_sano(uno: Any) -> TypeGuard[dict[str, Any]]:
    """Lo de un ejercicio."""
    return (
        isinstance(uno, dict)
        and isinstance(uno.get("cuantas"), dict)
        and isinstance(uno.get("faltan"), list)
        and all(isinstance(una, dict) and {"estado", "carta"} <= una.keys() for una in uno["faltan"])
    )


def _sano(dato: dict[str, Any]) -> bool:
    suyos = dato.get("ejercicios")
    return isinstance(suyos, dict) and all(map(es_sano, suyos.values()))


REVELACIONES = Registro("revelaciones.json", {"version": 1, "ejercicios": {}}, _sano, ajeno=DE_VAREMO)


def del_ejercicio(trabajo: Path, ejercicio: str) -> dict[str, Any] | None:
    """None si todavía no se anota."""
    return REVELACIONES.leer(trabajo)["ejercicios"].get(ejercicio)


def para_las_demas(trabajo: Path, ejercicio: str, papeles: Sequence[Mapping[str, Any]]) -> dict[str, Any] | None:
    """`de_antes`: no es de la versión que hoy está aprobada."""
    suyo = del_ejercicio(trabajo, ejercicio)
    aprobadas = [(uno.get("aprobacion") or {}).get("huella") for uno in papeles if uno.get("estado") == "revisado"]
    return suyo and {**suyo, **({} if suyo.get("huella") in aprobadas else {"de_antes": True})}


def guardar(trabajo: Path, ejercicio: str, dicho: dict[str, Any]) -> None:
    with REVELACIONES.cambiar(trabajo) as dato:
        dato["ejercicios"][ejercicio] = dicho
