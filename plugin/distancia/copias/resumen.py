"""Cómo va una auditoría, contado: lo que se lee de ella en la lista del despacho sin abrir su copia.

Cuenta lo mismo que el panel de la compu que la lleva (`app/cimientos/panel/comun/estados.ts`, `app/agenda/teespera/`). Un
papel que hace otra compu aquí está por hacer: en la lista se suman las copias de todas.
"""

import os
from collections import Counter
from collections.abc import Iterable, Mapping
from pathlib import Path
from typing import Any

from agenda import agenda, semana
from equipo.en_comun.nombres import clase
from equipo.en_comun.pedido import LIGA
from equipo.en_comun.registro import EN_COMUN, SE_SELLA
from equipo.en_comun.versiones import sana
from equipo.publicado import preguntas
from equipo.llaves import es_de_otra
from expediente import Falla, alcance, avance
from expediente.correcciones import ESPERA_PRUEBA, ESPERAN_SOCIO
from expediente.legajo import abierto
from expediente.pendientes import los_de
from expediente.preguntas import PREGUNTAS, SE_ESPERA, se_contesta_en_equipo, se_contesta_lejos, se_ve_en
from expediente.visitas import espera_la_final
from papeles.hechura import corridas

Dicho = dict[str, Any]

_CUENTA_EN = {
    "elaborando": "en_curso",
    "calificando": "en_curso",
    "por_calificar": "por_calificar",
    "en_fila": "en_fila",
    "espera": "esperan",
    "por_instruir": "esperan",
    "para_la_final": "esperan",
    "por_corregir": "por_corregir",
    "listo": "terminados",
    "se_regreso": "terminados",
    "revisado": "terminados",
}
_DE_PAPELES = ("terminados", "en_curso", "por_calificar", "en_fila", "esperan", "por_corregir", "por_hacer")


def _como_van(
    ejercicio: str, del_ano: Dicho, en_otras: list[Dicho], pendientes: list[Dicho]
) -> list[tuple[Dicho, str]]:
    """
    Cada papel y cómo se cuenta: el que lleva otra compu, por hacer, aunque aquí esperara la visita final. Al que el socio le pidió un
    cambio en lugar de firmarlo, nadie lo tiene por aprobar.
    """
    alla = {(str(uno.get("rubro")), uno.get("nombre")) for uno in en_otras if not uno.get("sin_acceso")}

    def va(papel: Dicho) -> str:
        estado = str(papel.get("estado"))
        if es_de_otra(papel) or (estado == "pendiente" and (str(papel.get("rubro")), papel.get("nombre")) in alla):
            return "pendiente"
        if (
            (papel.get("corregir") or papel.get("se_entrego"))
            and estado in (*avance.POR_HACER, "en_fila")
            and not avance.sigue_abierto(del_ano)
        ):
            return "por_corregir"
        if estado == "listo" and semana.se_regreso(papel, pendientes, ejercicio):
            return "se_regreso"
        return "para_la_final" if espera_la_final(del_ano, papel) else estado

    return [(papel, va(papel)) for papel in del_ano["papeles"]]


def _avance(estados: list[str]) -> dict[str, int]:
    cuenta = Counter(_CUENTA_EN.get(estado, "por_hacer") for estado in estados)
    return {
        "papeles": len(estados),
        **{cual: cuenta[cual] for cual in _DE_PAPELES},
        "aprobados": estados.count("revisado"),
        "por_aprobar": estados.count("listo"),
    }


def _empezados(ejercicio: str, van: list[tuple[Dicho, str]], pendientes: list[Dicho]) -> list[Dicho]:
    """
    En cuáles cuentas está cada uno: si también lo hizo otra compu, en la lista se cuenta una vez. Con qué decisiones se le pidió un
    cambio al que nadie ha firmado: a quien las tomó ya no le toca, y a los demás sí.
    """

    def cambios(papel: Dicho, va: str) -> list[Any]:
        if va != "listo" or papel.get("primera_firma"):
            return []
        suyos = los_de(pendientes, ejercicio, str(papel.get("rubro")), str(papel.get("nombre")))
        return [uno.get("decision") for uno in suyos if uno.get("pide_cambio")]

    def en(va: str) -> list[str]:
        cuentas = {**_avance([va]), "por_instruir": va == "por_instruir", "les_falta": va == "espera"}
        return [cual for cual, cuenta in cuentas.items() if cuenta and cual != "papeles"]

    return [
        {
            **{campo: papel.get(campo) for campo in ("rubro", "nombre", "desde")},
            **({"sin_empezar": True} if papel.get("estado") == "pendiente" else {}),
            "en": en(va),
            **({"cambios": pedidos} if (pedidos := cambios(papel, va)) else {}),
        }
        for papel, va in van
        if va != "pendiente"
    ]


def _salieron(del_ano: Dicho) -> list[Dicho]:
    """Los que ya no están en el alcance: una compu apagada no lo sabe."""
    return [{campo: uno.get(campo) for campo in ("rubro", "nombre")} for uno in alcance.salieron(del_ano)]


def _de_cada_otra(en_otras: list[Dicho]) -> dict[str, dict[str, int]]:
    """Lo que lleva cada una de las demás compus: sólo cuenta si su copia no está."""
    suyos: dict[str, list[str]] = {}
    for uno in en_otras:
        if uno.get("compu") and not uno.get("sin_acceso"):
            suyos.setdefault(uno["compu"], []).append(str(uno.get("estado")))
    return {compu: _avance(estados) for compu, estados in suyos.items()}


def sin_acabar(trabajo: Path, ejercicio: str, papeles: Iterable[Dicho]) -> dict[tuple[str, Any], str]:
    """Los que siguen por hacer porque su última corrida no terminó, o se pausó porque gastaba de más."""
    try:
        todas = sorted(os.listdir(corridas.todas(trabajo)))
    except OSError:
        todas = []
    ultimas = {}
    for id in todas:
        try:
            una = corridas.leer(trabajo, id)
        except Falla:
            continue
        if str(una.get("ejercicio")) == ejercicio:
            ultimas[str(una.get("rubro")), una.get("papel")] = una
    suyos = {}
    for papel in papeles:
        cual = str(papel.get("rubro")), papel.get("nombre")
        una = ultimas.get(cual, {})
        if una.get("motivo") in corridas.A_PETICION:
            continue  # No falló: alguien ya no lo quiso.
        if papel.get("estado") == "pendiente" and una.get("estado") in ("error", "detenida", "interrumpida"):
            suyos[cual] = "se_pauso" if (una.get("vigilante") or {}).get("paro") else "no_termino"
    return suyos


def _falta_decidir(decidido: Dicho | None, recomendado: Dicho | None, cuando: str, fechado: bool) -> bool:
    """Nadie lo ha hecho, o el asistente recomendó otra cosa después y el informe todavía no se fecha con lo decidido."""
    if not recomendado or not decidido:
        return bool(recomendado)
    suya, fecha = decidido.get(cuando), recomendado.get("fecha")
    return not fechado and bool(suya and fecha and str(suya) < str(fecha))


def _de_todas(ejercicio: str, del_ano: Dicho, pendientes: Dicho) -> dict[str, Dicho]:
    """
    El periodo y la materialidad: son de toda la auditoría, y los decide una sola persona. Desde cuándo `falta` cada uno, o
    cuándo quedó `decidida`.
    """
    visitas, fechado = del_ano.get("visitas") or {}, bool((del_ano.get("legajo") or {}).get("fechado"))
    decidida, recomendada = (
        pendientes[campo].get(ejercicio) for campo in ("materialidades", "materialidades_recomendadas")
    )
    # Con el informe fechado, las visitas ya acabaron.
    periodo = None if fechado else visitas.get("recomendada")
    dichos = {"periodo": (visitas.get("decidida"), periodo, "fecha"), "materialidad": (decidida, recomendada, "desde")}
    return {
        cual: {"falta": str(recomendado.get("fecha") or "")}
        if _falta_decidir(decidido, recomendado, cuando, fechado)
        else {"decidida": str(decidido.get(cuando) or "")}
        for cual, (decidido, recomendado, cuando) in dichos.items()
        if decidido or recomendado
    }


_SE_DECIDE = {clase(lugar) for lugar in SE_SELLA} - {clase(LIGA)}


def _lo_ultimo_en_comun(trabajo: Path, ejercicio: str) -> str:
    """
    De cuándo es lo último que aquí se sabe de lo que es de toda la auditoría: con eso se escoge cuál copia lo dice. Primero lo
    que decide una persona, también lo que apenas se le recomendó; pedirle algo más al cliente no es saber cómo va eso. Y cuánto
    es: la compu que no pudo comprobar quién decidió algo sabe lo de después, y no eso.
    """
    lugares = EN_COMUN.como_esta(trabajo)["ejercicios"].get(ejercicio, {}).get("lugares", {})
    cuando = {
        lugar: uno["vale"]["cuando"]
        for lugar, uno in lugares.items()
        if isinstance(uno, dict) and sana(uno.get("vale"))
    }
    de_una_persona = [suyo for lugar, suyo in cuando.items() if clase(lugar) in _SE_DECIDE]
    return f"{max(de_una_persona, default='')} {len(de_una_persona):04} {max(cuando.values(), default='')}"


def _fechas(calendario: list[Dicho]) -> list[Dicho]:
    """La que sigue, primero. Lo que las pone en riesgo no es otra fecha."""
    suyas = [uno for uno in calendario if uno.get("fecha") and uno["estado"] != "hecho" and not uno.get("para")]
    return [{c: uno[c] for c in ("titulo", "fecha", "estado")} for uno in sorted(suyas, key=lambda uno: uno["fecha"])]


def _contra_el_equipo(comparado: Dicho | None) -> dict[str, int]:
    def como_va(papel: Dicho) -> str | None:
        if (papel.get("pareja") or {}).get("estado") != "emparejado":
            return None
        comparacion = papel.get("comparacion") or {}
        if (papel.get("terminado") or {}).get("estado") != "terminado":
            return "esperan_equipo"
        como = {"igual": "iguales", "diferencias": "diferencias", "no_se_pudo": None}
        return como.get(str(comparacion.get("estado")), "esperan_equipo")

    cuenta = Counter(map(como_va, (comparado or {}).get("papeles", [])))
    return {cual: cuenta[cual] for cual in ("iguales", "diferencias", "esperan_equipo") if cuenta[cual]}


def _su_calidad(calidad: Dicho) -> Dicho:
    """
    En qué va, si detiene la fecha del informe o, ya fechado, el cierre del legajo; y quien la revisa, que hasta entonces no decide
    por su equipo.
    """
    abierta = calidad.get("abierta") is True
    detiene = calidad.get("impide") or abierta
    revisor = ((calidad.get("decision") or {}).get("revisor") or {}).get("persona_id")
    suya = {
        **({"situacion": calidad["situacion"]} if detiene and not calidad.get("sin_encargo") else {}),
        **({"revisor": revisor} if revisor and (abierta or not calidad["fechado"]) else {}),
    }
    return {"calidad": suya} if suya else {}


def es_resumen(dicho: Any) -> bool:
    """Si tiene esta forma. Uno que no, dejaría sin lista a todo el despacho."""
    if not isinstance(dicho, dict) or not isinstance(fechas := dicho.get("fechas") or [], list):
        return False
    partes = [dicho.get(una) or {} for una in ("avance", "te_espera", "equipo")]
    return all(isinstance(una, dict) for una in (*partes, *fechas))


def resumir(trabajo: Path, ejercicio: str, dada: Mapping[str, Any], registros: dict[str, Any]) -> Dicho:
    del_ano = registros["_control/avance.json"]["ejercicios"][ejercicio]
    papeles, pendientes = del_ano["papeles"], registros["_control/pendientes.json"]
    en_otras = registros.get("calculado/en_otras.json", [])
    van = _como_van(ejercicio, del_ano, en_otras, pendientes["pendientes"])
    estados = [va for _, va in van]
    insistidas = [una.get("estado") for una in registros["_control/correcciones.json"]["correcciones"]]
    calendario = registros["calculado/calendario.json"]
    riesgo = [uno for uno in calendario["avisos"] if uno["clave"] == "riesgo_informe"]
    # Contestado y sin aviso, espera a la rutina y no a una persona.
    esperan = [
        uno
        for uno in preguntas.pendientes(trabajo, ejercicio, papeles)
        if not uno["contestada"] or uno["aviso_abierto"]
    ]
    # Con “Así”, como en su copia: lo demás se platica, o ya se cuenta en otra parte.
    ya_no = ("contestada", "espera_socio", "espera_prueba", "solo_ahi")
    con_asi = [
        uno
        for uno in esperan
        # Lo que un socio le pidió al encargado no espera a un socio.
        if uno.get("recomendacion") and uno.get("resuelve") != "encargado" and not any(uno[que] for que in ya_no)
    ]
    # Sin encargo ya no hay periodo ni materialidad que decidir.
    sin_encargo = (calendario.get("auditable") or {}).get("frena_pruebas")
    en_comun = {} if sin_encargo else _de_todas(ejercicio, del_ano, pendientes)
    de_todas = [cual for cual, una in en_comun.items() if "falta" in una]
    sin_terminar = list(sin_acabar(trabajo, ejercicio, papeles).values())
    legajo = del_ano.get("legajo") or {}
    cerrado = bool(legajo.get("cerrado"))
    contra = _contra_el_equipo(registros.get("_control/contra_equipo.json", {}).get("ejercicios", {}).get(ejercicio))
    # Las que no se contestan desde su copia: en el chat de su compu salen todas, y en las demás que la llevan, algunas.
    ahi = [
        una
        for una in PREGUNTAS.todas(trabajo)
        if una.get("estado") in SE_ESPERA and se_ve_en(una, ejercicio) and not se_contesta_lejos(una)
    ]
    aparte = {"contestar_ahi": len(ahi), "contestar_en_equipo": sum(map(se_contesta_en_equipo, ahi))}
    contestar = {
        "contestar": len(registros["calculado/preguntas.json"]["abiertas"]),
        **{cual: n for cual, n in aparte.items() if n},
    }
    cuenta: Dicho = _avance(estados)
    if de_cada_otra := _de_cada_otra(en_otras):
        cuenta["en_otras"] = de_cada_otra
    if ya_cuenta := del_ano.get("ya_cuenta"):
        cuenta["ya_cuenta"] = ya_cuenta
    # Si se usa la plantilla corregida no le espera a las demás compus que la llevan.
    de_plantilla = sum(bool(uno.get("de_plantilla")) for uno in esperan)
    del_socio = [uno for uno in esperan if uno["para"] == "socio"]
    # De lejos también los decide, aunque no traigan qué hacer.
    por_platicar = [uno for uno in del_socio if uno not in con_asi and not any(uno[que] for que in ya_no[1:])]
    suyos = {
        "del_socio": del_socio,
        "asi_del_socio": [uno for uno in con_asi if uno in del_socio],
        "por_platicar": por_platicar,
    }
    te_espera = {
        "riesgo_informe": sum(len(uno["ids"]) for uno in riesgo),
        "para_decidir": len(con_asi) + len(de_todas),
        "para_decidir_de_todas": len(de_todas),
        "autorizar": sum(estado in ESPERAN_SOCIO for estado in insistidas),
        "prueba": insistidas.count(ESPERA_PRUEBA),
        **contestar,
        **{cual: sin_terminar.count(cual) for cual in ("no_termino", "se_pauso")},
        # Lo que pone en riesgo el informe ya se contó.
        "avisos": len(calendario["avisos"]) - len(riesgo),
        # Los que contesta el encargado: los del socio no dejarían su cuenta en cero.
        "pendientes": len(esperan) - len(del_socio),
        **{cual: len(cuales) for cual, cuales in suyos.items() if cuales},
        **({"de_plantilla": de_plantilla} if de_plantilla else {}),
        "por_instruir": estados.count("por_instruir"),
        "les_falta": estados.count("espera"),
        **_su_calidad(calendario.get("calidad") or {}),
    }
    if not avance.sigue_abierto(del_ano):
        # Con el legajo cerrado ya nadie decide nada: sólo se contesta lo que el asistente pregunta.
        cuenta["por_aprobar"], te_espera = 0, contestar
    firma = dada["ejercicios"][ejercicio].get("socio_firma") or {}
    return {
        "empresa": dada.get("empresa") or trabajo.name,
        "ejercicio": ejercicio,
        "avance": cuenta,
        "en_comun": _lo_ultimo_en_comun(trabajo, ejercicio),
        "de_todas": en_comun,
        "empezados": _empezados(ejercicio, van, pendientes["pendientes"]),
        **({"salieron": salieron} if (salieron := _salieron(del_ano)) else {}),
        "te_espera": te_espera,
        **({"equipo": contra} if contra else {}),
        "fechas": _fechas(calendario["calendario"]),
        "semana": semana.bloque(trabajo, ejercicio, dada, registros, esperan, de_todas),
        "agenda": agenda.bloque(dada, ejercicio, calendario["calendario"], del_ano),
        "socio": firma.get("nombre"),
        "socio_id": firma.get("persona_id"),
        **({"legajo": "cerrado"} if cerrado else {}),
        **({"cambio_abierto": True} if cerrado and abierto(legajo) else {}),
    }
