"""Lo que se cuenta, como viaja al celular en la copia de la auditoría: qué es, dónde está y su unidad.

Se cuenta a ciegas: nunca lleva la existencia en libros, los costos ni el saldo de la caja.
"""

from pathlib import Path
from typing import Any

from expediente.archivos import en_json, escribir, leer
from expediente.candado import candado
from expediente.tomas import ARQUEO, TOMAS, Toma, del_ano

ARCHIVO = "toma_celular.json"
# Que en libros sale en negativo también es decir cuánto hay.
PORQUE = {"valor": "De más valor", "negativo": "Para revisarlo", "azar": "Al azar"}
PISO = "Escógelas en el almacén, para probar que lo que existe esté en la lista."


def _renglon(uno: dict[str, Any], ensenar_cliente: bool) -> dict[str, Any]:
    return {
        **{campo: uno[campo] for campo in ("n", "codigo", "descripcion", "ubicacion", "unidad")},
        "porque": PORQUE[uno["motivo"]],
        "contado": uno["conteo"] is not None,
        **({"cliente": uno["cliente"]} if ensenar_cliente and uno["cliente"] is not None else {}),
    }


def _toma(una: Toma) -> dict[str, Any]:
    suya = {campo: una[campo] for campo in ("id", "tipo", "titulo", "fecha")}
    if una["tipo"] == ARQUEO:
        return {**suya, "contado": una["arqueo"]["contado"] is not None}
    renglones = [_renglon(uno, una["ensenar_cliente"]) for uno in una["renglones"]]
    return {
        **suya,
        "total": len(renglones),
        "contados": sum(uno["contado"] for uno in renglones),
        "piso": {
            "pide": una["seleccion"]["piso"],
            "agregados": len(una["agregados"]),
            "claves": [uno["clave"] for uno in una["agregados"]],
            "porque": PISO,
        },
        "renglones": renglones,
    }


def del_ejercicio(trabajo: Path, ejercicio: str) -> dict[str, Any] | None:
    """Lo que lleva la copia de ese año; None si en esta auditoría no se cuenta nada."""
    if not TOMAS.ruta(trabajo).exists():
        return None
    return {"formato": 1, "ejercicio": ejercicio, "tomas": [_toma(una) for una in del_ano(trabajo, ejercicio)]}


def al_dia(trabajo: Path) -> None:
    """Lo de todos sus años. Se escribe sólo si dice otra cosa: cada cambio publica las copias otra vez."""
    ruta = Path(trabajo, "_control", ARCHIVO)
    if not TOMAS.ruta(trabajo).exists():
        return
    with candado(trabajo):
        tomas = [{"ejercicio": una.get("ejercicio"), **_toma(una)} for una in TOMAS.leer(trabajo)["tomas"]]
        dicho = en_json({"formato": 1, "tomas": tomas})
        try:
            igual = leer(ruta) == dicho
        except FileNotFoundError:
            igual = False
        if not igual:
            escribir(ruta, dicho)
