"""Lo que ningún informe se fecha sin tener: quién lo firma, su materialidad, su carta de encargo, los hechos posteriores y,
aprobados, los papeles que lo sostienen."""

from collections.abc import Sequence
from typing import Any

from dudas.cliente.palabras import enumerar
from expediente import materialidad as materialidades
from expediente.auditable import no_se_acepto
from expediente.de_un_papel import el_papel
from expediente.derechos import SIN_DESPACHO
from expediente.dias import dia
from expediente.firma import llego_de_otra, ya_no_es_socio
from expediente.pendientes import las_cifras
from firma.caso import Caso, Dicho, falta_que_llegue, quien_lo_aprueba

POSTERIORES = "hechos posteriores"
SE_NOMBRAN = 3


def quien_firma(caso: Caso) -> Dicho:
    firma = caso.la_firma
    falta = "falta decir quién firma esta auditoría (NIA 220 (Revisada), párrafo 13)"
    if not firma.get("persona_id"):
        return Dicho(impide=[falta])
    nombre = firma.get("nombre") or "quien la firmaba"
    if not caso.fechado and llego_de_otra(caso.trabajo, caso.ejercicio):
        return Dicho(impide=[f"{nombre} la firmaba en otra compu: {falta}"])
    if ya_no_es_socio(caso.trabajo, caso.ejercicio, firma):
        # Quien la firmaba por su cuenta y entró al despacho sí puede serlo.
        return Dicho(
            impide=[
                falta
                if firma.get("persona_id") == SIN_DESPACHO
                else f"{nombre} no es socio del despacho o no tiene acceso: {falta}"
            ]
        )
    return Dicho()


def materialidad(caso: Caso) -> Dicho:
    if not caso.materialidad:
        return Dicho(impide=["falta decidir la materialidad (NIA 320, párrafo 10)"])
    otra = materialidades.por_decidir(caso.trabajo, caso.ejercicio)
    if not otra or las_cifras(otra) == las_cifras(caso.materialidad):
        return Dicho()
    cifras = materialidades.en_palabras(otra).rstrip(".")
    return Dicho(
        mas=[
            f"el asistente recomienda cambiar la materialidad y nadie lo ha decidido: {cifras} (NIA 320, párrafos 12 y 13)"
        ]
    )


def carta(caso: Caso) -> Dicho:
    anotada = caso.avance["fechas"].get("carta") or {}
    if caso.fechado or dia(anotada.get("fecha")) or no_se_acepto(caso.trabajo, caso.ejercicio):
        return Dicho()
    return Dicho(impide=["falta anotar que ya se firmó la carta de encargo (NIA 210, párrafo 10)"])


def posteriores(caso: Caso) -> Dicho:
    papel, norma = el_papel(caso.papeles_de_todas, POSTERIORES), "NIA 560, párrafo 6"
    if papel is None:
        return Dicho(
            impide=[f"el papel “Hechos posteriores” no está en el alcance: hay que pedírselo al asistente ({norma})"]
        )
    if papel.get("estado") == "revisado":
        return Dicho()
    falta = caso.o_que_llegue(papel, f"“{papel['nombre']}” todavía no lo aprueba {quien_lo_aprueba(papel)}")
    return Dicho(impide=[f"{falta} ({norma})"], en="papeles")


def _nombrados(papeles: Sequence[str]) -> str:
    return enumerar([f"“{nombre}”" for nombre in papeles], SE_NOMBRAN)


def _cual(papel: dict[str, Any]) -> tuple[str, str]:
    return str(papel.get("rubro", "")), str(papel.get("papel") or papel.get("nombre"))


def _de_un_riesgo(caso: Caso) -> set[tuple[str, str]]:
    """Los que responden a un riesgo significativo, aprobados o no."""
    dichos: dict[str, Any] = (caso.dichos.get("evidencia") or Dicho()).datos or {}
    riesgos = (dichos.get("riesgos") or {}).get("riesgos") or []
    return {_cual(uno) for riesgo in riesgos if riesgo["significativo"] for uno in riesgo["respuesta"]}


def papeles(caso: Caso) -> Dicho:
    """Va después de las demás: el que otra ya nombró no se dice dos veces."""
    ya = " ".join(frase for dicho in caso.dichos.values() for frase in dicho.impide)
    en_camino = [] if caso.fechado else caso.aprobados_en_camino
    sin_decir = [p for p in caso.papeles_de_todas if p.get("estado") != "revisado" and f"“{p['nombre']}”" not in ya]
    faltan, por_llegar = [p for p in sin_decir if p not in en_camino], [p for p in sin_decir if p in en_camino]
    esperan, de_riesgo = [p for p in faltan if p.get("estado") == "listo" and p.get("primera_firma")], _de_un_riesgo(
        caso
    )
    al_socio = [str(p["nombre"]) for p in esperan]
    sin_aprobar = [str(p["nombre"]) for p in faltan if _cual(p) in de_riesgo and p not in esperan]
    impide, ninguno = [], not any(p.get("estado") == "revisado" for p in caso.papeles_de_todas)
    if ninguno and not en_camino:
        impide.append("todavía no hay ningún papel aprobado (NIA 330, párrafo 26)")
    if al_socio:
        que = "espera que lo" if len(al_socio) == 1 else "esperan que los"
        impide.append(f"{_nombrados(al_socio)} {que} apruebe quien firma (NIA 220 (Revisada), párrafo 31)")
    if sin_aprobar:
        responden = (
            "que responde a un riesgo significativo"
            if len(sin_aprobar) == 1
            else "que responden a riesgos significativos"
        )
        impide.append(f"falta aprobar {_nombrados(sin_aprobar)}, {responden} (NIA 330, párrafo 21)")
    # A quien ya los aprobó no se le dice que falta aprobarlos.
    detiene = ninguno or any(p.get("primera_firma") or _cual(p) in de_riesgo for p in por_llegar)
    llega = [falta_que_llegue(por_llegar)] if por_llegar else []
    return Dicho(impide=[*impide, *(llega if detiene else [])], mas=[] if detiene else llega)
