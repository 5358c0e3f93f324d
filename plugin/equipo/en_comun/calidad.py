"""Si otro socio revisa la calidad del encargo, cómo acabó, lo que decidió quien firma (la planeación, el equipo y su tiempo,
que no hace falta rotar), los puntos que se revisaron y las minutas de las juntas: se dice en una compu, y vale en todas."""

from pathlib import Path
from typing import Any

from expediente import avance, calidad, sellos
from expediente.dias import dia

DONDE = {
    "calidad/decision": "Si lleva revisión de calidad",
    "calidad/terminada": "La revisión de calidad",
    "calidad/planeacion": "La planeación",
    "calidad/equipo": "El equipo y su tiempo",
    "calidad/familiaridad": "Si hace falta rotar a quien firma",
    "calidad/junta riesgos": "La junta después de valorar los riesgos",
    "calidad/junta pruebas": "La junta después de las pruebas",
}
PUNTO = f"calidad/{calidad.PUNTO}"
CAMPOS = {
    "decision": ("lleva", "razon", "nombre", "fecha"),
    "terminada": ("conclusion", "de", "nombre", "fecha"),
    "planeacion": ("razon", "vio", "nombre", "fecha"),
    "equipo": ("razon", "vio", "nombre", "fecha"),
    "familiaridad": ("razon", "nombre", "fecha"),
    "junta riesgos": ("asistieron", "minuta", "nombre", "fecha"),
    "junta pruebas": ("asistieron", "minuta", "nombre", "fecha"),
}


def _cual(lugar: str) -> str:
    return lugar.partition("/")[2]


def _valores(suyo: calidad.DelAno) -> dict[str, Any]:
    puntos = {f"calidad/{cual}": dicho for cual, dicho in suyo.items() if cual.startswith(calidad.PUNTO)}
    return {**{lugar: dicho for lugar in DONDE if (dicho := suyo.get(_cual(lugar)))}, **puntos}


def leer(trabajo: Path, ejercicio: str) -> dict[str, tuple[Any, str]]:
    suyos = _valores(calidad.del_ano(trabajo, ejercicio))
    return {lugar: (uno, str(uno.get("fecha") or "")) for lugar, uno in suyos.items()}


def sano(lugar: str, valor: dict[str, Any]) -> bool:
    if lugar.startswith(PUNTO):
        suyos = [valor.get(campo) for campo in ("punto", "fecha", "nota", "vio", "nombre", "persona_id")]
        return (
            all(isinstance(uno, str) for uno in suyos)
            and lugar == f"{PUNTO}{suyos[0]}/{suyos[1]}"
            and bool(dia(suyos[1]))
        )
    campos = CAMPOS.get(_cual(lugar), ())
    if not campos or not all(isinstance(valor.get(campo), str) for campo in campos) or not dia(valor["fecha"]):
        return False
    if lugar == "calidad/terminada":
        return isinstance(valor.get("sin_marcar"), list)
    if lugar == "calidad/equipo":
        return type(valor.get("desde")) is int
    if lugar not in ("calidad/decision", "calidad/terminada"):
        return True
    revisor = valor.get("revisor")
    con_revisor = isinstance(revisor, dict) and all(isinstance(revisor.get(c), str) for c in ("persona_id", "nombre"))
    return isinstance(valor.get("sabia"), dict) and (con_revisor if valor["lleva"] == "si" else valor["lleva"] == "no")


def poner(trabajo: Path, ejercicio: str, cambios: dict[str, tuple[Any, Any]]) -> set[str]:
    with calidad.CALIDAD.cambiar(trabajo) as dato:
        aqui = _valores(calidad.del_ano(trabajo, ejercicio))
        puestos = {lugar for lugar, (antes, _) in cambios.items() if aqui.get(lugar) == antes}
        for lugar in puestos:
            valor, cual = cambios[lugar][1], _cual(lugar)
            # Allá lo decidió una persona; aquí cuenta con su sello.
            sellos.de_otra_compu(
                trabajo, calidad.CLASE, valor["nombre"], calidad.lo_que_se_sella(ejercicio, cual, valor)
            )
            dato["ejercicios"].setdefault(ejercicio, {})[cual] = valor
    return puestos


def se_fecho_sin_ella(trabajo: Path, ejercicio: str, puestos: set[str]) -> tuple[str, dict[str, str]] | None:
    """Si con lo que acaba de llegar se sabe que el informe se fechó sin la revisión que ya se había decidido: por qué lugar, y quiénes."""
    por = next((lugar for lugar in ("calidad/decision", "legajo/fechar") if lugar in puestos), None)
    suyo = calidad.del_ano(trabajo, ejercicio) if por else {}
    fechado = avance.leer(trabajo, ejercicio)["legajo"].get("fechado") if por else None
    if por is None or not fechado or not calidad.sigue_abierta(trabajo, ejercicio, suyo, fechado):
        return None
    decision = suyo["decision"]
    return por, {"donde": decision["revisor"]["nombre"], "aqui": decision["nombre"], "quedo": str(fechado["fecha"])}


def donde(lugar: str, _valor: dict[str, Any]) -> str:
    return DONDE.get(lugar, "Un punto de la revisión de calidad")


def en_palabras(valor: dict[str, Any]) -> str:
    if "conclusion" in valor:
        return f"la terminó {valor['nombre']}"
    if "punto" in valor:
        return f"lo revisó {valor['nombre']}"
    if "minuta" in valor:
        # Entera: si dos la anotaron a la vez, de la que no quedó se puede copiar lo que le falte a la otra.
        return f"{' '.join(valor['minuta'].split())} (la anotó {valor['nombre']})"
    if "lleva" not in valor:
        que = "no hace falta, decidió" if "anos" in valor else "lo confirmó" if "desde" in valor else "la aprobó"
        return f"{que} {valor['nombre']}"
    return f"la revisa {valor['revisor']['nombre']}" if valor["lleva"] == "si" else "no lleva"
