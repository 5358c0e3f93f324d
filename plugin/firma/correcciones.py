"""Lo que le toca a quien firma: los pendientes y las correcciones que esperan su decisión, y las que entraron sin él y pesan."""

from collections.abc import Iterable

from dudas.cliente.palabras import con_mayuscula, enumerar
from dudas.correcciones.concluir import por_entrar
from expediente import avance
from expediente.correcciones import a_quien_espera, cuantas_esperan, del_ejercicio, que_pesan
from expediente.nombres import plano
from expediente.pendientes import contestado, la_que_decide, se_cerro_solo, ya_lo_decidieron
from expediente.respuestas import DE, por_confirmar
from expediente.un_pendiente import PASAN, es_suyo
from firma.caso import Caso, Dicho, Registro, en_su_compu

Suyas = dict[str, list[str]]
SE_NOMBRAN = 3
ALLA_SE_DECIDE = "Antes de fechar el informe falta decidir algo de otra compu de la auditoría."
"""Cuando aquí nada lo detiene."""
OTRA_VEZ = ": hay que pedirle al asistente que lo pregunte otra vez, con el mismo título"
"""Lo que nadie puede contestar donde se quedó."""


def _espera(caso: Caso | None, n: int, una: str, varias: str) -> str:
    """`una corrección espera`. Con el legajo cerrado ya nadie la decide; sin `caso`, sigue abierto."""
    if caso is None or avance.sigue_abierto(caso.avance):
        return f"{una} espera" if n == 1 else f"{n} {varias} esperan"
    return f"{una} se quedó esperando" if n == 1 else f"{n} {varias} se quedaron esperando"


def _correcciones(caso: Caso | None, n: int) -> str:
    return _espera(caso, n, "una corrección", "correcciones")


def _al_encargado(caso: Caso, n: int) -> list[str]:
    las = "la" if n == 1 else "las"
    return [f"{_correcciones(caso, n)} que {las} decida el encargado o quien firma"] if n else []


def del_encargado(caso: Caso) -> Dicho:
    return Dicho(impide=_al_encargado(caso, cuantas_esperan(caso.trabajo, caso.ejercicio, "encargado")))


def pendientes_del_socio(caso: Caso) -> Dicho:
    """Lo que sólo él decide, como qué sigue ante un posible fraude."""
    suyos = [uno for uno in caso.pendientes if uno.get("resuelve") == "socio" and uno.get("estado") == "abierta"]
    dichas = contestado(caso.trabajo) if suyos else []
    faltan = [f"“{uno.get('titulo')}”" for uno in suyos if not ya_lo_decidieron(uno, dichas)]
    if not faltan:
        return Dicho()
    esperan = _espera(caso, len(faltan), "un pendiente", "pendientes")
    return Dicho(impide=[f"{esperan} a quien firma: {enumerar(faltan, SE_NOMBRAN)}"])


def _espera_al_socio(alla: Registro) -> bool:
    """El de otra compu, como `pendientes_del_socio`. Una versión de antes sólo dice lo que su asistente no ha tomado."""
    return alla.get("para") == "socio" and not alla.get("ya_decidido", alla.get("contestada"))


def _siguen_lo_que_pesa(caso: Caso) -> list[Registro]:
    """Los de aquí, sin el que cerró el asistente ni el que puede cerrar solo."""
    dichas = contestado(caso.trabajo)
    return [
        uno
        for uno in caso.pendientes
        if not es_suyo(uno) and (uno.get("estado") == "abierta" or se_cerro_solo(uno) or ya_lo_decidieron(uno, dichas))
    ]


def _siguen(caso: Caso, suyos: Iterable[Registro]) -> set[str]:
    """Los pendientes que se anotaron en una compu que sí entra, por su título; `suyos`, los de ésta."""
    de_otras = (
        uno for una in caso.las_demas for cual in ("pendientes", "decidido", "resueltos") for uno in una.get(cual) or []
    )
    return {plano(str(uno.get("titulo") or "")) for uno in (*suyos, *de_otras)}


def _de_lo_hecho(uno: Registro) -> bool:
    """Si alcanza lo revisado con otra materialidad. En el de otra compu no viene con cuál se hizo."""
    return bool(uno.get("hecho_con")) or (uno.get("tema"), uno.get("materialidad")) == ("Materialidad", "")


def _se_volvio_a_preguntar(caso: Caso, de_aqui: Iterable[Registro]) -> set[str]:
    """Lo que cada compu pregunta sola de lo suyo, y alguien pidió que se preguntara otra vez: también es de la que ya no entra."""
    abiertos = (uno for otra in caso.las_demas for uno in otra.get("pendientes") or [])
    resueltos = (uno for otra in caso.las_demas for uno in otra.get("resueltos") or [] if uno.get("otra_vez"))
    suyos = (uno for uno in (*de_aqui, *abiertos) if not _de_lo_hecho(uno))
    return {plano(str(uno.get("titulo"))) for uno in (*suyos, *resueltos)}


def _nadie_los_sigue(caso: Caso, otra: Registro) -> list[Registro]:
    """Los que se quedaron en una que ya no entra, también los que se contestaron y su asistente ya no aplicó."""
    suyos = otra.get("quedaron") or []
    if not suyos:
        return []
    de_aqui = _siguen_lo_que_pesa(caso)
    ya, si_pesa = _siguen(caso, caso.pendientes), _siguen(caso, de_aqui)
    # De lo que ella hizo, y todavía cuenta, no contestó otra compu a la que se le preguntó lo mismo de lo suyo.
    cuentan = bool(otra.get("papeles")) and "la_siguen" not in otra
    de_lo_hecho = _se_volvio_a_preguntar(caso, de_aqui) if cuentan else si_pesa

    def los_que_lo_siguen(uno: Registro) -> set[str]:
        if _de_lo_hecho(uno):
            return de_lo_hecho
        return si_pesa if uno.get("materialidad") in PASAN or _espera_al_socio(uno) else ya

    return [uno for uno in suyos if plano(str(uno.get("titulo"))) not in los_que_lo_siguen(uno)]


def _sin_entrar(suyas: Iterable[Registro], donde: str = "") -> list[str]:
    """Lo que el asistente de esa compu todavía no aplica."""
    if not (suyos := [f"“{una.get('que')}”" for una in suyas]):
        return []
    return [
        f"Lo que se pidió o se decidió de {enumerar(suyos, SE_NOMBRAN)}{donde} no ha entrado a los papeles (NIA 330, párrafo 26)."
    ]


def abiertos(caso: Caso) -> list[Registro]:
    """Los pendientes de todas las compus de la auditoría: las demás sólo dejan dichos los abiertos."""
    de_otras = (
        uno for otra in caso.donde_quedan for uno in (*(otra.get("pendientes") or []), *_nadie_los_sigue(caso, otra))
    )
    return [*(uno for uno in caso.pendientes if uno.get("estado") == "abierta"), *de_otras]


def _que_pesan(pendientes: Iterable[Registro], donde: str = "", contestados: bool = False) -> list[str]:
    """Los que el socio no ha decidido ya se dicen aparte."""
    pesan = [uno for uno in pendientes if uno.get("materialidad") == "global"]
    if not (
        suyos := [
            f"“{uno.get('titulo')}”"
            for uno in pesan
            if contestados or "socio" not in (uno.get("resuelve"), uno.get("para"))
        ]
    ):
        return []
    n = len(suyos)
    cuantos = "Un pendiente que pasa" if n == 1 else f"{n} pendientes que pasan"
    # El que ya se contestó y espera algo más también.
    siguen = "sigue abierto" if n == 1 else "siguen abiertos"
    if contestados:
        siguen = (
            "se contestó, y eso no ha entrado a los papeles"
            if n == 1
            else "se contestaron, y eso no ha entrado a los papeles"
        )
    return [f"{cuantos} la materialidad{donde} {siguen}: {enumerar(suyos, SE_NOMBRAN)} (NIA 330, párrafo 26)."]


def _bajo_la_materialidad(pendientes: Iterable[Registro], donde: str = "", remedio: str = "") -> list[str]:
    """Lo ya revisado pudo quedarse corto."""
    return [
        f"“{uno.get('titulo')}”{donde} sigue abierto{remedio} (NIA 320, párrafo 13)."
        for uno in pendientes
        if _de_lo_hecho(uno)
    ]


def _sin_confirmar(quienes: list[str], donde: str = "") -> list[str]:
    """Lo que contestaron no cambia nada hasta que una persona lo confirma."""
    contesto = "contestó" if len(quienes) == 1 else "contestaron"
    return [f"Falta confirmar{donde} lo que {contesto} {enumerar(quienes)} (NIA 500, párrafo 7)."] if quienes else []


def sin_contestar(caso: Caso) -> list[str]:
    """
    Lo que por sí solo cambiaría el informe, y nadie ha dicho qué es o su asistente todavía no lo aplica. Se pregunta antes de
    fechar, y al cerrar se dice otra vez.
    """
    abiertos = [uno for uno in caso.pendientes if uno.get("estado") == "abierta" and not uno.get("respuesta")]
    dichas = contestado(caso.trabajo) if abiertos else []
    contestados = [uno for uno in abiertos if la_que_decide(uno, dichas)]
    nadie = [uno for uno in abiertos if uno not in contestados]
    dichos = [*_que_pesan(nadie), *_que_pesan(contestados, contestados=True), *_bajo_la_materialidad(nadie)]
    dichos += _sin_entrar(por_entrar(caso.trabajo, caso.ejercicio))
    dichos += _sin_confirmar([f"el {de}" for de in DE if por_confirmar(caso.trabajo, caso.ejercicio, de)])
    for otra in caso.donde_quedan:
        alla, donde = [*(otra.get("pendientes") or []), *_nadie_los_sigue(caso, otra)], f", {en_su_compu(otra)},"
        nadie = [uno for uno in alla if not uno.get("contestada")]
        remedio = OTRA_VEZ if otra.get("sin_acceso") and avance.sigue_abierto(caso.avance) else ""
        dichos += [*_que_pesan(nadie, donde), *_bajo_la_materialidad(nadie, donde, remedio)]
        dichos += _que_pesan((uno for uno in alla if uno.get("contestada")), donde, contestados=True)
        ya = _siguen(caso, caso.pendientes) if otra.get("sin_acceso") else ()
        sin_entrar = (
            una for una in otra.get("por_entrar") or [] if plano(str(una.get("pendiente") or una.get("que"))) not in ya
        )
        dichos += _sin_entrar(sin_entrar, donde)
        dichos += _sin_confirmar(
            ["el cliente"] if otra.get("contesto_el_cliente") and not otra.get("sin_acceso") else [], donde
        )
    return dichos


def del_socio(caso: Caso) -> Suyas:
    todas, pesan = del_ejercicio(caso.trabajo, caso.ejercicio), que_pesan(caso.trabajo, caso.ejercicio)
    con_monto = [una for una in pesan if (una.get("aviso") or {}).get("monto") is not None]
    return {
        "espera_socio": [una["id"] for una in todas if a_quien_espera(una) == "socio"],
        "pesan": [una["id"] for una in con_monto],
        "por_saber": [una["id"] for una in pesan if una not in con_monto],
    }


def _nadie_decidio(caso: Caso, otra: Registro) -> list[str]:
    """Lo del socio, como un posible fraude."""
    if not (faltan := [f"“{uno.get('titulo')}”" for uno in _nadie_los_sigue(caso, otra) if _espera_al_socio(uno)]):
        return []
    sin_ella = "ya no tiene acceso" if otra.get("sin_acceso") else "la regresó de su respaldo"
    porque = "ya no la lleva" if "la_siguen" in otra else sin_ella
    que = f"{en_su_compu(otra)}, que {porque}, quien firma no decidió {enumerar(faltan, SE_NOMBRAN)}"
    return [f"{que}{OTRA_VEZ if avance.sigue_abierto(caso.avance) else ''}"]


def esperan_en_las_demas(caso: Caso) -> list[str]:
    """
    En otra compu de la auditoría: ahí se decide, y una que ya no se usa no detiene la fecha. Por eso se pregunta antes de
    anotarla.
    """
    dichas = []
    antes = "" if caso.fechado else ": se decide antes de fechar el informe"
    for otra in caso.donde_quedan:
        n = otra.get("esperan_socio")
        if isinstance(n, int) and n > 0:
            dichas.append(f"{en_su_compu(otra)}, {_correcciones(caso, n)} a quien firma{antes}")
        n = sum(map(_espera_al_socio, otra.get("pendientes") or []))
        if n:
            cuantos = _espera(caso, n, "un pendiente", "pendientes")
            dichas.append(f"{en_su_compu(otra)}, {cuantos} a quien firma{antes}")
        dichas += [
            f"{en_su_compu(otra)}, {una}{antes}" for una in _al_encargado(caso, otra.get("esperan_encargado") or 0)
        ]
        dichas += _nadie_decidio(caso, otra)
    return dichas


def sin_decidir(caso: Caso) -> list[str]:
    """Lo que no deja fechar, si se supo después: con el legajo cerrado ya nadie lo decide."""
    aqui = *pendientes_del_socio(caso).impide, *esperan(del_socio(caso), caso), *del_encargado(caso).impide
    return [f"{con_mayuscula(una)}." for una in (*aqui, *esperan_en_las_demas(caso))]


def en_las_demas(caso: Caso) -> Dicho:
    dichas = esperan_en_las_demas(caso)
    for otra in caso.las_demas:
        if n := otra.get("pesan"):
            entraron = (
                "una corrección entró con su fundamento y pesa"
                if n == 1
                else f"{n} correcciones entraron con su fundamento y pesan"
            )
            dichas.append(f"{en_su_compu(otra)}, {entraron}")
    return Dicho(mas=dichas)


def esperan(suyas: Suyas, caso: Caso | None = None) -> list[str]:
    """Como se dice entre lo que no deja fechar el informe."""
    n = len(suyas["espera_socio"])
    return [f"{_correcciones(caso, n)} a quien firma"] if n else []
