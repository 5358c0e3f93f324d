"""En qué son distintas dos decisiones de lo mismo, para decírselo a quien perdió la suya. Quién y cuándo lo dijo no es decidir."""

from typing import Any

from equipo.en_comun import lugares
from expediente.dias import dia, larga, meses

_DESDE_DONDE = ("vez", "a_distancia")
_DE_QUIEN = {
    "visitas": ("quien", "fecha", "abrio", "abierta_desde", "cortes", "tenian"),
    "fecha": ("quien", "anotada"),
    "materialidad": ("quien", "fecha", "desde"),
    # Los pendientes que llevaba un correo son de la compu que lo hizo: en otra no dicen nada.
    "pedido": ("quien", "fecha", "pendientes"),
    "legajo": ("cerrado", "cerro", "huella"),
    "calidad": ("fecha", "nombre", "persona_id", "vio", "sabia", "de", "puntos", "papeles", "aprobo"),
    "auditable": ("fecha", "nombre", "persona_id", "recomendaba", "contra"),
    "marcha": ("fecha", "nombre", "persona_id", "vio", "leyo"),
    "incorrecciones": ("fecha", "nombre", "persona_id", "vio"),
    "firma": ("nombre", "puso", "desde", "razon", "firmaron"),
    "riesgo": ("quien", "fecha", "con", "id", "polizas", "puntaje_max"),
    "se_queda": ("quien", "fecha", "de"),
    "filtro": ("quien", "fecha"),
    "saldos": ("quien", "cuando", "fuente"),
    "contexto": ("quien", "fecha", "fuente"),
}
# Lo que también lleva dentro quién y cuándo.
_ADENTRO = ("fechado", "dijeron", "llego")
_CAMPOS = {
    "afirmacion": "afirmación",
    "area": "área",
    "cierre": "cierre",
    "con": "con",
    "corte": "corte",
    "dijeron": "el cliente dijo",
    "llego": "llegó",
    "papeles": "papeles",
    "procedimientos": "pasos",
    "razon": "razón",
    "respuesta": "respuesta",
    "riesgo": "riesgo",
    "sin_marcar": "sin marcar",
    "visita": "visita",
}


def _decidido(clase: str, valor: dict[str, Any]) -> dict[str, Any]:
    suyo = {campo: dicho for campo, dicho in valor.items() if campo not in (*_DESDE_DONDE, *_DE_QUIEN.get(clase, ()))}
    for campo in _ADENTRO:
        if isinstance(suyo.get(campo), dict):
            sin = ("quien", "anotado", "corregido") if campo == "fechado" else ("quien", "fecha")
            suyo[campo] = {c: dicho for c, dicho in suyo[campo].items() if c not in sin}
    return suyo


def _dicho(valor: Any) -> str:
    if isinstance(valor, dict):
        return ", ".join(filter(None, map(_dicho, valor.values())))
    if isinstance(valor, list):
        return "; ".join(filter(None, map(_dicho, valor)))
    if isinstance(valor, bool):
        return "sí" if valor else "no"
    suyo = dia(valor) if isinstance(valor, str) and len(valor) == 10 else None
    return larga(suyo) if suyo else "" if valor is None else str(valor)


def _con_lo_distinto(dicho: str, uno: dict[str, Any], otro: dict[str, Any]) -> str:
    distintos = [campo for campo in sorted({*uno, *otro}) if uno.get(campo) != otro.get(campo)]
    cubre = meses(str(uno.get("desde") or ""), str(uno.get("hasta") or "")) if {"desde", "hasta"} & {*distintos} else ""
    demas = (
        f"{_CAMPOS.get(campo, campo.replace('_', ' '))}: {_dicho(uno.get(campo)) or 'nada'}"
        for campo in distintos
        if campo not in ("desde", "hasta")
    )
    return "; ".join(filter(None, [dicho, cubre, *demas]))


def en_palabras(lugar: str, mia: Any, otra: Any) -> tuple[str, str] | None:
    """Cómo se dice cada una; None si las dos decidieron lo mismo."""
    clase = lugares.clase(lugar)
    uno, otro = _decidido(clase, mia), _decidido(clase, otra)
    if uno == otro:
        return None
    aqui, quedo = lugares.en_palabras(lugar, mia), lugares.en_palabras(lugar, otra)
    if aqui == quedo:
        aqui, quedo = _con_lo_distinto(aqui, uno, otro), _con_lo_distinto(quedo, otro, uno)
    return aqui, quedo
