"""Decidir viendo una copia: la decisión queda guardada en esta compu y sale a la que lleva la auditoría."""

import os
from contextlib import suppress
from pathlib import Path
from typing import Any

from cimientos.nube.acceso import Acceso
from cimientos.nube.pedir import EN_UN_CLIC, ESPERA, Negado, NoContesta, exigir_acceso
from distancia.decisiones import buzon, cola, copia, retiradas, vio
from distancia.decisiones.decision import (
    DE_UNA_CORRECCION,
    DEL_REVISOR,
    DEL_SOCIO_QUE_FIRMA,
    ENCARGADO,
    SOCIO,
    TIPOS,
    TODAVIA_NO,
    a_quien_pone,
    cortado,
    objeto_de,
    titulo,
)
from dudas.cliente.palabras import recortada
from equipo.decisiones.decision import TIEMPO
from expediente import Falla, platicas
from expediente.candado import Ocupado
from expediente.correcciones import RAZON_MINIMA
from expediente.derechos import puede, si_la_firma
from expediente.persona import la_persona
from expediente.preguntas import de_que_es
from expediente.tiempos import ahora

UNA_PERSONA = "Eso lo decide una persona, desde la aplicación."
NO_LE_TOCA = "Lo decide el encargado o el socio de la auditoría."
YA_NO_LA_REVISAS = "Ya no revisas la calidad de esta auditoría: quien la firma decidió otra cosa."
LA_RAZON = "Escribe tu razón: por qué lo autorizas o por qué no, a la vista del aviso y de la evidencia."
# Lo que se alcanza a leer de una corrección o de una pregunta en el título de su decisión.
DE_QUE = 160
# Lo que cada resultado de una plática decide.
_CONCLUYE = {"autoriza": "autorizar", "no_autoriza": "no_autorizar", "pedir_al_cliente": "pedir"}


def _exigir_derecho(tipo: str, suya: copia.Copia) -> str:
    """Aquí se dice de una vez; la nube y la compu que la lleva lo vuelven a revisar. Contesta de quién es."""
    cuenta = la_persona(UNA_PERSONA).cuenta or {}
    if tipo in DEL_SOCIO_QUE_FIRMA and not puede("firmar", cuenta, si_la_firma(cuenta, suya.firma())):
        raise Falla("Lo decide sólo el socio que firma esta auditoría, desde su cuenta.")
    if tipo in DEL_REVISOR:
        revisor = suya.lo_que_se_lee("calidad", "decision", "revisor", "persona_id")
        if not puede("revisar_la_calidad", cuenta, ["revision"] if revisor and revisor == cuenta.get("id") else []):
            raise Falla("Lo hace sólo quien revisa la calidad de esta auditoría, desde su cuenta.")
    como = {"socio": SOCIO, "encargado": ENCARGADO}.get(str(cuenta.get("rol")))
    if como not in TIPOS[tipo].de:
        raise Falla("Eso lo decide el socio de la auditoría." if como == ENCARGADO else NO_LE_TOCA)
    return str(cuenta.get("id") or "")


def _platicado(tipo: str, objeto: dict[str, str], carpeta: Any, pide: str) -> dict[str, Any]:
    """En qué quedó la plática: su carpeta se borra en cuanto esto conteste. `pide`, lo que se leyó que se le pide al cliente."""
    dicho = platicas.de_la_correccion(Path(str(carpeta)), objeto["correccion"], pide) if carpeta else None
    if not dicho or _CONCLUYE.get(str(dicho.get("resultado"))) != tipo:
        return {}
    campos = ("resultado", "argumento", "pide", "area", "para", "conversacion")
    return {campo: dicho[campo] for campo in campos if dicho.get(campo)}


def _de_que(suya: copia.Copia, objeto: dict[str, str]) -> object:
    if "correccion" in objeto:
        return recortada(str((suya.correccion(objeto["correccion"]) or {}).get("que") or ""), DE_QUE)
    if "pendiente" in objeto:
        return (suya.pendiente(objeto["pendiente"]) or {}).get("titulo")
    if "punto" in objeto:
        return suya.punto(objeto["punto"]).get("titulo")
    return recortada(de_que_es(suya.pregunta(objeto["pregunta"]) or {}), DE_QUE) if "pregunta" in objeto else None


def _armar(tipo: str, suya: copia.Copia, dicha: dict[str, Any]) -> dict[str, Any]:
    objeto = objeto_de(tipo, dicha.get("objeto"))
    if objeto is None:
        raise Falla("No entendí qué decides.")
    textos = {
        campo: dicho for campo in ("razon", "nota", "texto", "eleccion") if (dicho := cortado(campo, dicha.get(campo)))
    }
    if tipo == "platica_pendiente" and not textos.get("texto"):
        raise Falla("Escribe tu mensaje.")
    if tipo == "cambio_papel" and not textos.get("nota"):
        raise Falla("Escribe qué hay que cambiar.")
    pide = " ".join(textos.get("texto", "").split()) if tipo == "pedir" else ""
    platica = _platicado(tipo, objeto, dicha.get("platica"), pide) if tipo in DE_UNA_CORRECCION else {}
    if tipo == "pedir" and not platica.get("pide"):
        raise Falla("Falta qué prueba se le pide al cliente: platícalo otra vez con el asistente.")
    # La que se deja para confirmar todavía puede llevar su razón.
    if tipo in ("autorizar", "no_autorizar") and not dicha.get("borrador"):
        _exigir_razon(textos.get("razon", ""))
    return {
        "id": os.urandom(16).hex(),
        "tipo": tipo,
        "objeto": objeto,
        "titulo": cortado("titulo", titulo(tipo, objeto, _de_que(suya, objeto))),
        "empresa": suya.empresa,
        "auditoria": cortado("auditoria", suya.nombre),
        "ejercicio": suya.ejercicio,
        "compu": suya.compu,
        # Nunca antes que la copia que se vio: con un reloj atrasado que luego se corrige, se daría por vencida sin salir.
        "decidida": max(ahora(), suya.hora()),
        # La de la nube; vacía si no se supo. El reloj de esta compu puede andar mal.
        "hora": la_persona().hora or "",
        "vio": vio.de_la_copia(suya, tipo, objeto, dicha.get("vio") or {}),
        **textos,
        **({"platica": platica} if platica else {}),
    }


def _exigir_razon(razon: str) -> None:
    if len(razon) < RAZON_MINIMA:
        raise Falla(LA_RAZON)


def enviar(acceso: Acceso, id: str, espera: float = ESPERA) -> dict[str, Any]:
    """Sale siempre con su misma identidad: si no se supo que llegó, la segunda vez es la misma."""
    dato = cola.leer()
    una = dato["por_mandar"].get(id)
    if una is None:
        return {}  # La vuelta de cada minuto la mandó mientras tanto.
    decision = una["decision"]
    que = {campo: decision[campo] for campo in ("empresa", "ejercicio", "compu")}
    tiempo = {"tiempo": buzon.tiempo(acceso, una["tiempo"])} if una.get("tiempo") else {}
    pone = a_quien_pone(decision["tipo"], decision["objeto"])
    mas = {**que, "de": una["de"], "borrador": una.get("borrador") is True, "pone": pone, **tiempo}
    try:
        dicho = buzon.dejar(acceso, dato["epoca"], buzon.RUTA, decision, mas, espera)
    except Negado as falla:
        # La nube no sabe qué se decidía, y lo que dice es de quien lleva la auditoría.
        if decision["tipo"] in DEL_REVISOR and str(falla) == NO_LE_TOCA:
            raise Falla(YA_NO_LA_REVISAS) from falla
        raise
    if dicho.get("ok") is not True:
        raise Falla("La nube no la aceptó.")
    if una.get("confirmada"):
        # Pudo llegar antes de que la confirmara, sin que aquí se supiera: allá seguiría esperándolo.
        buzon.dejar(acceso, dicho["epoca"], f"{buzon.RUTA}/confirmar", decision, {}, espera)
    # Ya llegó. Si eso no se pudo anotar, como con el disco lleno, sale otra vez y es la misma.
    with suppress(OSError, Ocupado), cola.cambiar() as dato:
        dato["epoca"] = dicho["epoca"]
        dato["por_mandar"].pop(id, None)
        # Sigue en la lista aunque la conexión se vaya antes de volver a preguntar.
        sabida = {
            **{campo: decision[campo] for campo in cola.CAMPOS if campo in decision},
            "decidida": dicho.get("llego") or decision["decidida"],
            "estado": "por_confirmar" if una.get("borrador") else "por_aplicar",
        }
        dato["sabidas"] = [sabida, *(otra for otra in dato["sabidas"] if otra["id"] != id)]
    if retirada := cola.leer()["retiradas"].get(id):
        # La retiró mientras salía.
        buzon.retirar(acceso, id, retirada.get("razon") or "")
    return dicho


def decidir(dicha: dict[str, Any]) -> dict[str, Any]:
    tipo, acceso = str(dicha.get("tipo")), exigir_acceso()
    if tipo not in TIPOS:
        la_persona(UNA_PERSONA)
        raise Falla(TODAVIA_NO)
    suya = copia.abrir(dicha.get("copia"))
    de = _exigir_derecho(tipo, suya)
    decision = _armar(tipo, suya, dicha)
    tiempo = {campo: dicha[campo] for campo in TIEMPO if tipo == "aprobar" and campo in dicha}
    una = {"decision": decision, "de": de, "borrador": dicha.get("borrador") is True, "tiempo": tiempo}
    with cola.cambiar() as dato:
        dato["por_mandar"][decision["id"]] = una
    queda = {"id": decision["id"], "decidida": decision["decidida"]}
    try:
        dicho = enviar(acceso, decision["id"], EN_UN_CLIC)
    except NoContesta:
        if not decision["hora"]:
            # La nube lo va a saber después, y cuándo fue sólo lo dice este reloj.
            with suppress(OSError, Ocupado), cola.cambiar() as dato:
                if espera := dato["por_mandar"].get(decision["id"]):
                    espera["decision"]["hora"] = decision["decidida"]
        return {**queda, "sin_red": True}
    except Falla:
        # Lo sabe ahora mismo: no queda esperando nada.
        with cola.cambiar() as dato:
            dato["por_mandar"].pop(decision["id"], None)
        raise
    return {**queda, "decidida": dicho.get("llego") or queda["decidida"]}


def confirmar(id: str, razon: str) -> None:
    """La que se dejó para el celular. Con su razón es otro texto, y así se firma."""
    la_persona(UNA_PERSONA)
    acceso = exigir_acceso()
    dato = cola.leer()
    if (una := dato["por_mandar"].get(id)) and id not in dato["retiradas"]:
        decision = _con_razon(una["decision"], razon)
        with cola.cambiar() as dato:
            dato["por_mandar"][id] = {**una, "decision": decision, "borrador": False, "confirmada": True}
        with suppress(NoContesta):
            enviar(acceso, id, EN_UN_CLIC)
        return
    dicho = buzon.mias(acceso)
    suya = next((una for una in dicho.get("decisiones") or [] if una.get("id") == id), None)
    decision = suya and buzon.abrir(acceso, "decision", suya, suya.get("pieza"))
    if not decision:
        raise Falla("No encontré esa decisión.")
    buzon.dejar(acceso, int(dicho["epoca"]), f"{buzon.RUTA}/confirmar", _con_razon(decision, razon), {})


def _con_razon(decision: dict[str, Any], razon: str) -> dict[str, Any]:
    suya = cortado("razon", razon) or decision.get("razon") or ""
    if decision["tipo"] in ("autorizar", "no_autorizar"):
        _exigir_razon(suya)
    return {**decision, "razon": suya} if suya else decision


def retirar(id: str, razon: str) -> None:
    la_persona(UNA_PERSONA)
    retiradas.retirar(exigir_acceso(), id, {"fecha": ahora(), "razon": cortado("razon", razon)[:300] or None})
