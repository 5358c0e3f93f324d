"""Lo que la persona tuvo a la vista al decidir. Viaja con su decisión: si allá ya es otra cosa, no se aplica."""

from typing import Any

from distancia.decisiones.copia import Copia
from distancia.decisiones.decision import DE_LA_FIRMA, DE_UN_PAPEL, DE_UNA_CORRECCION
from expediente import Falla

OTRA_RECOMENDACION = "El asistente cambió lo que recomienda: léelo otra vez antes de contestar."
NO_SE_SABE = "No se sabe qué tenías a la vista: ábrelo otra vez y contesta."


class OtraVersion(Falla):
    """Lo que se decide ya cambió desde que se abrió."""


def mismo_texto(uno: object, otro: object) -> bool:
    return " ".join(str(uno or "").split()) == " ".join(str(otro or "").split())


def sin_fecha(dicho: Any) -> Any:
    """Cuándo se recomendó no cambia lo recomendado."""
    return {campo: valor for campo, valor in dicho.items() if campo != "fecha"} if isinstance(dicho, dict) else None


def de_la_copia(copia: Copia, tipo: str, objeto: dict[str, str], vio: dict[str, Any]) -> dict[str, Any]:
    """`vio` es lo que dijo la pantalla. Falla si la copia, hoy, ya dice otra cosa."""
    if tipo in DE_UN_PAPEL:
        return _papel(copia, tipo, objeto, vio)
    if tipo == "asi_pendiente":
        if not str(vio.get("recomendacion") or "").strip():
            raise Falla(NO_SE_SABE)
        return _recomendado(copia.pendiente(objeto["pendiente"]), vio, "Ese pendiente ya no está abierto.")
    if tipo == "contestar":
        return _recomendado(copia.pregunta(objeto["pregunta"]), vio, "Esa pregunta ya se contestó.")
    if tipo == "asi_periodo":
        return {"periodo": _hay(copia.periodo(), vio, "Todavía no hay un periodo recomendado.")}
    if tipo == "asi_materialidad":
        return {"materialidad": _hay(copia.materialidad(), vio, "Todavía no hay una materialidad recomendada.")}
    if tipo == "socio_firma":
        return {"firma": copia.firma().get("persona_id")}
    if tipo in DE_LA_FIRMA:
        suyo = copia.punto(objeto["punto"]) if "punto" in objeto else copia.lo_que_se_lee(*DE_LA_FIRMA[tipo])
        return {**_de_la_firma(suyo or {}, vio), "copia": copia.hora()}
    if tipo in DE_UNA_CORRECCION:
        correccion = copia.correccion(objeto["correccion"])
        if correccion is None:
            raise Falla("Esa corrección ya no espera que la decidas.")
        # El aviso se lee en el celular, al confirmarla.
        aviso = str((correccion.get("aviso") or {}).get("texto") or "")
        return {"que": correccion.get("que"), **({"aviso": aviso} if aviso else {}), **_leido(correccion, vio)}
    return {}


def _hay(dicho: Any, vio: dict[str, Any], si_no: str) -> Any:
    suyo = sin_fecha(dicho)
    if not suyo:
        raise Falla(si_no)
    # Su copia se pone al día mientras se lee.
    if vio.get("fecha") and vio["fecha"] != dicho.get("fecha"):
        raise OtraVersion(OTRA_RECOMENDACION)
    return suyo


def _de_la_firma(suyo: dict[str, Any], vio: dict[str, Any]) -> dict[str, Any]:
    """La huella de lo que se lee en su renglón la puso la compu que la lleva."""
    if not vio.get("huella") or not suyo.get("huella"):
        raise Falla(NO_SE_SABE)
    if vio["huella"] != suyo["huella"]:
        raise OtraVersion("Cambió desde que lo abriste: léelo otra vez antes de decidir.")
    return {"huella": suyo["huella"]}


def _papel(copia: Copia, tipo: str, objeto: dict[str, str], vio: dict[str, Any]) -> dict[str, Any]:
    nombre = objeto["papel"]
    papel = copia.papel(objeto["rubro"], nombre)
    if papel is None:
        raise Falla(f"“{nombre}” ya no está en esa auditoría.")
    luego = "para decidir con la versión nueva" if tipo == "aprobar" else "y vuelve a pedirlo"
    cambio = OtraVersion(f"“{nombre}” cambió desde que lo abriste. Ábrelo otra vez {luego}.")
    corrida = papel.get("corrida")
    if (vio.get("corrida") or None) != corrida:
        raise cambio
    if tipo not in ("aprobar", "cambio_papel"):
        return {"corrida": corrida, "estado": papel.get("estado")}
    if papel.get("estado") == "revisado" and tipo == "aprobar":
        raise OtraVersion(f"“{nombre}” ya está aprobado.")
    entregado = copia.entregado(objeto["rubro"], nombre)
    if not corrida or not entregado:
        raise Falla("Sólo se aprueba un papel terminado." if tipo == "aprobar" else "Ese papel todavía no se termina.")
    # La copia del papel que abrió es una de las que hoy están entregadas.
    if vio.get("entrega") and vio["entrega"] not in entregado.values():
        raise cambio
    leidos = vio.get("pendientes")
    pendientes = leidos if isinstance(leidos, list) else copia.pendientes_de(objeto["rubro"], nombre)
    return {"corrida": corrida, "entregado": entregado, "pendientes": pendientes}


def _leido(uno: dict[str, Any], vio: dict[str, Any]) -> dict[str, Any]:
    """La huella de lo que se leyó, como la puso la compu que lo tiene; una copia de antes no la trae."""
    if not vio.get("leido") or not uno.get("leido"):
        return {}
    if vio["leido"] != uno["leido"]:
        raise OtraVersion("Cambió desde que lo abriste: léelo otra vez antes de decidir.")
    return {"leido": vio["leido"]}


def _recomendado(uno: dict[str, Any] | None, vio: dict[str, Any], si_no: str) -> dict[str, Any]:
    if uno is None or uno.get("estado", "abierta") != "abierta":
        raise OtraVersion(si_no)
    if "recomendacion" not in vio:
        raise Falla(NO_SE_SABE)
    if not mismo_texto(vio["recomendacion"], uno.get("recomendacion")):
        raise OtraVersion(OTRA_RECOMENDACION)
    return {"recomendacion": uno.get("recomendacion"), **_leido(uno, vio)}
