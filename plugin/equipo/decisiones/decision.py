"""Una decisión que viaja a otra compu.

    {"rid": "4f…", "auditoria": huella, "ejercicio": "2026", "de": "0a1b2c3d4e5f", "para": "5f4e3d2c1b0a",
     "clase": "pendiente", "id": "P3", "eleccion": "asi", "texto": "", "quien": "Ana Solís",
     "cuenta": {"id": "p1a2b3c4", "rol": "encargado"}, "fecha": …, "vio": {"huella": …, "recomendacion": …}}

Todas las compus del despacho tienen su llave, así que una firma dice que es de una de ellas, no de quién. Lo que contesta
una persona queda además en la nube a su nombre, y quien lo aplica se lo pregunta.
"""

import json
import re
from hashlib import sha256
from typing import Any

ELECCIONES = {
    "pendiente": ("asi", "platica"),
    "pregunta": ("asi", "otra", "si", "no", "bien", "corregir"),
    "papel": ("aprobar", "corregir", "instruir", "calificar", "llego", "aclarar", "hacer", "mejorar"),
}
NUMEROS = {"pendiente": r"P\d{1,11}", "pregunta": r"Q\d{1,11}", "papel": r"K[0-9A-F]{11}"}
COMPU = r"[0-9a-f]{12}"
LARGOS = {"texto": 2000, "quien": 120}


def es_de_su_clase(clase: str, id: str) -> bool:
    return bool(re.fullmatch(NUMEROS.get(clase, r"\A\Z."), id))


def sana(dicha: Any) -> bool:
    """Si lo que llegó tiene la forma de una decisión: lo demás no se mira."""
    return (
        isinstance(dicha, dict)
        and all(
            isinstance(dicha.get(c), str) for c in ("rid", "clase", "id", "eleccion", "quien", "fecha", "ejercicio")
        )
        and bool(re.fullmatch(r"[0-9a-f]{24}", dicha["rid"]))
        and all(re.fullmatch(COMPU, str(dicha.get(c))) for c in ("de", "para"))
        and es_de_su_clase(dicha["clase"], dicha["id"])
        and dicha["eleccion"] in ELECCIONES[dicha["clase"]]
        and all(len(str(dicha.get(campo) or "")) <= largo for campo, largo in LARGOS.items())
        and isinstance(dicha.get("vio") or {}, dict)
        and isinstance((dicha.get("vio") or {}).get("entregado") or {}, dict)
        and isinstance((dicha.get("vio") or {}).get("pendientes") or [], list)
    )


# Cuánto se tardó en revisarlo se borra en cuanto se aplica: no es parte de lo que firma.
TIEMPO = ("segundos", "rapido")


def huella(decision: dict[str, Any]) -> str:
    dicho = {campo: valor for campo, valor in decision.items() if campo not in ("en_la_nube", "negada", *TIEMPO)}
    return sha256(json.dumps(dicho, ensure_ascii=False, sort_keys=True).encode()).hexdigest()
