"""Lo que se decidió a distancia en una auditoría de esta compu, y en qué quedó. Su panel lo enseña 30 días.

    {"id": "4f…", "tipo": "aprobar", "objeto": {"rubro": "500", "papel": "Bancos"}, "ejercicio": "2026",
     "quien": {"nombre": "Rosa", "papel": "socio"}, "resultado": "aplicada", "fecha": cuándo se decidió, "recibida": …, "aplicada": …}

Sólo se agregan renglones: de cada decisión vale el último.
"""

from pathlib import Path
from typing import Any

from distancia.decisiones.decision import DEL_REVISOR
from expediente.archivos import agregar, renglones

CAMPOS = ("id", "tipo", "objeto", "ejercicio", "razon")
# Lo que pregunta o concluye quien revisa la calidad es para el equipo, y de qué punto.
DE_LO_REVISADO = ("titulo", "texto")


def _archivo(trabajo: Path) -> Path:
    return Path(trabajo, "_control", "decisiones_remotas.jsonl")


def dejar(trabajo: Path, decision: dict[str, Any], hecha: dict[str, Any]) -> None:
    """Si algo cortó después de dejarlo, no se repite."""
    if any(uno.get("id") == decision["id"] for uno in renglones(_archivo(trabajo))):
        return
    resultado = hecha["a_distancia"]
    campos = (*CAMPOS, *DE_LO_REVISADO) if decision["tipo"] in DEL_REVISOR else CAMPOS
    # A una pregunta se le contesta con un clic: en palabras está en lo que se le dice al asistente.
    contesto = (hecha.get("por_decir") or {}).get("visible") if decision["tipo"] == "contestar" else None
    agregar(
        _archivo(trabajo),
        {
            **{campo: decision[campo] for campo in campos if decision.get(campo)},
            **({"texto": contesto} if contesto else {}),
            "quien": {"nombre": hecha["quien"], "papel": hecha["como"]},
            "resultado": resultado["estado"],
            **{campo: resultado[campo] for campo in ("clase", "por_que") if resultado.get(campo)},
            "fecha": hecha["decidida"],
            "recibida": hecha["fecha"],
            **({"aplicada": hecha["fecha"]} if resultado["estado"] == "aplicada" else {}),
        },
    )
