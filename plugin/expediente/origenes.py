"""De dónde viene cada documento de las copias: de eso depende qué tan fuerte es como evidencia.

    {"version": 1, "ejercicios": {"2026": {"cliente/Bancos/Estado de cuenta.pdf": {"viene": "tercero_por_la_empresa",
                                                                                   "copia": true, "anotado": …}}}}

Lo dice quien lo abrió. `copia`, que es una copia y no el original; sin ella se sabe por su archivo.
"""

from collections.abc import Iterable
from pathlib import Path
from typing import Any

from expediente import Falla, avance
from expediente.ajeno import SUYO
from expediente.registro import Registro
from expediente.tiempos import ahora

# De quién es y cómo llegó.
VIENE = {
    "tercero": ("tercero", "obtenida"),
    "tercero_por_la_empresa": ("tercero", "entregada"),
    "empresa": ("empresa", "entregada"),
    "despacho": ("despacho", "obtenida"),
}


def _sano(dato: dict[str, Any]) -> bool:
    anos = dato.get("ejercicios")
    return isinstance(anos, dict) and all(
        isinstance(uno, dict) and all(isinstance(dicho, dict) for dicho in uno.values()) for uno in anos.values()
    )


ORIGENES = Registro("semaforo.json", {"version": 1, "ejercicios": {}}, _sano, ajeno=SUYO)


def dicho(viene: str, copia: bool | None) -> dict[str, Any]:
    if viene not in VIENE:
        raise Falla(f"De dónde viene es uno de estos: {', '.join(VIENE)}.")
    return {"viene": viene, **({} if copia is None else {"copia": copia})}


def leer(trabajo: Path, ejercicio: str) -> dict[str, dict[str, Any]]:
    return ORIGENES.leer(trabajo)["ejercicios"].get(ejercicio, {})


def mover(trabajo: Path, ejercicio: str, movidos: dict[str, str], aprobados: dict[str, str]) -> None:
    """
    Lo que se dijo de un documento vale también donde está hoy; de los `aprobados`, que pueden irse de ahí un rato y regresar, si
    después no se dijo otra cosa. De cada lugar, el que tenía.
    """
    dichos = leer(trabajo, ejercicio)

    def cuando(lugar: str) -> str:
        return str(dichos.get(lugar, {}).get("anotado") or "")

    van = movidos | {hoy: antes for hoy, antes in aprobados.items() if cuando(antes) >= cuando(hoy)}
    if siguen := {hoy: dichos[antes] for hoy, antes in van.items() if antes in dichos}:
        with ORIGENES.cambiar(trabajo) as dato:
            dato["ejercicios"][ejercicio].update(siguen)


def anotar(trabajo: Path, ejercicio: str, dichos: Iterable[tuple[str, str, bool | None]]) -> None:
    """Cada uno, por su lugar en las copias: `cliente/Bancos/Estado de cuenta.pdf`."""
    avance.exigir_abierto(avance.leer(trabajo, ejercicio))
    with ORIGENES.cambiar(trabajo) as dato:
        suyos = dato["ejercicios"].setdefault(ejercicio, {})
        for lugar, viene, copia in dichos:
            suyo = dicho(viene, copia)
            if {**suyos.get(lugar, {}), "anotado": None} != {**suyo, "anotado": None}:
                suyos[lugar] = {**suyo, "anotado": ahora()}
