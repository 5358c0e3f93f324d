"""Lo que cada quien decide de la calidad del encargo: se comprueba con su cuenta, y con lo que tuvo a la vista."""

from collections.abc import Callable
from contextlib import nullcontext
from datetime import date
from pathlib import Path
from typing import Any

from cimientos.nube.socios import el_socio
from dudas.cliente.palabras import con_mayuscula, enumerar
from equipo.decisiones.aplicar import NoSeAplica
from expediente import Falla, avance, calidad, independencia
from expediente.derechos import SIN_DESPACHO
from expediente.firma import TITULAR_SIN_NOMBRE
from expediente.persona import en_otra_compu, la_persona
from expediente.sellos import momento
from firma.calidad.juntas import JUNTAS
from firma.calidad.puntos import DE_TODAS
from firma.calidad.quienes import por_que_no
from firma.socio import firmado_por_el, revisado_por_el
from firma.visor import lo_que_dice

Registro = dict[str, Any]
Arma = Callable[[Registro], Registro]

RAZON = 1500
CONCLUSION = 2000
NOTA = 1500
ASISTIERON = 300
MINUTA = 3000
NOMBRE = 120
CAMBIO = "Cambió desde que lo abriste: léelo otra vez antes de decidir."
DE_LA_REVISION = ("decision", "terminada", "vistos", calidad.PUNTO)
YA_SE_FECHO = "El informe ya se fechó: la calidad de este encargo se queda como estaba."
PRIMER_ANO = 1950


def _escrito(texto: str, minimo: int, largo: int, falta: str) -> str:
    texto = " ".join(texto.split())[:largo]
    if len(texto) < minimo:
        raise Falla(falta)
    return texto


def _la_razon(razon: str, falta: str = "Escribe tu razón, en una línea.") -> str:
    return _escrito(razon, 12, RAZON, falta)


def _anotar(trabajo: Path, ejercicio: str, cual: str, el: Registro, arma: Arma) -> Registro:
    """`arma` recibe lo que se ve hoy, con el candado de la auditoría puesto; si falla, no queda nada."""

    def con_lo_de_hoy(suyo: calidad.DelAno) -> Registro:
        ya = suyo.get(cual) or {}
        if el.get("a_distancia") and ya.get("fecha") == el["fecha"]:
            # Se anotó, y algo cortó la vuelta antes de decirlo.
            return ya
        del_ano = avance.leer(trabajo, ejercicio)
        avance.exigir_abierto(del_ano)
        dicho = lo_que_dice(trabajo, ejercicio, date.today(), "calidad")
        fechado = bool(del_ano["legajo"].get("fechado"))
        sigue = (dicho.datos or {}).get("abierta") and cual.startswith(DE_LA_REVISION)
        if fechado and not sigue:
            raise NoSeAplica(YA_SE_FECHO)
        if dicho.datos is None:
            raise Falla(
                f"{con_mayuscula(enumerar([*dicho.impide]))}."
                if dicho.impide
                else "Todavía no hay alcance que revisar."
            )
        return arma({**dicho.datos, "suyo": suyo})

    return calidad.decidir(trabajo, ejercicio, cual, el.get("anoto") or el["nombre"], con_lo_de_hoy)


def _exigir_lo_mismo(visto: Registro, vio: str) -> None:
    if vio != visto["huella"]:
        raise NoSeAplica(CAMBIO)


def _quien_la_revisa(revisor: str, firma: str) -> Registro:
    """Un socio del despacho, por su número; sin despacho, alguien de fuera, por su nombre."""
    if firma == SIN_DESPACHO:
        nombre = _escrito(revisor, 3, NOMBRE, "Escribe el nombre de quien la revisa.")
        return {"persona_id": calidad.DE_FUERA, "nombre": nombre}
    socio = el_socio(revisor)
    return {"persona_id": socio["id"], "nombre": socio["nombre"] or TITULAR_SIN_NOMBRE}


def decidir(trabajo: Path, ejercicio: str, lleva: str, revisor: str, razon: str, vio: str) -> None:
    if lleva not in ("si", "no"):
        raise Falla("Di si lleva revisión de calidad.")
    if lleva == "si" and not revisor:
        raise Falla("Elige quién la revisa.")
    razon, el = _la_razon(razon), firmado_por_el(trabajo, ejercicio)
    quien = _quien_la_revisa(revisor, el["persona_id"]) if lleva == "si" else None

    def arma(hoy: Registro) -> Registro:
        if hoy["situacion"] == "terminada":
            raise NoSeAplica("La revisión de calidad ya se terminó.")
        _exigir_lo_mismo(hoy, vio)
        if quien and (por_que := por_que_no(quien, hoy["excluye"]) or _amenaza(trabajo, ejercicio, quien)):
            raise Falla(f"{quien['nombre']} no puede revisarla: {por_que}.")
        sabia = {una["clave"]: una["texto"] for una in hoy["propuesta"]["razones"]}
        # La que alguien terminó y ya no vale: sin decir que se sabía, ésta parecería de antes de saberlo.
        terminada = hoy["suyo"].get("terminada")
        supo = {"supo": terminada["fecha"]} if terminada else {}
        ya_fechado = {"ya_fechado": True} if hoy["fechado"] else {}
        suyo = {"revisor": quien} if quien else {}
        return {"lleva": lleva, "razon": razon, **suyo, "sabia": sabia, **supo, **ya_fechado, **el}

    _anotar(trabajo, ejercicio, "decision", el, arma)


def _amenaza(trabajo: Path, ejercicio: str, quien: Registro) -> str | None:
    abiertas = independencia.leer(trabajo, ejercicio).get("abiertas") or []
    tiene = any(str(una.get("persona")) == quien["persona_id"] for una in abiertas)
    return "anotó una amenaza con esta empresa que falta decidir" if tiene else None


def _exigir_en_revision(hoy: Registro) -> None:
    if hoy["situacion"] != "en_revision":
        raise NoSeAplica("Esta auditoría ya no espera tu revisión de calidad.")


def terminar(trabajo: Path, ejercicio: str, conclusion: str, vio: str) -> None:
    falta = "Escribe tu conclusión: qué revisaste y si algo te preocupa."
    conclusion = _escrito(conclusion, 20, CONCLUSION, falta)
    with calidad.como_se_sabia(momento(trabajo)["fecha"]) if en_otra_compu() else nullcontext():
        _terminar(trabajo, ejercicio, conclusion, vio)


def _terminar(trabajo: Path, ejercicio: str, conclusion: str, vio: str) -> None:
    el, vistos = revisado_por_el(trabajo, ejercicio), dict[str, str]()

    def arma(hoy: Registro) -> Registro:
        _exigir_en_revision(hoy)
        _exigir_lo_mismo(hoy, vio)
        sin_marcar = [uno["clave"] for uno in hoy["puntos"] if uno["estado"] == "sin_revisar"]
        vistos.update({uno["clave"]: uno["huella"] for uno in hoy["puntos"]})
        vio_de_todas = {
            "puntos": {clave: suya for clave, suya in vistos.items() if clave in DE_TODAS},
            "papeles": hoy["papeles"],
        }
        return {
            "conclusion": conclusion,
            "sin_marcar": sin_marcar,
            **vio_de_todas,
            "de": hoy["suyo"]["decision"]["fecha"],
            "con": hoy["suyo"]["decision"],
            **el,
        }

    _anotar(trabajo, ejercicio, "terminada", el, arma)
    # Aparte: de algunos puntos cada compu ve lo suyo, y la revisión terminada es de todas. De la que ya estaba anotada vale lo de entonces.
    if vistos:
        calidad.decidir(trabajo, ejercicio, "vistos", el["nombre"], lambda _: {"de": el["fecha"], "puntos": vistos})


def revisar(trabajo: Path, ejercicio: str, punto: str, nota: str, vio: str) -> None:
    nota, el = " ".join(nota.split())[:NOTA], revisado_por_el(trabajo, ejercicio)

    def arma(hoy: Registro) -> Registro:
        _exigir_en_revision(hoy)
        suyo = next((uno for uno in hoy["puntos"] if uno["clave"] == punto), None)
        if suyo is None:
            raise Falla("Ese punto no es de la revisión de calidad.")
        _exigir_lo_mismo(suyo, vio)
        return {"punto": punto, "nota": nota, "vio": vio, **el}

    _anotar(trabajo, ejercicio, f"{calidad.PUNTO}{punto}/{el['fecha']}", el, arma)


def planeacion(trabajo: Path, ejercicio: str, razon: str, vio: str) -> None:
    razon, el = _la_razon(razon, "Escribe en una línea qué revisaste."), firmado_por_el(trabajo, ejercicio)

    def arma(hoy: Registro) -> Registro:
        suya = hoy["planeacion"]
        if suya["falta"]:
            raise NoSeAplica(f"Todavía falta {enumerar(suya['falta'])}: se decide al preparar la auditoría.")
        _exigir_lo_mismo(suya, vio)
        return {
            "razon": razon,
            "vio": vio,
            "aprobo": {c: suya[c] for c in ("materialidad", "riesgos", "programa")},
            **el,
        }

    _anotar(trabajo, ejercicio, "planeacion", el, arma)


def equipo(trabajo: Path, ejercicio: str, razon: str, desde: str, vio: str) -> None:
    """`desde` en blanco: la firma desde este año."""
    razon, ano = _la_razon(razon), int(desde) if desde.isdecimal() else int(ejercicio)
    if not PRIMER_ANO <= ano <= int(ejercicio):
        raise Falla("Di desde qué año firmas esta empresa.")
    el = firmado_por_el(trabajo, ejercicio)

    def arma(hoy: Registro) -> Registro:
        _exigir_lo_mismo(hoy["equipo"], vio)
        return {"razon": razon, "vio": vio, "desde": ano, "gente": hoy["equipo"]["gente"], **el}

    _anotar(trabajo, ejercicio, "equipo", el, arma)


def familiaridad(trabajo: Path, ejercicio: str, razon: str, vio: str) -> None:
    razon, el = _la_razon(razon), firmado_por_el(trabajo, ejercicio)

    def arma(hoy: Registro) -> Registro:
        suya = hoy["familiaridad"]
        _exigir_lo_mismo(suya, vio)
        if not suya["aviso"]:
            raise Falla("Con los años que lleva el socio, no hay nada que decidir.")
        return {"razon": razon, "anos": suya["anos"], **el}

    _anotar(trabajo, ejercicio, "familiaridad", el, arma)


def junta(trabajo: Path, ejercicio: str, cual: str, asistieron: str, minuta: str, quien: str) -> None:
    """La anota cualquiera del equipo. Otra vez, toma el lugar de la de antes; su sello se queda."""
    if cual not in JUNTAS:
        raise Falla("Esa junta no es de las del equipo.")
    asistieron = _escrito(asistieron, 3, ASISTIERON, "Escribe quiénes estuvieron.")
    minuta = minuta.strip()[:MINUTA]
    _escrito(minuta, 20, MINUTA, "Escribe en unas líneas lo que salió.")
    nombre = la_persona("Eso lo anota una persona, desde la aplicación.").nombre(quien) or "Alguien del equipo"
    el = {"nombre": nombre, "fecha": momento(trabajo)["fecha"]}
    dicha = {"asistieron": asistieron, "minuta": minuta, **el}
    _anotar(trabajo, ejercicio, f"junta {cual}", el, lambda _: dicha)
