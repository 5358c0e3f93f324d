"""Lo que se dio por cierto sin evidencia, con lo que lo confirmaría. Un supuesto no es evidencia: se confirma o se descarta.

    {"version": 1, "supuestos": [{"id": "U1", "ejercicio": "2026", "rubro": "520", "papel": "Valuación a costo promedio",
      "que": …, "confirmaria": …, "estado": "confirmado", "cierre": {"que": …, "fuente": {"carpeta": …, "ruta": …}, "fecha": …}}]}

Uno de toda la auditoría lleva `tema` en lugar de su papel.
"""

from pathlib import Path
from typing import Any

from expediente import Falla, avance
from expediente.ajeno import A_LA_VISTA
from expediente.campos import textos
from expediente.lista import Lista
from expediente.nombres import plano
from expediente.tiempos import ahora

SUPUESTOS = Lista("supuestos.json", "supuestos", "U", version=1, ajeno=A_LA_VISTA)
ABIERTO = "abierto"


def del_ejercicio(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    return [uno for uno in SUPUESTOS.todas(trabajo) if str(uno.get("ejercicio")) == ejercicio]


def _de_que(uno: dict[str, Any]) -> tuple[str, ...]:
    return tuple(plano(uno.get(campo) or "") for campo in ("ejercicio", "rubro", "papel", "tema", "que"))


def anotar(trabajo: Path, ejercicio: str, dado: Any) -> str:
    """Contesta su número. El mismo, dicho otra vez, no se repite: se queda con lo nuevo que lo confirmaría."""
    dicho = textos(dado, ("que",), ("confirmaria", "tema", "papel", "rubro"))
    del_ano = avance.leer(trabajo, ejercicio)
    avance.exigir_abierto(del_ano)
    if "papel" in dicho:
        papel = avance.el_papel(del_ano, dicho.get("rubro", ""), dicho["papel"])
        dicho |= {"rubro": str(papel["rubro"]), "papel": papel["nombre"]}
        dicho.pop("tema", None)
    elif "tema" not in dicho:
        raise Falla("Di de qué papel es, con su rubro; si es de toda la auditoría, di en “tema” de qué.")
    nuevo = {"ejercicio": ejercicio, **dicho, "estado": ABIERTO, "fecha": ahora()}
    with SUPUESTOS.cambiar(trabajo) as dato:
        # Suponer otra vez algo que se descartó es un supuesto nuevo.
        iguales = (
            uno for uno in dato["supuestos"] if _de_que(uno) == _de_que(nuevo) and uno.get("estado") != "descartado"
        )
        if ya := next(iguales, None):
            ya["confirmaria"] = dicho.get("confirmaria", ya.get("confirmaria"))
            return str(ya["id"])
        return SUPUESTOS.numerar(trabajo, dato, nuevo)[0]


def cerrar(trabajo: Path, ejercicio: str, id: str, estado: str, cierre: dict[str, Any]) -> None:
    """
    `confirmado`, con el documento que lo prueba; `descartado`, con su razón. También el que se confirmó por error: supuesto otra
    vez, es uno nuevo.
    """
    avance.exigir_abierto(avance.leer(trabajo, ejercicio))
    with SUPUESTOS.cambiar(trabajo) as dato:
        uno = SUPUESTOS.la(dato, id)
        se_cierran = (ABIERTO, "confirmado") if estado == "descartado" else (ABIERTO,)
        if str(uno.get("ejercicio")) != ejercicio or uno.get("estado") not in se_cierran:
            raise Falla(f"El supuesto {uno['id']} ya no está abierto.")
        antes = {"antes": uno["cierre"]} if uno.get("cierre") else {}
        uno.update(estado=estado, cierre={**cierre, "fecha": ahora(), **antes})
