"""La materialidad de cada ejercicio: la recomienda el asistente y la decide una persona, en la tarjeta que eso le deja en su chat.

La tarjeta es una pregunta como las demás, y dice qué se decide con ella:

    {"id": "Q3", "tipo": "eleccion", …, "materialidad": {"ejercicio": "2026", "global": 3900000, "ejecucion": 2900000, "trivial": 195000}}
"""

from collections.abc import Iterator
from contextlib import suppress
from pathlib import Path
from typing import Any

from expediente import Falla, alcance, avance, pendientes, sellos
from expediente.auditable import es_general
from expediente.candado import candado
from expediente.comprobados import Decide
from expediente.dinero import pesos
from expediente.preguntas import PREGUNTAS, SE_ESPERA, retirar
from expediente.tarjetas import tarjetas_al_dia
from expediente.tiempos import ahora, la_que_sigue

CLASE: Decide = "materialidad"
ALCANZA = "La materialidad bajó: ¿alcanza lo que ya se revisó?"
YA_SE_FECHO = "el informe ya se fechó con la que estaba decidida."
Materialidad = dict[str, Any]


def recomendar(trabajo: Path, ejercicio: str, cifras: dict[str, float], base: str) -> Materialidad:
    with candado(trabajo):
        antes = con_la_que_se_trabaja(trabajo, ejercicio)
        anotada = pendientes.materialidad(trabajo, ejercicio, cifras, base, decidida=False)
        si_cambio(trabajo, ejercicio, antes)
        poner_al_dia(trabajo, ejercicio)
    return anotada


def en_palabras(cifras: Materialidad) -> str:
    return "{} la global, {} la de ejecución y {} la trivial.".format(
        *(pesos(cifras[cual], 0) for cual in ("global", "ejecucion", "trivial"))
    )


def _ya_se_fecho(trabajo: Path, ejercicio: str) -> bool:
    """Con la decidida: la que una auditoría de antes no diga todavía se puede decidir."""
    fechado = avance.leer(trabajo, ejercicio)["legajo"].get("fechado")
    return bool(fechado and pendientes.PENDIENTES.leer(trabajo)["materialidades"].get(ejercicio))


def por_decidir(trabajo: Path, ejercicio: str) -> Materialidad | None:
    """La que se recomienda y nadie ha decidido, aunque ya haya otra, hasta que con ésa se fecha el informe."""
    if _ya_se_fecho(trabajo, ejercicio):
        return None
    dato = pendientes.PENDIENTES.leer(trabajo)
    suya, decidida = (dato.get(campo, {}).get(ejercicio) for campo in ("materialidades_recomendadas", "materialidades"))
    return suya if suya and (not decidida or str(decidida.get("desde") or "~") < str(suya.get("fecha") or "")) else None


def con_la_que_se_trabaja(trabajo: Path, ejercicio: str) -> Materialidad | None:
    """Mientras nadie la decida, los papeles se hacen con la que se recomienda."""
    dato = pendientes.PENDIENTES.leer(trabajo)
    return dato["materialidades"].get(ejercicio) or dato.get("materialidades_recomendadas", {}).get(ejercicio)


def si_cambio(trabajo: Path, ejercicio: str, antes: Materialidad | None) -> None:
    if (hoy := con_la_que_se_trabaja(trabajo, ejercicio)) and hoy != antes:
        lo_que_ya_se_hizo(trabajo, ejercicio, antes, hoy)


def poner_al_dia(trabajo: Path, ejercicio: str) -> None:
    """
    Deja la tarjeta de la que hoy se recomienda, y quita la que ya no se contesta: se recomienda otra, o ya se decidió. De la
    decidida depende quién decide lo que choca con un aviso, y su tarjeta lo dice.
    """
    with candado(trabajo):
        suya = por_decidir(trabajo, ejercicio)
        esta = suya and {"ejercicio": ejercicio, **pendientes.las_cifras(suya)}
        quien = (pendientes.PENDIENTES.leer(trabajo)["materialidades"].get(ejercicio) or {}).get("quien")
        ya_no = YA_SE_FECHO if _ya_se_fecho(trabajo, ejercicio) else f"ya la decidió {quien or 'alguien'}."
        abiertas = [
            q
            for q in PREGUNTAS.todas(trabajo)
            if q.get("estado") in SE_ESPERA and (q.get(CLASE) or {}).get("ejercicio") == ejercicio
        ]
        for una in abiertas:
            if una[CLASE] != esta:
                retirar(trabajo, una["id"], "ya se recomienda otra." if suya else ya_no)
        if suya and all(una[CLASE] != esta for una in abiertas):
            PREGUNTAS.agregar(
                trabajo,
                {
                    "t": ahora(),
                    "tipo": "eleccion",
                    "estado": "abierta",
                    "titulo": f"La materialidad de {ejercicio}",
                    "pregunta": "¿Con qué materialidad se hace la auditoría?",
                    "recomendacion": en_palabras(suya),
                    **({"evidencia": suya["base"]} if suya.get("base") else {}),
                    "fundamento": "NIA 320, párrafos 10 y 11",
                    CLASE: esta,
                },
            )
        tarjetas_al_dia(trabajo)


def lo_que_ya_se_hizo(trabajo: Path, ejercicio: str, antes: Materialidad | None, hoy: Materialidad) -> None:
    """Si baja, lo que ya se revisó pudo quedarse corto: se pregunta una vez, y ya no si vuelve a subir."""
    todos = pendientes.PENDIENTES.todas(trabajo)
    abierto = next(
        (
            p
            for p in todos
            if p.get("hecho_con") and p.get("estado") == "abierta" and str(p.get("ejercicio")) == ejercicio
        ),
        None,
    )
    con = (abierto and abierto.get("hecho_con")) or pendientes.las_cifras(antes or hoy)
    if all(hoy[cual] >= con[cual] for cual in ("global", "ejecucion")):
        if abierto:
            with suppress(Falla):  # Alguien lo acaba de contestar: eso se lee antes.
                pendientes.atender(
                    trabajo, abierto["id"], None, pendientes.ya_no_pasa("La materialidad ya no es menor.")
                )
        return
    del_ano = avance.leer(trabajo, ejercicio)
    # El que se está haciendo también se empezó con la de antes: se la dijeron al pedírselo.
    con_la_de_antes = [
        *alcance.entregados(del_ano),
        *(uno for uno in del_ano["papeles"] if uno.get("estado") == "elaborando"),
    ]
    n = sum(not es_general(del_ano, str(uno.get("rubro"))) for uno in con_la_de_antes)
    if not n:
        return
    hechos = "un papel ya estaba hecho o empezado" if n == 1 else f"{n} papeles ya estaban hechos o empezados"
    observado = f"Cuando cambió, {hechos} con otra: {en_palabras(con)} La de hoy: {en_palabras(hoy)}"
    if abierto:
        pendientes.actualizar(trabajo, abierto["id"], {"observado": observado})
        return
    pendientes.nuevo(
        trabajo,
        ejercicio,
        {
            "hecho_con": con,
            "titulo": ALCANZA,
            "observado": observado,
            "pregunta": "¿Qué papeles se amplían?",
            "recomendacion": "Ver en cada papel ya hecho si su muestra y lo que dejó fuera alcanzan con la de hoy, y corregir los que no.",
            "tema": "Materialidad",
            "fundamento": {
                "cita": "NIA 320, párrafo 13",
                "por_que": "Con una materialidad menor, se determina si lo que se probó sigue siendo adecuado.",
            },
        },
    )


def decidir(trabajo: Path, ejercicio: str, cifras: Materialidad, quien: str, vez: str = "") -> None:
    """`cifras`: las que leyó. Las decide como se recomiendan; para otras, el asistente las recomienda antes."""
    avance.exigir_abierto(avance.leer(trabajo, ejercicio))
    with candado(trabajo):
        if _ya_se_fecho(trabajo, ejercicio):
            raise Falla(f"La materialidad ya no se cambia: {YA_SE_FECHO}")
        dato = pendientes.PENDIENTES.leer(trabajo)
        suya = dato.get("materialidades_recomendadas", {}).get(ejercicio) or {}
        if pendientes.las_cifras(suya) != pendientes.las_cifras(cifras):
            raise Falla("El asistente ya recomienda otra materialidad: contesta la nueva.", por="cambio")
        dicha = {campo: valor for campo, valor in suya.items() if campo != "fecha"}
        desde = max(sellos.momento(trabajo)["fecha"], la_que_sigue(str(suya.get("fecha") or "")))
        dicha |= {"desde": desde, "quien": quien, **({"vez": vez} if vez else {})}
        # Si algo lo corta se contesta otra vez, y ya decidida no se sabría que bajó.
        lo_que_ya_se_hizo(trabajo, ejercicio, dato["materialidades"].get(ejercicio), dicha)
        with pendientes.PENDIENTES.cambiar(trabajo) as dato:
            sellos.sellar(trabajo, CLASE, quien, lo_que_se_sella(ejercicio, dicha))
            dato["materialidades"][ejercicio] = dicha
            pendientes.medir(dato, ejercicio)


def lo_que_se_sella(ejercicio: str, dicha: Materialidad) -> dict[str, Any]:
    return {"ejercicio": ejercicio, CLASE: dicha}


def trae(trabajo: Path) -> Iterator[dict[str, Any]]:
    """La ya decidida en una auditoría que llega, para sellarla una vez."""
    for ejercicio, una in (pendientes.PENDIENTES.como_esta(trabajo).get("materialidades") or {}).items():
        yield {"decide": CLASE, "quien": str(una.get("quien") or ""), "que": lo_que_se_sella(ejercicio, una)}
