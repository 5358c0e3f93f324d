"""Aprobar un papel: una persona responde por esa versión, con lo que tenga abierto."""

from contextlib import suppress
from dataclasses import dataclass
from pathlib import Path
from typing import Any

from expediente import Falla, alcance, alta, aprobaciones, avance, mejoras, riesgos, sellos
from expediente.candado import candado
from expediente.del_ano import DelAno
from expediente.derechos import puede, si_la_firma
from expediente.dias import dia, larga
from expediente.firma import decide_como_socio, la_de
from expediente.independencia import es_la_misma
from expediente.nombres import plano
from expediente.papel import Firma, Papel
from expediente.pendientes import del_papel
from expediente.persona import la_persona, por_su_cuenta
from expediente.tiempos import la_que_sigue, minutos
from firma.la_revisa import la_revisa
from fuentes.ligas.recoger import exigir_que_no_falte, recoger
from papeles.hechura import entregas
from papeles.revision import aprobados, huellas
from papeles.revision import tiempo as revision
from papeles.revision.aprobacion import Aprobacion, Aprobada, ParaElAsistente, Respuesta

NOTA = 2000
# Lo que tarda en saberlo la nube cuando hay internet, en minutos.
EN_CAMINO = 10
LO_CORRIGIO = (
    "“{papel}” lo corrigió {quien}: quien corrige un papel no lo aprueba él mismo. Que lo apruebe otra persona"
    " del equipo (el encargado, por ejemplo)."
)
SIN_NADIE_MAS = "“{papel}” lo corrigió {quien}, y nadie más lo ha revisado: se aprueba con una nota que diga por qué así queda bien."
OTRA_VERSION = "Este papel cambió desde que lo abriste. Ábrelo otra vez para decidir con la versión nueva."
OTRO_PENDIENTE = (
    "Mientras lo revisabas, este papel tuvo otro pendiente: {cuales}. Ábrelo otra vez para verlo antes de aprobarlo."
)
YA_FECHADO = "Ya está aprobado, y con el informe fechado así se queda. Para que cuente, cierra el legajo desde la compu que lo hizo."
LO_FIRMA_EL_SOCIO = "Lo firma el socio que firma, desde su cuenta."
FIRMA_EL_SOCIO = "firma_el_socio"
LO_APRUEBA = "Lo aprueba el encargado o el socio de la auditoría."
REVISA_SU_CALIDAD = "Revisas la calidad de esta auditoría, y quien aprueba un papel ya no puede. Lo aprueba su equipo."


@dataclass(frozen=True, kw_only=True)
class DeLejos(Aprobacion):
    """La que se decidió en otra compu o en un celular, y se aplica aquí."""

    rapido: bool = False
    """Allá lo revisó muy aprisa."""
    segundos: Any = 0
    """Cuánto lo tuvo abierto allá."""
    decidida: str = ""
    """Cuándo, según su compu."""
    otra_vez: bool = False
    """Ya está aprobado, y las demás compus no pueden saber por quién."""


def _revisar(trabajo: Path, ejercicio: str, del_ano: DelAno, papel: Papel, otra_vez: bool) -> bool:
    """Contesta si su firma es la primera de dos: falta la del socio."""
    # Uno que alguien cambió después de aprobarse se aprueba otra vez.
    for _ in aprobados.cambiados(trabajo, ejercicio, [papel]):
        aprobados.como_listo(papel)
    if papel["estado"] == "revisado" and not otra_vez:
        raise Falla("Ese papel ya está aprobado.", por="ya_aprobado")
    # El que se aprobó a tiempo quedaría como aprobado después.
    if papel["estado"] == "revisado" and del_ano["legajo"].get("fechado"):
        raise Falla(YA_FECHADO, por="ya_aprobado")
    if papel["estado"] not in ("listo", "revisado"):
        raise Falla("Sólo se aprueba un papel terminado.")
    cuenta = la_persona().cuenta
    es_quien_firma = (
        decide_como_socio(trabajo, ejercicio, cuenta) if cuenta else bool(si_la_firma(None, la_de(trabajo, ejercicio)))
    )
    if papel.get("primera_firma") and not es_quien_firma:
        raise Falla(LO_FIRMA_EL_SOCIO, por=FIRMA_EL_SOCIO)
    # Si la llevan varias compus ya lo vio la aplicación.
    if not puede("aprobar", cuenta, ["sola"]):
        raise Falla(LO_APRUEBA)
    # Con un clic dejaría de poder revisarla, y en un despacho chico no hay otro.
    if la_revisa(trabajo, ejercicio, cuenta):
        raise Falla(REVISA_SU_CALIDAD)
    avance.exigir_abierto(del_ano)
    # Lo de un riesgo significativo lleva dos, donde alguien puede dar la segunda: en un despacho, aunque falte decir quién firma. En la
    # de prueba no se pregunta.
    lleva_dos = (
        alcance.de_riesgo(trabajo, ejercicio, papel)
        or riesgos.prueba_uno_significativo(trabajo, ejercicio, del_ano, papel)
        or aprobaciones.empezo_con_dos(trabajo, ejercicio, papel)
    )
    hay_quien = la_de(trabajo, ejercicio) or not alta.leer(trabajo).get("prueba")
    falta_el_socio = bool(lleva_dos and cuenta and hay_quien) and not es_quien_firma
    # Lo ya aprobado no regresa a esperar una firma.
    if falta_el_socio and papel["estado"] == "revisado":
        raise Falla(LO_FIRMA_EL_SOCIO, por=FIRMA_EL_SOCIO)
    return falta_el_socio


def nota_de(quien: str, fecha: str, ids: list[str], nota: str, reviso: str = "") -> str:
    """Lo que queda escrito junto al papel. `reviso`: quien puso la primera de dos firmas."""
    suyo = dia(fecha)
    quienes = (
        f"Revisado por {reviso} y aprobado por {quien}"
        if reviso and reviso != quien
        else f"Revisado y aprobado por {quien}"
    )
    dicha = f"{quienes} el {larga(suyo) if suyo else fecha}"
    if ids:
        cuantos = "1 pendiente abierto" if len(ids) == 1 else f"{len(ids)} pendientes abiertos"
        dicha += f", con {cuantos} ({', '.join(ids)})"
    return f"{dicha}." + (f" Nota de su revisión: “{nota.rstrip('. ')}”." if nota else "")


def _de_su_revision(trabajo: Path, papel: Papel) -> str:
    """Su salvedad, que también lee quien pone la segunda firma. La nota de uno que ya se había firmado habla de esa firma."""
    nota = str(papel.get("nota") or "")
    ya_se_firmo = nota == aprobaciones.NO_CONSTA or aprobaciones.lo_que_se_aprobo(trabajo, str(papel.get("corrida")))
    return "" if ya_se_firmo else nota


def _para_el_asistente(cambio: dict[str, Any]) -> ParaElAsistente:
    return {"mensaje": cambio["mensaje"], "visible": cambio["visible"]} if cambio.get("mensaje") else {}


def mensaje(papel: Papel, quien: str, nota: str) -> ParaElAsistente:
    """Lo que se le dice al asistente de la nota con que alguien lo aprobó."""
    nombre, rubro = papel["nombre"], papel["rubro"]
    return {
        "mensaje": f"[Aprobación] {quien} aprobó “{nombre}” (rubro {rubro}) con esta nota de revisión: “{nota}”."
        " Si pide un cambio o contradice lo que concluyó el papel, revísala contra su evidencia y la norma antes de"
        " aplicarla; si choca con algo, no la apliques: avísale a la persona con `correcciones.py avisar` (origen"
        " aprobacion), con qué choca y con qué fuente. Si pide cambiar el papel, el"
        " papel vuelve a “Para revisar” con el cambio. Si es para el año que sigue, éste se queda como está: déjalo donde se lea"
        " entonces, en la ficha de la empresa, en su plantilla o en su instructivo (SISTEMA, C.6). Si sólo es una observación, no hay"
        " nada que hacer.",
        "visible": f"Aprobé “{nombre}”, con esta nota: {nota}",
    }


def _lo_corrigio(trabajo: Path, ejercicio: str, papel: Papel, quien: str) -> bool:
    """
    Su versión, arreglada a mano, es la que se entregó ese año, y nadie más la ha aprobado desde entonces. Deshacer la mejora regresa
    la plantilla, no lo que se entregó.
    """
    cual = plano(papel["rubro"]), plano(papel["nombre"])

    def es_suyo(uno: dict[str, Any]) -> bool:
        return (plano(uno.get("rubro", "")), plano(uno.get("papel", ""))) == cual

    arreglos = [
        resultado["fecha"]
        for una in mejoras.todas(trabajo).values()
        for comentario, resultado in [(una["comentario"], una.get("resultado", {}))]
        if es_suyo(comentario)
        and comentario.get("ejercicio", ejercicio) == ejercicio
        and comentario.get("via") == "mejorado"
        and es_la_misma(trabajo, comentario["quien"], quien)
        and (resultado.get("estado") == "papel" or "entrega" in resultado.get("destinos", []))
    ]
    # Casi nadie arregla el papel que aprueba: lo que aprobaron los demás se lee sólo entonces.
    de_otros = aprobaciones.todas(trabajo, ejercicio) if arreglos else []
    fechas = [una["fecha"] for una in de_otros if es_suyo(una) and not es_la_misma(trabajo, una["quien"], quien)]
    return max(arreglos, default="") > max(fechas, default="")


def _cuando(trabajo: Path, papel: Papel, decidida: str) -> sellos.Momento:
    """
    Lo que se aprobó sin internet la nube lo sabe después, quizá ya fechado el informe: se aprobó cuando dice su compu. Nunca fue
    antes que el papel, diga lo que diga ese reloj.
    """
    desde = str(papel.get("desde") or "")
    cuando = sellos.momento(trabajo, desde)
    if (minutos(decidida, cuando["fecha"]) or 0) <= EN_CAMINO:
        return cuando
    return {"fecha": min(cuando["fecha"], max(decidida, la_que_sigue(desde))), "fecha_de": "compu_sin_red"}


def aprobar(trabajo: Path, ejercicio: str, dada: Aprobacion, normal: Path | None = None) -> Respuesta:
    """
    Muy aprisa, o sin abrir ninguna fuente, se le pregunta antes. `normal` es el archivo con lo que suele tomar cada papel. Quien lo
    corrigió lo aprueba sólo `de_todos_modos`, y su nota dice por qué.
    """
    quien = la_persona("Un papel lo aprueba una persona, desde la aplicación.").nombre(dada.quien)
    nota = " ".join(dada.nota.split())[:NOTA]
    lejos = dada if isinstance(dada, DeLejos) else None
    if not quien:
        raise Falla("Escribe quién lo revisó.")
    # Nadie cambia el papel, sus pendientes ni su aprobación mientras se decide.
    with candado(trabajo):
        with avance.cambiar(trabajo, ejercicio) as del_ano:
            papel = avance.el_papel(del_ano, dada.rubro, dada.nombre)
            falta_el_socio = _revisar(trabajo, ejercicio, del_ano, papel, bool(lejos and lejos.otra_vez))
            if dada.corrida is not None and dada.corrida != papel.get("corrida"):
                return {"error": OTRA_VERSION, "otraVersion": True}
            with suppress(OSError):
                recoger(trabajo, papel.get("corrida"))
            with suppress(OSError):
                exigir_que_no_falte(trabajo, papel.get("corrida"), de_lejos=bool(lejos))
            if entregas.papel_de(trabajo, papel.get("corrida")) is None:
                raise Falla("No encontré su entrega en la carpeta de trabajo: sin ella no hay qué aprobar.")
            cambio = huellas.cambio_fuera(trabajo, ejercicio, papel)
            if cambio:
                return {"error": cambio["texto"], "cambio": cambio["id"], **_para_el_asistente(cambio)}
            entregado = aprobados.lo_entregado(trabajo, str(papel.get("corrida")))
            if dada.vio is not None and not aprobados.dice_lo_mismo(
                trabajo, str(papel.get("corrida")), dada.vio, entregado
            ):
                return {"error": OTRA_VERSION, "otraVersion": True}
            abiertos = del_papel(trabajo, ejercicio, papel["rubro"], papel["nombre"])
            nuevos = [
                f"{p['id']}, “{p['titulo']}”"
                for p in abiertos
                if dada.vistos is not None and p["id"] not in dada.vistos
            ]
            if nuevos:
                return {"error": OTRO_PENDIENTE.format(cuales="; ".join(nuevos))}
            corrigio = _lo_corrigio(trabajo, ejercicio, papel, quien)
            if corrigio and not (dada.de_todos_modos and nota):
                frase = SIN_NADIE_MAS if por_su_cuenta() else LO_CORRIGIO
                return {"error": frase.format(papel=papel["nombre"], quien=quien), "corrigio": quien}
            segundos = revision.del_papel(trabajo, ejercicio, str(papel.get("corrida")))
            aprisa = revision.muy_aprisa(segundos, papel["nombre"], normal, dada.sin_abrir)
            duda = revision.por_confirmar(aprisa, dada.sin_fuentes)
            if duda and not dada.confirmado:
                return duda
            ids, cuando = [p["id"] for p in abiertos], _cuando(trabajo, papel, lejos.decidida if lejos else "")
            firma: Firma = {
                **cuando,
                "rubro": str(papel["rubro"]),
                "papel": papel["nombre"],
                "corrida": papel.get("corrida"),
                "quien": quien,
                "pendientes": ids,
            }
            if nota:
                firma["nota"] = nota
            if corrigio:
                firma["corrigio"] = True
            if lejos:
                firma["a_distancia"] = True
            firma["huella"] = next(iter(entregado.values()))
            dicha = nota_de(quien, cuando["fecha"], ids, nota, (papel.get("primera_firma") or {}).get("quien") or "")
            suya = _de_su_revision(trabajo, papel) if falta_el_socio else ""
            aprobados.sellar(trabajo, ejercicio, firma, dicha, entregado, primera=falta_el_socio)
            queda = ("listo", "primera_firma") if falta_el_socio else ("revisado", "aprobacion")
            avance.poner_estado(papel, queda[0], nota=f"{dicha}\n{suya}".strip(), **{queda[1]: firma})
            papel["desde"] = cuando["fecha"]
        # Ya está aprobado. Al volver a abrir el avance queda su renglón.
        with avance.cambiar(trabajo, ejercicio):
            pass
        # Lo que se tardó no deshace lo aprobado.
        with suppress(Falla, OSError):
            fue_aprisa = lejos.rapido if lejos else bool(aprisa)
            segundos = revision.aprobado(
                trabajo, ejercicio, str(papel.get("corrida")), fue_aprisa, lejos.segundos if lejos else 0
            )
            if normal:
                revision.aprender(normal, papel["nombre"], segundos)
    dicho = mensaje(papel, quien, nota) if nota else ParaElAsistente()
    hecho: Aprobada = {"ok": True, **dicho}
    if falta_el_socio:
        hecho["falta_el_socio"] = True
    return hecho
