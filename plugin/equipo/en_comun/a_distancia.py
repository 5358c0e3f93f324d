"""Lo de toda la auditoría que alguien decidió sin tenerla en su compu: viendo su copia, o en su celular.

La compu que la lleva lo aplica, pero no es quien lo decidió, y la nube no lo guarda a su nombre. Por eso su versión lleva la
decisión como salió de la cuenta de esa persona (`prueba`): de ésa la nube sí sabe de quién es, y aquí se compara qué dice.
"""

from collections.abc import Callable
from typing import Any

from equipo.en_comun.auditable import SE_PUEDE
from equipo.en_comun.calidad import PUNTO
from equipo.en_comun.firma import SOCIO
from equipo.en_comun.incorrecciones import SIN_CORREGIR
from equipo.en_comun.marcha import DEL_SOCIO
from equipo.en_comun.nombres import DECIDIDA
from expediente.correcciones import dejar_fuera
from expediente.materialidad import en_palabras
from expediente.pendientes import las_cifras

Decision = dict[str, Any]
Valor = dict[str, Any]


def _mismo(uno: Any, otro: Any) -> bool:
    """Al anotarse se junta en un renglón, y se corta si es muy largo."""
    dicho, escrito = (" ".join(str(texto or "").split()) for texto in (uno, otro))
    return bool(dicho) and (dicho == escrito or (len(dicho) >= 1000 and escrito.startswith(dicho)))


def _la_decision(valor: Valor, decision: Decision) -> bool:
    objeto, revisor = decision["objeto"], (valor.get("revisor") or {}).get("persona_id")
    eligio = objeto.get("revisor") if objeto.get("lleva") == "si" else None
    return (valor["lleva"], revisor) == (objeto.get("lleva"), eligio) and _mismo(valor["razon"], decision.get("razon"))


def _la_planeacion(valor: Valor, decision: Decision) -> bool:
    return valor["vio"] == decision["vio"].get("huella") and _mismo(valor["razon"], decision.get("razon"))


def _el_equipo(valor: Valor, decision: Decision) -> bool:
    desde = decision["objeto"].get("desde") or decision["ejercicio"]
    return str(valor["desde"]) == str(desde) and _la_planeacion(valor, decision)


def _el_punto(valor: Valor, decision: Decision) -> bool:
    suyo, nota = (valor["punto"], valor["vio"]), decision.get("texto")
    return suyo == (decision["objeto"].get("punto"), decision["vio"].get("huella")) and (
        not (valor["nota"] or nota) or _mismo(valor["nota"], nota)
    )


def _si_se_puede(valor: Valor, decision: Decision) -> bool:
    return valor["salida"] == decision["objeto"].get("salida") and _mismo(valor["razon"], decision.get("razon"))


def _la_marcha(valor: Valor, decision: Decision) -> bool:
    suyo = valor["como"], valor.get("leyo", valor["vio"])
    return suyo == (decision["objeto"].get("como"), decision["vio"].get("huella")) and (
        valor["como"] == "asi" or _mismo(valor["razon"], decision.get("razon"))
    )


def _sin_corregir(valor: Valor, decision: Decision) -> bool:
    return valor["vio"] == decision["vio"].get("huella") and _mismo(valor["conclusion"], decision.get("razon"))


def _la_materialidad(valor: Valor, decision: Decision) -> bool:
    leyo = decision["vio"].get("materialidad") or {}
    return (las_cifras(valor), valor.get("base")) == (las_cifras(leyo), leyo.get("base"))


def _su_tarjeta(valor: Valor, decision: Decision) -> bool:
    cifras = las_cifras(valor)
    # Una versión de antes decía el medio peso redondeado al par, como `round`.
    dichas = map(en_palabras, (cifras, {cual: round(cifra) for cual, cifra in cifras.items()}))
    return decision.get("eleccion") == "asi" and any(
        _mismo(dicha, decision["vio"].get("recomendacion")) for dicha in dichas
    )


def _lo_que_sale(valor: Valor, decision: Decision) -> bool:
    fuera = valor["fuera"]
    return decision["vio"].get("que") == dejar_fuera(fuera) and _mismo(fuera.get("razon"), decision.get("razon"))


# De qué lugar es cada decisión, y si dice justo eso.
_DICE: dict[str, tuple[str, Callable[[Valor, Decision], bool]]] = {
    "calidad_decidir": ("calidad/decision", _la_decision),
    "calidad_terminar": (
        "calidad/terminada",
        lambda valor, decision: _mismo(valor["conclusion"], decision.get("texto")),
    ),
    "calidad_revisar": (PUNTO, _el_punto),
    "aprobar_planeacion": ("calidad/planeacion", _la_planeacion),
    "calidad_equipo": ("calidad/equipo", _el_equipo),
    "auditable": (SE_PUEDE, _si_se_puede),
    "marcha_concluir": (DEL_SOCIO, _la_marcha),
    "incorrecciones_concluir": (SIN_CORREGIR, _sin_corregir),
    "socio_firma": (SOCIO, lambda valor, decision: valor["persona_id"] == decision["objeto"].get("persona")),
    "asi_materialidad": (DECIDIDA, _la_materialidad),
    "contestar": (DECIDIDA, _su_tarjeta),
    "autorizar": ("papel/", _lo_que_sale),
}
DE_TODAS = frozenset(_DICE)


def lo_dice(lugar: str, valor: Valor, decision: Any, empresa: str, ejercicio: str) -> bool:
    """Si esa decisión, de esa auditoría, es la que llevó a ese valor."""
    try:
        suyo, dice = _DICE[decision["tipo"]]
        de_esta = (decision["empresa"], decision["ejercicio"]) == (empresa, ejercicio)
        return de_esta and (lugar == suyo or (suyo.endswith("/") and lugar.startswith(suyo))) and dice(valor, decision)
    except (LookupError, TypeError, AttributeError, ValueError):
        return False
