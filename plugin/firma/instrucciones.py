"""Los documentos que traían instrucciones para un asistente, o texto escondido, y que el encargado no ha revisado."""

from collections.abc import Callable
from typing import Any

from dudas.cliente.palabras import enumerar
from expediente.apartados import APARTADOS, lo_dejan_otros, lugar
from firma.caso import Caso, Dicho, en_su_compu
from firma.evidencia.citado import Citado

NORMA = "NIA 240, párrafos 13 y 14, y NIA 500, párrafo 11"


def _sin_revisar(n: int) -> str:
    cuantos, revisado = (
        ("un documento traía", "lo ha revisado") if n == 1 else (f"{n} documentos traían", "los ha revisado")
    )
    return f"{cuantos} instrucciones para un asistente o texto escondido y el encargado no {revisado}"


def _que_falta(n: int) -> str:
    obedecio = "obedeció" if n == 1 else "obedecieron"
    return f"No se {obedecio}: falta ver quién lo puso y si se puede confiar en lo demás que dice ({NORMA})"


def _quien_lo_cita(caso: Caso, apartados: list[dict[str, Any]]) -> Callable[[dict[str, Any]], str]:
    """Un papel lo pudo usar antes de que se apartara."""
    papeles = caso.avance["papeles"] if apartados else []
    citan = Citado(caso.trabajo, caso.ejercicio).de(papeles, completo=caso.abre) if papeles else {}

    def decir(documento: dict[str, Any]) -> str:
        donde = lugar(str(documento.get("archivo")))
        suyos = [
            f"“{papel['nombre']}”"
            for papel in papeles
            if any(donde in lugares for lugares in citan.get(str(papel.get("corrida")), {}).values())
        ]
        return f"y lo {'cita' if len(suyos) == 1 else 'citan'} {enumerar(suyos)}" if suyos else ""

    return decir


def _de_uno(documento: dict[str, Any], lo_cita: str) -> str:
    if lo_dejan_otros(documento):
        como = f"lo encontró quien lo abrió{lo_cita and f', {lo_cita}'}"
    else:
        como = f"Varemo lo apartó {lo_cita or 'y ningún papel lo usó'}"
    return f"“{documento['nombre']}” ({documento['pendiente']}; {como})"


def ver(caso: Caso) -> Dicho:
    """Primero los que nadie usa mientras tanto."""
    apartados = sorted(
        (
            uno
            for uno in APARTADOS.todas(caso.trabajo)
            if uno.get("estado") == "apartado" and str(uno.get("ejercicio")) == caso.ejercicio
        ),
        key=lo_dejan_otros,
    )
    lo_cita = _quien_lo_cita(caso, apartados)
    de_quien = {uno.get("pendiente") for uno in apartados}
    hallados = [
        (uno["id"], uno["orden_en_documento"])
        for uno in caso.pendientes
        if uno.get("estado") == "abierta"
        and isinstance(uno.get("orden_en_documento"), dict)
        and uno["id"] not in de_quien
    ]
    dichos = [
        *(_de_uno(uno, lo_cita(uno)) for uno in apartados),
        *(f"“{suyo.get('archivo')}” ({id}; lo encontró quien lo abrió)" for id, suyo in hallados),
    ]
    mas = [f"{_sin_revisar(len(dichos))}: {enumerar(dichos)}. {_que_falta(len(dichos))}"] if dichos else []
    for otra in caso.las_demas:
        if ids := [
            str(uno["id"]) for uno in otra.get("pendientes") or [] if uno.get("apartado") or uno.get("con_orden")
        ]:
            mas.append(f"{en_su_compu(otra)}, {_sin_revisar(len(ids))} ({enumerar(ids)}). {_que_falta(len(ids))}")
    return Dicho(mas=mas)
