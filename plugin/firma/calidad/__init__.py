"""La calidad de la auditoría: si la revisa otro socio, quién, y en qué va. Sin terminar esa revisión, no se fecha."""

from collections.abc import Mapping
from typing import Any

from cimientos.nube import acceso
from dudas.cliente.palabras import con_mayuscula, enumerar, seguida
from expediente import calidad
from expediente.auditable import no_se_acepto
from expediente.derechos import SIN_DESPACHO
from expediente.firma import TITULAR_SIN_NOMBRE, como_se_llama, ya_no_es_socio
from expediente.leido import huella
from firma.calidad import confirmado, juntas, propuesta, puntos, quienes, revision
from firma.calidad.confirmado import dia_de
from firma.caso import Caso, Dicho

Registro = dict[str, Any]

SE_NOMBRAN = 3


def _persona(dicha: Mapping[str, Any] | None) -> Registro | None:
    if not dicha or not dicha.get("persona_id"):
        return None
    return {"persona_id": dicha["persona_id"], "nombre": dicha.get("nombre") or TITULAR_SIN_NOMBRE}


def _decision(suya: Registro | None) -> Registro | None:
    if suya is None:
        return None
    return {
        "lleva": suya["lleva"] == "si",
        "razon": suya["razon"],
        "quien": suya["nombre"],
        "fecha": dia_de(suya),
        "revisor": _persona(suya.get("revisor")),
        "contra_varemo": suya["lleva"] == "no" and bool(suya["sabia"]),
        "a_distancia": suya.get("a_distancia") is True,
    }


def _terminada(suya: Registro | None) -> Registro | None:
    if suya is None:
        return None
    return {
        **{campo: suya[campo] for campo in ("conclusion", "sin_marcar")},
        "quien": suya["nombre"],
        "fecha": dia_de(suya),
        "anoto": suya.get("anoto"),
    }


def _cambio_despues(
    terminada: Registro | None, de_aqui: Registro | None, suyos: list[Registro], papeles: list[list[str]]
) -> str | None:
    """El revisor concluyó con otra cosa a la vista. `de_aqui`: lo que vio, si la terminó en esta compu."""
    if not terminada:
        return None
    vistos = de_aqui["puntos"] if de_aqui and de_aqui["de"] == terminada["fecha"] else terminada.get("puntos") or {}
    cambiaron = [seguida(uno["titulo"]) for uno in suyos if vistos.get(uno["clave"], uno["huella"]) not in uno["valen"]]
    if otros := [f"“{uno[1]}”" for uno in papeles if uno not in terminada.get("papeles", papeles)]:
        cambiaron.append(f"{'el papel' if len(otros) == 1 else 'los papeles'} {enumerar(otros, SE_NOMBRAN)}")
    return f"después de la revisión de calidad hay cambios en {enumerar(cambiaron)}" if cambiaron else None


def ver(caso: Caso) -> Dicho:
    suyo = calidad.del_ano(caso.trabajo, caso.ejercicio)
    # Antes del alcance no hay qué revisar ni qué aprobar.
    if not caso.papeles and not suyo:
        return Dicho()
    if revisor := (suyo.get("decision") or {}).get("revisor"):
        revisor = como_se_llama(caso.trabajo, caso.ejercicio, revisor)
        suyo = {**suyo, "decision": {**suyo["decision"], "revisor": revisor}}
    legajo = caso.avance["legajo"]
    fechado, cerrado = bool(legajo.get("fechado")), bool(legajo.get("cerrado"))
    con = calidad.la_que_termino(caso.trabajo, caso.ejercicio, suyo)
    abierta = calidad.sigue_abierta(caso.trabajo, caso.ejercicio, suyo, legajo.get("fechado"))
    fuera, firma, familiar = quienes.excluye(caso), caso.firma, quienes.familiaridad(caso, suyo)
    razones = propuesta.razones(caso, familiar)
    va = revision.como_va(suyo, con, fuera, razones, fechado, abierta)
    if va.revisor:
        familiar |= {"salida": "revision", "revisor": va.revisor["nombre"]}
    propone, del_revisor = propuesta.ver(razones, va), puntos.ver(caso, suyo, va.revisor)
    if va.terminada and "puntos" not in va.terminada:
        # Se terminó con una versión que no tenía ese punto: no es que se dejara sin marcar.
        del_revisor = [uno for uno in del_revisor if uno["clave"] != "incorrecciones" or uno["revisiones"]]
    falta = None if fechado else revision.impide(va, propone["lleva"])
    sin_ella = revision.se_fecho_sin_ella(suyo["decision"], va, cerrado) if va.abierta else None
    # En una compu sin despacho no hay quién la decida: quien firma lo sabe, y no lo detiene.
    impide = falta if firma.get("persona_id") or acceso.leer() is not None else None
    # Quien la firmaba y ya no es socio no decide nada de aquí: falta poner quién sigue.
    se_fue = bool(firma.get("persona_id")) and ya_no_es_socio(caso.trabajo, caso.ejercicio, firma)
    vistas = [uno["huella"] for uno in del_revisor] if va.situacion == "en_revision" else []
    papeles = puntos.de_los_riesgos(caso)
    despues = _cambio_despues(va.terminada, suyo.get("vistos"), del_revisor, papeles)
    datos = {
        "situacion": va.situacion,
        "texto": f"{con_mayuscula(sin_ella)}." if sin_ella and cerrado else revision.texto(va, propone["texto"]),
        "impide": impide,
        "fechado": fechado,
        # El informe se fechó sin ella: se termina, o se decide otra vez, hasta que se cierre el legajo.
        "abierta": va.abierta and not cerrado,
        "sin_ella": sin_ella,
        # Mientras siga así, nada de aquí le espera a nadie.
        "sin_encargo": no_se_acepto(caso.trabajo, caso.ejercicio),
        "propuesta": propone,
        "socio_firma": None if se_fue else _persona(firma),
        "excluye": fuera,
        "firmaba": firma.get("nombre") if se_fue and firma.get("persona_id") != SIN_DESPACHO else None,
        "decision": _decision(va.decision),
        "terminada": _terminada(va.terminada),
        "planeacion": confirmado.la_planeacion(caso, suyo.get("planeacion")),
        "puntos": del_revisor,
        "papeles": papeles,
        "cambio_despues": despues,
        "equipo": confirmado.el_equipo(caso, quienes.gente(caso), firma.get("persona_id"), suyo.get("equipo")),
        "familiaridad": familiar,
        "juntas": juntas.ver(caso, suyo, fechado),
        # De lo que se lee antes de decidirla o de terminarla.
        "huella": huella([una.clave for una in razones], va.decision, va.terminada, fuera["firma"], vistas),
    }
    sabe = [una for una in (sin_ella, falta if not impide else None) if una]
    if despues and va.terminada:
        # Con el informe fechado ya no lo vuelve a ver: así se lee en el legajo.
        sabe.append(despues if fechado else f"{despues}: conviene que {va.terminada['nombre']} lo sepa")
    return Dicho(datos, impide=[impide] if impide else [], mas=sabe)
