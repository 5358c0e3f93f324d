"""Hacer aquí lo que una persona decidió en otra compu, por el mismo camino que un clic."""

from collections.abc import Mapping
from pathlib import Path
from typing import Any

from dudas.contestar import contestar as contestar_pendiente
from equipo.en_comun.nombres import SE_QUEDA, del_papel
from equipo.llaves import id_de_papel
from expediente import Falla, alta, avance, legajo, leido, mejoras, pendientes, respuestas, sellos
from expediente.candado import Ocupado
from expediente.contestar import contestar as contestar_pregunta
from expediente.contestar import dijo_lo_mismo, ya_lo_dijo
from expediente.derechos import puede
from expediente.persona import en_nombre_de, la_persona
from expediente.preguntas import PREGUNTAS
from firma.la_revisa import la_revisa
from papeles.revision.aprobar import FIRMA_EL_SOCIO, DeLejos, aprobar, mensaje

CAMBIO = "Cambió en su compu desde que lo abriste."
NO_LE_TOCA = "Lo decide el encargado o el socio de la auditoría."
YA_NO_ESTA = "Ya no espera respuesta."


class NoSeAplica(Falla):
    """Lo que se vio ya es otra cosa. `dicho` trae lo que de todos modos le toca a su asistente, si hay algo."""

    def __init__(self, texto: str, dicho: Mapping[str, Any] | None = None) -> None:
        super().__init__(texto)
        self.por_decir = por_decir(dicho or {})


def por_decir(dicho: Mapping[str, Any]) -> dict[str, Any]:
    """A su asistente se lo dice la aplicación."""
    return {"por_decir": {c: dicho[c] for c in ("mensaje", "visible")}} if dicho.get("mensaje") else {}


def aplicar(
    trabajo: Path, decision: dict[str, Any], cuenta: dict[str, Any], publicado: dict[str, Any], otra_vez: bool = False
) -> dict[str, Any]:
    """
    Contesta en qué quedó. `cuenta` es la de quien decidió, ya comprobada; `publicado`, lo que esta compu tiene hoy; `otra_vez`, que
    ese papel se puede aprobar aunque aquí ya lo esté.
    Lo que falla porque algo no contesta se deja para la siguiente vuelta: sale como falla, y no se anota.
    """
    hecho = {c: decision[c] for c in ("clase", "id", "eleccion", "quien")}
    if (ya := _ya_quedo(trabajo, decision)) is not None:
        return {**hecho, "estado": "aplicada", **ya}
    try:
        if decision["ejercicio"] not in alta.abiertos(trabajo):
            raise NoSeAplica(_por_que_ya_no(trabajo, decision))
        suyo = _hallar(trabajo, decision, publicado)
        _exigir_derecho(decision, cuenta, suyo)
        if _cambio(decision, suyo):
            raise NoSeAplica(f"{suyo['aprobo']} ya lo había aprobado." if suyo.get("aprobo") else CAMBIO)
        with en_nombre_de(cuenta, decision["rid"], decision["fecha"]):
            dicho = _HACER[decision["clase"]](trabajo, decision, {**suyo, "otra_vez": otra_vez})
        return {**hecho, "estado": "aplicada", **dicho}
    except Falla as falla:
        if (ya := _ya_lo_firmo(decision, publicado, falla)) is not None:
            return {**hecho, "estado": "aplicada", **ya}
        if isinstance(falla, NoSeAplica) and _ya_estaba_asi(trabajo, decision):
            return {**hecho, "estado": "aplicada"}
        if isinstance(falla, Ocupado) or isinstance(falla.__cause__, OSError):
            raise
        clase = {"que": "cambio", **falla.por_decir} if isinstance(falla, NoSeAplica) else {}
        return {**hecho, "estado": "no_aplicada", "razon": str(falla), **clase}


def _por_que_ya_no(trabajo: Path, decision: dict[str, Any]) -> str:
    ano, cambio = decision["ejercicio"], decision.get("cambio")
    if ano not in avance.cerrados(trabajo):
        return "Era de otro ejercicio."
    if cambio and not legajo.llego(avance.leer(trabajo, ano)["legajo"], cambio):
        return f"A su compu no le llega el cambio del legajo de {ano}: revisa que ahí esté la carpeta del equipo de ese año."
    return f"El legajo de {ano} ya se cerró: un cambio va con su razón, quién y cuándo. Pídeselo al asistente."


def _ya_quedo(trabajo: Path, decision: dict[str, Any]) -> dict[str, Any] | None:
    """Se hizo, y algo cortó la vuelta antes de anotarlo."""
    rid, clase = decision["rid"], decision["clase"]
    if clase == "pregunta":
        suya = next((q for q in PREGUNTAS.todas(trabajo) if (q.get("respuesta") or {}).get("vez") == rid), None)
        return _pregunta(trabajo, decision, {}) if suya else None
    if clase == "pendiente":
        lo_cerro = any(
            (uno.get("respuesta") or {}).get("respuesta") == rid for uno in pendientes.PENDIENTES.todas(trabajo)
        )
        return {} if lo_cerro or any(una.get("vez") == rid for una in pendientes.contestado(trabajo)) else None
    if decision["eleccion"] != "aprobar":
        return None
    for papel in avance.leer(trabajo, decision["ejercicio"])["papeles"]:
        if id_de_papel(papel) == decision["id"] and (firma := firma_con(trabajo, papel, rid)):
            return _aprobado(papel, mensaje(papel, firma["quien"], firma["nota"]) if firma.get("nota") else {})
    return None


def firma_con(trabajo: Path, papel: Mapping[str, Any], vez: str) -> dict[str, Any] | None:
    """La firma que ya tiene el papel, si la puso esa decisión."""
    fechas = {uno["que"]["aprobacion"]["fecha"] for uno in sellos.de(trabajo, "aprobar") or () if uno.get("vez") == vez}
    firma = papel.get("aprobacion") or papel.get("primera_firma") or {}
    return firma if firma.get("fecha") in fechas else None


def _aprobado(papel: Mapping[str, Any], dicho: Mapping[str, Any]) -> dict[str, Any]:
    falta = {"falta_el_socio": True} if dicho.get("falta_el_socio") else {}
    return {"papel": papel["nombre"], **falta, **por_decir(dicho)}


def _la_que_vale(trabajo: Path, decision: dict[str, Any]) -> dict[str, Any] | None:
    """Lo último que se contestó de esa pregunta o de ese pendiente."""
    id = decision["id"]
    if decision["clase"] == "pregunta":
        return next((q.get("respuesta") for q in PREGUNTAS.todas(trabajo) if q["id"] == id), None)
    return next(
        (una for una in reversed(pendientes.contestado(trabajo)) if una["id"] == id and una.get("decide") is not False),
        None,
    )


def _ya_lo_firmo(decision: dict[str, Any], publicado: dict[str, Any], falla: Falla) -> dict[str, Any] | None:
    """Él mismo ya lo había aprobado, quizá desde su celular, o puesto la primera de dos firmas; y desde entonces sigue igual."""
    if decision["clase"] != "papel" or decision["eleccion"] != "aprobar" or decision.get("texto"):
        return None
    suyo = next((uno for uno in publicado["papeles"] if uno["id"] == decision["id"]), {})
    # De dos firmas, a quien puede poner la otra se le dice por qué no quedó.
    falta_el_socio = falla.por == FIRMA_EL_SOCIO
    if suyo.get("primera_firma" if falta_el_socio else "aprobo") != decision["quien"]:
        return None
    return _aprobado(suyo, {"falta_el_socio": falta_el_socio})


def _ya_estaba_asi(trabajo: Path, decision: dict[str, Any]) -> bool:
    """Alguien más contestó antes lo mismo, de lo mismo que leyó quien lo decidió: no hay nada que volver a decidir."""
    if decision["clase"] == "papel" or decision["eleccion"] == "platica":
        return False
    es_pregunta = decision["clase"] == "pregunta"
    registro, huella = (
        (PREGUNTAS, leido.de_la_pregunta) if es_pregunta else (pendientes.PENDIENTES, leido.del_pendiente)
    )
    suyo = next((uno for uno in registro.todas(trabajo) if uno["id"] == decision["id"]), None)
    ya = _la_que_vale(trabajo, decision)
    if (
        not suyo
        or not ya
        or not dijo_lo_mismo(ya, decision)
        or (decision.get("vio") or {}).get("huella") != huella(suyo)
    ):
        return False
    # Un “Así” de antes pudo ser a otra recomendación.
    return es_pregunta or str(suyo.get("recomendacion")) in ya["texto"]


def _lo_que_vale(trabajo: Path, decision: dict[str, Any]) -> str:
    """Qué quedó en lugar de lo que se decidió, y quién lo dijo."""
    if decision["clase"] == "papel":
        del_ano = avance.leer(trabajo, decision["ejercicio"])
        suyo = next((p for p in del_ano["papeles"] if id_de_papel(p) == decision["id"]), None)
        if suyo is None:
            return "Ese papel ya no está en el alcance."
        if aprobo := (suyo.get("aprobacion") or {}).get("quien"):
            return f"{aprobo} ya lo había aprobado."
        otro = (del_ano.get(SE_QUEDA) or {}).get(del_papel(suyo).partition("/")[2])
        return (
            f"El equipo se quedó con el de {otro['de']}." if otro and otro["compu"] != decision["para"] else YA_NO_ESTA
        )
    ya = _la_que_vale(trabajo, decision)
    return ya_lo_dijo(ya) if ya else YA_NO_ESTA


def _hallar(trabajo: Path, decision: dict[str, Any], publicado: dict[str, Any]) -> dict[str, Any]:
    listas = {"pendiente": ["pendientes"], "pregunta": ["preguntas"], "papel": ["papeles", "por_hacer"]}
    for lista in listas[decision["clase"]]:
        for uno in publicado[lista]:
            if uno["id"] == decision["id"]:
                return uno
    raise NoSeAplica(_lo_que_vale(trabajo, decision))


def _cambio(decision: dict[str, Any], suyo: dict[str, Any]) -> bool:
    vio = decision.get("vio") or {}
    # Escribirle al asistente no depende de lo que se tuvo a la vista; lo demás sí.
    return decision["eleccion"] != "platica" and vio.get("huella") != suyo.get("huella")


def _exigir_derecho(decision: dict[str, Any], cuenta: dict[str, Any], suyo: dict[str, Any]) -> None:
    if decision["eleccion"] == "platica":
        return
    a = (suyo.get("pasada") or {}).get("a") or {}
    # Desde cualquiera de sus compus.
    se_la_pasaron = a.get("compu") == decision["de"] or (bool(a.get("persona")) and a["persona"] == cuenta["nombre"])
    if decision["clase"] == "pregunta" and se_la_pasaron:
        return
    if not puede("aprobar" if decision["eleccion"] == "aprobar" else "contestar_a_otra_compu", cuenta):
        raise Falla(NO_LE_TOCA)


def _pendiente(trabajo: Path, decision: dict[str, Any], suyo: dict[str, Any]) -> dict[str, Any]:
    if decision["eleccion"] == "platica":
        pendientes.escribirle(trabajo, decision["id"], decision, la_revisa)
        if decision.get("contestaron"):
            # Quien contesta lo que se le escribe sólo lee.
            respuestas.de_otra_compu(trabajo, decision, cierra=puede("contestar_a_otra_compu", la_persona().cuenta))
        return {"platica": True}
    ya = suyo.get("contestada")
    if ya:
        raise NoSeAplica(ya_lo_dijo(ya))
    dicha = {
        "quien": decision["quien"],
        "eleccion": "asi",
        "recomendacion": suyo.get("recomendacion"),
        "vez": decision["rid"],
        "del_equipo": True,
    }
    contestar_pendiente(trabajo, decision["ejercicio"], decision["id"], dicha)
    return {}


def _pregunta(trabajo: Path, decision: dict[str, Any], suyo: dict[str, Any]) -> dict[str, Any]:
    if ya := suyo.get("contestada"):
        raise NoSeAplica(ya_lo_dijo(ya))
    dicho = contestar_pregunta(
        trabajo,
        decision["id"],
        decision["eleccion"],
        decision["quien"],
        decision.get("texto") or "",
        decision["rid"],
        le_toca=lambda decide: puede(decide, la_persona().cuenta),
        leyo=(decision.get("vio") or {}).get("huella"),
    )
    return por_decir(dicho)


def _papel(trabajo: Path, decision: dict[str, Any], suyo: dict[str, Any]) -> dict[str, Any]:
    rubro, nombre, ejercicio = str(suyo["rubro"]), str(suyo["nombre"]), decision["ejercicio"]
    if decision["eleccion"] != "aprobar":
        papeles = avance.leer(trabajo, ejercicio)["papeles"]
        if not any(id_de_papel(uno) == decision["id"] for uno in papeles):
            raise NoSeAplica(YA_NO_ESTA)
        pedido = {"rubro": rubro, "papel": nombre, "que": decision["eleccion"], "texto": decision.get("texto") or ""}
        if decision["eleccion"] == "mejorar":
            # Con su número se ve en todas las compus en qué quedó, y se puede deshacer.
            suya = {**pedido, "quien": decision["quien"], "ejercicio": ejercicio, "ya": True}
            pedido["mejora"] = mejoras.comentar(trabajo, suya)["id"]
        return {"papel": nombre, "por_decir": {"pedido": pedido}}
    suya = DeLejos(
        rubro=rubro,
        nombre=nombre,
        quien=decision["quien"],
        nota=decision.get("texto") or "",
        corrida=suyo.get("corrida"),
        vio=(decision.get("vio") or {}).get("entregado"),
        vistos=(decision.get("vio") or {}).get("pendientes"),
        # Quien aprueba ya dijo allá que lo revisó.
        confirmado=True,
        rapido=decision.get("rapido") is True,
        segundos=decision.get("segundos"),
        decidida=str(decision.get("hora") or ""),
        otra_vez=suyo["otra_vez"],
    )
    dicho = aprobar(trabajo, ejercicio, suya)
    if "error" in dicho:
        raise NoSeAplica(dicho["error"], dicho)
    return _aprobado(suyo, dicho)


_HACER = {"pendiente": _pendiente, "pregunta": _pregunta, "papel": _papel}
