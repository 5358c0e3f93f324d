"""Hacer aquí lo que una persona decidió en otra compu: con el mismo programa y las mismas reglas que un clic en ésta.

Cada una se puede volver a hacer: si algo la cortó a la mitad, la segunda vez acaba lo que faltaba y no repite nada.
"""

from collections.abc import Callable, Mapping
from datetime import date
from pathlib import Path
from typing import Any

from cimientos.nube.socios import el_socio
from distancia.decisiones.decision import ENCARGADO
from distancia.decisiones.vio import mismo_texto, sin_fecha
from dudas.contestar import contestar as contestar_pendiente
from dudas.correcciones import decidir as correcciones
from equipo.decisiones.aplicar import NoSeAplica, firma_con, por_decir
from equipo.decisiones.registro import DEL_EQUIPO
from expediente import (
    Falla,
    avance,
    firma,
    leido,
    materialidad,
    pendientes,
    platicas,
    por_confirmar,
    sellos,
    visitas,
)
from expediente.alcance import HACIENDOSE
from expediente.candado import candado
from expediente.contestar import contestar as contestar_pregunta
from expediente.contestar import dijo_lo_mismo, ya_lo_dijo, ya_no_espera
from expediente.correcciones import CORRECCIONES, DE_QUIEN_DECIDE, ESPERA_PRUEBA, Correccion, ya_la_decidio
from expediente.derechos import puede
from expediente.papel import Papel
from expediente.pendientes import Pendiente
from expediente.persona import la_persona
from expediente.preguntas import PREGUNTAS, SE_ESPERA
from expediente.tiempos import UN_DIA, ahora, la_que_sigue, minutos
from firma.la_revisa import la_revisa
from papeles.revision import aprobados
from papeles.revision.aprobar import FIRMA_EL_SOCIO, DeLejos, aprobar

Decision = dict[str, Any]
Hecho = dict[str, Any]

YA_ES_OTRO = "“{papel}” se volvió a hacer después de que lo viste."
YA_PEDIDO = {"texto": "Ya estaba pedido: su asistente lo hace una sola vez."}
CAMBIO_LO_RECOMENDADO = "El asistente cambió lo que recomienda."
CAMBIO_LO_QUE_DICE = "Ya no dice lo mismo que cuando lo leíste."


def _de(decision: Decision) -> tuple[str, str, str]:
    """El año, el rubro y el papel del que se trata."""
    return decision["ejercicio"], decision["objeto"]["rubro"], decision["objeto"]["papel"]


def _exigir_lo_leido(decision: Decision, hoy: str) -> None:
    """`hoy` es la huella de lo que ahora dice. La de una versión de antes no la trae."""
    if (leyo := decision["vio"].get("leido")) and leyo != hoy:
        raise NoSeAplica(CAMBIO_LO_QUE_DICE)


def _el_papel(trabajo: Path, decision: Decision) -> Papel:
    ejercicio, rubro, nombre = _de(decision)
    papel = avance.buscar(aprobados.leer(trabajo, ejercicio), rubro, nombre)
    if papel is None:
        raise NoSeAplica(f"“{nombre}” ya no está en el alcance.")
    return papel


def _exigir_el_mismo(papel: Papel, decision: Decision) -> None:
    """Como quien decidió lo vio."""
    vio = decision["vio"]
    if (vio.get("corrida") or None) != papel.get("corrida"):
        raise NoSeAplica(YA_ES_OTRO.format(papel=papel["nombre"]))
    if "estado" in vio and vio["estado"] != papel["estado"]:
        raise NoSeAplica(f"“{papel['nombre']}” ya va en otra cosa desde que lo viste.")


def _lo_que_vio(trabajo: Path, papel: Papel, decision: Decision) -> dict[str, str]:
    """La huella de cada archivo como la vio; uno que no estaba en su copia no es de los que decidió."""
    vistas = decision["vio"].get("entregado") or {}
    return {
        relativa: str(vistas.get(relativa.rpartition("/")[2]) or "")
        for relativa in aprobados.lo_entregado(trabajo, str(papel.get("corrida")))
    }


def _al_encargado(
    trabajo: Path, decision: Decision, titulo: str, pregunta: str, recomienda: str, pide_cambio: str = ""
) -> str:
    """Lo que escribió sobre ese papel le llega como un pendiente."""
    ejercicio, rubro, nombre = _de(decision)
    dado = {
        "titulo": titulo,
        "observado": decision["nota"],
        "pregunta": pregunta,
        "recomendacion": recomienda,
        "papel": nombre,
        "rubro": rubro,
        # Quien lo pidió no se contesta a sí mismo.
        "resuelve": ENCARGADO,
        "pide_cambio": pide_cambio,
        "fundamento": {
            "cita": "La revisión del papel",
            "por_que": f"{decision['quien']} lo revisó a distancia.",
            "razon": "falta revisarlo contra la evidencia y la norma",
        },
    }
    return pendientes.nuevo(trabajo, ejercicio, dado, decision["id"], decision["quien"])


def _cuando_la_decidio(decision: Decision, llego: str) -> str:
    """
    Sin internet llega a la nube después de decidirla. La que salió en ese momento no dice otra hora, y vale la de la nube; la de una
    versión de antes sólo trae la de su reloj. Nunca fue antes que la copia que vio, diga lo que diga.
    """
    hora = decision.get("hora", decision["decidida"])
    return min(llego, max(hora, str(decision["vio"].get("copia") or ""))) if hora else llego


def _los_que_dejo(trabajo: Path, quien: str) -> list[str]:
    """Los pendientes que esa persona dejó a distancia: los conoce, aunque su copia todavía no los traiga."""
    aplicadas = DEL_EQUIPO.leer(trabajo)["aplicadas"]
    suyas = {id for id, una in aplicadas.items() if una.get("quien") == quien}
    return [uno["id"] for uno in pendientes.PENDIENTES.todas(trabajo) if uno.get("decision") in suyas]


def _aprobar(trabajo: Path, decision: Decision) -> Hecho:
    ejercicio, rubro, nombre = _de(decision)
    papel, quien, nota = _el_papel(trabajo, decision), decision["quien"], decision.get("nota") or ""
    if not firma_con(trabajo, papel, decision["id"]):
        if papel["estado"] == "revisado":
            raise NoSeAplica(f"Ya lo aprobó {(papel.get('aprobacion') or {}).get('quien') or 'alguien más'}.")
        _exigir_el_mismo(papel, decision)
        vistos = decision["vio"].get("pendientes")
        try:
            suya = DeLejos(
                rubro=rubro,
                nombre=nombre,
                quien=quien,
                nota=nota,
                corrida=papel.get("corrida"),
                vio=_lo_que_vio(trabajo, papel, decision),
                # Pidió un cambio, se arrepintió y lo aprobó antes de que llegara: lo suyo no se lo impide.
                vistos=[*vistos, *_los_que_dejo(trabajo, quien)] if isinstance(vistos, list) else None,
                # Allá ya dijo que revisó sus cifras.
                confirmado=True,
                rapido=decision.get("rapido") is True,
                segundos=decision.get("segundos"),
                # Con el puro reloj de una versión de antes, una de hoy saldría aprobada otro día.
                decidida=_cuando_la_decidio(decision, decision["fecha"]) if "hora" in decision else "",
            )
            dicho = aprobar(trabajo, ejercicio, suya)
        except Falla as falla:
            if falla.por == FIRMA_EL_SOCIO and (papel.get("primera_firma") or {}).get("quien") == quien and not nota:
                # También lo decidió desde su celular, o desde otra de sus compus.
                raise NoSeAplica(f"Ya lo aprobó {quien}: falta la firma del socio.") from falla
            raise
        if "error" in dicho:
            raise Falla(dicho["error"]) if "corrigio" in dicho else NoSeAplica(dicho["error"], dicho)
    else:
        # Si algo lo cortó después de aprobarlo, al abrir otra vez el avance queda su renglón.
        with avance.cambiar(trabajo, ejercicio):
            pass
    if nota:
        recomienda = f"Revisar la nota contra la evidencia y, si pide un cambio, corregir “{nombre}”."
        _al_encargado(trabajo, decision, f"Nota de {quien} al aprobar “{nombre}”", "¿Pide algún cambio?", recomienda)
    falta_otra = _el_papel(trabajo, decision)["estado"] != "revisado"
    return {"texto": f"“{nombre}” quedó aprobado con tu nombre{', y falta la firma del socio' if falta_otra else ''}."}


def _cambio(trabajo: Path, decision: Decision) -> Hecho:
    ejercicio, rubro, nombre = _de(decision)
    if not any(uno.get("decision") == decision["id"] for uno in pendientes.PENDIENTES.todas(trabajo)):
        papel = _el_papel(trabajo, decision)
        _exigir_el_mismo(papel, decision)
        vio, corrida = _lo_que_vio(trabajo, papel, decision), str(papel.get("corrida"))
        if not aprobados.dice_lo_mismo(trabajo, corrida, vio, aprobados.lo_entregado(trabajo, corrida)):
            raise NoSeAplica(f"“{nombre}” cambió desde que lo abriste.")
    recomienda = (
        f"Revisar lo que pide contra la evidencia y la norma, y corregir “{nombre}” si procede: {decision['nota']}"
    )
    titulo = f"{decision['quien']} pide un cambio en “{nombre}”"
    hoy = avance.buscar(aprobados.leer(trabajo, ejercicio), rubro, nombre) or {}
    firma = str((hoy.get("primera_firma") or {}).get("fecha") or "sin firma")
    id = _al_encargado(trabajo, decision, titulo, "¿Se corrige como lo pide?", recomienda, firma)
    llego = "Quedó" if decision["como"] == ENCARGADO else "Le llegó al encargado"
    # Al pedirlo se le dijo que no se aprobaba, y pudo llegar después de que alguien lo aprobó.
    tarde = ", pero el papel ya estaba aprobado" if hoy.get("estado") == "revisado" else ""
    return {"texto": f"{llego} como {id}{tarde}. Cómo va, en tu copia."}


def _pedirlo(trabajo: Path, decision: Decision, que: str) -> Hecho:
    """Lo mismo, pedido desde dos compus, le llega una vez."""
    ejercicio, rubro, nombre = _de(decision)
    dice = {"pedido": {"rubro": rubro, "papel": nombre, "que": que, "texto": decision.get("texto") or ""}}
    esperan = DEL_EQUIPO.leer(trabajo)["aplicadas"].values()
    if any(una.get("por_decir") == dice and una.get("ejercicio") == ejercicio for una in esperan):
        return YA_PEDIDO
    return {"por_decir": dice}


def _pedir_papel(trabajo: Path, decision: Decision) -> Hecho:
    ejercicio, rubro, nombre = _de(decision)
    with avance.cambiar(trabajo, ejercicio) as del_ano:
        papel = avance.buscar(del_ano, rubro, nombre)
        if papel is None:
            raise NoSeAplica(f"“{nombre}” ya no está en el alcance.")
        ya = papel.get("pedido_distancia") or {}
        if ya.get("decision") != decision["id"]:
            # Quien la lleva, o alguien más, lo pidió antes de que esto llegara.
            if papel["estado"] not in avance.POR_HACER:
                return YA_PEDIDO
            if papel["estado"] != "pendiente":
                raise NoSeAplica(f"“{nombre}” ya no está por hacer.")
            # El que en un día desde que llegó nadie empezó se quedó: a su asistente lo detuvieron, o contestó otra cosa.
            if ya and (minutos(ya.get("fecha"), ahora()) or 0) < UN_DIA:
                return YA_PEDIDO
            persona = (la_persona().cuenta or {}).get("id")
            de = {"persona_id": persona, "quien": decision["quien"], "fecha": ahora()}
            papel["pedido_distancia"] = {**de, "decision": decision["id"]}
    return _pedirlo(trabajo, decision, "hacer")


def _pedir_al_asistente(trabajo: Path, decision: Decision) -> Hecho:
    # Al volver a pedirlo no se dice qué: que lo haga.
    papel, que = _el_papel(trabajo, decision), decision["objeto"].get("que", "hacer")
    # El que ya se hizo y espera su calificación es justo del que se pide.
    if papel["estado"] in HACIENDOSE and (papel["estado"], que) != ("por_calificar", "calificar"):
        return YA_PEDIDO
    _exigir_el_mismo(papel, decision)
    return _pedirlo(trabajo, decision, que)


def _el_pendiente(trabajo: Path, decision: Decision) -> Pendiente:
    id, todos = decision["objeto"]["pendiente"], pendientes.PENDIENTES.todas(trabajo)
    suyo = next((p for p in todos if p["id"] == id and str(p.get("ejercicio")) == decision["ejercicio"]), None)
    if suyo is None or suyo.get("estado") != "abierta":
        raise NoSeAplica(f"Ese pendiente ya se resolvió{pendientes.como_quedo(trabajo, suyo or {})}")
    return suyo


def _asi_pendiente(trabajo: Path, decision: Decision) -> Hecho:
    id = decision["objeto"]["pendiente"]
    dichas = [una for una in pendientes.contestado(trabajo) if una["id"] == id]
    if not any(una.get("vez") == decision["id"] for una in dichas):
        suyo = _el_pendiente(trabajo, decision)
        if ya := pendientes.la_que_decide(suyo, dichas):
            if ya.get("eleccion") == "asi":
                # Quizá él mismo, desde su celular.
                raise NoSeAplica(ya_lo_dijo(ya))
            raise NoSeAplica(f"{ya.get('quien') or 'Alguien'} ya lo contestó: se aplica al revisar lo nuevo.")
        if not mismo_texto(suyo.get("recomendacion"), decision["vio"].get("recomendacion")):
            raise NoSeAplica(CAMBIO_LO_RECOMENDADO)
        _exigir_lo_leido(decision, leido.del_pendiente(suyo))
        dicha = {"quien": decision["quien"], "eleccion": "asi", "recomendacion": suyo.get("recomendacion")}
        contestar_pendiente(trabajo, decision["ejercicio"], id, {**dicha, "vez": decision["id"]})
    # Una plantilla corregida se pone en ese momento, y su pendiente se cierra.
    espera = any(p["id"] == id and p.get("estado") == "abierta" for p in pendientes.PENDIENTES.todas(trabajo))
    return {"texto": f"Tu “Así” quedó en {id}{': se aplica al revisar lo nuevo' if espera else ', y ya se aplicó'}."}


def _platica(trabajo: Path, decision: Decision) -> Hecho:
    _el_pendiente(trabajo, decision)
    dicha = {"rid": decision["id"], **{c: decision[c] for c in ("texto", "quien", "fecha")}}
    pendientes.escribirle(trabajo, decision["objeto"]["pendiente"], dicha, la_revisa, decision["como"])
    return {}


def _contestar(trabajo: Path, decision: Decision) -> Hecho:
    id = decision["objeto"]["pregunta"]
    suya = next((q for q in PREGUNTAS.todas(trabajo) if q["id"] == id), {})
    if (suya.get("respuesta") or {}).get("vez") != decision["id"]:
        if suya.get("estado") not in SE_ESPERA:
            ya = suya.get("respuesta") or {}
            if ya and not dijo_lo_mismo(ya, decision):
                # No quedó como lo dijo: tiene que saberlo.
                raise NoSeAplica(
                    f"{ya.get('quien') or 'Alguien'} ya contestó otra cosa: “{ya['visible'].rstrip('. ')[:300]}”."
                )
            raise NoSeAplica(ya_no_espera(suya))
        if not mismo_texto(suya.get("recomendacion"), decision["vio"].get("recomendacion")):
            raise NoSeAplica(CAMBIO_LO_RECOMENDADO)
        _exigir_lo_leido(decision, leido.de_la_pregunta(suya))
    eleccion, texto = decision.get("eleccion") or "", decision.get("texto") or ""
    dicho = contestar_pregunta(
        trabajo,
        id,
        eleccion,
        decision["quien"],
        texto,
        decision["id"],
        le_toca=lambda decide: puede(decide, la_persona().cuenta),
        leyo=leido.de_la_pregunta(suya),
    )
    return por_decir(dicho)


def _falta_aplicar(decision: Decision, que: str, hoy: Any, decidida: Any) -> bool:
    """Sólo si sigue recomendado lo que leyó, y nadie lo decidió desde que se recomienda: su copia pudo no decirlo todavía."""
    ya, leyo = decidida or {}, decision["vio"].get(que)
    if ya.get("vez") == decision["id"]:
        return False
    if not hoy or sin_fecha(hoy) != leyo:
        raise NoSeAplica(CAMBIO_LO_RECOMENDADO)
    if str(ya.get("desde") or ya.get("fecha") or "") > min(decision["fecha"], str(hoy.get("fecha") or "")):
        if ya.items() >= leyo.items():
            raise NoSeAplica(ya_lo_dijo(ya))
        raise NoSeAplica(f"{ya.get('quien') or 'Alguien'} ya lo decidió.")
    return True


def _asi_periodo(trabajo: Path, decision: Decision) -> Hecho:
    ejercicio, quien = decision["ejercicio"], decision["quien"]
    with candado(trabajo):
        del_ano = avance.leer(trabajo, ejercicio)
        suyas = del_ano["visitas"]
        hoy = suyas.get("recomendada")
        if _falta_aplicar(decision, "periodo", hoy, suyas.get("decidida")) and hoy:
            sellos.sellar(trabajo, "periodo", quien, {"ejercicio": ejercicio, "periodo": sin_fecha(hoy)})
            cuando = max(decision["fecha"], la_que_sigue(str(hoy.get("fecha") or "")))
            visitas.decidir(trabajo, ejercicio, None, quien, cuando, vez=decision["id"])
        por_confirmar.ya_no(trabajo, ejercicio, "visitas", [{"cual": "decidir"}])
    mensaje = (
        f"[Periodo] {quien} aceptó el periodo que recomendaste, viendo su copia. Ya quedó anotado: si aquí sigue abierta la pregunta"
        " con que lo preguntaste, quítala con `retirar_pregunta`."
    )
    return {"por_decir": {"mensaje": mensaje, "visible": f"{quien} aceptó el periodo recomendado, a distancia."}}


def _asi_materialidad(trabajo: Path, decision: Decision) -> Hecho:
    ejercicio, quien = decision["ejercicio"], decision["quien"]
    with candado(trabajo):
        dato = pendientes.PENDIENTES.leer(trabajo)
        hoy = dato.get("materialidades_recomendadas", {}).get(ejercicio)
        if _falta_aplicar(decision, "materialidad", hoy, dato["materialidades"].get(ejercicio)):
            materialidad.decidir(trabajo, ejercicio, hoy, quien, decision["id"])
        materialidad.poner_al_dia(trabajo, ejercicio)
    mensaje = f"[Materialidad] {quien} aceptó la materialidad que recomendaste, viendo su copia. Ya quedó anotada."
    return {"por_decir": {"mensaje": mensaje, "visible": f"{quien} aceptó la materialidad recomendada, a distancia."}}


def _la_correccion(trabajo: Path, decision: Decision) -> tuple[str, Correccion]:
    id = decision["objeto"]["correccion"]
    suya = next((una for una in CORRECCIONES.todas(trabajo) if una["id"] == id), None)
    if suya is None or not mismo_texto(suya.get("que"), decision["vio"].get("que")):
        raise NoSeAplica("Lo que se pide ya es otra cosa.")
    _exigir_lo_leido(decision, leido.de_la_correccion(suya))
    if dicho := decision.get("platica"):
        # De ahí toma su argumento, y lo que se le pide al cliente, quien la decide.
        platicas.concluir(
            trabajo, "correccion", str(dicho.get("conversacion") or decision["id"]), {**dicho, "correccion": id}
        )
    return id, suya


def _decidida(una: Mapping[str, Any]) -> Hecho:
    return {"por_decir": {"mensaje": correcciones.para_el_asistente(una), "visible": correcciones.lo_decidido(una)}}


def _la_decidio_otro(suya: Mapping[str, Any], autoriza: bool) -> str:
    """Si quedó al revés de como la decidió de lejos, tiene que saberlo."""
    dicho, ya = ya_la_decidio(suya), suya.get("socio") or {}
    if not ya or ya.get("decision") == ("autoriza" if autoriza else "no_autoriza"):
        return f"Ya no espera: {dicho}."
    return f"Ya se decidió otra cosa: {dicho}, “{str(ya.get('razon') or '').rstrip('. ')[:300]}”."


def _autorizar(autoriza: bool) -> "Hacer":
    def hacer(trabajo: Path, decision: Decision) -> Hecho:
        id, suya = _la_correccion(trabajo, decision)
        ya = suya.get("socio") or {}
        # La suya pudo quedar antes de un corte; con otra razón es otra: la que decidió desde su compu, o desde su celular.
        es_esta = ya.get("quien") == decision["quien"] and mismo_texto(ya.get("razon"), decision.get("razon"))
        if suya.get("estado") not in DE_QUIEN_DECIDE and not es_esta:
            raise NoSeAplica(_la_decidio_otro(suya, autoriza))
        una = correcciones.decidir(
            trabajo, id, autoriza, {**(decision.get("platica") or {}), "razon": decision.get("razon")}
        )
        if autoriza and una.get("saca"):
            correcciones.que_ya_no_se_haga(trabajo, una)
        return _decidida(una)

    return hacer


def _pedir(trabajo: Path, decision: Decision) -> Hecho:
    id, suya = _la_correccion(trabajo, decision)
    pide = (decision.get("platica") or {}).get("pide") or ""
    # La que no llegó se le pide otra vez.
    if suya.get("estado") == ESPERA_PRUEBA and mismo_texto((suya.get("pedido") or {}).get("pide"), pide):
        return _decidida(suya)
    return _decidida(correcciones.pedir_prueba(trabajo, id, pide))


def _para_su_asistente(mensaje: str) -> Hecho:
    """En el chat se lee lo que se decidió, hasta su razón."""
    visible = mensaje.partition("] ")[2].partition("”. ")[0]
    return {"por_decir": {"mensaje": mensaje, "visible": f"{visible}”."}}


def _exigir_la_ultima(trabajo: Path, decision: Decision, ya: dict[str, Any] | None) -> None:
    """
    Quien firma puede cambiar de parecer: lo que esperaba a esta compu, o a su internet, no pisa lo que decidió después. Lo de lejos
    lleva la hora en que lo supo la nube: de eso también vale cuándo lo decidió.
    """
    if not ya or ya.get("fecha") == decision["fecha"]:
        return  # Es ella misma: algo la cortó antes de acabar.
    fecha = str(ya.get("fecha") or "")
    if ya.get("a_distancia"):
        aplicadas = DEL_EQUIPO.leer(trabajo)["aplicadas"].values()
        suya = next((una["decision"] for una in aplicadas if una.get("decidida") == fecha and "decision" in una), None)
        fecha = _cuando_la_decidio(suya, fecha) if suya else fecha
    if fecha > _cuando_la_decidio(decision, decision["fecha"]):
        raise NoSeAplica(f"{ya.get('nombre') or 'Alguien'} lo decidió otra vez después, y vale eso.")


def _marcha(trabajo: Path, decision: Decision) -> Hecho:
    from expediente.marcha import MARCHA, para_el_asistente
    from firma.marcha.decidir import decidir

    _exigir_la_ultima(trabajo, decision, MARCHA.del_ano(trabajo, decision["ejercicio"]).get(MARCHA.campo))
    como, vio, razon = decision["objeto"]["como"], decision["vio"].get("huella", ""), decision.get("razon") or ""
    decidida = decidir(trabajo, decision["ejercicio"], como, razon, vio, date.today())
    queda = {"texto": "Quedó con tu nombre, junto a lo que concluyó su papel."}
    return (
        {**queda, **_para_su_asistente(mensaje)}
        if (mensaje := para_el_asistente(trabajo, decision["ejercicio"], decidida))
        else queda
    )


def _incorrecciones(trabajo: Path, decision: Decision) -> Hecho:
    from expediente.incorrecciones import INCORRECCIONES
    from firma.incorrecciones.decidir import decidir

    _exigir_la_ultima(
        trabajo, decision, INCORRECCIONES.del_ano(trabajo, decision["ejercicio"]).get(INCORRECCIONES.campo)
    )
    vio, razon = decision["vio"].get("huella", ""), decision.get("razon") or ""
    decidir(trabajo, decision["ejercicio"], razon, vio, date.today())
    return {"texto": "Quedó con tu nombre lo que concluyes."}


def _auditable(trabajo: Path, decision: Decision) -> Hecho:
    from expediente.auditable import AUDITABLE
    from firma.auditable.decidir import decidir, para_el_asistente

    _exigir_la_ultima(trabajo, decision, AUDITABLE.del_ano(trabajo, decision["ejercicio"]).get(AUDITABLE.campo))
    vio, razon = decision["vio"].get("huella", ""), decision.get("razon") or ""
    decidida = decidir(trabajo, decision["ejercicio"], decision["objeto"]["salida"], razon, vio, decision["id"])
    return {"texto": "Quedó con tu nombre y tu razón.", **_para_su_asistente(para_el_asistente(decidida))}


def _de_la_calidad(accion: str, campos: tuple[str, ...], texto: str, cual: str = "") -> "Hacer":
    """
    `campos`: lo que recibe de la decisión, en su orden; lo último es siempre la huella de lo que leyó. `cual`: dónde queda, si
    toma el lugar de la de antes.
    """

    def hacer(trabajo: Path, decision: Decision) -> Hecho:
        from expediente import calidad
        from firma.calidad import decidir

        _exigir_la_ultima(trabajo, decision, calidad.del_ano(trabajo, decision["ejercicio"]).get(cual))
        dicho = {**decision, **decision["objeto"]}
        getattr(decidir, accion)(
            trabajo, decision["ejercicio"], *(dicho.get(c) or "" for c in campos), decision["vio"]["huella"]
        )
        return {"texto": texto}

    return hacer


def _socio_firma(trabajo: Path, decision: Decision) -> Hecho:
    socio = el_socio(decision["objeto"]["persona"])
    ya = firma.la_de(trabajo, decision["ejercicio"])
    if ya.get("persona_id") != socio["id"]:
        # Una copia de una versión de antes no dice quién la firmaba.
        es_otro = decision["vio"].get("firma", ya.get("persona_id")) != ya.get("persona_id")
        if ya and (es_otro or str(ya.get("desde") or "") > decision["fecha"]):
            raise NoSeAplica(f"{ya.get('puso') or 'Alguien'} ya puso a {ya.get('nombre') or firma.TITULAR_SIN_NOMBRE}.")
        firma.poner(trabajo, decision["ejercicio"], socio, decision["quien"], None)
    return {"texto": f"Quedó en su alta: la firma {socio['nombre'] or firma.TITULAR_SIN_NOMBRE}."}


Hacer = Callable[[Path, Decision], Hecho]
HACER: dict[str, Hacer] = {
    "aprobar": _aprobar,
    "cambio_papel": _cambio,
    "volver_a_pedir": _pedir_al_asistente,
    "pedir_papel": _pedir_papel,
    "pedir_al_asistente": _pedir_al_asistente,
    "asi_pendiente": _asi_pendiente,
    "platica_pendiente": _platica,
    "contestar": _contestar,
    "asi_periodo": _asi_periodo,
    "asi_materialidad": _asi_materialidad,
    "autorizar": _autorizar(True),
    "no_autorizar": _autorizar(False),
    "pedir": _pedir,
    "socio_firma": _socio_firma,
    "marcha_concluir": _marcha,
    "auditable": _auditable,
    "incorrecciones_concluir": _incorrecciones,
    "calidad_decidir": _de_la_calidad(
        "decidir", ("lleva", "revisor", "razon"), "Quedó con tu nombre y tu razón.", "decision"
    ),
    "calidad_terminar": _de_la_calidad(
        "terminar", ("texto",), "Quedó tu conclusión: la revisión de calidad está terminada."
    ),
    "calidad_revisar": _de_la_calidad("revisar", ("punto", "texto"), "Quedó revisado, con tu nombre y su fecha."),
    "aprobar_planeacion": _de_la_calidad(
        "planeacion", ("razon",), "Quedó aprobada: ya corren los papeles de pruebas.", "planeacion"
    ),
    "calidad_equipo": _de_la_calidad(
        "equipo", ("razon", "desde"), "Quedó confirmado, con tu nombre y tu razón.", "equipo"
    ),
}
