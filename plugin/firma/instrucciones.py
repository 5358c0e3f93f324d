"""Los documentos que traían instrucciones para un asistente, o texto escondido, y que el encargado no ha revisado."""

from dudas.cliente.palabras import enumerar
from expediente.apartados import APARTADOS
from firma.caso import Caso, Dicho, en_su_compu

NORMA = "NIA 240, párrafos 13 y 14, y NIA 500, párrafo 11"


def _sin_revisar(n: int) -> str:
    cuantos, revisado = (
        ("un documento traía", "lo ha revisado") if n == 1 else (f"{n} documentos traían", "los ha revisado")
    )
    return f"{cuantos} instrucciones para un asistente o texto escondido y el encargado no {revisado}"


def _que_falta(n: int) -> str:
    obedecio = "obedeció" if n == 1 else "obedecieron"
    return f"No se {obedecio}: falta ver quién lo puso y si se puede confiar en lo demás que dice ({NORMA})"


def ver(caso: Caso) -> Dicho:
    """Primero los que se apartaron antes de que alguien los usara."""
    apartados = [
        uno
        for uno in APARTADOS.todas(caso.trabajo)
        if uno.get("estado") == "apartado" and str(uno.get("ejercicio")) == caso.ejercicio
    ]
    de_quien = {uno.get("pendiente") for uno in apartados}
    hallados = [
        (uno["id"], uno["orden_en_documento"])
        for uno in caso.pendientes
        if uno.get("estado") == "abierta"
        and isinstance(uno.get("orden_en_documento"), dict)
        and uno["id"] not in de_quien
    ]
    dichos = [
        *(f"“{uno['nombre']}” ({uno['pendiente']}; Varemo lo apartó y ningún papel lo usó)" for uno in apartados),
        *(f"“{suyo.get('archivo')}” ({id}; lo encontró quien lo abrió)" for id, suyo in hallados),
    ]
    mas = [f"{_sin_revisar(len(dichos))}: {enumerar(dichos)}. {_que_falta(len(dichos))}"] if dichos else []
    for otra in caso.las_demas:
        if ids := [
            str(uno["id"]) for uno in otra.get("pendientes") or [] if uno.get("apartado") or uno.get("con_orden")
        ]:
            mas.append(f"{en_su_compu(otra)}, {_sin_revisar(len(ids))} ({enumerar(ids)}). {_que_falta(len(ids))}")
    return Dicho(mas=mas)
