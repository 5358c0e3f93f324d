"""Lo que se buscó en contra de cada conclusión importante, con lo que se halló (NIA 200)."""

from pathlib import Path, PurePosixPath
from typing import Any

from auditorias.copias.abierto import el_abierto
from expediente import Falla, pendientes
from expediente.campos import textos, uno_de
from expediente.excelencia import ABOGADO, cual, sigue
from expediente.numeros import nuevos
from expediente.tiempos import ahora
from firma.cierre import en_la_final
from firma.excelencia.encargo import el_que_se_vio, encargar
from firma.excelencia.papeles import Papel, Revisados, llave

# Lo que gasta una búsqueda, contra un papel a fondo.
VECES = 1
NO_CAMBIA = "no_cambia"
# Cómo se le dice al encargado lo que pesa.
TITULO = {
    "cambia": "Algo contradice la conclusión de “{papel}”",
    "debilita": "La conclusión de “{papel}” necesita más evidencia",
}
RECOMIENDA = {
    "cambia": "Abrir la fuente y, si es así, corregir el papel con su conclusión.",
    "debilita": "Pedir el documento que lo explique y citarlo en el papel.",
}
# Del que más pesa al que menos.
PESOS = (*TITULO, NO_CAMBIA)
QUE = "Busca evidencia en contra de la conclusión de este papel, en las copias de las carpetas."


def _abierto(hallazgo: dict[str, Any]) -> bool:
    return hallazgo.get("peso") != NO_CAMBIA and not (hallazgo.get("seguimiento") or {}).get("atendido")


def ver(todos: Revisados) -> dict[str, Any] | None:
    caso, importantes = todos.caso, [papel for papel in todos.terminados if llave(papel) in todos.importante]
    papeles = {cual(papel): papel for papel in caso.papeles_de_todas}
    hallazgos, sin_hallazgos, vistos = [], [], set()
    for una in todos.dicho("abogado"):
        papel = papeles.get(cual(una), {})
        vigente = sigue(una, papel)
        este = {campo: una[campo] for campo in ("rubro", "papel", "de_otra") if campo in una}
        # Lo que halló y nadie ha atendido se ve aunque el papel ya sea otro.
        suyos = [uno for uno in una.get("hallazgos", []) if vigente or _abierto(uno)]
        hallazgos += [{**este, **uno, **_en_palabras(uno.get("fuente") or {})} for uno in suyos]
        if vigente:
            vistos.add(cual(una))
            if not suyos:
                sin_hallazgos.append({**este, "revisado": una.get("revisado")})
    faltan = [
        {
            "rubro": llave(papel)[0],
            "papel": llave(papel)[1],
            "por_que": todos.importante[llave(papel)],
            **todos.de_otra(papel),
        }
        for papel in (importantes if todos.se_revisan else ())
        if cual(papel) not in vistos
    ]
    if not (hallazgos or sin_hallazgos or faltan):
        return None
    return {
        "hallazgos": sorted(hallazgos, key=lambda uno: (not _abierto(uno), uno.get("peso") != "cambia")),
        "sin_hallazgos": sin_hallazgos,
        "faltan": faltan,
        "final": en_la_final(caso),
        "abiertos": sum(map(_abierto, hallazgos)),
        "importantes": len(importantes),
        "veces": VECES,
    }


def _en_palabras(fuente: dict[str, str]) -> dict[str, str]:
    return {"fuente": PurePosixPath(fuente.get("ruta", "")).name, "lugar": fuente.get("lugar", "")}


def encargo(trabajo: Path, ejercicio: str, rubro: str, papel: str) -> dict[str, str]:
    return encargar(trabajo, ejercicio, rubro, papel, QUE)


def _es_el_mismo(antes: dict[str, Any], ahora: dict[str, Any]) -> bool:
    """Del mismo lugar, aunque se diga con otras palabras. Si ahora pesa más, es otra cosa."""
    return antes["fuente"] == ahora["fuente"] and PESOS.index(ahora["peso"]) >= PESOS.index(antes["peso"])


def _hallado(trabajo: Path, ejercicio: str, dado: Any) -> dict[str, Any]:
    dicho: dict[str, Any] = textos(dado, ("conclusion", "evidencia"), ("como",))
    dicho["peso"] = uno_de(dado, "peso", PESOS)
    if dicho["peso"] == NO_CAMBIA and "como" not in dicho:
        raise Falla("De lo que no cambia la conclusión, di en “como” qué lo explica.")
    return {**dicho, "fuente": el_abierto(trabajo, ejercicio, dado.get("fuente"))}


def _al_encargado(trabajo: Path, ejercicio: str, papel: Papel, uno: dict[str, Any]) -> str:
    fuente = _en_palabras(uno["fuente"])
    donde = f"{fuente['fuente']}, {fuente['lugar']}" if fuente["lugar"] else fuente["fuente"]
    return pendientes.nuevo(
        trabajo,
        ejercicio,
        {
            "titulo": TITULO[uno["peso"]].format(papel=papel["nombre"]),
            "observado": f"{uno['evidencia']} ({donde})",
            "comprobado": f"El papel concluye: {uno['conclusion']}",
            "pregunta": "¿Cambia la conclusión, o hay un documento que lo explique?",
            "recomendacion": RECOMIENDA[uno["peso"]],
            "papel": papel["nombre"],
            "rubro": str(papel["rubro"]),
            "fundamento": {
                "cita": "NIA 200, párrafo 15",
                "por_que": "La auditoría se hace con escepticismo profesional: lo que contradice una conclusión se resuelve antes de firmar.",
            },
        },
    )


def anotar(trabajo: Path, ejercicio: str, dado: Any) -> dict[str, Any]:
    """Lo que halló, o lo que revisó sin hallar nada. Lo que pesa le llega al encargado; el papel no cambia."""
    dicho = textos(dado, ("rubro", "papel", "version", "revisado"))
    dados = dado.get("hallazgos") or []
    if not isinstance(dados, list):
        raise Falla("Lo que halló va en “hallazgos”, en una lista.")
    papel = el_que_se_vio(trabajo, ejercicio, dicho)
    hallados = [_hallado(trabajo, ejercicio, uno) for uno in dados]
    with ABOGADO.del_papel(trabajo, ejercicio, papel) as suya:
        # Lo que ya le llegó al encargado no se le repite ni se pierde. De un mismo lugar pueden salir dos.
        antes = [{"corrida": suya.get("corrida"), **uno} for uno in suya.get("hallazgos", []) if uno.get("pendiente")]
        abiertos = {uno["id"] for uno in pendientes.del_papel(trabajo, ejercicio, str(papel["rubro"]), papel["nombre"])}
        for uno in hallados:
            # Lo que resolvió de otra versión del papel no resuelve lo que contradice a ésta.
            valen = (otro for otro in antes if otro["pendiente"] in abiertos or otro["corrida"] == papel["corrida"])
            ya = next((otro for otro in valen if _es_el_mismo(otro, uno)), None)
            uno["id"] = ya["id"] if ya else nuevos(trabajo, "E", ())[0]
            if ya:
                antes.remove(ya)
                uno["pendiente"] = ya["pendiente"]
            elif uno["peso"] != NO_CAMBIA:
                uno["pendiente"] = _al_encargado(trabajo, ejercicio, papel, uno)
        suya.update(corrida=papel["corrida"], fecha=ahora(), revisado=dicho["revisado"], hallazgos=[*antes, *hallados])
    return {"ok": True, "pendientes": [uno["pendiente"] for uno in hallados if "pendiente" in uno]}
