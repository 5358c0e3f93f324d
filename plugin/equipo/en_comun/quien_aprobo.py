"""Quién firmó cada papel en otra compu: cada una se lo dice a la nube, y las demás se lo preguntan (`aprobados_alla.py`).

Lo que alguien aprobó desde otra compu, o a distancia, lo aplica la que tiene el papel: va con la decisión de esa persona.
"""

from typing import Any

from cimientos.nube import firmas
from cimientos.nube.pedir import Negado, NoContesta
from equipo.decisiones.decision import huella as huella_de
from equipo.decisiones.registro import DEL_EQUIPO
from equipo.en_comun.de_quien import Nube, de_esta_persona, registradas, ya_estan
from equipo.entre_compus import aprobados_alla
from equipo.entre_compus.aprobados_alla import Estado, Firma, Papel, firmas as las_firmas
from equipo.entre_compus.lugar import Auditoria
from equipo.llaves import id_de_papel
from expediente import Falla, sellos
from expediente.comprobados import Sello
from expediente.persona import hay_persona, la_persona

# Cuántos se dicen o se preguntan en una vuelta: los demás, en las que siguen.
DE_UNA_VEZ = 40


def _sellos(donde: Auditoria) -> dict[tuple[Any, ...], Sello]:
    suyos = (una for una in sellos.de(donde.trabajo, "aprobar") or () if una["que"].get("ejercicio") == donde.ejercicio)
    return {tuple(una["que"]["aprobacion"].get(c) for c in ("corrida", "quien", "fecha")): una for una in suyos}


def registrar(donde: Auditoria, estado: Estado) -> bool:
    """Dice de quién es lo que esta compu deja como aprobado. Contesta si algo se quedó sin decir."""
    ya, sellados = ya_estan(donde.trabajo), None
    aplicadas = DEL_EQUIPO.leer(donde.trabajo)["aplicadas"]
    yo = ((la_persona().cuenta if hay_persona() else None) or {}).get("id")
    dichas: list[str] = []
    for suya, papel, firma in las_firmas(estado):
        if suya in ya:
            continue
        sellados = _sellos(donde) if sellados is None else sellados
        sello = sellados.get((papel.get("corrida"), papel.get(firma.quien), papel.get(firma.cuando)))
        if sello and (decision := (aplicadas.get(sello.get("vez")) or {}).get("decision")):
            papel[firma.prueba] = decision
        elif yo and de_esta_persona(sello, str(yo)):
            if len(dichas) == DE_UNA_VEZ:
                break
            try:
                firmas.registrar(donde.acceso, suya, donde.huella, donde.ejercicio, False)
            except NoContesta:
                registradas(donde.trabajo, dichas)
                return True
            except Falla:
                continue  # La nube no la toma: en las demás no cuenta.
            dichas.append(suya)
    registradas(donde.trabajo, dichas)
    return len(dichas) == DE_UNA_VEZ


def _lo_dice(decision: Any, papel: Papel, donde: Auditoria) -> bool:
    """Si esa decisión es la de aprobar ese papel, como está."""
    if not isinstance(decision, dict) or not isinstance(decision.get("vio"), dict):
        return False
    dicho = decision.get("objeto")
    objeto = dicho if isinstance(dicho, dict) else {}
    desde_otra = (decision.get("auditoria"), decision.get("clase"), decision.get("eleccion"), decision.get("id"))
    a_distancia = (
        decision.get("empresa"),
        decision.get("tipo"),
        id_de_papel({"rubro": objeto.get("rubro"), "nombre": objeto.get("papel")}),
    )
    es = desde_otra == (donde.huella, "papel", "aprobar", id_de_papel(papel)) or a_distancia == (
        donde.huella,
        "aprobar",
        id_de_papel(papel),
    )
    return es and (decision.get("ejercicio"), decision["vio"].get("corrida")) == (donde.ejercicio, papel.get("corrida"))


def _lo_firmo(nube: Nube, donde: Auditoria, suya: str, papel: Papel, firma: Firma) -> bool:
    dice = str(papel.get(firma.quien))
    if prueba := papel.get(firma.prueba):
        cuenta = nube.cuenta(huella_de(prueba), dice) if _lo_dice(prueba, papel, donde) else None
    else:
        cuenta = nube.de_esta(suya, dice)
    # Si le tocaba lo revisó su compu: pudo aprobarlo cuando la trabajaba solo, y su nombre está a la vista.
    return cuenta is not None and nube.es_de(cuenta, dice)


def nadie_lo_sabe(donde: Auditoria, papel: Papel) -> bool:
    """Aquí está aprobado y en las demás no va a contar: lo aprobó quien ya no usa esta compu, o cuando firmaba con otro nombre."""
    estado = {"auditoria": donde.huella, "ejercicio": donde.ejercicio, "papeles": [papel]}
    # Lo que la nube todavía no recibe de esta compu está por saberse, y si aquí no se sabe quién la usa, también.
    if papel.get("estado") != "revisado" or not la_persona().cuenta or registrar(donde, estado):
        return False
    suya, _, firma = next(las_firmas(estado))
    return not _lo_firmo(Nube(donde), donde, suya, papel, firma)


def comprobar(donde: Auditoria, ya_contaban: list[Estado], otras: list[Estado]) -> bool:
    """
    `otras`, como lo dejaron. La primera vez, lo que aquí ya contaba (`ya_contaban`) sigue contando. Contesta si algo falta de
    preguntar.
    """
    sabidas = aprobados_alla.comprobados(donde.trabajo, donde.ejercicio)
    if sabidas is None:
        sabidas = {suya for una in ya_contaban for suya, _, _ in las_firmas(una)}
        aprobados_alla.anotar(donde.trabajo, [*sorted(sabidas), donde.ejercicio])
    ya_se_pregunto = aprobados_alla.ya_se_pregunto(donde.trabajo, donde.ejercicio)
    todos = {suya: (papel, firma) for una in otras for suya, papel, firma in las_firmas(una)}
    sin_saberse = todos.keys() - sabidas
    nube, faltan = Nube(donde), sorted(sin_saberse - ya_se_pregunto)
    for suya in faltan[:DE_UNA_VEZ]:
        try:
            lo_firmo = _lo_firmo(nube, donde, suya, *todos[suya])
        except NoContesta:
            return True
        except Negado as falla:
            # Una nube que todavía no guarda de quién es cada cosa: se trabaja como antes.
            lo_firmo = falla.codigo == 404
        if lo_firmo:
            sin_saberse.discard(suya)
            aprobados_alla.anotar(donde.trabajo, [suya])
    # Los que no alcanzaron se preguntan en la siguiente vuelta.
    aprobados_alla.anotar_sin_saberse(donde.trabajo, donde.ejercicio, sin_saberse - {*faltan[DE_UNA_VEZ:]})
    return len(faltan) > DE_UNA_VEZ
