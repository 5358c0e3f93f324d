"""Lo que una auditoría trae ya decidido cuando una persona la abre en esta compu: se sella una vez, y el sello lo dice."""

import json
from collections.abc import Callable, Iterable, Iterator, Mapping
from contextlib import suppress
from pathlib import Path
from typing import Any

from equipo.decisiones.decision import huella
from equipo.decisiones.registro import DEL_EQUIPO
from equipo.en_comun.nombres import SE_QUEDA
from expediente import (
    Falla,
    alta,
    aprobaciones,
    avance,
    calidad,
    legajo,
    llegada,
    materialidad,
    pendientes,
    sellos,
    solicitudes,
)
from expediente.apartados import APARTADOS, DECIDIDOS
from expediente.archivos import renglones
from expediente.auditable import AUDITABLE
from expediente.comprobados import DE_ANTES
from expediente.comprobados import Decide
from expediente.correcciones import CORRECCIONES, decididas, la_decision, lo_dicho, lo_que_dijo, por_sellar
from expediente.firma import CLASE, socio_de
from expediente.incorrecciones import INCORRECCIONES
from expediente.marcha import MARCHA
from expediente.preguntas import PREGUNTAS, la_contesto
from expediente.respuestas import RESPUESTAS
from expediente.riesgos import RIESGOS, lo_decidido
from fuentes.ligas import indice
from papeles.hechura import entregas
from papeles.revision import apoyo, aprobados
from papeles.revision.versiones import guardar


def _lo_que_se_aprobo(trabajo: Path, corrida: Any, firma: dict[str, Any]) -> dict[str, dict[str, str] | None]:
    """Sin nada si no está todo, o no se deja leer: de él sólo se sabe lo que diga su firma, y eso basta para recibirlo."""
    if firma.get("huella") and entregas.falta_algo(trabajo, corrida):
        return {"entregado": None}
    with suppress(Falla, OSError):
        entregado, suyo = aprobados.lo_firmado(trabajo, corrida, firma), apoyo.como_esta(trabajo, str(corrida))
        guardar(trabajo, str(corrida), entregado | suyo)
        return {"entregado": entregado, **({"apoyo": suyo} if suyo else {})}
    return {"entregado": None}


def _lo_aprobado(trabajo: Path, ejercicio: str, papel: dict[str, Any], primera: bool) -> dict[str, Any]:
    firma = papel.get("primera_firma" if primera else "aprobacion") or {}
    aprobacion = {"rubro": papel.get("rubro"), "papel": papel.get("nombre"), "corrida": papel.get("corrida"), **firma}
    entregado = _lo_que_se_aprobo(trabajo, papel.get("corrida"), firma)
    que = {"ejercicio": ejercicio, "aprobacion": aprobacion, "nota": papel.get("nota"), **entregado}
    quien = str(aprobacion.get("quien") or "")
    return {"decide": "aprobar", "quien": quien, "que": {**que, **({"primera": True} if primera else {})}}


def _es_su_primera(una: dict[str, Any], aprobacion: dict[str, Any]) -> bool:
    """La puso otra persona antes, en esa misma versión."""
    misma = aprobacion.get("huella") and all(
        una.get(c) == aprobacion.get(c) for c in ("rubro", "papel", "corrida", "huella")
    )
    return (
        bool(misma)
        and una.get("quien") != aprobacion.get("quien")
        and str(una.get("fecha")) < str(aprobacion.get("fecha"))
    )


def _los_papeles(trabajo: Path) -> Iterator[dict[str, Any]]:
    firmas = [*renglones(aprobaciones.ruta(trabajo))]
    for ejercicio, del_ano in avance.AVANCE.como_esta(trabajo)["ejercicios"].items():
        for papel in del_ano.get("papeles", []):
            primera = papel.get("estado") == "listo" and bool(papel.get("primera_firma"))
            # Ya aprobado, quién lo revisó sólo lo dice su renglón.
            aprobacion = (papel.get("aprobacion") or {}) if papel.get("estado") == "revisado" else {}
            for una in firmas:
                if _es_su_primera(una, aprobacion):
                    yield _lo_aprobado(trabajo, ejercicio, {**papel, "primera_firma": una, "nota": None}, True)
            if primera or papel.get("estado") == "revisado":
                yield _lo_aprobado(trabajo, ejercicio, papel, primera)


def _los_que_salieron(trabajo: Path) -> Iterator[dict[str, Any]]:
    for ejercicio, del_ano in avance.AVANCE.como_esta(trabajo)["ejercicios"].items():
        for fuera in (del_ano.get("fuera") or {}).values():
            yield {
                "decide": "sacar",
                "quien": str(fuera.get("quien") or ""),
                "que": {"ejercicio": ejercicio, "fuera": fuera},
            }


def _las_visitas(trabajo: Path) -> Iterator[dict[str, Any]]:
    for ejercicio, del_ano in avance.AVANCE.como_esta(trabajo)["ejercicios"].items():
        visitas = del_ano.get("visitas") or {}
        # Con una sola visita está abierta sin que nadie la abra.
        la_abrieron = visitas.get("abrio") or "preliminar" in (visitas.get("decidida") or {})
        if visitas.get("abierta") == "final" and la_abrieron:
            quien = str(visitas.get("abrio") or "")
            yield {"decide": "abrir", "quien": quien, "que": {"ejercicio": ejercicio, "visita": "final"}}


def _los_socios(trabajo: Path) -> Iterator[dict[str, Any]]:
    for ejercicio, del_ano in alta.ALTA.como_esta(trabajo).get("ejercicios", {}).items():
        firma = del_ano.get("socio_firma") or {}
        if firma.get("persona_id"):
            quien = str(firma.get("puso") or "")
            yield {"decide": CLASE, "quien": quien, "que": {"ejercicio": ejercicio, "socio": socio_de(firma)}}


def _las_respuestas(trabajo: Path) -> Iterator[dict[str, Any]]:
    for una in RESPUESTAS.como_esta(trabajo)["respuestas"]:
        if una.get("estado") == "confirmada":
            quien = str((una.get("confirmada") or {}).get("quien") or "")
            yield {"decide": "confirmar", "quien": quien, "que": una}


def _los_apartados(trabajo: Path) -> Iterator[dict[str, Any]]:
    for uno in APARTADOS.como_esta(trabajo)["documentos"]:
        if uno.get("estado") in DECIDIDOS:
            decidido = uno.get("decidido") or {}
            que = {"apartado": uno.get("id"), "sha256": uno.get("sha256"), "se_usa": DECIDIDOS[uno["estado"]]}
            quien = str(decidido.get("quien") or "")
            yield {"decide": "usar", "quien": quien, "que": {**que, "razon": decidido.get("razon", "")}}


def _lo_corregido(trabajo: Path) -> Iterator[dict[str, Any]]:
    for una in CORRECCIONES.como_esta(trabajo)["correcciones"]:
        if campo := lo_que_dijo(una):
            que = por_sellar(una, {"estado": una["estado"], **lo_dicho(una)})
            yield {"decide": "corregir", "quien": str(una[campo].get("quien") or ""), "que": que}


def _lo_que_espera_prueba(trabajo: Path) -> Iterator[dict[str, Any]]:
    for una in CORRECCIONES.como_esta(trabajo)["correcciones"]:
        if una.get("pedido"):
            que = por_sellar(una, {"estado": una["estado"], "pedido": una["pedido"], **lo_dicho(una)})
            yield {"decide": "probar", "quien": "", "que": que}


def _lo_autorizado(trabajo: Path) -> Iterable[dict[str, Any]]:
    return map(la_decision, decididas(CORRECCIONES.como_esta(trabajo), trabajo))


def _lo_mandado(trabajo: Path) -> Iterator[dict[str, Any]]:
    for una in DEL_EQUIPO.como_esta(trabajo)["mandadas"].values():
        yield {
            "decide": "mandar",
            "quien": str(una.get("quien") or ""),
            "que": {"huella": huella(una), "id": una.get("rid")},
        }


def _lo_pasado(trabajo: Path) -> Iterator[dict[str, Any]]:
    for id, una in DEL_EQUIPO.como_esta(trabajo)["pasadas"].items():
        yield {"decide": "pasar", "quien": str(una.get("por") or ""), "que": {"id": id, "a": una["a"]["compu"]}}


def _lo_contestado(trabajo: Path) -> Iterator[dict[str, Any]]:
    for una in pendientes.escritas(trabajo):
        yield {"decide": "contestar", "quien": str(una.get("quien") or ""), "que": una}


def _lo_respondido(trabajo: Path) -> Iterator[dict[str, Any]]:
    for una in PREGUNTAS.como_esta(trabajo)["preguntas"]:
        if la_contesto(una):
            que = {"id": una.get("id"), "respuesta": una["respuesta"]}
            yield {"decide": "responder", "quien": str(una["respuesta"].get("quien") or ""), "que": que}


def _las_ligas(trabajo: Path) -> Iterator[dict[str, Any]]:
    for ejercicio, del_ano in solicitudes.SOLICITUDES.como_esta(trabajo)["ejercicios"].items():
        if liga := del_ano.get("liga"):
            yield {
                "decide": "poner_liga",
                "quien": str(liga.get("quien") or ""),
                "que": {"ejercicio": ejercicio, "liga": liga},
            }


def _los_riesgos(trabajo: Path) -> Iterator[dict[str, Any]]:
    for id, una in lo_decidido(RIESGOS.como_esta(trabajo)):
        yield {"decide": "riesgo", "quien": str(una.get("quien") or ""), "que": {"id": id, "dicho": una}}


def _los_legajos(trabajo: Path, decide: Decide) -> Iterator[dict[str, Any]]:
    for ejercicio, del_ano in avance.AVANCE.como_esta(trabajo)["ejercicios"].items():
        dicho = del_ano.get("legajo") or {}
        if suyo := {campo: dicho[campo] for campo in legajo.DECIDE[decide] if dicho.get(campo)}:
            quien = suyo["fechado"].get("quien") if decide == "fechar" else suyo.get("cerro")
            yield {"decide": decide, "quien": str(quien or ""), "que": {"ejercicio": ejercicio, "legajo": suyo}}


def _los_cambios(trabajo: Path) -> Iterator[dict[str, Any]]:
    for ejercicio, del_ano in avance.AVANCE.como_esta(trabajo)["ejercicios"].items():
        for uno in legajo.cambios(del_ano.get("legajo") or {}):
            yield {
                "decide": legajo.CAMBIO,
                "quien": str(uno.get("quien") or ""),
                "que": legajo.por_sellar(ejercicio, uno),
            }


def _los_escogidos(trabajo: Path) -> Iterator[dict[str, Any]]:
    for ejercicio, del_ano in avance.AVANCE.como_esta(trabajo)["ejercicios"].items():
        for escogido in (del_ano.get(SE_QUEDA) or {}).values():
            que = {"ejercicio": ejercicio, "escogido": escogido}
            yield {"decide": SE_QUEDA, "quien": str(escogido.get("quien") or ""), "que": que}


# Lo que una persona decidió y todavía no llevaba su sello, de cada clase.
_TRAE: dict[Decide, Callable[[Path], Iterable[dict[str, Any]]]] = {
    "aprobar": _los_papeles,
    "autorizar": _lo_autorizado,
    "sacar": _los_que_salieron,
    "abrir": _las_visitas,
    "poner_socio": _los_socios,
    "confirmar": _las_respuestas,
    "usar": _los_apartados,
    "corregir": _lo_corregido,
    "probar": _lo_que_espera_prueba,
    "mandar": _lo_mandado,
    "pasar": _lo_pasado,
    "contestar": _lo_contestado,
    "responder": _lo_respondido,
    "poner_liga": _las_ligas,
    "riesgo": _los_riesgos,
    "fechar": lambda trabajo: _los_legajos(trabajo, "fechar"),
    "cerrar": lambda trabajo: _los_legajos(trabajo, "cerrar"),
    legajo.CAMBIO: _los_cambios,
    **{registro.clase: registro.trae for registro in (MARCHA, AUDITABLE, INCORRECCIONES)},
    calidad.CLASE: calidad.trae,
    materialidad.CLASE: materialidad.trae,
    SE_QUEDA: _los_escogidos,
}
# De éstas, lo que una auditoría ya recibida diga sin sello no lo decidió nadie.
_SIEMPRE_SE_SELLO: set[Decide] = {*DE_ANTES, "sacar"}


def sellar_lo_que_trae(trabajo: Path, ya_recibida: bool = False) -> int:
    """
    Cada clase, una sola vez: después, lo que no lleve sello nadie lo decidió. `ya_recibida`: la aplicación recuerda que se
    recibió, aunque aquí no quede ningún sello.
    """
    ya = sellos.recibidas(trabajo)
    faltan: list[Decide] = [clase for clase in _TRAE if clase not in ya]
    if not faltan:
        return 0
    se_sellan: list[Decide] = [clase for clase in faltan if not (ya_recibida and clase in _SIEMPRE_SE_SELLO)]
    if "aprobar" in se_sellan:
        llegada.exigir(trabajo)
    # Lo que ya se selló al decidirse no se vuelve a sellar con otras palabras.
    selladas = {_cual(sello) for sello in sellos.buenos(trabajo) or []}
    trae = [una for clase in se_sellan for una in _TRAE[clase](trabajo) if _cual(una) not in selladas]
    # Una sesión sólo puede dejar de escribir en lo que ya está.
    aprobaciones.ruta(trabajo).touch()
    (trabajo / "entregas").mkdir(exist_ok=True)
    if not ya and not ya_recibida:
        indice.recibir(trabajo)
    # Al final: si algo lo corta antes, se recibe otra vez.
    sellos.recibir(trabajo, trae, faltan)
    for ejercicio in avance.AVANCE.como_esta(trabajo)["ejercicios"]:
        with avance.cambiar(trabajo, ejercicio):
            pass  # Al abrirlo queda el renglón de cada una.
    return len(trae)


def _cual(sello: Mapping[str, Any]) -> str:
    return json.dumps([sello["decide"], _de_que(sello)], sort_keys=True)


def _de_que(sello: Mapping[str, Any]) -> Any:
    """De cuál cosa es."""
    que = sello["que"]
    if sello["decide"] == "contestar":
        return que.get("id"), que.get("fecha")
    if sello["decide"] == materialidad.CLASE:
        # Antes sólo se sellaba la decidida a distancia, y otra compu la pudo cambiar después.
        return que[materialidad.CLASE]
    if sello["decide"] == SE_QUEDA:
        return que["escogido"]
    if sello["decide"] == "sacar":
        return que["fuera"]
    if sello["decide"] == "aprobar":
        return aprobaciones.llave(que["ejercicio"], que["aprobacion"], que["aprobacion"])
    return que.get("id") or que.get("apartado") or que.get("ejercicio")
