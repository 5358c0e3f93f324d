"""Quién firma cada ejercicio de una auditoría."""

import re
from collections.abc import Mapping
from pathlib import Path
from typing import Any

from expediente import Falla, alta, avance, independencia, sellos
from expediente.alta import Alta, Ejercicio, SocioQueFirma
from expediente.comprobados import Decide
from expediente.derechos import SIN_DESPACHO, si_la_firma
from expediente.persona import en_otra_compu, la_persona, por_su_cuenta

PERSONA = re.compile(r"titular|p[0-9a-f]{8}|p[0-9]+")
CLASE: Decide = "poner_socio"
TITULAR_SIN_NOMBRE = "quien administra la licencia"
"""Como ven los demás al titular que todavía no dice cómo se llama."""
SIN_SOCIO = (
    "Esta auditoría todavía no dice qué socio la firma: lo pone el encargado o un socio, en “Lo que espera de ti”."
)

DE_UN_DESPACHO = (
    "Esta auditoría es de un despacho, y la firma uno de sus socios: conecta esta compu con él en “Tu cuenta”."
)
LLEGO_DE_OTRA = (
    "Esta auditoría llegó de otra compu, donde la firmaba {nombre}. Si la firmas tú, dilo antes en ésta: en “Antes de firmar”, pica"
    " “La firmo yo”."
)


def socio_de(firma: Mapping[str, Any]) -> dict[str, Any]:
    """Lo que de ella se sella."""
    return {"id": firma.get("persona_id"), "nombre": firma.get("nombre", "")}


def la_de(trabajo: Path, ejercicio: str) -> SocioQueFirma:
    """Quién la firma ese año; vacía si todavía no se dice."""
    return alta.del_ano(trabajo, ejercicio).get("socio_firma") or {}


def decide_como_socio(trabajo: Path, ejercicio: str, cuenta: dict[str, Any]) -> bool:
    """
    Lo del socio lo decide quien la firma; otro socio, sólo mientras nadie la firme: quien ya no es socio, o la firmaba por su cuenta
    antes de entrar al despacho, cuenta como nadie.
    """
    suya = la_de(trabajo, ejercicio)
    if cuenta.get("rol") != "socio":
        return False
    nadie = (suya.get("persona_id") or SIN_DESPACHO) == SIN_DESPACHO
    return nadie or bool(si_la_firma(cuenta, suya)) or ya_no_es_socio(trabajo, ejercicio, suya)


def sin_despacho(trabajo: Path, ejercicio: str) -> bool:
    """La firma quien usa esta compu, que trabaja por su cuenta. Falla si es de un despacho, aunque aquí esté su carpeta."""
    if not por_su_cuenta():
        return False
    if la_de(trabajo, ejercicio).get("persona_id", SIN_DESPACHO) != SIN_DESPACHO or sellos.con_una_cuenta(trabajo):
        raise Falla(DE_UN_DESPACHO)
    return True


def llego_de_otra(trabajo: Path, ejercicio: str) -> bool:
    """Quien la firma sin despacho no lo dijo en esta compu: aquí puede ser otra persona."""
    if la_de(trabajo, ejercicio).get("persona_id") != SIN_DESPACHO or not sellos.se_comprueban():
        return False
    suyos = [*(sellos.de(trabajo, CLASE, ejercicio=ejercicio) or ())]
    return not suyos or "recibido" in suyos[-1]


def quien_trabaja_solo(trabajo: Path, ejercicio: str) -> str | None:
    """Cómo se llama quien la firma sin despacho; None si aquí hay uno. Sin cuenta, es quien lo dijo en esta misma compu."""
    if en_otra_compu() or not sin_despacho(trabajo, ejercicio):
        return None
    nombre = str(la_de(trabajo, ejercicio).get("nombre"))
    if llego_de_otra(trabajo, ejercicio):
        raise Falla(LLEGO_DE_OTRA.format(nombre=nombre))
    return nombre


def como_se_llama(trabajo: Path, ejercicio: str, firma: SocioQueFirma) -> SocioQueFirma:
    """Esa persona, con el nombre que hoy tiene en su despacho: en el alta quedó el de cuando se puso."""
    personas = independencia.leer(trabajo, ejercicio).get("personas") or []
    nombre = next((una.get("nombre") for una in personas if una.get("id") == firma.get("persona_id")), None)
    return {**firma, "nombre": nombre} if nombre else firma


def alta_de_hoy(trabajo: Path, ejercicio: str) -> Alta:
    """El alta, con quien firma ese año como hoy se llama."""
    suya = alta.leer(trabajo)
    del_ano = alta.de_ese_ano(suya, ejercicio)
    firma = del_ano.get("socio_firma")
    if not firma:
        return suya
    de_hoy: Ejercicio = {**del_ano, "socio_firma": como_se_llama(trabajo, ejercicio, firma)}
    return {**suya, "ejercicios": {**suya["ejercicios"], ejercicio: de_hoy}}


def la_del_informe(trabajo: Path, ejercicio: str) -> SocioQueFirma:
    """A quién se nombra como quien lo firma."""
    return como_se_llama(trabajo, ejercicio, quien_lo_firma(trabajo, ejercicio))


def quien_lo_firma(trabajo: Path, ejercicio: str) -> SocioQueFirma:
    """Con el nombre de entonces. El que llega con el informe ya fechado decide lo que falte, pero no lo firmó."""
    del_ano = alta.del_ano(trabajo, ejercicio)
    suya, antes = del_ano.get("socio_firma") or {}, del_ano.get("firmaron") or []
    if antes and (cuando := (avance.leer(trabajo, ejercicio)["legajo"].get("fechado") or {}).get("anotado")):
        suya = next((una for una in antes if str(una.get("hasta") or "") > cuando), suya)
    return suya


def ya_no_es_socio(trabajo: Path, ejercicio: str, firma: SocioQueFirma) -> bool:
    """Se fue del despacho, o ya tiene otro papel. Sin saber quiénes son, sigue siendo; el informe ya fechado es de quien lo fechó."""
    socios = independencia.leer(trabajo, ejercicio).get("socios")
    fuera = isinstance(socios, list) and str(firma.get("persona_id")) not in socios
    return fuera and not avance.leer(trabajo, ejercicio)["legajo"].get("fechado")


def el_responsable(trabajo: Path, ejercicio: str) -> str:
    """Su nombre en lo que sale del despacho; vacío si falta decir quién la firma."""
    suya = la_del_informe(trabajo, ejercicio)
    return "" if ya_no_es_socio(trabajo, ejercicio, suya) else str(suya.get("nombre") or "")


def queda(trabajo: Path, ejercicio: str, del_ano: Ejercicio, firma: SocioQueFirma) -> None:
    """
    Si hubo otro antes, queda anotado quién era: como está escrito, que si algo cortó esto después de sellarse él ya no cuenta.
    Quien se puso en otra compu trae los que ahí se sabían: ésta pudo unirse después, o estar apagada.
    """
    antes = alta.ALTA.como_esta(trabajo)["ejercicios"].get(ejercicio, {}).get("socio_firma") or {}
    suyos: list[dict[str, Any]] = [{**una} for una in del_ano.get("firmaron") or []]
    if antes.get("persona_id") and antes["persona_id"] != firma.get("persona_id"):
        suyos.append({**antes, "hasta": firma.get("desde", "")})
    # Quien firmaba trae dentro a los de antes, para las demás compus: aquí van sueltos, también los que así juntó una versión vieja.
    sueltos = [SocioQueFirma(**una) for una in [*suyos, *firma.get("firmaron", [])]]
    for una in sueltos:
        una.pop("firmaron", None)
    if todos := {(una.get("persona_id"), una.get("desde")): una for una in sueltos}:
        del_ano["firmaron"] = sorted(todos.values(), key=lambda una: str(una.get("hasta")))
    del_ano["socio_firma"] = firma


def poner(trabajo: Path, ejercicio: str, socio: dict[str, str], quien: str, razon: str | None) -> SocioQueFirma:
    """También queda quién lo puso. Con cuándo, las demás compus de la auditoría saben cuál es el último."""
    quien = la_persona().nombre(quien)
    with alta.cambiar(trabajo) as suya:
        cuando = sellos.momento(trabajo)
        firma: SocioQueFirma = {
            "persona_id": socio["id"],
            "nombre": socio["nombre"],
            "puso": quien,
            "desde": cuando["fecha"],
        }
        # Ya con el de antes a la vista: desde que se sella, sólo cuenta el nuevo.
        sellos.sellar(trabajo, CLASE, quien, {"ejercicio": ejercicio, "socio": socio_de(firma)}, cuando)
        if razon:
            firma["razon"] = razon
        del_ano = suya["ejercicios"][ejercicio]
        queda(trabajo, ejercicio, del_ano, firma)
        if firmaron := del_ano.get("firmaron"):
            firma["firmaron"] = firmaron
        return firma


def revisar_persona(persona: str) -> str:
    if not PERSONA.fullmatch(persona):
        raise Falla("Elige uno de los socios del despacho.")
    return persona
