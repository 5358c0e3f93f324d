"""Lo que la carta de observaciones del año pasado le pidió corregir a la empresa, y cómo va este año.

    {"version": 1, "ejercicios": {"2026": [
      {"id": "O2", "titulo": "Compras sin pedido", "area": "Compras", "observado": …, "recomendado": …, "significativa": true,
       "seguimiento": [{"estado": "parcial", "que": …, "prueba": "Papel Proveedores por factura", "fecha": …}]}]}}

Cada una va como dice su último seguimiento; sin ninguno, está por revisar.
"""

from pathlib import Path
from typing import Any

from expediente import Falla, avance
from expediente.campos import textos, uno_de
from expediente.nombres import plano
from expediente.numeros import nuevos
from expediente.registro import Registro
from expediente.tiempos import ahora

POR_REVISAR = "por_revisar"
ESTADOS = ("corregida", "parcial", "sigue", "ya_no_aplica")


def _sano(dato: dict[str, Any]) -> bool:
    anos = dato.get("ejercicios")
    return isinstance(anos, dict) and all(
        isinstance(suyas, list) and all(isinstance(una, dict) and isinstance(una.get("seguimiento"), list) for una in suyas)
        for suyas in anos.values()
    )


OBSERVACIONES = Registro("observaciones.json", {"version": 1, "ejercicios": {}}, _sano)


def del_ejercicio(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    return OBSERVACIONES.leer(trabajo)["ejercicios"].get(ejercicio, [])


def estado(una: dict[str, Any]) -> str:
    return una["seguimiento"][-1]["estado"] if una["seguimiento"] else POR_REVISAR


def para_las_demas(trabajo: Path, ejercicio: str) -> list[dict[str, Any]]:
    """Cuáles son y cómo va cada una; lo que se vio se queda en su compu."""
    return [
        {
            "titulo": una.get("titulo"), "significativa": una.get("significativa") is True,
            "seguimiento": [{"estado": uno["estado"]} for uno in una["seguimiento"][-1:]],
        }
        for una in del_ejercicio(trabajo, ejercicio)
    ]


def anotar(trabajo: Path, ejercicio: str, dadas: Any) -> list[str]:
    """Las de la carta. La misma, dicha otra vez, se corrige y no se repite."""
    if not isinstance(dadas, list) or not dadas:
        raise Falla("Las observaciones van en una lista, cada una con su título y lo que se observó.")
    dichas = [
        {
            **textos(una, ("titulo", "observado"), ("area", "recomendado")),
            "significativa": una.get("significativa") is True,
        }
        for una in dadas
    ]
    avance.exigir_abierto(avance.leer(trabajo, ejercicio))
    with OBSERVACIONES.cambiar(trabajo) as dato:
        suyas = dato["ejercicios"].setdefault(ejercicio, [])
        ids = []
        for dicha in dichas:
            una = next((u for u in suyas if plano(u.get("titulo")) == plano(dicha["titulo"])), None)
            if una is None:
                todas = [u.get("id") for del_ano in dato["ejercicios"].values() for u in del_ano]
                una = {"id": nuevos(trabajo, "O", todas)[0], "seguimiento": []}
                suyas.append(una)
            una.update(dicha)
            ids.append(una["id"])
    return ids


def seguir(trabajo: Path, ejercicio: str, id: str, dicho: Any, fecha: str | None = None) -> None:
    """Cómo va una, con lo que se vio este año y en qué se vio."""
    suyo = {"estado": uno_de(dicho, "estado", ESTADOS), **textos(dicho, ("que", "prueba")), "fecha": fecha or ahora()}
    avance.exigir_abierto(avance.leer(trabajo, ejercicio))
    with OBSERVACIONES.cambiar(trabajo) as dato:
        una = next((u for u in dato["ejercicios"].get(ejercicio, []) if u.get("id") == id.strip().upper()), None)
        if una is None:
            raise Falla(f"No hay una observación {id} en la carta del año pasado.")
        una["seguimiento"].append(suyo)
