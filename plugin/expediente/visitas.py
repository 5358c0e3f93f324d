"""El periodo de la auditoría: lo que el asistente recomienda, lo que una persona decide y la visita abierta.

    {"recomendada": {"preliminar": {"desde": "2026-01", "hasta": "2026-09", "corte": "2026-09-30"},
                     "final": {"desde": "2026-10", "hasta": "2026-12", "cierre": "2026-12-31"},
                     "papeles": [{"rubro": "800", "papel": "Hechos posteriores", "visita": "final"}],
                     "fecha": …},
     "decidida": {lo mismo, con el día de cada visita en "fecha", y "quien";
                  "cortes": [{"hasta": "2026-08", "fecha": …}], hasta qué mes llegaba la preliminar antes de esa hora;
                  "tenian": {"preliminar": "2026-10-12"}, el día que se le quitó a una visita y todavía no tiene otro; en "unica", el
                  de la que había antes de que fueran dos},
     "abierta": "preliminar", "abierta_desde": …, "abrio": …}
"""

import os
import re
from calendar import monthrange
from collections.abc import Mapping
from datetime import date
from pathlib import Path
from typing import Any

from expediente import Falla, avance, cuentas, pendientes, sellos, solicitudes
from expediente.campos import textos
from expediente.del_ano import DelAno, Visitas
from expediente.dias import dia, larga
from expediente.nombres import plano
from expediente.persona import AUTOR, hay_persona
from expediente.tiempos import ahora, despues_de, solo_cifras

CORTES = {"preliminar": "corte", "final": "cierre"}
LA_ABRE_UNA_PERSONA = "Sin la preliminar queda abierta la final, y ésa la abre el encargado o el socio, desde “Visitas”: dile que lo haga ahí."


_ESPERA_LA_FINAL = re.compile(r"\s*(?:va en|(?:le )?(?:falta|espera)(?: a)?) la visita final\b", re.IGNORECASE)
_ES_PARA_ELLA = re.compile(r"\b(?:visitas?|preliminar|la final|cerrar)\b|^$")


def ya_no_la_esperan(del_ano: DelAno) -> None:
    """El que sólo esperaba la final ya se puede hacer, si alguien la abrió. La página los reconoce igual, por su nota."""
    visitas = del_ano["visitas"]
    if visitas.get("abierta") != "final" or not visitas.get("abrio"):
        return  # La que está abierta por ser la única pudo no empezar.
    for papel in del_ano.get("papeles") or []:
        if (
            papel.get("estado") == "espera"
            and not papel.get("cierra")
            and _ESPERA_LA_FINAL.match(papel.get("nota") or "")
        ):
            avance.poner_estado(papel, "pendiente")


def _es_dia(dicho: str) -> bool:
    """El 31 de febrero tiene esa forma, y no es ninguno. Tampoco uno de un año mal escrito, como en `exigir_dia`."""
    return bool(re.fullmatch(r"2\d{3}-\d\d-\d\d", dicho) and dia(dicho))


def _es_mes(dicho: str) -> bool:
    return _es_dia(f"{dicho}-01")


def _plan(pedido: Any) -> dict[str, Any]:
    if not isinstance(pedido, dict) or "final" not in pedido:
        raise Falla(
            "La visita final siempre va; la preliminar puede faltar. Para cambiar algo di el plan completo, que hoy es el de `visitas.py ver`, o sólo la `fecha` de esa visita."
        )
    plan: dict[str, Any] = {}
    for cual, corte in CORTES.items():
        if cual not in pedido:
            continue
        visita = textos(pedido[cual], ("desde", "hasta"), (corte, "fecha"))
        if not all(_es_mes(visita[campo]) for campo in ("desde", "hasta")):
            raise Falla("Los meses de una visita van como 2026-09.")
        if not all(_es_dia(visita.get(campo, "2026-09-30")) for campo in (corte, "fecha")):
            raise Falla("Los días de una visita van como 2026-09-30.")
        # Con el año del cierre mal escrito, el ejercicio no tendría ningún mes.
        hasta = min(visita["hasta"], visita.get(corte) or visita["hasta"])
        if visita["desde"] > hasta:
            raise Falla(f"La visita {cual} no puede cubrir desde {visita['desde']} hasta {hasta}: es antes.")
        plan[cual] = visita
    papeles = pedido.get("papeles") or []
    if not isinstance(papeles, list):
        raise Falla("Los papeles que van en una sola visita van en una lista.")
    for uno in papeles:
        suyo = textos(uno, ("papel", "visita"), ("rubro", "razon"))
        if suyo["visita"] not in plan:
            raise Falla(f"“{suyo['papel']}” va en una visita que no está en el plan.")
        plan.setdefault("papeles", []).append(suyo)
    return plan


def plan_completo(visitas: Mapping[str, Any], pedido: Any) -> Any:
    """Con sólo el día en que empieza una, lo demás sigue como estaba."""
    habia = visitas.get("decidida") or visitas.get("recomendada") or {}
    dias = {cual: pedido[cual] for cual in CORTES if cual in pedido} if isinstance(pedido, dict) else {}
    if not dias or any(
        not isinstance(una, dict) or {*una} != {"fecha"} or cual not in habia for cual, una in dias.items()
    ):
        return pedido
    return {**pedido, **{cual: {**habia[cual], **dias.get(cual, {})} for cual in CORTES if cual in habia}}


def _con_sus_dias(plan: dict[str, Any], dicho: Mapping[str, Any], antes: dict[str, Any]) -> None:
    """
    La que no dice nada de su día se queda con el que tenía, mientras sean las mismas visitas; y con su corte, mientras llegue al
    mismo mes.
    """
    son_las_mismas = ("preliminar" in plan) == ("preliminar" in antes)
    for cual, corte in CORTES.items():
        era = antes.get(cual) or {}
        for campo, sigue in (("fecha", son_las_mismas), (corte, era.get("hasta") == plan.get(cual, {}).get("hasta"))):
            if cual in dicho and campo not in dicho[cual] and sigue and era.get(campo):
                plan[cual][campo] = era[campo]


def _con_sus_cortes(plan: dict[str, Any], antes: dict[str, Any]) -> None:
    """Lo que se hizo con el corte de antes no vio los meses que después se le sumen a la preliminar."""
    cortes, era = antes.get("cortes") or [], (antes.get("preliminar") or {}).get("hasta")
    if era and era != plan.get("preliminar", {}).get("hasta"):
        cortes = [*cortes, {"hasta": era, "fecha": ahora()}]
    if cortes:
        plan["cortes"] = cortes


def _ultimo_dia_de(plan: dict[str, Any], cual: str) -> str | None:
    return (plan.get(cual) or {}).get("fecha") or (plan.get("tenian") or {}).get(cual)


def _con_los_que_tenian(plan: dict[str, Any], antes: dict[str, Any]) -> None:
    """La que se pospone muchas veces se queda sin día: lo que era para ella se mueve en cuanto tenga otro."""
    sin = (cual for cual in ("unica", *CORTES) if not (plan.get(cual) or {}).get("fecha"))
    tenian = {cual: era for cual in sin if (era := _ultimo_dia_de(antes, cual))}
    if "final" in tenian and "preliminar" in plan and "preliminar" not in antes:
        # Lo que era para la única visita no se va a la final.
        tenian["unica"] = tenian.pop("final")
    if tenian:
        plan["tenian"] = tenian


def _los_que_se_mueven(plan: dict[str, Any], antes: dict[str, Any]) -> dict[str, str]:
    """De cada visita que cambió de día, el que tenía y el que tiene. Si era la única y ahora son dos, no se sabe de cuál es lo de ese día."""
    if "preliminar" in plan and "preliminar" not in antes:
        return {}
    dias = {_ultimo_dia_de(antes, cual): plan[cual].get("fecha") for cual in CORTES if cual in plan}
    return {era: es for era, es in dias.items() if era and es and era != es}


def mover_lo_de_ella(trabajo: Path, ejercicio: str, plan: dict[str, Any], antes: dict[str, Any]) -> None:
    """
    Lo que el cliente entrega justo el día de la visita es para ella: con el de antes, el correo le diría que va tarde. Igual lo que
    vence ese día, si es para ella o para cerrar un papel: el plazo que dio una autoridad no se mueve. Cada compu mueve lo suyo, también
    cuando la visita la movió otra, que no sabía de lo que aquí se pidió mientras.
    """
    if movidos := _los_que_se_mueven(plan, antes):
        with solicitudes.cambiar(trabajo, ejercicio) as pedidas:
            for una in pedidas["solicitudes"]:
                if una["estado"] == "pendiente" and una.get("para") in movidos:
                    una["para"] = movidos[una["para"]]
        with pendientes.PENDIENTES.cambiar(trabajo) as dato:
            for uno in dato["pendientes"]:
                vence = uno.get("vence") or {}
                es_para_ella = vence.get("fecha") in movidos and _ES_PARA_ELLA.search(plano(vence.get("por") or ""))
                if es_para_ella and uno.get("estado") == "abierta" and str(uno.get("ejercicio")) == ejercicio:
                    uno["vence"] = {**vence, "fecha": movidos[vence["fecha"]]}


def sin_dia(visitas: Mapping[str, Any]) -> list[str]:
    """Las decididas que todavía no dicen qué día empiezan; con la final ya abierta, ninguna."""
    plan = visitas["decidida"]
    return [] if visitas.get("abrio") else [cual for cual in CORTES if cual in plan and not plan[cual].get("fecha")]


def _despues_de(plan: Any) -> str:
    return despues_de(str((plan or {}).get("fecha") or ""))


def recomendar(trabajo: Path, ejercicio: str, pedido: Any) -> dict[str, Any]:
    """Qué meses cubre cada visita y qué papeles van sólo en una. Lo decide una persona."""
    plan = _plan(pedido)
    with avance.cambiar(trabajo, ejercicio) as del_ano:
        visitas = del_ano["visitas"]
        # La hora de la decidida es de la nube o de otra compu, y puede ir adelante: sin esto, a nadie se le preguntaría la nueva.
        recomendada = {**plan, "fecha": _despues_de(visitas.get("decidida"))}
        visitas["recomendada"] = recomendada
    return recomendada


def decidir(trabajo: Path, ejercicio: str, pedido: Any, quien: str, cuando: str = "", **de: str) -> Visitas:
    """
    Lo que la persona decidió en el chat; sin `pedido`, lo recomendado como está. `cuando`, si lo decidió antes y apenas llega: no le
    gana a lo que después se decidió en otra compu. `de` se anota con quien lo decidió.
    """
    with avance.cambiar(trabajo, ejercicio) as del_ano:
        visitas = del_ano["visitas"]
        cuando = cuando or _despues_de(visitas.get("recomendada"))
        habia = visitas.get("decidida") or {}
        if pedido is None and "recomendada" not in visitas:
            raise Falla("Todavía no hay visitas recomendadas: di cuáles se decidieron.")
        dicho = visitas.get("recomendada", {}) if pedido is None else plan_completo(visitas, pedido)
        plan = _plan(dicho)
        ya_fue = habia.get("preliminar") if visitas.get("abierta") == "final" and visitas.get("abrio") else None
        if ya_fue and "preliminar" not in plan:
            # Al mover la final no se dice otra vez: sin ella, lo que entonces se aprobó ya no se podría completar.
            plan["preliminar"] = ya_fue
        _con_sus_dias(plan, dicho, habia)
        _con_los_que_tenian(plan, habia)
        _con_sus_cortes(plan, habia)
        if pedido is not None and "papeles" not in pedido:
            # Mover una fecha no cambia qué papeles van en una sola visita.
            antes = (habia or visitas.get("recomendada") or {}).get("papeles", [])
            if siguen := [uno for uno in antes if uno["visita"] in plan]:
                plan["papeles"] = siguen
        if (
            visitas.get("abierta") == "preliminar"
            and "preliminar" not in plan
            and (AUTOR in os.environ or not hay_persona())
        ):
            # Tampoco con la tarjeta de lo que él pidió: ahí no se lee que la final queda abierta.
            raise Falla(LA_ABRE_UNA_PERSONA)
        visitas["decidida"] = {**plan, "quien": quien, "fecha": cuando, **de}
        exigir_despues_del_cierre(del_ano, ejercicio, dia((del_ano["legajo"].get("fechado") or {}).get("fecha")))
        # La final que alguien abrió sigue abierta. La que lo estaba por ser la única, con otra antes ya no: la abre quien puede.
        if visitas.get("abierta") != "final" or "preliminar" not in plan or not visitas.get("abrio"):
            visitas["abierta"] = "preliminar" if "preliminar" in plan else "final"
            visitas.setdefault("abierta_desde", cuando)
        mover_lo_de_ella(trabajo, ejercicio, plan, habia)
    return visitas


def _ultimo_dia(del_mes: str) -> date:
    ano, mes = map(int, del_mes.split("-"))
    return date(ano, mes, monthrange(ano, mes)[1])


def cierre(del_ano: DelAno, ejercicio: str) -> date:
    final = (del_ano["visitas"].get("decidida") or {}).get("final") or {}
    if dicho := dia(final.get("cierre")):
        return dicho
    return _ultimo_dia(meses_del_ano(del_ano, ejercicio)[1])


def corte(del_ano: DelAno, ejercicio: str, papel: dict[str, Any]) -> date | None:
    """Hasta qué día se llena; None si nadie ha decidido las visitas. El que sólo se corrige se queda en la que se hizo."""
    visitas = del_ano["visitas"]
    es_de_la_preliminar = solo_en(visitas, papel) == "preliminar" or falta_lo_de_la_final(del_ano, papel)
    cual = "preliminar" if es_de_la_preliminar else visitas.get("abierta")
    suya = (visitas.get("decidida") or {}).get(str(cual))
    if not suya:
        return None
    return cierre(del_ano, ejercicio) if cual == "final" else dia(suya.get("corte")) or _ultimo_dia(suya["hasta"])


def exigir_despues_del_cierre(del_ano: DelAno, ejercicio: str, informe: date | None) -> None:
    """Prometido o ya fechado. Muchas veces lo que está mal es el año."""
    if informe and informe <= (suyo := cierre(del_ano, ejercicio)):
        raise Falla(f"El informe se fecha después del cierre del ejercicio, que es el {larga(suyo)}.")


def meses_del_ano(del_ano: DelAno, ejercicio: str) -> tuple[str, str]:
    """
    El de una empresa que le reporta a una de fuera puede empezar en julio del año anterior; el de una que se liquidó o se fusionó pudo
    acabar antes.
    """
    suyas = del_ano["visitas"]
    plan = suyas.get("decidida") or suyas.get("recomendada") or {}
    desde = min((plan[cual]["desde"] for cual in CORTES if cual in plan), default="")
    if "" < desde < f"{ejercicio}-01":
        return desde, plan["final"]["hasta"]
    final, diciembre = plan.get("final") or {}, f"{ejercicio}-12"
    return f"{ejercicio}-01", min(str(final.get("cierre") or final.get("hasta") or diciembre)[:7], diciembre)


def solo_en(visitas: Mapping[str, Any], papel: Mapping[str, Any]) -> str | None:
    """La única visita en que va, si no va en todas."""
    suyas = (visitas.get("decidida") or {}).get("papeles") or []
    este = (str(papel.get("rubro")), plano(papel.get("nombre")))
    return next((uno["visita"] for uno in suyas if (str(uno.get("rubro", este[0])), plano(uno["papel"])) == este), None)


def espera_la_final(del_ano: Mapping[str, Any], papel: Mapping[str, Any]) -> bool:
    """Va sólo en ella, y la abierta es la preliminar: no es que falte hacerlo."""
    if papel.get("estado") == "espera":
        return bool(_ESPERA_LA_FINAL.match(papel.get("nota") or ""))
    visitas = del_ano.get("visitas") or {}
    es_de_la_final = solo_en(visitas, papel) == "final"
    return visitas.get("abierta") == "preliminar" and papel.get("estado") == "pendiente" and es_de_la_final


def cuando_se_hizo(papel: dict[str, Any]) -> str:
    """
    Entero: corregirlo después no cambia de qué visita es (`con_la_que_lo_hizo`, en `papeles/hechura/corridas.py`). Una corrida se llama
    por cuándo entró a la fila, y ahí pudo esperar días: el que esperaba al abrirse la final ya se hizo hasta el cierre.
    """
    return solo_cifras(papel.get("hecho_en")) or max(
        solo_cifras(papel.get("corrida")), solo_cifras(papel.get("arranco"))
    )


def en_cual_se_hace(del_ano: DelAno) -> str | None:
    """La que está abierta al empezar un papel; None si es la única, y todavía puede haber otra antes."""
    visitas = del_ano["visitas"]
    return visitas.get("abierta") if visitas.get("abierta") != "final" or visitas.get("abrio") else None


def antes_de_la_final(visitas: Mapping[str, Any], papel: dict[str, Any]) -> bool:
    """
    Con los meses de la preliminar. Su hora no basta: la final la pudo abrir otra compu, con otro reloj, y aquí saberse después. De los
    que se hicieron con una versión de antes sólo se sabe eso.
    """
    if cual := papel.get("en_visita"):
        return bool(cual == "preliminar")
    return cuando_se_hizo(papel) < solo_cifras(visitas.get("abierta_desde"))


def falta_lo_de_la_final(del_ano: Mapping[str, Any], papel: dict[str, Any]) -> bool:
    """Se hizo en la preliminar, ya se abrió la final y también va en ella: se completa hasta el cierre."""
    visitas = del_ano.get("visitas") or {}
    hay_dos = "preliminar" in (visitas.get("decidida") or {}) and visitas.get("abierta") == "final"
    return (
        hay_dos
        and cuando_se_hizo(papel) != ""
        and antes_de_la_final(visitas, papel)
        and solo_en(visitas, papel) != "preliminar"
    )


def con_cuentas(del_ano: Mapping[str, Any]) -> list[dict[str, Any]]:
    """Los que cambian con el resto del año. Los de un área sin cuentas, como la planeación, no."""
    suyas = {plano(str(rubro.get("clave"))) for rubro in del_ano.get("rubros") or [] if cuentas.del_rubro(rubro)}
    return [papel for papel in del_ano["papeles"] if plano(str(papel["rubro"])) in suyas]


def de_la_preliminar(del_ano: Mapping[str, Any]) -> list[dict[str, Any]]:
    """Los que se terminaron en ella, y nadie siguió en la final."""
    if (del_ano.get("legajo") or {}).get("fechado"):
        # Con ellos se fechó el informe: rehacerlos ya lo pide una persona.
        return []
    return [
        papel
        for papel in del_ano["papeles"]
        if papel.get("estado") in ("listo", "revisado") and falta_lo_de_la_final(del_ano, papel)
    ]


def sin_completar(del_ano: Mapping[str, Any]) -> list[dict[str, Any]]:
    """De ésos, a los que les falta el resto del año."""
    return de_la_preliminar({**del_ano, "papeles": con_cuentas(del_ano)})


def por_completar(del_ano: Mapping[str, Any]) -> list[dict[str, str]]:
    """Los mismos, como se le dicen al asistente."""
    return [{"rubro": str(papel["rubro"]), "papel": papel["nombre"]} for papel in sin_completar(del_ano)]


def abrir_final(trabajo: Path, ejercicio: str, quien: str) -> Visitas:
    with avance.cambiar(trabajo, ejercicio) as del_ano:
        avance.exigir_abierto(del_ano)
        visitas = del_ano["visitas"]
        if "decidida" not in visitas:
            raise Falla("Primero hay que decidir las visitas, en el chat.")
        if visitas.get("abierta") == "final":
            abrio = visitas.get("abrio")
            raise Falla(f"La visita final ya está abierta{f': la abrió {abrio}' if abrio else ''}.")
        sellos.sellar(trabajo, "abrir", quien, {"ejercicio": ejercicio, "visita": "final"})
        visitas.update(abierta="final", abierta_desde=ahora(), abrio=quien)
        ya_no_la_esperan(del_ano)
    return visitas
