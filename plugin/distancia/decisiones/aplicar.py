"""Lo que se decidió a distancia de las auditorías de esta compu: se aplica una vez, y se le dice a quien lo decidió.

Queda junto a lo que contestan las demás compus de la auditoría (`del_equipo.json`), y su asistente se entera igual. Si algo
lo corta, la siguiente vuelta lo halla ahí o en lo que ya se hizo, y sólo acaba lo que faltaba.
"""

import traceback
from pathlib import Path
from typing import Any

from cimientos.nube.acceso import Acceso
from cimientos.nube.cifrado import huella
from cimientos.nube.cual import de_esta_compu, la_que_lleva
from cimientos.nube.pedir import NoContesta, exigir_acceso
from distancia.decisiones import buzon, rastro, revividas
from distancia.decisiones.decision import (
    DEL_REVISOR,
    ENCARGADO,
    SOCIO,
    TIPOS,
    TODAVIA_NO,
    en_la_bitacora,
    objeto_de,
    sana,
)
from distancia.decisiones.revividas import YA_NO_ESPERABA
from equipo.decisiones.aplicar import NoSeAplica, firma_con
from equipo.decisiones.registro import DEL_EQUIPO, por_decir
from equipo.en_comun.a_distancia import DE_TODAS
from equipo.entre_compus.lugar import turno
from expediente import Falla, alta, avance, calidad, firma
from expediente.candado import Ocupado
from expediente.derechos import puede
from expediente.persona import en_nombre_de, la_persona
from expediente.tiempos import ahora
from firma.la_revisa import la_revisa

NO_LE_TOCA = "Lo decide el encargado o el socio de la auditoría."
LA_REVISA = "Revisas la calidad de esta auditoría: lo decide su equipo."
# Pregunta lo que quiera, y poner quién la firma no le quita poder revisarla; de aprobar un papel se le dice por qué no.
DE_QUIEN_LA_REVISA = (*DEL_REVISOR, "platica_pendiente", "socio_firma", "aprobar")
NO_SE_SABE_DE_QUIEN = "No se pudo comprobar quién la decidió."
NO_SE_ENTIENDE = "Llegó dañada: vuelve a decidirlo."
VENCIO = "Pasaron 7 días antes de que se pudiera aplicar."
# Con el legajo cerrado se contesta lo que el asistente pregunta, y él lo que le escriben; lo demás ya nadie lo atiende.
AUN_CERRADO = ("contestar", "platica_pendiente")
YA_SE_CERRO = (
    "El legajo de {ejercicio} ya se cerró: si hace falta un cambio, quien lleva la auditoría se lo pide a su asistente."
)


def _la_revisaba(trabajo: Path, decision: dict[str, Any], cuenta: dict[str, Any]) -> bool:
    """Cuando lo dijo: quien firma pudo escoger a otra persona después, sin saber que ya había terminado."""
    if decision["tipo"] not in DEL_REVISOR or not cuenta.get("fecha"):
        return False
    with calidad.como_se_sabia(str(cuenta["fecha"])):
        return calidad.revisor(trabajo, decision["ejercicio"]) == cuenta.get("id")


def _ya_no_la_revisa(trabajo: Path, decision: dict[str, Any], cuenta: dict[str, Any]) -> str:
    """A quien la revisaba, y lo cambiaron antes de que lo dijera; vacío si es otra cosa."""
    otra = calidad.del_ano(trabajo, decision["ejercicio"]).get("decision") if decision["tipo"] in DEL_REVISOR else None
    revisor = (otra or {}).get("revisor") or {}
    if not otra or revisor.get("persona_id") == cuenta.get("id") or _la_revisaba(trabajo, decision, cuenta):
        return ""
    que = f"que la revise {revisor['nombre']}" if revisor else "que no lleva revisión de calidad"
    return f"{otra['nombre']} ya había decidido {que}."


def _como(trabajo: Path, decision: dict[str, Any], cuenta: dict[str, Any]) -> str | None:
    """Como qué decide en esta auditoría, por lo que la nube dice de su cuenta; None si no le toca."""
    rol, porque = cuenta.get("rol"), [*(cuenta.get("porque") or ())]
    if _la_revisaba(trabajo, decision, cuenta):
        porque.append("revision")
    return rol if rol in (SOCIO, ENCARGADO) and puede("decidir_a_distancia", cuenta, porque) else None


def _ya_no_le_toca(trabajo: Path, decision: dict[str, Any], cuenta: dict[str, Any]) -> str:
    """Al socio que la mandó cuando nadie la firmaba se le dice quién la firma ahora: su copia pudo no decirlo todavía."""
    suya = firma.la_de(trabajo, decision["ejercicio"]) if cuenta.get("rol") == SOCIO else {}
    return (
        f"Ya la firma {suya.get('nombre') or firma.TITULAR_SIN_NOMBRE}: lo decide esa persona o el encargado."
        if suya
        else NO_LE_TOCA
    )


def _hacer(trabajo: Path, decision: dict[str, Any], cuenta: dict[str, Any]) -> dict[str, Any]:
    """Falla si no se aplica, con la frase que dice por qué."""
    tipo = decision["tipo"]
    if tipo not in TIPOS:
        raise Falla(TODAVIA_NO)
    objeto = objeto_de(tipo, decision.get("objeto"))
    if objeto is None:
        raise Falla(NO_SE_ENTIENDE)
    if decision["como"] not in TIPOS[tipo].de:
        raise Falla(NO_LE_TOCA)
    if decision["ejercicio"] not in alta.leer(trabajo)["ejercicios"]:
        raise NoSeAplica("Esa compu ya no lleva ese ejercicio.")
    if tipo not in DE_QUIEN_LA_REVISA and la_revisa(trabajo, decision["ejercicio"], cuenta):
        raise Falla(LA_REVISA)
    # Se carga sólo cuando hay algo que aplicar.
    from distancia.decisiones.hacer import HACER

    with alta.en_el_ano(trabajo, decision["ejercicio"]), en_nombre_de(cuenta, decision["id"], decision["fecha"]):
        return HACER[tipo](trabajo, {**decision, "objeto": objeto})


def _ya_la_aprobo(trabajo: Path, decision: dict[str, Any]) -> bool:
    papeles = avance.leer(trabajo, decision["ejercicio"])["papeles"] if decision["tipo"] == "aprobar" else []
    return any(firma_con(trabajo, papel, decision["id"]) for papel in papeles)


def _aplicar(
    trabajo: Path, decision: dict[str, Any], cuenta: dict[str, Any] | None, ya_no: str | None
) -> dict[str, Any]:
    """
    En qué quedó. Lo que falla porque algo no contesta no queda en nada: sale como falla, y espera. `ya_no`: por qué ya no se
    aplica.
    """
    suya = cuenta or {}
    como = _como(trabajo, decision, suya)
    base = {"quien": suya.get("nombre") or "", "como": como, "decidida": suya.get("fecha") or decision["decidida"]}
    try:
        if cuenta is None:
            raise Falla(NO_SE_SABE_DE_QUIEN)
        if no := _ya_no_la_revisa(trabajo, decision, suya):
            raise Falla(no)
        if como is None:
            raise Falla(_ya_no_le_toca(trabajo, decision, suya))
        if not ya_no and decision["tipo"] not in AUN_CERRADO and decision["ejercicio"] in avance.cerrados(trabajo):
            ya_no = YA_SE_CERRO.format(**decision)
        # La tomó a tiempo y se apagó antes de acabar: lo que sí quedó, quedó.
        if ya_no and not _ya_la_aprobo(trabajo, decision):
            raise Falla(ya_no)
        dicho = _hacer(trabajo, {**decision, "quien": suya["nombre"], "fecha": suya["fecha"], "como": como}, suya)
        resultado = {"estado": "aplicada", **{c: dicho[c] for c in ("texto",) if c in dicho}}
        dice = {"por_decir": dicho["por_decir"]} if dicho.get("por_decir") else {}
        return {**base, **dice, "a_distancia": resultado}
    except Falla as falla:
        if isinstance(falla, Ocupado | NoContesta) or isinstance(falla.__cause__, OSError):
            raise
        cambio = isinstance(falla, NoSeAplica)
        por_que = f"No se aplicó: {'cambió. ' if cambio else ''}{falla}"
        clase = {"clase": "cambio"} if cambio else {}
        dice = falla.por_decir if isinstance(falla, NoSeAplica) else {}
        return {**base, **dice, "a_distancia": {"estado": "no_aplicada", **clase, "por_que": por_que}}
    except (LookupError, TypeError, ValueError, AttributeError):
        # Le falta algo, o trae otra cosa en su lugar: intentarla otra vez no la compone.
        traceback.print_exc()
        return {**base, "a_distancia": {"estado": "no_aplicada", "por_que": f"No se aplicó: {NO_SE_ENTIENDE}"}}


def _una(acceso: Acceso, trabajo: Path, una: dict[str, Any], revivida: bool) -> dict[str, Any] | None:
    """None si la retiró antes de que llegara. `revivida`: ya no esperaba, y la nube la volvió a dar."""
    id, leida = str(una["id"]), buzon.abrir(acceso, "decision", una, una.get("pieza"))
    if not sana(leida, una):
        buzon.tomar(acceso, id, {})
        no = {"estado": "no_aplicada", "por_que": f"No se aplicó: {NO_SE_ENTIENDE}"}
        buzon.quedo(acceso, una, no)
        return {
            "estado": "no_aplicada",
            "que": "",
            "quien": "",
            "trabajo": str(trabajo),
            "bitacora": "una que no se entendió",
        }
    decision: dict[str, Any] = leida or {}
    hecha = DEL_EQUIPO.leer(trabajo)["aplicadas"].get(id)
    if hecha is None:
        tomada = buzon.tomar(acceso, id, decision)
        if tomada.get("ok") is not True:
            return None
        completa = {**decision, **buzon.tiempo_de(acceso, una)}
        si_no = YA_NO_ESPERABA if revivida else VENCIO if una.get("vencida") is True else None
        hecha = _aplicar(trabajo, completa, tomada.get("firma"), si_no)
        hecha = {**hecha, "clase": decision["tipo"], "estado": hecha["a_distancia"]["estado"], "fecha": ahora()}
        hecha["ejercicio"] = decision["ejercicio"]
        if decision["tipo"] in (*DE_TODAS, "aprobar") and hecha["estado"] == "aplicada":
            # Con ella, las demás compus saben quién lo decidió.
            hecha["decision"] = decision
        with DEL_EQUIPO.cambiar(trabajo) as dato:
            dato["aplicadas"][id] = hecha
    # Lo que intentó quien no decide aquí no es algo que se decidió.
    if hecha["como"]:
        rastro.dejar(trabajo, decision, hecha)
    buzon.quedo(acceso, una, hecha["a_distancia"])
    conocida = objeto_de(decision["tipo"], decision.get("objeto")) if decision["tipo"] in TIPOS else None
    return {
        "estado": hecha["estado"],
        "tipo": decision["tipo"],
        "que": decision["titulo"],
        "quien": hecha["quien"],
        "trabajo": str(trabajo),
        "auditoria": f"{alta.leer(trabajo).get('empresa') or trabajo.name}, {decision['ejercicio']}",
        "bitacora": en_la_bitacora(decision["tipo"], conocida) if conocida is not None else "una decisión",
    }


def aplicar(trabajos: list[Path]) -> dict[str, Any]:
    la_persona()
    acceso = exigir_acceso()
    dicho = buzon.por_aplicar(acceso)
    esperan = dicho.get("decisiones") or []
    ya_no_esperaban = revividas.cuales(acceso, dicho.get("ahora"), esperan)
    # Las que ya no esperaban siguen sin conocerse: si esta vuelta se corta, en la otra tampoco se aplican.
    conocidas = [str(una["id"]) for una in esperan if una["id"] not in ya_no_esperaban]
    revividas.anotar(acceso, dicho.get("ahora"), conocidas)
    suyas = list(de_esta_compu(acceso, trabajos)) if esperan else []
    esta, hechas = huella(acceso.llave, "compu", acceso.compu or ""), []
    for una in esperan:
        trabajo = la_que_lleva(suyas, str(una.get("empresa")), str(una.get("ejercicio")))
        # La que es para otra compu del equipo la aplica ella: aquí el mismo número es otra cosa.
        if trabajo is None or una.get("compu") != esta:
            continue
        try:
            with turno(trabajo, 5):
                hecha = _una(acceso, trabajo, una, una["id"] in ya_no_esperaban)
        except NoContesta:
            break
        except (Falla, OSError, LookupError, TypeError, ValueError):
            # Algo no contesta, o no se entiende: ésta espera a la siguiente vuelta, y no detiene a las demás.
            continue
        if hecha:
            hechas.append(hecha)
    # Como lo de las demás compus: la aplicación se lo dice a su asistente.
    tocadas = dict.fromkeys(una["trabajo"] for una in hechas)
    return {"decisiones": hechas, "por_decir": [{"trabajo": t, "por_decir": por_decir(Path(t))} for t in tocadas]}
