"""La materialidad de cada ejercicio: la recomienda el asistente y la decide una persona, en la tarjeta que eso le deja en su chat.

La tarjeta es una pregunta como las demás, y dice qué se decide con ella:

    {"id": "Q3", "tipo": "eleccion", …, "materialidad": {"ejercicio": "2026", "global": 3900000, "ejecucion": 2900000, "trivial": 195000}}
"""

from collections.abc import Collection, Iterator
from pathlib import Path
from typing import Any

from expediente import Falla, pendientes, sellos
from expediente.candado import candado
from expediente.preguntas import PREGUNTAS, SE_ESPERA, retirar
from expediente.tiempos import ahora, despues_de

CLASE = "materialidad"
Materialidad = dict[str, Any]


def recomendar(trabajo: Path, ejercicio: str, cifras: dict[str, float], base: str) -> Materialidad:
    with candado(trabajo):
        anotada = pendientes.materialidad(trabajo, ejercicio, cifras, base, decidida=False)
        _dejar_tarjeta(trabajo, ejercicio, anotada)
    return anotada


def _tarjetas(trabajo: Path, ejercicio: str) -> list[str]:
    """Las que todavía esperan que se decida la de ese año."""
    todas = PREGUNTAS.todas(trabajo)
    return [q["id"] for q in todas if (q.get(CLASE) or {}).get("ejercicio") == ejercicio and q.get("estado") in SE_ESPERA]


def _quitar_tarjetas(trabajo: Path, ejercicio: str, razon: str) -> None:
    for id in _tarjetas(trabajo, ejercicio):
        retirar(trabajo, id, razon)


def _dejar_tarjeta(trabajo: Path, ejercicio: str, suya: Materialidad) -> None:
    """La de antes ya no se contesta."""
    _quitar_tarjetas(trabajo, ejercicio, "Ya se recomienda otra.")
    cifras = pendientes.las_cifras(suya)
    dichas = "${global:,.0f} la global, ${ejecucion:,.0f} la de ejecución y ${trivial:,.0f} la trivial.".format(**cifras)
    PREGUNTAS.agregar(
        trabajo,
        {
            "t": ahora(),
            "tipo": "eleccion",
            "estado": "abierta",
            "titulo": f"La materialidad de {ejercicio}",
            "pregunta": "¿Con qué materialidad se hace la auditoría?",
            "recomendacion": dichas,
            **({"evidencia": suya["base"]} if suya.get("base") else {}),
            "fundamento": "NIA 320, párrafos 10 y 11",
            CLASE: {"ejercicio": ejercicio, **cifras},
        },
    )


def _por_decidir(dato: dict[str, Any]) -> dict[str, Materialidad]:
    decididas = dato["materialidades"]
    todas = dato["materialidades_recomendadas"].items()
    return {e: una for e, una in todas if e not in decididas or str(decididas[e].get("desde") or "~") < str(una.get("fecha") or "")}


def dejar_las_que_faltan(trabajo: Path, ejercicios: Collection[str]) -> None:
    """Las que se recomendaron cuando todavía no había con qué decidirlas."""
    with candado(trabajo):
        for ejercicio, suya in _por_decidir(pendientes.PENDIENTES.leer(trabajo)).items():
            if ejercicio in ejercicios and not _tarjetas(trabajo, ejercicio):
                _dejar_tarjeta(trabajo, ejercicio, suya)


def decidir(trabajo: Path, ejercicio: str, cifras: Materialidad, quien: str, vez: str = "") -> None:
    """`cifras`: las que leyó. Las decide como se recomiendan; para otras, el asistente las recomienda antes."""
    with pendientes.PENDIENTES.cambiar(trabajo) as dato:
        suya = dato["materialidades_recomendadas"].get(ejercicio) or {}
        if pendientes.las_cifras(suya) != pendientes.las_cifras(cifras):
            raise Falla("El asistente ya recomienda otra materialidad: contesta la nueva.", por="cambio")
        dicha = {campo: valor for campo, valor in suya.items() if campo != "fecha"}
        dicha |= {"desde": despues_de(str(suya.get("fecha") or "")), "quien": quien, **({"vez": vez} if vez else {})}
        sellos.sellar(trabajo, CLASE, quien, lo_que_se_sella(ejercicio, dicha))
        dato["materialidades"][ejercicio] = dicha
        pendientes.medir(dato, ejercicio)


def ya_se_decidio(trabajo: Path, ejercicio: str) -> None:
    """Desde una copia, o en otra compu: aquí ya no se pregunta."""
    _quitar_tarjetas(trabajo, ejercicio, "Ya se decidió.")


def lo_que_se_sella(ejercicio: str, dicha: Materialidad) -> dict[str, Any]:
    return {"ejercicio": ejercicio, CLASE: dicha}


def trae(trabajo: Path) -> Iterator[dict[str, Any]]:
    """La ya decidida en una auditoría que llega, para sellarla una vez."""
    for ejercicio, una in (pendientes.PENDIENTES.como_esta(trabajo).get("materialidades") or {}).items():
        yield {"decide": CLASE, "quien": str(una.get("quien") or ""), "que": lo_que_se_sella(ejercicio, una)}
