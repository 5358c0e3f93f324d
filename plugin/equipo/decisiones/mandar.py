"""Contestar desde aquí algo de otra compu: queda anotado en ésta y la otra lo aplica cuando le llega, aunque hoy esté apagada."""

import os
from contextlib import suppress
from pathlib import Path
from typing import Any

from cimientos.nube import firmas
from cimientos.nube.pedir import EN_UN_CLIC, NoContesta
from equipo.decisiones.decision import ELECCIONES, LARGOS, es_de_su_clase, huella
from equipo.decisiones.registro import DEL_EQUIPO
from equipo.entre_compus.lugar import Auditoria
from expediente import Falla, avance, legajo, sellos
from expediente.derechos import puede
from expediente.persona import la_persona
from expediente.preguntas import PREGUNTAS, SE_ESPERA, de_que_es
from expediente.tiempos import ahora
from papeles.revision import tiempo as revision
from papeles.revision.aprobacion import PorConfirmar

YA_NO_ESPERA = "Eso ya no espera respuesta."
YA_NO_ESTA = "Ese papel ya no está en su compu."
LO_DECIDE = "Lo decide el encargado o el socio de la auditoría."
LISTAS = {"pendiente": ("pendientes",), "pregunta": ("preguntas",), "papel": ("papeles", "por_hacer")}


class OtraVersion(Falla):
    """Lo que la persona tuvo a la vista ya cambió."""


def _hallar(espera: dict[str, Any], compu: str, clase: str, id: str) -> dict[str, Any]:
    de_esa = next((una for una in espera["compus"] if una["compu"] == compu), {})
    for lista in LISTAS[clase]:
        for uno in de_esa.get(lista) or []:
            if uno["id"] == id:
                return uno
    raise Falla(YA_NO_ESTA if clase == "papel" else YA_NO_ESPERA)


def _exigir_la_misma(suyo: dict[str, Any], eleccion: str, vio: dict[str, Any]) -> None:
    # El papel que falta de hacer no tiene versión: se pide, pero no se aprueba.
    if eleccion == "platica" or (eleccion != "aprobar" and "huella" not in suyo):
        return
    nombre = suyo.get("nombre")
    if not vio.get("huella"):
        if nombre:
            raise Falla(
                f"No se sabe qué versión de “{nombre}” tenías abierta: ábrelo otra vez y decide con el papel a la vista."
            )
        raise Falla("No se sabe qué tenías a la vista: ábrelo otra vez y contesta.")
    # Sus archivos también se cambian a mano, sin volver a hacerlo.
    entregado = suyo.get("entregado")
    mismos = eleccion != "aprobar" or not entregado or vio.get("entregado", entregado) == entregado
    if vio["huella"] == suyo.get("huella") and mismos:
        return
    if not nombre:
        raise OtraVersion("Cambió en su compu desde que lo abriste. Léelo otra vez antes de contestar.")
    de_nuevo = ": se volvió a hacer" if vio.get("corrida") and vio["corrida"] != suyo.get("corrida") else ""
    luego = "para decidir con la versión nueva" if eleccion == "aprobar" else "y vuelve a pedirlo"
    raise OtraVersion(f"“{nombre}” cambió en su compu desde que lo abriste{de_nuevo}. Ábrelo otra vez {luego}.")


def _exigir_derecho(suyo: dict[str, Any], clase: str, eleccion: str) -> None:
    if eleccion == "platica" or (clase == "pregunta" and suyo.get("para_mi")):
        return
    if not puede("aprobar" if eleccion == "aprobar" else "contestar_a_otra_compu", la_persona().cuenta):
        raise Falla(LO_DECIDE)


class Confirmar(Falla):
    """Lo aprueba muy aprisa, o sin abrir ninguna fuente: se le pregunta antes."""

    def __init__(self, pregunta: PorConfirmar) -> None:
        super().__init__(pregunta["texto"])
        self.pregunta = pregunta


def _lo_reviso(suya: Auditoria, suyo: dict[str, Any], dicha: dict[str, Any], llave: str) -> dict[str, Any]:
    """El tiempo que lo tuvo abierto aquí viaja con su aprobación, y aquí no se queda."""
    normal = Path(dicha["normal"]) if dicha.get("normal") else None
    segundos = revision.del_papel(suya.trabajo, suya.ejercicio, llave)
    aprisa = revision.muy_aprisa(segundos, suyo["nombre"], normal, dicha.get("sin_abrir") is not False)
    duda = revision.por_confirmar(aprisa, bool(dicha.get("sin_fuentes")))
    if duda and not dicha.get("confirmado"):
        raise Confirmar(duda)
    return {"segundos": round(segundos), "rapido": bool(aprisa)}


def _se_fue(suya: Auditoria, suyo: dict[str, Any], dicha: dict[str, Any], llave: str, segundos: float) -> None:
    # Lo que se tardó no deshace lo aprobado.
    with suppress(Falla, OSError):
        if dicha.get("normal"):
            revision.aprender(Path(dicha["normal"]), suyo["nombre"], segundos)
        revision.aprobado_de_equipo(suya.trabajo, suya.ejercicio, llave)


def responder(
    suya: Auditoria,
    espera: dict[str, Any],
    dicha: dict[str, Any],
    *,
    con_nube: bool = True,
    contestaron: dict[str, str] | None = None,
) -> dict[str, Any]:
    """
    `espera` es lo que se sabe hoy de las demás; `contestaron`, lo que dijo de ese pendiente el cliente o el equipo. Contesta la
    respuesta que quedó; sin `con_nube`, se registra después.
    """
    persona = la_persona("Eso lo contesta una persona, desde la aplicación.")
    clase, id, eleccion = (str(dicha.get(campo) or "") for campo in ("clase", "id", "eleccion"))
    if not es_de_su_clase(clase, id) or eleccion not in ELECCIONES[clase]:
        raise Falla(YA_NO_ESTA if clase == "papel" else YA_NO_ESPERA)
    quien = persona.nombre(str(dicha.get("quien") or ""))[: LARGOS["quien"]]
    texto = str(dicha.get("texto") or "").strip()[: LARGOS["texto"]]
    if not quien:
        raise Falla("Escribe quién contesta.")
    if eleccion in ("platica", "otra", "aclarar") and not texto:
        raise Falla("Escribe tu mensaje.")
    suyo = _hallar(espera, str(dicha.get("compu")), clase, id)
    _exigir_derecho(suyo, clase, eleccion)
    vio = {c: v for c, v in (dicha.get("vio") or {}).items() if c in ("huella", "corrida", "pendientes", "entregado")}
    _exigir_la_misma(suyo, eleccion, vio)
    va = suyo.get("respondida") or {}
    if va.get("estado") == "por_aplicar" and eleccion != "platica" and va.get("eleccion") != "platica":
        raise Falla(
            f"{'Ya lo contestaste' if va['mia'] else 'Ya lo contestó ' + str(va['quien'])}: falta que llegue a su compu."
        )
    llave, aprueba = f"{dicha['compu']}|{suyo.get('corrida')}", (clase, eleccion) == ("papel", "aprobar")
    del_ano = avance.leer(suya.trabajo, suya.ejercicio)
    if aprueba:
        # Allá tampoco se aplicaría.
        avance.exigir_abierto(del_ano)
    if aprueba and suyo.get("entregado"):
        vio["entregado"] = suyo["entregado"]
    tiempo = _lo_reviso(suya, suyo, dicha, llave) if aprueba else {}
    decision = {
        "rid": os.urandom(12).hex(),
        "auditoria": suya.huella,
        "ejercicio": suya.ejercicio,
        "de": suya.compu,
        "para": str(dicha["compu"]),
        "clase": clase,
        "id": id,
        # Si no se aplica, ya no estará en la otra compu para decir de qué era.
        "titulo": str(suyo.get("nombre") or de_que_es(suyo))[:200],
        "eleccion": eleccion,
        "texto": texto,
        "quien": quien,
        "cuenta": {c: v for c, v in (persona.cuenta or {}).items() if c in ("id", "rol", "titular", "administra")},
        "fecha": sellos.momento(suya.trabajo)["fecha"],
        "vio": vio,
        **({"contestaron": contestaron} if contestaron else {}),
        # Puede llegar antes que él, y ese legajo allá sigue cerrado.
        **({"cambio": cambio["fecha"]} if (cambio := legajo.abierto(del_ano["legajo"])) else {}),
        **tiempo,
    }
    # Si no contesta, se registra en cuanto haya internet; mientras, su compu la espera.
    with suppress(NoContesta):
        if con_nube:
            firmas.registrar(suya.acceso, huella(decision), suya.huella, suya.ejercicio, aprueba, EN_UN_CLIC)
            decision["en_la_nube"] = True
    if "en_la_nube" not in decision:
        # La nube lo va a saber después, y cuándo fue sólo se sabe aquí.
        decision["hora"] = decision["fecha"]
    que = {campo: decision[campo] for campo in ("para", "clase", "id", "eleccion")}
    sellos.sellar(suya.trabajo, "mandar", quien, {"huella": huella(decision), **que})
    with DEL_EQUIPO.cambiar(suya.trabajo) as dato:
        dato["mandadas"][decision["rid"]] = decision
    if aprueba:
        _se_fue(suya, suyo, dicha, llave, tiempo["segundos"])
    return decision


def pasar(suya: Auditoria, espera: dict[str, Any], id: str, a: str | None, quien: str) -> dict[str, Any] | None:
    """Le pasa una pregunta del asistente de esta compu a la persona de otra; sin `a`, deja de pasarla."""
    por = la_persona("Eso lo decide una persona, desde la aplicación.").nombre(quien)
    pregunta = next((q for q in PREGUNTAS.todas(suya.trabajo) if q["id"] == id), {})
    if pregunta.get("estado") not in SE_ESPERA:
        raise Falla("Esa pregunta ya no espera respuesta.")
    para = next((una for una in espera["gente"] if una["compu"] == a), None)
    if a and para is None:
        raise Falla("Esa compu ya no lleva esta auditoría.")
    pasada = {"a": para, "por": por, "fecha": ahora()} if para else None
    with DEL_EQUIPO.cambiar(suya.trabajo) as dato:
        sellos.sellar(suya.trabajo, "pasar", por, {"id": id, "a": a if pasada else None})
        dato["pasadas"].pop(id, None)
        if pasada:
            dato["pasadas"][id] = pasada
    return pasada
